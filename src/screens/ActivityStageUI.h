#pragma once
#include "src/screens/Screens.h"

struct ActivityStageUI {
    /// Asks the server for the stages, and again whenever one of them opens or closes. Called at the login.
    static void update();
};

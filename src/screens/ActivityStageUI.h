#pragma once
#include "src/screens/Screens.h"

/// "ActivityStageUI": the event stages behind tabs for their difficulty, 1 to 3, which its argument may name.
Screen makeActivityStageUI();

struct ActivityStageUI {
    /// Asks the server for the stages, and again whenever one of them opens or closes. Called at the login.
    static void update();
};

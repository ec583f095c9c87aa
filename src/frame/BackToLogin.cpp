#include "src/frame/BackToLogin.h"

#include "engine/Engine.h"
#include "src/frame/MessageBox.h"

void backToLogin() {
    showMessageConfirmWithID("HintReLogin", [] {
        engine().device.platformLogout();
        engine().director.replace(createLoginScene());
    });
}

#include "src/common/BackToLogin.h"

#include "engine/Engine.h"
#include "src/common/MessageBox.h"

void backToLogin() {
    showMessageConfirm("HintReLogin", [] {
        engine().device.platformLogout();
        engine().director.replace(createLoginScene());
    });
}

#include "engine/Window.h"
#include "src/account/Account.h"
#include "src/battle/GameScene.h"
#include "src/frame/Module.h"
#include "src/net/Endpoints.h"

#include <SDL.h>

namespace {
std::filesystem::path takePath(char* path) {
    const std::unique_ptr<char, void (*)(void*)> taken(path, SDL_free);
    return path ? path : ".";
}

/// Until there is a login screen, the guest goes straight into a level: the next one, or the one that is
/// named.
void enterLevel(int level) {
    server().CheckDevice([=](const Reply&) {
        server().Login([=](const Reply& login) {
            newAccount();
            account().apply(login.data);
            server().GetUserInfo({"stage", "backpack", "mission", "achievement", "step_guide"},
                                 [=](const Reply& info) {
                                     account().apply(info.data);
                                     if (level) return GameScene::start({.level = level});
                                     account().tollgate.setTollgate(account().tollgate.getLastUnlock());
                                     GameScene::normalStart();
                                 });
        });
    });
}
}

/// krovant [LEVEL]
int main(int count, char** words) {
    const auto root = takePath(SDL_GetBasePath()) / "..";
    Window window({});
    Engine game({.writable = takePath(SDL_GetPrefPath("", "krovant")),
                 .window = window.points(),
                 .device = root / "res/device.json"});
    game.frames.readAhead = true;
    game.audio.open();
    std::optional<Endpoints> connection;
    game.guard([&] {
        Module::start(root);
        connection.emplace();
        enterLevel(count > 1 ? std::atoi(words[1]) : 0);
    });
    while (window.frame()) {}

    // What happens when an app leaves the screen happens here too, and what it sends shall still leave.
    game.device.raise(AppEvent::Background);
    game.tick();
    for (int i = 0; i < 60 && game.http.busy(); ++i) game.tick(), SDL_Delay(16);
}

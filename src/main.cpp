#include "engine/Engine.h"
#include "engine/Label.h"
#include "engine/Shapes.h"
#include "engine/Window.h"
#include "src/frame/Module.h"

#include <SDL.h>

namespace {
std::filesystem::path takePath(char* path) {
    const std::unique_ptr<char, void (*)(void*)> taken(path, SDL_free);
    return path ? path : ".";
}

Ref<Node> firstScene() {
    auto scene = makeLayer();
    scene->add(make<ColorLayer>(Color{76, 132, 48}));
    auto title = make<Label>("Krovant", 72);
    title->setOutline({66, 33, 10}, 4);
    title->setPosition(scene->size().width / 2, scene->size().height / 2);
    scene->add(title);
    return scene;
}
}

int main(int, char**) {
    const auto root = takePath(SDL_GetBasePath()) / "..";
    Window window({});
    Engine game({.writable = takePath(SDL_GetPrefPath("", "krovant")),
                 .window = window.points(),
                 .device = root / "res/device.json"});
    game.frames.readAhead = true;
    game.audio.open();
    game.guard([&] {
        Module::start(root);
        game.director.replace(firstScene());
    });
    while (window.frame()) {}

    // What happens when an app leaves the screen happens here too, and what it sends shall still leave.
    game.device.raise(AppEvent::Background);
    game.tick();
    for (int i = 0; i < 60 && game.http.busy(); ++i) game.tick(), SDL_Delay(16);
}

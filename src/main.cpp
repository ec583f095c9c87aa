#include "engine/Engine.h"
#include "engine/Window.h"
#include "src/screens/Game.h"

#include <SDL.h>

namespace {
std::filesystem::path takePath(char* path) {
    const std::unique_ptr<char, void (*)(void*)> taken(path, SDL_free);
    return path ? path : ".";
}
}

int main(int, char**) {
    const auto root = takePath(SDL_GetBasePath()) / "..";
    Window window({});
    Engine program({.writable = takePath(SDL_GetPrefPath("", "krovant")),
                    .window = window.points(),
                    .device = root / "res/device.json"});
    program.frames.readAhead = true;
    program.audio.open();
    std::optional<Game> game;
    program.guard([&] { game.emplace(root); });
    while (window.frame()) {}

    // What happens when an app leaves the screen happens here too, and what it sends shall still leave.
    program.device.raise(AppEvent::Background);
    program.tick();
    for (int i = 0; i < 60 && program.http.busy(); ++i) program.tick(), SDL_Delay(16);
}

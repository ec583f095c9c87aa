#include "base/Log.h"
#include "base/ProgramFolder.h"
#include "engine/Engine.h"
#include "engine/Label.h"
#include "engine/Window.h"
#include "src/screens/Game.h"

#include <SDL.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {
/// Where this user's programs keep their data; the same from wherever the game is started.
std::filesystem::path dataFolder() {
    if (const char* given = getenv("XDG_DATA_HOME"); given && *given == '/') return given;
    const char* home = getenv("HOME");
    const passwd* user = home && *home ? nullptr : getpwuid(getuid());
    return std::filesystem::path(user ? user->pw_dir : home ? home : "/") / ".local/share";
}

/// In both languages, since it is not known which one the game would have spoken.
void tellOfMissingFiles() {
    const auto label =
        make<Label>("The game cannot start:\nsome of its files are missing or damaged.\n"
                    "Please install it again.\n\n游戏无法启动：\n部分文件缺失或损坏，请重新安装。",
                    28);
    label->setBox({580, 0});
    label->setAlign(Align::Middle);
    label->setPosition(engine().window().width / 2, engine().window().height / 2);
    engine().director.scene().add(label);
}

void play() {
    umask(077); // what the game keeps opens the player's account
    const auto root = programFolder().parent_path();
    Window window({.title = "Krovant"});
    Engine program({.writable = dataFolder() / "krovant",
                    .window = window.points(),
                    .device = root / "res/device.json"});
    program.frames.readAhead = true;
    program.audio.open();
    std::optional<Game> game;
    program.guard([&] { game.emplace(root); });
    if (program.halted()) tellOfMissingFiles();
    while (window.frame()) {}

    // What happens when an app leaves the screen happens here too, and what it sends shall still leave.
    program.device.raise(AppEvent::Background);
    program.tick();
    for (int i = 0; i < 60 && program.http.busy(); ++i) program.tick(), SDL_Delay(16);
}
}

int main(int, char**) {
    try {
        play();
    } catch (const std::exception& error) {
        logLine("the game cannot start", error.what());
        // Without a window of its own there is only the system's, which may know no Chinese.
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Krovant",
                                 text("The game cannot start.\n", error.what()).c_str(), nullptr);
        return 1;
    }
}

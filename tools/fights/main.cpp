#include "base/Files.h"
#include "engine/Window.h"
#include "src/account/Account.h"
#include "src/battle/pvp/PVPScene.h"
#include "src/frame/Module.h"
#include "src/net/Endpoints.h"
#include "tools/defender/Legions.h"

#include <iostream>

/// fights DIR OWN ENEMY [SEED]: lets the legions of two computer players fight, and saves a picture of every
/// few seconds.
int main(int count, char** words) {
    try {
        if (count < 4) throw std::runtime_error("fights DIR OWN ENEMY [SEED]");
        const std::filesystem::path out = words[1];
        Window window({.width = 640, .height = 960, .offscreen = true});
        Engine program({.writable = out / "settings", .window = window.points()});
        Module::start(".");
        Endpoints servers;
        newAccount();
        const auto scene = make<PVPScene>(
            computerBattle(std::stoi(words[2]), std::stoi(words[3]), count > 4 ? std::stoull(words[4]) : 1));
        for (const auto& step : scene->steps()) step();
        program.director.replace(scene);
        bool over = false;
        scene->battle->onEnd = [&](bool win) {
            std::cout << (win ? "won" : "lost") << '\n';
            over = true;
        };
        program.tick();
        scene->battle->start();
        for (int second = 0; !over && !program.halted() && second < 600; ++second) {
            if (second % 4 == 0) {
                writeFile(out / (padded(second, 3) + ".png"), encodePng(window.picture()));
            }
            for (int i = 0; i < 60; ++i) program.tick();
            std::cout << second + 1 << ' ' << scene->battle->player.getHp() << ' '
                      << scene->battle->enemy.getHp() << '\n';
        }
        program.director.replace(makeLayer());
        program.tick();
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}

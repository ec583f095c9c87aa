#pragma once
#include "engine/Layout.h"

class GameScene;

/// The menu that stops the whole game: go on, restart or leave.
class PauseMenu {
public:
    /// It stands hidden over the battle of the scene.
    explicit PauseMenu(GameScene& scene);

    /// Only while the battle is running.
    void open();
    void close();
    bool isOpened() const { return mMenu->visible(); }

private:
    GameScene& mScene;
    Ref<Layout> mMenu;
};

#pragma once
#include "engine/Sprite.h"
#include "engine/Window.h"

#include <filesystem>

/// Draws nodes in a grid, each with its name, page by page.
class Sheet {
public:
    Sheet(Window& window, std::filesystem::path file, Size cell);
    ~Sheet();

    /// Shows the node with its origin in the middle of the next cell, `low` points above its lower edge.
    void add(const std::string& caption, const Ref<Node>& node, float low = 28);
    Node& scene() { return *mScene; }

private:
    void begin();
    void save();

    Window& mWindow;
    std::filesystem::path mFile;
    Size mCell;
    Ref<Node> mScene;
    int mCount = 0, mPage = 0;
};

/// What a window shows, as a picture of its own.
Ref<Sprite> photograph(Window& window);

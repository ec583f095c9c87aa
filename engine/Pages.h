#pragma once
#include "engine/Picture.h"

/// A picture as it stands on a page. Its edges are repeated around it, so that no neighbour shines through,
/// and it comes in several sizes, each half of the one before: art is often shown much smaller than it is.
struct PagePicture {
    /// May run in any thread. A picture that is larger than a page shrinks.
    explicit PagePicture(Picture picture);

    std::vector<Picture> sizes;
    int left, top, width, height; ///< where the picture itself lies in the first
};

/// Finds room for pictures on pages, and adds a page when there is none.
class Pages {
public:
    /// In pixels: enough for what lies behind a whole screen.
    static constexpr int WIDTH = 2048, HEIGHT = 3072, SIZES = 3;

    struct Box {
        int page = 0, x = 0, y = 0, width = 0, height = 0;
    };
    Box take(int width, int height);
    void giveBack(const Box& box);
    int count() const { return mLarge.count; }

private:
    /// Sheets as wide as a page, and what is free on them.
    struct Sheets {
        int height, count = 0;
        std::vector<Box> gaps = {};
        Box take(int width, int height);
        void giveBack(Box box);
    };
    Sheets mLarge{HEIGHT};
    /// Small pictures, most of them characters, come at any time and stay. They have strips of the pages to
    /// themselves, so that they never settle in the gaps that large ones leave and need again.
    Sheets mSmall{HEIGHT / 3};
    std::vector<Box> mStrips;
};

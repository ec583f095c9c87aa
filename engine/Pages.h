#pragma once
#include "base/Std.h"

/// Finds room for boxes on pages of one size, and adds a page when there is none.
class Pages {
public:
    struct Box {
        int page = 0, x = 0, y = 0, width = 0, height = 0;
    };
    Pages(int width, int height) : mWidth(width), mHeight(height) {}

    /// The box must not be larger than a page.
    Box take(int width, int height);
    void giveBack(const Box& box);
    int count() const { return int(mBoxes.size()); }

private:
    int mWidth, mHeight;
    std::vector<int> mBoxes; ///< how many lie on each page
    std::vector<Box> mGaps;
};

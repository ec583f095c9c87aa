#pragma once
#include "engine/Picture.h"

/// A picture as it comes to the pages. Its edges are repeated around it, so that no neighbour shines through,
/// and it comes in several sizes, each half of the one before: art is often shown much smaller than it is.
struct PagePicture {
    /// May run in any thread.
    explicit PagePicture(const Picture& picture);

    std::vector<Picture> sizes;
};

/// Finds room for pictures on a fixed number of pages. Large ones lie there in pieces.
class Pages {
public:
    /// In pixels. Together they hold what a few screens show.
    static constexpr int SIDE = 2048, COUNT = 6;
    /// Sizes of each picture; the border around it.
    static constexpr int SIZES = 3, BORDER = 1 << (SIZES - 1);
    /// The side of a piece, with its border.
    static constexpr int LARGEST = 512;

    struct Box {
        int page = 0, x = 0, y = 0, width = 0, height = 0;
    };

    Pages();
    /// Nothing when no gap is large enough.
    std::optional<Box> take(int width, int height);
    /// The box is a gap again, which others of its size fill best.
    void giveBack(const Box& box) { gapsOf(box).push_back(box); }
    /// Leaves a page empty but for these boxes, its gaps as large as they can be.
    void tidy(int page, std::span<const Box> taken);

private:
    std::vector<Box>& gapsOf(const Box& box) { return mGaps[size_t(box.page)]; }
    void occupy(const Box& box);

    std::array<std::vector<Box>, COUNT> mGaps; ///< of each page; they overlap
};

#include "engine/Pages.h"

#include <climits>

namespace {
/// The mean of four pixels, two channels at a time.
uint32_t mean(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    constexpr uint32_t EVEN = 0x00FF00FF, HALF = 0x00020002;
    const auto channels = [&](int shift) {
        const uint32_t sum =
            (a >> shift & EVEN) + (b >> shift & EVEN) + (c >> shift & EVEN) + (d >> shift & EVEN) + HALF;
        return (sum >> 2 & EVEN) << shift;
    };
    return channels(0) | channels(8);
}

Picture halved(const Picture& picture) {
    const size_t width = size_t(picture.width / 2), height = size_t(picture.height / 2);
    const size_t row = size_t(picture.width) * 4;
    Picture half{int(width), int(height), std::vector<uint8_t>(width * height * 4)};
    uint8_t* out = half.pixels.data();
    for (size_t y = 0; y < height; ++y) {
        const uint8_t* in = &picture.pixels[y * 2 * row];
        for (size_t x = 0; x < width; ++x, in += 8, out += 4) {
            uint32_t above[2], below[2];
            std::memcpy(above, in, 8);
            std::memcpy(below, in + row, 8);
            const uint32_t pixel = mean(above[0], above[1], below[0], below[1]);
            std::memcpy(out, &pixel, 4);
        }
    }
    return half;
}
}

PagePicture::PagePicture(const Picture& picture) {
    // Whole pixels in every size.
    const auto framed = [](int length) { return (length + 3 * Pages::BORDER - 1) & -Pages::BORDER; };
    Picture whole{framed(picture.width), framed(picture.height), {}};
    const size_t row = size_t(whole.width) * 4, filled = size_t(picture.width) * 4;
    whole.pixels.resize(row * size_t(whole.height));
    for (int y = 0; y < whole.height; ++y) {
        const int line = std::clamp(y - Pages::BORDER, 0, picture.height - 1);
        const uint8_t* from = &picture.pixels[size_t(line) * filled];
        uint8_t* to = &whole.pixels[size_t(y) * row];
        for (int x = 0; x < Pages::BORDER; ++x) std::copy_n(from, 4, to + x * 4);
        std::copy_n(from, filled, to + Pages::BORDER * 4);
        for (int x = Pages::BORDER + picture.width; x < whole.width; ++x)
            std::copy_n(from + filled - 4, 4, to + x * 4);
    }
    sizes.push_back(std::move(whole));
    while (sizes.size() < Pages::SIZES) sizes.push_back(halved(sizes.back()));
}

Pages::Pages() {
    for (int page = 0; page < COUNT; ++page) tidy(page, {});
}

void Pages::tidy(int page, std::span<const Box> taken) {
    mGaps[size_t(page)] = {{page, 0, 0, SIDE, SIDE}};
    for (const Box& box : taken) occupy(box);
}

std::optional<Pages::Box> Pages::take(int width, int height) {
    // The gap that fits best.
    const Box* best = nullptr;
    int least = INT_MAX;
    for (const auto& gaps : mGaps)
        for (const Box& gap : gaps) {
            const int wide = gap.width - width, tall = gap.height - height, spare = std::min(wide, tall);
            if (spare >= 0 && spare < least) best = &gap, least = spare;
        }
    if (!best) return {};
    const Box box{best->page, best->x, best->y, width, height};
    occupy(box);
    return box;
}

/// Every gap that the box reaches into is cut to what is left of it on each side.
void Pages::occupy(const Box& box) {
    const int right = box.x + box.width, low = box.y + box.height;
    std::vector<Box>& gaps = gapsOf(box);
    std::vector<Box> left;
    std::erase_if(gaps, [&](const Box& gap) {
        const int gapRight = gap.x + gap.width, gapLow = gap.y + gap.height;
        if (gap.x >= right || gapRight <= box.x || gap.y >= low || gapLow <= box.y) return false;
        left.push_back({gap.page, gap.x, gap.y, box.x - gap.x, gap.height});
        left.push_back({gap.page, right, gap.y, gapRight - right, gap.height});
        left.push_back({gap.page, gap.x, gap.y, gap.width, box.y - gap.y});
        left.push_back({gap.page, gap.x, low, gap.width, gapLow - low});
        return true;
    });
    constexpr int SMALLEST = 3 * BORDER; // of a picture of one pixel
    std::erase_if(left, [](const Box& gap) { return std::min(gap.width, gap.height) < SMALLEST; });
    std::ranges::sort(left, std::greater(), [](const Box& gap) { return gap.width * gap.height; });
    for (const Box& gap : left) {
        const auto holds = [&](const Box& other) {
            return other.x <= gap.x && other.y <= gap.y && other.x + other.width >= gap.x + gap.width
                   && other.y + other.height >= gap.y + gap.height;
        };
        if (std::ranges::none_of(gaps, holds)) gaps.push_back(gap);
    }
}

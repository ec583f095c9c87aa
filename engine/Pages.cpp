#include "engine/Pages.h"

namespace {
/// Places and lengths are multiples of this, so that they are whole pixels in every size.
constexpr int GRAIN = 1 << (Pages::SIZES - 1);

int rounded(int length) { return (length + GRAIN - 1) / GRAIN * GRAIN; }

Picture halved(const Picture& picture) {
    const size_t width = size_t(picture.width / 2), height = size_t(picture.height / 2);
    Picture half{int(width), int(height), std::vector<uint8_t>(width * height * 4)};
    uint8_t* out = half.pixels.data();
    for (size_t y = 0; y < height; ++y) {
        const uint8_t* a = &picture.pixels[y * 2 * size_t(picture.width) * 4];
        const uint8_t* b = a + size_t(picture.width) * 4;
        for (size_t x = 0; x < width; ++x, a += 8, b += 8)
            for (int i = 0; i < 4; ++i) *out++ = uint8_t((a[i] + a[i + 4] + b[i] + b[i + 4] + 2) / 4);
    }
    return half;
}
}

PagePicture::PagePicture(Picture picture) {
    while (picture.width > Pages::WIDTH || picture.height > Pages::HEIGHT) picture = halved(picture);
    width = picture.width, height = picture.height;
    left = rounded(width) + 2 * GRAIN <= Pages::WIDTH ? GRAIN : 0;
    top = rounded(height) + 2 * GRAIN <= Pages::HEIGHT ? GRAIN : 0;

    Picture framed{rounded(width) + 2 * left, rounded(height) + 2 * top, {}};
    const size_t row = size_t(framed.width) * 4, filled = size_t(width) * 4;
    framed.pixels.resize(row * size_t(framed.height));
    for (int y = 0; y < framed.height; ++y) {
        const uint8_t* from = &picture.pixels[size_t(std::clamp(y - top, 0, height - 1)) * filled];
        uint8_t* to = &framed.pixels[size_t(y) * row];
        for (int x = 0; x < left; ++x) std::copy_n(from, 4, to + x * 4);
        std::copy_n(from, filled, to + left * 4);
        for (int x = left + width; x < framed.width; ++x) std::copy_n(from + filled - 4, 4, to + x * 4);
    }
    sizes.push_back(std::move(framed));
    while (sizes.size() < Pages::SIZES) sizes.push_back(halved(sizes.back()));
}

Pages::Box Pages::take(int width, int height) {
    // The gap that fits best: what comes back after a purge finds its old place.
    size_t best = mGaps.size();
    int least = std::max(WIDTH, HEIGHT);
    for (size_t i = 0; i < mGaps.size(); ++i) {
        const int wide = mGaps[i].width - width, high = mGaps[i].height - height;
        if (wide < 0 || high < 0 || std::min(wide, high) >= least) continue;
        best = i;
        least = std::min(wide, high);
    }
    if (best == mGaps.size()) {
        mGaps.push_back({count(), 0, 0, WIDTH, HEIGHT});
        mTaken.push_back(0);
    }
    const Box gap = std::exchange(mGaps[best], mGaps.back());
    mGaps.pop_back();
    ++mTaken[size_t(gap.page)];

    // What is left of it stays as large as possible in one piece.
    const int wide = gap.width - width, high = gap.height - height;
    const Box right{gap.page, gap.x + width, gap.y, wide, wide > high ? gap.height : height};
    const Box below{gap.page, gap.x, gap.y + height, wide > high ? width : gap.width, high};
    for (const Box& rest : {right, below})
        if (rest.width > 0 && rest.height > 0) mGaps.push_back(rest);
    return {gap.page, gap.x, gap.y, width, height};
}

void Pages::giveBack(const Box& box) {
    mGaps.push_back(box);
    if (--mTaken[size_t(box.page)] > 0) return;
    std::erase_if(mGaps, [&](const Box& gap) { return gap.page == box.page; });
    mGaps.push_back({box.page, 0, 0, WIDTH, HEIGHT});
}

#include "engine/Pages.h"

#include <climits>

namespace {
/// Places and lengths are multiples of this, so that they are whole pixels in every size.
constexpr int GRAIN = 1 << (Pages::SIZES - 1);

int rounded(int length) { return (length + GRAIN - 1) / GRAIN * GRAIN; }

Picture halved(const Picture& picture) {
    const size_t width = size_t(std::max(picture.width / 2, 1)),
                 height = size_t(std::max(picture.height / 2, 1));
    const size_t right = picture.width > 1 ? 4 : 0,
                 below = picture.height > 1 ? size_t(picture.width) * 4 : 0;
    Picture half{int(width), int(height), std::vector<uint8_t>(width * height * 4)};
    uint8_t* out = half.pixels.data();
    for (size_t y = 0; y < height; ++y) {
        const uint8_t* a = &picture.pixels[y * 2 * size_t(picture.width) * 4];
        const uint8_t* b = a + below;
        for (size_t x = 0; x < width; ++x, a += 8, b += 8)
            for (int i = 0; i < 4; ++i) *out++ = uint8_t((a[i] + a[i + right] + b[i] + b[i + right] + 2) / 4);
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

Pages::Box Pages::Sheets::take(int width, int high) {
    // The gap that fits best: what comes back after a purge finds its old place.
    const auto spare = [&](const Box& gap) {
        const int wide = gap.width - width, tall = gap.height - high;
        return wide < 0 || tall < 0 ? INT_MAX : std::min(wide, tall);
    };
    auto best = std::min_element(gaps.begin(), gaps.end(),
                                 [&](const Box& a, const Box& b) { return spare(a) < spare(b); });
    if (best == gaps.end() || spare(*best) == INT_MAX)
        best = gaps.insert(gaps.end(), {count++, 0, 0, WIDTH, height});
    const Box gap = std::exchange(*best, gaps.back());
    gaps.pop_back();

    // What is left of it stays as large as possible in one piece.
    const int wide = gap.width - width, tall = gap.height - high;
    const Box right{gap.page, gap.x + width, gap.y, wide, wide > tall ? gap.height : high};
    const Box below{gap.page, gap.x, gap.y + high, wide > tall ? width : gap.width, tall};
    for (const Box& rest : {right, below})
        if (rest.width > 0 && rest.height > 0) gaps.push_back(rest);
    return {gap.page, gap.x, gap.y, width, high};
}

void Pages::Sheets::giveBack(Box box) {
    // It joins the gaps that it shares a whole edge with.
    const auto joins = [&](const Box& gap) {
        if (gap.page != box.page) return false;
        if (gap.y == box.y && gap.height == box.height)
            return gap.x + gap.width == box.x || box.x + box.width == gap.x;
        return gap.x == box.x && gap.width == box.width
               && (gap.y + gap.height == box.y || box.y + box.height == gap.y);
    };
    for (auto gap = gaps.begin(); (gap = std::find_if(gaps.begin(), gaps.end(), joins)) != gaps.end();) {
        if (gap->y == box.y)
            box.width += gap->width;
        else
            box.height += gap->height;
        box.x = std::min(box.x, gap->x), box.y = std::min(box.y, gap->y);
        gaps.erase(gap);
    }
    gaps.push_back(box);
}

namespace {
bool isSmall(int width, int height) { return std::max(width, height) <= 256; }
}

Pages::Box Pages::take(int width, int height) {
    if (!isSmall(width, height)) return mLarge.take(width, height);
    Box box = mSmall.take(width, height);
    if (mSmall.count > int(mStrips.size())) mStrips.push_back(mLarge.take(WIDTH, mSmall.height));
    const Box& strip = mStrips[size_t(box.page)];
    return {strip.page, box.x, strip.y + box.y, width, height};
}

void Pages::giveBack(const Box& box) {
    if (!isSmall(box.width, box.height)) return mLarge.giveBack(box);
    const auto strip = std::find_if(mStrips.begin(), mStrips.end(), [&](const Box& one) {
        return one.page == box.page && one.y <= box.y && box.y < one.y + one.height;
    });
    mSmall.giveBack({int(strip - mStrips.begin()), box.x, box.y - strip->y, box.width, box.height});
}

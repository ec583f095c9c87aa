#include "engine/Pages.h"

Pages::Box Pages::take(int width, int height) {
    // The gap that fits best: what comes back after a purge finds its old place.
    size_t best = mGaps.size();
    int least = std::max(mWidth, mHeight);
    for (size_t i = 0; i < mGaps.size(); ++i) {
        const int wide = mGaps[i].width - width, high = mGaps[i].height - height;
        if (wide < 0 || high < 0 || std::min(wide, high) >= least) continue;
        best = i;
        least = std::min(wide, high);
    }
    if (best == mGaps.size()) {
        mGaps.push_back({count(), 0, 0, mWidth, mHeight});
        mBoxes.push_back(0);
    }
    const Box gap = std::exchange(mGaps[best], mGaps.back());
    mGaps.pop_back();
    ++mBoxes[size_t(gap.page)];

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
    if (--mBoxes[size_t(box.page)] > 0) return;
    std::erase_if(mGaps, [&](const Box& gap) { return gap.page == box.page; });
    mGaps.push_back({box.page, 0, 0, mWidth, mHeight});
}

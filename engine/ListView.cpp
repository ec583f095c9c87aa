/*
 * Keeps the lower end of each row as a running sum, so that binary searches turn a scroll offset
 * or a tap into row numbers. reload() rebuilds the sums; scrolled() then lets go of the rows out
 * of view and makes those newly in it.
 */
#include "engine/ListView.h"

ListView::ListView(Size view, Source source) : ScrollView(view), mSource(std::move(source)) {}

void ListView::reload() {
    ++mReloads;
    drop(0, -1);
    mEnds.clear();
    float end = 0;
    for (int row = 0, count = mSource.count(); row < count; ++row)
        mEnds.push_back(end += mSource.height(row));
    setContentSize({size().width, end}); // makes the cells
}

void ListView::setSize(Size view) {
    ScrollView::setSize(view);
    content().setSize({view.width, content().size().height});
    setOffset(smallestOffset());
}

Node* ListView::cell(int row) const {
    const auto found = mRows.find(row);
    return found == mRows.end() ? nullptr : found->second.cell.get();
}

void ListView::scrolled() {
    // Ten rows of 40 in a view of 100 at offset -250: top is 400 - 250 - 100 = 50, the lower edge
    // 150, which gives rows 1 to 3.
    const float total = content().size().height, top = total + offset().y - size().height;
    const int first = int(std::upper_bound(mEnds.begin(), mEnds.end(), top) - mEnds.begin());
    const int end = int(std::lower_bound(mEnds.begin(), mEnds.end(), top + size().height) - mEnds.begin());
    const int last = std::min(end, int(mEnds.size()) - 1);
    drop(first, last);

    const int reloads = mReloads;
    for (int row = first; row <= last; ++row) {
        if (mRows.contains(row)) continue;
        const Ref<Node> cell = mSource.cell(row);
        // By then `first`, `last` and `total` belong to the old rows.
        if (reloads != mReloads) return; // the source has had everything made anew
        auto place = make<Node>();
        place->setPosition(0, total - mEnds[size_t(row)]);
        place->setSize({size().width, mEnds[size_t(row)] - (row ? mEnds[size_t(row) - 1] : 0)});
        place->add(cell, cell->z(), cell->tag());
        mRows[row] = {place, cell};
        content().add(place);
    }
}

void ListView::drop(int first, int last) {
    // Removed only after mRows is settled, as exit handlers may come back to this list.
    std::vector<Ref<Node>> dropped;
    std::erase_if(mRows, [&](const auto& entry) {
        if (entry.first >= first && entry.first <= last) return false;
        dropped.push_back(entry.second.place);
        return true;
    });
    for (const Ref<Node>& place : dropped) place->remove();
}

void ListView::tapped(Point window) {
    const float fromTop = content().size().height - content().fromWindow(window).y;
    // A tap right on a border counts for the row below it.
    const auto row = std::upper_bound(mEnds.begin(), mEnds.end(), fromTop);
    if (row != mEnds.end() && fromTop >= 0) mSource.touched(int(row - mEnds.begin()));
}

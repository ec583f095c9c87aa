#pragma once
#include "engine/ScrollView.h"

/// A vertical list of rows, filled from the top. Cells exist only while they are in view, so nothing may live
/// in them. Empty until the first reload().
class ListView : public ScrollView {
public:
    struct Source {
        std::function<int()> count;
        std::function<float(int row)> height;
        /// Makes the cell of a row. Its position counts from the lower left corner of the row.
        std::function<Ref<Node>(int row)> cell;
        std::function<void(int row)> touched = {};
    };
    explicit ListView(Size view) : ScrollView(view) {}
    ListView(Size view, Source source);
    void setSource(Source source) { mSource = std::move(source); }

    /// Asks for everything anew, before it returns. Keeps the distance from the top as far as possible.
    void reload();
    void scrollToEnd() { setOffset({}); }
    /// The cell of a row in view, or null.
    Node* cell(int row) const;
    /// Also shows the top again.
    void setSize(Size view) override;

protected:
    void scrolled() override;
    bool wantsTaps() const override { return bool(mSource.touched); }
    void tapped(Point window) override;

private:
    struct Row {
        Ref<Node> place, cell;
    };
    /// Takes away the rows before `first` and after `last`.
    void drop(int first, int last);

    Source mSource;
    std::vector<float> mEnds; ///< lower end of each row, counted from the top
    std::map<int, Row> mRows; ///< those in view
    int mReloads = 0;
};

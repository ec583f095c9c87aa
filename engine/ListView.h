#pragma once
#include "engine/ScrollView.h"

/// A vertical list of rows, filled from the top. Cells exist only while they are in view, so nothing may live
/// in them.
class ListView : public Node {
public:
    struct Source {
        std::function<int()> count;
        std::function<float(int row)> height;
        /// Makes the cell of a row, or fills the one that it is given back after use.
        std::function<Ref<Node>(int row, const Ref<Node>& used)> cell;
        std::function<void(int row)> touched;
    };
    ListView(Size view, Source source);

    /// Asks for everything anew, before it returns. Keeps the distance from the top as far as possible.
    void reload();
    void scrollToEnd();
    /// The cell of a row in view, or null.
    Node* cell(int row) const;
    void setScrollEnabled(bool enabled);
    /// Whether rows can be touched; buttons in cells always can.
    void setRowsTouchable(bool touchable);
    /// Also shows the top again.
    void setSize(Size view) override;
};

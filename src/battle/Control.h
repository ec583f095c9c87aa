#pragma once
#include "engine/Layout.h"
#include "src/battle/Battle.h"

class Monster;

/// The developers' console of a battle: it changes speed, gold, power, monsters and more while the battle
/// runs. The key "`" opens and closes it, and so does a tap on the goal where the device allows it.
class Control {
public:
    /// It hangs in this node. Without a battle, only what concerns every fight works.
    explicit Control(Node& parent, Battle* battle = nullptr);

    void showPanel();

    // These hold until the program ends.

    static inline bool power = false; ///< casts cost none
    static inline int pvpFac = 1;     ///< on the power that units of a legion gain

private:
    void build();
    const std::string& words(int field) const;
    std::optional<double> value(int field) const;
    /// None where a value is to stay as it is.
    std::optional<double> change(int field) const;
    void showDetail();
    void editMonster() const;
    void spawn() const;
    void preview() const;
    Monster* chosen() const;

    Node& mParent;
    Battle* const mBattle;
    Ref<Layout> mPanel;
    Ref<Node> mDetail;
};

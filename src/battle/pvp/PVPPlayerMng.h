#pragma once
#include "src/battle/pvp/PVPData.h"
#include "src/battle/pvp/PVPPlayer.h"

class PVPControl;

/// One side of a battle of legions: the five armies that still stand.
class PVPPlayerMng {
public:
    PVPPlayerMng(PVPControl& itsBattle, PvpSide itsSide, const PvpBattleSide& itsLegion)
        : battle(itsBattle), side(itsSide), legion(itsLegion) {}

    PVPControl& battle;
    const PvpSide side;
    const PvpBattleSide& legion;
    PVPPlayerMng& foes() const;

    /// Puts up an army, 1 to 5: the lord at this place, and his soldiers behind him.
    void createPlayer(int army, MapPoint place);

    using Army = std::vector<Ref<PVPPlayer>>;
    /// Who stands, the lord first.
    const Army& getArmyData(int army) const { return mArmies.at(size_t(army) - 1); }
    /// The unit of this number, or null; 0 is the lord.
    PVPPlayer* getBody(int army, int id) const;
    template <class Action> void each(Action action) const {
        for (const Army& army : mArmies)
            for (const Ref<PVPPlayer>& unit : Army(army)) action(*unit);
    }

    /// Part of the life of all that is left.
    double getHp() const { return mMaxHp ? mHp / mMaxHp : 1; }
    bool hasLostLord(int army) const { return mLostLords[size_t(army) - 1]; }
    void beHurt(double damage) { mHp = std::max(0.0, mHp - damage); }

    /// It has fallen. Without the last one the side has lost.
    void remove(PVPPlayer& unit);
    /// It has left the field.
    void forget(PVPPlayer& unit) { std::erase(mFallen, Ref(&unit)); }

private:
    void add(int army, int id, MapPoint place);

    std::array<Army, 5> mArmies;
    Army mFallen; ///< until their figures have played their end
    std::array<bool, 5> mLostLords{};
    double mHp = 0, mMaxHp = 0;
};

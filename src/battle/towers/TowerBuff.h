#pragma once
#include "src/battle/Status.h"
#include "src/common/Effects.h"

class TowerHost;

/// What a character fights with now.
struct TowerStats {
    double pAtt = 0, mAtt = 0;
    double hit = 0;   ///< 10000 is certain
    double crit = 0;  ///< part of the hits
    double speed = 1; ///< of attacks, as a factor
    /// Towers have none of these.
    double hp = 0, pDef = 0, mDef = 0;
};

/// One of the changes from which stats are computed: {&TowerStats::pAtt, 1.1} is a tenth more.
struct StatChange {
    double TowerStats::*stat;
    double factor;
};

/// The timed changes to one character, good and bad ones. Each is known by the tag of whoever gave it: the
/// same again only lasts anew, unless it stacks.
class TowerBuff {
public:
    explicit TowerBuff(TowerHost& host) : mHost(host) {}

    void propChange(const Status& status);
    /// Lets time pass.
    void buffUpdate(double seconds);
    /// Ends all that weakens.
    void disperseDebuff(const std::string& effect);

    /// What they do to the stats.
    std::vector<StatChange> changes() const;
    bool buffExist(StatusKind kind) const { return mBuffs.has(kind); }
    /// The first of a kind, or null.
    const HeldStatus* find(StatusKind kind) const {
        return mBuffs.find([kind](const Buff& held) { return held.status.kind == kind; });
    }
    /// Whether there is any, good or bad.
    bool getIfIsDebuffed() const { return !mBuffs.empty(); }
    /// It neither attacks nor casts.
    bool getIsStop() const { return mBuffs.has(StatusKind::Stop); }
    /// It does not cast.
    bool getSilent() const { return mBuffs.hasAny({StatusKind::Stop, StatusKind::NoSkill}); }
    /// Nothing weakens it.
    bool getIsImmunity() const { return mBuffs.has(StatusKind::Immunity); }

private:
    struct Buff : HeldStatus {
        using HeldStatus::HeldStatus;
        int loops = 1;
        Weak<Node> back{}; ///< effect behind the character
    };
    /// Above or below the character. Of several statuses of a kind one shows, and then the next.
    struct Icon {
        Ref<Node> effect;
        int slot;        ///< its place in the row of icons, from 1; 0 when it stands apart
        std::string tag; ///< of the status that it shows
    };
    void showIcon(const Status& status);
    void showBack(Buff& buff);
    void removeIcon(StatusKind kind);
    void end(Buff& buff);
    void refresh();

    TowerHost& mHost;
    StatusList<Buff> mBuffs;
    std::map<StatusKind, Icon> mIcons;
};

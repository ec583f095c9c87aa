#pragma once
#include "base/Std.h"

/// What someone in a battle can be under. Tables name each by a word of its own.
enum class StatusKind {
    None,
    // life
    Hp,     ///< heals by parts of the full life
    Burn,   ///< hurts by points
    MSubHp, ///< loses a part of what life there is, again and again
    // defence
    Shield, ///< stands behind a shield
    ShieldMove,
    PDefence,
    MDefence,
    Dodge,
    AntiCritLv,
    HitAddPower, ///< every hit gives power to the tower
    Rope,
    // pace
    Speed, ///< of monsters by levels, of attacks by a share
    SlowByPercent,
    SlowByPercentNoColor,
    MSubSpeed,
    Squash,
    // where it can be reached
    Flight,
    Sandworm, ///< goes under the ground
    Burrow,
    Hide,
    // held
    Freeze,
    Dizzy,
    Move,
    Stop,
    NoSkill,
    Fear,
    FearBack,
    NoSkillInfect, ///< its death silences those around it
    // another shape
    Morph,
    MorphCrit, ///< all hits are critical
    MorphBoom, ///< its death is a blast
    SavingPot, ///< its death pays twice
    Cake,
    Big,
    // attack
    PAttack,
    MAttack,
    CritRate,
    HitRate,
    Range,
    Immunity,
    // not for a while: how a monster takes a tower away
    Fly,
    Die
};

/// The kind that a word stands for. An unknown one is None, and a line in the log.
StatusKind statusNamed(std::string_view word);
std::string_view wordOf(StatusKind kind);

/// Some kinds: {StatusKind::Freeze, StatusKind::Dizzy}.
class StatusSet {
public:
    constexpr StatusSet(std::initializer_list<StatusKind> kinds = {}) {
        for (const StatusKind kind : kinds) add(kind);
    }
    constexpr StatusSet(StatusKind kind) { add(kind); }
    constexpr void add(StatusKind kind) { mBits |= uint64_t(1) << int(kind); }
    constexpr bool has(StatusKind kind) const { return mBits >> int(kind) & 1; }
    constexpr StatusSet operator|(StatusSet other) const {
        other.mBits |= mBits;
        return other;
    }
    /// Whether both have a kind in common.
    constexpr bool meets(StatusSet other) const { return mBits & other.mBits; }

private:
    uint64_t mBits = 0;
    static_assert(int(StatusKind::Die) < 64);
};

/// Give someone another shape, one at a time.
inline constexpr StatusSet NEW_BODY{StatusKind::Morph, StatusKind::MorphCrit, StatusKind::MorphBoom,
                                    StatusKind::SavingPot};

#include "tables/StatusKind.h"

#include "base/Log.h"

namespace {
using enum StatusKind;
constexpr std::pair<StatusKind, std::string_view> WORDS[] = {
    {None, ""},
    {Hp, "Hp"},
    {Burn, "Burn"},
    {MSubHp, "MSubHp"},
    {Shield, "Shield"},
    {ShieldMove, "ShieldMove"},
    {PDefence, "PDefence"},
    {MDefence, "MDefence"},
    {Dodge, "Dodge"},
    {AntiCritLv, "AntiCritLv"},
    {HitAddPower, "HitAddPower"},
    {Rope, "Rope"},
    {Speed, "speed"},
    {SlowByPercent, "SlowByPercent"},
    {SlowByPercentNoColor, "SlowByPercentNoColor"},
    {MSubSpeed, "MSubSpeed"},
    {Squash, "Squash"},
    {Flight, "Flight"},
    {Sandworm, "Sandworm"},
    {Burrow, "Burrow"},
    {Hide, "Hide"},
    {Freeze, "Freeze"},
    {Dizzy, "Dizzy"},
    {Move, "Move"},
    {Stop, "STOP"},
    {NoSkill, "NoSkill"},
    {NoSkill, "NOSKILL"}, // on towers
    {Fear, "Fear"},
    {FearBack, "FearBack"},
    {NoSkillInfect, "NoSkillInfect"},
    {Morph, "Morph"},
    {MorphCrit, "MorphCrit"},
    {MorphBoom, "MorphBoom"},
    {SavingPot, "SavingPot"},
    {Cake, "Trans"},
    {Big, "big"},
    {PAttack, "pAtt"},
    {MAttack, "mAtt"},
    {CritRate, "crit"},
    {HitRate, "hit"},
    {Range, "range"},
    {Immunity, "immunity"},
    {Fly, "Fly"},
    {Die, "Die"},
};
}

StatusKind statusNamed(std::string_view word) {
    for (const auto& [kind, name] : WORDS)
        if (name == word) return kind;
    logLine("no status", word);
    return None;
}

std::string_view wordOf(StatusKind kind) {
    return std::ranges::find(WORDS, kind, &std::pair<StatusKind, std::string_view>::first)->second;
}

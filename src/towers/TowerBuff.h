#pragma once
#include "src/frame/Effects.h"
#include "src/monsters/MonsterBuff.h"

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
/// same again lasts anew, and grows up to three times if it stacks.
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
    bool buffExist(std::string_view property) const;
    /// Whether there is any, good or bad.
    bool getIfIsDebuffed() const { return !mEntries.empty(); }
    /// Neither attacks nor skills; no active skill; no debuff.
    bool getIsStop() const { return buffExist("STOP"); }
    bool getSilent() const { return getIsStop() || buffExist("NOSKILL") || buffExist("NoSkill"); }
    bool getIsImmunity() const { return buffExist("immunity"); }

private:
    struct Entry {
        std::string property;
        double value, left;
        int loops = 1;
        Ref<Node> back; ///< effect behind the character
    };
    /// All entries of a property share one.
    struct Icon {
        Ref<Node> effect;
        int slot = 0; ///< its place in the row, from 1; 0 for none
    };
    void showIcon(const Status& status);
    void showBack(const Status& status);
    void release(Entry& entry);
    void removeIcon(const std::string& property);

    TowerHost& mHost;
    std::map<std::string, Entry> mEntries; ///< by tag
    std::map<std::string, Icon> mIcons;    ///< by property
};

/// Offers a buff to someone, who may be the caster.
void applyBuff(const TowerBuffRow& buff, AttackKind source, TowerHost& caster, Target& target);

#include "src/battle/Formula.h"

#include "tables/Rules.h"

HitResult Formula::Hit(Random& random, double hit, double dodge, double critical) {
    critical = std::min(critical, 0.5);
    const double draw = random.real();
    if (draw < critical) return HitResult::Critical;
    return draw < (hit - dodge) / 10000 ? HitResult::Hit : HitResult::Miss;
}

double Formula::Damage(Random& random, Attack attack, double pDefence, double mDefence, HitResult result,
                       double hurtFactor) {
    const auto through = [](double defence) { return 1 - std::clamp(defence, 1.0, 100.0) / 100; };
    const double base = (attack.physical * through(pDefence) + attack.magic * through(mDefence)) * hurtFactor;
    // A miss takes its draw, too.
    const double damage = std::floor((0.95 + random.real() / 10) * base);
    return result == HitResult::Miss ? 0 : result == HitResult::Critical ? damage * 1.5 : damage;
}

int Formula::CalcScore4OneMonster(double baseHp, double speedLevel, double pDefence, double mDefence,
                                  bool flying, double might) {
    const double factor = 1 + (flying ? 0.25 : 0) + speedLevel * 0.02 + pDefence * 0.01 + mDefence * 0.01;
    return int(std::floor(killScore(baseHp, factor, might)));
}

double Formula::countCritPer(double crit, int level) {
    return std::floor(crit * 100 / (level * 200 + crit)) / 100;
}

bool Formula::judgePVPCrit(Random& random, double chance) { return random.real() <= chance; }

double Formula::countPvpHurt(Attack attack, double pDefence, double mDefence, bool critical) {
    const auto part = [](double strength, double defence) {
        return strength / defence > 1.1 ? strength - defence : 0.0826 * strength * strength / defence;
    };
    const double hurt =
        (part(attack.physical, pDefence) + part(attack.magic, mDefence)) * (critical ? 1.5 : 1) * 2 / 3;
    return hurt > 0 ? hurt : 1;
}

double Formula::getBombABlockHurt(Blow blow, double hp, int levelId, double damage) {
    damage *= levelId > 2000 ? levelId - 2000 : levelId;
    switch (blow) {
    case Blow::Full: return hp * 0.3 + damage;
    case Blow::Weak: return hp * 0.1 + damage;
    case Blow::OnObstacle: return hp * 0.15 + damage * 1.3;
    }
    throw std::logic_error("no such blow");
}

int Formula::getRockCdTimer(std::string_view mapId) {
    return mapId == "1" || mapId == "2" || mapId == "3" || mapId == "20000" ? 8 : 0;
}

int Formula::getNextWaveTowerCD(double share) { return int(std::floor(25 * share / 100)); }

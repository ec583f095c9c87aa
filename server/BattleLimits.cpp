#include "server/BattleLimits.h"

#include "tables/LevelMap.h"
#include "tables/Species.h"

namespace {
constexpr int64_t CLOCK_SLACK = 10; ///< seconds
constexpr int64_t LONGEST = 86400;  ///< also taken when the clock was set back
constexpr int64_t TAPS = 5;         ///< a second; a skill takes one, a tower two
constexpr int MOST_PATHS = 5;       ///< of a map
constexpr double MUMMY_SECONDS = 5; ///< between two that a pharaoh raises

/// Might of the strongest hero.
double bestMight(const Account& account) {
    double best = 0;
    for (const OwnedTower& tower : account.towers) best = std::max(best, tower.might());
    return best;
}

/// What a kill can add to the awards for many.
double mostAward() {
    double sum = 0;
    for (const KilltypeRow& row : tables().KilltypeCsv)
        sum += double(row.BasicReward) / row.Number + row.ExtraReward;
    return sum;
}

/// Factor on the score of kills in a streak of this length.
double streakBonus(int64_t streak) {
    double bonus = 1;
    for (const SerialKillRow& row : tables().SerialKillCsv) {
        bonus = row.Bonues;
        if (streak < row.MonsterNumber) break;
    }
    return bonus;
}
}

BattleLimits::BattleLimits(const Account& account, const OpenBattle& battle, int64_t now)
    : mMight(bestMight(account)) {
    const int64_t passed = now - battle.begun;
    const int64_t seconds = CLOCK_SLACK + 2 * (passed < 0 ? LONGEST : std::min(passed, LONGEST));
    mBuilt = TAPS * seconds / 2;
    mSkills = TAPS * seconds;
    mObstacles = std::min<int64_t>(seconds, MAP_COLUMNS * MAP_ROWS);
    isEndlessLevel(battle.level) ? addEndless(double(seconds)) : addWaves(battle.level, double(seconds));
    if (const MonsterRow* const thief = tables().MonsterCsv.find(battle.thief)) add(*thief, 1, 0);

    ++mKills[0]; // a lesson sends one more

    mStreak = mObstacles + mKills[0] + mKills[1] + mKills[2];
    // So far it is the score of plain kills.
    mScore = int64_t(double(mScore) * streakBonus(mStreak) + double(mStreak) * mostAward());
}

int64_t BattleLimits::take(int64_t& left, int64_t count) {
    const int64_t taken = std::min(left, count);
    left -= taken;
    refused += count - taken;
    return taken;
}

int64_t BattleLimits::takeKills(const std::string& monster, int64_t count) {
    const MonsterRow* const row = tables().MonsterCsv.find(monster);
    int64_t none = 0;
    if (!row) return take(none, count);
    if (row->Type == MonsterType::Boss)
        count = take(mBosses.contains(monster) ? mBosses[monster] : mRaised, count);
    return take(mKills[size_t(row->Type)], count);
}

void BattleLimits::addWaves(int level, double seconds) {
    const std::vector<WaveMonster> monsters = waveMonsters(tables().WaveCsv.find(level), 0);
    const TollgateType type = tables().TollgateScv.at(level).Classification;
    if (type == TollgateType::Castle || type == TollgateType::CastleAndOniongrid) {
        // They stand in one line, which begins anew; each fortress sends the next one.
        double length = 1;
        for (const WaveMonster& each : monsters) length += each.delay;
        const auto rounds = int64_t(1 + MOST_PATHS * seconds / length);
        for (const WaveMonster& each : monsters) add(*each.monster, rounds, seconds);
        return;
    }
    double start = 0; // of the wave
    for (auto wave = monsters.begin(); wave != monsters.end();) {
        const auto end =
            std::find_if(wave, monsters.end(), [number = wave->row->Wave](const WaveMonster& each) {
                return each.row->Wave != number;
            });
        const auto middle = wave + (end - wave - 1) / 2;
        double time = start;
        for (auto each = wave; each != end; ++each) {
            if (each != wave) time += each->delay;
            if (time <= seconds) add(*each->monster, 1, seconds);
            if (each == middle) start = time; // from now on the next one can be called
        }
        wave = end;
    }
}

/// One comes each second.
void BattleLimits::addEndless(double seconds) {
    const MonsterRow* best = nullptr;
    for (const MonsterRow& row : tables().MonsterCsv) {
        if (row.InfType.empty()) continue;
        if (row.Type == MonsterType::Boss)
            add(row, int64_t(1 + seconds / (ENDLESS_WAVE * ENDLESS_BOSS_WAVES)), seconds);
        if (row.Type == MonsterType::Elite)
            add(row, int64_t(ENDLESS_ELITES * (1 + seconds / ENDLESS_WAVE)), seconds);
        if (row.Type == MonsterType::Normal && (!best || row.HP > best->HP)) best = &row;
    }
    if (best) add(*best, int64_t(seconds), seconds);
}

void BattleLimits::add(const MonsterRow& monster, int64_t count, double seconds) {
    addAlone(monster, count);
    const Species& species = speciesOf(monster.ID);
    if (!species.risesAs.empty()) add(tables().MonsterCsv.at(species.risesAs), count, seconds);
    if (species.boss == BossKind::Pharaoh) {
        const int64_t mummies = count * int64_t(1 + seconds / MUMMY_SECONDS);
        mRaised += mummies;
        mKills[size_t(MonsterType::Boss)] += mummies;
    }
    for (const MonsterSkillRow* skill : monster.skills()) {
        if (skill->Type == MonsterSkillType::Spliter) addAlone(monster, 2 * count);
        if (skill->Type != MonsterSkillType::Summon) continue;
        const MonsterRow& summoned = tables().MonsterCsv.at(skill->SummonID);
        const auto times = int64_t(1 + seconds / std::max(1.0, skill->CoolDown));
        addAlone(summoned, count * times * skill->SummonNum);
        if (const std::string& risen = speciesOf(summoned.ID).risesAs; !risen.empty())
            addAlone(tables().MonsterCsv.at(risen), count * times * skill->SummonNum);
    }
}

void BattleLimits::addAlone(const MonsterRow& monster, int64_t count) {
    mKills[size_t(monster.Type)] += count;
    if (monster.Type == MonsterType::Boss) mBosses[monster.ID] += count;
    mScore += int64_t(double(count) * killScore(monster.HP, MOST_KILL_FACTOR, mMight));
}

#include "tools/journey/Chores.h"

#include "base/Json.h"
#include "src/account/PlayerAccount.h"
#include "tables/Prizes.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"
#include "tools/journey/Team.h"

namespace {
void claimTasks(Session& session) {
    const PlayerData& player = account().player;
    for (const auto& [id, task] : std::map(player.mMission))
        if (task.type == TaskKind::Daily && task.status == RewardState::Claimable)
            session.ask(&Endpoints::getTaskReward, id);
    for (const auto& [points, state] : std::map(player.mActivity))
        if (state == RewardState::Claimable) session.ask(&Endpoints::getActivityReward, points);
    for (const auto& [group, levels] : std::map(player.mAchievement))
        for (const auto& [level, record] : levels)
            if (record.status == RewardState::Claimable)
                session.ask(&Endpoints::getAchievementReward, group,
                            tables().AchievementCsv.at({group, level}).AchievementID);
}

// --- Shops ---

bool isWanted(const std::string& goods) {
    const ToolRow* const tool = tables().ToolCsv.find(goods);
    return goods == HUNT_CARD || (tool && tool->isOil()) || wishes().contains(goods);
}

struct Bargain {
    std::string type_id = field("type_id"), id = field("id", "");
    int64_t price = field("price");
    int price_type = field("price_type");
    bool flag = field("flag", false); ///< whether it is still there
};

void buyBargains(Session& session) {
    const Reply shop = session.ask(&Endpoints::getLimitShop);
    for (const auto& offer : read<std::vector<Bargain>>(shop.data.at("limit_shop"))) {
        const int64_t money = offer.price_type == 1 ? account().player.mGold : account().player.mGem;
        if (offer.flag && money >= offer.price && isWanted(offer.id))
            session.ask(&Endpoints::buyLimitShopItem, offer.type_id);
    }
}

void spendMerit(Session& session) {
    session.ask(&Endpoints::getPvpShopItems, false);
    for (const MeritOffer& offer : std::vector(account().player.mMeritOffers))
        if (offer.count && offer.price <= account().player.mPvpPlayerData.merit_point && isWanted(offer.id))
            session.ask(&Endpoints::buyPvpShopItem, offer.type_id, 1);
}

// --- Old levels ---

/// Whether the player has won it and may win it again today, or a hard one for the first time.
bool isOffered(const TollgateRow& row) {
    const TollgateData& levels = account().tollgate;
    if (!isPlayed(row.ID) || isEventLevel(row.ID)) return false;
    const auto tries = levels.getRemainTimes(row.ID);
    if (levels.getStar(row.ID)) return tries.left + tries.extra > 0;
    return isHardLevel(row.ID) && levels.isUnlock(row.ID)
           && account().player.battlePower() > row.ExpectationsCombat;
}

/// The latest that drops most of what is wanted; 0 when all tries are used up.
int bestOldLevel() {
    const std::set<std::string> wanted = wishes();
    std::tuple<int, int, int> best{};
    for (const TollgateRow& row : tables().TollgateScv) {
        if (!isOffered(row)) continue;
        const int useful = int(std::ranges::count_if(
            row.NormalDrop, [&](const std::string& drop) { return wanted.contains(drop); }));
        best = std::max(best, {useful, row.Money, row.ID});
    }
    return std::get<2>(best);
}
}

void claimRewards(Session& session) {
    for (const int day : std::set(account().player.mRewardList)) session.ask(&Endpoints::getLoginReward, day);
    if (account().player.mDailyEnergyFlag) session.ask(&Endpoints::getDailyEnergy);
    const Reply mails = session.ask(&Endpoints::getMail);
    if (mails && !mails.data.at("system_mail").empty())
        session.ask(&Endpoints::getMassAttachMail, Endpoints::SystemMail);
    claimTasks(session);
}

void goShopping(Session& session) {
    constexpr int TEN_DRAWS = 25; ///< coupons
    const PlayerData& player = account().player;
    if (!player.mSingleDraws && account().tollgate.getLastUnlock() >= OPENS_TREASURE)
        session.ask(&Endpoints::lotteryReward, "Lottery_11");
    while (player.getToolNumber(HUNT_CARD) >= TEN_DRAWS
           && session.ask(&Endpoints::lotteryReward, "Lottery_12")) {}
    buyBargains(session);
}

void leadLegion(Session& session) {
    if (account().tollgate.getLastUnlock() < OPENS_LEGION) return;
    session.ask(&Endpoints::getMainPvpInfo, 0);
    const PlayerData& player = account().player;
    if (player.mPvpPlayerData.is_reward_ready) session.ask(&Endpoints::getPvpReward);
    const int64_t kept = 5 * getUpgradeCost(player.mLevel); // the heroes come first
    for (std::string army; player.mGold > kept && !(army = player.getPvpLvlIndex()).empty();)
        if (!session.ask(&Endpoints::upgradeCorps, army, player.lords.at(army).corps_level + 1)) break;
    while (player.mPvpPlayerData.daily_times) {
        const PvpUserRecord& weakest = player.mPvpEnemyData.back();
        session.fight(weakest.uin, weakest.rank);
        session.ask(&Endpoints::getMainPvpInfo, 0);
    }
    spendMerit(session);
}

void playEvents(Session& session) {
    for (const TollgateRow& row : tables().TollgateScv) {
        if (!isEventLevel(row.ID) || !account().tollgate.isEventUnlocked(row.ID)) continue;
        const TollgateRecord* const event = account().tollgate.find(row.ID);
        if (event && event->is_open && event->remain_times
            && account().player.battlePower() >= row.ExpectationsCombat)
            session.play(row.ID);
    }
}

bool canPlay(int level, int tries) {
    account().player.updateStrength();
    const TollgateRow& row = tables().TollgateScv.at(level);
    const auto left = account().tollgate.getRemainTimes(level);
    return account().player.mStrength
           >= tries * (left.left ? getCost(row, left.left) : getExtraCost(row, left.extra));
}

bool playOldLevel(Session& session) {
    const int level = bestOldLevel();
    if (!level || !canPlay(level)) return false;
    const bool sweeps = account().tollgate.getStar(level) == 3 && account().player.getToolNumber(SWEEP_CARD)
                        && account().tollgate.getRemainTimes(level).left;
    if (sweeps)
        session.ask(&Endpoints::Raid, level, 1);
    else
        session.play(level);
    return true;
}

#include "src/account/PlayerAccount.h"

#include "base/Json.h"
#include "engine/Engine.h"
#include "src/common/GameEvents.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"
#include "src/net/TryReading.h"

namespace {
/// Left to the system when the program ends, so that it is there until then.
Ref<PlayerAccount>& current = *new Ref<PlayerAccount>;

struct GuideStep {
    std::string key = field("key");
    int val = field("val");
};
}

OnReply applied(OnReply hear) {
    return {nobody, [hear = std::move(hear)](const Reply& reply) {
                if (reply) account().apply(reply.data);
                hear(reply);
            }};
}

PlayerAccount& account() {
    if (!current) newAccount();
    return *current;
}

void newAccount() { current = make<PlayerAccount>(); }

HeldInputs PlayerAccount::heldInputs(const Equip& piece) const {
    return [this, &piece](const EquipInput& input) {
        return input.kind == EquipInput::Equipment ? int(equip.getEquipsByID(input.id, &piece).size())
                                                   : player.getMaterialNumber(input.id);
    };
}

void PlayerAccount::apply(const Json& reply) {
    static const Json absent;
    const auto section = [&](const char* name) -> const Json& {
        const auto found = reply.find(name);
        return found == reply.end() ? absent : *found;
    };
    const auto take = [&](const char* name, auto& part, auto function) {
        if (const Json& given = section(name); !given.is_null())
            tryReading(name, [&] { std::invoke(function, part, given); });
    };

    unsentLevels.takeOut();
    take("player", player, &PlayerData::initPlayer);
    take("strength_buy_times", player.strengthBuyTimes,
         [](int& next, const Json& bought) { next = read<int>(bought) + 1; });

    take("stage", tollgate, &TollgateData::init);
    take("update_tollgate", tollgate, &TollgateData::update);
    take("update_ac_tollgate", tollgate, &TollgateData::update);
    take("activity_tollgate", tollgate, &TollgateData::updateEvents);
    take("endless_tollgate", tollgate, &TollgateData::updateInfinity);
    take("tollgate_rank", game, &GameData::setTollgateRank);

    take("backpack", player, &PlayerData::updateBackpack);
    take("backpack", equip, [](EquipData& store, const Json& bag) { store.update(bag.at("equipment"), {}); });
    take("update_backpack", player, &PlayerData::updateBackpack);
    take("update_backpack", equip, [](EquipData& store, const Json& bag) {
        if (const auto change = bag.find("equipment"); change != bag.end() && !change->empty())
            store.update(change->value("add", Json::array()), change->value("del", Json::array()));
    });

    take("login_reward", player, &PlayerData::initLoginReward);
    take("mission", player, &PlayerData::updateMission);
    take("update_mission", player, &PlayerData::updateMission);
    const auto takeWhole = [&](const char* mark, auto function) {
        if (reply.contains(mark)) tryReading(mark, [&] { std::invoke(function, player, reply); });
    };
    takeWhole("mission_list", &PlayerData::updateMission); // the reply to a claimed task
    take("achievement", player, &PlayerData::updateAchievement);
    take("update_achievement", player, &PlayerData::updateAchievement);
    take("lottery", player, &PlayerData::initLottery);
    take("shop", shop, &ShopData::update);
    take("update_shop", shop, &ShopData::update);
    take("step_guide", guideSteps, [](std::map<std::string, int>& steps, const Json& list) {
        for (const auto& [key, value] : read<std::vector<GuideStep>>(list)) steps[key] = value;
    });

    // A second tower of a kind comes as pieces: then the bag has changed, but no tower is named.
    take("tower", player, &PlayerData::initTower);
    if (reply.contains("update_tower") || reply.contains("update_tower_team")
        || reply.contains("update_backpack"))
        tryReading("update_tower",
                   [&] { player.updateTower(section("update_tower"), section("update_tower_team")); });
    // Bonds mark the towers that are there by now.
    take("fate", player, &PlayerData::initFate);
    take("update_fate", player, &PlayerData::updateFate);

    take("competitive", player, &PlayerData::initPvpEnemyInfo);
    takeWhole("self_pvp_user_data", &PlayerData::initPvpPlayerData);
    take("ranklist_pvp_user_data_list", player, &PlayerData::initPvpTop3Data);
    take("enemy_pvp_user_data_list", player, &PlayerData::initPvpEnemyData);
    take("pvp_user_data_list", player, &PlayerData::initPvpEnemyData);
    take("update_battle_team_data", player, &PlayerData::updateLords);
    take("upgrade_corps", player, &PlayerData::updateLordStatus);
    take("corps_shop", player, &PlayerData::updateCorpsShop);
    take("merit_point", player.mPvpPlayerData.merit_point,
         [](int& merit, const Json& now) { merit = read<int>(now); });
    take("daily_times", player, &PlayerData::updateChallenges);
    unsentLevels.putBack();
    engine().events.send(MSG_PLAYER);
}

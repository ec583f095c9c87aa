/*
 * Answers the requests by which a player logs in, takes a name, reads his own data and that of
 * others, buys stamina, gold or tries, and redeems gift codes. A handler changes the account of
 * the ServerCall in place and adds members to its reply; a returned text refuses the request,
 * nullptr accepts it. What a refused request did is not kept, so a handler may change the account
 * before its last check. The table at the end ties request names to handlers, whose parameters
 * follow the order of the listed fields. Its Tells value says what is added to the reply
 * afterwards, so several handlers add nothing themselves.
 */
#include "server/Armies.h"
#include "server/Levels.h"
#include "server/Sections.h"
#include "server/Shop.h"
#include "server/Turns.h"
#include "server/endpoints/Endpoint.h"
#include "tables/Lessons.h"
#include "tables/NameSigns.h"
#include "tables/Rules.h"

#include <set>

namespace {
// MOST_INFOS bounds how many players one request can look up, MOST_STEPS how many guide steps the
// game can store in an account; otherwise both would be up to the sender.
constexpr size_t MOST_INFOS = 20, MOST_STEPS = 200;
constexpr int MOST_FEEDBACKS = 10; ///< a day

// The unnamed number is the uin. It stays in the signature because values are passed in the order
// of the fields, though the account is already at hand. deliverPaid runs before the sections are
// built, so that they can show what it delivers.
Refusal login(ServerCall& call, int64_t, const std::string& token) {
    auto& [realm, account, reply, deeds] = call;
    deliverPaid(call);
    const std::string session = sessionOf(token);
    // Stored replies answer a request that comes again, so they are cleared only when openSession
    // returns true and not at every login.
    if (realm.accounts.openSession(account.uin, session)) realm.replies.clear(account.uin);
    // Replies of those who stay away would fill the disk. Without them a request could happen twice, so their
    // sessions end.
    for (const int64_t uin : realm.replies.longSilent()) {
        // The session is closed first, so that it does not outlast the replies that protect it
        // from repetitions.
        realm.accounts.closeSession(uin);
        realm.replies.clear(uin);
    }
    reply.add("session", session);
    reply.add("tower", object("hero", account.towers, "select", teamSection(account)));
    reply.add("login_reward", loginSection(account));
    // A player counts as new until commitDisplayNameIcon has accepted a name, however often he
    // logs in before.
    reply.add("strength_buy_times", account.strengthBought, "new_user", !account.named);
    // The suggested name is the one the account already holds, which can be confirmed without a
    // test whether it is free. The portrait is only drawn for the reply and not stored.
    reply.add("rand_name", account.name, "rand_icon", realm.random.range(1, PORTRAITS));
    return nullptr;
}

// The sent info_type is a JSON object, whose member "type" lists the wanted sections.
struct Sections {
    std::vector<std::string> type = field("type");
};
// The set answers a section once even if it is asked for twice. Unknown names are passed over
// without a refusal.
Refusal getUserInfo(ServerCall& call, const Sections& asked) {
    auto& [realm, account, reply, deeds] = call;
    for (const std::string& name : std::set(asked.type.begin(), asked.type.end())) {
        if (name == "stage") {
            reply.add(name, stageSection(account, realm.now));
        } else if (name == "backpack") {
            // The bonds are stored as well as sent, so that the account holds just what the game
            // was told.
            account.bonds = completeBonds(account);
            reply.add(name, backpackSection(account), "fate", account.bonds);
        } else if (name == "mission") {
            reply.add(name, object("mission_list", missionList(account, realm.today), "activity",
                                   activitySection(account)));
        } else if (name == "achievement") {
            reply.add(name, achievementSection(account));
        } else if (name == "step_guide") {
            std::vector<JsonText> steps;
            for (const auto& [key, value] : account.steps) steps.push_back(object("key", key, "val", value));
            reply.add(name, steps);
        } else if (name == "gift_close" || name == "rank_reward_show") {
            // Both values are the ones that syncUserInfo lets the game write.
            reply.add(name, account.info[name]);
        } else if (name == "shop") {
            reply.add(name, shopSection(realm, account));
        } else if (name == "shop_url_pic") {
            reply.add(name, "");
        } else if (name == "lottery") {
            reply.add(name, object("single", account.draws));
        } else if (name == "competitive") {
            std::vector<JsonText> corps;
            for (const OwnedTower* tower : legionOf(account))
                corps.push_back(object("id", tower->id, "no", tower->no, "lvl", corpsLevel(account, *tower)));
            reply.add(name, object("corps", corps));
        } else if (name == "daily_energy") {
            // This answer goes under "player" and not under the name that was asked for, because
            // the whole player section is sent.
            reply.add("player", playerSection(account, realm.now));
        }
    }
    return nullptr;
}

// The reply is a bare JSON array, so its text is set as a whole instead of adding members. A
// suggestion may be taken before it is used; commitDisplayNameIcon therefore tests the name again.
Refusal getBatchRandUname(ServerCall& call) {
    std::vector<std::string> names;
    while (names.size() < SUGGESTED_NAMES) names.push_back(call.realm.accounts.freeName(call.realm.random));
    call.reply.text = toJson(names);
    return nullptr;
}

// Takes a whole code point, so a name must be decoded from UTF-8 first. Both ends of a range
// belong to it.
bool isNameSign(char32_t sign) {
    return std::ranges::any_of(
        NAME_SIGNS, [=](const auto& range) { return range.first <= sign && sign <= range.second; });
}

// A name can be chosen once. The same name sent again succeeds without touching the icon; another
// one is refused.
Refusal commitDisplayNameIcon(ServerCall& call, const std::string& name, int icon) {
    auto& [realm, account, reply, deeds] = call;
    if (account.named && name == account.name) return nullptr; // the first answer may have been lost
    if (account.named) return "HintInvalidOperation";
    // Length is counted in code points: three Chinese letters count as 3, though they take nine
    // bytes.
    const std::u32string letters = decodeUtf8(name);
    if (letters.empty() || letters.size() > LONGEST_NAME) return "HintNameLen";
    if (!std::ranges::all_of(letters, isNameSign)) return "HintNameSigns";
    // A name made only of ordinary or ideographic spaces has a valid length and could not be read
    // by anybody.
    const bool isBlank = letters.find_first_not_of(U" \u3000") == letters.npos;
    if (icon < 0 || icon > PORTRAITS || isBlank) return "HintInvalidParam";
    if (name != account.name && !realm.accounts.isFree(name)) return "HintDisNameExist";
    realm.accounts.setName(account, name);
    // Icon 0 passes the check above and becomes portrait 1.
    account.icon = std::max(1, icon);
    account.named = true;
    return nullptr;
}

// The ids are read twice, as numbers for the search and as raw JSON for the reply, which so
// repeats them in the form they came in. Both lists have the same length, and one index serves
// both.
struct Users {
    std::vector<int64_t> uins = field("id");
    std::vector<Json> asked = field("id"); ///< the same, as they were sent
};
// Looks at the first 20 ids only, and skips unknown ones, so the answer can be shorter than the
// question.
Refusal getUserBasicInfo(ServerCall& call, const Users& users) {
    auto& [realm, account, reply, deeds] = call;
    const int64_t week = weekNumber(realm, realm.now);
    std::vector<JsonText> infos;
    for (size_t i = 0; i < std::min(users.uins.size(), MOST_INFOS); ++i) {
        const Account* const player = realm.accounts.find(users.uins[i]);
        if (!player) continue;
        // The highest normal level with a star, or 0 without one: with stars in levels 1 and 2 and
        // an entry without stars for level 3, it is 2.
        int level = 0;
        for (const auto& [number, progress] : player->levels)
            if (isNormalLevel(number) && progress.stars) level = std::max(level, number);
        std::vector<OwnedTower> towers;
        // The pointer is used untested: a team must name only towers that its player owns.
        for (const std::string& tower : player->team) towers.push_back(*player->tower(tower));
        infos.push_back(object("id", users.asked[i], "info",
                               object("dis_name", player->name, "max_tollgate", level, "pvp_rank",
                                      realm.ladder.rank(player->uin), "endless_max_score",
                                      player->endlessScore, "endless_rank",
                                      realm.endlessRanking.place(week, player->uin).rank, "tower", towers)));
    }
    reply.add("user_info", infos);
    return nullptr;
}

Refusal getDailyEnergy(ServerCall& call) {
    auto& [realm, account, reply, deeds] = call;
    const StaminaGift gift = staminaGift(account, realm.now);
    if (!gift.end) return "HintNoEnergy";
    // The request has no counter: when it comes again in the same period it is told the same, but gives
    // nothing.
    const int amount = realm.settings.dailyStamina;
    if (gift.ready) {
        grant(account, {"strength", amount});
        // The claim is remembered by the end of its period, so it does not block the next period,
        // which ends at another time.
        account.staminaClaim.add(gift.end);
    }
    reply.add("energy", amount);
    return nullptr;
}

Refusal buyStamina(ServerCall& call) {
    auto& [realm, account, reply, deeds] = call;
    if (account.strength >= MOST_STAMINA) return "HintEnough";
    // The price depends on how many purchases were made: after two, the row for the third is
    // sought. No row means that no purchase is left.
    const EnergyPriceRow* const offer = staminaOffer(account.strengthBought + 1);
    if (!offer) return "HintNoPuchaseChance";
    if (const Refusal refusal = take(account, {"Diamonds", offer->Price})) return refusal;
    grant(account, {"strength", offer->EnergyAdd});
    deeds.staminaBought = 1;
    ++account.strengthBought;
    return nullptr;
}

// Price and goods come from the same table row, so they cannot drift apart.
Refusal buyGold(ServerCall& call) {
    const GoodsRow& goods = tables().NormalShop.at(QUICK_GOLD);
    if (const Refusal refusal = take(call.account, {"Diamonds", goods.UseNumber})) return refusal;
    grant(call.account, prizesOf(goods));
    return nullptr;
}

// Sells only when the ordinary tries are used up. The field tries counts used ones, so 0 gives
// back the full number; extra tries stay as they are. The row is used only after isPlayed has
// accepted the id.
Refusal buyTries(ServerCall& call, int id) {
    auto& [realm, account, reply, deeds] = call;
    const TollgateRow* const row = tables().TollgateScv.find(id);
    if (!isPlayed(id)) return "HintTollgateDataError";
    if (triesLeft(account, *row).ordinary) return "HintInvalidOperation";
    if (const Refusal refusal = take(account, {"Diamonds", TRIES_PRICE})) return refusal;
    account.levels[id].tries = 0;
    deeds.level = id;
    return nullptr;
}

// Only type 3 looks at the value, as the id of a level, but it must be sent for the other types
// too, because a number may not be missing.
Refusal fastPurchase(ServerCall& call, int type, int value) {
    return type == 1   ? buyStamina(call)
           : type == 2 ? buyGold(call)
           : type == 3 ? buyTries(call, value)
                       : "HintInvalidParam";
}

// A code works once for an account, and so does its kind. If code "A1" of kind "B" was redeemed,
// "A2" of kind "B" is refused with HintGotTypeCDKEY. Both marks share one list, where the prefixes
// keep a code and a kind of the same text apart.
Refusal exchangeCdkey(ServerCall& call, const std::string& code) {
    auto& [realm, account, reply, deeds] = call;
    const auto& codes = realm.settings.giftCodes;
    const auto gift = std::ranges::find(codes, code, &GiftCode::code);
    if (gift == codes.end()) return "HintInvalidCDKEY";
    auto& used = account.giftCodes;
    if (std::ranges::find(used, "code " + gift->code) != used.end()) return "HintGotCDKEY";
    if (std::ranges::find(used, "kind " + gift->kind) != used.end()) return "HintGotTypeCDKEY";
    used.push_back("code " + gift->code);
    used.push_back("kind " + gift->kind);

    std::vector<JsonText> package;
    for (const Prize& prize : gift->prizes) {
        // New towers are those behind the old end of the list: with 5 before and 6 after the
        // grant, the one at index 5 is sent. This needs grant to append them.
        const size_t towers = account.towers.size();
        grant(account, prize);
        JsonText& entry = package.emplace_back(
            object("type", codeOf(prize.id, &PrizeCodes::gift), "count", prize.count, "id", prize.id));
        if (kindOf(prize.id) == PrizeKind::Tower)
            entry.add("update_tower", std::vector(account.towers.begin() + int(towers), account.towers.end()),
                      "update_tower_team", teamSection(account));
    }
    reply.add("package", package);
    return nullptr;
}

Refusal sendFeedback(ServerCall& call, const std::string& feedback) {
    // Counts before it compares, so the tenth message of the day passes and the eleventh is
    // refused. That refusal also drops the increment.
    if (++call.account.feedbacks > MOST_FEEDBACKS) return "HintInvalidOperation";
    // A text that is too long is cut, not refused.
    call.realm.feedback.bind(call.account.uin, call.realm.now, feedback.substr(0, LONGEST_FEEDBACK)).run();
    return nullptr;
}

Refusal getNotice(ServerCall& call) {
    call.reply.add("notice_info", call.realm.settings.notices);
    return nullptr;
}

struct Switch {
    std::string key = field("key");
    int val = field("val");
};
struct Switches {
    std::vector<Switch> data = field("data");
};
// Other keys are ignored, so the game cannot fill the account with entries of its own. Values are
// overwritten, so a repetition changes nothing.
Refusal syncUserInfo(ServerCall& call, const Switches& switches) {
    for (const auto& [key, value] : switches.data)
        if (key == "gift_close" || key == "rank_reward_show") call.account.info[key] = value;
    return nullptr;
}

Refusal syncGuideStep(ServerCall& call, const std::string& step, int value) {
    auto& steps = call.account.steps;
    // The limits on key length and number of steps keep the account small whatever the game sends.
    if (!Lessons::isKey(step) || step.size() > 20 || steps.size() > MOST_STEPS) return "HintInvalidParam";
    steps[step] = value;
    return nullptr;
}

/// Nobody reads what players do.
Refusal postBehavior(ServerCall&) { return nullptr; }
}

// Three requests may come without a counter, because doing them again has no further effect.
// Fields that a handler does not take, like "1" and "behavior", may be listed as long as they come
// last.
std::vector<Endpoint> accountEndpoints() {
    return {
        {"login", Tells::Player, login, {"uin", "token"}},
        {"get_user_info", Tells::Nothing, getUserInfo, {"info_type"}},
        {"get_batch_rand_uname", Tells::Nothing, getBatchRandUname, {"1"}},
        {"commit_disname_icon", Tells::Nothing, commitDisplayNameIcon, {"dis_name", "icon"}},
        {"get_user_basic_info", Tells::Nothing, getUserBasicInfo, {"users"}},
        {"get_daily_energy", Tells::Changes, getDailyEnergy},
        {"fast_purchase", Tells::Bonds, fastPurchase, {"type", "value"}},
        {"exchange_cdkey", Tells::Changes, exchangeCdkey, {"cdkey"}},
        {"send_feedback", Tells::Nothing, sendFeedback, {"feedback"}},
        {"get_notice", Tells::Nothing, getNotice},
        {"sync_user_info", Tells::Changes, syncUserInfo, {"info_data"}, Counter::Optional},
        {"sync_guide_step", Tells::Changes, syncGuideStep, {"step_id", "step_val"}, Counter::Optional},
        {"post_behavior", Tells::Changes, postBehavior, {"behavior"}, Counter::Optional},
    };
}

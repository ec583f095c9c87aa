/*
 * Turns what the game asks of its server into an endpoint name and form fields and hands both to
 * Connection, which brings the reply to the callback. Questions the player waits for go through
 * request and its overlay; settings, statistics and background questions go through
 * doRequestSilently. The one Endpoints object registers itself in current, and server() hands it
 * out. Two parts keep something between calls: queryOrder runs a timer node in the scene, and
 * logEvent gathers records in mEvents until a batch is due.
 */
#include "src/net/Endpoints.h"

#include "engine/Engine.h"
#include "src/net/Reply.h"
#include "tables/Messages.h"

namespace {
// Set by the constructor and cleared by the destructor; it does not own the object.
Endpoints* current = nullptr;
constexpr size_t MOST_EVENTS = 50; ///< kept back
constexpr double PATIENCE = 20;    ///< seconds that an order may take to be answered
}

// Needs a living Endpoints: before it is constructed and after its destructor has run, current is
// null and this must not be called.
Endpoints& server() { return *current; }

Endpoints::Endpoints(Transport transport) : Connection(std::move(transport)) {
    // When this throws, the destructor of Endpoints does not run for the half-built object, so
    // current still points to the first one.
    if (current) throw std::logic_error("there is one connection to the servers at a time");
    current = this;
}

// The base Connection is torn down after this body, so nothing that runs during that may call
// server().
Endpoints::~Endpoints() { current = nullptr; }

// --- Account -------------------------------------------------------------------------------------------

void Endpoints::getUserInfo(const std::vector<std::string>& parts, const OnReply& done) {
    // The list is wrapped in an object and travels as JSON in one field: parts "a" and "b" give
    // {"type":["a","b"]}. Friends, towers and lords are sent in the same way.
    request("get_user_info", {{"info_type", Json{{"type", parts}}}}, done);
}

void Endpoints::createUserClickRandom(const OnReply& done) {
    request("get_batch_rand_uname", {{"1", 1}}, done);
}

void Endpoints::commitDisplayNameIcon(const std::string& name, int icon, const OnReply& done) {
    // A name of nothing but blanks goes out as an empty string, so a caller that does not want
    // this has to check beforehand.
    request("commit_disname_icon", {{"dis_name", cleanText(name)}, {"icon", icon}}, done);
}

void Endpoints::getFriendInfo(const std::vector<int64_t>& users, const OnReply& done) {
    request("get_user_basic_info", {{"users", Json{{"id", users}}}}, done);
}

void Endpoints::getDailyEnergy(const OnReply& done) { request("get_daily_energy", {}, done); }

void Endpoints::fastPurchase(Purchase what, const OnReply& done) {
    request("fast_purchase", {{"type", what}, {"value", 0}}, done);
}

void Endpoints::buyTollgateChallengeChance(int level, const OnReply& done) {
    // Shares the endpoint with fastPurchase, but the type is fixed and the value, which is 0
    // there, carries the level.
    request("fast_purchase", {{"type", 3}, {"value", level}}, done);
}

void Endpoints::exchangeCDKey(const std::string& code, const OnReply& done) {
    request("exchange_cdkey", {{"cdkey", cleanText(code)}}, done);
}

void Endpoints::sendFeedback(const std::string& feedback, const OnReply& done) {
    request("send_feedback", {{"feedback", cleanText(feedback)}}, done);
}

void Endpoints::getNotice(const OnReply& done) { request("get_notice", {}, done); }

void Endpoints::setGiftClose(int value) {
    // The server gets a list of changes, here with a single entry: for value 1 the field reads
    // {"data":[{"key":"gift_close","val":1}]}. No callback is passed, so the caller does not learn
    // the outcome.
    const Json change{{"key", "gift_close"}, {"val", value}};
    doRequestSilently("sync_user_info", {{"info_data", Json{{"data", Json::array({change})}}}});
}

void Endpoints::syncGuildStep(const std::string& step, int value) {
    doRequestSilently("sync_guide_step", {{"step_id", step}, {"step_val", value}});
}

// --- Levels and battles --------------------------------------------------------------------------------

void Endpoints::enterTollgate(int level, const OnReply& done) {
    request("enter_tollgate", {{"tollgate_id", level}}, done);
}

void Endpoints::startEndless(const OnReply& done) { request("get_endless_germ", {}, done); }

void Endpoints::gameEnd(const std::string& endpoint, const Json& result, const OnReply& done) {
    // The caller picks the endpoint, since different kinds of battle can end through this one
    // method; the time is taken when the result is sent.
    request(endpoint, {{"ts", engine().clock.seconds()}, {"game_data", result}}, done);
}

void Endpoints::Raid(int level, int count, const OnReply& done) {
    request("tollgate_sweep", {{"tid", level}, {"count", count}}, done);
}

void Endpoints::getTollgateRank(int level, const OnReply& done) {
    request("get_tollgate_rank", {{"tollgate_id", level}}, done);
}

void Endpoints::getInfinityWorldRank(const OnReply& done) { request("get_server_endless_rank", {}, done); }

void Endpoints::getActivityStage(const OnReply& done) {
    doRequestSilently("get_activity_tollgate", {}, done);
}

// --- Shop ----------------------------------------------------------------------------------------------

void Endpoints::buyGoods(const std::string& id, const OnReply& done) {
    request("buy_goods", {{"commodity_id", id}}, done);
}

void Endpoints::getLimitShop(const OnReply& done) { request("get_limit_shop", {}, done); }

void Endpoints::buyLimitShopItem(const std::string& id, const OnReply& done) {
    request("buy_limit_shop_item", {{"id", id}}, done);
}

void Endpoints::lotteryReward(const std::string& id, const OnReply& done) {
    request("lottery", {{"id", id}}, done);
}

void Endpoints::getOrder(const std::string& goods, const std::string& chargePoint, const OnReply& done) {
    FormFields fields{{"goods_id", goods},
                      {"goods_name", getMessage("ShopItemName_" + goods)},
                      {"plat", engine().device.AppChannel()},
                      {"chargepoint", chargePoint}};
    // These come from the platform's login and are sent only if it supplied them. FormField keeps
    // the bare pointer to the name, so names must outlive the request's fields, as these literals
    // do.
    for (const char* name : {"openid", "openkey", "pay_token", "pf", "pfkey"})
        if (thirdParty.mExData.contains(name)) fields.push_back({name, thirdParty.extra(name)});
    request("get_billno", fields, done);
}

namespace {
// Shared by both ways of asking, so that they identify an order identically.
FormFields orderFields(const std::string& order) {
    return {{"bill_no", order}, {"plat", engine().device.AppChannel()}};
}
}

// Waits before asking, so that the payment has time to arrive, and keeps touches off meanwhile.
// With seconds = 3 the question goes out at 3 s, and at 23 s the overlay is given up if no reply
// has come.
void Endpoints::queryOrder(double seconds, const std::string& order, const OnReply& done) {
    showConnecting();
    const auto timer = make<Node>();
    // The timer holds this function through its actions, so the function holds the timer only
    // weakly; a strong reference would make a cycle that keeps both alive.
    const auto query = [=, this, timer = Weak<Node>(timer)] {
        const auto hear = [=, this](const Reply& reply) {
            // A living timer means that the overlay shown above is still counted and has to be
            // taken back once. Removing the timer also cancels the pending clearConnecting, which
            // could otherwise wipe the overlay of a later request.
            if (timer) {
                removeConnecting();
                timer->remove();
            }
            // Runs even when the timer is gone, so a reply after the waiting time still reaches
            // the caller, by then without an overlay.
            done(reply);
        };
        request("query_order", orderFields(order), {nobody, hear});
    };
    // On giving up, clearConnecting is used and not removeConnecting, because the request has
    // shown the overlay as well and both counts must go.
    timer->run(sequence(delay(seconds), call(query), delay(PATIENCE), call([this] { clearConnecting(); }),
                        removeNode()));
    // From here on the scene keeps the timer alive; the local reference ends with this function.
    engine().director.scene().add(timer);
}

void Endpoints::queryOrderSilently(const std::string& order, const OnReply& done) {
    doRequestSilently("query_order", orderFields(order), done);
}

void Endpoints::buyEnd(const std::string& receipt, const std::string& goods, const OnReply& done) {
    request("iap_buy", {{"receipt", receipt}, {"commodity_id", goods}}, done);
}

// --- Mail ----------------------------------------------------------------------------------------------

void Endpoints::getMail(const OnReply& done) { request("get_mail", {}, done); }

void Endpoints::getMailAttach(const std::string& mail, const OnReply& done) {
    request("get_mail_attach", {{"mail_id", mail}}, done);
}

void Endpoints::getMassAttachMail(MailKind kind, const OnReply& done) {
    request("get_mass_attach_mail", {{"type", kind}}, done);
}

// --- Rewards -------------------------------------------------------------------------------------------

void Endpoints::getTaskReward(int task, const OnReply& done) {
    request("get_mission_reward", {{"mission_id", task}}, done);
}

void Endpoints::getLoginReward(int day, const OnReply& done) {
    request("get_login_reward", {{"login_times", day}}, done);
}

void Endpoints::getAchievementReward(int group, const std::string& achievement, const OnReply& done) {
    request("get_achievement_reward", {{"group_id", group}, {"achievement_id", achievement}}, done);
}

void Endpoints::getActivityReward(int points, const OnReply& done) {
    request("get_activity_reward", {{"activity_id", points}}, done);
}

// --- Towers and equipment ------------------------------------------------------------------------------

void Endpoints::changeTower(const std::vector<std::string>& towers, const OnReply& done) {
    request("update_tower_team", {{"tower_team", Json{{"team", towers}}}}, done);
}

void Endpoints::characterUpgrade(const std::string& tower, int levels, const OnReply& done) {
    request("upgrade_character", {{"id", tower}, {"count", levels}}, done);
}

void Endpoints::characterAdvance(const std::string& tower, const OnReply& done) {
    request("advance_character", {{"id", tower}}, done);
}

void Endpoints::CharacterAutoUpgrade1(const std::string& tower, const OnReply& done) {
    request("auto_one_character", {{"id", tower}}, done);
}

void Endpoints::composeTower(const std::string& number, const OnReply& done) {
    request("compose_character", {{"object_id", number}}, done);
}

void Endpoints::replaceEquipment(const std::string& tower, const std::string& worn, const std::string& stored,
                                 const OnReply& done) {
    // Both pieces are plain strings, so the compiler does not notice a swap: the worn one is src,
    // the stored one dest.
    request("replace_equipment", {{"id", tower}, {"src", worn}, {"dest", stored}}, done);
}

void Endpoints::upgradeEquipment(const std::string& tower, const std::string& piece,
                                 const std::map<std::string, int>& oils, const OnReply& done) {
    request("upgrade_equipment", {{"tower_id", tower}, {"id", piece}, {"cost", Json(oils)}}, done);
}

void Endpoints::combine(const std::string& tower, const std::string& piece, const std::string& target,
                        const std::vector<std::string>& usedUp, const OnReply& done) {
    // Json::object() makes the unused material an empty map; plain braces would give null.
    const Json cost{{"equip", usedUp}, {"material", Json::object()}};
    request("advance_equipment", {{"tower_id", tower}, {"id", piece}, {"target", target}, {"cost", cost}},
            done);
}

void Endpoints::sellItem(const std::vector<std::string>& pieces, const OnReply& done) {
    Json list = Json::array();
    // Each piece becomes its own entry with count 1: "a" and "b" give {"1":[{"a":1},{"b":1}]}. A
    // piece named twice stays two entries.
    for (const std::string& piece : pieces) list.push_back({{piece, 1}});
    request("sell_material", {{"data", Json{{"1", list}}}}, done);
}

// --- Legion --------------------------------------------------------------------------------------------

void Endpoints::getMainPvpInfo(int gs, const OnReply& done) { request("main_pvp_info", {{"gs", gs}}, done); }

void Endpoints::getPvpEnemy(const OnReply& done) { request("get_pvp_enemy", {}, done); }

void Endpoints::startBattle(int gs, int64_t enemy, int enemyRank, int ownRank, const OnReply& done) {
    // The enemy's rank comes before the player's own, both as plain ints, so keep the order when
    // calling.
    request("start_battle", {{"gs", gs}, {"eid", enemy}, {"erk", enemyRank}, {"srk", ownRank}}, done);
}

void Endpoints::pvpResult(int gs, bool won, const OnReply& done) {
    request("pvp_result", {{"gs", gs}, {"result", Json{{"win", won ? 1 : 0}}}}, done);
}

void Endpoints::getPvpReward(const OnReply& done) { request("get_pvp_reward", {}, done); }

void Endpoints::changeCorps(const std::vector<std::string>& lords, const OnReply& done) {
    request("update_battle_team", {{"battle_team", Json{{"team", lords}}}}, done);
}

void Endpoints::upgradeCorps(const std::string& lord, int level, const OnReply& done) {
    request("upgrade_corps", {{"corps_data", Json{{lord, level}}}}, done);
}

void Endpoints::getPvpShopItems(bool refresh, const OnReply& done) {
    request("get_corps_shop_item", {{"use_refresh_card", refresh ? 1 : 0}}, done);
}

void Endpoints::buyPvpShopItem(const std::string& offer, int count, const OnReply& done) {
    request("buy_corps_shop_item", {{"type_id", offer}, {"count", count}, {"gs", 0}}, done);
}

// --- Statistics ----------------------------------------------------------------------------------------

void Endpoints::logEvent(Behavior event) { logEvent(event, {}); }

// Adds a record and posts the whole batch when it is asked to or when more than MOST_EVENTS have
// gathered, that is with the 51st. Without a session records only pile up, beyond that number too,
// and leave with the first due batch after the login.
void Endpoints::logEvent(Behavior event, const Json& backup, bool flushNow) {
    Json record{{"ts", engine().clock.seconds()}, {"id", event}};
    if (!backup.is_null()) record["backup"] = backup;
    mEvents.push_back(std::move(record));
    if (Session.empty() || !(flushNow || mEvents.size() > MOST_EVENTS)) return;
    // The exchange empties mEvents as the batch is taken out, so no record is posted in two
    // batches.
    doRequestSilently("post_behavior", {{"behavior", Json(std::exchange(mEvents, {}))}});
}

// Cuts UTF-8 text to at most the given number of bytes without splitting a character. In "aé" the
// é takes bytes 1 and 2; a limit of 2 would cut before its second byte, so the end steps back to 1
// and "a" remains.
std::string shorten(std::string_view text, size_t bytes) {
    // Text that fits keeps end == size, which skips the loop and with it a read past the end.
    size_t end = std::min(text.size(), bytes);
    while (end > 0 && end < text.size() && (text[end] & 0xC0) == 0x80) --end;
    return std::string(text.substr(0, end));
}

// Trims blanks and line breaks at both ends, keeps those inside, and swaps each '&' for its
// full-width form: " a&b " becomes "a＆b".
std::string cleanText(std::string_view typed) {
    const size_t start = typed.find_first_not_of(" \t\r\n");
    if (start == typed.npos) return "";
    // The last non-blank exists because the first was found. For "  ab " they are at 2 and 3, so 3
    // + 1 - 2 = 2 characters are kept.
    std::string text(typed.substr(start, typed.find_last_not_of(" \t\r\n") + 1 - start));
    // The replacement contains no '&' byte, so searching on from the same place finds the next one
    // and the loop ends.
    for (size_t at = 0; (at = text.find('&', at)) != text.npos;) text.replace(at, 1, "＆");
    return text;
}

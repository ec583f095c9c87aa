#pragma once
#include "src/net/Behavior.h"
#include "src/net/Connection.h"

/// What a player has typed, as it is sent: without blanks around it, and with a wide "&", because the plain
/// one divides fields.
std::string cleanText(std::string_view typed);
/// As many whole characters as so many bytes can hold.
std::string shorten(std::string_view text, size_t bytes);

/// What the game asks of the game server, one function for each endpoint:
///
///     server().Raid(7, 3, {*this, [this](const Reply& reply) {
///         if (!reply) return showMessageConfirm(reply.error);
///         account().apply(reply.data);
///         refresh();
///     }});
///
/// Amounts, prices and rights are judged there. Nothing here looks at a reply.
class Endpoints : public Connection {
public:
    /// There is one at a time; server() is it.
    explicit Endpoints(Transport transport = {});
    ~Endpoints();

    // --- Account ---------------------------------------------------------------------------------------

    /// The named parts of what the server knows: "stage", "backpack", "daily_energy" ...
    void getUserInfo(const std::vector<std::string>& parts, const OnReply& done);
    /// Ten names to choose from, as a bare list.
    void createUserClickRandom(const OnReply& done);
    void commitDisplayNameIcon(const std::string& name, int icon, const OnReply& done);
    void getFriendInfo(const std::vector<int64_t>& users, const OnReply& done);
    void getDailyEnergy(const OnReply& done);
    enum Purchase { Stamina = 1, Gold };
    void fastPurchase(Purchase what, const OnReply& done);
    /// The tries of a level anew.
    void buyTollgateChallengeChance(int level, const OnReply& done);
    void exchangeCDKey(const std::string& code, const OnReply& done);
    void sendFeedback(const std::string& feedback, const OnReply& done);
    void getNotice(const OnReply& done);
    /// Whether friends may send gifts. The server keeps it, but no screen has the switch yet.
    void setGiftClose(int value);
    /// A finished lesson: "Endless" or "Tollgate" and a number.
    void syncGuildStep(const std::string& step, int value);

    // --- Levels and battles ----------------------------------------------------------------------------

    void enterTollgate(int level, const OnReply& done);
    void startEndless(const OnReply& done);
    /// Reports how a battle went, to "game_end", "activity_game_end" or "endless_game_end".
    void gameEnd(const std::string& endpoint, const Json& result, const OnReply& done);
    void Raid(int level, int count, const OnReply& done);
    void getTollgateRank(int level, const OnReply& done);
    void getInfinityWorldRank(const OnReply& done);
    void getActivityStage(const OnReply& done);

    // --- Shop ------------------------------------------------------------------------------------------

    void buyGoods(const std::string& id, const OnReply& done);
    void getLimitShop(const OnReply& done);
    void buyLimitShopItem(const std::string& id, const OnReply& done);
    void lotteryReward(const std::string& id, const OnReply& done);

    /// Opens an order for something that costs money. Some stores have a charge point for it.
    void getOrder(const std::string& goods, const std::string& chargePoint, const OnReply& done);
    /// Asks after some seconds whether an order has been paid and delivered, behind an overlay that goes at
    /// the latest 20 seconds later.
    void queryOrder(double seconds, const std::string& order, const OnReply& done);
    /// The same now, and in the background.
    void queryOrderSilently(const std::string& order, const OnReply& done);
    /// Hands in the receipt of a store. It names a price, which several goods may have.
    void buyEnd(const std::string& receipt, const std::string& goods, const OnReply& done);

    // --- Mail ------------------------------------------------------------------------------------------

    void getMail(const OnReply& done);
    void getMailAttach(const std::string& mail, const OnReply& done);
    enum MailKind { FriendMail = 1, SystemMail };
    void getMassAttachMail(MailKind kind, const OnReply& done);

    // --- Rewards ---------------------------------------------------------------------------------------

    void getTaskReward(int task, const OnReply& done);
    void getLoginReward(int day, const OnReply& done);
    void getAchievementReward(int group, const std::string& achievement, const OnReply& done);
    /// The chest of so many activity points.
    void getActivityReward(int points, const OnReply& done);

    // --- Towers and equipment --------------------------------------------------------------------------

    /// The battle team, in the order of its positions.
    void changeTower(const std::vector<std::string>& towers, const OnReply& done);
    void characterUpgrade(const std::string& tower, int levels, const OnReply& done);
    void characterAdvance(const std::string& tower, const OnReply& done);
    /// Puts on the best equipment and buys levels, as far as gold goes.
    void CharacterAutoUpgrade1(const std::string& tower, const OnReply& done);
    /// A new tower from its pieces.
    void composeTower(const std::string& number, const OnReply& done);
    void replaceEquipment(const std::string& tower, const std::string& worn, const std::string& stored,
                          const OnReply& done);
    /// Gives so many oils of each kind to a piece.
    void upgradeEquipment(const std::string& tower, const std::string& piece,
                          const std::map<std::string, int>& oils, const OnReply& done);
    /// Makes a piece into the target and uses up others. The tower is empty for a stored piece.
    void combine(const std::string& tower, const std::string& piece, const std::string& target,
                 const std::vector<std::string>& usedUp, const OnReply& done);
    void sellItem(const std::vector<std::string>& pieces, const OnReply& done);

    // --- Legion ----------------------------------------------------------------------------------------

    /// `gs` is 1 while the lesson about the legion is due.
    void getMainPvpInfo(int gs, const OnReply& done);
    void getPvpEnemy(const OnReply& done);
    void startBattle(int gs, int64_t enemy, int enemyRank, int ownRank, const OnReply& done);
    void pvpResult(int gs, bool won, const OnReply& done);
    void getPvpReward(const OnReply& done);
    /// The legion's team, in the order of its positions.
    void changeCorps(const std::vector<std::string>& lords, const OnReply& done);
    void upgradeCorps(const std::string& lord, int level, const OnReply& done);
    /// The present offers, or new ones for a refresh card.
    void getPvpShopItems(bool refresh, const OnReply& done);
    void buyPvpShopItem(const std::string& offer, int count, const OnReply& done);

    // --- Statistics ------------------------------------------------------------------------------------

    /// Notes what the player does. Events leave when there are more than 50, or at once if it must be; before
    /// a login they wait for it.
    void logEvent(Behavior event);
    void logEvent(Behavior event, const Json& backup, bool flushNow = false);

private:
    std::vector<Json> mEvents; ///< not sent yet
};

Endpoints& server();

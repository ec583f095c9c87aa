#pragma once
#include "src/net/Behavior.h"
#include "src/net/Connection.h"

/// What a player has typed, as it is sent: without blanks around it, and with a wide "&", because the plain
/// one divides fields.
std::string cleanText(std::string_view typed);

/// What the game asks of the game server, one function for each endpoint:
///
///     server().Raid(7, 3, [](const Reply& reply) {
///         if (!reply) return showMessageConfirmWithID(reply.error);
///         account().apply(reply.data);
///     });
///
/// Amounts, prices and rights are judged there. Nothing here looks at a reply.
class Endpoints : public Connection {
public:
    /// There is one at a time; server() is it.
    explicit Endpoints(Transport transport = {});
    ~Endpoints();

    // --- Account ---------------------------------------------------------------------------------------

    /// The named parts of what the server knows: "stage", "backpack", "daily_energy" ...
    void GetUserInfo(const std::vector<std::string>& parts, const OnReply& done);
    /// Ten names to choose from, as a bare list.
    void CreateUserClickRandom(const OnReply& done);
    void commitDisnameIcon(const std::string& name, int icon, const OnReply& done);
    void GetFriendInfo(const std::vector<int64_t>& users, const OnReply& done);
    void GetDailyEnergy(const OnReply& done);
    enum Purchase { Stamina = 1, Gold };
    void FastPurchase(Purchase what, const OnReply& done);
    /// The tries of a level anew.
    void BuyTollgateChallengeChance(int level, const OnReply& done);
    void ExchangeCDKey(const std::string& code, const OnReply& done);
    void SendFeedback(const std::string& feedback, const OnReply& done);
    void GetNotice(const OnReply& done);
    /// Whether friends may send gifts.
    void SetGiftClose(int value);
    /// A finished lesson: "Endless" or "Tollgate" and a number.
    void SyncGuildStep(const std::string& step, int value);

    // --- Levels and battles ----------------------------------------------------------------------------

    void enterTollgate(int level, const OnReply& done);
    void startEndless(const OnReply& done);
    /// Reports how a battle went, to "game_end", "activity_game_end" or "endless_game_end".
    void GameEnd(const std::string& endpoint, const Json& result, const OnReply& done);
    void Raid(int level, int count, const OnReply& done);
    void GetTollgateRank(int level, const OnReply& done);
    void getInfinityWorldRank(const OnReply& done);
    void GetActivityStage(const OnReply& done);

    // --- Shop ------------------------------------------------------------------------------------------

    void BuyGoods(const std::string& id, const OnReply& done);
    void GetLimitShop(const OnReply& done);
    void BuyLimitShopItem(const std::string& id, const OnReply& done);
    void LotteryReward(const std::string& id, const OnReply& done);

    /// Opens an order for something that costs money. Some stores have a charge point for it.
    void GetOrder(const std::string& goods, const std::string& chargePoint, const OnReply& done);
    /// Asks after some seconds whether an order has been paid and delivered, behind an overlay that goes at
    /// the latest 20 seconds later.
    void QueryOrder(double seconds, const std::string& order, const OnReply& done);
    /// Hands in the receipt of a store. It names a price, which several goods may have.
    void BuyEnd(const std::string& receipt, const std::string& goods, const OnReply& done);

    // --- Mail ------------------------------------------------------------------------------------------

    void GetMail(const OnReply& done);
    void GetMailAttach(const std::string& mail, const OnReply& done);
    enum MailKind { FriendMail = 1, SystemMail };
    void GetMassAttachMail(MailKind kind, const OnReply& done);

    // --- Rewards ---------------------------------------------------------------------------------------

    void GetTaskReward(int task, const OnReply& done);
    void GetLoginReward(int day, const OnReply& done);
    void GetAchievementReward(int group, const std::string& achievement, const OnReply& done);
    /// The chest of so many activity points.
    void GetActivityReward(int points, const OnReply& done);

    // --- Towers and equipment --------------------------------------------------------------------------

    /// The battle team, in the order of its positions.
    void ChangeTower(const std::vector<std::string>& towers, const OnReply& done);
    void CharacterUpgrade(const std::string& tower, int levels, const OnReply& done);
    void CharacterAdvance(const std::string& tower, const OnReply& done);
    /// Puts on the best equipment and buys levels, as far as gold goes.
    void CharacterAutoUpgrade1(const std::string& tower, const OnReply& done);
    /// A new tower from its pieces.
    void composeTower(const std::string& number, const OnReply& done);
    void replaceEquipment(const std::string& tower, const std::string& worn, const std::string& stored,
                          const OnReply& done);
    /// Gives so many oils of each kind to a piece.
    void UpgradeQuipment(const std::string& tower, const std::string& piece,
                         const std::map<std::string, int>& oils, const OnReply& done);
    /// Makes a piece into the target and uses up others. The tower is empty for a stored piece.
    void combine(const std::string& tower, const std::string& piece, const std::string& target,
                 const std::vector<std::string>& usedUp, const OnReply& done);
    void SellMaterial(const std::vector<std::string>& pieces, const std::vector<std::string>& materials,
                      const OnReply& done);
    void sellItem(const std::vector<std::string>& pieces, const OnReply& done);

    // --- Legion ----------------------------------------------------------------------------------------

    /// `gs` is 1 while the lesson about the legion is due.
    void GetMainPvpInfo(int gs, const OnReply& done);
    void GetPvpEnemy(const OnReply& done);
    void startBattle(int gs, int64_t enemy, int enemyRank, int ownRank, const OnReply& done);
    void PVPResult(int gs, bool won, const OnReply& done);
    void GetPvpReward(const OnReply& done);
    /// The legion's team, in the order of its positions.
    void ChangeCorps(const std::vector<std::string>& lords, const OnReply& done);
    void UpgradeCorps(const std::string& lord, int level, const OnReply& done);
    /// The present offers, or new ones for a refresh card.
    void GetPvpShopItems(bool refresh, const OnReply& done);
    void BuyPvpShopItem(const std::string& offer, int count, const OnReply& done);

    // --- Statistics ------------------------------------------------------------------------------------

    /// Notes what the player does. Events leave when there are more than 50, or at once if it must be.
    void logEvent(Behavior event);
    void logEvent(Behavior event, const Json& backup, bool flushNow = false);

private:
    std::vector<Json> mEvents; ///< not sent yet
};

Endpoints& server();

#pragma once
#include "src/account/EquipData.h"
#include "src/account/GameData.h"
#include "src/account/InfinityRank.h"
#include "src/account/MailData.h"
#include "src/account/PlayerData.h"
#include "src/account/ShopData.h"
#include "src/account/TollgateData.h"
#include "src/account/UnsentLevels.h"

/// All that the game knows of the player, as far as the server has told it.
///
/// It is one object, made anew for every login, so nothing of one account can show in the next and nothing is
/// ever reset. Whoever is called late holds it weakly.
struct PlayerAccount : Object {
    PlayerData player;
    TollgateData tollgate;
    EquipData equip;
    ShopData shop;
    MailData mail{*this};
    GameData game;
    UnsentLevels unsentLevels{*this};
    std::map<std::string, int> guideSteps; ///< lessons of the tutorial; 1 once finished
    InfinityRank infinityRank;
    // What fell last in a battle; the next is of another sort, also in the next battle.
    std::string lastGift; ///< of a kill streak
    int lastSquare = 1;   ///< its type; counts late in the game
    /// The menu opens with the notices when the player comes to it for the first time after a login.
    bool beginsWithNotices = false;

    /// Takes all that a reply says of the account. Every reply goes through here. Who wants to compare reads
    /// the old values before.
    void apply(const Json& reply);

    /// What the player holds for making equipment, without the piece itself.
    HeldInputs heldInputs(const Equip& piece) const;
};

PlayerAccount& account();

/// Takes a reply into the account in any case, before whoever waits for it hears it.
OnReply applied(OnReply hear);

/// Forgets the player, before the data of a login is applied.
void newAccount();

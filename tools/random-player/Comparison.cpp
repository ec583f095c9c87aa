#include "base/Digest.h"
#include "base/Require.h"
#include "server/Realm.h"
#include "src/account/PlayerAccount.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"
#include "tables/Tables.h"
#include "tools/random-player/RandomPlayer.h"

/// Whether game and server agree on what the player has, whatever became of the requests until now.

namespace {
using Lines = std::set<std::string>;

std::string listed(const auto& list) {
    std::string line;
    for (const auto& each : list) line += text(' ', each);
    return line;
}

std::string nameOf(const Equip& piece) { return text(' ', piece.UUID, ' ', piece.csv->ID, ' ', piece.exp); }

/// What the player owns and has done.
Lines shownBy(const PlayerAccount& account) {
    const PlayerData& player = account.player;
    Lines lines{text("gold ", player.mGold, ", diamonds ", player.mGem),
                text("level ", player.mLevel, ' ', player.mExp),
                text("stamina ", player.mStrength, ", bought ", player.strengthBuyTimes),
                text("name ", player.playerName, ' ', player.playerIcon),
                text("logins ", player.mLoginTimes, listed(player.mRewardList)),
                text("draws ", player.mSingleDraws),
                text("bonds", listed(player.FateData)),
                text("activity ", player.activity_value),
                text("stars ", account.tollgate.getTotalStar()),
                text("endless ", account.tollgate.getInfinityManScore())};
    for (const Backpack::Counts* counts : {&player.toolsNumber, &player.towerPiece, &player.mMaterials})
        for (const auto& [id, count] : *counts)
            if (count) lines.insert(text("holds ", id, ' ', count));
    for (const auto& [uuid, piece] : account.equip) lines.insert("stored" + nameOf(piece));
    for (const auto& [id, tower] : player.towers) {
        std::string line = text("hero ", id, ' ', tower.csv->ID, ' ', tower.upgradeLevel);
        for (const Equip& piece : tower.mEquips) line += nameOf(piece);
        lines.insert(line);
    }
    std::string team = "team";
    for (const TowerRecord* tower : player.getMainTowerTeam()) team += text(' ', tower->ID);
    lines.insert(team);
    for (const auto& [id, task] : player.mMission)
        lines.insert(text("task ", id, ' ', task.progress, ' ', int(task.status)));
    for (const auto& [points, state] : player.mActivity)
        lines.insert(text("chest ", points, ' ', int(state)));
    for (const auto& [group, levels] : player.mAchievement)
        for (const auto& [level, each] : levels)
            lines.insert(text("trophy ", group, ' ', level, ' ', each.progress, ' ', int(each.status)));
    for (const TollgateRow& row : tables().TollgateScv) {
        const auto [tries, extra] = account.tollgate.getRemainTimes(row.ID);
        const TollgateRecord* const level = account.tollgate.find(row.ID);
        lines.insert(text("tollgate ", row.ID, ' ', account.tollgate.getScore(row.ID), ' ', tries, ' ', extra,
                          level && level->max_star ? listed(level->star_seq) + listed(level->addition) : ""));
    }
    for (const auto* shop : {&tables().NormalShop, &tables().SalesShop, &tables().GiftPackCsv})
        for (const GoodsRow& row : *shop)
            lines.insert(text("sells ", row.ID, ' ', account.shop.isCanBuy(row.ID)));
    return lines;
}

std::string without(const Lines& lines, const Lines& others) {
    std::string rest;
    for (const std::string& line : lines)
        if (!others.contains(line)) rest += "\n  " + line;
    return rest;
}
}

/// What a login would tell now, asked from a copy of the servers.
Ref<PlayerAccount> RandomPlayer::nextLogin() {
    const std::filesystem::path copy = mServers.string() + "-copy";
    mNetwork.stop();
    std::filesystem::remove_all(copy);
    std::filesystem::copy(mServers, copy, std::filesystem::copy_options::recursive);
    const std::string token = [&] {
        RealmFile file(copy);
        return Accounts(file, 0).giveToken(server().Uin, "", mRun.clock.seconds(), 600);
    }();

    Server servers(copy, loadSettings(copy), mRun.clock, 1);
    const auto ask = [&](const char* endpoint, const std::string& body) {
        const Json reply =
            parseJson(servers.post(endpoint, text(body, "&sign=", md5(body), "&ts=1")).get()).value();
        return parseJson(reply.at("data").get<std::string>()).value();
    };
    auto account = make<PlayerAccount>();
    const Json player = ask("login", text("uin=", server().Uin, "&token=", token));
    account->apply(player);
    account->apply(ask("get_user_info",
                       text("session_id=", player.at("session").get<std::string>(), "&info_type=",
                            R"({"type":["stage","backpack","mission","achievement","shop","lottery"]})")));
    return account;
}

void RandomPlayer::compare() {
    note("compares");
    const double faults = mNetwork.faults;
    settle();
    if (isPlaying() && !server().Session.empty()) {
        // Some replies are lost for good, such as those that nobody waits for. The next one tells it all.
        bool isTold = false;
        const auto hear = [&](const Reply& reply) { isTold = bool(reply); };
        engine().guard([] { account().unsentLevels.send(); });
        settle();
        engine().guard([&] { server().getTollgateRank(1, applied({nobody, hear})); });
        settle();
        account().player.updateStrength();
        if (isTold) {
            const Lines game = shownBy(account()), kept = shownBy(*nextLogin());
            require(game == kept, "the game shows", without(game, kept), "\nand the server keeps",
                    without(kept, game));
        }
    }
    mNetwork.faults = faults;
}

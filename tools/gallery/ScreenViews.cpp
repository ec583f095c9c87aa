#include "tools/gallery/ScreenViews.h"

#include "base/Json.h"
#include "base/Require.h"
#include "engine/Engine.h"
#include "server/Items.h"
#include "server/Realm.h"
#include "src/account/Celebration.h"
#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"
#include "src/screens/FriendInfoUI.h"
#include "src/screens/MainUI.h"
#include "src/screens/WorldMap.h"
#include "tables/Messages.h"
#include "tools/gallery/Sheet.h"
#include "tools/run/Run.h"

namespace {
namespace fs = std::filesystem;

struct View {
    const char* name;
    void (*show)();
};
const std::string& firstHero() { return account().player.getMainTowerTeam()[0]->ID; }

const std::vector<View> VIEWS{
    {"menu", [] { MainUI::show(); }},
    {"heroes", [] { MainUI::show("CharacterMainUI"); }},
    {"team", [] { MainUI::show("ChangeCharacterUI"); }},
    {"bag", [] { MainUI::show("DepotBagUI"); }},
    {"handbook", [] { MainUI::show("HandbookUI"); }},
    {"mail", [] { MainUI::show("MailUI"); }},
    {"offers", [] { MainUI::show("ShopUI", ShopTab::Offers); }},
    {"tools", [] { MainUI::show("ShopUI", ShopTab::Tools); }},
    {"diamonds", [] { MainUI::show("ShopUI", ShopTab::Diamonds); }},
    {"gold", [] { MainUI::show("ShopUI", ShopTab::Gold); }},
    {"daily shop", [] { MainUI::show("ShopTimerUI"); }},
    {"packs", [] { openScreen("NovicePacksUI"); }},
    {"treasure", [] { MainUI::show("TreasureUI"); }},
    {"tasks", [] { MainUI::show("RewardUI", RewardTab::Daily); }},
    {"activity", [] { MainUI::show("RewardUI", RewardTab::Activity); }},
    {"achievements", [] { MainUI::show("RewardUI", RewardTab::Achievements); }},
    {"logins", [] { MainUI::show("RewardUI", RewardTab::Login); }},
    {"settings", [] { MainUI::show("OptionUI"); }},
    {"notices", [] { MainUI::show("OptionUI", true); }},
    {"endless", [] { MainUI::show("InfinityRank"); }},
    {"a player", [] { showFriendInfo(server().Uin, "", 1); }},
    {"events", [] { MainUI::show("ActivityStageUI"); }},
    {"forge",
     [] {
         MainUI::show("EquipCombineUI", {{"hero", firstHero()}, {"slot", 1}});
     }},
    {"change a piece",
     [] {
         MainUI::show("EquipmentUI", {{"hero", firstHero()}, {"slot", 1}});
     }},
    {"new level",
     [] {
         MainUI::show();
         --account().player.mLevelCompose;
         celebrateLevel();
     }},
    {"map", [] { WorldMap::show(); }},
    {"level", [] { WorldMap::show(1); }},
};

/// Lets the game go on until something that servers or loads work on has come.
void wait(Run& run, const std::function<bool()>& come) {
    for (int i = 0; i < 20'000 && !come(); ++i) {
        run.step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    require(come(), "it never comes");
}

/// Waits for a screen, and a moment longer.
void settle(Run& run) {
    wait(run, [] {
        const Node& scene = engine().director.scene();
        return (dynamic_cast<const MainUI*>(&scene) || dynamic_cast<const WorldMap*>(&scene))
               && !engine().director.fading() && !server().isConnecting();
    });
    for (int i = 0; i < 90; ++i) run.step();
}

/// What the server answers to this request.
Json ask(Run& run, const std::function<void(const OnReply&)>& request) {
    std::optional<Reply> answer;
    request({nobody, [&](const Reply& reply) { answer = reply; }});
    wait(run, [&] { return answer.has_value(); });
    require(answer->error.empty(), answer->error);
    return answer->data;
}

void logIn(Run& run) {
    newAccount();
    ask(run, [](const OnReply& done) { server().checkDevice(done); });
    account().apply(ask(run, [](const OnReply& done) { server().Login(done); }));
    account().apply(ask(run, [](const OnReply& done) {
        server().getUserInfo({"stage", "backpack", "mission", "achievement", "login_reward", "shop", "fate"},
                             done);
    }));
    for (int lesson = Lessons::LevelUp; lesson <= Lessons::PvpBattle; ++lesson)
        GuildHelper::setTollgateId(lesson);
}

/// Gives the newest account of a server a lot of everything.
void enrich(const fs::path& folder) {
    RealmFile file(folder);
    Accounts accounts(file, 0);
    const Account* const found = accounts.find(accounts.newUin() - 1);
    require(found, "nobody has logged in");
    Account rich = *found;
    rich.gold = rich.gem = rich.merit = 99'999'999;
    rich.strength = 9'999;
    rich.exp = 2'000'000;
    for (const int type : heroTypes()) grant(rich, {towerID(type, 1)});
    for (OwnedTower& tower : rich.towers) {
        tower.no = towerID(tower.row().Type, 10);
        tower.lvl = 60;
    }
    for (const ToolRow& tool : tables().ToolCsv) rich.items[tool.toolID] = 9'999;
    for (const TowerPieceRow& pieces : tables().TowerPieces) rich.items[pieces.ID] = 999;
    for (const EquipRow& piece : tables().EquipCsv)
        if (rich.equipment.size() < 150) grant(rich, {piece.ID});
    for (const TollgateRow& level : tables().TollgateScv)
        if (isNormalLevel(level.ID) && level.ID < 60) rich.levels[level.ID] = {123'456, 7, 7};
    for (const char* title :
         {"A present for all who have been with us from the first day on", "Best of the week"})
        for (const char* thing : {"", "gold", "Diamonds", "strength"})
            rich.mails.push_back({.mail_id = rich.newID(),
                                  .title = title,
                                  .content = title,
                                  .mail_time = Clock().seconds(),
                                  .source_name = "The garden",
                                  .attach_type = *thing ? codeOf(thing, &PrizeCodes::mail) : 0,
                                  .attach_id = thing,
                                  .attach_count = 100'000});
    accounts.save(rich);
}

void draw(Window& window, const fs::path& folder, const fs::path& file, const char* language) {
    Run run(folder, window.points(), Clock().now());
    run.start();
    engine().language = messageLanguage = language;
    logIn(run);
    std::vector<Ref<Node>> pictures;
    for (const View& view : VIEWS) {
        engine().guard(view.show);
        settle(run);
        pictures.push_back(photograph(window));
    }
    Sheet sheet(window, file, {320, 480});
    for (size_t i = 0; i < VIEWS.size(); ++i) {
        pictures[i]->setScale(0.46f);
        sheet.add(VIEWS[i].name, pictures[i], 250);
    }
}
}

void drawScreens(Window& window, const fs::path& out) {
    const fs::path folder = out / "settings" / "player";
    fs::remove_all(folder);
    for (const char* language : {"EN", "CN"})
        draw(window, folder, out / text("screens-new-", language), language);
    enrich(folder / "server");
    for (const char* language : {"EN", "CN"})
        draw(window, folder, out / text("screens-rich-", language), language);
}

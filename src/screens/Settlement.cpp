#include "src/screens/Settlement.h"

#include "engine/Shapes.h"
#include "src/account/Celebration.h"
#include "src/account/GuildHelper.h"
#include "src/account/HeadData.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/Aim.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/screens/PlayerHeader.h"
#include "src/screens/Screens.h"
#include "tables/Unlocks.h"

namespace {
constexpr int UNHURT = 10; ///< life of the goal that is worth fireworks
constexpr size_t LOOT_SLOTS = 10;

struct ResultPage : Layout {
    Label &scorecurr = member("scorecurr"), &GameScore = member("GameScore");
    Label &ScoreHistory = member("ScoreHistory"), &HistoryScore = member("HistoryScore");
    Node& HistoryHighestTitle = member("HistoryHighestTitle");
    Node &aHead = member("aHead"), &EffectNode = member("EffectNode"), &LoseShining = member("LoseShining");
    Node &flowerL = member("flowerL"), &flowerR = member("flowerR");
    Node &stareL = member("stareL"), &stareR = member("stareR");
};

/// Ten slots for what the battle has brought, or a word that it was nothing.
struct LootPage : Layout {
    Node &Drops = member("Drops"), &Nothing = member("Nothing");

    /// Shows something in the next slot, at first perhaps under a cover. Null for what has no picture, and
    /// when all are full.
    Node* put(const std::string& id, int count, const std::string& cover);

    size_t used = 0;
    int closed = 0;                          ///< chests
    std::vector<std::function<void()>> sums; ///< grow once all chests are open
};

struct RewardPage : LootPage {
    Label &goldnumber = member("goldnumber"), &Expnumber = member("Expnumber");
    Label &EquipExpnumber = member("EquipExpnumber"), &Diamondnumber = member("Diamondnumber");
    Node &GoldIcon = member("GoldIcon"), &DiamondIcon = member("DiamondIcon");
    Node &TryAgainNode = member("TryAgainNode"), &ExpAddEffectNode = member("ExpAddEffectNode");
    Button &Again = member("Again"), &Back = member("Back");

    /// The way on is green: onward after a win, another try after a defeat, whose price it names.
    void showWays(const TollgateRow& level, bool win);
    /// After a defeat, marks what would help now.
    void showHelp(bool win) const;
};

struct RankCell : Layout {
    Label &FriendName = member("FriendName"), &FriendScore = member("FriendScore");
    Node& FriendIcon = member("FriendIcon");
};

struct Drop {
    std::string drop_id = idOf(&PrizeCodes::drop, field("type", 0), field("drop_id", ""));
    int count = field("count");
    bool effect = field("effect", true); ///< whether it comes in a chest
};

// --- What the battle has brought ---

void playAgain(GameScene& scene) {
    scene.flow.offerTry({scene, [&scene] { scene.flow.playAgain(); }},
                        {scene, [&scene] { scene.flow.quitGame(); }});
}

/// Something lies in the place of the item, until a chest opens.
void hideInChest(LootPage& page, Node& slot, const Ref<Node>& item, const std::string& picture) {
    const auto cover = make<Sprite>(picture);
    slot.add(cover, -1);
    item->setVisible(false);
    ++page.closed;
    slot.run(sequence(delay(1), call([&page, &slot, cover, item] {
                          engine().audio.playEffect(tables().AudioCsv.at("GameChest").Path);
                          const auto opened = [&page] {
                              if (--page.closed == 0)
                                  for (const auto& add : page.sums) add();
                          };
                          const auto chest = playOnce(slot, "eFF_ui_chest", {page, opened});
                          chest->onFrame([cover, item](Bone&, const std::string& event, int, int) {
                              if (event == "onItem1FadeOut") cover->run(sequence(fadeOut(0.5), removeNode()));
                              if (event == "onItem2FadeIn") item->setVisible(true);
                          });
                      })));
}

/// Gold or diamonds fly from their slot to their sum, which grows by them.
void addUp(Layout& page, const Node& slot, Node& icon, Label& label, int sum) {
    constexpr float LENGTH = 576; ///< of the drawn way, which leads up
    const Point from = page.fromWindow(slot.windowPosition()), to = page.fromWindow(icon.windowPosition());
    const auto flight = playOnce(page, "eff_ui_Gold_rising");
    flight->setPosition(from);
    flight->setRotation(countAngleForUp(from, to));
    flight->setScale(1, float(distance(from, to)) / LENGTH);
    flight->onFrame([&icon](Bone&, const std::string& event, int, int) {
        if (event == "onEffect") playOnce(icon, "eff_ui_Gold_rising_02");
    });
    label.run(sequence(scaleTo(0.2, 1.2f), call([&label, sum] { label.setText(text("+", sum)); }),
                       scaleTo(0.2, 1)));
}

/// What the battle has earned for the first time: tools, then gold, then diamonds.
std::vector<const BonusRow*> newBonuses(const TollgateRow& level, const std::vector<int>& before) {
    std::vector<const BonusRow*> earned;
    const std::vector<int> now = account().tollgate.getBonus();
    for (size_t i = 0; i < now.size(); ++i)
        if (now[i] < before.at(i)) earned.push_back(&tables().BonusCsv.at(level.Bonuses[i]));
    std::ranges::sort(earned, {}, [](const BonusRow* bonus) {
        return bonus->Bonustype == BonusReward::Tool ? 0 : int(bonus->Bonustype);
    });
    return earned;
}

/// Tells more of a reward; not of pieces while the lesson about the treasure hunt is due.
void showItem(const std::string& id) {
    if (!tables().TowerPieces.find(id) || !GuildHelper::needGuildTreasure())
        GameScene::screens.open("ItemView", id);
}

Node* LootPage::put(const std::string& id, int count, const std::string& cover) {
    if (++used > LOOT_SLOTS) return nullptr;
    const auto item = showItemIcon(id, count);
    if (!item) return nullptr;
    Drops.setVisible(true), Nothing.setVisible(false);
    Node& slot = get<Node>(text("Drop", used));
    slot.add(item);
    if (!cover.empty()) hideInChest(*this, slot, item, cover);
    get<Button>(text("Item", used)).onClick([id] { showItem(id); });
    return &slot;
}

void showDrops(LootPage& page, const std::vector<Drop>& drops) {
    for (const Drop& drop : drops) page.put(drop.drop_id, drop.count, drop.effect ? "gameBox.png" : "");
}

void showBonuses(RewardPage& page, const TollgateRow& level, const std::vector<const BonusRow*>& bonuses) {
    for (const BonusRow* bonus : bonuses) {
        const int count = bonus->Bonuscount;
        const bool isGold = bonus->Bonustype == BonusReward::Gold;
        const bool isDiamonds = bonus->Bonustype == BonusReward::Diamonds;
        const std::string id = prizeOf(*bonus).id;
        const Node* const slot = page.put(id, count, bonus->picture);
        if (!slot || !(isGold || isDiamonds)) continue;
        page.sums.push_back([&page, slot, isGold, sum = isGold ? level.Money + count : count] {
            addUp(page, *slot, isGold ? page.GoldIcon : page.DiamondIcon,
                  isGold ? page.goldnumber : page.Diamondnumber, sum);
        });
    }
}

void RewardPage::showWays(const TollgateRow& level, bool win) {
    const auto [left, extra] = account().tollgate.getRemainTimes(level.ID);
    if (left <= 0 && extra)
        Again.caption().setText(fillText(getMessage("HintUiSettlement_Extra"), getExtraCost(level, extra)));
    if (win) return;
    Again.setPicture("greenButton.png");
    Back.setPicture("blueButton.png");
    Back.caption().setText(getMessage("HintUiSettlement_Back"));
}

void RewardPage::showHelp(bool win) const {
    const auto team = account().player.getMainTowerTeam();
    const int64_t gold = account().player.mGold;
    get<Node>("MarkTrain").setVisible(!win && std::ranges::any_of(team, [=](const TowerRecord* hero) {
        return hero->canUpgrade(gold) == UpgradeCheck::Possible;
    }));
    get<Node>("MarkPromote").setVisible(!win && std::ranges::any_of(team, [](const TowerRecord* hero) {
        return hero->canAdvance() == AdvanceCheck::Possible;
    }));
    get<Node>("Prizes").setVisible(!win && account().player.getRewardNumber() > 0);
}

/// Shows a page in the middle of the window.
void showPage(const GameScene& scene, const Ref<Layout>& page) {
    page->setPosition(Global::centerPoint());
    scene.battle()->ui->add(page, 100);
}

void darken(const GameScene& scene, uint8_t opacity) {
    scene.battle()->ui->add(make<ColorLayer>(Color{0, 0, 0, opacity}), 99);
}

/// A button that takes its page away and goes on.
Callback turning(std::function<void()> goOn) {
    return pressed([goOn = std::move(goOn)](Layout& page) {
        page.remove();
        goOn();
    });
}

/// The ways on from the last page.
Callbacks waysOn(GameScene& scene) {
    return {{"ClickAgain", turning([&scene] { playAgain(scene); })},
            {"ClickCancel", turning([&scene] { scene.flow.quitGame(); })}};
}

/// A glint runs along the experience, for as long as the chests need to open.
void shine(RewardPage& page) {
    constexpr float LENGTH = 290; ///< of the full bar
    const auto glint =
        playOnce(page.ExpAddEffectNode, "eff_ui_experience_progress", [] { celebrateLevel(); });
    const float filled = LENGTH * float(account().player.mExpPercent) / 100;
    glint->run(moveTo(glint->duration(glint->current()), {filled, 0}));
}

void showRewardPage(GameScene& scene, const GameScene::Outcome& outcome) {
    const auto leadTo = [&scene](const char* screen) {
        return pressed([&scene, screen] { scene.flow.quitGame(screen); });
    };
    Callbacks callbacks = waysOn(scene);
    callbacks.insert({{"onClickUpgradeButton", leadTo("CharacterMainUI")},
                      {"onClickAdvancedButton", leadTo("CharacterMainUI")},
                      {"onClickPrizes", leadTo("RewardUI")},
                      {"onClickGeocachingButton", pressed([&scene] {
                           if (account().tollgate.getLastUnlock() >= OPENS_TREASURE)
                               scene.flow.quitGame("TreasureUI");
                           else
                               showMessageConfirm("HintGuideTreasure");
                       })}});
    const auto page = load<RewardPage>(CCBResource::UI::RESULT_NEW_2, callbacks);
    const TollgateRow& level = scene.battle()->level;
    const auto gain = [&](int amount) { return text("+", outcome.win ? amount : 0); };
    page->goldnumber.setText(gain(level.Money));
    page->Expnumber.setText(gain(level.RoleExp));
    page->EquipExpnumber.setText(gain(level.EquipExp));
    page->Diamondnumber.setText(gain(0));
    page->TryAgainNode.setVisible(!outcome.win);
    page->showWays(level, outcome.win);
    page->showHelp(outcome.win);
    showPlayer(*page, HeadStyle::WorldMap);
    showPage(scene, page);
    playMusic("music/Main_BGM.mp3");

    const auto drops = read<std::vector<Drop>>(outcome.drop_list);
    const auto bonuses = newBonuses(level, outcome.bonuses);
    if (drops.empty() && bonuses.empty()) return;
    showDrops(*page, drops);
    showBonuses(*page, level, bonuses);
    shine(*page);
}

// --- How it went ---

void celebrate(ResultPage& page, int life) {
    playMusic("music/Finish_S_Win.mp3", false);
    page.aHead.add(load(CCBResource::UI::VICTORY));
    playLoop(page.LoseShining, "eff_ui_victory_Turn")->setScale(2);
    if (life >= UNHURT) playLoop(page.EffectNode, "eff_ui_victoryfirework");
    playLoop(page.flowerL, "eff_ui_victory_flower")->setScale(-1, 1);
    playLoop(page.flowerR, "eff_ui_victory_flower");
    playLoop(page.stareL, "eff_ui_victory_Stars")->setScale(-1, 1);
    playLoop(page.stareR, "eff_ui_victory_Stars");
}

void console(ResultPage& page) {
    playMusic("music/Finish_S_Lost.mp3", false);
    page.aHead.add(load(CCBResource::UI::LOSE));
    playLoop(page.LoseShining, "eff_ui_Failure_Turn")->setScale(2);
}

void showRanking(ResultPage& page) {
    const auto& best = account().game.tollgateRank;
    for (size_t i = 0; i < std::min<size_t>(best.size(), 3); ++i) {
        const auto cell = load<RankCell>(CCBResource::UI::RESULT_1_TAB1);
        cell->FriendName.setText(best[i].dis_name);
        cell->FriendScore.setText(text(best[i].score));
        cell->FriendIcon.add(HeadData::showIcon(best[i].avtar, best[i].icon));
        page.get<Node>(text("Friend", i + 1)).add(cell);
    }
}

// --- Endless runs and events ---

Callback sharing(int score) {
    return pressed([score] {
        engine().device.platformShare(getMessage("ShareTitleScore"),
                                      fillText(getMessage("ShareTemplate_T008"), score), [] {});
    });
}

/// The loot, and the ways on.
Ref<LootPage> showLoot(GameScene& scene, const char* layout, const Json& drop_list, const char* title) {
    Callbacks callbacks = waysOn(scene);
    callbacks.emplace("onClickShow", sharing(scene.battle()->score));
    const auto page = load<LootPage>(layout, callbacks);
    page->get<Label>("Gold").setText(getMessage(title));
    showDrops(*page, read<std::vector<Drop>>(drop_list));
    showPage(scene, page);
    return page;
}

void showInfinity(GameScene& scene, const GameScene::Outcome& outcome) {
    const int score = scene.battle()->score;
    engine().audio.playEffect("music/endlesswin.mp3");
    const auto next = turning([&scene, drops = outcome.drop_list] {
        const auto loot =
            showLoot(scene, CCBResource::UI::RESULT_infinity2, drops, "HintUiSettlement_Infinity2_1");
        for (size_t i = 0; i < std::min(drops.size(), LOOT_SLOTS); ++i) // gold explains itself
            if (read<Drop>(drops[i]).drop_id == "gold")
                loot->get<Button>(text("Item", i + 1)).setEnabled(false);
    });
    const auto page =
        load(CCBResource::UI::RESULT_infinity, {{"onClickContinue", next}, {"onClickShow", sharing(score)}});
    InfinityRank& ranking = account().infinityRank;
    const bool best = score > ranking.thisWeekHightScore, everBest = best && score > outcome.bestScore;
    if (best) ranking.thisWeekHightScore = score;
    for (const auto& [label, words] :
         {std::pair{"scorecurr", getMessage("HintUiSettlement_Infinity_1")},
          {"GameScore", text(score)},
          {"WeekHighTitle", getMessage("HintUiSettlement_Infinity_2")},
          {"WeekHighestScore", text(ranking.thisWeekHightScore)},
          {"HistoryHighTitle", getMessage("HintUiSettlement_Infinity_3")},
          {"HistoryHighestScore", text(account().tollgate.getInfinityManScore())}})
        page->get<Label>(label).setText(words);
    page->get<Node>("WeekHighestTitle").setVisible(best && !everBest);
    page->get<Node>("HistoryHighestTitle").setVisible(everBest);
    playLoop(page->get<Node>("VictoryShining"), "eff_ui_victory_Turn")->setScale(1.5f);
    darken(scene, 128);
    showPage(scene, page);
}

void showActivity(GameScene& scene, const GameScene::Outcome& outcome) {
    constexpr double HEADER_SECONDS = 1.5;
    playMusic(outcome.win ? "music/Finish_S_Win.mp3" : "music/Finish_S_Lost.mp3", false);
    darken(scene, 128);
    const auto header = load(outcome.win ? CCBResource::UI::VICTORY : CCBResource::UI::LOSE);
    showPage(scene, header);
    header->run(sequence(delay(HEADER_SECONDS), call([&scene, drops = outcome.drop_list] {
                             const auto page = showLoot(scene, CCBResource::UI::ACTIVITY_RESULT, drops,
                                                        "HintUiSettlement_Activity_2");
                             page->get<Label>("scorecurr").setText(getMessage("HintUiSettlement_Activity_1"));
                             page->get<Label>("GameScore").setText(text(scene.battle()->score));
                         }),
                         removeNode()));
}
}

void showPanelResult(GameScene& scene, const GameScene::Outcome& outcome) {
    const Battle& battle = *scene.battle();
    if (battle.isInfinite()) return showInfinity(scene, outcome);
    if (battle.isSpecial()) return showActivity(scene, outcome);
    const auto next = turning([&scene, outcome] { showRewardPage(scene, outcome); });
    const int stars = battle.mission->getMissionStar();
    const auto chime = [stars, star = std::make_shared<int>()] { // one count for all three keyframes
        if (++*star <= stars) engine().audio.playEffect(text("music/Result_S_Star", *star, ".mp3"));
    };
    const auto page =
        load<ResultPage>(CCBResource::UI::RESULT_NEW_1,
                         {{"ClickContinue", next}, {"onClickSkipButton", next}, {"onStar", chime}});
    outcome.win ? celebrate(*page, battle.terminal->HP) : console(*page);
    page->scorecurr.setText(getMessage("HintUiSettlement_1"));
    page->GameScore.setText(text(battle.score));
    page->ScoreHistory.setText(getMessage("HintUiSettlement_2"));
    page->HistoryScore.setText(text(account().tollgate.getScore(battle.level.ID)));
    page->HistoryHighestTitle.setVisible(outcome.bestScore < battle.score);
    for (int i = 1; i <= 3; ++i) page->get<Node>(text("aStar", i)).setVisible(i <= stars);
    showRanking(*page);
    darken(scene, 204);
    showPage(scene, page);
}

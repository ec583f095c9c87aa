#include "src/screens/LevelStartUI.h"

#include "engine/Shapes.h"
#include "src/account/GuildHelper.h"
#include "src/account/HeadData.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/BackgroundLayer.h"
#include "src/battle/BattleFlow.h"
#include "src/battle/LevelPreview.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/GameEvents.h"
#include "src/common/ItemIcon.h"
#include "src/common/MaskLayer.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/common/Toast.h"
#include "src/screens/FriendInfoUI.h"
#include "src/screens/MainUI.h"
#include "src/screens/Purchase.h"
#include "src/screens/RaidUI.h"
#include "src/screens/Screens.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
enum Tab { Information = 1, Map, Ranking };

struct LevelStart : Layout {
    LevelStart();

    Label &TTF1 = member("TTF1"), &SuggestPower = member("SuggestPower");
    Label &TTF2 = member("TTF2"), &NowPower = member("NowPower");
    Label &Title1 = member("Title1"), &LevelNumber = member("Level"), &useout = member("useout");
    Label &LeftNumber = member("LeftNumber"), &DynamicNumber = member("DynamicNumber");
    const Color mPlain = SuggestPower.color();
    Node &Attempts = member("Attempts"), &ChangeCharacter = member("ChangeCharacter");
    Node &MapNode = member("MapNode"), &NodeArrow = member("NodeArrow"), &Head4 = member("SpriteNode4");
    Label &Number1 = member("Number1"), &Power4 = member("Power4"), &SelfName = member("SelfName");

private:
    const TollgateRow& mLevel = account().tollgate.getCurrentCsv();
    Tab mTab = Information;
    std::vector<GameData::RankEntry> mRanking;
    std::array<std::string, 3> mDrops; ///< by the place where they show

    /// A member that there is one of for each objective, slot or tab.
    template <class T = Node> T& part(const char* name, int i) const { return get<T>(text(name, i)); }
    void bind();
    void showStar(int i);
    void showBonus(int i);
    void showDrops();
    void refreshAttempts();
    void refreshTeam();

    void selectTab(Tab tab);
    void chooseTab(Tab tab);
    void showMap();
    void showRanking(const Json& data);

    void battle();
    void enter();
    void sweep();
    void buyAttempts();
};

Weak<LevelStart> current;

LevelStart::LevelStart() {
    bind();
    TTF1.setText(getMessage("HintUiActivity_1"));
    TTF2.setText(getMessage("HintUiActivity_2"));
    Title1.setText(getMessage("HintUiLevelStart_4"));
    useout.setText(getMessage("HintUiLevelStart_3"));
    LevelNumber.setText(text(getTollgateIndex(mLevel.ID)));
    for (int i = 1; i <= 3; ++i) {
        showStar(i);
        showBonus(i);
    }
    showDrops();
    playLoop(NodeArrow, "eff_ui_readyArrow");
    refreshAttempts();
    refreshTeam();
    uiRegisterListener(*this, {{MSG_PLAYER, [this] {
                                    refreshAttempts();
                                    refreshTeam();
                                }}});
    selectTab(Information);
    // Begins to read the ground, for the map and for the battle.
    engine().frames.find(BackgroundLayer::picture(mLevel.MapID));
}

void LevelStart::bind() {
    Callbacks callbacks{
        {"onClickBattle", pressed([this] { battle(); })},
        {"onClickSweep", pressed([this] { sweep(); })},
        {"onClickCancel", closing()},
        {"onClickControlButton", [this] { showToast(get<Node>("ControlButton"), getMessage("EnergyCost")); }},
        {"onClickControlButton1",
         [this] { showToast(get<Node>("ControlButton1"), getMessage("ChallengeChance_5")); }}};
    for (int i = 1; i <= 3; ++i) {
        callbacks.emplace(text("onClickMissionButton", i), [this, i] {
            showToast(part("EffectNode", i),
                      getObjectiveText(mLevel.Mission[i - 1], mLevel.MissionProp1[i - 1],
                                       mLevel.MissionProp2[i - 1]));
        });
        callbacks.emplace(text("onClickTaskButton", i),
                          [this, i] { showToast(part("Task", i), part<Label>("TaskLabel", i).text()); });
    }
    onTabs(callbacks, "P0", Ranking, [this](int tab) { chooseTab(Tab(tab)); });
    // What lies behind these opens over the dialog.
    for (int i = 1; i <= 3; ++i) {
        callbacks.emplace(text("onClickItem", i),
                          pressed([this, i] { openScreen("ItemView", mDrops[size_t(i) - 1]); }));
        callbacks.emplace(text("onPlayerInfo", i), pressed([this, i] {
                              const GameData::RankEntry& player = mRanking.at(size_t(i - 1));
                              showFriendInfo(player.uin, player.avtar, player.icon);
                          }));
    }
    onTeam(callbacks, [this](int slot) {
        playButtonSound();
        openScreen("CharacterMainUI", slot);
    });
    callbacks.emplace("onClickChangeCharacter", pressed([] { openScreen("ChangeCharacterUI"); }));
    setCallbacks(callbacks);
}

void LevelStart::showStar(int i) {
    const bool earned = account().tollgate.getMission().at(i - 1) == 0;
    part("P3Star", i).setVisible(earned);
    part("Star", i).setVisible(earned);
    if (earned) playLoop(part("EffectNode", i), "eff_PVP_Samsung", i - 1);
}

void LevelStart::showBonus(int i) {
    const BonusRow& bonus = tables().BonusCsv.at(mLevel.Bonuses[i - 1]);
    const auto picture = make<Sprite>(bonus.picture);
    part("Task", i).add(picture);
    part("Task", i).setScale(0.8f);
    part<Label>("TaskLabel", i)
        .setText(getObjectiveText(bonus.ID, mLevel.BonusesProp1[i - 1], mLevel.BonusesProp2[i - 1]));
    part<Label>("Jiangli", i).setText(text(bonus.Bonuscount));

    const bool earned = account().tollgate.getBonus().at(i - 1) == 0;
    part("Yes", i).setVisible(earned);
    part("landi", i).setVisible(!earned);
    part("Jiangli", i).setVisible(!earned);
    part("GoldIcon", i).setVisible(!earned && bonus.Bonustype == BonusReward::Gold);
    part("DiamondIcon", i).setVisible(!earned && bonus.Bonustype == BonusReward::Diamonds);
    if (earned || bonus.Bonustype != BonusReward::Tool) return;
    const auto tool = make<Sprite>(tables().ToolCsv.at(bonus.BonusToolID).photo);
    tool->setScale(0.5f);
    part("NTool", i).add(tool);
}

void LevelStart::showDrops() {
    const bool won = account().tollgate.getStar(mLevel.ID) > 0; // a hero comes only with the first victory
    std::vector<std::string> drops;
    for (const std::string& drop : mLevel.NormalDrop)
        if (!drop.empty() && !(won && kindOf(drop) == PrizeKind::Tower)) drops.push_back(drop);
    get<Node>("NoDrop").setVisible(drops.empty());
    std::ranges::copy(drops, mDrops.begin() + (drops.size() == 1)); // one alone stands in the middle
    for (int i = 1; i <= 3; ++i) {
        const std::string& drop = mDrops[size_t(i) - 1];
        part<Button>("Item", i).setEnabled(!drop.empty());
        if (const auto icon = drop.empty() ? nullptr : showItemIcon(drop)) part("Drop", i).add(icon);
    }
}

void LevelStart::refreshAttempts() {
    const int left = account().tollgate.getRemainTimes(mLevel.ID).left;
    Attempts.setVisible(left > 0);
    useout.setVisible(left <= 0);
    LeftNumber.setText(text(left, "/", mLevel.Restrictions));
    DynamicNumber.setText(text(getCost(mLevel, left)));
}

void LevelStart::refreshTeam() {
    showTeam(*this);
    PlayerData& player = account().player;
    ChangeCharacter.setVisible(player.getUnlockedSlots() >= 5);
    const int might = int(player.battlePower());
    NowPower.setText(text(might));
    SuggestPower.setText(text(mLevel.ExpectationsCombat));
    SuggestPower.setColor(mLevel.ExpectationsCombat > might ? Color{255, 0, 0} : mPlain);
}

// --- Tabs ---

void LevelStart::selectTab(Tab tab) {
    mTab = tab;
    showTab(*this, "P0", tab);
    const int world = worldOf(mLevel.ID);
    get<Sprite>("Big").setPicture(text("level", world, "/alphabg/Level", world, "_Info.png"));
    MapNode.setVisible(tab == Map);
    if (tab == Map && MapNode.children().empty()) showMap();
}

void LevelStart::chooseTab(Tab tab) {
    if (tab == mTab) return;
    if (tab != Ranking || !mRanking.empty()) return selectTab(tab);
    server().getTollgateRank(mLevel.ID, accepted({*this, [this](const Json& reply) {
                                                      showRanking(reply);
                                                      selectTab(Ranking);
                                                  }}));
}

void LevelStart::showMap() {
    const auto map = getSceneCapture(mLevel.ID);
    const Size box = MapNode.size();
    map->setAnchor({0.5f, 0.5f});
    map->setPosition(box.width / 2, box.height / 2);
    map->setScale(0.8f);
    const auto window = make<ClipNode>(make<ColorLayer>(WHITE, box));
    window->add(map);
    MapNode.add(window);
}

void LevelStart::showRanking(const Json& data) {
    mRanking = read<std::vector<GameData::RankEntry>>(data.at("tollgate_rank_with_atk"));
    for (int i = 1; i <= 3; ++i) {
        const bool taken = i <= int(mRanking.size());
        part("CCNode", i).setVisible(taken);
        if (!taken) continue;
        const auto& entry = mRanking[i - 1];
        part<Label>("Name", i).setText(entry.dis_name);
        part<Label>("InfinityScore", i).setText(text(entry.score));
        put(part("Head", i), HeadData::showIcon(entry.avtar, entry.icon));
    }
    Number1.setText(text(read<int>(data.at("tollgate").at("max_score"))));
    Power4.setText(text(int(account().player.battlePower())));
    SelfName.setText(account().player.playerName);
    put(Head4, HeadData::showIcon());
}

// --- The way into battle ---

void LevelStart::battle() {
    const int left = account().tollgate.getRemainTimes(mLevel.ID).left;
    if (left <= 0) return buyAttempts();
    if (getCost(mLevel, left) > account().player.mStrength) return showAddDynamicConfirm();
    if (mLevel.ExpectationsCombat <= int(account().player.battlePower())) return enter();
    showMessageConfirmCancel("HintTollgateChallenge", {*this, [this] { enter(); }});
}

void LevelStart::enter() {
    close(*this);
    BattleFlow::normalStart();
}

void LevelStart::sweep() {
    if (account().tollgate.getRemainTimes(mLevel.ID).left <= 0) return buyAttempts();
    RaidUI::show();
}

void LevelStart::buyAttempts() {
    const auto bought = [] { showMessageConfirm("HintPurchaseSuccess"); };
    const auto buy = [=, this] { server().buyTollgateChallengeChance(mLevel.ID, accepted({*this, bought})); };
    showMessageConfirmCancel("HintRaidRefresh_1", {*this, buy});
}
}

void LevelStartUI::show(int levelId) {
    if (const Ref<LevelStart> open = current.get()) close(*open);
    account().tollgate.setTollgate(levelId);
    const auto dialog = load<LevelStart>(CCBResource::UI::LEVELSTART);
    current = dialog;
    showOnMask(dialog);
    showClipOnUI(dialog->get<Node>("T01Button"), GuildHelper::needLevelUp);
}

#include "src/battle/GameBattleMain.h"

#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/GameScene.h"
#include "src/battle/Signals.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/extras/ToolManager.h"
#include "src/battle/monsters/NormalDrop.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "src/common/Sounds.h"
#include "src/common/Toast.h"
#include "tables/Messages.h"
#include "tables/Unlocks.h"

namespace {
constexpr int BOSS = 3; ///< among the kinds of waves

/// Which of the signs announces a monster.
size_t kindOf(const MonsterRow& monster) {
    return monster.Type == MonsterType::Boss ? BOSS : size_t(monster.IsFlight);
}
}

GameBattleMain::GameBattleMain(Battle& battle)
    : display(load<Display>(CCBResource::UI::BATTLEMAIN,
                            {{"onPauseClicked",
                              [this] {
                                  playButtonSound();
                                  if (mBattle.scene) mBattle.scene->menu()->open();
                              }},
                             {"onNextClicked", [this] { callNextWave(); }},
                             {"onSkill1Clicked", [this] { mBattle.tools->useTool(ToolManager::Slow); }},
                             {"onSkill2Clicked", [this] { mBattle.tools->useTool(ToolManager::Freeze); }},
                             {"onClickFeverButton", [this] { mBattle.fever->clickFeverButton(); }},
                             {"onClickNewMonster",
                              [this] {
                                  playButtonSound();
                                  mCard.show(mNewMonsters);
                              }}})),
      mBattle(battle),
      mCallsWaves(battle.level.Classification == TollgateType::Normal && !battle.isInfinite()),
      mActiveBar(make<ProgressTimer>("gameCircle.png", ProgressTimer::Kind::Radial)), mCard(battle) {
    for (size_t kind = 0; kind < mNextWaveActivate.size(); ++kind) {
        mNextWaveActivate[kind] = load(CCBResource::UI::NEXTWAVE(int(kind) + 1));
        mNextWaveActivate[kind]->setVisible(false);
        display->NextWaveActivated.add(mNextWaveActivate[kind]);
    }
    mActiveBar->setVisible(false);
    display->NextWaveActivated.add(mActiveBar);
    display->NextWave.setEnabled(false);
    display->NextWave.setVisible(mCallsWaves);
    display->StartButton.setVisible(mCallsWaves);

    const auto unlock = [](Node& tool, Node& cover, int lesson) {
        const bool open = account().tollgate.getLastUnlock() > lesson || GuildHelper::getIsGuildById(lesson);
        tool.setVisible(open);
        cover.setVisible(!open);
    };
    unlock(display->LeftButtonNode, display->Disable1, GIVES_SLOW_TOOL);
    unlock(display->RightButtonNode, display->Disable2, GIVES_ICE_TOOL);
    showTip();

    battle.drops->mCounter = &display->Box;
    battle.top->add(display, 3);
    display->onUpdate([this](double) { update(); });
    update();
}

void GameBattleMain::showTip() {
    const auto tell = [this](const char* message, Lessons::Step lesson) {
        guildTipsInfo(display->HintNode, getMessage(message));
        GuildHelper::setTollgateId(lesson);
    };
    if (mBattle.isInfinite() && GuildHelper::needGuildInfinity()) tell("HintGuildInfo30", Lessons::Endless);
    if (mBattle.isSpecial() && GuildHelper::needGuildActivity()) tell("HintGuildInfo31", Lessons::Activity);
}

void GameBattleMain::startGame() {
    display->StartButton.setVisible(false);
    auto monsters = mBattle.waves->getMonsterWavesInfo();
    mUnseen = std::move(monsters.all);
    mNewBosses = std::move(monsters.bosses);
    update(); // the first wave hides what was new before
    setNewMonsters(std::move(monsters.first));
}

void GameBattleMain::update() {
    const auto show = [](int& shown, int now, Label& label) {
        if (std::exchange(shown, now) != now) label.setText(text(now));
    };
    show(mGold, mBattle.gold, display->Gold);
    show(mScore, mBattle.score, display->Diamond);
    show(mBoxes, mBattle.drops->collected(), display->Box);
    if (display->stop.enabled() != mBattle.isPlaying()) display->stop.setEnabled(mBattle.isPlaying());
    if (mBattle.waves) showWave(mBattle.waves->state());
}

// --- Waves ---

void GameBattleMain::showWave(const WaveState& now) {
    const WaveState before = std::exchange(mWaves, now);
    // Where a clock runs down, the label shows it.
    if ((now.current != before.current || now.count != before.count) && !mBattle.isDieCountDown())
        display->Wave.setText(now.count ? text(now.current, " / ", now.count) : text(now.current));
    if (now.current > before.current) engine().audio.playEffect("music/Wave_S_Horn.mp3");
    if (now.bossWarnings != before.bossWarnings) showBossWarning();
    if (!mCallsWaves) return;
    if (now.canCall && !before.canCall)
        enableNextWave(*now.next);
    else if (now.current != before.current || now.canCall != before.canCall)
        disableNextWave(now.next);
    mActiveBar->setPercentage(100 * float(now.share));
    if (std::exchange(mCallGold, now.callGold()) != now.callGold())
        display->NextWaveGold.setText(mCallGold ? text('+', mCallGold) : "");
}

void GameBattleMain::showWaitingWave(const MonsterRow* first) {
    Node* const signs[] = {&display->NormalDisableNode, &display->FlyDisableNode, &display->GhostDisableNode,
                           &display->BossDisableNode};
    for (size_t kind = 0; kind < std::size(signs); ++kind)
        signs[kind]->setVisible(first && kind == kindOf(*first));
}

void GameBattleMain::enableNextWave(const TollgateWave& wave) {
    const size_t kind = wave.mHasBoss ? BOSS : kindOf(*wave.monsters.front());
    if (kind == 0) engine().events.send(MSG_WAVE_WAITS);
    showWaitingWave(nullptr);
    mNextWaveActivate[kind]->setVisible(true);
    mNextWaveActivate[kind]->playAnimation("play");
    mActiveBar->setVisible(true);
    display->DisableNextwaveTitle.setVisible(true);
    display->NextWave.setEnabled(true);

    std::vector<const MonsterRow*> unseen;
    for (const MonsterRow* monster : wave.monsters)
        if (std::erase(mUnseen, monster)) unseen.push_back(monster);
    setNewMonsters(std::move(unseen));
}

void GameBattleMain::disableNextWave(const TollgateWave* next) {
    for (const auto& sign : mNextWaveActivate) sign->setVisible(false);
    mActiveBar->setVisible(false);
    display->NextWave.setEnabled(false);
    display->DisableNextwaveTitle.setVisible(next);
    showWaitingWave(next ? next->monsters.front() : nullptr);
    display->NewMonsterNode.setVisible(false);
}

void GameBattleMain::callNextWave() {
    playButtonSound();
    if (const int gold = mBattle.waves->setNextWave()) {
        showMoney(display->NextWaveActivated, gold);
        mBattle.mission->judgeUseComplete(MissionType::NextWaveGold, gold);
    }
    update();
    engine().events.send(MSG_NEXT_WAVE);
}

void GameBattleMain::showBossWarning() {
    const auto warning = loadEffect(CCBResource::UI::BOSSWARNING);
    const Size window = engine().window();
    warning->setScale(window.width / Global::winSize.width, window.height / Global::winSize.height);
    warning->setPosition(display->AttachMenu.position());
    display->add(warning, 100);
    engine().audio.playEffect("sound/jingbao.mp3");
    if (!mBattle.isInfinite()) playMusic(text("music/", mBattle.level.BossMusicID, ".mp3"));
    setNewMonsters(mNewBosses);
}

void GameBattleMain::setNewMonsters(std::vector<const MonsterRow*> monsters) {
    mNewMonsters = std::move(monsters);
    display->NewMonsterNode.setVisible(!mNewMonsters.empty());
}

// --- Banners ---

void GameBattleMain::showSerialKillBonus(double factor, std::function<void()> done) {
    const std::string number = text(factor);
    const auto banner =
        load(CCBResource::UI::SERIALKILL, {{"onComplete", [this, done = std::move(done)](Layout& shown) {
                                                shown.remove();
                                                display->KillCount.setVisible(true);
                                                done();
                                            }}});
    float right = -40;
    for (size_t i = 0; i < number.size(); ++i) {
        const std::string sign = number[i] == '.' ? "dian" : std::string(1, number[i]);
        const auto digit = make<Sprite>(text("lianshashuzi_", sign, ".png"));
        const float width = digit->size().width;
        Node& place = banner->get<Node>(text("NumberNode", i + 1));
        place.setPosition(right + width / 2, 0);
        place.add(digit);
        right += width;
    }
    display->KillCount.setVisible(false);
    display->BonusNode.removeChildren();
    display->BonusNode.add(banner);
    banner->playAnimation("Default Timeline");
}

void GameBattleMain::showNotice(const std::string& words, const std::string& picture) {
    for (int i = 1; i <= 5; ++i) {
        Node& slot = display->get<Node>(text("CleanupNode", i));
        if (!slot.children().empty()) continue;
        const auto notice = load(CCBResource::UI::BLOCKCLEANUP);
        notice->get<Label>("Label").setText(words);
        notice->get<Node>("PictureNode").add(make<Sprite>(picture));
        notice->run(sequence(delay(3), removeNode()));
        return slot.add(notice);
    }
}

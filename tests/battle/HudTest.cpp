#include "base/Json.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/GameBattleMain.h"
#include "tests/account/Levels.h"
#include "tests/battle/MonsterField.h"

using testing::ElementsAre;

/// A display over a battle whose waves do what a test says.
class HudTest : public MonsterField {
protected:
    struct Waves : WaveDelegate {
        using WaveDelegate::mState;
        using WaveDelegate::WaveDelegate;
        NewMonsters news;
        std::vector<TollgateWave> waves;
        int calls = 0;

        int setNextWave() override {
            ++calls;
            const auto at = size_t(++mState.current);
            mState.next = at < waves.size() ? &waves[at] : nullptr;
            mState.canCall = false;
            return mState.current > 1 ? 50 : 0;
        }
        void update(double) override {}
        bool isEnd() const override { return false; }
        int getBlockLevel() const override { return 1; }
        NewMonsters getMonsterWavesInfo() const override { return news; }
    };
    Waves* waves = nullptr;

    static const MonsterRow* row(const char* id) { return &tables().MonsterCsv.at(id); }
    GameBattleMain::Display& shown() { return *battle->hud->display; }

    /// Waves of one monster each.
    void start(const std::vector<const char*>& monsters) {
        lay(1, {{91, 98}});
        battle->waves.reset(waves = new Waves(*battle));
        for (const char* id : monsters) waves->waves.push_back({{row(id)}});
        waves->mState.count = int(monsters.size());
        steps(1);
    }
    /// The signs of the next wave that show, those that can be pressed in capitals.
    std::string signs() {
        std::string all;
        for (const auto& [name, sign] : {std::pair{"NormalDisableNode", 'g'},
                                         {"FlyDisableNode", 'f'},
                                         {"GhostDisableNode", 'h'},
                                         {"BossDisableNode", 'b'}})
            if (shown().get<Node>(name).visible()) all += sign;
        for (size_t i = 0; i < 4; ++i)
            if (battle->hud->mNextWaveActivate[i]->visible()) all += "GFHB"[i];
        EXPECT_EQ(shown().NextWave.enabled(), !all.empty() && std::isupper(all[0]));
        return all;
    }
    void allowCall() {
        waves->mState.canCall = true;
        steps(1);
    }
};

TEST_F(HudTest, TheNextWaveIsAnnouncedAndCalled) {
    start({"M00001", "M00101", "M00001", "M00216"}); // on the ground, flying, a boss
    EXPECT_EQ(shown().Wave.text(), "0 / 4");
    EXPECT_EQ(signs(), "");

    battle->startGame();
    EXPECT_EQ(shown().Wave.text(), "1 / 4");
    EXPECT_EQ(shown().Gold.text(), text(battle->gold));
    EXPECT_EQ(signs(), "f");
    allowCall();
    EXPECT_EQ(signs(), "F");
    tap(shown().NextWave.windowPosition());
    EXPECT_EQ(waves->calls, 2);
    EXPECT_EQ(shown().Wave.text(), "2 / 4") << "at once";
    EXPECT_EQ(signs(), "g");
    tap(shown().NextWave.windowPosition());
    EXPECT_EQ(waves->calls, 2) << "too early";

    // A boss among others announces the whole wave once it can be called.
    waves->waves[2].mHasBoss = true;
    allowCall();
    EXPECT_EQ(signs(), "B");
    waves->setNextWave(); // by itself
    steps(1);
    EXPECT_EQ(signs(), "b");
    waves->setNextWave();
    steps(1);
    EXPECT_EQ(signs(), "") << "nothing follows";
    EXPECT_FALSE(shown().DisableNextwaveTitle.visible());
}

TEST_F(HudTest, AFingerThatRestsWhileTheBattleStopsGivesNoOrder) {
    start({"M00001", "M00001", "M00001"});
    battle->startGame();
    allowCall();
    const Point button = shown().NextWave.windowPosition();
    engine().touches.began(1, button);
    battle->gamePause();
    engine().touches.ended(1, button);
    EXPECT_EQ(waves->calls, 1);
    battle->gameResume();
    tap(button);
    EXPECT_EQ(waves->calls, 2);
}

TEST_F(HudTest, EachNewMonsterIsToldOnce) {
    start({"M00001", "M00101", "M00101", "M00216", "M00101"});
    waves->news = {{row("M00001")}, {row("M00001"), row("M00101"), row("M00216")}, {row("M00216")}};
    Node& notice = shown().NewMonsterNode;
    battle->startGame();
    EXPECT_TRUE(notice.visible());
    for (const bool isNew : {true, false, true}) {
        allowCall();
        EXPECT_EQ(notice.visible(), isNew) << waves->mState.current;
        waves->setNextWave();
        steps(1);
        EXPECT_FALSE(notice.visible());
    }
    ++waves->mState.bossWarnings;
    steps(1);
    EXPECT_TRUE(notice.visible()) << "a boss is told again with its warning";

    // The card holds the battle, but ends no pause that it has not begun.
    const auto open = [&] { tap(notice.children().front()->windowPosition()); };
    open();
    EXPECT_TRUE(battle->isPause());
    press("Got it");
    EXPECT_TRUE(battle->isPlaying());
    battle->guildPause();
    open();
    press("Got it");
    EXPECT_TRUE(battle->isPause());

    allowCall();
    EXPECT_FALSE(notice.visible()) << "there is nothing to tell of the next wave";
}

TEST_F(HudTest, TheCardDescribesMonsters) {
    struct Case {
        const char* id;
        std::string marks; ///< members that show
        float life, speed;
    };
    start({"M00001"});
    battle->startGame();
    MonsterCard card(*battle);
    const auto& layout = dynamic_cast<Layout&>(*battle->ui->children().back());
    for (const auto& [id, marks, life, speed] : std::initializer_list<Case>{
             {"M00001", "TypeLand ResistP ", 20, 40},
             {"M00004", "Paw2 TypeLand ResistP ", 40, 20},
             {"M00307", "TypeFly ResistM ", 20, 60},
             {"M00303", "Paw2 Paw3 TypeBoss TypeUnseen ResistP ", 80, 20},
             {"M00403", "Paw2 Paw3 TypeBoss TypeLand ", 100, 20},
             {"M00310", "TypeLand ", 20, 100},
         }) {
        card.show({row(id)});
        std::string seen;
        for (const char* mark : {"Paw2", "Paw3", "TypeBoss", "TypeFly", "TypeUnseen", "TypeLand", "ResistP",
                                 "ResistM", "ResistBoth"})
            if (layout.get<Node>(mark).visible()) seen += text(mark, ' ');
        EXPECT_EQ(seen, marks) << id;
        EXPECT_EQ(layout.get<ProgressTimer>("Bar1").percentage(), life) << id;
        EXPECT_EQ(layout.get<ProgressTimer>("Bar2").percentage(), speed) << id;
    }
}

TEST_F(HudTest, StreaksShowTheirFactorInDigits) {
    start({"M00001"});
    const std::map<double, std::vector<std::string>> cases = {
        {1.5, {"1", "dian", "5"}}, {10, {"1", "0"}}, {20.5, {"2", "0", "dian", "5"}}};
    int ended = 0;
    for (const auto& [factor, digits] : cases) {
        battle->hud->showSerialKillBonus(factor, [&] { ++ended; });
        ASSERT_EQ(shown().BonusNode.children().size(), 1u) << "it takes the place of the last one";
        const auto& banner = dynamic_cast<Layout&>(*shown().BonusNode.children().front());
        std::vector<std::string> seen;
        for (int i = 1; i <= 4; ++i)
            for (const auto& digit : banner.get<Node>(text("NumberNode", i)).children())
                seen.push_back(dynamic_cast<Sprite&>(*digit).frame()->name);
        std::vector<std::string> frames;
        for (const std::string& digit : digits) frames.push_back(text("lianshashuzi_", digit, ".png"));
        EXPECT_EQ(seen, frames);
    }
    EXPECT_FALSE(shown().KillCount.visible());
    seconds(2);
    EXPECT_TRUE(shown().KillCount.visible());
    EXPECT_EQ(ended, 1);
}

TEST_F(HudTest, FiveNoticesAtATime) {
    start({"M00001"});
    const auto notices = [&] {
        std::vector<size_t> slots;
        for (int i = 1; i <= 5; ++i)
            slots.push_back(shown().get<Node>(text("CleanupNode", i)).children().size());
        return slots;
    };
    battle->hud->showNotice("first", "");
    seconds(1.5);
    for (int i = 0; i < 5; ++i) battle->hud->showNotice("more", "");
    EXPECT_THAT(notices(), ElementsAre(1, 1, 1, 1, 1));
    seconds(1.6);
    EXPECT_THAT(notices(), ElementsAre(0, 1, 1, 1, 1));
}

TEST_F(HudTest, ToolsOpenWithLevelsOrLessons) {
    struct Case {
        int stars; ///< levels that are done
        std::map<std::string, int> lessons;
        bool left, right;
    };
    for (const auto& [stars, lessons, left, right] :
         {Case{5, {{"Tollgate1008", 1}}, false, false},
          Case{5, {{"Tollgate1008", 1}, {"Tollgate6", 1}}, true, false}, Case{6, {}, true, false},
          Case{13, {{"Tollgate14", 2}}, true, false}, Case{14, {}, true, true}}) {
        newAccount();
        account().guideSteps = lessons;
        winLevel(stars);
        ASSERT_EQ(account().tollgate.getLastUnlock(), stars + 1);
        start({"M00001"});
        EXPECT_EQ(shown().LeftButtonNode.visible(), left) << stars;
        EXPECT_EQ(shown().Disable1.visible(), !left) << stars;
        EXPECT_EQ(shown().RightButtonNode.visible(), right) << stars;
        EXPECT_EQ(shown().Disable2.visible(), !right) << stars;
    }
}

TEST_F(HudTest, TheNextWaveButtonHidesNoLives) {
    lay(1, {{21, 27}});
    const Node& plate = *battle->terminal->goals()[0].life->children()[0];
    const Node& button = shown().NextWave;
    EXPECT_GE(plate.toWindow({}).y, button.toWindow({0, button.size().height}).y);
}

#include "tools/journey/Session.h"

#include "base/Require.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/GameScene.h"
#include "src/battle/extras/DieCountDown.h"
#include "src/battle/pvp/PVPScene.h"
#include "tools/defender/Defender.h"
#include "tools/defender/Pupil.h"

namespace {
constexpr double MONDAY_EVENING = 1'750'100'400;
constexpr double LONGEST_BATTLE = 1800; ///< seconds
}

Session::Session(const std::filesystem::path& folder, uint64_t seed)
    : mRandom(seed), mRun(folder / "state", {640, 960}, MONDAY_EVENING),
      mNetwork(folder / "servers", mRun.clock, mRandom) {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    mRun.start([this](const std::string& address, const std::string& body, auto done) {
        mNetwork.post(address, body, std::move(done));
    });
    logIn();
    ask(&Endpoints::commitDisplayNameIcon, "Wanderer", 1);
}

void Session::step() {
    mNetwork.step();
    engine().settle();
    mRun.step();
}

Reply Session::await(const std::function<void(const OnReply&)>& request) {
    std::optional<Reply> answer;
    request(applied({nobody, [&](const Reply& reply) { answer = reply; }}));
    while (!answer) step();
    return *answer;
}

void Session::logIn() {
    engine().director.replace(make<Node>());
    newAccount();
    const Reply reply = await([](const OnReply& done) { server().Login(done); });
    require(bool(reply), "no login: ", reply.error);
    ask(&Endpoints::getUserInfo, std::vector<std::string>{"stage", "backpack", "mission", "achievement",
                                                          "step_guide", "shop", "lottery"});
}

void Session::comeBack(double time) {
    mRun.clock.time = std::max(mRun.clock.time, time);
    mPlayedBefore = mPlayed;
    logIn();
}

/// A step of a battle, which must be quick.
void Session::time(double begin) {
    const std::clock_t before = std::clock();
    step();
    const double took = 1000. * double(std::clock() - before) / CLOCKS_PER_SEC;
    if (took > mSlowest.milliseconds) mSlowest = {took, account().tollgate.getCurrentID(), now() - begin};
}

/// Half a second of a battle, and what the player does then.
void Session::act(double begin) {
    const auto* const scene = dynamic_cast<GameScene*>(&engine().director.scene());
    if (const auto asked = nextAnswer(engine().director.scene())) {
        for (int i = 0; i < 30; ++i) step();
        mRun.swipe(asked->from, asked->to);
    } else if (scene && scene->battle()) {
        playOn(*scene->battle(), [=, this] { time(begin); });
    } else {
        step();
    }
}

Session::Result Session::play(int level) {
    std::optional<GameScene::Outcome> outcome;
    int clock = 0;
    GameScene::screens.showResult = [&](const GameScene& scene, const GameScene::Outcome& result) {
        outcome = result;
        if (scene.battle()->clock) clock = scene.battle()->clock->count;
    };
    account().tollgate.setTollgate(level);
    BattleFlow::normalStart();
    const double begin = now();
    for (; !outcome; act(begin)) require(now() - begin < LONGEST_BATTLE, "level ", level, " does not end");
    mPlayed += now() - begin;
    engine().director.replace(make<Node>());
    step();
    const GameData& record = account().game;
    return {outcome->win, record.remain_hp, outcome->win ? int(std::ranges::count(record.gain_star, 0)) : 0,
            clock};
}

void Session::fight(int64_t opponent, int rank) {
    const Reply start = ask(&Endpoints::startBattle, 0, opponent, rank, account().player.mPvpPlayerData.rank);
    require(bool(start), "no fight: ", start.error);
    const auto scene = make<PVPScene>(PVPData(start.data));
    for (const auto& build : scene->steps()) build();
    engine().director.replace(scene);
    std::optional<bool> won;
    scene->battle->onEnd = [&](bool win) { won = win; };
    step();
    scene->battle->start();
    const double begin = now();
    for (; !won; step()) require(now() - begin < LONGEST_BATTLE, "the legions fight for ever");
    mPlayed += now() - begin;
    engine().director.replace(make<Node>());
    step();
    ask(&Endpoints::pvpResult, 0, *won);
}

#include "tools/defender/Trial.h"

#include "base/TemporaryFolder.h"
#include "engine/Engine.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/DieCountDown.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/common/Module.h"
#include "tables/Tables.h"
#include "tools/defender/Defender.h"

#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

constexpr int MOST_SECONDS = 1500;

namespace {
/// Follows the monsters of a battle by the rates of their hit points, which differ from row to row.
class Watch {
public:
    explicit Watch(const Battle& battle) : mBattle(battle) {}

    void look() {
        ++mLooks;
        for (Monster& monster : *mBattle.monsters) {
            const double length = double(mBattle.map->path(monster.way.mPath).size() - 1) * CELL;
            mSeen[monster.UUID] = {monster.csv.ID, monster.mHpRate, monster.way.mPathDistance / length,
                                   monster.getHp() / monster.mMaxHp, mLooks};
        }
        // Of those of this kind who have gone since the last look, it was the foremost.
        const std::vector<std::string>& through = account().game.miss_mon;
        for (; mThrough < through.size(); ++mThrough) {
            Seen* foremost = nullptr;
            for (auto& [number, one] : mSeen)
                if (one.look == mLooks - 1 && one.id == through[mThrough]
                    && (!foremost || one.way > foremost->way))
                    foremost = &one;
            if (foremost) foremost->way = 1 + foremost->life, foremost->look = 0;
        }
    }

    std::vector<double> danger(std::span<const WaveRow> rows) const {
        std::vector<double> danger(rows.size(), -1);
        for (const auto& [number, one] : mSeen)
            for (size_t i = 0; i < rows.size(); ++i)
                if (rows[i].HPRate == one.rate) danger[i] = std::max(danger[i], one.way);
        return danger;
    }

private:
    struct Seen {
        std::string id;
        double rate, way, life;
        int look; ///< the last one at which it was there
    };
    const Battle& mBattle;
    std::map<int, Seen> mSeen;
    int mLooks = 0;
    size_t mThrough = 0;
};
}

struct Trials::Program {
    const TemporaryFolder folder;
    ManualClock clock;
    Engine engine{{.writable = folder, .window = {640, 960}, .clock = &clock}};
    std::string error;

    Program() {
        engine.onError([this](const std::string& what, const std::string&) { error = what; });
        Module::start(fs::read_symlink("/proc/self/exe").parent_path().parent_path());
    }

    void step() {
        clock.time += toSeconds(STEP);
        engine.tick();
        if (!error.empty()) throw std::runtime_error(error);
    }
    void play(Battle& battle, Watch& watch, bool mayStop) {
        const double start = clock.time;
        while (!battle.isOver()) {
            if (clock.time - start > MOST_SECONDS) {
                if (mayStop) return;
                throw std::runtime_error("it never ends");
            }
            playOn(battle, [this] { step(); });
            watch.look();
        }
    }
};

Trials::Trials() : mProgram(std::make_unique<Program>()) {}
Trials::~Trials() = default;

Trial Trials::play(int level, int seed, double share) { return play(level, seed, share, 0); }

Trial Trials::study(int level, int seed, double share) {
    constexpr int A_BOSS_AND_SOME = 130;
    return play(level, seed, share, A_BOSS_AND_SOME);
}

Trial Trials::play(int level, int seed, double share, int moreLives) {
    Program& program = *mProgram;
    const double hurt = chooseTeam(tables().TollgateScv.at(level), share, seed % 2);
    const Ref<Battle> battle = make<Battle>(BattleEntry{.level = level, .germ = seed, .hurtFactor = hurt});
    program.engine.director.scene().add(battle->root);
    battle->countDown();
    battle->terminal->HP += moreLives;
    const double start = program.clock.time;
    Watch watch(*battle);
    program.play(*battle, watch, moreLives > 0); // who walks stops when too many have caught her

    const int lives = battle->terminal->HP - moreLives;
    Trial trial{.lives = moreLives ? lives : std::max(0, lives),
                .score = battle->score,
                .gold = int(battle->gold),
                .seconds = program.clock.time - start,
                .clock = battle->clock ? std::max(0, battle->clock->count) : 0,
                .danger = watch.danger(tables().WaveCsv.find(level))};
    trial.won = lives > 0 && (!battle->isDieCountDown() || trial.clock > 0);
    if (trial.won) {
        battle->mission->judgeTollgateComplete();
        trial.stars = battle->mission->getMissionStar();
    }
    battle->root->remove();
    return trial;
}

bool isBossRow(const WaveRow& row) {
    return tables().MonsterCsv.at(tables().MonsterGroupCsv.at(row.Name).runs[0].id).Type == MonsterType::Boss;
}

std::map<int, std::string> tryAll(const std::vector<int>& levels,
                                  const std::function<std::string(Trials&, int)>& work) {
    cpu_set_t cores; // those that "taskset" leaves to it
    const size_t workers = sched_getaffinity(0, sizeof cores, &cores) == 0 ? size_t(CPU_COUNT(&cores)) : 1;
    std::vector<std::pair<pid_t, FILE*>> running;
    for (size_t worker = 0; worker < workers; ++worker) {
        int ends[2];
        if (pipe(ends) != 0) throw std::runtime_error("no pipe");
        const pid_t process = fork();
        if (process == 0) {
            FILE* const out = fdopen(ends[1], "w");
            auto trials = std::make_unique<Trials>();
            for (size_t i = worker; i < levels.size(); i += workers) {
                std::string answer;
                try {
                    answer = work(*trials, levels[i]);
                } catch (const std::exception& error) {
                    answer = text("! ", error.what());
                    std::ranges::replace(answer, '\n', ' ');
                    trials.reset(); // what has halted goes before the next begins
                    trials = std::make_unique<Trials>();
                }
                fprintf(out, "%d %s\n", levels[i], answer.c_str());
                fflush(out);
            }
            _exit(0);
        }
        close(ends[1]);
        running.emplace_back(process, fdopen(ends[0], "r"));
    }
    std::map<int, std::string> answers;
    for (const int level : levels) answers[level] = "! gone";
    for (const auto& [process, output] : running) {
        char line[1000];
        while (fgets(line, sizeof line, output)) {
            const std::string_view said = line;
            answers[atoi(line)] = said.substr(said.find(' ') + 1, said.size() - said.find(' ') - 2);
        }
        fclose(output);
        waitpid(process, nullptr, 0);
    }
    return answers;
}

std::vector<int> levelsBetween(int from, int to) {
    const fs::path sources = fs::read_symlink("/proc/self/exe").parent_path().parent_path() / "res";
    std::vector<int> levels;
    for (int level = from; level <= to; ++level)
        if (fs::exists(sources / waveFile(level))) levels.push_back(level);
    return levels;
}

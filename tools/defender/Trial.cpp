#include "tools/defender/Trial.h"

#include "base/ProgramFolder.h"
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
#include "tools/defender/Teams.h"

#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

constexpr int MOST_SECONDS = 1500;

struct Trials::Program {
    const TemporaryFolder folder;
    ManualClock clock;
    Engine engine{{.writable = folder, .window = {640, 960}, .clock = &clock}};

    Program() { Module::start(programFolder().parent_path()); }

    void step() {
        clock.time += toSeconds(STEP);
        engine.tick();
        if (engine.halted()) throw std::runtime_error(engine.error());
    }
    void play(Battle& battle) {
        const double start = clock.time;
        while (!battle.isOver()) {
            if (clock.time - start > MOST_SECONDS) throw std::runtime_error("it never ends");
            playOn(battle, [this] { step(); });
        }
    }
};

Trials::Trials() : mProgram(std::make_unique<Program>()) {}
Trials::~Trials() = default;

Trial Trials::play(int level, int seed, double share) {
    Program& program = *mProgram;
    const double hurt = chooseTeam(tables().TollgateScv.at(level), share, seed);
    program.engine.looks = Random(uint64_t(seed)); // frames of animations decide when things happen
    const Ref<Battle> battle = make<Battle>(BattleEntry{.level = level, .germ = seed, .hurtFactor = hurt});
    program.engine.director.scene().add(battle->root);
    battle->countDown();
    const double start = program.clock.time;
    program.play(*battle);

    Trial trial{.lives = std::max(0, battle->terminal->HP),
                .score = battle->score,
                .seconds = program.clock.time - start,
                .clock = battle->clock ? std::max(0, battle->clock->count) : 0};
    trial.won = trial.lives > 0 && (!battle->isDieCountDown() || trial.clock > 0);
    if (trial.won) {
        battle->mission->judgeTollgateComplete();
        std::ranges::transform(battle->mission->judgeMissionStar(), trial.stars.begin(), std::logical_not());
    }
    battle->root->remove();
    return trial;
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
        char line[5000];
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
    const fs::path sources = programFolder().parent_path() / "res";
    std::vector<int> levels;
    for (int level = from; level <= to; ++level)
        if (fs::exists(sources / waveFile(level))) levels.push_back(level);
    return levels;
}

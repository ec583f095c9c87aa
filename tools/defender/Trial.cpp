#include "tools/defender/Trial.h"

#include "base/Digest.h"
#include "engine/Engine.h"
#include "src/battle/extras/DieCountDown.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/common/Module.h"
#include "tables/Tables.h"
#include "tools/defender/Defender.h"

#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

constexpr int MOST_SECONDS = 1500;

struct Trials::Program {
    fs::path folder = fs::temp_directory_path() / ("krovant-try-" + randomToken());
    ManualClock clock;
    Engine engine{{.writable = folder, .window = {640, 960}, .clock = &clock}};
    std::string error;

    Program() {
        engine.onError([this](const std::string& what, const std::string&) { error = what; });
        Module::start(fs::read_symlink("/proc/self/exe").parent_path().parent_path());
    }
    ~Program() { fs::remove_all(folder); }

    void step() {
        clock.time += toSeconds(STEP);
        engine.tick();
        if (!error.empty()) throw std::runtime_error(error);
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

Trial Trials::play(int level, int seed) {
    Program& program = *mProgram;
    chooseTeam(tables().TollgateScv.at(level));
    const Ref<Battle> battle = make<Battle>(BattleEntry{.level = level, .germ = seed});
    program.engine.director.scene().add(battle->root);
    battle->countDown();
    const double start = program.clock.time;
    const int lives = battle->terminal->HP, seconds = battle->clock ? battle->clock->count : 0;
    program.play(*battle);

    Trial trial{.lives = std::max(0, battle->terminal->HP),
                .score = battle->score,
                .gold = int(battle->gold),
                .seconds = program.clock.time - start};
    const bool timed = battle->isDieCountDown();
    trial.won = trial.lives > 0 && (!timed || battle->clock->count > 0);
    if (trial.won) {
        battle->mission->judgeTollgateComplete();
        trial.stars = battle->mission->getMissionStar();
        trial.ease = double(trial.lives) / lives;
        if (timed && !battle->isCastle())
            trial.ease = std::min(trial.ease, double(battle->clock->count) / seconds);
    }
    battle->root->remove();
    return trial;
}

void Trials::multiplyRates(int level, double monsters, double bosses) {
    for (const WaveRow& row : tables().WaveCsv.find(level))
        const_cast<WaveRow&>(row).HPRate *= isBossRow(row) ? bosses : monsters; // nobody else reads them here
}

double Trials::ease(int level, double monsters, double bosses) {
    constexpr int SEEDS = 5;
    multiplyRates(level, monsters, bosses);
    double sum = 0;
    for (int seed = 1; seed <= SEEDS; ++seed) sum += play(level, seed).ease;
    multiplyRates(level, 1 / monsters, 1 / bosses);
    return sum / SEEDS;
}

bool isBossRow(const WaveRow& row) {
    return tables().MonsterCsv.at(tables().MonsterGroupCsv.at(row.Name).runs[0].id).Type == MonsterType::Boss;
}

std::map<int, std::string> tryAll(const std::vector<int>& levels,
                                  const std::function<std::string(Trials&, int)>& work) {
    const size_t workers = std::max(1u, std::thread::hardware_concurrency());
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
    std::vector<int> levels;
    for (const int first : {1, 2001})
        for (int level = std::max(first, from); level <= std::min(first + 89, to); ++level)
            levels.push_back(level);
    return levels;
}

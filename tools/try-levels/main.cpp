#include "base/Digest.h"
#include "engine/Engine.h"
#include "src/account/Account.h"
#include "src/battle/extras/DieCountDown.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/frame/Module.h"
#include "src/tables/Tables.h"
#include "tools/defender/Defender.h"

#include <iostream>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
constexpr int SEEDS = 3, MOST_SECONDS = 1500;

/// What came of all battles for a level, added up.
struct Result {
    int wins = 0, lives = 0, stars = 0, score = 0, seconds = 0, gold = 0;
    std::string error = {};
};

void play(ManualClock& clock, const TollgateRow& level, int seed, Result& result) {
    const auto step = [&] {
        clock.time += toSeconds(STEP);
        engine().tick();
    };
    const Ref<Battle> battle = make<Battle>(BattleEntry{.level = level.ID, .germ = seed});
    engine().director.scene().add(battle->root);
    battle->countDown();
    const double start = clock.time;
    while (!battle->isOver() && !engine().halted()) {
        if (clock.time - start > MOST_SECONDS) throw std::runtime_error("it never ends");
        playOn(*battle, step);
    }
    const int life = battle->terminal->HP;
    if (life > 0 && (!battle->isDieCountDown() || battle->clock->count > 0)) {
        ++result.wins;
        battle->mission->judgeTollgateComplete();
        result.stars += battle->mission->getMissionStar();
    }
    result.lives += std::max(0, life);
    result.score += battle->score;
    result.seconds += int(clock.time - start);
    result.gold += battle->gold;
    battle->root->remove();
}

Result tryLevel(const TollgateRow& level) {
    Result result;
    const fs::path folder = fs::temp_directory_path() / ("krovant-try-" + randomToken());
    try {
        ManualClock clock;
        Engine program({.writable = folder, .window = {640, 960}, .clock = &clock});
        program.onError([&](const std::string& error, const std::string&) { result.error = error; });
        Module::start(fs::read_symlink("/proc/self/exe").parent_path().parent_path());
        program.guard([&] {
            chooseTeam(level);
            for (int seed = 1; seed <= SEEDS && result.error.empty(); ++seed)
                play(clock, level, seed, result);
        });
    } catch (const std::exception& error) { result.error = error.what(); }
    fs::remove_all(folder);
    std::ranges::replace(result.error, '\n', ' ');
    return result;
}

/// Plays every level whose place in the list belongs to this worker, and prints a line for each.
void work(const std::vector<int>& levels, size_t worker, size_t workers, FILE* out) {
    for (size_t i = worker; i < levels.size(); i += workers) {
        const Result all = tryLevel(tables().TollgateScv.at(levels[i]));
        const auto mean = [](int sum) { return double(sum) / SEEDS; };
        fprintf(out,
                "%5d  %d/%d wins  %4.1f lives  %3.1f stars  %6.0f points  %4.0f s  %5.0f gold left%s%s\n",
                levels[i], all.wins, SEEDS, mean(all.lives), mean(all.stars), mean(all.score),
                mean(all.seconds), mean(all.gold), all.error.empty() ? "" : "  ! ", all.error.c_str());
        fflush(out);
    }
}
}

/// try-levels [FROM TO]: a defender of simple rules plays these normal and hard levels, else all, with a team
/// of the recommended power. Prints the mean of several battles for each. Fails when a level throws or never
/// ends.
int main(int count, char** words) {
    if (count != 1 && count != 3) return fputs("usage: try-levels [FROM TO]\n", stderr), 2;
    const int from = count > 1 ? atoi(words[1]) : 1, to = count > 1 ? atoi(words[2]) : 2090;
    redirectLog([](std::string_view) {});
    std::vector<int> levels;
    {
        Files files(fs::temp_directory_path());
        files.addSearchPath(fs::read_symlink("/proc/self/exe").parent_path() / "data");
        loadTables(files);
    }
    for (const int first : {1, 2001})
        for (int level = std::max(first, from); level <= std::min(first + 89, to); ++level)
            levels.push_back(level);

    // The engine is one to a process, so each core gets a process of its own.
    const size_t workers = std::max(1u, std::thread::hardware_concurrency());
    std::vector<std::pair<pid_t, FILE*>> running;
    for (size_t worker = 0; worker < workers; ++worker) {
        int ends[2];
        if (pipe(ends) != 0) return perror("try-levels"), 1;
        const pid_t process = fork();
        if (process == 0) {
            work(levels, worker, workers, fdopen(ends[1], "w"));
            _exit(0);
        }
        close(ends[1]);
        running.emplace_back(process, fdopen(ends[0], "r"));
    }
    std::map<int, std::string> lines;
    bool isSound = true;
    for (const auto& [process, output] : running) {
        char line[1000];
        while (fgets(line, sizeof line, output)) lines[atoi(line)] = line;
        int status = 0;
        waitpid(process, &status, 0);
        isSound &= status == 0;
    }
    for (const auto& [level, line] : lines) {
        std::cout << line;
        isSound &= line.find('!') == line.npos;
    }
    return isSound ? 0 : 1;
}

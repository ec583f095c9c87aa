/*
 * Runs the checker on an engine whose clock moves only by hand, so the animations still playing
 * after the walk finish without waiting in real time. The exit code is 1 if there were complaints.
 */
#include "base/ProgramFolder.h"
#include "base/TemporaryFolder.h"
#include "checker/Checker.h"
#include "engine/Engine.h"
#include "src/common/Module.h"

#include <iostream>

/// check: reports whether tables, art and maps fit together. Complaints stand at the end once more.
int main() {
    const TemporaryFolder folder;
    ManualClock clock;
    Engine engine({.writable = folder, .clock = &clock});
    Module::start(programFolder().parent_path());
    Checker checker([](const std::string& line) { std::cout << line << '\n'; });
    checker.run();
    // run() leaves checks of events open, and they add complaints only when their animations end.
    while (checker.isPlaying()) {
        clock.time += toSeconds(STEP);
        engine.tick();
    }
    std::cout << '\n';
    for (const std::string& complaint : checker.complaints()) std::cout << "! " << complaint << '\n';
    const size_t complaints = checker.complaints().size();
    std::cout << (complaints ? text(complaints, " complaints") : "Everything fits together.") << '\n';
    return complaints > 0;
}

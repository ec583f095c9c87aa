#include "tools/random-player/RandomPlayer.h"

#include <iostream>
#include <random>

/// random-player [SECONDS [SEED]]: plays at random for so many seconds of the game's time, and tells the seed
/// and what it did last when something goes wrong.
int main(int count, char** words) {
    const double seconds = count > 1 ? std::atof(words[1]) : 600;
    const uint64_t seed = count > 2 ? std::strtoull(words[2], nullptr, 10) : std::random_device()();
    if (seconds <= 0) return fputs("usage: random-player [SECONDS [SEED]]\n", stderr), 2;
    const auto folder = std::filesystem::temp_directory_path() / text("krovant-random-player-", seed);
    std::string story;
    try {
        RandomPlayer player(folder, seed);
        try {
            player.play(seconds / 3);
            do player.learn();
            while (player.seconds() < seconds * 2 / 3);
            player.returnLater();
            player.play(seconds / 3);
            player.rest();
        } catch (const std::exception&) {
            story = player.story();
            throw;
        }
    } catch (const std::exception& problem) {
        std::cerr << story << "random-player " << seconds << ' ' << seed << ": " << problem.what()
                  << "\nThe game's log is in " << folder << '\n';
        return 1;
    }
    std::filesystem::remove_all(folder);
}

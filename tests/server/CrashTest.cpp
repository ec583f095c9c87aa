#include "base/Files.h"
#include "base/Json.h"
#include "tests/server/HttpPlayer.h"

#include <gtest/gtest.h>

#include <csignal>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

namespace {
/// The server program with accounts in this folder.
class Program {
public:
    explicit Program(const std::filesystem::path& folder) : mLog(folder / "log") {
        const std::string program =
            std::filesystem::read_symlink("/proc/self/exe").replace_filename("krovant-server");
        const std::vector<std::string> words{program, "--data", folder, "--port", "0"};
        std::vector<char*> arguments;
        for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
        arguments.push_back(nullptr);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_addopen(&actions, 2, mLog.c_str(), O_CREAT | O_TRUNC | O_WRONLY, 0644);
        if (posix_spawn(&mProcess, program.c_str(), &actions, nullptr, arguments.data(), environ) != 0)
            throw std::runtime_error("cannot start " + program);
        posix_spawn_file_actions_destroy(&actions);
    }
    ~Program() { kill(); }

    /// 0 when the program does not listen within ten seconds.
    int port() {
        const std::string mark = "listening\t127.0.0.1:";
        for (int i = 0; i < 1000; ++i) {
            const std::string log = readFile(mLog).value_or("");
            const size_t found = log.find(mark);
            if (found != log.npos && log.find('\n', found) != log.npos)
                return atoi(&log[found + mark.size()]);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return 0;
    }

    void kill() {
        if (!mProcess) return;
        ::kill(mProcess, SIGKILL);
        waitpid(std::exchange(mProcess, 0), nullptr, 0);
    }

private:
    const std::filesystem::path mLog;
    pid_t mProcess = 0;
};

/// Buys gold for diamonds until the server is gone.
struct Buyer {
    std::string device, session, unanswered;
    int64_t counter = 1'700'000'000;
    int bought = 0;

    void buy(int port) {
        HttpPlayer player(port, device, true);
        if (session.empty()) player.login(), session = player.session;
        player.session = session;
        player.counter = counter;
        for (;;) {
            if (unanswered.empty()) unanswered = player.body({{"commodity_id", "Gold_201"}});
            counter = player.counter;
            const std::optional<std::string> reply = player.post("buy_goods", unanswered);
            if (!reply) return;
            unanswered.clear();
            ++bought;
            const Json record = HttpPlayer::dataOf(reply).at("player");
            ASSERT_EQ(record.at("gem"), 10'000'000 - 100 * bought);
            ASSERT_EQ(record.at("gold"), 1000 + 15000 * bought);
        }
    }
};
}

/// Whatever was answered before a crash still holds after it, and what was not happens once when it is asked
/// for again.
TEST(Crash, LosesNothingAndPaysNothingTwice) {
    const auto folder = std::filesystem::temp_directory_path() / ("krovant-crash-" + randomToken());
    std::filesystem::create_directories(folder);
    writeFile(folder / "settings.json", R"({"startDiamonds": 10000000})");
    std::vector<Buyer> buyers(8);
    for (size_t i = 0; i < buyers.size(); ++i) buyers[i].device = text("buyer ", i);
    for (int crash = 1; crash <= 4; ++crash) {
        Program program(folder);
        const int port = program.port();
        ASSERT_NE(port, 0);
        std::vector<std::thread> threads;
        for (Buyer& buyer : buyers) threads.emplace_back([&] { buyer.buy(port); });
        std::this_thread::sleep_for(std::chrono::milliseconds(100 + 70 * crash));
        program.kill();
        for (std::thread& thread : threads) thread.join();
    }
    for (const Buyer& buyer : buyers) EXPECT_GT(buyer.bought, 0);
    std::filesystem::remove_all(folder);
}

#pragma once
#include "base/Files.h"

#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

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

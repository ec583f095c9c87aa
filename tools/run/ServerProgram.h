#pragma once
#include "base/Files.h"
#include "base/ProgramFolder.h"
#include "base/Text.h"

#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

/// The servers as a program of their own, which can fall silent and die.
class ServerProgram {
public:
    /// Comes back when they answer. They keep their accounts in this folder, and take a free port unless one
    /// is given.
    explicit ServerProgram(const std::filesystem::path& folder, int port = 0) {
        std::filesystem::create_directories(folder);
        const std::string log = folder / "log";
        std::filesystem::remove(log);
        std::string program = programFolder() / "krovant-server", data = "--data", place = folder,
                    flag = "--port", number = text(port);
        char* const words[]{program.data(), data.data(), place.data(), flag.data(), number.data(), nullptr};
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, log.c_str(), O_CREAT | O_WRONLY, 0644);
        const int error = posix_spawn(&mProcess, program.c_str(), &actions, nullptr, words, environ);
        posix_spawn_file_actions_destroy(&actions);
        if (error) throw std::runtime_error("cannot start " + program);
        while (!(mPort = portIn(readFile(log).value_or("")))) {
            if (waitpid(mProcess, nullptr, WNOHANG)) throw std::runtime_error("it has ended, see " + log);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    }
    ~ServerProgram() { kill(); }
    ServerProgram(const ServerProgram&) = delete;

    int port() const { return mPort; }
    /// Takes requests but answers none.
    void freeze() { ::kill(mProcess, SIGSTOP); }
    void kill() {
        if (!mProcess) return;
        ::kill(mProcess, SIGKILL);
        waitpid(std::exchange(mProcess, 0), nullptr, 0);
    }

private:
    /// 0 until the log tells that it listens.
    static int portIn(const std::string& log) {
        const std::string mark = "listening\t127.0.0.1:";
        const size_t found = log.find(mark);
        return found == log.npos || log.find('\n', found) == log.npos ? 0 : atoi(&log[found + mark.size()]);
    }

    pid_t mProcess = 0;
    int mPort = 0;
};

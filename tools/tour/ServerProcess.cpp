#include "tools/tour/ServerProcess.h"

#include "base/Require.h"

#include <csignal>
#include <httplib.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
std::string port() { return text(20000 + getpid() % 40000); }
}

std::string ServerProcess::address() const { return "127.0.0.1:" + port(); }

void ServerProcess::start() {
    std::string program = "build/krovant-server", data = "--data", folder = mFolder, flag = "--port",
                number = port();
    char* const arguments[] = {program.data(), data.data(),   folder.data(),
                               flag.data(),    number.data(), nullptr};
    require(posix_spawn(&mProcess, program.c_str(), nullptr, nullptr, arguments, environ) == 0,
            "cannot start ", program);
    while (!httplib::Client(address()).Get("/")) std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

void ServerProcess::stop() {
    kill(mProcess, SIGKILL);
    waitpid(mProcess, nullptr, 0);
}

void ServerProcess::freeze() { kill(mProcess, SIGSTOP); }

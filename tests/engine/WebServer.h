#pragma once
#include "tests/engine/Headless.h"

#include <httplib.h>

#include <thread>

/// A fixture with a web server on the loopback address, reached under `address`.
template <class Fixture> class WithWebServer : public Fixture {
protected:
    httplib::Server server;
    const int port = server.bind_to_any_port("127.0.0.1");
    const std::string address = text("http://127.0.0.1:", port);
    std::thread serving{[this] { server.listen_after_bind(); }};

    void TearDown() override {
        Fixture::TearDown(); // closes its connections, which the server would wait for
        while (!server.is_running()) std::this_thread::yield(); // one that has not begun hears no stop
        server.stop();
        serving.join();
    }
};
using WebServer = WithWebServer<Headless>;

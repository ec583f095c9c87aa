#pragma once
#include "src/net/Endpoints.h"
#include "tests/engine/Headless.h"

/// A game that is connected to something that answers as the test says.
class FakeServers : public Headless {
protected:
    struct Sent {
        std::string address, body;
        std::function<void(const std::string&)> reply;
    };
    std::vector<Sent> sent;
    std::function<void()> retry; ///< of the box that is shown
    std::string message;         ///< of that box
    int returns = 0;             ///< to the login

    std::unique_ptr<Endpoints> connection = std::make_unique<Endpoints>(
        Connection::Screens{[this](const std::string& key, std::function<void()> again) {
                                message = key;
                                retry = std::move(again);
                            },
                            [this] { ++returns; }},
        [this](const std::string& address, const std::string& body, auto done) {
            sent.push_back({address, body, std::move(done)});
        });

    void TearDown() override {
        connection.reset();
        Headless::TearDown();
    }

    static std::string gameReply(const std::string& data) {
        return Json{{"result", 0}, {"data", data}, {"sign", md5(data)}}.dump();
    }
    static std::string refusal(const std::string& error) {
        return Json{{"result", 1}, {"error", error}}.dump();
    }
};

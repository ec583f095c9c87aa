#pragma once
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"
#include "tests/common/Screens.h"

/// A game that is connected to something that answers as the test says.
class FakeServers : public Screens {
protected:
    struct Sent {
        std::string address, body;
        std::function<void(const std::string&)> reply;
    };
    std::vector<Sent> sent;

    std::unique_ptr<Endpoints> connection =
        std::make_unique<Endpoints>([this](const std::string& address, const std::string& body, auto done) {
            sent.push_back({address, body, std::move(done)});
        });

    void TearDown() override {
        connection.reset();
        Screens::TearDown();
    }

    static std::string gameReply(const std::string& data) {
        return Json{{"result", 0}, {"data", data}, {"sign", md5(data)}}.dump();
    }
    static std::string refusal(const std::string& error) {
        return Json{{"result", 1}, {"error", error}}.dump();
    }
};

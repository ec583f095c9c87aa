#pragma once
#include "src/account/PlayerAccount.h"
#include "tests/net/ServerFixture.h"

/// An account that has just been made.
class AccountTest : public FakeServers {
protected:
    void SetUp() override {
        FakeServers::SetUp();
        newAccount();
    }

    static Json player(const Json& changes = Json::object()) {
        Json record{{"gold", 1000},       {"gem", 100},        {"strength", 100},
                    {"strength_cd", 300}, {"exp", 0},          {"energy_status", 0},
                    {"energy_time", 1},   {"dis_name", "Ann"}, {"icon", 3}};
        record.update(changes);
        return {{"player", record}};
    }
    /// Wears its base pieces unless others are given.
    static Json hero(const std::string& id, const std::string& number, int level = 1,
                     Json equipment = Json::object()) {
        return {{"id", id}, {"no", number}, {"lvl", level}, {"equipment", std::move(equipment)}};
    }
    /// Owns these towers; all of them are the team, in this order.
    static void giveTowers(const std::vector<Json>& heroes) {
        Json team = Json::array();
        for (const Json& each : heroes) team.push_back({{"pos", team.size() + 1}, {"id", each.at("id")}});
        account().apply({{"tower", {{"hero", heroes}, {"select", team}}}});
    }
    /// Hears how often an event was sent from now on.
    std::shared_ptr<int> countEvents(const std::string& event) {
        auto count = std::make_shared<int>(0);
        stage()->listen(event, [count] { ++*count; });
        return count;
    }
};

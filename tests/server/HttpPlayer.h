#pragma once
#include "base/Digest.h"
#include "base/Json.h"

#include <httplib.h>

/// Talks to a server as the game does.
class HttpPlayer {
public:
    using Fields = std::vector<std::pair<std::string, Json>>;

    HttpPlayer(int port, std::string device, bool keepConnection = false)
        : mHttp("127.0.0.1", port), mDevice(std::move(device)) {
        mHttp.set_keep_alive(keepConnection);
        mHttp.set_tcp_nodelay(true);
        mHttp.set_read_timeout(std::chrono::minutes(1)); // the machine may be busy
    }

    /// The reply as it came, or nothing when none did.
    std::optional<std::string> post(const std::string& endpoint, const std::string& body) {
        const httplib::Result result = mHttp.Post("/" + endpoint, body, "application/x-www-form-urlencoded");
        if (!result || result->status != 200) return {};
        return result->body;
    }

    /// Logs in on both servers; answers the data of the second login.
    Json login() {
        const std::string first = post("login", "tp=0&dev=" + mDevice + "&plat=test-1.0.0").value();
        uin = Json::parse(first).at("data").at("login_info").at("uin");
        const Json data = dataOf(post("login", entryAfter(first)));
        session = data.at("session");
        return data;
    }

    /// The second login after this reply to the first one.
    static std::string entryAfter(const std::string& reply) {
        const Json info = Json::parse(reply).at("data").at("login_info");
        return sign(
            text("uin=", info.at("uin").get<int64_t>(), "&token=", info.at("token").get<std::string>()));
    }

    /// What the server knows of the player under this name.
    Json section(const char* name) {
        return (*this)("get_user_info", {{"info_type", {{"type", {name}}}}}).at(name);
    }

    /// The data of the reply, or the key of the error as a text.
    Json operator()(const std::string& endpoint, const Fields& fields = {}) {
        return dataOf(post(endpoint, body(fields)));
    }

    std::string body(const Fields& fields) {
        std::string all = "session_id=" + session;
        for (const auto& [name, value] : fields)
            all += text("&", name, "=", value.is_string() ? value.get<std::string>() : value.dump());
        return fields.empty() ? all : text(sign(all), "&ts=", ++counter);
    }

    static std::string sign(const std::string& text) { return text + "&sign=" + md5(text); }

    static Json dataOf(const std::optional<std::string>& text) {
        if (!text) return "no reply";
        const Json reply = Json::parse(*text);
        if (reply.at("result") != 0) return reply.at("error");
        const std::string data = reply.at("data");
        return reply.at("sign") == md5(data) ? Json::parse(data) : Json("wrong digest");
    }

    int64_t uin = 0, counter = 1'700'000'000;
    std::string session = "0";

private:
    httplib::Client mHttp;
    std::string mDevice;
};

/// The report of a battle that was entered with this reply.
inline Json battleReport(int level, const Json& entry, int success, Json more = Json::object()) {
    Json data{{"tollgate_id", level},
              {"germ", entry.at("germ")},
              {"use_props", Json::array()},
              {"data_statistics", Json::array()},
              {"con_kill", 12},
              {"miss_mon", {"M00101"}},
              {"remain_hp", 9},
              {"gain_star", {0, 0, 1}},
              {"gain_score", 4200}};
    for (const char* tower : {"T0101", "T0201", "ZD"})
        data["data_statistics"].push_back(
            {{"tower_id", tower},
             {"use_skill", 3},
             {"build_count", 4},
             {"sell_count", 0},
             {"kill_obstacle", 2},
             {"lvl1", 1},
             {"lvl2", 1},
             {"lvl3", 1},
             {"normal_monster", {{{"id", "M00101"}, {"num", 20}}, {{"id", "M00125"}, {"num", 9}}}},
             {"elite_monster", {{{"id", "M00107"}, {"num", 2}}}},
             {"boss_monster", Json::object()}});
    data.update(more);
    return {{"success", success}, {"data", data}};
}

/// Wins the levels up to this one, as other modes open with them.
inline void winLevels(HttpPlayer& player, int last) {
    for (int level = 1; level <= last; ++level) {
        const Json entry = player("enter_tollgate", {{"tollgate_id", level}});
        player("game_end", {{"ts", 1}, {"game_data", battleReport(level, entry, 0)}});
    }
}

#include "base/Files.h"
#include "base/Json.h"
#include "base/ProgramFolder.h"
#include "base/Random.h"
#include "base/TemporaryFolder.h"
#include "server/Items.h"
#include "tables/Tables.h"
#include "tests/server/Fixture.h"

using testing::SizeIs;

namespace {
/// The tables in use with each line as this makes it.
void loadTables(const std::function<std::string(const std::string& line)>& change) {
    const auto home = programFolder() / "data";
    const TemporaryFolder folder;
    Files files(folder);
    files.createFolder("tables");
    for (const char* name : {"CsvToolCsv", "CsvTowerCsv", "CsvEquipCsv", "CsvNormalShop", "CsvWave"}) {
        std::string changed = "-\n"; // in place of the line with the sum
        const std::string csv = readFile(home / "tables" / text(name, ".csv")).value();
        for (const std::string& line : splitAll(csv.substr(csv.find('\n') + 1), '\n'))
            if (const std::string now = change(line); !now.empty()) changed += now + '\n';
        writeFile(files.writable(text("tables/", name, ".csv")), changed);
    }
    files.addSearchPath(folder);
    files.addSearchPath(home);
    loadTables(files);
}

/// The tables without the rows that begin with one of these keys.
void loadTablesWithout(const std::vector<std::string>& keys) {
    loadTables([&](const std::string& line) {
        const auto isIts = [&](const std::string& key) { return line.starts_with(key + ","); };
        return std::ranges::any_of(keys, isIts) ? "" : line;
    });
}
}

/// An update of the tables may take something away. Players keep it, but the game hears of it only when it is
/// back.
TEST_F(ServerTest, ThingsWithoutARowAreKeptAside) {
    restart(
        {{"startItems", {{{"id", "DJ014"}}, {{"id", "DJ015"}}, {{"id", "1B1S2T1"}}, {{"id", "2B1S2T1"}}}}});
    HttpPlayer player = newPlayer();
    const std::string onion = player.login().at("tower").at("hero").at(0).at("id");
    player("auto_one_character", {{"id", onion}}); // puts on 1B1S2T1
    const auto state = [&] {
        Json all = player.login().at("tower");
        all["bag"] = player.section("backpack");
        return all;
    };
    const Json before = state();
    loadTablesWithout({"DJ014", "T0201", "1B1S2T1", "2B1S2T1"});
    const Json meanwhile = state();
    ASSERT_THAT(meanwhile.at("hero"), SizeIs(1));
    EXPECT_EQ(meanwhile.at("hero").at(0).at("equipment").at(0).begin().value().at(0), "1B1S1T1");
    EXPECT_THAT(meanwhile.at("select"), SizeIs(1));
    EXPECT_EQ(meanwhile.at("bag").at("property"), Json::parse(R"([{"DJ015":1}])"));
    EXPECT_THAT(meanwhile.at("bag").at("equipment"), SizeIs(1));
    loadTablesWithout({});
    const Json after = state();
    EXPECT_EQ(after.at("hero"), before.at("hero"));
    EXPECT_EQ(after.at("bag"), before.at("bag"));
}

/// So does what was paid or sent, and it keeps nobody out.
TEST_F(ServerTest, WhatHasNoRowIsDeliveredLater) {
    HttpPlayer player = newPlayer();
    for (int day = 2; day <= 8; ++day) {
        clock.time += 86400;
        player.login();
    }
    const std::string order = player("get_billno", {{"goods_id", "Dmd_202"}}).at("bill_no");
    const auto state = [&] { return player("query_order", {{"bill_no", order}, {"plat", "x"}}).at("state"); };
    const auto mails = [&] { return player("get_mail").at("system_mail").size(); };
    const size_t all = mails();
    loadTablesWithout({"DJ012", "Dmd_202"});
    EXPECT_TRUE(player.login().is_object());
    EXPECT_EQ(state(), 1);
    EXPECT_EQ(mails(), all - 1);
    loadTablesWithout({});
    EXPECT_EQ(state(), 0);
    EXPECT_EQ(mails(), all);
}

/// A new hero is a matter of the tables: he fights, and can be won like the others.
TEST_F(ServerTest, AnUpdateMayBringAHero) {
    HttpPlayer player = newPlayer();
    loadTables([](const std::string& line) {
        const std::string last = "T1501,15,";
        return line.starts_with(last) ? line + "\nT1601,16," + line.substr(last.size()) : line;
    });
    Json report = battleReport(1, player("enter_tollgate", {{"tollgate_id", 1}}), 0);
    report["data"]["data_statistics"][0]["tower_id"] = "T1601";
    EXPECT_TRUE(player("game_end", {{"ts", 1}, {"game_data", report}}).is_object());
    Random random(1);
    std::set<std::string> drawn;
    for (int i = 0; i < 500; ++i) drawn.insert(settle({"any tower"}, random).id);
    EXPECT_THAT(drawn, testing::Contains("T1601"));
    loadTablesWithout({});
}

/// A level is played as soon as it has waves.
TEST_F(ServerTest, AnUpdateMayBringALevel) {
    HttpPlayer player = newPlayer();
    const int next = lastNormalLevel() + 1;
    const std::string lastHard = "2090,";
    loadTables([&](const std::string& line) {
        return line.starts_with(lastHard) ? text(next, ',') + line.substr(lastHard.size()) : line;
    });
    EXPECT_TRUE(player("enter_tollgate", {{"tollgate_id", next}}).is_object());
    EXPECT_EQ(player("enter_tollgate", {{"tollgate_id", 2090}}), "HintTollgateDataError");
    EXPECT_EQ(lastNormalLevel(), next);
    loadTablesWithout({});
}

#include "base/Clock.h"
#include "base/Digest.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Random.h"
#include "base/Store.h"
#include "base/TemporaryFolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(Text, JoinsAndReadsNumbers) {
    EXPECT_EQ(text("Level", 7, '/', 0.5, '/', 3.0), "Level7/0.5/3");
    EXPECT_EQ(padded(7, 3) + padded(2001, 3), "0072001");
    EXPECT_EQ(toNumber(" -1.5e2\r"), -150);
    EXPECT_EQ(toNumber("0x1F"), 31);
    for (const char* wrong : {"", " ", "12a", "--1", "nan", "inf", "1 2"})
        EXPECT_FALSE(toNumber(wrong)) << wrong;
}

TEST(Text, DecodesUtf8) {
    EXPECT_EQ(decodeUtf8("a洋😀"), U"a洋😀");
    for (const char* broken : {"\xE6\xB4", "\xC1\x81", "\xE0\x81\x81", "\xED\xA0\x80", "\xF0\x8F\xBF\xBF",
                               "\xF4\x90\x80\x80", "\xF8\x88\x80\x80\x80"})
        EXPECT_EQ(decodeUtf8(broken), std::u32string(strlen(broken), U'\xFFFD')) << broken;
    for (const char* edge : {"\u0080", "\u0800", "\uD7FF", "\uE000", "\U00010000", "\U0010FFFF"})
        EXPECT_EQ(decodeUtf8(edge).size(), 1u) << edge;
}

TEST(Files, FirstSearchPathWinsAndMissesAreLookedUpAgain) {
    const TemporaryFolder folder;
    Files files(folder / "own");
    files.addSearchPath(files.createFolder("new"));
    files.addSearchPath(files.createFolder("old"));
    EXPECT_FALSE(files.exists("a.txt"));
    writeFile(files.writable("old/a.txt"), "old");
    EXPECT_EQ(files.read("a.txt"), "old");
    writeFile(files.writable("new/a.txt"), "new");
    files.forgetFound();
    EXPECT_EQ(files.read("a.txt"), "new");
}

TEST(Files, AnotherFileTakesThePlaceOfABrokenOne) {
    const TemporaryFolder folder;
    Files files(folder);
    const auto update = files.createFolder("update"), packaged = files.createFolder("packaged");
    for (const auto& path : {update, update / "res", packaged}) files.addSearchPath(path);
    files.createFolder("update/res");
    const auto read = [&] {
        return files.withSound([&] {
            const std::string content = files.read("a.txt").value();
            if (content != "sound") throw BrokenFile(files.find("a.txt"), content);
            return content;
        });
    };
    writeFile(packaged / "a.txt", "sound");
    writeFile(update / "res/a.txt", "broken");
    EXPECT_EQ(read(), "sound");
    writeFile(packaged / "a.txt", "broken, too");
    EXPECT_THROW(read(), BrokenFile);
}

TEST(Files, NamesStayInsideTheWritableFolder) {
    const TemporaryFolder folder;
    Files files(folder);
    for (const char* name : {"", ".", "..", "/etc", "a/../../b"})
        EXPECT_THROW(files.deleteFolder(name), std::invalid_argument) << name;
}

TEST(Random, SharedSequenceIsTheWrittenDownOne) {
    SharedRandom next;
    std::vector<int> values{next(1, 1)};
    while (values.size() < 6) values.push_back(next(1, 0));
    EXPECT_THAT(values, ElementsAre(2465, 8519, 590, 235, 8761, 48));
}

TEST(Random, RangeHoldsBothEnds) {
    Random random(5);
    int64_t low = 0, high = 0;
    for (int i = 0; i < 1000; ++i) {
        const int64_t value = random.range(3, -3);
        low = std::min(low, value), high = std::max(high, value);
    }
    EXPECT_EQ(low, -3);
    EXPECT_EQ(high, 3);
}

TEST(Digest, SignatureHoldsForTheExactBytesOnly) {
    EXPECT_EQ(md5("session_id=0a1b2c3d&tollgate_id=1"), "74fc28361cf526075d3b135486ba649d");
    const std::string secret = "-----BEGIN PRIVATE KEY-----\n"
                               "MC4CAQAwBQYDK2VwBCIEIJ1hsZ3v/VpguoRK9JLsLMREScVpezJpGXA7rAMcrn9g\n"
                               "-----END PRIVATE KEY-----\n";
    const std::string open = "-----BEGIN PUBLIC KEY-----\n"
                             "MCowBQYDK2VwAyEA11qYAYKxCrfVS/7TyWQHOg7hcvPapiMlrwIaaPcHURo=\n"
                             "-----END PUBLIC KEY-----\n";
    const std::string signature = sign(secret, "package");
    EXPECT_TRUE(verifySignature(open, "package", signature));
    EXPECT_FALSE(verifySignature(open, "Package", signature));
    EXPECT_FALSE(verifySignature("no key", "package", signature));
}

TEST(Store, KeepsFlushedValues) {
    const TemporaryFolder folder;
    const std::string path = folder / "store";
    Store first(path);
    first.set("number", 7);
    first.set("text", std::string("洋葱"));
    first.flush();
    const Store second(path); // the first one has not ended yet
    EXPECT_EQ(second.getInteger("number"), 7);
    EXPECT_EQ(second.getText("text"), "洋葱");
    EXPECT_EQ(second.getInteger("missing", 3), 3);
}

TEST(Store, ADamagedFileCostsNothingAsLongAsTheOtherIsSound) {
    const std::string RUBBISH(5000, '\xff'), CUT = "{\n \"number\": \"";
    struct Case {
        std::optional<std::string> file, copy; ///< what happens to them; nothing: they stay
        bool lost;
    };
    for (const Case& each :
         {Case{RUBBISH, {}, false}, {CUT, {}, false}, {{}, "", false}, {"", RUBBISH, true}}) {
        const TemporaryFolder folder;
        const std::filesystem::path file = folder / "store", copy = folder / "store.copy";
        Store(file).set("number", 7);
        if (each.file) writeFile(file, *each.file);
        if (each.copy) writeFile(copy, *each.copy);
        {
            Store store(file);
            EXPECT_EQ(store.isLost(), each.lost);
            EXPECT_EQ(store.getInteger("number"), each.lost ? 0 : 7);
        }
        EXPECT_EQ(readFile(file), readFile(copy)) << "both are sound again";
        EXPECT_FALSE(Store(file).isLost());
        EXPECT_EQ(readFile(file.string() + ".broken1"), each.file) << "nothing is thrown away";
    }
}

TEST(Store, WhatTheDiskRefusesIsKeptForTheNextTime) {
    const TemporaryFolder folder;
    const std::filesystem::path place = folder / "place";
    writeFile(place, "no folder");
    Store store(place / "store");
    store.set("number", 7);
    store.flush();
    EXPECT_EQ(store.getInteger("number"), 7);
    std::filesystem::remove(place);
    std::filesystem::create_directories(place);
    store.flush();
    EXPECT_EQ(Store(place / "store").getInteger("number"), 7);
}

namespace {
struct Piece {
    std::string id = field("id");
    int count = field("count", 1);
};
struct Bag {
    int gold = field("gold");
    std::vector<Piece> pieces = field("pieces");
    std::map<int, int> tools = field("tools");
    Json plainTools = field("tools");
    std::optional<std::string> note = field("note", std::nullopt);
};
}

TEST(Json, RecordsReadTheirFields) {
    const auto bag = read<Bag>(
        Json::parse(R"({"gold":"12","pieces":[{"id":"a"},{"id":7,"count":2}],"tools":[{"1":5},{"2":"6"}]})"));
    EXPECT_EQ(bag.gold, 12);
    EXPECT_EQ(bag.pieces.at(1).id + text(bag.pieces[0].count), "71");
    EXPECT_EQ(bag.tools, (std::map<int, int>{{1, 5}, {2, 6}}));
    EXPECT_EQ(bag.plainTools.dump(), R"([{"1":5},{"2":"6"}])");
    EXPECT_FALSE(bag.note);
    EXPECT_TRUE(read<Bag>(Json::parse(R"({"gold":1,"pieces":{},"tools":[]})")).pieces.empty());
}

/// Servers send a number, its decimal text, or null for nothing, and no way of reading notices.
TEST(Json, NumbersAndTheirTextsAreAlikeEverywhere) {
    const Json reply = Json::parse(R"({"count":"7","name":12,"list":["1",2],"note":null})");
    EXPECT_EQ(reply.value("count", 0), 7);
    EXPECT_EQ(reply.at("count").get<size_t>(), 7u);
    EXPECT_EQ(reply.at("name").get<std::string>(), "12");
    EXPECT_EQ(reply.at("list").get<std::vector<int>>(), (std::vector{1, 2}));
    const int count = reply.at("count");
    EXPECT_EQ(count, 7);
    struct Note {
        std::string note = field("note", "none");
    };
    EXPECT_EQ(read<Note>(reply).note, "none");
    EXPECT_THROW(reply.at("list").get<int>(), std::runtime_error);
}

TEST(Json, NumbersThatDoNotFitAreRefused) {
    for (const char* huge : {"3000000000", "1e300", "\"1e300\"", "18446744073709551615", "-1e30"})
        EXPECT_THROW(read<int>(Json::parse(huge)), std::runtime_error) << huge;
}

TEST(Json, MissingFieldIsNamed) {
    try {
        read<Bag>(Json::parse(R"({"gold":1,"pieces":[{"count":2}],"tools":{}})"));
        FAIL();
    } catch (const std::runtime_error& error) { EXPECT_THAT(error.what(), testing::HasSubstr("\"id\"")); }
}

TEST(Clock, CalendarGoesBothWays) {
    const double time = fromCalendar({2026, 2, 30, 25, 0, 0, 0});
    const Calendar date = toCalendar(time);
    EXPECT_EQ(date.month * 100 + date.day, 303);
    EXPECT_EQ(date.hour, 1);
    EXPECT_EQ(fromCalendar(date), time);
}

#pragma once
#include "base/Fields.h"
#include "tables/Prizes.h"
#include "tables/Rules.h"

#include <filesystem>

/// One of the things that a draw may give. What is settled anew each time may be "any piece", "any tower",
/// "any equipment" or "any material": a piece of a tower, a tower in its first form, equipment of star 1, a
/// generic material of star 3.
struct Chance {
    int weight = 1;
    std::string id;
    int least = 1, most = 1;
    void fields(auto&& field) {
        field("weight", weight), field("id", id), field("least", least), field("most", most);
    }
};

/// What a draw of the treasure hunt gives.
struct DrawPool {
    int draws = 1;
    std::string last; ///< given by the last of several draws
    std::vector<Chance> chances;
    void fields(auto&& field) { field("draws", draws), field("last", last), field("chances", chances); }
};

struct ShopOffer {
    Prize goods, price;
    void fields(auto&& field) { field("goods", goods), field("price", price); }
};

struct GiftCode {
    std::string code, kind; ///< an account can use one code of a kind
    Prizes prizes;          ///< nine at most
    void fields(auto&& field) { field("code", code), field("kind", kind), field("prizes", prizes); }
};

struct ServerNotice {
    std::string id, title, pic_url, detail, sign, date;
    void fields(auto&& field) {
        field("id", id), field("title", title), field("pic_url", pic_url);
        field("detail", detail), field("sign", sign), field("date", date);
    }
};

struct StoredMail {
    std::string mail_id, title, content;
    int64_t mail_time = 0;
    std::string source_name;
    int attach_type = 0; ///< PrizeCodes::mail
    std::string attach_id;
    int64_t attach_count = 0;
    void fields(auto&& field) {
        field("mail_id", mail_id), field("title", title), field("content", content);
        field("mail_time", mail_time), field("source_name", source_name);
        field("attach_type", attach_type), field("attach_id", attach_id), field("attach_count", attach_count);
    }
};

/// All that the tables leave open, with its defaults. A file "settings.json" in the server's folder may hold
/// other values under the same names: {"startGold": 5000, "sharing": false}
///
/// Tools: DJ003 slows the monsters, DJ202 freezes them; DJ012 sweeps a level; DJ013 to DJ015 are weapon oils;
/// DJ016 is a coupon of the treasure hunt.
struct Settings {
    /// Where players are sent to reach the game server; "local" is the one inside the game.
    std::string address = field("address", "local");
    int port = field("port", 0);
    std::string listen = field("listen", "127.0.0.1"); ///< anything else may let in other machines
    int connections = field("connections", 2000);      ///< at a time
    /// Of these, for one address. All players behind a proxy come from its address.
    int connectionsPerAddress = field("connectionsPerAddress", 200);
    int requestSeconds = field("requestSeconds", 10); ///< for a whole request; the game waits no longer
    std::string language = field("language", "CN");   ///< of mails and names: a column of the text tables
    std::string loginMail = field("loginMail", language == "CN" ? "登录奖励" : "Login reward");

    /// Answers to the version check. Without an address there are no updates, without a pack no hot update.
    std::string updateAddress = field("updateAddress", ""), updatePack = field("updatePack", "");
    bool guests = field("guests", true), sharing = field("sharing", true);

    /// Only one device can reach the server. Should it have lost its number, its guest is still the same one.
    bool oneDevice = field("oneDevice", false);

    /// Believes every platform account, and that every order and receipt is paid.
    bool testPlatform = field("testPlatform", true);
    int tokenSeconds = field("tokenSeconds", 600); ///< from the login to the game server's

    int startGold = field("startGold", 1000), startDiamonds = field("startDiamonds", 100);
    Prizes startItems = ///< what the lessons show: weapon oil and the tools of a battle
        field("startItems", Prizes{{SMALL_OIL, 5}, {SLOW_TOOL, 3}, {ICE_TOOL, 3}});
    int dailyStamina = field("dailyStamina", 30);       ///< each of the three times a day
    int unlimitedStock = field("unlimitedStock", 9999); ///< shown for goods without a limit

    std::vector<int> goldDrops =
        field("goldDrops", std::vector{200000, 80000, 20000, 10000, 5000}); ///< "Gold1"...
    int shardsInDrop = field("shardsInDrop", 5); ///< of a tower or equipment, and materials
    int thiefEvery = field("thiefEvery", 3);     ///< one entry of so many brings a treasure thief
    Prize thiefGold = field("thiefGold", Prize{"gold", 2000});
    Prize thiefDiamonds = field("thiefDiamonds", Prize{"Diamonds", 10});
    std::vector<Chance> thiefTools =
        field("thiefTools", std::vector<Chance>{{1, SLOW_TOOL}, {1, ICE_TOOL}, {1, SWEEP_CARD}});

    int endlessChests = field("endlessChests", 9); ///< of one run
    std::map<int, std::vector<Chance>> endlessPrizes =
        field("endlessPrizes",
              std::map<int, std::vector<Chance>>{{3001, {{1, SMALL_OIL}}},
                                                 {3002, {{1, MEDIUM_OIL}}},
                                                 {3003, {{1, LARGE_OIL}}},
                                                 {3004, {{1, "Material_03_01"}, {1, "Material_03_02"}}},
                                                 {3005, {{1, "any piece"}}}});
    int weekDay = field("weekDay", 1), weekHour = field("weekHour", 3); ///< the endless ranking: Monday 03:00

    std::map<std::string, DrawPool> pools = field("pools", defaultPools());

    /// Here "team piece" is a piece of a tower that can still be promoted, of the next one in each such
    /// offer: first those of the team, then the others.
    std::vector<ShopOffer> limitedShop =
        field("limitedShop", std::vector<ShopOffer>{{{"any piece", 10}, {"Diamonds", 50}},
                                                    {{"any material", 2}, {"Diamonds", 20}},
                                                    {{LARGE_OIL, 10}, {"Diamonds", 25}},
                                                    {{HUNT_CARD, 13}, {"gold", 13000}},
                                                    {{"team piece", 80}, {"gold", 25000}},
                                                    {{"team piece", 80}, {"gold", 25000}},
                                                    {{"team piece", 80}, {"gold", 25000}},
                                                    {{"team piece", 80}, {"gold", 25000}},
                                                    {{"team piece", 80}, {"gold", 25000}},
                                                    {{"team piece", 80}, {"gold", 25000}},
                                                    {{"team piece", 80}, {"gold", 25000}},
                                                    {{"team piece", 80}, {"gold", 25000}}});
    std::vector<ShopOffer> meritShop = field( ///< eight at most
        "meritShop", std::vector<ShopOffer>{{{"any piece", 5}, {"merit", 300}},
                                            {{"any material", 2}, {"merit", 150}},
                                            {{HUNT_CARD, 3}, {"merit", 150}},
                                            {{SWEEP_CARD, 5}, {"merit", 80}},
                                            {{ICE_TOOL, 2}, {"merit", 100}},
                                            {{SLOW_TOOL, 2}, {"merit", 60}},
                                            {{"gold", 10000}, {"merit", 200}},
                                            {{"any equipment"}, {"merit", 50}}});

    int computerPlayers = field("computerPlayers", 5000); ///< on the ladder and in the endless ranking
    int challenges = field("challenges", 10);             ///< PVP battles a day
    int winMerit = field("winMerit", 30), winGold = field("winGold", 4000), lossGold = field("lossGold", 500);

    std::vector<GiftCode> giftCodes = field("giftCodes", std::vector<GiftCode>());
    std::vector<ServerNotice> notices = field("notices", std::vector<ServerNotice>());
    /// What all players read beside their mails.
    std::vector<StoredMail> noticeMails = field("noticeMails", std::vector<StoredMail>());

private:
    static std::map<std::string, DrawPool> defaultPools() {
        const std::vector<Chance> chances{{40, "any piece", 1, 3},   {25, "any equipment"},
                                          {15, MEDIUM_OIL, 3, 3},    {10, LARGE_OIL, 2, 2},
                                          {8, "any material", 2, 2}, {2, "any tower"}};
        return {{"ZFY1", {1, "", chances}}, {"ZFY5", {10, "any tower", chances}}};
    }
};

/// Reads "settings.json" in the folder, when there is one, over these defaults.
Settings loadSettings(const std::filesystem::path& folder, Json defaults = Json::object());

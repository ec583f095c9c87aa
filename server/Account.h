#pragma once
#include "server/FlatMap.h"
#include "server/Settings.h"
#include "tables/Tables.h"

/// What an account owns and has done, in the form in which it is stored.

/// A piece of equipment with its total experience, written as {uuid: [id, experience]}.
struct OwnedPiece {
    std::string uuid, id;
    int exp = 0;
    bool operator==(const OwnedPiece&) const = default;

    const EquipRow& row() const { return tables().EquipCsv.at(id); }
    int level() const { return row().progress(exp).level; }
};
void writeJson(std::string& out, const OwnedPiece& piece);
template <> struct detail::Reader<OwnedPiece> { static OwnedPiece from(const Json& json); };

struct OwnedTower {
    std::string id; ///< stays when the tower advances
    std::string no; ///< key of its row
    int lvl = 1;
    std::array<OwnedPiece, 3> equipment; ///< by slot
    void fields(auto&& field) {
        field("id", id), field("no", no), field("lvl", lvl), field("equipment", equipment);
    }
    bool operator==(const OwnedTower&) const = default;

    const TowerRow& row() const { return tables().TowerCsv.at(no); }
    double might() const; ///< with what it wears
};

/// Stars and bonuses are bits, the first one bit 0. They are never taken back.
struct LevelProgress {
    int64_t score = 0;
    int stars = 0, bonuses = 0;
    int tries = 0, extraTries = 0; ///< used today
    auto values() { return std::tie(score, stars, bonuses, tries, extraTries); }
    bool operator==(const LevelProgress&) const = default;
};

/// A battle that was entered and not reported yet.
struct OpenBattle {
    int level = 0; ///< 0 is none
    int64_t germ = 0;
    std::string thief;              ///< the bonus monster that may come
    std::vector<std::string> drops; ///< what a victory brings
    int64_t begun = 0;              ///< when it was entered
    auto values() { return std::tie(level, germ, thief, drops, begun); }
};

/// A PVP battle that was started and not reported yet.
struct Challenge {
    int64_t opponent = 0; ///< 0 is none
    int64_t rank = 0;     ///< the place that he had
    int64_t begun = 0;
    bool hopeless = false; ///< nobody can win it
    auto values() { return std::tie(opponent, rank, begun, hopeless); }
};

struct TaskProgress {
    int progress = 0;
    bool claimed = false;
    auto values() { return std::tie(progress, claimed); }
    bool operator==(const TaskProgress&) const = default;
};

/// A group of achievements: how far each of its levels has come, and how many are claimed.
struct AchievementProgress {
    std::array<int, 3> counts{};
    int claimed = 0;
    auto values() { return std::tie(counts, claimed); }
    bool operator==(const AchievementProgress&) const = default;
};

/// The last few moments at which something was done. Clocks are wrong at times: what lies ahead of now does
/// not count yet, and holds nothing up.
struct Moments : std::vector<int64_t> {
    void add(int64_t moment);
    /// The latest one up to a time; nothing when none of the last few was that early.
    std::optional<int64_t> upTo(int64_t time) const;
    bool contains(int64_t moment) const { return upTo(moment) == moment; }
};
template <> struct detail::Reader<Moments> { static Moments from(const Json& json); };

struct Account {
    int64_t uin = 0;
    std::string name, avatar, uname; ///< shown name, address of a picture, user id of the platform
    int icon = 1;
    bool named = false; ///< whether the player chose the name
    int64_t gold = 0, gem = 0, merit = 0, strength = FULL_STAMINA, exp = 0;
    int64_t strengthTime = 0; ///< when the running point of stamina began; 0 while there are enough
    int lastID = 0;           ///< numbers towers, equipment and mails
    Moments turned;           ///< when the clocks were turned
    unsigned owed = 0;        ///< sections that have changed and that the game may not have heard of

    std::vector<OwnedTower> towers;
    std::vector<std::string> team;       ///< ids of one to five towers
    std::vector<std::string> legion;     ///< ids of five towers; none while the team stands in
    FlatMap<std::string, int> corps;     ///< levels above 1, by tower id
    FlatMap<std::string, int64_t> items; ///< tools, pieces of towers and materials
    std::vector<OwnedPiece> equipment;   ///< not worn

    FlatMap<int, LevelProgress> levels;
    int64_t endlessScore = 0;
    OpenBattle battle, endlessRun;
    FlatMap<int, TaskProgress> tasks;
    FlatMap<int, AchievementProgress> achievements; ///< by group
    std::vector<int> chests;                        ///< claimed today

    int loginTimes = 0;            ///< days on which the game was played
    std::vector<int> loginRewards; ///< days to claim
    Moments staminaClaim;          ///< ends of the periods that were claimed
    std::vector<StoredMail> mails; ///< oldest first
    int mailsListed = 0;           ///< id of the newest one that the game was told

    FlatMap<std::string, int> bought; ///< goods with a limit
    int strengthBought = 0;           ///< purchases today
    int feedbacks = 0, orders = 0;    ///< today
    int draws = 0;                    ///< single ones for coupons
    std::vector<int> limitedBought, meritBought;
    int meritRefreshes = 0;
    std::vector<std::string> giftCodes; ///< those that were used, and their kinds

    Challenge challenge;
    int challenges = 0; ///< PVP battles today
    Moments rankClaim;  ///< numbers of the evenings whose rank was paid

    /// What has no row in the tables of now. Something else stands in for worn pieces: their true ids, by
    /// uuid.
    std::vector<OwnedTower> lostTowers;
    std::vector<OwnedPiece> lostEquipment;
    FlatMap<std::string, std::string> lostWorn;

    FlatMap<std::string, int> steps; ///< of the tutorial
    FlatMap<std::string, int> info;  ///< switches that the game keeps here
    std::vector<std::string> bonds;  ///< those that the game knows of

    void fields(auto&& field) {
        field("uin", uin), field("name", name), field("avatar", avatar), field("uname", uname);
        field("icon", icon), field("named", named), field("gold", gold), field("gem", gem);
        field("merit", merit), field("strength", strength), field("exp", exp);
        field("strengthTime", strengthTime), field("lastID", lastID), field("turned", turned);
        field("owed", owed);
        field("towers", towers), field("team", team), field("legion", legion), field("corps", corps);
        field("items", items), field("equipment", equipment), field("levels", levels);
        field("endlessScore", endlessScore), field("battle", battle), field("endlessRun", endlessRun);
        field("tasks", tasks);
        field("achievements", achievements), field("chests", chests);
        field("loginTimes", loginTimes), field("loginRewards", loginRewards);
        field("staminaClaim", staminaClaim);
        field("mails", mails), field("mailsListed", mailsListed), field("bought", bought);
        field("strengthBought", strengthBought), field("feedbacks", feedbacks), field("orders", orders);
        field("draws", draws), field("limitedBought", limitedBought);
        field("meritBought", meritBought), field("meritRefreshes", meritRefreshes);
        field("giftCodes", giftCodes), field("challenge", challenge), field("challenges", challenges);
        field("rankClaim", rankClaim), field("steps", steps), field("info", info), field("bonds", bonds);
        field("lostTowers", lostTowers), field("lostEquipment", lostEquipment), field("lostWorn", lostWorn);
    }

    /// Null when it is not owned.
    OwnedTower* tower(std::string_view id);
    const OwnedTower* tower(std::string_view id) const { return const_cast<Account*>(this)->tower(id); }
    /// Whether it has this hero, in whatever form.
    bool hasHero(int type) const;
    std::string newID() { return std::to_string(++lastID); }
};

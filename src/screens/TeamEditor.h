#pragma once
#include "engine/Late.h"
#include "engine/Layout.h"
#include "engine/ListView.h"
#include "tables/TowerTables.h"

/// Someone who can be chosen for a team: a hero, or a lord of the legion.
struct Candidate {
    std::string id; ///< by which the server knows him
    int might;
    AttackType attack;
    std::function<Ref<Node>()> portrait;
    std::function<void()> explain;
    int stars = 0;          ///< of a hero
    int level = 0;          ///< of a lord's army
    std::string soldiers{}; ///< how many they are
};

/// Shows someone on a card "CHANGETOWER_TAB"; one without anybody is an empty place.
void fillTeamCard(const Layout& card, const Candidate* who);

/// Where the player chooses five for a team, and their order.
class TeamEditor : public Layout {
public:
    using Ids = std::vector<std::string>;
    /// Sends a new team, and calls `leave` when the screen can go.
    using Save = std::function<void(const Ids& team, Late<> leave)>;

    static Ref<TeamEditor> create(const char* file, std::vector<Candidate> candidates, const Ids& team,
                                  Save save);

    /// Points to the fifth candidate, who joins the team for the first time, and then to the way out.
    void teach(std::function<bool()> isDue);

private:
    static constexpr size_t PLACES = 5; ///< of a team, and of a row of the list

    void fill(const Ids& team);
    Ref<Node> makeRow(size_t first);
    /// PLACES for one who is not in the team. Nobody stands in an empty place.
    size_t placeOf(const Candidate* who) const {
        return size_t(std::ranges::find(mTeam, who) - mTeam.begin());
    }
    void choose(const Candidate& candidate);
    void empty(size_t place);
    void showPlace(size_t place);
    /// Marks those in the team, and adds up its might.
    void refresh();
    void leave();

    std::vector<Candidate> mCandidates;
    std::array<const Candidate*, PLACES> mTeam{};
    std::array<Ref<Layout>, PLACES> mCards;
    Ref<ListView> mList;
    Save mSave;
    std::function<bool()> mLesson; ///< is due, until he has been chosen
};

#pragma once
#include "src/battle/Battle.h"
#include "src/battle/Grid.h"
#include "src/common/GuildClipLayer.h"

/// A box that tells of something new.
struct Page {
    const char* picture;            ///< layout in ccbUI/Sethelp
    std::vector<std::string> lines; ///< message keys, at most three
    std::string title = {};
    bool needsButton = false; ///< otherwise a touch anywhere turns it
    Node* shows = nullptr;    ///< something on the screen that it tells of: it flies there in the end
};

/// What a battle teaches, written as a script: each lesson is a class whose constructor puts down its lines,
/// and they are worked off one after another. Lines are asked again and again what there is to do now, so
/// somebody who closes a menu too early is led back to it. Nothing here waits for what may never come.
///
/// A lesson hangs in its battle and goes with it. Broken off, it begins anew in the next battle of the level.
class Lesson : public Node {
public:
    /// Begins the lesson of the battle's level, if there is one that the player has not had. It may hold the
    /// battle back, and starts it in the end.
    static void begin(Battle& battle);

protected:
    explicit Lesson(Battle& battle);
    Battle& battle;
    Grid& cell(int id) const;

    // --- Lines -----------------------------------------------------------------------------------------

    /// Does something at once.
    void then(std::function<void()> act);
    /// Asks in every step of the game whether it is done; then all that was shown goes.
    void until(std::function<bool()> done);
    void wait(double seconds);
    /// Waits for an event.
    void hear(const std::string& event);
    void read(const Page& page);
    /// The player puts a hero of his team, from 0 on, or the last one, on a cell.
    void callHero(Grid& where, size_t icon);
    /// Waits for a button of its own.
    void confirm(const std::string& caption);
    /// Stops the running battle at the first moment when this is so.
    void stopWhen(std::function<bool()> moment);
    void goOn();

    // --- What lines do ---------------------------------------------------------------------------------

    /// The battle does not start before the lesson is over.
    void holdBack() { battle.isShowMonster = false; }
    /// Only what is pointed at can be touched.
    void point(const Node& node);
    void point(const Grid& where);
    void point(const Rect& window);
    /// Shows a drag from one cell to another in the same row or column.
    void drag(const Grid& from, const Grid& to);
    static Rect over(const Grid& lowest, const Grid& highest);
    /// Bubbles, one below the other. They stay beside what is pointed at, or stand in a place of their own.
    void say(const std::string& message);
    void say(const std::string& message, Point window);
    Node& mark(const std::string& picture, Point window);

    const Ref<GuildClipLayer> light = make<GuildClipLayer>(0.6f);
    int darkness = 110;     ///< around what it points at
    bool countsDown = true; ///< before the battle that it has held back

private:
    void update(double seconds);
    void clear();
    void end();
    void open(const Page& page);
    void close(const Page& page);
    void placeWords();

    std::vector<std::function<bool()>> mLines;
    size_t mLine = 0;
    double mSeconds = 0; ///< since the line began
    const Ref<Node> mNotes = make<Node>();
    const Ref<Node> mWords = make<Node>(); ///< beside what is pointed at
    Ref<Node> mBox;
    bool mDone = false; ///< what the line has waited for has come
};

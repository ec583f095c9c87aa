#pragma once
#include "engine/Engine.h"
#include "src/screens/PlayerHeader.h"
#include "src/screens/Screens.h"

/// The main menu: what the player has, ways to everywhere, and in the middle one screen at a time. The first
/// of them, "HomeUI", leads to the ways to play.
class MainUI : public Node {
public:
    /// Leads there from any other scene, and on to a screen.
    static void show(const std::string& screen = "HomeUI", const Json& argument = {});

    /// Switches to another screen while the menu is in front. It pops in unless it is to be there at once;
    /// then its own afterShowUI or else the caller's function is called.
    static void showUI(const std::string& screen, const Json& argument = {}, std::function<void()> after = {},
                       bool noAnimation = false);

    /// Asks for the daily gift of stamina anew, when its time has come.
    static void fetchDailyEnergy();

    struct Header : PlayerHeader {
        Node &TabNode = member("TabNode"), &MainTab = member("MainTab"), &BottomNode = member("BottomNode");
        /// Places of the shortcuts: treasure hunt, shop, daily stamina, packs for beginners, sale.
        Node &xunbao = member("xunbao"), &CCNodeShop = member("CCNodeShop"), &tili = member("tili"),
             &libao = member("libao"), &xianshichuxiao = member("xianshichuxiao");
        Node& Team = member("Team");
        Label& DynamicRewardRedLabel = member("DynamicRewardRedLabel");
    };
    struct Bottom : Layout {
        Button &CharacterBTN = member("CharacterBTN"), &BagBTN = member("BagBTN");
        Node &TipCharacter = member("TipCharacter"), &CharacterEffectNode = member("CharacterEffectNode"),
             &TipAtlas = member("TipAtlas"), &TipMail = member("TipMail"), &TipReward = member("TipReward");
        Label &TipMailNumber = member("TipMailNumber"), &TipRewardNumber = member("TipRewardNumber");
    };
    Bottom& bottom() { return *mBottom; }
    /// Lets the way to the treasure hunt appear, and points to it.
    void openTreasure();

private:
    MainUI();
    void build();
    void buildHeader();
    void buildBottom();
    void showTeam();

    Armature& addShortcut(Node& place, const char* figure, std::function<void()> action);
    /// Plays the shortcut's press and then does what it is for. Meanwhile no other can be pressed.
    void press(Armature& shortcut, const std::function<void()>& action);
    void claimEnergy();
    void showEnergy();
    void countDown();
    void hideNovicePacks();

    void refreshBadges();
    void refreshMail();

    void switchTo(const std::string& name, const Json& argument, std::function<void()> after, bool popsIn);
    void hide();

    Ref<Header> mUI;
    Ref<Bottom> mBottom;
    std::string mShowUI; ///< name of the screen that shows
    Ref<Node> mPanel;    ///< and the screen itself
    Ref<Node> mHome;     ///< is only hidden while another screen shows
    Ref<Armature> mEnergy, mPacks;
    bool mPressed = false, mClaiming = false;
    int64_t mFetched = 0; ///< the change of the daily gift after which it was asked for
};

/// A button that leads to another screen of the menu.
Callback showing(const char* screen);

/// Shows the player what a lesson wants him to press on the scene in front, and lets him press nothing else.
/// It points once: when he has tapped there the light is gone, whatever comes of it. It also goes with the
/// node, and when the lesson is due no more. False when it is not due at all.
bool showClipOnUI(const Node& node, std::function<bool()> isDue);

#pragma once
#include "src/net/Connection.h"

/// The first scene of every run, to which every logout leads back: it asks for the agreement, brings updates,
/// logs the player in, lets a new one choose a name, and reads the account.
class LoginScene : public Node {
public:
    static Ref<LoginScene> create();

private:
    LoginScene();
    static void hearPlatform(const PlatformAccount& account);

    void login();
    void checkVersion();
    void update();
    void skipUpdate();
    void offerToSkip();
    void showButtons();
    void enter(const Reply& reply);
    void loadStage();
    void loadUser();
    void fetch(const std::vector<std::string>& parts, std::function<void()> next);
    void goOn();

    struct Buttons;
    Ref<Buttons> mButtons;
    int mFailures = 0; ///< of the update
    int mCode = 0;     ///< of the version check; only 0 lets guests in beside the platform's players
};

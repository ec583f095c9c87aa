#include "src/screens/CreateUserUI.h"

#include "engine/EditBox.h"
#include "engine/Engine.h"
#include "engine/Layout.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/MaskLayer.h"
#include "src/common/MessageBox.h"
#include "src/screens/Screens.h"

namespace {
constexpr int PORTRAITS = 14;
constexpr size_t MOST_BYTES = 24, MOST_CHARACTERS = 8, BATCH = 10;

/// Names that the server has suggested; those not used yet serve the next player, too.
struct Suggestions {
    std::vector<std::string> names;
    size_t next = BATCH;
};
Suggestions& suggestions() { return engine().own<Suggestions>(); }

/// A character outside ASCII counts as three bytes, whatever it has.
size_t countCharacters(const std::string& name) {
    size_t count = 0;
    for (size_t at = 0; at < name.size(); at += uint8_t(name[at]) < 128 ? 1 : 3) ++count;
    return count;
}

struct CreateUser : Layout {
    Label& TTFUsrName = member("TTFUsrName");
    EditBox& Name = member("Name");
    int icon = 0; ///< number of the portrait; 0 while there is none

    void choose(int portrait) {
        if (portrait < 1 || portrait > PORTRAITS) return;
        if (icon) find(text("Selected", icon))->setVisible(false);
        icon = portrait;
        find(text("Selected", icon))->setVisible(true);
    }
    void askName() {
        if (suggestions().next < BATCH) return playAnimation("RandomNameAnimation");
        server().createUserClickRandom({*this, [this](const Reply& reply) {
                                            if (!reply) return showMessageConfirm(reply.error);
                                            suggestions() = {read<std::vector<std::string>>(reply.data), 0};
                                            playAnimation("RandomNameAnimation");
                                        }});
    }
    void takeName() {
        auto& [names, next] = suggestions();
        Name.setText(next < names.size() ? names[next] : "");
        ++next;
        choose(int(engine().clock.seconds() * 17 % (PORTRAITS + 1)) + 1);
    }
    void commit(const Late<>& done) {
        const std::string name = cleanText(Name.text());
        if (countCharacters(name) > MOST_CHARACTERS) return showMessageConfirm("HintNameLen");
        const auto hear = [=, this](const Reply& reply) {
            if (!reply) return showMessageConfirm(reply.error);
            account().player.playerName = name;
            account().player.playerIcon = icon;
            close(*this);
            done();
        };
        server().commitDisplayNameIcon(name, icon, {*this, hear});
    }
};
}

void CreateUserUI::show(const std::string& randomName, int randomIcon, Late<> done) {
    const auto self = [](Layout& layout) -> CreateUser& { return static_cast<CreateUser&>(layout); };
    Callbacks callbacks{{"onClickStartGame",
                         pressed([=, done = std::move(done)](Layout& layout) { self(layout).commit(done); })},
                        {"onClickRandom", pressed([=](Layout& layout) { self(layout).askName(); })},
                        {"onCompleted", [=](Layout& layout) { self(layout).takeName(); }}};
    for (int i = 1; i <= PORTRAITS; ++i)
        callbacks.insert(
            {text("onClickChoose", i), pressed([=](Layout& layout) { self(layout).choose(i); })});

    const auto box = load<CreateUser>(CCBResource::UI::CREATEUSER, callbacks);
    box->TTFUsrName.setText(getMessage("HintUiUserCreate"));
    box->Name.setText(randomName);
    box->Name.onEvent([](EditBox& edit, EditBox::Event event) {
        if (event == EditBox::Event::End) edit.setText(shorten(edit.text(), MOST_BYTES));
    });
    box->choose(randomIcon);
    showOnMask(box);
}

#include "src/screens/CreateUserUI.h"

#include "engine/EditBox.h"
#include "engine/Engine.h"
#include "engine/Layout.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/MaskLayer.h"
#include "src/common/MessageBox.h"
#include "src/screens/Screens.h"
#include "tables/Rules.h"

namespace {
/// Names that the server has suggested; those not used yet serve the next player, too.
struct Suggestions {
    std::vector<std::string> names;
    size_t next = SUGGESTED_NAMES;
};
Suggestions& suggestions() { return engine().own<Suggestions>(); }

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
        if (suggestions().next < SUGGESTED_NAMES) return playAnimation("RandomNameAnimation");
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
        if (decodeUtf8(name).size() > LONGEST_NAME) return showMessageConfirm("HintNameLen");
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
    box->get<Label>("Limit").setText(getMessage("HintNameLen"));
    box->Name.setText(randomName);
    box->Name.onEvent([](EditBox& edit, EditBox::Event event) {
        if (event == EditBox::Event::End) edit.setText(shorten(edit.text(), 3 * LONGEST_NAME));
    });
    box->choose(randomIcon);
    showOnMask(box);
}

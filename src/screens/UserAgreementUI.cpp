#include "src/screens/UserAgreementUI.h"

#include "engine/Layout.h"
#include "engine/ScrollView.h"
#include "src/common/CCBResource.h"
#include "src/common/Global.h"
#include "src/common/MaskLayer.h"
#include "src/common/Scrollbar.h"
#include "src/screens/Screens.h"
#include "tables/Messages.h"

namespace {
struct Agreement : Layout {
    Node& Choose = member("Choose"); ///< the tick
    Node &StartButton = member("StartButton"), &StartButtonGray = member("StartButtonGray");
    Node& Agree = member("Agree"); ///< the box for the tick, and its words
    ScrollView& Layer = member("Layer");

    void accept(bool accepted) {
        Choose.setVisible(accepted);
        StartButton.setVisible(accepted);
        StartButtonGray.setVisible(!accepted);
    }
    /// The box hops, for that is what is missing.
    void remind() const { Agree.run(sequence(scaleTo(0.08, 1.08f), easeBackOut(scaleTo(0.2, 1)))); }
};
}

void UserAgreementUI::show(Node& scene, std::function<void()> onAccepted) {
    const auto mask = make<MaskLayer>();
    const auto agreement = load<Agreement>(
        CCBResource::UI::CONTENT,
        {{"onClickChooseButton", pressed([](Layout& layout) {
              auto& self = static_cast<Agreement&>(layout);
              self.accept(!self.Choose.visible());
          })},
         {"onClickStartButtonGray", [](Layout& layout) { static_cast<Agreement&>(layout).remind(); }},
         {"onClickStartButton", pressed([mask = mask.get(), onAccepted = std::move(onAccepted)] {
              mask->remove();
              onAccepted();
          })}});
    agreement->accept(false);
    agreement->setPosition(Global::centerPoint());
    mask->add(agreement);

    ScrollView& view = agreement->Layer;
    const auto terms = make<Label>(getMessage("UserAgreementUI01"), 15);
    terms->setColor(BLACK);
    terms->setMaxWidth(view.size().width - 12); // the scroll bar lies on the edge
    terms->setAnchor({0, 0});
    view.content().add(terms);
    agreement->add(createScrollbar(view));
    view.setContentSize({view.size().width, terms->size().height + 10});

    // The login shows through from below.
    const auto login = load(CCBResource::UI::LOGIN);
    for (const char* button : {"ConfirmButton", "FackbookButton", "UpdateNode"})
        login->find(button)->setVisible(false);
    login->setPosition(Global::centerPoint());
    mask->add(login, -1);
    scene.add(mask, 10);
}

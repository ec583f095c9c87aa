#include "src/common/MessageBox.h"

#include "engine/Engine.h"
#include "engine/Layout.h"
#include "src/common/CCBResource.h"
#include "src/common/MaskLayer.h"
#include "src/common/Sounds.h"
#include "src/common/UITouchLayer.h"

namespace {
/// Starts with the buttons of a question and of a note; one of them goes.
struct MessageBox : Layout {
    Node& ButtonNode = member("ButtonNode"); ///< both answers to a question
    Node& MessageYes = member("MessageYes"); ///< the button of a note, with one of two captions:
    Node& MessageYesTitle = member("MessageYesTitle");
    Node& MessageRetry = member("MessageRetry");
    Label& MessageText1 = member("MessageText1"); ///< the main text
    Label& MessageText = member("MessageText");
    Label& MessageText2 = member("MessageText2");
    Label& MessageText3 = member("MessageText3");
};

Callback answer(Late<> function) {
    return [function = std::move(function)](Layout& box) {
        playButtonSound();
        function();
        box.parent()->remove();
    };
}

constexpr int ABOVE_ALL = UITouchLayer::Z - 1; ///< also above what waits for the server

struct Boxes {
    int onStage = 0;
};

/// Puts a box over everything else.
void place(const Ref<Layout>& box, Node* parent) {
    if (engine().director.paused()) box->get<Node>("Box").setScale(1); // it cannot pop in
    box->onEnter([] { ++engine().own<Boxes>().onStage; });
    box->onExit([] { --engine().own<Boxes>().onStage; });
    showOnMask(box, parent, ABOVE_ALL);
}

MessageBox& show(const std::string& text, Node* parent, Late<> yes, Late<> confirmed = {},
                 Late<> cancelled = {}) {
    const auto box =
        load<MessageBox>(CCBResource::UI::BOX, {{"onClickYes", answer(std::move(yes))},
                                                {"onClickConfirm", answer(std::move(confirmed))},
                                                {"onClickCancel", answer(std::move(cancelled))}});
    box->MessageText1.setText(getMessage(text));
    place(box, parent);
    return *box;
}

MessageBox& showNote(const std::string& text, Late<> onYes = {}, Node* parent = nullptr) {
    MessageBox& box = show(text, parent, std::move(onYes));
    box.ButtonNode.setVisible(false);
    return box;
}
}

void showMessageConfirmCancel(const std::string& text, Late<> confirmed, Late<> cancelled) {
    show(text, nullptr, {}, std::move(confirmed), std::move(cancelled)).MessageYes.setVisible(false);
}

void showMessageConfirm(const std::string& text, Late<> onYes, Node* parent) {
    showNote(text, std::move(onYes), parent);
}

void showMessageRetry(const std::string& text, Late<> onRetry) {
    MessageBox& box = showNote(text, std::move(onRetry));
    box.MessageYesTitle.setVisible(false);
    box.MessageRetry.setVisible(true);
}

void showMessageWithMultiLine(const std::vector<std::string>& lines) {
    MessageBox& box = showNote("");
    Label* const labels[] = {&box.MessageText, &box.MessageText1, &box.MessageText2, &box.MessageText3};
    for (size_t i = 0; i < std::min(lines.size(), std::size(labels)); ++i) labels[i]->setText(lines[i]);
}

void showMailContent(const std::string& text) {
    const auto box = load(CCBResource::UI::BOX_LINES, {{"onClickYes", answer({})}});
    box->get<Label>("MessageText").setText(text);
    place(box, nullptr);
}

bool isMessageShown() { return engine().own<Boxes>().onStage > 0; }

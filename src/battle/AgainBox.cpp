#include "src/battle/AgainBox.h"

#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/MaskLayer.h"
#include "src/common/Sounds.h"
#include "src/net/Reply.h"
#include "tables/Messages.h"

AgainBox& offerAgain(Node& scene, const std::string& message, std::function<void()> again,
                     std::function<void()> leave) {
    const auto answer = [](std::function<void()> function) {
        return [=](Layout& box) {
            playButtonSound();
            box.parent()->remove();
            function();
        };
    };
    const auto box = load<AgainBox>(CCBResource::UI::AGAIN, {{"onClickAgain", answer(std::move(again))},
                                                             {"onClickLeave", answer(std::move(leave))}});
    box->Message.setText(message);
    showOnMask(box, &scene);
    return *box;
}

void askAgain(Node& scene, std::function<void(const OnReply&)> request, std::function<void(const Json&)> done,
              std::function<void()> leave) {
    request([=, stands = Weak<Node>(&scene)](const Reply& reply) {
        if (reply) account().apply(reply.data);
        if (!stands) return;
        if (reply) return done(reply.data);
        Node& here = *stands.get();
        offerAgain(
            here, getMessage(reply.error), [=, &here] { askAgain(here, request, done, leave); }, leave);
    });
}

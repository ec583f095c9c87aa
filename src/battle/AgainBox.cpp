#include "src/battle/AgainBox.h"

#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/MaskLayer.h"
#include "src/common/Sounds.h"
#include "src/net/Reply.h"
#include "tables/Messages.h"

AgainBox& offerAgain(Node& scene, const std::string& message, Late<> again, Late<> leave) {
    const auto answer = [](Late<> function) {
        return [function = std::move(function)](Layout& box) {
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
    request(applied({scene, [=, &scene](const Reply& reply) {
                         if (reply) return done(reply.data);
                         offerAgain(scene, getMessage(reply.error),
                                    {scene, [=, &scene] { askAgain(scene, request, done, leave); }},
                                    {scene, leave});
                     }}));
}

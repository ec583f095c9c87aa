#include "src/common/RewardBox.h"

#include "engine/Layout.h"
#include "src/common/CCBResource.h"
#include "src/common/ItemIcon.h"
#include "src/common/MaskLayer.h"
#include "src/common/Sounds.h"
#include "tables/Messages.h"

namespace {
constexpr size_t SLOTS = 9;

struct Gain {
    Ref<Node> icon;
    int64_t count;
};

struct RewardBox : Layout {
    std::vector<Gain> gains;
    size_t shown = 0;

    void showPage() {
        for (size_t slot = 1; slot <= SLOTS; ++slot) {
            Node& place = get<Node>(text("peiceSprite", slot));
            place.removeChildren();
            const bool taken = shown < gains.size();
            for (const char* part : {"peiceSprite", "DiamondTTF", "plus"})
                get<Node>(text(part, slot)).setVisible(taken);
            if (!taken) continue;
            const auto& [icon, count] = gains[shown++];
            icon->setScale(0.6f);
            place.add(icon);
            get<Label>(text("DiamondTTF", slot)).setText(text(count));
        }
    }
    void press() {
        playButtonSound();
        shown < gains.size() ? showPage() : parent()->remove();
    }
};
}

void showPrizes(const Prizes& prizes) {
    const auto press = [](Layout& box) { static_cast<RewardBox&>(box).press(); };
    const auto box = load<RewardBox>(CCBResource::UI::BOX_REWARD, {{"onClickYes", press}});
    box->get<Label>("TTFGainItem").setText(getMessage("HintUiMessage_shop_1"));
    for (const auto& [id, count] : prizes)
        if (const auto icon = showItemIcon(id, 0)) box->gains.push_back({icon, count});
    box->showPage();
    showOnMask(box);
}

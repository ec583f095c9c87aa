#include "src/frame/RewardBox.h"

#include "engine/Layout.h"
#include "src/frame/ItemIcon.h"
#include "src/frame/MaskLayer.h"
#include "src/frame/Sounds.h"
#include "src/tables/Messages.h"

namespace {
constexpr size_t SLOTS = 9;

struct Gain {
    Ref<Node> icon; ///< null when it has no picture
    int number;
};

struct RewardBox : Layout {
    std::vector<Gain> gains;
    size_t shown = 0;
    std::function<void()> onYes;

    void showSlot(size_t slot, bool visible) {
        for (const char* part : {"peiceSprite", "DiamondTTF", "plus"})
            get<Node>(text(part, slot)).setVisible(visible);
    }
    void showPage() {
        for (size_t slot = 1; slot <= SLOTS; ++slot) {
            get<Node>(text("peiceSprite", slot)).removeChildren();
            showSlot(slot, false);
        }
        size_t slot = 0;
        for (const size_t end = std::min(shown + SLOTS, gains.size()); shown < end; ++shown) {
            const auto& [icon, number] = gains[shown];
            if (!icon) continue;
            showSlot(++slot, true);
            icon->setScale(0.6f);
            get<Node>(text("peiceSprite", slot)).add(icon);
            get<Label>(text("DiamondTTF", slot)).setText(text(number));
        }
    }
    void press() {
        playButtonSound();
        if (shown < gains.size()) return showPage();
        if (onYes) onYes();
        parent()->remove();
    }
};

void show(std::vector<Gain> gains, std::function<void()> onYes = {}) {
    const auto press = [](Layout& box) { static_cast<RewardBox&>(box).press(); };
    const auto box = load<RewardBox>("ccbUI/message_shop", {{"onClickYes", press}});
    box->get<Label>("TTFGainItem").setText(getMessage("HintUiMessage_shop_1"));
    box->gains = std::move(gains);
    box->onYes = std::move(onYes);
    box->showPage();
    showOnMask(box);
}
}

void showMessageShop(const std::vector<RewardEntry>& entries, std::function<void()> onYes) {
    std::vector<Gain> gains;
    for (const auto& [type, count, id] : entries) {
        if (type == RewardEntry::Gold)
            gains.push_back({showGoldIcon(0), count});
        else if (type == RewardEntry::Diamonds)
            gains.push_back({showDiamondIcon(0), count});
        else if (type == RewardEntry::Stamina)
            gains.push_back({showPowerIcon(0), count});
        else if (const Ref<Node> icon = type >= 4 && type <= 7 ? showItemIcon(id) : nullptr)
            gains.push_back({icon, 1});
        if (gains.size() == SLOTS) break;
    }
    show(std::move(gains), std::move(onYes));
}

void showMailReward2(const std::vector<MailRewardEntry>& entries) {
    std::vector<Gain> gains;
    for (const auto& [type, count, id] : entries)
        gains.push_back({type == MailRewardEntry::Gold       ? showGoldIcon(count)
                         : type == MailRewardEntry::Diamonds ? showDiamondIcon(count)
                         : type == MailRewardEntry::Stamina  ? showPowerIcon(count)
                                                             : showItemIcon(id, count),
                         count});
    show(std::move(gains));
}

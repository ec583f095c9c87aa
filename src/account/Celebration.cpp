#include "src/account/Celebration.h"

#include "engine/Label.h"
#include "src/account/HeadData.h"
#include "src/account/PlayerAccount.h"
#include "src/common/Effects.h"
#include "src/common/MaskLayer.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
Ref<Label> makeLabel(const std::string& text, float size) {
    auto label = make<Label>(text, size);
    label->setMaxWidth(320);
    label->setAlign(Align::Middle, Align::End);
    return label;
}
}

void celebrateLevel() {
    PlayerData& player = account().player;
    const int before = std::exchange(player.mLevelCompose, player.mLevel);
    if (before >= player.mLevel) return;

    engine().audio.playEffect(tables().AudioCsv.at("AccountLevelUp").Path);
    const auto mask = make<MaskLayer>();
    const auto close = [mask = mask.get()] { mask->remove(); };
    mask->setTouch({.began = [close](const Touch&) {
        close();
        return Claim::Ignore; // it does not hold up whoever wants to go on
    }});

    const auto show = loadArmature("Eff/UI/eff_ui_upgrade_animation/eff_ui_upgrade_animation.ExportJson");
    show->play(0);
    show->onMovement([close](Armature& armature, Movement movement, const std::string&) {
        if (movement == Movement::Complete) armature.run(sequence(delay(2.4), call(close)));
    });
    show->setPosition(mask->size().width / 2, mask->size().height / 2 + 100);

    show->bone("xiong").setDisplay(0, HeadData::showIcon());
    show->bone("Name").setDisplay(0, makeLabel(player.playerName, 34));
    for (const auto& [bone, level] : {std::pair{"s1", before}, {"s3", player.mLevel}}) {
        const auto label = makeLabel(text(level), 58);
        label->setPosition(0, -7.5f);
        label->setColor({255, 246, 100});
        show->bone(bone).setDisplay(0, label);
    }
    mask->add(show);
    const auto gain = makeLabel(fillText(getMessage("HintLevelUp"), player.mLevel), 26);
    gain->setOutline({74, 42, 12}, 2);
    gain->setPosition(show->position() - Point{0, 170});
    mask->add(gain);
    engine().director.scene().add(mask, 10'000);
}

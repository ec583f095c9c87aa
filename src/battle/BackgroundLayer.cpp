#include "src/battle/BackgroundLayer.h"

#include "engine/Sprite.h"
#include "src/battle/GameMap.h"
#include "src/battle/obstacles/Block.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"

BackgroundLayer::BackgroundLayer(Battle& battle) : mBattle(battle) {
    const auto ground = make<Sprite>(picture(battle.level.MapID));
    ground->setPosition(layer->size().width / 2, layer->size().height / 2);
    layer->add(ground);

    const Point origin = MapPoint::mapOrigin();
    battle.map->layer->setPosition(origin);
    layer->add(battle.map->layer, 1);
    if (const std::string life = text("eff_life_", battle.level.MapID);
        !engine().files.find(text("Eff/All/", life, "/", life, ".ExportJson")).empty()) {
        const auto drifting = loadArmature(text("Eff/All/", life, "/", life, ".ExportJson"));
        drifting->setPosition(layer->size().width / 2, layer->size().height / 2);
        drifting->play(0);
        layer->add(drifting, 2);
    }

    layer->setTouch({.began = [this](const Touch& touch) {
        forbid(touch.at);
        return Claim::Ignore;
    }});
}

void BackgroundLayer::forbid(Point touched) {
    const Grid* grid = mBattle.map->getGrid(MapPoint::fromWindow(touched));
    if (!grid) return;
    if (const Block* block = grid->getBlock()) touched = block->getPosition().inWindow();
    if (!mForbidden) {
        mForbidden = load(CCBResource::Effect::FORBID,
                          {{"OnComplete", [](Layout& effect) { effect.setVisible(false); }}});
        mBattle.ui->add(mForbidden);
    }
    mForbidden->setPosition(touched);
    mForbidden->setVisible(true);
    mForbidden->playAnimation("Default Timeline");
    engine().audio.playEffect("sound/Common_S_Error.mp3");
}

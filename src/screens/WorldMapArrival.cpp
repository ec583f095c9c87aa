#include "src/account/DeviceSettings.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "src/common/MessageBox.h"
#include "src/screens/Screens.h"
#include "src/screens/WorldMap.h"
#include "tables/Messages.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"

namespace {
/// Plays an effect over a mask, larger than life and with a sound of its own.
void present(Node& mask, const std::string& name, Point place, const std::string& sound, Late<> done) {
    const auto figure = playOnce(mask, name, std::move(done));
    figure->setPosition(place);
    figure->setScale(2);
    figure->onFrame([sound](Bone&, const std::string& event, int, int) {
        if (event == "onSoundCB") engine().audio.playEffect(sound);
    });
}
}

Ref<MaskLayer> WorldMap::addMask() {
    const auto mask = make<MaskLayer>();
    add(mask, 1000);
    return mask;
}

void WorldMap::arrive(int levelId) {
    const TollgateData& levels = account().tollgate;
    const int finishedWorld = account().tollgate.isJustFinishLevel();
    const auto goOn = [this, levelId] {
        if (mWaiting || !mDispersing.empty())
            travel();
        else if (mClosed)
            showMessageConfirm(fillText(getMessage("HintHardWaits"), getTollgateIndex(mClosed)));
        else if (levelId)
            openLevel(levelId);
    };
    // On the way to a new world there is no time for that.
    const auto celebrate = [=, this] {
        finishedWorld && !mWaiting ? shareWorld(finishedWorld, goOn) : goOn();
    };
    if (mCaged)
        openCage(mCaged, celebrate);
    else if (levels.getLastUnlock() == OPENS_HARD_MODE && !getLockTollgatePlayer(HARD_MODE_INTRODUCTION))
        introduceHardMode();
    else if (finishedWorld)
        shareWorld(finishedWorld, goOn);
    else
        goOn();
}

void WorldMap::openCage(int levelId, std::function<void()> done) {
    const auto mask = addMask();
    for (const auto part : {"CageBG", "CageFG"})
        mLayerWay->get<Node>(text(part, levelId)).run(sequence(fadeOut(2.3), hide()));
    const Point place = mLayerWay->get<Node>(text("CageNode", levelId)).windowPosition();
    const Late<> free{*mask, [mask = mask.get(), done = std::move(done)] {
                          mask->remove();
                          done();
                      }};
    mask->run(sequence(delay(1), call([=, mask = mask.get()] {
                           present(*mask, "eff_ui_Defensive_towers", place, "music/Tower_unlock.mp3", free);
                       })));
}

void WorldMap::introduceHardMode() {
    const auto mask = addMask();
    mModes->setLocked(true);
    const auto unlock = [this, mask = mask.get()] {
        engine().frames.load("Eff/UI/eff_ui_elite/eff_ui_elite0.plist");
        const auto key = make<Sprite>("070001.png");
        key->setPosition(Global::centerPoint());
        key->run(sequence(::moveTo(0.54, mModes->LockPurple.windowPosition()), removeNode()));
        mask->add(key, 2000);

        const Node& button = mModes->HardButton;
        const auto flash = make<Sprite>("08.png");
        flash->setScale(button.size().width / flash->size().width,
                        button.size().height / flash->size().height);
        flash->setPosition(button.toWindow({button.size().width / 2, button.size().height / 2}));
        flash->setVisible(false);
        flash->run(sequence(delay(0.6), ::show(), blink(0.3, 3), call([this, mask] {
                                mask->remove();
                                setLockTollgatePlayer(HARD_MODE_INTRODUCTION);
                                mModes->setLocked(false);
                                mModes->showMode(true);
                                mModes->glow();
                                switchMode(!account().tollgate.isHardMode());
                            })));
        mask->add(flash, 2000);
    };
    present(*mask, "eff_ui_elite", Global::centerPoint(), "music/HardMode_unlock.mp3", {*this, unlock});
}

void WorldMap::shareWorld(int world, std::function<void()> done) {
    const auto mask = addMask();
    const auto onShare = [world] {
        engine().device.platformShare(
            getMessage("ShareTitleUnlock"),
            fillText(getMessage("ShareTemplate_T003"), getMessage(text("WorldName", world))), [] {});
    };
    const auto onOk = [mask = mask.get(), done = std::move(done)] {
        mask->remove();
        done();
    };
    const auto dialog = load(CCBResource::UI::SHARE_UNLOCK2,
                             {{"onClickFlauntButton", pressed(onShare)}, {"onClickOKButton", pressed(onOk)}});
    for (const auto& [member, ending] : {std::pair{"Layer", "_Share.png"}, {"Content", "_Share_T.png"}})
        dialog->get<Node>(member).add(make<Sprite>(text("level", world, "/bg/Level", world, ending)));
    if (!config().AllowShare) {
        dialog->get<Node>("ShareNode").setVisible(false);
        Node& ok = dialog->get<Node>("OkNode");
        ok.setPosition(dialog->size().width / 2, ok.position().y);
    }
    dialog->setPosition(Global::centerPoint());
    mask->add(dialog);
}

void WorldMap::travel() {
    mTravel = addMask();
    mTravel->setOpacity(0);
    mTravel->setTouch({.began =
                           [this](const Touch&) {
                               mTravel->remove();
                               if (mWaiting) openWaitingLevel();
                               return Claim::Take;
                           },
                       .covers = true});
    run(sequence(delay(1), call([this] { disperseClouds(); })));
}

void WorldMap::disperseClouds() {
    if (mDispersing.empty()) return walk();
    for (const auto& [type, cloud] : mDispersing) {
        cloud->onMovement([this](Armature& gone, Movement movement, const std::string&) {
            if (movement != Movement::Complete) return;
            gone.remove();
            std::erase_if(mDispersing, [&](const auto& each) { return each.second.get() == &gone; });
            if (mDispersing.empty()) walk();
        });
        cloud->play(text("Yun_", type, "_Activation"));
    }
}

void WorldMap::walk() {
    if (!mWaiting) return mTravel->remove();
    mLevels.at(mStand)->setHalo(false);
    const auto open = [this] {
        if (!mWaiting) return;
        mTravel->remove();
        openWaitingLevel();
        openLevel(mStand);
    };
    const auto arrived = [this, open] {
        const std::string name = text("eff_ui_ButtonOpen_", tables().TollgateScv.at(mWaiting).TollgateTap);
        playOnce(*mLevels.at(mWaiting)->parent(), name, {*this, open});
    };
    // The map moves along below him, as a new world begins out of sight.
    const float place = mMap->offset().y + mAvatar->position().y;
    mAvatar->onUpdate([=, this](double) { mMap->setOffset({0, place - mAvatar->position().y}); });
    mAvatar->run(sequence(::moveTo(1, placeOnLevel(mWaiting)), call(arrived)));
}

void WorldMap::openWaitingLevel() {
    const int id = std::exchange(mWaiting, 0);
    account().tollgate.setTollgate(id);
    mLevels.at(id)->showProgress(id);
    placeAvatar();
    lookAt(id, true);
}

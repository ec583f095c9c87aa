#include "src/battle/monsters/MonsterDisplay.h"

#include "base/Log.h"
#include "engine/Engine.h"
#include "engine/Sprite.h"
#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/common/CCBResource.h"
#include "src/common/Global.h"
#include "tables/Tables.h"

namespace {
constexpr float BODY_Z = 3000;      ///< less its y, so that the lower one on the screen is in front
constexpr int ABSENT = 1, FADE = 2; ///< tags: an animation without art, and a change of opacity
constexpr float CROWN = 20;         ///< how much higher than on others the life bar of a boss hangs
constexpr float MARK_RISE = 16;     ///< of marks over a head, clear of the life bar
constexpr float DISPLAY_EDGE = 894; ///< lower edge of the bar above the map
constexpr double FLINCH = 0.18, PALE = 0.06, CROUCH = 0.5;

bool isSideways(Direction direction) { return direction == Direction::Left || direction == Direction::Right; }
}

float heightOf(Armature& figure) { return std::max(figure.size().height, figure.bone("tou2").position().y); }

MonsterLayers::MonsterLayers(Node& under) {
    int z = Global::UNDER_ZORDER_MONSTER_SHADOW;
    for (Ref<Node>* layer : {&shadows, &backEffects, &bodies, &frontEffects, &bars}) {
        *layer = make<Node>();
        under.add(*layer, z++);
    }
}

MonsterDisplay::MonsterDisplay(Monster& monster, const MonsterLayers& layers)
    : mMonster(&monster), mRow(monster.csv), mLayers(layers), mScale(float(mRow.Scale)),
      mGait(0.88 + 0.24 * engine().looks.real()), mShadow(load(CCBResource::Effect::SHADOW_MONSTER)),
      mBar(load<HpBar>(monster.isBoss() ? CCBResource::Effect::HPBAR_BOSS
                                        : CCBResource::Effect::HPBAR_MONSTER)) {
    mShadow->setScale(mScale);
    layers.shadows->add(mShadow);

    if (!engine().armatures.exists(mRow.ModelID)) engine().armatures.load(mRow.ModelFile);
    mBody = make<Armature>(mRow.ModelID);
    mTop = heightOf(*mBody) * mScale;
    mBody->setScale(mScale);
    mBody->onFrame([this](Bone&, const std::string& event, int, int) { onFrame(event); });
    layers.bodies->add(mBody, BODY_Z);

    mBar->setScale(mScale);
    mBar->setVisible(false);
    layers.bars->add(mBar);
}

void MonsterDisplay::detach(bool killed) {
    mMonster = nullptr;
    mBody->onMovement({});
    mBody->onFrame({});
    mShadow->remove();
    killed && mBody->visible() ? burst() : mBody->remove();
    mBar->remove();
    if (mMorph) mMorph->remove();
    for (const auto& [file, extra] : mExtras)
        if (extra) extra->remove();
    detachCCBEffect("Target");
    resumeEffectAnimation(); // who falls while the field stands still is not there when it goes on
    sweep();
}

void MonsterDisplay::hide() {
    for (const Ref<Node>& part : {Ref<Node>(mShadow), Ref<Node>(mBody), Ref<Node>(mBar)})
        part->setVisible(false);
}

void MonsterDisplay::burst() {
    const float x = mBody->scaleX(), y = mBody->scaleY();
    mBody->stopActions();
    mBody->pauseAnimation();
    mBody->setShade(Shade::Overlay);
    mBody->setColor(WHITE);
    mBody->run(sequence(scaleTo(0.08, x * 1.35f, y * 0.6f),
                        together(scaleTo(0.14, x * 0.5f, y * 1.3f), ::moveBy(0.14, {0, 34}), fadeOut(0.14)),
                        removeNode()));
}

void MonsterDisplay::showDeath(MapPoint place, bool cloud) const {
    playSound();
    if (cloud) mLayers.frontEffects->add(createDieEff(place.inMapLayer()));
}

void MonsterDisplay::playSound() const {
    const std::vector<std::string> sounds = splitList(mRow.Sound);
    if (sounds.empty()) return;
    const auto drawn = size_t(engine().looks.range(0, int64_t(sounds.size()) - 1));
    engine().audio.playEffect(text("music/sound_effect/", sounds[drawn], ".mp3"));
}

void MonsterDisplay::onFrame(const std::string& event) {
    if (event == "onEffect") {
        if (const auto call = std::exchange(mOnEffect, {})) call();
    } else if (event == "onStopBegin" || event == "onStopEnd") {
        mStands = event == "onStopBegin";
    } else if (event == "onSound") {
        playSound();
    }
}

// --- Place ---

MapPoint MonsterDisplay::getPosition() const {
    const Point feet = shape().position();
    return {feet.x, feet.y + shape().size().height / 2 * mScale};
}

Rect MonsterDisplay::getRect() const {
    const Rect box = shape().bounds();
    const Point origin = MapPoint::mapOrigin();
    return {box.x + origin.x, box.y + origin.y, box.width, mMorph ? box.height : std::max(box.height, mTop)};
}

void MonsterDisplay::setPosition(MapPoint place) {
    const float ground = place.y - Global::MONSTER_SHIFT_Y;
    const float highest = DISPLAY_EDGE - mTop; // where the bar does not hide it
    const float flight = std::clamp(highest - ground, 0.f, float(mRow.FlightHeight));
    const float feet = ground + flight - 7.5f;
    mShadow->setPosition(place.x, ground);
    mBody->setPosition(place.x, feet);
    mBody->setZ(BODY_Z - place.y);
    const float crown = mRow.Type == MonsterType::Boss ? CROWN : 0;
    mBar->setPosition(place.x, feet + mTop + crown);
    if (mMorph) {
        mMorph->setPosition(place.inMapLayer());
        mMorph->setZ(BODY_Z - place.y);
    }
    if (mMonster) seeThrough();
    placeEffects();
}

void MonsterDisplay::placeEffects() {
    if (!mMonster) return;
    for (const Effect& effect : mEffects)
        if (effect.node) effect.node->setPosition(attachPoint(*effect.row));
    for (const auto& [key, overlay] : mOverlays)
        if (overlay) overlay->setPosition(getPosition().inMapLayer());
    for (const auto& [file, extra] : mExtras)
        if (extra) extra->setPosition(mMonster->getPosition().inMapLayer());
}

Point MonsterDisplay::attachPoint(const EffectRow& row) const {
    switch (row.AttachType) {
    case AttachPlace::Bone: return mLayers.bodies->fromWindow(getBonePosition(row.AttachBone));
    case AttachPlace::Center: return getPosition().inMapLayer();
    case AttachPlace::Top:
        return shape().position() + Point{0, (mMorph ? mMorph->size().height * mScale : mTop) + MARK_RISE};
    case AttachPlace::Shadow: return mShadow->position();
    case AttachPlace::Bottom:
    case AttachPlace::None: break;
    }
    return shape().position();
}

// --- Body ---

const MonsterFacing& MonsterDisplay::facing(Direction direction) const {
    static const MonsterFacing plain{"", 1, 1};
    switch (direction) {
    case Direction::Up: return mRow.up;
    case Direction::Down: return mRow.down;
    case Direction::Left: return mRow.left;
    case Direction::Right: return mRow.right;
    case Direction::None: break;
    }
    return plain;
}

bool MonsterDisplay::turn(Direction direction) {
    const MonsterFacing& next = facing(direction);
    if (mDirection == Direction::None || direction == Direction::None
        || next.suffix != facing(mDirection).suffix)
        return false;
    if (!mMonster->buffs.checkForbidAnimation()) mBody->resumeAnimation();
    // Whoever walks up or down goes on looking to the side where it came from.
    if (direction == mDirection || (isSideways(mDirection) && !isSideways(direction)))
        face(mBody->scaleX(), mBody->scaleY());
    else
        face(mScale * float(next.x), mHeight * float(next.y));
    mDirection = direction;
    return true;
}

void MonsterDisplay::face(float x, float y) {
    mBody->setScale(x, y);
    for (const Effect& effect : mEffects)
        if (effect.node) face(*effect.row, *effect.node.get());
}

void MonsterDisplay::face(const EffectRow& row, EffectArmature& effect) const {
    const Direction way = mMonster->getMoveDirection();
    const float width = std::abs(effect.scaleX());
    effect.setScale(isSideways(way) && mBody->scaleX() < 0 ? -width : width, effect.scaleY());
    effect.setRotation(float(way == Direction::Up      ? row.RotateT
                             : way == Direction::Down  ? row.RotateB
                             : way == Direction::Right ? row.RotateR
                                                       : row.RotateL));
}

void MonsterDisplay::playAnimation(const std::string& name, Direction direction, std::function<void()> onEnd,
                                   std::function<void()> onEffect) {
    if (!mMonster) return;
    if (name.empty() && !mFinished && turn(direction)) return;
    const MonsterFacing& look = facing(direction);
    const std::string full = (name.empty() ? mMonster->mMoveAnim : name) + look.suffix;
    if (!onEnd && mBody->playing() && mBody->current() == full && turn(direction)) return;

    face(mScale * float(look.x), mHeight * float(look.y));
    mDirection = direction;
    mBody->onMovement({});
    mBody->stopAction(ABSENT);
    ++mAnimation;
    mOnEffect = std::move(onEffect);
    mStands = false;
    mFinished = !mBody->hasAnimation(full);
    if (!mFinished) {
        mBody->play(full);
        mBody->onMovement([this, onEnd = std::move(onEnd)](Armature&, Movement movement, const std::string&) {
            if (movement == Movement::Complete) mFinished = true;
            if (onEnd) onEnd();
        });
        // What begins while all stand still waits with them.
        if (mMonster->alive()
            && (mMonster->battle.monsters->isPaused() || mMonster->buffs.checkForbidAnimation()))
            mBody->pauseAnimation();
    } else if (onEnd) {
        logLine("no animation", mRow.ModelID, full);
        mBody->run(call([this, onEnd = std::move(onEnd)] {
                       onFrame("onEffect");
                       onEnd();
                   }),
                   ABSENT);
    }
}

void MonsterDisplay::playStanding(const std::string& name, std::function<void()> onEnd) {
    if (!mMonster) return;
    playAnimation(name, mMonster->way.mMoveDirection, [this, onEnd = std::move(onEnd)] {
        if (!mMonster->alive()) return;
        mStands = false;
        stopAnimation();
        onEnd();
    });
    mStands = true;
}

void MonsterDisplay::resumeAnimation() {
    if (!mMonster || mMonster->buffs.checkForbidAnimation()) return;
    if (mFinished && !mBody->isRunning(ABSENT))
        playAnimation("", mMonster->way.mMoveDirection);
    else
        mBody->resumeAnimation();
}

void MonsterDisplay::updateAnimationSpeedScale(double seconds, double speed) {
    if (!mMonster) return;
    if (mFlinch > 0 || mCrouch > 0) {
        mFlinch = std::max(0.0, mFlinch - seconds);
        mCrouch = std::max(0.0, mCrouch - seconds);
        const auto squeeze =
            float(0.2 * std::sin(mFlinch / FLINCH * M_PI) + 0.3 * std::sin(mCrouch / CROUCH * M_PI));
        mBody->setScale(std::copysign(mScale * (1 + squeeze), mBody->scaleX()), mHeight * (1 - squeeze));
    }
    for (size_t i = mEffects.size(); i-- > 0;) {
        Effect& effect = mEffects[i];
        if (effect.row->Type != EffectType::Once && (effect.left -= seconds) <= 0) removeEffect(*effect.row);
    }
    // The body moves by actions then.
    if (mMonster->isBouncing()) placeEffects();

    // Only the walk follows the monster's speed.
    speed = mBody->current().starts_with(mMonster->mMoveAnim) ? speed * mGait : 1;
    if (std::abs(mBody->speed() - speed) >= 0.001) mBody->setSpeed(float(speed));
}

void MonsterDisplay::tint(Shade shade, Color color) {
    if (!mMonster) return;
    mTinted = shade != Shade::Normal;
    mBody->setShade(shade);
    mBody->setColor(color);
    if (auto* sprite = dynamic_cast<Sprite*>(mMorph.get())) sprite->setShade(shade);
    if (auto* figure = dynamic_cast<Armature*>(mMorph.get())) figure->setShade(shade);
    if (mMorph) mMorph->setColor(color);
}

void MonsterDisplay::chill(bool on) {
    constexpr Color ICE{212, 234, 255};
    tint(Shade::Normal, on ? ICE : WHITE);
    mTinted = on;
    auto& frost = mShadow->get<Node>("Frost");
    frost.setVisible(on);
    frost.setPosition(0, (mBody->position().y - mShadow->position().y) / mScale); // flyers take it along
}

void MonsterDisplay::setMorph(bool on, const std::string& effect) {
    if (!mMonster || on == bool(mMorph)) return;
    mBody->setVisible(!on);
    if (!on) {
        mMorph->remove();
        mMorph = nullptr;
        return attachCCSEffect("Shape_Hit");
    }
    mMorph = createMorph(effect);
    mMorph->setPosition(mShadow->position() + Point{0, Global::MONSTER_SHIFT_Y});
    mLayers.bodies->add(mMorph, mBody->z());
}

void MonsterDisplay::showMark(OverheadMark mark) {
    if (const auto last = std::exchange(mMark, nullptr)) last->remove();
    if (mark == OverheadMark::None) return;
    mMark = loadArmature(mark == OverheadMark::Slowed ? "Eff/Monster/Stun_E_Hit/Stun_E_Hit.ExportJson"
                                                      : "Eff/Tower/celery/eff_celery_A_Inscription/"
                                                        "eff_celery_A_Inscription.ExportJson");
    mMark->setScale(2.3f);
    mMark->setPosition(0, mMark->size().height + 120);
    mMark->play(0);
    mBody->add(mMark, BODY_Z);
}

// --- Motions ---

void MonsterDisplay::toss(float height, double hold, bool flip, std::function<void()> onEnd) {
    const Toss toss{height, height / 500, hold};
    tossAlong(*mBar, toss);
    if (mMorph) tossAlong(*mMorph, toss);
    tossBody(*mBody, toss, flip, std::move(onEnd));
}

void MonsterDisplay::moveBy(Point way) {
    mBody->run(sequence(::moveBy(0.03, way), ::moveBy(0.03, way * -1)));
}

void MonsterDisplay::squash(bool on) {
    mHeight = on ? mScale / 2 : mScale;
    mBody->setScale(mBody->scaleX(), mHeight);
}

void MonsterDisplay::blush() {
    changeColor({255, 48, 48, 128});
    mBody->run(sequence(delay(0.5), call([this] { resetColor(); })));
}

void MonsterDisplay::fade(int opacity) {
    mCrouch = CROUCH;
    mOpacity = opacity;
    mBody->stopAction(FADE);
    mBody->run(fadeTo(CROUCH, opacity), FADE);
}

void MonsterDisplay::seeThrough() {
    constexpr int CLEAR = 130;
    constexpr float BROW = 12; // above it a figure is hat or horns
    const MapPoint middle = getPosition(), feet = middle - MapPoint{0, shape().size().height / 2 * mScale},
                   brow = feet + MapPoint{0, mTop - BROW};
    const auto hidesFace = [&](MapPoint place) {
        const Grid* const cell = mMonster->battle.map->getGrid(place);
        if (!cell || !cell->getTower()) return false;
        const MapPoint face = cell->getPosition(); // heroes have theirs in the middle of the cell
        return std::abs(face.x - middle.x) < CELL * 0.4f && feet.y < face.y && face.y < brow.y;
    };
    const bool hides = hidesFace(middle) || hidesFace(brow);
    if (std::exchange(mHidesHero, hides) == hides) return;
    mBody->stopAction(FADE);
    mBody->run(fadeTo(0.2, hides ? std::min(CLEAR, mOpacity) : mOpacity), FADE);
}

void MonsterDisplay::flinch() {
    if (mFlinch > FLINCH / 2) return; // shots that follow each other closely are one
    mFlinch = FLINCH;
    if (mTinted) return;
    changeColor(WHITE);
    mTinted = false;
    // The field may stand still before it is over.
    mBody->run(sequence(delay(PALE), call([this] {
                            if (!mTinted) resetColor();
                        })));
}

void MonsterDisplay::killFly(int direction, std::function<void()> onEnd) {
    const auto side = float(direction);
    flyOff({300 * side, 300}, {450 * side, 350}, std::move(onEnd));
}

void MonsterDisplay::throwOff(std::function<void()> onEnd) {
    flyOff({300, 300}, {1050, 1350}, std::move(onEnd));
}

void MonsterDisplay::flyOff(Point over, Point to, std::function<void()> onEnd) {
    mShadow->setVisible(false);
    mBar->setVisible(false);
    const Point from = mBody->position();
    mBody->run(rotateBy(1, 720));
    mBody->run(sequence(curveTo(1, from + Point{0, 150}, from + over, from + to), call(std::move(onEnd))));
}

void MonsterDisplay::sink(MapPoint hole, std::function<void()> onEnd) {
    mShadow->setVisible(false);
    const Point above = hole.inMapLayer() + Point{0, 250};
    mBody->run(sequence(curveTo(0.2, above, above, hole.inMapLayer() + Point{0, 40}), scaleTo(0.2, 0.2f),
                        call(std::move(onEnd))));
}

// --- Effects ---

void MonsterDisplay::attachCCSEffect(const std::string& id, std::function<void()> onEffect) {
    if (!mMonster || id.size() < 2) return;
    const EffectRow& row = tables().MonsterEffectCsv.at(id);
    Ref<EffectArmature> effect;
    if (row.Follow) {
        removeEffect(row);
        // An effect that plays once keeps this alive, so that it can take the others along when it goes.
        const auto once = [self = Ref(this), onEffect = std::move(onEffect)]() mutable {
            if (!self->mMonster) return;
            if (const auto call = std::exchange(onEffect, {})) call();
        };
        const auto atEnd = [self = Ref(this), &row](Armature&, Movement, const std::string&) {
            if (row.Type != EffectType::Once) return;
            self->removeEffect(row);
            if (!self->mMonster) self->sweep();
        };
        effect = createCCSEffect(id, {{"onEffect", once}}, atEnd);
        mEffects.push_back({&row, effect, row.Duration});
    } else { // it stays where it began, and ends by itself
        const auto free = std::make_shared<Weak<Node>>();
        effect = createCCSEffect(id, {{"onEffect",
                                       [onEffect = std::move(onEffect)] {
                                           if (onEffect) onEffect();
                                       }},
                                      {"onComplete", [free] { (*free)->remove(); }}});
        *free = effect.get();
    }
    if (row.Scale) effect->setScale(effect->scaleX() * mScale);
    effect->setPosition(attachPoint(row));
    face(row, *effect);
    (row.Zorder == "Front" ? mLayers.frontEffects : mLayers.backEffects)->add(effect);
}

void MonsterDisplay::removeEffect(const EffectRow& row) {
    const auto found = std::ranges::find(mEffects, &row, &Effect::row);
    if (found == mEffects.end()) return;
    if (found->node) found->node->remove();
    mEffects.erase(found);
}

void MonsterDisplay::detachCCSEffect(const std::string& id) {
    if (id.size() > 1) removeEffect(tables().MonsterEffectCsv.at(id));
}

void MonsterDisplay::sweep() {
    const auto plays = [](const Effect& effect) { return effect.row->Type == EffectType::Once; };
    if (std::ranges::any_of(mEffects, plays)) return;
    for (const Effect& effect : mEffects)
        if (effect.node) effect.node->remove();
    mEffects.clear();
}

void MonsterDisplay::attachCCSEffectEx(const std::string& file, float scale) {
    Weak<Armature>& extra = mExtras[file];
    if (!mMonster || extra) return;
    const Ref<Armature> effect = loadArmature(file);
    extra = effect;
    effect->play(0);
    effect->onMovement(removeAtEnd);
    effect->setScale(scale);
    effect->setPosition(mMonster->getPosition().inMapLayer());
    mLayers.frontEffects->add(effect);
}

void MonsterDisplay::pauseEffectAnimation() {
    for (const Effect& effect : mEffects)
        if (effect.node) effect.node->pauseAnimation();
}

void MonsterDisplay::resumeEffectAnimation() {
    for (const Effect& effect : mEffects)
        if (effect.node) effect.node->resumeAnimation();
}

void MonsterDisplay::attachCCBEffect(const std::string& layout, const std::string& key,
                                     std::optional<double> number) {
    if (!mMonster) return;
    detachCCBEffect(key);
    const Ref<Layout> overlay = loadEffect(layout);
    if (number) overlay->get<Label>("CriticalTTF").setText(text(std::floor(*number)));
    overlay->setPosition(getPosition().inMapLayer());
    mLayers.bars->add(overlay);
    mOverlays[key] = overlay;
}

void MonsterDisplay::detachCCBEffect(const std::string& key) {
    const auto found = mOverlays.find(key);
    if (found == mOverlays.end()) return;
    if (found->second) found->second->remove();
    mOverlays.erase(found);
}

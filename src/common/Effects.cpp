#include "src/common/Effects.h"

#include "engine/Engine.h"
#include "tables/Tables.h"

EffectArmature::EffectArmature(const EffectRow& row, FrameHandlers frameHandlers, bool playSound)
    : Armature(row.Name), mRow(row), mFrameHandlers(std::move(frameHandlers)), mSilent(!playSound) {
    onFrame([this](Bone&, const std::string& event, int, int) { handle(event); });
}

void EffectArmature::stopEffectMusic() { engine().audio.stopEffect(std::exchange(mSound, 0)); }

void EffectArmature::handle(const std::string& event) {
    if (event == mRow.SoundEvent && mRow.Sound.size() > 1 && (mRow.Isloop || !std::exchange(mSilent, true)))
        mSound = engine().audio.playEffect(mRow.soundFile());
    for (const auto& [name, handler] : mFrameHandlers)
        if (name == event) return handler();
}

void removeAtEnd(Armature& effect, Movement movement, const std::string&) {
    if (movement != Movement::Start) effect.remove();
}

Ref<EffectArmature> createCCSEffect(std::string_view effectId, FrameHandlers frameHandlers,
                                    MovementCallback movementCallback, bool playSound) {
    if (effectId.size() < 2) return nullptr;
    const EffectRow& row = tables().MonsterEffectCsv.at(effectId);
    if (!engine().armatures.exists(row.Name)) engine().armatures.load(row.file());
    const auto effect = make<EffectArmature>(row, std::move(frameHandlers), playSound);
    effect->play(0);
    effect->setScale(float(row.DefaultScaleSize));
    effect->onMovement(std::move(movementCallback));
    return effect;
}

Ref<EffectArmature> createCCSEffectWithPoint(Node& parent, Point position, std::string_view effectId,
                                             FrameHandlers frameHandlers, MovementCallback movementCallback,
                                             bool playSound) {
    const auto effect =
        createCCSEffect(effectId, std::move(frameHandlers), std::move(movementCallback), playSound);
    if (!effect) return nullptr;
    effect->setPosition(position);
    parent.add(effect);
    return effect;
}

void loadingCCSByEffectID(std::string_view effectId,
                          const std::function<void(const std::string& file)>& load) {
    if (effectId.empty()) return;
    const std::string file = tables().MonsterEffectCsv.at(effectId).file();
    load ? load(file) : void(engine().armatures.load(file));
}

Ref<Armature> loadArmature(const std::string& file) {
    engine().armatures.load(file);
    return make<Armature>(std::filesystem::path(file).stem());
}

Ref<Armature> playOnce(Node& parent, const std::string& name, Late<> done) {
    const auto effect = loadArmature(text("Eff/UI/", name, '/', name, ".ExportJson"));
    effect->onMovement([done = std::move(done)](Armature& played, Movement movement, const std::string&) {
        if (movement != Movement::Complete) return;
        played.remove();
        done();
    });
    parent.add(effect, 1000);
    effect->play(0);
    return effect;
}

Ref<Armature> playLoop(Node& parent, const std::string& name, int animation) {
    const auto effect = loadArmature(text("Eff/UI/", name, '/', name, ".ExportJson"));
    effect->play(animation);
    parent.add(effect);
    return effect;
}

Ref<Armature> createDieEff(Point position, float scale) {
    const auto death = loadArmature("Eff/All/eff_death/eff_death.ExportJson");
    death->play(0);
    death->onMovement(removeAtEnd);
    death->setPosition(position);
    death->setScale(scale);
    return death;
}

Ref<Armature> playEquipEffect() {
    const auto glow = loadArmature("Eff/UI/eff_Toparticle/eff_Toparticle.ExportJson");
    glow->play(0);
    glow->setAnchor({0.5f, 0.5f});
    return glow;
}

Ref<Armature> createLockArmature(Node& parent, bool opens, Late<> opened) {
    const auto lock = loadArmature("Eff/UI/eff_ui_unlock02/eff_ui_unlock02.ExportJson");
    lock->onMovement([opened = std::move(opened)](Armature& armature, Movement movement, const std::string&) {
        if (movement != Movement::Complete || !opened) return;
        opened();
        armature.remove();
    });
    parent.add(lock, 1000);
    lock->play(opens ? "Lock" : "Lock2");
    return lock;
}

Ref<Layout> loadEffect(const std::string& file) {
    static const Callbacks callbacks{{"onComplete", [](Layout& effect) { effect.remove(); }}};
    return load(file, callbacks);
}

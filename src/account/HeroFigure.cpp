#include "src/account/HeroFigure.h"

#include "engine/Engine.h"
#include "src/common/Effects.h"
#include "tables/Tables.h"

Ref<Armature> createArmature(const TowerRecord& hero, int shownSlots) {
    const auto figure = loadArmature(hero.csv->ModelFile);
    dress(hero, *figure, shownSlots);
    return figure;
}

void dress(const TowerRecord& hero, Armature& figure, int shownSlots) {
    engine().frames.load(hero.getWeaponFile());
    const std::string bare = text("bangdingdian_", hero.csv->ModelID, ".png");
    for (const Equip& piece : hero.mEquips) {
        const int slot = piece.csv->Slot;
        static constexpr std::array BONES{"MainHand", "OffHand", "Helmet"};
        figure.bone(BONES.at(size_t(slot) - 1)).setSkin(0, slot <= shownSlots ? piece.csv->ModelID : bare);
    }
    if (shownSlots >= 3) figure.bone("Head").setSkin(0, bare); // what the hat covers
}

Color nameColor(const TowerRow& row) {
    const auto parts = splitList(row.Color); // "90;255;113;"
    const auto part = [&](size_t i) { return uint8_t(toNumber(parts.at(i)).value_or(255)); };
    return {part(0), part(1), part(2)};
}

namespace {
Ref<Armature> createEffect(const std::string& id) {
    return id.size() < 2 ? nullptr : loadArmature(tables().MonsterEffectCsv.at(id).file());
}
}

Ref<Armature> createWeaponEffect(const Equip& piece) { return createEffect(piece.csv->WeaponEffectName); }

Ref<Armature> createBulletEffect(const Equip& piece) {
    const auto effect = createEffect(piece.csv->BulletEffectName);
    if (!effect) logOnce(text("BulletEffectName:", piece.csv->BulletEffectName));
    return effect;
}

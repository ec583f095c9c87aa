#include "src/battle/towers/TowerBuff.h"

#include "src/battle/towers/TowerHost.h"
#include "tables/Tables.h"

namespace {
using enum StatusKind;
const std::map<StatusKind, double TowerStats::*> STATS = {
    {PAttack, &TowerStats::pAtt},  {MAttack, &TowerStats::mAtt},
    {HitRate, &TowerStats::hit},   {CritRate, &TowerStats::crit},
    {PDefence, &TowerStats::pDef}, {MDefence, &TowerStats::mDef},
    {Speed, &TowerStats::speed},   {SlowByPercent, &TowerStats::speed},
    {Squash, &TowerStats::speed},  {SlowByPercentNoColor, &TowerStats::speed},
};
/// These show on the whole body, not by an icon.
constexpr StatusSet ON_BODY = NEW_BODY | StatusSet{Freeze};
constexpr int MOST_LOOPS = 3, ICON_SLOTS = 5;

/// Where an icon of the row stands: in the middle, then right and left in turn.
float offset(int slot) { return float(slot / 2) * 0.2f * CELL * (slot % 2 ? -1 : 1); }
}

void TowerBuff::propChange(const Status& status) {
    Buff* buff = mBuffs.find([&](const Buff& held) { return held.status.tag == status.tag; });
    if (!buff) {
        const auto begun = make<Buff>(status);
        mBuffs.add(begun);
        buff = begun.get();
        mHost.statusBegins(status);
    } else {
        buff->left = toUnits(status.duration);
        if (status.stacks && buff->loops < MOST_LOOPS) {
            ++buff->loops;
            buff->status.value += status.value;
        }
    }
    refresh();
    showIcon(buff->status);
    showBack(*buff);
}

void TowerBuff::buffUpdate(double seconds) {
    mBuffs.each([this, time = toUnits(seconds)](Buff& buff) {
        if (!mHost.alive()) return; // one of them may kill it
        mHost.statusLasts(buff.status, time);
        if (mHost.alive() && (buff.left -= time) <= 0) end(buff);
    });
    mBuffs.sweep();
}

void TowerBuff::disperseDebuff(const std::string& effect) {
    mBuffs.each([this](Buff& buff) {
        if (buff.status.value < 0) end(buff);
    });
    mHost.display.playEffect(effect);
}

void TowerBuff::end(Buff& buff) {
    if (!mBuffs.end(buff)) return;
    if (const auto icon = mIcons.find(buff.status.kind);
        icon != mIcons.end() && icon->second.tag == buff.status.tag) {
        removeIcon(buff.status.kind);
        mBuffs.each([&](const Buff& other) {
            if (other.status.kind == buff.status.kind) showIcon(other.status);
        });
    }
    if (buff.back) buff.back->remove();
    refresh();
    mHost.statusEnds(buff.status);
}

void TowerBuff::refresh() {
    mHost.refreshStats();
    mHost.feverPlayScale();
}

std::vector<StatChange> TowerBuff::changes() const {
    std::vector<StatChange> changes;
    mBuffs.each([&](const Buff& buff) {
        if (const auto stat = STATS.find(buff.status.kind); stat != STATS.end())
            changes.push_back({stat->second, 1 + buff.status.value});
    });
    return changes;
}

// --- Effects ---

void TowerBuff::showIcon(const Status& status) {
    const StatusKind kind = status.kind;
    if (ON_BODY.has(kind) || mIcons.contains(kind)) return;
    const auto icon = createCCSEffect(status.effect);
    if (!icon) return;
    const EffectRow& row = tables().MonsterEffectCsv.at(status.effect);
    icon->onMovement([this, kind, once = row.Type == EffectType::Once](Armature& shown, Movement movement,
                                                                       const std::string&) {
        if (movement == Movement::Start) return;
        once ? removeIcon(kind) : shown.play(0);
    });

    int slot = 0;
    if (row.DebuffSort) {
        const auto taken = [&](int place) {
            return std::ranges::any_of(mIcons, [&](const auto& other) { return other.second.slot == place; });
        };
        for (slot = 1; slot <= ICON_SLOTS && taken(slot);) ++slot;
        if (slot > ICON_SLOTS) slot = 1;
    }
    Armature& figure = mHost.display.armature();
    const Point at = row.AttachType == AttachPlace::Top      ? figure.bone("Halo").position()
                     : row.AttachType == AttachPlace::Bottom ? figure.bone("Feet").position()
                                                             : Point{};
    icon->setPosition(at + Point{offset(slot), 0});
    mHost.display.front->add(icon, 1);
    mIcons[kind] = {icon, slot, status.tag};
}

void TowerBuff::removeIcon(StatusKind kind) {
    if (const auto icon = mIcons.extract(kind)) icon.mapped().effect->remove();
}

void TowerBuff::showBack(Buff& buff) {
    if (ON_BODY.has(buff.status.kind) || buff.back) return;
    const auto end = [](Armature& played, Movement movement, const std::string&) {
        if (movement == Movement::Complete) played.remove();
    };
    const auto shown = createCCSEffect(buff.status.intervalEffect, {}, end);
    if (!shown) return;
    mHost.node->add(shown, -1);
    buff.back = shown.get();
}

#include "src/battle/towers/TowerBuff.h"

#include "src/battle/towers/TowerHost.h"
#include "src/tables/Tables.h"

namespace {
const std::map<std::string_view, double TowerStats::*> STATS = {
    {"pAtt", &TowerStats::pAtt},     {"mAtt", &TowerStats::mAtt},     {"hit", &TowerStats::hit},
    {"crit", &TowerStats::crit},     {"speed", &TowerStats::speed},   {"SlowByPercent", &TowerStats::speed},
    {"PDefence", &TowerStats::pDef}, {"MDefence", &TowerStats::mDef},
};
constexpr int MOST_LOOPS = 3, ICON_SLOTS = 5;

/// Where an icon of the row stands: in the middle, then right and left in turn.
float offset(int slot) { return float(slot / 2) * 0.2f * CELL * (slot % 2 ? -1 : 1); }
}

void TowerBuff::propChange(const Status& status) {
    const auto [found, isNew] =
        mEntries.try_emplace(status.tag, Entry{status.property, status.value, toUnits(status.duration)});
    Entry& entry = found->second;
    entry.left = toUnits(status.duration);
    if (!isNew && status.stacks && entry.loops < MOST_LOOPS) {
        ++entry.loops;
        entry.value += status.value;
    }
    refresh();
    showIcon(status.property, status.effect);
    showBack(entry, status.intervalEffect);
}

void TowerBuff::buffUpdate(double seconds) {
    const size_t before = mEntries.size();
    for (auto it = mEntries.begin(); it != mEntries.end();) {
        it->second.left -= toUnits(seconds);
        it = it->second.left <= 0 ? end(it) : std::next(it);
    }
    if (mEntries.size() != before) refresh();
}

void TowerBuff::disperseDebuff(const std::string& effect) {
    for (auto it = mEntries.begin(); it != mEntries.end();)
        it = it->second.value < 0 ? end(it) : std::next(it);
    refresh();
    mHost.display.playEffect(effect);
}

TowerBuff::Entries::iterator TowerBuff::end(Entries::iterator entry) {
    removeIcon(entry->second.property);
    if (entry->second.back) entry->second.back->remove();
    return mEntries.erase(entry);
}

void TowerBuff::refresh() {
    mHost.refreshStats();
    mHost.feverPlayScale();
}

std::vector<StatChange> TowerBuff::changes() const {
    std::vector<StatChange> changes;
    for (const auto& [tag, entry] : mEntries)
        if (const auto stat = STATS.find(entry.property); stat != STATS.end())
            changes.push_back({stat->second, 1 + entry.value});
    return changes;
}

bool TowerBuff::buffExist(std::string_view property) const {
    return std::ranges::any_of(mEntries,
                               [&](const auto& entry) { return entry.second.property == property; });
}

// --- Effects ---

void TowerBuff::showIcon(const std::string& property, const std::string& effect) {
    if (mIcons.contains(property)) return;
    const auto icon = createCCSEffect(effect);
    if (!icon) return;
    const EffectRow& row = tables().MonsterEffectCsv.at(effect);
    icon->onMovement([this, property, once = row.Type == EffectType::Once](Armature& shown, Movement movement,
                                                                           const std::string&) {
        if (movement == Movement::Start) return;
        once ? removeIcon(property) : shown.play(0);
    });

    int slot = 0;
    if (row.DebuffSort) {
        const auto taken = [&](int place) {
            return std::ranges::any_of(mIcons, [&](const auto& other) { return other.second.slot == place; });
        };
        for (slot = 1; slot < ICON_SLOTS && taken(slot);) ++slot;
    }
    Armature& figure = mHost.display.armature();
    const Point at = row.AttachType == AttachPlace::Top      ? figure.bone("Halo").position()
                     : row.AttachType == AttachPlace::Bottom ? figure.bone("Feet").position()
                                                             : Point{};
    icon->setPosition(at + Point{offset(slot), 0});
    mHost.display.front->add(icon, 1);
    mIcons[property] = {icon, slot};
}

void TowerBuff::removeIcon(const std::string& property) {
    if (const auto icon = mIcons.extract(property)) icon.mapped().effect->remove();
}

void TowerBuff::showBack(Entry& entry, const std::string& effect) {
    if (entry.back) return;
    const auto shown = createCCSEffect(effect, {}, [](Armature& played, Movement movement, const auto&) {
        if (movement == Movement::Complete) played.remove();
    });
    if (!shown) return;
    mHost.node->add(shown, -1);
    entry.back = shown;
}

#include "src/battle/Battle.h"

#include "src/battle/GameMap.h"
#include "src/tables/Tables.h"

Battle::Battle(const BattleEntry& from, bool forPreview)
    : entry(from), level(tables().TollgateScv.at(from.level)), preview(forPreview), random(from.germ) {
    const Point origin = MapPoint::mapOrigin();
    under->setSize(engine().window());
    under->setPosition(origin);
    for (const Ref<Node>& layer : {top, ui}) layer->setSize(engine().window());
    top->add(ui, 100);
    gold = level.InitGold;

    // The order matters: parts use those made before them.
    map = std::make_shared<GameMap>(*this);
    if (preview) return;
}

Battle::~Battle() {
    for (Interval& timer : mTimers) timer.cancel();
}

bool Battle::changeStatus(BattleStatus status) {
    switch (status) {
    case BattleStatus::Prepare: break;
    case BattleStatus::Start:
        if (mStatus != BattleStatus::Prepare && !isPause())
            throw std::logic_error("a battle that runs or is over cannot start");
        break;
    case BattleStatus::Pause:
        if (!isPlaying()) return false;
        break;
    case BattleStatus::Over:
        if (isOver()) return false;
        break;
    }
    mStatus = status;
    ui->setTouchEnabled(!isPlaying());
    return true;
}

bool Battle::gamePause() {
    if (!changeStatus(BattleStatus::Pause)) return false;
    return true;
}

bool Battle::gameResume() {
    if (!isPause()) return false;
    changeStatus(BattleStatus::Start);
    return true;
}

bool Battle::GuildPause() {
    if (!changeStatus(BattleStatus::Pause)) return false;
    isShowMonster = false;
    return true;
}

bool Battle::GuildResume() {
    isShowMonster = true;
    if (!isPause()) return false;
    changeStatus(BattleStatus::Start);
    return true;
}

void Battle::gameover(bool win, std::optional<MapPoint> place) {
    if (!changeStatus(BattleStatus::Over)) return;
    if (onOver) onOver(win, place);
}

Interval Battle::every(double seconds, std::function<void(double)> callback) {
    // Those of towers and obstacles that are gone need no room.
    if (mTimers.size() == mTimers.capacity())
        std::erase_if(mTimers, [](const Interval& timer) { return !timer.active(); });
    return mTimers.emplace_back(engine().scheduler.every(seconds, std::move(callback)));
}

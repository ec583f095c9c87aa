#include "src/screens/AllScreens.h"

#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/GameEvents.h"
#include "src/common/GuildClipLayer.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/screens/Gains.h"
#include "src/screens/MainUI.h"
#include "src/screens/Purchase.h"
#include "src/screens/Widgets.h"
#include "src/screens/WorldMap.h"
#include "tables/Messages.h"
#include "tables/Unlocks.h"

namespace {
/// The picture of what it pays, as large as the place. It tells more when it is touched.
void showReward(Node& place, const Reward& reward) {
    place.removeChildren();
    if (reward.type == RewardType::Pack) {
        fillItemIcon(place, make<Sprite>("gameBox.png"));
    } else if (const Prizes prizes = prizesOf(reward); !prizes.empty()) {
        fillItemIcon(place, prizes[0].id);
        const auto button = make<Button>("", place.size());
        button->setPosition(place.size().width / 2, place.size().height / 2);
        button->onClick([id = prizes[0].id] { openScreen("ItemView", id); });
        place.add(button);
    }
}

void showProgress(const Layout& cell, int done, int needed) {
    cell.get<Label>("BarNumber").setText(text(done, "/", needed));
    cell.get<ProgressTimer>("Bar").setPercentage(
        needed > 0 ? std::min(100.f, 100 * float(done) / float(needed)) : 0);
}

/// What to do with the reply to a claim. The part of the screen that has asked stays until then, though maybe
/// no longer on stage. The event is for the statistics.
OnReply claimed(const char* event, Layout& part, std::function<void()> done) {
    return accepted({nobody, [part = Ref(&part), event, done = std::move(done)] {
                         done();
                         if (event) engine().device.analysisLogEvent(event);
                     }});
}

// --- Daily tasks ---

void showDailyTask(const Layout& cell, const TaskRow& task) {
    const MissionRecord& record = account().player.mMission.at(task.TaskID);
    cell.get<Node>("Incomplete").setVisible(record.status == RewardState::InProgress);
    cell.get<Node>("ActiveButton").setVisible(record.status == RewardState::Claimable);
    cell.get<Node>("AlreadyReceive").setVisible(record.status == RewardState::Claimed);
    showProgress(cell, record.progress, task.Condition1);
}

void claimTask(Layout& cell, const TaskRow& task) {
    const auto done = [&cell, &task] {
        account().player.mMission.at(task.TaskID).status = RewardState::Claimed;
        engine().events.send(MSG_PLAYER);
        Node& place = cell.get<Node>("EffectNode1");
        showGain(prizesOf(task.reward), place);
        playOnce(place, "eff_ui_reward")->setScale(2.4f);
    };
    server().getTaskReward(task.TaskID, claimed("DailyTask", cell, done));
}

Ref<Node> makeDailyTask(const TaskRow& task) {
    const auto cell = load(CCBResource::UI::DAILYTASK);
    cell->get<Label>("Title").setText(getMessage(text("TaskName_", task.TaskID)));
    cell->get<Label>("Text").setText(getMessage(text("TaskDescription_", task.TaskID)));
    cell->get<Label>("Reward").setText(text("+", task.reward.count));
    if (!task.Start.empty() && !task.Over.empty())
        cell->get<Label>("Time").setText(text(task.Start, "-", task.Over));
    showReward(cell->get<Node>("PictureNode"), task.reward);
    showDailyTask(*cell, task);
    cell->setCallbacks(
        {{"onClickActiveButton", pressed([&task](Layout& shown) { claimTask(shown, task); })}});
    uiRegisterListener(*cell, {{MSG_PLAYER, [cell = cell.get(), &task] { showDailyTask(*cell, task); }}});
    return cell;
}

/// What can be claimed comes first, and what has been claimed last.
int orderOf(RewardState state) {
    return state == RewardState::Claimable ? 0 : state == RewardState::InProgress ? 1 : 2;
}

void showDailyTasks(Node& place) {
    std::vector<std::pair<std::pair<int, RewardType>, const TaskRow*>> tasks;
    for (const auto& [id, record] : account().player.mMission) {
        const TaskRow* const task = tables().TaskCsv.find(id);
        if (!task || task->TaskSystem == TaskKind::Activity) continue;
        tasks.push_back({{orderOf(record.status), task->reward.type}, task});
    }
    std::ranges::stable_sort(tasks, {}, [](const auto& task) { return task.first; });
    std::vector<ListEntry> rows;
    for (const auto& [order, task] : tasks) rows.push_back({152, [task] { return makeDailyTask(*task); }});
    fillList(place, std::move(rows));
}

// --- Activity ---

constexpr int CHESTS = 5, POINTS = 20; ///< the first chest needs so many, each more as many again

/// The chests, one of which is open to the eye.
struct Chests : Layout {
    Chests();

private:
    Button& RewardButton = member("RewardButton");
    Node &huitai = member("huitai"), &alreadyreceive = member("alreadyreceive");
    int mChosen = 1;

    static RewardState state(int chest);
    void choose(int chest);
    /// Shows what is new, and chooses the first that can be claimed.
    void refresh();
    void claim();
};

RewardState Chests::state(int chest) {
    const auto& chests = account().player.mActivity;
    const auto found = chests.find(POINTS * chest);
    return found == chests.end() ? RewardState::InProgress : found->second;
}

const ActiveRewardRow& contents(int chest) { return tables().ActiveRewardCsv.at(text(POINTS * chest)); }

Chests::Chests() {
    Callbacks callbacks{{"onClickRewardButton", pressed([this] { claim(); })}};
    for (int chest = 1; chest <= CHESTS; ++chest) {
        get<Label>(text("Number", chest)).setText(text(POINTS * chest));
        callbacks.emplace(text("onClickActiveButton", chest), pressed([this, chest] { choose(chest); }));
    }
    setCallbacks(callbacks);
    refresh();
    uiRegisterListener(*this, {{MSG_PLAYER, [this] { refresh(); }}});
}

void Chests::refresh() {
    const int points = account().player.activity_value;
    get<Label>("NumberUp").setText(text(points));
    get<ProgressTimer>("Bar").setPercentage(std::min(100.f, float(points)));
    for (int chest = 1; chest <= CHESTS; ++chest) {
        const RewardState now = state(chest);
        get<Node>(text("StarGray", chest)).setVisible(now == RewardState::InProgress);
        get<Node>(text("StarOpen", chest)).setVisible(now == RewardState::Claimed);
        get<Node>(text("Tick", chest)).setVisible(now == RewardState::Claimed);
        Node& star = get<Node>(text("star", chest, "HL"));
        star.removeChildren();
        if (now == RewardState::Claimable) playLoop(star, text("eff_activity_star_", POINTS * chest));
    }
    int next = 1;
    while (next <= CHESTS && state(next) != RewardState::Claimable) ++next;
    choose(next <= CHESTS ? next : mChosen);
}

void Chests::choose(int chest) {
    mChosen = chest;
    for (int i = 1; i <= CHESTS; ++i) get<Node>(text("Choice", i)).setVisible(i == chest);
    for (size_t i = 0; i < 3; ++i) {
        const Reward& reward = contents(chest).rewards[i];
        showReward(get<Node>(text("RewardNode", i + 1)), reward);
        get<Label>(text("RewardNumber", i + 1))
            .setText(reward.type == RewardType::None ? "" : text("+", reward.count));
    }
    const RewardState now = state(chest);
    RewardButton.setVisible(now == RewardState::Claimable);
    huitai.setVisible(now == RewardState::InProgress);
    alreadyreceive.setVisible(now == RewardState::Claimed);
}

void Chests::claim() {
    const int chest = mChosen;
    const auto done = [this, chest] { // another one is chosen by now
        Prizes prizes;
        for (const Reward& reward : contents(chest).rewards)
            std::ranges::copy(prizesOf(reward), std::back_inserter(prizes));
        showGain(prizes, get<Node>("RewardNode2"));
        playOnce(get<Node>(text("star", mChosen, "HL")), "eff_ui_stars_rotating");
        if (mChosen == CHESTS) playOnce(get<Node>("Lqtexiaofk"), "eff_ui_stars_refresh")->setScale(2.4f);
    };
    server().getActivityReward(POINTS * chest, claimed(nullptr, *this, done));
}

/// Goes where an activity task is done.
void leadTo(JumpTarget target) {
    const auto show = [](const char* screen, int level = 0) {
        if (account().tollgate.getLastUnlock() < level)
            showMessageConfirm(fillText(getMessage("UnlockTollgate"), level));
        else
            MainUI::showUI(screen);
    };
    switch (target) {
    case JumpTarget::None: break;
    case JumpTarget::WorldMap: return WorldMap::show();
    case JumpTarget::Characters: return show("CharacterMainUI");
    case JumpTarget::EventStages: return show("ActivityStageUI", OPENS_EVENTS);
    case JumpTarget::Shop: return show("ShopUI");
    case JumpTarget::EndlessRanking: return show("InfinityRank", OPENS_ENDLESS);
    case JumpTarget::Treasure: return show("TreasureUI");
    case JumpTarget::Stamina: return showAddDynamicConfirm();
    }
}

Ref<Node> makeActivityTask(const TaskRow& task) {
    const auto cell = load(CCBResource::UI::DAILYTASK2,
                           {{"onClickActiveButton", pressed([&task] { leadTo(task.JumpMap); })}});
    const MissionRecord& record = account().player.mMission.at(task.TaskID);
    const bool open = record.status == RewardState::InProgress;
    cell->get<Label>("Text").setText(getMessage(text("TaskDescription_", task.TaskID)));
    cell->get<Label>("Number").setText(text("+", task.reward.count));
    cell->get<Node>("ActiveButton").setVisible(open);
    cell->get<Node>("Finish").setVisible(!open);
    showProgress(*cell, record.progress, task.Condition1);
    return cell;
}

void showActivity(Node& top, Node& place) {
    top.add(load<Chests>(CCBResource::UI::DAILYTASK1));
    std::vector<ListEntry> rows;
    for (const auto& [id, record] : account().player.mMission)
        if (const TaskRow* const task = tables().TaskCsv.find(id);
            task && task->TaskSystem == TaskKind::Activity)
            rows.push_back({120, [task] { return makeActivityTask(*task); }});
    const auto list = fillList(place, std::move(rows));
    uiRegisterListener(*list, {{MSG_PLAYER, [list = list.get()] { list->reload(); }}});
}

// --- Achievements ---

/// The level that a group of achievements has reached.
struct Reached {
    const AchievementRow* row; ///< the last one once all are claimed
    AchievementRecord record;
};

Reached reached(int group) {
    const auto& groups = account().player.mAchievement;
    const auto records = groups.find(group);
    for (int level = 1;; ++level) {
        const AchievementRow& row = tables().AchievementCsv.at({group, level});
        AchievementRecord record{.condition = row.Condition1};
        if (records != groups.end())
            if (const auto found = records->second.find(level); found != records->second.end())
                record = found->second;
        if (record.status != RewardState::Claimed || !tables().AchievementCsv.find({group, level + 1}))
            return {&row, record};
    }
}

void showAchievement(const Layout& cell, int group) {
    const auto [row, record] = reached(group);
    const bool finished = record.status == RewardState::Claimed;
    for (int star = 1; star <= 3; ++star)
        cell.get<Node>(text("star", star)).setVisible(star < row->Level || finished);
    cell.get<Label>("Title").setText(getMessage(text("AchivementName_", row->AchievementID)));
    cell.get<Label>("Text").setText(getMessage(text("AchivementDescription_", row->AchievementID)));
    cell.get<Node>("SendPhysical").setVisible(record.status == RewardState::Claimable);
    cell.get<Node>("Incomplete").setVisible(record.status == RewardState::InProgress);
    cell.get<Node>("finish").setVisible(finished);
    showReward(cell.get<Node>("ItemNode"), finished ? Reward{} : row->reward);
    cell.get<Label>("Number").setText(finished ? "" : text("+", row->reward.count));
    showProgress(cell, record.stat, record.condition);
}

void claimAchievement(Layout& cell, int group) {
    const AchievementRow& row = *reached(group).row;
    const auto done = [&cell, &row, group] {
        showGain(prizesOf(row.reward), cell.get<Node>("RankFirst"));
        for (const char* effect : {"eff_ui_Progressbar_flash", "eff_ui_Progressbar_Frame"})
            playOnce(cell.get<Node>("NumberNode"), effect);
        showAchievement(cell, group);
    };
    server().getAchievementReward(group, row.AchievementID, claimed("AchieveReward", cell, done));
}

Ref<Node> makeAchievement(int group) {
    const auto cell = load(CCBResource::UI::ACHIEVEMENT);
    showAchievement(*cell, group);
    cell->setCallbacks(
        {{"onClickSendPhysical", pressed([group](Layout& shown) { claimAchievement(shown, group); })}});
    return cell;
}

std::vector<int> achievementGroups() {
    std::vector<int> groups;
    for (const AchievementRow& row : tables().AchievementCsv)
        if (row.Level == 1) groups.push_back(row.GroupID);
    std::ranges::stable_sort(groups, {}, [](int group) { return orderOf(reached(group).record.status); });
    return groups;
}

void showAchievements(Node& place, const std::vector<int>& groups) {
    std::vector<ListEntry> rows;
    for (const int group : groups) rows.push_back({135, [group] { return makeAchievement(group); }});
    fillList(place, std::move(rows));
}

// --- Logins ---

/// The day before the week that shows. The second week stays.
int dayBefore() { return account().player.mLoginTimes > LOGIN_WEEK ? LOGIN_WEEK : 0; }

void showDay(const Layout& week, int slot) {
    const PlayerData& player = account().player;
    const int day = dayBefore() + slot;
    const bool claimable = player.mRewardList.contains(day), reached = day <= player.mLoginTimes;
    week.get<Node>(text("CCControlButton", slot)).setVisible(claimable);
    week.get<Node>(text("Select", slot)).setVisible(reached && !claimable);
    week.get<Node>(text("Wait", slot)).setVisible(!reached && !claimable);
}

void claimDay(Layout& week, int slot) {
    const int day = dayBefore() + slot;
    const auto done = [&week, slot, day] {
        account().player.mRewardList.erase(day);
        engine().events.send(MSG_PLAYER);
        showGain(prizesOf(tables().DailyRewardCsv.at(day).reward), week.get<Node>(text("Node", slot)));
        if (day != 1 || GuildHelper::getIsGuildById(Lessons::LoginReward)) return;
        GuildHelper::setTollgateId(Lessons::LoginReward);
        hideFinger();
    };
    server().getLoginReward(day, claimed("DailySign", week, done));
}

void showLogins(Node& place) {
    const auto made = load(CCBResource::UI::REWARD_LOGIN);
    Layout* const week = made.get();
    week->get<Label>("textdown").setText(getMessage("HintUiRewardLogin_8"));
    Callbacks callbacks;
    for (int slot = 1; slot <= LOGIN_WEEK; ++slot) {
        const Reward& reward = tables().DailyRewardCsv.at(dayBefore() + slot).reward;
        week->get<Label>(text("Day", slot)).setText(getMessage(text("HintUiRewardLogin_", slot)));
        week->get<Label>(text("Number", slot)).setText(text("+", reward.count));
        showReward(week->get<Node>(text("Node", slot)), reward);
        showDay(*week, slot);
        callbacks.emplace(text("onClickActiveButton", slot),
                          pressed([week, slot] { claimDay(*week, slot); }));
    }
    week->setCallbacks(callbacks);
    uiRegisterListener(*week, {{MSG_PLAYER, [week, &place, before = dayBefore()] {
                                    if (before == dayBefore()) {
                                        for (int slot = 1; slot <= LOGIN_WEEK; ++slot) showDay(*week, slot);
                                    } else { // the second week has begun
                                        place.removeChildren();
                                        showLogins(place);
                                    }
                                }}});
    place.add(made);
    if (!dayBefore() && account().player.mRewardList.contains(1)
        && !GuildHelper::getIsGuildById(Lessons::LoginReward)) {
        const Node& button = week->get<Node>("CCControlButton1");
        showFinger(*week, week->fromWindow(button.toWindow({button.size().width / 2, 4})), 0.6f);
    }
}

// --- The screen ---

struct RewardPanel : Layout {
    RewardPanel();
    void show(RewardTab tab);

private:
    Node &Size1 = member("Size"), &Size2 = member("Size2"), &UpNode = member("UpNode");
    Node& RewardLoginNode = member("RewardLoginNode");
    const std::vector<int> mAchievements = achievementGroups(); ///< stay in the order in which they came

    void showBadges();
};

RewardPanel::RewardPanel() {
    Callbacks callbacks{{"onClickCancel", closing()}};
    onTabs(callbacks, "T0", int(RewardTab::Login), [this](int tab) { show(RewardTab(tab)); });
    setCallbacks(callbacks);
    showBadges();
    uiRegisterListener(*this, {{MSG_PLAYER, [this] { showBadges(); }}});
}

void RewardPanel::show(RewardTab tab) {
    showTab(*this, "T0", int(tab));
    for (Node* place : {&Size1, &Size2, &UpNode, &RewardLoginNode}) place->removeChildren();
    switch (tab) {
    case RewardTab::Daily: return showDailyTasks(Size1);
    case RewardTab::Activity: return showActivity(UpNode, Size2);
    case RewardTab::Achievements: return showAchievements(Size1, mAchievements);
    case RewardTab::Login: return showLogins(RewardLoginNode);
    }
}

void RewardPanel::showBadges() {
    const PlayerData& player = account().player;
    for (const auto& [badge, count] : {std::pair{"TipDailies", player.getTrophyItemNumber()},
                                       {"TipActivity", player.getActivityItemNumber()},
                                       {"TipTrophy", player.getAchievementItemNumber()},
                                       {"TipSign", player.getSignInItemNumber()}}) {
        get<Node>(badge).setVisible(count > 0);
        get<Label>(text(badge, "Number")).setText(text(count));
    }
}
}

Screen makeRewardUI() {
    return {.show = [](const Json& tab) -> Ref<Node> {
        const auto screen = load<RewardPanel>(CCBResource::UI::REWARD);
        screen->show(tabOf(tab, RewardTab::Daily));
        return screen;
    }};
}

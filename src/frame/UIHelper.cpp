#include "src/frame/UIHelper.h"

#include "engine/Engine.h"
#include "src/frame/GameEvents.h"
#include "src/tables/Tables.h"

ProgressTimer& showProgress(Node& parent, HeadStyle style) {
    engine().frames.load("ui/RewardAchievements.plist");
    const auto widget = load("UI/UpGradeBar/UpGradeBar");
    parent.add(widget, 10);
    auto& bar = widget->get<ProgressTimer>("ProgressBar_1");
    if (style == HeadStyle::MainMenu) {
        bar.setPicture("NachievementProgressBar_1.png");
        bar.setScale(0.65f, bar.scaleY());
    } else {
        bar.setPicture("NachievementProgressBar_narrow3.png");
        bar.setPosition(bar.position() - Point{2, 0});
    }
    return bar;
}

void createHeadInfo(Layout& header, HeadStyle style, const Ref<Node>& portrait,
                    std::function<HeadInfo()> info) {
    auto& place = header.get<Node>("Sprite6");
    place.add(portrait);
    place.setScale(0.95f);
    place.setVisible(true);

    ProgressTimer& bar = showProgress(header.get<Node>("BarNode1"), style);
    const auto refresh = [&header, &bar, style, info = std::move(info)] {
        const auto [level, exp, expPercent, name] = info();
        header.get<Label>("level").setText(text(level));
        bar.setPercentage(expPercent);
        if (style != HeadStyle::MainMenu) return;
        const RoleExpRow* row = tables().RoleExp.find(level);
        header.get<Label>("Name").setText(name);
        header.get<Label>("ExpLabel").setText(text(exp, " / ", row ? row->ExpRequired : 0));
    };
    refresh();
    uiRegisterListener(bar, {{MSG_PLAYER, refresh}});
}

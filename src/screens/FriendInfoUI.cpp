#include "src/screens/FriendInfoUI.h"

#include "base/Json.h"
#include "src/account/HeadData.h"
#include "src/account/HeroFigure.h"
#include "src/account/HeroRecord.h"
#include "src/account/TowerRecord.h"
#include "src/common/CCBResource.h"
#include "src/common/ItemIcon.h"
#include "src/common/MaskLayer.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/common/Toast.h"
#include "src/screens/Screens.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
struct PlayerBasicInfo {
    std::string dis_name = field("dis_name");
    int max_tollgate = field("max_tollgate", 0);
    int pvp_rank = field("pvp_rank", 0), endless_rank = field("endless_rank", 0); ///< 0 for none
    int endless_max_score = field("endless_max_score", 0);
    std::vector<HeroRecord> tower = field("tower");
};
struct Entry {
    int64_t id = field("id");
    PlayerBasicInfo info = field("info");
};

struct FriendInfo : Layout {
    void show(const PlayerBasicInfo& info);

private:
    void choose(int hero);

    std::vector<TowerRecord> mHeroes;
};

Ref<Layout> makeEquipCard(const Equip& piece) {
    const EquipRow& row = *piece.csv;
    const auto card = load(CCBResource::UI::CHARACTER_EQUIP_TAB,
                           {{"onClickSkillButton", [&row](Layout& pressedCard) {
                                 showToast(pressedCard.get<Node>("SkillButton"),
                                           getMessage(text("TowerSkillDescription_", row.Skill)));
                             }}});
    card->get<Label>("EquipName").setText(getMessage(text("EquipName_", row.ID)));
    card->get<Label>("SkillName").setText(getMessage(text("TowerSkillName_", row.Skill)));
    card->get<Node>("EqupIcon").add(showEquipmentIcon(row.ID));
    card->get<Node>("SkillIcon").add(showSkillIcon(row.Skill));
    const auto stats = equipStats(row);
    static constexpr std::array VALUES{"Damage", "AttackSpeed", "CritRate"};
    for (size_t i = 0; i < stats.size(); ++i) {
        card->get<Label>(text("Stat", i + 1)).setText(stats[i].first);
        card->get<Label>(VALUES[i]).setText(text(stats[i].second.at(piece.level())));
    }
    return card;
}

void FriendInfo::show(const PlayerBasicInfo& info) {
    const auto rank = [](int place) { return place ? text(place) : getMessage("HintFunctionLocked"); };
    for (const HeroRecord& hero : info.tower) mHeroes.emplace_back(hero);
    int might = 0;
    for (size_t i = 1; i <= 5; ++i) {
        const bool known = i <= mHeroes.size();
        const bool magic = known && mHeroes[i - 1].csv->AtkType == AttackType::Magic;
        get<Node>(text("fazhang", i)).setVisible(magic);
        get<Node>(text("xiaojian", i)).setVisible(known && !magic);
        get<Node>(text("Textwhite", i)).setVisible(known);
        get<Node>(text("T0", i, "Size")).setVisible(known);
        get<Node>(text("T0", i, "HL")).setVisible(false);
        if (!known) continue;
        const TowerRecord& hero = mHeroes[i - 1];
        get<Node>(text("TowerNode", i)).add(showPortrait(hero));
        get<Label>(text("Textwhite", i)).setText(text(int(hero.battlePower())));
        might += int(hero.battlePower());
    }
    get<Label>("Name").setText(info.dis_name);
    get<Label>("TextGreen1").setText(text(might));
    get<Label>("TextGreen2").setText(text(info.max_tollgate));
    get<Label>("TextGreen3").setText(rank(info.pvp_rank));
    get<Label>("TextGreen4").setText(text(info.endless_max_score));
    get<Label>("TextGreen5").setText(rank(info.endless_rank));

    Callbacks callbacks{{"onClickCancel", closing()}};
    onTeam(callbacks, [this](int hero) {
        if (hero > int(mHeroes.size())) return;
        playButtonSound();
        choose(hero);
    });
    setCallbacks(callbacks);
    if (!mHeroes.empty()) choose(1);
}

void FriendInfo::choose(int number) {
    const TowerRecord& hero = mHeroes.at(size_t(number) - 1);
    for (int i = 1; i <= 5; ++i) get<Node>(text("T0", i, "HL")).setVisible(i == number);
    get<Label>("TowerName").setText(getMessage(text("TowerName_", hero.csv->ID)));
    get<Label>("TowerName").setColor(nameColor(*hero.csv));
    for (size_t slot = 1; slot <= 3; ++slot) {
        put(get<Node>(text("CharacterTab2", slot)), makeEquipCard(hero.mEquips[slot - 1]));
    }
}
}

void showFriendInfo(int64_t uin, const std::string& avtar, int icon) {
    const auto show = [=](const Json& reply) {
        const auto entries = read<std::vector<Entry>>(reply.at("user_info"));
        const auto player = std::ranges::find(entries, uin, &Entry::id);
        if (player == entries.end()) return showMessageConfirm("HintNetRequestError");
        const auto panel = load<FriendInfo>(CCBResource::UI::FRIEND_INFO);
        panel->get<Node>("PictureNode").add(HeadData::showIcon(avtar, icon));
        panel->show(player->info);
        showDialog(panel);
    };
    server().getFriendInfo({uin}, accepted({nobody, show}));
}

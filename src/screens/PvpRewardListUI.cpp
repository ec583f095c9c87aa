#include "src/screens/AllScreens.h"

#include "engine/ScrollView.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/ItemIcon.h"
#include "src/screens/ItemView.h"
#include "src/screens/MainUI.h"
#include "tables/Messages.h"

namespace {
constexpr int MEDALS = 3; ///< bands without a text

struct PrizeList : Layout {
    PrizeList();

private:
    ScrollView& Bands = member("Bands");

    void showBand(int number, const PvpRankRow& band);
};

PrizeList::PrizeList() {
    Callbacks callbacks{{"onClickCancel", showing("PvpMainUI")}};
    for (int number = 1, button = 1; const PvpRankRow& band : tables().PvpRank) {
        if (!find(text(number, "Drop1"))) break; // the layout has no more
        showBand(number++, band);
        for (const Prize& prize : prizesOf(band))
            callbacks.emplace(text("onClickItem", button++), explaining(prize));
    }
    setCallbacks(callbacks);
    get<Label>("Hour").setText(getMessage("HintUiPvp_Reward_1"));
    for (const PvPDanRow& tier : tables().PvPDanCsv)
        get<Label>(text("paihang", tier.Template)).setText(text(tier.DanTag1, "–\n", tier.DanTag2));
}

void PrizeList::showBand(int number, const PvpRankRow& band) {
    const int bands = int(tables().PvpRank.size());
    if (number > MEDALS)
        get<Label>(text("CCLabelTTF", number - MEDALS))
            .setText(text(band.RankingTag1, number == bands ? "+" : text("–", band.RankingTag2)));
    for (int i = 1; const auto& [id, count] : prizesOf(band)) {
        fillItemIcon(get<Node>(text(number, "Drop", i)), id);
        get<Label>(text(number, "Amount", i++)).setText(text(count));
    }
    const int own = account().player.mPvpPlayerData.rank;
    const bool isOwn = band.RankingTag1 <= own && own <= band.RankingTag2;
    get<Node>(text("Own", number)).setVisible(isOwn);
    if (!isOwn) return;
    const float row = Bands.content().size().height / float(bands), middle = Bands.size().height / 2;
    Bands.setOffset(
        {0, std::clamp(middle - (float(bands - number) + 0.5f) * row, Bands.smallestOffset().y, 0.f)});
}
}

Screen makePvpRewardListUI() {
    return {.show = [](const Json&) { return load<PrizeList>(CCBResource::UI::PVPREWARD); }};
}

#include "src/common/LoadingScene.h"

#include "engine/Layout.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "src/common/MessageBox.h"
#include "src/common/ResourceManager.h"
#include "src/common/Timer.h"
#include "src/common/UITouchLayer.h"
#include "tables/Tables.h"

namespace {
constexpr double FADE = 0.5;

/// Most screens need these.
constexpr std::array SHARED{"newui/character.plist", "ui/CommonIcon.plist",  "ui/CommonButton.plist",
                            "ui/Nmain.plist",        "ui/icon_player.plist", "ui/towerAtlas.plist"};

/// What the next scene needs.
struct Wanted {
    std::vector<std::string> atlases, armatures;
    std::vector<int> worlds;
    std::vector<std::function<void()>> steps;
};
Wanted& wanted() { return engine().own<Wanted>(); }

struct TeamAtlases {
    std::set<std::string> kept;
};

/// Lets go of what the team has taken off, after every change of scene.
void keepTeamAtlases() {
    std::set<std::string>& kept = engine().own<TeamAtlases>().kept;
    const std::set<std::string> needed = LoadingScene::teamAtlases();
    for (const std::string& atlas : needed) engine().frames.retain(atlas);
    for (const std::string& atlas : kept)
        if (!needed.contains(atlas)) engine().frames.release(atlas);
    kept = needed;
}

void show(const Ref<Node>& target, const std::function<void()>& onShown) {
    engine().director.replace(target, FADE);
    if (onShown) onShown();
    keepTeamAtlases();
}

struct LoadingLayout : Layout {
    Node &LoadingBar = member("LoadingBar"), &CCSNode = member("CCSNode");
    Label& Updateloading1 = member("Updateloading1"); ///< what is going on
    Label& Updateloading2 = member("Updateloading2"); ///< how much of a world has come
    Label& Updateloading3 = member("Updateloading3"); ///< which one of how many
    Label& Tip = member("Label");
};

/// What is seen while the target waits. It can be replaced before it is done, by the login; then it starts
/// nothing more.
class Loading : public Node {
public:
    Loading(const Ref<Node>& target, std::function<void()> onShown);

private:
    void fetchWorld(size_t i);
    void load();
    void loaded();
    void goOn();
    void finish();

    Ref<Node> mTarget;
    std::function<void()> mOnShown;
    Ref<LoadingLayout> mLayout = ::load<LoadingLayout>(CCBResource::UI::LOADING);
    Ref<Layout> mWidget = ::load(CCBResource::UI::BAR_LOADING);
    ProgressTimer& mBar = mWidget->get<ProgressTimer>(1);
    Ref<Armature> mSparkle;
    std::vector<std::function<void()>> mSteps; ///< still to be taken
    size_t mCount = 0, mLoaded = 0;            ///< of files and steps
};

Loading::Loading(const Ref<Node>& target, std::function<void()> onShown)
    : mTarget(target), mOnShown(std::move(onShown)) {
    setSize(engine().window());
    mLayout->setPosition(Global::centerPoint());
    add(mLayout);
    mBar.setPercentage(0);
    mLayout->LoadingBar.add(mWidget);

    Random& random = engine().looks;
    const std::string bear = text("Loading_Bear_0", random.range(1, 2));
    const auto armature = loadArmature(text("Eff/UI/", bear, '/', bear, "_Act.ExportJson"));
    armature->play(0);
    mLayout->CCSNode.add(armature);
    mLayout->Tip.setText(getMessage(text("tips", random.range(1, tables().globalCsv.at(1).TipsNumber))));
    onEnter([this] { fetchWorld(0); });
}

void Loading::fetchWorld(size_t i) {
    const std::vector<int>& worlds = wanted().worlds;
    if (i == worlds.size()) {
        wanted().worlds.clear();
        return load();
    }
    mLayout->Updateloading3.setText(text(i + 1, '/', worlds.size()));
    ResourceManager::downloadWorldRes(
        worlds[i],
        {*this,
         [this](double percent) {
             mBar.setPercentage(float(percent));
             mLayout->Updateloading1.setText(getMessage("HintDownloading"));
             mLayout->Updateloading2.setText(text(int(percent), "/100"));
         }},
        {*this, [this, i](bool ok) {
             if (ok) return fetchWorld(i + 1);
             showMessageConfirm("HintDownloadResFail", {*this, [this, i] { fetchWorld(i); }});
         }});
}

void Loading::load() {
    mLayout->Updateloading1.setText(getMessage("HintLoading"));
    mLayout->Updateloading1.setPosition(mLayout->Updateloading3.position().x,
                                        mLayout->Updateloading1.position().y);
    mLayout->Updateloading2.setVisible(false);
    mLayout->Updateloading3.setVisible(false);

    const auto [pictures, files, worlds, steps] = std::exchange(wanted(), {});
    mSteps = steps;
    mCount = files.size() + pictures.size() + mSteps.size();
    const Late<> one{*this, [this] { loaded(); }};
    for (const std::string& atlas : pictures)
        engine().frames.loadLater(atlas, [=](bool ok) {
            if (ok && std::ranges::find(SHARED, atlas) != SHARED.end()) engine().frames.retain(atlas);
            one();
        });
    for (const std::string& file : files) engine().armatures.loadLater(file, [=](bool) { one(); });
    goOn();
}

void Loading::loaded() {
    const float percent = float(++mLoaded) * 100 / float(mCount);
    mBar.setPercentage(percent);
    if (!mSparkle && percent > 5 && percent < 90) {
        mSparkle = loadArmature("Eff/UI/eff_londing_effect/eff_londing_effect.ExportJson");
        mSparkle->play(0);
        mBar.add(mSparkle);
    }
    if (mSparkle) mSparkle->setPosition(mBar.size().width * percent / 100, mBar.size().height / 2);
    if (mSparkle && percent > 95) mSparkle->remove();
    goOn();
}

void Loading::goOn() {
    if (mLoaded + mSteps.size() < mCount) return; // files are still to come
    if (mSteps.empty()) return finish();
    run(sequence(delay(0.1), call([this] {
                     const auto step = mSteps.front();
                     mSteps.erase(mSteps.begin());
                     step();
                     loaded();
                 })));
}

void Loading::finish() {
    mBar.setPercentage(100);
    show(std::exchange(mTarget, nullptr), mOnShown);
}
}

void LoadingScene::loadShared() { wanted().atlases.assign(SHARED.begin(), SHARED.end()); }
void LoadingScene::loadPlist(const std::string& atlas) { wanted().atlases.push_back(atlas); }
void LoadingScene::loadCCS(const std::string& file) { wanted().armatures.push_back(file); }
void LoadingScene::addFunc(std::function<void()> step) { wanted().steps.push_back(std::move(step)); }
void LoadingScene::downLoad(int world) {
    if (!ResourceManager::checkWorldResExist(world)) wanted().worlds.push_back(world);
}

void LoadingScene::start(const Ref<Node>& target, std::function<void()> onShown, Target kind) {
    ResourceManager::tryDownload();
    Timer::schedule(*target);
    if (kind == Target::Screen) target->add(UITouchLayer::create(), UITouchLayer::Z);
    const auto& [atlases, armatures, worlds, steps] = wanted();
    if (atlases.empty() && armatures.empty() && worlds.empty() && steps.empty()) return show(target, onShown);
    engine().director.replace(make<Loading>(target, std::move(onShown)));
}

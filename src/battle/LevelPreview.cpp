#include "src/battle/LevelPreview.h"

#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"

Ref<Node> getSceneCapture(int level) {
    struct Preview : Node {
        Ref<Battle> battle;
    };
    const auto preview = make<Preview>();
    preview->setSize(engine().window());
    preview->battle = make<Battle>(BattleEntry{.level = level}, true);
    preview->add(preview->battle->root);
    preview->battle->map->showArrow();
    const auto cover = make<Node>();
    cover->setTouch({.began = [](const Touch&) { return Claim::Take; }});
    preview->add(cover, 1);
    return preview;
}

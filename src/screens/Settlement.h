#pragma once
#include "src/battle/GameScene.h"

/// Shows how a battle went and then, mostly on a second page, what it has brought. From
/// there the player goes back or plays the level again.
void showPanelResult(GameScene& scene, const GameScene::Outcome& outcome);

#pragma once
#include "src/screens/Screens.h"

/// All screens that can be opened by name. Each is made in the file of its name, and entered in Game.cpp.

/// The first screen of the main menu: a ring of islands, one for each way to play. The one in the middle can
/// be entered, and a swipe or a touch brings the next one there, if it is open yet.
Screen makeHomeUI();

/// Where the heroes of the battle team are raised: with gold, with pieces, or all at once. Its argument is
/// the place in the team of the one to begin with, from 1 on.
Screen makeCharacterMainUI();

/// Looks up heroes, monsters, sets of equipment and the props of a battle, and makes heroes from pieces. It
/// opens where it was left.
Screen makeHandbookUI();

/// What the kingdom has sent: mails that bring something, and notices to read.
Screen makeMailUI();

/// Sells offers, tools, diamonds and gold. Its argument is the tab to open, from 1 on in this order.
Screen makeShopUI();

/// Sells what the server offers today, each thing once.
Screen makeShopTimerUI();

/// Offers the packs for new players, one after the other.
Screen makeNovicePacksUI();

/// The treasure hunt: one draw or ten, for coupons or money. The first one is free.
Screen makeTreasureUI();

/// What the player can claim: daily tasks, chests for activity, achievements and logins. Its argument is the
/// tab to begin with, from 1 on.
Screen makeRewardUI();

/// Settings, help, notices and who has made the game. Its argument tells whether the player has just logged
/// in: then it begins with the notices, and leads on to the rewards for logging in.
Screen makeOptionUI();

/// "InfinityRank": the best players of the endless mode this week, and the way into a run.
Screen makeInfinityRankUI();

/// The card of what each band of the ranking wins every week.
Screen makeWorldRandReward();

/// "ActivityStageUI": the event stages behind tabs for their difficulty, 1 to 3, which its argument may name.
Screen makeActivityStageUI();

/// Where the player chooses the heroes of the battle team.
Screen makeChangeCharacterUI();

/// What a hero could wear instead of a piece. Its argument tells him and the slot:
///
///     openScreen("EquipmentUI", {{"hero", hero.ID}, {"slot", 1}});
Screen makeEquipmentUI();

/// The forge, where a worn piece becomes a better one, and its inputs are made. Its argument tells whose:
///
///     openScreen("EquipCombineUI", {{"hero", hero.ID}, {"slot", 1}});
Screen makeEquipCombineUI();

/// What the player owns and no hero wears. Equipment can be sold here.
Screen makeDepotBagUI();

/// The home of the legion: its place on the ladder, whom it can challenge, and the ways to its other screens.
Screen makePvpMainUI();

/// Where gold trains the armies of the legion.
Screen makePvpLegionManagerUI();

/// Where the player chooses the five lords of the legion.
Screen makePvpLegionUI();

/// What each rank of the ladder earns in the evening.
Screen makePvpRewardListUI();

/// Where merit of the legion buys things. New ones come every evening, or at once for a card.
Screen makePvpShopUI();

/// A card that tells what something is: a hero, a piece of equipment, a tool, a currency; of shards and
/// materials, where they come from. Its argument is the id, or a record with more:
///
///     openScreen("ItemView", {{"id", "4B1S2T1"}, {"level", 9}});
///     openScreen("ItemView", {{"id", "gold"}, {"amount", 500}});
///     openScreen("ItemView", {{"id", "T0301"}, {"source", false}}); // without a way to his pieces
Screen makeItemView();

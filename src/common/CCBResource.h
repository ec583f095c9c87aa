#pragma once
#include "base/Text.h"

/// The layouts of the game by name: load<Mail>(CCBResource::UI::MAIL_MAIN).
struct CCBResource {
    /// Small effects of the battle.
    struct Effect {
        static constexpr auto BUYTOWERDISABLE = "ccbUI/gamebattle_tower_disable.ccbi";
        static constexpr auto CANUPGRADE = "ccbEffect/eff_towerupgrade.ccbi";
        static constexpr auto CHOOSE = "ccbEffect/eff_choose.ccbi";
        static constexpr auto COUNTDOWN = "ccbEffect/eff_daojishi.ccbi";
        static constexpr auto DAMAGE = "ccbEffect/eff_hit_damage.ccbi";
        static constexpr auto FEVER = "ccbEffect/eff_fever.ccbi";
        static constexpr auto FORBID = "ccbEffect/eff_forbid.ccbi";
        static constexpr auto GAIN = "ccbUI/RewardDailytast_Tower.ccbi";
        static constexpr auto HEATH = "ccbEffect/eff_heath.ccbi";
        static constexpr auto HIT_CRITICAL = "ccbEffect/eff_hit_critical.ccbi";
        static constexpr auto HIT_MISS = "ccbEffect/eff_hit_miss.ccbi";
        static constexpr auto HPBAR = "ccbEffect/eff_hpbar.ccbi";
        static constexpr auto HPBAR_BOSS = "ccbEffect/eff_hpbar_boss.ccbi";
        static constexpr auto HPBAR_MONSTER = "ccbEffect/eff_hpbar_monster.ccbi";
        static constexpr auto MONEY = "ccbEffect/eff_qian.ccbi";
        static constexpr auto MONEY_EX = "ccbUI/eff_nextwave_gold.ccbi";
        static constexpr auto SHADOW_MONSTER = "ccbEffect/eff_shadow_monster.ccbi";
        static constexpr auto TARGET = "ccbEffect/eff_target.ccbi";
    };

    /// Screens, panels, cells and widgets.
    struct UI {
        static constexpr auto ACHIEVEMENT = "ccbUI/ACHIEVEMENT.ccbi";
        static constexpr auto ACTIVITY_RESULT = "ccbUI/ACTIVITY_RESULT.ccbi";
        static constexpr auto ACTIVITY_STAGE = "ccbUI/ACTIVITY_STAGE.ccbi";
        static constexpr auto ACTIVITY_STAGE_TAB = "ccbUI/ACTIVITY_STAGE_TAB.ccbi";
        static constexpr auto AGAIN = "ccbUI/gamebattle_again.ccbi";
        static constexpr auto BAR_LEVEL = "UI/UpGradeBar/UpGradeBar.ExportJson";
        static constexpr auto BAR_LOADING = "UI/LoadingBar/LoadingBar_1.ExportJson";
        static constexpr auto BAR_POWER = "UI/EnergyBar/EnergyBar.ExportJson";
        static constexpr auto BAR_STREAK = "UI/KillBar/KillBar.ExportJson";
        static constexpr auto BATTLEMAIN = "ccbUI/gamebattle_main.ccbi";
        static constexpr auto BATTLEMENU = "ccbUI/gamebattle_menu.ccbi";
        static constexpr auto BLOCKCLEANUP = "ccbUI/Cleanup.ccbi";
        static constexpr auto BOSSWARNING = "ccbEffect/eff_jingbao.ccbi";
        static constexpr auto BOTTOM = "ccbUI/BOTTOM.ccbi";
        static constexpr auto BOX = "ccbUI/message.ccbi";
        static constexpr auto BOX_BOUGHT = "ccbUI/buy_item_tab4.ccbi";
        static constexpr auto BOX_GAIN = "ccbUI/Buy_item_message.ccbi";
        static constexpr auto BOX_LINES = "ccbUI/mailmessage.ccbi";
        static constexpr auto BOX_REWARD = "ccbUI/message_shop.ccbi";
        static constexpr auto CHANGETOWER = "ccbUI/ChangeTower.ccbi";
        static constexpr auto CHANGETOWER_TAB = "ccbUI/CHANGETOWER_TAB.ccbi";
        static constexpr auto CHANGETOWER_TAB2 = "ccbUI/CHANGETOWER_TAB2.ccbi";
        static constexpr auto CHARACTER_EQUIP = "ccbUI/CHARACTER_EQUIP.ccbi";
        static constexpr auto CHARACTER_EQUIP_TAB = "ccbUI/CHARACTER_EQUIP_TAB.ccbi";
        static constexpr auto CHARACTER_MAIN = "ccbUI/CHARACTER_MAIN.ccbi";
        static constexpr auto CHARACTER_TIPS = "ccbUI/CHARACTER_TIPS.ccbi";
        static constexpr auto CONDITION = "ccbUI/gamebattle_condition.ccbi";
        static constexpr auto CONSOLE = "UI/GMControlUI/GMControlUI.ExportJson";
        static constexpr auto CONTENT = "ccbUI/Content.ccbi";
        static constexpr auto CREATEUSER = "ccbUI/CREATEUSER.ccbi";
        static constexpr auto DAILYTASK = "ccbUI/DAILYTASK.ccbi";
        static constexpr auto DAILYTASK1 = "ccbUI/DAILYTASK1.ccbi";
        static constexpr auto DAILYTASK2 = "ccbUI/DAILYTASK2.ccbi";
        static constexpr auto DEPOT_BAG = "ccbUI/DEPOT_BAG.ccbi";
        static constexpr auto DEPOT_EQUIPMENT = "ccbUI/depot_equipment.ccbi";
        static constexpr auto DEPOT_TAB1 = "ccbUI/DEPOT_TAB1.ccbi";
        static constexpr auto DEPOT_TAB2 = "ccbUI/DEPOT_TAB2.ccbi";
        static constexpr auto FEED_BACK = "ccbUI/FEED_BACK.ccbi";
        static constexpr auto FerverBar = "UI/FerverBar/FerverBar.ExportJson";
        static constexpr auto FEVER = "ccbUI/FEVER.ccbi";
        static constexpr auto FORGE = "ccbUI/Hecheng.ccbi";
        static constexpr auto FRIEND_INFO = "ccbUI/FRIEND_INFO.ccbi";
        static constexpr auto HANDBOOK = "ccbUI/HANDBOOK.ccbi";
        static constexpr auto HANDBOOK_CHARACTER_PANEL = "ccbUI/HANDBOOK_CHARACTER_PANEL.ccbi";
        static constexpr auto HANDBOOK_CHARACTER_TAB = "ccbUI/HANDBOOK_CHARACTER_TAB.ccbi";
        static constexpr auto HANDBOOK_DETAIL = "ccbUI/HANDBOOK_DETAIL.ccbi";
        static constexpr auto HANDBOOK_TAB_BG = "ccbUI/HANDBOOK_TAB_BG.ccbi";
        static constexpr auto HANDBOOK_TAB_EQUIP = "ccbUI/HANDBOOK_TAB_EQUIP.ccbi";
        static constexpr auto HANDBOOK_TAB_ITEM = "ccbUI/HANDBOOK_TAB_ITEM.ccbi";
        static constexpr auto HANDBOOK_TAB_MONSTER = "ccbUI/HANDBOOK_TAB_MONSTER.ccbi";
        static constexpr auto HANDBOOK_TAB_TOWER = "ccbUI/HANDBOOK_TAB_TOWER.ccbi";
        static constexpr auto HELP = "ccbUI/Sethelp.ccbi";
        static constexpr auto HELP_BUTTON = "ccbUI/Sethelp_button.ccbi";
        static constexpr auto ICON = "ccbUI/ICON.ccbi";
        static constexpr auto LEVELCLOUD = "ccbUI/LEVELCLOUD.ccbi";
        static constexpr auto LEVELMAP = "ccbUI/LEVELMAP.ccbi";
        static constexpr auto LEVELMAP_AVATAR = "ccbUI/LEVELMAP_AVATAR.ccbi";
        static constexpr auto LEVELMAP_BUTTON = "ccbUI/LEVELMAP_BUTTON.ccbi";
        static constexpr auto LEVELMAP_MODE = "ccbUI/levelmap_mode.ccbi";
        static constexpr auto LEVELSTART = "ccbUI/LEVELSTART.ccbi";
        static constexpr auto LianSha = "ccbUI/LianSha.ccbi";
        static constexpr auto LOADING = "ccbUI/loading.ccbi";
        static constexpr auto LOGIN = "ccbUI/login_3.ccbi";
        static constexpr auto LOSE = "ccbUI/LOSE.ccbi";
        static constexpr auto MAIL_MAIN = "ccbUI/MAIL_MAIN.ccbi";
        static constexpr auto MAIL_TAB = "ccbUI/MAIL_TAB.ccbi";
        static constexpr auto MAIN = "ccbUI/MAIN.ccbi";
        static constexpr auto MAIN_TAB1 = "ccbUI/MAIN_TAB1.ccbi";
        static constexpr auto NOVICE_PACK = "ccbUI/NOVICE_PACK.ccbi";
        static constexpr auto OPTION = "ccbUI/OPTION.ccbi";
        static constexpr auto OPTION_ABOUT2 = "ccbUI/OPTION_ABOUT2.ccbi";
        static constexpr auto OPTION_HELP = "ccbUI/OPTION_HELP.ccbi";
        static constexpr auto OPTION_MAIN = "ccbUI/OPTION_MAIN.ccbi";
        static constexpr auto PVP_INFO = "ccbUI/PVP_INFO.ccbi";
        static constexpr auto PVP_MSG = "ccbUI/PVP_MSG.ccbi";
        static constexpr auto PVP_SHOP_BASE = "ccbUI/PVP_SHOP_BASE.ccbi";
        static constexpr auto PVP_SHOP_ITEM = "ccbUI/PVP_SHOP_ITEM.ccbi";
        static constexpr auto PVP_TRAINING = "ccbUI/PVP_LegionUP_3.ccbi";
        static constexpr auto PVPHPBAR = "UI/PVPHPBAR/PVPHPBAR.ExportJson";
        static constexpr auto PVPLEGION = "ccbUI/PVPLEGION.ccbi";
        static constexpr auto PVPMAIN = "ccbUI/PVPMAIN.ccbi";
        static constexpr auto PVPMAIN_TAB = "ccbUI/PVPMAIN_TAB.ccbi";
        static constexpr auto PVPPANEL = "ccbUI/PVPPANEL.ccbi";
        static constexpr auto PVPRESULT1 = "ccbUI/settlement_pvp.ccbi";
        static constexpr auto PVPRESULT2 = "ccbUI/settlement_pvpLose.ccbi";
        static constexpr auto PVPREWARD = "ccbUI/PVPREWARD.ccbi";
        static constexpr auto Raid = "ccbUI/Raid.ccbi";
        static constexpr auto RAID_DROPS = "ccbUI/Raid_drop_tab.ccbi";
        static constexpr auto RAID_HEAD = "ccbUI/Raid_head_tab.ccbi";
        static constexpr auto RAID_SUM = "ccbUI/Raid_tab1.ccbi";
        static constexpr auto Rank = "ccbUI/Rank.ccbi";
        static constexpr auto RankItem = "ccbUI/RankItem.ccbi";
        static constexpr auto RESULT_1_TAB1 = "ccbUI/RESULT_1_TAB1.ccbi";
        static constexpr auto RESULT_infinity = "ccbUI/RESULT_infinity.ccbi";
        static constexpr auto RESULT_infinity2 = "ccbUI/RESULT_infinity2.ccbi";
        static constexpr auto RESULT_NEW_1 = "ccbUI/settlementNew_1.ccbi";
        static constexpr auto RESULT_NEW_2 = "ccbUI/settlementNew_2.ccbi";
        static constexpr auto REWARD = "ccbUI/REWARD.ccbi";
        static constexpr auto REWARD_LOGIN = "ccbUI/REWARD_LOGIN.ccbi";
        static constexpr auto SERIALKILL = "ccbUI/gamebattle_bonus.ccbi";
        static constexpr auto SHARE_UNLOCK2 = "ccbUI/SHARE_UNLOCK2.ccbi";
        static constexpr auto SHOP = "ccbUI/SHOP.ccbi";
        static constexpr auto SHOP_POWER_PACK = "ccbUI/Shop_package.ccbi";
        static constexpr auto SHOP_TAB = "ccbUI/SHOP_TAB.ccbi";
        static constexpr auto SHOP_TIMER = "ccbUI/SHOP_TIMER.ccbi";
        static constexpr auto SHOP_TIMER_TAB = "ccbUI/SHOP_TIMER_TAB.ccbi";
        static constexpr auto SOON = "ccbUI/soon.ccbi";
        static constexpr auto Tower = "ccbUI/Tower.ccbi";
        static constexpr auto TOWERSELL = "ccbUI/gamebattle_towersell_2.ccbi";
        static constexpr auto TOWERSELLBTN = "ccbUI/gamebattle_towersell_sellbutton.ccbi";
        static constexpr auto TOWERUPBTN = "ccbUI/gamebattle_towersell_upgradebutton.ccbi";
        static constexpr auto Treasure = "ccbUI/Treasure.ccbi";
        static constexpr auto TreasureNew1 = "ccbUI/TreasureNew1.ccbi";
        static constexpr auto TreasureNew2 = "ccbUI/TreasureNew2.ccbi";
        static constexpr auto TreasureReward1 = "ccbUI/TreasureReward1.ccbi";
        static constexpr auto TreasureReward10 = "ccbUI/TreasureReward10.ccbi";
        static constexpr auto VICTORY = "ccbUI/VICTORY.ccbi";
        static constexpr auto VIEW_BUY = "ccbUI/VIEW_BUY.ccbi";
        static constexpr auto VIEW_EQUIP = "ccbUI/VIEW_EQUIP.ccbi";
        static constexpr auto VIEW_MATERIAL = "ccbUI/VIEW_MATERIAL.ccbi";
        static constexpr auto VIEW_SKILL = "ccbUI/VIEW_SKILL.ccbi";
        static constexpr auto VIEW_TOWER = "ccbUI/VIEW_TOWER.ccbi";
        static constexpr auto WORLDRANK_REWARD = "ccbUI/WORLDRANK_REWARD.ccbi";

        /// By the level's TollgateTap, from 1 on.
        static std::string LEVELMAP_BUTTON_TAB(int tap) {
            return text("ccbUI/LEVELMAP_BUTTON_TAB_", tap, ".ccbi");
        }
        /// What a page of a lesson shows.
        static std::string HELP_PICTURE(const char* picture) {
            return text("ccbUI/Sethelp/", picture, ".ccbi");
        }
        /// By the number of heroes that can be built, 1 to 5.
        static std::string TOWERBUILD(size_t heroes) { return text("ccbUI/towerbuild_", heroes, ".ccbi"); }
        /// By what comes: 1 ground, 2 flying, 3 stealth, 4 boss.
        static std::string NEXTWAVE(int kind) { return text("ccbUI/NEXTWAVE_", kind, ".ccbi"); }
    };
};

#include "checker/Checker.h"

#include "compiler/MapRules.h"
#include "engine/Engine.h"
#include "engine/Label.h"
#include "engine/Layout.h"
#include "engine/Sprite.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "tables/LevelMap.h"
#include "tables/NameSigns.h"
#include "tables/Prizes.h"
#include "tables/References.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"

namespace {
const std::string LINE(58, '*');

bool isSet(const std::string& value) { return value.size() > 1; }

bool hasMap(int level) { return engine().files.exists(mapFile(level)); }
/// Some maps are drawn before there are waves.
bool hasBattles(int level) { return hasMap(level) && (isPlayed(level) || isEndlessLevel(level)); }
}

Checker::Checker(std::function<void(const std::string&)> print) : mPrint(std::move(print)) {
    for (const char* atlas :
         {"ui/icn_material", "ui/towerAtlas", "ui/CommonIcon", "ui/Nshop", "ui/target", "ui/Monsterskills",
          "killprop", "level1/obstacle", "level2/obstacle", "level3/obstacle", "level20000/obstacle"})
        engine().frames.load(text(atlas, ".plist"));
}

void Checker::log(const std::string& line) {
    mPrint(line);
    writeFile(engine().files.writable("log"), line);
}

void Checker::complain(const std::string& line) {
    log(line);
    if (std::ranges::find(mComplaints, line) == mComplaints.end()) mComplaints.push_back(line);
}

void Checker::must(bool holds, const std::string& message) const {
    if (!holds) throw std::runtime_error(message);
}

void Checker::mustBeEffect(const std::string& id, const std::string& message) const {
    must(tables().MonsterEffectCsv.find(id), message);
}

void Checker::run() {
    const struct {
        std::vector<std::string> headings;
        void (Checker::*check)();
    } steps[] = {
        {{"***********************Start Check***************************", LINE, LINE,
          "start check BlockInteraction"},
         &Checker::checkInteractions},
        {{LINE, "start check monster"}, &Checker::checkMonsters},
        {{LINE, "start check Effect"}, &Checker::checkEffects},
        {{LINE, LINE, "start check AfterSkill"}, &Checker::checkZones},
        {{LINE, LINE, "start check block"}, &Checker::checkObstacles},
        {{LINE, LINE, "start check tool"}, &Checker::checkTools},
        {{LINE, LINE, "start check fate"}, &Checker::checkBonds},
        {{LINE, "start check towerSkill", "start check Tower"}, &Checker::checkTowers},
        {{"start check Equip", "start check towerSkill"}, &Checker::checkEquipment},
        {{LINE, "start check worldMapBlock", "no obstacles on the world map", LINE, "start check tollgate"},
         &Checker::checkLevels},
        {{LINE, "***********************End Check***************************"}, &Checker::checkBattles},
    };
    try {
        for (const auto& [headings, check] : steps) {
            for (const std::string& heading : headings) log(heading);
            (this->*check)();
        }
    } catch (const std::exception& error) {
        const std::string line(40, '-');
        for (const std::string& each : {line, std::string(error.what()), line}) mPrint(each);
        mComplaints.emplace_back(error.what());
    }
}

// --- What every step needs ---

Ref<Armature> Checker::build(const std::string& file, const std::string& name) {
    mFigure = name;
    if (!engine().armatures.load(file) || !engine().armatures.exists(name))
        complain(text("armature:", name, " is missing in ", file));
    return make<Armature>(name);
}

void Checker::play(Armature& armature, const std::string& animation) {
    if (!armature.hasAnimation(animation)) return complain(text(mFigure, ", no movement:", animation));
    armature.play(animation);
}

void Checker::showFrame(const std::string& name) {
    log("photo:" + name);
    if (!engine().frames.exists(name)) complain("no picture:" + name);
}

void Checker::checkEvents(const Ref<Armature>& armature, const std::string& animation,
                          std::vector<std::string> expected, const std::string& head) {
    const bool isFirst = animation.empty();
    if (armature->animations().empty() || (!isFirst && !armature->hasAnimation(animation)))
        return complain(text(head, ", no movement:", animation));
    struct Event {
        std::string name, place;
    };
    const auto found = std::make_shared<std::vector<Event>>();
    armature->onFrame([found](Bone& bone, const std::string& event, int, int frame) {
        found->push_back({event, text(" bone:", bone.name(), ", frame:", frame)});
    });
    engine().director.scene().add(armature);
    isFirst ? armature->play(0) : armature->play(animation);
    ++mPlaying;
    // Set only now: the start is no end.
    armature->onMovement([=, this, figure = mFigure](Armature& played, Movement, const std::string& name) {
        played.onMovement({});
        played.remove();
        --mPlaying;
        auto left = *found;
        for (const std::string& event : expected) {
            const auto place = std::ranges::find(left, event, &Event::name);
            if (place == left.end())
                complain(text(head, ", figure:", figure, ", movement:", name,
                              ", lost frameEvent name is:", event, "."));
            else
                left.erase(place);
        }
        if (isFirst) return;
        for (const auto& [event, place] : left)
            complain(text(head, ", figure:", figure, ",", place, ", movement:", name,
                          std::ranges::count(expected, event) ? ", has one more same frameEvent named:"
                                                              : ", maybe have error frameEvent:",
                          event, "."));
    });
}

// --- Steps ---

void Checker::checkInteractions() {
    for (const ObstacleUnitRow& row : tables().BlockInteraction) {
        log("armature:" + row.ModelID);
        build(row.file(), row.ModelID);
    }
}

void Checker::checkMonsters() {
    for (const MonsterRow& monster : tables().MonsterCsv) {
        if (monster.ModelFile.empty()) {
            complain(text("monster:", monster.ID, ", ", monster.ModelID, " Model File Not Exist"));
            continue;
        }
        log(monster.ModelID);
        const auto figure = build(monster.ModelFile, monster.ModelID);
        std::set<std::string> directions;
        for (const MonsterFacing* facing : {&monster.up, &monster.down, &monster.left, &monster.right})
            directions.insert(facing->suffix);
        for (const MonsterSkillRow* skill : monster.skills()) {
            log("skillID:" + skill->ID);
            for (const auto& [column, animation] : {std::pair("IdleAnimation:", skill->IdleAnimation),
                                                    {"BuffAnimation:", skill->BuffAnimation},
                                                    {"BuffEndAnimation:", skill->BuffEndAnimation}}) {
                if (!isSet(animation)) continue;
                log(column + animation);
                for (const std::string& direction : directions) play(*figure, animation + direction);
            }
            if (isSet(skill->CasterAnimation)) {
                log("CasterAnimation:" + skill->CasterAnimation);
                for (const std::string& direction : directions)
                    checkEvents(make<Armature>(monster.ModelID), skill->CasterAnimation + direction,
                                {"onEffect"},
                                text("in MonsterSkill.csv,skillID:", skill->ID,
                                     ", column name = CasterAnimation", direction));
            }
            const auto checkEffect = [&](const char* column, const std::string& effect) {
                mustBeEffect(effect, text("in MonsterSkill.csv,skillID:", skill->ID,
                                          ", column name = ", column, ":", effect, " is not in effect.csv."));
            };
            if (isSet(skill->CasterFrontEffect)) {
                checkEffect("CasterFrontEffect", skill->CasterFrontEffect);
                mHits.insert(skill->CasterFrontEffect);
            } else if (isSet(skill->CasterBackEffect)) {
                checkEffect("CasterBackEffect", skill->CasterBackEffect);
                mHits.insert(skill->CasterBackEffect);
            }
            if (isSet(skill->TargetEffect)) {
                checkEffect("TargetEffect", skill->TargetEffect);
                if (skill->Type == MonsterSkillType::Summon) mSpawns.insert(skill->TargetEffect);
            }
        }
    }
}

void Checker::checkEffects() {
    for (const EffectRow& effect : tables().MonsterEffectCsv) {
        log("check effectID:" + effect.ID);
        if (isSet(effect.Path)) {
            std::vector<std::string> events;
            if (isSet(effect.SoundEvent)) events.push_back(effect.SoundEvent);
            if (mHits.contains(effect.ID)) events.emplace_back("onEffect");
            if (mSpawns.contains(effect.ID)) events.emplace_back("onSpawn");
            checkEvents(build(effect.file(), effect.Name), "", events,
                        "check effect.csv, effectID:" + effect.ID);
        }
        must(!isSet(effect.SoundEvent) || isSet(effect.Sound),
             text("effectID:", effect.ID,
                  " in effect.csv,if SoundEvent is not nil,then Sound must be not nil,too."));
        if (!isSet(effect.Sound) || engine().files.exists(effect.soundFile())) continue;
        if (engine().files.exists(text("music/sound_effect/", effect.Sound, ".mp3")))
            log(text("But ", effect.Sound, ".mp3 is find in music/sound_effect/.Check effectID:", effect.ID,
                     " in effect.csv,sound name:", effect.Sound, ".mp3 OK."));
        else
            complain(text("effectID:", effect.ID, " in effect.csv,sound name:", effect.Sound,
                          ".mp3 is not exist"));
    }
}

void Checker::checkZones() {
    for (const AfterSkillRow& zone : tables().AfterSkill) {
        log("AfterSkill:" + zone.id);
        for (const auto& [column, effect] :
             {std::pair("effectName", zone.effectName), {"BulletEffect", zone.BulletEffect}})
            if (!effect.empty())
                mustBeEffect(effect, text("check AfterSkill.csv, id:", zone.id, ", column name = '", column,
                                          "' :", effect, " is not in effect.csv."));
    }
}

void Checker::checkObstacles() {
    for (const ObstacleRow& obstacle : tables().BlockCsv) {
        if (obstacle.IsInteractionOrNot != BlockKind::Interactive) continue;
        log("armature:" + obstacle.ModelID);
        const auto figure = build(obstacle.file(), obstacle.ModelID);
        for (const std::string& animation :
             {obstacle.IdleAct, obstacle.CoolingAct, obstacle.TriggerIdle, obstacle.PlayerHitAct})
            if (isSet(animation)) {
                log("movement:" + animation);
                play(*figure, animation);
            }
        if (obstacle.EffectPath1.empty()) continue;
        log("armature:" + obstacle.Animation1);
        build(armatureFile(obstacle.EffectPath1, obstacle.Animation1), obstacle.Animation1);
    }
}

void Checker::checkTools() {
    for (const ToolRow& tool : tables().ToolCsv)
        if (isSet(tool.winEff)) {
            log("armature:" + tool.winEff);
            build(armatureFile(tool.path, tool.winEff), tool.winEff);
        }
}

void Checker::checkBonds() {
    for (const FateRow& bond : tables().fateCsv) {
        const auto check = [&](const char* column, const auto& ids, const auto& table) {
            int number = 0;
            for (const std::string& id : ids) {
                ++number;
                must(id.empty() || table.find(id), text("check Fate.csv, ID:", bond.ID, ",", column, number,
                                                        ":", id, " is not in ", column, ".csv."));
            }
        };
        check("Tower", bond.Tower, tables().TowerCsv);
        check("Equip", bond.Equip, tables().EquipCsv);
    }
}

void Checker::checkTowers() {
    for (const TowerRow& tower : tables().TowerCsv) {
        const std::string folder = text("tower/", tower.Prototype);
        for (const char* atlas : {"/icon.plist", "/equip.plist"}) engine().frames.load(folder + atlas);
        log(tower.ModelID);
        mTowers[tower.Type] = build(tower.ModelFile, tower.ModelID);
        must(tables().TowerCsv.find(tower.Prototype),
             text("check Tower.csv, ID:", tower.ID, ",Prototype:", tower.Prototype, " is not in Tower.csv."));
        int number = 0;
        for (const std::string& bond : tower.Fate) {
            ++number;
            must(bond.empty() || tables().fateCsv.find(bond),
                 text("check Tower.csv, ID:", tower.ID, ",Fate", number, ":", bond, " is not in Fate.csv."));
        }
    }
}

void Checker::checkEquipment() {
    for (const EquipRow& piece : tables().EquipCsv) {
        log("equip:" + piece.ID);
        const TowerSkillRow* const skill = tables().TowerSkillCsv.find(piece.Skill);
        must(skill || !isSet(piece.Skill), text("skill:", piece.Skill, " is not in TowerSkill.csv."));
        if (isSet(piece.WeaponEffectName)) checkWeapon(piece);
        if (isSet(piece.BulletEffectName)) checkBullet(piece);
        showFrame(piece.ModelID);
        if (skill) checkSkill(*skill, piece.Class);
        must(tables().EquipCsv.find(piece.EquipProto), text("check Equip.csv, ID:", piece.ID, ",EquipProto:",
                                                            piece.EquipProto, " is not in Equip.csv."));
    }
}

void Checker::checkWeapon(const EquipRow& piece) {
    log("check equip WeaponEffectName:" + piece.WeaponEffectName);
    mustBeEffect(piece.WeaponEffectName, "WeaponEffectName is not in effect.csv");
    const EffectRow& effect = tables().MonsterEffectCsv.at(piece.WeaponEffectName);
    const auto figure = build(effect.file(), effect.Name);
    log(text("class:", piece.Class));
    const TowerRow& tower = tables().TowerCsv.at(towerID(piece.Class, 1));
    const EquipRow &mainHand = tables().EquipCsv.at(tower.BaseEquip[0]),
                   &offHand = tables().EquipCsv.at(tower.BaseEquip[1]);
    for (int level = 1; level <= 3; ++level)
        for (const std::string& ending : tables().TowerSkillCsv.at(mainHand.Skill).animationEndings()) {
            const std::string animation = weaponAnimation(offHand.doubleAttack(level), ending, level);
            log("check " + animation);
            play(*figure, animation);
        }
}

void Checker::checkBullet(const EquipRow& piece) {
    log("check equip BulletEffectName:" + piece.BulletEffectName);
    mustBeEffect(piece.BulletEffectName, "BulletEffectName is not in effect.csv");
    const EffectRow& effect = tables().MonsterEffectCsv.at(piece.BulletEffectName);
    const auto figure = build(effect.file(), effect.Name);
    for (int level = 1; level <= 3; ++level) {
        log(text("check bullet_", level));
        play(*figure, text("bullet_", level));
    }
}

void Checker::checkSkill(const TowerSkillRow& skill, int type) {
    log("skill:" + skill.SkillID);
    log("AttackAnimation:" + skill.AttackAnimation);
    log(text("Class:", type));
    log(text("AttackAnimationUpAndDown:", skill.AttackAnimationUpAndDown));
    for (const std::string& ending : skill.animationEndings())
        play(*mTowers.at(type), skill.AttackAnimation + ending);
    if (!skill.AttackEffect.empty()) {
        const EffectRow* const effect = tables().MonsterEffectCsv.find(skill.AttackEffect);
        must(effect && !effect->Name.empty(),
             text("in TowerSkill.csv,SkillID:", skill.SkillID, ",AttackEffect:", skill.AttackEffect,
                  ", is not in effect.csv or column name = 'Name' is nil."));
    }
    if (!skill.BulletEffect.empty())
        mustBeEffect(skill.BulletEffect, text("in TowerSkill.csv,SkillID:", skill.SkillID,
                                              ",BulletEffect:", skill.BulletEffect, " is not in effect.csv"));
    showFrame(skill.SkillFile);
}

void Checker::checkLevels() {
    for (const TollgateRow& each : tables().TollgateScv) {
        const int level = each.ID;
        if ((!isNormalLevel(level) && !isHardLevel(level)) || (!isPlayed(level) && !hasMap(level))) continue;
        for (const WaveRow& row : tables().WaveCsv.find(level)) {
            const MonsterGroupRow* const group = tables().MonsterGroupCsv.find(row.Name);
            const std::string head = text("tollgate:", level, ",waveName:", row.Name);
            must(group, head + " is not in MonsterGroup.csv.");
            for (const MonsterRun& run : group->runs)
                if (!run.id.empty() && !tables().MonsterCsv.find(run.id))
                    complain(text(head, ".", run.id, "is not in monster.csv."));
        }
        checkMap(level);
    }
}

void Checker::checkMap(int level) {
    const std::string file = engine().files.find(mapFile(level));
    const auto json = readFile(file);
    must(json.has_value(), text("tollgate:", level, " has no map"));
    const LevelMap map(*json, file);
    std::set<int> road, rails;
    for (const auto& path : map.paths) road.insert(path.begin(), path.end());
    for (int number = 1; map.rails.contains(number); ++number)
        rails.insert(map.rails.at(number).begin(), map.rails.at(number).end());
    for (const auto& [number, rail] : map.rails) road.insert(rail.begin(), rail.end());

    for (const auto& [cell, content] : map.cells) {
        const auto mustHold = [&](bool holds, const auto&... message) {
            must(holds, text("tollgate:", level, ",filename:", file, ", ", message..., ". grid.x:", cell % 10,
                             ", gird.y:", cell / 10));
        };
        const bool isCart = content.hasCart();
        bool isGround = !road.contains(cell) && cell / 10 > 1 && cell / 10 < MAP_ROWS;
        if (isCart) {
            mustHold(rails.contains(cell), "Block:", content.Block,
                     ", the rail is not be set on the PATH_GU gird");
            isGround = true;
        } else if (!content.Block.empty()) {
            mustHold(isGround, "Block:", content.Block, " is be set on the road");
        }
        if (!content.Grid.empty()) mustHold(isGround, "Grid:", content.Grid, " is be set on the road");
        if (!content.Grid.empty() || !content.Tower) continue;
        const MapTower& tower = *content.Tower;
        mustHold(isGround, "sealTowerID:", tower.ID, " is be set on the road");
        mustHold(tables().TowerCsv.find(tower.ID), "sealTowerID:", tower.ID, " is not in Tower.csv");
        mustHold(tower.Level >= 1, "sealTowerID:", tower.ID, " tower level can't be less than 1");
        mustHold(tower.Level <= 3, "sealTowerID:", tower.ID, " tower level can't be greater than 3");
        for (const auto& [slot, id] :
             {std::pair("Head", tower.Head), {"MainHand", tower.MainHand}, {"OffHand", tower.OffHand}})
            mustHold(tables().EquipCsv.find(id), "sealTowerID:", tower.ID, ", ", slot, " equipID:", id,
                     " is not in equip.csv");
    }
}

void Checker::checkBattles() {
    if (config().UnlockTollgate != lastNormalLevel())
        complain(text("the map ends at level ", config().UnlockTollgate, " instead of ", lastNormalLevel()));
    // The map shows whole worlds.
    const auto map = load(CCBResource::UI::LEVELMAP_BUTTON);
    for (int level = 1; level <= worldOf(lastNormalLevel()) * LEVELS_OF_A_WORLD; ++level)
        if (!map->find(text("Level", level))) complain(text("the map has no place for level ", level));
    // The menus open a mode when its first level does.
    for (const auto& [first, opens] : {std::pair(2001, OPENS_HARD_MODE), {20001, OPENS_EVENTS}})
        if (tables().TollgateScv.at(first).levelsToClear().front() != opens - 1)
            complain(text("level ", first, " does not open with its mode, on level ", opens));
    // The shop sells the tools of battles from their lessons on.
    for (const GoodsRow& goods : tables().NormalShop)
        if (const ToolRow* tool = tables().ToolCsv.find(goods.ToolsID)) {
            const int lesson = tool->toolType == ToolType::Slow     ? GIVES_SLOW_TOOL
                               : tool->toolType == ToolType::Freeze ? GIVES_ICE_TOOL
                                                                    : 0;
            if (goods.UnLock != lesson)
                complain(text(goods.ID, " is sold from level ", goods.UnLock, " on instead of ", lesson));
        }
    for (const TollgateRow& level : tables().TollgateScv) {
        if (!hasBattles(level.ID)) continue;
        const auto file = engine().files.find(mapFile(level.ID));
        const LevelMap places(*readFile(file), file);
        for (const std::string& fault : mapFaults(level.ID, places))
            complain(text("level ", level.ID, ": ", fault));
        for (const auto& [cell, content] : places.cells)
            if (const ObstacleRow* obstacle = tables().BlockCsv.find(content.Block);
                obstacle && isSet(obstacle->ModelID) && obstacle->IsInteractionOrNot == BlockKind::Plain
                && !engine().frames.exists(obstacle->ModelID))
                complain(text("level ", level.ID, ": no picture ", obstacle->ModelID));
    }
    checkNames();
    checkSigns();
}

void Checker::checkSigns() {
    const Font& font = engine().fonts.font(Label::FONT);
    for (const auto& [first, last] : NAME_SIGNS)
        for (char32_t sign = first; sign <= last; ++sign)
            if (!engine().fonts.covers(font, {&sign, 1}))
                complain(text("names may have the sign ", uint32_t(sign), ", which the font lacks"));
    const Tables& all = tables();
    for (const TextTable* table :
         {&all.LangHintCsv, &all.LangEquipCsv, &all.LangTowerCsv, &all.LangMonsterCsv,
          &all.LangAchievementCsv, &all.LangTaskCsv, &all.LangMaterialCsv, &all.LangOtherCsv})
        for (const std::string_view key : table->keys())
            for (const char* language : {"CN", "EN"})
                if (!engine().fonts.covers(font, decodeUtf8(table->find(key, language).value_or(""))))
                    complain(text(table->name(), ": ", key, " has signs that the font lacks"));
}

/// All columns that name something which battles, rewards or shops then look up. A cell may hold a list.
void Checker::checkNames() {
    for (const std::string& row : missingRows(tables())) complain(row);

    const auto isItem = [](const std::string& id) { return kindOf(id) != PrizeKind::None; };
    const auto isMusic = [](const std::string& id) {
        return engine().files.exists(text("music/", id, ".mp3"));
    };
    const auto isPicture = [](const std::string& id) { return engine().frames.exists(id); };
    const auto isTower = [](const std::string& id) { return toNumber(id) || tables().TowerCsv.find(id); };
    const auto check = [&](const auto& table, const char* what, const auto& exists, const auto& namesOf) {
        for (const auto& row : table)
            for (const auto& [column, cell] : namesOf(row))
                for (const std::string& name : splitAll(cell, ';'))
                    if (isSet(name) && !exists(name))
                        complain(text(table.name(), ": ", column, " names the ", what, " ", name,
                                      ", which is missing"));
    };
    using Names = std::vector<std::pair<const char*, std::string>>;
    const Tables& all = tables();

    check(all.TowerCsv, "picture", isPicture, [](const TowerRow& row) {
        return Names{{"IconTower", row.IconTower}};
    });
    check(all.TowerPieces, "picture", isPicture, [](const TowerPieceRow& row) {
        return Names{{"ModelID", row.ModelID}};
    });
    check(all.EquipCsv, "picture", isPicture, [](const EquipRow& row) {
        return Names{{"ItemShow", row.ItemShow}};
    });
    check(all.Material, "picture", isPicture, [](const MaterialRow& row) {
        return Names{{"ModelID", row.Type == MaterialType::Generic ? row.ModelID : ""}};
    });
    check(all.ToolCsv, "picture", isPicture, [](const ToolRow& row) { return Names{{"photo", row.photo}}; });
    check(all.TollgateDrop, "picture", isPicture, [](const TollgateDropRow& row) {
        return Names{{"ModelID", row.IsPieces == DropKind::Other ? row.ModelID : ""}};
    });
    check(all.MissionCsv, "picture", isPicture, [](const MissionRow& row) {
        return Names{{"picture", row.picture}};
    });
    check(all.BonusCsv, "picture", isPicture, [](const BonusRow& row) {
        return Names{{"picture", row.picture}};
    });
    check(all.KillPropCsv, "picture", isPicture, [](const KillPropRow& row) {
        return Names{{"ModelID", row.ModelID}};
    });
    check(all.MonsterSkillCsv, "picture", isPicture, [](const MonsterSkillRow& row) {
        return Names{{"Icon", row.Icon}};
    });
    for (const auto* shop : {&all.NormalShop, &all.SalesShop})
        check(*shop, "picture", isPicture, [](const GoodsRow& row) { return Names{{"Image", row.Image}}; });

    check(all.TowerCsv, "voice", isMusic, [](const TowerRow& row) {
        Names names;
        for (const char* line : {"_levelup_1", "_levelup_2", "_standby", "_bye"})
            names.emplace_back("ModelID", row.ModelID + line);
        return names;
    });
    check(all.TollgateScv, "music", isMusic, [](const TollgateRow& row) {
        return !hasBattles(row.ID) ? Names()
                                   : Names{{"MusicID", row.MusicID}, {"BossMusicID", row.BossMusicID}};
    });

    check(all.TollgateScv, "hero", isTower, [](const TollgateRow& row) {
        Names names;
        for (const auto* cells : {&row.MissionProp1, &row.MissionProp2, &row.BonusesProp1, &row.BonusesProp2})
            for (const std::string& cell : *cells) names.emplace_back("an objective", cell);
        return names;
    });
    check(all.TollgateScv, "item", isItem, [](const TollgateRow& row) {
        Names names;
        for (const TollgateRow::SweepItem& item : row.sweepItems())
            names.emplace_back("SweepDrop", item.tool);
        for (const std::string& drop : row.NormalDrop)
            if (!drop.starts_with("Gold")) names.emplace_back("NormalDrop", drop);
        return names;
    });

    const auto checkPrizes = [&](const AnyTable& table, const Prizes& prizes) {
        for (const Prize& prize : prizes)
            if (!isItem(prize.id))
                complain(text(table.name(), " gives the item ", prize.id, ", which is missing"));
    };
    const auto checkAll = [&](const auto&... tables) {
        (std::ranges::for_each(tables, [&](const auto& row) { checkPrizes(tables, prizesOf(row)); }), ...);
    };
    checkAll(all.ShopPackageCsv, all.NormalShop, all.SalesShop, all.GiftPackCsv, all.PvpRank,
             all.EndlessRank);
    for (const TaskRow& row : all.TaskCsv) checkPrizes(all.TaskCsv, prizesOf(row.reward));
    for (const DailyRewardRow& row : all.DailyRewardCsv)
        checkPrizes(all.DailyRewardCsv, prizesOf(row.reward));
    for (const AchievementRow& row : all.AchievementCsv)
        checkPrizes(all.AchievementCsv, prizesOf(row.reward));
    for (const ActiveRewardRow& row : all.ActiveRewardCsv)
        for (const Reward& reward : row.rewards) checkPrizes(all.ActiveRewardCsv, prizesOf(reward));
    for (const BonusRow& row : all.BonusCsv) checkPrizes(all.BonusCsv, {prizeOf(row)});
}

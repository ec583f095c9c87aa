#include "tools/journey/Team.h"

#include "src/account/PlayerAccount.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"

namespace {
// --- Equipment ---

std::string makePiece(Session& session, const std::string& id);

/// Turns a piece into the target, after making those that this uses up.
bool forge(Session& session, const std::string& tower, const std::string& uuid, const EquipRow& target) {
    std::vector<std::string> usedUp;
    for (const EquipInput& input : std::span(target.inputs).subspan(1)) {
        if (input.kind != EquipInput::Equipment) continue;
        for (int i = 0; i < input.count; ++i) {
            std::string other;
            for (const Equip* piece : account().equip.getEquipsByID(input.id))
                if (piece->UUID != uuid && !std::ranges::count(usedUp, piece->UUID)) other = piece->UUID;
            if (other.empty()) other = makePiece(session, input.id);
            if (other.empty()) return false;
            usedUp.push_back(other);
        }
    }
    return bool(session.ask(&Endpoints::combine, tower, uuid, target.ID, usedUp));
}

/// A stored piece of this id out of lesser ones; returns its uuid, or nothing.
std::string makePiece(Session& session, const std::string& id) {
    const EquipRow& row = tables().EquipCsv.at(id);
    if (!row.inputs[0].count) return "";
    const std::vector<const Equip*> bases = account().equip.getEquipsByID(row.inputs[0].id);
    const std::string base = bases.empty() ? makePiece(session, row.inputs[0].id) : bases[0]->UUID;
    return !base.empty() && forge(session, "", base, row) ? base : "";
}

bool advanceEquipment(Session& session, const TowerRecord& tower) {
    for (const Equip& piece : tower.mEquips) {
        if (!piece.needShowCombineEffect()) continue;
        const std::string uuid = piece.UUID;
        for (const EquipRow* target : piece.csv->targets())
            if (forge(session, tower.ID, uuid, *target)) return true;
    }
    return false;
}

void wearBest(Session& session, const TowerRecord& tower) {
    for (int slot = 1; slot <= 3; ++slot)
        if (const Equip* best = tower.getBestEquip(slot))
            session.ask(&Endpoints::replaceEquipment, tower.ID,
                        std::string(tower.mEquips[size_t(slot) - 1].UUID), std::string(best->UUID));
}

/// Oil goes to the piece that has learnt least.
bool oil(Session& session) {
    const PlayerData& player = account().player;
    const TowerRecord* neediest = nullptr;
    const Equip* piece = nullptr;
    for (const TowerRecord* tower : player.getMainTowerTeam())
        for (const Equip& worn : tower->mEquips)
            if (experienceRoom(worn.exp, tower->upgradeLevel) && (!piece || worn.exp < piece->exp))
                neediest = tower, piece = &worn;
    if (!piece) return false;
    for (const auto& [id, count] : player.toolsNumber)
        if (count && tables().ToolCsv.at(id).isOil())
            return bool(session.ask(&Endpoints::upgradeEquipment, neediest->ID, std::string(piece->UUID),
                                    std::map<std::string, int>{{id, 1}}));
    return false;
}

// --- Heroes ---

void recruit(Session& session) {
    for (const TowerPieceRow& piece : tables().TowerPieces) {
        const TowerRow* const tower = tables().TowerCsv.find(piece.Compose);
        if (tower && tower->MadeUp && !account().player.hasCategoryOfTower(piece.Compose)
            && account().player.getTowerPieceCount(piece.ID) >= tower->MadeUp)
            session.ask(&Endpoints::composeTower, piece.Compose);
    }
}

void promote(Session& session) {
    for (const auto& [id, tower] : account().player.towers)
        while (tower.canAdvance() == AdvanceCheck::Possible) session.ask(&Endpoints::characterAdvance, id);
}

/// The five who are the strongest once they are all trained alike. After every second defeat the last of them
/// makes room for the next one.
void chooseTeam(Session& session, int defeats) {
    const PlayerData& player = account().player;
    std::vector<const TowerRecord*> heroes;
    for (const auto& [id, tower] : player.towers) heroes.push_back(&tower);
    if (heroes.size() < 5) return;
    const auto promise = [&](const TowerRecord* tower) {
        return TowerRecord(tower->csv->ID, player.mLevel, tower->mEquips).battlePower();
    };
    std::ranges::stable_sort(heroes, std::greater(), promise);
    std::swap(heroes[4], heroes[4 + size_t(defeats / 2) % (heroes.size() - 4)]);
    std::vector<std::string> team;
    for (size_t i = 0; i < 5; ++i) team.push_back(heroes[i]->ID);
    const bool stands = std::ranges::all_of(player.getMainTowerTeam(), [&](const TowerRecord* tower) {
        return std::ranges::count(team, tower->ID);
    });
    if (!stands || player.getMainTowerTeam().size() < 5) session.ask(&Endpoints::changeTower, team);
}

/// Gold goes to the hero with the lowest level.
bool raise(Session& session) {
    const PlayerData& player = account().player;
    const std::vector<const TowerRecord*> team = player.getMainTowerTeam();
    const TowerRecord* const lowest =
        *std::ranges::min_element(team, {}, [](const TowerRecord* tower) { return tower->upgradeLevel; });
    return lowest->canUpgrade(player.mGold) == UpgradeCheck::Possible
           && session.ask(&Endpoints::characterUpgrade, lowest->ID, 1);
}

// --- Wishes ---

/// Adds what is missing of these inputs of a recipe, which may name one twice, and for making them.
void wish(std::set<std::string>& wanted, std::span<const EquipInput> inputs, const HeldInputs& held) {
    for (const EquipInput& input : inputs) {
        int needed = 0;
        for (const EquipInput& same : inputs) needed += same.id == input.id ? same.count : 0;
        if (held(input) >= needed) continue;
        wanted.insert(input.id);
        if (input.kind == EquipInput::Equipment) wish(wanted, tables().EquipCsv.at(input.id).inputs, held);
    }
}
}

std::set<std::string> wishes() {
    std::set<std::string> wanted;
    const auto wishPromotion = [&](const TowerRecord& tower) {
        if (!tower.csv->UpgradeTower.empty()) wanted.insert(tower.csv->UpgradeMaterial);
    };
    const PlayerData& player = account().player;
    for (const TowerRecord* tower : player.getMainTowerTeam()) wishPromotion(*tower);
    if (wanted.empty())
        for (const auto& [id, tower] : player.towers) wishPromotion(tower);
    for (const TowerRecord* tower : player.getMainTowerTeam())
        for (const Equip& piece : tower->mEquips)
            for (const EquipRow* target : piece.csv->targets())
                wish(wanted, std::span(target->inputs).subspan(1), account().heldInputs(piece));
    return wanted;
}

void growTeam(Session& session, int defeats) {
    recruit(session);
    promote(session);
    chooseTeam(session, defeats);
    for (const TowerRecord* tower : std::as_const(account().player).getMainTowerTeam()) {
        wearBest(session, *tower);
        while (account().tollgate.getLastUnlock() >= OPENS_FORGE && advanceEquipment(session, *tower)) {}
    }
    while (raise(session)) {}
    while (oil(session)) {}
}

std::string describeTeam() {
    std::string lines;
    for (const TowerRecord* tower : std::as_const(account().player).getMainTowerTeam()) {
        lines += text(tower->csv->ID, " level ", tower->upgradeLevel, ", pieces ",
                      account().player.getTowerPieceCount(tower->csv->UpgradeMaterial), " of ",
                      tower->csv->UpgradeMaterialNumbers);
        for (const Equip& piece : tower->mEquips)
            lines += text(", ", piece.csv->ID, " level ", piece.level());
        lines += '\n';
    }
    return lines;
}

// A running match becomes a record.
#include <algorithm>

#include "bridge/Operation.h"
#include "bridge/save/TowerKeys.h"
#include "models/game/GameModel.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/TowerLifeModels.h"
#include "player/MapSaveDataModel.h"
#include "simulation/abilities/Economy.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/powers/PowerManager.h"
#include "simulation/projectiles/Drops.h"
#include "simulation/rules/GameModeRules.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"

namespace bridge {

using namespace player;

namespace {

// By id, so a tower comes before those that it made.
std::vector<TowerHandle> TowersToSave(const VistaToSimulation& bridge) {
    std::vector<TowerHandle> towers = bridge.GetAllTowers();
    std::erase_if(towers, [](const TowerHandle& tower) {
        if (tower->GetSimTower()->Outer()) return true;  // comes back with the definition of that one
        // By what it is, not by what an ability has turned it into for a while.
        return tower->Root()->isSubTower && !tower->Root()->GetChild<SavedSubTowerModel>();
    });
    // The ids are later collected in this order, and the binary searches in IfSaved and
    // Writer::IsSaved work only on an ascending list.
    std::ranges::sort(towers, {}, &TowerToSimulation::id);
    return towers;
}

// Keeps a reference only if its target is in the record too. With saved ids 3, 7 and 9, 7 stays 7
// and 8 becomes -1. The ids must be ascending.
int IfSaved(int towerId, std::span<const int> savedIds) {
    return std::ranges::binary_search(savedIds, towerId) ? towerId : -1;
}

// What wears off is not saved. Were its look saved, a tower would come back in it for good.
Text LastingLook(const TowerToSimulation& tower) {
    // A mutator with removeAt of 0 or more has an end. One such is enough to drop the look, even
    // if others on the tower last, because the display doesn't tell which of them it came from.
    for (const TimedMutator* held : tower.GetSimTower()->GetMutators()) {
        if (held->removeAt >= 0) return "";  // that of its definition
    }
    return tower.Def()->display;
}

// Identity and tiers are taken from the root definition, not from the current one, so a tower that
// is transformed for a while is saved as what it really is. The saved ids must already be
// complete, as both the keys and the parent id are checked against them.
TowerSaveDataModel SaveTower(const TowerToSimulation& tower, const VistaToSimulation& bridge,
                             std::span<const int> savedIds) {
    const Ref<TowerModel> root = tower.Root();
    return {.pops = tower.pops(),
            .damageDealt = tower.damageDealt(),
            .worth = tower.worth(),
            .IdLastSave = tower.id(),
            .createdAt = tower.createdAt(),
            .targetType = tower.TargetType(),
            .position = tower.GetSimPosition(),
            .baseId = root->baseId,
            .heroId = tower.hero ? root->name : Text(""),
            .heroXpInCurrentLevel = tower.hero ? tower.hero->relativeXp() : 0,
            .pathOneTier = TierOf(*root, 0),
            .pathTwoTier = TierOf(*root, 1),
            .pathThreeTier = TierOf(*root, 2),
            .metaData = WriteTowerKeys(tower, bridge, savedIds),
            .owner = tower.owner(),
            .createdAtRoundTime = tower.createdAtRoundTime(),
            .parentTowerId = IfSaved(tower.GetParentTowerId(), savedIds),
            .display = LastingLook(tower)};
}

// One that a helicopter fetches, or has on its hook, is saved where it will stand.
void LandCarriedTowers(const std::vector<TowerHandle>& towers, int now, std::vector<TowerSaveDataModel>& saved) {
    // Works on the finished list, since it finds the carried tower by its id and overwrites what
    // SaveTower put there.
    for (const TowerHandle& carrier : towers) {
        const std::optional<int> id = carrier->GetRedeployTowerId();
        // A carrier with nothing to fetch looks for -1, which matches no saved tower. A carried
        // tower that was left out of the record ends in the same way, at the test below.
        const auto carried = std::ranges::find(saved, id.value_or(-1), &TowerSaveDataModel::IdLastSave);
        if (carried == saved.end()) continue;
        // Relies on a carrier that names a tower also having a position for it.
        carried->position = *carrier->GetRedeployPosition();
        carried->createdAt = now;  // as when it is set down
    }
}

// The local player's, but for those that are saved with the tower that gave them.
OrderedMap<float, float> LoansWithoutTower(const VistaToSimulation& bridge, const std::vector<TowerHandle>& towers) {
    // Collects the loans to leave out. Each of these is already written under its tower's
    // "LoanAmount" key, and would be owed twice if it were counted here as well.
    std::vector<const ImfLoanCollection*> ofTowers;
    // Only towers that go into the record are asked: the loan of one that is left out has no key
    // of its own and must not be excluded.
    for (const TowerHandle& tower : towers) {
        if (const ImfLoan* giver = tower->GetSimTower()->entity->GetBehaviorInDependants<ImfLoan>())
            ofTowers.push_back(giver->GetImfLoan());
    }
    return bridge.GetIMFLoanAmounts(ofTowers);
}

// Shots are written in order of their ids, so the same state gives the same order in the record.
// The list is a local copy, which is why the metadata can be moved out of it.
std::vector<ProjectileSaveDataModel> SaveShots(const VistaToSimulation& bridge, std::span<const int> savedIds) {
    std::vector<ProjectileToSimulation> shots = bridge.GetProjectilesToSave();
    std::ranges::sort(shots, {}, &ProjectileToSimulation::id);
    std::vector<ProjectileSaveDataModel> saved;
    for (ProjectileToSimulation& shot : shots) {
        // The power flag goes with the name: SavedDefinitions::Of hands both to the search by name
        // when the shot has no save id.
        saved.push_back({.power = shot.Def->GetDescendant<PowerProjectileModel>() != nullptr,
                         .pierce = shot.pierce,
                         .baseId = shot.Def->name,
                         .position = shot.position,
                         .metaData = std::move(shot.metaData),
                         .owner = shot.owner,
                         .emittedByTowerId = IfSaved(shot.emittedByTowerId, savedIds)});
    }
    return saved;
}

}  // namespace

OrderedMap<int, PlayerSaveData> VistaToSimulation::GetPlayerSaveData() const {
    OrderedMap<int, PlayerSaveData> players;
    for (const auto& [index, input] : GetSim().inputManagers)
        players[index] = {index, GetCash(index), GetHero(index), GetFreeTowersSaveData(index),
                          GetTowerDiscountsSaveData(index)};
    return players;
}

std::vector<FreeTowerSaveDataModel> VistaToSimulation::GetFreeTowersSaveData(int inputIndex) const {
    return GetSim().GetTowerInventory(inputIndex).GetFreeTowersSaveData();
}

std::vector<TowerDiscountSaveDataModel> VistaToSimulation::GetTowerDiscountsSaveData(int inputIndex) const {
    return GetSim().GetTowerInventory(inputIndex).GetTowerDiscountSaveData();
}

void VistaToSimulation::GetMapSaveData(MapSaveDataModel& record) const { GetSim().map->GetSaveData(record); }

// Fills the record from the top down: the match, the players and the map first, then towers, then
// what depends on the list of towers. Loans and shots need to know which towers are saved, so
// TowersToSave has to run before them.
MapSaveDataModel VistaToSimulation::GetSaveData(int roundUpToo) {
    UpdateStagedCash();  // before cash and debts are read

    MapSaveDataModel record;
    record.version = MapSaveDataModel::kVersion;
    record.uniqueID = UniqueID;
    record.savedMapsId = setup_.savedMapsId;
    record.gameVersion = setup_.gameVersion;
    record.mapName = GetMapName();
    record.mapDifficulty = setup_.difficulty;
    record.modeName = setup_.mode;
    record.gameType = setup_.gameType;
    record.dailyChallengeEventID = setup_.dailyChallengeEventID;
    // The record names the round after the given one: 9 is saved as 10.
    record.round = roundUpToo + 1;
    record.timeStep = GetTime();
    record.roundTimeStep = GetSim().roundTime.elapsed;
    record.matchWon = matchWon;
    // A match that is already lost can stand below 0; the record never does.
    record.health = Max(GetHealth(), 0.0f);
    record.shield = Max(GetShield(), 0.0f);
    record.freeplayRoundSeed = GetFreeplayRoundSeed();
    record.thriving = GetSim().powerManager->GetThriving();
    // An override may be null, and then there is no name to save.
    for (const auto& [baseId, hero] : GetSim().heroOverride)
        if (hero) record.risenHeroes.push_back(hero->name);
    // Without event values the record holds 0, the same as a value of 0.
    record.eventInt1 = GetEventValues().value_or(0);
    record.players = GetPlayerSaveData();
    GetMapSaveData(record);

    const std::vector<TowerHandle> towers = TowersToSave(*this);
    std::vector<int> savedIds;
    // All ids are collected before the first tower is saved. A tower's keys may name one with a
    // higher id, as a link or a soulbound tower does, and that one would otherwise seem to be
    // missing.
    for (const TowerHandle& tower : towers) savedIds.push_back(tower->id());
    for (const TowerHandle& tower : towers) record.placedTowers.push_back(SaveTower(*tower, *this, savedIds));
    // Has to follow the loop above, because it corrects entries that the loop has made.
    LandCarriedTowers(towers, GetTime(), record.placedTowers);
    record.imfLoanAmounts = LoansWithoutTower(*this, towers);
    record.placedProjectiles = SaveShots(*this, savedIds);
    return record;
}

}  // namespace bridge

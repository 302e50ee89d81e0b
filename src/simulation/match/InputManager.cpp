/*
 * Carries out one player's part in the match: tests a spot for a tower, builds there, works out
 * the preview and shares out a round's experience. Building and preview go through the same ground
 * test, CanPlaceTowerAt; building then adds inventory and cash before it hands over to the
 * TowerManager. The preview applies buffs to clones, so the definition it is given stays as it
 * was. OnInitialise has to run before SetPlacementAreas, which builds the two meshes made there.
 */
#include "simulation/match/InputManager.h"

#include <algorithm>

#include "models/display/DisplayModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/behaviors/Support.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/InputAction.h"
#include "simulation/match/Simulation.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/CoopManager.h"
#include "simulation/show/RangeMesh.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"

namespace simulation {

SIMULATION_CLASS(InputManager)

void InputManager::OnInitialise() {
    coopMesh = &entity->AddBehavior<CoopPlacementMesh>();
    coopMeshYours = &entity->AddBehavior<CoopPlacementMesh>();
}

// The list must not be null here, as both meshes are built from it at once.
void InputManager::SetPlacementAreas(std::shared_ptr<const std::vector<int>> areas) {
    validCoopAreas = std::move(areas);
    coopMesh->BuildCoopMesh(*validCoopAreas);
    coopMeshYours->BuildYourCoopMesh(*validCoopAreas);
}

// Without a list every area is open, whereas an empty list closes them all. With {2, 5}, area 5
// passes and 3 does not.
bool InputManager::MayBuildIn(int coopArea) const {
    return !validCoopAreas ||
           std::find(validCoopAreas->begin(), validCoopAreas->end(), coopArea) != validCoopAreas->end();
}

void InputManager::SetCursor(float x, float y, bool active, bool ignore) {
    cursorLocation = {x, y};
    cursorActive = active;
    ignoreCursor = ignore;
}

// ---- placing towers -------------------------------------------------------------------------------------------------

bool InputManager::CanPlaceTowerAt(Vector2 at, TowerModel& towerModel, bool& coopZonePlaceValid) const {
    // Set before the ground is tested, and CanPlace is not asked once the area refuses. A false
    // result with this flag true therefore means that the ground refused.
    coopZonePlaceValid = Sim().map->CheckCoopPlacement(at, *this);
    return coopZonePlaceValid && Sim().map->CanPlace(at, towerModel);
}

// All checks come before CreateTower, so a refusal leaves nothing to undo. Power towers need no
// inventory.
bool InputManager::CreateTowerAt(Vector2 at, TowerModel& towerModel, bool isInstaTower) {
    bool coopZonePlaceValid;
    if (!CanPlaceTowerAt(at, towerModel, coopZonePlaceValid)) return false;
    const TowerInventory& inventory = Sim().GetTowerInventory(id);
    if (!towerModel.isPowerTower && !inventory.HasInventory(towerModel)) return false;

    Ref<TowerModel> definition(&towerModel);
    if (isInstaTower) {
        // Cloned before the cost is zeroed, or the shared definition would become free for
        // everybody.
        definition = Clone(towerModel);
        definition->cost = 0;
    }
    // One whom a temple has sold comes back at his level.
    if (const Ref<TowerModel>* risen = Sim().heroOverride.Find(towerModel.baseId); risen && *risen) definition = *risen;
    // Comes after the definition is settled, because the price is asked of that one. Cash equal to
    // the price is enough.
    if (Sim().GetCash(id) < inventory.GetTowerCost(*definition)) return false;
    Sim().towerManager->CreateTower(*definition, {at.x, at.y, Sim().map->GetTerainHeight(at)}, id, false, isInstaTower);
    if (isInstaTower) ++Sim().analyticsTrackerSimManager->AnalyticsTrackerById(id).sessionInfo.instaVezadosUsed;
    return true;
}

PlacementQuery InputManager::QueryPlacementPosition(Vector2 at, TowerModel& towerModel) const {
    PlacementQuery query;
    query.position = {at.x, at.y, Sim().map->GetTerainHeight(at)};
    Ref<TowerModel> buffed(&towerModel);
    std::vector<const Support*> reaching;
    Factory().ForEachLive<Support>([&](const Support& support) {
        const BehaviorMutator* buff = support.Mutator();
        if (!buff) return;
        for (const MutationImunityTowerModel& immunity : towerModel.GetChildren<MutationImunityTowerModel>()) {
            // Matches by prefix: an immunity to "Knock" also bars a buff called "Knockback". The
            // return leaves the lambda, so only this support is passed over.
            for (Text id : immunity.mutationIds)
                if (buff->id.StartsWith(id.View())) return;
        }
        if (support.CheckBehavior(towerModel) && support.IsInZone(query.position)) reaching.push_back(&support);
    });
    // Filled after a buff is applied, so the order of the supports counts. A buff whose limiter
    // names its own id is applied once, and the next with that id is skipped.
    std::vector<Text> limited;  // ids of which the tower has enough
    for (const Support* support : reaching) {
        BehaviorMutator* buff = support->Mutator();
        if (std::ranges::find(limited, buff->id) != limited.end()) continue;
        // A buff that yields to another in reach is dropped only if it has limiters; one without
        // them stacks regardless.
        const bool isOutdone =
            std::ranges::any_of(reaching, [&](const Support* other) { return YieldsTo(*buff, *other->Mutator()); });
        if (isOutdone && !buff->limiters.empty()) continue;
        // A copy for each: a buff may put definitions of its own into the tower, which the next one must not change.
        buffed = Clone(*buffed);
        for (const MutationLimiter& limiter : buff->limiters) limited.push_back(limiter.id);
        query.supportBuffs.push_back({.buffIndicator = support->Definition().GetDescendant<BuffIndicatorModel>(),
                                      .tower = support->tower,
                                      .canCurrentlyBuff = buff->Mutate(towerModel, *buffed)});
    }
    // The ground is tested with the plain definition, while eye height and range come from the
    // buffed one.
    query.positionValid = CanPlaceTowerAt(at, towerModel, query.coopZonePlaceValid);
    const Vector3 eye = query.position + Vector3(0, 0, buffed->GetPrimaryWeaponThrowMarkerHeight());
    query.meshes = GetRangeMeshes(*buffed, eye, query.positionValid);
    return query;
}

std::vector<Mesh> InputManager::GetRangeMeshes(const TowerModel& tower, const Vector3& position, bool canPlace) const {
    std::vector<Mesh> meshes;
    meshes.push_back(RangeMesh::GetMeshStatically(Sim(), position, tower.range, tower.ignoreBlockers));
    meshes.back().isValid = canPlace;
    if (tower.isGlobalRange) meshes.push_back(GlobalRangeMesh::CalculateVisibilityPolygon(Sim(), position, 500));
    for (Mesh& mesh : meshes) mesh.position = position;
    return meshes;
}

// ---- experience -----------------------------------------------------------------------------------------------------

// The player's rank gets the whole amount. Each tower gets the share that it has in the worth of all towers, and so the
// shares of other players' towers are lost.
void InputManager::DistributeXp(float amount) {
    // Added before the check below, so the rank grows even when nothing was spent on towers.
    xp.account += amount;
    const float spent = Sim().towerManager->GetTotalSpentOnTowers();
    // Also keeps the share below from dividing by zero.
    if (spent <= 0) return;
    for (Tower& tower : Factory().Get<Tower>()) {
        if (tower.owner != id || tower.Definition().IsHero()) continue;
        // With 2000 spent in all and 100 to give, a tower worth 500 has 25 passed through its
        // TransformXp.
        xp.AddTowerXp(tower.Definition().baseId, tower.TransformXp(tower.worth / spent * amount));
    }
    Sim().host.XpChanged();
}

void InputManager::BroadcastOnTowerOwnerReassigned() {
    OnTowerOwnerReassigned.Raise();
    // Listeners are dropped after the call, so each subscription hears of it once.
    OnTowerOwnerReassigned.Clear();
}

void InputManager::State(MatchState& state) {
    state.Add("cursorLocation", cursorLocation);
    state.Add("cursorActive", cursorActive);
    state.Add("ignoreCursor", ignoreCursor);
    if (validCoopAreas) state.Add("areas", *validCoopAreas);
}

// ---- actions --------------------------------------------------------------------------------------------------------

void SellTower::Run(Simulation& sim) {
    // The action holds an id and not a pointer, so a tower that can no longer be found makes this
    // do nothing.
    if (Tower* tower = sim.factory.GetWithId<Tower>(towerId)) sim.towerManager->SellTower(*tower, inputId);
}

void StartRound::Run(Simulation& sim) { sim.map->spawner->StartRound(); }

}  // namespace simulation

// What a player does. In co-op these are what the actions run, with the input id of whoever made them.
#include <algorithm>
#include <limits>

#include "bridge/Operation.h"
#include "models/game/GameModel.h"
#include "simulation/abilities/Ability.h"
#include "simulation/behaviors/Bank.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/match/InputManager.h"
#include "simulation/powers/PowerManager.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/track/MapGizmos.h"
#include "simulation/track/Removeable.h"
#include "util/Constants.h"

namespace bridge {

namespace {

// The completion may be empty, for callers who do not care about the outcome.
void Report(const Completion& done, bool success) {
    if (done) done(success);
}

// Not a number is on no map.
bool IsOnMap(const CustomInputAnswer& data) {
    // Not a number is unequal to itself, so these comparisons turn it away before the map is
    // asked.
    const auto isOn = [](Vector2 point) {
        return point.x == point.x && point.y == point.y && Map::IsPointOnMap(point);
    };
    if (const auto* point = std::get_if<Vector2>(&data)) return isOn(*point);
    // A single point off the map refuses the whole list; an empty list passes. Answers of kinds
    // not handled here hold nothing that is checked, and pass as well.
    if (const auto* points = std::get_if<std::vector<Vector2>>(&data)) return std::ranges::all_of(*points, isOn);
    if (const auto* choice = std::get_if<RedeployCIResultData>(&data)) return isOn(choice->position);
    return true;
}

// Searches only this tower and its dependants, so the id of another tower's ability finds nothing.
// The walk does not stop at a match; without one the result is null.
Ability* FindAbility(Tower& tower, int abilityId) {
    Ability* found = nullptr;
    tower.entity->ForEachBehaviorInDependants<Ability>([&](Ability& ability) {
        if (ability.Id == abilityId) found = &ability;
    });
    return found;
}

// False means that nothing was changed: the path is out of range, no model exists for the new
// tiers, or the tower manager refuses. The path is checked first because it indexes `tiers`.
bool Upgrade(Simulation& sim, Tower& tower, int path) {
    if (path < 0 || path >= Constants::pathCount) return false;
    const TowerModel& now = tower.Definition();
    int tiers[] = {TierOf(now, 0), TierOf(now, 1), TierOf(now, 2)};
    // Raises the chosen path in the array and keeps its new tier. A tower at 2-0-1 upgraded on
    // path 0 gives tier 3, and the model looked up is 3-0-1.
    const int tier = ++tiers[path];
    TowerModel* next = sim.model->GetTower(now.baseId, tiers[0], tiers[1], tiers[2]);
    if (!next) {
        LogError("Tower model not found");
        return false;
    }
    // Starts at the largest float, so that a price which was never filled in cannot pass for a
    // free upgrade.
    float cost = std::numeric_limits<float>::max();
    if (!sim.towerManager->CanUpgradeTower(tower, path, tier, tower.owner, cost)) return false;
    sim.towerManager->UpgradeTower(tower.owner, tower, *next, path, {.cost = cost});
    return true;
}

}  // namespace

// Another player's tower is a plain refusal; one that is not there at all is worth an entry in the log.
Tower* VistaToSimulation::CommandedTower(int id, int inputId) const {
    Tower* tower = FindTower(id);
    if (!tower) LogError("Tower not found");
    return tower && tower->owner == Resolve(inputId) ? tower : nullptr;
}

// ---- rounds, cursor, cash -------------------------------------------------------------------------------------------

void VistaToSimulation::StartRound() {
    const Operation operation(*this);
    // A race has its own way to start a round. The flag is true here, where StartRaceRound of the
    // bridge passes false.
    if (setup_.gameType == GameType::Race) Sim().StartRaceRound(true);
    else Sim().StartRound();
}

// No operation is opened, since this writes only the speed that the time keeper goes by and leaves
// the simulation alone.
void VistaToSimulation::SetFastForward(bool value) { speed.fastForward = value; }

// Matches do not use presses of the pointer, only its place.
void VistaToSimulation::CursorDown(float, float, int) {}
void VistaToSimulation::CursorUp(float, float, int) {}

void VistaToSimulation::SetCursor(float x, float y, bool cursorActive, bool ignoreCursor, int inputId) {
    // An input without a player behind it is ignored.
    if (InputExists(Resolve(inputId))) Sim().SetCursor(x, y, cursorActive, ignoreCursor, Resolve(inputId));
}

void VistaToSimulation::AddCash(double amount, CashSource source) {
    const Operation operation(*this);
    Sim().DistributeCash(amount, CashType::NonTransformed, source);
}

// ---- towers ---------------------------------------------------------------------------------------------------------

void VistaToSimulation::CreateTowerAt(float x, float y, TowerModel& tower, bool isInstaTower, Completion done,
                                      int inputId) {
    const Operation operation(*this);
    const int player = Resolve(inputId);
    // The order matters: the input manager is asked for only once the input is known to exist. If
    // it does not, the caller hears of a failure.
    Report(done, InputExists(player) && Sim().GetInputManager(player).CreateTowerAt({x, y}, tower, isInstaTower));
}

void VistaToSimulation::UpgradeTower(int towerId, int pathIndex, Completion done, int inputId) {
    const Operation operation(*this);
    Tower* tower = CommandedTower(towerId, inputId);
    // A null tower, whether missing or another player's, is reported as a failure without trying
    // the upgrade.
    Report(done, tower && Upgrade(Sim(), *tower, pathIndex));
}

void VistaToSimulation::SellTower(int towerId, int inputId) {
    if (Tower* tower = FindTower(towerId)) Sim().SellTower(*tower, Resolve(inputId));
}

// The ids are gathered first, so that selling cannot disturb the list being walked. Each sale
// looks its tower up again and skips one that has gone meanwhile. SellTower is virtual, so a co-op
// bridge handles each sale in its own way.
void VistaToSimulation::SellAllTowers() {
    std::vector<int> ids;
    for (const Tower* tower : GetFactory<Tower>()) ids.push_back(tower->Id);
    for (const int id : ids) SellTower(id);
}

void VistaToSimulation::SetNextTowerTargetType(int towerId, bool prev, int inputId) {
    const Operation operation(*this);
    if (Tower* tower = CommandedTower(towerId, inputId)) tower->SetNextTargetType(prev);
}

void VistaToSimulation::ApplyTargetTypeData(int towerId, const TargetType& type, const CustomInputAnswer& data,
                                            Completion done, int inputId) {
    const Operation operation(*this);
    Tower* tower = CommandedTower(towerId, inputId);
    if (!FindTower(towerId)) return;
    // The tower exists by now, so null means that it is somebody else's. That and a point off the
    // map are both reported as failures, and the tower stays as it was.
    const bool isAllowed = tower && IsOnMap(data);
    if (isAllowed) tower->ApplyTargetTypeData(type, data);
    Report(done, isAllowed);
}

void VistaToSimulation::PerformCustomUIAction(int towerId, Completion done, int inputId) {
    const Operation operation(*this);
    Tower* tower = CommandedTower(towerId, inputId);
    if (tower) tower->PerformCustomUIAction();
    // Success says only that the tower is there and belongs to this player, not what its action
    // achieved.
    Report(done, tower);
}

// Uses FindTower and not CommandedTower, so a tower that is gone is passed over without an entry
// in the log. So is a tower that has no bank.
void VistaToSimulation::CollectFromBank(int towerId, int inputId) {
    const Operation operation(*this);
    Tower* tower = FindTower(towerId);
    if (!tower || tower->owner != Resolve(inputId)) return;
    if (Bank* bank = tower->entity->GetBehaviorInDependants<Bank>()) bank->Collect();
}

// Banks of other players are left out here, as CollectFromBank would refuse them anyway.
void VistaToSimulation::CollectFromAllBanks() {
    for (const Bank* bank : GetFactory<Bank>())
        if (bank->tower->owner == GetInputId()) CollectFromBank(bank->tower->Id);
}

void VistaToSimulation::PurchaseHeroLevelUp(int towerId, Completion done, int inputId) {
    const Operation operation(*this);
    Tower* tower = CommandedTower(towerId, inputId);
    // Null carries through: no tower of this player's gives no hero, and a tower without a hero
    // fails in the same way.
    Hero* hero = tower ? tower->entity->GetBehaviorInDependants<Hero>() : nullptr;
    Report(done, hero && hero->PurchaseHeroLevelUp(tower->owner));
}

// It costs nothing. Peers may differ in their builds, so among them only the sandbox counts.
void VistaToSimulation::PurchaseMaxHeroLevel(int towerId, Completion done, int inputId) {
    const Operation operation(*this);
    const bool isAllowed = IsSandboxMode() || (setup_.isDevelopment && !IsCoop());
    Tower* tower = CommandedTower(towerId, inputId);
    Hero* hero = tower ? tower->entity->GetBehaviorInDependants<Hero>() : nullptr;
    Report(done, isAllowed && hero && hero->PurchaseMaxHeroLevel(tower->owner));
}

// ---- abilities, powers, the map -------------------------------------------------------------------------------------

void VistaToSimulation::ActivateAbility(int abilityId, int inputId) {
    const Operation operation(*this);
    // The id is looked up in the whole match and not within one tower, so the owner has to be
    // checked through the ability's tower.
    Ability* ability = Sim().factory.GetWithId<Ability>(abilityId);
    if (ability && ability->tower->owner == Resolve(inputId)) ability->Activate(false);
}

// Some abilities begin their work with the choice, so it waits for the cooldown too.
void VistaToSimulation::ApplyAbilityCustomInputData(int towerId, int abilityId, const CustomInputAnswer& data,
                                                    Completion done, int inputId) {
    const Operation operation(*this);
    Tower* tower = CommandedTower(towerId, inputId);
    Ability* ability = tower ? FindAbility(*tower, abilityId) : nullptr;
    // Logged only if the tower itself was in order; CommandedTower has already logged one that is
    // missing.
    if (tower && !ability) LogError("Ability not found");
    // All three must hold before the choice reaches the ability: it exists, it is ready, and each
    // place in the answer is on the map.
    const bool isAllowed = ability && ability->IsReady(false) && IsOnMap(data);
    if (isAllowed) ability->ApplyCustomInputData(data);
    Report(done, isAllowed);
}

void VistaToSimulation::ActivatePower(float x, float y, PowerModel& power, int inputId) {
    const Operation operation(*this);
    Sim().powerManager->Activate({x, y}, power, Resolve(inputId));
}

// The unnamed flag, `queueAction` in the co-op bridge, plays no part here: the sale runs at once,
// and the result tells whether it went through. An unknown id gives false.
bool VistaToSimulation::SellRemoveable(int removeableId, bool ignoreCost, bool, int inputId) {
    const Operation operation(*this);
    Removeable* removeable = Sim().factory.GetWithId<Removeable>(removeableId);
    return removeable && Sim().map->SellRemoveable(*removeable, ignoreCost, Resolve(inputId));
}

void VistaToSimulation::OnInteractWithGizmo(int gizmoId, int inputId) {
    const Operation operation(*this);
    // The gizmo learns which player touched it; an unknown id does nothing.
    if (MapGizmo* gizmo = Sim().factory.GetWithId<MapGizmo>(gizmoId)) gizmo->OnInteract(Resolve(inputId));
}

}  // namespace bridge

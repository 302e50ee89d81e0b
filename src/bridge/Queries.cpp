// What screens ask. Nothing here may draw a number, take an id or fill a list that the tick remembers.
#include <limits>

#include "bridge/VistaToSimulation.h"
#include "bridge/handles/MapInteractable.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/game/GameModel.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/abilities/Ability.h"
#include "simulation/attacks/TargetSupplier.h"
#include "simulation/behaviors/Bank.h"
#include "simulation/match/AnalyticsTrackerSimManager.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/powers/PowerManager.h"
#include "simulation/projectiles/Drops.h"
#include "simulation/projectiles/Lifetime.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/rules/GameModeRules.h"
#include "simulation/show/CoopManager.h"
#include "simulation/show/SkinManagerSim.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/track/MapGizmos.h"
#include "simulation/track/Removeable.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/Spawner.h"
#include "util/Constants.h"
#include "util/Math.h"
#include "util/StackTrace.h"

namespace bridge {

namespace {

// Gives back the supplier whose name equals the id of the target type. A null tower and a name
// that nobody carries both end in null, so the three custom input queries can pass on the result
// of FindTower unchecked and test just this one pointer.
const TargetSupplier* FindSupplier(const Tower* tower, const TargetType& type) {
    const TargetSupplier* found = nullptr;
    if (!tower) return nullptr;
    tower->entity->ForEachBehaviorInDependants<TargetSupplier>([&](const TargetSupplier& supplier) {
        if (supplier.GetName() == type.id) found = &supplier;
        // True tells the walk that a match has been made.
        return found != nullptr;
    });
    return found;
}

// Copies id, position and pierce as they are now, but only points at the definition, which must
// outlive the snapshot. The empty braces leave the extra data for the caller to fill, as
// GetProjectilesToSave does. A shot that no tower emitted gets tower id -1.
ProjectileToSimulation Snapshot(const Projectile& shot, int owner) {
    const Tower* tower = shot.EmittedBy();
    return {shot.Id, shot.Position(), shot.pierce, &shot.Definition(), {}, owner, tower ? tower->Id : -1};
}

}  // namespace

// Goes through each pool the factory offers for the wanted class. An object can be destroyed and
// still be listed as up, so that is tested again for each one before the callback sees it.
void VistaToSimulation::ForEachLive(const SimClass& wanted, FunctionRef<void(const RootObject&)> callback) const {
    GetSim().factory.ForEachFactory(wanted, [&](const Pool& pool) {
        for (const RootObject* object : pool.Up())
            if (!object->IsDestroyed()) callback(*object);
    });
}

// ---- the match ------------------------------------------------------------------------------------------------------

GameModel& VistaToSimulation::Model() const { return *model_; }
int VistaToSimulation::GetTime() const { return GetSim().time.elapsed; }
int VistaToSimulation::GetCurrentRound() const { return GetSim().GetCurrentRound(); }
int VistaToSimulation::GetSpawnedRound() const { return GetSim().GetSpawnedRound(); }
int VistaToSimulation::GetEndRound() const { return GetSim().GetEndRound(); }
bool VistaToSimulation::AreRoundsActive() const { return GetSim().AreRoundsActive(); }
bool VistaToSimulation::HasGameStarted() const { return GetSim().gameStarted; }
// Rounded down for display: 12.7 reads as 12, and anything above 0 but below 1 reads as 0. Code
// that needs to know whether the match is lost must not compare this number with zero.
float VistaToSimulation::GetHealth() const { return Math::Floor(GetSim().Health()); }
float VistaToSimulation::GetShield() const { return Math::Floor(GetSim().Shield()); }
bool VistaToSimulation::GetNoLivesLost() const { return GetSim().noLivesLost; }
Text VistaToSimulation::GetMapName() const { return GetSim().map->Definition().mapName; }
Text VistaToSimulation::GetDifficultyName() const { return GetSim().difficultyId; }
bool VistaToSimulation::IsSandboxMode() const { return GetSim().sandbox; }
bool VistaToSimulation::DoublePopCash() const { return GetSim().doubleCash; }
int VistaToSimulation::GetFreeplayRoundSeed() const { return model_->freeplayRoundSeed; }
float VistaToSimulation::GetRaceTime() const { return GetSim().GetRaceTime(); }
int VistaToSimulation::GetRaceSendRoundCount() const { return GetSim().GetRaceSendRoundCount(); }
// Reads the counter without moving it on, so two calls in a row give the same number and asking
// uses up no id.
int VistaToSimulation::GetNextId() const { return GetSim().idNext; }
bool VistaToSimulation::GetAllForOne() const { return GetSim().allForOne; }
bool VistaToSimulation::DynamicDuoActive() const { return GetSim().DynamicDuoActive(); }
bool VistaToSimulation::IsCoopMapFFA() const { return GetSim().coopManager->IsCoopMapFFA(); }
bool VistaToSimulation::DebugEnabled() const { return GetSim().debugOptions; }
std::vector<Text> VistaToSimulation::GetIncomingTags() const { return GetSim().map->spawner->GetIncomingTags(); }
int VistaToSimulation::GetCurrentNecromancerPoolCount() const { return GetSim().GetCurrentNecromancerPoolCount(); }
int VistaToSimulation::GetCurrentNecromancerPoolCountMax() const {
    return GetSim().GetCurrentNecromancerPoolCountMax();
}
int VistaToSimulation::CheatGetQuorbCacheCount() const { return GetSim().CheatGetQuorbCacheCount(); }
int VistaToSimulation::CheatGetProjectileCacheCount() const { return GetSim().CheatGetProjectileCacheCount(); }
int VistaToSimulation::CheatGetTowerCacheCount() const { return GetSim().CheatGetTowerCacheCount(); }

void VistaToSimulation::GetRoundDisplayInfo(bool& b4FirstWave, bool& roundsActive) const {
    GetSim().map->spawner->GetRoundDisplayInfo(b4FirstWave, roundsActive);
}

// The simulation answers with a pointer that may be null. That becomes an empty optional, so a
// caller can tell no value at all from a count of 0.
std::optional<int> VistaToSimulation::GetEventValues() const {
    const int* candies = GetSim().GetEventValues();
    return candies ? std::optional(*candies) : std::nullopt;
}

std::vector<const SimulationBehavior*> VistaToSimulation::GetSimulationBehaviors() const {
    return GetFactory<SimulationBehavior>();
}

// ---- players, and the local player's shop ---------------------------------------------------------------------------

bool VistaToSimulation::InputExists(int inputIndex) const { return GetSim().InputExists(inputIndex); }

bool VistaToSimulation::IsCashManagerSetupForPlayer(int inputId) const {
    return GetSim().IsCashManagerSetupForPlayer(inputId);
}

// A player whose cash manager has not been made yet reads as 0. AddPlayer makes it, so a screen
// may ask earlier than that. The test and the read must use the same resolved id, or the test
// would vouch for a different player.
double VistaToSimulation::GetCash(int inputId) const {
    return IsCashManagerSetupForPlayer(Resolve(inputId)) ? GetSim().GetCash(Resolve(inputId)) : 0;
}

// The shop queries below go through here, so they answer for the local player and take no player
// id of their own.
const TowerInventory& VistaToSimulation::LocalInventory() const {
    return GetSim().GetTowerInventory(LocalPlayerNumber());
}

// Null means that the hero has no override. The pointer is borrowed from the reference the
// simulation holds, so the caller does not own it.
TowerModel* VistaToSimulation::GetHeroOverride(Text heroId) const {
    const Ref<TowerModel>* hero = GetSim().heroOverride.Find(heroId);
    return hero ? hero->Get() : nullptr;
}

float VistaToSimulation::GetTowerCost(const TowerModel& tower) const { return LocalInventory().GetTowerCost(tower); }

float VistaToSimulation::ScaleTowerCost(Text towerId) const {
    float scale = 1;
    GetSim().factory.ForEachLive<TowerBehavior>(
        [&](const TowerBehavior& behavior) { scale *= behavior.GetTowerCostMultiplier(towerId); });
    return scale;
}

int VistaToSimulation::GetFreeTowerCount(const TowerModel& tower) const {
    return LocalInventory().GetFreeTowerCount(tower);
}

int VistaToSimulation::GetTowerInventoryRemaining(const TowerModel& tower) const {
    return LocalInventory().GetTowerInventoryRemaining(tower);
}

bool VistaToSimulation::HasTowerInventory(const TowerModel& tower) const {
    // The order matters: the inventory is looked up only once the player is in the game, and until
    // then the answer is a plain no.
    return IsPlayerInGame() && LocalInventory().HasInventory(tower);
}

OrderedMap<Text, int> VistaToSimulation::GetTowerInventoryMaxes() const {
    return LocalInventory().GetTowerInventoryMaxes();
}

std::vector<Text> VistaToSimulation::RetrieveTowerDisplayOrder() const {
    return LocalInventory().RetrieveTowerDisplayOrder();
}

Ref<TowerModel> VistaToSimulation::CheckForSkinData(TowerModel& tower) const {
    return GetSim().skinManagerSim->ApplySkinToTower(tower, GetInputId());
}

int VistaToSimulation::GetBankCount(int owner) const {
    int count = 0;
    // The comparison counts as 1 or 0, so this adds one for each bank of the wanted owner.
    GetSim().factory.ForEachLive<Bank>([&](const Bank& bank) { count += bank.tower->owner == Resolve(owner); });
    return count;
}

// Adds up the cash of the same banks that GetBankCount counts, so with one owner the two results
// can be shown side by side. An owner without banks gets 0.
float VistaToSimulation::GetTotalBankAmount(int owner) const {
    float total = 0;
    GetSim().factory.ForEachLive<Bank>([&](const Bank& bank) {
        if (bank.tower->owner == Resolve(owner)) total += bank.Cash();
    });
    return total;
}

// One sum over the loans of the local input, whatever their rates. GetIMFLoanAmounts splits the
// same debt by rate.
double VistaToSimulation::GetIMFLoanAmount() const {
    double owed = 0;
    GetSim().factory.ForEachLive<ImfLoanCollection>([&](const ImfLoanCollection& loan) {
        if (loan.inputId == GetInputId()) owed += loan.GetCollectedAmount();
    });
    return owed;
}

// The key is the collection rate and the value is the sum still owed at that rate. Loans of 500
// and 300 that both collect at 0.5 become one entry, 0.5 with 800, while a loan at another rate
// gets its own entry. The loans in the list that is passed in are skipped.
OrderedMap<float, float> VistaToSimulation::GetIMFLoanAmounts(std::span<const ImfLoanCollection* const> without) const {
    OrderedMap<float, float> owed;
    GetSim().factory.ForEachLive<ImfLoanCollection>([&](const ImfLoanCollection& loan) {
        // A loan with nothing left to collect must not create an entry of 0 for its rate.
        const bool counts = loan.inputId == GetInputId() && loan.GetCollectedAmount() > 0;
        // Loans are matched by address, so the list has to hold pointers to the very objects in
        // the simulation; an equal copy would not be left out.
        if (counts && !std::ranges::count(without, &loan)) owed[loan.GetCollectionRate()] += loan.GetCollectedAmount();
    });
    return owed;
}

// ---- statistics -----------------------------------------------------------------------------------------------------

const AnalyticsGameSessionInfo& VistaToSimulation::GetAnalyticsSessionInfo() const {
    return GetAnalyticsSessionInfoById(GetInputId());
}

const AnalyticsGameSessionInfo& VistaToSimulation::GetAnalyticsSessionInfoById(int playerId) const {
    // The result is a reference, so the empty record for an unknown player has to outlive the
    // call. A plain local would be gone by the time the caller reads it.
    static const AnalyticsGameSessionInfo nothing;
    const AnalyticsTrackerSim* const* tracker = GetSim().analyticsTrackerSimManager->Trackers().Find(playerId);
    return tracker ? (*tracker)->sessionInfo : nothing;
}

// The values point into the trackers and are not copies. They show later changes too, and must not
// be kept beyond the life of the trackers, which belong to the current match.
OrderedMap<int, const AnalyticsGameSessionInfo*> VistaToSimulation::GetAnalyticsSessionInfoDictionary() const {
    OrderedMap<int, const AnalyticsGameSessionInfo*> all;
    for (const auto& [playerId, tracker] : GetSim().analyticsTrackerSimManager->Trackers())
        all[playerId] = &tracker->sessionInfo;
    return all;
}

// Writes the text to the log and hands the same text back. Without a tracker for the local input
// both are empty.
std::string VistaToSimulation::LogTracking() const {
    const AnalyticsTrackerSim* const* tracker = GetSim().analyticsTrackerSimManager->Trackers().Find(GetInputId());
    const std::string text = tracker ? (*tracker)->GetDataAsString() : std::string();
    LogInformation(text);
    return text;
}

// ---- towers ---------------------------------------------------------------------------------------------------------

Tower* VistaToSimulation::FindTower(int id) const { return GetSim().towerManager->GetTowerById(id); }
// The read-only way to a tower. Unlike GetTower it makes no handle and logs nothing itself when
// the id is unknown.
const Tower* VistaToSimulation::GetTowerFromId(int id) const { return FindTower(id); }

// Keeps one handle for each tower id. The tower itself is looked up first, so an id that has left
// the simulation is logged and yields null even if an old handle is still listed. With
// dontCreateNewTTS set, null can also mean that the tower exists but nobody has asked for its
// handle yet.
TowerHandle VistaToSimulation::GetTower(int id, bool dontCreateNewTTS) const {
    Tower* tower = FindTower(id);
    if (!tower) {
        LogError("GetTower called with an Id that doesn't exist sim side\n" + util::StackTrace());
        return nullptr;
    }
    // Handing out the listed handle matters because the callbacks for destroyed towers and
    // disabled selection act on the one in this list. A second handle for the same tower would
    // miss them.
    for (const TowerHandle& handle : ttss_)
        if (handle->id() == id) return handle;
    if (dontCreateNewTTS) return nullptr;
    // The list and the caller share the new handle. The list changes although the method is const,
    // since it is a cache outside the simulation.
    return ttss_.emplace_back(std::make_shared<TowerToSimulation>(LinkTo(*tower)));
}

// Goes through GetTower, so each live tower that had no handle has one afterwards.
std::vector<TowerHandle> VistaToSimulation::GetAllTowers() const {
    std::vector<TowerHandle> towers;
    GetSim().factory.ForEachLive<Tower>([&](const Tower& tower) { towers.push_back(GetTower(tower.Id)); });
    return towers;
}

TowerHandle VistaToSimulation::GetFirstTowerWithBaseID(Text baseId, int owner) const {
    TowerHandle first;
    GetSim().factory.ForEachLive<Tower>([&](const Tower& tower) {
        // Once a handle is found the remaining towers fail the first test, so the earliest match
        // in factory order stays. No match leaves the handle null. GetTower comes last, so no
        // handles are made for towers that do not fit.
        if (!first && tower.Definition().baseId == baseId && tower.owner == Resolve(owner)) first = GetTower(tower.Id);
    });
    return first;
}

int VistaToSimulation::GetActiveTowerCount() const { return GetSim().factory.GetCount<Tower>(); }

void VistaToSimulation::GetTowerAverages(float& avgAttackSpeed, float& avgDamage, float& avgPierce) const {
    const TowerManager::Averages averages = GetSim().towerManager->GetTowerAverages();
    // The figure handed out as attack speed is the average reload, passed on without conversion.
    avgAttackSpeed = averages.reload;
    avgDamage = averages.damage;
    avgPierce = averages.pierce;
}

std::vector<int> VistaToSimulation::GetTowerIdsMutatedBy(Text mutationId) const {
    std::vector<int> ids;
    GetSim().factory.ForEachLive<Tower>([&](const Tower& tower) {
        if (tower.IsMutatedBy(mutationId)) ids.push_back(tower.Id);
    });
    return ids;
}

// Lists just the towers that carry the permanent mutator. A tower that is absent from the result
// has none, so callers should not expect an entry of 0.
OrderedMap<int, int> VistaToSimulation::GetPermanentOverclockStacks() const {
    OrderedMap<int, int> stacks;
    GetSim().factory.ForEachLive<Tower>([&](const Tower& tower) {
        if (const auto* forGood = tower.GetMutator<OverclockPermanentModel::OverclockPermanentMutator>())
            stacks.Add(tower.Id, forGood->stacks);
    });
    return stacks;
}

// A tower that is gone counts as locked, so a screen that lags behind offers no upgrade for it.
// The lock is judged for the owner of the tower, who need not be the local player.
bool VistaToSimulation::IsUpgradeLocked(int towerId, int path, int tier) const {
    const Tower* tower = FindTower(towerId);
    return !tower || GetSim().towerManager->IsTowerPathTierLocked(*tower, path, tier, tower->owner);
}

float VistaToSimulation::GetUpgradeCost(int towerId, int path, int tier, float overrideBaseCost) const {
    const Tower* tower = FindTower(towerId);
    // The largest float stands for a tower that is gone. A return of 0 would make the upgrade look
    // free, while this price fails an ordinary comparison with the player's cash.
    if (!tower) return std::numeric_limits<float>::max();
    return GetSim().towerManager->GetTowerUpgradeCost(*tower, path, tier, overrideBaseCost);
}

bool VistaToSimulation::NeedsTargetTypeCustomInputSetup(int towerId, const TargetType& type) const {
    const TargetSupplier* supplier = FindSupplier(FindTower(towerId), type);
    return supplier && supplier->NeedsTargetTypeCustomInputSetup();
}

// Null text when the tower or the supplier is not found. The two neighbouring queries answer the
// same case with false and with default data.
Text VistaToSimulation::GetTargetTypeCustomInputClass(int towerId, const TargetType& type) const {
    const TargetSupplier* supplier = FindSupplier(FindTower(towerId), type);
    return supplier ? supplier->GetTargetTypeCustomInputClass() : nullptr;
}

CustomInputData VistaToSimulation::GetTargetTypeCustomInputData(int towerId, const TargetType& type) const {
    const TargetSupplier* supplier = FindSupplier(FindTower(towerId), type);
    return supplier ? supplier->GetTargetTypeCustomInputData() : CustomInputData();
}

// ---- abilities, units, shots ----------------------------------------------------------------------------------------

std::vector<AbilityToSimulation> VistaToSimulation::GetAllAbilities(bool includeOwnedByOtherClients) const {
    std::vector<AbilityToSimulation> abilities;
    // Actions ask for the abilities of all players, and run before this peer has joined too.
    if (!IsPlayerInGame() && !includeOwnedByOtherClients) return abilities;
    GetSim().factory.ForEachLive<Ability>([&](Ability& ability) {
        const Tower& tower = *ability.tower;
        // The ability being live does not settle whether its tower is, so the tower is tested
        // separately. Without the flag only abilities on towers of the local input pass.
        if (!tower.IsDestroyed() && (includeOwnedByOtherClients || tower.owner == GetInputId()))
            abilities.emplace_back(LinkTo(ability), tower.Id);
    });
    return abilities;
}

const Quorb* VistaToSimulation::GetQuorbFromId(int id) const { return GetSim().factory.GetWithId<Quorb>(id); }

// Id and position are taken at the moment of the call and do not follow the unit. The link is
// there for reaching the unit itself later.
std::vector<QuorbToSimulation> VistaToSimulation::GetAllQuorbs() const {
    std::vector<QuorbToSimulation> units;
    GetSim().factory.ForEachLive<Quorb>(
        [&](Quorb& unit) { units.push_back({unit.Id, unit.Position(), &unit.Definition(), LinkTo(unit)}); });
    return units;
}

std::vector<ProjectileToSimulation> VistaToSimulation::GetAllProjectiles() const {
    std::vector<ProjectileToSimulation> shots;
    // The owner is left at -1 in this list. GetAllPowerProjectiles and GetProjectilesToSave fill
    // in the real one.
    GetSim().factory.ForEachLive<Projectile>([&](Projectile& shot) { shots.push_back(Snapshot(shot, -1)); });
    return shots;
}

// Walks the marks and not the shots, then steps from each mark to the shot it sits on.
std::vector<ProjectileToSimulation> VistaToSimulation::GetAllPowerProjectiles() const {
    std::vector<ProjectileToSimulation> shots;
    GetSim().factory.ForEachLive<PowerProjectile>(
        [&](PowerProjectile& mark) { shots.push_back(Snapshot(*mark.projectile, mark.projectile->Owner())); });
    return shots;
}

// A shot with both marks is listed once. Listed twice, it would double with every restore.
std::vector<ProjectileToSimulation> VistaToSimulation::GetProjectilesToSave() const {
    std::vector<ProjectileToSimulation> shots;
    GetSim().factory.ForEachLive<Projectile>([&](Projectile& shot) {
        // Either mark is enough. Walking the shots and asking each for its marks is what keeps one
        // shot to one entry, which joining two walks over the marks would not.
        if (!shot.entity->GetBehavior<SavedProjectile>() && !shot.entity->GetBehavior<PowerProjectile>()) return;
        shots.push_back(Snapshot(shot, shot.Owner()));
        // The extra data is written straight into the stored entry, so this has to follow the
        // push, and must be done before the next push can move the entries.
        shot.SetDataToSave(shots.back().metaData);
    });
    return shots;
}

// ---- pointing at the map --------------------------------------------------------------------------------------------

std::shared_ptr<Selectable> VistaToSimulation::GetSelection(float x, float y, float selectionRadius) const {
    SelectableObject* object = GetSim().GetSelection({x, y}, selectionRadius);
    if (!object) return nullptr;
    // A tower yields its shared handle, so selecting it twice gives the same object. Obstacles and
    // gizmos get a new handle with each call, so those must not be compared by pointer.
    if (object->Is<Tower>()) return GetTower(object->Id);
    if (object->Is<Removeable>()) return std::make_shared<RemovableToSimulation>(LinkTo(*object));
    if (object->Is<MapGizmo>()) return std::make_shared<MapGizmoToSimulation>(LinkTo(*object));
    return nullptr;
}

bool VistaToSimulation::CanPlaceTowerAt(float x, float y, TowerModel& tower, int inputId) const {
    // The placement check demands this out parameter. Only its yes or no is of interest here, so
    // the value is dropped.
    bool coopZonePlaceValid = false;
    // The test for the input comes first because the input manager is fetched only for a player
    // who has one. Without one nothing can be placed.
    return InputExists(Resolve(inputId)) &&
           GetSim().GetInputManager(Resolve(inputId)).CanPlaceTowerAt({x, y}, tower, coopZonePlaceValid);
}

PlacementQuery VistaToSimulation::QueryPlacementPosition(float x, float y, TowerModel& tower, int inputId) const {
    // With no such player the requested point comes back unchanged at height 0, and the other
    // fields keep their defaults.
    if (!InputExists(Resolve(inputId))) return {.position = {x, y, 0}};
    return GetSim().GetInputManager(Resolve(inputId)).QueryPlacementPosition({x, y}, tower);
}

bool VistaToSimulation::CheckPowerLocation(float x, float y, const PowerModel& power) const {
    return GetSim().powerManager->CheckLocation({x, y}, power);
}

bool VistaToSimulation::CheckForStackedTowers(const Removeable& removeable) const {
    return GetSim().map->CheckForStackedTowers(removeable);
}

}  // namespace bridge

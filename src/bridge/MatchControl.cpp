// What changes a match past the players: set-up, sandbox, tutorial, continuing, help in development.
#include <fmt/format.h>

#include "bridge/Operation.h"
#include "models/game/GameModel.h"
#include "models/game/SimulationBehaviorModels.h"
#include "models/projectiles/FlightModels.h"
#include "simulation/behaviors/VezadoTemple.h"
#include "simulation/match/TowerInventory.h"
#include "simulation/projectiles/Drops.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/rules/GameModeRules.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/Spawner.h"

// The first line of each of these operations.
#define DIRECT_OPERATION(...)                          \
    if (!MayActDirectly(__func__)) return __VA_ARGS__; \
    const Operation operation(*this)

namespace bridge {

// ---- set-up ---------------------------------------------------------------------------------------------------------

void VistaToSimulation::InitSandboxRoundSet() { InitRoundSet(true); }
void VistaToSimulation::InitDefaultRoundSet() { InitRoundSet(false); }

// Both pointers get the same new manager, so the round set in play and the one kept as the base
// start out as one object. A refused call leaves the spawner and the sandbox flag as they were.
void VistaToSimulation::InitRoundSet(bool isSandbox) {
    DIRECT_OPERATION();
    Spawner& spawner = *Sim().map->spawner;
    spawner.roundManager = spawner.baseRoundManager = new DefaultRoundManager(Sim());
    Sim().SetSandbox(isSandbox);
}

// One freeplay manager fills all three places, so the match has freeplay rounds from its start and
// the base is freeplay too. This set is never a sandbox.
void VistaToSimulation::InitFreeplayRoundSet() {
    DIRECT_OPERATION();
    Spawner& spawner = *Sim().map->spawner;
    spawner.freeplayRoundManager = new FreeplayRoundManager(Sim());
    spawner.roundManager = spawner.baseRoundManager = spawner.freeplayRoundManager;
    Sim().SetSandbox(false);
}

void VistaToSimulation::InitDifficulty(Text difficultyId) {
    DIRECT_OPERATION();
    Sim().InitialiseDifficulty(difficultyId);
}

void VistaToSimulation::InitGuideArrows() {
    DIRECT_OPERATION();
    Sim().InitialiseGuideArrows();
}

// Experience is each player's own affair.
void VistaToSimulation::SetCanEarnXP(bool value) { Sim().canEarnXP = value; }

// The wish is kept in the set-up as it was given, but the running simulation gets it only outside
// co-op: there `doubleCash` stays false whatever was chosen.
void VistaToSimulation::SetDoublePopCash(bool value) {
    setup_.doubleCash = value;  // for the simulation that a restart makes
    Sim().doubleCash = value && !IsCoop();
}

void VistaToSimulation::SetLockedAutoPlay(bool value) {
    DIRECT_OPERATION();
    model_->lockedAutoPlay = value;
}

// Where the model brings its own heroes the choice is dropped whole, so that the player's record
// and the tower inventory keep naming the same hero.
void VistaToSimulation::SetHero(Text hero, int inputIndex) {
    DIRECT_OPERATION();
    if (model_->usePreSelectedHeroes) return;
    player_.hero = hero;
    Sim().GetTowerInventory(inputIndex).SetHero(hero);
}

// The entry is set to null, not removed.
void VistaToSimulation::ResetPrimaryHeroOverride(Text heroId) {
    DIRECT_OPERATION();
    Sim().heroOverride[heroId] = nullptr;
}

// ---- rounds ---------------------------------------------------------------------------------------------------------

void VistaToSimulation::StartRaceRound() {
    DIRECT_OPERATION();
    Sim().StartRaceRound(false);
}

void VistaToSimulation::SetRound(int round) {
    DIRECT_OPERATION();
    Sim().map->spawner->SetRound(round);
}

void VistaToSimulation::SetEndRound(int round) {
    DIRECT_OPERATION();
    Sim().map->spawner->endRound = round;
}

// ClearQuorbs opens an operation of its own inside this one. When that ends, the factory's cache
// is emptied, so the spawner is reset without remembered lists of destroyed units.
void VistaToSimulation::ResetRound() {
    DIRECT_OPERATION();
    ClearQuorbs();
    Sim().map->spawner->ResetRound();
}

// Both halves are needed: the loop removes the units that are already out, and the spawner is
// cleared separately.
void VistaToSimulation::ClearQuorbs() {
    DIRECT_OPERATION();
    for (Quorb& unit : Sim().factory.GetUncast<Quorb>()) unit.Destroy();
    Sim().map->spawner->Clear();
}

void VistaToSimulation::CheckRoundDifficulty(int round) {
    DIRECT_OPERATION();
    Sim().CheckRoundDifficulty(round);
}

void VistaToSimulation::SpawnQuorbs(const Array<QuorbEmissionModel>& emissions, int roundNumber,
                                    int emissionIndexOffset) {
    DIRECT_OPERATION();
    // Callers count rounds from one, the spawner from zero: round 1 is handed on as 0.
    Sim().map->spawner->AddEmissions(emissions, roundNumber - 1, emissionIndexOffset);
}

// ---- cash and lives -------------------------------------------------------------------------------------------------

void VistaToSimulation::SetCash(double cash, int inputId) {
    DIRECT_OPERATION();
    Sim().SetCash(cash, Resolve(inputId));
}

void VistaToSimulation::UpdateStagedCash() {
    DIRECT_OPERATION();
    for (Tower& tower : Sim().factory.GetUncast<Tower>()) tower.UpdateAppliedCash();
    Sim().UpdateStagedCash();
}

// A loan is a behavior added to the simulation, built from a model made here on the spot. An
// amount of zero or less adds nothing.
void VistaToSimulation::AddImfLoanAmount(float amount, float recoveryAmount, int inputId) {
    DIRECT_OPERATION();
    if (amount <= 0) return;
    const auto terms = Make<ImfLoanCollectionModel>("Imf Loan", [&](ImfLoanCollectionModel& m) {
        m.collectionRate = recoveryAmount;
        m.amount = amount;
    });
    // The cast is unchecked: it relies on AddBehavior making an ImfLoanCollection from this kind
    // of model. The model has no place for the debtor, so his input id is set on the finished
    // behavior.
    static_cast<ImfLoanCollection*>(Sim().AddBehavior(*terms))->inputId = Resolve(inputId);
}

// Both maxima are raised before the lives are set, and they are never lowered. With a maximum of
// 100, setting 150 lifts it to 150, while setting 50 leaves it at 100.
void VistaToSimulation::SetHealth(float lives) {
    DIRECT_OPERATION();
    Sim().maxHealth = Max<double>(Sim().maxHealth, lives);
    Sim().maxSoftcapHealth = Max<double>(Sim().maxSoftcapHealth, lives);
    Sim().SetHealth(lives);
    Sim().lastSetHealth = lives;
}

// Differs from SetHealth in two ways: the softcap maximum is left alone, and the lives go through
// the sandbox's own call.
void VistaToSimulation::SetSandboxHealth(float lives) {
    DIRECT_OPERATION();
    Sim().maxHealth = Max<double>(Sim().maxHealth, lives);
    Sim().SandboxModifyHealth(lives);
    Sim().lastSetHealth = lives;
}

void VistaToSimulation::SetShield(float shield) {
    DIRECT_OPERATION();
    Sim().SetShield(shield);
}

void VistaToSimulation::ResetHealth() {
    DIRECT_OPERATION();
    Sim().ResetHealth();
}

void VistaToSimulation::OnDefeat() {
    DIRECT_OPERATION();
    Sim().OnDefeat();
}

// ---- towers, shots, abilities, ground -------------------------------------------------------------------------------

void VistaToSimulation::ResetDamages() {
    DIRECT_OPERATION();
    for (Tower& tower : Sim().factory.GetUncast<Tower>()) tower.damageDealt = tower.pops = 0;
}

// The tower is destroyed in the name of its own owner, whoever asked. An id that matches no tower
// does nothing.
void VistaToSimulation::DestroyTower(int towerId) {
    DIRECT_OPERATION();
    if (Tower* tower = FindTower(towerId)) Sim().DestroyTower(*tower, tower->owner);
}

// Two tests spare a shot. Those of powers stay unless `destroyPowers` is set; those whose model
// holds a DontDestroyOnContinueModel at any depth stay even then.
void VistaToSimulation::DestroyAllProjectiles(bool destroyPowers) {
    DIRECT_OPERATION();
    for (Projectile& shot : Sim().factory.GetUncast<Projectile>()) {
        if (!destroyPowers && shot.entity->GetBehavior<PowerProjectile>()) continue;
        if (!shot.Definition().GetDescendant<DontDestroyOnContinueModel>()) shot.Destroy();
    }
}

void VistaToSimulation::ResetAbilities(bool includeOwnedByOtherClients) {
    DIRECT_OPERATION();
    for (const AbilityToSimulation& ability : GetAllAbilities(includeOwnedByOtherClients)) ability.Reset();
}

void VistaToSimulation::ResetAbilityCooldowns(bool includeOwnedByOtherClients) {
    DIRECT_OPERATION();
    for (const AbilityToSimulation& ability : GetAllAbilities(includeOwnedByOtherClients)) ability.ResetCooldown();
}

// Null when direct operations are refused. The result may still be passed to RemoveBlockerZone,
// which ignores null.
Ref<BlockerZone> VistaToSimulation::AddBlockerZone(float x, float y, float radius) {
    DIRECT_OPERATION(nullptr);
    return Sim().map->AddBlockerZone({x, y, 0}, radius, true);
}

void VistaToSimulation::RemoveBlockerZone(const Ref<BlockerZone>& zone) {
    DIRECT_OPERATION();
    if (zone) Sim().map->RemoveBlockerZone(*zone);
}

// ---- help in development --------------------------------------------------------------------------------------------

bool VistaToSimulation::MayCheat(const char* operation) const {
    // Callers pass their own `__func__`, so the log names the refused operation. These switches
    // change this peer's simulation alone, and in co-op that would make it differ from the others,
    // which must all run the same match.
    if (IsCoop()) LogError(fmt::format("{} is refused in co-op", operation));
    return !IsCoop();
}

void VistaToSimulation::ToggleWeapons() {
    if (MayCheat(__func__)) Sim().pauseWeapons = !Sim().pauseWeapons;
}

// A refusal gives false without touching the simulation, so false alone does not tell a refusal
// from the simulation's own answer.
bool VistaToSimulation::ToggleDebug() { return MayCheat(__func__) && Sim().ToggleDebug(); }

void VistaToSimulation::ToggleInstantCooldown() {
    if (MayCheat(__func__)) Sim().instantCooldowns = !Sim().instantCooldowns;
}

void VistaToSimulation::ToggleAlternateHeliControls() {
    if (MayCheat(__func__)) Sim().alternateHeliControls = !Sim().alternateHeliControls;
}

void VistaToSimulation::ShowHideCursorTarget() {
    if (MayCheat(__func__)) Sim().ShowHideCursorTarget();
}

void VistaToSimulation::CheatAddXp(float xp) {
    if (MayCheat(__func__)) Sim().CheatAddXp(xp);
}

// Points add up per tower set: two plain calls and one with shift make 2 x 1000 + 10000 = 12000.
void VistaToSimulation::CheatAddDevedoTemple(Text towerSet, bool shiftHeld) {
    if (MayCheat(__func__)) VezadoTemple::DebugValues(Sim())[towerSet] += shiftHeld ? 10000 : 1000;
}

// Only reads, so it needs no MayCheat and answers in co-op too.
float VistaToSimulation::GetDebugTemplePoints(Text towerSet) const {
    return VezadoTemple::DebugValue(GetSim(), towerSet);
}

// Drops the points of every tower set at once; there is no reset for a single one.
void VistaToSimulation::CheatResetDevedoTemple() {
    if (MayCheat(__func__)) VezadoTemple::DebugValues(Sim()).Clear();
}

}  // namespace bridge

/*
 * Decides whether a weapon may fire, by rounds, towers and traps that stand, field of view, a
 * partner weapon, ammunition or the track below. The behaviours answer through CanFire and
 * FilterEmission, and several do their bookkeeping in EmissionStarted, which uses up what the
 * filter has found to be there. What they remember between calls is mostly a tick to compare with
 * the match's time, or a count of shots. Some filters also change state while they answer: they
 * renew a waiting time, share a result with partners or make older traps pay out, so asking more
 * often is not without effect.
 */
#include "simulation/weapons/Firing.h"

#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/towers/KnownNames.h"
#include "simulation/attacks/AirMovements.h"
#include "simulation/behaviors/TowerMechanisms.h"
#include "simulation/behaviors/VezadoTemple.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/projectiles/Traps.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/Spawner.h"
#include "simulation/weapons/Emission.h"
#include "simulation/weapons/Weapon.h"

namespace simulation {

SIMULATION_CLASS(WeaponRateMin)
SIMULATION_CLASS(EmissionsPerRoundFilter)
SIMULATION_CLASS(SubTowerFilter)
SIMULATION_CLASS(FilterTargetAngleFilter)
SIMULATION_CLASS(FireWhenAlternateWeaponIsReady)
SIMULATION_CLASS(FireAlternateWeapon)
SIMULATION_CLASS(CheckTempleCanFire)
SIMULATION_CLASS(CheckAmmoBelt)
SIMULATION_CLASS(CheckAirUnitOverTrack)
SIMULATION_CLASS(StaggeredShotsWeaponBehavior)

// ---- so many a round ------------------------------------------------------------------------------------------------

void EmissionsPerRoundFilter::OnInitialise() {
    // The shots of a round are given at once. Between rounds the first planned shot is then
    // swallowed: with count 1, a weapon placed before a round has its shot now and gets none when
    // that round begins.
    if (Definition().allowSpawnOnInitialise) {
        melonsToSpawn_ = Definition().count;
        blockNextEmission_ = !Sim().AreRoundsActive();
    }
    Spawner& spawner = *Sim().map->spawner;
    // Rounds that are already sending are planned here, since OnRoundStart tells only of those
    // that begin later.
    spawner.ForEachSendingRound([this](int round, int startTime, float duration) { Plan(round, startTime, duration); });
    spawner.OnRoundStart.Add<&EmissionsPerRoundFilter::RoundStart>(this);
}

// The spawner's event holds a pointer to this filter, so it has to let go before the filter is
// gone.
void EmissionsPerRoundFilter::OnDestroy() {
    Sim().map->spawner->OnRoundStart.Remove<&EmissionsPerRoundFilter::RoundStart>(this);
}

void EmissionsPerRoundFilter::RoundStart() {
    const Spawner& spawner = *Sim().map->spawner;
    Plan(spawner.spawnedRound, Sim().time.elapsed, spawner.GetRoundDuration());
}

// A round that begins anew, after a defeat for instance, does not also give what was left of its first try.
void EmissionsPerRoundFilter::Plan(int round, int startTime, float duration) {
    std::erase_if(roundMelons_, [=](const RoundMelons& known) { return known.number == round; });
    // One tick after the start, because Process looks for the exact tick: a shot planned for a
    // tick that Process has already passed would never be given.
    roundMelons_.push_back({round, startTime + 1, TruncToInt(duration)});
}

int EmissionsPerRoundFilter::ShotTime(const RoundMelons& round, int shot) const {
    const int count = Definition().count;
    // With start 101, duration 600 and count 4 the step is 200, and the shots come at ticks 101,
    // 301, 501 and 701. The last one falls on the end of the duration. A single shot comes at the
    // start, which also avoids a division by zero.
    const float step = count > 1 ? static_cast<float>(round.duration) / static_cast<float>(count - 1) : 0;
    return TruncToInt(step * static_cast<float>(shot) + static_cast<float>(round.start));
}

void EmissionsPerRoundFilter::Process(int elapsed) {
    const int count = Definition().count;
    for (const RoundMelons& round : roundMelons_) {
        // Each shot is compared by itself, so when a short round puts two on the same tick, both
        // are given.
        for (int shot = 0; shot < count; ++shot) {
            if (ShotTime(round, shot) != elapsed) continue;
            // The first shot that falls due lifts the block and is not counted. All after it are.
            if (!std::exchange(blockNextEmission_, false)) ++melonsToSpawn_;
        }
    }
    // Comes after the loop, so the last shot is given before its round is dropped, and the list
    // does not change while it is walked through.
    std::erase_if(roundMelons_, [&](const RoundMelons& round) { return ShotTime(round, count - 1) <= elapsed; });
}

bool EmissionsPerRoundFilter::FilterEmission() {
    return melonsToSpawn_ > 0 || (Definition().ignoreInSandbox && Sim().model->gameMode == ModeType::Sandbox);
}

void EmissionsPerRoundFilter::State(MatchState& state) {
    state.Add("melonsToSpawn", melonsToSpawn_);
    state.Add("rounds", static_cast<int>(roundMelons_.size()));
    state.Add("blockNextEmission", blockNextEmission_);
}

// ---- so many towers -------------------------------------------------------------------------------------------------

bool SubTowerFilter::FilterEmission() {
    // Handles of towers that are gone have become empty. They are removed first, so that their
    // places count as free.
    std::erase_if(createdSubTowers_, [](const Handle<Tower>& tower) { return !tower; });
    if (static_cast<float>(createdSubTowers_.size()) < Definition().maxNumberOfSubTowers)
        return Sim().time.elapsed >= waitsUntil_;
    // Renewed at each refusal while the limit is reached, so the delay runs from the last refusal
    // and not from the last tower made. With delayFrames 60 and a last refusal at tick 500, the
    // next tower may come at 560.
    waitsUntil_ = Sim().time.elapsed + Definition().delayFrames;
    return false;
}

void SubTowerFilter::SubTowerCreated(Tower& tower) { createdSubTowers_.push_back(&tower); }

void SubTowerFilter::State(MatchState& state) {
    state.Add("waitsUntil", waitsUntil_);
    state.Add("createdSubTowers", createdSubTowers_);
}

// ---- field of view --------------------------------------------------------------------------------------------------

void FilterTargetAngleFilter::OnInitialise() { timeOfLastTargetUpdate_ = Sim().roundTime.elapsed; }

bool FilterTargetAngleFilter::FilterEmission() {
    if (!Definition().shareFilterTargets) return IsTargetInView();
    const int now = Sim().roundTime.elapsed;
    // Within the waiting time the old answer holds, even if the target has moved. With a minimum
    // of 5 and an update at tick 100, it is used up to 105 and worked out anew from 106 on.
    if (now - timeOfLastTargetUpdate_ <= Definition().minTimeBetweenFilterTargetsFrames) return lastFireResult_;
    const bool result = IsTargetInView();
    // Writes the answer to all sharing filters of the tower. This loop is also the only place
    // where `lastFireResult_` is set, so a filter gets its own copy the same way.
    for (WeaponBehavior* behavior : weapon->attack->tower->weaponBehaviorsInDependants) {
        auto* partner = As<FilterTargetAngleFilter>(behavior);
        if (!partner || !partner->Definition().shareFilterTargets) continue;
        partner->timeOfLastTargetUpdate_ = now;
        partner->lastFireResult_ = result;
    }
    return result;
}

bool FilterTargetAngleFilter::IsTargetInView() {
    static const Text attackDisplay = "DisplayModel_AttackDisplay";
    Attack& attack = *weapon->attack;
    float heading = attack.tower->Rotation();
    attack.entity->ForEachBehaviorInDependants<DisplayBehavior>([&](DisplayBehavior& shown) {
        if (!shown.model || shown.model->name != attackDisplay) return false;
        // The attack's picture can turn apart from the tower. Where its node has a rotation, that
        // one counts as the front.
        if (shown.node.rotation) heading = shown.node.Rotation();
        return true;
    });
    const Vector3 ahead = Emission::Heading(heading + Definition().baseTowerRotationOffset);
    const Vector3 from = attack.tower->Position();
    bool isInView = false;
    attack.GetTargets([&](const Target& target) {
        const std::optional<Vector3> at = target.Position();
        if (!at) return false;
        const Vector3 toTarget = *at - from;
        // Half to either side: a field of view of 90 takes in angles below 45, and exactly 45 is
        // outside. The result is overwritten for each target, so returning it has to end the
        // search at the first one in view.
        isInView = Math::Abs(toTarget.AngleBetween(ahead)) < Definition().fieldOfView / 2;
        return isInView;
    });
    return isInView;
}

void FilterTargetAngleFilter::State(MatchState& state) {
    state.Add("timeOfLastTargetUpdate", timeOfLastTargetUpdate_);
    state.Add("lastFireResult", lastFireResult_);
}

// ---- pairs ----------------------------------------------------------------------------------------------------------

void FireWhenAlternateWeaponIsReady::SetFireWeapon(bool isArmed) {
    // Armed at tick 100, the weapon may fire at 100 and 101. No tick of the match is as low as -1,
    // so that value means not armed.
    frameOfValidFire_ = isArmed ? Sim().time.elapsed + 1 : -1;
}
bool FireWhenAlternateWeaponIsReady::FireWeapon() const { return Sim().time.elapsed <= frameOfValidFire_; }
void FireWhenAlternateWeaponIsReady::State(MatchState& state) { state.Add("frameOfValidFire", frameOfValidFire_); }

// The first shot only looks for the partner.
void FireAlternateWeapon::EmissionStarted() {
    if (partner_) return partner_->SetFireWeapon(true);
    for (WeaponBehavior* behavior : weapon->attack->tower->weaponBehaviorsInDependants) {
        auto* partner = As<FireWhenAlternateWeaponIsReady>(behavior);
        // Both weapons of a pair carry the same weaponId. If the partner is gone later, its handle
        // is empty and the next shot searches again.
        if (partner && partner->Definition().weaponId == Definition().weaponId) partner_ = partner;
    }
}

// ---- what the tower says --------------------------------------------------------------------------------------------

bool CheckTempleCanFire::CanFire() {
    const auto* temple = entity->GetBehaviorInParents<VezadoTemple>();
    // Without a temple above it, the weapon is not held back.
    return !temple || temple->CanFire();
}

// The wait counts from here, so the first shot also takes a full fireRateFrames. A change of the
// model runs this again and restarts the wait.
void CheckAmmoBelt::OnInitialise() { lastFire_ = Sim().time.elapsed; }

bool CheckAmmoBelt::FilterEmission() {
    if (Sim().time.elapsed - lastFire_ < Definition().fireRateFrames) return false;
    bool hasAmmo = false;
    // Only asks: the belt is const here, and the ammunition is taken in EmissionStarted.
    weapon->attack->tower->entity->ForEachBehavior<AmmoBelt>(
        [&](const AmmoBelt& belt) { return hasAmmo = belt.RequestAmmo(1); });
    return hasAmmo;
}

void CheckAmmoBelt::EmissionStarted() {
    weapon->attack->tower->entity->ForEachBehavior<AmmoBelt>([](AmmoBelt& belt) { belt.UseAmmo(1); });
    lastFire_ = Sim().time.elapsed;
}

void CheckAmmoBelt::State(MatchState& state) { state.Add("lastFire", lastFire_); }

bool CheckAirUnitOverTrack::FilterEmission() {
    static constexpr float kNear = 5;
    // Looked up at the first question and kept. An empty handle is looked up again each time, and
    // until a movement is found the weapon does not fire.
    if (!movement_) movement_ = weapon->attack->tower->entity->GetBehaviorInDependants<PathMovement>();
    if (!movement_) return false;
    const Vector2 at = movement_->GetPointOnPathInTime(Definition().futureTimeFrames);
    // The callback accepts whatever segment it is given, so one within `kNear` of the future point
    // is enough.
    return Sim().map->pathManager->GetPathSegmentsInRange(at, kNear, false, false, [](PathSegment&) { return true; });
}

// So many traps of a kind lie there at a time, of one tower or of all that a player has. Or a new one makes the old
// ones pay out.
class LimitProjectile final : public WeaponBehavior {
public:
    RUNS(LimitProjectile, WeaponBehavior, LimitProjectileModel)

    bool FilterEmission() override {
        const LimitProjectileModel& definition = Definition();
        const Tower& tower = *weapon->attack->tower;
        const int now = Sim().time.elapsed;
        int count = 0;
        const auto look = [&](Trap& trap) {
            const Projectile& shot = *trap.projectile;
            if (shot.Definition().id != definition.projectileId) return;
            // For the whole player the owner has to match, otherwise the very tower that made the
            // trap.
            if (definition.globalForPlayer ? shot.Owner() != tower.owner : shot.EmittedBy() != &tower) return;
            ++count;
            // Happens while the question is being answered, so each call makes the tower's traps
            // of this kind pay out.
            if (definition.limitByDestroyedPriorProjectile && !definition.globalForPlayer) trap.EmitCash();
        };
        for (EatQuorb& trap : Factory().GetUncast<EatQuorb>()) look(trap);
        for (WallOfTrees& trap : Factory().GetUncast<WallOfTrees>()) look(trap);
        // In this mode neither the limit nor the delay applies, as the older traps have made room.
        if (definition.limitByDestroyedPriorProjectile) return true;

        static const Text full = known::kFullTrap;
        // Full traps have another id, so the loops above can miss them. They still take up a
        // place, but only those of this tower are added.
        for (const Projectile& shot : Factory().GetUncast<Projectile>())
            count += shot.Definition().id == full && shot.EmittedBy() == &tower;
        // As long as the limit is reached, each question moves the end of the wait. With limit 1,
        // delayInFrames 60 and the place last taken at tick 200, a new trap is possible from 260
        // on.
        if (count >= definition.limit) limitEmissionUntillTime_ = now + definition.delayInFrames;
        return count < definition.limit && now >= limitEmissionUntillTime_;
    }
    void State(MatchState& state) { state.Add("limitEmissionUntillTime", limitEmissionUntillTime_); }

private:
    int limitEmissionUntillTime_ = 0;
};
SIMULATION_CLASS(LimitProjectile)

}  // namespace simulation

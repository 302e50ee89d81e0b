/*
 * Runs the cycle of reload, throw and release for one weapon. Process is the step for a tick: it
 * calls StartThrow once reloaded, and SpawnDart when the animation has run for long enough;
 * SpawnDart calls Emit for the shot and for those it has to catch up on. Most values on the way
 * are folded over weaponBehaviors, so those lists must be current before a rate or a shot is
 * worked out. Two clocks are in use: animationStartedAt counts in the elapsed that Process gets,
 * lastEmission in Clock(). Rates too fast for the ticks turn into extra shots, and beyond that
 * into extra damage.
 */
#include "simulation/weapons/Weapon.h"

#include <cmath>

#include "models/projectiles/DamageModifierModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"
#include "simulation/weapons/Emission.h"
#include "simulation/weapons/Firing.h"
#include "simulation/weapons/WeaponEffects.h"
#include "util/Constants.h"

namespace simulation {

SIMULATION_CLASS(Weapon)

// ---- life -----------------------------------------------------------------------------------------------------------

void Weapon::OnInitialise() {
    // createdBehaviors_ gathers what the definition asked for, and later the emission, so that
    // OnUpdatedModel can update these instead of adding them twice.
    entity->AddBehaviorFromModels(AsModels(Definition().behaviors), &createdBehaviors_);
    emmision = static_cast<Emission*>(entity->AddBehaviorFromModel(*Definition().emission));
    // Adding behaviours can end this weapon. OnDestroy would then have run already, and a handler
    // added below would stay behind.
    if (IsDestroyed()) return;
    createdBehaviors_.Add(emmision);
    // The lists come first, since CalcRateFrames folds the rate over them.
    UpdateBehaviorLists();
    rateFrames = CalcRateFrames();
    Sim().map->spawner->OnRoundStart.Add<&Weapon::RoundStart>(this);
}

void Weapon::OnUpdatedModel() {
    // The emission comes last, as in OnInitialise; the loop below keeps the last Emission that it
    // finds.
    entity->AddBehaviorsOrUpdateModels(createdBehaviors_,
                                       AddElementToArray(AsModels(Definition().behaviors), Definition().emission));

    // Weapon behaviours have emissions of their own here, perhaps of the same name.
    for (RootBehavior* created : createdBehaviors_)
        if (auto* own = As<Emission>(created)) emmision = own;
    UpdateBehaviorLists();
    rateFrames = CalcRateFrames();
    // The boosted copies were made from the models before the change, so they are made anew when
    // needed.
    boosted_.clear();
}

// The lists hold plain pointers into the entity, so they are rebuilt whole. If there are several
// WeaponRateMin, the last one counts.
void Weapon::UpdateBehaviorLists() {
    weaponBehaviors.Clear();
    animationStateOverrides_.Clear();
    weaponRateMin_ = nullptr;
    entity->ForEachBehavior<WeaponBehavior>([&](WeaponBehavior& behavior) {
        weaponBehaviors.Add(&behavior);
        if (auto* shown = As<AnimationStateOverride>(&behavior)) animationStateOverrides_.Add(shown);
        if (auto* floor = As<WeaponRateMin>(&behavior)) weaponRateMin_ = floor;
    });
}

void Weapon::OnDestroy() {
    entity->Destroy();
    Sim().map->spawner->OnRoundStart.Remove<&Weapon::RoundStart>(this);
}

void Weapon::State(MatchState& state) {
    state.Add("animationStartedAt", animationStartedAt);
    state.Add("lastEmission", lastEmission);
    state.Add("rateFrames", rateFrames);
    state.Add("missedRate", missedRate_);
    state.Add("fractionalPierce", fractionalPierce_);
    state.Add("bonusDamageCarryover", bonusDamageCarryover_);
}

// ---- firing ---------------------------------------------------------------------------------------------------------

int Weapon::Clock() const { return (Definition().fireBetweenRounds ? Sim().time : Sim().roundTime).elapsed; }

// A weapon that never reloads has the largest int for rateFrames. Unsigned, the sum wraps in the same way on every
// peer.
int Weapon::FrameOfReloadReady() const {
    // Before the first shot lastEmission is INT_MIN: with rateFrames at 60 the sum is still far
    // below zero, so the weapon is ready at clock 0.
    return static_cast<int>(static_cast<unsigned>(lastEmission) + static_cast<unsigned>(rateFrames));
}

void Weapon::Process(int elapsed) {
    // This comes before the returns, so the flag is true only in a tick in which a throw began.
    hasFiredThisFrame = false;
    if (Sim().pauseWeapons || attack->IsPaused() || Sim().Health() <= 0) return;
    if (!Definition().fireBetweenRounds && !Sim().AreRoundsActive()) return;
    // A throw under way keeps its animationStartedAt while it is held back here, and its shot
    // leaves in the first tick that lets it through if its time has come.
    if (!AllOf(weaponBehaviors, [](WeaponBehavior& behavior) { return behavior.CanFire(); })) return;

    // Starting before the check of the animation lets a weapon with an offset of 0 shoot in the
    // same tick. With an offset of 3, a throw of tick 10 shoots in tick 13.
    if (IsReloadReady()) StartThrow(elapsed);
    if (animationStartedAt < 0 || elapsed - animationStartedAt < Definition().animationOffsetFrames) return;
    animationStartedAt = -1;
    attack->OnAnimationReadyForFire();
    SpawnDart(elapsed);
}

// Each early return leaves lastEmission as it was, so the weapon stays ready and tries again in
// the next tick. The old target is cleared before the filters are asked.
void Weapon::StartThrow(int elapsed) {
    const int clock = Clock();
    attack->ClearTarget();
    if (!AllOf(weaponBehaviors, [](WeaponBehavior& behavior) { return behavior.FilterEmission(); })) return;
    if (!attack->Definition().fireWithoutTarget) {
        attack->FindTarget();
        if (!attack->HasValidTarget()) return;
    }
    attack->SetUpAttack();
    // With a reload of 5 ticks and an offset of 8, the throw of tick 10 is overtaken in tick 15.
    // Its shot leaves now, at the target just found, and is not lost when animationStartedAt is
    // overwritten.
    if (IsInThrow()) SpawnDart(elapsed);  // reloaded before the last one had left

    // This is asked once for each throw and after the target is set, because behaviours may count
    // the calls or look at frameTarget.
    const int animation = Chain(weaponBehaviors, Definition().animation, [](WeaponBehavior& behavior, int current) {
        return behavior.GetAnimation(current).value_or(current);
    });
    SetAnimation(GetAnimationOverride(animation));
    animationStartedAt = elapsed;
    hasFiredThisFrame = true;
    // The reload runs from the start of the throw, not from the release, so it overlaps the
    // animation.
    lastEmission = clock;
}

void Weapon::SpawnDart(int elapsed) {
    ForEach(weaponBehaviors, [](WeaponBehavior& behavior) { behavior.EmissionStarted(); });
    const Vector3 ejectPoint = GetEjectPosition();
    const ScratchList<Projectile*> newProjectiles;
    Emit(ejectPoint, elapsed, false, *newProjectiles);
    // The rate is taken anew with each release, so a change in a behaviour's rate shows in the
    // next reload.
    rateFrames = CalcRateFrames();
    UpdateMissedFrames();
    // At 1.25 one more shot leaves and 0.25 is carried over. Exactly 1 waits for the next release.
    while (missedRate_ > 1) {
        missedRate_ -= 1;
        Emit(ejectPoint, elapsed, true, *newProjectiles);
    }
    // The listeners are called once with all shots of the release, those caught up on included.
    ForEach(weaponBehaviors, [&](WeaponBehavior& behavior) { behavior.ProjectilesCreated(*newProjectiles); });
    ForEach(attack->tower->towerBehaviors,
            [&](TowerBehavior& behavior) { behavior.OnProjectilesCreated(*newProjectiles); });
    ForEach(attack->attackBehaviors, [&](AttackBehavior& behavior) { behavior.OnProjectilesCreated(*newProjectiles); });
}

void Weapon::Emit(Vector3 ejectPoint, int elapsed, bool doubleShot, SizedList<Projectile*>& created) {
    ProjectileModel* wanted =
        Chain(weaponBehaviors, Definition().projectile.Get(), [=](WeaponBehavior& behavior, ProjectileModel* current) {
            return behavior.GetProjectile(current, doubleShot);
        });
    Emission* emission = Chain(weaponBehaviors, emmision, [=](WeaponBehavior& behavior, Emission* current) {
        return behavior.GetEmission(current, doubleShot);
    });
    Ref<ProjectileModel> def = wanted ? Ref<ProjectileModel>(wanted) : Definition().projectile;
    // The test uses the rate of the definition, before any behaviour has changed it.
    if (Definition().rate < Constants::globalRateMin) def = ApplyExtraDamagePrecision(*def);

    // A list of its own keeps the loop below from adding pierce again to shots of an earlier call,
    // which `created` may already hold.
    const ScratchList<Projectile*> shots;
    if (!emission) emission = emmision;
    emission->Emit({.def = def.Get(),
                    .ejectPoint = ejectPoint,
                    .target = attack->frameTarget,
                    .elapsed = elapsed,
                    .owner = attack->tower,
                    .weapon = this,
                    .created = &*shots,
                    .doubleShot = doubleShot});
    // A pierce of 2.5 is 2 and 3 in turn.
    for (Projectile* shot : *shots) {
        // The fraction is kept between releases: two single shots of 2.5 bring it to 0.5 and then
        // to 1, which is taken off again and gives the second shot 1 more.
        fractionalPierce_ += shot->pierce - std::trunc(shot->pierce);
        if (fractionalPierce_ < 1) continue;
        fractionalPierce_ -= 1;
        shot->pierce += 1;
    }
    created.AddRange(*shots);
}

// ---- rate -----------------------------------------------------------------------------------------------------------

float Weapon::GetRate() {
    float rate = Chain(weaponBehaviors, Definition().rate,
                       [](WeaponBehavior& behavior, float current) { return behavior.GetRate(current); });
    // The floor is applied after all behaviours, so none of them can get below it.
    if (weaponRateMin_ && rate < weaponRateMin_->Definition().min) rate = weaponRateMin_->Definition().min;
    return Max(rate, Constants::globalRateMin);
}

int Weapon::CalcRateFrames() {
    const float rate = GetRate();
    // A fast rate is rounded up, and UpdateMissedFrames accounts for the time lost. A slower one
    // goes to the nearest tick, with nothing to make up. The least is 1 tick.
    return Max(1, rate <= Constants::catchUpRate ? CeilToInt(rate / Constants::fixedUpdateTime)
                                                 : SecondsToTicksHalfToEven(rate));
}

// Fast weapons fall behind the ticks. What adds up to more than a whole shot is fired with the next one.
void Weapon::UpdateMissedFrames() {
    // At half a tick per shot the weapon waits 1 tick and misses (1 - 0.5) / 0.5 = 1 shot. The
    // first release leaves 1 over, the second reaches 2 and fires one more, and so does each after
    // it.
    const float rate = GetRate();
    if (rate > Constants::catchUpRate) return;
    const float frames = rate / Constants::fixedUpdateTime;
    missedRate_ += (static_cast<float>(CeilToInt(frames)) - frames) / frames;
}

// Beyond two shots a tick, the shots hit harder instead of coming faster: one of them stands for 1/120 of a second.
Ref<ProjectileModel> Weapon::ApplyExtraDamagePrecision(ProjectileModel& def) {
    // The cap bounds how many shots can be packed into one.
    const float rate = Max(Definition().rate, Constants::lowRateBonusDamageRateCap);
    // Say globalRateMin is 8 units of time and the rate 4. The first shot has 4 left, which is not
    // above 4, so it gets no extra and carries 4. The next has 8, gets 1 extra and carries 4
    // again.
    float remaining = Constants::globalRateMin - rate + bonusDamageCarryover_;
    int extra = 0;
    for (; remaining > rate; ++extra) remaining -= rate;
    bonusDamageCarryover_ = remaining;
    if (extra == 0) return Ref<ProjectileModel>(&def);

    // The same few values of extra keep coming back, so a copy is made once for each pair of model
    // and extra.
    for (const Boosted& known : boosted_)
        if (known.from == &def && known.extra == extra) return known.result;
    // The definition is shared, so the damage is raised on a copy. With 2 extra, a damage of 3
    // becomes 3 + 3 * 2 = 9; bonuses are scaled by the same factor.
    const Ref<ProjectileModel> result = Clone(def);
    const auto more = static_cast<float>(extra);
    result->ForEachInDescendants<DamageModel>([=](DamageModel& m) { m.damage += m.damage * more; });
    result->ForEachInDescendants<DamageModifierForQuorbTypeModel>(
        [=](DamageModifierForQuorbTypeModel& m) { m.damageAdditive += m.damageAdditive * more; });
    result->ForEachInDescendants<DamageModifierForModifiersModel>(
        [=](DamageModifierForModifiersModel& m) { m.damageAddative += m.damageAddative * more; });
    result->ForEachInDescendants<DamageModifierForTagModel>(
        [=](DamageModifierForTagModel& m) { m.damageAddative += m.damageAddative * more; });
    result->ForEachInDescendants<DamageModifierWrathModel>([=](DamageModifierWrathModel& m) { m.damage *= extra + 1; });
    boosted_.push_back({Ref<ProjectileModel>(&def), extra, result});
    return result;
}

// ---- where shots leave, and what is seen of it ----------------------------------------------------------------------

Vector3 Weapon::GetEmitPosition(Vector3 usual) {
    // A behaviour that returns a position replaces the one before it, so the last of them decides.
    return Chain(weaponBehaviors, usual,
                 [](WeaponBehavior& behavior, Vector3 current) { return behavior.EmitPosition().value_or(current); });
}

Vector3 Weapon::GetEjectPosition() {
    Tower& tower = *attack->tower;
    float angle = Chain(weaponBehaviors, tower.Rotation(), [](WeaponBehavior& behavior, float current) {
        return behavior.EmitRotation().value_or(current);
    });
    // An attack with a transform and a display of its own aims by itself: its rotation then
    // replaces that of the tower and whatever the behaviours gave.
    if (const TransformBehavior* own = attack->entity->GetTransformBehavior();
        own && attack->entity->GetDisplayBehavior())
        angle = own->rotation;

    Vector3 offset{Definition().ejectX, Definition().ejectY, Definition().ejectZ};
    offset.Rotate(angle);
    // This follows the turn, so that the shift for the height is not turned along with the offset.
    offset = offset.AddDisplaySpaceHeight(offset.z, true);
    return GetEmitPosition(tower.Position()) + offset;
}

static DisplayBehavior* DisplayOf(Attack& attack) {
    DisplayBehavior* own = attack.entity->GetDisplayBehavior();
    return own ? own : attack.tower->display;
}

int Weapon::GetAnimationOverride(int animation) {
    const DisplayBehavior* shown = attack->tower->display;
    // Each override is compared with the animation that was passed in, not with the result so far,
    // so one cannot set off another; the last match wins. From state 3 to 1 with 5 instead: a
    // throw that asks for 1 while the tower shows 3 gets 5.
    return Chain(animationStateOverrides_, animation, [=](AnimationStateOverride& behavior, int result) {
        const AnimationStateOverrideModel& change = behavior.Definition();
        return shown && shown->node.AnimationState() == change.stateFrom && animation == change.stateTo
                   ? change.overrideWith
                   : result;
    });
}

void Weapon::SetAnimation(int animation) {
    // Zero or less leaves the display as it is.
    if (animation <= 0) return;
    if (DisplayBehavior* shown = DisplayOf(*attack)) shown->node.SetAnimationState(animation);
}

}  // namespace simulation

// Shots that take whole units.
#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/projectiles/WorthModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "models/towers/TowerModel.h"
#include "models/weapons/FiringModels.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/core/DisplayBehavior.h"
#include "simulation/core/MatchState.h"
#include "simulation/core/Simulation.h"
#include "simulation/projectiles/Creation.h"
#include "simulation/projectiles/Drops.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/projectiles/ProjectileEffects.h"
#include "simulation/projectiles/Seeking.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/RewardBehaviors.h"
#include "simulation/weapons/Weapon.h"
#include "simulation/weapons/WeaponBehavior.h"
#include "util/TextFormat.h"

namespace simulation {

// ---- traps and walls ------------------------------------------------------------------------------------------------

// Collects the cash of the units that it takes, and pays it out as a drop when it is full.
class Trap : public CreateProjectileBehavior {
public:
    // Derived classes call Take for a unit that touches the shot, add its health to collected, and
    // call EmitCash once their capacity is reached. EmitCash hands the cash to PayOut and then
    // expires the shot.
    SIMULATED(Trap, CreateProjectileBehavior)

    virtual void EmitCash() {}  // pays out and ends the shot

    void SetDataToSave(MetaData& data) override {
        if (projectile->display) data["ProjectileDisplay"] = std::string(projectile->display->node.ObjectId().View());
        data["Collected"] = ToGeneral(collected);
        data["CashCollected"] = ToGeneral(cashCollected);
    }
    // An entry that is absent or does not parse leaves the present value as it is, so older or
    // partial data still loads.
    void SetInfoFromData(const MetaData& data) override {
        if (const std::string* shown = data.Find("ProjectileDisplay"); shown && projectile->display)
            projectile->display->node.SetObjectId(*shown);
        if (const std::string* text = data.Find("Collected")) collected = ParseNumber<float>(*text).value_or(collected);
        if (const std::string* text = data.Find("CashCollected"))
            cashCollected = ParseNumber<float>(*text).value_or(cashCollected);
    }
    void State(MatchState& state) {
        state.Add("collected", collected);
        state.Add("cashCollected", cashCollected);
    }

protected:
    // With all that would come out of it. Its cash goes in here.
    void Take(Quorb& unit) {
        // Must be set before the damage below, so that the cash is only worked out and not awarded
        // to the player as well.
        if (auto* cash = unit.entity->GetBehavior<DistributeCash>()) cash->calculateButDontAwardCashThisFrame = true;
        unit.Damage({.totalAmount = 1e9f,
                     .types = Quorb::DamageListNormal(),
                     .projectile = projectile,
                     .overrideDistributeBlocker = true,
                     .createEffect = false,
                     .tower = projectile->EmittedBy()});
        // The call above fills damageResult, so this can only be read after it.
        cashCollected += unit.damageResult.cash;
    }
    template <class Share>  // of each of so many drops
    void PayOut(ProjectileModel& drop, Share&& share) {
        // The drops are made first and valued afterwards, because a share can depend on how many
        // really came out.
        const ScratchList<Projectile*> created;
        Emit(drop, projectile->Position(), {}, &*created);
        for (Projectile* shot : *created) {
            shot->SetRotation(projectile->Rotation());
            shot->owner = projectile->owner;
            const float amount = share(created->Count());
            // Lowest and highest are the same, so the drop is worth exactly its share.
            if (auto* cash = shot->entity->GetBehavior<Cash>()) cash->SetOwnRange(amount, amount);
        }
    }

    float collected = 0;  // health
    float cashCollected = 0;
};
SIMULATION_CLASS(Trap)

class EatQuorb final : public Trap {
public:
    RUNS(EatQuorb, Trap, EatQuorbModel)

    void Collide(Quorb& unit) override {
        const EatQuorbModel& definition = Definition();
        // Each bite restarts the wait after which Process closes the trap.
        timeOfLastEat_ = Sim().time.elapsed;
        // Read before Take, while the unit still has its health.
        collected += static_cast<float>(unit.GetEffectiveHealth());
        Take(unit);
        // The damage in Take can lead to the end of this shot; then nothing more may be shown or
        // paid out.
        if (IsDestroyed()) return;
        if (collected >= definition.zurCapacity) {
            Show(0);
            PlaySound(definition.quorbTrapCloseSound.Get(), true);
            return EmitCash();
        }
        if (animationState_ != definition.animationStateOpen) Show(animationState_ = definition.animationStateOpen);
        // While the effect of an earlier bite is still there, no second one is made and the
        // opening sound is not considered either.
        if (eatEffect_) return;
        if (definition.effectOnEatModel) {
            EffectRequest effect = EffectRequest::Of(*definition.effectOnEatModel, projectile->Position(), projectile);
            effect.position = projectile->Position();
            eatEffect_ = Sim().SpawnEffect(effect);
        }
        // trapShut_ starts as true, so the first bite that gets here plays the opening sound.
        // After that it takes a closing before the sound comes again.
        if (trapShut_) PlaySound(definition.quorbTrapOpenSound.Get(), false);
    }

    void EmitCash() override {
        const EatQuorbModel& definition = Definition();
        // The number of drops is ignored, so each one carries the full amount: 40 collected at a
        // multiplier of 2 gives 80.
        PayOut(*definition.projectile, [&](int) { return cashCollected * definition.zurCashMultiplier; });
        projectile->Expire();
    }

    void OnInitialise() { SetEmission(*Definition().emission); }
    void Process(int elapsed) {
        const EatQuorbModel& definition = Definition();
        // Only an open trap closes, and only after more than the set number of ticks without a
        // bite: with a last bite at tick 100 and a wait of 30, it closes at 131.
        if (animationState_ != definition.animationStateOpen ||
            elapsed - timeOfLastEat_ <= definition.timeUntilCloseFrames)
            return;
        Show(animationState_ = definition.animationStateClosed);
        if (!trapShut_) PlaySound(definition.quorbTrapCloseSound.Get(), true);
    }

private:
    void Show(int state) {
        if (projectile->display) projectile->display->node.SetAnimationState(state);
    }
    void PlaySound(const SoundModel* sound, bool shut) {
        // Noted even when there is no sound to play, so that opening and closing still take turns.
        trapShut_ = shut;
        if (!sound) return;
        // The asset is part of the group name, so sounds of different assets do not share a limit.
        const Text group = Text("QuorbTrapSound_") + sound->assetId;
        Sim().audioLimiterManager->PlaySound({sound->assetId, group, group, 1, 5});
    }

    // So far back that the first check in Process never counts as a recent bite.
    int timeOfLastEat_ = -99999;  // tick
    int animationState_ = 0;
    bool trapShut_ = true;
    Handle<Entity> eatEffect_;
};
SIMULATION_CLASS(EatQuorb)

// A new tower, or one in a new form, calls in the shots of a kind that it made before.
class CollectCreatedProjectile final : public TowerBehavior {
public:
    RUNS(CollectCreatedProjectile, TowerBehavior, CollectCreatedProjectileModel)

    void OnInitialise() {
        for (Projectile& shot : Factory().GetUncast<Projectile>()) {
            // Both must match, so shots of the same kind from other towers stay.
            if (shot.Definition().id != Definition().projectileId || shot.EmittedByTowerId() != tower->Id) continue;
            // A trap pays out what it holds before it goes; a shot without this behavior just
            // expires.
            if (auto* trap = shot.entity->GetBehavior<EatQuorb>()) trap->EmitCash();
            else shot.Expire();
        }
    }
};
SIMULATION_CLASS(CollectCreatedProjectile)

class WallOfTrees final : public Trap {
public:
    RUNS(WallOfTrees, Trap, WallOfTreesModel)

    // Only large units pass by when there is no room for them.
    void Collide(Quorb& unit) override {
        const WallOfTreesModel& definition = Definition();
        // With 80 collected and a capacity of 100, a unit with this tag and health 30 passes,
        // while another unit with health 30 is taken and fills the wall.
        if (collected + static_cast<float>(unit.GetEffectiveHealth()) > definition.zurCapacity &&
            unit.HasTag("Rozus")) {
            // The unit is not taken, so its touch should not show the contact effect in this
            // frame.
            if (auto* effect = entity->GetBehaviorInDependants<CreateEffectOnContact>())
                effect->pauseEffectThisFrame = true;
            return;
        }
        // Given before Take, so that it is on the unit when the damage lands.
        unit.AddMutator(Definition().Mutator(), {.useRoundTime = true});
        Take(unit);
        // Counts the damage really done, which is known only after Take.
        collected += static_cast<float>(unit.damageResult.effectiveDamage);
        if (!IsDestroyed() && collected >= definition.zurCapacity) EmitCash();
    }

    void EmitCash() override {
        static constexpr float kLeastCash = 10;
        // Below 10 nothing is paid and the wall just expires. Otherwise the drops share the cash:
        // 30 over 3 drops gives 10 each.
        if (cashCollected >= kLeastCash)
            PayOut(*Definition().projectile, [&](int count) { return cashCollected / static_cast<float>(count); });
        projectile->Expire();
    }

    void OnEmit() override {
        // PayOut passes this owner on to the drops, and LimitProjectile compares it when the limit
        // is for the whole player.
        if (const Tower* tower = projectile->EmittedBy()) projectile->owner = tower->owner;
    }
    void PostAttached() override {
        if (projectile->display) projectile->display->node.SetAnimationState(Definition().animationStateSpawnIn);
    }
    void OnInitialise() { SetEmission(*Definition().emission); }
};
SIMULATION_CLASS(WallOfTrees)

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
        // Counts a trap of the wanted kind if it belongs to the same player or the same tower, as
        // the definition asks. In the mode without a shared limit it can also make the trap pay
        // out at once.
        const auto look = [&](Trap& trap) {
            const Projectile& shot = *trap.projectile;
            if (shot.Definition().id != definition.projectileId) return;
            if (definition.globalForPlayer ? shot.owner != tower.owner : shot.EmittedBy() != &tower) return;
            ++count;
            if (definition.limitByDestroyedPriorProjectile && !definition.globalForPlayer) trap.EmitCash();
        };
        // The kinds of traps are walked one by one; a new kind derived from Trap is not counted
        // until it gets a loop here.
        for (EatQuorb& trap : Factory().GetUncast<EatQuorb>()) look(trap);
        for (WallOfTrees& trap : Factory().GetUncast<WallOfTrees>()) look(trap);
        // In this mode the count does not matter and the new shot is let through.
        if (definition.limitByDestroyedPriorProjectile) return true;

        static const Text full = "Full";  // what a trap leaves for the player to collect
        // A drop of this tower that still lies there counts like a trap, so a full trap keeps its
        // place until its drop is gone.
        for (const Projectile& shot : Factory().GetUncast<Projectile>())
            count += shot.Definition().id == full && shot.EmittedBy() == &tower;
        // Each call that finds the limit reached moves the wait on, so it runs from the last such
        // call: at tick 200 with a delay of 30, the next shot can come at 230 at the earliest.
        if (count >= definition.limit) limitEmissionUntillTime_ = now + definition.delayInFrames;
        return count < definition.limit && now >= limitEmissionUntillTime_;
    }
    void State(MatchState& state) { state.Add("limitEmissionUntillTime", limitEmissionUntillTime_); }

private:
    int limitEmissionUntillTime_ = 0;
};
SIMULATION_CLASS(LimitProjectile)

// ---- the harpoon ----------------------------------------------------------------------------------------------------

namespace {

// Nothing hurts the unit until this lets go of it.
class DamagePause {
public:
    DamagePause() = default;
    // Only lets go of its own unit and takes nothing over. Hold raises the unit's count once, so a
    // copied handle would lower it twice.
    DamagePause& operator=(const DamagePause&) {
        Hold(nullptr);
        return *this;
    }
    void Hold(Quorb* unit) {
        // The old unit is let go before the new one is held, so holding the same unit again leaves
        // its count unchanged. A unit that no longer exists is skipped.
        if (Quorb* held = unit_.Get()) --held->recieveDamagePauseCount;
        unit_ = unit;
        if (unit) ++unit->recieveDamagePauseCount;
    }

private:
    Handle<Quorb> unit_;
};

}  // namespace

// Flies to a large unit, pops it at once with all that is inside, and drags its image back to the tower.
class RozuTakedown final : public ProjectileBehavior {
public:
    // SetTarget measures the way and aims the ropes, Collide pops the unit and starts the pull,
    // and Process moves the ropes and ends the shot at its starting point. OnDestroy gives back
    // what is held, whichever way the shot ends.
    RUNS(RozuTakedown, ProjectileBehavior, RozuTakedownModel)

    void SetTarget(const Target& target) override {
        // From the hit on, start and ropes belong to the unit that was taken, so a later target is
        // ignored.
        if (isPulling_) return;
        Quorb* unit = target.quorb.Get();
        // Also called with null, which frees the former target before the shot is destroyed.
        damagePause_.Hold(unit);
        if (!unit) return projectile->Destroy();
        // Must come before the ropes are aimed, because HookPoint measures from start_.
        start_ = projectile->emittedFrom.ToVector2();
        distance_ = (unit->Position().ToVector2() - start_).Magnitude();
        ropes_[0] = {entity->GetBehavior<CreateRopeEffect>(), HookPoint(*unit, unit->HasTag("Zoz") ? 1 : 0)};
        if (!unit->HasTag("Vizi") || !ropes_[0].effect) return;
        // Made once from the model of the first rope and used again if the target changes.
        if (!ropes_[1].effect)
            ropes_[1].effect = As<CreateRopeEffect>(entity->AddBehaviorFromModel(*ropes_[0].effect->model));
        ropes_[1].offset = HookPoint(*unit, 2);
    }

    void Collide(Quorb& unit) override {
        const RozuTakedownModel& definition = Definition();
        if (auto* homing = entity->GetBehavior<TrackTarget>()) homingPause_ = PauseHold(*homing);
        if (auto* flight = entity->GetBehavior<TravelStrait>()) flightPause_ = PauseHold(*flight);
        if (!unit.HasTag("Rozus")) return projectile->Destroy();
        const auto give = [&](BehaviorMutator& mutator) { unit.AddMutator(mutator, {.useRoundTime = true}); };
        give(*definition.recieveDamageMutator);
        give(*definition.increaseWorthTextEffectMutator);
        if (definition.increaseRozuQuorbWorth) give(*definition.quorbWorthMutator);
        // The hold has to end before the damage below, or the shot's own pause would keep the unit
        // from being hurt.
        damagePause_.Hold(nullptr);
        if (auto* back = entity->GetBehavior<TravelTowardsEmitTower>()) back->activeBehavior();

        effectOffset_ = unit.Position() - projectile->Position();
        // The unit does not outlast the damage, so an effect with its look is made first, and that
        // is what gets dragged.
        if (unit.display)
            quorbEffect_ = Sim().SpawnEffect(
                {.asset = unit.display->node.ObjectId(), .position = unit.Position(), .rotation = unit.Rotation()});
        // Set before the damage, so that losing the target no longer destroys the shot through
        // SetTarget or Process.
        isPulling_ = true;
        unit.Damage({.totalAmount = 1e9f, .types = {"normal"}, .projectile = projectile, .createEffect = false});
        if (IsDestroyed()) return;
        // Turns the ends from map points into offsets from the shot: a hook at (50, 20) with the
        // shot at (47, 20) becomes (3, 0), and with the shot at (30, 10) it is drawn at (33, 10).
        for (Rope& rope : ropes_) {
            if (rope.effect) rope.effect->location = rope.offset;
            rope.offset -= projectile->Position().ToVector2();
        }
        projectile->SetRotation(Vector3::forward.AngleBetween(projectile->Position() - start_.ToVector3()));
    }

    void OnAttatched() {
        ++Sim().roundEndPauseCount;
        // Remembers that this shot raised the count, so that OnDestroy lowers it just once.
        holdsRound_ = true;
    }

    void Process(int) {
        static constexpr float kArrived = 4;
        if (!gamePause_) PauseGameEnd(5);
        const Vector2 place = projectile->Position().ToVector2();
        for (const Rope& rope : ropes_) {
            if (!rope.effect) continue;
            // While pulling, the end moves with the shot. In flight it goes towards the hook in
            // step with the way covered: 25 of a distance of 100 puts it a quarter of the way
            // there. A distance of 0 is left out, as it would divide by zero.
            if (isPulling_) rope.effect->location = place + rope.offset;
            else if (distance_ > 0)
                rope.effect->location = start_ + (rope.offset - start_) * ((place - start_).Magnitude() / distance_);
        }
        if (!isPulling_) {
            const Handle<Quorb>& unit = projectile->GetTarget().quorb;
            // Tells a target that is gone from one that was never set; only the first ends the
            // shot.
            if (unit.WasSet() && !unit) projectile->Destroy();
            return;
        }
        if (quorbEffect_) quorbEffect_->GetTransformBehavior()->SetPosition(projectile->Position() + effectOffset_);
        if ((place - start_).Magnitude() < kArrived) projectile->Expire();
    }

    void OnDestroy() {
        if (std::exchange(holdsRound_, false)) --Sim().roundEndPauseCount;
        // Matters when the shot ends before it hits: the unit would otherwise stay beyond harm.
        damagePause_.Hold(nullptr);
        if (quorbEffect_) quorbEffect_->Destroy();
        if (Tower* tower = projectile->GetWeaponTower()) {
            // The running pause is replaced by one of a single tick, so the match is held just
            // past the end of the shot.
            if (gamePause_) tower->RemoveMutator(*gamePause_);
            PauseGameEnd(1);
        }
        gamePause_ = nullptr;
    }
    void State(MatchState& state) { state.Add("isPulling", isPulling_); }

private:
    // The near edge of one of the unit's circles.
    Vector2 HookPoint(Quorb& unit, int circle) const {
        const bool hasCircle = circle < unit.additionalCollisions.Count();
        const Vector3 offset = hasCircle ? unit.additionalCollisions[circle].precalculatedOffset : Vector3::zero;
        const float radius = hasCircle ? unit.additionalCollisions[circle].radius : unit.Radius();
        const Vector2 way = (unit.Position() + offset).ToVector2() - start_;
        const float length = way.Magnitude();
        // Stops short of the centre by the radius: at a length of 100 and a radius of 20 the point
        // lies at 0.8 of the way. A length of 0 has no direction, so the start is used.
        return length > 0 ? start_ + way * ((length - radius) / length) : start_;
    }
    // The match does not end while the tower has this.
    void PauseGameEnd(int ticks) {
        // Set even when there is no tower to give it to, so Process does not build a new one at
        // each tick.
        gamePause_ = MakeBuff({.id = "RozuTakedownGamePauseEventMutator"}, [](const Model&, Model& changed) {
            auto& tower = static_cast<TowerModel&>(changed);
            tower.behaviors = tower.behaviors.With(Make<TowerPauseGameCompletionModel>("").Get());
            return true;
        });
        if (Tower* tower = projectile->GetWeaponTower())
            tower->AddMutator(*gamePause_, {.time = ticks, .useRoundTime = true});
    }

    struct Rope {
        CreateRopeEffect* effect = nullptr;
        Vector2 offset{0, 0};  // its end: on the map, and from the shot while that pulls
    };
    Rope ropes_[2];  // the second only for the units that need it
    Vector2 start_{0, 0};
    float distance_ = 0;
    bool isPulling_ = false;
    bool holdsRound_ = false;
    Vector3 effectOffset_{0, 0, 0};
    Handle<Entity> quorbEffect_;
    Ref<BehaviorMutator> gamePause_;
    DamagePause damagePause_;
    PauseHold homingPause_, flightPause_;
};
SIMULATION_CLASS(RozuTakedown)

}  // namespace simulation

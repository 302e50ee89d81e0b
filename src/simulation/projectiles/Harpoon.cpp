/*
 * Runs a shot that ropes a unit tagged Rozus, deals it one huge blow on contact and pulls its
 * picture home. SetTarget fixes the start, the distance and the hook points and holds damage off
 * the unit, while Process stretches the ropes as the shot flies out. Collide then stops the
 * flight, lifts the damage pause, strikes and turns the shot round, after which Process carries
 * ropes and picture back until the start is reached. startPullingQuorbTowardsTower_ separates the
 * two phases. What is counted up or paused on the way is given back in OnDestroy.
 */
#include "models/projectiles/WorthModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/projectiles/ProjectileEffects.h"
#include "simulation/projectiles/Seeking.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"

namespace simulation {

namespace {

// Marks a tower that is taking a carrier down. No rule asks for the mark yet.
Ref<BehaviorMutator> GamePauseEventMutator() {
    return MakeBuff({.id = "RozuTakedownGamePauseEventMutator"}, [](const Model&, Model& changed) {
        auto& tower = static_cast<TowerModel&>(changed);
        tower.behaviors = AddElementToArray(tower.behaviors, Make<TowerPauseGameCompletionModel>(""));
        return true;
    });
}

// Nothing hurts the unit until this lets go of it.
class DamagePause {
public:
    DamagePause() = default;
    // Assignment lets go of the held unit and takes nothing from the other side: a copied hold
    // would give the same count back twice.
    DamagePause& operator=(const DamagePause&) {
        Hold(nullptr);
        return *this;
    }
    void Hold(Quorb* unit) {
        // The old unit's count goes down before the new one's goes up, so holding the same unit
        // again leaves its count as it was.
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
    RUNS(RozuTakedown, ProjectileBehavior, RozuTakedownModel)

    void SetTarget(const Target& target) override {
        // Once the pull has begun the rope ends are relative to the shot, so a new target must not
        // touch them.
        if (startPullingQuorbTowardsTower_) return;
        Quorb* unit = target.quorb.Get();
        damagePause_.Hold(unit);
        if (!unit) return projectile->Destroy();
        start_ = projectile->emittedFrom.ToVector2();
        distance_ = (unit->Position().ToVector2() - start_).Magnitude();
        ropes_[0] = {entity->GetBehavior<CreateRopeEffect>(), HookPoint(*unit, unit->HasTag("Zoz") ? 1 : 0)};
        if (!unit->HasTag("Vizi") || !ropes_[0].effect) return;
        // The second rope is made from the first one's model and kept: a later target only moves
        // its hook.
        if (!ropes_[1].effect)
            ropes_[1].effect = As<CreateRopeEffect>(entity->AddBehaviorFromModel(*ropes_[0].effect->model));
        ropes_[1].offset = HookPoint(*unit, 2);
    }

    void Collide(Quorb& unit) override {
        const RozuTakedownModel& definition = Definition();
        // Both movements stay paused until OnDestroy, so that they do not work against
        // TravelTowardsEmitTower, which is set going below.
        if (auto* homing = entity->GetBehavior<TrackTarget>()) homingPause_ = PauseHold(*homing);
        if (auto* flight = entity->GetBehavior<TravelStrait>()) flightPause_ = PauseHold(*flight);
        if (!unit.HasTag("Rozus")) return projectile->Destroy();
        const auto give = [&](BehaviorMutator& mutator) { unit.AddMutator(mutator, {.useRoundTime = true}); };
        // The mutators have to be on the unit before the damage below; on a unit already popped
        // they would come too late.
        give(*definition.recieveDamageMutator);
        give(*definition.increaseWorthTextEffectMutator);
        if (definition.increaseRozuQuorbWorth) give(*definition.quorbWorthMutator);
        // The pause that SetTarget took has to end before the blow, or the unit would not be hurt
        // by it.
        damagePause_.Hold(nullptr);
        if (auto* back = entity->GetBehavior<TravelTowardsEmitTower>()) back->activeBehavior();

        // Place and picture are read while the unit is still there. The offset keeps the picture
        // equally far from the shot during the pull.
        effectOffset_ = unit.Position() - projectile->Position();
        if (unit.display)
            quorbEffect_ = Sim().SpawnEffect(
                {.asset = unit.display->node.ObjectId(), .position = unit.Position(), .rotation = unit.Rotation()});
        startPullingQuorbTowardsTower_ = true;
        unit.Damage({.totalAmount = 1e9f, .types = {"normal"}, .projectile = projectile, .createEffect = false});
        // The damage may end this shot as well; ropes and rotation are then left alone.
        if (IsDestroyed()) return;
        for (Rope& rope : ropes_) {
            if (rope.effect) rope.effect->location = rope.offset;
            // Turns a place on the map into an offset from the shot: a hook at 80 with the shot at
            // 100 becomes -20, and Process adds the shot's place again.
            rope.offset -= projectile->Position().ToVector2();
        }
        projectile->SetRotation(Vector3::forward.AngleBetween(projectile->Position() - start_.ToVector3()));
    }

    void OnAttatched() {
        ++Sim().roundEndPauseCount;
        holdsRound_ = true;
    }

    void Process(int) {
        static constexpr float kArrived = 4;
        // gamePause_ stays set from the first call until OnDestroy, so the mark of 5 ticks is
        // given once.
        if (!gamePause_) PauseGameEnd(5);
        const Vector2 place = projectile->Position().ToVector2();
        for (const Rope& rope : ropes_) {
            if (!rope.effect) continue;
            // On the way out a rope end covers the same share of its way as the shot: with
            // distance_ 100, a hook 80 away and the shot 25 out, it lies 80 * 25 / 100 = 20 from
            // the start. A distance of zero is left out, as it cannot be divided by.
            if (startPullingQuorbTowardsTower_) rope.effect->location = place + rope.offset;
            else if (distance_ > 0)
                rope.effect->location = start_ + (rope.offset - start_) * ((place - start_).Magnitude() / distance_);
        }
        if (!startPullingQuorbTowardsTower_) {
            const Handle<Quorb>& unit = projectile->GetTarget().quorb;
            // A target that was set and is gone ends the flight. The pull skips this test, since
            // by then the unit has taken its blow.
            if (unit.WasSet() && !unit) projectile->Destroy();
            return;
        }
        if (quorbEffect_) quorbEffect_->GetTransformBehavior()->SetPosition(projectile->Position() + effectOffset_);
        if ((place - start_).Magnitude() < kArrived) projectile->Expire();
    }

    void OnDestroy() {
        // The exchange clears the flag, so the count cannot be taken down twice for one shot.
        if (std::exchange(holdsRound_, false)) --Sim().roundEndPauseCount;
        damagePause_.Hold(nullptr);
        homingPause_.Release();
        flightPause_.Release();
        if (quorbEffect_) quorbEffect_->Destroy();
        if (Tower* tower = projectile->GetWeaponTower()) {
            // The longer mark makes way for one of a single tick, which outlasts this shot.
            if (gamePause_) tower->RemoveMutator(*gamePause_);
            PauseGameEnd(1);
        }
        gamePause_ = nullptr;
    }
    void State(MatchState& state) {
        state.Add("isPulling", startPullingQuorbTowardsTower_);
        state.Add("start", start_);
        state.Add("distance", distance_);
        state.Add("holdsRound", holdsRound_);
    }

private:
    // The near edge of one of the unit's circles.
    Vector2 HookPoint(Quorb& unit, int circle) const {
        // A unit without that circle is hooked at its own centre and radius.
        const bool hasCircle = circle < unit.additionalCollisions.Count();
        const Vector3 offset = hasCircle ? unit.additionalCollisions[circle].precalculatedOffset : Vector3::zero;
        const float radius = hasCircle ? unit.additionalCollisions[circle].radius : unit.Radius();
        const Vector2 way = (unit.Position() + offset).ToVector2() - start_;
        const float length = way.Magnitude();
        // With the centre 100 away and a radius of 20 the factor is (100 - 20) / 100 = 0.8, so the
        // hook lies 80 from the start. At length zero there is no direction to follow, and the
        // start itself is returned.
        return length > 0 ? start_ + way * ((length - radius) / length) : start_;
    }

    void PauseGameEnd(int ticks) {
        gamePause_ = GamePauseEventMutator();
        if (Tower* tower = projectile->GetWeaponTower())
            tower->AddMutator(*gamePause_, {.time = ticks, .useRoundTime = true});
    }

    struct Rope {
        Handle<CreateRopeEffect> effect;
        Vector2 offset{0, 0};  // of its end: a place on the map, and relative to the shot while that pulls
    };
    Rope ropes_[2];  // the second only for the units that need it
    Vector2 start_{0, 0};
    float distance_ = 0;
    bool startPullingQuorbTowardsTower_ = false;
    bool holdsRound_ = false;
    Vector3 effectOffset_{0, 0, 0};
    Handle<Entity> quorbEffect_;
    Ref<BehaviorMutator> gamePause_;
    DamagePause damagePause_;
    PauseHold homingPause_, flightPause_;
};
SIMULATION_CLASS(RozuTakedown)

}  // namespace simulation

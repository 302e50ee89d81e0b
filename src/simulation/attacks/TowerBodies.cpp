/*
 * Moves or accompanies things that belong to a tower: circling shots, the aim of child towers, a
 * body that turns after its turret, and an effect tied to an air unit. The four behaviours are
 * independent and share no state. Orbit and HarrowdBaseRotation advance in Process, while the
 * other two act only on events of their tower. Objects made here are kept by handle, since they
 * may be gone before the tower is, and are destroyed along with the behaviour.
 */
#include "models/display/DisplayModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/KnownNames.h"
#include "models/towers/TowerEventModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"

// What else moves around a tower, or with it.
namespace simulation {

// Shots that circle the tower, faster while a unit is near.
class Orbit final : public TowerBehavior {
public:
    RUNS(Orbit, TowerBehavior, OrbitModel)

    void OnAttatched() {
        // Creation time, shooter and origin are filled in by hand here. All shots start on one
        // spot; the first Process spreads them round the circle.
        for (Handle<Projectile>& shot : projectiles_) {
            Entity& own = Factory().Create<Entity>();
            own.AddBehavior<TransformBehavior>();
            auto& made = static_cast<Projectile&>(*own.AddBehaviorFromModel(*Definition().projectile));
            made.SetPosition(tower->Position() + Vector3{0, kRadius, 0});
            made.createdAt = Sim().time.elapsed;
            made.shooter = tower;
            made.emittedFrom = tower->Position();
            shot = &made;
        }
    }
    void OnDestroy() {
        for (const Handle<Projectile>& shot : projectiles_)
            if (shot) shot->entity->Destroy();
    }

    void Process(int) {
        const Vector3& centre = tower->Position();
        // A unit once found is kept until it is gone or farther than 40 away, so no search is
        // needed on each tick while one stays near.
        if (!quorbInRange_ || quorbInRange_->Position().DistanceSquared(centre) > kSight * kSight) {
            quorbInRange_ =
                Sim().quorbManager->GetTarget({.position = centre, .range = kSight, .targetType = TargetType::any});
        }
        const float wanted = quorbInRange_ ? 15 : 3;
        // Rises by 0.5 and falls by 0.2 a tick, so going from 3 to 15 takes 24 ticks and slowing
        // down takes longer. Only the rise is capped: a fall from 3.1 gives 2.9, and the next tick
        // brings it back to 3.
        currentSpeed_ = currentSpeed_ <= wanted ? Min(currentSpeed_ + 0.5f, wanted) : currentSpeed_ - 0.2f;
        angle_ += currentSpeed_;
        // One subtraction is enough, as the speed stays far below a full turn a tick.
        if (angle_ > 360) angle_ -= 360;
        for (int i = 0; i < kCount; ++i) {
            Vector3 offset{0, kRadius, 0};
            // Places are worked out from the angle each time, 120 degrees apart, so the circle
            // follows a tower that moves and no error adds up in the shots.
            offset.Rotate(angle_ + 360.0f / kCount * static_cast<float>(i));
            // A lost shot is skipped and not replaced here; its gap goes on circling.
            if (projectiles_[i]) projectiles_[i]->SetPosition(centre + offset);
        }
    }
    void State(MatchState& state) {
        state.Add("angle", angle_);
        state.Add("currentSpeed", currentSpeed_);
        state.Add("quorbInRange", quorbInRange_);
    }

private:
    static constexpr int kCount = 3;
    static constexpr float kRadius = 20, kSight = 40;
    Handle<Projectile> projectiles_[kCount];
    Handle<Quorb> quorbInRange_;
    float currentSpeed_ = 3;  // degrees a tick
    float angle_ = 0;
};
SIMULATION_CLASS(Orbit)

// The towers that this one made aim as it does.
class VevizodavFighterTargetPrioritySync final : public TowerBehavior {
public:
    RUNS(VevizodavFighterTargetPrioritySync, TowerBehavior, VevizodavFighterTargetPrioritySyncModel)

    void OnChangeTargetPriority(const TargetType& type) override {
        // Walks through all ties in the match and keeps those that carry this tower's id. The
        // child is looked up from the tie's entity and may be missing. A child made later gets
        // nothing from here until the next change.
        for (ParentTower& tie : Factory().GetUncast<ParentTower>()) {
            Tower* child = tie.parentTowerId == tower->Id ? tie.entity->GetBehaviorInParents<Tower>() : nullptr;
            if (child) child->SetTargetType(type);
        }
    }
};
SIMULATION_CLASS(VevizodavFighterTargetPrioritySync)

// The body of a tank turns after its turret, with a rest between two turns.
class HarrowdBaseRotation final : public TowerBehavior {
public:
    RUNS(HarrowdBaseRotation, TowerBehavior, HarrowdBaseRotationModel)

    void OnAttatched() {
        tower->entity->ForEachBehaviorInDependants<Attack>([this](Attack& attack) {
            const Text name = attack.Definition().name;
            // The names must match exactly. If several attacks match, the last one visited
            // supplies the turret.
            if (name == known::kMainAttack || name == "Attack_") turret_ = attack.entity->GetDisplayBehavior();
        });
    }
    void Process(int elapsed) {
        constexpr int kMaxPauseTime = 240;
        if (pausedRotation_) {
            // With a rest begun at 1000, the flag holds up to 1240 and clears at 1241. That call
            // still returns, so a new turn can begin with the next one at the earliest.
            pausedRotation_ = elapsed <= elapsedPaused_ + kMaxPauseTime;
            return;
        }
        if (!rotateToTarget_) {
            if (!turret_ || tower->Rotation() == turret_->node.Rotation()) return;
            // The goal is fixed when the turn begins. A turret that moves on meanwhile is followed
            // only after the rest.
            rotationTargetAngle_ = turret_->node.Rotation();
            rotateToTarget_ = true;
        }
        const float left = Math::DeltaAngle(tower->Rotation(), rotationTargetAngle_);
        const bool isThere = Math::Abs(left) <= kTurn;
        // Within half a degree the body takes the exact goal, which lets the equality test above
        // succeed later. A turn of 10 degrees takes 20 calls.
        tower->SetRotation(isThere ? rotationTargetAngle_ : tower->Rotation() + Math::Clamp(left, -kTurn, kTurn));
        const TargetQuery anywhere{.position = tower->Position(), .range = 99999, .targetType = TargetType::first};
        // The turn goes on only while some unit is found. Otherwise it is broken off where it
        // stands, the rest begins, and the next turn takes a fresh angle.
        if (!isThere && Sim().quorbManager->GetGlobalBest(anywhere)) return;
        pausedRotation_ = true;
        rotateToTarget_ = false;
        elapsedPaused_ = elapsed;
    }
    void State(MatchState& state) {
        state.Add("rotationTargetAngle", rotationTargetAngle_);
        state.Add("rotateToTarget", rotateToTarget_);
        state.Add("pausedRotation", pausedRotation_);
        state.Add("elapsedPaused", elapsedPaused_);
    }

private:
    static constexpr float kTurn = 0.5f;  // degrees a tick
    Handle<DisplayBehavior> turret_;
    float rotationTargetAngle_ = 0;
    bool rotateToTarget_ = false;
    bool pausedRotation_ = false;
    int elapsedPaused_ = 0;
};
SIMULATION_CLASS(HarrowdBaseRotation)

class CreateEffectOnAirUnit final : public TowerBehavior {
public:
    RUNS(CreateEffectOnAirUnit, TowerBehavior, CreateEffectOnAirUnitModel)

    void OnAttatched() { CreateEffect(); }
    void OnDestroy() {
        if (Entity* effect = effect_.Get()) effect->Destroy();
    }

private:
    void CreateEffect() {
        // Without an air unit or an effect nothing is spawned, and OnDestroy then finds the handle
        // empty. Otherwise the effect is tied to the transform of the air unit, not to that of the
        // tower.
        AirUnit* airUnit = AirUnit::Of(*tower);
        const EffectModel* effect = Definition().effectModel.Get();
        if (!airUnit || !effect) return;
        effect_ = Sim().SpawnEffect({.asset = effect->assetId,
                                     .position = airUnit->Position(),
                                     .rotation = Definition().rotation,
                                     .lifespan = effect->lifespan,
                                     .scale = effect->scale,
                                     .isFullscreen = effect->fullscreen,
                                     .transform = airUnit->transform,
                                     .followTransformPosition = effect->useTransformPosition,
                                     .followTransformRotation = effect->useTransfromRotation,
                                     .destroyOnTransformDestroy = effect->destroyOnTransformDestroy});
    }

    Handle<Entity> effect_;
};
SIMULATION_CLASS(CreateEffectOnAirUnit)

}  // namespace simulation

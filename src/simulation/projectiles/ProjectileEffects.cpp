/*
 * Shows effects for what happens to a shot: its hits, its way and its end. Most classes here wait
 * for a hook or a step, build an EffectRequest from the effect's model and the shot's position,
 * adjust it and hand it to Sim().SpawnEffect. Small flags and counters keep some of them from
 * showing twice. Chance comes from the simulation's own random source, so the number and order of
 * draws are part of the match. The rope differs: it owns two entities, reshapes them in each step
 * and destroys them itself.
 */
#include "simulation/projectiles/ProjectileEffects.h"

#include "models/display/DisplayModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/Effects.h"
#include "simulation/show/Mesh.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/units/Quorb.h"

namespace simulation {

// On the shot; the effect's wishes about its age count only where a behaviour says so.
static EffectRequest Standard(const EffectModel& effect, const Vector3& position, Projectile& shot) {
    EffectRequest request = EffectOn(effect, shot, position);
    // Callers that honour the model's useRoundTime set it again afterwards; alwaysUseAge stays off
    // for them too.
    request.alwaysUseAge = request.useRoundTime = false;
    return request;
}

static float RandomRotation(Simulation& sim, bool isRandom) {
    // Draws only when asked to, so a fixed rotation leaves the random sequence untouched. A draw
    // of 0.25 gives 90 degrees.
    return isRandom ? static_cast<float>(sim.random.NextDouble()) * 360 : 0;
}

// ---- where it hits --------------------------------------------------------------------------------------------------

SIMULATION_CLASS(CreateEffectOnContact)

void CreateEffectOnContact::Collide(Quorb& unit) {
    // Reading the flag clears it, so it holds back the effect of one hit, not of those that
    // follow. A behaviour with an earlier turn may have destroyed the unit; then the shot's own
    // position is used.
    if (!std::exchange(pauseEffectThisFrame, false))
        ShowAt(unit.IsDestroyed() ? projectile->Position() : unit.Position());
}

// Does not look at pauseEffectThisFrame, which therefore stays set for the next unit.
void CreateEffectOnContact::CollideMap(MapBlocker&) { ShowAt(projectile->Position()); }

void CreateEffectOnContact::ShowAt(Vector3 spawnPosition) {
    const EffectModel* effect = Definition().effectModel.Get();
    if (!effect) return;
    EffectRequest request = Standard(*effect, spawnPosition, *projectile);
    request.useRoundTime = effect->useRoundTime;
    Sim().SpawnEffect(request);
}

// Stretched from the last hit to this one.
class CreateEffectFromCollisionToCollision final : public ProjectileBehavior {
public:
    RUNS(CreateEffectFromCollisionToCollision, ProjectileBehavior, CreateEffectFromCollisionToCollisionModel)

    void Collide(Quorb&) override {
        if (!Definition().effectModel) return;
        // The new place is stored before the checks, so each hit is the start for the next one.
        // The first hit finds zero and shows nothing, and neither does a second hit on the same
        // spot, where the length would be 0.
        const Vector3 from = std::exchange(startPosition_, projectile->Position());
        const Vector3 way = startPosition_ - from;
        if (from == Vector3::zero || startPosition_ == from) return;
        EffectRequest request = Standard(*Definition().effectModel, from, *projectile);
        // Centred between both hits and stretched from there. From (10, 0) to (10, 40) with an
        // effectLength of 20 the centre is (10, 20) and scale.y becomes 2.
        request.position = from + way * 0.5f;
        request.rotation = way.Rotation();
        if (Entity* effect = Sim().SpawnEffect(request))
            effect->GetTransformBehavior()->scale.y = way.Magnitude() / Definition().effectLength;
    }

private:
    Vector3 startPosition_{0, 0, 0};  // zero: none yet
};
SIMULATION_CLASS(CreateEffectFromCollisionToCollision)

// ---- on the way -----------------------------------------------------------------------------------------------------

class CreateEffectFollowProjectile final : public ProjectileBehavior {
public:
    RUNS(CreateEffectFollowProjectile, ProjectileBehavior, CreateEffectFollowProjectileModel)

    void OnInitialise() {
        // One effect for the whole life of the shot, made as soon as the behaviour is initialised.
        // This class has no step of its own to move it later.
        if (!Definition().effectModel) return;
        EffectRequest request = Standard(*Definition().effectModel, projectile->Position(), *projectile);
        request.rotation = projectile->Rotation();
        Sim().SpawnEffect(request);
    }
};
SIMULATION_CLASS(CreateEffectFollowProjectile)

class CreateEffectProjectileAfterTime final : public ProjectileBehavior {
public:
    RUNS(CreateEffectProjectileAfterTime, ProjectileBehavior, CreateEffectProjectileAfterTimeModel)

    void OnInitialise() { lastRoundTimeElapsed_ = Sim().roundTime.elapsed; }
    void OnAttatched() { timeFrames_ = Definition().timeFrames; }
    void Process(int) {
        const int now = Sim().roundTime.elapsed;
        // The order of these conditions counts. At 0 the wait is over or was never wanted; a tick
        // in which the round clock stands still is not counted; then one is taken off, however far
        // the clock moved. With timeFrames 3 the first two counted ticks return, the third shows
        // the effect, and the 0 left keeps it from coming again.
        if (timeFrames_ < 1 || std::exchange(lastRoundTimeElapsed_, now) == now || --timeFrames_ > 0 ||
            !Definition().effectModel)
            return;
        EffectRequest request = Standard(*Definition().effectModel, projectile->Position(), *projectile);
        request.position = projectile->Position();
        Sim().SpawnEffect(request);
    }
    void State(MatchState& state) { state.Add("timeFrames", timeFrames_); }

private:
    int timeFrames_ = 0;  // ticks of rounds to wait
    int lastRoundTimeElapsed_ = 0;
};
SIMULATION_CLASS(CreateEffectProjectileAfterTime)

class CreateEffectOnExhaustFraction final : public ProjectileBehavior {
public:
    RUNS(CreateEffectOnExhaustFraction, ProjectileBehavior, CreateEffectOnExhaustFractionModel)

    void Exhausted() override { CheckFraction(1, 1); }
    void Process(int) {
        // The first argument is already the larger of pierce and time, so the age of the shot can
        // reach the plain fraction as well.
        if (!isDone_) CheckFraction(projectile->ExhaustFraction(), projectile->ExhaustDurationFraction());
    }
    void State(MatchState& state) { state.Add("isDone", isDone_); }

private:
    void CheckFraction(float pierceFraction, float durationFraction) {
        const CreateEffectOnExhaustFractionModel& definition = Definition();
        // A negative durationFraction switches this second way off. With fraction 0.9 and
        // durationFraction 0.25, a shot aged 30 of 120 ticks shows its effect although 0.9 is far
        // away.
        const bool isLifeSpent = definition.durationFraction >= 0 && durationFraction >= definition.durationFraction;
        if (isDone_ || (pierceFraction < definition.fraction && !isLifeSpent) || !definition.effectModel) return;
        // Set before the rotation is drawn, so a shot draws at most once here.
        isDone_ = true;
        EffectRequest request = Standard(*definition.effectModel, projectile->Position(), *projectile);
        request.rotation = RandomRotation(Sim(), definition.randomRotation);
        request.useRoundTime = definition.effectModel->useRoundTime;
        Sim().SpawnEffect(request);
    }
    bool isDone_ = false;
};
SIMULATION_CLASS(CreateEffectOnExhaustFraction)

// ---- at the end -----------------------------------------------------------------------------------------------------

// Older definitions name an asset in place of an effect.
template <class Definition>
static void ShowEnd(const Definition& definition, Projectile& shot, bool& isDone) {
    // The flag belongs to the calling behaviour: a repeated end neither shows a second effect nor
    // draws another number.
    if (std::exchange(isDone, true)) return;
    EffectRequest request{.asset = definition.assetId,
                          .position = shot.Position(),
                          .lifespan = definition.lifespan,
                          .isFullscreen = definition.fullscreen};
    // Replaces the whole request, so lifespan and fullscreen of the definition count only without
    // a model. EffectOn is used directly here, which keeps the age settings that Standard would
    // switch off.
    if (definition.effectModel) request = EffectOn(*definition.effectModel, shot, shot.Position());
    // Comes last because the line before may have replaced the request; this way both kinds are
    // turned.
    request.rotation = RandomRotation(shot.Sim(), definition.randomRotation);
    shot.Sim().SpawnEffect(request);
}

// Answers to Exhausted, which also follows when time runs out, a blocker is hit or an immunity
// uses the shot up. CreateEffectOnExpire hears of elapsed time alone, so a shot with both shows
// both then.
class CreateEffectOnExhausted final : public ProjectileBehavior {
public:
    RUNS(CreateEffectOnExhausted, ProjectileBehavior, CreateEffectOnExhaustedModel)
    void Exhausted() override { ShowEnd(Definition(), *projectile, isDone_); }

private:
    bool isDone_ = false;
};
SIMULATION_CLASS(CreateEffectOnExhausted)

class CreateEffectOnExpire final : public ProjectileBehavior {
public:
    RUNS(CreateEffectOnExpire, ProjectileBehavior, models::projectiles::CreateEffectOnExpireModel)
    void Expired() override { ShowEnd(Definition(), *projectile, isDone_); }

private:
    bool isDone_ = false;
};
SIMULATION_CLASS(CreateEffectOnExpire)

// ---- between two places ---------------------------------------------------------------------------------------------

SIMULATION_CLASS(CreateLightningEffect)
SIMULATION_CLASS(CreateRopeEffect)

void CreateLightningEffect::CreateEffect(Vector3 start, Vector3 end) {
    // The paths lie in groups of three by size. A length of 30 starts at 3 and picks 3 or 4;
    // exactly 20 still counts as small and exactly 50 as medium.
    static constexpr float kSmallLength = 20, kMediumLength = 50;
    const CreateLightningEffectModel& definition = Definition();
    const Vector3 way = end - start;
    const float length = way.ToVector2().Magnitude();
    // Of the three bolts of a size only the first two are used.
    const int which = (length > kMediumLength ? 6 : length > kSmallLength ? 3 : 0) + Sim().random.Next(0, 2);
    // Tested after the draw, so a definition with too few entries shows nothing but still advances
    // the random sequence.
    if (which >= definition.displayPaths.Length() || which >= definition.displayLengths.Length()) return;
    Entity* bolt = Sim().SpawnEffect({.asset = definition.displayPaths[which],
                                      .position = start + way * 0.5f,
                                      .rotation = way.Rotation(),
                                      .lifespan = definition.lifeSpan});
    // Stretches the art to the distance: a length of 30 with art of length 60 gives 0.5.
    if (bolt) bolt->GetTransformBehavior()->scale.y = length / definition.displayLengths[which];
}

// Built without SpawnEffect and given no lifespan here, so the part stays until OnDestroy ends it.
Entity& CreateRopeEffect::CreatePart(Text asset) {
    Entity& part = Factory().Create<Entity>();
    part.AddBehavior<TransformBehavior>().SetPosition({-10000, -10000, 0});  // off the map until the first step
    DisplayNode& node = part.AddBehavior<DisplayBehavior>().node;
    node.layer = 10;
    node.SetObjectId(asset);
    return part;
}

void CreateRopeEffect::OnAttatched() {
    ropeEffect_ = &CreatePart(Definition().assetId);
    ropeEnd_ = &CreatePart(Definition().endAssetId);
    mesh_ = &ropeEffect_->AddBehavior<MeshBehavior>().mesh;
    // Corners 0 and 1 are the near and far end of one side, 2 and 3 those of the other; the two
    // triangles share the diagonal from 0 to 3. Process must keep to this order.
    mesh_->triangles = {0, 1, 3, 0, 3, 2};
    // Process copies four entries over the old ones and does not grow the lists, so they need
    // their size now.
    mesh_->verticies.resize(4);
    mesh_->uvs.resize(4);
    ropeEffect_->GetDisplayBehavior()->node.mesh = mesh_;
}

// The art repeats along the rope.
void CreateRopeEffect::Process(int) {
    const CreateRopeEffectModel& definition = Definition();
    // Points from the shot's side back to where it was fired, and is measured anew in each step
    // because the shot moves.
    const Vector2 way = projectile->emittedFrom.ToVector2() - location;
    TransformBehavior& rope = *ropeEffect_->GetTransformBehavior();
    TransformBehavior& end = *ropeEnd_->GetTransformBehavior();
    rope.rotation = way.Rotation();
    end.rotation = rope.rotation + 180;
    rope.SetPosition({location.x, location.y, 50});
    end.SetPosition(rope.Position());

    const float length = way.Magnitude(), side = 0.5f * definition.spriteRadius,
                repeats = length / definition.spriteSpacing;
    // In the rope's own space, which the rotation above turns: it starts spriteOffset away from
    // the origin and runs down the negative y axis to the full length.
    const Vector3 corners[] = {{-side, -definition.spriteOffset, 0},
                               {-side, -length, 0},
                               {side, -definition.spriteOffset, 0},
                               {side, -length, 0}};
    // In the order of the corners. With a length of 100 and a spacing of 25 the second coordinate
    // runs to 4, so the art is seen four times.
    const Vector2 uvs[] = {{0, 0}, {0, repeats}, {1, 0}, {1, repeats}};
    std::copy(std::begin(corners), std::end(corners), mesh_->verticies.begin());
    std::copy(std::begin(uvs), std::end(uvs), mesh_->uvs.begin());
}

void CreateRopeEffect::OnDestroy() {
    // Either part may be null if the rope was never attached. Clearing the pointers afterwards
    // keeps a second call from destroying them again.
    if (ropeEffect_) ropeEffect_->Destroy();
    if (ropeEnd_) ropeEnd_->Destroy();
    ropeEffect_ = ropeEnd_ = nullptr;
}

}  // namespace simulation

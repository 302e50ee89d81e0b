#pragma once

#include "models/projectiles/FlightModels.h"
#include "models/projectiles/TravelModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"
#include "simulation/track/PathImpl.h"

// How shots fly, and the end of a flight. Steering towards targets is in Seeking.h.
namespace simulation {

class Path;
class TrackTarget;

// ---- straight ahead -------------------------------------------------------------------------------------------------

// The commonest step of a late match: it reads no more than the shot and its place.
class TravelStrait final : public ProjectileBehavior {
public:
    RUNS(TravelStrait, ProjectileBehavior, TravelStraitModel)

    float speedFrames = 0;  // a tick; Accelerate changes it

    float GetRemainingDistance() const;  // by the definition's speed

    void OnInitialise() { TakeDefinition(); }
    void OnUpdatedModel() { TakeDefinition(); }
    void Process(int elapsed) {
        if (elapsed - projectile->createdAt >= lifespanFrames_) return projectile->Expire();
        TransformBehavior& transform = projectile->Transform();
        transform.SetPosition(transform.Position() + projectile->direction * speedFrames);
    }
    void State(MatchState& state);

private:
    void TakeDefinition();
    int lifespanFrames_ = 0;
};

class RandomRangeTravelStraight final : public ProjectileBehavior {
public:
    RUNS(RandomRangeTravelStraight, ProjectileBehavior, RandomRangeTravelStraightModel)

    int lifespanFrames = 0;

    void Recalculate();

    void OnInitialise();
    void OnUpdatedModel() { Recalculate(); }
    void OnAttatched() { projectile->lifespan = lifespanFrames; }
    void Process(int elapsed);
    void State(MatchState& state);

private:
    float startSpeed_ = 0;  // a second
};

class Accelerate final : public ProjectileBehavior {
public:
    RUNS(Accelerate, ProjectileBehavior, AccelerateModel)
    void OnAttatched() { FindBehaviors(); }
    void OnUpdatedModel() { FindBehaviors(); }
    void Process(int elapsed);

private:
    void FindBehaviors();
    Handle<TravelStrait> travel_;
    Handle<TrackTarget> track_;
};

class TravelTowardsEmitTower final : public ProjectileBehavior {
public:
    RUNS(TravelTowardsEmitTower, ProjectileBehavior, TravelTowardsEmitTowerModel)

    // Stands still until another behaviour sends it home. That behaviour also ends the shot there.
    void activeBehavior() { SetPaused(false); }
    void pauseBehavior() { SetPaused(true); }
    void SubStep(float frames);

    void OnInitialise() { pauseBehavior(); }
    void OnUpdatedModel() { pauseBehavior(); }
    void Process(int elapsed);
    void State(MatchState& state);

private:
    Vector3 targetDirection_{0, 0, 0};
};

// ---- along a line ---------------------------------------------------------------------------------------------------

// Along the track of the units, from the place of the unit that it was fired at.
class TravelAlongPath final : public ProjectileBehavior {
public:
    RUNS(TravelAlongPath, ProjectileBehavior, TravelAlongPathModel)

    Path* path = nullptr;
    float distanceTraveled = 0;
    bool hasOffsetPosition = false;
    Vector3 offsetPosition{0, 0, 0};  // from the track

    void SetTarget(const Target& target) override;
    void Process(int elapsed);
    void State(MatchState& state);

private:
    static constexpr float kNone = 99999;
    float prevRot_ = kNone;
};

// Along a path of its definition, which starts where the shot was fired and is turned with it. An ease path says how
// far along it is by then: its x over its largest x.
class FollowPath final : public ProjectileBehavior {
public:
    RUNS(FollowPath, ProjectileBehavior, FollowPathModel)

    float DistanceTravelled = 0;
    float GetPathLength() const { return Timing().Length(); }

    void OnInitialise();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    const PathImpl& Timing() const { return easePath_.IsEmpty() ? path_ : easePath_; }
    PathImpl path_, easePath_;
};

// ---- height, turning and places -------------------------------------------------------------------------------------

class ProjectileHeight final : public ProjectileBehavior {
public:
    RUNS(ProjectileHeight, ProjectileBehavior, ProjectileHeightModel)
    void OnInitialise();
    void OnUpdatedModel();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    PathImpl heightEase_;
    float startHeight_ = 0;
};

class FallToGround final : public ProjectileBehavior {
public:
    RUNS(FallToGround, ProjectileBehavior, FallToGroundModel)
    void SetStartPosition(Vector3 position) override;
    void Process(int elapsed);
    void State(MatchState& state);

private:
    float speed_ = 0;  // a second
    float groundHeight_ = 0;
};

// Stays on its target.
class Instant final : public ProjectileBehavior {
public:
    RUNS(Instant, ProjectileBehavior, InstantModel)
    void Process(int elapsed);
};

class Rotate final : public ProjectileBehavior {
public:
    RUNS(Rotate, ProjectileBehavior, RotateModel)
    void Process(int) { projectile->Transform().rotation += Definition().rotationFrames; }
};

class ProjectileZeroRotation final : public ProjectileBehaviorOnEmit {
public:
    RUNS(ProjectileZeroRotation, ProjectileBehaviorOnEmit, ProjectileZeroRotationModel)
    void OnEmit() override { projectile->SetRotation(0); }
};

class KeepInBounds final : public ProjectileBehavior {
public:
    RUNS(KeepInBounds, ProjectileBehavior, KeepInBoundsModel)
    void Process(int elapsed);
};

class ExpireProjectileAtScreenEdge final : public ProjectileBehavior {
public:
    RUNS(ExpireProjectileAtScreenEdge, ProjectileBehavior, ExpireProjectileAtScreenEdgeModel)
    void Process(int elapsed);
};

// Bounces off what others end at.
class ProjectileBlockerCollisionRebound final : public ProjectileBehavior {
public:
    RUNS(ProjectileBlockerCollisionRebound, ProjectileBehavior, ProjectileBlockerCollisionReboundModel)
    void SetStartPosition(Vector3 position) override { lastPosition_ = position; }
    bool FilterMapCollision(MapBlocker&) override { return true; }
    void Process(int elapsed);
    void State(MatchState& state);

private:
    Vector3 lastPosition_{0, 0, 0};
};

}  // namespace simulation

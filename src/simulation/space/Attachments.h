#pragma once

#include "models/display/DisplayModels.h"
#include "simulation/space/TransformBehavior.h"

namespace simulation {

class Tower;

// What ties an entity to another thing: where it is, and when it ends. All of these take their whole entity with them.

// ---- following a transform; when that is gone, the follower stays where it was put last -----------------------------

class TransformFollower : public RootBehavior {
public:
    SIMULATED(TransformFollower, RootBehavior)

    void Follow(TransformBehavior* transform) { followed_ = transform; }

    void OnAttatched() { entityTransform_ = entity->GetTransformBehavior(); }
    void OnDestroy() { entity->Destroy(); }
    void State(MatchState& state);

protected:
    Handle<TransformBehavior> followed_;
    TransformBehavior* entityTransform_ = nullptr;
};

class FollowTransform final : public TransformFollower {
public:
    RUNS(FollowTransform, TransformFollower, FollowTransformModel)
    void OnInitialise() { Follow(Live<TransformBehavior>(Definition().transform)); }
    void Process(int elapsed);
};

class FollowTransformPosition final : public TransformFollower {
public:
    RUNS(FollowTransformPosition, TransformFollower, FollowTransformPositionModel)
    void OnInitialise() {
        if (model) OnUpdatedModel();
    }
    void OnUpdatedModel();
    void Process(int elapsed);

private:
    Vector3 offset_{0, 0, 0};
};

class FollowTransformRotation final : public TransformFollower {
public:
    RUNS(FollowTransformRotation, TransformFollower, FollowTransformRotationModel)
    void OnInitialise() {
        if (model) OnUpdatedModel();
    }
    void OnUpdatedModel();
    void Process(int elapsed);

private:
    float rotationOffset_ = 0;
};

// ---- ends -----------------------------------------------------------------------------------------------------------

// After so many ticks, or ticks of rounds.
class AgeingDestroy final : public RootBehavior {
public:
    RUNS(AgeingDestroy, RootBehavior, AgeingDestroyModel)
    void EndAfter(int ticks, bool useRoundTime = false);

    void OnInitialise() {
        if (model) EndAfter(Definition().timeFrames, Definition().useRoundTime);
    }
    void Process(int elapsed);
    void OnDestroy() { entity->Destroy(); }
    void State(MatchState& state);

private:
    int Now() const;
    int createdAt_ = 0;
    int lifespan_ = 2147483647;
    bool useRoundTime_ = false;
};

// Together with another behaviour.
class DestroyOnTransformDestroy final : public RootBehavior {
public:
    RUNS(DestroyOnTransformDestroy, RootBehavior, DestroyOnTransformDestroyModel)
    void Watch(RootBehavior& other);

    void OnInitialise();
    void OnDestroy();

private:
    void OtherDestroyed(RootObject&) { Destroy(); }
    Handle<RootBehavior> other_;
};

// With a tower, or with its next upgrade.
class DestroyOnTowerSold final : public RootBehavior {
public:
    RUNS(DestroyOnTowerSold, RootBehavior, DestroyOnTowerSoldModel)
    void Watch(Tower& tower);

    void OnInitialise();
    void OnDestroy();

private:
    void TowerDestroyed(RootObject&) { Destroy(); }
    void TowerUpgraded() { Destroy(); }
    Handle<Tower> tower_;
};

}  // namespace simulation

#pragma once

#include "models/display/DisplayModels.h"
#include "models/towers/AirUnitModels.h"
#include "simulation/space/TransformBehavior.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

class HeliMovement;
class PathSupplier;

// Helicopters that head for one point get places around it. There is one group for those that follow the player's
// finger, and one for those in pursuit.
class HeliGroupOffset final : public RootBehavior {
public:
    RUNS(HeliGroupOffset, RootBehavior, HeliGroupOffsetModel)

    Text targetTypeId;
    Text baseTowerId;

    void NeedsUpdate() { needsUpdate_ = true; }
    void Update();
    Vector2 GetAvailableOffset(int towerId) const;  // (0, 0) for towers that are not in the group

    void OnInitialise();
    void OnDestroy();
    void State(MatchState& state);

private:
    void TowerSold(Tower& tower, float amount);
    static void CalculateOffsets(int count, SizedList<Vector2>& offsets);

    SizedList<Vector2> availableOffsets_;
    SizedList<int> idsOfHelisUsingOffset_;
    bool needsUpdate_ = false;
};

// Flies a helicopter to where the chosen mode wants it, with mass and a distance to others.
class HeliMovement final : public TowerBehavior {
public:
    RUNS(HeliMovement, TowerBehavior, HeliMovementModel)

    TransformBehavior* heliTransformBehavior = nullptr;
    Vector2 lastGroupOffset{0, 0};
    bool canMoveOutsideScreen = false;
    bool ignoreRepulsion = false;

    // The group of a mode, made on first use; null for modes without one.
    static HeliGroupOffset* GetGroupOffsetInstance(Simulation& sim, Text targetTypeId, Text baseTowerId);

    Vector2 GetPosition() const { return heliTransformBehavior->Position().ToVector2(); }

    // Somebody else sends it somewhere. Meanwhile its attacks can be held back.
    void SetCustomMovement(float x, float y, bool ignoreTargeting);
    void EndCustomMovement();

    void OnChangeTargetPriority(const TargetType& type) override;
    void OnUpgraded() override { FindPathSupplier(); }

    void OnInitialise();
    void OnAttatched();
    void Process(int elapsed);
    void OnDestroy() { EndCustomMovement(); }
    void State(MatchState& state);

private:
    struct CustomMovement {
        Vector2 position{0, 0};
        bool isActive = false;
    };

    void FindPathSupplier();
    void ApplyMovement(Vector2 destination, float seconds);
    Vector2 GetRepulsionVector(Vector2 position);
    void UpdateRotation(Vector2 position, Vector2 destination, Vector2 direction);
    void UpdateTilt();

    Handle<PathSupplier> currentPathSupplier_;
    Handle<HeliGroupOffset> heliGroupOffsetTouch_, heliGroupOffsetPursuit_;
    Vector2 currentVelocity_{0, 0};  // a second
    int lastElapsed_ = 0;
    int pathIndex_ = 0;
    CustomMovement customMovement_;
    PauseHolds heldBack_;
};

}  // namespace simulation

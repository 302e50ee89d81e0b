#pragma once

#include "models/emissions/EmissionModels.h"
#include "simulation/weapons/Emission.h"

// One shot, or several from one place. Angles are in degrees.
namespace simulation {

// ---- one shot -------------------------------------------------------------------------------------------------------

class SingleEmission final : public Emission {
public:
    RUNS(SingleEmission, Emission, SingleEmissionModel)
    void Emit(const EmitRequest& request) override { BaseEmit(request); }
};

class SingleEmissionAtTower final : public Emission {
public:
    RUNS(SingleEmissionAtTower, Emission, SingleEmissionAtTowerModel)
    void Emit(const EmitRequest& request) override;
};

class SingleEmissionDisplayOffset final : public Emission {
public:
    RUNS(SingleEmissionDisplayOffset, Emission, SingleEmissionDisplayOffsetModel)
    void Emit(const EmitRequest& request) override { BaseEmit(request); }
};

class SingleEmmisionTowardsTarget final : public Emission {
public:
    RUNS(SingleEmmisionTowardsTarget, Emission, SingleEmmisionTowardsTargetModel)
    void Emit(const EmitRequest& request) override { BaseEmit(request); }
    Vector3 GetDirection(const EmitRequest& request) override;
};

// Straight ahead of the tower, as far away as the target is, or where the way there ends.
class PointEmission final : public Emission {
public:
    RUNS(PointEmission, Emission, PointEmissionModel)
    void Emit(const EmitRequest& request) override;
};

// Appears at the target and hits it in its next step. Of several in one tick only the last hits.
class InstantDamageEmission final : public Emission {
public:
    RUNS(InstantDamageEmission, Emission, InstantDamageEmissionModel)
    void Emit(const EmitRequest& request) override;
    void Process(int elapsed);
    void State(MatchState& state);

private:
    Handle<Projectile> proj_;
    Handle<Quorb> target_;
};

// Fills the tower's bank. There is no shot.
class SendToBank final : public Emission {
public:
    RUNS(SendToBank, Emission, SendToBankModel)
    void Emit(const EmitRequest& request) override;
};

class RandomRotationEmission final : public Emission {  // of what is seen; it flies as usual
public:
    RUNS(RandomRotationEmission, Emission, RandomRotationEmissionModel)
    void Emit(const EmitRequest& request) override;
};

// ---- several --------------------------------------------------------------------------------------------------------

class ArcEmission : public Emission {
public:
    RUNS(ArcEmission, Emission, ArcEmissionModel)
    void Emit(const EmitRequest& request) override;
    Vector3 GetDirection(const EmitRequest& request) override;
    int Count() const { return count_; }  // shots of this release so far

protected:
    float Rotation(float middle) const;  // of the next shot

    int count_ = 0;
};

// Each shot begins anywhere near the eject point, and strays from its place in the arc.
class RandomArcEmission final : public ArcEmission {
public:
    RUNS(RandomArcEmission, ArcEmission, RandomArcEmissionModel)
    void Emit(const EmitRequest& request) override;
    Vector3 GetDirection(const EmitRequest& request) override;
};

// One shot at a time, stepping through the directions of an arc. The first round has one more than all later ones.
class AlternatingArcEmission final : public Emission {
public:
    RUNS(AlternatingArcEmission, Emission, AlternatingArcEmissionModel)
    void Emit(const EmitRequest& request) override;
    void State(MatchState& state);

private:
    float Middle(const EmitRequest& request);
    int currentEmissionCount_ = 0;
};

// Side by side, or one behind the other.
class ParallelEmission final : public Emission {
public:
    RUNS(ParallelEmission, Emission, ParallelEmissionModel)
    void Emit(const EmitRequest& request) override;
};

class RandomEmission final : public Emission {
public:
    RUNS(RandomEmission, Emission, RandomEmissionModel)
    void Emit(const EmitRequest& request) override;
};

}  // namespace simulation

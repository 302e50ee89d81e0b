#pragma once

#include "models/projectiles/QuorbChangeModels.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

namespace models {
class QuorbModel;
}

// Hits that change how a unit moves. The definition makes the status effect once; every unit that is hit gets the same
// one.
namespace simulation {

class Ability;

class Slow : public ProjectileBehavior {
public:
    RUNS(Slow, ProjectileBehavior, SlowModel)
    void Collide(Quorb& unit) override;

protected:
    virtual int GetLifespanFrames() { return Definition().lifespanFrames; }
    SlowModel::SlowMutator& Mutator();  // for this shot
    void Apply(Quorb& unit, int lifespan);
};

class SlowForQuorb final : public Slow {
public:
    RUNS(SlowForQuorb, Slow, SlowForQuorbModel)
    void Collide(Quorb& unit) override;

private:
    bool IsMeant(const QuorbModel& type) const;
};

class SlowOnPop final : public Slow {
public:
    RUNS(SlowOnPop, Slow, SlowOnPopModel)
    void Collide(Quorb& unit) override;
};

class SlowMinusAbilityDuration final : public Slow {
public:
    RUNS(SlowMinusAbilityDuration, Slow, SlowMinusAbilityDurationModel)
    void OnUpdatedModel() { ability_ = nullptr; }

protected:
    int GetLifespanFrames() override;

private:
    Handle<Ability> ability_;
};

class SlowMaimRozu final : public ProjectileBehavior {
public:
    RUNS(SlowMaimRozu, ProjectileBehavior, SlowMaimRozuModel)
    void Collide(Quorb& unit) override;
};

class Freeze final : public ProjectileBehavior {
public:
    RUNS(Freeze, ProjectileBehavior, FreezeModel)
    void Collide(Quorb& unit) override;
};

// These two are read through the definition of the shot.
class SlowModifierForTag final : public ProjectileBehavior {
public:
    RUNS(SlowModifierForTag, ProjectileBehavior, SlowModifierForTagModel)
};
class FreezeModifierForTags final : public ProjectileBehavior {
public:
    RUNS(FreezeModifierForTags, ProjectileBehavior, FreezeModifierForTagsModel)
};

// ---- back along the track -------------------------------------------------------------------------------------------

class Knockback final : public ProjectileBehavior {
public:
    RUNS(Knockback, ProjectileBehavior, KnockbackModel)
    void Collide(Quorb& unit) override;
};

class MoveBack final : public ProjectileBehavior {
public:
    RUNS(MoveBack, ProjectileBehavior, MoveBackModel)
    void Collide(Quorb& unit) override;
};

class Wind final : public ProjectileBehavior {
public:
    RUNS(Wind, ProjectileBehavior, WindModel)
    void Collide(Quorb& unit) override;
};

// Has a budget of its own, as large as the shot's first pierce.
class QuorbSlap final : public ProjectileBehavior {
public:
    RUNS(QuorbSlap, ProjectileBehavior, QuorbSlapModel)
    void Collide(Quorb& unit) override;
    void OnInitialise();
    void State(MatchState& state);

private:
    int maxPiercedAmount_ = 0;
    int piercedAmount_ = 0;
};

class PushBack final : public ProjectileBehavior {
public:
    RUNS(PushBack, ProjectileBehavior, PushBackModel)
    void Collide(Quorb& unit) override;
};

class GrabQuorb final : public ProjectileBehavior {  // only in the data
public:
    RUNS(GrabQuorb, ProjectileBehavior, GrabQuorbModel)
};

}  // namespace simulation

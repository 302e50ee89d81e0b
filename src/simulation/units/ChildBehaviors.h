#pragma once

#include "simulation/units/QuorbBehavior.h"

namespace models {
class ChangeGrowTypeModel;
class GrowBlockModel;
class GrowModel;
class QuorbModel;
class SetGrowToOnChildrenModel;
class SpawnChildrenModel;
}  // namespace models

namespace simulation {

// Turns what a pop has left into units: the popped one becomes the first of them, the others are new and follow behind
// it.
class SpawnChildren final : public QuorbBehavior {
public:
    RUNS(SpawnChildren, QuorbBehavior, SpawnChildrenModel)

    void CreatedChildren(const DamageResult& result, SizedList<Quorb*>& children, bool blockSpawnChildren);

private:
    static Quorb& CreateChild(Quorb& parent, QuorbModel& type, float distance, Vector3 position, float rotation);
};

// Tells Grow that units of one kind grow into another.
class SetGrowToOnChildren final : public QuorbBehavior {
public:
    RUNS(SetGrowToOnChildren, QuorbBehavior, SetGrowToOnChildrenModel)
};

// Layers come back, one at a time, up to the one at which it began.
class Grow final : public QuorbBehavior {
public:
    RUNS(Grow, QuorbBehavior, GrowModel)

    int growCeilingLayerNumber = 0;  // 0: not known yet. Children have their parent's.
    Text growToChildBaseId;          // units named after this one grow into the same variant of the other
    Text growToParentBaseId;

    void PreDegrade(DamageResult&, bool createEffect, Tower*) override;

    void OnInitialise() { ResetTimeUntilGrow(); }
    void OnUpdatedModel();
    void Process(int);
    void State(MatchState& state);

private:
    void ResetTimeUntilGrow();
    void FindWhatToGrowTo();
    void Regenerate();

    int timeTillGrow_ = 0;  // ticks
    Text growTo_;
    bool isReady_ = false;
};

// No growing as long as this lasts.
class GrowBlock final : public QuorbBehavior {
public:
    RUNS(GrowBlock, QuorbBehavior, GrowBlockModel)

    void OnAttatched();
    void OnDestroy() { hold_.Release(); }

private:
    PauseHold hold_;
};

// Only says what it stands for.
class ChangeGrowType final : public QuorbBehavior {
public:
    RUNS(ChangeGrowType, QuorbBehavior, ChangeGrowTypeModel)
};

}  // namespace simulation

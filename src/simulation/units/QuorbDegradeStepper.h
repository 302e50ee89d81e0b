#pragma once

#include <memory>

#include "models/core/Model.h"
#include "simulation/units/DamageResult.h"
#include "util/Ref.h"

namespace models {
class GameModel;
}

namespace simulation {

class Quorb;
class QuorbDegradeStep;

// Knows at once what a hit that pops layers leaves of a unit: a unit is a tree of layers, and all units at one depth of it have
// the same total health. Types for which that is not so say it (hasChildrenWithDifferentTotalHealths) and are worked out hit
// by hit.
class QuorbDegradeStepper final : public Counted {
public:
    explicit QuorbDegradeStepper(GameModel& model);
    ~QuorbDegradeStepper();

    // Writes what this much damage does into the unit's damage result.
    void UpdateDamageResult(Quorb& quorb, int damage, bool distributeToChildren, const Array<Text>& damageTypes);

    // Of the unit as it stands, with all layers below.
    int GetTotalQuorbHealth(const Quorb& quorb) const;
    // Of every unit that comes out of one of this type, together.
    int GetEffectiveHealth(const QuorbModel& quorbModel) const;

    // After changes to these definitions.
    void ForceUpdate(const Array<QuorbModel>& quorbModels);

private:
    QuorbDegradeStep& GetStep(const QuorbModel& quorbModel) const;
    float GetCashForLayers(QuorbModel& quorbModel, int layers, int lowestLayer) const;
    void StepHitByHit(const Quorb& quorb, const QuorbDegradeStep& step, DamageResult& result, int damage, int layerHealth);

    GameModel& model_;
    struct Steps;
    std::unique_ptr<Steps> steps_;
};

}  // namespace simulation

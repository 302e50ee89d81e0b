#pragma once

#include <memory>

#include "models/core/Model.h"
#include "simulation/units/DamageResult.h"
#include "util/OrderedMap.h"
#include "util/Ref.h"

namespace models {
class GameModel;
}

namespace simulation {

class Quorb;
class QuorbDegradeStep;

// Knows at once what a hit that pops layers leaves of a unit. A unit is a tree of layers, and all units at one depth of
// it have the same total health. Types for which that is not so say it (hasChildrenWithDifferentTotalHealths) and are
// worked out unit by unit.
class QuorbDegradeStepper final : public Counted {
public:
    explicit QuorbDegradeStepper(GameModel& model);
    ~QuorbDegradeStepper() override;

    // Writes what this much damage does into the unit's damage result.
    void UpdateDamageResult(Quorb& quorb, int damage, bool distributeToChildren, const Array<Text>& damageTypes);

    // From the unit as it stands down to the last layer, along one line of children.
    int GetTotalQuorbHealth(const Quorb& quorb) const;
    // Of a unit of this type and every unit that comes out of it, together.
    int GetEffectiveHealth(const QuorbModel& quorbModel) const;

    // After changes to these definitions, or with others in their place.
    void ForceUpdate(const Array<QuorbModel>& quorbModels);

private:
    friend class QuorbDegradeStep;
    void ClearCache();
    QuorbDegradeStep& GetStep(const QuorbModel& quorbModel) const;
    QuorbDegradeStep& Measured(QuorbModel& quorbModel);
    float GetCashForLayers(QuorbModel& quorbModel, int layers, int lowestLayer) const;

    void UpdateDamageResultForDifferentTotalHealths(QuorbDegradeStep& step, int damage, int layerHealth,
                                                    DamageResult& result) const;

    GameModel& model_;
    OrderedMap<Text, std::unique_ptr<QuorbDegradeStep>> quorbDegradeStepsByName_;
};

}  // namespace simulation

#pragma once

#include "simulation/rules/SimulationBehavior.h"
#include "simulation/units/Targetting.h"
#include "util/Event.h"
#include "util/OrderedMap.h"

namespace simulation {

class PathSegment;

// Which stretches of the track the towers of all players reach together, for those that may aim where another one sees.
class SharedTowerGrid final : public SimulationBehavior {
public:
    SIMULATED(SharedTowerGrid, SimulationBehavior)

    Event<> OnGridChanged;

    // An attack covers other stretches than before.
    void TowerPathSegmentsChanged(const SizedList<PathSegmentInRange>& oldPathSegments,
                                  const SizedList<PathSegmentInRange>& newPathSegments);
    void TowerPathSegmentsRemoved(const SizedList<PathSegmentInRange>& oldPathSegments);

    // One entry for each attack that covers the stretch. A stretch stays listed when the last one has gone.
    using Coverage = OrderedMap<PathSegment*, std::vector<PathSegmentInRange>>;
    const Coverage& GetSharedTowerPathSegments() const { return pathSegmentCounts_; }

private:
    void Remove(const SizedList<PathSegmentInRange>& segments);
    Coverage pathSegmentCounts_;
};

}  // namespace simulation

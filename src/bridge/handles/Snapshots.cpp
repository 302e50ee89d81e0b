/*
 * Finds a quorb's root model through its link at the moment of asking, not from the snapshot.
 */
#include "bridge/handles/Snapshots.h"

#include "models/quorbs/QuorbModel.h"
#include "simulation/units/Quorb.h"

namespace bridge {

Ref<QuorbModel> QuorbToSimulation::GetBaseModel() const {
    const Quorb* quorb = unit.Get<Quorb>();
    return quorb ? models::As<QuorbModel>(quorb->rootModel.Get()) : nullptr;
}

}  // namespace bridge

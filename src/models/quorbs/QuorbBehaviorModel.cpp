/*
 * Describes the two abstract bases of unit behaviours; the credited tower is a listed field that
 * is marked as not stored.
 */
#include "models/quorbs/QuorbBehaviorModel.h"

#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(QuorbBehaviorModel, "Assets.Scripts.Models.Quorbs") { f.Abstract(); }

DEFINE_MODEL(QuorbBehaviorModelWithTowerTracking, "Assets.Scripts.Models.Quorbs") {
    f.Abstract();
    FIELDS(tower);
    f.NotStored({tower});
}

}  // namespace models

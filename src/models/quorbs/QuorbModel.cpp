#include "models/quorbs/QuorbModel.h"

#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(QuorbModel, "Assets.Scripts.Models.Quorbs") { FIELDS(id); }

}  // namespace models

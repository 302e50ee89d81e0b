#include "models/filters/FilterModels.h"

#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(FilterModel, "Assets.Scripts.Models.Towers.Filters") { f.Abstract(); }

DEFINE_MODEL(FilterAllModel, "Assets.Scripts.Models.Towers.Filters") { f.Runs(); }

}  // namespace models

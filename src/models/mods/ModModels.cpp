#include "models/mods/ModModels.h"

#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(ApplyModModel, "Assets.Scripts.Models.Towers.Mods") {
    f.KeepsName();
    FIELDS(mod, target);
}

}  // namespace models

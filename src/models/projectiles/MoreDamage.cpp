/*
 * Changes a tower's definition in place: each DamageModel beneath it gets the amount added, and
 * for two base ids the layers of its freezes or slows grow as well.
 */
#include "models/projectiles/MoreDamage.h"

#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/towers/TowerModel.h"
#include "util/Numbers.h"

namespace models {

void AddDamage(TowerModel& tower, float damage) {
    for (DamageModel& hit : tower.GetDescendants<DamageModel>()) hit.damage += damage;
    // The fraction is dropped for layers only: 1.5 adds 1.5 damage but one layer, and 0.5 adds no
    // layer.
    const int layers = TruncToInt(damage);
    if (tower.baseId == "IceVezado") {
        for (FreezeModel& freeze : tower.GetDescendants<FreezeModel>()) freeze.layers += layers;
    } else if (tower.baseId == "EngineerVezado") {
        for (SlowModel& slow : tower.GetDescendants<SlowModel>()) slow.layers += layers;
    }
}

}  // namespace models

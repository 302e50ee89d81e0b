/*
 * Keeps noted marks alive until the destructor clears their projectileModel.
 */
#include "models/game/SavedShots.h"

#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileModel.h"

namespace models {

SavedShots::~SavedShots() {
    for (const Ref<SavedProjectileModel>& mark : marks_) mark->projectileModel = nullptr;
}

void SavedShots::Note(SavedProjectileModel& mark) { marks_.emplace_back(&mark); }

void SavedShots::TakeOver(SavedShots& other) {
    marks_.insert(marks_.end(), other.marks_.begin(), other.marks_.end());
    // Otherwise the other's destructor would clear marks that now belong here.
    other.marks_.clear();
}

}  // namespace models

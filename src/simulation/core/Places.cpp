/*
 * Gives each object that is asked for a row at its pool place and ties the row to the object's id.
 * A place can be used again by another life, so a row with a foreign id counts as stale and is
 * joined afresh. Resize and Leave do not check this: the object must have joined before.
 */
#include "simulation/core/Places.h"

#include <limits>

#include "simulation/core/Collidable.h"

namespace simulation {

int Places::RowOf(CommonBehaviorProxy& object) {
    const int row = object.PoolPlace();
    if (row >= static_cast<int>(rows_.size()) || rows_[row].id != object.Id) Join(object);
    return row;
}

void Places::Join(CommonBehaviorProxy& object) {
    const int row = object.PoolPlace();
    // Rows that are skipped over get id -1 and so belong to nobody.
    if (row >= static_cast<int>(rows_.size())) rows_.resize(row + 1, {0, 0, 0, -1});
    constexpr float kNowhere = std::numeric_limits<float>::quiet_NaN();  // near nothing, whatever the range
    const Collidable* collidable = As<Collidable>(&object);
    rows_[row] = {kNowhere, kNowhere, collidable ? collidable->Radius() : 0, object.Id};
    object.places_ = this;
    if (TransformBehavior* transform = object.entity->GetTransformBehaviorInParent()) transform->MirrorTo(*this, row, object.Id);
}

void Places::Resize(const CommonBehaviorProxy& object, float radius) { rows_[object.PoolPlace()].radius = radius; }

void Places::Leave(const CommonBehaviorProxy& object) { rows_[object.PoolPlace()].id = -1; }

}  // namespace simulation

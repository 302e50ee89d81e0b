/*
 * Starts and ends the rows that hold position, radius and id of a class's objects. PlaceOf joins
 * an object on first request, its transform then feeds the row through Move, and Leave ends it.
 */
#include "simulation/space/Places.h"

#include <limits>

#include "simulation/space/Collidable.h"

namespace simulation {

int Places::PlaceOf(CommonBehaviorProxy& object) {
    const int place = object.PoolPlace();
    if (place >= static_cast<int>(rowOf_.size()) || rows_[rowOf_[place]].id != object.Id) Join(object);
    return place;
}

void Places::Join(CommonBehaviorProxy& object) {
    const int place = object.PoolPlace();
    if (place >= static_cast<int>(rowOf_.size())) rowOf_.resize(place + 1);
    int& row = rowOf_[place];
    // Row 0 is the shared blank and must not be taken over. Once the rows are sorted, a new life
    // goes to the end even if its place had a row before.
    if (isSorted_ || row == 0) {
        row = static_cast<int>(rows_.size());
        rows_.emplace_back();
        filed_.emplace_back();
        placeAt_.push_back(place);
    }
    constexpr float kNowhere = std::numeric_limits<float>::quiet_NaN();  // near nothing, whatever the range
    const Collidable* collidable = As<Collidable>(&object);
    rows_[row] = {kNowhere, kNowhere, collidable ? collidable->Radius() : 0, object.Id};
    object.places_ = this;
    // The row must carry the id by now, because Move ignores a row of another id.
    if (TransformBehavior* transform = object.entity->GetTransformBehaviorInParent())
        transform->MirrorTo(*this, place, object.Id);
}

void Places::Resize(const CommonBehaviorProxy& object, float radius) {
    const int row = rowOf_[object.PoolPlace()];
    rows_[row].radius = radius;
    if (radius > filed_[row].radius) Loosen(filed_[row].cell);
    ++changes_;
}

void Places::Leave(const CommonBehaviorProxy& object) {
    rows_[rowOf_[object.PoolPlace()]].id = -1;
    ++changes_;
}

}  // namespace simulation

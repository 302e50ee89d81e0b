#pragma once

#include "simulation/objects/RootBehavior.h"
#include "simulation/space/CollisionGrid.h"
#include "util/Ref.h"

namespace simulation {

// What lies along a line: searches in circles, each of which touches the next. What lies in two of them comes twice.
template <class T>
class CollisionLine;

// Finds units and map blockers near a point or along a line, and lets the shots hit them.
class CollisionChecker final : public RootBehavior {
public:
    SIMULATED(CollisionChecker, RootBehavior)

    // T is Quorb or MapBlocker. gridMargin: the largest radius that a T can have. withRadiusOverride: in place of each
    // one's own radius and its further circles; below 0 those count.
    template <class T>
    CollisionState<T> GetInRange(float x, float y, float range, float gridMargin, float withRadiusOverride = -1) const {
        return CollisionState<T>(CollisionSearch(GetGrid(T::info), x, y, range, gridMargin, withRadiusOverride));
    }
    template <class T>
    CollisionLine<T> GetInLine(const Vector3& position, const Vector3& directionAndLength, float thickness) const {
        return CollisionLine<T>(*this, position, directionAndLength, thickness);
    }

    void MakeGrids();     // once, before the first tick
    void FillBlockers();  // after a change of the map's blockers

    // The units' cells are those of the last tick here, and new ones for everything that runs later in this one.
    void Process(int elapsed);

private:
    const CollisionGrid& GetGrid(const SimClass& info) const;

    Ref<CollisionGrid> quorbs_, blockers_;
};

template <class T>
class CollisionLine : public Walkable<CollisionLine<T>, T> {
public:
    CollisionLine(const CollisionChecker& checker, const Vector3& position, const Vector3& directionAndLength,
                  float thickness)
        : checker_(checker),
          position_(position),
          direction_(directionAndLength.Normalized()),
          length_(thickness > 0 ? directionAndLength.Magnitude() : -1),
          thickness_(thickness),
          at_(thickness),
          circle_(Circle()) {}
    T* Next() {
        while (at_ <= length_) {
            if (T* found = circle_.Next()) return found;
            at_ += 2 * thickness_;
            circle_ = Circle();
        }
        return nullptr;
    }

private:
    CollisionState<T> Circle() const {
        const Vector3 centre = position_ + direction_ * at_;
        return checker_.GetInRange<T>(centre.x, centre.y, thickness_, Constants::rozuRadius);
    }

    const CollisionChecker& checker_;
    Vector3 position_, direction_;
    float length_, thickness_, at_;
    CollisionState<T> circle_;
};

}  // namespace simulation

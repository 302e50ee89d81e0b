#pragma once

#include "simulation/objects/RootBehavior.h"
#include "simulation/space/Places.h"
#include "util/Vectors.h"

namespace models {
class TransformModel;
}

namespace simulation {

template <class T>
class Zoned;

// Where an entity is: position with z as height, rotation in degrees, scale. It can be carried by another one.
class TransformBehavior final : public RootBehavior {
public:
    RUNS(TransformBehavior, RootBehavior, TransformModel)

    float rotation = 0;
    Vector3 scale{1, 1, 1};
    Vector3 parentOffset{0, 0, 0};  // in the parent's turned frame

    const Vector3& Position() const { return position_; }
    void SetPosition(Vector3 position) {
        position_ = position;
        if (mirror_) mirror_->Move(place_, id_, position);
    }

    void SetParent(TransformBehavior* parent);
    void Set(const TransformBehavior& other);
    void UpdatePositionFromParent(int elapsed);

    // Watches every T that comes within a range of here (space/Zoned.h).
    template <class T>
    Zoned<T>& Zone(Delegate<float()> getRange, Delegate<void(T&)> enter, Delegate<void(Handle<T>)> exit,
                   Delegate<bool(T&)> filter = nullptr);

    // Keeps the row of an object that stands here up to date, for as long as that life lasts.
    void MirrorTo(Places& places, int place, int id) {
        mirror_ = &places;
        place_ = place;
        id_ = id;
        places.Move(place, id, position_);
    }

    void OnInitialise();
    void OnDestroy();
    void State(MatchState& state);

private:
    Vector3 position_{0, 0, 0};
    int place_ = 0, id_ = 0;
    Places* mirror_ = nullptr;
    Handle<TransformBehavior> parentTransform_;
};

}  // namespace simulation

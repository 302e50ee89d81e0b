#pragma once

#include "simulation/core/RootBehavior.h"
#include "util/Vectors.h"

namespace models {
class TransformModel;
}

namespace simulation {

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
        if (mirror_) *mirror_ = {position.x, position.y};
    }

    void SetParent(TransformBehavior* parent);
    void Set(const TransformBehavior& other);
    void UpdatePositionFromParent(int elapsed);

    // Keeps a copy of x and y up to date where a search reads many of them in a row. Whoever asked clears it again.
    void MirrorTo(Vector2* place) {
        mirror_ = place;
        if (place) *place = {position_.x, position_.y};
    }

    void OnInitialise();
    void OnDestroy();
    void State(MatchState& state);

private:
    Vector3 position_{0, 0, 0};
    Vector2* mirror_ = nullptr;
    Handle<TransformBehavior> parentTransform_;
};

}  // namespace simulation

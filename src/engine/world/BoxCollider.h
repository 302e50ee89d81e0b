#pragma once

#include <optional>

#include "engine/objects/Component.h"

namespace engine {

// What a Camera can pick.
class BoxCollider : public Component {
public:
    COMPONENT(BoxCollider, Component)

    Vector3 center{0, 0, 0}, size{1, 1, 1};
    // For what is drawn upright: X and Y are measured on the screen, as the drawing's are, and it has no depth.
    bool upright = false;

    struct Hit {
        Object* object;
        Vector3 point;
    };
    // The nearest under a point of the world's picture, of those on that layer or on any.
    static std::optional<Hit> Nearest(Vector2 inPicture, util::Text layer);

private:
    void OnEnable() override;
    void OnDisable() override;
    std::optional<float> DepthUnder(Vector3 onGround) const;
};

}  // namespace engine

// Parts of an asset that keep facing the camera.
#include "display/Forward.h"
#include "engine/objects/Describe.h"

namespace display {
namespace {

// Stays so far from its parent along the line of sight: on the same spot of the screen, however that one turns.
class OffsetTowardsCamera final : public Component {
public:
    COMPONENT(OffsetTowardsCamera, Component)

private:
    void LateUpdate() override {
        static const engine::Rotation cameraFace = engine::Rotation::Euler(util::kCameraTilt - 90, 0, 0);
        const Object* parent = GetObject().Parent();
        const engine::Rotation undone = parent ? parent->WorldRotation().Inverse() : engine::Rotation();
        GetObject().SetLocalPosition(undone * cameraFace * Vector3{0, offset, 0});
    }

    float offset = 0;
};

DEFINE_COMPONENT(OffsetTowardsCamera) { FIELDS(offset); }

// Keeps one rotation in the world, however its parent turns.
class RotationReset final : public Component {
public:
    COMPONENT(RotationReset, Component)

private:
    void LateUpdate() override { GetObject().SetWorldRotation(engine::Rotation::Euler(rotation)); }

    Vector3 rotation{0, 0, 0};
};

DEFINE_COMPONENT(RotationReset) { FIELDS(rotation); }

}  // namespace
}  // namespace display

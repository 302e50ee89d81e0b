// The match's heights reach the world but not the picture: what is higher is also nearer, by just as much. These two
// let a display show them all the same.
#include "display/Forward.h"
#include "engine/objects/Describe.h"

namespace display {
namespace {

// Shows `dived` in place of `surfaced` while the match holds it below the water.
class Diver final : public Component {
public:
    COMPONENT(Diver, Component)

private:
    void LateUpdate() override {
        const bool isBelow = GetObject().LocalPosition().y < 0;
        surfaced->SetActive(!isBelow);
        dived->SetActive(isBelow);
    }

    Weak<Object> surfaced, dived;
};
DEFINE_COMPONENT(Diver) { FIELDS(surfaced, dived); }

// For what is thrown or dropped: `picture` is as high as the match has it, and all else stays on the ground.
class Airborne final : public Component {
public:
    COMPONENT(Airborne, Component)

private:
    void LateUpdate() override {
        const Vector3 place = GetObject().WorldPosition();
        picture->SetWorldPosition(place + Vector3{0, std::max(place.y, 0.f), 0});
    }

    Weak<Object> picture;
};
DEFINE_COMPONENT(Airborne) { FIELDS(picture); }

}  // namespace
}  // namespace display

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

}  // namespace
}  // namespace display

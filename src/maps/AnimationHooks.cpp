// What the end of an animator's state, or a control, can call to put an object away.

#include "engine/objects/Describe.h"

namespace maps {
namespace {

class SetActiveCallback final : public engine::Component {
public:
    COMPONENT(SetActiveCallback, engine::Component)
    void HideTarget() { target->SetActive(false); }

private:
    async::Weak<engine::Object> target;
};
DEFINE_COMPONENT(SetActiveCallback) {
    FIELDS(target);
    ACTION(HideTarget);
}

class DestroyComponent final : public engine::Component {
public:
    COMPONENT(DestroyComponent, engine::Component)
    void TriggerDestroy() { GetObject().Destroy(); }
};
DEFINE_COMPONENT(DestroyComponent) { ACTION(TriggerDestroy); }

}  // namespace
}  // namespace maps

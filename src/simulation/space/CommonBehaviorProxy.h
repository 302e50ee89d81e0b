#pragma once

#include "simulation/objects/Mutable.h"
#include "simulation/space/TransformBehavior.h"

namespace simulation {

class Places;

// A mutable thing that stands somewhere: its own transform and display, or those of the entity above.
class CommonBehaviorProxy : public Mutable {
public:
    SIMULATED(CommonBehaviorProxy, Mutable)

    mutable TransformBehavior* transform = nullptr;
    DisplayBehavior* display = nullptr;

    // Before it is attached, the transform is looked up.
    TransformBehavior& Transform() const {
        return transform ? *transform : *(transform = entity->GetTransformBehaviorInParent());
    }
    const Vector3& Position() const { return Transform().Position(); }
    void SetPosition(Vector3 position) { Transform().SetPosition(position); }
    float Rotation() const { return Transform().rotation; }
    void SetRotation(float degrees) { Transform().rotation = degrees; }
    const Vector3& Scale() const { return Transform().scale; }
    void SetScale(Vector3 scale) { Transform().scale = scale; }

    void OnAttatched();
    void OnDestroy();

protected:
    friend class Places;
    Places* places_ = nullptr;  // where searches look for it, once one asked
};

class SelectableObject : public CommonBehaviorProxy {
public:
    SIMULATED(SelectableObject, CommonBehaviorProxy)

    virtual void Selected() {}
    virtual void UnSelected() {}
    virtual void Hilight() {}
    virtual void UnHighlight() {}

    void OnDestroy();
};

}  // namespace simulation

#pragma once

#include <string>

#include "bridge/handles/Selectable.h"
#include "util/Event.h"
#include "util/Text.h"
#include "util/Vectors.h"

namespace models {
class RemoveableModel;
}
namespace simulation {
class MapGizmo;
class Removeable;
}  // namespace simulation

namespace bridge {

// A thing on the map with a button. These handles are made anew for each request; one whose thing is gone is disabled.
class MapInteractable : public Selectable {
public:
    virtual bool IsDisabled() const { return false; }
    virtual bool IsConfirmable() const { return true; }
    virtual void OnButtonConfirm() const {}
    virtual std::string GetButtonText() const { return {}; }
    virtual Vector3 GetDisplayPosition() const { return {0, 0, 0}; }

    // The action is called whenever the button may have changed, until it is detached or this handle goes.
    virtual void AttachUpdateTextAction(Delegate<void()>) {}
    virtual void DetachUpdateTextAction() {}
};

// A machine that can be switched on.
class MapGizmoToSimulation final : public MapInteractable {
public:
    explicit MapGizmoToSimulation(Link gizmo);

    const MapGizmo* GetSimGizmo() const;

    bool IsDisabled() const override;
    bool IsConfirmable() const override;
    void OnButtonConfirm() const override;
    std::string GetButtonText() const override;
    Vector3 GetDisplayPosition() const override { return position_; }
    void AttachUpdateTextAction(Delegate<void()> action) override;
    void DetachUpdateTextAction() override;

private:
    Link gizmo_;
    Vector3 position_;
    Connection onDisplayChanged_, onCashChanged_;
};

// An obstacle that can be removed for a price.
class RemovableToSimulation final : public MapInteractable {
public:
    explicit RemovableToSimulation(Link removable);

    Ref<RemoveableModel> model;

    int id() const override { return removable_.Id(); }
    int GetRemoveableId() const { return id(); }
    Text GetRemoveableName() const;
    const Removeable* GetSimRemovable() const;
    bool SellRemovable(bool ignoreCost, bool queueAction) const;

    bool IsDisabled() const override;
    bool IsConfirmable() const override;
    void OnButtonConfirm() const override { SellRemovable(false, true); }
    std::string GetButtonText() const override { return preFormatedCostTxt_; }
    Vector3 GetDisplayPosition() const override;
    void AttachUpdateTextAction(Delegate<void()> action) override;
    void DetachUpdateTextAction() override { onCashChanged_.Disconnect(); }

private:
    Link removable_;
    std::string preFormatedCostTxt_;
    Connection onCashChanged_;
};

}  // namespace bridge

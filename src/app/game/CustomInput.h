#pragma once

#include <vector>

#include "app/game/Forward.h"
#include "display/Forward.h"

namespace app {

// A choice on the map that a tower's priority or an ability asks for: points, or another tower. The InputManager feeds
// it the pointer until it has handed its result to the bridge.
class CustomInput {
public:
    // Null where nothing is to be chosen.
    static std::shared_ptr<CustomInput> For(const TowerHandle& tower);
    static std::shared_ptr<CustomInput> For(const bridge::AbilityToSimulation& ability);
    virtual ~CustomInput() = default;

    bool IsOrphaned() const;  // the tower that asked is gone

    virtual Text GetHelperMessage() const = 0;
    virtual void EnterInputMode() = 0;
    void ExitInputMode() { DestroyMarkers(); }
    virtual void UpdateCursorPosition(Vector3 /*inDisplaySpace*/, bool /*isCursorActive*/) {}
    virtual void CursorDown(bool /*isCursorInWorld*/) {}
    virtual void CursorUp(Vector2 cursorPosWorld) = 0;  // only on the map

protected:
    explicit CustomInput(TowerHandle tower) : tower(std::move(tower)) {}
    display::VistaDisplayNode* AddMarker(Text displayId);  // null without such a display
    void DestroyMarkers();

    const TowerHandle tower;

private:
    std::vector<Weak<display::VistaDisplayNode>> targetImages;
};

}  // namespace app

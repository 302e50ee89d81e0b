#pragma once

#include <vector>

#include "app/game/Forward.h"

namespace app {

class RemovableButton;

// Puts a price tag on the selected obstacle or machine.
class RemovableHandler final : public Component {
public:
    COMPONENT(RemovableHandler, Component)
    static inline Weak<RemovableHandler> instance;

    void Init();
    void DeInit();
    void HideAll();  // at once
    static void ClearSelected();

private:
    void OnEnable() override { instance = this; }
    void OnSelectionChanged(const SelectableHandle& selected);
    void HideBtn();
    RemovableButton& TakeButton();

    Weak<RemovableButton> removableBtn;          // the open one
    std::vector<Weak<RemovableButton>> buttons;  // others may still be closing

    Weak<Object> removablePrefab, background;
};

}  // namespace app

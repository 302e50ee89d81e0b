#pragma once

#include "app/Names.h"

namespace app {

// Only chooses what the go button shows. What a press does is up to InGame::ToggleFastForward.
class GoFastForwardToggle final : public Component {
public:
    COMPONENT(GoFastForwardToggle, Component)

    void Reset() { ShowOnly(*goImage); }
    void TurnOnFastForward() { ShowOnly(*fastForwardOnImage); }
    void TurnOffFastForward() { ShowOnly(*fastForwardOffImage); }
    bool IsFastForward() const { return fastForwardOnImage->IsActiveSelf(); }

    void Lock();
    void Unlock();
    bool IsLocked() const;

private:
    void LateUpdate() override;
    void ShowOnly(const Object& shown);

    Weak<Object> goImage, fastForwardOnImage, fastForwardOffImage;
};

// Comes up while something is being placed.
class PlacementButton : public Component {
public:
    COMPONENT(PlacementButton, Component)
    void Show();
    void Hide();

private:
    Weak<Animator> animator;
};

class ConfirmPurchaseButton final : public PlacementButton {
public:
    COMPONENT(ConfirmPurchaseButton, PlacementButton)
};

class CancelPurchaseButton final : public PlacementButton {
public:
    COMPONENT(CancelPurchaseButton, PlacementButton)
};

// Beside the message that asks for a choice on the map.
class CancelActionButton final : public PlacementButton {
public:
    COMPONENT(CancelActionButton, PlacementButton)
    void ToggleDetails(bool open) { open ? Show() : Hide(); }
};

}  // namespace app

/*
 * Shows a tag with a text and a confirm button on the selected map object, and takes it away when
 * the selection changes. OnSelectionChanged drives it: HideBtn closes the old tag, then TakeButton
 * finds or makes one for the new object. Confirming or dismissing doesn't close the tag directly
 * but cancels the selection. Init and DeInit belong in pairs, since they join and leave the events
 * of the input manager and the match.
 */
#include "app/hud/RemovableHandler.h"

#include <algorithm>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/hud/Hud.h"
#include "app/lobby/CoopPlayerSliderPanel.h"
#include "app/lobby/UiCoopManager.h"
#include "bridge/handles/MapInteractable.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "widgets/sound/Sounds.h"

namespace app {

class RemovableButton final : public Component {
public:
    COMPONENT(RemovableButton, Component)

    void SetInteractable(std::shared_ptr<bridge::MapInteractable> shown) {
        interactable = std::move(shown);
        animator->SetInteger(hud::visibleStateLabel, animationStateOpen);
        SetActive(true);
        const Vector3 position = interactable->GetDisplayPosition();
        const Vector2 pixel = InGame::instance->GetUIFromWorld({position.x, position.z}, true);
        GetObject().SetWorldPosition({pixel.x, pixel.y, 0});
        // Needs the position just set, since it clamps the local one that follows from it.
        KeepOnMap();
        UpdateText();
        // Held weakly, because the interactable may outlive this button.
        interactable->AttachUpdateTextAction([self = Weak(this)] {
            if (self) self->UpdateText();
        });
        GenericUIButtonClickSounds::instance->PlayClickSound();
    }

    void Close(bool immediate) {
        // The member is emptied before the detaching, so an UpdateText that still arrives finds
        // null and returns. Closing twice detaches once.
        if (interactable) std::exchange(interactable, nullptr)->DetachUpdateTextAction();
        if (immediate) return SetActive(false);
        GenericUIButtonClickSounds::instance->PlayReturn2Sound();
        animator->SetInteger(hud::visibleStateLabel, animationStateClosed);
        StartRoutine(DeactivateWhenClosed());
    }

private:
    static constexpr int animationStateOpen = 0, animationStateClosed = 1;
    static constexpr const char* closedStateName = "Closed";

    // Keeps the tag's edges inside its parent: if that runs from -500 to 500 and the tag from -60
    // to 60 about its origin, x stays within -440 to 440. The tag must not be larger than the
    // parent, or std::clamp would get its bounds the wrong way round.
    void KeepOnMap() {
        Object& tag = GetObject();
        const engine::Rect map = tag.Parent()->LocalRect(), own = tag.LocalRect();
        const Vector3 at = tag.LocalPosition();
        tag.SetLocalPosition({std::clamp(at.x, map.x - own.x, map.Right() - own.Right()),
                              std::clamp(at.y, map.y - own.y, map.Top() - own.Top()), 0});
    }

    void UpdateText() {
        if (!interactable) return;
        cost->SetText(interactable->GetButtonText());
        confirmButton->SetInteractable(interactable->IsConfirmable());
    }

    void OnSellRemovable() {
        // The copy keeps the object alive during the call, even if confirming changes the
        // selection and Close drops the member.
        if (const auto confirmed = interactable) confirmed->OnButtonConfirm();
        DeselectRemovable();
    }

    void DeselectRemovable() { RemovableHandler::ClearSelected(); }

    Routine DeactivateWhenClosed() {
        while (!animator->HasReached(closedStateName)) co_await async::NextFrame();
        SetActive(false);
    }

    std::shared_ptr<bridge::MapInteractable> interactable;

    Weak<Label> cost;
    Weak<Animator> animator;
    Weak<Button> confirmButton;
};
DEFINE_COMPONENT(RemovableButton) {
    FIELDS(cost, animator, confirmButton);
    ACTION(OnSellRemovable);
    ACTION(DeselectRemovable);
}

DEFINE_COMPONENT(RemovableHandler) { FIELDS(removablePrefab, background); }

void RemovableHandler::Init() {
    Listen(InGame::instance->im->OnSelectionChanged, &RemovableHandler::OnSelectionChanged);
    Listen(InGame::instance->CloseInGamePopupsAction, &RemovableHandler::HideAll);
}

void RemovableHandler::DeInit() {
    StopListening(InGame::instance->im->OnSelectionChanged);
    StopListening(InGame::instance->CloseInGamePopupsAction);
    HideAll();
}

void RemovableHandler::ClearSelected() { InGame::instance->im->CancelSelection(); }

void RemovableHandler::OnSelectionChanged(const SelectableHandle& selected) {
    HideBtn();
    if (UiCoopManager::instance->coopPlayerSliderPanel->isVisible) return;
    // Null for a selection of another kind, or for none.
    auto interactable = std::dynamic_pointer_cast<bridge::MapInteractable>(selected);
    if (!interactable || interactable->IsDisabled()) return;
    background->SetActive(true);
    removableBtn = TakeButton();
    removableBtn->SetInteractable(std::move(interactable));
}

// A closing tag stays active until its animation ends, so it isn't taken and another is used or
// made; two can be on the map for a moment.
RemovableButton& RemovableHandler::TakeButton() {
    for (const Weak<RemovableButton>& button : buttons)
        if (!button->GetObject().IsActiveSelf()) return *button;
    return *buttons.emplace_back(removablePrefab->Instantiate("Removable", GetObject()).Require<RemovableButton>());
}

void RemovableHandler::HideBtn() {
    if (removableBtn) std::exchange(removableBtn, nullptr)->Close(false);
    background->SetActive(false);
}

void RemovableHandler::HideAll() {
    // Goes through the whole list, as tags that are still closing are no longer in removableBtn.
    for (const Weak<RemovableButton>& button : buttons) button->Close(true);
    removableBtn = nullptr;
    background->SetActive(false);
}

}  // namespace app

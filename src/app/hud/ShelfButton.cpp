/*
 * Turns presses, exits and clicks into selecting, asking for details or refusing. The pointer
 * handlers mostly set state, while a long press and a refusal are decided in AdvanceTimers, which
 * a subclass has to call each frame. The rest recycles buttons between two parents and shows a
 * count on a badge.
 */
#include "app/hud/ShelfButton.h"

#include <fmt/core.h>

#include "app/game/InGame.h"
#include "async/Loop.h"
#include "engine/Input.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "util/TextFormat.h"
#include "widgets/sound/Sounds.h"

namespace app {

DEFINE_COMPONENT(ShelfButton) {}

void ShelfButton::OnPointerDown(const engine::PointerEvent&) {
    selectionTimer = 0;
    // If ButtonActivated returns true the item has been taken up already. Otherwise the press is
    // only remembered, and AdvanceTimers refuses once the held pointer is over the scene.
    isHeldInVain_ = !ButtonActivated();
}

// Two clicks with one on the map between them are no double click.
void ShelfButton::OnPointerExit() {
    selectionTimer.reset();
    doubleClickTimer = -1;
}

void ShelfButton::OnPointerClick(const engine::PointerEvent&) {
    const bool isDoubleClick = doubleClickTimer > 0;
    doubleClickTimer = doubleClickSeconds;
    if (isDoubleClick) ShowDetails(true);
    else Select();
}

std::string ShelfButton::WhyRefused() const {
    return fmt::format("{} is held already, locked, used up or too dear", GetObject().name.View());
}

void ShelfButton::Refuse() {
    engine::Input::Current().onRefused.Raise(WhyRefused());
    GenericUIButtonClickSounds::instance->PlayRefusedSound();
    GetObject().Require<Animator>("face").SetTrigger("Refused");
}

void ShelfButton::AdvanceTimers() {
    // It may still be a click, or scroll the shelf: only who pulls at it over the map expects to hold something.
    isHeldInVain_ &= engine::Input::Current().IsHeld(engine::PointerButton::left);
    if (isHeldInVain_ && InGame::instance->HitScene()) {
        isHeldInVain_ = false;
        Refuse();
    }
    const float seconds = async::UnscaledDeltaTime();
    if (doubleClickTimer > 0) doubleClickTimer -= seconds;
    // No value means that no press is running. The addition sits inside the test, and the reset
    // below lets one press fire only once, at 1.5 s.
    if (!selectionTimer || (*selectionTimer += seconds) < selectionTimerMax) return;
    selectionTimer.reset();
    Select();
    ShowDetails(false);
}

void ShelfButton::OnDisable() {
    selectionTimer.reset();
    doubleClickTimer = -1;
}

void ButtonPool::Describe(engine::Fields& f) { FIELDS(container, holder, buttonTemplate); }

Object& ButtonPool::Take(Text name) {
    // A waiting button is used before the template is copied. It still carries the state of its
    // last use, so the caller has to set it up anew.
    if (holder->Children().empty()) return buttonTemplate->Instantiate(name, *container);
    Object& button = *holder->Children().front();
    button.name = name;
    button.SetParent(container.Get());
    return button;
}

void ButtonPool::ReturnAll() {
    while (!container->Children().empty()) container->Children().front()->SetParent(holder.Get());
}

DEFINE_COMPONENT(CountBadge) { FIELDS(powerCountText); }

void CountBadge::UpdateUseCount(int count) {
    // shown_ starts at -1, so a first count of 0 still gets through and hides the badge.
    if (std::exchange(shown_, count) == count) return;
    powerCountText->SetText(util::ToGrouped(count));
    SetActive(count > 0);
}

}  // namespace app

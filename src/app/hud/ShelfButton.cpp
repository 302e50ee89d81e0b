#include "app/hud/ShelfButton.h"

#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "util/TextFormat.h"

namespace app {

DEFINE_COMPONENT(ShelfButton) {}

void ShelfButton::OnPointerDown(const engine::PointerEvent&) {
    selectionTimer = 0;
    ButtonActivated();
}

void ShelfButton::OnPointerClick(const engine::PointerEvent&) {
    const bool isDoubleClick = doubleClickTimer > 0;
    doubleClickTimer = doubleClickSeconds;
    if (isDoubleClick) ShowDetails(true);
    else Select();
}

void ShelfButton::AdvanceTimers() {
    const float seconds = async::UnscaledDeltaTime();
    if (doubleClickTimer > 0) doubleClickTimer -= seconds;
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
    if (std::exchange(shown_, count) == count) return;
    powerCountText->SetText(util::ToGrouped(count));
    SetActive(count > 0);
}

}  // namespace app

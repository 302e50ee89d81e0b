/*
 * Scrolls a grid of buttons by dragging, without a scroll view. Each Update first settles whether
 * a press is being followed, then adds the pointer's movement to a clamped target shift and eases
 * the grid towards it. Derived classes supply the direction and the furthest shift. Nothing moves
 * until the drag has clearly gone along the list, and the target is kept between presses.
 */
#include "app/hud/PageSwipe.h"

#include <algorithm>
#include <cmath>

#include "app/game/InGame.h"
#include "engine/Input.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Groups.h"
#include "widgets/popups/PopupScreen.h"

namespace app {

DEFINE_COMPONENT(PageSwipe) { FIELDS(layoutGroup, rect, lerpDelta, swipeRatio); }

void PageSwipe::OnWake() { startPos = layoutGroup->GetObject().LocalPosition(); }

void PageSwipe::Reset() {
    layoutGroup->GetObject().SetLocalPosition(startPos);
    locked = startScrolling = false;
    target = {0, 0};
    triggerA = triggerB = 0;
    lerpDelta = 0.5f;
}

// An open upgrade screen or popup counts as a release, which ends the swipe. If the button is
// still held when it closes, that counts as a new press.
bool PageSwipe::IsPointerDown() {
    if (InGame::IsUpgradeScreenOpen()) return false;
    if (PopupScreen::instance && PopupScreen::instance->IsPopupActive()) return false;
    return engine::Input::Current().IsHeld(engine::PointerButton::left);
}

Vector2 PageSwipe::GetPointerPos(bool convertToPercentile) {
    const Vector2 pixel = engine::Input::Current().PointerPosition();
    const Vector2 screen = engine::Stage::Current().GetDevice().ScreenSize();
    return convertToPercentile ? Vector2{pixel.x / screen.x, pixel.y / screen.y} : pixel;
}

int PageSwipe::GetButtonCount() const { return static_cast<int>(layoutGroup->GetObject().Children().size()); }

// Only a press that begins in `rect` is followed.
void PageSwipe::CheckPointer() {
    const bool isDown = IsPointerDown();
    const bool isNewPress = !std::exchange(wasDown, isDown);
    if (!isDown) {
        // Letting go also lifts a Lock.
        locked = pointerDown = startScrolling = false;
        triggerA = triggerB = 0;
    } else if (isNewPress) {
        pointerDown = rect->ContainsPoint(GetPointerPos(false));
        // Starts from the press itself, so the jump from the pointer's last position is not taken
        // for a drag.
        prevPointerPos = GetPointerPos(true);
    }
}

void PageSwipe::Update() {
    CheckPointer();
    const Vector2 pointer = GetPointerPos(true);
    // The position is updated even while locked, so unlocking causes no leap.
    const Vector2 moved = pointer - std::exchange(prevPointerPos, pointer);
    if (pointerDown && !locked) Follow(moved);
}

void PageSwipe::Follow(Vector2 moved) {
    constexpr float kLeastShare = 0.01f;
    Object& grid = layoutGroup->GetObject();
    const bool isVertical = PointerOrientation() == UIOrientation::Vertical;
    // Signed sums: movement back and forth cancels out.
    triggerA += isVertical ? moved.x : moved.y;
    triggerB += isVertical ? moved.y : moved.x;

    const Vector2 screen = engine::Stage::Current().GetDevice().ScreenSize();
    // Turns a share of the screen into pixels, then into the grid's own units.
    const float along = (isVertical ? moved.y * screen.y : moved.x * screen.x) / grid.WorldScale().x;
    const Vector2 reach = Reach(GetButtonCount(), layoutGroup->cell + layoutGroup->gap);
    // Both axes get the movement, but the one whose reach is 0 stays at 0. Reach must give x of at
    // most 0 and y of at least 0, or the clamp's bounds would be reversed.
    target = {std::clamp(target.x + along, reach.x, 0.0f), std::clamp(target.y + along, 0.0f, reach.y)};

    if (!startScrolling) {
        // With a swipeRatio of 5 and 0.004 across, the way along must exceed 0.02; with nothing
        // across, 0.01 is enough.
        startScrolling = std::abs(triggerB) > std::max(kLeastShare, std::abs(triggerA) * swipeRatio);
        if (!startScrolling) return;
        if (pageSwipeDelegate) pageSwipeDelegate();
    }
    const Vector3 now = grid.LocalPosition();
    // At 0.5 each Update covers half of what is left: towards 100 the grid goes to 50, then 75. It
    // stops where it is on release.
    grid.SetLocalPosition({std::lerp(now.x, startPos.x + target.x, lerpDelta),
                           std::lerp(now.y, startPos.y + target.y, lerpDelta), now.z});
}

namespace {

// Two columns, of which five rows are in sight.
class SidePageSwipe final : public PageSwipe {
public:
    COMPONENT(SidePageSwipe, PageSwipe)

private:
    UIOrientation PointerOrientation() const override { return orientation; }
    Vector2 Reach(int buttonCount, Vector2 step) const override {
        // 13 buttons fill 7 rows, so the grid can rise by 2 steps; up to 10 buttons it stays put.
        return {0, step.y * std::max((buttonCount + 1) / 2 - 5, 0)};
    }

    UIOrientation orientation = UIOrientation::Vertical;
};
DEFINE_COMPONENT(SidePageSwipe) { FIELDS(orientation); }

// One row, of which seven buttons are in sight.
class BottomPageSwipe final : public PageSwipe {
public:
    COMPONENT(BottomPageSwipe, PageSwipe)

private:
    UIOrientation PointerOrientation() const override { return UIOrientation::Horizontal; }
    Vector2 Reach(int buttonCount, Vector2 step) const override {
        // 10 buttons with a step of 90.5 leave 3 out of sight: 271.5, rounded up to 272, and
        // negative because the row moves left.
        return {-std::ceil(step.x * std::max(buttonCount - 7, 0)), 0};
    }
};
DEFINE_COMPONENT(BottomPageSwipe) {}

}  // namespace
}  // namespace app

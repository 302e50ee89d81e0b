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
    target = trigger = {0, 0};
    lerpDelta = 0.5f;
}

bool PageSwipe::IsPointerDown() {
    if (InGame::IsUpgradeScreenOpen()) return false;
    if (PopupScreen::instance && PopupScreen::instance->IsPopupActive()) return false;
    return engine::Input::Current().IsHeld(engine::PointerButton::left);
}

void PageSwipe::Update() {
    const Vector2 position = engine::Input::Current().PointerPosition();
    const Vector2 moved = position - std::exchange(prevPointerPos, position);
    const bool isDown = IsPointerDown();
    const bool isNewPress = !std::exchange(wasDown, isDown);
    if (!isDown) {
        locked = pointerDown = startScrolling = false;
        trigger = {0, 0};
    } else if (isNewPress) {
        pointerDown = rect->ContainsPoint(position);
    } else if (pointerDown && !locked) {
        Follow(moved);
    }
}

void PageSwipe::Follow(Vector2 pixels) {
    constexpr float kLeastShare = 0.01f;
    Object& grid = layoutGroup->GetObject();
    const Vector2 screen = engine::Stage::Current().GetDevice().ScreenSize();
    const Vector2 share{pixels.x / screen.x, pixels.y / screen.y};
    const bool isVertical = PointerOrientation() == UIOrientation::Vertical;
    trigger = trigger + (isVertical ? Vector2{share.y, share.x} : share);

    const float along = (isVertical ? pixels.y : pixels.x) / grid.WorldScale().x;
    const Vector2 reach = Reach(std::ssize(grid.Children()), layoutGroup->cell + layoutGroup->gap);
    target = {std::clamp(target.x + along, reach.x, 0.0f), std::clamp(target.y + along, 0.0f, reach.y)};

    if (!startScrolling) {
        startScrolling = std::abs(trigger.x) > std::max(kLeastShare, std::abs(trigger.y) * swipeRatio);
        if (!startScrolling) return;
        if (pageSwipeDelegate) pageSwipeDelegate();
    }
    const Vector3 now = grid.LocalPosition();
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
        return {-std::ceil(step.x * std::max(buttonCount - 7, 0)), 0};
    }
};
DEFINE_COMPONENT(BottomPageSwipe) {}

}  // namespace
}  // namespace app

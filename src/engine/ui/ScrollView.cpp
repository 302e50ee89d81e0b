/*
 * Scrolls a content object inside a view and keeps a bar in step with it. The offset is not stored
 * apart: it is read from the content's anchored position, and MoveTo() writes it there after
 * clamping it to the range. Dragging moves the content at once, while the wheel and the speed left
 * by a drag are worked off in LateUpdate(). The bar reads the view's normalized position each
 * frame and sends its own drags back through the same setter.
 */
#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "engine/objects/Describe.h"

namespace engine {
namespace {

// A speed of 1000 is down to about 141 after half a second and to 20 after a whole one.
constexpr float kCoastingLeft = 0.02f;  // of the speed after a second
constexpr float kSlowest = 20;          // units a second
constexpr float kWheelSeconds = 0.05f;  // in which it goes most of the way

// Along a view's axis, counted from its start.
float Along(Vector2 step, bool isHorizontal) { return isHorizontal ? step.x : -step.y; }

}  // namespace

DEFINE_COMPONENT(ScrollView) { FIELDS(content_, horizontal_, wheelStep_); }

void ScrollView::OnWake() {
    if (!Get<Mask>()) GetObject().Add<Mask>();
    Hang();
}

void ScrollView::OnDisable() {
    CancelDrag();
    StopMovement();
}

// Done once, by OnWake() or by an earlier MoveTo(). Along the axis it puts anchors and pivot at
// the start, which is 1 for a vertical view since y grows upwards. The size is taken before and
// set again after, because new anchors could change it.
void ScrollView::Hang() {
    if (std::exchange(isHung_, true)) return;
    Object& content = *content_;
    const Vector2 size = content.Size();
    Vector2 min = content.AnchorMin(), max = content.AnchorMax(), pivot = content.Pivot(),
            position = content.AnchoredPosition();
    float Vector2::* const axis = horizontal_ ? &Vector2::x : &Vector2::y;
    min.*axis = max.*axis = pivot.*axis = horizontal_ ? 0 : 1;
    position.*axis = 0;
    content.SetAnchors(min, max);
    content.SetPivot(pivot);
    content.Resize(size);
    content.SetAnchoredPosition(position);
}

float ScrollView::Offset() const { return isHung_ ? -Along(content_->AnchoredPosition(), horizontal_) : 0; }

float ScrollView::Range() const {
    const Vector2 beyond = content_->Size() - GetObject().Size();
    const float range = horizontal_ ? beyond.x : beyond.y;
    // Less than half a unit too much counts as fitting, so that rounding alone does not make a
    // view scrollable.
    return range > 0.5f ? range : 0;
}

void ScrollView::MoveTo(float offset) {
    Hang();
    const float within = std::clamp(offset, 0.0f, Range());
    // At either end the remaining speed and wheel distance are dropped, or they would go on
    // pushing against it.
    if (within != offset) StopMovement();
    const Vector2 position = content_->AnchoredPosition();
    content_->SetAnchoredPosition(horizontal_ ? Vector2{-within, position.y} : Vector2{position.x, within});
}

void ScrollView::SetOffset(float offset) {
    StopMovement();
    MoveTo(offset);
}

float ScrollView::NormalizedPosition() const {
    const float share = Range() > 0 ? Offset() / Range() : 0;
    return horizontal_ ? share : 1 - share;
}

void ScrollView::SetNormalizedPosition(float position) { SetOffset(Range() * (horizontal_ ? position : 1 - position)); }

void ScrollView::Reveal(const Object& within) {
    const Rect view = GetObject().LocalRect();
    const Rect target = GetObject().WorldMatrix().Flat().Inverse().Around(within.WorldRect());
    // Both are positive when the target sticks out at that side. A target longer than the view
    // stops with its start at the view's start: if it begins 50 units in and ends 150 too far, the
    // view scrolls by 50.
    const float before = horizontal_ ? view.x - target.x : target.Top() - view.Top();
    const float beyond = horizontal_ ? target.Right() - view.Right() : view.y - target.y;
    if (before > 0) SetOffset(Offset() - before);
    else if (beyond > 0) SetOffset(Offset() + std::min(beyond, -before));
}

void ScrollView::OnBeginDrag(const PointerEvent&) {
    isDragged_ = true;
    lastOffset_ = Offset();
    StopMovement();
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (isDragged_)
        MoveTo(Offset() - Along(GetObject().WorldMatrix().Flat().Inverse().Direction(event.delta), horizontal_));
}

void ScrollView::OnEndDrag(const PointerEvent&) { isDragged_ = false; }

void ScrollView::OnWheel(const PointerEvent& event) {
    velocity_ = 0;
    wheelLeft_ += (event.delta.x - event.delta.y) * wheelStep_;
}

void ScrollView::LateUpdate() {
    const float seconds = async::UnscaledDeltaTime();
    if (isDragged_) {
        // The speed is smoothed, so that one uneven frame does not decide how the content coasts:
        // at 60 frames a second each counts for a quarter. A frame of no length is left out, as it
        // would divide by zero.
        if (seconds > 0)
            velocity_ = std::lerp(velocity_, (Offset() - lastOffset_) / seconds, std::min(seconds * 15, 1.0f));
        lastOffset_ = Offset();
        return;
    }
    // The last unit is taken whole. By shares alone the rest would never reach zero, and
    // IsMoving() would stay true.
    const float wheeled = std::abs(wheelLeft_) < 1 ? wheelLeft_ : wheelLeft_ * (1 - std::exp(-seconds / kWheelSeconds));
    wheelLeft_ -= wheeled;
    velocity_ = std::abs(velocity_) < kSlowest ? 0 : velocity_ * std::pow(kCoastingLeft, seconds);
    MoveTo(Offset() + wheeled + velocity_ * seconds);
}

DEFINE_COMPONENT(ScrollBar) { FIELDS(view_, thumb_); }

float ScrollBar::ThumbShare() const {
    const float shown = std::abs(Along(view_->GetObject().Size(), view_->IsHorizontal()));
    // A view of 300 with a range of 500 gives a thumb of 0.375. The lower limit keeps it large
    // enough to be grabbed in a long content.
    return view_->Range() > 0 ? std::max(shown / (shown + view_->Range()), 0.1f) : 1;
}

float ScrollBar::ThumbStart() const { return view_->NormalizedPosition() * (1 - ThumbShare()); }

void ScrollBar::LateUpdate() {
    const float start = ThumbStart(), end = start + ThumbShare();
    if (view_->IsHorizontal()) thumb_->SetAnchors({start, 0}, {end, 1});
    else thumb_->SetAnchors({0, start}, {1, end});
}

float ScrollBar::ShareAt(Vector2 position) const {
    const Rect track = thumb_->Parent()->WorldRect();
    return view_->IsHorizontal() ? (position.x - track.x) / track.width : (position.y - track.y) / track.height;
}

void ScrollBar::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    const float length = ThumbShare(), within = ShareAt(event.position) - ThumbStart();
    // Pressed on the thumb, it stays where it is and is held at that point. Pressed elsewhere, it
    // is held by its middle and so jumps to the pointer.
    grip_ = within >= 0 && within <= length ? within : length / 2;
    OnDrag(event);
}

void ScrollBar::OnDrag(const PointerEvent& event) {
    const float length = ThumbShare();
    // The inverse of ThumbStart(). A thumb as long as the bar has nowhere to go and would divide
    // by zero.
    if (length < 1) view_->SetNormalizedPosition((ShareAt(event.position) - grip_) / (1 - length));
}

}  // namespace engine

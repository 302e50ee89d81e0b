#pragma once

#include "engine/ui/Controls.h"

namespace engine {

// Shows a part of its child `content`. The player moves that with the wheel or by dragging, also by a button in it. The
// content hangs from the top, or for a horizontal view from the left: its anchored position is how far it is scrolled.
// A disabled view still clips its content, but does not move it.
class ScrollView : public Widget, public DragHandler, public WheelHandler {
public:
    COMPONENT(ScrollView, Widget)

    Object& Content() const { return *content_; }
    bool IsHorizontal() const { return horizontal_; }

    // How far it is scrolled, in canvas units.
    float Offset() const;
    float Range() const;  // 0 if all of it fits
    void SetOffset(float offset);
    // Horizontally 0 is the start, vertically 1 is the top.
    float NormalizedPosition() const;
    void SetNormalizedPosition(float position);
    void Reveal(const Object& within);  // scrolls just as far as needed to show it

    bool IsMoving() const { return velocity_ != 0 || wheelLeft_ != 0; }
    void StopMovement() { velocity_ = wheelLeft_ = 0; }
    void CancelDrag() { isDragged_ = false; }

    bool TakesPointer() const override { return true; }
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    void OnWheel(const PointerEvent& event) override;

protected:
    void OnWake() override;
    void OnDisable() override;

private:
    void LateUpdate() override;
    void Hang();
    void MoveTo(float offset);

    Weak<Object> content_;
    bool horizontal_ = false;
    float wheelStep_ = 240;
    float velocity_ = 0, wheelLeft_ = 0, lastOffset_ = 0;
    bool isDragged_ = false, isHung_ = false;
};

// Its `thumb` shows how far a view is scrolled. The player drags it, or presses the bar where it should go. If all of
// the content fits into the view, there is no bar to see.
class ScrollBar final : public Control, public DragHandler {
public:
    COMPONENT(ScrollBar, Control)

    bool TakesPointer() const override { return view_->Range() > 0; }
    void HandDown(Shading& shading) const override { shading.alpha *= view_->Range() > 0; }
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

private:
    void LateUpdate() override;
    // As shares of the bar: the thumb's length, where it begins, and where a point of the screen lies.
    float ThumbShare() const;
    float ThumbStart() const;
    float ShareAt(Vector2 position) const;

    Weak<ScrollView> view_;
    Weak<Object> thumb_;
    float grip_ = 0;  // how far from its beginning the thumb is held
};

}  // namespace engine

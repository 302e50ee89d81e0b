/*
 * Decides for each drag on a slider whether it moves the slider or scrolls the ScrollView above
 * it. The press stores the value, the beginning of the drag makes the choice, and the later drag
 * events follow that choice until the end clears it.
 */
#include <cmath>

#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/ScrollView.h"
#include "widgets/Context.h"

namespace widgets {
namespace {

using engine::PointerEvent;

// A slider in a list: a drag that begins steeply scrolls the list, and the slider goes back to where it was.
class ScrollableSlider final : public engine::Slider {
public:
    COMPONENT(ScrollableSlider, Slider)

    void OnPointerDown(const PointerEvent& event) override {
        draggingScrollRect = false;
        // Taken before the base class handles the press, so that whatever the press does to the
        // value can be undone.
        valueBeforePress = Value();
        Slider::OnPointerDown(event);
    }
    void OnBeginDrag(const PointerEvent& event) override {
        // With the factor 2, a first movement of 3 across and 7 up scrolls, since 7 is more than
        // 6; one of 3 and 6 stays with the slider. Without a ScrollView above, the slider keeps
        // every drag.
        draggingScrollRect =
            parentScrollRect && std::abs(event.delta.y) > timesMoreVerticalTooScroll * std::abs(event.delta.x);
        if (!draggingScrollRect) return;
        SetValue(valueBeforePress);
        parentScrollRect->OnBeginDrag(event);
    }
    void OnDrag(const PointerEvent& event) override {
        if (draggingScrollRect) parentScrollRect->OnDrag(event);
        else Slider::OnDrag(event);
    }
    void OnEndDrag(const PointerEvent& event) override {
        if (std::exchange(draggingScrollRect, false)) parentScrollRect->OnEndDrag(event);
    }

private:
    void OnEnable() override {
        Slider::OnEnable();
        parentScrollRect = GetObject().FindAbove<engine::ScrollView>();
    }

    float timesMoreVerticalTooScroll = 2;
    Weak<engine::ScrollView> parentScrollRect;
    bool draggingScrollRect = false;
    float valueBeforePress = 0;
};
DEFINE_COMPONENT(ScrollableSlider) { FIELDS(timesMoreVerticalTooScroll); }

}  // namespace
}  // namespace widgets

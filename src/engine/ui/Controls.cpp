/*
 * Turns pointer events into the state of buttons, toggles, sliders and dropdowns and tells others
 * of changes. The base class keeps hover and press for its animator and hands a click to the
 * virtual Clicked if the control is interactable. Setters of values return early when nothing
 * changes, then update the look, invoke the action and raise the event, so a handler finds the new
 * value stored and shown.
 */
#include "engine/ui/Controls.h"

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "engine/Input.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Label.h"
#include "util/TextFormat.h"

namespace engine {

DEFINE_COMPONENT(Control) {
    FIELDS(interactable_, greyWhenOff);
    OPTIONAL_FIELDS(face_);
}

Animator* Control::Face() const { return face_.Get(); }

void Control::ShowTouch() {
    static const util::Text touch = "Touch";
    // Not interactable outranks the rest, and a press shows just while the pointer is over the
    // control: pressed and dragged off gives 0, back on it gives 2 again, as isPressed_ lasts
    // until release or disabling.
    if (face_) face_->SetInteger(touch, !interactable_ ? 3 : !isHovered_ ? 0 : isPressed_ ? 2 : 1);
}

void Control::SetInteractable(bool interactable) {
    interactable_ = interactable;
    ShowTouch();
}

void Control::OnEnable() { ShowTouch(); }

void Control::OnDisable() {
    isHovered_ = isPressed_ = false;
    ShowTouch();
}

void Control::OnPointerEnter() {
    isHovered_ = true;
    ShowTouch();
}

void Control::OnPointerExit() {
    isHovered_ = false;
    ShowTouch();
}

void Control::OnPointerDown(const PointerEvent&) {
    isHovered_ = isPressed_ = true;
    ShowTouch();
    OnPointerDownEvent.Raise();
}

void Control::OnPointerUp(const PointerEvent&) {
    isPressed_ = false;
    ShowTouch();
    OnPointerUpEvent.Raise();
}

void Control::OnPointerClick(const PointerEvent&) {
    onPointerClick.Raise(interactable_);
    // Reads interactable_ afresh, so a handler of onPointerClick that switches the control off
    // turns this very click into a refused one.
    if (interactable_) Clicked();
    else if (face_) face_->SetTrigger("Refused");
}

DEFINE_COMPONENT(Button) { FIELDS(click_, ignoresDoubleClick); }

void Button::Click() {
    if (IsRunning() && IsInteractable()) Clicked();
}

void Button::Clicked() {
    constexpr double kDoubleClickSeconds = 0.4;
    // With ignoresDoubleClick, a click at 10.0 s sets deafUntil_ to 10.4, so one at 10.3 is
    // dropped and does not lengthen the wait. It is set before the action runs, so a Click from a
    // handler is dropped too.
    if (async::RealTime() < deafUntil_) return;
    if (ignoresDoubleClick) deafUntil_ = async::RealTime() + kDoubleClickSeconds;
    click_.Invoke(GetObject());
    onClick.Raise();
}

DEFINE_COMPONENT(ToggleGroup) { FIELDS(allowNone); }

Toggle* ToggleGroup::FirstActive() const {
    for (const Weak<Toggle>& toggle : toggles_) {
        if (toggle && toggle->IsOn() && toggle->GetObject().IsActive()) return toggle.Get();
    }
    return nullptr;
}

void ToggleGroup::SetAllOff() {
    // Goes through a copy, because SetOn calls Join, which may erase from toggles_ or add to it.
    for (const Weak<Toggle>& toggle : std::vector(toggles_)) {
        if (toggle) toggle->SetOn(false);
    }
}

DEFINE_COMPONENT(Toggle) {
    FIELDS(isOn_, change_);
    OPTIONAL_FIELDS(mark_, group_);
    ACTION(SetOn);
}

void Toggle::OnEnable() {
    Control::OnEnable();
    fades_ = !HasLookForOn();
    Join();
    Show();
}

void Toggle::HandDown(Shading& shading) const {
    Control::HandDown(shading);
    if (fades_ && !isOn_) shading.alpha *= 0.5f;
}

// Whether something shows that it is on: its mark, or the states of an animator. Those of "Touch" show only the
// pointer.
bool Toggle::HasLookForOn() const {
    const auto isForOn = [](const AnimationState& state) {
        return !state.values.empty() && state.parameter != "Touch";
    };
    return mark_ || GetObject().Search(Reach::all, [&](const Object& object) {
        const Animator* animator = object.Get<Animator>();
        return animator && animator->States() && std::ranges::any_of(animator->States()->states, isForOn);
    });
}

// Runs on enabling and again at each change, so a toggle that code sets before it is enabled is
// listed too. The search keeps it from entering twice.
void Toggle::Join() {
    if (!group_) return;
    std::erase(group_->toggles_, nullptr);
    if (!std::ranges::count(group_->toggles_, Weak<Toggle>(this))) group_->toggles_.push_back(this);
}

void Toggle::SetOn(bool isOn) { Set(isOn, true); }

void Toggle::SetOnSilently(bool isOn) { Set(isOn, false); }

// In a group, the one that was on goes off before this one tells that it is on.
void Toggle::Set(bool isOn, bool tell) {
    // Stores the new state first, so a handler that sets the same state again ends here. If A is
    // on and B is set, B is already on while A goes off and tells it; A's call has isOn false and
    // does not go through the group again.
    if (std::exchange(isOn_, isOn) == isOn) return;
    Join();
    if (isOn && group_) {
        for (const Weak<Toggle>& other : std::vector(group_->toggles_)) {
            if (other && other != this) other->Set(false, tell);
        }
    }
    Show();
    if (!tell) return;
    change_.Invoke(GetObject(), isOn ? "true" : "false");
    onValueChanged.Raise(isOn);
}

void Toggle::Clicked() {
    if (!isOn_ || !group_ || group_->allowNone) SetOn(!isOn_);
}

void Toggle::Show() {
    if (mark_) mark_->SetActive(isOn_);
    if (Face()) Face()->SetBool("On", isOn_);
}

DEFINE_COMPONENT(Slider) {
    FIELDS(value_, min_, max_, wholeNumbers, change_);
    OPTIONAL_FIELDS(fill_, handle_);
}

void Slider::OnEnable() {
    Control::OnEnable();
    Show();
}

void Slider::SetValue(float value) {
    // A maximum below the minimum counts as the minimum, since std::clamp needs ordered bounds:
    // with 5 and 2 the value becomes 5. NaN passes through the clamp and must be caught before the
    // exchange stores it.
    value = std::clamp(value, min_, std::max(min_, max_));
    if (std::isnan(value) || std::exchange(value_, value) == value) return;
    Show();
    change_.Invoke(GetObject(), util::ToGeneral(value));
    onValueChanged.Raise(value);
}

void Slider::SetRange(float min, float max) {
    min_ = min;
    max_ = max;
    SetValue(value_);
    // SetValue returns early if the value still fits, yet its share changes: 5 is 0.5 of 0 to 10
    // but 0.25 of 0 to 20.
    Show();
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    OnDrag(event);
}

void Slider::OnDrag(const PointerEvent& event) {
    // The handle's anchors are shares of its parent, so the pointer is measured along that. With a
    // track from 100 to 300 and a range of 0 to 10, a pointer at 150 gives 2.5. Past the ends
    // SetValue clamps the result.
    const Rect track = (handle_ ? *handle_->Parent() : GetObject()).WorldRect();
    if (!IsInteractable() || track.width <= 0) return;
    const float value = std::lerp(min_, max_, (event.position.x - track.x) / track.width);
    SetValue(wholeNumbers ? std::nearbyint(value) : value);
}

void Slider::Show() {
    const float share = max_ > min_ ? (value_ - min_) / (max_ - min_) : 0;
    if (fill_) fill_->SetAnchorMax({share, fill_->AnchorMax().y});
    if (handle_) handle_->SetAnchors({share, handle_->AnchorMin().y}, {share, handle_->AnchorMax().y});
}

DEFINE_COMPONENT(Dropdown) {
    FIELDS(options_, index_, caption_, list_, item_, change_);
    ACTION(Close);
}

void Dropdown::OnEnable() {
    Control::OnEnable();
    Show();
}

void Dropdown::OnDisable() {
    Control::OnDisable();
    Close();
}

void Dropdown::SetOptions(std::vector<std::string> options) {
    Close();
    options_ = std::move(options);
    // An index past the new end becomes -1 and is told. One that still fits returns early, so Show
    // must follow, as the text at that place may differ.
    SetIndex(index_);
    Show();
}

void Dropdown::SetIndex(int index) {
    if (index < 0 || index >= std::ssize(options_)) index = -1;
    if (std::exchange(index_, index) == index) return;
    Show();
    change_.Invoke(GetObject(), std::to_string(index));
    onValueChanged.Raise(index);
}

void Dropdown::Show() { caption_->SetText(index_ >= 0 && index_ < std::ssize(options_) ? options_[index_] : ""); }

void Dropdown::Clicked() {
    if (list_->IsActiveSelf()) return Close();
    for (int i = 0; i < std::ssize(options_); ++i) {
        Object& item = item_->GetObject().Instantiate("Option" + std::to_string(i), *item_->GetObject().Parent());
        items_.push_back(item);
        if (Label* label = item.FindBelow<Label>()) label->SetText(options_[i]);
        if (Object* mark = VistaHelpers::FindObject(item, "mark")) mark->SetActive(i == index_);
        Listen(item.Require<Button>().onClick, [this, i] {
            Close();
            SetIndex(i);
        });
    }
    list_->SetActive(true);
    // The screen below it hears no key, as with a text field.
    Input::Current().SetTyping(true);
    Listen(Input::Current().onEvent, [this](const InputEvent& event) {
        if (event.kind == InputEvent::Kind::keyDown && event.key == Key::Escape) Close();
    });
}

void Dropdown::Close() {
    // Typing is given up just if the list was open, so that closing a shut dropdown, as OnDisable
    // may do, does not take the keys from a text field in use.
    if (list_ && list_->IsActiveSelf()) {
        list_->SetActive(false);
        StopListening(Input::Current().onEvent);
        Input::Current().SetTyping(false);
    }
    for (const Weak<Object>& item : std::exchange(items_, {})) {
        if (item) item->DestroyNow();
    }
}

}  // namespace engine

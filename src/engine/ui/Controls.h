#pragma once

#include <string>
#include <vector>

#include "engine/objects/Values.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"

// A control raises its events at once, also when code changes it, but only if its value really changes. The action that
// its document names runs before the handlers.
namespace engine {

class Animator;
class Label;

// Takes the pointer in all of its rectangle, also while it is not interactable.
//
// If there is an animator named `face` below, its int "Touch" is 0 at rest, 1 under the pointer, 2 pressed and 3 not
// interactable, and its trigger "Refused" is set by a click that does nothing.
class Control : public Widget, public HoverHandler, public PressHandler {
public:
    COMPONENT(Control, Widget)

    bool IsInteractable() const { return interactable_; }
    void SetInteractable(bool interactable);
    bool IsPressed() const { return isPressed_; }

    bool TakesPointer() const override { return true; }
    void HandDown(Shading& shading) const override { shading.isGrey |= greyWhenOff && !interactable_; }
    void OnPointerEnter() override;
    void OnPointerExit() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;

    bool greyWhenOff = false;
    util::Event<> OnPointerDownEvent, OnPointerUpEvent;  // interactable or not
    util::Event<bool> onPointerClick;                    // false if the control is off; raised before the click acts

protected:
    virtual void Clicked() {}
    void OnEnable() override;
    void OnDisable() override;
    Animator* Face() const;

private:
    void ShowTouch();

    Weak<Animator> face_;
    bool interactable_ = true, isHovered_ = false, isPressed_ = false;
};

class Button : public Control {
public:
    COMPONENT(Button, Control)
    void Click();  // as if by the pointer

    bool ignoresDoubleClick = false;  // for a button that takes money and stays on the screen
    async::ControlEvent<> onClick;

protected:
    void Clicked() override;

private:
    Action click_;
    double deafUntil_ = 0;  // real time
};

class Toggle;

// Of its toggles only one can be on.
class ToggleGroup final : public Component {
public:
    COMPONENT(ToggleGroup, Component)
    Toggle* FirstActive() const;  // that is on
    void SetAllOff();

    bool allowNone = false;  // whether the player may switch off the one that is on; code always may

private:
    friend class Toggle;
    std::vector<Weak<Toggle>> toggles_;
};

// Shows its object `mark` while it is on, and sets the bool "On" of its animator `face`. With nothing that shows it, it
// is faded while it is off.
class Toggle : public Control {
public:
    COMPONENT(Toggle, Control)
    void HandDown(Shading& shading) const override;
    bool IsOn() const { return isOn_; }
    void SetOn(bool isOn);
    void SetOnSilently(bool isOn);  // the others of its group go off silently too

    async::ControlEvent<bool> onValueChanged;

protected:
    void Clicked() override;
    void OnEnable() override;

private:
    void Set(bool isOn, bool tell);
    void Join();
    void Show();
    bool HasLookForOn() const;

    bool isOn_ = false, fades_ = false;
    Weak<Object> mark_;
    Weak<ToggleGroup> group_;
    Action change_;
};

// Runs from left to right. `fill` ends, and `handle` lies, where the value is between minimum and maximum.
class Slider : public Control, public DragHandler {
public:
    COMPONENT(Slider, Control)
    float Value() const { return value_; }
    void SetValue(float value);  // within the range
    float Maximum() const { return max_; }
    void SetRange(float min, float max);

    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

    bool wholeNumbers = false;  // rounds what the player drags it to, but not what code sets
    async::ControlEvent<float> onValueChanged;

protected:
    void OnEnable() override;

private:
    void Show();

    float value_ = 0, min_ = 0, max_ = 1;
    Weak<Object> fill_, handle_;
    Action change_;
};

// A click shows `list`, with a copy of the inactive `item` for each option. A click on any other button in the list
// closes it.
class Dropdown : public Control {
public:
    COMPONENT(Dropdown, Control)
    const std::vector<std::string>& Options() const { return options_; }
    void SetOptions(std::vector<std::string> options);
    int Index() const { return index_; }
    void SetIndex(int index);  // -1 chooses none
    void Close();

    async::ControlEvent<int> onValueChanged;

protected:
    void Clicked() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Show();

    std::vector<std::string> options_;
    int index_ = -1;
    Weak<Label> caption_;
    Weak<Object> list_;
    Weak<Button> item_;
    std::vector<Weak<Object>> items_;
    Action change_;
};

}  // namespace engine

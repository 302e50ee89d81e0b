#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/Names.h"
#include "engine/ui/Pointer.h"

// What the shop, the powers and the insta towers have in common.
namespace app {

// A press takes up what it offers, a click selects it, a long press or a double click asks for more about it. All on
// real time.
class ShelfButton : public Component, public engine::PressHandler, public engine::HoverHandler {
public:
    COMPONENT(ShelfButton, Component)
    static constexpr float selectionTimerMax = 1.5f;
    static constexpr float doubleClickSeconds = 0.75f;

    virtual bool ButtonActivated() = 0;  // also by its hotkey; whether there was anything to take up
    std::string WhyRefused() const;      // in a log's words

    void OnPointerDown(const engine::PointerEvent&) override;
    void OnPointerUp(const engine::PointerEvent&) override { selectionTimer.reset(); }
    void OnPointerExit() override;
    void OnPointerClick(const engine::PointerEvent&) override;

protected:
    virtual void Select() = 0;
    virtual void ShowDetails(bool byDoubleClick) = 0;
    void AdvanceTimers();
    void OnDisable() override;

private:
    std::optional<float> selectionTimer;  // how long it has been held
    void Refuse();

    float doubleClickTimer = -1;
    bool isHeldInVain_ = false;  // pressed, without anything to take up
};

// The children of `container`: copies of `template`, which wait in `holder` while they are not needed.
class ButtonPool {
public:
    Object& Take(Text name);  // it becomes the last child
    void ReturnAll();
    Object& Container() const { return *container; }

    template <class T>
    std::vector<T*> InUse() const {
        return container->FindAllBelow<T>(engine::Reach::all);
    }

    void Describe(engine::Fields& f);

private:
    Weak<Object> container, holder, buttonTemplate;
};

// The number on a button's corner, which is not there at 0.
class CountBadge final : public Component {
public:
    COMPONENT(CountBadge, Component)
    void UpdateUseCount(int count);

private:
    Weak<Label> powerCountText;
    int shown_ = -1;
};

}  // namespace app

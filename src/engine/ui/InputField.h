#pragma once

#include <string>

#include "engine/ui/Controls.h"

namespace engine {

struct InputEvent;

// One line that the player types, shown by the label `line`, or `placeholder` while it is empty. Return, Escape and a
// press elsewhere end the editing; until then no key counts for anybody else.
class InputField : public Control {
public:
    COMPONENT(InputField, Control)
    enum class Content : std::uint8_t { any, integer, decimal, code };  // a code is letters and digits in upper case

    const std::string& Text() const { return text_; }
    void SetText(std::string_view text);  // as it is, whatever the content and the limit
    void Focus();                         // all of the text is selected
    void EndEditing();

    void OnPointerDown(const PointerEvent& event) override;

    Content content = Content::any;
    int limit = 256;  // characters
    bool readOnly = false;
    async::ControlEvent<const std::string&> onValueChanged, onEndEdit;
    async::ControlEvent<> onSubmit, onCancel;  // Return and Escape, after the end of the editing

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Caret;
    void Handle(const InputEvent& event);
    void HandleKey(const InputEvent& event);
    void SelectAll();
    void MoveCaret(std::size_t to, bool selects);
    std::size_t Neighbour(int direction) const;
    std::string Selection() const;
    void ReplaceSelection(std::string_view typed);
    void Changed();
    void Show();

    std::string text_;
    Weak<Label> line_;
    Weak<Object> placeholder_;
    Action change_, endEdit_;
    std::size_t caret_ = 0, anchor_ = 0;  // in bytes; the selection lies between them
    double movedAt_ = 0;
    bool isFocused_ = false, isShiftHeld_ = false, isControlHeld_ = false;
};

}  // namespace engine

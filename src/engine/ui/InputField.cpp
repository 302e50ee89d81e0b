/*
 * Edits one line of text from key, text and pointer events. caret_ and anchor_ are byte offsets
 * into text_, and what lies between them is the selection. Focus starts listening to the input and
 * EndEditing stops it; in between, Handle turns events into caret moves or calls of
 * ReplaceSelection, which filters what is typed. A widget on the label's object draws the caret
 * from the same offsets.
 */
#include "engine/ui/InputField.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "async/Loop.h"
#include "engine/Input.h"
#include "engine/draw/DrawList.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"

namespace engine {

ENUM_NAMES(InputField::Content, any, integer, decimal, code)

namespace {

// Stays set after editing ends, which does no harm: EndEditing returns at once for a field without
// focus.
Weak<InputField> focused;

// In UTF-8 the bytes of a character after its first have the form 10xxxxxx. Counting the others
// counts characters: "é" has two bytes and counts as one.
bool ContinuesCharacter(char byte) { return (byte & 0xc0) == 0x80; }

int CharacterCount(std::string_view text) {
    return static_cast<int>(text.size() - std::ranges::count_if(text, ContinuesCharacter));
}

// What may be typed of a byte, 0 for nothing.
char Accepted(InputField::Content content, unsigned char byte, std::string_view before, std::string_view after) {
    using enum InputField::Content;
    // Bytes from 0x80 up pass, so characters of several bytes get through one byte at a time;
    // control characters such as line breaks do not.
    if (content == any) return byte >= ' ' && byte != 0x7f ? byte : 0;
    if (content == code) return byte < 0x80 && std::isalnum(byte) ? std::toupper(byte) : 0;
    // Nothing may stand before a minus sign. Below, a comma counts as a point, and a second point
    // is refused.
    if (after.starts_with('-')) return 0;
    if (byte == '-') return before.empty() ? byte : 0;
    const bool hasPoint = before.find('.') != before.npos || after.find('.') != after.npos;
    if (byte == '.' || byte == ',') return content == decimal && !hasPoint ? '.' : 0;
    return byte >= '0' && byte <= '9' ? byte : 0;
}

}  // namespace

// On the object of a field's label.
class Caret final : public Widget {
public:
    COMPONENT(Caret, Widget)

    void Draw(DrawList& list, Shading shading) override {
        if (!field || !field->isFocused_) return;
        const Label& line = *field->line_;
        const Affine place = GetObject().WorldMatrix().Flat() * Affine::Shift(GetObject().LocalRect().Min());
        const Color color = line.GetColor().Faded(shading.alpha);
        const Rect caret = line.Layout().Caret(field->caret_), anchor = line.Layout().Caret(field->anchor_);
        const float left = std::min(caret.x, anchor.x), width = std::abs(caret.x - anchor.x), stroke = line.size / 14;
        // A selection is drawn as a faint box, whichever end the caret is at. Without one the
        // caret shows for the first 0.6 of each second since it last moved, so it is visible right
        // after a key.
        if (width > 0) list.AddRect({left, caret.y, width, caret.height}, place, color.Faded(0.25f));
        else if (std::fmod(async::RealTime() - field->movedAt_, 1.0) < 0.6)
            list.AddRect({left, caret.y, stroke, caret.height}, place, color);
    }

    Weak<InputField> field;
};
DEFINE_COMPONENT(Caret) { FIELDS(field); }

DEFINE_COMPONENT(InputField) {
    FIELDS(text_, line_, content, limit, readOnly, change_, endEdit_);
    OPTIONAL_FIELDS(placeholder_);
}

void InputField::OnWake() {
    // The offsets count bytes of text_, so the label has to show it as it stands, on one line.
    line_->rich = line_->wrap = false;
    if (!line_->Get<Caret>()) line_->GetObject().Add<Caret>().field = this;
}

void InputField::OnEnable() {
    Control::OnEnable();
    Show();
}

void InputField::OnDisable() {
    Control::OnDisable();
    EndEditing();
}

void InputField::SetText(std::string_view text) {
    // Text from code is not checked against content, limit or readOnly.
    if (text_ == text) return;
    text_ = text;
    MoveCaret(text_.size(), false);
    Changed();
}

void InputField::Changed() {
    Show();
    const std::string text = text_;  // a handler may set another
    change_.Invoke(GetObject(), text);
    onValueChanged.Raise(text);
}

void InputField::Show() {
    line_->SetText(text_);
    if (placeholder_) placeholder_->SetActive(text_.empty() && !isFocused_);
}

void InputField::Focus() {
    if (isFocused_ || !IsRunning() || !IsInteractable()) return;
    // The other field must end first: its EndEditing switches typing off, which would undo the
    // SetTyping below.
    if (focused) focused->EndEditing();
    focused = this;
    isFocused_ = true;
    // A release may have come while this field was not listening, so neither key is taken as still
    // held.
    isShiftHeld_ = isControlHeld_ = false;
    SelectAll();
    Input::Current().SetTyping(true);
    Listen(Input::Current().onEvent, &InputField::Handle);
    Show();
}

void InputField::EndEditing() {
    // Clears the flag before the handlers run, so that one which disables the field or ends
    // editing again does not raise the event twice.
    if (!std::exchange(isFocused_, false)) return;
    Input::Current().SetTyping(false);
    StopListening(Input::Current().onEvent);
    Show();
    const std::string text = text_;
    endEdit_.Invoke(GetObject(), text);
    onEndEdit.Raise(text);
}

void InputField::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    // The first press selects all the text; a later one places the caret, or extends the selection
    // while Shift is held.
    if (!isFocused_) return Focus();
    const Object& line = line_->GetObject();
    const Vector2 point = line.WorldMatrix().Flat().Inverse()(event.position) - line.LocalRect().Min();
    MoveCaret(line_->Layout().OffsetAt(point), isShiftHeld_);
}

void InputField::Handle(const InputEvent& event) {
    using Kind = InputEvent::Kind;
    if (event.kind == Kind::text) ReplaceSelection(event.text);
    else if (event.kind == Kind::keyDown || event.kind == Kind::keyUp) HandleKey(event);
    else if (event.kind == Kind::pointerDown && !GetObject().ContainsPoint(event.position)) EndEditing();
}

void InputField::HandleKey(const InputEvent& event) {
    const bool isDown = event.kind == InputEvent::Kind::keyDown;
    if (event.key == Key::LeftShift || event.key == Key::RightShift) isShiftHeld_ = isDown;
    if (event.key == Key::LeftControl || event.key == Key::RightControl) isControlHeld_ = isDown;
    if (!isDown) return;
    Device& device = Stage::Current().GetDevice();
    switch (event.key) {
        // The text is kept as typed here too, and onEndEdit comes before onCancel or onSubmit.
        case Key::Escape: EndEditing(); return onCancel.Raise();
        case Key::Return:
        case Key::KeypadEnter: EndEditing(); return onSubmit.Raise();
        case Key::LeftArrow: return MoveCaret(Neighbour(-1), isShiftHeld_);
        case Key::RightArrow: return MoveCaret(Neighbour(1), isShiftHeld_);
        case Key::Home: return MoveCaret(0, isShiftHeld_);
        case Key::End: return MoveCaret(text_.size(), isShiftHeld_);
        case Key::Backspace:
        case Key::Delete:
            // With nothing selected, it first selects the character beside the caret, which the
            // next line then removes.
            if (anchor_ == caret_) MoveCaret(Neighbour(event.key == Key::Delete ? 1 : -1), true);
            return ReplaceSelection("");
        default: break;
    }
    if (!isControlHeld_) return;
    if (event.key == Key::A) SelectAll();
    if (event.key == Key::C || event.key == Key::X) device.SetClipboard(Selection());
    // Cutting passes both lines: it copies, then replaces the selection with nothing. Pasted text
    // goes through the same filter as typed text.
    if (event.key == Key::X || event.key == Key::V) ReplaceSelection(event.key == Key::V ? device.Clipboard() : "");
}

void InputField::SelectAll() {
    anchor_ = 0;
    MoveCaret(text_.size(), true);
}

void InputField::MoveCaret(std::size_t to, bool selects) {
    caret_ = std::min(to, text_.size());
    // Code that replaces text_ has to come through here with selects false, or anchor_ could point
    // past the new end.
    if (!selects) anchor_ = caret_;
    movedAt_ = async::RealTime();
}

std::size_t InputField::Neighbour(int direction) const {
    std::size_t place = caret_;
    if (place == (direction < 0 ? 0 : text_.size())) return place;
    // Steps over whole characters: in "aé", going left from the end at 3 passes 2, which is inside
    // the "é", and stops at 1.
    do place += direction;
    while (place > 0 && place < text_.size() && ContinuesCharacter(text_[place]));
    return place;
}

std::string InputField::Selection() const {
    const auto [begin, end] = std::minmax(anchor_, caret_);
    return text_.substr(begin, end - begin);
}

void InputField::ReplaceSelection(std::string_view typed) {
    if (readOnly) return;
    std::string head = text_.substr(0, std::min(anchor_, caret_));
    const std::string tail = text_.substr(std::max(anchor_, caret_));
    // What is selected makes room for what replaces it. With limit 5 and "ell" selected in
    // "hello", room is 3, so typing "abcd" gives "habco". Only a character's first byte uses up
    // room, so the limit does not cut one in half.
    int room = limit - CharacterCount(head) - CharacterCount(tail);
    for (const char byte : typed) {
        // head grows with each accepted byte, so the rules see what was just added: "1.2.3" pasted
        // into an empty decimal field becomes "1.23".
        const char accepted = Accepted(content, byte, head, tail);
        if (accepted && !ContinuesCharacter(accepted) && --room < 0) break;
        if (accepted) head += accepted;
    }
    const bool differs = std::exchange(text_, head + tail) != head + tail;
    // Moves the caret before telling, so that a handler which sets another text has the last word
    // on its place.
    MoveCaret(head.size(), false);
    if (differs) Changed();
}

}  // namespace engine

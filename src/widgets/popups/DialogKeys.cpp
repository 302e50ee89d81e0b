/*
 * Gives the keys of a menu screen to the dialog open on it. OnWake looks for a CommonPanel above;
 * without one the dialog handles no keys and leaves no trace in the shared state. Otherwise
 * OnEnable makes it the latest, and each Update records the frame, from which the static methods
 * answer for the screen. Cancel and Confirm click a button of the dialog, so that the button's own
 * listeners do the work.
 */
#include "widgets/popups/DialogKeys.h"

#include "async/Loop.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/WallAndHeader.h"

namespace widgets {
namespace {

// With -2, the difference in frame 0 is 2, so no dialog seems to have been open before the first.
std::int64_t openInFrame = -2;
Weak<DialogKeys> latest;

}  // namespace

DEFINE_COMPONENT(DialogKeys) { FIELDS(answers); }

bool DialogKeys::WasDialogOpenLately() {
    const std::int64_t since = async::FrameCount() - openInFrame;
    // The frame after closing counts too, so that a key which has just closed the dialog is not
    // taken by the screen as well.
    return since == 0 || since == 1;
}

bool DialogKeys::CancelOpenDialog() {
    if (!latest || !latest->IsRunning()) return false;
    latest->Cancel();
    return true;
}

// A dialog over a match is a screen by itself, whose class knows what its keys do.
void DialogKeys::OnWake() {
    isOnScreen_ = GetObject().FindAbove<CommonPanel>();
    if (!isOnScreen_) return;
    for (engine::InputField* field : GetObject().FindAllBelow<engine::InputField>(engine::Reach::all)) {
        Listen(field->onSubmit, &DialogKeys::Confirm);
        Listen(field->onCancel, &DialogKeys::Cancel);
    }
}

void DialogKeys::OnEnable() {
    isNew_ = isOnScreen_;
    if (!isOnScreen_) return;
    openInFrame = async::FrameCount();
    latest = this;
}

void DialogKeys::Update() {
    if (!isOnScreen_) return;
    openInFrame = async::FrameCount();
    // Done in the first Update after each enabling, not in OnEnable itself.
    if (std::exchange(isNew_, false))
        if (engine::InputField* field = GetObject().FindBelow<engine::InputField>()) field->Focus();
    // A popup takes the keys first, and also keeps the one that has just closed it.
    if (PopupScreen::instance && PopupScreen::instance->WasPopupActiveLately()) return;
    const engine::Input& input = engine::Input::Current();
    if (input.WasPressed(engine::Key::Escape)) Cancel();
    else if (input.WasPressed(engine::Key::Return) || input.WasPressed(engine::Key::KeypadEnter)) Confirm();
}

// The screen may have heard of the key, too, and closed it already.
void DialogKeys::Cancel() {
    if (!IsRunning()) return;
    if (Button* button = FindButton(true)) button->Click();
    else SetActive(false);
}

void DialogKeys::Confirm() {
    // If the field's submit has already closed the dialog in this frame, the key finds it no
    // longer running and clicks nothing.
    Button* button = IsRunning() ? FindButton(false) : nullptr;
    if (button) button->Click();
}

Button* DialogKeys::FindButton(bool cancels) const {
    const std::string cancel = GetText("Cancel");
    std::vector<Button*> buttons = answers->FindAllBelow<Button>();
    if (buttons.empty()) buttons = GetObject().FindAllBelow<Button>();  // some have a row of their own
    for (Button* button : buttons) {
        const Label* label = button->GetObject().FindBelow<Label>();
        // Buttons are told apart by their text alone, which must equal what GetText gives for
        // "Cancel". A button without a label counts as one that does not cancel.
        if ((label && label->Text() == cancel) == cancels) return button;
    }
    return nullptr;
}

}  // namespace widgets

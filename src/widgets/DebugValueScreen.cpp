/*
 * Asks for a whole number and hands it to the caller's callback. OnWake ties the field's submit
 * and cancel to the two actions and hides the form until ShowValueScreen stores a callback and
 * opens it.
 */
#include "widgets/DebugValueScreen.h"

#include "engine/objects/Describe.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "util/TextFormat.h"
#include "widgets/screens/Frame.h"

namespace widgets {

DEFINE_COMPONENT(DebugValueScreen) {
    FIELDS(screen, title, description, input);
    ACTION(OnComfirm);
    ACTION(OnCancel);
}

void DebugValueScreen::OnWake() {
    instance = this;
    Listen(input->onSubmit, &DebugValueScreen::OnComfirm);
    Listen(input->onCancel, &DebugValueScreen::OnCancel);
    Hide();
}

void DebugValueScreen::Update() {
    // IsOpen is asked first, so a hidden form does not try for the escape button.
    if (IsOpen() && Frame::TryEscapeButtonDown()) OnCancel();
}

void DebugValueScreen::ShowValueScreen(std::string_view titleText, std::string_view descriptionText,
                                       util::Delegate<void(int)> onValueChanged, int setDefaultValue) {
    title->SetText(titleText);
    description->SetText(descriptionText);
    onValueChanged_ = std::move(onValueChanged);
    if (setDefaultValue >= 0) input->SetText(std::to_string(setDefaultValue));
    screen->SetActive(true);
    input->Focus();
}

void DebugValueScreen::OnComfirm() {
    const std::optional<int> value = util::ParseNumber<int>(input->Text());
    if (!value) return;
    Hide();
    // Hiding first and calling a copy lets the callback open this form again, which replaces
    // onValueChanged_.
    if (const auto callback = onValueChanged_) callback(*value);
}

void DebugValueScreen::Hide() { screen->SetActive(false); }

}  // namespace widgets

/*
 * Runs a popup from opening to answer. Show activates the object and sets the opening trigger;
 * Hide marks it inactive at once and sets the closing one, and AnimStateEnd switches the object
 * off when the animation is over. Popup adds texts, two callbacks and two times: one when it
 * answers itself, one before which it refuses to close. Clicks, timeouts and calls from outside
 * all end in Answer, which lets only the first of them through.
 */
#include "widgets/popups/Popup.h"

#include "async/Loop.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/profile/ProfileModel.h"
#include "util/TextFormat.h"
#include "widgets/screens/Ratio.h"

namespace widgets {
namespace {

constexpr const char *slideId = "Slide", *scaleId = "Scale", *updateId = "Update";

const char* IdOf(TransitionAnim transition) {
    if (transition == TransitionAnim::Slide) return slideId;
    return transition == TransitionAnim::Scale ? scaleId : updateId;
}

void Write(const Weak<Label>& label, std::string_view text) {
    if (label) label->SetText(text);
}

void SetButtonActive(const Weak<Label>& label, bool active) {
    // The document names only the label; its button is found above it. Without the label nothing
    // happens.
    if (Button* button = label ? label->GetObject().FindAbove<Button>() : nullptr) button->SetActive(active);
}

}  // namespace

DEFINE_COMPONENT(PopupObject) {
    FIELDS(animator);
    OPTIONAL_FIELDS(vezadoMoneyDisplay, vezadoMoneyTxt);
    ACTION(AnimStateEnd);
}

void PopupObject::SetTrigger(const char* direction) {
    // A trigger that the animator has not used yet could otherwise still fire after the new one,
    // for instance when a popup is hidden right after it was shown.
    animator->ResetTrigger(lastTrigger_);
    // Scale and "In" make "PopupScaleIn"; the names must match those in the animator.
    lastTrigger_ = Text("Popup") + IdOf(transition_) + direction;
    animator->SetTrigger(lastTrigger_);
}

void PopupObject::Show(TransitionAnim transition) {
    active_ = true;
    transition_ = transition;
    SetActive(true);
    SetTrigger("In");
    if (!vezadoMoneyDisplay) return;
    vezadoMoneyDisplay->SetActive(true);
    vezadoMoneyTxt->SetText(util::ToGrouped(Profile().vezadoMoney));
}

void PopupObject::Hide() {
    // Hiding twice does not start the closing animation again.
    if (std::exchange(active_, false)) SetTrigger("Out");
    // This one panel goes at once and does not wait for AnimStateEnd.
    if (GetObject().name == "TutorialFerrinPanel") HardHide();
    if (vezadoMoneyDisplay) vezadoMoneyDisplay->SetActive(false);
}

void PopupObject::SetPlacement(const Object& placement) { CopyRect(placement, GetObject()); }

DEFINE_COMPONENT(TimedPopupObject) {}

void TimedPopupObject::Update() {
    // Once Hide has been called IsActive is false, so a popup that was answered in time does not
    // time out as well.
    if (IsActive() && autoHideAt_ > 0 && autoHideAt_ <= async::RealTime()) TimedOut();
}

DEFINE_COMPONENT(Popup) {
    FIELDS(body);
    OPTIONAL_FIELDS(title, cashText, okText, cancelText, image);
    ACTION(OKClicked);
    ACTION(CancelClicked);
}

void Popup::ShowPopup(TransitionAnim transition, float autoHideDelay, float delayTillHideEnabled) {
    // Here -1 means that it never hides by itself.
    autoHideAt_ = autoHideDelay > 0 ? async::RealTime() + autoHideDelay : -1;
    // With the default of -1 this time is already past, so the popup can be closed at once; with 2
    // it refuses for two seconds.
    hideEnabledAt_ = async::RealTime() + delayTillHideEnabled;
    Show(transition);
}

void Popup::SetTitle(std::string_view text) { Write(title, text); }

void Popup::SetBody(std::string_view text) { Write(body, text); }

void Popup::SetCash(int cash) { Write(cashText, std::to_string(cash)); }

void Popup::SetImage(const Sprite* sprite) {
    if (image && sprite) image->SetSprite(sprite);
}

void Popup::SetOKButton(std::string_view text, Callback callback) {
    Write(okText, text);
    confirmCallback_ = std::move(callback);
}

void Popup::SetCancelButton(std::string_view text, Callback callback) {
    Write(cancelText, text);
    cancelCallback_ = std::move(callback);
}

void Popup::SetOKButtonActive(bool active) { SetButtonActive(okText, active); }

void Popup::SetCancelButtonActive(bool active) { SetButtonActive(cancelText, active); }

bool Popup::IsTooEarlyToClose() const { return async::RealTime() < hideEnabledAt_; }

// The callback is a copy: it may show this very popup again.
bool Popup::Answer(Callback callback, bool ignoreDelay) {
    // An answer to a popup that is already closing counts as done, and its callback does not run a
    // second time.
    if (!IsActive()) return true;
    if (!ignoreDelay && IsTooEarlyToClose()) return false;
    // It has been answered now, so filling it again later must not report it as abandoned.
    abandonedCallback = nullptr;
    // Hidden before the callback runs: the other way round, a popup that the callback shows again
    // would be closed at once.
    Hide();
    if (callback) callback();
    return true;
}

DEFINE_COMPONENT(UpgradePopup) { FIELDS(text); }

void UpgradePopup::Show(std::string_view description) {
    text->SetText(description);
    text->align = engine::Align::left;
    text->valign = engine::VerticalAlign::middle;
    SetActive(true);
}

}  // namespace widgets

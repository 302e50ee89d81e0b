#pragma once

#include <string>

#include "widgets/Context.h"

namespace widgets {

enum class TransitionAnim { Slide, Scale, Update };

// Comes and goes by the triggers "Popup{Slide|Scale|Update}{In|Out}" of its animator, whose closing states end in
// AnimStateEnd.
class PopupObject : public Component {
public:
    COMPONENT(PopupObject, Component)

    void Show(TransitionAnim transition);
    void Hide();
    void HardHide() { SetActive(false); }
    void AnimStateEnd() { HardHide(); }
    void SetPlacement(const Object& placement);
    bool IsActive() const { return active_; }  // from Show to Hide; it may still be seen while it goes

private:
    void SetTrigger(const char* direction);

    bool active_ = false;
    TransitionAnim transition_ = TransitionAnim::Slide;
    Text lastTrigger_ = "PopupSlideIn";
    Weak<Animator> animator;
    Weak<Object> vezadoMoneyDisplay;
    Weak<Label> vezadoMoneyTxt;
};

class TimedPopupObject : public PopupObject {
public:
    COMPONENT(TimedPopupObject, PopupObject)

protected:
    virtual void TimedOut() = 0;

    double autoHideAt_ = -1;  // real time

private:
    void Update() override;
};

// A setter does nothing if the document has no such part. PopupScreen shows these; a screen may have one of its own.
class Popup : public TimedPopupObject {
public:
    COMPONENT(Popup, TimedPopupObject)

    void ShowPopup(TransitionAnim transition, float autoHideDelay = -1, float delayTillHideEnabled = -1);
    void SetTitle(std::string_view text);
    void SetBody(std::string_view text);
    void SetCash(int cash);
    void SetImage(const Sprite* sprite);
    void SetOKButton(std::string_view text, Callback callback);
    void SetCancelButton(std::string_view text, Callback callback);
    void SetOKButtonActive(bool active);
    void SetCancelButtonActive(bool active);

    bool IsTooEarlyToClose() const;  // except by Escape
    // False if it is too early: then it stays.
    bool OK(bool ignoreDelay = false) { return Answer(confirmCallback_, ignoreDelay); }
    bool Cancel(bool ignoreDelay = false) { return Answer(cancelCallback_, ignoreDelay); }
    bool ClosePopup(bool ignoreDelay = false) { return cancelCallback_ ? Cancel(ignoreDelay) : OK(ignoreDelay); }
    void OKClicked() { OK(); }
    void CancelClicked() { Cancel(); }

    Callback abandonedCallback;  // its host's: for when it is filled anew before it was answered

private:
    void TimedOut() override { OK(true); }
    bool Answer(Callback callback, bool ignoreDelay);

    Callback confirmCallback_, cancelCallback_;
    double hideEnabledAt_ = 0;
    Weak<Label> title, body, cashText, okText, cancelText;
    Weak<Image> image;
};

// A bubble with a description; whoever shows it places it.
class UpgradePopup final : public Component {
public:
    COMPONENT(UpgradePopup, Component)
    void Show(std::string_view description);
    void Hide() { SetActive(false); }

private:
    Weak<Label> text;
};

}  // namespace widgets

#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/draw/Color.h"
#include "widgets/popups/Popup.h"

namespace widgets {

enum class Placement { inGameCenter, inGameBottom, menuCenter, menuBottom };
enum class BackGround { Grey, Clear, None };

// The texts are those to show, not keys. A callback outlives the screen that gave it: capture Weak handles.
struct PopupRequest {
    Placement placement = Placement::menuCenter;
    std::optional<std::string> title;
    std::string body;
    std::optional<std::string> okString;
    Callback okCallback;
    std::optional<std::string> cancelString;
    Callback cancelCallback;
    TransitionAnim transition = TransitionAnim::Scale;
    BackGround background = BackGround::None;
    float autoHideDelay = -1;          // seconds of real time, after which it closes as by OK
    float delayTillHideEnabled = -1;   // before which it cannot be closed but by Escape
    Callback backgroundClickCallback;  // in place of closing, also for Escape
    // In place of both answers, when another of its kind takes its place: resume the clock here, settle the promise.
    Callback abandonedCallback;
};

// With "OK" alone.
PopupRequest Notice(std::string body, BackGround background);
// The same with a title, over the dimmed screen. Here the texts are keys.
PopupRequest TitledNotice(Text title, Text body);
// And with a button that confirms, and "Cancel".
PopupRequest Question(Text title, Text body, Text ok, Callback confirmed);

// A callback that does nothing once `object` is gone.
template <class T, class... Args>
Callback WhileAlive(T* object, void (T::*method)(Args...), Args... args) {
    return [self = Weak<T>(object), method, args...] {
        if (self) (*self.*method)(args...);
    };
}

// Every modal message goes through here. There is no queue: each kind is there once, and the latest call wins.
class PopupScreen final : public Component {
public:
    COMPONENT(PopupScreen, Component)
    static inline Weak<PopupScreen> instance;

    // With or without a title; with no button, OK, or OK and cancel: as the request has texts for them.
    void ShowPopup(PopupRequest request);
    void ShowPaymentPopup(PopupRequest request, int cash);
    void ShowWelcomePopup(PopupRequest request);
    void ShowEventPopup(PopupRequest request, int imageIndex);  // a button whose text is empty is left out
    // However these are closed, `okCallback` is called.
    void ShowSmallTutorialPopup(PopupRequest request) { ShowTutorial(*tutorialSmallPopup, std::move(request)); }
    void ShowLargeTutorialPopup(PopupRequest request) { ShowTutorial(*tutorialLargePopup, std::move(request)); }
    void ShowFerrinTutorialPopup(PopupRequest request) { ShowTutorial(*tutorialFerrinPopup, std::move(request)); }
    void ShowVictoryTutorialPopup(PopupRequest request, int vezadoMoney);  // grants the money at once
    void ShowInternetPopup();

    // A line at the foot of the map, for a moment. It makes way for every other popup.
    void ShowHint(std::string body);
    void HideHint();

    void ClosePopup();  // as cancel if it has one, else as OK
    void HideBackground();
    void BackgroundClicked();
    // Without animation or callback.
    void HardHidePopup();
    void HardHideAllPopups();

    bool IsPopupActive() const;         // one with a background
    bool WasPopupActiveLately() const;  // in this frame or the last

private:
    void OnWake() override;
    void Update() override;
    Popup& KindFor(const PopupRequest& request) const;
    void Show(Popup& popup, PopupRequest request, bool canCancel);
    void ShowTutorial(Popup& popup, PopupRequest request);

    Weak<Image> blackBackground;
    Weak<Popup> messagePopup, titledMessagePopup, okPopup, titledOkPopup, okCancelPopup, titledOkCancelPopup;
    Weak<Popup> tutorialFerrinPopup, tutorialSmallPopup, tutorialLargePopup, tutorialVictoryPopup;
    Weak<Popup> welcomePopup, paymentPopup, eventPopup;
    Weak<Object> victoryRewards;
    Weak<Label> victoryMoney;
    std::vector<Weak<Object>> popupPositions_4_3, popupPositions_16_9;
    engine::Color backgroundGrey{0, 0, 0, 0.5f};
    std::vector<const Sprite*> popupImages;

    Weak<Popup> activePopup_;
    Callback backgroundClickCallback_;
    bool waitFrame = false, isHintShown_ = false;
    std::int64_t hiddenInFrame_ = -2;
};

}  // namespace widgets

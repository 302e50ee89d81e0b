#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/draw/Color.h"
#include "widgets/popups/Popup.h"

namespace widgets {

enum class Placement { inGameCenter, inGameBottom, menuCenter, menuBottom };
enum class BackGround { Grey, Clear, None };

// The texts are shown as they are: they are no keys. A callback may come when its screen is gone: use WhileAlive.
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
    // Called instead of both answers when another popup of its kind takes its place. What an answer ends, end here.
    Callback abandonedCallback;
};

// Has only the button "OK".
PopupRequest Notice(std::string body, BackGround background);
// The same with a title, over the dimmed screen. From here on the texts are keys.
PopupRequest TitledNotice(Text title, Text body);
// With a button that confirms and one that cancels.
PopupRequest Question(Text title, Text body, Text ok, Callback confirmed);

// A callback that does nothing once `object` is gone.
template <class T, class... Args>
Callback WhileAlive(T* object, void (T::*method)(Args...), Args... args) {
    return [self = Weak<T>(object), method, args...] {
        if (self) (*self.*method)(args...);
    };
}

// All popups go through here. There is one of each kind and no queue: a later request replaces an earlier one.
class PopupScreen final : public Component {
public:
    COMPONENT(PopupScreen, Component)
    static inline Weak<PopupScreen> instance;
    void CheckDocument() const override;

    // Shows a title and the buttons OK and cancel if the request has texts for them.
    void ShowPopup(PopupRequest request);
    void ShowPaymentPopup(PopupRequest request, int cash);
    void ShowWelcomePopup(PopupRequest request);
    void ShowEventPopup(PopupRequest request, int imageIndex);  // a button whose text is empty is left out
    // These call `okCallback` however the player closes them.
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

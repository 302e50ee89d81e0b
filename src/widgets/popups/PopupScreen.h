#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/draw/Color.h"
#include "util/Scope.h"
#include "widgets/popups/Popup.h"

namespace widgets {

enum class Placement { inGameCenter, inGameBottom, menuCenter, menuBottom };
enum class BackGround { Grey, Clear, None };

// In which only Escape closes a popup that explains something.
inline constexpr float kReadingSeconds = 1.5f;

// What the player's answer calls: a function, or what WhileAlive makes. A lambda with captures does not convert, as the
// screen that it holds may be gone by then.
class Answer : public Callback {
public:
    Answer() = default;
    Answer(Callback callback) : Callback(std::move(callback)) {}
    template <class Function>
        requires std::is_convertible_v<Function, void (*)()>
    Answer(Function function) : Callback(static_cast<void (*)()>(function)) {}
};

// Its texts are no keys: use GetText.
struct [[nodiscard("hand it to PopupScreen::instance->ShowPopup")]] PopupRequest {
    Placement placement = Placement::menuCenter;
    std::optional<std::string> title;
    std::string body;
    std::optional<std::string> okString;
    Answer okCallback;
    std::optional<std::string> cancelString;
    Answer cancelCallback;
    TransitionAnim transition = TransitionAnim::Scale;
    BackGround background = BackGround::None;
    float autoHideDelay = -1;         // seconds of real time; then it closes as if by OK
    float delayTillHideEnabled = -1;  // seconds in which only Escape closes it
    Answer backgroundClickCallback;   // called for a click beside it or Escape, which else close it
    // Called when another popup replaces this one, and so no answer comes. End here too what an answer would end.
    Answer abandonedCallback;
};

// The key of a text, or what GetText or Format have made of one.
class Words {
public:
    Words(Text key) : text(GetText(key)) {}
    Words(const char* key) : text(GetText(key)) {}
    Words(std::string keyOrText);

    std::string text;
};

// A message with the button "OK".
PopupRequest Notice(Words body, BackGround background = BackGround::Grey);
// The same with a title, over the dimmed screen.
PopupRequest TitledNotice(Words title, Words body);
// With a button that confirms and one that cancels.
PopupRequest Question(Words title, Words body, Words ok, Answer confirmed);

// A callback that does nothing once `object` is gone: WhileAlive(this, &Self::CrossOut, tower). It may also be a
// lambda.
template <class T, class Class, class Result, class... Parameters, class... Args>
    requires(std::is_base_of_v<Class, T> && (std::is_constructible_v<std::remove_cvref_t<Parameters>, Args> && ...))
Callback WhileAlive(T* object, Result (Class::*method)(Parameters...), Args... args) {
    return [self = Weak<T>(object), method, ... values = std::remove_cvref_t<Parameters>(args)] {
        if (!self) return;
        if constexpr (std::is_same_v<Result, Routine>) self->StartRoutine((*self.*method)(values...));
        else (*self.*method)(values...);
    };
}
template <class T, class Function>
    requires std::is_invocable_v<const Function&>
Callback WhileAlive(T* object, Function function) {
    return [self = Weak<T>(object), function = std::move(function)] {
        if (self) function();
    };
}

// All popups go through here. There is one of each kind and no queue: a new one replaces the one of its kind, and lies
// over the others until it is answered.
class PopupScreen final : public Component {
public:
    COMPONENT(PopupScreen, Component)
    static inline Weak<PopupScreen> instance;
    void CheckDocument() const override;

    // It has a title, an OK and a cancel button only if the request has texts for them.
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

    // Shows a line at the foot of the map for five seconds. Any other popup replaces it.
    void ShowHint(std::string body);
    void HideHint();

    void ClosePopup();  // as if by its cancel button or, if it has none, by OK
    void HideBackground();
    void BackgroundClicked();
    // These hide popups at once: there is no animation, and no callback is called.
    void HardHidePopup();
    void HardHideAllPopups();

    bool IsPopupActive() const;         // one with a background
    bool IsPopupBeingRead() const;      // one that only Escape closes yet
    bool WasPopupActiveLately() const;  // in this frame or the last

    // As long as one of these lives, a screen lies over the popups, and they take no keys.
    class [[nodiscard]] Cover {
        util::Nested<int> counted_{covers_};
    };

private:
    void OnWake() override;
    void Update() override;
    Popup& KindFor(const PopupRequest& request) const;
    void Show(Popup& popup, PopupRequest request, bool canCancel);
    // The keys and the background are for this one from now on.
    void BringToFront(Popup& popup, BackGround background, Callback backgroundClickCallback);
    bool IsAnyOpen() const { return activePopup_ && activePopup_->IsActive(); }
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

    static inline int covers_ = 0;
    Weak<Popup> activePopup_;
    BackGround background_ = BackGround::None;
    Callback backgroundClickCallback_;
    bool waitFrame = false, isHintShown_ = false;
    double shownAt_ = 0;  // real time
    std::int64_t hiddenInFrame_ = -2;
};

}  // namespace widgets

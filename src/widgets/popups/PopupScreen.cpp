/*
 * Shows popups over one another on a shared background and passes keys and clicks to the one in
 * front. The public methods choose a popup object for the request; Show wraps its callbacks,
 * fills, places and opens it, and BringToFront records it as active together with its background.
 * Each wrapped callback remembers what lay below and restores it before the request's own callback
 * runs. Methods that close a popup take it out of activePopup_ first, since its callback may put
 * the next one there.
 */
#include "widgets/popups/PopupScreen.h"

#include <fmt/format.h>

#include "async/Loop.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "widgets/CashText.h"
#include "widgets/popups/WhyNoHost.h"
#include "widgets/screens/Ratio.h"
#include "widgets/sound/Sounds.h"

namespace widgets {

// A known key is replaced by its text; anything else is kept as it is, so callers may pass either.
Words::Words(std::string keyOrText)
    : text(Context().texts.ContainsKey(keyOrText) ? GetText(keyOrText) : std::move(keyOrText)) {}

PopupRequest Notice(Words body, BackGround background) {
    return {.body = std::move(body.text), .okString = GetText("OK"), .background = background};
}

PopupRequest TitledNotice(Words title, Words body) {
    PopupRequest notice = Notice(std::move(body), BackGround::Grey);
    notice.title = std::move(title.text);
    return notice;
}

// The cancel button gets a text but no callback: it only closes the popup. Its text is also what
// makes KindFor choose a popup with two buttons.
PopupRequest Question(Words title, Words body, Words ok, Answer confirmed) {
    PopupRequest question = TitledNotice(std::move(title), std::move(body));
    question.okString = std::move(ok.text);
    question.okCallback = std::move(confirmed);
    question.cancelString = GetText("Cancel");
    return question;
}

DEFINE_COMPONENT(PopupScreen) {
    FIELDS(blackBackground, messagePopup, titledMessagePopup, okPopup, titledOkPopup, okCancelPopup,
           titledOkCancelPopup, tutorialFerrinPopup, tutorialSmallPopup, tutorialLargePopup, tutorialVictoryPopup,
           welcomePopup, eventPopup, victoryRewards, victoryMoney, popupPositions_4_3, popupPositions_16_9,
           backgroundGrey, popupImages);
    OPTIONAL_FIELDS(paymentPopup);
    ACTION(BackgroundClicked);
}

void PopupScreen::CheckDocument() const {
    // This relies on menuBottom being the last Placement; a new one after it would not be counted,
    // and its position would not be checked.
    constexpr int kPlacements = static_cast<int>(Placement::menuBottom) + 1;
    for (const auto* places : {&popupPositions_4_3, &popupPositions_16_9})
        if (std::ssize(*places) != kPlacements)
            throw engine::BadValue(fmt::format("it needs {} places, one for each Placement", kPlacements));
}

void PopupScreen::OnWake() {
    instance = this;
    // A document without a payment popup uses the general one with two buttons.
    if (!paymentPopup) paymentPopup = titledOkCancelPopup;
    blackBackground->SetActive(false);
    HardHideAllPopups();
}

void PopupScreen::HardHideAllPopups() {
    // Searched with Reach::all, as is done here for every Popup below, because they have to be
    // hidden whatever state the document left them in.
    for (Popup* popup : GetObject().FindAllBelow<Popup>(engine::Reach::all)) popup->HardHide();
}

// The host's part of an answer comes first, so that a callback which shows the next popup keeps its background.
void PopupScreen::Show(Popup& popup, PopupRequest request, bool canCancel) {
    // The hint goes first, as its answer brings the popup under it back to the front. Only then do
    // the members read below describe that popup and not the hint.
    HideHint();
    // The same popup object serves many requests. If the last one was never answered, its owner
    // learns of it here, before its callbacks are replaced.
    if (const Callback abandoned = std::exchange(popup.abandonedCallback, nullptr)) abandoned();
    // Copies what is in front now, since BringToFront overwrites these members further down. If
    // this same popup is being filled anew, it is no longer active when the answer comes, and
    // nothing is uncovered.
    const auto uncover = [this, below = activePopup_, background = background_, onClick = backgroundClickCallback_] {
        if (below && below->IsActive()) BringToFront(*below, background, onClick);
    };
    const auto answer = [this, uncover](Callback callback) {
        return [self = Weak(this), uncover, callback] {
            // A hint that times out leaves the background to the popup that has come since.
            if (!self->IsAnyOpen()) {
                // In this order, because uncover may need to switch the background on again for
                // the popup below.
                self->HideBackground();
                uncover();
            }
            if (callback) callback();
        };
    };
    const auto& popupPositions = GetRatio() == ScreenRatio::Ratio4_3 ? popupPositions_4_3 : popupPositions_16_9;
    // The position in the list is the number of the Placement, which is why CheckDocument demands
    // one place for each.
    popup.SetPlacement(*popupPositions.at(static_cast<int>(request.placement)));
    popup.SetTitle(request.title.value_or(""));
    popup.SetBody(request.body);
    popup.SetOKButton(request.okString.value_or(""), answer(request.okCallback));
    // An empty callback makes Popup::ClosePopup answer with OK, so a popup that cannot be
    // cancelled can still be closed.
    popup.SetCancelButton(request.cancelString.value_or(""),
                          canCancel ? Callback(answer(request.cancelCallback)) : nullptr);
    popup.abandonedCallback = std::move(request.abandonedCallback);
    // Placed after all its siblings, so that it lies over a popup that is still open.
    popup.GetObject().SetSiblingIndex(INT32_MAX);
    popup.ShowPopup(request.transition, request.autoHideDelay, request.delayTillHideEnabled);

    BringToFront(popup, request.background, std::move(request.backgroundClickCallback));
    shownAt_ = async::RealTime();
}

void PopupScreen::BringToFront(Popup& popup, BackGround background, Callback backgroundClickCallback) {
    activePopup_ = popup;
    background_ = background;
    backgroundClickCallback_ = std::move(backgroundClickCallback);
    // Without a background the popup does not count for IsPopupActive. Clear keeps the object
    // active but invisible, so it does count.
    if (background == BackGround::None) HideBackground();
    else blackBackground->SetActive(true);
    blackBackground->SetColor(background == BackGround::Clear ? engine::Color::clear : backgroundGrey);
    // Makes the next Update ignore the keys once.
    waitFrame = true;
}

Popup& PopupScreen::KindFor(const PopupRequest& request) const {
    if (request.cancelString) return *(request.title ? titledOkCancelPopup : okCancelPopup);
    if (request.okString) return *(request.title ? titledOkPopup : okPopup);
    return *(request.title ? titledMessagePopup : messagePopup);
}

void PopupScreen::ShowPopup(PopupRequest request) {
    Popup& popup = KindFor(request);
    const bool canCancel = bool(request.cancelString);
    Show(popup, std::move(request), canCancel);
}

void PopupScreen::ShowPaymentPopup(PopupRequest request, int cash) {
    Show(*paymentPopup, std::move(request), true);
    // The cash is not part of the request, so it is set separately; without a label for it nothing
    // is written.
    paymentPopup->SetCash(cash);
}

void PopupScreen::ShowWelcomePopup(PopupRequest request) { Show(*welcomePopup, std::move(request), true); }

void PopupScreen::ShowEventPopup(PopupRequest request, int imageIndex) {
    eventPopup->SetOKButtonActive(!request.okString.value_or("").empty());
    eventPopup->SetCancelButtonActive(!request.cancelString.value_or("").empty());
    // An index out of range, such as -1, leaves the picture of the previous event.
    if (imageIndex >= 0 && imageIndex < std::ssize(popupImages)) eventPopup->SetImage(popupImages[imageIndex]);
    Show(*eventPopup, std::move(request), true);
}

void PopupScreen::ShowTutorial(Popup& popup, PopupRequest request) {
    // Both ways to close a tutorial do the same, so whoever waits for it goes on even after
    // Escape.
    request.cancelCallback = request.okCallback;
    Show(popup, std::move(request), true);
}

void PopupScreen::ShowVictoryTutorialPopup(PopupRequest request, int vezadoMoney) {
    ShowTutorial(*tutorialVictoryPopup, std::move(request));
    victoryRewards->SetActive(vezadoMoney > 0);
    // The money is given when the popup is shown, not when it is answered. With 0, the reward is
    // hidden and nothing is added.
    if (vezadoMoney > 0) CurrentPlayer().GainVezadoMoney(vezadoMoney, "tutorial");
    victoryMoney->SetText(CashText(vezadoMoney, CashForm::plain));
    if (EventSounds::instance) EventSounds::instance->PlayVictorySound();
}

void PopupScreen::ShowInternetPopup() {
    PopupRequest notice = TitledNotice("Unavailable", WhyNoHost("Requires internet connection"));
    notice.background = BackGround::Clear;
    ShowPopup(std::move(notice));
}

void PopupScreen::ShowHint(std::string body) {
    constexpr float kSeconds = 5;
    ShowPopup({.placement = Placement::inGameBottom,
               .body = std::move(body),
               .transition = TransitionAnim::Slide,
               .autoHideDelay = kSeconds});
    // Set only afterwards: ShowPopup calls HideHint, which clears the flag and would close the
    // hint just shown if it were set before.
    isHintShown_ = true;
}

void PopupScreen::HideHint() {
    // The flag may outlast a hint that has timed out; ClosePopup then finds it inactive and does
    // nothing.
    if (std::exchange(isHintShown_, false)) messagePopup->ClosePopup(true);
}

void PopupScreen::ClosePopup() {
    // Emptied before the call, so that a popup shown by the callback stays recorded as the active
    // one.
    if (const Weak<Popup> popup = std::exchange(activePopup_, nullptr)) popup->ClosePopup(true);
}

void PopupScreen::HideBackground() {
    // Noted before the background goes, as IsPopupActive looks at that very object. If it was
    // already hidden, the earlier frame stands.
    if (IsPopupActive()) hiddenInFrame_ = async::FrameCount();
    blackBackground->SetActive(false);
}

// Unless it is the second half of the double click that has opened the popup.
void PopupScreen::BackgroundClicked() {
    constexpr double kSettlingSeconds = 0.3;
    if (async::RealTime() < shownAt_ + kSettlingSeconds) return;
    // Such a callback takes the place of closing: the popup stays open unless the callback closes
    // it.
    if (const Callback callback = backgroundClickCallback_) return callback();
    const Weak<Popup> popup = std::exchange(activePopup_, nullptr);
    // ClosePopup returns false while it is too early, and then the popup has to be put back, or
    // later keys and clicks would not reach it.
    if (popup && !popup->ClosePopup(false)) activePopup_ = popup;
}

void PopupScreen::HardHidePopup() {
    HideBackground();
    // No callback runs here, neither for OK nor for cancel, so whoever waits for an answer gets
    // none.
    if (const Weak<Popup> popup = std::exchange(activePopup_, nullptr)) popup->HardHide();
}

bool PopupScreen::IsPopupActive() const { return blackBackground->GetObject().IsActiveSelf(); }

bool PopupScreen::IsPopupBeingRead() const {
    return IsPopupActive() && activePopup_ && activePopup_->IsTooEarlyToClose();
}

// Hidden in frame 10, it still counts in frame 11 but not in 12, so other key handlers do not
// react to the key that closed it.
bool PopupScreen::WasPopupActiveLately() const { return IsPopupActive() || async::FrameCount() <= hiddenInFrame_ + 1; }

// The key that opened a popup does not close it, and one that has been answered hears of none.
void PopupScreen::Update() {
    using engine::Key;
    // The exchange stands first so that the flag is used up even while something covers the
    // popups.
    if (std::exchange(waitFrame, false) || covers_ > 0 || !IsAnyOpen()) return;
    const engine::Input& input = engine::Input::Current();
    if (input.WasPressed(Key::Escape)) {
        // As with a click, the background's callback comes before closing. ClosePopup ignores the
        // delay, while OK below respects it and may be refused.
        if (const Callback callback = backgroundClickCallback_) callback();
        else ClosePopup();
    } else if (input.WasPressed(Key::Space) || input.WasPressed(Key::KeypadEnter) || input.WasPressed(Key::Return)) {
        activePopup_->OK();
    }
}

}  // namespace widgets

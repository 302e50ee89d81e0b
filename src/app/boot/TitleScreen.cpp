/*
 * Runs the title screen: it shows who is logged in, compares the game's version with the minimum
 * and the current one, and gives the start-up a routine that waits for the play button. That wait
 * is a flag, set by a click or by going straight back into the only game found. Ordinary messages
 * share one popup, whose texts and callbacks are replaced at each use, while a forced update has
 * its own. A debug panel that clears the player's data is here too.
 */
#include "app/boot/TitleScreen.h"

#include "app/boot/Game.h"
#include "engine/Device.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/PlayerService.h"
#include "player/Version.h"
#include "player/settings/SkuSettings.h"
#include "services/accounts/AccountController.h"
#include "util/Log.h"
#include "util/TextFormat.h"
#include "widgets/popups/Popup.h"
#include "widgets/popups/WhyNoHost.h"
#include "widgets/screens/Frame.h"

namespace app {
namespace {

constexpr const char* kLastSeenUpdatePanel = "LastSeenUpdatePanel";

// Nothing stored means it was not seen, and is no error. With an interval of 7 days, a panel seen
// 3 days ago counts as lately, one seen exactly 7 days ago does not.
bool HasSeenUpdatePanelLately(int intervalDays) {
    const std::string stored = Context().preferences.GetString(kLastSeenUpdatePanel);
    const auto ticks = util::ParseNumber<std::int64_t>(stored);
    if (!ticks && !stored.empty()) util::LogError("FAILED TO CHECK TIME LAST SEEN");
    return ticks && *ticks >= 0 && (player::UtcNow() - util::DateTime{*ticks}).TotalDays() < intervalDays;
}

class TitleScreenDebugUI final : public Component {
public:
    COMPONENT(TitleScreenDebugUI, Component)
    void OnCloseButtonClicked() { SetActive(false); }

    // Whatever the cloud holds, the empty profile wins.
    Task<> OnClearDataButtonClicked() {
        // Tests and sets in one step, so a second click during the waits below does nothing.
        if (std::exchange(Clearing, true)) co_return;
        ShowClearing();
        player::PlayerService& service = *Game::instance->playerService;
        // The resolver is swapped only for this save. The old one is kept and put back after the
        // catch, so that a failed save restores it too.
        auto ask = std::exchange(service.GetDataConflictResolver, [] {
            return Task<std::shared_ptr<player::DataConflictResolver>>::Resolved(
                std::make_shared<player::KeepLocalDataResolver>());
        });
        try {
            const Weak<player::KavuPlayer> player = co_await Game::instance->LoadPreviousPlayer();
            // The data is emptied first, then saved, and only then is the service cleared. The
            // qualified call runs Player's own Save(), even if KavuPlayer overrides it.
            player->Data = nullptr;
            player->Player::Save();
            service.Clear();
        } catch (const std::exception& error) { util::LogError(error.what()); }
        service.GetDataConflictResolver = ask;
        Clearing = false;
        ShowClearing();
    }

private:
    // The close button is hidden for as long as the clearing runs, so the panel stays up until it
    // is done.
    void ShowClearing() {
        Spinner->SetActive(Clearing);
        CloseButton->SetActive(!Clearing);
        ClearDataButtonLabel->SetText(Clearing ? "saving..." : "Clear Data");
    }

    Weak<Object> CloseButton, Spinner;
    Weak<Label> ClearDataButtonLabel;
    bool Clearing = false;
};
DEFINE_COMPONENT(TitleScreenDebugUI) {
    FIELDS(CloseButton, Spinner, ClearDataButtonLabel);
    ACTION(OnCloseButtonClicked);
    ACTION(OnClearDataButtonClicked);
}

}  // namespace

DEFINE_COMPONENT(TitleScreen) {
    FIELDS(titleMusic, buildInfo, PlayerName, popup, forceUpdatePopup, popupBg, forceUpdatePopupBg,
           IvePlayedBeforeButton, DebugUI);
    ACTION(OnPlayButtonClicked);
    ACTION(OnIvePlayedBeforeButtonClicked);
    ACTION(OnDebugButtonClicked);
    ACTION(SkipTitleAnimClicked);
}

void TitleScreen::OnWake() {
    SetPlayerInfo();
    PlayTitleMusic();
    UpdateVersion();
}

void TitleScreen::PlayTitleMusic() { Game::instance->PlayMenuMusic(*titleMusic); }

void TitleScreen::FadeOutTitleMusic() { Game::instance->FadeOutMenuMusic(1.5f); }

// The flag is not reset, so a click made before the wait began counts as well.
Routine TitleScreen::WaitForPlayButtonClick() {
    co_await async::Until([this] { return PlayButtonClicked; });
}

void TitleScreen::OnPlayButtonClicked() {
    // Only the first click fades the music.
    if (!std::exchange(PlayButtonClicked, true)) FadeOutTitleMusic();
}

void TitleScreen::SkipTitleAnimClicked() {
    constexpr float kNearlyOpen = 0.83f;
    // Jumps only forward: at 0.4 it goes to 0.83, at 0.9 it is left alone, since a jump would play
    // the end again.
    if (UiAnimator->IsIn("TitleOpen") && UiAnimator->NormalizedTime() < kNearlyOpen)
        UiAnimator->Play("TitleOpen", kNearlyOpen);
}

// Runs again after a log-out and on each new account, so it has to set both the visible and the
// hidden state.
void TitleScreen::SetPlayerInfo() {
    const player::PlayerService& service = *Game::instance->playerService;
    const std::optional<std::string> name = service.LoggedInName();
    IvePlayedBeforeButton->SetActive(!name || !service.HasPlayed());
    PlayerName->SetActive(name.has_value());
    PlayerName->SetLiteral(name.value_or(""));
}

// Who is logged in while this button shows has not finished the tutorial, and has to make room. Without a shared host
// the player need not mean an account: if only one game has been played here, he is back in it at once.
Task<> TitleScreen::OnIvePlayedBeforeButtonClicked() {
    try {
        player::PlayerService& service = *Game::instance->playerService;
        if (service.LoggedInName()) {
            // The player is loaded before the service logs out, because the account is logged out
            // through him.
            const Weak<player::KavuPlayer> former = co_await Game::instance->LoadPreviousPlayer();
            if (former->ZelkAccount) former->LogOut();
            service.LogOut();
            service.Clear();
            SetPlayerInfo();
        }
        // OpenOnlyGame() comes last because it acts: it must run only when there is no player and
        // no shared host. If it opens a game, that counts as a click on the play button.
        if (!service.Player() && !Context().online.HasSharedHost() && service.OpenOnlyGame())
            co_return OnPlayButtonClicked();
        const Weak<player::KavuPlayer> player = co_await Game::instance->LoadPreviousPlayer();
        // Listens before the page opens, so that an account made or entered there updates the name
        // and the button.
        Listen(player->ZelkAccountController->NewZelkAccountEvent, &TitleScreen::SetPlayerInfo);
        co_await Game::instance->OpenAccountPage();
    } catch (const async::Cancelled&) {
    } catch (const std::exception& error) {
        ShowPopup("Unavailable", WhyNoHost("Requires internet connection"), "OK");
        util::LogWarning(error.what());
    }
}

// With a minimum of 1.2 and a current version of 1.5, a game at 1.1 is forced to update, one at
// 1.3 is offered it, and one at 1.5 sees nothing. If one of the three cannot be read, the check is
// only logged and the player goes on.
void TitleScreen::UpdateVersion() {
    buildInfo->SetText(Game::GetVersionString());
    const player::VersionSettings versions = Context().sku.Instance()->versions;
    const auto own = player::Version::Parse(Context().GameVersion());
    const auto minimum = player::Version::Parse(versions.minimum), current = player::Version::Parse(versions.current);
    if (!own || !minimum || !current) return util::LogError("FAILED TO CHECK MINIMUM VERSION");
    if (*own < *minimum) return ShowForceUpdatePopup();
    // Without an address the offer would lead nowhere, so it is not made.
    if (*own >= *current || versions.update_url.empty()) return;
    if (HasSeenUpdatePanelLately(versions.popupIntervalDays)) return;
    ShowPopup("New Version", "Update soon", "UpdatePanelUpdate", [this] { OpenPlaystore(); }, "UpdatePanelClose");
    // Stored when the panel is shown, not when it is answered, so either button puts the next one
    // off by the interval.
    Context().preferences.SetString(kLastSeenUpdatePanel, std::to_string(player::UtcNow().ticks));
}

void TitleScreen::OpenPlaystore() {
    const std::string& page = Context().sku.Instance()->versions.update_url;
    if (!page.empty()) engine::Stage::Current().GetDevice().OpenAddress(page);
}

// The popup comes back after each click, and its backdrop stays: nobody can play with this version.
void TitleScreen::ShowForceUpdatePopup() {
    forceUpdatePopup->SetTitle(GetText("New Version"));
    forceUpdatePopup->SetBody(GetText("Update now"));
    forceUpdatePopup->SetOKButton(GetText("OK"), [this] {
        OpenPlaystore();
        forceUpdatePopup->ShowPopup(TransitionAnim::Update);
    });
    forceUpdatePopup->ShowPopup(TransitionAnim::Scale);
    forceUpdatePopupBg->SetActive(true);
}

void TitleScreen::ShowPopup(const char* titleKey, const char* bodyKey, const char* okKey, Callback okCallback,
                            const char* cancelKey) {
    popup->SetTitle(GetText(titleKey));
    popup->SetBody(GetText(bodyKey));
    // The callback is captured by value, since the click comes long after this call has returned.
    popup->SetOKButton(GetText(okKey), [this, okCallback] {
        if (okCallback) okCallback();
        popupBg->SetActive(false);
    });
    // Set even when the button is hidden, because the escape key goes through CancelClicked() for
    // any open popup and the backdrop has to go too.
    popup->SetCancelButton(cancelKey ? GetText(cancelKey) : "", [this] { popupBg->SetActive(false); });
    popup->SetCancelButtonActive(cancelKey);
    popup->ShowPopup(TransitionAnim::Scale);
    popupBg->SetActive(true);
}

// Escape cancels an open popup, and with none open asks whether to quit, so a second press takes
// the question back. During a forced update, or once play was clicked, it does nothing.
void TitleScreen::Update() {
    if (!Frame::TryEscapeButtonDown() || forceUpdatePopup->IsActive() || PlayButtonClicked) return;
    if (popup->IsActive()) popup->CancelClicked();
    else ShowPopup("Quit Game", "Quit Question", "Quit Confirmed", [] { engine::Stage::Current().Quit(); }, "Cancel");
}

}  // namespace app

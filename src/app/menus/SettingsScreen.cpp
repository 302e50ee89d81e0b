// The settings. Language, screen size and hotkeys have files of their own.
#include <cmath>

#include <fmt/format.h>

#include "app/boot/Game.h"
#include "app/game/UI.h"
#include "app/menus/Languages.h"
#include "app/progression/AnalyticsManager.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/Context.h"
#include "services/Errors.h"
#include "services/accounts/AccountController.h"
#include "util/Log.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

// Shows version, language and account name, and runs the backup. The four backup states share one
// place: ShowBackupStatus turns on one of them and switches off the others.
class SettingsScreen final : public Component {
public:
    COMPONENT(SettingsScreen, Component)

private:
    static constexpr float kNoticeSeconds = 5;

    void OnWake() override {
        // With null none of the four states matches, so all are hidden.
        ShowBackupStatus(nullptr, false);
        copyrightText->SetText(Context().texts.Format("Copyright", Game::GetVersionString()));
        const LanguageData* language = languageAsset->GetData(Context().texts.language);
        languageName->SetText(language ? language->text : "");
        ShowAccountName();
        services::ZelkAccountController& accounts = *CurrentPlayer().ZelkAccountController;
        // The name can change while the screen is open, by a new account or by a new identity, so
        // both events write the label again.
        Listen(accounts.NewZelkAccountEvent, [this](const auto&) { ShowAccountName(); });
        Listen(accounts.IdentityUpdatedEvent, [this](const auto&) { ShowAccountName(); });
    }

    void ShowAccountName() { accountName->SetLiteral(CurrentPlayer().DisplayName().value_or("")); }

    void OnStart() override {
        if (Profile().purchase.purchasedDoubleCashMode && !Profile().hasSeenNewDoubleCash) ShowDoubleCashMessage();
    }

    void ShowDoubleCashMessage() {
        doubleCashPopup->SetActive(true);
        StartRoutine(HideLater(doubleCashPopup));
    }

    // The notice is taken by value, because the routine goes on after its caller has returned.
    Routine HideLater(Weak<Object> notice) {
        co_await async::RealSeconds(kNoticeSeconds);
        notice->SetActive(false);
    }

    void ShowBackupStatus(Weak<Object> toShow, bool autoHide) {
        // Ends the timer of the status before. Otherwise a failure shown at second 0 and a second
        // one at second 4 would share the first timer, and the new notice would vanish at second 5
        // instead of 9.
        hiding.Stop();
        for (const Weak<Object>& state : {backupInProgress, backupSucceeded, backupStaysHere, backupFailed})
            state->SetActive(state == toShow);
        if (autoHide) hiding = StartRoutine(HideLater(toShow));
    }

    Task<> BackUpData() {
        // Without an account there is nothing to back up to, so the login opens and the status
        // stays as it is.
        if (!CurrentPlayer().ZelkAccount) co_return ShowLinkAccountScreen();
        // Off before the first wait, so that a second click cannot start another backup beside
        // this one.
        backupButton->SetInteractable(false);
        ShowBackupStatus(backupInProgress, false);
        try {
            co_await CurrentPlayer().BackUp();
            // The backup may also succeed without a shared host; the player is then told that his
            // data has not left this device.
            co_return ShowBackupStatus(Context().online.HasSharedHost() ? backupSucceeded : backupStaysHere, true);
        } catch (const services::NetworkError&) {
            // A network error is reported and explained in a popup, while other exceptions just go
            // to the log. Both then fall through to the failed status below.
            AnalyticsManager::instance->TXNetworkingError("NetworkError", "Error Syncing Data", "player.sync");
            PopupScreen::instance->ShowInternetPopup();
        } catch (const std::exception& error) { util::LogError(error.what()); }
        ShowBackupStatus(backupFailed, true);
        backupButton->SetInteractable(true);
    }

    void ShowLinkAccountScreen() { UI::instance->ShowLogin(); }

    Weak<Label> copyrightText, languageName, accountName;
    Weak<LanguageAsset> languageAsset;
    Weak<Button> backupButton;
    Weak<Object> backupInProgress, backupSucceeded, backupStaysHere, backupFailed, doubleCashPopup;
    RoutineHandle hiding;
};

class SliderPercentText final : public Component {
public:
    COMPONENT(SliderPercentText, Component)

private:
    void OnStart() override {
        Listen(slider->onValueChanged, &SliderPercentText::SliderValueChanged);
        // The event tells of changes alone, so the starting value has to be written by hand.
        SliderValueChanged(slider->Value());
    }
    void SliderValueChanged(float value) {
        // A share of the maximum, in which the slider's minimum plays no part: 3 of 8 is 37.5 and
        // shows as 38%.
        text->SetText(fmt::format("{}%", std::round(value / slider->Maximum() * 100)));
    }

    Weak<Label> text;
    Weak<engine::Slider> slider;
};

}  // namespace

DEFINE_COMPONENT(SettingsScreen) {
    FIELDS(copyrightText, languageAsset, languageName, accountName, backupButton, backupInProgress, backupSucceeded,
           backupStaysHere, backupFailed, doubleCashPopup);
    ACTION(BackUpData);
    ACTION(ShowLinkAccountScreen);
}

DEFINE_COMPONENT(SliderPercentText) { FIELDS(text, slider); }

}  // namespace app

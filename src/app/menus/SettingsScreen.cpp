// The settings, with the choice of the language and of the screen's size.
#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "app/boot/Game.h"
#include "app/boot/WindowChoice.h"
#include "app/game/UI.h"
#include "app/progression/AnalyticsManager.h"
#include "engine/Device.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/Errors.h"
#include "util/Log.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"

namespace app {
namespace {

class SettingsScreen final : public Component {
public:
    COMPONENT(SettingsScreen, Component)

private:
    static constexpr float kNoticeSeconds = 5;

    void OnWake() override {
        ShowBackupStatus(nullptr, false);
        copyrightText->SetText(Context().texts.Format("Copyright", Game::GetVersionString()));
        doubleCashPopup->SetActive(!Profile().hasSeenNewDoubleCash);
    }

    void OnStart() override { StartRoutine(HideLater(doubleCashPopup)); }

    Routine HideLater(Weak<Object> notice) {
        co_await async::RealSeconds(kNoticeSeconds);
        notice->SetActive(false);
    }

    void ShowBackupStatus(Weak<Object> toShow, bool autoHide) {
        hiding.Stop();
        for (const Weak<Object>& state : {backupInProgress, backupSucceeded, backupFailed})
            state->SetActive(state == toShow);
        if (autoHide) hiding = StartRoutine(HideLater(toShow));
    }

    Task<> BackUpData() {
        if (!CurrentPlayer().ZelkAccount) co_return ShowLinkAccountScreen();
        backupButton->SetInteractable(false);
        ShowBackupStatus(backupInProgress, false);
        try {
            co_await CurrentPlayer().Sync();
            co_return ShowBackupStatus(backupSucceeded, true);
        } catch (const services::NetworkError&) {
            AnalyticsManager::instance->TXNetworkingError("NetworkError", "Error Syncing Data", "player.sync");
            PopupScreen::instance->ShowInternetPopup();
        } catch (const std::exception& error) { util::LogError(error.what()); }
        ShowBackupStatus(backupFailed, true);
        backupButton->SetInteractable(true);
    }

    void ShowLinkAccountScreen() { UI::instance->ShowLogin(); }

    Weak<Label> copyrightText;
    Weak<Button> backupButton;
    Weak<Object> backupInProgress, backupSucceeded, backupFailed, doubleCashPopup;
    RoutineHandle hiding;
};

class SliderPercentText final : public Component {
public:
    COMPONENT(SliderPercentText, Component)

private:
    void OnStart() override {
        Listen(slider->onValueChanged, &SliderPercentText::SliderValueChanged);
        SliderValueChanged(slider->Value());
    }
    void SliderValueChanged(float value) {
        text->SetText(fmt::format("{}%", std::round(value / slider->Maximum() * 100)));
    }

    Weak<Label> text;
    Weak<engine::Slider> slider;
};

// ---- the language ---------------------------------------------------------------------------------------------------

struct LanguageData {
    Text code;
    std::string text, greeting;  // in the language itself
    const Sprite* icon = nullptr;
    void Describe(engine::Fields& f) { FIELDS(code, text, greeting, icon); }
};

class LanguageSelectButton final : public Component {
public:
    COMPONENT(LanguageSelectButton, Component)

    void Bind(const LanguageData& language) {
        languageCode = language.code;
        text->SetText(language.text);
        greeting->SetText(language.greeting);
        flag->SetSprite(language.icon);
        selectedImage->SetActive(IsCurrent());
    }

private:
    bool IsCurrent() const { return Context().texts.language == languageCode; }

    void Clicked() {
        if (IsCurrent()) return;
        Context().texts.SetLanguage(languageCode.View());
        Game::instance->QueueRestartWholeGameFromScratch = true;
    }

    Text languageCode;
    Weak<Label> text, greeting;
    Weak<Image> flag;
    Weak<Object> selectedImage;
};

class LanguageSelectScreen final : public Component {
public:
    COMPONENT(LanguageSelectScreen, Component)

private:
    void OnWake() override {
        for (const LanguageData& language : languages) {
            if (language.code == "ChineseSimplified") continue;
            button->Instantiate(language.code, *container).Require<LanguageSelectButton>().Bind(language);
        }
    }

    std::vector<LanguageData> languages;
    Weak<Object> button, container;
};

// ---- the size of the screen -----------------------------------------------------------------------------------------

// A new size takes a restart of the game, which lays everything out for its shape.
class ScreenSizeDropDown final : public Component {
public:
    COMPONENT(ScreenSizeDropDown, Component)

private:
    static constexpr Vector2 supportedResolutions[] = {{800, 600},   {1024, 768},  {1366, 768},  {1600, 900},
                                                       {1600, 1200}, {1920, 1080}, {2560, 1440}, {3840, 2160}};
    struct Selection {
        Vector2 resolution;
        Weak<Toggle> tickbox;
    };

    static engine::Device& Screen() { return engine::Stage::Current().GetDevice(); }
    static std::string GetResolutionString(Vector2 size) { return fmt::format("{} x {}", size.x, size.y); }

    void OnWake() override { Populate(); }

    void Populate() {
        const Vector2 desktop = Screen().DesktopSize();
        for (const Vector2 size : supportedResolutions) {
            if (size.x <= desktop.x && size.y <= desktop.y && size != desktop) AddRow(size, "");
        }
        AddRow(desktop, "*");
    }

    // Escape closes the open panel, and stays locked for the rest of that frame.
    void Update() override {
        if (!panel->IsActiveSelf()) escapeLock.reset();
        else if (engine::Input::Current().WasPressed(engine::Key::Escape)) panel->SetActive(false);
        if (std::exchange(shownSize, Screen().ScreenSize()) != Screen().ScreenSize())
            currentScreenSizeText->SetText(GetResolutionString(shownSize));
    }

    void AddRow(Vector2 size, const char* mark) {
        Object& row = selection->Instantiate(fmt::format("{}x{}", size.x, size.y), *layoutGroup);
        row.FindBelow<Label>()->SetText(GetResolutionString(size) + mark);
        selections.push_back({size, &row.Require<Toggle>()});
    }

    void ShowDropDown() {
        panel->SetActive(!panel->IsActive());
        escapeLock.emplace();
        Reset();
    }

    void Reset() {
        fullscreenTick->SetOnSilently(Screen().IsFullScreen());
        for (const Selection& row : selections) row.tickbox->SetOnSilently(row.resolution == Screen().ScreenSize());
    }

    // With no row ticked the window keeps the size that it was dragged to.
    void OkButton() {
        panel->SetActive(false);
        const auto ticked = std::ranges::find_if(selections, [](const Selection& row) { return row.tickbox->IsOn(); });
        const WindowChoice choice{ticked == selections.end() ? Screen().ScreenSize() : ticked->resolution,
                                  fullscreenTick->IsOn()};
        if (choice.size == Screen().ScreenSize() && choice.isFullScreen == Screen().IsFullScreen()) return;
        PopupScreen::instance->ShowPopup(Question("Switching Resolution Title", "Switching Resolution Body", "Continue",
                                                  [choice] { SwitchResolution(choice); }));
    }

    static void SwitchResolution(WindowChoice choice) {
        choice.Store(Context().preferences);
        choice.Apply(Screen());
        Game::instance->QueueRestartWholeGameFromScratch = true;
    }

    Weak<Object> panel, layoutGroup, selection;
    Weak<Label> currentScreenSizeText;
    Weak<Toggle> fullscreenTick;
    std::vector<Selection> selections;
    Vector2 shownSize{};
    std::optional<Frame::EscapeLock> escapeLock;
};

}  // namespace

DEFINE_COMPONENT(SettingsScreen) {
    FIELDS(copyrightText, backupButton, backupInProgress, backupSucceeded, backupFailed, doubleCashPopup);
    ACTION(BackUpData);
    ACTION(ShowLinkAccountScreen);
}

DEFINE_COMPONENT(SliderPercentText) { FIELDS(text, slider); }

DEFINE_COMPONENT(LanguageSelectButton) {
    FIELDS(text, greeting, flag, selectedImage);
    ACTION(Clicked);
}

DEFINE_COMPONENT(LanguageSelectScreen) { FIELDS(languages, button, container); }

DEFINE_COMPONENT(ScreenSizeDropDown) {
    FIELDS(panel, layoutGroup, selection, currentScreenSizeText, fullscreenTick);
    ACTION(ShowDropDown);
    ACTION(OkButton);
}

}  // namespace app

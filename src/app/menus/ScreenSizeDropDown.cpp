/*
 * Lets the player pick a window size and full screen from a panel. On waking it makes a row for
 * each size that fits the desktop; opening the panel sets the ticks to the present state, and
 * OkButton turns them into a WindowChoice. Nothing changes until the player confirms the question
 * that follows: then the choice is stored and applied, and a restart is queued.
 */
#include <algorithm>

#include <fmt/format.h>

#include "app/boot/Game.h"
#include "app/boot/WindowChoice.h"
#include "engine/Device.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

engine::Device& Screen() { return engine::Stage::Current().GetDevice(); }

std::string GetResolutionString(Vector2 size) { return fmt::format("{} x {}", size.x, size.y); }

// One size. That of the desktop has a star.
class ScreenSizeDropDownSelection final : public Component {
public:
    COMPONENT(ScreenSizeDropDownSelection, Component)

    void Init(Vector2 size) {
        resolution = size;
        GetObject().FindBelow<Label>()->SetText(GetResolutionString(size) +
                                                (size == Screen().DesktopSize() ? "*" : ""));
    }

    Vector2 Resolution() const { return resolution; }

    // The present size takes no click: whoever has ticked another and wants to stay with this one cancels.
    void Reset() {
        // After the window was dragged to a size that has no row, this is false for all rows, so
        // none is ticked and each can be clicked.
        const bool isPresent = resolution == Screen().ScreenSize();
        tickbox->SetInteractable(!isPresent);
        CheckTickbox(isPresent);
    }
    // Silent, so that setting a tick from code does not reach the listeners as if the player had
    // clicked.
    void CheckTickbox(bool check) { tickbox->SetOnSilently(check); }
    bool IsTicked() const { return tickbox->IsOn(); }

private:
    Weak<Toggle> tickbox;
    Vector2 resolution{};
};
DEFINE_COMPONENT(ScreenSizeDropDownSelection) { FIELDS(tickbox); }

// A new size takes a restart of the game, which lays everything out for its shape.
class ScreenSizeDropDown final : public Component {
public:
    COMPONENT(ScreenSizeDropDown, Component)

private:
    using Selection = Weak<ScreenSizeDropDownSelection>;
    static constexpr Vector2 supportedResolutions[] = {{800, 600},   {1024, 768},  {1366, 768},  {1600, 900},
                                                       {1600, 1200}, {1920, 1080}, {2560, 1440}, {3840, 2160}};

    void OnWake() override { Populate(); }

    void Populate() {
        const Vector2 desktop = Screen().DesktopSize();
        // Both sides must fit. On a 1920 x 1080 desktop 1600 x 1200 is left out for its height and
        // five rows remain; the desktop's own size is among them, so no further row is added. A
        // 1920 x 1200 desktop gets six of these and then its own size as the last row.
        for (const Vector2 size : supportedResolutions) {
            if (size.x <= desktop.x && size.y <= desktop.y) AddRow(size);
        }
        if (!DoesResolutionSelectionExist(desktop)) AddRow(desktop);
    }

    void AddRow(Vector2 size) {
        Object& row = selection->Instantiate(fmt::format("{}x{}", size.x, size.y), *layoutGroup);
        selections.emplace_back(&row.Require<ScreenSizeDropDownSelection>())->Init(size);
    }

    bool DoesResolutionSelectionExist(Vector2 size) const {
        return std::ranges::any_of(selections, [size](const Selection& row) { return row->Resolution() == size; });
    }

    Selection CurrentSelection() const {
        const auto ticked = std::ranges::find_if(selections, [](const Selection& row) { return row->IsTicked(); });
        return ticked == selections.end() ? nullptr : *ticked;
    }

    void Update() override {
        // The exchange stores the present size and yields the previous one, so the text is written
        // just when they differ. As shownSize begins at zero, the first update fills the label.
        if (std::exchange(shownSize, Screen().ScreenSize()) != Screen().ScreenSize())
            currentScreenSizeText->SetText(GetResolutionString(shownSize));
    }

    void ShowDropDown() {
        panel->SetActive(!panel->IsActive());
        // Runs on closing as well as on opening, so ticks that were not confirmed are gone the
        // next time.
        Reset();
    }

    void Reset() {
        fullscreenTick->SetOnSilently(Screen().IsFullScreen());
        for (const Selection& row : selections) row->Reset();
    }

    // With no row ticked the window keeps the size that it was dragged to.
    void OkButton() {
        panel->SetActive(false);
        const Selection ticked = CurrentSelection();
        const WindowChoice choice{ticked ? ticked->Resolution() : Screen().ScreenSize(), fullscreenTick->IsOn()};
        // Compared with the real state of the screen rather than with the stored preferences; if
        // neither size nor mode differs, there is no question and no restart.
        if (choice.size == Screen().ScreenSize() && choice.isFullScreen == Screen().IsFullScreen()) return;
        PopupScreen::instance->ShowPopup(Question("Switching Resolution Title", "Switching Resolution Body", "Continue",
                                                  Callback([choice] { SwitchResolution(choice); })));
    }

    // Static, and given its choice by value, because it runs from the popup's callback, long after
    // OkButton has returned. The restart is merely flagged here, so this function still finishes
    // normally.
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
};
DEFINE_COMPONENT(ScreenSizeDropDown) {
    FIELDS(panel, layoutGroup, selection, currentScreenSizeText, fullscreenTick);
    ACTION(ShowDropDown);
    ACTION(OkButton);
}

}  // namespace
}  // namespace app

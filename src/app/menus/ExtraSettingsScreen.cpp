// The switches of the modes that a player has won or bought.
#include "app/menus/UiScreen.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/settings/SkuSettings.h"

namespace app {
namespace {

// Gives each mode a panel, a toggle and an animator, and shows the panel only if the player owns
// the mode. The toggles write straight into the profile in memory; leaving by the back button
// saves it.
class ExtraSettingsScreen final : public Component {
public:
    COMPONENT(ExtraSettingsScreen, Component)

private:
    // The screen is saved when it is left.
    void OnStart() override {
        player::ProfileModel& profile = Profile();
        const bool ownsDoubleCash = profile.purchase.purchasedDoubleCashMode;
        SetUp(*doubleCashPanel, ownsDoubleCash, *doubleCashToggle, profile.inGameSettings.doubleCash,
              &ExtraSettingsScreen::ToggleDoubleCash);
        SetUp(*bigQuorbsPanel, profile.unlockedBigQuorbs, *bigQuorbsToggle, profile.bigQuorbsActive,
              &ExtraSettingsScreen::ToggleBigQuorbs);
        SetUp(*smallQuorbsPanel, profile.unlockedSmallQuorbs, *smallQuorbsToggle, profile.smallQuorbsActive,
              &ExtraSettingsScreen::ToggleSmallQuorbs);
        // Only an owner has really seen the mode here; for others the mark stays as it is.
        if (ownsDoubleCash) profile.hasSeenNewDoubleCash = true;
        doubleCashDisclaimer->SetActive(Context().sku.Instance()->settings.coopEnabled);
        nothingYet->SetActive(!ownsDoubleCash && !profile.unlockedBigQuorbs && !profile.unlockedSmallQuorbs);
    }

    // The toggle is set silently and before the handler is attached, so that opening the screen
    // doesn't count as a click. The handler is then called by hand, which brings the animator to
    // the current state and writes back the value just read.
    void SetUp(Object& panel, bool isOwned, Toggle& toggle, bool isOn, void (ExtraSettingsScreen::*onToggled)(bool)) {
        panel.SetActive(isOwned);
        toggle.SetOnSilently(isOn);
        Listen(toggle.onValueChanged, onToggled);
        (this->*onToggled)(isOn);
    }

    static void Switch(bool& setting, Animator& animator, bool isOn) {
        // The animator takes an integer: 1 for on, 0 for off.
        animator.SetInteger("VisibleState", isOn);
        setting = isOn;
    }
    void ToggleDoubleCash(bool isOn) {
        // Ownership is checked here too, because SetUp calls the handler even for a mode that
        // isn't owned. Neither the setting nor the animator is then touched.
        if (Profile().purchase.purchasedDoubleCashMode)
            Switch(Profile().inGameSettings.doubleCash, *doubleCashAnim, isOn);
    }
    void ToggleBigQuorbs(bool isOn) {
        if (Profile().unlockedBigQuorbs) Switch(Profile().bigQuorbsActive, *bigQuorbsAnim, isOn);
    }
    void ToggleSmallQuorbs(bool isOn) {
        if (Profile().unlockedSmallQuorbs) Switch(Profile().smallQuorbsActive, *smallQuorbsAnim, isOn);
    }

    void BackClicked() {
        // Saves before the transition begins, while this screen is still the one in charge.
        CurrentPlayer().Save();
        GetObject().Require<UiScreen>().CloseAndTransitionTo("SettingsUI");
    }

    Weak<Toggle> doubleCashToggle, bigQuorbsToggle, smallQuorbsToggle;
    Weak<Object> doubleCashPanel, bigQuorbsPanel, smallQuorbsPanel, doubleCashDisclaimer, nothingYet;
    Weak<Animator> doubleCashAnim, bigQuorbsAnim, smallQuorbsAnim;
};

}  // namespace

DEFINE_COMPONENT(ExtraSettingsScreen) {
    FIELDS(doubleCashToggle, doubleCashPanel, doubleCashAnim, doubleCashDisclaimer, bigQuorbsToggle, bigQuorbsPanel,
           bigQuorbsAnim, smallQuorbsToggle, smallQuorbsPanel, smallQuorbsAnim, nothingYet);
    ACTION(BackClicked);
}

}  // namespace app

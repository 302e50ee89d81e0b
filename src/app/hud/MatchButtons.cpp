/*
 * Drives the animators and images of a match's buttons from the state of the simulation. The go
 * button is polled in LateUpdate, so an image set from elsewhere lasts until the next one, while
 * the placement buttons change when Show or Hide is called.
 */
#include "app/hud/MatchButtons.h"

#include "app/game/InGame.h"
#include "app/game/TimeManager.h"
#include "app/hud/Hud.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "widgets/screens/Ratio.h"

namespace app {
namespace {

class SetOpenAnimationDuringRound final : public Component {
public:
    COMPONENT(SetOpenAnimationDuringRound, Component)

private:
    void Update() override {
        static const Text parameter = "RoundIsActive";
        // Without a simulation the animator keeps its last value.
        if (InGame::Simulation()) animator->SetBool(parameter, Bridge().AreRoundsActive());
    }

    Weak<Animator> animator;
};
DEFINE_COMPONENT(SetOpenAnimationDuringRound) { FIELDS(animator); }

}  // namespace

DEFINE_COMPONENT(GoFastForwardToggle) { FIELDS(goImage, fastForwardOnImage, fastForwardOffImage); }

void GoFastForwardToggle::Lock() { Get<Button>()->SetInteractable(false); }
void GoFastForwardToggle::Unlock() { Get<Button>()->SetInteractable(true); }
bool GoFastForwardToggle::IsLocked() const { return !Get<Button>()->IsInteractable(); }

// Compares addresses, so `shown` must be one of the three objects themselves; anything else would
// hide them all.
void GoFastForwardToggle::ShowOnly(const Object& shown) {
    for (const Weak<Object>& image : {goImage, fastForwardOnImage, fastForwardOffImage})
        image->SetActive(image.Get() == &shown);
}

// Fast forward shows only during a round; between rounds the go image wins, even if fast forward
// is still on.
void GoFastForwardToggle::LateUpdate() {
    if (!InGame::Simulation() || !Bridge().AreRoundsActive()) Reset();
    else if (TimeManager::FastForwardActive()) TurnOnFastForward();
    else TurnOffFastForward();
}

DEFINE_COMPONENT(PlacementButton) { FIELDS(animator); }
DEFINE_COMPONENT(ConfirmPurchaseButton) {}
DEFINE_COMPONENT(CancelPurchaseButton) {}
DEFINE_COMPONENT(CancelActionButton) {}

void PlacementButton::Show() {
    // A 4:3 screen has its own open state, 2; other ratios use 1, and 0 is hidden.
    animator->SetInteger(hud::visibleStateLabel, GetRatio() == ScreenRatio::Ratio4_3 ? 2 : 1);
}
void PlacementButton::Hide() { animator->SetInteger(hud::visibleStateLabel, 0); }

}  // namespace app

// Components of a match's interface that only documents name.

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "widgets/screens/Ratio.h"

namespace app {
namespace {

// Says what the player is to choose on the map.
class HelperMessage final : public Component {
public:
    COMPONENT(HelperMessage, Component)

private:
    // Listens only while enabled, paired with OnDisable; each checks the instance because the
    // input manager is reached through it.
    void OnEnable() override {
        if (InGame::instance)
            Listen(InGame::instance->im->OnHelperMessageChanged, &HelperMessage::OnHelperMessageChanged);
    }
    void OnDisable() override {
        if (InGame::instance) StopListening(InGame::instance->im->OnHelperMessageChanged);
    }
    void OnHelperMessageChanged(Text key) {
        // Sets 1 for a key and 0 for an empty one. With an empty key the label keeps its old text,
        // so it does not go blank while the message leaves.
        animator->SetInteger(visibleStateLabel, !key.IsNullOrEmpty());
        if (key.IsNullOrEmpty()) return;
        // Fired for every key that is not empty, also when a message is already up, since the
        // integer would then stay at 1.
        animator->SetTrigger(visibleTriggerLabel);
        message->SetText(GetText(key));
    }

    Text visibleStateLabel = "State", visibleTriggerLabel = "SlideIn";
    Weak<Animator> animator;
    Weak<Label> message;
};
DEFINE_COMPONENT(HelperMessage) { FIELDS(visibleStateLabel, visibleTriggerLabel, animator, message); }

class CancelActionButton final : public Component {
public:
    COMPONENT(CancelActionButton, Component)
    enum State { animationStateClosed, animationStateOpen, animationState4_3Open };

    // The animator gets the enum's number: closed is 0, open is 2 on a 4:3 screen and 1 on others.
    void ToggleDetails(bool open) {
        const State shown = GetRatio() == ScreenRatio::Ratio4_3 ? animationState4_3Open : animationStateOpen;
        animator->SetInteger("VisibleState", open ? shown : animationStateClosed);
    }

private:
    void OnWake() override { ToggleDetails(false); }

    Weak<Animator> animator;
};
DEFINE_COMPONENT(CancelActionButton) {
    FIELDS(animator);
    ACTION(ToggleDetails);
}

class OptimizingMessage final : public Component {
public:
    // Shown as given, whereas HelperMessage looks its key up with GetText first.
    COMPONENT(OptimizingMessage, Component)
    void SetMessage(Text message) { messageText->SetText(message); }

private:
    Weak<Label> messageText;
};
DEFINE_COMPONENT(OptimizingMessage) {
    FIELDS(messageText);
    ACTION(SetMessage);
}

class SetOpenAnimationDuringRound final : public Component {
public:
    COMPONENT(SetOpenAnimationDuringRound, Component)

private:
    void Update() override {
        static const Text parameter = "RoundIsActive";
        // Without a simulation the bridge is not asked, and the animator keeps the last value it
        // got.
        if (InGame::Simulation()) animator->SetBool(parameter, Bridge().AreRoundsActive());
    }

    Weak<Animator> animator;
};
DEFINE_COMPONENT(SetOpenAnimationDuringRound) { FIELDS(animator); }

}  // namespace
}  // namespace app

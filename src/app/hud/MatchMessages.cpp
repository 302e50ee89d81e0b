// The lines of text over the map.

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/hud/MatchButtons.h"
#include "async/Loop.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"

namespace app {
namespace {

// Says what the player is to choose on the map, or for a moment how towers are placed.
class HelperMessage final : public Component {
public:
    COMPONENT(HelperMessage, Component)

private:
    void OnWake() override {
        Listen(InGame::instance->im->OnHelperMessageChanged, &HelperMessage::OnHelperMessageChanged);
        Listen(InGame::instance->im->OnTriedTwoClicks, [this] { advice_ = StartRoutine(AdviseToDrag()); });
        // Clears the line only while the advice is running, so a request for a choice on the map
        // is left standing.
        Listen(InGame::instance->im->OnEnterTowerPlacementMode, [this] {
            if (advice_.IsRunning()) OnHelperMessageChanged("");
        });
    }
    void OnEnable() override { Show(""); }

    void OnHelperMessageChanged(Text key) {
        // Otherwise the advice would wake later and blank the new message with its own Show("").
        advice_.Stop();
        cancelButton->ToggleDetails(!key.IsNullOrEmpty());
        Show(key);
    }
    // Clears the previous message and its cancel button, then calls Show directly, so the advice
    // appears without that button. It goes after adviceSeconds, 6 unless set otherwise.
    Routine AdviseToDrag() {
        OnHelperMessageChanged("");
        Show(InGame::IsTutorialRunning() ? "DragAdvice Tutorial" : "DragAdvice");  // which has no pause yet
        co_await async::RealSeconds(adviceSeconds);
        Show("");
    }
    // An empty key closes the line and returns before the label is touched, so the old words stay
    // while it leaves. Any other key fires the trigger again, even if the line is already open.
    void Show(Text key) {
        animator->SetInteger(visibleStateLabel, key.IsNullOrEmpty() ? animationStateClose : animationStateOpen);
        if (key.IsNullOrEmpty()) return;
        animator->SetTrigger(visibleTriggerLabel);
        message->SetText(GetText(key));
    }

    static constexpr int animationStateClose = 0, animationStateOpen = 1;

    Text visibleStateLabel = "State", visibleTriggerLabel = "SlideIn";
    Weak<Animator> animator;
    Weak<Label> message;
    Weak<CancelActionButton> cancelButton;
    float adviceSeconds = 6;
    RoutineHandle advice_;
};
DEFINE_COMPONENT(HelperMessage) {
    FIELDS(visibleStateLabel, visibleTriggerLabel, animator, message, cancelButton, adviceSeconds);
}

// Puts the given text on the label as it is, while HelperMessage looks its key up with GetText.
class OptimizingMessage final : public Component {
public:
    COMPONENT(OptimizingMessage, Component)
    void SetMessage(Text message) { messageText->SetText(message); }

private:
    Weak<Label> messageText;
};
DEFINE_COMPONENT(OptimizingMessage) {
    FIELDS(messageText);
    ACTION(SetMessage);
}

}  // namespace
}  // namespace app

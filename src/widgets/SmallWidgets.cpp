/*
 * Holds small components that a document attaches to its objects, and the screen that asks for a
 * number. Some work by themselves in each frame: they copy a text, turn an image, or show the sync
 * and the frame rate. Others only offer an action for the document to call. DebugValueScreen is
 * reached through its instance: ShowValueScreen fills and opens it, and OnComfirm hands the number
 * to the callback.
 */
#include <algorithm>
#include <cmath>
#include <numeric>

#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/TextFormat.h"
#include "widgets/DebugValueScreen.h"

namespace widgets {
namespace {

class CopyText final : public Component {
public:
    COMPONENT(CopyText, Component)

private:
    // Copied anew each time, so whoever changes the first label need not know of the second.
    void LateUpdate() override { cloneText->SetText(targetText->Text()); }

    Weak<Label> targetText, cloneText;
};
DEFINE_COMPONENT(CopyText) { FIELDS(targetText, cloneText); }

// It keeps spinning in a pause.
class SpinningImage final : public Component {
public:
    COMPONENT(SpinningImage, Component)

private:
    void Update() override {
        // Taken as a remainder of 360 so that the angle stays small and precise: -350 and a step
        // of -18 give -8.
        angle = std::fmod(angle + speed * async::UnscaledDeltaTime(), 360.0f);
        GetObject().SetLocalRotation(engine::Rotation::About(rotateAround.Normalized(), angle));
    }

    Vector3 rotateAround{0, 0, 1};
    float speed = -180;  // degrees a second
    float angle = 0;
};
DEFINE_COMPONENT(SpinningImage) { FIELDS(rotateAround, speed); }

// The first image fills over one period of the cloud's sync, the second once that is overdue. A guest sees neither.
class SyncIndicator final : public Component {
public:
    COMPONENT(SyncIndicator, Component)

private:
    void Update() override {
        const player::KavuPlayer* player = Context().player.Get();
        const bool hasAccount = player && player->ZelkAccount;
        // This object itself stays active, or Update could not bring the children back when an
        // account appears.
        for (Object* child : GetObject().Children()) child->SetActive(hasAccount);
        if (!hasAccount) return;
        const util::DateTime now = util::DateTime::FromUnixMilliseconds(async::UnixMilliseconds());
        // A count of whole and partial periods: 90 seconds at a period of 60 give 1.5, which fills
        // the first image and half of the second.
        const double periods =
            (now - player->LastSyncTime.ToUniversalTime()).TotalSeconds() / player->Periods().AutoSyncPeriodSeconds;
        SyncCooldown->fill = static_cast<float>(std::min(periods, 1.0));
        SyncOverdue->fill = static_cast<float>(std::clamp(periods - 1, 0.0, 1.0));
    }

    Weak<Image> SyncCooldown, SyncOverdue;
};
DEFINE_COMPONENT(SyncIndicator) { FIELDS(SyncCooldown, SyncOverdue); }

class CanvasTextFps final : public Component {
public:
    COMPONENT(CanvasTextFps, Component)

private:
    static constexpr int DeltaListSize = 100;

    void Update() override {
        // The index goes on counting while its remainder picks the place, so the oldest of 100
        // frames is replaced.
        deltas[deltaIndex++ % DeltaListSize] = async::UnscaledDeltaTime();
        if ((timeSinceLastUpdate += async::UnscaledDeltaTime()) <= updateFrequency) return;
        timeSinceLastUpdate = 0;
        // The average over the recorded frames: 50 frames that took 1 second give 50, even though
        // half the list is still zero. Dividing by the full size at that point would double the
        // result.
        targetTextField->SetText(util::ToGrouped(std::min<unsigned>(deltaIndex, DeltaListSize) /
                                                 std::reduce(deltas, deltas + DeltaListSize)));
    }

    Weak<Label> targetTextField;
    // The first is an interval in seconds, the second the time since the label last changed.
    float updateFrequency = 0.5f, timeSinceLastUpdate = 0;
    float deltas[DeltaListSize] = {};
    unsigned deltaIndex = 0;
};
DEFINE_COMPONENT(CanvasTextFps) { FIELDS(targetTextField, updateFrequency); }

class SetActiveCallback final : public Component {
public:
    COMPONENT(SetActiveCallback, Component)
    void HideTarget() { target->SetActive(false); }

private:
    Weak<Object> target;
};
DEFINE_COMPONENT(SetActiveCallback) {
    FIELDS(target);
    ACTION(HideTarget);
}

class DestroyComponent final : public Component {
public:
    COMPONENT(DestroyComponent, Component)
    void TriggerDestroy() { GetObject().Destroy(); }
};
DEFINE_COMPONENT(DestroyComponent) { ACTION(TriggerDestroy); }

}  // namespace

DEFINE_COMPONENT(DebugValueScreen) {
    FIELDS(screen, title, description, input);
    ACTION(OnComfirm);
    ACTION(OnCancel);
}

void DebugValueScreen::OnWake() {
    instance = this;
    // Submitting the field does the same as the OnComfirm action.
    Listen(input->onSubmit, &DebugValueScreen::OnComfirm);
    Hide();
}

void DebugValueScreen::ShowValueScreen(std::string_view titleText, std::string_view descriptionText,
                                       util::Delegate<void(int)> onValueChanged, int setDefaultValue) {
    title->SetText(titleText);
    description->SetText(descriptionText);
    onValueChanged_ = std::move(onValueChanged);
    // A negative default leaves in the field whatever it held before; 0 is written like any other
    // number.
    if (setDefaultValue >= 0) input->SetText(std::to_string(setDefaultValue));
    screen->SetActive(true);
    input->Focus();
}

void DebugValueScreen::OnComfirm() {
    const std::optional<int> value = util::ParseNumber<int>(input->Text());
    // Text that does not parse as an int leaves the screen open and the callback uncalled, so the
    // player can correct it.
    if (!value) return;
    Hide();
    // Called through a copy and after hiding, because the callback may call ShowValueScreen again:
    // that replaces the member while the callback runs, and a later Hide would close the new
    // question.
    if (const auto callback = onValueChanged_) callback(*value);
}

void DebugValueScreen::Hide() { screen->SetActive(false); }

}  // namespace widgets

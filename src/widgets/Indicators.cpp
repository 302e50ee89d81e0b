// What shows that something goes on: a wait, the sync with the cloud, the frames.

#include <algorithm>
#include <cmath>
#include <numeric>

#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/ServerTime.h"
#include "util/TextFormat.h"
#include "widgets/Context.h"

namespace widgets {
namespace {

// It keeps spinning in a pause.
class SpinningImage final : public Component {
public:
    COMPONENT(SpinningImage, Component)

private:
    void Update() override {
        // The remainder keeps the angle within one turn whichever way it spins: at the default
        // speed, -350 degrees and a frame of 0.1 seconds give -368, which becomes -8. A sum that
        // grew without end would lose precision as a float.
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
        // Only the children are switched, never this object itself, so that Update goes on running
        // and can show them again once there is an account.
        for (Object* child : GetObject().Children()) child->SetActive(hasAccount);
        if (!hasAccount) return;
        const util::TimeSpan sinceSync = player::UtcNow() - player->LastSyncTime.ToUniversalTime();
        // With a period of 60 seconds, 90 seconds since the last sync make 1.5: the first image is
        // full and the second half full. After 30 seconds they stand at 0.5 and 0.
        const double periods = sinceSync.TotalSeconds() / player->Options.AutoSyncPeriodSeconds;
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
        // The list is a ring: once it is full, each frame overwrites the oldest one.
        deltas[deltaIndex++ % DeltaListSize] = async::UnscaledDeltaTime();
        if ((timeSinceLastUpdate += async::UnscaledDeltaTime()) <= updateFrequency) return;
        timeSinceLastUpdate = 0;
        // Frames divided by the seconds they took: 100 frames of 0.02 seconds make 2 seconds,
        // hence 50. Until the ring is full only the recorded frames count, and the zeros in the
        // rest add nothing to the sum.
        targetTextField->SetText(util::ToGrouped(std::min<unsigned>(deltaIndex, DeltaListSize) /
                                                 std::reduce(deltas, deltas + DeltaListSize)));
    }

    Weak<Label> targetTextField;
    // Despite its name, updateFrequency is the number of seconds between two changes of the label.
    float updateFrequency = 0.5f, timeSinceLastUpdate = 0;
    float deltas[DeltaListSize] = {};
    unsigned deltaIndex = 0;
};
DEFINE_COMPONENT(CanvasTextFps) { FIELDS(targetTextField, updateFrequency); }

}  // namespace
}  // namespace widgets

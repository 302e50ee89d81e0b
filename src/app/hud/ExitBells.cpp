#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "app/Names.h"
#include "app/game/InGame.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/assets/AudioClip.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"
#include "util/TextFormat.h"
#include "widgets/sound/AudioFactory.h"

namespace app {
namespace {

using simulation::Quorb;

// Stands beside the end of a road. It rings while quorbs are near that end, and says how many lives they have cost.
class ExitBell final : public Component {
public:
    COMPONENT(ExitBell, Component)

    // On that side of the road which is nearer to the middle of the map, or else on the other.
    void StandAt(Vector2 end, Vector2 heading, bool onOtherSide) {
        const Vector2 aside{heading.y, -heading.x};
        const bool isInside = aside.x * end.x + aside.y * end.y < 0;
        const Vector2 place = end + aside * (isInside != onOtherSide ? kAside : -kAside);
        const Vector2 pixel = InGame::instance->GetUIFromWorld(place, false);
        GetObject().SetWorldPosition({pixel.x, pixel.y, 0});
        const engine::Rect map = GetObject().Parent()->LocalRect();
        const Vector3 at = GetObject().LocalPosition();
        GetObject().SetLocalPosition({std::clamp(at.x, map.x + kMargin, map.Right() - kMargin),
                                      std::clamp(at.y, map.y + kFoot, map.Top() - kHead), 0});
        end_ = end;
    }
    bool Crowds(const ExitBell& other) const {
        const Vector3 way = GetObject().LocalPosition() - other.GetObject().LocalPosition();
        return std::hypot(way.x, way.y) < kBoard;
    }
    bool IsAt(Vector2 end) const { return end_ == end; }

    void Begin() {
        nearest_ = {};
        threat_ = 0;
    }
    void Notice(const Quorb& quorb, float left, float cost) {
        threat_ += cost;
        if (!nearest_ || left < nearest_->left) nearest_ = {quorb.Id, left};
    }
    // How near the foremost was in the last frame, if it is gone now.
    std::optional<float> Missed() const {
        return last_ && (!nearest_ || nearest_->id != last_->id) ? std::optional(last_->left) : std::nullopt;
    }
    // True when the alarm begins.
    bool End(float lives) {
        last_ = nearest_;
        const double now = async::RealTime();
        if (nearest_) quietAt_ = now + kHold;
        const bool wasDeadly = now < deadlyUntil_;
        if (threat_ >= lives) deadlyUntil_ = now + kHold;
        animator->SetInteger("State", now < deadlyUntil_ ? kDeadly : now < quietAt_ ? kRings : kQuiet);
        if (now >= countsUntil_) lost_ = 0;
        return !wasDeadly && now < deadlyUntil_;
    }
    void TellLoss(float lives) {
        lost_ += lives;
        countsUntil_ = quietAt_ = async::RealTime() + kHold;
        text->SetText("-" + util::ToGeneral(lost_));
        loss->SetTrigger("Lost");
    }
    void Hide() {
        nearest_ = last_ = {};
        quietAt_ = deadlyUntil_ = countsUntil_ = 0;
        lost_ = 0;
        animator->SetInteger("State", kQuiet);
    }

private:
    enum { kQuiet, kRings, kDeadly };     // the last: who is near could end the match
    static constexpr float kAside = 24;   // from the middle of the road
    static constexpr float kBoard = 260;  // how wide the board with the loss is, in canvas units
    // To the edges of the map, so that the board is whole when the alarm has grown, and below the counters.
    static constexpr float kMargin = 250, kFoot = 50, kHead = 630;
    static constexpr float kHold = 1.2f;  // seconds

    struct Near {
        int id;
        float left;
    };

    Weak<Animator> animator, loss;
    Weak<Label> text;
    Vector2 end_;
    std::optional<Near> nearest_, last_;
    double quietAt_ = 0, deadlyUntil_ = 0, countsUntil_ = 0;
    float threat_ = 0, lost_ = 0;  // in lives
};
DEFINE_COMPONENT(ExitBell) { FIELDS(animator, loss, text); }

class ExitBells final : public Component {
public:
    COMPONENT(ExitBells, Component)

private:
    static constexpr float kNear = 50;  // units of road before its end

    // The next map has other roads.
    void OnDisable() override {
        for (const Weak<ExitBell>& bell : std::exchange(bells_, {})) bell->GetObject().Destroy();
        lives_ = 0;
    }
    void Update() override {
        const bridge::VistaToSimulation* match = InGame::Simulation();
        if (!match || match->matchLost) return Rest();
        for (const Weak<ExitBell>& bell : bells_) bell->Begin();
        for (const Quorb* quorb : match->GetFactory<Quorb>()) Watch(*quorb, match->Model());
        const float lives = match->GetHealth();
        if (lives < lives_) Blame(lives_ - lives);
        lives_ = lives;
        for (const Weak<ExitBell>& bell : bells_)
            if (bell->End(lives)) Sound();
    }

    void Watch(const Quorb& quorb, const models::GameModel& rules) {
        const simulation::Path* path = quorb.path;
        if (!path || !quorb.followPath || path->leakDist < 0) return;
        const float left = path->leakDist - quorb.distanceTraveled;
        if (left < kNear) BellOf(*path).Notice(quorb, left, quorb.quorbModel->GetTotalLeakDamage(rules));
    }

    ExitBell& BellOf(const simulation::Path& path) {
        const auto place = [&](float distance) {
            const Vector3 point = path.DistanceToPoint(std::max(distance, 0.0f)).ToDisplaySpace(true);
            return Vector2{point.x, point.z};
        };
        const Vector2 end = place(path.leakDist);
        for (const Weak<ExitBell>& bell : bells_)
            if (bell->IsAt(end)) return *bell;
        const Vector2 way = end - place(path.leakDist - 10);
        const float length = std::max(std::hypot(way.x, way.y), 0.01f);
        const Vector2 heading{way.x / length, way.y / length};
        ExitBell& bell = bellPrefab->Instantiate("Bell", GetObject()).Require<ExitBell>();
        bell.SetActive(true);
        bell.StandAt(end, heading, false);
        const auto isCrowded = [&](const Weak<ExitBell>& other) { return bell.Crowds(*other); };
        if (std::ranges::any_of(bells_, isCrowded)) bell.StandAt(end, heading, true);
        return *bells_.emplace_back(bell);
    }

    // Several roads may end: it was the one whose foremost quorb is gone.
    void Blame(float lost) {
        ExitBell* nearest = nullptr;
        float least = kNear;
        for (const Weak<ExitBell>& bell : bells_) {
            const std::optional<float> left = bell->Missed();
            if (!left || *left >= least) continue;
            least = *left;
            nearest = &*bell;
        }
        if (nearest) nearest->TellLoss(lost);
    }

    void Sound() const {
        const models::AudioTask task{.assetId = alarm->name, .play = true, .groupId = alarm->name, .groupLimit = 1};
        AudioFactory::instance->ExecuteTasks({&task, 1});
    }

    void Rest() {
        for (const Weak<ExitBell>& bell : bells_) bell->Hide();
        lives_ = 0;
    }

    Weak<Object> bellPrefab;
    const engine::AudioClip* alarm = nullptr;
    std::vector<Weak<ExitBell>> bells_;
    float lives_ = 0;
};
DEFINE_COMPONENT(ExitBells) { FIELDS(bellPrefab, alarm); }

}  // namespace
}  // namespace app

#include <optional>

#include "app/Names.h"
#include "app/game/InGame.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/assets/AudioClip.h"
#include "engine/objects/Describe.h"
#include "models/game/GameModel.h"
#include "widgets/sound/AudioFactory.h"

namespace app {
namespace {

// Tells the ear what the counters tell the eye, and makes the lives jump when some are lost, or glow when few are left.
class MatchSounds final : public Component {
public:
    COMPONENT(MatchSounds, Component)

private:
    static constexpr float kGreatLoss = 10;  // lives
    static constexpr float kFew = 0.2f;      // of those at the start

    struct Facts {
        float lives;
        int time;  // of the match, in ticks
        bool isRoundRunning, isFast;
    };

    void OnDisable() override { last_.reset(); }
    void Update() override {
        const bridge::VistaToSimulation* match = InGame::Simulation();
        if (!match || match->matchLost) return last_.reset();
        const Facts now{match->GetHealth(), match->GetTime(), match->AreRoundsActive(), match->speed.fastForward};
        // A match that starts over has not gained its lives.
        if (last_ && now.time >= last_->time) Tell(*last_, now);
        last_ = now;
        fewLives->SetBool("AreFew", now.lives <= match->Model().startingHealth * kFew);
    }

    void Tell(const Facts& before, const Facts& now) const {
        if (now.lives < before.lives) {
            Play(before.lives - now.lives < kGreatLoss ? leak : greatLeak);
            lives->SetTrigger("Hurt");
        }
        if (now.lives > before.lives) Play(gain);
        if (now.isRoundRunning != before.isRoundRunning) Play(now.isRoundRunning ? roundStart : roundEnd);
        else if (now.isFast != before.isFast) Play(now.isFast ? fastOn : fastOff);
    }

    static void Play(const engine::AudioClip* clip) {
        const models::AudioTask task{.assetId = clip->name, .play = true, .groupId = clip->name, .groupLimit = 2};
        AudioFactory::instance->ExecuteTasks({&task, 1});
    }

    const engine::AudioClip *leak{}, *greatLeak{}, *gain{}, *roundStart{}, *roundEnd{}, *fastOn{}, *fastOff{};
    Weak<Animator> lives, fewLives;
    std::optional<Facts> last_;
};
DEFINE_COMPONENT(MatchSounds) { FIELDS(leak, greatLeak, gain, roundStart, roundEnd, fastOn, fastOff, lives, fewLives); }

}  // namespace
}  // namespace app

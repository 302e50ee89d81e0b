/*
 * Plays flip-books on game time, and blinks eyes on a count of updates. The base class keeps the
 * clock and the current frame, while a derived class finds what to draw on, counts its frames and
 * puts one on show. Waking looks for the target, and an animator without target or frames disables
 * itself. After that, updates use up elapsed time one frame duration at a time, and TurnTo changes
 * frame, duration and picture together.
 */
#include "maps/FrameAnimators.h"

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "engine/Random.h"
#include "engine/objects/Describe.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/SpriteRenderer.h"
#include "maps/Definitions.h"
#include "util/Log.h"

namespace maps {

ENUM_NAMES(EndLoopBehaviour, Hide, StopOnLastFrame, ReturnToFirstFrame)

DEFINE_COMPONENT(FrameAnimator) {
    FIELDS(fps, isPlaying, loop, randomizeFrames, randomStartFrame, resetOnEnable, endLoopBehaviour);
    ACTION(Play);
    ACTION(Stop);
    ACTION(GotoAndStop);
    ACTION(GotoAndPlay);
    ACTION(Reset);
}

int FrameAnimator::AnyFrameButTheLast() const { return engine::Random::Range(0, FrameCount() - 1); }

void FrameAnimator::OnWake() {
    if (FindTarget() && FrameCount() > 0) InitFrames();
    else SetEnabled(false);
}

// Without a random start only the duration is set here, and the picture stays as it was.
void FrameAnimator::InitFrames() {
    if (randomStartFrame) TurnTo(AnyFrameButTheLast());
    else RecalculateFrameDuration();
}

void FrameAnimator::TurnTo(int frame) {
    currentFrame_ = frame;
    // Reads currentFrame_, so it has to come after the assignment: frames may differ in duration.
    RecalculateFrameDuration();
    Show(frame);
}

void FrameAnimator::OnEnable() {
    // Reset also sets isPlaying, so an animator that was stopped runs again once enabled.
    if (resetOnEnable) Reset();
}

void FrameAnimator::GotoAndStop(int frame) {
    elapsed_ = 0;
    isPlaying = false;
    // The count is tested first because clamp needs a range that is not empty. Of 4 frames, 9
    // turns to 3 and -2 to 0.
    if (FrameCount() > 0 && FindTarget()) TurnTo(std::clamp(frame, 0, FrameCount() - 1));
}

void FrameAnimator::GotoAndPlay(int frame) {
    GotoAndStop(frame);
    // Has to follow GotoAndStop, which clears the flag.
    isPlaying = true;
}

void FrameAnimator::RecalculateFrameDuration() {
    constexpr float kUsual = 0.0833f, kShortest = 1e-3f;
    const float seconds = DurationOf(currentFrame_);
    // An fps of 0 makes the duration infinite, and that, like a negative one, becomes the usual
    // twelfth of a second. The lower limit bounds how often the loop in Update can run for one
    // long step.
    frameDuration_ = seconds > 0 && std::isfinite(seconds) ? std::max(seconds, kShortest) : kUsual;
}

void FrameAnimator::Update() {
    // A duration of 0 would keep the loop below subtracting nothing for ever.
    if (!isPlaying || frameDuration_ == 0) return;
    elapsed_ += async::DeltaTime();
    // The remainder carries over. With frames of 0.0833 s, a step of 0.2 s turns two frames and
    // leaves about 0.033 s.
    while (elapsed_ > frameDuration_) {
        elapsed_ -= frameDuration_;
        // The pick takes the place of the current frame and the step below moves on from it, so a
        // pick of 1 shows frame 2.
        if (randomizeFrames) currentFrame_ = AnyFrameButTheLast();
        // Reached only when the last frame has had its full time.
        if (!loop && currentFrame_ == FrameCount() - 1) return End();
        TurnTo((currentFrame_ + 1) % FrameCount());
    }
}

void FrameAnimator::End() {
    GotoAndStop(endLoopBehaviour == EndLoopBehaviour::StopOnLastFrame ? currentFrame_ : 0);
    // Must come after GotoAndStop, which has just shown frame 0. Playing later goes on from there.
    if (endLoopBehaviour == EndLoopBehaviour::Hide) Show(kNoFrame);
}

namespace {

class CustomMeshFrameAnimator final : public FrameAnimator {
public:
    COMPONENT(CustomMeshFrameAnimator, FrameAnimator)

private:
    bool FindTarget() override { return bool(meshFilter_ = Get<engine::MeshFilter>()); }
    int FrameCount() const override { return static_cast<int>(frames.size()); }
    void Show(int frame) override { meshFilter_->mesh = frame == kNoFrame ? nullptr : frames[frame]; }

    std::vector<std::shared_ptr<engine::Mesh>> frames;
    Weak<engine::MeshFilter> meshFilter_;
};

DEFINE_COMPONENT(CustomMeshFrameAnimator) { FIELDS(frames); }

struct FrameOverrideData {
    int frame = 0;
    float frameDuration = 0;  // seconds
    void Describe(engine::Fields& f) { FIELDS(frame, frameDuration); }
};

class CustomSpriteFrameAnimator final : public FrameAnimator {
public:
    COMPONENT(CustomSpriteFrameAnimator, FrameAnimator)

private:
    bool FindTarget() override { return bool(spriteRenderer_ = Get<engine::SpriteRenderer>()); }
    int FrameCount() const override { return static_cast<int>(frames.size()); }
    void Show(int frame) override { spriteRenderer_->sprite = frame == kNoFrame ? nullptr : frames[frame]; }
    float DurationOf(int frame) const override {
        // The first entry for a frame wins; frames without one last 1 / fps.
        const auto own = std::ranges::find(frameOverrides, frame, &FrameOverrideData::frame);
        return own != frameOverrides.end() ? own->frameDuration : Base::DurationOf(frame);
    }

    std::vector<const engine::Sprite*> frames;
    std::vector<FrameOverrideData> frameOverrides;
    Weak<engine::SpriteRenderer> spriteRenderer_;
};

DEFINE_COMPONENT(CustomSpriteFrameAnimator) { FIELDS(frames, frameOverrides); }

// Shows the closed eyes now and then. It counts rendered frames.
class EyesBlink final : public Component {
public:
    COMPONENT(EyesBlink, Component)

    void Blink() {
        framesPassed_ = 0;
        eyeMeshRenderer->SetEnabled(true);
    }
    void EndBlink() {
        eyeMeshRenderer->SetEnabled(false);
        nextBlinkFrame_ = engine::Random::Range(blinkFrequencyFramesMin, blinkFrequencyFramesMax);
    }

private:
    static constexpr int blinkFrequencyFramesMin = 300, blinkFrequencyFramesMax = 700, framesPerBlink = 5;

    void OnWake() override {
        if (eyeMeshRenderer) return EndBlink();
        util::LogInformation("EyeBlink has no mesh renderer: " + GetObject().Path());
        SetEnabled(false);
    }
    void Update() override {
        // The count runs on after EndBlink, so the wait is measured from the start of the blink.
        // Drawn as 400, the next blink comes 400 updates after the last began. The shortest wait,
        // 300, is well past the sixth update that ends a blink.
        if (++framesPassed_ == framesPerBlink + 1) EndBlink();
        else if (framesPassed_ == nextBlinkFrame_) Blink();
    }

    Weak<engine::Renderer> eyeMeshRenderer;
    int framesPassed_ = 0, nextBlinkFrame_ = 150;
};

DEFINE_COMPONENT(EyesBlink) {
    OPTIONAL_FIELDS(eyeMeshRenderer);
    ACTION(Blink);
    ACTION(EndBlink);
}

}  // namespace
}  // namespace maps

#pragma once

#include "engine/objects/Component.h"

namespace maps {

// What a flip-book that does not loop shows afterwards.
enum class EndLoopBehaviour : std::int32_t { Hide, StopOnLastFrame, ReturnToFirstFrame };

// A flip-book, on game time. CustomSpriteFrameAnimator and CustomMeshFrameAnimator say of what.
class FrameAnimator : public engine::Component {
public:
    COMPONENT(FrameAnimator, engine::Component)

    void Play() { isPlaying = true; }
    void Stop() { isPlaying = false; }
    void GotoAndStop(int frame);  // beyond the ends: that end
    void GotoAndPlay(int frame);
    void Reset() { GotoAndPlay(0); }

    bool IsPlaying() const { return isPlaying; }

protected:
    static constexpr int kNoFrame = -1;

    virtual bool FindTarget() = 0;
    virtual int FrameCount() const = 0;
    virtual void Show(int frame) = 0;
    virtual float DurationOf(int /*frame*/) const { return 1 / fps; }

private:
    void OnWake() override;
    void OnEnable() override;
    void Update() override;
    void InitFrames();
    void TurnTo(int frame);
    void RecalculateFrameDuration();
    int AnyFrameButTheLast() const;
    void End();

    float fps = 12;
    bool isPlaying = true, loop = true, resetOnEnable = true;
    bool randomizeFrames = false, randomStartFrame = false;
    EndLoopBehaviour endLoopBehaviour = EndLoopBehaviour::Hide;

    int currentFrame_ = 0;
    float elapsed_ = 0;
    float frameDuration_ = 0;  // seconds; 0 while it has nothing to show
};

}  // namespace maps

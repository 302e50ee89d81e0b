#pragma once

#include <memory>
#include <vector>

#include "display/animation/PlayableAnimator.h"

namespace display {

enum class FrameType : std::int32_t { Normal, Important, FirstFrameAlias, LastFrameAlias };

struct MeshFrame {
    std::shared_ptr<engine::Mesh> mesh;  // an alias may have none
    float normalizedTime = 0, normalizedCaptureTime = 0;
    FrameType type = FrameType::Normal;
    int aliasFrame = -1;  // it shows the mesh of that frame
};

// One baked state.
struct MeshFrameClip {
    Text name;
    float duration = 0;  // seconds
    int priority = 0;
    InterruptBehaviour interruptibleBehaviour = InterruptBehaviour::SameOrHigher;
    std::vector<MeshFrame> frames;  // in the order of their times
    bool forceSingleFrameAdvance = false, hasImportantFrames = false;
    bool dirty = false;  // it has just lost frames: whoever plays it finds his place again
};

// A cache and all animators of one tower share them.
using MeshFrameClips = std::vector<std::shared_ptr<MeshFrameClip>>;

// Plays baked clips on game time. Only tools and development scenes use it.
class MeshFrameAnimator final : public Component {
public:
    COMPONENT(MeshFrameAnimator, Component)

    Weak<engine::MeshFilter> targetMeshFilter;

    void AddAnimation(std::shared_ptr<MeshFrameClip> clip);
    void AddAnimations(const MeshFrameClips& clips);

    void SetState(int state);  // an unknown one: nothing
    void Play() { playing_ = true; }
    // Unlike a PlayableAnimator's, a clip of `Any` or `NoInterrupt` yields to force, and to nothing else.
    void Play(int state, bool forceInterrupt);
    void Play(int state, int returnState, bool forceInterrupt);
    void OnLoop();  // takes the state that waits

    int CurrentAnimationState() const { return currentAnimationState_; }
    int FrameIndex() const { return frameIndex_; }
    int TotalFrames() const { return animations_.empty() ? 0 : static_cast<int>(Clip().frames.size()); }
    const std::shared_ptr<engine::Mesh>& CurrentMesh() const { return currentMesh_; }
    void SetUpdateTargetMeshFilterEnabled(bool enabled);  // off: the filter shows nothing

    float GetNormalizedTime() const;
    void SetNormalizedTime(float share);
    void GoToFrame(int index);
    int SeekNextFrame() const { return LastFrameBefore(GetNormalizedTime(), frameIndex_); }
    int FindBestFrameForTime(float seconds) const;

private:
    void Update() override;
    void AdvanceByTime(float seconds);
    void AdvanceSingleFrame(float seconds);
    int LastFrameBefore(float share, int earliest) const;
    const MeshFrameClip& Clip() const { return *animations_[currentAnimationState_]; }

    MeshFrameClips animations_;
    std::shared_ptr<engine::Mesh> currentMesh_;
    int currentAnimationState_ = 0, queuedReturnState_ = -1, frameIndex_ = 0;
    float playTime_ = 0;
    bool playing_ = false, updateTargetMeshFilterEnabled_ = true;
};

}  // namespace display

/*
 * Plays baked clips by swapping whole meshes: the play time picks a frame, and GoToFrame hands
 * that frame's mesh to the target filter. Update moves the time on, through AdvanceByTime, which
 * may skip frames, or AdvanceSingleFrame, which takes one at most. States are indexes into
 * animations_, in the order of adding. Play either switches through SetState or leaves the state
 * in queuedReturnState_, which OnLoop takes when AdvanceByTime passes the end of a clip. Clip()
 * needs at least one animation, so its callers test for that first.
 */
#include "display/baking/MeshFrameAnimator.h"

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/world/MeshRenderer.h"
#include "util/Log.h"

namespace display {

DEFINE_COMPONENT(MeshFrameAnimator) { OPTIONAL_FIELDS(targetMeshFilter); }

void MeshFrameAnimator::AddAnimation(std::shared_ptr<MeshFrameClip> clip) { animations_.push_back(std::move(clip)); }

void MeshFrameAnimator::AddAnimations(const MeshFrameClips& clips) {
    for (const std::shared_ptr<MeshFrameClip>& clip : clips) AddAnimation(clip);
}

void MeshFrameAnimator::SetState(int state) {
    if (state < 0 || state >= std::ssize(animations_)) return;
    currentAnimationState_ = state;
    playTime_ = 0;
    GoToFrame(0);
}

void MeshFrameAnimator::Play(int state, bool forceInterrupt) {
    if (state < 0 || state >= std::ssize(animations_)) return;
    const int lead = animations_[state]->priority - Clip().priority;
    const InterruptBehaviour rule = Clip().interruptibleBehaviour;
    if (forceInterrupt || (rule == InterruptBehaviour::SameOrHigher && lead >= 0) ||
        (rule == InterruptBehaviour::Higher && lead > 0)) {
        SetState(state);
        playing_ = true;
    } else {
        // A refused state waits for OnLoop and replaces one that waited before.
        queuedReturnState_ = state;
    }
}

void MeshFrameAnimator::Play(int state, int returnState, bool forceInterrupt) {
    Play(std::max(0, state), forceInterrupt);
    queuedReturnState_ = returnState;
}

// The queue is emptied first. With nothing waiting, Play gets -1 and returns, so the same clip
// goes round again.
void MeshFrameAnimator::OnLoop() { Play(std::exchange(queuedReturnState_, -1), true); }

void MeshFrameAnimator::SetUpdateTargetMeshFilterEnabled(bool enabled) {
    updateTargetMeshFilterEnabled_ = enabled;
    if (targetMeshFilter) targetMeshFilter->mesh = enabled ? currentMesh_ : nullptr;
}

float MeshFrameAnimator::GetNormalizedTime() const {
    return !animations_.empty() && Clip().duration > 0 ? playTime_ / Clip().duration : 0;
}

void MeshFrameAnimator::SetNormalizedTime(float share) {
    if (animations_.empty()) return;
    playTime_ = Clip().duration * share;
    GoToFrame(FindBestFrameForTime(playTime_));
}

void MeshFrameAnimator::GoToFrame(int index) {
    if (TotalFrames() == 0) return;
    const std::vector<MeshFrame>& frames = Clip().frames;
    frameIndex_ = std::clamp(index, 0, TotalFrames() - 1);
    const int alias = frames[frameIndex_].aliasFrame;
    // One step only: an alias of the target frame is not followed, and an index out of range falls
    // back to the frame's own mesh.
    currentMesh_ = frames[alias >= 0 && alias < TotalFrames() ? alias : frameIndex_].mesh;
    if (updateTargetMeshFilterEnabled_ && targetMeshFilter) targetMeshFilter->mesh = currentMesh_;
}

int MeshFrameAnimator::LastFrameBefore(float share, int earliest) const {
    // Needs frames sorted by time, and never goes back before `earliest`. The comparison is
    // strict: with frames at 0, 0.25 and 0.5, a share of 0.5 gives frame 1.
    int found = earliest;
    while (found + 1 < TotalFrames() && Clip().frames[found + 1].normalizedTime < share) ++found;
    return found;
}

int MeshFrameAnimator::FindBestFrameForTime(float seconds) const {
    if (animations_.empty() || !(Clip().duration > 0)) return 0;
    return LastFrameBefore(std::clamp(seconds / Clip().duration, 0.f, 1.f), 0);
}

void MeshFrameAnimator::Update() {
    if (animations_.empty()) {
        util::LogInformation("MeshFrameAnimator.Update() - currentAnimation is null. Disabling now: " +
                             GetObject().Path());
        return SetEnabled(false);
    }
    // The time stays and the frame is looked up anew, as the old index may no longer fit the clip.
    if (Clip().dirty || !currentMesh_) SetNormalizedTime(GetNormalizedTime());
    if (!playing_ || TotalFrames() == 0) return;
    if (Clip().forceSingleFrameAdvance) AdvanceSingleFrame(async::DeltaTime());
    else AdvanceByTime(async::DeltaTime());
}

void MeshFrameAnimator::AdvanceByTime(float seconds) {
    playTime_ += seconds;
    if (playTime_ > Clip().duration) {
        playTime_ = Clip().duration > 0 ? std::fmod(playTime_, Clip().duration) : 0;
        // SeekNextFrame only searches forwards, so it must start from 0 after the wrap: with 2
        // seconds, a time of 2.2 becomes 0.2. OnLoop may then switch the clip and set the time to
        // 0.
        frameIndex_ = 0;
        OnLoop();
    }
    GoToFrame(SeekNextFrame());
}

// However slow the frames of the screen, none of the clip's is left out.
void MeshFrameAnimator::AdvanceSingleFrame(float seconds) {
    const int next = (frameIndex_ + 1) % TotalFrames();
    const float nextTime = Clip().frames[next].normalizedTime * Clip().duration;
    playTime_ += seconds;
    // The first frame comes round again only after a full duration: in a clip of 2 seconds, the
    // last frame stays until the time is past 2.
    if (playTime_ <= nextTime + (next == 0 ? Clip().duration : 0)) return;
    // Time beyond the frame's own is dropped, so a long delay cannot add up to several steps.
    playTime_ = nextTime;
    GoToFrame(next);
}

}  // namespace display

#pragma once

#include "display/baking/Flattening.h"
#include "display/baking/MeshFrameAnimator.h"

namespace display {

// Holds the animator beside it at one moment of one clip.
class PlayableFrameBakerAnimator final : public Component {
public:
    COMPONENT(PlayableFrameBakerAnimator, Component)

    void SetAnimations(std::span<const AnimationBakerStateConfig> stateConfigs);
    bool ValidateAnimations();                          // a state without a clip gets an empty one
    int GetStateIndexByAnimationName(Text name) const;  // -1, with an error, for none
    void SetState(Text clipName);
    void SetNormalizedAnimationTime(float share);
    void SetAnimationTime(float seconds);

private:
    bool CheckCurrent() const;

    std::vector<const engine::AnimationState*> clips_;
    const engine::AnimationState* currentAnimation_ = nullptr;
};

// What is to be baked. Nothing else may pose the tower meanwhile: its controller is disabled.
struct BakeSubject {
    Weak<Animator> targetAnimator;
    Weak<PlayableFrameBakerAnimator> playableFrameAnimator;
    std::vector<Weak<engine::Renderer>> targetSkinnedMeshRenderers;  // sprites among them
    std::vector<Weak<engine::Renderer>> targetMeshRenderers;
    std::vector<AnimationBakerStateConfig> stateConfigs, attackIdleConfigs;

    // Takes over a tower that is awake. Throws if it has no VezadoAnimationController.
    static BakeSubject Of(Object& tower);
    std::vector<engine::Material> AllMaterials() const;
};

// Poses a tower at the moments that the events of its clips mark (Important, FirstFrame, LastFrame), and keeps each
// pose as one mesh: X to the right and Y up the screen, around its foot. A capture takes three frames.
class AnimationFrameBaker final : public async::Living {
public:
    AnimationFrameBaker(BakeSubject subject, MaterialInfo materialInfo);
    ~AnimationFrameBaker() override { Die(); }

    int evenFrames = 0;  // so many more for each second of a clip without marks; else it is a single still

    Task<MeshFrameClips> BakeAnimations();  // the basic states, then the attack idles
    void GetImportantFrames(AnimationBakerStateConfig& config) const;
    void GoToPlayableAnimationTime(Text clipName, float normalizedTime) const;
    static float NormalTime(float seconds, float duration) { return duration > 0 ? seconds / duration : 0; }

private:
    Task<std::shared_ptr<MeshFrameClip>> CaptureStateFrames(AnimationBakerStateConfig config);
    Task<MeshFrame> CaptureFrame(Text clipName, float normalizedTime);
    void FreezeWhatIsNotFlattened(Text clipName) const;
    engine::Mesh CombineRenderers() const;
    engine::Matrix PlaceOf(const engine::Renderer& renderer) const;

    BakeSubject subject_;
    MaterialInfo materialInfo_;
};

namespace BakedMeshAnimationProfiler {
std::size_t ProfileAnimations(const MeshFrameClips& clips);  // logs and gives their vertices times 8
}

}  // namespace display

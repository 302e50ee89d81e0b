/*
 * Turns a tower's clips into lists of ready-made meshes by posing it, waiting a few frames and
 * joining what its renderers show. BakeSubject::Of first disables what else would pose the tower,
 * and gathers its renderers and configs. BakeAnimations hands the configs to the poser; for each
 * one that has a clip, CaptureStateFrames reads the marks, picks the moments, captures them, sorts
 * the frames and only then links the aliases. The captures share one tower and the poser's current
 * clip, so they must run one after another.
 */
#include "display/baking/AnimationFrameBaker.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "display/animation/VezadoAnimationController.h"
#include "display/baking/MatrixUtil.h"
#include "display/baking/Whitelists.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/world/Projection.h"
#include "engine/world/Renderer.h"
#include "maps/Clips.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace display {
namespace {

// A share of the clip, not seconds. CaptureStateFrames puts it first in its list, so a clip has at
// least one captured frame even without marks.
constexpr float kFirstCaptureTime = 0.01f;
constexpr int kFramesToSettle = 3;
constexpr engine::Color kPlainOutline{0.375f, 0.375f, 0.375f, 1};
constexpr char kNoFlattenTag[] = "NoFlatten", kDeleteTag[] = "DeleteFromMeshFrames";

void FreezeAtStart(Animator& animator) {
    if (const engine::AnimationState* state = animator.CurrentState())
        maps::GoToAnimationTime(animator, state->name, 0);
    else if (auto* simple = animator.Get<maps::PlayableAnimatorSimple>()) simple->FreezeAt(0);
}

// Material i belongs to sub-mesh i, so the UVs must be remapped while the sub-meshes are still
// apart; merging comes last. The outline is one fixed grey here, whatever the materials say.
engine::Mesh FlattenPlainMesh(const engine::Renderer& renderer, const MaterialInfo& info) {
    engine::Mesh mesh = FlatteningUtils::MeshOf(renderer);
    for (int i = 0; i < std::ssize(renderer.materials); ++i) {
        const engine::Material* material = renderer.materials[i].get();
        if (!material || !material->mainTexture) util::LogInformation("For some reason the main texture is null!");
        else if (const engine::Rect* rect = info.FindRect(material->name))
            FlatteningUtils::RemapUVsToRect(mesh, *rect, i);
    }
    mesh.colours = FlatteningUtils::GenerateOutlineColorFixed(mesh, kPlainOutline);
    mesh.MergeSubMeshes();
    return mesh;
}

// Gives the size of the list if no frame has that type, so a caller must compare before it uses
// the result as an index.
int FirstOf(const std::vector<MeshFrame>& frames, FrameType type) {
    return static_cast<int>(std::ranges::find(frames, type, &MeshFrame::type) - frames.begin());
}

// Called once the frames are sorted, since an alias may now stand before the frame that it means. The first alias of
// the last frame is the one that holds its mesh.
void PointAliases(std::vector<MeshFrame>& frames) {
    // With Normal at 0.01, a first-frame alias at 0.5 and last-frame aliases at 0.8 and 0.9, first
    // is 0 and last is 2: frame 1 then points to 0 and frame 3 to 2, while frame 2 is left alone
    // because it gets the mesh itself.
    const int first = FirstOf(frames, FrameType::Normal), last = FirstOf(frames, FrameType::LastFrameAlias);
    for (int i = 0; i < std::ssize(frames); ++i) {
        if (frames[i].type == FrameType::FirstFrameAlias) frames[i].aliasFrame = first;
        if (frames[i].type == FrameType::LastFrameAlias && i != last) frames[i].aliasFrame = last;
    }
}

}  // namespace

// ---- posing ---------------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(PlayableFrameBakerAnimator) {}

// The clips keep the order of the configs, and a missing one still takes a slot, so an index here
// is an index into the configs too. The Animator is disabled so that it does not play on by
// itself. The current clip is forgotten, since it may not be among the new ones.
void PlayableFrameBakerAnimator::SetAnimations(std::span<const AnimationBakerStateConfig> stateConfigs) {
    auto& animator = GetObject().Require<Animator>();
    animator.SetEnabled(false);
    clips_.clear();
    currentAnimation_ = nullptr;
    for (const AnimationBakerStateConfig& config : stateConfigs)
        clips_.push_back(maps::FindClip(animator, config.ClipName()));
    ValidateAnimations();
}

bool PlayableFrameBakerAnimator::ValidateAnimations() {
    // Static because clips_ keeps its address after the return. Once no entry is null,
    // GetStateIndexByAnimationName can read their names without a check.
    static const engine::AnimationState dummy;
    if (clips_.empty()) util::LogError("Invalid - no animations.");
    for (const engine::AnimationState*& clip : clips_) {
        if (clip) continue;
        util::LogInformation("Invalid - no animation clip - adding Dummy.");
        clip = &dummy;
    }
    return !clips_.empty();
}

int PlayableFrameBakerAnimator::GetStateIndexByAnimationName(Text name) const {
    const auto found = std::ranges::find(clips_, name, [](const engine::AnimationState* clip) { return clip->name; });
    if (found != clips_.end()) return static_cast<int>(found - clips_.begin());
    util::LogError(clips_.empty() ? "GetStateIndexByAnimationName() - had no playableAnimationClips"
                                  : fmt::format("GetStateIndexByAnimationName() - could not find clip with name: {}",
                                                name.View()));
    return -1;
}

void PlayableFrameBakerAnimator::SetState(Text clipName) {
    const int state = GetStateIndexByAnimationName(clipName);
    if (state < 0) {
        // An unknown name leaves the former clip and its pose as they were.
        return util::LogInformation(
            fmt::format("Playable animator has no state for index: {} - Source: {}", state, GetObject().Path()));
    }
    currentAnimation_ = clips_[state];
    SetAnimationTime(0);
}

bool PlayableFrameBakerAnimator::CheckCurrent() const {
    if (!currentAnimation_) util::LogInformation("SetNormalizedAnimationTime() - no current Animation has been set");
    return currentAnimation_;
}

void PlayableFrameBakerAnimator::SetNormalizedAnimationTime(float share) {
    // The check comes first because the length is read from the current clip. A share of 0.25 in a
    // clip of 2 seconds shows it at 0.5 seconds.
    if (CheckCurrent()) SetAnimationTime(currentAnimation_->seconds * share);
}

void PlayableFrameBakerAnimator::SetAnimationTime(float seconds) {
    if (!CheckCurrent()) return;
    const Animator::Moment moment{currentAnimation_, seconds};
    GetObject().Require<Animator>().Show({&moment, 1});
}

BakeSubject BakeSubject::Of(Object& tower) {
    auto& controller = tower.Require<VezadoAnimationController>();
    controller.SetEnabled(false);
    if (auto* player = tower.Get<PlayableAnimator>()) player->SetEnabled(false);
    // A poser that is already on the tower is used again rather than joined by a second one. The
    // config lists are copied, so later changes to the controller don't reach them; its placement
    // configs and idle variants are not taken.
    auto* poser = tower.Get<PlayableFrameBakerAnimator>();
    return {tower.Require<Animator>(),
            poser ? *poser : tower.Add<PlayableFrameBakerAnimator>(),
            FlatteningUtils::ExtractPosedRenderers(tower),
            FlatteningUtils::ExtractExtraMeshRenderers(tower),
            controller.animationStates,
            controller.attackIdleConfigs};
}

// A material that several renderers use comes up several times here; CreateFlattenedMaterial keeps
// the first of each name. Empty material slots are left out.
std::vector<engine::Material> BakeSubject::AllMaterials() const {
    std::vector<engine::Material> all;
    for (const auto* renderers : {&targetSkinnedMeshRenderers, &targetMeshRenderers}) {
        for (const Weak<engine::Renderer>& renderer : *renderers) {
            for (const auto& material : FlatteningUtils::MaterialsOf(*renderer)) {
                if (material) all.push_back(*material);
            }
        }
    }
    return all;
}

// ---- capturing ------------------------------------------------------------------------------------------------------

AnimationFrameBaker::AnimationFrameBaker(BakeSubject subject, MaterialInfo materialInfo)
    : subject_(std::move(subject)), materialInfo_(std::move(materialInfo)) {}

Task<MeshFrameClips> AnimationFrameBaker::BakeAnimations() {
    std::vector<AnimationBakerStateConfig> configs = subject_.stateConfigs;
    configs.insert(configs.end(), subject_.attackIdleConfigs.begin(), subject_.attackIdleConfigs.end());
    // Must come before the captures, since SetState finds a clip only among those that are set
    // here.
    subject_.playableFrameAnimator->SetAnimations(configs);

    MeshFrameClips animations;
    for (const AnimationBakerStateConfig& config : configs) {
        // A config without a clip gives no entry in the result. CaptureStateFrames relies on this
        // check, as it reads the clip's length without one of its own.
        if (maps::FindClip(*subject_.targetAnimator, config.ClipName()))
            animations.push_back(co_await CaptureStateFrames(config));
        else util::LogInformation("CaptureStateFrames() - config has no animationClip");
    }
    co_return animations;
}

void AnimationFrameBaker::GetImportantFrames(AnimationBakerStateConfig& config) const {
    // The lists are filled anew from the clip's events, so whatever the config held before is
    // dropped, even if no clip is found.
    config.importantFrames = config.firstFrameReturns = config.lastFrameReturns = {};
    const engine::AnimationState* clip = maps::FindClip(*subject_.targetAnimator, config.ClipName());
    if (!clip) return util::LogInformation("GetImportantFrames() - No animationClip supplied for statConfig: ");
    for (const engine::AnimationState::Event& event : clip->events) {
        for (const engine::Action::Call& call : event.action.Calls()) {
            const std::string name = util::ToLower(call.name);
            // An event's time is a share of the clip, but the lists hold seconds: a mark at 0.5 in
            // a clip of 2 seconds is kept as 1, and NormalTime later makes it 0.5 again. Names are
            // compared in lower case.
            if (name == "important") config.importantFrames.push_back(event.at * clip->seconds);
            if (name == "firstframe") config.firstFrameReturns.push_back(event.at * clip->seconds);
            if (name == "lastframe") config.lastFrameReturns.push_back(event.at * clip->seconds);
        }
    }
}

void AnimationFrameBaker::FreezeWhatIsNotFlattened(Text clipName) const {
    // These renderers still go into the mesh. If they hang below an animator of their own, it is
    // held at its start, so that it doesn't run on between captures; the tower's own animator is
    // left to the poser.
    for (const Weak<engine::Renderer>& renderer : subject_.targetSkinnedMeshRenderers) {
        if (!renderer) util::LogError(fmt::format("WARN - Skinned Mesh renderer was null...{}", clipName.View()));
        if (!renderer || renderer->GetObject().tag != kNoFlattenTag) continue;
        Animator* animator = Utils::GetAnimatorAboveInHeirarchy(renderer->GetObject());
        if (animator && subject_.targetAnimator != animator) FreezeAtStart(*animator);
    }
}

// The config is taken by value: GetImportantFrames writes into it, and the copy lives as long as
// the coroutine, across its waits.
Task<std::shared_ptr<MeshFrameClip>> AnimationFrameBaker::CaptureStateFrames(AnimationBakerStateConfig config) {
    const Text clipName = config.ClipName();
    const float duration = maps::FindClip(*subject_.targetAnimator, clipName)->seconds;
    GetImportantFrames(config);
    FreezeWhatIsNotFlattened(clipName);
    co_await async::NextFrame();

    const bool hasMarks =
        !config.importantFrames.empty() || !config.firstFrameReturns.empty() || !config.lastFrameReturns.empty();
    std::vector<float> shares{kFirstCaptureTime};
    for (const float seconds : config.importantFrames) shares.push_back(NormalTime(seconds, duration));
    // Any mark turns even spacing off. Without marks, 1.5 seconds at 10 evenFrames give 15, so
    // shares 1/15 to 14/15 join the first capture for 15 frames in all; with evenFrames at 0 only
    // the first is left.
    const int even = hasMarks ? 0 : static_cast<int>(std::ceil(duration * evenFrames));
    for (int i = 1; i < even; ++i) shares.push_back(static_cast<float>(i) / even);

    std::vector<MeshFrame> frames;
    for (const float share : shares) frames.push_back(co_await CaptureFrame(clipName, share));
    // Aliases carry a time but no mesh; their third value is the moment they stand for, 0 for the
    // start and 1 for the end.
    for (const float seconds : config.firstFrameReturns)
        frames.push_back({nullptr, NormalTime(seconds, duration), 0, FrameType::FirstFrameAlias, 0});
    for (const float seconds : config.lastFrameReturns)
        frames.push_back({nullptr, NormalTime(seconds, duration), 1, FrameType::LastFrameAlias});
    // Marks can come in any order. At equal times the sort keeps the order of insertion: captured
    // frames, then first-frame aliases, then last-frame ones.
    std::ranges::stable_sort(frames, {}, &MeshFrame::normalizedTime);

    // Aliases refer to frames by index, so nothing may be sorted, inserted or removed after this.
    PointAliases(frames);
    // The end pose is captured only if some mark asks for it, and just once, however many do. Only
    // the mesh is taken over, so the alias keeps its own time in the clip.
    if (const int last = FirstOf(frames, FrameType::LastFrameAlias); last < std::ssize(frames))
        frames[last].mesh = (co_await CaptureFrame(clipName, 1)).mesh;

    co_return std::make_shared<MeshFrameClip>(MeshFrameClip{config.name, duration, config.priority,
                                                            config.interruptibleBehaviour, std::move(frames),
                                                            config.forceSingleFrameAdvance, hasMarks});
}

void AnimationFrameBaker::GoToPlayableAnimationTime(Text clipName, float normalizedTime) const {
    subject_.playableFrameAnimator->SetState(clipName);
    subject_.playableFrameAnimator->SetNormalizedAnimationTime(normalizedTime);
}

Task<MeshFrame> AnimationFrameBaker::CaptureFrame(Text clipName, float normalizedTime) {
    GoToPlayableAnimationTime(clipName, normalizedTime);
    // The pose is given these frames to reach the renderers before their meshes are read.
    co_await async::Frames(kFramesToSettle);
    const auto mesh = std::make_shared<engine::Mesh>(CombineRenderers());
    // The share is rounded to two places, so 0.333 gives BakedMesh_0.33; frames close together can
    // have the same name.
    mesh->name = fmt::format("BakedMesh_{}", std::nearbyint(normalizedTime * 100.0) / 100);
    co_return MeshFrame{mesh, normalizedTime, normalizedTime};
}

// As the tower stands at rest, wherever it is and whichever way it heads.
engine::Matrix AnimationFrameBaker::PlaceOf(const engine::Renderer& renderer) const {
    // Each parent's matrix is multiplied from the left, up to but not including the animator's
    // object, so the tower's own place and turn stay out of the mesh.
    engine::Matrix place;
    for (const Object* object = &renderer.GetObject(); object && object != &subject_.targetAnimator->GetObject();
         object = object->Parent()) {
        place = object->LocalMatrix() * place;
    }
    if (renderer.plane != engine::Plane::ground) return place;
    // The position is taken out before the squash and put back after it, so only the shape shrinks
    // around its pivot. With the pivot at y 10, a point 4 above it lands at 10 + 4 * kTiltSine,
    // not at 14 * kTiltSine.
    const Vector3 pivot = std::exchange(place.origin, Vector3::zero);
    return MatrixUtil::GetTranslateScaleMatrix4x4(pivot, {1, engine::kTiltSine, 1}) * place;  // foreshortened
}

engine::Mesh AnimationFrameBaker::CombineRenderers() const {
    engine::Mesh combined;
    // The renderers are appended in the order in which ExtractPosedRenderers sorted them, which is
    // their drawing order; the plain meshes follow after all of them.
    for (const Weak<engine::Renderer>& renderer : subject_.targetSkinnedMeshRenderers) {
        if (!renderer || renderer->GetObject().tag == kDeleteTag) continue;
        engine::Mesh mesh = FlatteningUtils::MeshOf(*renderer);
        FlatteningUtils::ProcessMaterialsAndUVs(mesh, *renderer, materialInfo_,
                                                renderer->GetObject().tag == kNoFlattenTag);
        combined.Append(mesh, PlaceOf(*renderer));
    }
    for (const Weak<engine::Renderer>& renderer : subject_.targetMeshRenderers)
        combined.Append(FlattenPlainMesh(*renderer, materialInfo_), PlaceOf(*renderer));
    return combined;
}

std::size_t BakedMeshAnimationProfiler::ProfileAnimations(const MeshFrameClips& clips) {
    std::size_t bytes = 0;
    for (const std::shared_ptr<MeshFrameClip>& clip : clips) {
        // Aliases without a mesh count nothing, so a shared pose is counted once. A frame of 100
        // vertices adds 800.
        for (const MeshFrame& frame : clip->frames) bytes += frame.mesh ? frame.mesh->positions.size() * 8 : 0;
    }
    util::LogInformation(fmt::format("Total bytes used: {}", bytes));
    util::LogInformation(fmt::format("Total megabytes used: {}", static_cast<double>(bytes) * 4 / (1 << 20)));
    return bytes;
}

}  // namespace display

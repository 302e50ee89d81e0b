/*
 * Gives a pooled scene object a life of hand-outs: its components are looked up once, and from
 * then on Create and Destroy begin and end each use. Most setters compare with the value they last
 * wrote and return at once if it is the same, so those remembered fields must match what the
 * engine objects hold. For that reason Destroy resets through the setters and not by touching
 * renderers itself. Angle, sprite, fullscreen and quaternion all meet in ApplyRotation, which
 * picks the one rotation that is written. The companions at the end time an effect's return,
 * prepare tower prototypes and supply the precomputed rotations.
 */
#include "display/scene/VistaDisplayNode.h"

#include <array>
#include <cmath>

#include "async/Loop.h"
#include "display/animation/VezadoAnimationController.h"
#include "display/scene/CameraLookup.h"
#include "display/scene/EffectAreaLimiter.h"
#include "engine/Random.h"
#include "engine/animation/Animator.h"
#include "engine/assets/AudioClip.h"
#include "engine/objects/Describe.h"
#include "engine/world/Camera.h"
#include "engine/world/Gait.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/ParticleSystem.h"
#include "engine/world/SpriteRenderer.h"
#include "simulation/show/Mesh.h"
#include "widgets/sound/AudioFactory.h"

namespace display {
namespace {

constexpr float kAtRest = 180;
// Destroy leaves this in the animator and in animationState_, so the next user's first state is
// written even if it is 0.
constexpr int kResetState = -1;

Text StateParameter() {
    static const Text name = "State";
    return name;
}

}  // namespace

DEFINE_COMPONENT(VistaDisplayNode) { FIELDS(soundsOnCreate, lift, spread); }
DEFINE_COMPONENT(NodeLifespan) { FIELDS(lifespan); }
DEFINE_COMPONENT(LodGroup) {}

// Works down the tree once. A child that is attached afterwards keeps the layer it came with.
void MoveToLayer(Object& root, Text layer) {
    root.layer = layer;
    for (Object* child : root.Children()) MoveToLayer(*child, layer);
}

// ---- life -----------------------------------------------------------------------------------------------------------

void VistaDisplayNode::Initialize() {
    // Waking and Create both come through here, in either order, and only the first does the work.
    if (std::exchange(initialised_, true)) return;
    BeforeInitialiseEvent.Raise(*this);
    const Object& root = GetObject();
    RecalculateGenericRenderers();
    const auto* ownSprite = Get<engine::SpriteRenderer>();
    isSprite_ = (ownSprite && ownSprite->IsEnabled()) || root.tag == "Sprite";
    spriteInChildren_ = root.FindBelow<engine::SpriteRenderer>();
    if (spriteInChildren_) authoredColour_ = spriteInChildren_->colour;
    vezadoAnimationController_ = root.FindBelow<VezadoAnimationController>();
    // An Animator is looked for only without a VezadoAnimationController, so a node drives one of
    // the two. The animation setters below ask in the same order.
    if (!vezadoAnimationController_) animationComponent_ = root.FindBelow<Animator>(Reach::all);
    meshComponent_ = root.FindBelow<engine::MeshFilter>();
    particles_ = root.FindBelow<engine::ParticleSystem>();
    gait_ = root.FindBelow<engine::Gait>();
    InitialiseEvent.Raise(*this);
}

// Collects the renderers anew with the order each was authored with. The old ones first get that
// order back; otherwise an order that SetSortingOrder has shifted would be taken for the authored
// one and shifted again.
void VistaDisplayNode::RecalculateGenericRenderers() {
    for (const Part& part : std::exchange(genericRenderers_, {})) {
        if (part.renderer) part.renderer->order = part.authoredOrder;
    }
    // Forgets the order, so that the next SetSortingOrder reaches the new list even with the same
    // number.
    sortingOrder_ = -1;
    constexpr int kUsualParts = 4;
    genericRenderers_.reserve(kUsualParts);
    GetObject().Search(Reach::all, [this](const Object& object) {
        for (Component* component : object.Components()) {
            if (auto* renderer = dynamic_cast<engine::Renderer*>(component))
                genericRenderers_.push_back({renderer, renderer->order});
        }
        return false;
    });
}

void VistaDisplayNode::Create() {
    Initialize();
    BeforeCreateEvent.Raise(*this);
    inUse_ = playOnMove_ = true;
    isDestroyed_ = false;
    // A new node remembers -1 as its angle, so this first call does write a rotation. On later
    // hand-outs it writes only if the last user left another angle.
    SetRotation(isSprite_ ? 0 : kAtRest);
    PlaySoundOnCreate();
    CreateEvent.Raise(*this);
}

// As a sound of the match, but without its random numbers.
void VistaDisplayNode::PlaySoundOnCreate() const {
    if (soundsOnCreate.empty() || !widgets::AudioFactory::instance) return;
    const Text clip = soundsOnCreate[engine::Random::Range(0, static_cast<int>(soundsOnCreate.size()))]->name;
    const models::AudioTask task{.assetId = clip, .play = true, .groupId = clip, .groupLimit = 1};
    widgets::AudioFactory::instance->ExecuteTasks({&task, 1});
}

// Resets what the last user has set, because the next one may not set it. The animator begins anew when it is
// activated.
void VistaDisplayNode::Destroy() {
    // A second call does nothing until Create clears the flag. Listeners of BeforeDestroyEvent
    // already see IsDestroyed, but still InUse and the old look; those of DestroyEvent see the
    // node after its reset.
    if (std::exchange(isDestroyed_, true)) return;
    BeforeDestroyEvent.Raise(*this);
    inUse_ = playOnMove_ = false;
    Vacate();
    scaling_.reset();
    // With the quaternion gone, ApplyRotation falls back to the angle. Without one there was
    // nothing to undo.
    if (std::exchange(rotationQuat_, {})) ApplyRotation();
    SetHilight(false);
    SetVisible(true);
    SetAnimationSpeed(1);
    if (animationComponent_) SetAnimationState(kResetState);
    else animationState_ = 0;
    DestroyEvent.Raise(*this);
}

// Takes the node's present place, so it must be set before. The place is kept because the node may
// move on, and Vacate has to name the same one that was counted.
void VistaDisplayNode::Occupy(EffectAreaLimiter& limiter, Text id) {
    Vacate();
    limiter_ = limiter;
    limitedAs_ = id;
    occupied_ = Position();
    limiter.AddPosition(id, occupied_);
}

// Clears the limiter as it reads it, so the place is given up once even though Destroy, OnDestroy
// and Occupy all call this. If the limiter is gone, there is nothing to tell.
void VistaDisplayNode::Vacate() {
    if (EffectAreaLimiter* limiter = std::exchange(limiter_, nullptr).Get())
        limiter->RemovePosition(limitedAs_, occupied_);
}

// ---- place ----------------------------------------------------------------------------------------------------------

void VistaDisplayNode::SetPosition(Vector3 position) {
    // The lift is added on every call, so a place read from Position() and passed back would be
    // lifted twice.
    GetObject().SetLocalPosition(position + Vector3{0, lift, 0});
    // Particles start only after the first move of a hand-out, so that they don't begin where the
    // last user left the object.
    if (std::exchange(playOnMove_, false) && particles_) particles_->Play();
}

// The fractions of the number's multiples of 0.7549 and 0.5698, which fill a square evenly.
Vector3 VistaDisplayNode::PlaceInSpread(int number) const {
    // The unsigned product wraps, which keeps just the fraction, and reading it as signed gives a
    // share from -1 to 1. Number 0 stands in the middle; number 1 gets about -0.49 and -0.86 of
    // the spread, number 2 about -0.98 and 0.28.
    const auto share = [number](std::uint32_t step) {
        return static_cast<float>(static_cast<std::int32_t>(static_cast<std::uint32_t>(number) * step)) * 0x1p-31f;
    };
    return {share(0xC13FA9A9) * spread, 0, share(0x91E10DA6) * spread};
}

void VistaDisplayNode::SetRotation(float degrees) {
    if (std::exchange(rotation_, degrees) != degrees) ApplyRotation();
}

void VistaDisplayNode::SetQuaternionRotation(engine::Rotation rotation) {
    rotationQuat_ = rotation;
    ApplyRotation();
}

void VistaDisplayNode::SetIsSprite(bool isSprite) {
    if (std::exchange(isSprite_, isSprite) != isSprite) ApplyRotation();
}

// A quaternion wins over the angle, so SetRotation meanwhile only changes what will show once it
// is gone. Fullscreen counts as facing the camera, like a sprite.
void VistaDisplayNode::ApplyRotation() {
    GetObject().SetLocalRotation(rotationQuat_ ? *rotationQuat_
                                               : RotationCache::GetRotation(isFullscreen_ || isSprite_, rotation_));
}

void VistaDisplayNode::StartScaling(Vector3 minScale, Vector3 maxScale, float seconds) {
    scaling_ = {minScale, maxScale, async::Time(), seconds};
}

Vector3 VistaDisplayNode::AdvanceScaling() {
    if (!scaling_) return Vector3::one;
    // A copy, because the reset below would take away the values that the last line still needs.
    const Scaling scaling = *scaling_;
    const auto share = static_cast<float>((async::Time() - scaling.startedScalingAt) / scaling.scaleTime);
    // The frame that finds the time over still returns maxScale, and the next returns 1. From 1 to
    // 3 in 2 seconds, the factor is 2 after one second.
    if (share > 1) scaling_.reset();
    return scaling.minScale + (scaling.maxScale - scaling.minScale) * std::min(share, 1.f);
}

void VistaDisplayNode::SetFullscreen(bool isFullscreen) {
    if (std::exchange(isFullscreen_, isFullscreen) == isFullscreen) return;
    ApplyRotation();
    if (isFullscreen) AttatchToCamera("FullscreenEffect");
}

void VistaDisplayNode::AttatchToCamera(Text layer) {
    Object& camera = CameraLookup::instance->Scene->GetObject();
    // Already below the camera, it keeps the layer it has, even if another is asked for.
    if (GetObject().Parent() == &camera) return;
    MoveToLayer(GetObject(), layer);
    GetObject().SetParent(&camera);
}

// ---- look -----------------------------------------------------------------------------------------------------------

void VistaDisplayNode::SetSortingOrder(int order) {
    // Without renderers the order isn't remembered, so it can still be applied once there are
    // some.
    if (order == sortingOrder_ || genericRenderers_.empty()) return;
    sortingOrder_ = order;
    for (const Part& part : genericRenderers_) {
        // Orders wrap at kSortingOrders and are centred on zero, and the authored order keeps the
        // parts of one object apart. Order 70000 with an authored 2 becomes 4466 + 2 - 32767 =
        // -28299.
        if (part.renderer) part.renderer->order = order % kSortingOrders + part.authoredOrder - kSortingOrders / 2;
    }
}

void VistaDisplayNode::SetRank(int rank) {
    if (std::exchange(rank_, rank) == rank) return;
    for (const Part& part : genericRenderers_) {
        if (part.renderer) part.renderer->rank = rank;
    }
}

void VistaDisplayNode::SetTint(engine::Color tint) {
    // Multiplies the colour read in Initialize and not the present one, so that tints don't pile
    // up.
    if (std::exchange(tint_, tint) != tint && spriteInChildren_) spriteInChildren_->colour = authoredColour_ * tint;
}

void VistaDisplayNode::SetHilight(bool hilight) {
    if (std::exchange(hilight_, hilight) == hilight) return;
    for (const Part& part : genericRenderers_) {
        if (part.renderer) part.renderer->isHighlighted = hilight;
    }
}

void VistaDisplayNode::SetVisible(bool isVisible) {
    if (std::exchange(isVisible_, isVisible) == isVisible) return;
    GetObject().SetPose({.alpha = isVisible ? 1.f : 0.f});
    if (isVisible && gait_) gait_->SpringUp();
}

// Copied each time: the match changes a rope's mesh in its place.
void VistaDisplayNode::SetMesh(const simulation::Mesh* mesh) {
    if (!mesh || !meshComponent_) return;
    engine::Mesh& own = meshComponent_->OwnMesh();
    own.Clear();
    for (const Vector3& corner : mesh->verticies) own.positions.push_back(corner.ToDisplaySpace(false));
    own.uvs = mesh->uvs;
    own.Triangles() = mesh->triangles;
}

// ---- animation ------------------------------------------------------------------------------------------------------

void VistaDisplayNode::SetAnimationState(int state) {
    if (std::exchange(animationState_, state) == state) return;
    if (vezadoAnimationController_) vezadoAnimationController_->SetState(state, false);
    else if (animationComponent_) animationComponent_->SetInteger(StateParameter(), state);
}

// Only the VezadoAnimationController knows triggers; a node with an Animator ignores them.
void VistaDisplayNode::TriggerStates(std::span<const int> states) {
    if (vezadoAnimationController_) vezadoAnimationController_->TriggerStates(states);
}

void VistaDisplayNode::SetAnimationSpeed(float speed) {
    if (std::exchange(animationSpeed_, speed) == speed) return;
    if (vezadoAnimationController_) vezadoAnimationController_->SetSpeed(speed);
    else if (animationComponent_) animationComponent_->speed = speed;
}

engine::Gait* VistaDisplayNode::GetGait() const { return gait_.Get(); }

// ---- its companions -------------------------------------------------------------------------------------------------

void NodeLifespan::Create(VistaDisplayNode& node) {
    node_ = node;
    startLifespan_ = async::Time();
}

// The node is let go before it is destroyed, so this happens once. OnDisable lets go of it too, so
// an old timer can't end the object's next use.
void NodeLifespan::Update() {
    if (node_ && async::Time() > startLifespan_ + lifespan) std::exchange(node_, nullptr)->Destroy();
}

void LodGroup::Setup() {
    Object& root = GetObject();
    MoveToLayer(root, "Towers");
    if (!Get<engine::SortingGroup>()) root.Add<engine::SortingGroup>();
    if (Object* markers = root.FindChild("Markers")) markers->DestroyNow();
}

engine::Rotation RotationCache::GetRotation(bool isSprite, float degrees) {
    using Table = std::array<engine::Rotation, RotationCacheCount>;
    const auto make = [](bool facesCamera) {
        Table table;
        for (int i = 0; i < RotationCacheCount; ++i) {
            // The cast comes first because whole numbers would lose the thirds of a degree: step
            // 301 is 100.33.
            const float angle = static_cast<float>(rotationMax) * i / RotationCacheCount;
            table[i] = facesCamera ? engine::Rotation::Euler(util::kCameraTilt, 0, -angle)
                                   : engine::Rotation::Euler(0, angle, 0);
        }
        return table;
    };
    static const Table rotationCache = make(false), rotationCacheSprite = make(true);

    // Brings any heading into one turn and rounds down to a step: -90 gives -0.25 turns, then
    // 0.75, then index 810, which is 270 degrees.
    const float turns = degrees / rotationMax;
    const float place = (turns - std::floor(turns)) * RotationCacheCount;
    // A tiny negative angle can round up to a full turn, which is one past the end, and NaN fails
    // both comparisons. Both take index 0.
    const int index = place >= 0 && place < RotationCacheCount ? static_cast<int>(place) : 0;
    return isSprite ? rotationCacheSprite[index] : rotationCache[index];
}

}  // namespace display

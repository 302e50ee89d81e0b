#pragma once

#include <optional>
#include <span>
#include <vector>

#include "display/Forward.h"
#include "engine/draw/Color.h"

namespace simulation {
struct Mesh;
}

namespace display {

class EffectAreaLimiter;

inline constexpr int kSortingOrders = 65534;
inline constexpr float kNoScaling = -99999;

// On every object that the Factory hands out. Places are the world's (ToDisplaySpace of the match's), and writing the
// present value costs next to nothing.
class VistaDisplayNode final : public Component {
public:
    COMPONENT(VistaDisplayNode, Component)

    Text cloneOf;  // the display id

    void Create();   // it is handed out
    void Destroy();  // it is given back, and goes with the factory's next Update
    bool InUse() const { return inUse_; }
    bool IsDestroyed() const { return isDestroyed_; }
    util::Event<VistaDisplayNode&> BeforeInitialiseEvent, InitialiseEvent, BeforeCreateEvent, CreateEvent,
        BeforeDestroyEvent, DestroyEvent;

    Vector3 Position() const { return GetObject().WorldPosition(); }
    void SetPosition(Vector3 position);
    // Where in its `spread` whoever has this number stands: always the same place, and far from his neighbours'.
    Vector3 PlaceInSpread(int number) const;
    float Rotation() const { return rotation_; }
    // Clockwise from straight up the screen. A tower rests at 180, which is also how it is handed out.
    void SetRotation(float degrees);
    void SetQuaternionRotation(engine::Rotation rotation);  // in place of the angle, until it is given back
    void SetIsSprite(bool isSprite);                        // it faces the camera
    Vector3 Scale() const { return GetObject().LocalScale(); }
    void SetScale(Vector3 scale) { GetObject().SetLocalScale(scale); }

    // A factor that goes from one value to the other on game time, and is 1 again from the frame after its end.
    void StartScaling(Vector3 minScale, Vector3 maxScale, float seconds);
    Vector3 AdvanceScaling();

    int SortingOrder() const { return sortingOrder_; }
    void SetSortingOrder(int order);
    void SetRank(int rank);            // among those who stand in one row
    void SetTint(engine::Color tint);  // of its first sprite, on top of that one's own colour
    bool Hilight() const { return hilight_; }
    void SetHilight(bool hilight);
    void SetFullscreen(bool isFullscreen);
    void SetVisible(bool isVisible);  // only its drawing is left out: all below it goes on
    void AttatchToCamera(Text layer);
    void SetMesh(const simulation::Mesh* mesh);  // none changes nothing

    int AnimationState() const { return animationState_; }
    void SetAnimationState(int state);
    void TriggerStates(std::span<const int> states);
    void SetAnimationSpeed(float speed);
    engine::Gait* GetGait() const;

    void Occupy(EffectAreaLimiter& limiter, Text id);  // its cell counts it until it is given back or destroyed

    void Initialize();  // by itself when it wakes
    void RecalculateGenericRenderers();

private:
    struct Part {
        Weak<engine::Renderer> renderer;
        int authoredOrder;
    };
    struct Scaling {
        Vector3 minScale, maxScale;
        double startedScalingAt;
        float scaleTime;  // seconds
    };

    void OnWake() override { Initialize(); }
    void OnDestroy() override { Vacate(); }
    void PlaySoundOnCreate() const;
    void ApplyRotation();
    void Vacate();

    // What a frame looks at comes first.
    bool inUse_ = false, isDestroyed_ = false, initialised_ = false, playOnMove_ = false;
    bool isSprite_ = false, isFullscreen_ = false, hilight_ = false, isVisible_ = true;
    float rotation_ = -1, animationSpeed_ = 1;
    float lift = 0;    // it is shown so much above its place: a shot at the height of paws and faces, not of feet
    float spread = 0;  // and up to so much beside it, both ways along the ground, so that one sees how many stand there
    int sortingOrder_ = -1, rank_ = -1, animationState_ = 0;
    engine::Color tint_;
    Weak<engine::Gait> gait_;
    std::optional<Scaling> scaling_;
    std::optional<engine::Rotation> rotationQuat_;

    std::vector<const engine::AudioClip*> soundsOnCreate;  // one of them is played when it is handed out

    util::BlockVector<Part> genericRenderers_;
    Weak<engine::SpriteRenderer> spriteInChildren_;
    engine::Color authoredColour_;
    Weak<Animator> animationComponent_;
    Weak<VezadoAnimationController> vezadoAnimationController_;
    Weak<engine::MeshFilter> meshComponent_;
    Weak<engine::ParticleSystem> particles_;

    Weak<EffectAreaLimiter> limiter_;
    Text limitedAs_;
    Vector3 occupied_;
};

// Gives an effect back when its time is over.
class NodeLifespan final : public Component {
public:
    COMPONENT(NodeLifespan, Component)
    float lifespan = 0.25f;  // seconds

    void Create(VistaDisplayNode& node);  // from now

private:
    void Update() override;
    void OnDisable() override { node_ = nullptr; }

    Weak<VistaDisplayNode> node_;
    double startLifespan_ = 0;
};

// Marks a tower. Its prototype is set up once: it sorts as one, and loses what only designers need.
class LodGroup final : public Component {
public:
    COMPONENT(LodGroup, Component)
    void Setup();
};

// Headings in steps of a third of a degree.
namespace RotationCache {
inline constexpr int rotationMax = 360, RotationCacheCount = 1080;
engine::Rotation GetRotation(bool isSprite, float degrees);
}  // namespace RotationCache

void MoveToLayer(Object& root, Text layer);  // with all below it

}  // namespace display

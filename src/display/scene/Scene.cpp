/*
 * Carries the state of the running match into display objects once a frame. PresentModel and
 * PresentText look up the object tied to a node, or take one from the factory and tie it, then
 * copy the node's state onto it. Throwaway effects get no tie: a NodeLifespan is started on their
 * object instead. The range and area meshes and the audio tasks come last.
 */
#include "display/scene/Scene.h"

#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "display/scene/CameraLookup.h"
#include "display/scene/VistaDisplayNode.h"
#include "display/scene/Walkers.h"
#include "engine/assets/Sprite.h"
#include "engine/objects/Stage.h"
#include "engine/world/Camera.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/SpriteRenderer.h"
#include "engine/world/WorldText.h"
#include "maps/Surroundings.h"
#include "simulation/match/Simulation.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/projectiles/Seeking.h"
#include "simulation/space/DisplayBehavior.h"
#include "util/Prefetch.h"
#include "widgets/sound/AudioFactory.h"

namespace display {
namespace {

// Also the size of the arrays in Fetch, so no call may pass it more behaviours.
constexpr std::size_t kFetchedTogether = 32;
constexpr int kOrdersPerGroup = 20;
constexpr float kTextLayerHeight = 0.1f;

// What a node of the match holds of its object, and of the shadow below it. They may go in any order, at a flush or
// with the whole stage, so the tie holds them only weakly.
class Tie final : public simulation::NodeGraphic, public util::InBlocks {
public:
    // Null without a tie, and also when the tied object is gone, for instance after a flush; the
    // presenters then take a new one.
    static VistaDisplayNode* Of(const simulation::ShownNode& node) {
        return node.graphic ? static_cast<Tie*>(node.graphic)->shown_.Get() : nullptr;
    }
    static VistaDisplayNode* ShadowOf(const simulation::ShownNode& node) {
        return node.graphic ? static_cast<Tie*>(node.graphic)->shadow_.Get() : nullptr;
    }

    static void Make(simulation::ShownNode& node, VistaDisplayNode& shown) {
        node.DropGraphic();
        Tie* tie = new Tie;
        tie->shown_ = shown;
        node.graphic = tie;
    }
    static void AddShadow(simulation::ShownNode& node, VistaDisplayNode& shadow) {
        static_cast<Tie*>(node.graphic)->shadow_ = shadow;
    }

    // Releases both nodes, which the factory pools at its next Update. The tie ends here, so
    // nobody may use the node's graphic afterwards.
    void Destroy() override {
        for (const Weak<VistaDisplayNode>& part : {shown_, shadow_})
            if (part) part->Destroy();
        delete this;
    }

private:
    Weak<VistaDisplayNode> shown_, shadow_;
};

// Null if the factory has none to give: the node asks again in the next frame.
VistaDisplayNode* CreateFor(simulation::ShownNode& node, Factory& factory) {
    VistaDisplayNode* shown = factory.Create(node.ObjectId());
    if (shown) Tie::Make(node, *shown);
    return shown;
}

// For a shot that is lobbed or dropped. Its height in the match does not show in the picture, since what is higher is
// also nearer, by just as much. So PresentModel lifts such a shot once more, and its shadow tells where it will come
// down.
void AddShadowBelowThrown(simulation::DisplayBehavior& behavior, const VistaDisplayNode& shown, Factory& factory) {
    constexpr float kWidth = 0.38f, kDepth = 0.18f;  // for one unit of the picture's width
    const simulation::Entity& entity = *behavior.entity;
    const bool isThrown =
        entity.GetBehavior<simulation::HeightOffsetProjectile>() || entity.GetBehavior<simulation::FallToGround>();
    const auto* picture = isThrown ? shown.Get<engine::SpriteRenderer>() : nullptr;
    VistaDisplayNode* shadow =
        picture && picture->sprite ? factory.Create("Prefab:Assets/Effects/Shadow.prefab") : nullptr;
    if (!shadow) return;
    const float width = picture->sprite->bounds.width;
    // A picture 10 wide gets a shadow scaled 3.8 by 1.8.
    shadow->SetScale({width * kWidth, width * kDepth, 1});
    Tie::AddShadow(behavior.node, *shadow);
}

// What presenting these will touch, link by link for all of them at once.
void Fetch(std::span<simulation::DisplayBehavior* const> behaviors) {
    // Each later loop follows pointers that an earlier one has asked for. Joined into one, they
    // would wait for memory at every link. A node that has no object yet drops out after the
    // second loop.
    for (const simulation::DisplayBehavior* behavior : behaviors) util::Prefetch(&behavior->node);
    const VistaDisplayNode* shown[kFetchedTogether];
    const engine::Gait* gaits[kFetchedTogether];
    std::size_t shownCount = 0, gaitCount = 0;
    for (const simulation::DisplayBehavior* behavior : behaviors) {
        util::Prefetch(behavior->node.position);
        if (const VistaDisplayNode* one = Tie::Of(behavior->node)) util::Prefetch(shown[shownCount++] = one);
    }
    for (const VistaDisplayNode* one : std::span(shown, shownCount)) {
        util::Prefetch(&one->GetObject());
        if (const engine::Gait* gait = one->GetGait()) util::Prefetch(gaits[gaitCount++] = gait);
    }
    for (const engine::Gait* gait : std::span(gaits, gaitCount)) util::Prefetch(&gait->GetObject());
    for (const VistaDisplayNode* one : std::span(shown, shownCount)) util::Prefetch(one->GetObject().Children().data());
    for (const VistaDisplayNode* one : std::span(shown, shownCount)) {
        for (const Object* child : one->GetObject().Children()) util::Prefetch(child);
    }
}

Object& FindInWorld(std::string_view path) {
    for (const engine::Scene* scene : engine::Stage::Current().AllScenes()) {
        if (Object* found = scene->FindObject(path)) return *found;
    }
    throw std::runtime_error("the display needs the object " + std::string(path));
}

// The match counts anticlockwise from straight down the screen, the engine clockwise from straight up.
float HeadingOf(float matchDegrees) { return 180 - matchDegrees; }

int SortingOrderOf(const simulation::DisplayNode& node) {
    // Twenty orders for each group, so layer 3 of group 7 gives 143 before the remainder. The
    // 64-bit product does not overflow for a large groupId.
    const auto order = static_cast<int>((node.layer + std::int64_t{kOrdersPerGroup} * node.groupId) % kSortingOrders);
    return node.flipLayers ? -order : order;
}

void PresentScale(simulation::DisplayNode& node, VistaDisplayNode& shown) {
    // Taking the time out of the node starts the scaling once, not again in each frame.
    if (node.scaleTime > 0) shown.StartScaling(node.minScale, node.maxScale, std::exchange(node.scaleTime, kNoScaling));
    const Vector3 own = node.scale ? node.Scale() : Vector3::one, timed = shown.AdvanceScaling();
    // The node's own scale has height as z, the engine as y: (1, 2, 3) becomes (1, 3, 2). The
    // timed scale is already in the engine's axes.
    shown.SetScale({own.x * timed.x, own.z * timed.y, own.y * timed.z});
}

void PresentAnimation(simulation::DisplayNode& node, VistaDisplayNode& shown) {
    shown.SetAnimationState(node.AnimationState());
    // Handed over once: the next frame shows state 0 unless the match sets another.
    node.SetAnimationState(0);
    if (!node.stateTriggers.empty()) {
        shown.TriggerStates(node.stateTriggers);
        node.ClearTriggers();
    }
    shown.SetAnimationSpeed(node.animationSpeed);
}

}  // namespace

Scene::Scene()
    : factory(FindInWorld("Engine/displayObjects"), FindInWorld("Engine/prototypeObjects")),
      uiMeshes(FindInWorld("Engine/RangeProject").Require<engine::MeshFilter>()),
      coopUiMeshes(FindInWorld("Engine/CoopAreaProject").Require<engine::MeshFilter>()),
      coopUiMeshesYours(FindInWorld("Engine/CoopAreaProjectYours").Require<engine::MeshFilter>()),
      walkers_(std::make_unique<Walkers>()) {
    // The overlay draws the very same mesh, so the list needs to be updated only once.
    FindInWorld("Engine/RangeProjectOverlay").Require<engine::MeshFilter>().mesh = uiMeshes.GetMesh();

    maps::Surroundings& surroundings = maps::Surroundings::Get();
    Listen(surroundings.onPrototype, [this](Text id, Object& object) { factory.RegisterPrototype(id, object); });
    // Held weakly, so the answer is no once the scene is gone.
    surroundings.areRoundsActive = [self = Weak<Scene>(this)] {
        return self && self->vistaToSimulation && self->vistaToSimulation->IsSimulationActive() &&
               self->vistaToSimulation->AreRoundsActive();
    };
}

Scene::~Scene() { Die(); }

void Scene::SetShaderColor(engine::Color colour) { engine::Renderer::highlightColour = colour; }

// Walks up from the object that was hit to its node; only nodes with a LodGroup count, and a miss
// gives nothing. The result is where the node stands, not the point that was hit.
std::optional<Vector2> Scene::TowerFootAt(Vector2 pixel) const {
    const Object* hit = CameraLookup::instance->Scene->Pick(pixel);
    const VistaDisplayNode* shown = hit ? hit->FindAbove<VistaDisplayNode>() : nullptr;
    if (!shown || !shown->Get<LodGroup>()) return {};
    return shown->Position().ToSimulationSpace(true).ToVector2();
}

void Scene::Update() {
    if (!vistaToSimulation || !vistaToSimulation->IsSimulationActive()) return;
    // Comes first, so that what was released since the last frame frees its limit before the
    // presenters call Create.
    factory.Update();
    walkers_->BeginFrame();
    crowds_.Update(vistaToSimulation->GetSim());
    // 70 behaviours go in groups of 32, 32 and 6, so that what is fetched is used soon after.
    for (auto rest = vistaToSimulation->GetDisplayList(); !rest.empty();) {
        const auto some = rest.first(std::min(rest.size(), kFetchedTogether));
        rest = rest.subspan(some.size());
        Fetch(some);
        for (simulation::DisplayBehavior* behavior : some) PresentModel(*behavior);
    }
    walkers_->EndFrame();
    // After the models, since PresentEffect asks walkers_ who changed at its place, and
    // PresentModel reports the changes.
    for (const simulation::ThrowawayEffect& effect : vistaToSimulation->GetThrowawayEffects()) PresentEffect(effect);
    for (simulation::TextDisplayBehavior* text : vistaToSimulation->GetTextDisplayList()) PresentText(text->node);
    for (MeshList* list : {&uiMeshes, &coopUiMeshes, &coopUiMeshesYours}) list->Update();
    ExecuteAudioTasks();
}

void Scene::PresentModel(simulation::DisplayBehavior& behavior) {
    simulation::DisplayNode& node = behavior.node;
    if (!node.IsShown()) return;
    VistaDisplayNode* shown = Tie::Of(node);
    if (!shown) {
        shown = CreateFor(node, factory);
        if (!shown) return;
        AddShadowBelowThrown(behavior, *shown, factory);
        if (shown->GetGait()) walkers_->Change(node.groupId, node.position->ToVector2());
    }

    // Layer -1 leaves the sorting order as it is.
    if (node.layer != -1) shown->SetSortingOrder(SortingOrderOf(node));
    shown->SetRank(node.layer);
    shown->SetTint({node.colorRed, node.colorGreen, node.colorBlue, node.transparency});
    shown->SetFullscreen(node.isFullscreen);

    engine::Gait* gait = shown->GetGait();
    // A hidden one is still moved and animated, so it is in place when it shows again.
    if (gait) shown->SetVisible(!crowds_.IsHidden(node.groupId));
    shown->SetRotation(gait ? walkers_->Step(node.groupId, node.position->ToVector2(), *gait)
                            : HeadingOf(node.Rotation()));
    // With the identity, the heading above stands. Otherwise the axes are exchanged: (x, y, z, w)
    // becomes (x, z, -y, w).
    if (const util::Quaternion q = node.rotationQuat; q != util::Quaternion::identity) {
        shown->SetQuaternionRotation({q.x, q.z, -q.y, q.w});
    }
    const Vector3 place = node.Position().ToDisplaySpace(true) + shown->PlaceInSpread(node.groupId);
    VistaDisplayNode* shadow = Tie::ShadowOf(node);
    if (shadow) shadow->SetPosition(place);
    // With a shadow, a shot at height 12 is shown at 24 while the shadow stays at 12; below 0
    // nothing is added.
    shown->SetPosition(shadow ? place + Vector3{0, std::max(place.y, 0.f), 0} : place);
    PresentScale(node, *shown);
    PresentAnimation(node, *shown);
    shown->SetMesh(node.mesh);
    shown->SetHilight(node.isHilighted);
}

// Where a pack bursts, drops in its colours must not bury whoever is left of it.
bool Scene::IsCrowded(Text family, Vector3 place) const {
    // Looks at the cell itself and its eight neighbours, as cells are as deep as they are wide.
    // With a limit of 1, one live effect of the family in any of them is enough.
    constexpr float kStep = EffectAreaLimiter::bucketWidth;
    for (const float x : {-kStep, 0.0f, kStep})
        for (const float z : {-kStep, 0.0f, kStep})
            if (!limiter.IsPositionValid(family, place + Vector3{x, 0, z}, 1)) return true;
    return false;
}

void Scene::PresentEffect(const simulation::ThrowawayEffect& effect) {
    const Vector3 position = effect.position.ToDisplaySpace(true);
    const Text family = Factory::LimitedAs(effect.display);
    // Tested before Create, so a refused effect takes no object and no share of the limit.
    if ((family == Factory::PopId() || family == Factory::SparkHitId()) && IsCrowded(family, position)) return;

    VistaDisplayNode* shown = factory.Create(effect.display);
    if (!shown) return;
    // An object from the pool may still have one from its last use, and that is started again.
    NodeLifespan* lifespan = shown->Get<NodeLifespan>();
    (lifespan ? *lifespan : shown->GetObject().Add<NodeLifespan>()).Create(*shown);
    shown->SetPosition(position + shown->PlaceInSpread(walkers_->WhoChangedAt(effect.position.ToVector2())));
    shown->SetIsSprite(true);
    shown->SetRotation(effect.rotation);
    shown->SetScale(Vector3::one * effect.scale);
    // Under the family and not the display id, because that is what IsCrowded asks for: a burst of
    // one colour keeps out those of the others.
    shown->Occupy(limiter, family);
}

void Scene::PresentText(simulation::TextDisplayNode& node) {
    if (!node.IsShown()) return;
    VistaDisplayNode* shown = Tie::Of(node);
    if (!shown) {
        shown = CreateFor(node, factory);
        if (!shown) return;
        MoveToLayer(shown->GetObject(), "UIEffect");
        // The wording is set only when the object is taken, and replaces what a pooled one showed
        // before.
        if (auto* label = shown->GetObject().FindBelow<engine::WorldText>()) {
            if (node.notLocalized) label->text = node.text.View();
            else label->text = widgets::GetText(node.text);
        }
    }
    shown->SetIsSprite(true);
    // Layer 3 lies 0.3 above layer 0.
    shown->SetPosition(node.position->ToDisplaySpace(true) + Vector3{0, node.layer * kTextLayerHeight, 0});
    shown->SetRotation(node.rotation ? *node.rotation : 0);
    shown->SetAnimationState(0);  // a text has no other
    shown->SetHilight(node.isHilighted);
}

void Scene::ExecuteAudioTasks() {
    if (widgets::AudioFactory::instance)
        widgets::AudioFactory::instance->ExecuteTasks(vistaToSimulation->GetAudioTasks());
    // Also without an AudioFactory, or the tasks would pile up from frame to frame.
    vistaToSimulation->ClearAudioTasks();
}

}  // namespace display

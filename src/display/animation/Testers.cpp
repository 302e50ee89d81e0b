// For development scenes (content/scenes/dev/Animation.xml): they try the clip players by keys, and by the hundred.
#include <filesystem>

#include <fmt/format.h>

#include "async/Loop.h"
#include "display/animation/VezadoAnimationController.h"
#include "display/baking/MeshFiles.h"
#include "engine/Input.h"
#include "engine/Random.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Label.h"
#include "engine/world/MeshRenderer.h"
#include "maps/Clips.h"
#include "player/GameContext.h"
#include "util/Log.h"
#include "widgets/Context.h"

namespace display {
namespace {

using engine::Key;

// Which of so many keys from that one on was pressed, or -1.
int PressedFrom(Key first, int count) {
    // Counts on the key codes being consecutive. When several go down in one frame the lowest
    // wins, and a count of 0 gives -1.
    for (int i = 0; i < count; ++i) {
        if (engine::Input::Current().WasPressed(static_cast<Key>(static_cast<int>(first) + i))) return i;
    }
    return -1;
}

Object& PlaceCopy(const Object& original, Object& parent, Vector3 position) {
    Object& copy = original.Instantiate(original.name, parent);
    copy.SetLocalPosition(position);
    return copy;
}

// 1, 2, 3: a clip by its name. 7, 8, 9: held at its start, its middle, near its end.
class HQAnimationTester final : public Component {
public:
    COMPONENT(HQAnimationTester, Component)

private:
    void Update() override {
        constexpr float kMoments[] = {0, 0.5f, 0.9f};
        // The controller adds the player itself if the object has none, so it is looked up each
        // frame rather than kept in a field.
        auto& player = vezadoAnimationController->GetObject().Require<PlayableAnimator>();
        // The range grows with the list: a seventh name would be on key 7, which also holds the
        // clip at its start.
        if (const int clip = PressedFrom(Key::Alpha1, static_cast<int>(clips.size())); clip >= 0)
            player.SetState(clips[clip]);
        if (const int moment = PressedFrom(Key::Alpha7, 3); moment >= 0) {
            // Speed 0 keeps Animate posing without moving the time: in a 2 s clip the keys hold 0,
            // 1 and 1.8 s. Nothing here raises it again, so a clip chosen afterwards stands still
            // at its start.
            player.SetAnimationSpeed(0);
            player.SetNormalizedAnimationTime(kMoments[moment]);
        }
    }

    Weak<VezadoAnimationController> vezadoAnimationController;
    std::vector<Text> clips{"DartIdle", "Attack", "AttackIdle"};
};

DEFINE_COMPONENT(HQAnimationTester) { FIELDS(vezadoAnimationController, clips); }

// 1, 2, 3: a state of its own list.
class CustomPlayableAnimatorTest final : public Component {
public:
    COMPONENT(CustomPlayableAnimatorTest, Component)

private:
    void OnStart() override {
        // The list has to be there first: Play without a current state falls back on state 0,
        // which an empty list cannot provide.
        playableAnimator->SetAnimations(clipConfigs);
        playableAnimator->Play();
    }
    void Update() override {
        // Goes straight to SetState, so priorities and the queue have no say. An index beyond the
        // configs is only logged.
        if (const int state = PressedFrom(Key::Alpha1, 3); state >= 0) playableAnimator->SetState(state);
    }

    Weak<PlayableAnimator> playableAnimator;
    std::vector<CustomAnimationClipConfig> clipConfigs;
};

DEFINE_COMPONENT(CustomPlayableAnimatorTest) { FIELDS(playableAnimator, clipConfigs); }

// 1, 2: idle and attack, as the match would ask for them.
class TestBlendsPlayableAnimator final : public Component {
public:
    COMPONENT(TestBlendsPlayableAnimator, Component)

private:
    void Update() override {
        // Goes through the controller without force, so priorities decide and an idle is queued
        // behind the attack. For state 0 the controller itself picks which idle to play.
        if (const int state = PressedFrom(Key::Alpha1, 2); state >= 0)
            vezadoAnimationController->SetState(state, false);
    }

    Weak<VezadoAnimationController> vezadoAnimationController;
};

DEFINE_COMPONENT(TestBlendsPlayableAnimator) { FIELDS(vezadoAnimationController); }

// 1: the target gets a player. 2: a copy of it, which must play as well.
class TestPlayableSerialization final : public Component {
public:
    COMPONENT(TestPlayableSerialization, Component)

private:
    void Update() override {
        const int key = PressedFrom(Key::Alpha1, 2);
        // A target that already has the player is left as it is, so pressing 1 again does nothing.
        if (key == 0 && !testTarget->Get<maps::PlayableAnimatorSimple>())
            testTarget->Add<maps::PlayableAnimatorSimple>().animationClip = animationClip;
        if (key == 1) PlaceCopy(*testTarget, GetObject(), testTarget->LocalPosition() + Vector3{0, 10, 0});
    }

    Weak<Object> testTarget;
    Text animationClip;
};

DEFINE_COMPONENT(TestPlayableSerialization) { FIELDS(testTarget, animationClip); }

// Its clips one after another, from anywhere in any of them. It poses the animator itself, without a player.
class PlayablesTest final : public Component {
public:
    COMPONENT(PlayablesTest, Component)

private:
    struct PlayableAnimationClipInfo {
        const engine::AnimationState* animationClip;
        float time = 0;

        float Length() const { return maps::LengthOf(animationClip); }
        float NormalizedTime() const { return time / Length(); }
    };

    void OnStart() override {
        for (const Text name : clips) {
            // Unknown names are left out, so clipInfos_ can be shorter than clips and its indices
            // need not match.
            if (const engine::AnimationState* clip = maps::FindClip(*animator, name)) clipInfos_.push_back({clip});
        }
        // Must come before the random choice, since Playing() needs at least one entry. The
        // animator is then left as it was.
        if (clipInfos_.empty()) return SetEnabled(false);
        animator->SetEnabled(false);
        clipIndex_ = engine::Random::Range(0, static_cast<int>(clipInfos_.size()));
        // Only the first clip begins part of the way in: a value of 0.25 puts a 4 s clip at 1 s.
        // The others begin at 0.
        Playing().time = engine::Random::Value() * Playing().Length();
    }

    void Animate() override {
        if (clipInfos_.empty()) return;
        Playing().time += async::DeltaTime();
        if (Playing().NormalizedTime() > 1) {
            // The clip left behind is set back before the index moves on, so it starts from 0 when
            // its turn comes again; what ran past the end is dropped. With three clips, index 2 is
            // followed by (2 + 1) % 3 = 0.
            Playing().time = 0;
            clipIndex_ = (clipIndex_ + 1) % clipInfos_.size();
        }
        const Animator::Moment moment{Playing().animationClip, Playing().time};
        animator->Show({&moment, 1});
    }

    PlayableAnimationClipInfo& Playing() { return clipInfos_[clipIndex_]; }

    std::vector<Text> clips;
    Weak<Animator> animator;
    std::vector<PlayableAnimationClipInfo> clipInfos_;
    std::size_t clipIndex_ = 0;
};

DEFINE_COMPONENT(PlayablesTest) { FIELDS(clips, animator); }

// Ever more copies of one tower.
class PlayableAnimationBenchmark final : public Component {
public:
    COMPONENT(PlayableAnimationBenchmark, Component)
    void AddMoreStress() { AddStress(perAdd); }

private:
    void OnWake() override { engine::Stage::Current().targetFrameRate = 60; }
    void OnStart() override { AddStress(initialStress); }

    void AddStress(int count) {
        const int perRow = std::max(vezadosPerRow, 1);
        // totalStress_ is both the count and the next free place, so a later call carries on the
        // grid where the last one stopped.
        for (const int end = totalStress_ + count; totalStress_ < end; ++totalStress_) {
            // With 20 to a row and a spacing of 17, x runs from -170 to 153. Index 300 falls in
            // column 0 of row 15, hence x = -170 and z = -255.
            const int x = spacing * (totalStress_ % perRow) - perRow * spacing / 2,
                      z = -spacing * (totalStress_ / perRow);
            PlaceCopy(*duplicateTarget, GetObject(), {static_cast<float>(x), 0, static_cast<float>(z)});
        }
        itemCountField->SetText(fmt::format("Items: {}", totalStress_));
    }

    Weak<Object> duplicateTarget;
    Weak<engine::Label> itemCountField;
    int initialStress = 300, perAdd = 100, vezadosPerRow = 20, spacing = 17;
    int totalStress_ = 0;
};

DEFINE_COMPONENT(PlayableAnimationBenchmark) {
    FIELDS(duplicateTarget, itemCountField, initialStress, perAdd, vezadosPerRow, spacing);
    ACTION(AddMoreStress);
}

// A field of towers that attack now and then.
class VezadoAnimationBenchmark final : public Component {
public:
    COMPONENT(VezadoAnimationBenchmark, Component)

    void Reset() {
        // The list is emptied as it is taken over, so runners_ keeps none of the destroyed towers
        // when the new ones are added. Without this each call would stack another field upon the
        // last.
        for (const VezadoTestRunner& runner : std::exchange(runners_, {})) runner.controller->GetObject().Destroy();
        const int columns = std::max(perRow, 1);
        for (int i = 0; i < stress; ++i) {
            const Object& copy =
                PlaceCopy(*vezado, GetObject(), {spacing * (i % columns), 0, -spacing * (i / columns)});
            runners_.push_back({copy.Require<VezadoAnimationController>()});
        }
        label->SetText(fmt::format("Total vezados: {}", runners_.size()));
    }

private:
    struct VezadoTestRunner {
        Weak<VezadoAnimationController> controller;
        double timeOfLastAttack = 0;
    };

    void OnStart() override {
        engine::Stage::Current().targetFrameRate = 60;
        vezado->SetActive(false);
        Reset();
    }

    void Update() override {
        // The rate follows the frame rate: at 60 frames a second the wait averages 100 frames,
        // some 1.7 s, on top of the pause of 1 s.
        constexpr float kChanceEachFrame = 0.01f;
        for (VezadoTestRunner& runner : runners_) {
            // The pause is tested first, so no random number is drawn for a tower that is still
            // resting.
            if (async::Time() - runner.timeOfLastAttack <= 1 || engine::Random::Value() >= kChanceEachFrame) continue;
            runner.timeOfLastAttack = async::Time();
            runner.controller->SetState(1, false);
        }
    }

    Weak<Object> vezado;
    Weak<engine::Label> label;
    int stress = 50, perRow = 10;
    float spacing = 20;
    std::vector<VezadoTestRunner> runners_;
};

DEFINE_COMPONENT(VezadoAnimationBenchmark) {
    FIELDS(vezado, label, stress, perRow, spacing);
    ACTION(Reset);
}

// A quad between two bones, of which the lower one swings. Renderers have no bones, so it moves the corners itself.
class BindPoseExample final : public Component {
public:
    COMPONENT(BindPoseExample, Component)

private:
    void OnStart() override {
        lower_ = Object::Create("Lower", &GetObject());
        upper_ = Object::Create("Upper", &GetObject());
        upper_->SetLocalPosition({0, 5, 0});
        auto& renderer = GetObject().Add<engine::SkinnedMeshRenderer>();
        // Two triangles over corners 0 to 3: 0 and 1 belong to the lower bone, 2 and 3 to the
        // upper. The mesh is shared with the renderer, so Update changes what is drawn through
        // mesh_.
        mesh_ = renderer.mesh = std::make_shared<engine::Mesh>(engine::Mesh{.subMeshes = {{0, 1, 2, 1, 3, 2}}});
        renderer.OwnMaterial().name = "Diffuse";
    }

    void Update() override {
        static const engine::Curve test{{{0, 0}, {1, 3}, {2, 0}}};
        // Repeats every 2 s along z: at time 5 the remainder is 1, where the curve stands at 3.
        lower_->SetLocalPosition({0, 0, test.At(static_cast<float>(std::fmod(async::Time(), test.Duration())))});
        mesh_->positions.clear();
        for (const Weak<Object>& bone : {lower_, upper_}) {
            // The bones are children of this object, so their local matrices give corners in its
            // space. The order, lower pair first and -1 before 1, is the one the triangles count
            // on.
            for (const float x : {-1.f, 1.f}) mesh_->positions.push_back(bone->LocalMatrix()({x, 0, 0}));
        }
    }

    Weak<Object> lower_, upper_;
    std::shared_ptr<engine::Mesh> mesh_;
};

DEFINE_COMPONENT(BindPoseExample) {}

// Writes its mesh into the data folder, and shows what it reads back to its right.
class BinaryMeshSaveLoadTest final : public Component {
public:
    COMPONENT(BinaryMeshSaveLoadTest, Component)

private:
    void OnStart() override {
        const std::string& folder = widgets::Context().paths.folders.data;
        util::LogInformation(folder);
        // filename() drops any folders in meshName, so the file lands directly in the data folder:
        // a/b.asset becomes b.asset.
        const std::string path = std::filesystem::path(folder) / std::filesystem::path(meshName).filename();
        MeshBinarySaver::Save(path, GetObject().Require<engine::MeshFilter>().OwnMesh(), true);

        const auto& own = GetObject().Require<engine::MeshRenderer>();
        Object& copy = Object::Create(meshName, &GetObject());
        copy.SetLocalPosition({3, 0, 0});
        MeshBinaryLoader::LoadBinaryMeshData(path, copy.Add<engine::MeshFilter>().OwnMesh());
        auto& renderer = copy.Add<engine::MeshRenderer>();
        // Only the mesh comes from the file; materials and plane are taken over from the original
        // renderer.
        renderer.materials = own.materials;
        renderer.plane = own.plane;
    }

    std::string meshName = "test_mesh.asset";
};

DEFINE_COMPONENT(BinaryMeshSaveLoadTest) { FIELDS(meshName); }

}  // namespace
}  // namespace display

/*
 * Follows a tower from live parts to baked mesh frames and back to the screen. Meshes go through
 * the file savers and loaders, materials into an atlas, and posed animators through the baker into
 * clips, which a frame player then shows by index or by time. A cache holds those clips and can
 * thin them out while they play. The last test joins these steps by baking to a folder, reading
 * the result back and comparing pictures with the living tower.
 */
#include <gmock/gmock.h>

#include <sstream>

#include "display/ShownMatch.h"
#include "display/animation/VezadoAnimationController.h"
#include "display/baking/FrameBakeTool.h"
#include "display/baking/MatrixUtil.h"
#include "display/baking/MeshAnimationCache.h"
#include "display/baking/MeshFiles.h"
#include "display/baking/Whitelists.h"
#include "engine/TestStage.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "engine/draw/DrawList.h"
#include "engine/world/MeshRenderer.h"
#include "platform/Platform.h"
#include "player/files/Disk.h"
#include "util/TemporaryFolder.h"

namespace display {
namespace {

using engine::Mesh;
using testing::ElementsAre;
namespace disk = player::disk;

// The left edge x serves as the quad's mark: a test gives its quads different numbers and reads
// them back from the first corner, as NumberOf does.
std::shared_ptr<Mesh> Quad(float x) {
    const auto quad = std::make_shared<Mesh>(Mesh::Of({.bounds = {x, 0, 1, 2}}));
    quad->colours.assign(4, {0.1f, 0.2f, 0.3f, 0.4f});
    return quad;
}

bool AreAlike(const Mesh& a, const Mesh& b) {
    return a.positions == b.positions && a.uvs == b.uvs && a.normals == b.normals && a.colours == b.colours &&
           a.subMeshes == b.subMeshes;
}

// By the system's own program, so that the files are known to be plain gzip.
struct MeshFilesTest : testing::Test {
    std::vector<int> Words() const {
        EXPECT_EQ(std::system(("gzip -dc < " + path + " > " + path + ".bare").c_str()), 0);
        const std::string bytes = disk::Read(path + ".bare");
        std::vector<int> words(bytes.size() / 4);
        std::memcpy(words.data(), bytes.data(), bytes.size());
        return words;
    }
    void WriteWords(const std::vector<int>& words) const {
        disk::Write(path + ".bare", {reinterpret_cast<const char*>(words.data()), 4 * words.size()});
        EXPECT_EQ(std::system(("gzip -c < " + path + ".bare > " + path).c_str()), 0);
    }

    util::TemporaryFolder folder;
    const std::string path = folder.PathOf("new/mesh");
};

TEST_F(MeshFilesTest, EachLayoutHasItsWordsAndReadsBack) {
    MeshBinarySaver::Save(path, *Quad(3), true);
    // Ten header words take 40 bytes. Four positions and four normals take 48 each, six indices
    // 24, four uvs 32 and four colours 64, which makes 256.
    EXPECT_EQ(Words().size(), 256u / 4);
    std::vector<int> words = Words();
    words.resize(10);
    EXPECT_THAT(words, ElementsAre(1, 0, 4, 6, 4, 0, 0, 0, 0, 0));
    EXPECT_TRUE(AreAlike(MeshBinaryLoader::Load(path), *Quad(3)));
    MeshBinarySaver::Save(path, *Quad(3), false);
    EXPECT_EQ(disk::Read(path).size(), 256u);
    EXPECT_THROW(MeshBinaryLoader::Load(path), MeshFileError);

    // A dense file keeps gaps: the missing mesh comes back as null in its own place. The sparse
    // layout further down refuses one.
    MeshBinaryBulkSaver::SaveDense(path, {{Quad(1), nullptr, Quad(2)}});
    const MeshSequence dense = MeshBinaryBulkLoader::LoadDenseBinaryMeshData(path);
    ASSERT_EQ(dense.size(), 3u);
    EXPECT_TRUE(!dense[1] && AreAlike(*dense[2], *Quad(2)));

    MeshBinaryBulkSaver::SaveSparse(path, {{Quad(1), Quad(2), Quad(3)}, {Quad(4), Quad(5)}});
    words = Words();
    // Indices, normals and colours are stored once for the whole file, after eight header words
    // and a block of ten. Positions and uvs, 48 + 32 bytes, are stored for each of the five
    // meshes.
    EXPECT_EQ(4 * words.size(), 32u + (40 + 24 + 48 + 64) + 5 * (48 + 32));
    words.resize(8);
    EXPECT_THAT(words, ElementsAre(8, 1, 2, 0, 0, 0, 3, 2));
    EXPECT_TRUE(AreAlike(*MeshBinaryBulkLoader::LoadSparseBinaryMeshData(path).at(4), *Quad(5)));

    // What cannot be read back is not written, and the file stays.
    EXPECT_THROW(MeshBinaryBulkSaver::SaveSparse(path, {}), MeshFileError);
    EXPECT_THROW(MeshBinaryBulkSaver::SaveSparse(path, {{Quad(1), nullptr}}), MeshFileError);
    EXPECT_EQ(MeshBinaryBulkLoader::LoadSparseBinaryMeshData(path).size(), 5u);
}

TEST_F(MeshFilesTest, DamageIsRefused) {
    MeshBinaryBulkSaver::SaveDense(path, {{Quad(1)}});
    const std::vector<int> sound = Words();
    const std::pair<int, int> damages[] = {{0, 0},  {0, 6},       {0, INT_MIN},  {2, -1}, {6, INT_MAX},
                                           {9, -4}, {9, INT_MAX}, {10, 1 << 30}, {37, 4}};  // the last is a corner
    for (const auto [word, value] : damages) {
        // Starting from a fresh copy leaves one word alone wrong. Word 37 is a corner of a
        // triangle, and 4 is the first index beyond the quad's corners 0 to 3.
        std::vector<int> damaged = sound;
        damaged[word] = value;
        WriteWords(damaged);
        EXPECT_THROW(MeshBinaryBulkLoader::LoadDenseBinaryMeshData(path), MeshFileError) << word << " = " << value;
    }
    WriteWords({sound.begin(), sound.end() - 1});
    EXPECT_THROW(MeshBinaryBulkLoader::LoadDenseBinaryMeshData(path), MeshFileError);
}

TEST(FlatteningTest, TiledUVsFoldIntoTheRectangleAndTheFarEdgeStays) {
    Mesh mesh{.uvs = {{1.25f, -0.25f}, {1, 1}, {0.5f, 0.5f}}, .subMeshes = {{0, 1, 0}}};
    FlatteningUtils::RemapUVsToRect(mesh, {0.5f, 0, 0.25f, 0.5f}, 0);
    // In the first uv, 1.25 folds to 0.25 and lands at 0.5 + 0.25 * 0.25 = 0.5625. An exact 1 is
    // not folded to 0 but reaches the far edge, 0.75. Corner 0 is listed twice yet moved once, and
    // the last uv stays because no triangle uses it.
    EXPECT_THAT(mesh.uvs, ElementsAre(Vector2{0.5625f, -0.125f}, Vector2{0.75f, 0.5f}, Vector2{0.5f, 0.5f}));
}

TEST(FlatteningTest, TheAtlasHoldsWhatEachMaterialShowsOnce) {
    engine::Pixels pixels(8, 4);  // clear to the left, white to the right
    engine::Pixels right(4, 4);
    right.Fill(engine::Color::white);
    pixels.Paste(right, 4, 0);
    const auto texture = std::make_shared<engine::Texture>("both", pixels);
    const engine::Material whole{.name = "whole", .mainTexture = texture};
    const engine::Material half{.name = "half", .mainTexture = texture, .region = {0.5f, 0, 0.5f, 1}};

    // The material passed twice gets one place in the atlas. The other shares its texture but is
    // stored apart under its own name, holding just the pixels of its region, the white right
    // half.
    const auto [info, material] = MaterialFlattener::CreateFlattenedMaterial("id", std::vector{whole, half, whole});
    EXPECT_THAT(info.textureNames, ElementsAre("whole", "half"));
    const engine::Texture& atlas = *material->mainTexture;
    EXPECT_EQ(atlas.Read(atlas.TexelsOf(*info.FindRect("whole"))).bytes, pixels.bytes);
    EXPECT_EQ(atlas.Read(atlas.TexelsOf(*info.FindRect("half"))).bytes, right.bytes);
}

TEST(FlatteningTest, OnlySubMeshesWhoseMaterialHasAnOutlineGetItsColour) {
    const Mesh mesh{.positions = std::vector<Vector3>(3), .subMeshes = {{0}, {1}, {2}}};
    const auto outlined = std::make_shared<engine::Material>(engine::Material{.outlineColour = engine::Color::white});
    EXPECT_THAT(FlatteningUtils::GenerateOutlineColors(mesh, {nullptr, outlined, std::make_shared<engine::Material>()}),
                ElementsAre(engine::Color::clear, engine::Color::white, engine::Color::clear));
}

TEST(MatrixUtilTest, ScalesThenTurnsThenShifts) {
    using namespace MatrixUtil;
    // The matrices are applied to (1, 0, 0). In the third case scaling gives (2, 0, 0), the turn
    // (0, 2, 0) and the shift (10, 2, 0); turning first would leave y at 1.
    const std::pair<engine::Matrix, Vector3> cases[] = {
        {GetTranslateMatrix4x4(10, 20, 30), {11, 20, 30}},
        {GetTranslateScaleMatrix4x4({10, 0, 0}, {2, 1, 1}), {12, 0, 0}},
        {GetTranslateRotationScaleMatrix4x4({10, 0, 0}, 90, {2, 1, 1}), {10, 2, 0}},
        {GetTranslateRotationScaleMatrix4x4({10, 0, 0}, Vector3{0, 90, 0}, {2, 1, 1}), {10, 0, -2}},
    };
    for (const auto& [matrix, expected] : cases) EXPECT_LT(matrix({1, 0, 0}).Distance(expected), 1e-5f);
}

TEST(WhitelistsTest, Keys) {
    EXPECT_EQ(Utils::GetVezadoKeyFromAssetPath("Prefab:" + Utils::GetAdditionalTowerPaths()[3]), "401-supervezado");
    EXPECT_EQ(Utils::GetVezadoKeyFromAssetPath("Alone.prefab"), "Alone");
    Utils::SetDebugProcessListByTowerBaseID(ShownWorld::ShippedGame(), "DartVezado");
    Utils::SetDebugProcessListByTower(ShownWorld::ShippedGame(), "Nobody-00");
    // This is counted after the unknown tower as well: a name that is not found must leave the
    // earlier list as it was, while a known one replaces it.
    EXPECT_EQ(Utils::DebugProcessList.size(), 16u);
    Utils::SetDebugProcessListByTower(ShownWorld::ShippedGame(), "MelonFarmer-00");  // a power
    EXPECT_THAT(Utils::DebugProcessList, ElementsAre("Prefab:Assets/Towers/MelonFarmer/00.prefab"));
    EXPECT_TRUE(PlayablesAnimationWhitelist::IsTowerNameInWhiteList(ShownWorld::ShippedGame(), "DartVezado-35"));
}

using BakingTest = engine::StageTest;

// Frame i shows the quad at x = i and begins at i / frames of the clip, whatever its seconds. With
// ten frames, frame 6 begins at 0.6.
std::shared_ptr<MeshFrameClip> EvenClip(int frames, float seconds = 1) {
    const auto clip = std::make_shared<MeshFrameClip>(MeshFrameClip{.duration = seconds});
    for (int i = 0; i < frames; ++i)
        clip->frames.push_back({Quad(static_cast<float>(i)), static_cast<float>(i) / frames});
    return clip;
}

int NumberOf(const std::shared_ptr<Mesh>& quad) { return static_cast<int>(quad->positions[0].x); }

TEST_F(BakingTest, TheEventsOfAClipMarkItsFrames) {
    Object& tower = Load(R"(
        <Animator>
          <state name="Idle" seconds="2" ease="linear">
            <pose of="Body" x="0 100"/>
            <event at="0.9" do="VezadoAnimationController.LastFrame"/><event at="0.5" do="VezadoAnimationController.Important"/>
            <event at="0.7" do="VezadoAnimationController.FirstFrame"/><event at="0.95" do="VezadoAnimationController.LastFrame"/>
          </state>
          <state name="Attack" seconds="1"/>
          <with.VezadoAnimationController/>
          <SkinnedMeshRenderer name="Body"/>
        </Animator>)");
    // The extra half keeps the truncation in NumberOf away from whole numbers: a pose of 50 gives
    // 50.5 and reads as 50 even after a small rounding error.
    tower.FindBelow<engine::SkinnedMeshRenderer>()->mesh = Quad(0.5f);
    AnimationFrameBaker baker(BakeSubject::Of(tower), {});
    // The bake needs stage frames to advance, so they are run until it is no longer pending, and
    // only then is the result taken.
    Task<MeshFrameClips> baking = baker.BakeAnimations();
    while (baking.IsPending()) RunFrames();
    const MeshFrameClips clips = loop.Await(baking);
    ASSERT_EQ(clips.size(), 2u);
    EXPECT_EQ(clips[1]->frames.size(), 1u);

    auto& animator = Object::Create("Baked").Add<MeshFrameAnimator>();
    animator.AddAnimations(clips);
    std::vector<int> shown;
    for (int frame = 0; frame < animator.TotalFrames(); ++frame) {
        animator.GoToFrame(frame);
        shown.push_back(NumberOf(animator.CurrentMesh()));
    }
    // Frames come in order of time, not of the markup. Those marked at 0.7, 0.9 and 0.95 do not
    // take the poses of their moments, about 70, 90 and 95, but repeat the first or the last
    // frame.
    EXPECT_THAT(shown, ElementsAre(1, 50, 1, 100, 100));
    EXPECT_EQ(clips[0]->frames[4].aliasFrame, 3);

    MeshAnimationCache::DegradeClip(*clips[0]);  // the important frame goes, and the aliases move up
    // The animator shares the clip, so it sees the change without a new AddAnimations. What was
    // frame 4 with alias 3 is now frame 3, and its alias has to be 2 to reach the same mesh.
    animator.GoToFrame(3);
    EXPECT_EQ(NumberOf(animator.CurrentMesh()), 100);
    EXPECT_EQ(animator.TotalFrames(), 4);
}

TEST_F(BakingTest, TagsAndMarkersSayWhatGoesIntoAFrame) {
    Object& tower = Load(R"(
        <Animator><state name="Idle" seconds="1"/><state name="Attack" seconds="1"/><with.VezadoAnimationController/>
          <SkinnedMeshRenderer name="Aura" tag="DeleteFromMeshFrames"/>
          <Animator><state name="Flutter" seconds="1" x="10 20"/><SkinnedMeshRenderer name="Flag" tag="NoFlatten"/></Animator>
          <MeshRenderer name="Crate"><with.MeshFilter/><with.IncludeMeshInBake/></MeshRenderer>
          <MeshRenderer name="Unmarked"><with.MeshFilter/></MeshRenderer>
        </Animator>)");
    for (auto* renderer : tower.FindAllBelow<engine::SkinnedMeshRenderer>()) renderer->mesh = Quad(0);
    for (auto* filter : tower.FindAllBelow<engine::MeshFilter>()) filter->mesh = Quad(5);
    RunFrames(30);
    AnimationFrameBaker baker(BakeSubject::Of(tower), {});
    Task<MeshFrameClips> baking = baker.BakeAnimations();
    while (baking.IsPending()) RunFrames();

    const Mesh frame = *loop.Await(baking).at(0)->frames.at(0).mesh;
    // Two quads of four corners remain, the flag and the crate. The aura is dropped for its tag
    // and the last mesh for want of a marker. The flag had moved on from 10 during the 30 frames,
    // but the bake takes its clip from the start.
    ASSERT_EQ(frame.positions.size(), 8u);
    EXPECT_EQ(frame.positions[0].x, 10);  // the flag, as at its start
    EXPECT_EQ(frame.positions[4].x, 5);
    EXPECT_EQ(frame.colours[4].r, 0.375f);
}

TEST_F(BakingTest, APartOfATowerFindsItsRootsButNotItself) {
    const Object& tower =
        Load("<LodGroup><with.VistaDisplayNode/><Object tag='NoFlatten'><Object name='Tool'/></Object></LodGroup>");
    const Object& tool = *tower.Children()[0]->Children()[0];
    EXPECT_EQ(Utils::FindLodgroupRoot(tool), &tower);
    EXPECT_EQ(Utils::FindVistaDisplayNode(tool), tower.Get<VistaDisplayNode>());
    EXPECT_TRUE(Utils::IsInNoFlattenHeirarchy(tool));
    EXPECT_FALSE(Utils::FindLodgroupRoot(tower) || Utils::FindVistaDisplayNode(tower) ||
                 Utils::IsInNoFlattenHeirarchy(tower));
}

TEST_F(BakingTest, APlayerWithoutItsFilterKeepsItsPlace) {
    Object& figure = FlatteningUtils::VisualiseTexture(std::make_shared<engine::Material>());
    auto& animator = figure.Add<MeshFrameAnimator>();
    animator.targetMeshFilter = figure.Require<engine::MeshFilter>();
    animator.AddAnimation(EvenClip(10));
    animator.SetUpdateTargetMeshFilterEnabled(false);
    animator.GoToFrame(7);
    EXPECT_EQ(animator.targetMeshFilter->mesh, nullptr);
    // Switching the filter back on hands it the current mesh at once, with no frame run in
    // between. While it was off the index moved on, but the filter stayed empty.
    animator.SetUpdateTargetMeshFilterEnabled(true);
    EXPECT_EQ(NumberOf(animator.targetMeshFilter->mesh), 7);
}

TEST_F(BakingTest, ClipsPlayByTimeOrFrameByFrameAndSurviveThinning) {
    MeshAnimationCache cache("/nowhere");
    const auto quick = EvenClip(10, 0.05f);
    quick->forceSingleFrameAdvance = true;
    cache.SetCachedAnimations("a", {EvenClip(10), quick});
    cache.SetCachedAnimations("b", {EvenClip(4), EvenClip(6)});
    auto& animator = Object::Create("Baked").Add<MeshFrameAnimator>();
    animator.AddAnimations(*cache.GetCachedAnimations("a"));
    // This clip lasts 0.05 s, only three stage frames, so played by time it would skip meshes.
    // Forced to single steps it shows them one after another and wraps from 9 to 0.
    animator.Play(1, true);
    for (int frame = 1; frame < 14; ++frame) {
        RunFrames();
        EXPECT_EQ(animator.FrameIndex(), frame % 10);
    }

    animator.Play(0, true);
    // 99 frames are 1.65 s, so the one-second clip is 0.65 into its second round, which falls on
    // frame 6.
    RunFrames(60 + 39);
    EXPECT_EQ(NumberOf(animator.CurrentMesh()), 6);
    cache.Degrade("a");
    cache.Degrade("b");
    // Thinning is spread over stage frames: "a" is done after this one, while "b" still has its
    // six. The clip now stands near 0.67, between the kept frames at 0.5 and 0.7, so 5 is shown.
    RunFrames();
    EXPECT_EQ(NumberOf(animator.CurrentMesh()), 5);  // of 0, 1, 3, 5, 7, 9
    EXPECT_EQ(cache.GetCachedAnimations("b")->back()->frames.size(), 6u);
    RunFrames(12);
    EXPECT_EQ(cache.GetCachedAnimations("b")->front()->frames.size(), 4u);
    EXPECT_EQ(cache.GetCachedAnimations("b")->back()->frames.size(), 4u);
}

TEST(FrameBakeToolTest, ATowerReadFromItsFilesLooksAsItDoesAlive) {
    const auto device = platform::OpenDevice({.size = {240, 240}, .window = false});
    ShownWorld world(device.get());
    const util::TemporaryFolder folder;
    const auto bake = [&] {
        std::ostringstream out;
        RunFrameBakeTool({"bake", folder.Path(), "DartVezado-13"}, ShownWorld::ShippedGame(), out);
        return out.str();
    };
    EXPECT_EQ(bake(), "DartVezado-13: baked\n");
    EXPECT_EQ(bake(), "DartVezado-13: up to date\n");

    CameraLookup::instance->Scene->view = {40, 40};
    const auto photograph = [&] {
        engine::DrawList list;
        world.stage.Draw(list);
        return device->Capture(list);
    };
    const auto difference = [](const engine::Pixels& a, const engine::Pixels& b) {
        long sum = 0;
        for (std::size_t i = 0; i < a.bytes.size(); ++i) sum += std::abs(a.bytes[i] - b.bytes[i]);
        return sum;
    };

    // In the middle of its recoil.
    Object& alive = world.scene->factory.Create("Prefab:Assets/Towers/DartVezado/13.prefab")->GetObject();
    alive.FindChild("Shadow")->SetActive(false);
    if (Object* sparkles = alive.FindChild("Sparkles")) sparkles->SetActive(false);
    alive.SetLocalPosition({0, 0, 0});
    auto& player = alive.Require<PlayableAnimator>();
    player.SetState("Attack");
    // Speed 0 holds the attack a third of the way in. The stage frame below then puts that pose on
    // the parts before the picture is taken.
    player.SetAnimationSpeed(0);
    player.SetNormalizedAnimationTime(1 / 3.f);
    world.stage.RunFrame();
    const engine::Pixels original = photograph();
    // The living tower is hidden from here on, so the next pictures hold the baked one alone.
    alive.SetActive(false);

    MeshAnimationCache cache(folder.Path());
    MeshFrameAnimator& baked = ShowBaked(cache, "DartVezado-13");
    const engine::Pixels idle = photograph();
    baked.SetState(1);
    baked.SetNormalizedTime(0.34f);
    // The pictures need not match exactly. The baked recoil must lie more than three times closer
    // to the living one than the baked idle does, so a figure stuck in its idle fails.
    EXPECT_LT(3 * difference(photograph(), original), difference(idle, original));
    EXPECT_THROW(ShowBaked(cache, "DartVezado-14"), std::runtime_error);

    // It holds what was asked for, and no more.
    EXPECT_EQ(cache.GetAllAnimations().Count(), 1);
    EXPECT_EQ(cache.GetAllMaterials().Count(), 1);
    cache.Clear();
    // The baked files are still in the folder, but this getter does not read them in again once
    // the cache is cleared.
    EXPECT_EQ(cache.GetCachedFlattenedMaterial("DartVezado-13"), nullptr);
}

}  // namespace
}  // namespace display

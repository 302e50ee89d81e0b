/*
 * Runs the two commands of `framebake` on the current stage. Baking takes a list of displays,
 * passes over the unchanged and the blacklisted ones, and gives the rest to BakeDisplay, which
 * flattens the materials, runs the stage until the clips are baked, and writes both through a
 * MeshAnimationCache. Playing goes the other way: ShowBaked builds objects from those files, and
 * they are set out in a grid and photographed.
 */
#include "display/baking/FrameBakeTool.h"

#include <algorithm>
#include <filesystem>
#include <ostream>

#include "async/Loop.h"
#include "display/animation/VezadoAnimationController.h"
#include "display/baking/FileModifiedLookup.h"
#include "display/baking/MeshAnimationCache.h"
#include "display/baking/Whitelists.h"
#include "engine/Device.h"
#include "engine/assets/AssetIndex.h"
#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/world/Camera.h"
#include "engine/world/MeshRenderer.h"
#include "util/Scope.h"

namespace display {
namespace {

using engine::Stage;

constexpr int kFramesASecond = 30;

constexpr char kUsage[] = R"(Bakes the clips of towers into mesh frames with one texture each.

  framebake bake FOLDER [TOWER]    every tower that has changed; or one family (DartVezado) or look (DartVezado-13)
  framebake play FOLDER LOOK PNG   plays a look from its files, and photographs it: a row for each clip
)";

// A look is made of drawings and of templates, so it counts as changed whenever any of those has.
std::string NewestSource(Text) {
    // The display that is asked about plays no part, so each one gets the same newest file.
    const engine::Assets& assets = *Stage::Current().GetAssets();
    // The index is in the list from the start, so max has an element even when no name begins with
    // display/; an empty range would be undefined behaviour.
    std::vector<std::filesystem::path> files{std::filesystem::path(assets.Folder()) / engine::kIndexFile};
    for (const std::string_view name : assets.FileNames("display/")) {
        files.push_back(std::filesystem::path(assets.Folder()) / engine::kCopiesFolder / name);
    }
    return std::ranges::max(files, {}, [](const auto& file) { return std::filesystem::last_write_time(file); });
}

// Tries the name as a family first, and as a single look only if that finds nothing. Both searches
// leave their result in the one list in Utils, so the caller gets a copy.
std::vector<Text> DisplaysNamed(const models::GameModel& game, const std::string& tower) {
    Utils::SetDebugProcessListByTowerBaseID(game, tower);
    if (Utils::DebugProcessList.empty()) Utils::SetDebugProcessListByTower(game, tower);
    if (Utils::DebugProcessList.empty()) throw std::runtime_error("there is no tower or look '" + tower + "'");
    return Utils::DebugProcessList;
}

void Bake(const std::string& folder, const std::vector<Text>& displays, std::ostream& out) {
    MeshAnimationCache cache(folder);
    FileModifiedLookup changes(folder, &NewestSource);
    changes.Load();
    for (const Text display : displays) {
        const std::string key = Utils::GetVezadoKeyFromAssetPath(display);
        if (!changes.CheckDirty(display)) {
            out << key << ": up to date\n";
        } else if (!FlatteningBlacklist::IsInTowerBlackList(key) && BakeDisplay(cache, display)) {
            // Comes after BakeDisplay has written its files, so a bake that throws is not recorded
            // as done.
            changes.GenerateLookupDataFile({display});
            // The pointer is not null here: BakeDisplay ends with SaveAnimations, which throws
            // when the cache has no clips for this key.
            BakedMeshAnimationProfiler::ProfileAnimations(*cache.GetCachedAnimations(key));
            out << key << ": baked\n";
        } else {
            out << key << ": nothing to bake\n";
        }
        out.flush();  // all of them take minutes
        // Without this, the atlas and clips of every tower baked so far would stay in memory.
        cache.Clear();
    }
}

void Play(const std::string& folder, const std::string& key, const std::string& picture) {
    constexpr int kColumns = 6;
    constexpr float kCell = 26, kFootBelowMiddle = 8;
    MeshAnimationCache cache(folder);
    // The first figure is made ahead of the others because ShowBaked loads the clips, and their
    // number gives the rows.
    std::vector<MeshFrameAnimator*> figures{&ShowBaked(cache, key)};
    const int rows = static_cast<int>(cache.GetCachedAnimations(key)->size());
    while (std::ssize(figures) < rows * kColumns) figures.push_back(&ShowBaked(cache, key));

    for (int i = 0; i < rows * kColumns; ++i) {
        const int row = i / kColumns, column = i % kColumns;
        figures[i]->SetState(row);
        // The six columns show 0, 1/6 and so on up to 5/6 of a clip; column 3 is at 0.5, and the
        // very end is not shown.
        figures[i]->SetNormalizedTime(static_cast<float>(column) / kColumns);
        // Centres the grid: columns run from -2.5 * 26 = -65 to 65, and of two rows the first gets
        // 13 - 8 = 5, the second -13 - 8 = -21.
        const Vector2 place{(column - (kColumns - 1) / 2.f) * kCell,
                            ((rows - 1) / 2.f - row) * kCell - kFootBelowMiddle};
        figures[i]->GetObject().SetLocalPosition(engine::OnGround(place));
    }
    Stage& stage = Stage::Current();
    auto& camera = Object::Create("Camera").Add<engine::Camera>();
    camera.view = {kColumns * kCell, rows * kCell};
    camera.background = stage.GetAssets()->FindColor("grass").value_or(engine::Color::white);
    engine::DrawList list;
    stage.Draw(list);
    stage.GetDevice().SavePng(stage.GetDevice().Capture(list), picture);
}

}  // namespace

bool BakeDisplay(MeshAnimationCache& cache, Text display) {
    Stage& stage = Stage::Current();
    const Object* asset = stage.GetDocuments().FindResource(Utils::DisplayPathToResourcePath(display));
    if (!asset || !asset->Get<VezadoAnimationController>()) return false;
    Object& tower = asset->Clone();
    const util::OnScopeExit putAway([&] { tower.DestroyNow(); });

    const std::string key = Utils::GetVezadoKeyFromAssetPath(display);
    const BakeSubject subject = BakeSubject::Of(tower);
    // Has to come before GetAnimations, which looks up the material info of this key and gives no
    // clips without it.
    cache.AddFlattenedMaterial(key, MaterialFlattener::CreateFlattenedMaterial(key, subject.AllMaterials()));
    // The bake is a coroutine that spreads over frames, so the stage is run until it has finished.
    Task<MeshFrameClips> baking = cache.GetAnimations(subject, key, kFramesASecond);
    while (baking.IsPending()) stage.RunFrame();
    async::Loop::Current().Await(baking);  // throws what went wrong
    cache.SaveAnimations(key);
    return true;
}

MeshFrameAnimator& ShowBaked(MeshAnimationCache& cache, const std::string& key) {
    const std::shared_ptr<engine::Material> material = cache.GetCachedFlattenedMaterialForVezado(key);
    if (!material || !(cache.HasBakedFrames(key) || cache.LoadAnimations(key))) {
        throw std::runtime_error("nothing was baked for " + key);
    }
    Object& figure = Object::Create(key);
    auto& renderer = figure.Add<engine::MeshRenderer>();
    renderer.plane = engine::Plane::upright;
    renderer.materials = {material};
    auto& animator = figure.Add<MeshFrameAnimator>();
    animator.targetMeshFilter = figure.Add<engine::MeshFilter>();
    animator.AddAnimations(*cache.GetCachedAnimations(key));
    animator.Play(0, true);
    return animator;
}

int RunFrameBakeTool(const std::vector<std::string>& arguments, const models::GameModel& game, std::ostream& out) {
    const std::string command = arguments.empty() ? "" : arguments[0];
    // The sizes count the command itself, so `bake FOLDER TOWER` has three. A wrong number falls
    // through to the usage text and status 2.
    if (command == "bake" && arguments.size() == 2) Bake(arguments[1], Utils::GetTowerProcessList(game), out);
    else if (command == "bake" && arguments.size() == 3) Bake(arguments[1], DisplaysNamed(game, arguments[2]), out);
    else if (command == "play" && arguments.size() == 4) Play(arguments[1], arguments[2], arguments[3]);
    else {
        out << kUsage;
        return 2;
    }
    return 0;
}

const char* FrameBakeUsage() { return kUsage; }

}  // namespace display

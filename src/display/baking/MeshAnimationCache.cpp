/*
 * Keeps flattened materials and baked clips in memory and in a folder, so that a tower baked once
 * can be played from its files. A tower's key leads through the lookup to a material id, and the
 * id to the atlas and its info, so several towers can share one material. AddFlattenedMaterial has
 * to run for a key before GetAnimations can bake it; SaveAnimations then writes what the bake left
 * in memory, and LoadAnimations brings it back. Degrade later drops frames from clips in memory,
 * one tower at a time, and leaves the files alone.
 */
#include "display/baking/MeshAnimationCache.h"

#include <algorithm>

#include "display/baking/MeshFiles.h"
#include "engine/Device.h"
#include "engine/assets/Texture.h"
#include "engine/objects/Stage.h"
#include "json/Json.h"
#include "player/files/Disk.h"
#include "util/Log.h"

namespace display {

namespace disk = player::disk;

// The mesh is left out here: SaveAnimations puts it into the .bytes file, and LoadAnimations joins
// the two again by counting frames.
void DescribeJson(json::Fields& f, MeshFrame& frame) {
    f.Key("normalizedTime", frame.normalizedTime);
    f.Key("normalizedCaptureTime", frame.normalizedCaptureTime);
    f.Key("type", frame.type);
    f.Key("aliasFrame", frame.aliasFrame);
}

// The dirty mark is not saved, as it only matters to animators while a clip is being thinned out.
void DescribeJson(json::Fields& f, MeshFrameClip& clip) {
    f.Key("name", clip.name);
    f.Key("duration", clip.duration);
    f.Key("priority", clip.priority);
    f.Key("interruptibleBehaviour", clip.interruptibleBehaviour);
    f.Key("forceSingleFrameAdvance", clip.forceSingleFrameAdvance);
    f.Key("hasImportantFrames", clip.hasImportantFrames);
    f.Key("frames", clip.frames);
}

namespace {

// Rectangles as one flat list, four numbers each: left, right, bottom, top. One from (1, 2) to (4,
// 6) is stored as 1, 4, 2, 6, so these are corners and not a width and height.
struct RectanglesSave {
    static constexpr std::size_t stride = 4, xMinOffset = 0, xMaxOffset = 1, yMinOffset = 2, yMaxOffset = 3;
    std::vector<float> flatRectangeData;

    void SetRectArray(std::span<const engine::Rect> rectangles) {
        flatRectangeData.clear();
        for (const engine::Rect& rect : rectangles)
            flatRectangeData.insert(flatRectangeData.end(), {rect.x, rect.Right(), rect.y, rect.Top()});
    }
    std::vector<engine::Rect> GetRectArray() const {
        std::vector<engine::Rect> rectangles;
        // Goes on only while a whole rectangle is left, so one to three spare numbers at the end
        // are ignored.
        for (std::span<const float> rest = flatRectangeData; rest.size() >= stride; rest = rest.subspan(stride)) {
            rectangles.push_back(
                engine::Rect::FromCorners({rest[xMinOffset], rest[yMinOffset]}, {rest[xMaxOffset], rest[yMaxOffset]}));
        }
        return rectangles;
    }
    void Describe(json::Fields& f) { FIELDS(flatRectangeData); }
};

// The form of a MaterialInfo in its .txt file; Of and ToMaterialInfo turn one into the other, with
// the rectangles flattened.
struct MaterialInfoSave {
    std::vector<std::string> textureNames;
    RectanglesSave rectangles;
    std::string id;

    static MaterialInfoSave Of(const MaterialInfo& info) {
        MaterialInfoSave save{.textureNames = info.textureNames, .id = info.id};
        save.rectangles.SetRectArray(info.rectangles);
        return save;
    }
    MaterialInfo ToMaterialInfo() const { return {id, textureNames, rectangles.GetRectArray()}; }
    void Describe(json::Fields& f) { FIELDS(textureNames, rectangles, id); }
};

struct VezadoMaterialLookupEntry {
    std::string vezadoId, textureId;
    void Describe(json::Fields& f) { FIELDS(vezadoId, textureId); }
};

void WriteText(const std::string& path, std::string_view text) {
    disk::MakeFolder(disk::FolderOf(path));
    disk::Replace(path, text);
}

}  // namespace

// ---- materials ------------------------------------------------------------------------------------------------------

std::string MeshAnimationCache::PathOf(std::string_view folder, const std::string& name,
                                       std::string_view extension) const {
    // Keys and ids become file names, and a slash in one would lead to a different folder.
    if (name.find('/') != name.npos) throw MeshFileError("'" + name + "' is no name for a file");
    return folder_ + "/" + std::string(folder) + "/" + name + std::string(extension);
}

void MeshAnimationCache::Initialise() {
    // A missing lookup file is no error: the cache starts out empty, as for a new folder.
    if (!hasInitialised_ && disk::Exists(LookupPath())) {
        for (const auto& [key, id] : json::Read<std::vector<VezadoMaterialLookupEntry>>(disk::Read(LookupPath()))) {
            vezadoMaterialLookup_[key] = id;
            const std::string text = disk::Read(PathOf(FlattenedMaterialsPath, id, ".txt"));
            materialInfo_[id] = json::Read<MaterialInfoSave>(text).ToMaterialInfo();
        }
    }
    // Set last, so that after a damaged file has thrown, the next call reads again instead of
    // going on with half a lookup.
    hasInitialised_ = true;
}

// Two steps, from key to id and from id to info; null if either is unknown. The info belongs to
// the cache.
const MaterialInfo* MeshAnimationCache::GetMaterialInfo(const std::string& key) {
    Initialise();
    const std::string* id = vezadoMaterialLookup_.Find(key);
    return id ? materialInfo_.Find(*id) : nullptr;
}

std::shared_ptr<engine::Material> MeshAnimationCache::GetCachedFlattenedMaterial(const std::string& key) const {
    const auto* known = materialCache_.Find(key);
    return known ? *known : nullptr;
}

// An atlas takes 16 MB, so none is read before it is asked for.
std::shared_ptr<engine::Material> MeshAnimationCache::GetCachedMaterial(const std::string& id) {
    if (const auto known = GetCachedFlattenedMaterial(id)) return known;
    const std::string path = PathOf(FlattenedMaterialsPath, id, ".png");
    // Nothing is remembered about a missing atlas, so a later call looks for the file again.
    if (!disk::Exists(path)) return nullptr;
    const std::string file = disk::Read(path);
    const auto atlas = engine::Texture::Decode(engine::Stage::Current().GetDevice(), id,
                                               {reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
    if (!atlas) throw MeshFileError(path + " is damaged");
    return materialCache_[id] = FlatteningUtils::MakeVezadoMaterialFromTexture(atlas);
}

std::shared_ptr<engine::Material> MeshAnimationCache::GetCachedFlattenedMaterialForVezado(const std::string& key) {
    const MaterialInfo* info = GetMaterialInfo(key);
    return info ? GetCachedMaterial(info->id) : nullptr;
}

void MeshAnimationCache::AddFlattenedMaterial(const std::string& key, MaterialFlattenerResult flattened) {
    // The lookup file is rewritten whole below, so the old entries have to be in memory first, or
    // they would be lost.
    Initialise();
    // A copy, because flattened.info is moved away before the id is used for the last time.
    const std::string id = flattened.info.id;
    WriteText(PathOf(FlattenedMaterialsPath, id, ".txt"), json::Write(MaterialInfoSave::Of(flattened.info)));
    engine::Stage::Current().GetDevice().SavePng(*flattened.material->mainTexture->InMemory(),
                                                 PathOf(FlattenedMaterialsPath, id, ".png"));
    materialCache_[id] = std::move(flattened.material);
    materialInfo_[id] = std::move(flattened.info);
    vezadoMaterialLookup_[key] = id;

    std::vector<VezadoMaterialLookupEntry> entries;
    for (const auto& [vezadoId, textureId] : vezadoMaterialLookup_) entries.push_back({vezadoId, textureId});
    // Written after the info and the atlas, so that a failure in between does not leave a new id
    // in the lookup without its files.
    WriteText(LookupPath(), json::Write(entries));
}

// ---- clips ----------------------------------------------------------------------------------------------------------

Task<MeshFrameClips> MeshAnimationCache::GetAnimations(BakeSubject subject, std::string cacheKey, int evenFrames) {
    // Clips in memory win over a new bake, whatever subject and evenFrames say. Clear the cache
    // first to bake a key again.
    if (const MeshFrameClips* cached = GetCachedAnimations(cacheKey)) co_return *cached;
    if (cacheKey.empty()) util::LogInformation("cacheKey is null. ");
    const MaterialInfo* info = GetMaterialInfo(cacheKey);
    if (!info) {
        util::LogError(
            "Cached material is null. You probably have not 'Dump GameModel and flatten materials and prefabs. This is "
            "bad, and the game will probably crash on iOS or just not work!");
        co_return MeshFrameClips();
    }
    if (info->id.empty()) util::LogInformation("materialInfo.id is null.");
    // Renderers that are null are dropped before the baker gets the subject, with one message for
    // each.
    for (auto gone = std::erase(subject.targetSkinnedMeshRenderers, nullptr); gone > 0; --gone)
        util::LogInformation("Renderer was null");

    // Fetched before the long bake, so a damaged atlas throws at once.
    const std::shared_ptr<engine::Material> flattenedMaterial = GetCachedMaterial(info->id);
    AnimationFrameBaker baker(std::move(subject), *info);
    baker.evenFrames = evenFrames;
    const MeshFrameClips clips = co_await baker.BakeAnimations();
    SetCachedAnimations(cacheKey, clips);
    // The same material is now found by the tower's key as well as by its id.
    materialCache_[cacheKey] = flattenedMaterial;
    co_return clips;
}

void MeshAnimationCache::SaveAnimations(const std::string& key) const {
    const MeshFrameClips* clips = GetCachedAnimations(key);
    if (!clips) throw MeshFileError("nothing was baked for " + key);
    std::vector<MeshSequence> meshes;
    // Clip by clip and frame by frame: LoadAnimations deals the meshes out in this same order.
    for (const std::shared_ptr<MeshFrameClip>& clip : *clips) {
        meshes.emplace_back();
        for (const MeshFrame& frame : clip->frames) meshes.back().push_back(frame.mesh);
    }
    MeshBinaryBulkSaver::SaveDense(PathOf(MeshFramesPath, key, ".bytes"), meshes);
    // Written second, because LoadAnimations takes this file as the sign that there is a bake.
    WriteText(PathOf(MeshFramesPath, key, ".txt"), json::Write(*clips));
}

bool MeshAnimationCache::LoadAnimations(const std::string& key) {
    const std::string path = PathOf(MeshFramesPath, key, ".txt");
    if (!disk::Exists(path)) return false;
    const MeshSequence meshes = MeshBinaryBulkLoader::LoadDenseBinaryMeshData(PathOf(MeshFramesPath, key, ".bytes"));
    MeshFrameClips clips;
    std::size_t count = 0;
    for (MeshFrameClip& clip : json::Read<std::vector<MeshFrameClip>>(disk::Read(path))) {
        for (MeshFrame& frame : clip.frames) {
            // Counting goes on past the last mesh, so the check below catches a difference either
            // way: 5 frames against 4 meshes ends with count 5 and throws.
            if (count < meshes.size()) frame.mesh = meshes[count];
            ++count;
        }
        clips.push_back(std::make_shared<MeshFrameClip>(std::move(clip)));
    }
    if (count != meshes.size()) throw MeshFileError(path + " counts other frames than its meshes");
    SetCachedAnimations(key, std::move(clips));
    return true;
}

// Empties the memory but keeps the lookup and the infos, since Initialise will not read them a
// second time.
void MeshAnimationCache::Clear() {
    StopAllRoutines();
    animationCache_ = {};
    materialCache_ = {};
    degradeQueue_.clear();
    // A stopped routine never reaches the line that resets this, and later calls to Degrade would
    // then wait for ever.
    isDegrading_ = false;
}

// ---- thinning out ---------------------------------------------------------------------------------------------------

void MeshAnimationCache::Degrade(std::string key) {
    // The flag is raised in the same step as it is tested. With A running, a call for B only joins
    // the queue, and RunDegrade starts it when A is done.
    if (std::exchange(isDegrading_, true)) degradeQueue_.push_back(std::move(key));
    else StartRoutine(RunDegrade(std::move(key)));
}

Routine MeshAnimationCache::RunDegrade(std::string key) {
    if (const MeshFrameClips* cached = GetCachedAnimations(key)) {
        // Loops over a copy of the list, whose shared pointers keep the clips alive if the cached
        // entry is replaced during a wait.
        for (const std::shared_ptr<MeshFrameClip>& clip : MeshFrameClips(*cached)) {
            DegradeClip(*clip);
            co_await async::Frames(2);  // every animator sees it dirty
            clip->dirty = false;
        }
        co_await async::NextFrame();
    } else {
        util::LogInformation("Error - calling degrade on a MeshAnimation set before it has been created!");
    }

    // Has to fall before the next call, which does nothing while a tower is still being thinned
    // out.
    isDegrading_ = false;
    RunQueuedDegrade();
}

void MeshAnimationCache::RunQueuedDegrade() {
    if (isDegrading_ || degradeQueue_.empty()) return;
    const std::string next = std::move(degradeQueue_.front());
    degradeQueue_.pop_front();
    Degrade(next);
    util::LogInformation("Degrading " + next);
}

// Keeps the first frame, every frame that is not Normal and, if the clip is dense enough, the odd
// ones. Ten Normal frames in one second pass, as 10 >= 5 and 10 >= 5 * 1, and leave 0, 1, 3, 5, 7
// and 9. The same ten over three seconds do not, as 10 < 15.
void MeshAnimationCache::DegradeClip(MeshFrameClip& clip) {
    constexpr int kLeastToHalve = 5;  // frames, and frames a second
    const int count = static_cast<int>(clip.frames.size());
    const bool isHalved = count >= kLeastToHalve && count >= kLeastToHalve * clip.duration;
    if (!isHalved && !clip.hasImportantFrames) return;

    std::vector<MeshFrame> kept;
    for (int i = 0; i < count; ++i) {
        MeshFrame frame = clip.frames[i];
        if (i != 0 && !(isHalved && i % 2 == 1) && frame.type == FrameType::Normal) continue;
        // The frames are counted anew, so an alias takes over the mesh that it meant.
        if (const int alias = std::exchange(frame.aliasFrame, -1); alias >= 0 && alias < count)
            frame.mesh = clip.frames[alias].mesh;
        kept.push_back(std::move(frame));
    }
    // Only a real loss of frames marks the clip, and a mark that is already there stays.
    clip.dirty |= std::ssize(kept) < count;
    clip.frames = std::move(kept);
}

}  // namespace display

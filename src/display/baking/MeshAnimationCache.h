#pragma once

#include <deque>

#include "display/baking/AnimationFrameBaker.h"
#include "util/OrderedMap.h"

namespace display {

// The baked clips and flattened materials of towers, by their keys. Its folder holds:
//
//     FlattenedMaterialsPath/ID.png, ID.txt    an atlas and its MaterialInfo
//     VezadoMaterialLookupPath.txt             which tower has which of them
//     MeshFramesPath/KEY.bytes, KEY.txt        the frames in the dense layout, and the clips that they belong to
//
// Damaged files throw: a MeshFileError, or the error of the JSON reader.
class MeshAnimationCache final : public async::Living {
public:
    static constexpr char FlattenedMaterialsPath[] = "CustomAnimation/Generated/FlattenedMaterials";
    static constexpr char VezadoMaterialLookupPath[] = "CustomAnimation/Generated/VezadoMaterialLookup";
    static constexpr char MeshFramesPath[] = "CustomAnimation/Generated/MeshFrames";

    explicit MeshAnimationCache(std::string folder) : folder_(std::move(folder)) {}
    ~MeshAnimationCache() override { Die(); }

    void Initialise();  // once; by itself when something is first asked
    const MaterialInfo* GetMaterialInfo(const std::string& key);
    std::shared_ptr<engine::Material> GetCachedMaterial(const std::string& id);  // null for none, as the next two
    std::shared_ptr<engine::Material> GetCachedFlattenedMaterial(const std::string& key) const;  // reads no file
    std::shared_ptr<engine::Material> GetCachedFlattenedMaterialForVezado(const std::string& key);
    void AddFlattenedMaterial(const std::string& key, MaterialFlattenerResult flattened);  // and writes its files

    // Bakes them unless it has them. None, with an error, for a tower whose materials were never flattened.
    Task<MeshFrameClips> GetAnimations(BakeSubject subject, std::string cacheKey, int evenFrames = 0);
    const MeshFrameClips* GetCachedAnimations(const std::string& key) const { return animationCache_.Find(key); }
    void SetCachedAnimations(const std::string& key, MeshFrameClips clips) { animationCache_[key] = std::move(clips); }
    bool HasBakedFrames(const std::string& key) const { return GetCachedAnimations(key); }
    void SaveAnimations(const std::string& key) const;
    bool LoadAnimations(const std::string& key);  // false if there are no files

    // What it holds in memory: materials by their ids and by the keys of the towers that it baked, clips by key.
    const auto& GetAllMaterials() const { return materialCache_; }
    const auto& GetAllAnimations() const { return animationCache_; }
    void Clear();

    // Thins out a tower's frames, a clip every two frames. One tower at a time: the others wait.
    void Degrade(std::string key);
    static void DegradeClip(MeshFrameClip& clip);

private:
    Routine RunDegrade(std::string key);
    void RunQueuedDegrade();
    std::string PathOf(std::string_view folder, const std::string& name, std::string_view extension) const;
    std::string LookupPath() const { return folder_ + "/" + VezadoMaterialLookupPath + ".txt"; }

    std::string folder_;
    util::OrderedMap<std::string, MeshFrameClips> animationCache_;
    util::OrderedMap<std::string, std::shared_ptr<engine::Material>> materialCache_;
    util::OrderedMap<std::string, MaterialInfo> materialInfo_;
    util::OrderedMap<std::string, std::string> vezadoMaterialLookup_;
    std::deque<std::string> degradeQueue_;
    bool isDegrading_ = false, hasInitialised_ = false;
};

}  // namespace display

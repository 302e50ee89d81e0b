#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "display/Forward.h"
#include "util/OrderedMap.h"

namespace models {
class GameModel;
}

// Which displays the baking tools take, and what they call them.
namespace display {

// The towers whose clips a PlayableAnimator plays.
class PlayablesAnimationWhitelist {
public:
    static void Init(const models::GameModel& game);  // only the first time
    static bool IsInBaseTowerWhiteList(std::string_view towerBaseID);
    static bool IsTowerNameInWhiteList(const models::GameModel& game, std::string_view key);

private:
    static inline std::vector<std::string> specificTowerWhitelist_;
};

namespace PowersWhitelist {
bool IsInFrameBakerWhitelist(std::string_view key);
}

namespace FlatteningBlacklist {
bool IsInTowerBlackList(std::string_view key);
}

namespace Utils {

// The last part of a display's path, without ".prefab". A look of ours is called "00" or "Craft", so below
// "Assets/Towers/" it is all that follows, with dashes: "DartVezado-00".
std::string GetVezadoKeyFromAssetPath(std::string_view path);
std::string DisplayPathToPrefabPath(std::string_view display);
std::string DisplayPathToResourcePath(std::string_view display);

std::vector<std::string> GetAdditionalTowerPaths();
std::vector<Text> GetTowerProcessList(const models::GameModel& game);  // each tower's once, then those of powers

// A short list in its place, for whoever works on one tower.
inline std::vector<Text> DebugProcessList;
void SetDebugProcessListByTower(const models::GameModel& game, std::string_view key);  // an unknown one: it stays
void SetDebugProcessListByTowerBaseID(const models::GameModel& game, std::string_view towerBaseID);

bool IsInNoFlattenHeirarchy(const Object& object);
Animator* GetAnimatorAboveInHeirarchy(const Object& object);  // or on it
Object* FindLodgroupRoot(const Object& start);                // above it, as the next
VistaDisplayNode* FindVistaDisplayNode(const Object& start);

}  // namespace Utils

// When the source of each display was last changed as it was baked, so that only changed ones are baked again. The
// file has two lines for each: its path, and that time.
class FileModifiedLookup {
public:
    using SourceOf = util::Delegate<std::string(Text displayPath)>;  // the file that it is made from
    FileModifiedLookup(std::string folder, SourceOf sourceOf);

    void Load();
    void Purge();
    bool CheckDirty(Text displayPath) const;
    void GenerateLookupDataFile(const std::vector<Text>& displayPaths);  // these are as of now; others stay

    std::string LookupTimestamp(Text displayPath) const;  // empty for none, as the next
    static std::string GetAssetModifiedTime(const std::string& path);
    std::string GetFileModifiedLookupPath() const { return folder_ + "/Resources/FileModifiedLookup.txt"; }

private:
    std::string folder_;
    SourceOf sourceOf_;
    util::OrderedMap<Text, std::string> lookup_;
};

}  // namespace display

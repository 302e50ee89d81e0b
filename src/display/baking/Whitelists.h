#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "display/Forward.h"

namespace models {
class GameModel;
}

// Which displays the baking tools take, and what they call them. The lists stand fixed: no match asks them, and a new
// tower needs no entry.
namespace display {

// The towers whose clips a PlayableAnimator plays.
class PlayablesAnimationWhitelist {
public:
    static void Init(const models::GameModel& game);  // only the first time
    static bool IsInBaseTowerWhiteList(std::string_view towerBaseID);
    static bool IsTowerNameInWhiteList(const models::GameModel& game, std::string_view key);

private:
    static inline std::vector<std::string> specificTowerWhitelist_;
    static inline bool isInitialised_ = false;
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

}  // namespace display

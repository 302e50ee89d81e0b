#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "authoring/cascade/SceneObject.h"
#include "models/game/SavedShots.h"

namespace authoring {

class UpgradePaths;

// What definitions take over from the picture that they show, so that an effect is never cut short.
struct AssetMeasure {
    float particleSeconds = 0;      // the longest that one of its emitters emits
    float particleLifeSeconds = 0;  // the same, until the last particle is gone
    float animationSeconds = 0;
};

// All authoring documents, read and expanded. The look-ups make their index when first used, so nothing may be added or
// removed after that.
class Project {
public:
    Project();
    ~Project();

    Refusals faults;
    // Nothing was left out while the documents were read. Else much of the rest would not find what it refers to.
    bool isWhole = false;
    std::vector<std::unique_ptr<SceneObject>> documents;
    std::map<std::string, AssetMeasure, std::less<>> measures;  // by the name of the asset
    // Of an asset's drawing from bottom to top, in units of the map. Only beams ask, and it takes drawing them.
    std::function<float(std::string_view assetName)> lengthOf;
    // A state of a tower, and the same upgrades applied in another order.
    std::vector<std::pair<SceneObject*, SceneObject*>> mustAgree;
    models::SavedShots savedShots;  // until there is game data to take them over

    // Objects of all documents, but none from inside a state.
    const std::vector<SceneObject*>& Named(std::string_view name);
    // The components on all active objects, in the order of the documents.
    const Items& All(std::string_view className);
    Items Everything() const;  // on inactive objects too
    UpgradePaths& Paths();
    AssetMeasure Measure(std::string_view assetName) const;

private:
    void Index(SceneObject& object);

    std::unordered_map<std::string_view, std::vector<SceneObject*>> byName_;
    std::unordered_map<const ItemClass*, Items> byClass_;
    std::unique_ptr<UpgradePaths> paths_;
};

}  // namespace authoring

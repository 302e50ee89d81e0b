#pragma once

#include "models/display/DisplayModels.h"

namespace models {

// Each key shows the asset "Overlay/" + key.
inline Dictionary<AssetPathModel> Overlays(std::initializer_list<Text> keys) {
    auto overlays = Dictionary<AssetPathModel>::Make();
    for (const Text key : keys) {
        const auto path = Make<AssetPathModel>(key, [&](AssetPathModel& m) { m.assetPath = Text("Overlay/") + key; });
        overlays.Set(key, path.Get());
    }
    return overlays;
}

}  // namespace models

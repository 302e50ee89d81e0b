/*
 * Accepts a saved match that names no version, one whose version is no newer than the running
 * game's, or one whose version the settings list in exactly the same text.
 */
#include <algorithm>

#include "player/GameContext.h"
#include "player/MapSaveDataModel.h"
#include "player/Version.h"
#include "player/settings/SkuSettings.h"

namespace player {

bool MapSaveDataModel::IsCompatible(const GameContext& context) const {
    if (gameVersion.IsNullOrEmpty()) return true;
    const std::optional<Version> written = Version::Parse(gameVersion);
    // Needed before the comparison: an empty optional is less than any version and would pass as
    // an old one.
    if (!written) return false;
    return written <= Version::Parse(context.GameVersion()) ||
           std::ranges::count(context.sku.Instance()->compatibleSave, gameVersion.View()) > 0;
}

}  // namespace player

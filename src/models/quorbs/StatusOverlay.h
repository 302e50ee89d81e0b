#pragma once

#include "models/core/Collections.h"

namespace models {

class AssetPathModel;
class QuorbModel;

// The overlay for a unit's overlayClass, or null. Those of growing units have "Regrow" at the end of their key; what
// counts as growing is up to the effect.
const AssetPathModel* FindOverlay(const QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, bool isGrowing);

// Makes a status effect visible on a unit's mutated copy: adds a display with the unit's overlay, if there is one.
void ShowOverlay(QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, bool isGrowing, Text displayName,
                 int layer = 1);

}  // namespace models

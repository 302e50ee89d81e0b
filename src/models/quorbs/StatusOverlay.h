#pragma once

#include "models/core/Collections.h"

namespace models {

class AssetPathModel;
class QuorbModel;

// Makes a status effect visible on a unit's mutated copy: adds a display with the overlay for the unit's overlayClass, if there
// is one. Overlays of growing units have "Regrow" at the end of their key; what counts as growing is up to the effect.
void ShowOverlay(QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, bool isGrowing, Text displayName, int layer = 1);

}  // namespace models

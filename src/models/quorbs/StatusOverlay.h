#pragma once

#include "models/core/Collections.h"

namespace models {

class AssetPathModel;
class QuorbModel;

// Makes a status effect visible on a unit's mutated copy: adds a display with the unit's overlay, if there is one.
// Overlays go by overlayClass, with "Regrow" at the end for growing units; what counts as growing is up to the effect.
void ShowOverlay(QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, bool isGrowing, Text displayName,
                 int layer = 1);

// The same for effects that may lie on a unit several times: a unit that shows this overlay already stays as it is.
// Here a unit grows when it has the behaviour, whatever its flag says.
void ShowOverlayOnce(QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, int layer);

}  // namespace models

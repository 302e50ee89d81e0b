#pragma once

#include "models/core/Collections.h"

namespace models {

class AssetPathModel;
class QuorbModel;

// Shows a status effect on a unit: gives its definition the picture that the effect has for the unit's overlayClass,
// with "Regrow" behind the class if it grows. The caller says whether it does.
void ShowOverlay(QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, bool isGrowing, Text displayName,
                 int layer = 1);

// The same for effects that a unit may have several times: it shows the picture once. Here a unit grows if it has a
// GrowModel, whatever isGrow says.
void ShowOverlayOnce(QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, int layer);

}  // namespace models

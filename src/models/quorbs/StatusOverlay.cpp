#include "models/quorbs/StatusOverlay.h"

#include "models/display/DisplayModels.h"
#include "models/quorbs/QuorbModel.h"

namespace models {

const AssetPathModel* FindOverlay(const QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, bool isGrowing) {
    return overlays.Find(isGrowing ? quorb.overlayClass + "Regrow" : quorb.overlayClass);
}

void ShowOverlay(QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, bool isGrowing, Text displayName,
                 int layer) {
    const AssetPathModel* overlay = FindOverlay(quorb, overlays, isGrowing);
    if (!overlay) return;
    const Ref<DisplayModel> display =
        Make<DisplayModel>(displayName ? displayName : overlay->assetPath + "Display", [&](DisplayModel& m) {
            m.display = overlay->assetPath;
            m.layer = layer;
        });
    quorb.behaviors = quorb.behaviors.With(display.Get());  // no child: walks don't reach it
}

}  // namespace models

/*
 * Adds the picture of a status effect to a unit's definition as a DisplayModel among its
 * behaviours. Both functions find the picture by the unit's overlay class and do nothing if the
 * effect has none for it. ShowOverlayOnce first looks for a display of the same name and leaves
 * the adding to ShowOverlay.
 */
#include "models/quorbs/StatusOverlay.h"

#include "models/display/DisplayModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"

namespace models {
namespace {

const AssetPathModel* FindOverlay(const QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, bool isGrowing) {
    return overlays.Find(isGrowing ? quorb.overlayClass + "Regrow" : quorb.overlayClass);
}

}  // namespace

void ShowOverlay(QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, bool isGrowing, Text displayName,
                 int layer) {
    const AssetPathModel* overlay = FindOverlay(quorb, overlays, isGrowing);
    if (!overlay) return;
    // Without a displayName the name comes from the asset path, and ShowOverlayOnce relies on that
    // to recognise the picture.
    const Ref<DisplayModel> display =
        Make<DisplayModel>(displayName ? displayName : overlay->assetPath + "Display", [&](DisplayModel& m) {
            m.display = overlay->assetPath;
            m.layer = layer;
        });
    quorb.behaviors = AddElementToArray(quorb.behaviors, display);  // no child: walks don't reach it
}

void ShowOverlayOnce(QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays, int layer) {
    const bool isGrowing = quorb.GetChild<GrowModel>();
    const AssetPathModel* overlay = FindOverlay(quorb, overlays, isGrowing);
    if (!overlay) return;
    // This has to match the name that ShowOverlay's display gets by default, type prefix included:
    // path "A" is looked for as "DisplayModel_ADisplay". If the two drift apart, the picture is
    // added again with every call.
    const Text shown = Text("DisplayModel_") + overlay->assetPath + "Display";
    for (const Model* behavior : quorb.behaviors) {
        if (behavior->Is<DisplayModel>() && behavior->name == shown) return;
    }
    ShowOverlay(quorb, overlays, isGrowing, nullptr, layer);
}

}  // namespace models

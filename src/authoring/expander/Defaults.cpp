#include <fmt/core.h>

#include <algorithm>

#include "authoring/components/Conversions.h"
#include "authoring/expander/Expander.h"

namespace authoring {
namespace {

// Where a Vezado holds its tool. Without a marker shots would leave its feet and fly beside the aim.
constexpr Vector3 kUsualEject{0, 7, 4};

void PrepareUnit(CascadingItem& unit) {
    unit.StateIfNot("baseId", unit.object.name);
    auto& children = unit.object.children;
    if (unit.object.Child("Look")) return;
    unit.object.AddChild("Look").asset = Text("Quorbs/") + unit.object.name;
    std::rotate(children.begin(), children.end() - 1, children.end());  // the first child is what is drawn
}

void GiveLooks(CascadingItem& tower) {
    // Values cannot be worked out yet; the name and the tiers that the expander states say enough.
    const bool isHero = tower.object.Get("Hero");
    const std::string_view name = tower.object.name;
    Tiers tiers{};
    if (isHero) tiers[0] = std::atoi(tower.GetExpression("tiers").text.CString());
    else if (const std::size_t dash = name.rfind('-'); dash != name.npos && dash + 4 == name.size())
        tiers = {name[dash + 1] - '0', name[dash + 2] - '0', name[dash + 3] - '0'};

    const std::string look = fmt::format("{}/{}", tower.GetExpression("baseId").text.View(), LookOf(tiers, isHero));
    if (!FindGraphic(tower.object)) tower.StateIfNot("display", "Towers/" + look);
    for (const char* picture : {"portrait", "icon", "instaIcon"}) tower.StateIfNot(picture, "Portraits/" + look);
    for (CascadingItem* craft : tower.object.GetComponentsInImediateChildren("AirUnit"))
        if (!craft->object.asset) craft->object.asset = "Towers/" + look + "/Craft";
}

void GiveAsset(SceneObject& object, const char* folder) {
    if (!object.asset) object.asset = Text(folder) + object.name;
}

}  // namespace

void Prepare(CascadingItem& item) {
    if (item.Is("Quorb")) PrepareUnit(item);
    if (!item.Is("Tower")) return;
    item.StateIfNot("baseId", item.object.name);
    if (EjectMarkerOf(item)) return;
    SceneObject* markers = item.object.Child("Markers");
    (markers ? *markers : item.object.AddChild("Markers")).AddChild("Eject").position = kUsualEject;
}

void GiveDefaults(CascadingItem& item) {
    const Text name = item.object.name;
    if (item.Is("Tower")) GiveLooks(item);
    else if (item.Is("Quorb")) item.StateIfNot("iconObject", Text("Portraits/Quorbs/") + name);
    else if (item.Is("Ability")) item.StateIfNot("displayName", name);
    else if (item.Is("Power")) item.StateIfNot("icon", Text("Icons/Powers/") + name);
    else if (item.Is("Knowledge")) GiveAsset(item.object, "Icons/Knowledge/");
    else if (item.Is("StoreProduct")) GiveAsset(item.object, "Icons/Products/");
    else if (item.type.name == "RotateToTarget") item.StateIfNot("useThrowMarkerHeight", "true");
}

}  // namespace authoring

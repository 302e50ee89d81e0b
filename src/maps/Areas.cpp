#include "maps/Areas.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/objects/Describe.h"
#include "engine/xml/Xml.h"
#include "maps/PointSources.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace models {
ENUM_NAMES(AreaType, track, water, land, unplaceable)
}

namespace maps {
namespace {

using models::AreaModel;
using models::RemoveableModel;

std::optional<float> NumberOrNothing(std::string_view text) {
    const std::optional<float> number = util::ParseNumber<float>(text);
    return number && std::isfinite(*number) ? number : std::nullopt;
}

std::optional<bool> FlagOrNothing(std::string_view text) {
    const std::string lower = util::ToLower(text);
    const std::vector<std::string_view> words = engine::xml::Words(lower);
    if (words.size() != 1 || (words[0] != "true" && words[0] != "false")) return {};
    return words[0] == "true";
}

}  // namespace

DEFINE_COMPONENT(BaseArea) { FIELDS(type); }

DEFINE_COMPONENT(Area) {
    FIELDS(type, renderHeightOffset, filterInTowerSizes, filterOutSpecificTowers, isBlocker, isDisabled);
}

std::vector<Vector3> Area::Points() {
    const PointSource* source = Get<PointSource>();
    std::optional<PointSource::Points> points = source ? source->GetPoints() : std::nullopt;
    if (!points) {
        util::LogError(fmt::format("Area {}, name:{}",
                                   source ? "PointSource returned null points" : "has no PointSource",
                                   GetObject().name.View()));
        return {};
    }
    for (Vector3& point : *points) point = point.ToSimulationSpace(true);
    height_ = points->empty() ? 0 : points->front().z;
    return *points;
}

Ref<util::Polygon> Area::GetPolygon() {
    std::vector<Vector2> corners;
    for (const Vector3& point : Points()) corners.push_back(point.ToVector2());
    return corners.empty() ? nullptr : new util::Polygon(std::move(corners));
}

std::vector<Vector3> Area::NodePositions() const {
    const PointSource* source = Get<PointSource>();
    return source ? source->NodePositions() : std::vector<Vector3>{};
}

Ref<AreaModel> Area::MakeDef(int id) {
    const Ref<util::Polygon> polygon = GetPolygon();
    if (!polygon) return nullptr;
    return models::Make<AreaModel>(GetObject().name, [&](AreaModel& m) {
        m.id = id;
        m.polygon = polygon;
        m.height = Height();
        m.type = type;
        m.renderHeightOffset = renderHeightOffset;
        m.filterInTowerSizes = ToValueArray(util::CommaSeperatedListToStringArray(filterInTowerSizes));
        m.filterOutSpecificTowers = ToValueArray(util::CommaSeperatedListToStringArray(filterOutSpecificTowers));
        m.isBlocker = isBlocker;
        m.isDisabled = isDisabled;
    });
}

DEFINE_COMPONENT(Removeable) {
    OPTIONAL_FIELDS(removeableObject);
    FIELDS(isActive, menuName, menuDescription, removealCost, defaultTerrianType, denySellIfStackedTowers, destroyArea,
           textKey, modPathId, modPathQuorbHeightOffset, modPathRozuHeightOffset, modPathQuorbScale, modPathRozuScale,
           modPathQuorbInvulnerabilitySet, modPathRozuInvulnerabilitySet);
}

Ref<RemoveableModel> Removeable::Def() {
    if (def_) return def_;
    const Text name = removeableObject ? removeableObject->name : GetObject().name;
    def_ = models::Make<RemoveableModel>(name, [&](RemoveableModel& m) {
        m.objecName = name;
        m.isActive = isActive;
        m.defaultType = defaultTerrianType;
        m.removealCost = removealCost;
        m.menuName = menuName;
        m.menuDescription = menuDescription;
        m.textKey = textKey;
        m.position = GetCenterPoint();
        m.denySellIfStackedTowers = denySellIfStackedTowers;
        m.destroyArea = destroyArea;
        m.modPathId = modPathId;
        m.modPathQuorbHeightOffset = NumberOrNothing(modPathQuorbHeightOffset);
        m.modPathRozuHeightOffset = NumberOrNothing(modPathRozuHeightOffset);
        m.modPathQuorbScale = NumberOrNothing(modPathQuorbScale);
        m.modPathRozuScale = NumberOrNothing(modPathRozuScale);
        m.modPathQuorbInvulnerability = FlagOrNothing(modPathQuorbInvulnerabilitySet);
        m.modPathRozuInvulnerability = FlagOrNothing(modPathRozuInvulnerabilitySet);
    });
    return def_;
}

Vector3 Removeable::GetCenterPoint() const {
    std::vector<Vector3> nodes;
    for (const Area* area : GetObject().FindAllBelow<Area>())
        std::ranges::copy(area->NodePositions(), std::back_inserter(nodes));
    return MiddleOf(nodes, GetObject()).ToSimulationSpace(false);
}

Vector3 MiddleOf(const std::vector<Vector3>& points, const Object& owner) {
    if (points.empty()) {
        util::LogError(MapError(owner, "it has no area with nodes, so its own position stands in").what());
        return owner.WorldPosition();
    }
    Vector3 sum = Vector3::zero;
    for (const Vector3& point : points) sum = sum + point;
    const auto count = static_cast<float>(points.size());
    return {sum.x / count, sum.y / count, sum.z / count};
}

}  // namespace maps

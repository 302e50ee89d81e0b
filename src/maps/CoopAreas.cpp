#include "maps/CoopAreas.h"

#include <fmt/format.h>

#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "maps/Map.h"
#include "maps/PointSources.h"
#include "models/display/DisplayModels.h"
#include "util/Log.h"

namespace models {
ENUM_NAMES(AreaLayoutType, PLAYERS_2, PLAYERS_4, FREE_FOR_ALL, NOT_CO_OP)
}

namespace maps {

ENUM_NAMES(Player, P1, P2, P3, P4)

namespace {

using models::Make;

class CoopAreaMark : public Component {
public:
    COMPONENT(CoopAreaMark, Component)
};

DEFINE_COMPONENT(CoopAreaMark) {}

Vector2 PlaceOnMap(const Object& object) { return object.WorldPosition().ToSimulationSpace(false).ToVector2(); }

Ref<models::CoopAreaWhiteLineModel> WhiteLineOf(const Object& display) {
    const Object* line = engine::VistaHelpers::FindObject(display, "WhiteLineUi");
    if (!line) throw MapError(display, "there is no WhiteLineUi below it");
    return Make<models::CoopAreaWhiteLineModel>("", [&](auto& m) {
        m.display = DisplayOf("WhiteLinesDisplay", display);
        m.displayPath = display.Path();
        m.position = PlaceOnMap(*line);
        m.rotation = line->WorldRotation().EulerAngles().y;
    });
}

}  // namespace

DEFINE_COMPONENT(CoopArea) { FIELDS(player); }

std::vector<Vector3> CoopArea::Points() const {
    const PointSource* source = GetObject().FindBelow<PointSource>();
    std::optional<PointSource::Points> points = source ? source->GetPoints() : std::nullopt;
    if (!points || points->empty()) throw MapError(GetObject(), "it has no points");
    for (Vector3& point : *points) point = point.ToSimulationSpace(false);
    return *points;
}

Ref<util::Polygon> CoopArea::GetPolygon() const {
    std::vector<Vector2> corners;
    for (const Vector3& point : Points()) corners.insert(corners.begin(), point.ToVector2());
    return new util::Polygon(std::move(corners));
}

Ref<models::CoopAreaModel> CoopArea::Def() const {
    const CoopAreaMark* mark = GetObject().FindBelow<CoopAreaMark>();
    if (!mark) throw MapError(GetObject(), "there is no CoopAreaMark below it");
    return Make<models::CoopAreaModel>("", [&](auto& m) {
        m.areaIndex = GetPlayerIndex();
        m.polygon = GetPolygon();
        m.marker = PlaceOnMap(mark->GetObject());
    });
}

DEFINE_COMPONENT(CoopAreaLayout) {
    FIELDS(layout);
    OPTIONAL_FIELDS(whiteLineDisplays);
}

Ref<models::CoopAreaLayoutModel> CoopAreaLayout::Def() const {
    std::vector<Ref<models::CoopAreaModel>> areas;
    for (const CoopArea* area : GetObject().FindAllBelow<CoopArea>()) areas.push_back(area->Def());
    std::vector<Ref<models::CoopAreaWhiteLineModel>> lines;
    for (const Weak<Object>& line : whiteLineDisplays) lines.push_back(WhiteLineOf(Required(line, *this, "a line")));
    return Make<models::CoopAreaLayoutModel>("", [&](auto& m) {
        m.areaModels = ToArray(areas);
        m.whitelineModels = ToArray(lines);
        m.areaLayoutType = layout;
    });
}

DEFINE_COMPONENT(CoopAreaDivisionType) { FIELDS(divisionType); }

std::vector<CoopAreaLayout*> GetCoopAreaLayoutsForDivision(const Object& coopLayouts, Text division) {
    for (const CoopAreaDivisionType* group : coopLayouts.FindAllBelow<CoopAreaDivisionType>()) {
        if (group->divisionType == division) return group->GetObject().FindAllBelow<CoopAreaLayout>();
    }
    util::LogError(fmt::format("No coop layout in the prefab for division type: {}", division.View()));
    return {};
}

}  // namespace maps

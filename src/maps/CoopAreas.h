#pragma once

#include "maps/Definitions.h"
#include "models/maps/MapModels.h"

// How players share a map. The divisions are the same on all maps, and stand in content/maps/MapSet.xml.
namespace maps {

enum class Player : std::uint8_t { P1, P2, P3, P4 };

// One player's ground: the point source on or below it, and a CoopAreaMark below it where his marker stands.
class CoopArea : public Component {
public:
    COMPONENT(CoopArea, Component)

    std::vector<Vector3> Points() const;
    Ref<util::Polygon> GetPolygon() const;
    int GetPlayerIndex() const { return static_cast<int>(player); }
    Ref<models::CoopAreaModel> Def() const;

private:
    Player player = Player::P1;
};

// The areas below it, for one number of players.
class CoopAreaLayout : public Component {
public:
    COMPONENT(CoopAreaLayout, Component)
    Ref<models::CoopAreaLayoutModel> Def() const;

    models::AreaLayoutType layout = models::AreaLayoutType::PLAYERS_2;
    std::vector<Weak<Object>> whiteLineDisplays;  // each with a "WhiteLineUi" below it, which gives place and turn
};

class CoopAreaDivisionType : public Component {
public:
    COMPONENT(CoopAreaDivisionType, Component)
    Text divisionType;
};

// The layouts of the first such division below `coopLayouts`. That there is none is logged.
std::vector<CoopAreaLayout*> GetCoopAreaLayoutsForDivision(const Object& coopLayouts, Text division);

}  // namespace maps

#pragma once

#include <optional>

#include "util/Vectors.h"

namespace bridge {
class VistaToSimulation;
}

namespace models {
class TowerModel;
}

namespace headless {

// Where a sensible player would put the tower: where it sees the most road, and rather road that few others see.
// A farm goes where it is least in the way. With a `neighbour`, close enough to that place for either to help the
// other. None when it can stand nowhere.
std::optional<util::Vector2> FindBestSpot(const bridge::VistaToSimulation& match, models::TowerModel& tower,
                                          std::optional<util::Vector2> neighbour = {});

// Aircraft, mortars and snipers.
bool ReachesTheWholeMap(const models::TowerModel& tower);

// The place on the road with the most road around it.
util::Vector2 FindBusiestRoad(const bridge::VistaToSimulation& match);

}  // namespace headless

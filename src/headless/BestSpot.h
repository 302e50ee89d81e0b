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
// None when it can stand nowhere.
std::optional<util::Vector2> FindBestSpot(const bridge::VistaToSimulation& match, models::TowerModel& tower);

}  // namespace headless

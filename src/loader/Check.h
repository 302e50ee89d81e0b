#pragma once

#include <string>
#include <vector>

namespace models {
class GameModel;
class MapModel;
}  // namespace models
namespace loader {

// Whether a match can be played on this data. Each fault is a line that begins with its place as `gamedata dump` writes
// it, "towers[Dart].behaviors[0].weapons[0].emission is absent"; sound data has none. After twenty it stops.
//
// What a single field must hold is marked in its class's Describe. Beside that: no gaps in collections, finite numbers,
// behaviours in the kind of definition that they act on, no circles, nothing that multiplies without measure.
std::vector<std::string> CheckGameData(const models::GameModel& game);
std::vector<std::string> CheckMap(const models::MapModel& map);

// GameDataError with the first fault, if there is one.
void RequireSound(const models::GameModel& game);

}  // namespace loader

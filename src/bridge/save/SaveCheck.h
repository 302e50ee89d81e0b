#pragma once

#include <stdexcept>

namespace models {
class GameModel;
}
namespace player {
struct MapSaveDataModel;
}

namespace bridge {

// A saved match makes no sense. One line that says where and why: "placedTowers[3].worth: -5 is below 0".
class SaveError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Throws SaveError unless the record can be restored from beginning to end. Towers and shots that the game data no
// longer has are no error: restoring leaves them out.
void CheckSaveData(const player::MapSaveDataModel& record, const models::GameModel& game);

}  // namespace bridge

#pragma once

#include <span>
#include <string_view>

#include "bridge/save/NumberFormat.h"
#include "models/game/SaveData.h"

namespace simulation {
class Tower;
}

// What the behaviours of a tower keep in a saved match. One table has every key, with its format, how it is taken from
// a tower and how it is put back.
namespace bridge {

class TowerToSimulation;
class VistaToSimulation;

// Other towers are named by their ids, if they are among `savedIds` (ascending).
models::MetaData WriteTowerKeys(const TowerToSimulation& tower, const VistaToSimulation& bridge,
                                std::span<const int> savedIds);

// In this order. A key for a behaviour that the tower lacks is ignored; a behaviour without its key stays as it is.
enum class KeyStage {
    Sacrifices,       // they decide which behaviours there are
    SecondSacrifice,  // only for a temple that has just been raised to a true one
    Own,
    OtherTowers,  // once all of them stand
};
void ReadTowerKeys(simulation::Tower& tower, const models::MetaData& data, KeyStage stage);

// Null for a key that holds no numbers, and for all that the table does not name: those of abilities are among them.
const NumberFormat* FormatOfTowerKey(std::string_view key);
inline constexpr NumberFormat kCooldownFormat{0, kMostSavedAmount};  // seconds, under the ability's display name

}  // namespace bridge

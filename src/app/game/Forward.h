#pragma once

#include <memory>

#include "app/Names.h"

namespace bridge {
class AbilityToSimulation;
class NetworkedVistaToSimulation;
class Selectable;
class TowerToSimulation;
class VistaToSimulation;
}  // namespace bridge

namespace models {
class PowerModel;
class TowerModel;
}  // namespace models

namespace app {

using TowerHandle = std::shared_ptr<bridge::TowerToSimulation>;
using SelectableHandle = std::shared_ptr<bridge::Selectable>;

class CustomInput;
class Hotkeys;
class InGame;
class InputManager;

// The door into the running match. Throws async::Gone outside one; InGame::Simulation() is null then.
bridge::VistaToSimulation& Bridge();

}  // namespace app

#pragma once

#include "authoring/cascade/CascadingItem.h"

namespace models {
class GameModel;
}

// Each refuses or reports in the project's faults, and goes on to the end. All run after the export.
namespace authoring {

// What would build, but not do what was meant. No game data is written while one of these is refused.
void CheckStructure(Project& project);
void CheckUnitsAndDamageTypes(Project& project);

}  // namespace authoring

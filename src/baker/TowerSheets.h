#pragma once

#include <string>
#include <string_view>

#include "engine/xml/Xml.h"

namespace baker {

// Fills in what the sheet of a tower leaves to game/towers/TOWER.xml. An element with data-follows="set" gets the
// colour of the tower's set. A sign with data-follows="hat 2" comes to suit the second upgrade of the path that is
// drawn as hats.
void FollowTower(engine::xml::Node& sheet, const std::string& contentFolder, std::string_view tower);

}  // namespace baker

#pragma once

#include "models/display/DisplayModels.h"
#include "util/Text.h"

namespace simulation {

using namespace models;
using namespace util;

class Simulation;

// A sound of a tower; of those in one group only one plays at a time. None when the definition has none.
void PlayTowerSound(Simulation& sim, const SoundModel* sound, Text group);

// Some sounds have a short form for a match that runs fast.
const SoundModel* SoundForSpeed(Simulation& sim, const SoundModel* sound, const SoundModel* shortSound);

}  // namespace simulation

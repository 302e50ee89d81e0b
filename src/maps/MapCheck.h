#pragma once

namespace engine::xml {
class Faults;
}

namespace maps {

// Loads every map of the current stage's documents, and names what would spoil a match on it: whatever the loader
// refuses or logs, tracks that lead nowhere or can be built on, no room for a tower, a group that cannot be unlocked.
// With assets, missing music too.
void CheckMaps(engine::xml::Faults& faults);

}  // namespace maps

#pragma once

#include <array>

#include "authoring/cascade/CascadingItem.h"

namespace authoring {

using Tiers = std::array<int, 3>;

// As the tower states them, else from its name: a hero's ends in its level, another's holds a digit for each path.
Tiers GetTiers(CascadingItem& tower);
int GetTier(const Tiers& tiers);
int GetNumberOfPathsUsed(const Tiers& tiers);

// Switches off what the disablers on and below an object name, for as long as it lives.
class Disabling {
public:
    explicit Disabling(const SceneObject& object);
    ~Disabling();
    Disabling(const Disabling&) = delete;
    Disabling& operator=(const Disabling&) = delete;

private:
    Items disabled_;
};

}  // namespace authoring

#pragma once

#include "simulation/core/RootBehavior.h"

namespace models {
class HeroModel;
}

namespace simulation {

class Tower;

// Makes a tower a hero: it earns experience and rises in level.
class Hero final : public RootBehavior {
public:
    RUNS(Hero, RootBehavior, HeroModel)

    Tower* tower = nullptr;

    void AddXp(float) {}

    void OnInitialise();
};

}  // namespace simulation

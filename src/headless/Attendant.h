#pragma once

#include <optional>
#include <vector>

#include "bridge/VistaToSimulation.h"

namespace headless {

// What an attentive player does beside building, without any cunning: he picks up what lies about, empties his banks
// between rounds, points his mortars at the road, and uses an ability when its tower is in the thick of a fight.
class Attendant {
public:
    explicit Attendant(bridge::VistaToSimulation& match) : match_(match) {}

    std::optional<std::vector<util::Text>> onlyAbilities;  // by their display names; without a list he uses all
    util::Event<const bridge::TowerToSimulation&, const bridge::AbilityToSimulation&> OnAbility;

    void Step();  // after each tick

private:
    void PickUpDrops();
    void Aim(const bridge::TowerToSimulation& tower);
    void UseAbilities(const bridge::TowerToSimulation& tower);
    bool IsInTheThickOfIt(const bridge::TowerToSimulation& tower);
    float HealthInRangeOf(const bridge::TowerToSimulation& tower) const;
    int DearestOf(const std::vector<int>& towerIds) const;

    bridge::VistaToSimulation& match_;
    std::vector<int> aimed_;                 // towers
    util::OrderedMap<int, float> heaviest_;  // the most health that each tower has had in range of late
    bool isPointing_ = false;
};

}  // namespace headless

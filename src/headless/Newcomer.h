#pragma once

#include <vector>

#include "bridge/VistaToSimulation.h"
#include "simulation/match/Xp.h"

namespace headless {

using util::Text;

// What a new profile has unlocked by the experience of its first match. It begins with the first tower and the first
// hero of the shop, and spends what it earns on whatever it is asked for.
class Newcomer {
public:
    explicit Newcomer(bridge::VistaToSimulation& match);

    // Whether he has it or could unlock it now.
    bool MayHave(const models::TowerModel& tower);
    bool MayHave(const models::TowerModel& tower, Text upgrade);
    // Each says whether he has it now.
    bool UnlockTower(const models::TowerModel& tower);
    bool UnlockUpgrade(const models::TowerModel& tower, Text upgrade);

private:
    void TakeExperience();
    bool Has(Text name) const;

    bridge::VistaToSimulation& match_;
    simulation::Xp xp_;  // of the towers, what is not spent yet
    int ranksTaken_ = 0;
    std::vector<Text> choices_;  // a tower set for each tower that he may still pick
    std::vector<Text> unlocked_;
};

}  // namespace headless

#pragma once

#include <vector>

#include "app/game/Forward.h"
#include "simulation/towers/BuffQuery.h"

namespace simulation {
struct PlacementQuery;
}

namespace app {

// Adds a buff to those that are known, in which each kind stands once with the number of its stacks.
void GroupBuff(std::vector<simulation::BuffQuery>& groups, const simulation::BuffQuery& buff);

class BuffIcon;

// Bottle caps over a tower: the buffs that it has, or would have where it is about to be placed.
class BuffIndicatorUi final : public Component {
public:
    COMPONENT(BuffIndicatorUi, Component)
    static inline Weak<BuffIndicatorUi> instance;

    BuffIndicatorUi();
    ~BuffIndicatorUi() override;

    // Also highlights the towers that would give them, until the next call or ClearBuffHighlightUI.
    void Show(const simulation::PlacementQuery& placementQuery, const models::TowerModel& towerModel);
    void UpdatePlacedTowerBuffs(const bridge::TowerToSimulation* tower);
    void ClearBuffHighlightUI();
    void Hide();

private:
    void OnWake() override;
    void AddIcon(Text iconName, Text buffName, Text modelName);
    void ShowGroups(Vector3 position);

    std::vector<Weak<BuffIcon>> allBuffIcons;
    std::vector<TowerHandle> towersBuffingThisTower;
    std::vector<simulation::BuffQuery> groups_;

    Weak<Object> buffsUi, icons, buffPrefab;
    std::string iconFolder;  // of the sprites, which are named as the icons are
};

}  // namespace app

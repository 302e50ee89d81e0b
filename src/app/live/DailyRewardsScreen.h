#pragma once

#include <memory>

#include "app/Names.h"

namespace player {
class BaseLoot;
}

namespace app {

// The calendar of the daily chest: the reward taken last, and those of the days to come.
class DailyRewardsScreen final : public Component {
public:
    COMPONENT(DailyRewardsScreen, Component)
    using Loot = std::shared_ptr<const player::BaseLoot>;

    void Show(Loot claimedLootItem);  // what the chest has just given; none if it was empty
    void ShowInfo(const player::BaseLoot& loot);

private:
    Weak<Object> todayTemplate, laterTemplate, lootContainer;
    Weak<Label> rewardInfo;
};

}  // namespace app

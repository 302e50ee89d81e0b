#pragma once

#include <memory>

#include "app/Names.h"
#include "widgets/screens/HandedScreen.h"

namespace player {
class BaseLoot;
class LootSet;
}  // namespace player

namespace widgets {
class TowerImageLoader;
}

namespace app {

class LootPanel;
class UiScreen;

// What the chest holds on a day, counted as ProfileModel::dailyRewardIndex is. It may be -1, the day before the first.
player::LootSet DailyRewardOf(std::int64_t day);

// The calendar of the daily chest: the reward taken last, and those of the days to come.
class DailyRewardsScreen final : public HandedScreen {
public:
    COMPONENT(DailyRewardsScreen, HandedScreen)
    using Loot = std::shared_ptr<const player::BaseLoot>;

    static void OpenFrom(UiScreen& closing, Loot claimedLootItem);
    void Show(Loot claimedLootItem);  // what the chest has just given; none if it was empty
    void ShowInfo(const player::BaseLoot& loot);

private:
    Weak<Object> todayTemplate, laterTemplate, lootContainer;
    Weak<Label> rewardInfo;
};

// The chest held a packet with a question mark: the towers pass by, and it stops at the one that was drawn.
class RollInstaVezadoScreen final : public HandedScreen {
public:
    COMPONENT(RollInstaVezadoScreen, HandedScreen)

    void Show(const player::LootSet& lootSet);  // which has been granted, and is not empty
    void Close();

private:
    Routine Roll();

    DailyRewardsScreen::Loot lootItem;
    Weak<LootPanel> lootPanel;
    Weak<Label> rewardInfo;
    Weak<widgets::TowerImageLoader> passingTower;
    Weak<Animator> looks;  // its bool "Landed" shows the loot
    int rollSteps = 14;
    float firstStepSeconds = 0.05f, slowing = 1.15f;  // each step takes so many times as long as the one before
};

}  // namespace app

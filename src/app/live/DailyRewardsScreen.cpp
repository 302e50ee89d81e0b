/*
 * Shows the daily chest's calendar, and the roll of towers that can come before it. The rewards
 * come from a list in the settings that repeats endlessly, indexed by day through DailyRewardOf.
 * Show makes one leaf for the reward taken last and one for each of the days that follow, and a
 * tap on a leaf puts its title in the shared info text. The roll screen holds on to the granted
 * loot and passes it to the calendar when it closes, so that the first leaf shows what was really
 * won.
 */
#include "app/live/DailyRewardsScreen.h"

#include <fmt/format.h>

#include "app/menus/UiScreen.h"
#include "app/progression/LootPanels.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "player/GameContext.h"
#include "player/loot/LootSet.h"
#include "player/profile/ProfileModel.h"
#include "player/settings/SkuSettings.h"
#include "util/Log.h"
#include "util/TextFormat.h"
#include "widgets/TowerImages.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

constexpr int kDaysShown = 5;

class DailyRewardItem final : public Component {
public:
    COMPONENT(DailyRewardItem, Component)

    void Bind(DailyRewardsScreen& screen, DailyRewardsScreen::Loot shown, std::int64_t todayIndex, int offsetIndex,
              bool claim) {
        dailyRewardsScreen = &screen;
        loot = std::move(shown);
        // Days are counted from 0 but shown from 1: with a todayIndex of 4, the leaf at offset 1
        // is labelled as day 6.
        if (offsetIndex == 0) date->SetKey(claim ? "Today" : "Claimed");
        else date->SetText(Context().texts.Format("DailyRewardDay", util::ToGrouped(todayIndex + offsetIndex + 1)));
        LootScreen::instance->GetTheme(LootThemeType::Medium).CreatePanel(*loot, *container);
        // The tick drops only for a reward taken just now. The animator is optional, so a template
        // may go without it.
        if (claim && tickAnimator) tickAnimator->SetTrigger("Drop");
    }

    void ShowInfoClicked() { dailyRewardsScreen->ShowInfo(*loot); }

private:
    Weak<Label> date;
    Weak<Object> container;
    Weak<Animator> tickAnimator;
    Weak<DailyRewardsScreen> dailyRewardsScreen;
    DailyRewardsScreen::Loot loot;
};
DEFINE_COMPONENT(DailyRewardItem) {
    FIELDS(date, container);
    OPTIONAL_FIELDS(tickAnimator);
    ACTION(ShowInfoClicked);
}

}  // namespace

player::LootSet DailyRewardOf(std::int64_t day) {
    const auto sku = Context().sku.Instance();
    const std::vector<std::string>& rotation = sku->gameEvents.dailyRewards;
    const std::int64_t count = std::ssize(rotation);
    if (count == 0) return {};
    // The remainder of a negative number is negative in C++, so the count is added before the
    // second one. With 7 entries, day -1 gives -1, then 6, the last entry; day 9 gives 2.
    const std::string& text = rotation[(day % count + count) % count];
    player::LootSet reward = player::LootSet::Deserialize(text);
    // A wrong number of items is logged but still returned. The calendar takes the first item, and
    // skips the day if there is none.
    if (reward.size() != 1) util::LogError("Should contain one item? " + text);
    return reward;
}

DEFINE_COMPONENT(DailyRewardsScreen) { FIELDS(todayTemplate, laterTemplate, lootContainer, rewardInfo); }

void DailyRewardsScreen::OpenFrom(UiScreen& closing, Loot claimedLootItem) {
    closing.CloseAndTransitionTo("DailyRewardUI", WhenOpen(&DailyRewardsScreen::Show, std::move(claimedLootItem)));
}

void DailyRewardsScreen::Show(Loot claimedLootItem) {
    // With nothing claimed, the info text tells how long it is until the next chest. Otherwise the
    // loop below fills it with the title of the reward.
    if (!claimedLootItem) {
        const util::TimeSpan left = Context().time.GetDailyTimeRemaining(Profile().nextDailyRewardDateTime);
        rewardInfo->SetText(
            Context().texts.Format("Daily chest countdown", static_cast<int>(left.TotalHours()), left.Minutes()));
    }
    // The profile's index is one past the reward taken last: an index of 5 puts day 4 on the first
    // leaf and days 5 to 8 on the others.
    const std::int64_t todayIndex = std::int64_t{Profile().dailyRewardIndex} - 1;
    for (int offset = 0; offset < kDaysShown; ++offset) {
        const player::LootSet reward = DailyRewardOf(todayIndex + offset);
        if (reward.empty()) continue;
        Loot loot = reward.front();
        if (offset == 0 && claimedLootItem) {
            ShowInfo(*loot);  // as the calendar promised it; the leaf shows what chance has made of that
            loot = claimedLootItem;
        }
        const Object& leafTemplate = offset == 0 ? *todayTemplate : *laterTemplate;
        Object& leaf = leafTemplate.Instantiate(fmt::format("Day{}", offset), *lootContainer);
        leaf.Require<DailyRewardItem>().Bind(*this, loot, todayIndex, offset, claimedLootItem != nullptr);
    }
}

void DailyRewardsScreen::ShowInfo(const player::BaseLoot& loot) { rewardInfo->SetText(loot.GetTitle(Context())); }

DEFINE_COMPONENT(RollInstaVezadoScreen) {
    FIELDS(lootPanel, rewardInfo, passingTower, looks, rollSteps, firstStepSeconds, slowing);
    ACTION(Close);
}

void RollInstaVezadoScreen::Show(const player::LootSet& lootSet) {
    lootPanel->Bind(lootSet);
    // Kept for Close, which hands it to the calendar.
    lootItem = lootSet.front();
    rewardInfo->SetText(lootItem->GetTitle(Context()));
    StartRoutine(Roll());
}

Routine RollInstaVezadoScreen::Roll() {
    const auto& towers = GameData().towerSet;
    float seconds = firstStepSeconds;
    // Each wait is longer than the last, so the roll slows down. With the default values the waits
    // are 0.05, 0.0575, 0.066 seconds and so on, about 2 seconds for all 14 steps.
    for (int step = 0; step < rollSteps; ++step, seconds *= slowing) {
        // Spreads the steps evenly over the whole set, however large it is. With 28 towers and 14
        // steps it shows every second one; with fewer towers than steps some appear twice in a
        // row. The index stays below the length because step stays below rollSteps.
        passingTower->Load(towers[step * towers.Length() / rollSteps]->towerId, true, true);
        GenericUIButtonClickSounds::instance->PlayClickSound();
        co_await async::RealSeconds(seconds);
    }
    looks->SetBool("Landed", true);
    EventSounds::instance->PlayUnlockSound();
}

void RollInstaVezadoScreen::Close() {
    if (!UiScreen::IsBusy()) DailyRewardsScreen::OpenFrom(GetObject().Require<UiScreen>(), lootItem);
}

}  // namespace app

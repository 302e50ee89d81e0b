/*
 * Draws the pieces that race screens share: a banner with picture, name and countdown, and a medal
 * with a caption. The banner keeps the event it was given and works out the time left in each
 * frame. The medal keeps no state, and each call sets its icon and text afresh or hides it.
 */
#include "app/live/RacePanels.h"

#include "app/live/Events.h"
#include "app/live/RaceScores.h"
#include "app/progression/LootPanels.h"
#include "engine/assets/Assets.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/loot/Loot.h"
#include "player/settings/SkuSettings.h"

namespace app {
namespace {

using player::RaceBadgeType;

// Tiers with a percentage are named by it. The others index the three places, so a tier without a
// percentage must have a value from 0 to 2.
std::string TierText(RaceBadgeType tier) {
    constexpr const char* kPlaces[] = {"Rank1st", "Rank2nd", "Rank3rd"};
    const int percent = races::PercentOfTier(tier);
    return percent > 0 ? Context().texts.Format("RewardsTopPercent", percent)
                       : GetText(kPlaces[static_cast<int>(tier)]);
}

}  // namespace

DEFINE_COMPONENT(RaceBanner) { FIELDS(picture, title, eventTimerCountdownTxt, eventTimerObj); }

// For null the countdown is hidden, while title and picture stay as they were. A picture that
// can't be found likewise leaves the present one.
void RaceBanner::Show(std::shared_ptr<const player::ServerEvent> event) {
    raceEventData = std::move(event);
    PopulateEventTimerCountdown();
    if (!raceEventData) return;
    title->SetLiteral(player::TranslatedEventName(Context().texts, raceEventData->name));
    const auto race = RaceOf(raceEventData.get());
    const Sprite* sprite = race ? engine::Stage::Current().GetAssets()->FindSprite(race->newsPanelImage) : nullptr;
    if (sprite) picture->SetSprite(sprite);
}

void RaceBanner::PopulateEventTimerCountdown() {
    // Exactly zero still counts as running; the timer is hidden once the time left is negative.
    const bool isRunning = raceEventData && TimeUntil(raceEventData->endDate).ticks >= 0;
    eventTimerObj->SetActive(isRunning);
    if (!isRunning) return;
    const util::TimeSpan left = TimeUntil(raceEventData->endDate);
    eventTimerCountdownTxt->SetText(Context().texts.ToEventTimeRemainingDisplay(left, true));
}

DEFINE_COMPONENT(RaceMedalPanel) { FIELDS(icon, text); }

void RaceMedalPanel::Show(RaceBadgeType kind, std::string_view caption) {
    SetActive(true);
    // The loot of one badge is made only to look up its icon; nothing is given to the player.
    icon->SetSprite(LootScreen::instance->GetIcon(player::RaceBadgeLoot(kind, 1)));
    text->SetText(caption);
}

void RaceMedalPanel::ShowTier(std::optional<RaceBadgeType> tier) {
    if (tier) Show(*tier, TierText(*tier));
    else SetActive(false);
}

}  // namespace app

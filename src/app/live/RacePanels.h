#pragma once

#include <memory>
#include <optional>

#include "app/Names.h"
#include "player/loot/LootFrom.h"

namespace player {
struct ServerEvent;
}

// What the leaderboard and the prizes of a race share.
namespace app {

// The picture and name of a race, and the time that it still runs.
class RaceBanner final : public Component {
public:
    COMPONENT(RaceBanner, Component)
    void Show(std::shared_ptr<const player::ServerEvent> event);  // null for none

private:
    void Update() override { PopulateEventTimerCountdown(); }
    void PopulateEventTimerCountdown();

    std::shared_ptr<const player::ServerEvent> raceEventData;
    Weak<Image> picture;
    Weak<Label> title, eventTimerCountdownTxt;
    Weak<Object> eventTimerObj;
};

// A badge with a word or a number.
class RaceMedalPanel final : public Component {
public:
    COMPONENT(RaceMedalPanel, Component)
    void Show(player::RaceBadgeType kind, std::string_view caption);
    void ShowTier(std::optional<player::RaceBadgeType> tier);  // with the place that wins it; hidden for none

private:
    Weak<Image> icon;
    Weak<Label> text;
};

}  // namespace app

#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "player/Forward.h"
#include "util/SeededRandom.h"

namespace player {

struct Collection;
struct CollectionEventDataModel;

enum class ThemeType { NOT_SET = -1, EASTER, HALLOWEEN, CHRISTMAS, FIREWORKS, NUM_OF_THEMES };

// The collection event as the current player sees it. He gets items for wins, and they fill a bar with five milestones.
// For items he can open a crate; the more milestones he has reached, the better a crate. After the event he can still
// open the crates that his items pay for.
class CollectionEventDataHelper {
public:
    static constexpr int numberOfMilestones = 5;
    using Event = std::shared_ptr<const ServerEvent>;

    explicit CollectionEventDataHelper(GameContext& context) : context_(context) {}

    // Finds the running event, or else the latest that the player took part in. The home screen calls it whenever the
    // player comes there.
    void Initialise();
    // If an event that has ended still has a crate for the player, this shows that event in place of the running one,
    // and returns true.
    bool BindEndedEventWithCrate();

    Event ActiveEvent();  // null once it has ended; it is the previous event then
    Event PreviousEvent() const { return previousEvent_; }
    Event ThisEvent();
    bool IsEventActive() const { return activeEvent_ && CollectionEventProfileData(); }
    bool IsThereAPreviousEvent() const { return previousEvent_ && CollectionEventProfileData(); }
    ThemeType Theme() const;

    std::shared_ptr<const player::Collection> Collection() const { return collection_; }
    CollectionEventDataModel* CollectionEventProfileData() const;  // null without an event; keep no pointer
    std::vector<int> Milestones() const;
    std::vector<int> Costs() const;
    int AmountCollected() const;
    int AmountRewardedFor() const;
    int AmountLastSeen() const;

    int GetMilestoneIndex(int amount) const;
    int GetCrateIndex(int amount) const { return GetMilestoneIndex(amount) - 1; }
    float GetMilestoneBarProgress(int amount) const;
    int GetNumOfCollectedItems(Text selectedMode, Text selectedMap, Text selectedDifficulty, Text mapDifficulty,
                               bool isChallenge, bool isRace) const;

    // In items. Nothing if the settings have no crate for the milestones that the player has reached.
    std::optional<int> CurrentCrateCost() const;
    bool HasPendingRewards() const;
    // What the next crate holds, one set for each tower. It stays the same until OnCollect has paid for the crate.
    std::vector<LootSet> GenerateLootSets();
    void OnCollect();  // saves, so apply the sets first
    bool UpdateLastSeen();

private:
    void Bind();
    Event LatestEventWithProgress() const;
    std::optional<int> CrateCost(int amount) const;
    bool HasCrate(const CollectionEventDataModel& record) const;
    Event BoundEvent() const { return activeEvent_ ? activeEvent_ : previousEvent_; }

    GameContext& context_;
    Event activeEvent_, previousEvent_;
    std::shared_ptr<const player::Collection> collection_;
    util::SeededRandom seededRandom_{1};
};

}  // namespace player

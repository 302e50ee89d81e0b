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

// The collection event as the current player sees it: wins bring items, items fill a bar of five tiers, and the tier
// decides which crate they buy. An event that has ended stays while its crates can still be opened.
class CollectionEventDataHelper {
public:
    static constexpr int numberOfMilestones = 5;
    using Event = std::shared_ptr<const ServerEvent>;

    explicit CollectionEventDataHelper(GameContext& context) : context_(context) {}

    // Binds it to the settings and the profile as they are now; the home screen does so whenever it is entered.
    void Initialise();
    // In place of the running event, one that has ended and still has a crate for the player. False if there is none.
    bool BindEndedEventWithCrate();

    Event ActiveEvent();  // finds out that it has ended, and makes it the previous one
    Event PreviousEvent() const { return previousEvent_; }
    Event ThisEvent();
    bool IsEventActive() const { return activeEvent_ && CollectionEventProfileData(); }
    bool IsThereAPreviousEvent() const { return previousEvent_ && CollectionEventProfileData(); }
    ThemeType Theme() const;

    std::shared_ptr<const player::Collection> Collection() const { return collection_; }
    CollectionEventDataModel* CollectionEventProfileData() const;  // null when nothing is bound; keep no pointer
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

    // Nothing where the milestones put the amount into a tier that has no crate.
    std::optional<int> CurrentCrateCost() const;
    bool HasPendingRewards() const;
    // One set for each tower of the next crate: the same ones until OnCollect has paid for it.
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

/*
 * Tracks a player's progress in a collection event: it picks the event, ties it to the settings
 * and to the player's record, and from these works out the bar, the price of the next crate and
 * its contents. Initialise has to run first, as Bind sets collection_, and without that the
 * queries give empty answers. The items left to spend are amountCollected minus amountRewardedFor.
 * The stored seed fixes a crate's contents: GenerateLootSets draws from it, and OnCollect takes
 * the price and stores where the draws ended.
 */
#include "player/events/CollectionEventDataHelper.h"

#include <algorithm>

#include "models/game/Difficulty.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/loot/LootSet.h"
#include "player/settings/SkuSettings.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace player {
namespace {

using models::DifficultyType;
using models::ModeType;
using util::TruncToInt;

// The place of a win among the rewards of a map's group; -1 for a difficulty that brings none.
int WinRewardIndex(Text difficulty, Text mode) {
    // The number is a position in a winRewards list, so it depends on the order of the values in
    // the settings.
    if (difficulty == DifficultyType::Easy) return mode == ModeType::Deflation ? 5 : 0;
    if (difficulty == DifficultyType::Medium) return 1;
    if (difficulty != DifficultyType::Hard) return -1;
    return mode == ModeType::ZEDADA ? 4 : mode == ModeType::Derorevivi ? 3 : 2;
}

int Draw(const util::OrderedMap<int, float>& chances, util::SeededRandom& random) {
    // One number is drawn and measured against the running sum. With chances 0.5, 0.3 and 0.2, a
    // draw of 0.6 leaves 0.1 after the first and so picks the second. If the chances add up to
    // less than the draw, or there are none, the outcome is 0.
    const float drawn = random.Range(0.0f, 1.0f);
    float passed = 0;
    for (const auto& [outcome, chance] : chances) {
        if (chance >= drawn - passed) return outcome;
        passed += chance;
    }
    return 0;
}

int AmountOf(const CollectionEventDataModel* record, double CollectionEventDataModel::* amount) {
    return record ? TruncToInt(record->*amount) : 0;
}

}  // namespace

void CollectionEventDataHelper::Initialise() {
    // Bind returns early without an event or tiers, and then the settings bound before would stay
    // in place without this reset.
    collection_ = nullptr;
    activeEvent_ = context_.sku.GetActiveEvent(ServerEventType::Collect);
    previousEvent_ = activeEvent_ ? nullptr : LatestEventWithProgress();
    Bind();
}

void CollectionEventDataHelper::Bind() {
    const auto document = context_.sku.Instance();
    if (!BoundEvent() || document->gameEvents.collection.crateProgressTiers.empty()) return;
    collection_ = {document, &document->gameEvents.collection};

    const Text id = BoundEvent()->id;
    // Has to be asked before the lookup with [], which creates the record.
    const bool isNew = !context_.Profile().collectionEventData.Contains(id);
    CollectionEventDataModel& record = *context_.Profile().collectionEventData[id];
    if (isNew) record = {.eventId = id, .seed = static_cast<double>(context_.random.Next())};
    seededRandom_.SetSeed(TruncToInt(record.seed));
    const bool isOverspent = record.amountCollected < record.amountRewardedFor;
    // With 30 collected and 50 rewarded, the player would have to win 20 items before new ones
    // counted; the lower figure clears that debt.
    if (isOverspent) record.amountRewardedFor = record.amountCollected;
    if (isNew || isOverspent) context_.player->Save();
}

CollectionEventDataHelper::Event CollectionEventDataHelper::LatestEventWithProgress() const {
    Event latest;
    for (const auto& [id, record] : context_.Profile().collectionEventData) {
        const Event event = context_.sku.GetEvent(id);
        if (event && (!latest || event->end > latest->end)) latest = event;
    }
    return latest;
}

// Goes through the records in their order and takes the first with a crate that its items pay for,
// at the prices of the bound settings. From then on ActiveEvent gives null until Initialise runs
// again.
bool CollectionEventDataHelper::BindEndedEventWithCrate() {
    if (!activeEvent_ || !collection_) return false;
    for (const auto& [id, record] : context_.Profile().collectionEventData) {
        const Event event = id == activeEvent_->id ? nullptr : context_.sku.GetEvent(id);
        if (!event || !HasCrate(*record)) continue;
        activeEvent_ = nullptr;
        previousEvent_ = event;
        Bind();
        return true;
    }
    return false;
}

CollectionEventDataHelper::Event CollectionEventDataHelper::ActiveEvent() {
    if (activeEvent_ && context_.time.GetTimeRemaining(activeEvent_->endDate, false).ticks < 1) {
        // The event only changes its role; collection_ and the record stay bound, so its crates
        // can still be opened.
        previousEvent_ = std::exchange(activeEvent_, nullptr);
    }
    return activeEvent_;
}

CollectionEventDataHelper::Event CollectionEventDataHelper::ThisEvent() {
    return ActiveEvent() ? activeEvent_ : previousEvent_;
}

ThemeType CollectionEventDataHelper::Theme() const {
    static constexpr std::string_view kSkins[] = {"easter", "halloween", "christmas", "fireworks"};
    if (!BoundEvent()) return ThemeType::NOT_SET;
    // The position in kSkins is cast to the enum, so both must keep the same order.
    const auto* found = std::ranges::find(kSkins, util::ToLower(BoundEvent()->metadata.skin));
    return found == std::end(kSkins) ? ThemeType::NOT_SET : static_cast<ThemeType>(found - kSkins);
}

CollectionEventDataModel* CollectionEventDataHelper::CollectionEventProfileData() const {
    // collection_ is set only while an event is bound, so BoundEvent is not null below.
    if (!collection_ || !context_.player || !context_.player->Data) return nullptr;
    auto* record = context_.Profile().collectionEventData.Find(BoundEvent()->id);
    return record ? &**record : nullptr;
}

std::vector<int> CollectionEventDataHelper::Milestones() const {
    return collection_ ? collection_->crateProgressTiers : std::vector<int>();
}

std::vector<int> CollectionEventDataHelper::Costs() const {
    return collection_ ? collection_->crateCosts.InOrder() : std::vector<int>();
}

int CollectionEventDataHelper::AmountCollected() const {
    return AmountOf(CollectionEventProfileData(), &CollectionEventDataModel::amountCollected);
}

int CollectionEventDataHelper::AmountRewardedFor() const {
    return AmountOf(CollectionEventProfileData(), &CollectionEventDataModel::amountRewardedFor);
}

int CollectionEventDataHelper::AmountLastSeen() const {
    return AmountOf(CollectionEventProfileData(), &CollectionEventDataModel::amountLastSeen);
}

int CollectionEventDataHelper::GetMilestoneIndex(int amount) const {
    const std::vector<int> milestones = Milestones();
    // Counts the milestones passed, which must be in rising order; an equal amount does not pass.
    // With 10, 20 and 30, an amount of 10 gives 0, 11 gives 1 and 31 gives 3.
    const auto reaching = std::ranges::find_if(milestones, [amount](int milestone) { return milestone >= amount; });
    return static_cast<int>(reaching - milestones.begin());
}

float CollectionEventDataHelper::GetMilestoneBarProgress(int amount) const {
    constexpr float kShareOfATier = 0.2f;
    const std::vector<int> milestones = Milestones();
    const int tier = GetMilestoneIndex(amount);
    if (tier == 0) return 0;
    if (tier == std::ssize(milestones)) return 1;
    const auto from = static_cast<float>(milestones[tier - 1]), to = static_cast<float>(milestones[tier]);
    // milestones[tier - 1] is below amount and milestones[tier] is not, so the second is the
    // larger. With 10 and 20 as the first two, 16 fills half a tier and gives 0.1.
    const float withinTier = (static_cast<float>(amount - 1) - from) / (to - from);
    return static_cast<float>(tier - 1) * kShareOfATier + withinTier * kShareOfATier;
}

int CollectionEventDataHelper::GetNumOfCollectedItems(Text selectedMode, Text selectedMap, Text selectedDifficulty,
                                                      Text mapDifficulty, bool isChallenge, bool isRace) const {
    if (!selectedMode || !selectedMap || !collection_ || isChallenge || isRace) return 0;
    const std::vector<int>* rewards = collection_->winRewards.Find(mapDifficulty);
    const int index = WinRewardIndex(selectedDifficulty, selectedMode);
    return rewards && index >= 0 && index < std::ssize(*rewards) ? (*rewards)[index] : 0;
}

std::optional<int> CollectionEventDataHelper::CrateCost(int amount) const {
    const int crate = GetCrateIndex(amount);
    if (crate < 0 || crate >= numberOfMilestones) return std::nullopt;
    return Costs()[crate];
}

std::optional<int> CollectionEventDataHelper::CurrentCrateCost() const {
    return CollectionEventProfileData() ? CrateCost(AmountCollected()) : std::nullopt;
}

bool CollectionEventDataHelper::HasCrate(const CollectionEventDataModel& record) const {
    const int collected = TruncToInt(record.amountCollected);
    const std::optional<int> cost = CrateCost(collected);
    // The total decides which crate it is, and the unspent rest whether it is paid for: 120
    // collected, 70 spent and a price of 50 is just enough. The 64 bits keep the difference from
    // overflowing.
    return cost && std::int64_t{collected} - TruncToInt(record.amountRewardedFor) >= *cost;
}

bool CollectionEventDataHelper::HasPendingRewards() const {
    const CollectionEventDataModel* record = CollectionEventProfileData();
    return record && HasCrate(*record);
}

std::vector<LootSet> CollectionEventDataHelper::GenerateLootSets() {
    constexpr int kMostTowers = 1000;
    if (!CurrentCrateCost()) return {};
    seededRandom_.SetSeed(TruncToInt(CollectionEventProfileData()->seed));
    const InstaVezadoReward reward = collection_->crateRewards.instaVezado.InOrder()[GetCrateIndex(AmountCollected())];
    std::vector<LootSet> lootSets(std::clamp(Draw(reward.quantityChance, seededRandom_), 0, kMostTowers));
    for (LootSet& set : lootSets) {
        const int tier = Draw(reward.tierChance, seededRandom_);
        set.AddRandomInstaVezado(nullptr, tier, 1, static_cast<std::int32_t>(seededRandom_.CurrentSeed()));
        set = set.Convert(context_);
    }
    return lootSets;
}

void CollectionEventDataHelper::OnCollect() {
    if (!HasPendingRewards()) return;
    CollectionEventDataModel& record = *CollectionEventProfileData();
    record.amountRewardedFor += *CurrentCrateCost();
    // The generator stands where GenerateLootSets left it, so that has to be called before;
    // otherwise the old seed is stored again and the next draws repeat.
    record.seed = static_cast<double>(seededRandom_.CurrentSeed());
    context_.player->Save();
}

bool CollectionEventDataHelper::UpdateLastSeen() {
    // Without a record both amounts are 0, so the pointer below is not null.
    if (AmountCollected() == AmountLastSeen()) return false;
    CollectionEventProfileData()->amountLastSeen = AmountCollected();
    context_.player->Save();
    return true;
}

}  // namespace player

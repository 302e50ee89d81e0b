/*
 * Works out which challenge is on today, which reward a race result earns, and whether the loot in
 * a freshly read calendar can be used. The Describe methods name the JSON fields of each part.
 * GameEvents::Validate belongs right after reading: it drops unusable entries and hands out the
 * ids that later lookups compare. The day's choice depends on a rotation's length and anchor, so
 * dropping an entry also shifts which challenge falls on which day.
 */
#include "player/events/GameEvents.h"

#include <fmt/format.h>

#include "json/Json.h"
#include "player/loot/LootSet.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace player {
namespace {

std::shared_ptr<DailyChallengeModel> ChallengeOfTheDay(const DailyChallenges::Rotation& rotation,
                                                       const RotationDate& anchor, util::DateTime dailyTime) {
    if (rotation.empty()) return nullptr;
    const std::int64_t count = std::ssize(rotation);
    const std::int64_t position = std::int64_t{anchor.index} + (dailyTime.Date() - anchor.startDate()).Days();
    // In C++ a remainder takes the sign of the dividend, hence the added count. With 3 challenges,
    // index 1 and a day 5 days before the anchor, position is -4, -4 % 3 is -1, and the entry is
    // number 2.
    return rotation[(position % count + count) % count];  // the device's clock may lie before the anchor
}

void ValidateRotation(DailyChallenges::Rotation& rotation, ChallengeType type, Text prefix, std::string_view which) {
    // Nulls must go first, because the steps below dereference each entry.
    std::erase(rotation, nullptr);
    std::erase_if(rotation, [which](const auto& challenge) {
        const std::string rewards = challenge->rewards.value_or("");
        if (GameEvents::LootIsValid(rewards)) return false;
        util::LogWarning(fmt::format("Malformed reward in {} DCs: {} {}", which, challenge->id, rewards));
        return true;
    });
    // The prefix keeps equal numbers in the two lists apart: challenge 12 is "rot12" in one and
    // "adv12" in the other.
    for (const auto& challenge : rotation) challenge->Validate(type, prefix + std::to_string(challenge->id));
}

}  // namespace

// Padding lets "2024-3-7" through as "2024-03-07". A missing or unreadable part becomes 0, and
// parts after the third are ignored.
util::DateTime RotationDate::startDate() const {
    const std::vector<std::string_view> parts = util::Split(date, '-');
    const auto number = [&](std::size_t i) {
        return i < parts.size() ? util::ParseNumber<int>(parts[i]).value_or(0) : 0;
    };
    const auto parsed = util::DateTime::Parse(fmt::format("{:04}-{:02}-{:02}", number(0), number(1), number(2)));
    return parsed.value_or(util::DateTime::FromDate(1970, 1, 1));
}

void RotationDate::Describe(json::Fields& f) { FIELDS(date, index); }

void RotationStart::Describe(json::Fields& f) { FIELDS(standard, advanced); }

// In a list of one, every day's position comes out as 0, so there is a challenge before any
// document has been read.
DailyChallenges::DailyChallenges() {
    const auto builtIn = std::make_shared<DailyChallengeModel>();
    builtIn->towers = {{"DartVezado", -1}};
    builtIn->map = "DevaVorod";
    builtIn->difficulty = "Easy";
    builtIn->rewards = "VezadoMoney:10";
    builtIn->mode = "Standard";
    builtIn->name = "Tree Vezados";
    rotation = rotationAdvanced = {builtIn};
}

std::shared_ptr<DailyChallengeModel> DailyChallenges::GetDailyChallengeRotation(util::DateTime dailyTime) const {
    return ChallengeOfTheDay(rotation, rotationStart.standard, dailyTime);
}

std::shared_ptr<DailyChallengeModel> DailyChallenges::GetAdvancedDailyChallengeRotation(
    util::DateTime dailyTime) const {
    return ChallengeOfTheDay(rotationAdvanced, rotationStart.advanced, dailyTime);
}

// Searches the regular list first. It dereferences each entry and compares ids, so it relies on
// Validate having removed the nulls and given the ids.
std::shared_ptr<DailyChallengeModel> DailyChallenges::GetDailyChallengeModel(Text dcId) const {
    for (const Rotation* list : {&rotation, &rotationAdvanced}) {
        for (const auto& challenge : *list) {
            if (challenge->eventID == dcId) return challenge;
        }
    }
    return nullptr;
}

void DailyChallenges::Validate() {
    ValidateRotation(rotation, ChallengeType::Regular, "rot", "regular rotation");
    ValidateRotation(rotationAdvanced, ChallengeType::Advanced, "adv", "advanced");
}

void DailyChallenges::Describe(json::Fields& f) { FIELDS(rotation, rotationStart, rotationAdvanced); }

void Race::DetectionThreshold::Describe(json::Fields& f) { FIELDS(minimumSeconds); }

void Race::Describe(json::Fields& f) {
    FIELDS(challenge, price, waitTime, rewards, newsPanelImage, detectionThreshold);
}

// "10%" gives perc 0.1 and place -1; "3" gives place 3 and perc -1. The -1 keeps the unused field
// from matching in GetRewardForRacePosition, and so does the 0 of an unreadable number.
void RaceReward::Convert() {
    const std::size_t percent = position.find('%');
    const bool isShare = percent != std::string::npos;
    perc = isShare ? util::ParseNumber<float>(position.substr(0, percent)).value_or(0) / 100 : -1;
    place = isShare ? -1 : util::ParseNumber<int>(position).value_or(0);
}

void RaceReward::Describe(json::Fields& f) {
    FIELDS(reward, position);
    if (f.IsReading()) Convert();
}

void RaceSettings::Describe(json::Fields& f) { FIELDS(graceMinutes, roundSendDelay); }

const std::vector<RaceReward>* Races::GetRewardsForRace(const Race* race) const {
    return race ? rewards.Find(race->rewards) : nullptr;
}

// An exact place beats a share, wherever it stands in the table. Among shares the first that is
// large enough wins, hence the order from best to worst: with "1", "10%" and "50%", placing 4 at
// 0.3 passes over 0.1 and earns the "50%" reward. Were "50%" listed before "10%", nobody would
// reach the latter.
std::optional<std::string> Races::GetRewardForRacePosition(std::span<const RaceReward> raceRewards, int placing,
                                                           float percentage) {
    for (const RaceReward& tier : raceRewards) {
        if (tier.place == placing) return tier.reward;
    }
    for (const RaceReward& tier : raceRewards) {
        if (tier.perc > 0 && tier.perc >= percentage) return tier.reward;
    }
    return std::nullopt;
}

void Races::Describe(json::Fields& f) { FIELDS(rewards, raceIDs, settings); }

void InstaVezadoReward::Describe(json::Fields& f) { FIELDS(quantityChance, tierChance); }

template <class T>
void PerCrate<T>::Describe(json::Fields& f) {
    FIELDS(wood, bronze, silver, gold, diamond);
}
// The body of Describe is visible in this file only, so another kind of PerCrate needs its own
// line here to link.
template struct PerCrate<int>;
template struct PerCrate<InstaVezadoReward>;

void CrateRewards::Describe(json::Fields& f) { FIELDS(instaVezado); }

void Collection::Describe(json::Fields& f) { FIELDS(crateProgressTiers, crateRewards, crateCosts, winRewards); }

void GameEvents::Validate() {
    std::erase_if(dailyRewards, [](const std::string& loot) {
        if (LootIsValid(loot)) return false;
        util::LogWarning("Malformed loot: " + loot);
        return true;
    });
    dailyChallenges.Validate();
    // The map's key becomes the id. Null entries stay in the map, so users of it must expect them.
    for (const auto& [key, challenge] : coopChallenges) {
        if (challenge) challenge->eventID = key;
    }
}

bool GameEvents::LootIsValid(std::string_view loot) { return !LootSet::Deserialize(loot).empty(); }

void GameEvents::Describe(json::Fields& f) { FIELDS(dailyRewards, dailyChallenges, races, collection, coopChallenges); }

}  // namespace player

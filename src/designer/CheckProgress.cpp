/*
 * Checks what players collect in the long run: the order and rewards of the ranks, the columns of
 * the knowledge tiers, the achievements against the measures in the code, and the loot of whatever
 * gives some. The checks read items of the project and write faults to the session. They build on
 * each other within the ranks only: the rewards are counted against the towers of the shop once
 * the ranks themselves have no fault.
 */
#include <fmt/ranges.h>

#include <algorithm>

#include "app/progression/AchievementCatalogue.h"
#include "authoring/Content.h"
#include "designer/Checks.h"
#include "engine/xml/FaultKinds.h"
#include "player/loot/LootSet.h"
#include "util/CapturedLog.h"
#include "util/TextFormat.h"

// What players earn over time: ranks, knowledge, achievements and rewards.
namespace designer {
namespace {

// In 'Tower:Magic' the colon is at 5, so the value is 'Magic'. Without a colon find gives npos,
// npos + 1 wraps round to 0 and the value is the whole word, which none of the branches with a
// prefix then uses.
bool IsReward(Session& session, std::string_view reward) {
    const std::string_view value = reward.substr(reward.find(':') + 1);
    if (reward.starts_with("Tower:")) return std::ranges::count(kTowerSets, value) > 0;
    if (reward.starts_with("Hero:"))
        return std::ranges::count(session.project.All("HeroDetails"), Text(value), &CascadingItem::id) > 0;
    return reward == "Knowledge" || (reward.starts_with("MM:") && ParseNumber<int>(value));
}

// Both the check of a single rank and the count over all ranks split the field here, so they see
// the same rewards.
std::vector<Text> RewardsOf(CascadingItem& rank) {
    return CommaSeperatedListToStringArray(rank.String("levelUnlocks"));
}

// The first rank comes with null for the one before. Equal experience is refused as well as less.
void CheckRank(Session& session, CascadingItem& rank, CascadingItem* before) {
    if (before && rank.Float("xpNeeded") <= before->Float("xpNeeded"))
        rank.Refuse("a rank needs more experience than the one before");
    for (Text reward : RewardsOf(rank))
        if (!IsReward(session, reward))
            rank.Refuse(
                fmt::format("'{}' is no reward of a rank; there are Tower:SET with {}, Hero:NAME, Knowledge "
                            "and MM:50, with a comma between them",
                            reward.View(), fmt::join(kTowerSets, ", ")));
}

// Each `Tower:SET` unlocks one tower of that set, which the player picks.
void CheckThatRanksUnlockAllTowers(Session& session, const Items& ranks) {
    // The first that unlocks no tower yet: players wait for the new one no longer than for the others.
    const auto unlocksTower = [](CascadingItem* rank) { return rank->String("levelUnlocks").Contains("Tower:"); };
    // base() of a reverse iterator points one past what was found. If rank 3 of 5 is the last with
    // a 'Tower:', this is rank 4; if no rank has one, it is rank 1; if rank 5 has one, it is the
    // end, and the last rank takes the fault. The list must not be empty, which CheckRanks sees
    // to.
    const auto last = std::find_if(ranks.rbegin(), ranks.rend(), unlocksTower).base();
    const CascadingItem& next = last == ranks.end() ? *ranks.back() : **last;

    std::set<CascadingItem*> towers;  // one that comes twice in the shop has been told
    for (const CascadingItem* entry : session.project.All("ShopTowerDetails"))
        if (entry->id != "DartVezado") towers.insert(session.Find("Tower", entry->id));
    // Find gives null for an entry without a tower, and the count below reads the set of each one
    // left.
    towers.erase(nullptr);
    std::vector<std::pair<const CascadingItem*, std::string>> needless;
    for (const std::string_view set : kTowerSets) {
        const auto locked =
            std::ranges::count_if(towers, [&](auto* tower) { return tower->String("towerSet") == set; });
        const std::string reward = fmt::format("Tower:{}", set);
        int unlocked = 0;
        // Only the first reward too many is noted: with 3 locked towers the fourth 'Tower:' of the
        // set adds an entry, and a fifth does not.
        for (CascadingItem* rank : ranks)
            for (Text given : RewardsOf(*rank))
                if (given == reward && ++unlocked == locked + 1)
                    needless.emplace_back(
                        rank, fmt::format("by this rank all {} {} towers are unlocked: leave its '{}' out", locked, set,
                                          reward));
        if (unlocked < locked)
            next.Refuse(
                fmt::format("{0} {1} towers are locked at first, and the ranks unlock {2}: put 'Tower:{1}' "
                            "into the levelUnlocks of {3} more",
                            locked, set, unlocked, locked - unlocked));
    }
    if (!session.faults.refused.IsEmpty()) return;  // it may be for a tower that has another set, or is not found
    for (const auto& [rank, what] : needless) rank->Refuse(what);
}

void CheckRanks(Session& session) {
    const Items& ranks = session.project.All("RankInfo");
    if (ranks.empty()) return session.faults.Refuse({kGameFolder}, "there are no ranks");
    const std::size_t faultsBefore = session.faults.Count();
    for (std::size_t i = 0; i < ranks.size(); ++i) {
        // Ranks count from 1 in the order of the list. The first one out of place ends the check,
        // since a missing rank shifts all that follow: without rank 3, rank 4 stands at index 2.
        if (ranks[i]->Int("rank") != static_cast<int>(i) + 1)
            return ranks[i]->Refuse(fmt::format("this is the place of rank {}", i + 1));
        CheckRank(session, *ranks[i], i > 0 ? ranks[i - 1] : nullptr);
    }
    if (session.faults.Count() == faultsBefore) CheckThatRanksUnlockAllTowers(session, ranks);
}

void CheckKnowledge(Session& session) {
    for (const CascadingItem* tier : session.project.All("KnowledgeTier")) {
        std::set<float> columns;
        // Positions are compared exactly, and anew for each tier, so two tiers may use the same
        // columns.
        for (const CascadingItem* item : tier->object.Find("Knowledge", Scope::Below))
            if (!columns.insert(item->object.position.x).second)
                item->Refuse("another item of the tier stands in this column");
    }
}

void CheckAchievements(Session& session) {
    std::set<int> ids;
    for (CascadingItem* achievement : session.project.All("Achievement")) {
        const int id = achievement->Int("achievementId");
        if (!ids.insert(id).second) achievement->Refuse(fmt::format("there is another achievement {}", id));
        if (!app::FindMeasure(id))
            achievement->Refuse(
                fmt::format("nothing counts what achievement {} is for: give it a number and a measure "
                            "in src/app/progression/AchievementCatalogue",
                            id));
    }
    std::string missing;
    // Now from the code to the documents. FindMeasure answers for one number at a time, so 1 to
    // 999 are tried, and all that are missing go into a single fault.
    for (int id = 1; id < 1000; ++id)
        if (app::FindMeasure(id) && !ids.contains(id)) missing += fmt::format(" {}", id);
    if (!missing.empty())
        session.faults.Refuse({kGameFolder}, "the code counts for achievements that no document has:" + missing);
}

}  // namespace

// The log has to be captured before Deserialize runs, because its complaints are the only sign
// used here that the loot could not be read. Only powers and towers are looked up in the project;
// other kinds of loot pass.
void CheckLoot(Session& session, std::string_view loot, const Place& place) {
    const CapturedLog complaints;
    const player::LootSet entries = player::LootSet::Deserialize(loot);
    if (loot.empty()) return session.faults.Refuse(place, "No rewards found");
    if (!complaints.Entries().empty()) return session.faults.Refuse(place, fmt::format("Invalid loot format {}", loot));
    const auto need = [&](const char* className, Text name) {
        if (!session.Find(className, name))
            session.faults.Refuse(place,
                                  {FaultKind::unknownComponent, name,
                                   fmt::format("there is no {} '{}' to give", className, name.View()), className});
    };
    for (const auto& entry : entries) {
        if (const auto* power = dynamic_cast<const player::PowerLoot*>(entry.get())) need("Power", power->power);
        if (const auto* tower = dynamic_cast<const player::InstaVezadoLoot*>(entry.get()))
            need("Tower", tower->baseTower);
    }
}

void CheckProgress(Session& session) {
    CheckRanks(session);
    CheckKnowledge(session);
    CheckAchievements(session);
    // A daily reward has its loot as the name of its object, the other two have it in a field.
    for (const char* className : {"Achievement", "StoreProduct", "DailyReward"})
        for (CascadingItem* item : session.project.All(className))
            CheckLoot(session, item->Is("DailyReward") ? item->object.name : item->String("loot"), item->place);
}

}  // namespace designer

/*
 * Checks the ranks in two steps. CheckRanks goes through them in order and looks at number,
 * experience and rewards. Then, for each tower set, CheckThatAllAreUnlocked compares the number of
 * locked towers with the number of rewards that unlock one.
 */
#include <fmt/ranges.h>

#include "authoring/components/Conversions.h"
#include "designer/rules/Rules.h"
#include "models/towers/TowerModel.h"
#include "util/TextFormat.h"

// That the ranks unlock all towers.
namespace designer {
namespace {

std::vector<Text> RewardsOf(CascadingItem& rank) {
    return CommaSeperatedListToStringArray(rank.String("levelUnlocks"));
}

// Whether the reward has one of the known forms and, for a tower set or a hero, names one that
// exists.
bool IsReward(Session& session, std::string_view reward) {
    // Without a colon, find() gives npos, and adding 1 makes that 0: the value is then the whole
    // reward.
    const std::string_view value = reward.substr(reward.find(':') + 1);
    if (reward.starts_with("Tower:")) return std::ranges::count(models::TowerSets, value) > 0;
    if (reward.starts_with("Hero:"))
        return std::ranges::count(session.project.All("HeroDetails"), Text(value), &CascadingItem::id) > 0;
    return reward == "Knowledge" || (reward.starts_with("MM:") && ParseNumber<int>(value));
}

// Each `Tower:SET` unlocks one tower of that set, which the player picks.
void CheckThatAllAreUnlocked(Session& session, const Items& ranks, std::string_view set) {
    const std::string reward = fmt::format("Tower:{}", set);
    std::ptrdiff_t locked = 0, unlocked = 0;
    for (const CascadingItem* entry : session.project.All("ShopTowerDetails")) {
        CascadingItem* tower = session.Find("Tower", entry->id);
        // Adds 1 or 0. DartVezado is left out, as a new profile owns it, and an entry without a
        // tower adds nothing.
        locked += tower && entry->id != "DartVezado" && tower->String("towerSet") == set;
    }
    // Repeats count: `Tower:X,Tower:X` in one rank unlocks two.
    for (CascadingItem* rank : ranks) unlocked += std::ranges::count(RewardsOf(*rank), Text(reward));
    // Too many are refused like too few. No single rank is to blame, so the last one gets the
    // fault; CheckRanks has made sure that there is one.
    if (unlocked != locked)
        ranks.back()->Refuse(
            fmt::format("{} {} towers are locked at first, and the ranks unlock {}: '{}' in levelUnlocks "
                        "stands for one",
                        locked, set, unlocked, reward));
}

}  // namespace

void CheckRanks(Session& session) {
    const Items& ranks = session.project.All("RankInfo");
    if (ranks.empty()) return session.faults.Refuse({kGameFolder}, "there are no ranks");
    for (std::size_t i = 0; i < ranks.size(); ++i) {
        // Ranks count from 1 without gaps. If rank 5 is missing, rank 6 stands in its place and is
        // told; all later ones would be off as well, so the check ends there, before the towers
        // are counted.
        if (ranks[i]->Int("rank") != static_cast<int>(i) + 1)
            return ranks[i]->Refuse(fmt::format("this is the place of rank {}", i + 1));
        // The same experience as the rank before is refused too.
        if (i > 0 && ranks[i]->Float("xpNeeded") <= ranks[i - 1]->Float("xpNeeded"))
            ranks[i]->Refuse("a rank needs more experience than the one before");
        for (const Text reward : RewardsOf(*ranks[i]))
            if (!IsReward(session, reward))
                ranks[i]->Refuse(
                    fmt::format("'{}' is no reward of a rank; there are Tower:SET with {}, Hero:NAME, "
                                "Knowledge and MM:50, with a comma between them",
                                reward.View(), fmt::join(models::TowerSets, ", ")));
    }
    for (const std::string_view set : models::TowerSets) CheckThatAllAreUnlocked(session, ranks, set);
}

}  // namespace designer

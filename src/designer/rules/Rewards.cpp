/*
 * Checks that rewards can be read and give something that exists, and that achievements have ids
 * of their own which the game can measure. CheckLoot does the first for a single text and can be
 * called from elsewhere; CheckRewards feeds it the loot of each achievement, store product and
 * daily reward.
 */
#include <fmt/core.h>

#include "app/progression/AchievementCatalogue.h"
#include "designer/rules/Rules.h"
#include "player/loot/LootSet.h"
#include "util/CapturedLog.h"

// What players get for achievements, in the chest and in the store.
namespace designer {

void CheckLoot(Session& session, std::string_view loot, const Place& place) {
    // Has to stand before Deserialize, whose complaints go to the log: any entry caught here means
    // that the text could not be read properly.
    const CapturedLog complaints;
    const player::LootSet entries = player::LootSet::Deserialize(loot);
    // Returns at once, as entries of a text read only in part would lead to further faults.
    if (loot.empty() || !complaints.Entries().empty())
        return session.faults.Refuse(place, fmt::format("'{}' is no reward", loot));
    const auto need = [&](const char* className, Text name) {
        if (!session.Find(className, name))
            session.faults.Refuse(place, fmt::format("there is no {} '{}' to give", className, name.View()));
    };
    for (const auto& entry : entries) {
        // Only powers and towers name an item of the project; other kinds of loot pass as they
        // are.
        if (const auto* power = dynamic_cast<const player::PowerLoot*>(entry.get())) need("Power", power->power);
        if (const auto* tower = dynamic_cast<const player::InstaVezadoLoot*>(entry.get()))
            need("Tower", tower->baseTower);
    }
}

void CheckRewards(Session& session) {
    // A DailyReward has its loot as its name, the others in a field.
    for (const char* className : {"Achievement", "StoreProduct", "DailyReward"})
        for (CascadingItem* item : session.project.All(className))
            CheckLoot(session, item->Is("DailyReward") ? item->object.name : item->String("loot"), item->place);
    std::set<int> ids;
    for (CascadingItem* achievement : session.project.All("Achievement")) {
        const int id = achievement->Int("achievementId");
        // The first holder of an id stays untold; each further one is refused.
        if (!ids.insert(id).second) achievement->Refuse(fmt::format("there is another achievement {}", id));
        if (!app::FindMeasure(id))
            achievement->Refuse(fmt::format(
                "nothing counts what achievement {} is for: see src/app/progression/AchievementCatalogue", id));
    }
}

}  // namespace designer

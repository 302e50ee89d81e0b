/*
 * Checks the names in a hand-written profile against the game model, the given maps and the
 * members that a profile has. FindUnknownNames first gathers the known names by kind, then runs
 * one check over the parts of the profile that refer to each kind. Every fault becomes a line of
 * text with its place and either a similar name or where to look, and the caller decides what to
 * do with them.
 */
#include "player/ProfileNames.h"

#include <fmt/core.h>

#include <algorithm>

#include "json/Json.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
#include "player/profile/ProfileModel.h"

namespace player {
namespace {

using util::Names;

// Counts the line breaks before the first place where the name stands in quotes: two breaks before
// it give "3". A name that is not found in that form gives the last line.
std::string LineOf(std::string_view text, std::string_view name) {
    const std::size_t at = text.find(fmt::format("\"{}\"", name));
    return std::to_string(1 + std::ranges::count(text.substr(0, std::min(at, text.size())), '\n'));
}

// The texts of a list, the keys of an object, or the text itself.
std::vector<std::string> NamesIn(const json::Value& value) {
    // A value of another kind, such as a number or null, leaves the list empty and so passes the
    // check.
    std::vector<std::string> names;
    if (value.IsString()) names.push_back(value.AsString());
    if (value.IsArray())
        for (const json::Value& item : value.Items())
            if (item.IsString()) names.push_back(item.AsString());
    if (value.IsObject())
        for (const json::Member& member : value.Members()) names.push_back(member.key);
    return names;
}

}  // namespace

std::vector<std::string> FindUnknownNames(std::string_view text, const json::Value& members,
                                          const models::GameModel& model, const Names& maps) {
    Names all, towers, heroes, upgrades, knowledge, powers;
    // The known members come from a default profile turned into JSON, so there is no second list
    // to keep up with ProfileModel.
    for (const std::string& member : NamesIn(json::ToValue(ProfileModel()))) ++all[member];
    for (const models::TowerDetailsModel* tower : model.towerSet) ++towers[std::string(tower->towerId)];
    for (const models::TowerDetailsModel* hero : model.heroSet) ++heroes[std::string(hero->towerId)];
    for (const models::UpgradeModel* upgrade : model.upgrades) ++upgrades[std::string(upgrade->name)];
    for (const models::PowerModel* power : model.powers) ++powers[std::string(power->name)];
    for (const models::KnowledgeSetModel* set : model.knowledgeSets)
        for (const models::KnowledgeTierModel* tier : set->tiers)
            for (const models::KnowledgeModel* item : tier->items) ++knowledge[std::string(item->id)];

    std::vector<std::string> unknown;
    const auto check = [&](const json::Value& value, std::string_view kind, const Names& known,
                           std::string_view place) {
        for (const std::string& name : NamesIn(value)) {
            // With no known names there is nothing to compare with, and the kind is skipped.
            // Otherwise a missing map folder would make a fault of each map.
            if (known.empty() || known.contains(name)) continue;
            // Empty if no known name comes close; the message then points to the place that has
            // the names.
            const std::string near = util::Ask(util::Nearest(name, known, true).name);
            unknown.push_back(fmt::format("{}: there is no {} '{}'{}", LineOf(text, name), kind, name,
                                          near.empty() ? fmt::format(": {} has their names", place) : near));
        }
    };
    check(members, "member", all, "src/player/profile/ProfileModel.h");
    // NamesIn takes the texts of a list or the keys of an object, so the same check serves either
    // form.
    for (const char* list : {"unlockedTowers", "towerXp", "instaTowers"})
        check(members[list], "tower", towers, "content/game/shop.xml");
    for (const char* list : {"unlockedHeroes", "primaryHero", "secondaryHero"})
        check(members[list], "hero", heroes, "content/game/shop.xml");
    for (const char* list : {"acquiredUpgrades", "viewedUpgrades"})
        check(members[list], "upgrade", upgrades, "content/game/towers/");
    check(members["acquiredKnowledge"], "knowledge", knowledge, "content/game/knowledge/");
    check(members["powersData"], "power", powers, "content/game/powers.xml");
    check(members["mapInfo"]["maps"], "map", maps, "content/maps/MapSet.xml");
    return unknown;
}

}  // namespace player

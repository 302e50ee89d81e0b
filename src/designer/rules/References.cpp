/*
 * Checks texts that name something else. Most checks collect the names that exist into a set and
 * hand it to CheckWords, together with the fields that may only hold such names. Targets and
 * effects are compared here instead, since they may name only a part: the end of a name, or a
 * piece of an id.
 */
#include <fmt/core.h>

#include <algorithm>

#include "authoring/checks/AfterExport.h"
#include "designer/rules/Rules.h"
#include "engine/xml/FaultKinds.h"
#include "models/towers/TowerModel.h"
#include "util/TextFormat.h"

// Texts that name something else, which then has to be there.
namespace designer {
namespace {

void CheckTowersAndSets(Session& session) {
    Project& project = session.project;
    // Towers are collected by baseId, so all states of a tower stand for one name. Hero and Items
    // are added to the sets by hand.
    Words sets(std::begin(models::TowerSets), std::end(models::TowerSets)), towers;
    sets.insert({"Hero", "Items"});
    for (CascadingItem* item : session.Everything())
        if (item->Is("Tower")) towers.insert(item->String("baseId"));
    static constexpr FieldOfClass namingSets[] = {{"towerSet"}, {"towerSets"}, {"towerSetToLock"}};
    CheckWords(project, namingSets, sets, "tower set");
    // baseId is bound to a class here, because a Tower has a field of that name as well.
    static constexpr FieldOfClass namingTowers[] = {
        {"filterTower"},
        {"filterTowers"},
        {"towerBaseId"},
        {"towerId"},
        {"baseTowerID"},
        {"towerToLock"},
        {"towerIgnoreList"},
        {"ignoreList"},
        {"affectList"},
        {"whitelistedTowers"},
        {"filterOutSpecificTowers"},
        {"baseSubTowerId"},
        {"baseId", "FilterInBaseTowerId"},
        {"towers", "OnVezadoKnowledgePurchaseMod"},
    };
    CheckWords(project, namingTowers, towers, "tower");
    // Only now, after the checks above: the fields below also take `*` and whole sets, which must
    // not pass as the name of a tower in the others.
    towers.insert("*");
    towers.insert(sets.begin(), sets.end());
    static constexpr FieldOfClass subscribing[] = {
        {"towers", "AppliesTo"}, {"shop", "AppliesTo"}, {"tower", "SimTowerDiscountMod"}};
    CheckWords(project, subscribing, towers, "tower or set");
}

// Here `*` always passes, for everything of the class.
void CheckNamesOf(Project& project, const char* className, FieldOfClass field) {
    Words names{"*"};
    // A name that contains a comma goes in as its pieces, because the fields that name it are cut
    // at commas too.
    for (const CascadingItem* item : project.All(className))
        for (Text name : CommaSeperatedListToStringArray(item->object.name))
            names.insert(name);  // as lists lose blanks
    CheckWords(project, {&field, 1}, names, className);
}

// They are the ends of names.
void CheckTargetNames(const Items& all) {
    // A target `Dart` is met by any object whose name ends so, like `BigDart`. Each target of the
    // list is told for itself.
    for (CascadingItem* item : all) {
        if (item->type.FieldIndex("targetNames") < 0) continue;
        for (Text target : CommaSeperatedListToStringArray(item->String("targetNames")))
            if (std::ranges::none_of(all, [&](auto* other) { return other->object.name.View().ends_with(target); }))
                item->Refuse({FaultKind::unknownName, target,
                              fmt::format("there is no shot or other object whose name ends in '{}'", target.View())});
    }
}

// Whoever asks a unit for an effect goes by the id that the effect gives it, or by a part of that.
void CheckEffects(const Items& all) {
    // The field to read and the class that asks with it.
    static constexpr FieldOfClass asking[] = {
        {"mutationId", "FilterMutatedTarget"}, {"slowId", "SlowModifierForTag"}, {"freezeId", "FreezeModifierForTags"}};
    Words given;
    // A Filter is left out, since its mutationId asks for an effect; counted here, it would answer
    // itself.
    for (CascadingItem* item : all)
        if (!item->Is("Filter") && item->type.FieldIndex("mutationId") >= 0) given.insert(item->String("mutationId"));
    for (CascadingItem* item : all) {
        // The first row whose class fits decides which field is read; items that ask for nothing
        // are skipped.
        const auto asked = std::ranges::find_if(asking, [&](const auto& one) { return item->Is(one.className); });
        if (asked == std::end(asking)) continue;
        // Part of an id is enough: `Ice` is met by a given `IceShards`.
        for (Text id : CommaSeperatedListToStringArray(item->String(asked->field)))
            if (std::ranges::none_of(given, [&](std::string_view one) { return one.find(id.View()) != one.npos; }))
                item->Refuse(
                    {FaultKind::unknownName, id,
                     fmt::format("{} {}: nothing gives the effect '{}'", item->type.name, asked->field, id.View())});
    }
}

}  // namespace

void CheckReferences(Session& session) {
    Project& project = session.project;
    const Items& all = session.Everything();
    CheckTowersAndSets(session);
    CheckNamesOf(project, "Power", {"powers", "AppliesTo"});
    CheckNamesOf(project, "Upgrade", {"upgradeName"});
    CheckNamesOf(project, "RoundSet", {"sceneName"});
    CheckTargetNames(all);
    CheckEffects(all);
}

}  // namespace designer

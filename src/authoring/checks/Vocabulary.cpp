/*
 * Checks the comma lists in which components name units, tags, damage types, grounds and classes
 * of overlays, so that a misspelt word is refused and does not simply match nothing. CheckWords
 * does this for one vocabulary at a time. CheckUnitsAndDamageTypes puts together the known words
 * and the fields that hold them, and calls it for each vocabulary. Units and most tags are
 * collected from the project itself, while the other vocabularies are fixed lists.
 */
#include <fmt/ranges.h>

#include <algorithm>
#include <set>

#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Project.h"
#include "authoring/checks/AfterExport.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace authoring {

namespace {

// All of them, if they are few: somebody new cannot guess them.
std::string ToChooseFrom(const Words& known) {
    constexpr std::size_t kFew = 12;
    // The 11 classes of overlays are all listed in the message. With 13 words this would be empty,
    // and CheckWords, if it has no advice either, then reports an unknownName instead of a plain
    // fault.
    return known.size() <= kFew ? fmt::format("; there are {}", fmt::join(known, ", ")) : "";
}

}  // namespace

void CheckWords(Project& project, std::span<const FieldOfClass> fields, const Words& known, std::string_view what,
                const std::string& advice) {
    for (CascadingItem* item : project.Everything()) {
        for (const FieldOfClass& wanted : fields) {
            // A field of this name may be missing in one class and of another kind in the next.
            // Only Text fields are read as lists of words.
            const int index = item->type.FieldIndex(wanted.field);
            if (index < 0 || item->type.fields[index].kind != Kind::Text) continue;
            if (!wanted.className.empty() && !item->Is(wanted.className)) continue;
            const Slot& slot = item->Calculated(index);
            for (Text word : CommaSeperatedListToStringArray(slot.value)) {
                if (known.contains(word) || slot.text.IsNullOrEmpty()) continue;  // an inherited one has been told
                const std::string choices = advice.empty() ? ToChooseFrom(known) : advice;
                const FaultKind kind = choices.empty() ? FaultKind::unknownName : FaultKind::plain;
                project.faults.Refuse(slot.place, {kind, word,
                                                   fmt::format("{} {}: there is no {} '{}'{}", item->type.name,
                                                               wanted.field, what, word.View(), choices),
                                                   what});
            }
        }
    }
}

void CheckUnitsAndDamageTypes(Project& project) {
    Words tags{"Camo", "Grow", "Fortified", "Rozus"}, units{"*"};
    for (CascadingItem* unit : project.All("AnyQuorb")) {
        units.insert(unit->object.name);
        for (Text tag : CommaSeperatedListToStringArray(unit->String("tags"))) tags.insert(tag);
    }
    // A tag may exist only because something hands it out during play, so these count as known
    // even if no unit states them.
    for (CascadingItem* tagger : project.Everything())
        if (tagger->Is("AddTagToQuorb")) tags.insert(tagger->String("quorbTag"));
    // The fields below take units and tags alike, so the tags join the units once they are
    // complete. They also stay a set of their own, because the advice lists the tags but not the
    // units.
    units.insert(tags.begin(), tags.end());
    // The last two are tied to a class: without it, every class with a Text field called tags or
    // units would be checked against these words.
    static constexpr FieldOfClass namingUnits[] = {
        {"quorbTag"},
        {"quorbTags"},
        {"quorbTagExclude"},
        {"quorbId"},
        {"quorbBaseId"},
        {"quorbName"},
        {"quorbTypes"},
        {"tagValue"},
        {"ignoreTags"},
        {"blacklistTags"},
        {"whitelistTags"},
        {"tagID"},
        {"ignoreImmunityForQuorbTypes"},
        {"tags", "FreezeModifierForTags"},
        {"units", "AppliesTo"},
    };
    CheckWords(project, namingUnits, units, "unit or tag",
               fmt::format("; there are the tags {}", fmt::join(tags, ", ")));

    const Words damageTypes{"Normal", "Sharp",  "Explosion", "Cold", "Glacier",
                            "Energy", "Plasma", "Fire",      "Acid", "ALL"};
    static constexpr FieldOfClass namingDamageTypes[] = {
        {"damageType"},
        {"damageTypes"},
        {"altDamageTypes"},
        {"damageTypeChange"},
        {"onlyChangeIfCurrentIs"},
        {"removeDamageImunity"},
        {"type", "DamageTypeImunity"},
        {"blacklist", "DamageTypeImunity"},
        {"type", "RemoveDamageTypeModifier"},
    };
    CheckWords(project, namingDamageTypes, damageTypes, "damage type");

    for (CascadingItem* item : project.Everything()) {
        // Filters may list several types, other classes with this field may not. "Sharp,Cold" on a
        // hit passes the check of words above, since both are known, and is refused only here.
        const bool isHit = !item->Is("Filter") && item->type.FieldIndex("damageType") >= 0;
        if (isHit && item->String("damageType").Contains(","))
            item->Refuse(fmt::format("a hit has one damageType: with '{}' it fails wherever one of them would",
                                     item->String("damageType").View()));
    }

    const Words areas{"Land", "land", "Water", "water"};
    static constexpr FieldOfClass namingAreas[] = {{"placeableArea"}, {"areaType"}};
    CheckWords(project, namingAreas, areas, "ground");

    const Words overlays{"Red", "Blue", "Green", "Yellow", "Pink", "White", "Rozu", "Rir", "Vizi", "Zoz", "Dud"};
    static constexpr FieldOfClass namingOverlays[] = {{"overlayClass"}};
    CheckWords(project, namingOverlays, overlays, "class of overlays");
}

}  // namespace authoring

/*
 * Turns each unit that offers variants into a row of siblings, one for every combination of
 * suffixes, with the original left as the plain one. ExpandVariants first notes what all units
 * offer, since a unit's references to others may take only the suffixes those others have. Expand
 * then inserts the copies, and Become cuts each down to its own parts, renames it and adjusts its
 * components.
 */
#include <fmt/core.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <map>

#include "authoring/cascade/Project.h"
#include "authoring/expander/Expander.h"
#include "engine/xml/FaultKinds.h"
#include "util/Constants.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

using Variants = std::vector<Text>;

constexpr const char* kSuffixes[] = {Constants::regrow, Constants::fortified, Constants::camo};  // in a name's order
constexpr const char* kFortifiedHealth = "2.5";

bool Has(const Variants& variants, Text variant) { return std::ranges::count(variants, variant) > 0; }

// Every choice among them, the empty one first.
std::vector<Variants> Combinations(const Variants& offered) {
    std::vector<Variants> all{{}};
    // Each suffix on offer doubles the list, so Regrow and Camo give: none, Regrow, Camo, Regrow
    // with Camo. An unknown or repeated variant adds nothing, and the order within a choice is
    // that of kSuffixes, however the document lists them.
    for (Text suffix : kSuffixes) {
        // The length is fixed beforehand, as the loop itself appends.
        for (std::size_t i = 0, before = all.size(); i < before && Has(offered, suffix); ++i) {
            all.push_back(all[i]);
            all.back().push_back(suffix);
        }
    }
    return all;
}

void RefuseUnknown(Text variant, const SceneObject& object, const Place& place) {
    if (!variant || std::ranges::count(kSuffixes, variant.View()) > 0) return;
    object.project.faults.Refuse(place, {FaultKind::unknownName, variant,
                                         fmt::format("'{}' is no variant: Regrow, Fortified or Camo", variant.View())});
}

// A part marked for Camo stays in every combination with Camo, and an unmarked part stays in all.
// Children that are removed are not searched further.
void RemoveWhatIsForOthers(SceneObject& object, const Variants& own) {
    const auto isForOthers = [&](const auto& part) {
        RefuseUnknown(part->only, object, part->place);
        return part->only && !Has(own, part->only);
    };
    std::erase_if(object.items, isForOthers);
    std::erase_if(object.children, isForOthers);
    for (const auto& child : object.children) RemoveWhatIsForOthers(*child, own);
}

// The brackets make the factor apply to the whole expression: "4+6" becomes "(4+6)*2.5", which is
// 25 and not 19. A missing component or an unstated field is left alone.
void Multiply(CascadingItem* item, std::string_view field, const char* factor) {
    if (item && item->IsStated(field))
        item->GetExpression(field).text = fmt::format("({})*{}", item->GetExpression(field).text.View(), factor);
}

class UnitExpander {
public:
    explicit UnitExpander(const std::vector<Reader::UnitToVary>& units) {
        for (const auto& [unit, variants] : units) offered_[unit->name] = variants;
    }

    // Needs a unit with a parent. The siblings are held by pointer, so `unit` stays valid while
    // their list grows.
    void Expand(SceneObject& unit, const Variants& offered) const {
        for (Text variant : offered) RefuseUnknown(variant, unit, unit.place);
        unit.isState = true;
        auto& siblings = unit.parent->children;
        int at = unit.SiblingIndex();
        for (const Variants& own : Combinations(offered)) {
            if (own.empty()) continue;
            SceneObject& copy = **siblings.insert(siblings.begin() + ++at, unit.Copy());
            copy.parent = unit.parent;
            Become(copy, own);
        }
        // The original comes last, because this removes the parts meant for variants, which the
        // copies need.
        Become(unit, {});
    }

private:
    // A unit's name with those of the suffixes that this unit comes in.
    std::string WithSuffixes(Text name, const Variants& own) const {
        std::string result(name.View());
        // A name without an entry stays as it is. For Regrow with Camo, a unit that offers only
        // Camo gets only that suffix, which is the name its own copy bears.
        const auto offered = offered_.find(name);
        for (Text suffix : own)
            if (offered != offered_.end() && Has(offered->second, suffix)) result += suffix.View();
        return result;
    }

    void PassOnSuffixes(const SceneObject& unit, const char* className, const char* field, const Variants& own) const {
        for (CascadingItem* item : unit.Find(className, Scope::Own)) {
            std::vector<std::string> names;
            for (Text name : CommaSeperatedListToStringArray(item->GetExpression(field).text))
                names.push_back(WithSuffixes(name, own));
            item->GetExpression(field).text = fmt::format("{}", fmt::join(names, ","));
        }
    }

    void Become(SceneObject& unit, const Variants& own) const {
        // Looked up under the old name, so this has to precede the renaming.
        const std::string suffix = WithSuffixes(unit.name, own).substr(unit.name.Size());
        unit.name = unit.name + suffix;
        RemoveWhatIsForOthers(unit, own);
        if (!unit.children.empty() && unit.children.front()->asset)
            unit.children.front()->asset = unit.children.front()->asset + suffix;

        CascadingItem& variable = unit.AddItem(ItemClass::Named("StringVariableQuorb"), unit.place);
        variable.id = "variant";
        variable.State("value", suffix.empty() ? "{empty}" : suffix);

        for (const char* mark : {Constants::fortified, Constants::camo})
            if (Has(own, mark)) unit.AddItem(ItemClass::Named(mark), unit.place);
        // The parts for others are gone by now, so what is multiplied is the component that this
        // variant keeps.
        if (Has(own, Constants::fortified)) {
            Multiply(unit.Get("RecieveDamage"), "health", kFortifiedHealth);
            Multiply(unit.Get("Leak"), "damage", kFortifiedHealth);
        }
        PassOnSuffixes(unit, "SpawnChildren", "children", own);
        PassOnSuffixes(unit, "Grow", "growTo", own);
    }

    std::map<std::string_view, Variants> offered_;
};

}  // namespace

void ExpandVariants(const std::vector<Reader::UnitToVary>& units) {
    const UnitExpander expander(units);
    for (const auto& [unit, variants] : units) expander.Expand(*unit, variants);
}

}  // namespace authoring

/*
 * Refuses structures that would export but play differently from what was written. CheckStructure
 * takes every component once for the local rules on ids, variables, weapons, priorities and
 * prerequisites. Then it compares, in both directions, the pairs of states in mustAgree, which
 * differ in the order of buying the first two tiers. Two steps depend on what went before: idle
 * components are looked for only while nothing has been refused, and states are compared only if
 * the ids are unique. A failed check reports its fault, and the walk over the components goes on.
 */
#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <set>

#include "authoring/cascade/CascadingExpression.h"
#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Evaluator.h"
#include "authoring/cascade/Project.h"
#include "authoring/checks/AfterExport.h"
#include "engine/xml/FaultKinds.h"

namespace authoring {
namespace {

// Two such components with one id would take each other's parent for their own.
bool HasIdOfItsOwn(const CascadingItem& item) {
    if (!item.type.isProxy || !item.object.StateName() || item.object.GetInParents("Quorb")) return true;
    for (const auto& other : item.object.items) {
        // Only the components ahead of this one are compared, so of two namesakes just the later
        // one is refused.
        if (other.get() == &item) return true;
        // The classes need not be equal to clash: it is enough that one derives from the other.
        if (other->id != item.id || !(other->type.IsA(item.type) || item.type.IsA(other->type))) continue;
        if (item.Is("Variable"))
            item.Refuse(fmt::format("the variable '{}' is there already, from {}: write its value there",
                                    item.id.View(), OwnPlace(other->place).ToString()));
        else if (&other->type == &item.type)
            item.Refuse(fmt::format("there is a {} already, from {}: write one for both, or give this one an id",
                                    item.type.name, OwnPlace(other->place).ToString()));
        else item.Refuse(fmt::format("{} and {} on one object need different ids", other->type.name, item.type.name));
        return false;
    }
    return true;
}

void CheckVariable(CascadingItem& variable) {
    if (variable.id == "" || variable.id == "x" || variable.id == "b" || variable.id == "t")
        variable.Refuse("a variable needs an id, and not x, b or t");
    // A variable beside ModVariables takes over the value of its namesake.
    if (!variable.IsStated("value") && !variable.Parent() && !variable.object.Get("ModVariables"))
        variable.Refuse(fmt::format("the variable '{}' has no value", variable.id.View()));
    if (GlobalExpressionParamater(variable.id))
        variable.Refuse(
            fmt::format("'{}' is a constant of all formulas, and no name for a variable", variable.id.View()));
}

void CheckSubTower(const CascadingItem& tower) {
    const SceneObject* above = tower.object.parent;
    if (above && above->GetInParents("Attack"))
        tower.Refuse("an attack would fire the weapons of a tower within it: put the tower beside the attack");
}

// There are three answers: nothing if no filter is found or the one found is of another class,
// otherwise whether camouflaged units are seen. An isActive of "false", or anything else but
// "true", counts as seeing them.
std::optional<bool> SeesCamo(const SceneObject& object) {
    CascadingItem* filter = object.Get("FilterInvisible");
    if (!filter || filter->type.name != "FilterInvisible") return std::nullopt;
    return filter->String("isActive") != "true";
}

void CheckCamo(CascadingItem& weapon) {
    const CascadingItem* attack = weapon.object.GetInParents("Attack");
    const CascadingItem* shot = weapon.Reference("projectile");
    if (!shot) shot = weapon.object.GetComponentInImediateChildren("Projectile");
    // An empty answer equals neither true nor false, so nothing is refused unless both the attack
    // and the shot have a filter.
    if (attack && shot && SeesCamo(attack->object) == true && SeesCamo(shot->object) == false)
        shot->Refuse("the attack aims at camouflaged units, but this shot's FilterInvisible lets them pass");
}

// Looks only at towers that can be bought: no match could be played with one whose weapon has no emission.
void CheckEmission(CascadingItem& weapon) {
    if (weapon.object.StateName() && !weapon.Reference("emission") && !weapon.object.Get("Emission"))
        weapon.Refuse("a Weapon needs an emission: <with.SingleEmission/> releases one shot at a time");
}

// An attack asks its provider, or what the player has chosen.
void CheckPriorities(CascadingItem& attack) {
    const CascadingItem* provider = attack.Reference("targetProvider");
    for (CascadingItem* type : attack.object.Find("TargetTypeBehavior", Scope::Below)) {
        if (type == provider || type->Bool("isSelectable")) continue;
        // A class without the field gives a negative index. Its components cannot be made
        // selectable, so the advice is then to name them as the provider.
        const bool canBeChosen = type->type.FieldIndex("isSelectable") >= 0;
        type->Refuse(fmt::format("nobody can choose this {}: write {}", type->type.name,
                                 canBeChosen ? "isSelectable=\"true\"" : "its name into the attack's targetProvider"));
    }
}

// Searches depth first through the prerequisites of prerequisites. The set ends the search on
// loops that do not contain the wanted one: if A requires B, B requires C and C requires B, the
// search for A meets B a second time, cannot insert it again and returns false.
bool Requires(const CascadingItem& knowledge, const CascadingItem& wanted, std::set<const CascadingItem*>& seen) {
    for (CascadingItem* prerequisite : knowledge.object.Find("Prerequisite", Scope::Below)) {
        const CascadingItem* required = prerequisite->Reference("required");
        if (required == &wanted) return true;
        if (required && seen.insert(required).second && Requires(*required, wanted, seen)) return true;
    }
    return false;
}

void CheckPrerequisites(const CascadingItem& knowledge) {
    std::set<const CascadingItem*> seen;
    if (Requires(knowledge, knowledge, seen))
        knowledge.Refuse(fmt::format("'{}' is among its own prerequisites", knowledge.object.name.View()));
}

// A component in the wrong place is simply not gathered. One that some state uses may lie idle in others.
void CheckThatAllIsUsed(const Items& all) {
    // One place in the source can yield components in many states, so place and class together
    // stand for what was written there. If it was read in one state, its idle copies in the others
    // are not refused.
    const auto key = [](const CascadingItem& item) { return KeyOf(item.place) + std::string(item.type.name); };
    Items idle;
    std::copy_if(all.begin(), all.end(), std::back_inserter(idle), [](const CascadingItem* item) {
        return item->type.definition && item->enabled && !item->wasRead && !item->Is("HintMessage");
    });
    // A key ends in the name of the class, so only read components of a class that also has idle
    // ones can matter. The rest are left out before their keys are built.
    std::set<const ItemClass*> idleClasses;
    for (const CascadingItem* item : idle) idleClasses.insert(&item->type);
    std::set<std::string> used;
    for (const CascadingItem* item : all)
        if (item->wasRead && idleClasses.contains(&item->type)) used.insert(key(*item));

    // What stands below one of them, or beside it on its element, is idle for the same reason.
    const auto isTold = [&](const CascadingItem& item) {
        // Climbs from the component's own object to the root and looks at the first item of each
        // object. If that is an idle element, it accounts for this component too. The comparison
        // with &item keeps an element from silencing itself.
        for (const SceneObject* object = &item.object; object; object = object->parent) {
            const CascadingItem* element = object->items.empty() ? nullptr : object->items.front().get();
            if (element && element != &item && element->isElement && std::ranges::count(idle, element) > 0) return true;
        }
        return false;
    };
    for (const CascadingItem* item : idle) {
        if (used.contains(key(*item)) || isTold(*item)) continue;
        if (item->object.StateName() || item->object.GetInParents("Power"))
            item->Refuse(
                fmt::format("nothing gathers this {} here, and nothing refers to it: docs/content.md tells who gathers "
                            "what",
                            item->type.name));
    }
}

// ---- the order of buying --------------------------------------------------------------------------------------------

bool Agree(const Field& field, const Slot& a, const Slot& b) {
    if (field.IsReference()) return a.text == b.text;
    // The tolerance is relative to a: 100 and 100.0005 agree, since 0.0005 is below 0.001, but 100
    // and 100.01 do not. If a is 0, b has to be exactly 0. The value has to be equal as well,
    // however close the numbers are.
    return a.value == b.value && std::abs(a.number - b.number) <= 1e-5 * std::abs(a.number);
}

// Neither order of buying has changed this formula. If the values differ, they follow a variable, which is told by
// itself. (An upgrade with `x` leaves its value behind, and no formula.)
bool IsUntouched(const Slot& a, const Slot& b) { return !a.isFresh && !b.isFresh && a.text == b.text && a.text != ""; }

// Which of the upgrades that led there does not fit the others: one that forgets what was before, or that multiplies
// it.
const Slot* FindOddEdit(CascadingItem& item, int index) {
    const auto multiplies = [](const Slot& edit) { return edit.text.View().find_first_of("*/") != std::string::npos; };
    const Slot* odd = nullptr;
    // Goes from the latest edit towards the base and stops before a component without a parent:
    // that one is the start, and not an edit of anything.
    for (CascadingItem* at = &item; at && &at->type == &item.type && at->Parent(); at = at->Parent()) {
        const Slot& edit = at->slots[index];
        if (!edit.isFresh) continue;
        // An edit that does not use the value before it discards what the other upgrade did, so it
        // is returned at once. Otherwise the first fresh edit is kept until a multiplying one
        // replaces it: if x+1 is met first and x*2 next, the answer is x*2.
        if (!UsesParent(item.type.fields[index], edit.text)) return &edit;
        if (!odd || multiplies(edit)) odd = &edit;
    }
    return odd;
}

// `pace` if the base tower has rate="pace".
Text VariableBehind(CascadingItem& item, int index) {
    // The whole formula has to be the id of a variable on the base tower's own object. With a
    // variable pace, the formula pace is returned, while pace*2 gives an empty Text, and so does a
    // base of another class.
    CascadingItem* base = item.GetBase();
    const Text formula = base && &base->type == &item.type ? base->slots[index].text : Text();
    const CascadingItem* tower = base ? base->object.GetInParents("Tower") : nullptr;
    const Items variables = tower ? tower->object.Find("Variable", Scope::Own) : Items();
    return std::ranges::count(variables, formula, &CascadingItem::id) > 0 ? formula : Text();
}

// An upgrade changes the variable, and this does not follow it.
std::string TellFixed(std::string_view field, std::string_view formula, std::string_view variable) {
    // The advice depends on whether the formula builds on the value before it. For rate="x*0.5"
    // and the variable pace it is a Set on #pace with the value x*0.5; for rate="2" it is to write
    // rate="pace" or a formula with pace.
    return fmt::format("{}=\"{}\" stays as it is when upgrades change '{}': write {}", field, formula, variable,
                       UsesName(formula, "x") ? fmt::format("<Set on=\"#{}\" value=\"{}\"/>", variable, formula)
                                              : fmt::format("{}=\"{}\", or a formula with it", field, variable));
}

// Both items must be of the same class, which the search in the other Compare ensures: one index
// then fits the fields and the slots of both.
void Compare(CascadingItem& item, CascadingItem& other) {
    for (int i = 0; i < static_cast<int>(item.slots.size()); ++i) {
        const Field& field = item.type.fields[i];
        const bool isLook = item.Is("Tower") && field.kind == Kind::Asset;
        if (isLook || IsUntouched(item.slots[i], other.slots[i]) ||
            Agree(field, item.Calculated(i), other.Calculated(i)))
            continue;
        // The edit to blame may lie on either side, and the item's own chain is asked first. If
        // neither has one, the fault falls on the item's place and carries the name of the state
        // instead.
        const Slot* odd = FindOddEdit(item, i) ? FindOddEdit(item, i) : FindOddEdit(other, i);
        const Text variable = VariableBehind(item, i);
        item.object.project.faults.Refuse(
            odd ? odd->place : item.place,
            odd && variable
                ? TellFixed(field.name, odd->text, variable)
                : fmt::format("{} {} depends on the order in which the first two tiers are bought: let both "
                              "upgrades add to it, or both multiply it",
                              item.type.name, item.Is("Variable") ? item.id.View() : field.name),
            odd ? Text() : item.object.StateName());
    }
}

// Goes through what the first object has and looks for its counterpart by class and id. What only
// the other one has goes unnoticed here, so the caller has to compare both ways.
void Compare(const SceneObject& object, const SceneObject* other) {
    for (const auto& item : object.items) {
        if (item->Is("UpgradePath")) continue;
        const Items there = other ? other->Find(item->type.name, Scope::Own) : Items();
        const auto same = std::ranges::find_if(
            there, [&](const CascadingItem* one) { return &one->type == &item->type && one->id == item->id; });
        if (same != there.end()) Compare(*item, **same);
        else
            item->Refuse(
                fmt::format("whether {} is there depends on the order of the first two tiers", item->type.name));
    }
    // A child without a counterpart is compared with null. Each component in it is then a fault,
    // except the upgrade paths.
    for (const auto& child : object.children) Compare(*child, other ? other->Child(child->name) : nullptr);
}

}  // namespace

void CheckStructure(Project& project) {
    const Items all = project.Everything();
    // After a fault whole definitions are not built, and would all seem unused.
    if (project.faults.refused.IsEmpty()) CheckThatAllIsUsed(all);
    bool areUnique = true;
    for (CascadingItem* item : all) {
        // The call stands in a &= so that it runs for every component. With && the first clash
        // would hide all later ones.
        areUnique &= HasIdOfItsOwn(*item);
        if (item->Is("Variable")) CheckVariable(*item);
        if (item->Is("Tower")) CheckSubTower(*item);
        if (item->Is("Knowledge")) CheckPrerequisites(*item);
        if (item->Is("Weapon")) CheckCamo(*item);
        if (item->Is("Weapon")) CheckEmission(*item);
        if (item->Is("Attack")) CheckPriorities(*item);
    }
    if (!areUnique) return;  // one would be compared with its namesake
    for (const auto& [state, otherOrder] : project.mustAgree) {
        Compare(*state, otherOrder);
        Compare(*otherOrder, state);
    }
}

}  // namespace authoring

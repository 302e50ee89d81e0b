/*
 * Checks for an attack by AirUnit that its tower has such a craft, that something moves it, that
 * its way and its aim fit together, and that its weapons fire from it. CheckAttack goes up from
 * the attack to the tower and from there down to the crafts, but takes the weapons from below the
 * attack itself. Movements on the AirUnit's own object are refused apart from this, whether there
 * is an attack or not.
 */
#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
#include "designer/Towers.h"

// Towers that fly: the tower itself stays on its pad, and its AirUnit has to leave it, find its way and shoot.
namespace designer {
namespace {

bool IsPattern(const CascadingItem* target) { return target->type.name.ends_with("Pattern"); }

// One component below the craft with Movement in its class name is enough.
void CheckThatItLeaves(const CascadingItem& craft) {
    const auto moves = [](const CascadingItem* item) { return item->type.name.find("Movement") != std::string::npos; };
    if (std::ranges::none_of(craft.object.Find("Component", Scope::Below), moves))
        craft.Refuse("this never leaves its pad: put a movement onto a child, like <HeliMovement/>");
}

void CheckWay(CascadingItem& attack, const CascadingItem& tower) {
    // all_of is true for an empty list, so an attack without target types has to be left out
    // first. Where patterns are mixed with other types, the rule does not apply.
    const Items targets = attack.object.Find("TargetTypeBehavior", Scope::Below);
    if (!targets.empty() && std::ranges::all_of(targets, IsPattern) && !attack.Bool("fireWithoutTarget"))
        attack.Refuse("what flies a figure aims at nobody: write fireWithoutTarget=\"true\"");
    // A pattern anywhere below the tower will do, even under another attack.
    if (std::ranges::any_of(tower.object.Find("TargetTypeBehavior", Scope::Below), IsPattern)) return;
    for (const char* movement : {"PathMovement", "CircleMovement", "FigureEightMovement"})
        if (!tower.object.Find(movement, Scope::Below).empty())
            attack.Refuse(
                fmt::format("nothing tells the {} where to fly: add <with.CirclePattern isSelectable=\"true\" "
                            "radius=\"36\"/>",
                            movement));
}

void CheckWeapon(const CascadingItem& weapon) {
    // Gathered first, so that a weapon lacking both is told so in one message.
    std::string missing;
    for (const char* needed : {"FireFromAirUnit", "AnimateAirUnitOnFire"})
        if (weapon.object.Find(needed, Scope::Below).empty()) missing += fmt::format("<with.{}/>", needed);
    if (!missing.empty()) weapon.Refuse("what flies shoots from the air: add " + missing);
}

void CheckAttack(CascadingItem& attack) {
    const CascadingItem* tower = attack.object.GetInParents("Tower");
    // An attack outside a tower has no craft to be compared with.
    if (!tower) return;
    const Items crafts = tower->object.Find("AirUnit", Scope::Below);
    if (crafts.empty()) return attack.Refuse("this attack flies with an AirUnit, and the tower has none");
    for (const CascadingItem* craft : crafts) CheckThatItLeaves(*craft);
    CheckWay(attack, *tower);
    for (const CascadingItem* weapon : attack.object.Find("Weapon", Scope::Below)) CheckWeapon(*weapon);
}

}  // namespace

void CheckFlyers(Session& session) {
    for (CascadingItem* item : session.Everything()) {
        if (item->Is("AttackAirUnit")) CheckAttack(*item);
        if (item->object.Get("AirUnit") && !item->object.Get("Tower") &&
            IsAny(*item, {"CircleMovement", "FigureEightMovement", "FighterMovement", "HeliMovement", "PathMovement",
                          "PathMovementFromScreenCenter"}))
            item->Refuse("here this moves the tower: put it onto a child of the AirUnit");
    }
}

}  // namespace designer

#include <fmt/core.h>

#include <algorithm>
#include <set>

#include "designer/Checks.h"
#include "designer/Towers.h"
#include "models/towers/KnownNames.h"

// The names and ids by which a match finds something in a tower. With another one a rule is lost in silence.
namespace designer {
namespace {

// Abilities and saved matches find an attack by its name.
void CheckNamesOfAttacks(const CascadingItem& tower) {
    std::set<std::string_view> names;
    for (const CascadingItem* attack : Within(tower, "Attack")) {
        if (!names.insert(Text("AttackModel_") + attack->object.name + "_" + attack->id).second)
            attack->Refuse(fmt::format("another attack of the tower is called '{}' too", attack->object.name.View()));
    }
    if (names.contains(known::kMainAttack)) return;
    for (const char* className : {"RozuBarrage", "HarrowdBaseRotation", "VezadoTemple"}) {
        for (const CascadingItem* item : Within(tower, className))
            item->Refuse(fmt::format("{} looks for an attack that is called 'Attack' and has no id", className));
    }
}

void CheckDiving(CascadingItem& submerge) {
    const CascadingItem* attack = submerge.Reference("submergeAttack");
    if (attack && !attack->object.name.Contains(known::kDivingAttack))
        attack->Refuse("under water only an attack with 'SubmergeAttack' in its name fires");
    const CascadingItem* tower = submerge.object.GetInParents("Tower");
    const auto isSelectable = [](CascadingItem* target) { return target->Bool("isSelectable"); };
    if (tower && std::ranges::none_of(Within(*tower, "SubmergedTarget"), isSelectable))
        submerge.Refuse("nobody can send it down: add <with.SubmergedTarget isSelectable=\"true\"/> to its attack");
}

void CheckTrap(CascadingItem& trap) {
    const CascadingItem* payout = trap.Reference("projectile");
    if (payout && payout->object.name != known::kFullTrap)
        payout->Refuse("what a full trap leaves counts towards the limit of traps only if it is called 'Full'");
}

void CheckWrath(const CascadingItem& wrath) {
    const CascadingItem* tower = wrath.object.GetInParents("Tower");
    const auto isBolt = [](CascadingItem* shot) { return shot->String("display").Contains(known::kWrathfulShot); };
    if (tower && std::ranges::none_of(Within(*tower, "Projectile"), isBolt))
        wrath.Refuse("wrath changes the shots with 'Bolt' in their display, and the tower has none");
}

// A tower that another one makes is told from the player's own by its id, or because it expires.
void CheckSubTowers(const Items& all) {
    std::set<const CascadingItem*> forms;  // that a standing tower takes for a while
    for (CascadingItem* item : all)
        if (item->Is("MorphTower")) forms.insert({item->Reference("tower"), item->Reference("secondaryTower")});
    for (CascadingItem* tower : all) {
        if (!tower->Is("SubTower") || forms.contains(tower) || known::IsHelperTower(tower->String("baseId"))) continue;
        if (Within(*tower, "TowerExpire").empty() && Within(*tower, "TowerExpireOnParentDestroyed").empty())
            tower->Refuse("nothing ever removes this tower: add <with.TowerExpire lifespan=\"30\"/>, in seconds");
    }
}

// The Dud shrugs off what holds units back, and late free play shortens stuns. Both go by the id.
void CheckStatusId(CascadingItem& effect) {
    const Text id = effect.String("mutationId");
    if (id.IsNullOrEmpty()) return;  // which has been told
    if (effect.Is("Slow") && effect.Float("multiplier") == 0 && !id.StartsWith(known::kWeakStun) &&
        !id.StartsWith(known::kStrongStun))
        effect.Refuse(fmt::format("'{}' stuns, so its id begins with Stun:Weak or Stun:Strong", id.View()));
    else if (!known::HasImmunityTag(id) && id != "Glue")  // which has its level by that very id
        effect.Refuse(fmt::format("'{}' would hold the Dud back: put Slow, Stun or Knockback into the id", id.View()));
}

}  // namespace

void CheckTowerNames(Session& session) {
    const Items& all = session.Everything();
    for (CascadingItem* item : all) {
        if (item->Is("Tower")) CheckNamesOfAttacks(*item);
        if (item->Is("Submerge")) CheckDiving(*item);
        if (item->Is("EatQuorb")) CheckTrap(*item);
        if (item->Is("DruidVengeanceEffect")) CheckWrath(*item);
        if (IsAny(*item, {"Slow", "Freeze", "MoveBack", "QuorbSlap", "SlowQuorbsZone"})) CheckStatusId(*item);
    }
    CheckSubTowers(all);
}

}  // namespace designer

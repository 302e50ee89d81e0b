/*
 * Goes once over the items of a session and finds shots that stay unseen, do nothing, or act in
 * the wrong place. CheckShots sorts by class: arc emissions and CreateTower get a check of their
 * own, each Projectile gets four, and those inside a Tower get five more. The checks share no
 * state, so each can be read by itself. Several depend on FlightsOf, which decides whether a shot
 * is treated as flying or as standing where it began.
 */
#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
#include "designer/Towers.h"
#include "util/TextFormat.h"

// Shots that nobody sees, that do nothing, or that do it in the wrong place.
namespace designer {
namespace {

// Whatever is not about its way, its time or its targets does something to them.
void CheckEffect(const CascadingItem& shot) {
    // Idle is what is no ProjectileBehavior, what only steers, times or filters, and what
    // IsOnlyNoticed accepts. One other behaviour is enough to pass. With no items at all the shot
    // counts as idle, as all_of holds for an empty list.
    const auto isIdle = [](const auto& item) {
        return !item->Is("ProjectileBehavior") ||
               IsAny(*item, {"TravelStrait", "TrackTarget", "Rotate", "Age", "ProjectileFilter", "Instant",
                             "DestroyWhenHitImmune"}) ||
               IsOnlyNoticed(item.get());
    };
    if ((shot.wasRead || shot.object.GetInParents("Weapon")) && std::ranges::all_of(shot.object.items, isIdle))
        shot.Refuse("this shot does nothing to whom it hits: <with.Hurts type=\"Normal\"/> is damage");
}

// What flies is seen on its way. What is at its target at once shows itself there, or where it comes from.
void CheckLook(const CascadingItem& shot) {
    const auto isDisplayed = [](const auto& item) {
        return item->type.FieldIndex("display") >= 0 && item->String("display") != "";
    };
    const auto isNoticed = [&](const auto& item) {
        const std::string_view name = item->type.name;
        // CreateSound is left out here because a sound is heard and not seen.
        const bool makesSomething = name.starts_with("Create") && !name.starts_with("CreateSound");
        const bool marksUnits = item->type.FieldIndex("overlays") >= 0 && item->Reference("overlays");
        return item->enabled && (makesSomething || marksUnits || isDisplayed(item) || item->Is("Cash") ||
                                 name.find("Effect") != name.npos);
    };
    const CascadingItem *weapon = shot.object.GetInParents("Weapon"), *ability = shot.object.GetInParents("Ability");
    // A flying shot has to have a display among its own items. For one that does not fly, the look
    // may also come from its weapon or from a display of its ability, and it is reported only if
    // all of them show nothing. Without a weapon it is passed over.
    if (!FlightsOf(shot.object).empty()) {
        if (std::ranges::none_of(shot.object.items, isDisplayed))
            shot.Refuse("nobody sees this shot: it needs a display, like display=\"Shots/Dart\"");
    } else if (weapon && std::ranges::none_of(shot.object.items, isNoticed) &&
               std::ranges::none_of(weapon->object.items, isNoticed) &&
               !(ability && std::ranges::any_of(ability->object.items, isDisplayed))) {
        shot.Report("nobody sees what this hits: <with.Shows display=\"Effects/Blasts/Magic\" scale=\"2\"/> shows it");
    }
}

// Its own placeableArea is for what players put down.
void ReportOnRoad(const CascadingItem& creator) {
    const CascadingItem* attack = creator.object.GetInParents("Attack");
    if (attack && attack->object.Get("RandomPositionBasic"))
        creator.Report(
            "this puts some of them onto the road: let the attack aim by <with.RandomPosition areaType=\"Land\" …/>, as "
            "that of the EngineerVezado");
}

void CheckFlights(const SceneObject& shot) {
    const Items flights = FlightsOf(shot);
    if (flights.size() < 2) return;
    // True if the first movement came through a template and the second was written at the shot.
    // There is then nothing to delete beside the second, so the advice differs. Only the second is
    // refused, even if there are more.
    const bool isOfTemplate = flights[0]->place.use && !flights[1]->place.use;
    flights[1]->Refuse(fmt::format("a shot moves in one way, and a {} is there already: {}", flights[0]->type.name,
                                   isOfTemplate ? "its template brings it, so write <Projectile pierce=\"depth\"> for "
                                                  "one that moves otherwise"
                                                : "leave one of them out"));
}

// It ends with the first unit that it touches.
void ReportLonePulse(CascadingItem& shot) {
    constexpr float kWide = 12;
    // What passes this test stands still, has an Age, reaches at least 12 and touches no more than
    // one unit.
    if (shot.Float("radius") < kWide || shot.Float("pierce") > 1 || !FlightsOf(shot.object).empty() ||
        shot.Bool("dontUseCollisionChecker") || !shot.object.Get("Age"))
        return;
    // The written text tells intent from accident: pierce="1" is a plain number and passes, while
    // an expression like depth that comes out as 1 is reported.
    const Text pierce = shot.GetExpression("pierce").text;
    if (!ParseNumber<float>(pierce))  // else it is meant
        shot.Report(fmt::format(
            "this touches only one of all units within {:g}, as its pierce=\"{}\" is 1: write pierce=\"200\"",
            shot.Float("radius"), pierce.View()));
}

// What does not fly lies there until it is used up.
void ReportEndless(CascadingItem& shot) {
    // One of these is enough, whether it moves the shot or ends it. Travel is searched inside the
    // name, so such behaviours need no entry in the list; one that ends a shot under another name
    // has to be added to it.
    const auto mayEnd = [](const auto& item) {
        return (item->Is("ProjectileBehavior") && item->type.name.find("Travel") != std::string_view::npos) ||
               IsAny(*item, {"Age", "AgeRandom", "AcidPool", "Instant", "ArriveAtTarget", "FallToGround", "Collect",
                             "FollowPathProjectile", "TrackTargetWithinTime", "DestroyIfTargetLost", "EatQuorb",
                             "ExpireProjectileAtScreenEdge", "GrabQuorb", "WallOfTrees", "Lightning"});
    };
    if (shot.String("display") != "" && std::ranges::none_of(shot.object.items, mayEnd))
        shot.Report(
            "nothing moves this shot, nor ends it before it is used up: <with.TravelStrait speed=\"300\" "
            "range=\"reach\"/> lets it fly, and <with.Age lifespan=\"10\"/> lie there for 10 seconds");
}

void CheckThatItArrives(CascadingItem& shot) {
    const SceneObject& object = shot.object;
    if (object.Get("Cash") && object.Get("Age") && !object.Get("Pickup") && !object.Get("Collect"))
        shot.Refuse("nobody can pick this up: add <with.Pickup collectRadius=\"18\"/>, or write it as a <Drop>");
    // Without the collision checker the shot meets no unit on arrival, so the fault goes onto the
    // Damage, which is what has to move.
    const CascadingItem* damage = object.Get("Damage");
    if (damage && object.Get("ArriveAtTarget") && shot.Bool("dontUseCollisionChecker"))
        damage->Refuse("this shot touches nothing: put the damage onto the one that it <with.Leaves/> where it lands");
}

// A shot of little pierce is mostly used up before its flight ends.
void ReportLateFollower(CascadingItem& shot) {
    constexpr float kMuch = 10;
    const CascadingItem* follower = shot.object.Get("CreateProjectileOnExpire");
    if (follower && shot.object.Get("TravelStrait") && shot.object.Get("Damage") && shot.Float("pierce") < kMuch)
        follower->Report(
            "this begins where the shot flies out, and not where it hits: that does "
            "<with.CreateProjectileOnContact/>");
}

// A hit runs the behaviours in their order.
void CheckOrder(const CascadingItem& shot) {
    // Holds the latest RetargetOnContact seen so far. Damage followed by RetargetOnContact passes;
    // the other way round, the RetargetOnContact is refused.
    const CascadingItem* bounce = nullptr;
    for (const auto& item : shot.object.items) {
        if (item->Is("RetargetOnContact")) bounce = item.get();
        else if (bounce && item->Is("Damage"))
            return bounce->Refuse("this may end the shot before it hurts: write it after the Damage");
    }
}

// A slow is gone with as many layers as it lasts, also when the same hit takes them off.
void ReportWornOff(const SceneObject& shot) {
    constexpr float kJolt = 0.5f;  // seconds
    // Null for a shot without Damage, and then the loop reports nothing. With a damage of 2,
    // layers of 2 are reported and 3 are not; a slow of half a second or less passes in any case.
    CascadingItem* damage = shot.Get("Damage");
    for (const auto& slow : shot.items)
        if (damage && IsAny(*slow, {"Slow", "Freeze"}) && slow->Float("lifespan") > kJolt &&
            slow->Float("layers") <= damage->Float("damage"))
            slow->Report(
                "what comes out of small units is not held back: the same hit takes off as many layers as this lasts for. "
                "Write layers=\"99\", or \"sting+1\"");
}

// All of them would lie behind one another, and look like one.
void CheckSpread(CascadingItem& emission) {
    // 57.2958 is 180 divided by pi: if IsInRadians accepts 0.7854, the advice is to write 45.
    if (const float angle = emission.Float("angle"); IsInRadians(angle))
        emission.Refuse(fmt::format("the angle is in degrees: write {:.0f}", angle * 57.2958f));
    // A single shot may have the angle 0, as there is no other that it could cover.
    if (emission.Float("count") > 1 && emission.Float("angle") == 0)
        emission.Refuse("all these shots fly the same way: the angle, in degrees, is what they spread over");
}

}  // namespace

void CheckShots(Session& session) {
    for (CascadingItem* item : session.Everything()) {
        if (IsAny(*item, {"ArcEmission", "AlternatingArcEmission", "RandomArcEmission"})) CheckSpread(*item);
        if (item->Is("CreateTower")) ReportOnRoad(*item);
        if (!item->Is("Projectile")) continue;
        CheckOrder(*item);
        ReportLateFollower(*item);
        ReportLonePulse(*item);
        ReportWornOff(item->object);
        // The checks above hold for shots anywhere, those below only for shots inside a Tower.
        if (!item->object.GetInParents("Tower")) continue;
        CheckEffect(*item);
        CheckLook(*item);
        CheckThatItArrives(*item);
        ReportEndless(*item);
        CheckFlights(item->object);
    }
}

}  // namespace designer

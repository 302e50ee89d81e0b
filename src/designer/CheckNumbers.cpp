/*
 * Tests the numbers of all items in the project against what can work in the game. CheckNumbers
 * goes once through everything: each item is held against the rows of kLimits whose class it
 * belongs to, and then against checks that a row cannot express, because they compare two fields,
 * look at a parent or depend on the kind of a field. IsOutside decides and OfNumber words the
 * fault, with the formula if the number comes from one. What cannot work is refused, and what is
 * merely doubtful is reported.
 */
#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "designer/Checks.h"
#include "designer/Towers.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"
#include "util/Vectors.h"

// A forgotten number reads as 0, and one in milliseconds is a thousand times too large. Either builds, and nobody would
// see why nothing happens.
namespace designer {
namespace {

// One row: the field has to be above 0, or may be 0 with mayBeZero, and may not exceed most unless
// that is 0. IsOutside reads neither className nor what, so checks that word their own message
// leave them out or empty.
struct Limits {
    const char *className, *field;
    float most = 0;  // 0: any
    const char* what = "";
    bool mayBeZero = false;
};
constexpr const char* kShare = "the multiplier is a share: 0.05 is 5 %";
// A row also holds for classes derived from its own, since CheckNumbers asks IsA, and a class may
// have several rows, as Slow has for lifespan and multiplier. A new row needs no other change, but
// its className has to be one that ComponentClass::Named knows.
constexpr Limits kLimits[] = {
    {"Weapon", "rate", 60, "a weapon needs a rate above 0: the seconds from shot to shot, up to 60"},
    {"Projectile", "pierce", 0, "a shot needs a pierce above 0: how many units it goes through"},
    {"Damage", "damage", 0, "a shot that hurts needs a damage above 0"},
    {"TravelStrait", "speed", 0, "a shot that flies straight needs a speed above 0"},
    {"TravelStrait", "range", 0, "a shot that flies straight needs a range above 0: how far it goes"},
    {"ArriveAtTarget", "timeToTake", 0, "a shot that is thrown needs a time above 0, in seconds"},
    {"FallToGround", "timeToTake", 0, "a shot that falls needs a time above 0, in seconds"},
    {"TowerExpire", "lifespan", 600, "this tower needs a lifespan above 0, in seconds, and up to 600 or MAX"},
    {"Attack", "range", 0, "an attack needs a range above 0, like range=\"reach\""},
    {"Tower", "radius", 0, "a tower needs a radius above 0: the ground that it takes"},
    {"AnyQuorb", "speed", 0, "a unit needs a speed above 0"},
    {"AnyQuorb", "radius", 0, "a unit needs a radius above 0"},
    {"QuorbGroup", "count", 0, "a group needs a count above 0"},
    {"Emission", "count", 0, "an emission needs a count above 0: how many shots it releases at once"},
    {"Power", "cost", 0, "a power needs a cost above 0"},
    {"Slow", "lifespan", 60, "a slow needs a lifespan above 0, in seconds, and up to 60"},
    {"Freeze", "lifespan", 60, "a freeze needs a lifespan above 0, in seconds, and up to 60"},
    {"DamageOverTime", "interval", 60, "this needs an interval above 0, in seconds, and up to 60"},
    {"EmissionsPerRound", "count", 0, "so it never fires: it needs a count above 0"},
    {"SlowQuorbsZone", "speedScale", 1,
     "the speedScale is of their speed, above 0 and up to 1: 0.8 slows them to 80 %"},
    {"Slow", "multiplier", 1, "the multiplier is of their speed, from 0 to 1: 0.4 slows them to 40 %, and 0 stops them",
     true},
    {"RangeSupport", "multiplier", 1, kShare, true},
    {"ProjectileSpeedSupport", "multiplier", 1, kShare, true},
    {"DiscountZone", "discountMultiplier", 1, kShare, true},
    {"SellIncreaseZone", "sellMultiplier", 1, kShare, true},
    {"Upgrade", "xpCost", 0, "an upgrade costs no experience below 0", true},
    {"RateSupport", "multiplier", 1, "the multiplier is of the seconds between shots: towers get faster below 1"},
};

// False also for one that could not be worked out: that has been told.
bool IsOutside(CascadingItem& item, const Limits& limits) {
    if (item.type.FieldIndex(limits.field) < 0) return false;
    const float number = item.Float(limits.field);
    const Slot& slot = item.GetExpression(limits.field);
    // With most = 60, a rate of 0.5 passes and 1500, meant as milliseconds, is outside. A number
    // below 0 is outside in every row, and the text MAX passes in every row, whatever number it
    // stands for.
    return slot.state == Slot::State::Valid && slot.text != "MAX" &&
           (number < 0 || (number == 0 && !limits.mayBeZero) || (limits.most > 0 && number > limits.most));
}

// The mistake may be in what the formula uses.
Fault OfNumber(CascadingItem& item, std::string_view field, const std::string& what) {
    // A plain number, or none, needs only the message. With a formula such as rate="base*2" that
    // comes to 90, the message goes on with "here it is 90, from rate="base*2"", so that the
    // reader looks at what the formula uses as well.
    const Text formula = item.GetExpression(field).text;
    if (!formula || ParseNumber<float>(formula)) return what;
    return {FaultKind::valueOfFormula, formula,
            fmt::format("{}; here it is {:g}, from {}=\"{}\"", what, item.Float(field), field, formula.View())};
}

// The group keeps its times in its transform: position.x is the second at which it begins and
// scale.x how long it lasts. A begin of 590 and a length of 20 end at 610 and are refused, though
// each alone would pass.
void CheckTimes(const CascadingItem& group) {
    constexpr float kLongestRound = 600;
    const float begin = group.object.position.x, length = group.object.scale.x;
    if (begin < 0 || length < 0 || begin + length > kLongestRound)
        group.Refuse(fmt::format("a group begins at second 0 or later and is out by {}", kLongestRound));
}

bool IsNumber(const Field& field) { return field.kind == Kind::Float || field.kind == Kind::Int; }

void CheckThatItChangesSomething(CascadingItem& modifier) {
    const CascadingItem* bundle = modifier.object.GetInParents("Mod");
    if (bundle && bundle->object.name == "DailyChallenge") return;  // whose values each challenge brings
    const auto& fields = modifier.type.fields;
    const auto isStated = [&](const Field& field) { return modifier.IsStated(field.name); };
    // A value in any field is enough, not only in a number. A class without number fields is left
    // alone, as it may do its work without a value.
    if (std::ranges::any_of(fields, IsNumber) && std::ranges::none_of(fields, isStated))
        modifier.Refuse(fmt::format("this {} changes nothing: it has no value", modifier.type.name));
}

// Towers have no use for a number below 0, unless it is a direction.
void ReportMinus(const CascadingItem& item) {
    // The first letters are missing so that both "offset" and "spawnOffset" match, whichever case
    // the word begins with.
    constexpr std::string_view kDirections[] = {"ffset", "ngle", "otat", "Push"};
    // Slots and fields belong together by index: slot i holds the value of field i of the type.
    for (std::size_t i = 0; i < item.slots.size(); ++i) {
        const Field& field = item.type.fields[i];
        const Slot& slot = item.slots[i];
        const auto isPart = [&](std::string_view part) { return field.name.find(part) != field.name.npos; };
        // Judges the text as it is written, not the result: "-5" is told, and a formula that only
        // comes to less than 0 is not.
        if (field.IsFormula() && slot.text && slot.text.StartsWith("-") && std::ranges::none_of(kDirections, isPart))
            item.object.project.faults.Report(
                slot.place, fmt::format("{} {}=\"{}\" is below 0", item.type.name, field.name, slot.text.View()),
                item.object.StateName());
    }
}

// Half a unit cannot be hit: the rest of the number would be lost without a word.
void CheckWholes(CascadingItem& item) {
    // A feed leads from a field of the item to one of the engine. The number has to be whole if
    // that target is an Int, except where its name ends in "Frames", and for pierce, damage and
    // increase whatever their target is.
    for (const Feed& feed : item.type.feeds) {
        const int index = item.type.FieldIndex(feed.from);
        const bool isWhole = feed.target->kind == FieldKind::Int && !feed.to.ends_with("Frames");
        if (index < 0 || !item.type.fields[index].IsFormula() ||
            !(isWhole || feed.from == "pierce" || feed.from == "damage" || feed.from == "increase"))
            continue;
        const Slot& slot = item.Calculated(index);
        // Cutting off the fraction must change nothing: 2.5 becomes 2 and is refused, while 3 and
        // -3 stay as they are.
        if (slot.number == std::trunc(slot.number)) continue;
        // A number that is not written in this item has no place of its own, so the fault goes to
        // the item.
        item.object.project.faults.Refuse(
            slot.text ? slot.place : item.place,
            OfNumber(item, feed.from, fmt::format("{} {} has to be a whole number", item.type.name, feed.from)),
            item.object.StateName());
    }
}

// "percentMultiplier", "chance" and the like.
void CheckShares(CascadingItem& item) {
    for (const Field& field : item.type.fields) {
        const bool isShare = field.name.find("ercent") != field.name.npos || field.name == "chance";
        // Someone who writes 5 for 5 % is caught, and exactly 1, the whole, is allowed. Numbers
        // below 0 are not looked at here.
        if (isShare && field.kind == Kind::Float && item.Float(field.name) > 1)
            item.Refuse(
                OfNumber(item, field.name, fmt::format("{} {} is a share: 0.05 is 5 %", item.type.name, field.name)));
    }
}

// One that lands where it was aimed at asks for none.
void CheckRadius(CascadingItem& shot) {
    const bool hurts = shot.object.Get("Damage");
    // Any of these needs the shot to meet a unit, so a shot without them may go without a radius.
    // Whether it hurts only chooses the word in the message.
    const bool touches = std::ranges::any_of(shot.object.items, [](const auto& item) {
        return IsAny(*item, {"Damage", "Slow", "Freeze", "Knockback", "MoveBack", "AddBehaviorToQuorb"});
    });
    if (touches && !shot.Bool("dontUseCollisionChecker") && IsOutside(shot, {"Projectile", "radius"}))
        shot.Refuse(fmt::format("a shot that {} needs a radius above 0", hurts ? "hurts" : "touches"));
}

void CheckCost(CascadingItem& item) {
    // Towers that are built on others are left out here, as their price stands in the upgrade; the
    // next check refuses a fresh cost on them.
    if ((IsBaseTower(item) || (item.Is("Upgrade") && item.isElement)) && IsOutside(item, {"", "cost"}))
        item.Refuse(fmt::format("{} needs a cost above 0", item.Is("Tower") ? "a tower" : "an upgrade"));
    if (item.Is("Tower") && item.Parent() && item.GetExpression("cost").isFresh)
        item.object.project.faults.Refuse(
            item.GetExpression("cost").place,
            "nobody pays for a tower that is there already: write the cost into <Upgrade …>", item.object.StateName());
}

// Players have a power as often as they have bought it.
void CheckCooldown(CascadingItem& ability) {
    // Not a row of kLimits, because a row cannot make an exception for what stands in a Power.
    if (!ability.object.GetInParents("Power") && IsOutside(ability, {"Ability", "cooldown", 600}))
        ability.Refuse("an ability needs a cooldown above 0, in seconds, and up to 600");
}

// An effect of 10 seconds with a cooldown of 10 is refused too, since it could be renewed the
// moment it ends. Outside an ability, or with a cooldown of 0, there is nothing to compare.
void CheckThatItEnds(CascadingItem& effect) {
    CascadingItem* ability = effect.object.GetInParents("Ability");
    const float lasts = effect.Float("lifespan"), cooldown = ability ? ability->Float("cooldown") : 0;
    if (cooldown > 0 && lasts >= cooldown)
        effect.Refuse(
            fmt::format("this lasts {:g} seconds, and the ability is ready again after {:g}: it would never "
                        "end",
                        lasts, cooldown));
}

}  // namespace

void CheckNumbers(Session& session) {
    // The classes are looked up once, before the loop over all items. The pointers to the rows
    // stay valid because kLimits is a constant of the file.
    std::vector<std::pair<const ComponentClass*, const Limits*>> limitsOf;
    for (const Limits& limits : kLimits) limitsOf.emplace_back(&ComponentClass::Named(limits.className), &limits);
    for (CascadingItem* item : session.Everything()) {
        for (const auto& [type, limits] : limitsOf) {
            if (!item->type.IsA(*type) || !IsOutside(*item, *limits)) continue;
            // If a tower has a radius of 0 and its upgrades inherit it, only the tower is told. An
            // item whose parent is within the limits is told itself, as the mistake came in with
            // it.
            CascadingItem* before = item->Parent();
            const bool isTold = before && IsOutside(*before, *limits);  // an upgrade that builds on it is not at fault
            if (!isTold) item->Refuse(OfNumber(*item, limits->field, limits->what));
        }
        if (item->Is("Projectile")) CheckRadius(*item);
        if (item->Is("Ability")) CheckCooldown(*item);
        if (item->Is("ActivateAttack")) CheckThatItEnds(*item);
        if (item->Is("ActivateAttack") && item->object.StateName() && !item->GetExpression("cancelIfNoTargets").text)
            item->Report("with nothing in range this is used up for nothing: cancelIfNoTargets=\"true\" refuses then");
        if (item->Is("QuorbGroup")) CheckTimes(*item);
        if (item->Is("MutatorMod")) CheckThatItChangesSomething(*item);
        // The switch and the number have to agree: both set, or neither. A radius without the
        // switch would be ignored, and the switch without a radius reaches nobody.
        if (item->type.FieldIndex("isCustomRadius") >= 0 &&
            item->Bool("isCustomRadius") != (item->Float("customRadius") > 0))
            item->Refuse(item->Bool("isCustomRadius") ? "this reaches nobody: write its customRadius, too"
                                                      : "customRadius counts only with isCustomRadius=\"true\"");
        // These run for every item and choose for themselves by type or field, so their order does
        // not matter.
        CheckCost(*item);
        CheckShares(*item);
        CheckWholes(*item);
        if (item->object.StateName() && item->object.GetInParents("Tower")) ReportMinus(*item);
    }
}

}  // namespace designer

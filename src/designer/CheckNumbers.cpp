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

struct Limits {
    const char *className, *field;
    float most;  // 0: any
    const char* what;
};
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
    {"RateSupport", "multiplier", 1, "the multiplier is of the seconds between shots: towers get faster below 1"},
};

// False also for one that could not be worked out: that has been told.
bool IsOutside(CascadingItem& item, const char* field, float most) {
    if (item.type.FieldIndex(field) < 0) return false;
    const float number = item.Float(field);
    if (item.GetExpression(field).text == "MAX") return false;
    return item.GetExpression(field).state == Slot::State::Valid && (number <= 0 || (most > 0 && number > most));
}

// An upgrade that builds on a wrong number is not at fault.
bool WasOutside(CascadingItem& item, const char* field, float most) {
    CascadingItem* before = item.Parent();
    return before && IsOutside(*before, field, most);
}

// The mistake may be in what the formula uses.
Fault OfNumber(CascadingItem& item, std::string_view field, const std::string& what) {
    const Text formula = item.GetExpression(field).text;
    if (!formula || ParseNumber<float>(formula)) return what;
    return {FaultKind::valueOfFormula, formula,
            fmt::format("{}; here it is {:g}, from {}=\"{}\"", what, item.Float(field), field, formula.View())};
}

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
    if (std::ranges::any_of(fields, IsNumber) && std::ranges::none_of(fields, isStated))
        modifier.Refuse(fmt::format("this {} changes nothing: it has no value", modifier.type.name));
}

// Towers have no use for a number below 0, unless it is a direction.
void ReportMinus(const CascadingItem& item) {
    constexpr std::string_view kDirections[] = {"ffset", "ngle", "otat", "Push"};
    for (std::size_t i = 0; i < item.slots.size(); ++i) {
        const Field& field = item.type.fields[i];
        const Slot& slot = item.slots[i];
        const auto isPart = [&](std::string_view part) { return field.name.find(part) != field.name.npos; };
        if (field.IsFormula() && slot.text && slot.text.StartsWith("-") && std::ranges::none_of(kDirections, isPart))
            item.object.project.faults.Report(
                slot.place, fmt::format("{} {}=\"{}\" is below 0", item.type.name, field.name, slot.text.View()),
                item.object.StateName());
    }
}

// Half a unit cannot be hit: the rest of the number would be lost without a word.
void CheckWholes(CascadingItem& item) {
    for (const Feed& feed : item.type.feeds) {
        const int index = item.type.FieldIndex(feed.from);
        const bool isWhole = feed.target->kind == FieldKind::Int && !feed.to.ends_with("Frames");
        if (index < 0 || !item.type.fields[index].IsFormula() ||
            !(isWhole || feed.from == "pierce" || feed.from == "damage" || feed.from == "increase"))
            continue;
        const Slot& slot = item.Calculated(index);
        if (slot.number == std::trunc(slot.number)) continue;
        item.object.project.faults.Refuse(
            slot.text ? slot.place : item.place,
            OfNumber(item, feed.from, fmt::format("{} {} has to be a whole number", item.type.name, feed.from)),
            item.object.StateName());
    }
}

// "percentMultiplier", "chance" and the like.
bool IsShare(const CascadingItem& item, std::string_view field) {
    static constexpr std::pair<const char*, std::string_view> others[] = {
        {"RangeSupport", "multiplier"},
        {"ProjectileSpeedSupport", "multiplier"},
        {"DiscountZone", "discountMultiplier"},
        {"SellIncreaseZone", "sellMultiplier"},
    };
    return field.find("ercent") != field.npos || field == "chance" ||
           std::ranges::any_of(others,
                               [&](const auto& other) { return field == other.second && item.Is(other.first); });
}

void CheckShares(CascadingItem& item) {
    for (const Field& field : item.type.fields)
        if (field.kind == Kind::Float && IsShare(item, field.name) && item.Float(field.name) > 1)
            item.Refuse(
                OfNumber(item, field.name, fmt::format("{} {} is a share: 0.05 is 5 %", item.type.name, field.name)));
    if (item.Is("Slow") && item.Float("multiplier") < 0)
        item.Refuse(
            OfNumber(item, "multiplier", "this sends them back: the multiplier is of their speed, and 0 stops them"));
    if (item.Is("Slow") && item.Float("multiplier") > 1)
        item.Refuse(OfNumber(item, "multiplier",
                             "this makes them faster: the multiplier is of their speed, and 0.4 slows them to 40 %"));
}

bool Touches(const SceneObject& shot) {
    constexpr const char* kEffects[] = {"Damage", "Slow", "Freeze", "Knockback", "MoveBack", "AddBehaviorToQuorb"};
    return std::ranges::any_of(kEffects, [&](const char* name) { return shot.Get(name); });
}

}  // namespace

void CheckNumbers(Session& session) {
    constexpr float kLongestCooldown = 600;
    for (CascadingItem* item : session.project.Everything()) {
        const SceneObject& object = item->object;
        for (const Limits& limits : kLimits)
            if (item->Is(limits.className) && IsOutside(*item, limits.field, limits.most) &&
                !WasOutside(*item, limits.field, limits.most))
                item->Refuse(OfNumber(*item, limits.field, limits.what));
        if (item->Is("Projectile") && Touches(object) && IsOutside(*item, "radius", 0) &&
            !item->Bool("dontUseCollisionChecker"))  // which hits what it was aimed at
            item->Refuse(
                fmt::format("a shot that {} needs a radius above 0", object.Get("Damage") ? "hurts" : "touches"));
        if (item->Is("Ability") && !object.GetInParents("Power") && IsOutside(*item, "cooldown", kLongestCooldown))
            item->Refuse("an ability needs a cooldown above 0, in seconds, and up to 600");
        if (IsBaseTower(*item) && IsOutside(*item, "cost", 0)) item->Refuse("a tower needs a cost above 0");
        if (item->Is("Tower") && item->Parent() && item->GetExpression("cost").isFresh)
            session.faults.Refuse(item->GetExpression("cost").place,
                                  "nobody pays for a tower that is there already: write the cost into <Upgrade …>",
                                  object.StateName());
        if (item->Is("Upgrade") && Min(item->Float("cost"), item->Float("xpCost")) < 0)
            item->Refuse("an upgrade costs no cash or experience below 0");
        if (item->Is("Upgrade") && item->isElement && IsOutside(*item, "cost", 0))
            item->Refuse("an upgrade needs a cost above 0");
        if (item->Is("ActivateAttack"))
            if (CascadingItem* ability = object.GetInParents("Ability");
                ability && ability->Float("cooldown") > 0 && item->Float("lifespan") >= ability->Float("cooldown"))
                item->Refuse(
                    fmt::format("this lasts {:g} seconds, and the ability is ready again after {:g}: it would "
                                "never end",
                                item->Float("lifespan"), ability->Float("cooldown")));
        if (item->type.FieldIndex("isCustomRadius") >= 0 && item->Bool("isCustomRadius") &&
            item->Float("customRadius") <= 0)
            item->Refuse("this reaches nobody: write its customRadius, too");
        if (item->Is("QuorbGroup")) CheckTimes(*item);
        CheckShares(*item);
        CheckWholes(*item);
        if (object.StateName() && object.GetInParents("Tower")) ReportMinus(*item);
        if (item->Is("MutatorMod")) CheckThatItChangesSomething(*item);
    }
}

}  // namespace designer

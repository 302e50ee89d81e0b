/*
 * Refuses numbers that build but cannot be meant. CheckUnits goes by the names of fields, whatever
 * the class, and finds shares above 1 and times that look like milliseconds. The table kLimits
 * then sets bounds for single fields of single classes. Faults of both go through Refuse, which
 * tells them where the number was written and adds the value that came out.
 */
#include <fmt/core.h>

#include "designer/rules/Rules.h"

// A forgotten number reads as 0, and one in milliseconds or per cent is far too large. Either builds, and nobody would
// see why nothing happens.
namespace designer {
namespace {

// `most` itself is still allowed, and `what` opens the message. Zero is refused unless mayBeZero
// is set; a negative number always is.
struct Limits {
    const char *className, *field;
    float most = 0;  // 0: any
    const char* what = "";
    bool mayBeZero = false;
};
constexpr const char* kShare = "the multiplier is a share: 0.05 is 5 %";
constexpr const char* kPace = "the multiplier is of the seconds between shots: towers get faster below 1";
// A row also holds for the classes derived from its own. The same field may differ by class: a
// Slow may have a multiplier of 0, a Turbo may not.
constexpr Limits kLimits[] = {
    {"Weapon", "rate", 60, "a weapon needs a rate above 0: the seconds from shot to shot, up to 60"},
    {"Projectile", "pierce", 0, "a shot needs a pierce above 0: how many units it goes through"},
    {"Damage", "damage", 0, "a shot that hurts needs a damage above 0"},
    {"TravelStrait", "speed", 0, "a shot that flies straight needs a speed above 0"},
    {"TravelStrait", "range", 0, "a shot that flies straight needs a range above 0: how far it goes"},
    {"ArriveAtTarget", "timeToTake", 0, "a shot that is thrown needs a time above 0, in seconds"},
    {"TowerExpire", "lifespan", 0, "this tower needs a lifespan above 0, in seconds"},
    {"Ability", "cooldown", 0, "an ability needs a cooldown above 0, in seconds"},
    {"Attack", "range", 0, "an attack needs a range above 0, like range=\"reach\""},
    {"Tower", "radius", 0, "a tower needs a radius above 0: the ground that it takes"},
    {"AnyQuorb", "speed", 0, "a unit needs a speed above 0"},
    {"AnyQuorb", "radius", 0, "a unit needs a radius above 0"},
    {"QuorbGroup", "count", 0, "a group needs a count above 0"},
    {"Emission", "count", 0, "an emission needs a count above 0: how many shots it releases at once"},
    {"Power", "cost", 0, "a power needs a cost above 0"},
    {"Slow", "lifespan", 0, "a slow needs a lifespan above 0, in seconds"},
    {"Freeze", "lifespan", 0, "a freeze needs a lifespan above 0, in seconds"},
    {"DamageOverTime", "interval", 0, "this needs an interval above 0, in seconds"},
    {"SlowQuorbsZone", "speedScale", 1,
     "the speedScale is of their speed, above 0 and up to 1: 0.8 slows them to 80 %"},
    {"Slow", "multiplier", 1, "the multiplier is of their speed, from 0 to 1: 0.4 slows them to 40 %, and 0 stops them",
     true},
    {"RangeSupport", "multiplier", 1, kShare, true},
    {"ProjectileSpeedSupport", "multiplier", 1, kShare, true},
    {"DiscountZone", "discountMultiplier", 1, kShare, true},
    {"SellIncreaseZone", "sellMultiplier", 1, kShare, true},
    {"RateSupport", "multiplier", 1, kPace},
    {"Turbo", "multiplier", 1, kPace},
};

// False also for one that could not be worked out: that has been told.
bool IsOutside(CascadingItem& item, const Limits& limits) {
    // With a `most` of 1, a speedScale of 0.8 passes and one of 80 does not. The text MAX passes
    // whatever the bounds are.
    const float number = item.Float(limits.field);
    const Slot& slot = item.GetExpression(limits.field);
    return slot.state == Slot::State::Valid && slot.text != "MAX" &&
           (number < 0 || (number == 0 && !limits.mayBeZero) || (limits.most > 0 && number > limits.most));
}

// Where the number was written: that may be the variable which the field names.
const Place& PlaceOf(CascadingItem& item, std::string_view field) {
    // Searches from the item's own object outwards, so the nearest variable of that name wins.
    // Only a field that holds nothing but the name finds it; for a longer expression the place of
    // the field is told, and for a field without text that of the item.
    const Slot& slot = item.GetExpression(field);
    for (const SceneObject* object = &item.object; object && slot.text; object = object->parent)
        for (CascadingItem* variable : object->Find("Variable", Scope::Own))
            if (variable->id == slot.text) return variable->GetExpression("value").place;
    return slot.text ? slot.place : item.place;
}

// Adds the name of the state, since the same line can give a right number in one state and a wrong
// one in another.
void Refuse(CascadingItem& item, std::string_view field, std::string_view what) {
    item.object.project.faults.Refuse(PlaceOf(item, field), fmt::format("{}; here it is {:g}", what, item.Float(field)),
                                      item.object.StateName());
}

// Whatever the class, "percentMultiplier" and "chance" are shares, and "lifespan" is in seconds.
void CheckUnits(CascadingItem& item) {
    // Units of measure are meant here. Only Float fields are looked at.
    constexpr std::string_view kTimes[] = {"cooldown", "duration", "interval", "lifespan"};
    // From kForEver on, a time counts as endless. So a lifespan of 1500 is refused as
    // milliseconds, while 600 and 999999 pass.
    constexpr float kLongest = 600, kForEver = 900000;
    for (const Field& field : item.type.fields) {
        if (field.kind != Kind::Float) continue;
        const float number = item.Float(field.name);
        // Without its first letter, so that it finds both `percentMultiplier` and names with
        // `Percent` inside.
        const bool isShare = field.name.find("ercent") != field.name.npos || field.name == "chance";
        // Exactly 1, the whole, is still a share; 5 for 5 % is refused.
        if (isShare && number > 1) Refuse(item, field.name, fmt::format("{} is a share: 0.05 is 5 %", field.name));
        if (std::ranges::count(kTimes, field.name) > 0 && number > kLongest && number < kForEver)
            Refuse(item, field.name, fmt::format("{} is in seconds, or MAX", field.name));
    }
}

// Players have a power as often as they have bought it.
bool NeedsNone(const CascadingItem& item) { return item.Is("Ability") && item.object.GetInParents("Power"); }

}  // namespace

void CheckNumbers(Session& session) {
    for (CascadingItem* item : session.Everything()) CheckUnits(*item);
    for (const Limits& limits : kLimits) {
        const ItemClass& type = ItemClass::Named(limits.className);
        // New for each row, so a tower can be told once for each field that is wrong.
        std::set<std::string> told;  // towers: what an upgrade gets wrong stays so in further states
        for (CascadingItem* item : session.Everything()) {
            // The order matters: only after the class and the field are known to fit may IsOutside
            // read the number.
            if (!item->type.IsA(type) || item->type.FieldIndex(limits.field) < 0 || NeedsNone(*item) ||
                !IsOutside(*item, limits))
                continue;
            CascadingItem* tower = item->object.GetInParents("Tower");
            // States of a tower share their baseId, so only the first wrong one is told. Items
            // outside of towers are each told.
            if (!tower || told.emplace(tower->String("baseId")).second) Refuse(*item, limits.field, limits.what);
        }
    }
}

}  // namespace designer

/*
 * Makes a model for each type of quorb in each variant that suits it, 38 in all, from one row a
 * type. DemoUnits goes through the variants, Unit fills in the figures, and Behaviors links a unit
 * to the one it grows into and those it breaks into. These links are ids, put together by IdOf, so
 * a link and the unit it points to get their names by the same rule.
 */
#include <string>

#include "authoring/demo/DemoData.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"

namespace authoring {
namespace {

// What makes one unit of a type. Its children are the layer below.
struct UnitPlan {
    const char* id;
    // Child and growsTo are ids of other rows, and an empty text means that there is none. Red has
    // no child, and Ceramic and Rozu grow into nothing.
    const char* child;
    int children;
    const char* growsTo;
    float speed, radius, health;
    const char* overlay;
    const char* immuneTo;
    bool canGrow, canBeFortified, canHide;
};

// From the weakest layer to the strongest, which is also their rank.
constexpr UnitPlan kUnits[] = {
    {"Red", "", 0, "Blue", 26, 5, 1, "red", "", true, false, true},
    {"Blue", "Red", 1, "Green", 34, 5, 1, "blue", "", true, false, true},
    {"Green", "Blue", 1, "Yellow", 42, 5, 1, "green", "", true, false, true},
    {"Yellow", "Green", 1, "Pink", 70, 5.5f, 1, "yellow", "", true, false, true},
    {"Pink", "Yellow", 1, "Lead", 80, 5.5f, 1, "pink", "", true, false, true},
    {"Lead", "Pink", 2, "Ceramic", 24, 6, 1, "white", "Sharp", true, true, true},
    {"Ceramic", "Pink", 2, "", 54, 6.5f, 10, "white", "", true, true, true},
    {"Rozu", "Ceramic", 4, "", 22, 16, 200, "white", "", false, true, false},
};

struct Variant {
    bool grow, fortified, camo;
    // Refuses a variant that the type lacks. Without this, IdOf would drop the suffix and a
    // fortified Red would come out as a second "Red".
    bool SuitsTo(const UnitPlan& unit) const {
        return (!grow || unit.canGrow) && (!fortified || unit.canBeFortified) && (!camo || unit.canHide);
    }
};

// Stops the program on an unknown id, an empty one included, so callers first check that there is
// a child or a type to grow to.
const UnitPlan& Plan(std::string_view id) {
    for (const UnitPlan& unit : kUnits)
        if (unit.id == id) return unit;
    std::abort();
}

// What the variant of another type is called. A type that lacks a property comes without it.
Text IdOf(const UnitPlan& unit, Variant variant) {
    // The order of suffixes is part of the id, and the rounds spell it out by hand. A
    // CeramicRegrowFortifiedCamo has PinkRegrowCamo as its children, since Pink can't be
    // fortified.
    std::string id = unit.id;
    if (variant.grow && unit.canGrow) id += "Regrow";
    if (variant.fortified && unit.canBeFortified) id += "Fortified";
    if (variant.camo && unit.canHide) id += "Camo";
    return id;
}

Array<Model> Behaviors(const UnitPlan& unit, Variant variant) {
    Array<Model> behaviors;
    const auto add = [&](const auto& behavior) { behaviors = behaviors.With(behavior.Get()); };
    add(Make<DistributeCashModel>("", [](DistributeCashModel& m) { m.cash = 1; }));
    if (unit.children > 0) {
        add(Make<SpawnChildrenModel>("", [&](SpawnChildrenModel& m) {
            m.children = Array<Text>(unit.children);
            for (Text& child : m.children) child = IdOf(Plan(unit.child), variant);
        }));
    }
    add(Make<PopEffectModel>("", [](PopEffectModel& m) {
        m.displayAssetId = "Effects/Pop";
        m.soundEffect1Id = "Sounds/Pop1";
        m.soundEffect2Id = "Sounds/Pop2";
        m.soundEffect3Id = "Sounds/Pop3";
        m.soundEffect4Id = "Sounds/Pop4";
        m.soundEffectGroupID = "Pop";
        m.soundEffectGroupLimit = 4;
    }));
    if (variant.grow) {
        add(Make<GrowModel>("", [&](GrowModel& m) {
            m.rate = 3;
            // Tests the first character, so that an empty growsTo doesn't reach Plan.
            m.growToId = *unit.growsTo ? IdOf(Plan(unit.growsTo), variant) : Text("");
        }));
    }
    // Pinks come out of two types, and grow back into the one that they came from.
    if (variant.grow && unit.id == std::string_view("Ceramic")) {
        // Pink's own row says Lead, so without this the pinks from a Ceramic would grow into
        // leads.
        add(Make<SetGrowToOnChildrenModel>("", [](SetGrowToOnChildrenModel& m) {
            m.quorbBaseId = "Pink";
            m.growToBaseId = "Ceramic";
        }));
    }
    return behaviors;
}

Ref<QuorbModel> Unit(const UnitPlan& unit, Variant variant) {
    return Make<QuorbModel>("", [&](QuorbModel& m) {
        const bool isLarge = unit.id == std::string_view("Rozu");
        // Found from the position in kUnits, 1 for Red to 8 for Rozu. The reference must therefore
        // be to an element of that table: a copy of a row would make the subtraction meaningless.
        const int rank = static_cast<int>(&unit - kUnits) + 1;
        m.id = IdOf(unit, variant);
        m.baseId = unit.id;
        m.display = Text("Quorbs/") + m.id;
        m.icon = Text("QuorbIcons/") + m.id;
        m.overlayClass = unit.overlay;
        m.tags = {unit.id};
        if (isLarge) m.tags = m.tags.With("Rozus");
        if (variant.camo) m.tags = m.tags.With("Camo");
        if (variant.grow) m.tags = m.tags.With("Grow");
        if (variant.fortified) m.tags = m.tags.With("Fortified");
        m.behaviors = Behaviors(unit, variant);
        if (*unit.immuneTo) {
            m.damageTypeImmunities = {Make<DamageTypeImunityModel>("", [&](DamageTypeImunityModel& immunity) {
                immunity.damageTypes = {unit.immuneTo};
                immunity.blacklist = Array<Text>(0);
                immunity.destroyProjectile = true;
            })};
        }
        m.isRozu = isLarge;
        m.rotateToFollowPath = isLarge;
        m.isCamo = variant.camo;
        m.isGrow = variant.grow;
        m.isFortified = variant.fortified;
        // Goes by the health in the table, before fortification, so a fortified Lead still passes
        // damage on although it has 4.
        m.distributeDamageToChildren = unit.health <= 1;
        m.radius = unit.radius;
        m.danger = static_cast<float>(rank);
        m.layerNumber = rank;
        // Fortified units with more than one health get twice as much, those with one get four
        // times: Ceramic goes from 10 to 20, Rozu from 200 to 400, Lead from 1 to 4.
        m.maxHealth = unit.health * (!variant.fortified ? 1 : unit.health > 1 ? 2 : 4);
        // Takes the unit's own health after fortification, so it must follow the line above. The
        // children inside aren't counted.
        m.leakDamage = m.maxHealth;
        m.speed = unit.speed;
    });
}

}  // namespace

Array<QuorbModel> DemoUnits() {
    Array<QuorbModel> units(0);
    for (const UnitPlan& unit : kUnits) {
        for (const bool camo : {false, true}) {
            for (const bool fortified : {false, true}) {
                // The innermost loop changes fastest, so each type starts with its plain form,
                // followed by Regrow where the type can grow.
                for (const bool grow : {false, true}) {
                    const Variant variant{grow, fortified, camo};
                    if (variant.SuitsTo(unit)) units = units.With(Unit(unit, variant).Get());
                }
            }
        }
    }
    return units;
}

}  // namespace authoring

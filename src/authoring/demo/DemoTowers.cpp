/*
 * Builds the tower models from plans: a plan holds the fixed facts of a tower, its three upgrade
 * paths and a function that fills in range and behaviours for given tiers. AddTower walks through
 * the combinations of tiers, keeps those that IsAllowed accepts, and has Form make a whole model
 * of each. Forms, upgrades and shop entries refer to each other by text, so FormName and the
 * upgrade names are what holds them together. The shooting towers share Attack and Shot, while the
 * village puts together support behaviours instead.
 */
#include <algorithm>
#include <array>
#include <span>
#include <string>

#include "authoring/demo/DemoData.h"
#include "models/attacks/AttackBehaviorModels.h"
#include "models/attacks/TargetSupplierModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/filters/FilterModels.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/mods/ModModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "models/towers/BuffModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/SupportModels.h"
#include "models/towers/TowerModel.h"
#include "models/weapons/WeaponModel.h"

namespace authoring {
namespace {

struct UpgradePlan {
    // Forms refer to an upgrade by this text alone, so no two upgrades may share it, even on
    // different towers.
    const char* name;
    int cost;
    const char* description;
};
using Tiers = std::array<int, 3>;
struct TowerPlan {
    const char* baseId;
    const char* towerSet;
    float cost;
    float radius;
    // The spans own nothing and point into the constant tables below. The length of a span is the
    // number of tiers on that path, and a path may have fewer than three.
    std::array<std::span<const UpgradePlan>, 3> paths;
    void (*build)(TowerModel& m, const Tiers& tiers);  // range and behaviours of a form
};

// ---- towers that shoot ----------------------------------------------------------------------------------------------

struct ShotPlan {
    const char* display;
    float pierce, damage, radius, speed, lifespan;
    // The type that Lead is immune to in DemoUnits.cpp, so a plan that names no other type makes
    // shots that lead withstands.
    const char* damageType = "Sharp";
};
// Filled with designated initialisers, which must keep the order of these fields. What a tower
// leaves out takes its default: the tack shooter names neither seesCamo nor damageType.
struct AttackPlan {
    float range;
    float rate;
    bool seesCamo = false;
    ShotPlan shot;
    Ref<EmissionModel> emission;
};

// A definition as one of a more general kind, which arrays want.
template <class As, class T>
Ref<As> A(const Ref<T>& model) {
    // Makes a second reference to the same object and clones nothing. It goes through the plain
    // pointer, so it compiles only where T converts to As by itself, which rules out a cast down
    // to a more special kind.
    return Ref<As>(model.Get());
}

// The filter is part of each shooting tower, and one that sees camo merely has it inactive.
// Callers therefore pass the opposite of seesCamo.
Array<FilterModel> SeesNoCamo(bool isActive) {
    return {A<FilterModel>(Make<FilterInvisibleModel>("", [&](FilterInvisibleModel& m) { m.isActive = isActive; }))};
}

Ref<ProjectileModel> Shot(const ShotPlan& plan, bool seesCamo) {
    return Make<ProjectileModel>("", [&](ProjectileModel& m) {
        m.id = "Projectile";
        m.display = plan.display;
        m.pierce = plan.pierce;
        m.radius = plan.radius;
        m.vsBlockerRadius = plan.radius;
        // Has to be set before the behaviours, because the ProjectileFilterModel among them takes
        // over m.filters as it is at that moment.
        m.filters = SeesNoCamo(!seesCamo);
        m.behaviors = {
            A<Model>(Make<TravelStraitModel>("",
                                             [&](TravelStraitModel& travel) {
                                                 travel.speed = plan.speed;
                                                 travel.lifespan = plan.lifespan;
                                             })),
            A<Model>(Make<DamageModel>("",
                                       [&](DamageModel& damage) {
                                           damage.damage = plan.damage;
                                           damage.damageTypes = {plan.damageType};
                                           damage.distributeToChildren = true;
                                           damage.createPopEffect = true;
                                       })),
            A<Model>(
                Make<ProjectileFilterModel>("", [&](ProjectileFilterModel& filter) { filter.filters = m.filters; })),
        };
        // Comes last, once the behaviours are in place. A behaviour added to the shot belongs
        // above this call.
        m.UpdateCollisionPassList();
    });
}

template <class T>
Ref<Model> Selectable() {
    return A<Model>(Make<T>("", [](T& m) { m.isSelectable = true; }));
}

// The camo flag goes to two places, the filter of the attack and, through Shot, that of the
// projectile. Both are made from plan.seesCamo so that they agree: otherwise a tower could aim at
// a quorb that its own shots pass over, or the reverse.
Ref<Model> Attack(const AttackPlan& plan) {
    return A<Model>(Make<AttackModel>("", [&](AttackModel& m) {
        m.range = plan.range;
        m.weapons = {Make<WeaponModel>("", [&](WeaponModel& weapon) {
            weapon.rate = plan.rate;
            weapon.animationOffset = 0;
            weapon.ejectZ = 5;
            weapon.emission = plan.emission;
            weapon.projectile = Shot(plan.shot, plan.seesCamo);
        })};
        m.behaviors = {
            A<Model>(Make<RotateToTargetModel>("")),
            A<Model>(Make<AttackFilterModel>(
                "", [&](AttackFilterModel& filter) { filter.filters = SeesNoCamo(!plan.seesCamo); })),
            Selectable<TargetFirstModel>(),
            Selectable<TargetLastModel>(),
            Selectable<TargetCloseModel>(),
            Selectable<TargetStrongModel>(),
        };
    }));
}

// With a count of 1 the angle is ignored, as for the dart thrower until the second tier of its
// middle path.
Ref<EmissionModel> Spread(int count, float angle) {
    if (count == 1) return A<EmissionModel>(Make<SingleEmissionModel>(""));
    return A<EmissionModel>(Make<ArcEmissionModel>("", [&](ArcEmissionModel& m) {
        m.angle = angle;
        m.Count = count;
    }));
}

constexpr UpgradePlan kDartEdge[] = {
    {"Honed Tips", 120, "Darts go through two more quorbs."},
    {"Weighted Shafts", 260, "Darts do more damage."},
    {"Iron Breakers", 1300, "Heavy darts that even lead gives way to."},
};
constexpr UpgradePlan kDartHands[] = {
    {"Loose Wrist", 110, "Throws faster."},
    {"Both Hands", 300, "Throws two darts at once."},
    {"Whirl of Darts", 1500, "Throws four darts, and faster still."},
};
constexpr UpgradePlan kDartEyes[] = {
    {"Long Throw", 90, "Reaches farther."},
    {"Sharp Eyes", 220, "Sees camouflaged quorbs."},
    {"Lookout", 700, "Reaches much farther, and darts fly on through three more quorbs."},
};

void BuildDartVezado(TowerModel& m, const Tiers& tiers) {
    const auto [edge, hands, eyes] = tiers;
    // Indexed by tier, with entry 0 for the tower without upgrades, so a table needs one entry
    // more than its path has upgrades. Equal neighbours mean that the tier changes something else:
    // the second tier of hands keeps 0.75 and goes from one dart to two.
    static constexpr float kDamage[] = {1, 1, 2, 4}, kRate[] = {0.95f, 0.75f, 0.75f, 0.5f}, kRange[] = {34, 42, 46, 62};
    static constexpr int kDarts[] = {1, 1, 2, 4};
    // Set before the attack, which reads m.range both for its own range and for the lifespan of
    // the dart.
    m.range = kRange[eyes];
    // Pierce adds up over two paths: edge 2 with eyes 3 gives 2 + 2 + 3 = 7, and edge 3 alone
    // gives 2 + 2 + 4 = 8. Lifespan is distance over speed, with 1.3 times the range as the
    // distance: at range 34 a dart flies 44.2 units in about 0.14. If the speed changes, the
    // divisor must change with it, or darts fall short or fly too far.
    m.behaviors = {Attack({
        .range = m.range,
        .rate = kRate[hands],
        .seesCamo = eyes >= 2,
        .shot = {.display = edge < 3 ? "Projectiles/Dart" : "Projectiles/HeavyDart",
                 .pierce = 2.0f + (edge > 0 ? 2 : 0) + (edge > 2 ? 4 : 0) + (eyes > 2 ? 3 : 0),
                 .damage = kDamage[edge],
                 .radius = 2,
                 .speed = 320,
                 .lifespan = m.range * 1.3f / 320,
                 .damageType = edge < 3 ? "Sharp" : "Normal"},
        .emission = Spread(kDarts[hands], 24),
    })};
}

constexpr UpgradePlan kTackSpring[] = {
    {"Tight Spring", 180, "Shoots faster."},
    {"Double Spring", 400, "Shoots much faster."},
};
constexpr UpgradePlan kTackBarrel[] = {
    {"Long Barrels", 120, "Tacks fly farther."},
    {"Steel Tacks", 320, "Tacks go through more quorbs and do more damage."},
};
constexpr UpgradePlan kTackBox[] = {
    {"More Barrels", 160, "Ten tacks a shot."},
    {"Full Circle", 420, "Sixteen tacks a shot."},
};

// Each path governs its own figures: spring the rate, barrel the range, pierce and damage, box the
// number of tacks. A lower rate means faster shooting.
void BuildTackShooter(TowerModel& m, const Tiers& tiers) {
    const auto [spring, barrel, box] = tiers;
    static constexpr float kRate[] = {1.4f, 1.05f, 0.7f}, kRange[] = {24, 29, 31};
    static constexpr int kTacks[] = {8, 10, 16};
    m.range = kRange[barrel];
    // Tacks fly 1.2 times the range: 28.8 units at range 24. The 200 in the lifespan is the speed
    // again, and the two must stay equal.
    m.behaviors = {Attack({
        .range = m.range,
        .rate = kRate[spring],
        .shot = {.display = "Projectiles/Tack",
                 .pierce = barrel < 2 ? 1.0f : 3.0f,
                 .damage = barrel < 2 ? 1.0f : 2.0f,
                 .radius = 2,
                 .speed = 200,
                 .lifespan = m.range * 1.2f / 200},
        .emission = Spread(kTacks[box], 360),
    })};
}

// ---- the village ----------------------------------------------------------------------------------------------------

constexpr UpgradePlan kVillageSquare[] = {
    {"Market Bell", 600, "Towers around it shoot faster."},
    {"Brass Band", 1400, "And faster still, with shots that go through more quorbs."},
};
constexpr UpgradePlan kVillageTower[] = {
    {"Watchman", 500, "Towers around it see camouflaged quorbs."},
    {"Forge", 2200, "And their shots harm every kind of quorb."},
};
constexpr UpgradePlan kVillageTrade[] = {
    {"Guild", 300, "Towers and upgrades around it are a tenth cheaper."},
    {"Charter", 800, "A fifth cheaper, up to the third tier."},
};

// Has no attack, only behaviours for the towers around it. The list is built from empty for each
// form, and what a tier brings stays in the higher tiers, since the conditions ask for "more than"
// and not for one exact tier.
void BuildVezadoVillage(TowerModel& m, const Tiers& tiers) {
    const auto [square, tower, trade] = tiers;
    m.range = 42;
    m.behaviors = Array<Model>(0);
    const auto add = [&](const auto& support) { m.behaviors = m.behaviors.With(support.Get()); };
    // Outside any condition, so even a village without upgrades gives this.
    add(Make<RangeSupportModel>("", [](RangeSupportModel& support) {
        support.multiplier = 0.1f;
        support.mutatorId = "VillageRange";
        support.isUnique = true;
    }));
    if (square > 0) {
        add(Make<RateSupportModel>("", [&](RateSupportModel& support) {
            // The second tier takes the place of the first instead of adding to it: there is one
            // rate support, with 0.72 where it had 0.85.
            support.multiplier = square == 1 ? 0.85f : 0.72f;
            support.mutatorId = "VillageRate";
            support.isUnique = true;
        }));
    }
    if (square > 1) {
        add(Make<PierceSupportModel>("", [](PierceSupportModel& support) {
            support.pierce = 1;
            support.mutatorId = "VillagePierce";
            support.isUnique = true;
        }));
    }
    if (tower > 0) {
        add(Make<VisibilitySupportModel>("", [](VisibilitySupportModel& support) {
            support.mutatorId = "VillageVisibility";
            support.isUnique = true;
        }));
    }
    if (tower > 1) {
        add(Make<DamageTypeSupportModel>("", [](DamageTypeSupportModel& support) {
            support.mutatorId = "VillageDamageType";
            // Not the type that Lead is immune to, which is why shots of this type harm it too.
            support.damageType = "Normal";
            support.isUnique = true;
        }));
    }
    if (trade > 0) {
        add(Make<DiscountZoneModel>("", [&](DiscountZoneModel& zone) {
            // The share taken off the price, and not the share left: 0.1 is a tenth cheaper. As
            // with the rate, the second tier replaces the first.
            zone.discountMultiplier = trade == 1 ? 0.1f : 0.2f;
            zone.stackLimit = 1;
            zone.stackName = "Village";
            zone.groupName = "Village";
            zone.tierCap = 3;
        }));
    }
}

// ---- all forms of a tower -------------------------------------------------------------------------------------------

// Two paths at most, and only one of them beyond the second tier.
bool IsAllowed(const TowerPlan& plan, const Tiers& tiers) {
    // This check also guards the tables: a path with two upgrades has no entry for a third tier,
    // and Form reads plan.paths only for tiers that passed here.
    for (int path = 0; path < 3; ++path)
        if (tiers[path] > static_cast<int>(plan.paths[path].size())) return false;
    const auto beyond = std::count_if(tiers.begin(), tiers.end(), [](int tier) { return tier > 2; });
    // At least one path must be at zero. So 2-3-0 is allowed, 3-3-0 fails for its two high paths,
    // and 1-1-1 fails for having no unused path.
    return std::count(tiers.begin(), tiers.end(), 0) > 0 && beyond < 2;
}

// The only place where names of forms are made. Upgrades point to their target by this text, so
// Form and the links must both get it from here. Tiers 2, 0 and 3 give "DartVezado-203", and the
// form without upgrades has the bare id.
Text FormName(const TowerPlan& plan, const Tiers& tiers) {
    if (tiers == Tiers{}) return plan.baseId;
    std::string name = plan.baseId;
    name += '-';
    for (int tier : tiers) name += std::to_string(tier);
    return name;
}

// Fills in what all towers have in common and leaves range and behaviours to plan.build.
Ref<TowerModel> Form(const TowerPlan& plan, const Tiers& tiers) {
    return Make<TowerModel>(FormName(plan, tiers), [&](TowerModel& m) {
        m.baseId = plan.baseId;
        m.towerSet = plan.towerSet;
        // The same for all forms: the price of upgrades isn't included and stands in the upgrade
        // models.
        m.cost = plan.cost;
        m.radius = plan.radius;
        m.footprint =
            A<FootprintModel>(Make<CircleFootprintModel>("", [&](CircleFootprintModel& f) { f.radius = plan.radius; }));
        m.placeableArea = {"Land"};
        m.display = Text("Towers/") + m.name;
        // Goes by the base id, so all forms share one icon, while display, portrait and instaIcon
        // differ from form to form.
        m.icon = Text("TowerIcons/") + m.baseId;
        m.portrait = Text("TowerPortraits/") + m.name;
        m.instaIcon = Text("InstaIcons/") + m.name;
        m.mods = Array<ApplyModModel>(0);
        m.tier = *std::max_element(tiers.begin(), tiers.end());
        m.tiers = {tiers[0], tiers[1], tiers[2]};
        m.appliedUpgrades = Array<Text>(0);
        m.upgrades = Array<UpgradePathModel>(0);
        for (int path = 0; path < 3; ++path) {
            // Listed path by path and, within a path, from the lowest tier up, which needn't be
            // the order of purchase. It has to stay ahead of the continue below, or paths that
            // can't go further would lose their entries.
            for (int tier = 0; tier < tiers[path]; ++tier)
                m.appliedUpgrades = m.appliedUpgrades.With(plan.paths[path][tier].name);
            Tiers next = tiers;
            ++next[path];
            // A step leads only to a form that AddTower makes too. From 2-0-0 there are three
            // steps, to 3-0-0, 2-1-0 and 2-0-1. From 2-3-0 there are none, as 3-3-0, 2-4-0 and
            // 2-3-1 are all refused.
            if (!IsAllowed(plan, next)) continue;
            m.upgrades = m.upgrades.With(MakeRecord<UpgradePathModel>([&](UpgradePathModel& upgrade) {
                                             upgrade.tower = FormName(plan, next);
                                             // In range because next was allowed, so the path has
                                             // at least one upgrade more than tiers[path].
                                             upgrade.upgrade = plan.paths[path][tiers[path]].name;
                                             // Counted after the step: going from 2-0-0 to 2-1-0
                                             // gives 3 - 1 = 2.
                                             upgrade.numberOfPathsUsed =
                                                 static_cast<int>(3 - std::count(next.begin(), next.end(), 0));
                                             // The tier reached, so the first upgrade of a path
                                             // has 1 here, but 0 in its UpgradeModel.
                                             upgrade.tier = next[path];
                                         }).Get());
        }
        // Runs last, when name, ids and tiers are already set.
        plan.build(m, tiers);
    });
}

void AddTower(GameModel& game, const TowerPlan& plan) {
    // Three is the highest tier tried. A fourth upgrade in a table would get its UpgradeModel
    // below, but no form would lead to it. A tower with three upgrades on each path gets 34 forms,
    // one with two on each gets 19. The first one added is the form without upgrades.
    for (int a = 0; a <= 3; ++a) {
        for (int b = 0; b <= 3; ++b) {
            for (int c = 0; c <= 3; ++c) {
                if (IsAllowed(plan, {a, b, c})) game.towers = game.towers.With(Form(plan, {a, b, c}).Get());
            }
        }
    }
    for (int path = 0; path < 3; ++path) {
        for (int tier = 0; tier < static_cast<int>(plan.paths[path].size()); ++tier) {
            const UpgradePlan& upgrade = plan.paths[path][tier];
            // Made once for each entry of the tables, not for each form, and named as the forms
            // refer to it.
            game.upgrades = game.upgrades.With(Make<UpgradeModel>(upgrade.name, [&](UpgradeModel& m) {
                                                   m.cost = upgrade.cost;
                                                   m.description = upgrade.description;
                                                   m.icon = Text("UpgradeIcons/") + m.name;
                                                   m.path = path;
                                                   m.tier = tier;  // the one that the tower has before
                                               }).Get());
        }
    }
    game.towerSet = game.towerSet.With(Make<ShopTowerDetailsModel>("", [&](ShopTowerDetailsModel& m) {
                                           m.towerId = plan.baseId;
                                           // Read before the new entry is added, so the first
                                           // tower gets 0. The order of calls in AddDemoTowers is
                                           // therefore the order of the indices.
                                           m.towerIndex = game.towerSet.Length();
                                           m.towerCount = -1;
                                           m.pathOneMax = static_cast<int>(plan.paths[0].size());
                                           m.pathTwoMax = static_cast<int>(plan.paths[1].size());
                                           m.pathThreeMax = static_cast<int>(plan.paths[2].size());
                                       }).Get());
}

}  // namespace

void AddDemoTowers(GameModel& game) {
    AddTower(game, {"DartVezado", "Primary", 200, 6, {kDartEdge, kDartHands, kDartEyes}, BuildDartVezado});
    AddTower(game, {"TackShooter", "Primary", 280, 6, {kTackSpring, kTackBarrel, kTackBox}, BuildTackShooter});
    AddTower(game,
             {"VezadoVillage", "Support", 1200, 9, {kVillageSquare, kVillageTower, kVillageTrade}, BuildVezadoVillage});
}

}  // namespace authoring

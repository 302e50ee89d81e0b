/*
 * Builds the game data that the bridge tests play on, and the helpers that drive a match with it.
 * Small factories make behaviours, shots and attacks; AddTowers passes them through Shop, which
 * keeps the towers, the shop entries and the upgrades consistent. TestGame assembles everything
 * once, then derives a model on the map from Field for each call. Shots that a save must restore
 * are noted in lastingShots as a side effect of building, so they are taken over only after towers
 * and powers exist. RandomPlayer sends seeded random commands through the public interface of a
 * match.
 */
#include "TestGame.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "bridge/handles/MapInteractable.h"
#include "models/abilities/ActivationModels.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/attacks/AirUnitPatternModels.h"
#include "models/attacks/TargetPositionModels.h"
#include "models/display/DisplayModels.h"
#include "models/game/Difficulty.h"
#include "models/game/SimulationBehaviorModels.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/ThrownBuffModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerEventModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "models/towers/TowerMutatorModels.h"
#include "models/towers/ZoneModels.h"
#include "models/weapons/FiringModels.h"
#include "simulation/abilities/Abilities.h"

namespace bridge {

namespace {

using Tiers = std::array<int, 3>;

// ---- what towers are made of ----------------------------------------------------------------------------------------

Ref<Model> Hurts() {
    return Make<DamageModel>("", [](DamageModel& m) { m.damage = 1, m.damageTypes = {"Sharp"}; });
}

Ref<Model> Lasts(int rounds) {
    return Make<AgeModel>("", [=](AgeModel& m) { m.rounds = rounds, m.lifespan = 600, m.useRoundTime = true; });
}

// The behaviours must be in place before UpdateCollisionPassList runs, since it works from what
// the shot holds at that moment.
Ref<ProjectileModel> NamedShot(Text name, float pierce, Array<Model> behaviors) {
    return Make<ProjectileModel>(name, [&](ProjectileModel& m) {
        m.id = m.display = name;
        m.radius = 3;
        m.pierce = pierce;
        m.behaviors = behaviors;
        m.UpdateCollisionPassList();
    });
}

Ref<ProjectileModel> DartShot(float pierce = 2) {
    const auto flight = Make<TravelStraitModel>("", [](TravelStraitModel& m) { m.speed = 300, m.lifespan = 0.3f; });
    return NamedShot("Dart", pierce, {Hurts(), flight});
}

// Filled by every call of LastingShot and handed to the game once, in TestGame. A lasting shot
// made after that would not reach the game's savedShots.
SavedShots lastingShots;

// It stays for three rounds, and a saved match keeps it.
Ref<ProjectileModel> LastingShot(Text name, Array<Model> more) {
    const auto kept = Make<SavedProjectileModel>("", [&](SavedProjectileModel& m) { m.saveId = name; });
    const auto shot = NamedShot(name, 7, CombineArrays(more, {Lasts(3), kept}));
    // This link can be made only now, because the shot had to be built with kept among its
    // behaviours. From here on the two refer to each other, and kept is complete enough to be
    // noted.
    kept->projectileModel = shot;
    lastingShots.Note(*kept);
    return shot;
}

Ref<AttackModel> Fires(const Ref<ProjectileModel>& shot, float rate, Array<WeaponBehaviorModel> behaviors = {}) {
    // Three modes, so that stepping to the next target type has somewhere to go.
    const Array<Model> modes{ModeOf<TargetFirstModel>(), ModeOf<TargetLastModel>(), ModeOf<TargetStrongModel>()};
    return AttackOf(70, modes, [&](AttackModel& attack) {
        attack.weapons = {Make<WeaponModel>("", [&](WeaponModel& m) {
            m.rate = rate;
            // Behaviours left out arrive as an unset array, which is swapped for one of length
            // zero, so the weapon holds a real array either way.
            m.emission = Make<SingleEmissionModel>("");
            m.behaviors = behaviors ? behaviors : Array<WeaponBehaviorModel>(0);
            m.projectile = shot;
        })};
    });
}
Ref<AttackModel> Darts() { return Fires(DartShot(), 1); }

// Usable between rounds, so that tests and the random player can activate it without starting one.
Ref<AbilityModel> Named(Text name, Array<Model> behaviors) {
    return AbilityOf(behaviors, [&](AbilityModel& m) { m.displayName = name, m.canActivateBetweenRounds = true; });
}

Ref<Model> Flies(const Ref<TowerBehaviorModel>& movement) {
    return Make<AirUnitModel>("", [&](AirUnitModel& m) { m.behaviors = {movement}; });
}

// It comes to the very point, in no circles.
Ref<HeliMovementModel> Hovers() {
    const auto flight = Hovering();
    // 1 is its own square, so a single assignment keeps the radius and its squared twin in
    // agreement. Any other radius needs two values.
    flight->slowdownRadiusMin = flight->slowdownRadiusMinSquared = 1;
    flight->movementForceStart = 400;
    return flight;
}

Ref<PathMovementModel> Laps() {
    return Make<PathMovementModel>("", [](PathMovementModel& m) {
        m.speed = 100, m.rotation = 360, m.catchUpSpeed = 2;
        m.takeOffTime = m.takeOffExponent = m.takeOffAnimTime = 1;
        m.takeOffScale = m.takeOffScaleExponent = m.takeOffPitchExponent = 1;
    });
}

Array<Model> TempleOf(Text id) {
    // The group's cost of 50 lies below the 100 of a single plain form, and Form puts towers in
    // the "Primary" set unless told otherwise.
    const auto reward = Make<TempleTowerMutatorGroupTierOneModel>("Primary", [](auto& m) {
        m.towerSet = "Primary";
        m.cost = 50;
        m.mutators = {
            Make<PierceTowerMutatorModel>("", [](auto& more) { more.mutationId = "Gift", more.pierce = 10; })};
    });
    const auto temple = Make<VezadoTempleModel>("", [&](VezadoTempleModel& m) {
        m.templeId = id;
        m.towerGroupCount = 3;
        m.tcbooDisplayBase = "Towers/DarkTemple";
    });
    return {Darts(), temple, reward};
}

Ref<Model> Wood() {
    return Make<SpiritOfTheForestModel>("", [](SpiritOfTheForestModel& m) {
        m.objectToPlace1Path = m.objectToPlace2Path = m.objectToPlace3Path = m.objectToPlace4Path = "Tree";
        m.damageOverTimeZoneModel = Make<DamageOverTimeZoneModel>("", [](DamageOverTimeZoneModel& zone) {
            zone.behaviorModel = Make<DamageOverTimeModel>("", [](DamageOverTimeModel& thorns) {
                thorns.damage = 1, thorns.damageTypes = {"Normal"};
                thorns.SetInterval(5);
            });
        });
        m.spacingMin = m.spacingMax = 40;
        m.circleRadius = 80, m.generateRadius = 25, m.time = 100, m.amountPerFrame = 0.01f;
    });
}

Ref<Model> Brews() {
    return Make<LoadVizurodorBrewInfoModel>("", [](LoadVizurodorBrewInfoModel& m) {
        m.addBerserkerBrewToProjectileModel = Make<AddBerserkerBrewToProjectileModel>("", [](auto& brew) {
            brew.mutationId = "BerserkerBrewPerma";
            brew.lifespan = 99999, brew.pierceUp = 3, brew.rateUp = 1, brew.cap = 1;
        });
        m.addAcidicMixtureToProjectileModel =
            Make<AddAcidicMixtureToProjectileModel>("", [](auto& acid) { acid.mutationId = "AcidicMixturePermaBuff"; });
    });
}

Array<Model> Overclocks() {
    // Called twice, so the ability and the info model each get their own object. Both describe the
    // mutator "OverclockPermanent" and must agree in id, rate and stacks, which the shared lambda
    // ensures.
    const auto forGood = [] {
        return Make<OverclockPermanentModel>("", [](OverclockPermanentModel& m) {
            m.mutatorId = "OverclockPermanent";
            m.rateModifier = 0.9f, m.villageRangeModifier = 1, m.maxStacks = 3;
        });
    };
    const auto once = Make<OverclockModel>("", [](OverclockModel& m) {
        m.mutatorId = "Overclock";
        m.lifespanFrames = 20, m.rateModifier = 0.5f, m.villageRangeModifier = 1, m.maxStacks = 1;
        m.smallDurationReductionCash = m.largeDurationReductionCash = 1'000'000;
    });
    return {Named("Overclock", {once, forGood()}),
            Make<LoadOverclockInfoModel>("", [&](auto& m) { m.overclockPermanentModel = forGood(); })};
}

Ref<Model> Raft(float x) {
    return Make<AddMakeshiftAreaModel>(x < 0 ? "Left" : "Right", [=](AddMakeshiftAreaModel& m) {
        // The corners run round a rectangle 4 wide and 8 deep. Raft(-10) covers x from -10 to -6
        // and Raft(6) from 6 to 10, one on each side of a tower of radius 4. The sign of x also
        // picks the name, so two areas on the same side would share one.
        m.points = {Vector3{x, -4, 0}, Vector3{x, 4, 0}, Vector3{x + 4, 4, 0}, Vector3{x + 4, -4, 0}};
        m.newAreaType = AreaType::land;
    });
}

Array<Model> Fanfare() {
    // The asset doubles as the name of the effect model. Dust, with a lifespan of 1, is soon gone,
    // while Glow, with 99999, outlasts any ordinary test.
    const auto effect = [](Text asset, float lifespan) {
        return Make<EffectModel>(asset, [&](EffectModel& m) { m.assetId = asset, m.lifespan = lifespan, m.scale = 1; });
    };
    const auto thud = Make<SoundModel>("", [](SoundModel& m) { m.assetId = "Thud"; });
    return {Make<CreateSoundOnTowerPlaceModel>("", [&](auto& m) { m.sound1 = m.sound2 = thud; }),
            Make<CreateEffectOnPlaceModel>("Dust", [&](auto& m) { m.effectModel = effect("Dust", 1); }),
            Make<CreateEffectOnPlaceModel>("Glow", [&](auto& m) { m.effectModel = effect("Glow", 99999); })};
}

// ---- the shop -------------------------------------------------------------------------------------------------------

Text FormName(Text baseId, Tiers tiers) {
    // {0, 0, 0} gives plain "Dart", and {1, 1, 0} gives "Dart-110". Upgrades refer to forms by
    // these names, so both sides must come from here.
    return tiers == Tiers{} ? baseId : Text(fmt::format("{}-{}", baseId.View(), fmt::join(tiers, "")));
}

template <class Init>
Ref<TowerModel> Form(Text name, Text baseId, Array<Model> behaviors, Init init) {
    return Make<TowerModel>(name, [&](TowerModel& m) {
        m.baseId = baseId;
        m.towerSet = "Primary";
        // The DisplayModel below copies this value before init runs. An init that changes display
        // would leave that behaviour with the old one.
        m.display = Text("Towers/") + name;
        m.cost = 100, m.radius = 4, m.range = 15;
        m.footprint = Make<CircleFootprintModel>("", [](CircleFootprintModel& circle) { circle.radius = 4; });
        m.tiers = {0, 0, 0};
        m.behaviors =
            AddElementToArray(behaviors, Make<DisplayModel>("", [&](DisplayModel& look) { look.display = m.display; }));
        // Empty but present, since Offer and AddHero append to them.
        m.upgrades = Array<UpgradePathModel>(0);
        m.appliedUpgrades = Array<Text>(0);
        // Runs last, so a caller can override any default above, as the sentry does with its cost
        // and the hero with its set.
        init(m);
    });
}

// Writes straight into the game it was given, with nothing to finish at the end, and must not
// outlive it. Forms and upgrades are tied by name alone.
class Shop {
public:
    explicit Shop(GameModel& game) : game_(game) {}

    // The form, and the paths on which it can be upgraded, for 50 each.
    void Add(Text baseId, Array<Model> behaviors, Tiers tiers = {}, std::vector<int> paths = {}) {
        const auto form = Form(FormName(baseId, tiers), baseId, behaviors, [&](TowerModel& m) {
            m.tiers = {tiers[0], tiers[1], tiers[2]};
            m.tier = std::ranges::max(tiers);
            // For tiers {1, 0, 0} and paths {0, 1} this offers "Dart-200" from tier 1 and
            // "Dart-110" from tier 0. Only the name of the next form is stored, so forms may be
            // added in any order.
            for (const int path : paths) {
                Tiers next = tiers;
                ++next[path];
                Offer(m, FormName(baseId, next), path, tiers[path]);
            }
        });
        game_.towers = AddElementToArray(game_.towers, form);
        // A tower gets one shop entry however many forms it has. The form itself is already stored
        // at this point, so returning early loses nothing.
        for (const TowerDetailsModel* known : game_.towerSet)
            if (known->towerId == baseId) return;
        game_.towerSet =
            AddElementToArray(game_.towerSet, Make<ShopTowerDetailsModel>("", [&](ShopTowerDetailsModel& m) {
                                  m.towerId = baseId;
                                  m.towerCount = -1;
                                  m.pathOneMax = m.pathTwoMax = m.pathThreeMax = 5;
                              }));
    }

    void AddHero(Text id, int levels) {
        // Level 1 bears the bare id and later ones a number: "Ferrin", "Ferrin 2", up to "Ferrin
        // 4".
        const auto name = [&](int level) { return level == 1 ? id : id + fmt::format(" {}", level); };
        for (int level = 1; level <= levels; ++level) {
            const auto grows = Make<HeroModel>("", [](HeroModel& m) { m.xpScale = m.costPerXpToLevel = 1; });
            const auto form = Form(name(level), id, {Darts(), grows}, [&](TowerModel& m) {
                m.towerSet = "Hero";
                m.tier = m.tiers[0] = level - 1;
                // Level 3 lists "Ferrin 2" and "Ferrin 3"; level 1 lists nothing. The last level
                // offers no further upgrade.
                for (int below = 2; below <= level; ++below)
                    m.appliedUpgrades = AddElementToArray(m.appliedUpgrades, name(below));
                if (level < levels) Offer(m, name(level + 1), 0, level - 1);
            });
            game_.towers = AddElementToArray(game_.towers, form);
        }
        // Assigned, not appended: a second AddHero would add its forms but leave only the later
        // hero in the set.
        game_.heroSet = {
            Make<HeroDetailsModel>("", [&](HeroDetailsModel& m) { m.towerId = id, m.upgradeMax = levels; })};
    }

private:
    void Offer(TowerModel& form, Text next, int path, int tier) {
        // Holds both ends, as in "Dart to Dart-100", so the same target reached from two forms
        // gives two separate upgrades. The form needs its name before this is called.
        const Text name = form.name + " to " + next;
        game_.upgrades = AddElementToArray(game_.upgrades, Make<UpgradeModel>(name, [&](UpgradeModel& m) {
                                               m.cost = 50, m.xpCost = 300, m.path = path, m.tier = tier;
                                           }));
        form.upgrades = AddElementToArray(form.upgrades, MakeRecord<UpgradePathModel>([&](UpgradePathModel& m) {
                                              m.tower = next, m.upgrade = name;
                                          }));
    }

    GameModel& game_;
};

// The sentry never goes through Shop. It exists only inside the projectile that creates it, so it
// is neither for sale nor in game.towers.
Ref<AttackModel> BuildsSentry() {
    const auto sentry = Form("Sentry", "Sentry", {Darts(), Make<SavedSubTowerModel>("")}, [](TowerModel& m) {
        m.isSubTower = true;
        m.cost = 0;
    });
    const auto flight = Make<TravelStraitModel>("", [](TravelStraitModel& m) { m.speed = 100, m.lifespan = 0.1f; });
    const auto kit = NamedShot("Kit", 1, {flight, Make<CreateTowerModel>("", [&](auto& m) { m.tower = sentry; })});
    // The id must equal the sentry's base id. The limit counts only sentries of the same tower, so
    // two Nests can have one each.
    const auto onlyOne = Make<SubTowerFilterModel>("", [](SubTowerFilterModel& m) {
        m.baseSubTowerId = "Sentry";
        m.maxNumberOfSubTowers = 1, m.limitSubTowersSpawnedFromThisTowerOnly = true;
    });
    return Fires(kit, 1, {onlyOne});
}

// Learns range: little from a Dart, much from a Bank.
Array<Model> Studies() {
    const auto lesson = [](Text from, float range) {
        return Make<AcademyTowerMutatorGroupModel>("", [&](AcademyTowerMutatorGroupModel& m) {
            m.towerBaseId = from;
            m.mutators = {Make<RangeTowerMutatorModel>("", [&](RangeTowerMutatorModel& r) {
                // The id contains the teacher's name, so the lessons from Dart and Bank are two
                // different mutations and not one repeated.
                r.mutationId = "Learnt from " + from;
                r.rangeIncrease = range;
                r.conditionalId = Make<ConditionalModel>("");
            })};
        });
    };
    return {Make<BaseTowersInRadiusModel>("", [](auto& m) { m.towerGroup = "Primary"; }), lesson("Dart", 10),
            lesson("Bank", 100)};
}

void AddTowers(GameModel& game) {
    Shop shop(game);
    shop.Add("Dart", {Darts()}, {}, {0, 1});
    shop.Add("Dart", {Fires(DartShot(3), 1)}, {1, 0, 0}, {0, 1});  // "Dart-110" is offered, but there is none
    shop.Add("Dart", {Fires(DartShot(4), 0.5f)}, {2, 0, 0});
    shop.Add("Dart", {Fires(DartShot(), 0.7f)}, {0, 1, 0});
    shop.AddHero("Ferrin", 4);
    // The chain starts at tier 3: "SuperVezado-300" offers "-400", and that offers "-500". There
    // is no plain "SuperVezado" form, so look it up by its full name.
    shop.Add("SuperVezado", {Darts()}, {3, 0, 0}, {0});
    shop.Add("SuperVezado", TempleOf("Temple"), {4, 0, 0}, {0});
    shop.Add("SuperVezado", TempleOf("TrueTemple"), {5, 0, 0});

    const auto loan = Make<ImfLoanModel>("", [](auto& m) { m.amount = 1000, m.incomeRecoveryRate = 0.5f; });
    shop.Add("Bank",
             {Make<BankModel>("", [](auto& m) { m.capacity = 5000, m.intrest = 0.1f; }), Named("Loan", {loan})});
    shop.Add("Binder", {Make<SoulbindManagerModel>(""), Named("Soulbind", {Make<SoulbindModel>("")})});
    shop.Add("Plane", {Flies(Laps()), AttackOf(50, {ModeOf<CustomMovementPatternModel>()})});
    shop.Add("Wood", {Wood()});
    shop.Add("Mortar", {AttackOf(500, {Make<TargetSelectedPointModel>(
                                          "", [](auto& m) { m.isSelectable = true, m.display = "Cross"; })})});
    shop.Add("HeliPilot", {Flies(Hovers()), Named("Redeploy", {Make<RedeployModel>("")}),
                           AttackOf(50, {ModeOf<FollowTouchSettingModel>(), ModeOf<LockInPlaceSettingModel>(),
                                         ModeOf<PatrolPointsSettingModel>(), ModeOf<PursuitSettingModel>()})});
    shop.Add("Switcher", {Named("Switch", {Make<ActivateAttackSwitchModel>("", [](ActivateAttackSwitchModel& m) {
                                    // Darts is called twice, so the two attacks are separate
                                    // models and not one shared object.
                                    m.firstAttack = Darts(), m.secondAttack = Darts(), m.lifespanFrames = 10;
                                })})});
    shop.Add("City", {Make<VizozodidevoModel>("", [](VizozodidevoModel& m) {
                 m.filterTower = "Dart", m.valueRequiredForCrate = 8, m.cashFromCrate = 10;
             })});
    shop.Add("Vizurodor", {Brews()}, {5, 0, 0});
    shop.Add("EngineerVezado", Overclocks(), {0, 5, 0});
    shop.Add("TechBot", {Named("Link", {Make<TechBotLinkModel>("", [](auto& m) { m.lineDotSpacing = 10; })})});
    shop.Add("Totem", {Make<EnergisingTotemBehaviorModel>("", [](auto& m) { m.rounds = 2; })});
    shop.Add("Avenger", {Fires(DartShot(), 1, {Make<LifeBasedAttackSpeedModel>("", [](auto& m) { m.lifeCap = 50; })}),
                         Make<RangeUpFromUpgradeModel>("", [](auto& m) { m.rangePerUpgrade = 1; })});
    shop.Add("Raft", {Raft(-10), Raft(6)});
    shop.Add("Nest", {BuildsSentry()});
    shop.Add("Academy", Studies());
    shop.Add("Herald", Fanfare());
    const auto worth = [](float salvage) {
        return Make<CashModel>("", [=](CashModel& m) { m.minimum = 20, m.maximum = 30, m.salvage = salvage; });
    };
    // This form and the next both save their shot under the id "Fruit", though one has a salvage
    // of 0 and the other of 0.5. The id alone does not tell them apart.
    shop.Add("Orchard", {Fires(LastingShot("Fruit", {worth(0)}), 4)});
    shop.Add("Orchard", {Fires(LastingShot("Fruit", {worth(0.5f)}), 4)}, {1, 0, 0});
}

// ---- the rest -------------------------------------------------------------------------------------------------------

void AddRounds(GameModel& game) {
    constexpr int kRounds = 80;
    game.quorbs = {Layer("Red", 1, 1, Array<Text>(0)), Layer("Blue", 2, 1, {"Red"})};
    game.roundSets = {Make<RoundSetModel>("Rounds", [&](RoundSetModel& set) {
        // Copied from the game, so the round set and the game's quorbSet agree whatever that
        // holds.
        set.sceneName = game.quorbSet;
        set.rounds = Array<RoundModel>(0);
        for (int round = 0; round < kRounds; ++round) {
            const auto fill = [&](RoundModel& m) {
                // Integer division adds one Blue every four rounds: 4 for indices 0 to 3, 5 for 4
                // to 7, and 23 for the last index, 79.
                m.groups = {Group("Red", 6, 0, 200), Group("Blue", 4 + round / 4, 100, 600)};
            };
            set.rounds = AddElementToArray(set.rounds, Make<RoundModel>("", fill));
        }
    })};
    game.difficultyModels = {Make<DifficultyModel>("Easy", [&](DifficultyModel& m) {
        m.id = "Easy";
        // Uses the same constant as the loop above, so the difficulty cannot end at a round that
        // has no model.
        m.startRound = 1, m.endRound = kRounds;
    })};
}

Ref<MapModel> Field() {
    return Make<MapModel>("Field", [](MapModel& m) {
        m.mapName = "Field";
        m.paths = {Track("Path", {{-140, 0, 0}, {140, 0, 0}})};
        m.spawner = Make<PathSpawnerModel>("", [](auto& spawner) { spawner.forwardSplitter = Junction({"Path"}); });
        // Land encloses the whole track. Rock and Motor are 20 by 20 patches within it, centred on
        // (130, 100) and (-130, 100), the two points that RandomPlayer selects.
        m.areas = {
            Ground("Land", AreaType::land, {{-150, -116}, {150, 116}}),
            Ground("Rock", AreaType::unplaceable, {{120, 90}, {140, 110}}, [](AreaModel& area) { area.id = 1; }),
            Ground("Motor", AreaType::unplaceable, {{-140, 90}, {-120, 110}}, [](AreaModel& area) { area.id = 2; })};
        m.removeables = {Make<RemoveableModel>("Rock", [](RemoveableModel& rock) {
            rock.objecName = "Rock", rock.textKey = "Clear";
            rock.isActive = true, rock.removealCost = 1250, rock.defaultType = AreaType::land;
            // This is the id given to the Rock area above, and the two must change together. The
            // motor finds its area by name instead.
            rock.ids.Add(1);
        })};
        m.gizmos = {Make<MapGizmoModel>("Motor", [](MapGizmoModel& motor) {
            motor.areaName = "Motor";
            motor.behaviors = {Make<WorkshopReverseMotorModel>("", [](WorkshopReverseMotorModel& terms) {
                terms.duration = 100, terms.firstUseCost = 10, terms.roundsPerCostTier = 1,
                terms.globalMapSpeedSet = 0.8f;
            })};
        })};
    });
}

// Serves for any power that drops a projectile; "Mine" is made with it too.
Ref<PowerModel> Spikes(Text name, const Ref<ProjectileModel>& shot) {
    return Make<PowerModel>(name, [&](PowerModel& m) {
        m.canBeActivatedBetweenRounds = true;
        m.behaviors = {Make<CashDropModel>("", [&](CashDropModel& drop) { drop.projectileModel = shot; })};
    });
}

}  // namespace

Ref<GameModel> TestGame() {
    // Built on the first call and kept for the whole run, so the many models are made once. Later
    // changes belong on the derived model below, since this one is the source for every test.
    static const Ref<GameModel> shared = Make<GameModel>("", [](GameModel& game) {
        AddRounds(game);
        AddTowers(game);
        const Ref<Model> ofPower = Make<PowerProjectileModel>("");
        game.powers = {Spikes("Spikes", NamedShot("Spikes", 20, {Hurts(), Lasts(3), ofPower})),
                       Spikes("Mine", LastingShot("Mine", {ofPower}))};
        // Must come after the towers and the powers, because Fruit is noted while the former are
        // built and Mine while the latter are.
        game.savedShots.TakeOver(lastingShots);
    });
    const Ref<GameModel> game = shared->CreateModded({""}, Field().Get());
    game->cash = 100'000;
    // This replaces the list, so these two are all the behaviours the derived game has at its own
    // level.
    game->behaviors = {Make<FreeTowerModel>("", [](FreeTowerModel& m) { m.baseTowerID = "Wood", m.charges = 2; }),
                       Make<BonusCashPerRoundModel>("", [](BonusCashPerRoundModel& m) { m.baseCash = 100; })};
    return game;
}

MatchSetup TestSetup() { return {.difficulty = "Easy", .mode = "Standard", .hero = "Ferrin"}; }

std::unique_ptr<VistaToSimulation> SingleMatch(const player::MapSaveDataModel* save, MatchSetup setup) {
    // The fixed seed lets a test meet the same match on each run. The steps below follow the order
    // in which a peer is prepared in SharedMatch, with joining and loading added; a null save
    // takes the same path as a real one.
    auto match = std::make_unique<VistaToSimulation>(*TestGame(), 7, std::move(setup));
    match->DistributeInventoryForPlayers();
    match->ApplyExtraNotInSimModelSettings();
    match->PlayerJoin();
    match->LoadSaveModel(save);
    return match;
}

TowerHandle Place(VistaToSimulation& match, Text form, Vector2 at) {
    TowerHandle placed;
    // The new tower is caught from the event, which must fire before CreateTowerAt returns. A peer
    // whose commands take effect later would therefore yield null. The connection is local because
    // the handler writes to a local variable. The form's name is looked up and dereferenced
    // unchecked, so it must exist.
    const Connection watch = match.OnTowerCreated.Connect([&](const TowerHandle& tower) { placed = tower; });
    match.CreateTowerAt(at.x, at.y, *match.Model().GetTowerWithName(form), false);
    return placed;
}

// Changes made through this bypass the commands that peers exchange. In a shared match each peer
// must get the same change at the same step, as TakeAllLivesSoon arranges.
Simulation& Inside(const VistaToSimulation& match) { return const_cast<Simulation&>(match.GetSim()); }
Tower& Inside(const TowerHandle& tower) { return const_cast<Tower&>(*tower->GetSimTower()); }

void Run(VistaToSimulation& match, int ticks) {
    for (int i = 0; i < ticks; ++i) match.Simulate();
}

// Also stops at a defeat, because rounds may still count as active once the lives are gone.
void PlayRound(VistaToSimulation& match) {
    match.StartRound();
    while (match.AreRoundsActive() && match.GetHealth() > 0) match.Simulate();
}

// ---- a player without a plan ----------------------------------------------------------------------------------------

int RandomPlayer::Below(int count) {
    // Unsigned arithmetic wraps at 32 bits, which is what keeps the sequence going.
    state_ = state_ * 1664525u + 1013904223u;
    // The low bits of such a generator repeat quickly, the lowest one simply alternating, so eight
    // are dropped. The result lies between 0 and count - 1; count must be positive, as zero would
    // divide by zero.
    return static_cast<int>((state_ >> 8) % static_cast<std::uint32_t>(count));
}

// x runs from -155 to 154 and y from -80 to 79. Land ends at 150 on either side, so a few points
// fall outside it and test refusals. Braces fix the order of the two draws, x first.
Vector2 RandomPlayer::Point() { return {static_cast<float>(Below(310) - 155), static_cast<float>(Below(160) - 80)}; }

void RandomPlayer::Act(VistaToSimulation& match) {
    constexpr int kEnoughTowers = 40;
    const GameModel& game = match.Model();
    const Vector2 at = Point();
    const std::vector<TowerHandle> towers = match.GetAllTowers();
    // Of 20 values, 0 to 4 build, 5 to 13 command a tower, 14 to 17 have one action each, and 18
    // and 19 click. A choice that cannot be met falls through: with 40 towers, building turns into
    // a command; with none, a command turns into a click, as does starting a round while one is
    // active.
    const int choice = Below(20);
    if (choice < 5 && std::ssize(towers) < kEnoughTowers) {
        // Picks from all forms, so upgraded towers and higher hero levels can be placed directly.
        match.CreateTowerAt(at.x, at.y, *game.towers[Below(game.towers.Length())], Below(10) == 0);
    } else if (choice < 14 && !towers.empty()) {
        Command(match, *towers[Below(static_cast<int>(towers.size()))]);
    } else if (choice == 14) {
        match.ActivatePower(at.x, at.y, *game.powers[Below(game.powers.Length())]);
    } else if (choice == 15) {
        const auto selected = match.GetSelection(Below(2) ? 130 : -130, 100, 1);
        // The cast gives null when nothing is selected or the selection is of another kind, and
        // the turn then passes without effect.
        if (const auto* thing = dynamic_cast<const MapInteractable*>(selected.get())) thing->OnButtonConfirm();
    } else if (choice == 16) {
        match.AddCash(50, CashSource::Normal);
    } else if (choice == 17 && !match.AreRoundsActive()) {
        match.StartRound();
    } else {
        // Setting the cursor, pressing and releasing at one point makes a complete click, for
        // whatever is waiting for input.
        match.SetCursor(at.x, at.y, Below(4) > 0, false);
        match.CursorDown(at.x, at.y);
        match.CursorUp(at.x, at.y);
    }
}

void RandomPlayer::Command(VistaToSimulation& match, const TowerToSimulation& tower) {
    const std::vector<AbilityToSimulation> abilities = tower.Abilities();
    // Never empty when called from Act, which picks the commanded tower from the same list; Below
    // would fail on a count of zero.
    const std::vector<TowerHandle> towers = match.GetAllTowers();
    switch (Below(10)) {
        case 0: return match.SellTower(tower.id());
        case 1: return tower.SetNextTargetType(Below(2));
        // Keeps the current target type and changes only its data: one point here, two in the next
        // case, whether or not that type uses them.
        case 2: return match.ApplyTargetTypeData(tower.id(), tower.TargetType(), Point());
        case 3: return match.ApplyTargetTypeData(tower.id(), tower.TargetType(), std::vector{Point(), Point()});
        case 4: return Below(2) ? tower.CollectFromBank() : tower.PerformCustomUIAction();
        case 5:
        // Upgrades follow path 0 only, so a form such as "Dart-010" appears only by being placed
        // as it is.
        case 6: return tower.hero ? tower.hero->PurchaseLevelUp() : tower.Upgrade(0);
        default:
            // Reached by 7, 8 and 9. Only the first ability is used, and the other tower may turn
            // out to be the same one.
            if (!abilities.empty()) UseAbility(abilities[0], towers[Below(static_cast<int>(towers.size()))]->id());
    }
}

void RandomPlayer::UseAbility(const AbilityToSimulation& ability, int otherTower) {
    // An unset class means the ability needs no target and is activated at once. Redeploy wants a
    // tower and a point, and any other class is given just the tower's id.
    const Text input = ability.GetCustomInputClass();
    if (!input) ability.Activate();
    else if (input == "RedeployInput") ability.ApplyCustomInputData(RedeployCIResultData{otherTower, Point()});
    else ability.ApplyCustomInputData(otherTower);
}

}  // namespace bridge

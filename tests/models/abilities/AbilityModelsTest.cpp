/*
 * Builds small ability models, lets their mutators change a sample tower and compares the
 * resulting numbers with ones worked out by hand. Shot and Tower supply the starting values that
 * the expectations rest on: damage 1, pierce 3, one layer, range 40 and attack range 38. Mutated
 * runs a mutator and keeps the result in a memory shared by the tests, and ShotOf, DamageOf and
 * FirstWeapon read from that result. Other tests check what models derive while they are built,
 * and which copies share objects or count as equal.
 */
#include <gtest/gtest.h>

#include "models/abilities/ActivationModels.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/game/SimulationBehaviorModels.h"
#include "models/projectiles/DamageModifierModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/TowerEventModels.h"
#include "models/weapons/FiringModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {
namespace {

// The damage model is named after the shot, "BombDamage" for "Bomb", which lets a test aim at one
// weapon by that name. The display is "Dart" whatever the id, so a changed look stands out. Tests
// also count on there being exactly three behaviors.
Ref<ProjectileModel> Shot(Text id, float damage) {
    return Make<ProjectileModel>("", [&](ProjectileModel& m) {
        m.id = id;
        m.display = "Dart";
        m.pierce = 3;
        m.behaviors = {Make<DamageModel>(id + "Damage", [&](DamageModel& d) { d.damage = damage; }),
                       Make<FreezeModel>("f", [](FreezeModel& f) { f.layers = 1; }),
                       Make<SlowModel>("s", [](SlowModel& s) { s.layers = 1; })};
    });
}

// Range 40, its attack 38; two weapons, of which the second one releases its shots over time; 5 emissions a round.
Ref<TowerModel> Tower(Text baseId = "DartVezado") {
    // The base id is a parameter because several mutators treat towers differently by it. The
    // ranges 40 and 38 differ on purpose of telling the tower's range from its attack's in the
    // results.
    return Make<TowerModel>(baseId, [&](TowerModel& m) {
        m.baseId = baseId;
        m.range = 40;
        m.behaviors = {Make<AttackModel>("a", [](AttackModel& a) {
            a.range = 38;
            a.weapons = {Make<WeaponModel>("dart",
                                           [](WeaponModel& w) {
                                               w.rate = 1;
                                               w.projectile = Shot("Dart", 1);
                                               w.emission = Make<EmissionModel>("e");
                                               // Only the first weapon has this filter, so looking
                                               // it up from the tower finds this one count.
                                               w.behaviors = {Make<EmissionsPerRoundFilterModel>(
                                                   "r", [](EmissionsPerRoundFilterModel& f) { f.count = 5; })};
                                           }),
                         Make<WeaponModel>("bomb", [](WeaponModel& w) {
                             w.rate = 1;
                             w.projectile = Shot("Bomb", 1);
                             w.emission = Make<EmissionOverTimeModel>("e");
                         })};
        })};
    });
}

// What the mutator makes of the tower; the memory keeps it alive.
MutationMemory memory;
// The tower is passed as both arguments. A mutator that has nothing to change may hand back the
// very tower it was given, so a caller who expects that must hold a Ref to it.
TowerModel& Mutated(BehaviorMutator& mutator, const Ref<TowerModel>& tower) {
    return static_cast<TowerModel&>(mutator.MutateFromCache(*tower, *tower, memory));
}
// Index 0 is the dart weapon and 1 the bomb weapon, in the order Tower lists them. It looks in the
// first attack found, which matters once a mutator has added another.
const ProjectileModel& ShotOf(const TowerModel& tower, int weapon) {
    return *tower.GetDescendant<AttackModel>()->weapons[weapon]->projectile;
}
// Reads through the result of GetChild without a check, so the shot must still have its damage
// model after the mutation.
float DamageOf(const TowerModel& tower, int weapon) { return ShotOf(tower, weapon).GetChild<DamageModel>()->damage; }
const WeaponModel& FirstWeapon(const TowerModel& tower) { return *tower.GetDescendant<WeaponModel>(); }

TEST(Abilities, KeepTicksInStep) {
    const Ref<AbilityModel> ability = Make<AbilityModel>("a", [](AbilityModel& m) {
        m.cooldown = 30;
        m.cooldownSpeedScale = 0.9f;
    });
    // While the model is built, 30 seconds become 1799 frames, one short of 30 * 60. SetCooldown
    // has no such loss: 35 seconds give exactly 35 * 60 = 2100. Both results are compared exactly,
    // so the two ways of converting must not be merged.
    EXPECT_EQ(ability->cooldownFrames, 1799);
    EXPECT_EQ(ability->cooldownSpeedScale, 0.9f);
    ability->SetCooldown(35);
    EXPECT_EQ(ability->cooldownFrames, 2100);
    // The setter doesn't behave like the assignment during building: 0.9 given there reads back as
    // 0.9, but given here it reads back as 0.7.
    ability->SetCooldownSpeedScale(0.9f);
    EXPECT_EQ(ability->cooldownSpeedScale, 0.7f);
    EXPECT_EQ(Make<SwitchDisplayModel>("s", [](SwitchDisplayModel& m) { m.lifespan = 1; })->lifespanFrames, 59);
}

TEST(Abilities, BuildWhatTheyHandOut) {
    const Ref<VezadoFanClubModel> club = Make<VezadoFanClubModel>("c", [](VezadoFanClubModel& m) {
        m.lifespan = 10;
        m.effectId = "Stars";
        m.effectModel = Make<EffectModel>("e");
    });
    // The end display is derived from the club's own values once the fill function has run, with a
    // lifespan 0.1 below the club's 10.
    EXPECT_FLOAT_EQ(club->endDisplayModel->lifespan, 9.9f);
    EXPECT_EQ(club->displayModel->display, "Stars");
    // A copy must carry the derived models as well. The name also shows that Make puts the class
    // name before the given one, so "e" becomes "EffectModel_e".
    EXPECT_EQ(Clone(*club)->endDisplayModel->effectModel->name, "EffectModel_e");

    const Ref<ImfLoanModel> loan = Make<ImfLoanModel>("l", [](ImfLoanModel& m) {
        m.amount = 500;
        m.incomeRecoveryRate = 0.5f;
    });
    // The collection is made from the loan's fields: the amount is passed on and
    // incomeRecoveryRate turns up as collectionRate.
    EXPECT_EQ(Clone(*loan)->imfLoanCollection->amount, 500);
    EXPECT_EQ(loan->imfLoanCollection->collectionRate, 0.5f);
}

TEST(Abilities, ShowTheirBuffs) {
    const auto zone = [](float range, Text name) {
        return Make<ActivateTowerDamageSupportZoneModel>("z", [&](ActivateTowerDamageSupportZoneModel& m) {
            m.range = range;
            m.lifespan = 30;
            m.buffLocsName = name;
            m.buffIconName = "Icon";
        });
    };
    // Whether a buff counts as global is derived from the range alone here. 999999 is still local
    // and 1e9 is global, so the limit lies between them.
    EXPECT_TRUE(zone(1e9f, "Buff")->GetBuffIndicatorModel()->globalRange);
    EXPECT_FALSE(zone(999999, "Buff")->GetBuffIndicatorModel()->globalRange);
    EXPECT_EQ(zone(1, "")->GetBuffIndicatorModel(), nullptr);
    // A null name means there is no indicator at all, even though an icon name is set. The
    // showBuffIcon flag stays true all the same, so it can't be used to tell whether an indicator
    // exists.
    EXPECT_EQ(zone(1, nullptr)->GetBuffIndicatorModel(), nullptr);
    EXPECT_TRUE(zone(1, nullptr)->showBuffIcon);
    EXPECT_EQ(zone(1, "Buff")->lifespanFrames, 1799.f);
}

TEST(Abilities, ChangeTheirOwnTower) {
    const Ref<TowerModel> tower = Tower();

    const Ref<DamageUpModel> damageUp = Make<DamageUpModel>("d", [](DamageUpModel& m) { m.additionalDamage = 2; });
    // The bomb's damage goes from 1 to 1 + 2 = 3, so the second weapon is reached too. The display
    // is taken over along with the damage: none was given to the model, and the shot's "Dart"
    // becomes null.
    EXPECT_EQ(DamageOf(Mutated(damageUp->Mutator(), tower), 1), 3);
    EXPECT_TRUE(ShotOf(Mutated(damageUp->Mutator(), tower), 0).display.IsNull());

    const Ref<IncreaseRangeModel> range = Make<IncreaseRangeModel>("r", [](IncreaseRangeModel& m) {
        m.multiplier = 1.5f;
        m.addative = 10;
    });
    // The multiplier comes before the addition: 40 * 1.5 + 10 = 70, where the other order would
    // give 75. The attack's range is changed by the same rule, 38 * 1.5 + 10 = 67.
    EXPECT_EQ(Mutated(range->Mutator(), tower).range, 70);
    EXPECT_EQ(Mutated(range->Mutator(), tower).GetDescendant<AttackModel>()->range, 67);

    const Ref<CallToArmsModel> call = Make<CallToArmsModel>("c", [](CallToArmsModel& m) { m.multiplier = 2; });
    // A multiplier of 2 halves the time between shots, from 1 second to 0.5, which makes 29 frames
    // by the same loss of one as above. Pierce is multiplied, 3 * 2 = 6.
    EXPECT_EQ(FirstWeapon(Mutated(call->Mutator(), tower)).rateFrames, 29);
    EXPECT_EQ(ShotOf(Mutated(call->Mutator(), tower), 0).pierce, 6);

    const Ref<MutateDamageOnAbilityModel> byName =
        Make<MutateDamageOnAbilityModel>("m", [](MutateDamageOnAbilityModel& m) {
            m.damageIncrease = 4;
            m.targetDamageId = "BombDamage";
        });
    // The named damage model alone gains: the bomb has 1 + 4 = 5 and the dart keeps 1.
    EXPECT_EQ(DamageOf(Mutated(byName->Mutator(), tower), 0), 1);
    EXPECT_EQ(DamageOf(Mutated(byName->Mutator(), tower), 1), 5);

    const Ref<GroundZeroBombBuffModel> groundZero =
        Make<GroundZeroBombBuffModel>("g", [](GroundZeroBombBuffModel& m) { m.damageIncrease = 7; });
    // No target is named here, yet the dart weapon is left at 1 while the bomb weapon gets 1 + 7 =
    // 8.
    EXPECT_EQ(DamageOf(Mutated(groundZero->Mutator(), tower), 0), 1);
    EXPECT_EQ(DamageOf(Mutated(groundZero->Mutator(), tower), 1), 8);
    // The id contains the model's full name, so the mutators of two differently named models have
    // different ids.
    EXPECT_EQ(groundZero->Mutator().id, "GroundZeroBombBuffModel_g DamageUp");
}

TEST(Abilities, ChangeTheShotsThatAreMeant) {
    const Ref<TowerModel> tower = Tower();
    const Ref<ChangeProjectileDisplayModel> look =
        Make<ChangeProjectileDisplayModel>("l", [](ChangeProjectileDisplayModel& m) {
            // This shot is built separately from the tower's, so the match can't rest on both
            // being the same object. The first weapon's shot has another id and must keep its
            // display.
            m.projectileModel = Shot("Bomb", 1);
            m.displayPath = Make<AssetPathModel>("p", [](AssetPathModel& p) { p.assetPath = "Golden"; });
        });
    EXPECT_EQ(ShotOf(Mutated(look->Mutator(), tower), 0).display, "Dart");
    EXPECT_EQ(ShotOf(Mutated(look->Mutator(), tower), 1).display, "Golden");

    const Ref<MutateProjectileOnAbilityModel> extra =
        Make<MutateProjectileOnAbilityModel>("e", [](MutateProjectileOnAbilityModel& m) {
            m.projectileModel = Shot("Bomb", 1);
            m.projectileBehaviorModel = Make<DamageModifierForTagModel>("extra");
        });
    const ProjectileModel& bomb = ShotOf(Mutated(extra->Mutator(), tower), 1);
    // Three behaviors from Shot and the added one. The assertion protects the access to index 3
    // below.
    ASSERT_EQ(bomb.behaviors.Length(), 4);
    // The added behavior is the definition's own object and not a copy, so altering it through the
    // tower would alter the definition as well.
    EXPECT_EQ(bomb.behaviors[3], extra->projectileBehaviorModel.Get());
    EXPECT_TRUE(bomb.collisionPasses.Contains(extra->projectileBehaviorModel->collisionPass));  // or it would never act
    // The shot was complete before the behavior came in, so what it has gathered about its
    // behaviors must be brought up to date by the mutator.
    EXPECT_TRUE(bomb.hasDamageModifiers);
    EXPECT_EQ(bomb.childDependants_.Count(), 3);  // later buffs don't reach it
}

TEST(Abilities, ChangeOtherTowers) {
    // Gives the damage, freeze layers and slow layers after the support, starting from 1 each. The
    // numbers are copied out because the model and the tower are gone once the lambda returns.
    const auto support = [](Text baseId) {
        const Ref<ActivateTowerDamageSupportModel> model = Make<ActivateTowerDamageSupportModel>(
            "s", [](ActivateTowerDamageSupportModel& m) { m.damageIncrease = 2; });
        const TowerModel& tower = Mutated(model->GetMutator(), Tower(baseId));
        return Array<int>{TruncToInt(DamageOf(tower, 0)), tower.GetDescendant<FreezeModel>()->layers,
                          tower.GetDescendant<SlowModel>()->layers};
    };
    // Damage rises to 1 + 2 = 3 for every base id tried. The increase goes to the freeze layers
    // just for IceVezado and to the slow layers just for EngineerVezado, so DartVezado keeps both
    // at 1.
    EXPECT_TRUE(CompareArrays(support("IceVezado"), {3, 3, 1}));
    EXPECT_TRUE(CompareArrays(support("EngineerVezado"), {3, 1, 3}));
    EXPECT_TRUE(CompareArrays(support("DartVezado"), {3, 1, 1}));

    const Ref<BiohackModel> hack = Make<BiohackModel>("b", [](BiohackModel& m) {
        m.damageIncrease = 1;
        m.behaviors = {Make<AttackModel>("hacked")};
    });
    const TowerModel& hacked = Mutated(hack->GetBehaviorMutator(), Tower());
    // The tower's own attack and the added one. Unlike the extra projectile behavior above, this
    // one is also entered among the child dependants, again as the definition's own object.
    EXPECT_EQ(hacked.behaviors.Length(), 2);
    EXPECT_EQ(hacked.childDependants_[1], hack->behaviors[0]);
    // The damage has a mutator of its own, apart from the one that adds behaviors: 1 + 1 = 2.
    EXPECT_EQ(DamageOf(Mutated(hack->GetDamageMutator(), Tower()), 0), 2);
}

TEST(Morph, KeepsWhatTheTowerIsAndTakesWhatTheOtherDoes) {
    const Ref<MorphTowerModel> morph = Make<MorphTowerModel>("m", [](MorphTowerModel& m) {
        m.mutatorId = "Morph";
        m.ignoreWithMutators = "a, b,";
        m.towerModel = Make<TowerModel>("Super", [](TowerModel& t) {
            t.baseId = "Super";
            t.display = "Super";
            t.radius = 9;
            t.tier = 5;
        });
    });
    // Spaces around the names are trimmed, and the comma at the end adds no empty entry.
    EXPECT_TRUE(CompareArrays(morph->ignoreWithMutatorsList, {"a", "b"}));
    const Ref<TowerModel> tower = Tower();
    // Set to values other than the 9 and 5 of the new form, so the checks below can tell which of
    // the two towers a value came from.
    tower->radius = 6;
    tower->tier = 2;
    const TowerModel& morphed = Mutated(*morph->morthTowerSelf, tower);
    EXPECT_EQ(morphed.name, "Super");
    EXPECT_EQ(morphed.display, "Super");
    // Name and look come from the new form, while base id, tier and radius stay the tower's own.
    // Code that goes by the base id therefore still sees DartVezado.
    EXPECT_EQ(morphed.baseId, "DartVezado");
    EXPECT_EQ(morphed.tier, 2);
    EXPECT_EQ(morphed.radius, 6);
    // Must fit the radius that was kept: 6 * 6 = 36, where the other form's radius would give 81.
    EXPECT_EQ(morphed.radiusSquared, 36);
    EXPECT_TRUE(morphed.dontDisplayUpgrades);
    // Compares addresses: the same tower comes back and no copy is made.
    EXPECT_EQ(&Mutated(*morph->morthTowerNotSelf, tower), tower.Get());  // there is no form for other towers
}

TEST(Overclock, HelpsEveryKindOfTower) {
    const auto overclock = [](float rate) {
        return Make<OverclockModel>("o", [&](OverclockModel& m) {
            m.rateModifier = rate;
            m.villageRangeModifier = 1.5f;
            m.buffDisplayPath = "Sparks";
        });
    };
    const Ref<OverclockModel> half = overclock(0.5f);
    const auto count = [](const TowerModel& tower) {
        return tower.GetDescendant<EmissionsPerRoundFilterModel>()->count;
    };
    const TowerModel& dart = Mutated(half->Mutator(), Tower());
    // The rate is multiplied, 1 * 0.5 = 0.5 seconds or 29 frames. The village modifier of 1.5 must
    // leave this tower's range at 40.
    EXPECT_EQ(FirstWeapon(dart).rateFrames, 29);
    EXPECT_EQ(dart.range, 40);
    // The buff display is built from buffDisplayPath and added after the tower's attack, as the
    // same object the model holds.
    EXPECT_EQ(dart.behaviors[1], half->buffDisplayModel.Get());
    EXPECT_EQ(count(dart), 5);
    // For MelonFarm the emissions per round are divided by the modifier: 5 / 0.5 = 10. With 0.6
    // the quotient is about 8.33 and the result 9, so it is rounded up. DartVezado keeps its 5.
    EXPECT_EQ(count(Mutated(half->Mutator(), Tower("MelonFarm"))), 10);
    EXPECT_EQ(count(Mutated(overclock(0.6f)->Mutator(), Tower("MelonFarm"))), 9);
    const TowerModel& village = Mutated(half->Mutator(), Tower("VezadoVillage"));
    // A village gets 40 * 1.5 = 60, but its attack stays at 38, unlike with IncreaseRangeModel,
    // which changes both.
    EXPECT_EQ(village.range, 60);
    EXPECT_EQ(village.GetDescendant<AttackModel>()->range, 38);

    const Ref<OverclockPermanentModel> forGood = Make<OverclockPermanentModel>("p", [](OverclockPermanentModel& m) {
        m.rateModifier = 0.9f;
        m.villageRangeModifier = 1.1f;
    });
    // Stacks add up and are not multiplied with each other. Three times the 0.1 missing from 0.9
    // leaves 0.7, not 0.9 cubed, which is 0.729. In the same way 1.1 becomes 1.3, and 40 * 1.3 =
    // 52.
    EXPECT_FLOAT_EQ(FirstWeapon(Mutated(*forGood->MutatorByStack(3), Tower())).rate, 0.7f);
    EXPECT_FLOAT_EQ(Mutated(*forGood->MutatorByStack(3), Tower("VezadoVillage")).range, 52);
    // Asking twice for the same stack count must give the same object.
    EXPECT_EQ(forGood->MutatorByStack(3), forGood->MutatorByStack(3));
    EXPECT_EQ(forGood->MutatorByStack(3)->StackCount(), 3);
}

// One definition serves several towers, and each gets the credit for its own damage.
TEST(RozuBarrage, CreditsEveryTowerWithItsOwnDamage) {
    const Ref<RozuBarrageModel> barrage = Make<RozuBarrageModel>("b", [](RozuBarrageModel& m) {
        m.mutatorId = "Barrage";
        m.damageOverTimeModel = Make<DamageOverTimeModel>("d", [](DamageOverTimeModel& d) { d.damage = 5; });
    });
    const Ref<QuorbModel> quorb = Make<QuorbModel>("Vizi");
    const auto credited = [&](BehaviorMutator& mutator) {
        const auto* burning = mutator.MutateFromCache(*quorb, *quorb, memory).GetChild<DamageOverTimeModel>();
        // -2 stands for a missing or altered effect. It has to differ from -1, which is a proper
        // answer below, for a mutator made for tower -1.
        return burning && burning->damage == 5 ? burning->tower : -2;
    };
    const Ref<BehaviorMutator> first = barrage->GetMutatorForTower(5), second = barrage->GetMutatorForTower(9);
    EXPECT_EQ(credited(*first), 5);
    EXPECT_EQ(credited(*second), 9);
    EXPECT_EQ(credited(*barrage->GetMutatorForTower(-1)), -1);

    // The mutator for a tower is kept and handed out again, and an ordinary copy of the definition
    // shares it. A copy for a new match must not, and for -1 a new one is made at each request.
    EXPECT_EQ(barrage->GetMutatorForTower(5), first);
    EXPECT_EQ(Clone(*barrage)->GetMutatorForTower(5), first);
    EXPECT_NE(Clone(*barrage, CopyFor::NewMatch)->GetMutatorForTower(5), first);
    EXPECT_NE(barrage->GetMutatorForTower(-1), barrage->GetMutatorForTower(-1));
}

TEST(AttackSwitch, NamesItsAttacks) {
    const Ref<ActivateAttackSwitchModel> model = Make<ActivateAttackSwitchModel>("s", [](ActivateAttackSwitchModel& m) {
        m.firstAttack = Make<AttackModel>("a");
        m.secondAttack = Make<AttackModel>("b");
    });
    // The names "a" and "b" are replaced by the names of the fields, without the class name in
    // front. The loop checks the copy too, since copying must not bring back the given names.
    for (const Ref<ActivateAttackSwitchModel>& m : {model, Clone(*model)}) {
        EXPECT_EQ(m->firstAttack->name, "firstAttack");
        EXPECT_EQ(m->secondAttack->name, "secondAttack");
    }
}

// A tower takes a new definition only where it is not equal to the old one, so these exceptions decide what running
// towers get.
TEST(Abilities, SeldomEqualTheirCopiesOrInSpiteOfDifferences) {
    const auto effect = [] { return Make<EffectModel>("e"); };
    // A model is held against its own fresh copy, so no value was changed in between. A false
    // result comes from how the class copies and compares its fields.
    const auto copyIsEqual = [](const auto& model) { return model->IsEqual(model->Clone().Get()); };
    const Ref<AbilityBehaviorModel> equal[] = {
        Make<ImfLoanModel>("l", [](ImfLoanModel& m) { m.amount = 5; }),
        Make<SoulbindModel>("s", [&](SoulbindModel& m) { m.soulbindEffectOnTargetModel = effect(); }),
        Make<OverclockModel>("o", [&](OverclockModel& m) { m.initialEffect = effect(); }),
        Make<ActivateAttackModel>("a", [](ActivateAttackModel& m) { m.attacks = {Make<AttackModel>("x")}; }),
        Make<CreateSoundOnAbilityModel>("c", [](CreateSoundOnAbilityModel& m) { m.sound = Make<SoundModel>("x"); }),
    };
    for (const auto& model : equal) EXPECT_TRUE(copyIsEqual(model)) << model->name.View();
    // By the rule above, a running tower takes these definitions anew even if nothing in them has
    // changed. Making one of them equal to its copy would stop that.
    const Ref<AbilityBehaviorModel> unequal[] = {
        Make<BiohackModel>("b", [](BiohackModel& m) { m.filterTowers = {"x"}; }),
        Make<TechBotLinkModel>("t", [&](TechBotLinkModel& m) { m.travelEffectModel = effect(); }),
        Make<MutateProjectileOnAbilityModel>(
            "m", [](MutateProjectileOnAbilityModel& m) { m.projectileModel = Shot("Dart", 1); }),
        Make<ActivateAttackSwitchModel>("a",
                                        [](ActivateAttackSwitchModel& m) { m.firstAttack = Make<AttackModel>("x"); }),
    };
    for (const auto& model : unequal) EXPECT_FALSE(copyIsEqual(model)) << model->name.View();

    const auto switchBack = [](Ref<EffectModel> shown) {
        return Make<SwitchDisplayModel>("s", [&](SwitchDisplayModel& m) { m.createEffectOnSwitchBackModel = shown; });
    };
    // The comparison depends on its direction. If the model asked has no effect, an effect in the
    // other is overlooked; if it has one and the other has none, they differ.
    EXPECT_TRUE(switchBack(nullptr)->IsEqual(switchBack(effect()).Get()));
    EXPECT_FALSE(switchBack(effect())->IsEqual(switchBack(nullptr).Get()));

    const auto bomb = [](float lifespan) {
        return Make<GroundZeroBombBuffModel>("g", [&](GroundZeroBombBuffModel& m) { m.lifespan = lifespan; });
    };
    // The lifespan plays no part in this comparison, so a change to it alone doesn't make the
    // definitions unequal.
    EXPECT_TRUE(bomb(1)->IsEqual(bomb(2).Get()));

    const Ref<CallToArmsModel> call = Make<CallToArmsModel>("c");
    // Addresses are compared: a copy of CallToArmsModel uses the same mutator as its source, while
    // a copy of DamageUpModel has its own.
    EXPECT_EQ(&Clone(*call)->Mutator(), &call->Mutator());
    const Ref<DamageUpModel> damageUp = Make<DamageUpModel>("d");
    EXPECT_NE(&Clone(*damageUp)->Mutator(), &damageUp->Mutator());
}

}  // namespace
}  // namespace models

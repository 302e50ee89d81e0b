/*
 * Changes the figures of abilities, income and heroes inside one tower. Each MutateTower walks the
 * tower's descendants of a given kind and edits them in place, so the caller's tower is altered
 * and a second run builds on the result of the first. The target text is handled in three ways:
 * passed to ForEachTarget, compared with a whole name, or left unnamed and ignored, in which case
 * everything of that kind changes. Hero experience differs in that it adds a behaviour, and it can
 * also start from the whole game.
 */
#include "models/mods/TowerAbilityModModels.h"

#include "models/abilities/AbilityModel.h"
#include "models/abilities/ActivationModels.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/towers/BuffModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerModel.h"
#include "util/Numbers.h"

namespace models {

// ---- abilities and timed effects ------------------------------------------------------------------------------------

DEFINE_MODEL(AbilityCooldownPercentageModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(cooldownPercentageReduction);
}

// The cut is a share of the present cooldown: 40 with a reduction of 0.25 becomes 30. A second
// modifier of 0.25 then starts from 30 and gives 22.5, not 20.
void AbilityCooldownPercentageModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<AbilityModel>(tower, target, [&](AbilityModel& ability) {
        ability.SetCooldown(ability.cooldown - ability.cooldown * cooldownPercentageReduction);
    });
}

DEFINE_MODEL(AbilityCooldownTimeModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(cooldownTimeReduction); }

void AbilityCooldownTimeModModel::MutateTower(TowerModel& tower, Text) {
    for (AbilityModel& ability : tower.GetDescendants<AbilityModel>()) {
        // The floor keeps a large reduction from giving a zero or negative cooldown. With a
        // reduction of 4, a cooldown of 10 becomes 6, while one of 3 would be -1 and becomes 0.05.
        ability.SetCooldown(Max(ability.cooldown - cooldownTimeReduction, 0.05f));
    }
}

DEFINE_MODEL(AcidPoolModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(additionalTime); }

// Only the lifespan for misses grows here; any other duration the pool has is left as it was.
void AcidPoolModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<AcidPoolModel>(
        tower, target, [&](AcidPoolModel& pool) { pool.SetLifespanIfMisses(pool.lifespanIfMisses + additionalTime); });
}

DEFINE_MODEL(ActivateAttackModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(additionalTime); }

void ActivateAttackModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<ActivateAttackModel>(
        tower, target, [&](ActivateAttackModel& attack) { attack.SetLifespan(attack.lifespan + additionalTime); });
    // The switched display gets the same extra time as the attack. Without this step the tower's
    // changed look would end before the longer attack does.
    ForEachTarget<SwitchDisplayModel>(
        tower, target, [&](SwitchDisplayModel& display) { display.SetLifespan(display.lifespan + additionalTime); });
}

DEFINE_MODEL(AgeModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(additionalTime); }

void AgeModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<AgeModel>(tower, target, [&](AgeModel& age) { age.SetLifespan(age.lifespan + additionalTime); });
}

DEFINE_MODEL(CallToArmsModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(additionalTime); }

void CallToArmsModModel::MutateTower(TowerModel& tower, Text) {
    for (CallToArmsModel& call : tower.GetDescendants<CallToArmsModel>())
        call.SetLifespan(call.lifespan + additionalTime);
}

DEFINE_MODEL(CreateEffectOnAbilityModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(additionalLifespan); }

// The target is one whole name here.
void CreateEffectOnAbilityModModel::MutateTower(TowerModel& tower, Text target) {
    for (CreateEffectOnAbilityModel& create : tower.GetDescendants<CreateEffectOnAbilityModel>()) {
        // An empty target takes every creator. The lifespan belongs to the effect model behind the
        // creator, so that reference must be set, and two matching creators that point to one
        // effect would lengthen it twice.
        if (target.IsNullOrEmpty() || create.name == target) create.effectModel->lifespan += additionalLifespan;
    }
}

// ---- income ---------------------------------------------------------------------------------------------------------

DEFINE_MODEL(BankModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(additionalCapacity); }

void BankModModel::MutateTower(TowerModel& tower, Text) {
    for (BankModel& bank : tower.GetDescendants<BankModel>()) bank.capacity += additionalCapacity;
}

DEFINE_MODEL(CashIncreaseModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(additionalAmount, percentIncrease); }

void CashIncreaseModModel::MutateTower(TowerModel& tower, Text) {
    for (CashIncreaseModel& cash : tower.GetDescendants<CashIncreaseModel>()) {
        cash.increase += additionalAmount;
        // Added to the multiplier and not multiplied with it: 1.5 with 0.25 becomes 1.75.
        cash.multiplier += percentIncrease;
    }
}

DEFINE_MODEL(CashModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(percentBonus, bonusMultiplierBuff); }

// Both ends of the range grow by the same fraction, so minimum stays at or below maximum: 20 to 40
// with 0.5 becomes 30 to 60. The bonus multiplier is raised by a plain addition.
void CashModModel::MutateTower(TowerModel& tower, Text) {
    for (CashModel& cash : tower.GetDescendants<CashModel>()) {
        cash.maximum += cash.maximum * percentBonus;
        cash.minimum += cash.minimum * percentBonus;
        cash.bonusMultiplier += bonusMultiplierBuff;
    }
}

DEFINE_MODEL(CashPerRoundModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(additionalMoney); }

void CashPerRoundModModel::MutateTower(TowerModel& tower, Text) {
    for (PerRoundCashBonusTowerModel& bonus : tower.GetDescendants<PerRoundCashBonusTowerModel>())
        bonus.cashPerRound += additionalMoney;
}

DEFINE_MODEL(DiscountZoneModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(additionalMultiplier, specificScriptId);
}

void DiscountZoneModModel::MutateTower(TowerModel& tower, Text) {
    for (DiscountZoneModel& zone : tower.GetDescendants<DiscountZoneModel>()) {
        // The choice of zones comes from the modifier's own field, matched anywhere in the zone's
        // name, and not from the target. An empty text is contained in every name.
        if (zone.name.Contains(specificScriptId)) zone.discountMultiplier += additionalMultiplier;
    }
}

DEFINE_MODEL(ImfLoanModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(additionalLoanAmount, interestRateDecreaseAmount);
}

void ImfLoanModModel::MutateTower(TowerModel& tower, Text) {
    for (ImfLoanModel& loan : tower.GetDescendants<ImfLoanModel>()) {
        loan.amount += additionalLoanAmount;
        loan.incomeRecoveryRate -= interestRateDecreaseAmount;
        // Must come after both changes above, or the debt would still be worked out from the old
        // amount and rate.
        loan.Built();  // the debt goes by the same figures
    }
}

DEFINE_MODEL(LivesModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(percentBonus); }

void LivesModModel::MutateTower(TowerModel& tower, Text) {
    for (LivesModel& lives : tower.GetDescendants<LivesModel>()) {
        // The gain is cut to whole lives before it is added. With 0.1, a maximum of 25 gains 2 and
        // not 2.5, and a maximum of 5 gains nothing.
        lives.maximum += static_cast<float>(TruncToInt(lives.maximum * percentBonus));
        lives.minimum += static_cast<float>(TruncToInt(lives.minimum * percentBonus));
    }
}

DEFINE_MODEL(EatQuorbModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(additionalTrapAmount); }

void EatQuorbModModel::MutateTower(TowerModel& tower, Text) {
    for (EatQuorbModel& trap : tower.GetDescendants<EatQuorbModel>()) trap.zurCapacity += additionalTrapAmount;
}

// ---- heroes ---------------------------------------------------------------------------------------------------------

DEFINE_MODEL(HeroCostToLevelModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(costMultiplier); }

// A multiplier below 1 makes levels cheaper: 10 with 0.9 becomes 9. Several of these multiply
// together.
void HeroCostToLevelModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<HeroModel>(tower, target, [&](HeroModel& hero) { hero.costPerXpToLevel *= costMultiplier; });
}

DEFINE_MODEL(HeroXpPerRoundModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(additionalXpBonus, applyGlobally); }

void HeroXpPerRoundModModel::MutateTower(TowerModel& tower, Text) {
    // The loop only asks whether the tower holds a hero model; the model itself is not touched. A
    // tower without one gets no behaviour, which lets MutateGame call this for any tower.
    for ([[maybe_unused]] HeroModel& hero : tower.GetDescendants<HeroModel>()) {
        tower.behaviors = AddElementToArray(
            tower.behaviors, Make<HeroXpPerRoundModel>(
                                 name, [&](HeroXpPerRoundModel& m) { m.additionalXpPerRound = additionalXpBonus; }));
    }
}

void HeroXpPerRoundModModel::MutateGame(GameModel& game, const GameModel&) {
    if (!applyGlobally) return;
    // Goes over all towers without sorting out heroes first, since MutateTower passes over the
    // rest. The empty target is a filler, as MutateTower ignores it.
    for (TowerModel& tower : game.GetDescendants<TowerModel>()) MutateTower(tower, "");
}

}  // namespace models

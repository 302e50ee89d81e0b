/*
 * Applies match-wide rules to a game definition before play: starting values, permissions, round
 * limits, unit speed and health, prices and rewards. Most classes do their work in MutateGame and
 * write into the GameModel they are given, while one changes a single unit through MutateQuorb.
 * Where a number is scaled or shifted in place, several modifiers build on one another in the
 * order they run; where it is simply assigned, the last one wins. Some leave existing numbers
 * alone and add a behavior that carries their settings into the match.
 */
#include "models/mods/GameRuleModModels.h"

#include "models/core/Describe.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/game/SimulationBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"
#include "util/Numbers.h"

namespace models {

// ---- lives, cash and shield -----------------------------------------------------------------------------------------

DEFINE_MODEL(StartingCashModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(changeBase, addition, multiplier); }

DEFINE_MODEL(StartingHealthModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier, addition); }

// Scales first and adds afterwards: 100 lives with multiplier 0.5 and addition 10 become 60.
void StartingHealthModModel::MutateGame(GameModel& game, const GameModel&) {
    game.startingHealth = game.startingHealth * multiplier + addition;
    // The cap follows the starting value upwards but not downwards, so a smaller start leaves room
    // to gain lives.
    if (game.maxHealth < game.startingHealth) game.maxHealth = game.startingHealth;
}

DEFINE_MODEL(MaxHealthModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier, addition, set); }

void MaxHealthModModel::MutateGame(GameModel& game, const GameModel&) {
    // Without a positive set the current cap is scaled and shifted, so it keeps what earlier
    // modifiers did to it.
    game.maxHealth = set > 0 ? set : game.maxHealth * multiplier + addition;
    // Here the cap wins, while in StartingHealthModModel the starting value does, so their order
    // matters. A cap of 100 followed by a start of 150 leaves both at 150; the other way round
    // both end at 100.
    if (game.startingHealth > game.maxHealth) game.startingHealth = game.maxHealth;
}

DEFINE_MODEL(StartingShieldModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(startingShield, maxShield, shieldPerRound);
}

void StartingShieldModModel::MutateGame(GameModel& game, const GameModel&) {
    // Both shield values replace what the game had, whereas the amount per round arrives as a
    // further behavior.
    game.startingShield = startingShield;
    game.maxShield = maxShield;
    game.behaviors = AddElementToArray(
        game.behaviors, Make<ShieldPerRoundModel>("ManaShieldPerRound",
                                                  [&](ShieldPerRoundModel& m) { m.shieldPerRound = shieldPerRound; }));
}

DEFINE_MODEL(BonusCashPerRoundModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(roundMultiple, baseCash); }

// Append makes the rule a child, so that modifiers of income find it. Those that other modifiers add are no children.
void BonusCashPerRoundModModel::MutateGame(GameModel& game, const GameModel&) {
    const Ref<BonusCashPerRoundModel> bonus = Make<BonusCashPerRoundModel>(name, [&](BonusCashPerRoundModel& m) {
        m.roundMultiple = roundMultiple;
        m.baseCash = baseCash;
    });
    game.Append(game.behaviors, bonus);
}

// ---- what the player may do -----------------------------------------------------------------------------------------

DEFINE_MODEL(DisableContinueModModel, "Assets.Scripts.Models.Towers.Mods") {}
// A one-way switch, like those for powers and selling below. None of them turns anything back on,
// so repeating them or changing their order makes no difference.
void DisableContinueModModel::MutateGame(GameModel& game, const GameModel&) { game.continueEnabled = false; }

DEFINE_MODEL(DisableVezadoKnowledgeModModel, "Assets.Scripts.Models.Towers.Mods") {}

DEFINE_MODEL(DisablePowersModModel, "Assets.Scripts.Models.Towers.Mods") {}
void DisablePowersModModel::MutateGame(GameModel& game, const GameModel&) { game.powersEnabled = false; }

DEFINE_MODEL(DisableSellTowerModModel, "Assets.Scripts.Models.Towers.Mods") {}
void DisableSellTowerModModel::MutateGame(GameModel& game, const GameModel&) { game.towerSellEnabled = false; }

DEFINE_MODEL(SellMultiplierModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier, addition); }

void SellMultiplierModModel::MutateGame(GameModel& game, const GameModel&) {
    // The addition is in the same unit as the multiplier itself: 0.5 with multiplier 1 and
    // addition 0.25 gives 0.75.
    game.sellMultiplier = game.sellMultiplier * multiplier + addition;
}

// ---- rounds and units -----------------------------------------------------------------------------------------------

DEFINE_MODEL(QuorbSetModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(sceneName);
    f.NamesRoundSet({sceneName});
}
void QuorbSetModModel::MutateGame(GameModel& game, const GameModel&) { game.quorbSet = sceneName; }

DEFINE_MODEL(StartingRoundModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(round); }

void StartingRoundModModel::MutateGame(GameModel& game, const GameModel&) {
    // Nothing here tells which difficulty is being played, so all of them get the same round.
    for (DifficultyModel* difficulty : game.difficultyModels) difficulty->startRound = round;
}

DEFINE_MODEL(EndRoundModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(round); }

void EndRoundModModel::MutateGame(GameModel& game, const GameModel&) {
    for (DifficultyModel* difficulty : game.difficultyModels) difficulty->endRound = round;
}

DEFINE_MODEL(GlobalSpeedModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier, addition); }

void GlobalSpeedModModel::MutateGame(GameModel& game, const GameModel&) {
    // The addition is the same for every unit and therefore weighs more on slow ones. With
    // multiplier 1 and addition 5, speed 10 grows by half, speed 50 by a tenth.
    for (QuorbModel* quorb : game.quorbs) quorb->SetSpeed(quorb->speed * multiplier + addition);
}

DEFINE_MODEL(QuorbHealthModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(percentageHealthReduced); }

void QuorbHealthModModel::MutateQuorb(QuorbModel& quorb, Text) {
    // Takes a share of the current health, so a second modifier works on what the first left: 100
    // less 0.25 is 75. The floor of 1 keeps weak units alive, as health 1 less 0.5 would otherwise
    // be 0.5.
    quorb.maxHealth = Max(quorb.maxHealth - quorb.maxHealth * percentageHealthReduced, 1.0f);
}

DEFINE_MODEL(SetHealthForQuorbModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(round, quorbId, healthMultiplier);
}

void SetHealthForQuorbModModel::MutateGame(GameModel& game, const GameModel&) {
    const Array<RoundModel>& rounds = game.GetRoundSet().rounds;
    // Rounds count from 1 and the array from 0. A round outside the set changes nothing, such as
    // round 100 in a set of 80.
    if (round < 1 || round > rounds.Length()) return;
    for (QuorbEmissionModel* emission : rounds[round - 1]->Emissions()) {
        // The multiplier hangs on the emission and not on the unit's definition, so the unit is
        // not changed wherever else it appears.
        if (emission->quorb == quorbId) emission->AddHealthMutator(healthMultiplier, 0, 1);
    }
}

// ---- prices and rewards ---------------------------------------------------------------------------------------------

DEFINE_MODEL(GlobalCostModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier, set); }

void GlobalCostModModel::MutateGame(GameModel& game, const GameModel& unmodded) {
    for (TowerModel& tower : game.GetDescendants<TowerModel>()) {
        // With set, the price of the same name in the unmodified game is the base, which discards
        // earlier changes. A tower of 200 already lowered to 180 costs 240 at multiplier 1.2 with
        // set, and 216 without. What has no counterpart there keeps its price.
        const TowerModel* from = set ? unmodded.Find<TowerModel>(tower.name) : &tower;
        if (from) tower.cost = ScaleCost(from->cost);
    }
    for (UpgradeModel& upgrade : game.GetDescendants<UpgradeModel>()) {
        const UpgradeModel* from = set ? unmodded.Find<UpgradeModel>(upgrade.name) : &upgrade;
        // Upgrade prices are whole numbers and lose the fraction: 125 at multiplier 1.1 becomes
        // 137.
        if (from) upgrade.cost = TruncToInt(ScaleCost(static_cast<float>(from->cost)));
    }
}

DEFINE_MODEL(UpgradeCostModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(amountReduced, percentageReduced, upgradeName);
}

void UpgradeCostModModel::MutateGame(GameModel& game, const GameModel&) {
    for (UpgradeModel& upgrade : game.GetDescendants<UpgradeModel>()) {
        if (upgrade.name != upgradeName) continue;
        // The share comes off before the fixed amount, so it is measured on the full current
        // price: 1000 with 0.25 and 50 goes to 750 and then 700. The fraction is cut from the
        // reduction, not from the price, so 0.25 of 650 takes away 162.
        upgrade.cost -= TruncToInt(percentageReduced * static_cast<float>(upgrade.cost));
        upgrade.cost -= amountReduced;
    }
}

DEFINE_MODEL(SimTowerDiscountModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(tower, multiplier, subtraction, charges);
}

void SimTowerDiscountModModel::MutateGame(GameModel& game, const GameModel&) {
    game.behaviors = AddElementToArray(game.behaviors, Make<SimTowerDiscountModel>(name, [&](SimTowerDiscountModel& m) {
                                           // The list is split here, so one behavior holds all the
                                           // ids together with a single number of charges.
                                           m.towers = Array<Text>(CommaSeperatedListToStringArray(tower));
                                           m.multiplier = multiplier;
                                           m.subtraction = subtraction;
                                           m.charges = charges;
                                       }));
}

DEFINE_MODEL(FreeTowerModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(baseTowerID, charges); }

void FreeTowerModModel::MutateGame(GameModel& game, const GameModel&) {
    // The tower's price in the definition stays as it is; the behavior only carries the id and the
    // charges.
    game.behaviors = AddElementToArray(game.behaviors, Make<FreeTowerModel>(name, [&](FreeTowerModel& m) {
                                           m.baseTowerID = baseTowerID;
                                           m.charges = charges;
                                       }));
}

DEFINE_MODEL(TierFiveCountModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(towerBaseId, path, tier, maxCountAdditive);
}

void TierFiveCountModModel::MutateGame(GameModel& game, const GameModel&) {
    for (TowerTierRestrictionModel* restriction : game.towerTierRestrictions) {
        // Compares the three fields and not the name, because the name given below contains just
        // the base id and would be the same for every path and tier of a tower.
        if (restriction->towerBaseId != towerBaseId || restriction->path != path || restriction->tier != tier) continue;
        restriction->maxCountModifier += maxCountAdditive;
        // Stops at the first match, which also keeps the code below from adding a second entry for
        // the same tier.
        return;
    }
    // Reached only when no entry matches. With two modifiers of 1 for the same tier, the first
    // creates an entry with 1 and the second raises it to 2.
    game.towerTierRestrictions = AddElementToArray(
        game.towerTierRestrictions,
        Make<TowerTierRestrictionModel>(towerBaseId + "Restriction", [&](TowerTierRestrictionModel& m) {
            m.towerBaseId = towerBaseId;
            m.path = path;
            m.tier = tier;
            m.maxCountModifier = maxCountAdditive;
        }));
}

DEFINE_MODEL(VezadoMoneyModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier); }

void VezadoMoneyModModel::MutateGame(GameModel& game, const GameModel&) {
    // Rewards are scaled in place on every difficulty, so two modifiers of 2 give four times the
    // money.
    for (DifficultyModel& difficulty : game.GetDescendants<DifficultyModel>())
        difficulty.vezadoMoney = ScaleCost(difficulty.vezadoMoney);
}

DEFINE_MODEL(SelectedDifficultyRatingModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(addition, multiplier); }

void SelectedDifficultyRatingModModel::MutateGame(GameModel& game, const GameModel&) {
    // As with lives, scaling comes before the addition, so the addition itself is not multiplied
    // unless a later modifier does it.
    game.selectedDifficultyRating = game.selectedDifficultyRating * multiplier + addition;
}

DEFINE_MODEL(OnVezadoKnowledgePurchaseModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(towers, xpToAdd); }

}  // namespace models

/*
 * Changes the game's data to suit a game mode or rule. Each MutateGame looks for models of certain
 * classes below the game and rewrites them in place, without using the second game it is given.
 * The first mods deal with rounds, tracks, health and the shop, the last three with income, two of
 * them through ScaleTowerIncome. Factors multiply what is already there, so they add up over
 * several mods and over repeated runs. Where a model holds something made from a changed field, it
 * has to be made anew after the change, hence the calls to Built, ResetMutator, UpdateMutator and
 * the like.
 */
#include "models/mods/GameModeModModels.h"

#include <algorithm>
#include <utility>

#include "models/abilities/AbilityModel.h"
#include "models/abilities/ActivationModels.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/game/SimulationBehaviorModels.h"
#include "models/maps/MapEventModels.h"
#include "models/maps/MapModels.h"
#include "models/mods/GameRuleModModels.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/WorthModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/BuffModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "models/towers/TowerModel.h"
#include "util/Numbers.h"

namespace models {
namespace {

// Takes them only off the list of behaviours. They are still children of the tower, so walks find them.
template <class Leaves>
void RemoveTowerBehaviors(GameModel& game, Leaves leaves) {
    // Looks only at the towers' own lists, not at behaviours nested deeper. The test beforehand
    // leaves the list of a tower without a match as it is.
    for (TowerModel* tower : game.towers) {
        if (std::any_of(tower->behaviors.begin(), tower->behaviors.end(), leaves))
            tower->behaviors = tower->behaviors.Without(leaves);
    }
}

// The income that GlobalTowerIncomeModModel and ModifyAllCashModModel scale in the same way.
void ScaleTowerIncome(GameModel& game, float multiplier) {
    for (PerRoundCashBonusTowerModel& bonus : game.GetDescendants<PerRoundCashBonusTowerModel>())
        bonus.cashPerRound *= multiplier;
    for (TradeEmpireBuffModel& trade : game.GetDescendants<TradeEmpireBuffModel>())
        trade.cashPerRoundPerMechantship *= multiplier;
    // Both ends of the range get the same factor, so it keeps its proportions: 20 to 30 at a
    // multiplier of 0.5 becomes 10 to 15.
    for (CashModel& cash : game.GetDescendants<CashModel>()) {
        cash.minimum *= multiplier;
        cash.maximum *= multiplier;
    }
    for (DepletionToCashModel& cash : game.GetDescendants<DepletionToCashModel>()) {
        cash.minimum *= multiplier;
        cash.maximum *= multiplier;
    }
    for (SkimQuorbsModel& skim : game.GetDescendants<SkimQuorbsModel>()) skim.skimAmount *= multiplier;
    for (ImfLoanModel& loan : game.GetDescendants<ImfLoanModel>()) {
        loan.amount *= multiplier;
        loan.Built();  // the debt goes by the same figures
    }
    for (IncreaseQuorbWorthModel& worth : game.GetDescendants<IncreaseQuorbWorthModel>()) {
        worth.cash *= multiplier;
        // The mutator is made from the fields, so the reset must follow the new cash; otherwise
        // the old amount would stay in use.
        worth.ResetMutator();
    }
    for (IncreaseQuorbWorthWithTierModel& worth : game.GetDescendants<IncreaseQuorbWorthWithTierModel>()) {
        worth.cashPerTier *= multiplier;
        worth.ResetMutator();
    }
}

}  // namespace

// ---- rounds and towers ----------------------------------------------------------------------------------------------

DEFINE_MODEL(ApopalypseModel, "Assets.Scripts.Models.TowerSets.Mods") {}

void ApopalypseModel::MutateGame(GameModel& game, const GameModel&) {
    game.lockedAutoPlay = true;
    // Both terms have to go: with only roundMultiple at 0, baseCash would still be paid after
    // every round. The bonus exists as a rule of the match and as a BonusCashPerRoundModModel, and
    // both are emptied.
    for (BonusCashPerRoundModel& bonus : game.GetDescendants<BonusCashPerRoundModel>())
        bonus.roundMultiple = bonus.baseCash = 0;
    for (BonusCashPerRoundModModel& bonus : game.GetDescendants<BonusCashPerRoundModModel>())
        bonus.roundMultiple = bonus.baseCash = 0;
}

DEFINE_MODEL(ReverseModel, "Assets.Scripts.Models.TowerSets.Mods") {}

void ReverseModel::MutateGame(GameModel& game, const GameModel&) {
    game.reverseMode = true;
    // Turns each track end for end: units enter where they used to leave, and the points run the
    // other way. The three swaps belong together, and running them twice would restore the old
    // direction.
    for (PathModel& path : game.GetDescendants<PathModel>()) {
        std::swap(path.entryModel, path.exitModel);
        std::swap(path.spawnPoint, path.leakPoint);
        std::reverse(path.points.begin(), path.points.end());
    }
    MapModel* map = game.GetDescendant<MapModel>();
    // Without a map the method ends here, so the rounds below keep their times too.
    if (!map) return;
    std::swap(map->spawner->forwardSplitter, map->spawner->reverseSplitter);

    for (RoundModel* round : game.GetRoundSet().rounds) {
        // The round's length is the latest end of its groups, and 0 if it has none.
        float length = 0;
        for (const QuorbGroupModel* group : round->groups) length = Max(length, group->end);
        for (QuorbGroupModel* group : round->groups) {
            // Mirrors the group in time and keeps its duration. In a round of length 10, a group
            // from 0 to 4 moves to 6 to 10, and one from 3 to 10 moves to 0 to 7. The new start is
            // held back in a local because the new end still needs the old start.
            const float start = length - group->end;
            group->end = length - group->start;
            group->start = start;
        }
        // Comes after the loop, since the groups' times have only then all changed.
        round->UpdateTimes();
    }
}

DEFINE_MODEL(QuorbHealthModel, "Assets.Scripts.Models.TowerSets.Mods") { FIELDS(healthMod, quorbTag); }

// Multiplies the health already there, so several mods that match the same unit combine.
// MutateGame uses it for all units of the game; it can also be called for a single one, and
// ignores its second argument.
void QuorbHealthModel::MutateQuorb(QuorbModel& quorb, Text) {
    if (quorb.HasTag(quorbTag)) quorb.maxHealth *= healthMod;
}

void QuorbHealthModel::MutateGame(GameModel& game, const GameModel&) {
    for (QuorbModel& quorb : game.GetDescendants<QuorbModel>()) MutateQuorb(quorb, "");
}

DEFINE_MODEL(LockTowerModModel, "Assets.Scripts.Models.TowerSets.Mods") { FIELDS(towerToLock); }

void LockTowerModModel::MutateGame(GameModel& game, const GameModel&) {
    for (TowerDetailsModel& details : game.GetDescendants<TowerDetailsModel>()) {
        // Stops at the first entry with this id; a further entry with the same id would keep its
        // count. An unknown id changes nothing.
        if (details.towerId != towerToLock) continue;
        details.towerCount = 0;
        return;
    }
}

DEFINE_MODEL(LockTowerSetModModel, "Assets.Scripts.Models.TowerSets.Mods") { FIELDS(towerSetToLock); }

void LockTowerSetModModel::MutateGame(GameModel& game, const GameModel&) {
    for (TowerDetailsModel& details : game.GetDescendants<TowerDetailsModel>()) {
        // The shop entry doesn't know its set, so the tower is looked up for it. Entries without a
        // tower are passed over, and the loop runs on because a set can hold many towers.
        const TowerModel* tower = game.GetTowerFromId(details.towerId);
        if (tower && tower->towerSet == towerSetToLock) details.towerCount = 0;
    }
}

DEFINE_MODEL(PathTierMaxModModel, "Assets.Scripts.Models.TowerSets.Mods") { FIELDS(path, tier); }

void PathTierMaxModModel::MutateTowerDetails(TowerDetailsModel& details, Text) {
    // Heroes have no limits for paths, so their entries drop out here.
    auto* shop = As<ShopTowerDetailsModel>(&details);
    if (!shop) return;
    // Paths count from 1 here but from 0 in ShopTowerDetailsModel::GetPathMax: path 1 sets what
    // GetPathMax(0) returns. Any other number changes nothing.
    if (path == 1) shop->pathOneMax = tier;
    if (path == 2) shop->pathTwoMax = tier;
    if (path == 3) shop->pathThreeMax = tier;
}

// ---- income: these act when all others are done ---------------------------------------------------------------------

DEFINE_MODEL(DeflationModel, "Assets.Scripts.Models.TowerSets.Mods") {}

void DeflationModel::MutateGame(GameModel& game, const GameModel&) {
    // Sets the amounts to 0 but leaves the CashModels in place, so that later steps can still find
    // them.
    const auto payNothing = [](Model& below) {
        for (CashModel& cash : below.GetDescendants<CashModel>()) cash.minimum = cash.maximum = 0;
    };
    for (DistributeCashModel& pop : game.GetDescendants<DistributeCashModel>()) pop.giveNoCash = true;
    payNothing(game);
    for (CashPerMelonFarmInRangeModel& farm : game.GetDescendants<CashPerMelonFarmInRangeModel>())
        farm.baseCash = farm.cash = 0;
    for (BonusCashPerRoundModel& bonus : game.GetDescendants<BonusCashPerRoundModel>())
        bonus.roundMultiple = bonus.baseCash = 0;
    for (SkimQuorbsModel& skim : game.GetDescendants<SkimQuorbsModel>()) skim.skimAmount = 0;
    for (PowerModel* power : game.powers) {
        // Powers are matched by their exact names, so a renamed power would stay enabled.
        if (power->name == "CashDrop" || power->name == "MelonFarmer") power->isDisabledByGameMode = true;
    }
    RemoveTowerBehaviors(game, [](Model* behavior) {
        return As<BonusCashPerRoundModModel>(behavior) || As<PerRoundCashBonusTowerModel>(behavior) ||
               As<TradeEmpireBuffModel>(behavior);
    });
    // If one of the ability's two attacks earns cash, a copy of the other takes its place.
    for (ActivateAttackSwitchModel& attackSwitch : game.GetDescendants<ActivateAttackSwitchModel>()) {
        // The order matters: the old attack has to be taken off the children while the field still
        // points to it. The copy keeps the two attacks from sharing one model, and takes the name
        // that belongs to its place.
        const auto replace = [&](Ref<AttackModel>& earning, const AttackModel& other, Text newName) {
            attackSwitch.RemoveChildDependant(earning.Get());
            // The namespace is needed, because within a model's method a plain Clone would find
            // the member function first.
            earning = models::Clone(other);
            earning->name = newName;
            attackSwitch.AddChildDependant(earning.Get());
        };
        // Goes by the presence of a CashModel, not by its amounts, which are 0 by now. If both
        // attacks have one, only the first is replaced.
        if (attackSwitch.firstAttack->GetDescendant<CashModel>()) {
            replace(attackSwitch.firstAttack, *attackSwitch.secondAttack, "firstAttack");
        } else if (attackSwitch.secondAttack->GetDescendant<CashModel>()) {
            replace(attackSwitch.secondAttack, *attackSwitch.firstAttack, "secondAttack");
        }
    }
    for (ImfLoanModel& loan : game.GetDescendants<ImfLoanModel>()) {
        loan.amount = loan.incomeRecoveryRate = 0;
        loan.Built();  // the debt goes by the same figures
    }
    for (AbilityModel& ability : game.GetDescendants<AbilityModel>()) payNothing(ability);
}

DEFINE_MODEL(GlobalTowerIncomeModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier); }

void GlobalTowerIncomeModModel::MutateGame(GameModel& game, const GameModel&) {
    // Only a multiplier of exactly 0 takes these behaviours away, and BonusLivesPerRoundModel goes
    // with them; with any other value the lives are untouched. The loops below still reach the
    // removed ones.
    if (multiplier == 0) {
        RemoveTowerBehaviors(game, [](Model* behavior) {
            return As<PerRoundCashBonusTowerModel>(behavior) || As<BonusLivesPerRoundModel>(behavior) ||
                   As<TradeEmpireBuffModel>(behavior);
        });
    }
    // Set to 0 whatever the multiplier is, even 1, unlike in ModifyAllCashModModel, which scales
    // these amounts.
    for (CashPerMelonFarmInRangeModel& farm : game.GetDescendants<CashPerMelonFarmInRangeModel>())
        farm.baseCash = farm.cash = 0;
    for (PerRoundCashBonusTowerModel& bonus : game.GetDescendants<PerRoundCashBonusTowerModel>())
        bonus.cashRoundBonusMultiplier *= multiplier;
    for (DepletionToCashModel& cash : game.GetDescendants<DepletionToCashModel>()) cash.salvage *= multiplier;
    for (ImfLoanModel& loan : game.GetDescendants<ImfLoanModel>()) loan.incomeRecoveryRate *= multiplier;
    for (IncreaseQuorbWorthModel& worth : game.GetDescendants<IncreaseQuorbWorthModel>()) worth.cashMultiplier = 0;
    ScaleTowerIncome(game, multiplier);  // after the loans and the worth above, from which it makes others anew
    for (SyphonModel& syphon : game.GetDescendants<SyphonModel>()) {
        syphon.multiplier *= multiplier;
        // Follows the new multiplier, which the mutator would otherwise not reflect.
        syphon.UpdateMutator();
    }
    for (RozuTakedownModel& takedown : game.GetDescendants<RozuTakedownModel>()) {
        // A switch can't be scaled, so anything but 0 leaves it as it was.
        if (multiplier == 0) takedown.increaseRozuQuorbWorth = false;
    }
    // Brings the increase to neutral values, adding 0 and multiplying by 1, whatever the
    // multiplier is.
    for (CashIncreaseModel& cash : game.GetDescendants<CashIncreaseModel>()) {
        cash.increase = 0;
        cash.multiplier = 1;
    }
    for (VizozodidevoModel& crates : game.GetDescendants<VizozodidevoModel>()) {
        crates.cashFromCrate = TruncToInt(ScaleCost(static_cast<float>(crates.cashFromCrate)));
    }
    // A multiplier of 1 pays what the unit itself is worth. Only what is above that is scaled.
    for (EatQuorbModel& trap : game.GetDescendants<EatQuorbModel>()) {
        // With a multiplier of 0.5, a value of 2 becomes 0.5 * (2 - 1) + 1 = 1.5. A multiplier of
        // 0 gives 1, so the unit's own worth is still paid.
        trap.zurCashMultiplier = multiplier * (trap.zurCashMultiplier - 1) + 1;
    }
    for (WallOfTreesModel& wall : game.GetDescendants<WallOfTreesModel>()) {
        wall.zurCashMultiplier = multiplier * (wall.zurCashMultiplier - 1) + 1;
    }
}

DEFINE_MODEL(ModifyAllCashModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier); }

// Goes further than GlobalTowerIncomeModModel: it also scales the cash for pops and the bonus at
// the end of rounds. It removes no behaviour, so at 0 they stay and pay nothing from the amounts
// scaled here.
void ModifyAllCashModModel::MutateGame(GameModel& game, const GameModel&) {
    ScaleTowerIncome(game, multiplier);
    for (CashPerMelonFarmInRangeModel& farm : game.GetDescendants<CashPerMelonFarmInRangeModel>()) {
        farm.cash *= multiplier;
        farm.baseCash *= multiplier;
    }
    for (DistributeCashModel& pop : game.GetDescendants<DistributeCashModel>()) {
        pop.additionalCash *= multiplier;
        pop.SetMultiplier(pop.multiplier * multiplier);
        pop.additive *= multiplier;
        pop.cash *= multiplier;
    }
    for (BonusCashPerRoundModel& bonus : game.GetDescendants<BonusCashPerRoundModel>()) {
        bonus.roundMultiple *= multiplier;
        bonus.baseCash *= multiplier;
    }
    for (RozuTakedownModel& takedown : game.GetDescendants<RozuTakedownModel>()) {
        takedown.additive *= multiplier;
        // The mutators have to be created again once additive has its new value.
        takedown.CreateMutators();
    }
    // Only the fixed part is scaled; the model's own multiplier stays as it is.
    for (CashIncreaseModel& cash : game.GetDescendants<CashIncreaseModel>()) cash.increase *= multiplier;
    for (VizozodidevoModel& crates : game.GetDescendants<VizozodidevoModel>()) {
        // Scaled as a float and then cut to a whole number, so a result of 12.9 pays 12.
        crates.cashFromCrate = TruncToInt(ScaleAmount(static_cast<float>(crates.cashFromCrate)));
    }
}

}  // namespace models

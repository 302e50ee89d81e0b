/*
 * Raises the cash that farms, markets and merchant ships bring in, by changing the models of those
 * towers through mutators. Two of the buffs are map wide: they say which towers qualify and supply
 * the mutator, and their base class is built around these two answers. The empire shares out its
 * buff itself. It compares the number of empires and ships in each step, and when one has changed
 * it takes the buff off all ships and deals it out anew. TestPlacementTowerBuff answers for a
 * tower that is still to be placed.
 */
#include <algorithm>

#include "models/projectiles/CollisionModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/TowerBuffs.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"

// Towers that raise what others earn.
namespace simulation {

// ---- markets --------------------------------------------------------------------------------------------------------

class MelonCentralBuff final : public MapWideBuff {
public:
    RUNS(MelonCentralBuff, MapWideBuff, MelonCentralBuffModel)

    BuffQuery TestPlacementTowerBuff(const TowerModel& placed, Vector3) const override {
        const bool isOfKind = placed.baseId == tower->Definition().baseId;
        // A tower of the same kind may come to qualify later by upgrades, so the two answers
        // differ: one asks for the kind alone, the other for the tier too.
        return {.canEventuallyBuff = isOfKind, .canCurrentlyBuff = isOfKind && TierOf(placed, 0) > 3};
    }

protected:
    bool Qualifies(const Tower& candidate) const override {
        const TowerModel& farm = candidate.Definition();
        // Tier 4 exactly on the first path: farms of tier 3 or 5 get nothing from this buff, and
        // the tower does not serve itself.
        return &candidate != tower && farm.baseId == tower->Definition().baseId && TierOf(farm, 0) == 4;
    }
    Ref<BehaviorMutator> MakeMutator() override { return Mutator(Definition()); }

private:
    static Ref<BehaviorMutator> Mutator(const MelonCentralBuffModel& m) {
        const BuffRules rules{.id = m.mutatorId, .indicator = m.GetBuffIndicatorModel()};
        // The multiplier is copied into the lambda, which then does not depend on the definition.
        // Both ends of the range are scaled alike, so 100 to 200 at 1.25 becomes 125 to 250.
        return MakeBuff(rules, [multiplier = m.multiplier](const Model&, Model& changed) {
            for (CashModel& cash : changed.GetDescendants<CashModel>()) {
                cash.minimum *= multiplier;
                cash.maximum *= multiplier;
            }
            return true;
        });
    }
};
SIMULATION_CLASS(MelonCentralBuff)

class CentralMarketBuff final : public MapWideBuff {
public:
    RUNS(CentralMarketBuff, MapWideBuff, CentralMarketBuffModel)

    BuffQuery TestPlacementTowerBuff(const TowerModel& placed, Vector3) const override {
        const bool isOfKind = placed.baseId == Definition().towerFilter;
        return {.canEventuallyBuff = isOfKind, .canCurrentlyBuff = isOfKind && TierOf(placed, 2) > 2};
    }

protected:
    bool Qualifies(const Tower& candidate) const override {
        const TowerModel& market = candidate.Definition();
        return &candidate != tower && market.baseId == Definition().towerFilter && TierOf(market, 2) >= 3;
    }
    Ref<BehaviorMutator> MakeMutator() override { return Mutator(Definition()); }

private:
    static Ref<BehaviorMutator> Mutator(const CentralMarketBuffModel& m) {
        // The Trade Empire buff changes cashPerRound as well, with priority 3, and there the order
        // matters: 100 * 1.1 + 20 is 130, but (100 + 20) * 1.1 is 132. Change one priority only
        // with the other in mind.
        const BuffRules rules{.id = m.mutatorId, .priority = 2, .indicator = m.GetBuffIndicatorModel()};
        return MakeBuff(rules, [multiplier = m.multiplier](const Model&, Model& changed) {
            // Only the fixed part is multiplied; what PerRoundCashBonusTower adds for the number
            // of the round stays as it was.
            for (auto& pay : changed.GetDescendants<PerRoundCashBonusTowerModel>()) pay.cashPerRound *= multiplier;
            return true;
        });
    }
};
SIMULATION_CLASS(CentralMarketBuff)

// ---- merchant ships and their empires -------------------------------------------------------------------------------

static constexpr const char* kTradeEmpire = "Trade Empire Buff";

class MerchantShip final : public TowerBehavior {
public:
    // A tower that stops being a ship is no longer found by RemoveMutators, which goes through the
    // ships alone, so the buff has to come off here.
    RUNS(MerchantShip, TowerBehavior, MerchantShipModel)
    void OnDestroy() { tower->RemoveMutatorsById(kTradeEmpire); }
};
SIMULATION_CLASS(MerchantShip)

// Each ship earns more with every ship there is. An empire serves a limited number of them.
class TradeEmpireBuff final : public TowerBehaviorBuff {
public:
    RUNS(TradeEmpireBuff, TowerBehaviorBuff, TradeEmpireBuffModel)

    BuffQuery TestPlacementTowerBuff(const TowerModel& placed, Vector3 position) const override;

    // There is at least this one empire, so a remembered 0 never matches the count and the next
    // Process deals the buff out again with the new definition.
    void OnUpdatedModel() { lastNumberOfTradeEmpires_ = 0; }
    void Process(int) {
        const int empires = Factory().GetCount<TradeEmpireBuff>(), ships = Factory().GetCount<MerchantShip>();
        if (empires == lastNumberOfTradeEmpires_ && ships == lastNumberOfMerchantShips_) return;
        lastNumberOfTradeEmpires_ = empires;
        lastNumberOfMerchantShips_ = ships;
        UpdateMutators();
    }
    void OnDestroy() {
        // While another empire is left the buffs stay. That one sees the changed count in its own
        // Process and deals them out anew.
        if (!Factory().Any<TradeEmpireBuff>()) RemoveMutators();
    }
    void State(MatchState& state) {
        // The two counts decide in which step the buffs are dealt out, so they belong to the state
        // of the match.
        state.Add("lastNumberOfTradeEmpires", lastNumberOfTradeEmpires_);
        state.Add("lastNumberOfMerchantShips", lastNumberOfMerchantShips_);
    }

private:
    static bool IsFavourite(const TowerModel& ship) { return TierOf(ship, 2) == 4; }
    int Capacity() const {
        // The ships that all empires serve together: a cap of 20 and 2 empires make 40.
        return TruncToInt(static_cast<double>(Definition().maxMerchantmanCapBonus) *
                          Factory().GetCount<TradeEmpireBuff>());
    }
    void RemoveMutators() {
        for (MerchantShip& ship : Factory().GetUncast<MerchantShip>()) ship.tower->RemoveMutatorsById(kTradeEmpire);
    }
    void UpdateMutators();

    int lastNumberOfTradeEmpires_ = 0;
    int lastNumberOfMerchantShips_ = 0;
};
SIMULATION_CLASS(TradeEmpireBuff)

static Ref<BehaviorMutator> TradeEmpireBuffMutator(float cashBonus, BuffIndicatorModel* indicator) {
    return MakeBuff({.id = kTradeEmpire, .priority = 3, .indicator = indicator}, [=](const Model&, Model& changed) {
        for (auto& pay : changed.GetDescendants<PerRoundCashBonusTowerModel>()) pay.cashPerRound += cashBonus;
        return true;
    });
}

// The favourites come first, the latest before the others.
void TradeEmpireBuff::UpdateMutators() {
    // Each empire deals out to all ships, not to ships of its own. Taking the old buffs off first
    // keeps a second empire from adding to what the first one gave.
    RemoveMutators();
    const ScratchList<Tower*> ships, others;
    for (MerchantShip& ship : Factory().GetUncast<MerchantShip>()) {
        (IsFavourite(ship.tower->Definition()) ? ships : others)->Add(ship.tower);
    }
    // Only the favourites are turned round; the others follow in the order in which the factory
    // lists them. When there are more ships than places, those at the end get nothing.
    std::ranges::reverse(ships->Items());
    ships->AddRange(*others);

    const int served = Min(ships->Count(), Capacity());
    // More empires serve more ships, but the bonus of a ship counts no more ships than the cap of
    // one empire. With 10 per ship, a cap of 20, 2 empires and 25 ships, all 25 are served and
    // each gets 10 * 20 = 200, not 250.
    const float bonus =
        Definition().cashPerRoundPerMechantship * static_cast<float>(Min(served, Definition().maxMerchantmanCapBonus));
    const auto mutator = TradeEmpireBuffMutator(bonus, Definition().GetBuffIndicatorModel());
    for (int i = 0; i < served; ++i) (*ships)[i]->AddMutator(*mutator, {.useRoundTime = true});
}

// A favourite competes with its like alone.
BuffQuery TradeEmpireBuff::TestPlacementTowerBuff(const TowerModel& placed, Vector3) const {
    if (placed.baseId != "VezadoVevizodav") return {};
    int ships = 1, rivals = 1;  // with this one
    for (MerchantShip& ship : Factory().GetUncast<MerchantShip>()) {
        ++ships;
        // For a favourite only other favourites count, for the rest every ship does. With room for
        // 20 and 22 ships, 3 of them favourites, a new favourite has 4 rivals with itself and fits
        // in, while another ship has 23 and does not.
        rivals += !IsFavourite(placed) || IsFavourite(ship.tower->Definition());
    }
    // A third tier on either of the first two paths rules the tower out for good.
    const bool canBecomeShip = TierOf(placed, 0) <= 2 && TierOf(placed, 1) <= 2;
    const bool isLoneFavourite = IsFavourite(placed) && rivals == 1;
    if (rivals > Capacity() || isLoneFavourite)
        return {.canEventuallyBuff = canBecomeShip, .unavailableBuffCount = Capacity()};
    return {.canEventuallyBuff = canBecomeShip,
            .canCurrentlyBuff = IsFavourite(placed) || (canBecomeShip && TierOf(placed, 2) > 2),
            .availableBuffCount = ships};
}

}  // namespace simulation

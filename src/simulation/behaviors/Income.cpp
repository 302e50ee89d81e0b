/*
 * Pays towers in cash and lives for rounds and units. Cash is either handed out at once, at the
 * end of a round or when a unit is created, or laid on the units as a mutator that raises the cash
 * in their model. What is handed out at once is also booked on the tower's damageDealt. The
 * behaviors that give lives hang on the spawner's OnRoundEnd and must take their handler off again
 * in OnDestroy, as the spawner does not belong to the tower.
 */
#include "models/game/GameModel.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "models/towers/ZoneModels.h"
#include "simulation/abilities/Economy.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/CashIncrease.h"
#include "simulation/match/Simulation.h"
#include "simulation/space/Zoned.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/Spawner.h"
#include "util/TextFormat.h"

// What towers earn beside the pops: cash for rounds and for units, and lives.
namespace simulation {

// ---- cash for rounds and units --------------------------------------------------------------------------------------

class PerRoundCashBonusTower final : public TowerBehavior {
public:
    RUNS(PerRoundCashBonusTower, TowerBehavior, PerRoundCashBonusTowerModel)
    void OnRoundComplete(int round) override;
};
SIMULATION_CLASS(PerRoundCashBonusTower)

void PerRoundCashBonusTower::OnRoundComplete(int round) {
    const PerRoundCashBonusTowerModel& m = Definition();
    // The bonus grows with the round, and round + 1 keeps it from being nothing in round 0. With
    // cashPerRound 80, a multiplier of 10 and round 4 this gives 80 + 10 * 5 = 130.
    const float amount = m.cashPerRound + m.cashRoundBonusMultiplier * static_cast<float>(round + 1);
    if (m.distributeCash) Sim().DistributeCash(amount, CashType::Normal, CashSource::EcoEarned);
    else Sim().AddCash(amount, CashType::Normal, tower->owner, CashSource::EcoEarned);
    // The tower is credited with the whole amount, even when the players share it; the fraction is
    // dropped.
    tower->damageDealt += TruncToInt(amount);
    if (m.assetId.IsNullOrEmpty()) return;
    // The text shows one player's part: 130 among 4 inputs reads as 32.5, while damageDealt went
    // up by 130.
    const float share = m.distributeCash ? amount / static_cast<float>(Sim().InputCount()) : amount;
    Sim().CreateTextEffect(tower->Position(), m.assetId, m.lifespan, "+" + ToGrouped(share), true);
}

class SkimQuorbs final : public TowerBehavior {
public:
    RUNS(SkimQuorbs, TowerBehavior, SkimQuorbsModel)

    void OnQuorbCreate(Quorb&) override {
        const float amount = Definition().skimAmount;
        Sim().DistributeCash(amount, CashType::Normal, CashSource::EcoEarned);
        // Both counters take whole numbers, so a skimAmount of 1.5 pays 1.5 but counts as 1, and
        // 0.5 counts as nothing. Pops stop at the limit of their type instead of wrapping round.
        tower->pops = SaturatingAdd(tower->pops, FloorToInt(amount));
        tower->damageDealt += TruncToInt(amount);
    }
};
SIMULATION_CLASS(SkimQuorbs)

// ---- units that are worth more --------------------------------------------------------------------------------------

static Ref<BehaviorMutator> QuorbWorthMutator(const BuffRules& rules, float multiplier, float additive) {
    // The lambda runs later, whenever a model is changed, so it must hold copies of both numbers
    // and no references to this call.
    return MakeBuff(rules, [=](const Model&, Model& changed) {
        RaiseCash(changed, multiplier, additive);
        return true;
    });
}

SIMULATION_CLASS(CashIncrease)

void CashIncrease::MakeMutator() {
    mutator_ = QuorbWorthMutator({.id = "Village Cash Modifier"}, Definition().multiplier, Definition().increase);
}

// The buff comes with the first hit that takes off at least one layer; a hit that only weakens the
// unit does nothing. A unit that holds the buff already does not get it again.
void CashIncrease::OnQuorbDamaged(Quorb& unit, float) {
    if (unit.damageResult.numOfDegrades >= 1 && !Holds(unit, *mutator_))
        unit.AddMutator(*mutator_, {.useRoundTime = true});
}

// In the tower's range. Those of several towers add up. What comes out of a unit has its parent's buff already.
class BonusCashZone final : public TowerBehavior {
public:
    RUNS(BonusCashZone, TowerBehavior, BonusCashZoneModel)

    void OnAttatched() {
        // The zone has to be there first: SetMutator goes through the units inside it and stops
        // early when there is none.
        InitialiseZone();
        SetMutator(MakeMutator());
    }
    void OnUpdatedModel() { SetMutator(MakeMutator()); }
    void OnDestroy() {
        // The handle is empty if the zone went before the tower did.
        if (Zoned<Quorb>* zone = zone_.Get()) zone->Destroy();
    }

private:
    void InitialiseZone() {
        zone_ = &tower->Transform().Zone<Quorb>(Bind<&BonusCashZone::GetRange>(this),
                                                Bind<&BonusCashZone::TestBehavior>(this),
                                                Bind<&BonusCashZone::RemoveMutator>(this));
    }
    float GetRange() { return tower->Definition().range; }
    void TestBehavior(Quorb& inside) {
        // SetMutator calls this for units that are inside already, so it must bear being called
        // again for the same unit.
        if (!Holds(inside, *mutator_)) inside.AddMutator(*mutator_, {.useRoundTime = true});
    }
    void RemoveMutator(Handle<Quorb> left) {
        // The unit may have left the range by being popped, and then the handle gives null and
        // there is nothing to take off.
        if (Quorb* unit = left.Get()) unit->RemoveMutator(*mutator_);
    }
    Ref<BehaviorMutator> MakeMutator() const {
        return QuorbWorthMutator({.id = "BonusCash", .isUnique = false}, Definition().multiplier, 0);
    }
    void SetMutator(Ref<BehaviorMutator> mutator) {
        // The new mutator is in place before the zone is run, because TestBehavior reads mutator_.
        // The old one has to come off each unit inside: RemoveMutator knows only the current one,
        // so an old one would stay on the unit after it leaves.
        const Ref<BehaviorMutator> old = std::exchange(mutator_, std::move(mutator));
        Zoned<Quorb>* zone = zone_.Get();
        if (!zone) return;
        zone->Run([&](Quorb& inside) {
            if (old) inside.RemoveMutator(*old);
            TestBehavior(inside);
        });
    }

    Handle<Zoned<Quorb>> zone_;
    Ref<BehaviorMutator> mutator_;
};
SIMULATION_CLASS(BonusCashZone)

// While the ability of the tower lasts, new units come without their outer layer and pay something else.
class Syphon final : public TowerBehavior {
public:
    RUNS(Syphon, TowerBehavior, SyphonModel)
    void OnQuorbCreate(Quorb& unit) override;
};
SIMULATION_CLASS(Syphon)

void Syphon::OnQuorbCreate(Quorb& unit) {
    // The ability hangs below the tower as a dependant, and its SyphonFunding tells whether it is
    // running. With no funding, or an idle one, new units stay as they are.
    auto* funding = tower->entity->GetBehaviorInDependants<SyphonFunding>();
    if (!funding || !funding->IsActive()) return;
    // One matching tag is enough to spare the unit, and this is settled before anything on it is
    // changed.
    for (Text tag : Definition().ignoreTags)
        if (unit.HasTag(tag)) return;
    const auto* inside = unit.Definition().GetChild<SpawnChildrenModel>();
    if (inside && inside->children.Length() > 0) {
        // Only the first child is used: a unit that would release two of a kind becomes a single
        // one of them.
        QuorbModel& type = Sim().model->GetQuorb(inside->children[0]);
        unit.UpdateRootModel(type);
        if (!type.isRozu) unit.SetRotation(180);
    }
    // Units with nothing inside keep their type but still get the other worth. It is put on after
    // the root model was replaced, so it works on the new type.
    unit.AddMutatorForNumLayers(*Definition().quorbWorthMutator, Definition().lifespanFrames, Definition().charges);
}

// ---- lives ----------------------------------------------------------------------------------------------------------

class BonusLivesPerRound final : public TowerBehavior {
public:
    RUNS(BonusLivesPerRound, TowerBehavior, BonusLivesPerRoundModel)

    void OnInitialise() { Sim().map->spawner->OnRoundEnd.Add<&BonusLivesPerRound::OnRoundEnd>(this); }
    void OnDestroy() { Sim().map->spawner->OnRoundEnd.Remove<&BonusLivesPerRound::OnRoundEnd>(this); }

private:
    void OnRoundEnd() {
        const float before = Sim().Health();
        Sim().SetHealth(before + static_cast<float>(Definition().amount));
        // The gain is read back from the health, not taken from the definition. If an amount of 10
        // raises the health by only 5, the text says +5, and with no gain there is no text.
        const float gained = Sim().Health() - before;
        if (gained <= 0 || Definition().assetId.IsNullOrEmpty()) return;
        Sim().CreateTextEffect(tower->Position(), Definition().assetId, Definition().lifespan, "+" + ToGrouped(gained),
                               true);
    }
};
SIMULATION_CLASS(BonusLivesPerRound)

// Gives lost lives back, and a few more than the match began with.
class LifeRegen final : public TowerBehavior {
public:
    RUNS(LifeRegen, TowerBehavior, LifeRegenModel)

    void OnAttatched() { Sim().map->spawner->OnRoundEnd.Add<&LifeRegen::RegenLives>(this); }
    void OnDestroy() { Sim().map->spawner->OnRoundEnd.Remove<&LifeRegen::RegenLives>(this); }

private:
    void RegenLives() {
        const LifeRegenModel& m = Definition();
        // The ceiling is the lower of the match's maximum and the starting health plus the extra.
        // With 150 at the start, 50 extra and a maximum of 5000 it is 200, so a health of 195 and
        // a regenAmount of 25 give 5.
        const float most = Min(static_cast<float>(Sim().maxHealth), Sim().model->startingHealth + m.overRegenAmount);
        // Health may be above the ceiling already, from other sources. The difference is negative
        // then, and the outer Max turns it into 0 so that no lives are taken.
        const float added = Max(0.0f, Min(most - Sim().Health(), m.regenAmount));
        Sim().SetHealth(Sim().Health() + added);
        if (!m.assetId.IsNullOrEmpty())
            Sim().CreateTextEffect(tower->Position(), m.assetId, m.lifespan, "+" + ToGrouped(added), true);
    }
};
SIMULATION_CLASS(LifeRegen)

}  // namespace simulation

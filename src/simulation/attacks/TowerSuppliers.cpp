/*
 * Supplies towers, or the place of one, as targets for an attack. In each mode CanHaveTarget looks
 * for one tower that fits and stops there, while GetTargets puts the candidates in order and
 * offers them to the callback. Both go through the mode's own CanChoose, so a rule changed there
 * applies to the two alike. Range is partly tested outside it and has to be kept in step by hand.
 */
#include "models/towers/FootprintModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/attacks/TargetSupplier.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "util/Numbers.h"
#include "util/Shuffle.h"
#include "util/TextFormat.h"

// Modes of attacks that aim at towers.
namespace simulation {

// Draws no random numbers, which CanHaveTarget relies on, as it may be asked on one peer alone.
static bool AnyTower(const FactoryFactory& factory, FunctionRef<bool(Tower&)> test) {
    for (Tower& tower : factory.GetUncast<Tower>())
        if (test(tower)) return true;
    return false;
}

class TowerSupplier : public TargetSupplier {
public:
    SIMULATED(TowerSupplier, TargetSupplier)

protected:
    // Keeps a parsed copy of the list, so it has to be called again whenever the definition
    // changes; the suppliers below do so in OnUpdatedModel.
    void Ignore(Text list) { ignored_ = CommaSeperatedListToStringArray(list.View()); }
    bool IsIgnored(const TowerModel& tower) const {
        return std::find(ignored_.begin(), ignored_.end(), tower.baseId) != ignored_.end();
    }

private:
    std::vector<Text> ignored_;  // base ids
};
SIMULATION_CLASS(TowerSupplier)

// Those without the buff that this attack hands out, in random order, then those that have it.
class TargetFriendly final : public TowerSupplier {
public:
    RUNS(TargetFriendly, TowerSupplier, TargetFriendlyModel)

    void OnInitialise() { Ignore(Definition().ignoreList); }
    void OnUpdatedModel() { Ignore(Definition().ignoreList); }

    bool CanHaveTarget() const override {
        return AnyTower(Factory(), [this](Tower& tower) { return CanChoose(tower); });
    }
    void GetTargets(TargetCallback callback) override {
        // The answer of the callback is ignored, so the walk never ends early. The number of draws
        // thus depends only on how many towers there are, not on ranges or buffs.
        const auto all = [this](TargetCallback each) {
            for (Tower& tower : Factory().GetUncast<Tower>()) each(Target(tower));
        };
        // One draw for every tower of the match, also for those that cannot be chosen.
        const auto order = [this](const Target& target) { return -MutatedOrder(*target.tower.Get()); };
        // Negated because GetSorted gives the highest key first. A tower that cannot be chosen
        // answers false, which moves on to the next.
        GetSorted(all, order, [&](const Target& target) { return CanChoose(*target.tower.Get()) && callback(target); });
    }

private:
    int MutatedOrder(const Tower& tower) {  // the lowest comes first
        // The offsets keep the groups apart. A draw of 0.25 gives -7500 without the buff and 12500
        // with it, so no draw can put a buffed tower first.
        const int group = tower.IsMutatedBy(Definition().mutationId) ? 10000 : -10000;
        return group + TruncToInt(Sim().random.NextDouble() * 10000);
    }
    bool CanChoose(Tower& tower) const {
        const TowerModel& definition = tower.Definition();
        if (definition.isSubTower || IsIgnored(definition) || HasOtherMixture(tower)) return false;
        if (Definition().mustHaveWeapon && !HasWeapon(definition)) return false;
        // The attack's own tower is not ruled out here, unlike in the two suppliers below.
        return tower.Position().DistanceSquared2(attack->tower->Position()) < attack->range * attack->range;
    }
    bool HasOtherMixture(const Tower& tower) const {
        static const Text mixture = "AcidicMixtureBuff", permanentMixture = "AcidicMixturePermaBuff";
        const Text given = Definition().mutationId;
        // Each of the two buffs shuts out towers that have the other one. A tower with the very
        // buff being given stays a candidate and merely comes late. For any other mutation this is
        // false.
        return (given == mixture && tower.IsMutatedBy(permanentMixture)) ||
               (given == permanentMixture && tower.IsMutatedBy(mixture));
    }
    static bool HasWeapon(const TowerModel& tower) {
        for (AttackModel& own : tower.GetChildren<AttackModel>())
            if (own.GetChild<WeaponModel>()) return true;
        return false;
    }
};
SIMULATION_CLASS(TargetFriendly)

// The nearest first.
class BrewTargetting final : public TargetSupplier {
public:
    RUNS(BrewTargetting, TargetSupplier, BrewTargettingModel)

    bool CanHaveTarget() const override {
        // The range is tested here because CanChoose leaves it out; GetTargets hands it to the
        // tower manager instead.
        return AnyTower(Factory(), [this](Tower& tower) {
            return CanChoose(tower) &&
                   tower.Position().DistanceSquared2(attack->tower->Position()) < attack->range * attack->range;
        });
    }
    void GetTargets(TargetCallback callback) override {
        const ScratchList<Tower*> towers;
        // The list is complete before the first callback runs, so what a callback does cannot
        // disturb the search.
        Sim().towerManager->GetClosestTowers(
            attack->tower->Position().ToVector2(), -1, [this](Tower& tower) { return CanChoose(tower); }, *towers,
            attack->range);
        for (Tower* tower : *towers)
            if (callback(Target(*tower))) return;
    }

private:
    bool CanChoose(Tower& tower) const {
        const TowerModel& definition = tower.Definition();
        if (&tower == attack->tower || definition.isSubTower ||
            Definition().towerIgnoreList.Contains(definition.baseId))
            return false;
        // A single listed mutation is enough to rule a tower out.
        for (const Text& mutation : Definition().ignoreMutationsByOrder)
            if (tower.IsMutatedBy(mutation)) return false;
        return definition.GetDescendant<WeaponModel>();
    }
};
SIMULATION_CLASS(BrewTargetting)

// The place of the tower that is worth most.
class TargetExpensiveFriendly final : public TowerSupplier {
public:
    RUNS(TargetExpensiveFriendly, TowerSupplier, TargetExpensiveFriendlyModel)

    void OnInitialise() { Ignore(Definition().ignoreList); }
    void OnUpdatedModel() { Ignore(Definition().ignoreList); }

    bool CanHaveTarget() const override {
        const Vector2 at = attack->tower->Position().ToVector2();
        // Without useRange any tower of the match will do, just as GetTargets then takes its
        // candidates from all of them.
        return AnyTower(Factory(), [&](Tower& tower) {
            return CanChoose(tower) &&
                   (!Definition().useRange || tower.Position().ToVector2().Distance(at) <= attack->range);
        });
    }
    void GetTargets(TargetCallback callback) override {
        const ScratchList<Tower*> candidates;
        TowerManager& towers = *Sim().towerManager;
        if (Definition().useRange) {
            towers.GetTowersInRange(attack->tower->Position().ToVector2(), attack->range, *candidates);
        } else {
            towers.GetTowers(*candidates);
            // The choice below keeps the first of equal worth, so the shuffle makes ties random:
            // of 500, 800 and 800, either 800 may win. With useRange nothing is drawn, and the
            // order of the list decides.
            Shuffle(*candidates, Sim().random);
        }
        Tower* best = nullptr;
        for (Tower* tower : *candidates)
            if (CanChoose(*tower) && (!best || tower->worth > best->worth)) best = tower;
        // Gives a point, not the tower, and at most one. The callback's answer does not matter, as
        // nothing follows.
        if (best) callback(Target(best->Position()));
    }

private:
    bool CanChoose(Tower& tower) const {
        // Towers worth nothing are left out, so a match with only such towers gives no target.
        return &tower != attack->tower && !IsIgnored(tower.Definition()) && tower.worth > 0 &&
               !(Definition().ignorePrevious && IsMarked(tower));
    }
    // A tower counts as marked when a behaviour on it or below it carries an IgnoreTowerModel
    // whose id equals this definition's previousId. Marks with other ids do not count.
    bool IsMarked(Tower& tower) const {
        return tower.entity->ForEachBehaviorInDependants<TowerBehavior>([&](TowerBehavior& behavior) {
            const auto* mark = models::As<IgnoreTowerModel>(behavior.model);
            return mark && mark->ignoreId == Definition().previousId;
        });
    }
};
SIMULATION_CLASS(TargetExpensiveFriendly)

}  // namespace simulation

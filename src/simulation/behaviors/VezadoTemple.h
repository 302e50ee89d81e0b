#pragma once

#include <vector>

#include "models/core/BehaviorMutator.h"
#include "models/towers/SpecialTowerModels.h"
#include "simulation/towers/TowerBehavior.h"
#include "util/OrderedMap.h"
#include "util/SortedSizedList.h"

namespace simulation {

// What was sacrificed: the worth of the towers of each set. The order in which the sets were met decides between equal
// ones.
using Sacrifice = OrderedMap<Text, float>;

// Devours the towers around it when the tower is upgraded to it, and again when it is upgraded to the next kind of
// temple. What it gets changes the tower for good. After the second time it may take two more towers and become the
// dark temple.
class VezadoTemple final : public TowerBehavior {
public:
    RUNS(VezadoTemple, TowerBehavior, VezadoTempleModel)

    Sacrifice templeTowers;      // to the first temple
    Sacrifice trueTempleTowers;  // to any later one

    // Of the last sacrifice.
    bool ContainsTowerSet(Text towerSet) const;
    float GetTowerSetWorth(Text towerSet) const;
    bool CanFire() const;  // not right after one
    bool IsDarkTemple() const { return createdTCBOO_; }

    // For a saved match: as if all that had just been sacrificed.
    void RunTempleLoadSacrifice(const Sacrifice& sacrificedTowers, bool trueTemple);
    void ApplyTCBOO();  // makes it the dark temple

    // For tests of a mode in development: worth of a set that counts in every sacrifice of this match.
    static Sacrifice& DebugValues(Simulation& sim);
    static float DebugValue(const Simulation& sim, Text towerSet);

    void OnPlace() override { runSacrifice_ = false; }
    void OnUpgrade() override;
    void OnUpgraded() override;

    void OnInitialise();
    void OnUpdatedModel();
    void Process(int elapsed) {
        if (isTurningDark_) CheckTCBOO(elapsed);
    }
    void OnDestroy();
    void State(MatchState& state);

private:
    struct LastEmission {
        Text attack, weapon;
        int tick;
    };
    Sacrifice& SelectedTowers() { return isTrueTemple_ ? trueTempleTowers : templeTowers; }
    const Sacrifice& SelectedTowers() const { return isTrueTemple_ ? trueTempleTowers : templeTowers; }
    void StartSacrifice();
    void CollectTowers(std::vector<Handle<Tower>>& sacrificed, Sacrifice& worth);
    void SellHero(Tower& hero);
    void SellHeroesOn(const std::vector<Handle<Tower>>& sacrificed);
    void KeepRichestSets(const Sacrifice& worth);
    struct Twins;
    Twins FindTwins(const std::vector<Handle<Tower>>& sacrificed);
    bool IsWorthy() const;
    void AddMutators();
    void Rebuild();
    void CheckTCBOO(int elapsed);
    void TakeAll(const std::vector<Handle<Tower>>& sacrificed);
    void Take(Tower& other);
    void PlayEffect(const EffectModel* effect, Vector3 position);
    void Animate(int state);
    static int SortMutators(BehaviorMutator* a, BehaviorMutator* b);

    Text templeId_;
    bool isTrueTemple_ = false;
    int lastSacrificed_ = 0;  // ticks
    int lastTransformed_ = 0;
    std::vector<LastEmission> weaponLastEmission_;
    std::vector<Ref<BehaviorMutator>> held_;
    SortedSizedList<BehaviorMutator*> mutatorsToApply_{SortMutators};  // of both sacrifices
    bool runSacrifice_ = true;
    bool isTurningDark_ = false;
    bool createdTCBOO_ = false;
};

}  // namespace simulation

#pragma once

#include <cstdint>

#include "models/game/PlayerInfo.h"
#include "models/towers/TowerModel.h"
#include "simulation/space/CommonBehaviorProxy.h"
#include "simulation/towers/TowerBehavior.h"
#include "util/Event.h"

namespace simulation {

class CashIncrease;
class Projectile;
class Quorb;
class WeaponBehavior;

// A placed tower: what it cost, what it achieved, whom it aims at first. All that it does is done by the behaviours
// that its definition lists. It makes them, keeps them in line with its upgrades and buffs, and tells them what
// happens.
class Tower final : public SelectableObject {
public:
    RUNS(Tower, SelectableObject, TowerModel)

    int owner = kSinglePlayer;  // the player's input id
    float worth = 0;            // cash paid for it and its upgrades
    int pops = 0;
    std::int64_t damageDealt = 0;
    float appliedCash = 0;       // earned by pops, paid in its next step
    int createdAt = 0;           // ticks
    int createdAtRoundTime = 0;  // ticks while rounds were active
    int idLastSave = -1;         // its id in the saved match that it comes from
    TargetType targetType = TargetType::none;
    Text targetTypeIdFromSave;  // chosen in the saved match, not offered yet
    bool canTargetCamo = false;
    bool shouldShowCashIconInstead = false;
    bool isLeaving = false;  // being sold or destroyed

    // Walk them with the templates of objects/Fold.h. Whoever takes a behaviour away while the definition stays the
    // same calls UpdateBehaviorLists.
    // Those that the definition lists; a later one of its definitions adds at the end.
    SizedList<RootBehavior*> modelBehaviors;
    SizedList<TowerBehavior*> towerBehaviors;  // on its entity first, then on those below, in depth
    SizedList<CashIncrease*> cashBehaviorsInDependants;
    SizedList<WeaponBehavior*> weaponBehaviorsInDependants;
    SizedList<TowerUpgradeLock*> towerUpgradeLocks;
    void UpdateBehaviorLists();

    Event<> onUpgraded;

    // Also where it was: what it left behind still reads it when the tower is gone.
    const Vector3& Position() const { return IsDestroyed() ? lastPosition_ : SelectableObject::Position(); }

    // ---- told to every behaviour, in order --------------------------------------------------------------------------

    void OnPlace();
    void OnUpgrade();
    void OnUpgraded();
    void OnSold(float amount);
    void OnExpire();
    void OnRoundStart(int round);
    void OnRoundComplete(int round);
    void OnQuorbCreate(Quorb& quorb);
    void OnQuorbEnterTrack(Quorb& quorb);
    void OnPreLivesLost(bool fromLeak);
    void OnLivesLost(bool fromLeak);
    // Also to the weapon that fired the shot.
    void OnQuorbDamaged(Quorb& quorb, int effectiveDamage, Projectile* projectile);
    float TransformXp(float xp);
    CustomUIData GetCustomUIData() const;  // the first that there is
    void PerformCustomUIAction();

    // ---- whom it aims at first --------------------------------------------------------------------------------------

    void SetTargetType(TargetType type);
    void SetNextTargetType(bool prev);  // round and round through what the definition offers
    // After a change of what it offers. A choice that is missing comes back when it is offered again.
    void UpdateTargetType();
    void ApplyTargetTypeData(const TargetType& type, const CustomInputAnswer& data);  // what the player chose besides

    // ---- buffs ------------------------------------------------------------------------------------------------------

    // Also for the towers that this one made and, with the time that is left, for those that its shots will make.
    void AddMutatorIncludeSubTowers(BehaviorMutator& mutator, MutatorTime time);
    void AddMutatorFromParent(BehaviorMutator& mutator, MutatorTime time);  // which it does not hand on
    void RemoveMutatorIncludeSubTowers(const BehaviorMutator& mutator);
    void RemoveMutatorsIncludeSubTowersById(Text id);

    // ---- the rest ---------------------------------------------------------------------------------------------------

    Tower* Outer() const;  // the tower that has this one among its behaviours; null for most

    void AddPoppedCash(float cash) { appliedCash += cash; }
    void UpdateAppliedCash();
    float SaleValue() const;
    float GetTotalSaleTransforms() const;  // what its behaviours add to the share of its worth that a sale returns

    UpgradeModel* GetUpgrade(int path) const;         // null when that path offers none now
    Text IsUpgradeBlocked(int path, int tier) const;  // why, or null

    template <class T>
    bool CheckIfModelBehaviorExists() const {
        for (const RootBehavior* behavior : modelBehaviors)
            if (behavior->Is<T>()) return true;
        return false;
    }
    bool CanTargetCamo() const;
    void UpdateThrowCache();  // what it can see has changed

    void Hilight() override { ShowHilight(true); }
    void UnHighlight() override { ShowHilight(false); }

    void OnInitialise();
    void OnAttatched();
    void OnUpdatedModel();
    void Process(int elapsed);
    void OnDestroy();
    void State(MatchState& state);

protected:
    bool FilterMutation(const BehaviorMutator& mutator, std::vector<BehaviorMutatorFilter>& filters) override;
    void RemovedMutator(BehaviorMutator& mutator) override;

private:
    void ShowHilight(bool on);
    void ShowDefinition();
    void DefinitionChanged();
    void TakeBehaviors();

    Text lostTargetType_;  // the player's choice that the present definition does not offer
    Vector3 lastPosition_{0, 0, 0};
    bool ignoreBlockersCheckIfChanged_ = false;  // as it was at the start
    bool isTakingDefinition_ = false;
};

// Reached on an upgrade path; 0 for towers that have none.
inline int TierOf(const TowerModel& tower, int path) { return path < tower.tiers.Length() ? tower.tiers[path] : 0; }

}  // namespace simulation

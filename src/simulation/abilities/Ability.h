#pragma once

#include <variant>

#include "models/abilities/AbilityModel.h"
#include "models/game/CustomInputData.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

class Ability;

// One thing that an ability does. The ability calls the hooks on its behaviours in their order.
class AbilityBehavior : public RootBehavior {
public:
    SIMULATED(AbilityBehavior, RootBehavior)

    Ability* ability = nullptr;
    Tower* tower = nullptr;  // that has the ability

    virtual void Activate() {}
    virtual void Pressed() {}                            // sounds only, see Ability::Pressed
    virtual void OnPlace() {}                            // as of towers
    virtual bool CanUseAbility() const { return true; }  // one can refuse
    virtual bool IsActive() const { return false; }      // one is enough
    virtual bool IsDisabled() const { return false; }    // one is enough
    virtual void OnDefeatScreen() {}

    virtual CustomUIData GetCustomUIData() const { return {}; }  // the first that there is
    virtual void PerformCustomUIAction() {}
    virtual bool ShowInAbilityMenu() const { return true; }  // one can refuse

    // The name of the input that the player makes before the ability is activated; the first that there is.
    virtual Text GetCustomInputClass() const { return nullptr; }
    virtual AbilityInputData GetCustomInputData() const { return {}; }
    virtual void ApplyCustomInputData(const CustomInputAnswer&) {}

    void OnInitialise();
    void OnDestroy();

protected:
    // From ListenToOwner on: the tower's player has left, and somebody else has it now.
    virtual void OnTowerOwnerReassigned() {}
    void ListenToOwner();

    // Called once a tick from StartSteps to StopSteps, first in the next one. Most behaviours have nothing to do most
    // of the time.
    virtual void Step(int /*elapsed*/) {}
    void StartSteps();
    void StopSteps();

private:
    void OwnerReassigned();
    bool hasSteps_ = false;
    bool listensToOwner_ = false;
};

// A power of a tower: a button that recharges, or something that goes off by itself. It decides when; its behaviours do
// the work.
class Ability final : public TowerBehavior {
public:
    RUNS(Ability, TowerBehavior, AbilityModel)

    float lastActivatedAt = -99999;  // ticks of rounds
    int frameAdded = -1;             // tick
    bool hideAbility = false;        // from the menu

    // Does nothing when the ability may not be used now. With `ignoreCooldown` it works before it has recharged, and
    // the cooldown runs on unchanged.
    void Activate(bool ignoreCooldown);
    void Pressed();  // the player has pressed its button, on this peer: it may answer with a sound
    bool IsReady(bool ignoreCooldown) const;
    bool CanUseAbility() const;  // whether its behaviours agree
    bool IsActive() const;       // it has an effect that lasts
    bool IsEnabled() const { return Definition().enabled; }

    float CooldownRemaining() const;  // ticks; a part of one may be left
    void SetCooldownRemaining(float ticks);
    bool ClearCooldown();  // whether there was any. Its weapons may fire at once too
    void Reset() {}

    bool ShowInAbilityMenu() const;
    CustomUIData GetCustomUIData() const override;
    void PerformCustomUIAction() override;
    Text GetCustomInputClass() const;
    AbilityInputData GetCustomInputData() const;
    void ApplyCustomInputData(const CustomInputAnswer& data);

    void OnPlace() override;
    void OnUpgraded() override { RestartCooldownIfTierRose(); }
    void OnPreLivesLost(bool fromLeak) override;
    void OnLivesLost(bool fromLeak) override;

    void OnInitialise();
    void OnUpdatedModel();
    void Process(int elapsed);
    void OnDestroy();
    void State(MatchState& state);

private:
    void RoundStart() { activationsThisRound_ = 0; }
    void DefeatScreen();
    bool RestartCooldownIfTierRose();
    void ShowActivation();
    template <class Callback>
    void ForEachSharingCooldown(Callback&& callback);

    SizedList<RootBehavior*> createdBehaviors_;
    float cooldownTimeRemaining_ = 0;
    int cooldownFrames_ = 0;  // of the definition that was in force last
    int previousTier_ = 0;    // when the cooldown was last begun for a new tier
    int animationStartedAt_ = -1;
    int activationsThisRound_ = 0;
    bool isActivating_ = false;
};

}  // namespace simulation

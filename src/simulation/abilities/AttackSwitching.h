#pragma once

#include <vector>

#include "models/abilities/OwnTowerAbilityModels.h"
#include "simulation/abilities/Ability.h"

namespace simulation {

class Attack;

// Attacks that somebody holds back.
class HeldAttacks {
public:
    HeldAttacks() = default;
    HeldAttacks(const HeldAttacks&) = delete;
    HeldAttacks& operator=(const HeldAttacks&) { return LetGo(), *this; }  // a holder's new life holds nothing

    void Add(Attack& attack);  // once; what was let go stays free
    void LetGo(Attack& attack);
    void LetGo() { held_.clear(); }  // all, and none was ever held

private:
    struct Held {
        Handle<Attack> attack;
        PauseHold hold;
    };
    std::vector<Held> held_;
};

// An ability that lasts for a while, in which other attacks of the tower can be silent. Of several such abilities the
// one that was activated last has its way.
class AttackPhase : public AbilityBehavior {
public:
    SIMULATED(AttackPhase, AbilityBehavior)

    void Activate() override;
    bool IsActive() const override;  // for its full time, also when the end of a round stopped it
    void OnDefeatScreen() override;

    void OnDestroy() { End(); }
    void State(MatchState& state);

protected:
    struct Rules {
        int lifespanFrames;  // ticks of rounds
        bool silencesOthers;
        bool endOnRoundEnd;
        bool endOnDefeatScreen;
    };
    virtual Rules GetRules() const = 0;
    virtual void Began() {}
    virtual void Ended() {}

    bool IsRunning() const { return activatedAttackProcessAdded_; }
    void End();
    void ReleaseFromOthers(Attack& attack);

private:
    void Step(int elapsed) override;
    void SilenceOthers();

    int createdAt_ = -1;  // ticks of rounds; -1 for never
    bool activatedAttackProcessAdded_ = false;
    HeldAttacks pausedAttacks_;
};

// Brings attacks of its own.
class ActivateAttack final : public AttackPhase {
public:
    RUNS(ActivateAttack, AttackPhase, ActivateAttackModel)

    void Activate() override;
    bool CanUseAbility() const override;

    void OnInitialise();
    void OnUpdatedModel();
    void OnDestroy();

private:
    Rules GetRules() const override;
    void Began() override;
    void Ended() override { HoldBack(); }
    void HoldBack();
    void RoundEnd() {
        if (Definition().endOnRoundEnd) End();
    }

    SizedList<RootBehavior*> attacks_;
    PauseHolds idle_;
};

class PauseAllOtherAttacks final : public AttackPhase {
public:
    RUNS(PauseAllOtherAttacks, AttackPhase, PauseAllOtherAttacksModel)

private:
    Rules GetRules() const override;
};

// Has two attacks, of which each activation wakes one, in turn.
class ActivateAttackSwitch final : public AbilityBehavior {
public:
    RUNS(ActivateAttackSwitch, AbilityBehavior, ActivateAttackSwitchModel)

    int NextAttackIndex() const { return nextAttackIndex_; }  // 0 or 1; kept in saved matches
    void SetNextAttackIndex(int index) { nextAttackIndex_ = index; }

    void Activate() override;
    bool IsActive() const override { return lifespan_ > 0; }

    void OnInitialise();
    void OnUpdatedModel();
    void OnDestroy();
    void State(MatchState& state);

private:
    void Step(int elapsed) override;
    void HoldBack();  // all that is not awake

    SizedList<RootBehavior*> attacks_;
    PauseHolds idle_;
    int lifespan_ = 0;  // ticks, also between rounds
    int nextAttackIndex_ = 0;
};

// Rounds do not end meanwhile.
class PauseEndOfRound final : public AbilityBehavior {
public:
    RUNS(PauseEndOfRound, AbilityBehavior, PauseEndOfRoundModel)

    void Activate() override { PauseRoundTimer(); }
    void OnDefeatScreen() override { createdAt_ = -1; }  // lets go as soon as rounds have lasted that long at all

    void OnDestroy() { UnpauseRoundTimer(); }
    void State(MatchState& state);

private:
    void Step(int elapsed) override;
    void PauseRoundTimer();
    void UnpauseRoundTimer();

    int createdAt_ = 0;  // ticks of rounds
    bool roundTimerPaused_ = false;
};

// Hurts the strongest large units over time.
class RozuBarrage final : public AbilityBehavior {
public:
    RUNS(RozuBarrage, AbilityBehavior, RozuBarrageModel)

    void Activate() override;
    bool CanUseAbility() const override;

private:
    template <class Callback>
    void ForEachTarget(Callback&& callback) const;
};

}  // namespace simulation

#pragma once

#include "simulation/units/QuorbBehavior.h"

namespace models {
class BadImmunityModel;
class ColorModel;
class DamageOverTimeCustomModel;
class DamageOverTimeForTagModel;
class DamageOverTimeModel;
class DestroyOnDegradeModel;
class HexModel;
class IgnoreDmgImmunityModel;
class MutationImunityDef;
class RemoveMutatorsOnDegradeModel;
class RozuBarrageQuorbBehaviorModel;
}  // namespace models

// Status effects. What hits in intervals hands its rhythm on to the unit's children.
namespace simulation {

// ---- damage over time: between rounds it waits ----------------------------------------------------------------------

class DamageOverTime : public QuorbBehavior {
public:
    RUNS(DamageOverTime, QuorbBehavior, DamageOverTimeModel)

    int lastTick = 0;  // of round time

    virtual void DealDamage();
    void PostDegrade(DamageResult&, const SizedList<Quorb*>& childrenCreated, bool createEffect) override;

    void OnInitialise();
    void OnUpdatedModel();
    void Process(int) { CheckTick(); }
    void OnDestroy() { CheckTick(); }  // what is due when a burn runs out still burns
    void State(MatchState& state);

private:
    void CheckTick();
};

// Hurts units with certain tags differently.
class DamageOverTimeCustom final : public DamageOverTime {
public:
    RUNS(DamageOverTimeCustom, DamageOverTime, DamageOverTimeCustomModel)

    void DealDamage() override;
};

// Hurts only units with a certain tag, between rounds too.
class DamageOverTimeForTag final : public QuorbBehavior {
public:
    RUNS(DamageOverTimeForTag, QuorbBehavior, DamageOverTimeForTagModel)

    int lastTick = 0;

    void PostDegrade(DamageResult&, const SizedList<Quorb*>& childrenCreated, bool createEffect) override;

    void OnInitialise();
    void Process(int elapsed);
    void State(MatchState& state);
};

// Takes a share of a large unit's health again and again. Its first lost layer takes all others with it.
class Hex final : public QuorbBehavior {
public:
    RUNS(Hex, QuorbBehavior, HexModel)

    int lastTick = 0;
    int ticksLeft = 0;  // when it was put on the unit

    void ModifyDamageResult(DamageResult& result) override;
    void PostDegrade(DamageResult&, const SizedList<Quorb*>& childrenCreated, bool createEffect) override;

    void OnInitialise();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    void CreditFallOfChildren();

    int firstTick_ = 0;
    bool appliedFinalDamage_ = false;
};

// Missiles that are seen one interval before they explode.
class RozuBarrageQuorbBehavior final : public QuorbBehavior {
public:
    RUNS(RozuBarrageQuorbBehavior, QuorbBehavior, RozuBarrageQuorbBehaviorModel)

    void PostDegrade(DamageResult&, const SizedList<Quorb*>& childrenCreated, bool createEffect) override;

    void OnInitialise();
    void Process(int);
    void OnDestroy();
    void State(MatchState& state);

private:
    bool IsDue(int& count, int& lastTick);
    void CheckMissileTick();
    void CheckExplosionTick();
    void RemoveMissiles();

    int lastMissileTick_ = 0, lastExplosionTick_ = 0;  // of round time
    int missileCount_ = 0, explosionCount_ = 0;
    SizedList<Handle<Entity>> missileEffects_;
    Text soundGroup_;
};

// ---- what decides on other effects ----------------------------------------------------------------------------------

// Neither slowed nor held.
class BadImmunity final : public QuorbBehavior {
public:
    RUNS(BadImmunity, QuorbBehavior, BadImmunityModel)

    bool FilterMutation(const BehaviorMutator& mutator, std::vector<BehaviorMutatorFilter>&) override;
};

// A chance to get through an immunity.
class IgnoreDmgImmunity final : public QuorbBehavior {
public:
    RUNS(IgnoreDmgImmunity, QuorbBehavior, IgnoreDmgImmunityModel)

    bool IsImmune(bool immune, const Array<Text>& damageTypes) override;
};

// Weakens, shortens or refuses status effects.
class MutationImunity final : public QuorbBehavior {
public:
    RUNS(MutationImunity, QuorbBehavior, MutationImunityDef)

    bool FilterMutation(const BehaviorMutator& mutator, std::vector<BehaviorMutatorFilter>& filters) override;
};

// Damage of one type rids the children of status effects.
class RemoveMutatorsOnDegrade final : public QuorbBehavior {
public:
    RUNS(RemoveMutatorsOnDegrade, QuorbBehavior, RemoveMutatorsOnDegradeModel)

    void PostDegrade(DamageResult& result, const SizedList<Quorb*>& childrenCreated, bool createEffect) override;
};

// The first lost layer takes all others with it.
class DestroyOnDegrade final : public QuorbBehavior {
public:
    RUNS(DestroyOnDegrade, QuorbBehavior, DestroyOnDegradeModel)

    void ModifyDamageResult(DamageResult& result) override;
};

// Only says how the unit is tinted.
class Color final : public QuorbBehavior {
public:
    RUNS(Color, QuorbBehavior, ColorModel)
};

}  // namespace simulation

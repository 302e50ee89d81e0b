#pragma once

#include "simulation/units/QuorbBehavior.h"

namespace models {
class CreateEffectOnQuorbOverTimeModel;
class CreateSoundOnDamageQuorbModel;
class CreateSoundOnQuorbDegradeModel;
class DisableDisplaysOnQuorbModel;
class EffectOnPopModel;
class PopEffectModel;
class ShowDamageTextModel;
}  // namespace models

// What is seen and heard of a unit. Some of these draw from the match's own generator: the draws belong to the match
// even if nobody looks or listens.
namespace simulation {

class CreateEffectOnQuorbOverTime final : public QuorbBehavior {
public:
    RUNS(CreateEffectOnQuorbOverTime, QuorbBehavior, CreateEffectOnQuorbOverTimeModel)

    int lastTick = 0;  // of round time

    void PostDegrade(DamageResult&, const SizedList<Quorb*>& childrenCreated, bool createEffect) override;

    void OnInitialise();
    void Process(int) { CheckTick(); }
    void OnDestroy();
    void State(MatchState& state);

private:
    void CheckTick();
    void RemoveEffects();

    SizedList<Handle<Entity>> effects_;
    Text soundGroup_;
};

// A hero's remark on certain units.
class CreateSoundOnQuorbDegrade final : public QuorbBehavior {
public:
    RUNS(CreateSoundOnQuorbDegrade, QuorbBehavior, CreateSoundOnQuorbDegradeModel)

    void PreDegrade(DamageResult& result, bool createEffect, Tower* tower) override;

private:
    void PlayQuorbDegradeSound();
};

// For hits that take no layer, and for shots that the unit's immunity uses up.
class CreateSoundOnDamageQuorb final : public QuorbBehavior {
public:
    RUNS(CreateSoundOnDamageQuorb, QuorbBehavior, CreateSoundOnDamageQuorbModel)

    void Damage(int amount, const DamageTask&) override;
    void OnDepleteProjectile() override;

private:
    void PlayDamageSound();
    void PlayAlternateDamageSound();
    void PlayOneOf(std::initializer_list<Text> sounds, Text group);
};

class EffectOnPop final : public QuorbBehavior {
public:
    RUNS(EffectOnPop, QuorbBehavior, EffectOnPopModel)

    void PreDegrade(DamageResult&, bool createEffect, Tower*) override;
};

// The pop itself.
class PopEffect final : public QuorbBehavior {
public:
    RUNS(PopEffect, QuorbBehavior, PopEffectModel)

    void PreDegrade(DamageResult&, bool createEffect, Tower*) override;

private:
    void CreateEffect();
    void PlayPopSound();

    int lastEffect_ = -1;  // tick: one is enough for a unit and a tick
};

class ShowDamageText final : public QuorbBehavior {
public:
    RUNS(ShowDamageText, QuorbBehavior, ShowDamageTextModel)

    void Damage(int amount, const DamageTask&) override;
};

// Hides the unit.
class DisableDisplaysOnQuorb final : public QuorbBehavior {
public:
    RUNS(DisableDisplaysOnQuorb, QuorbBehavior, DisableDisplaysOnQuorbModel)

    void OnAttatched();
    void OnDestroy();
};

}  // namespace simulation

#pragma once

#include "models/emissions/EmissionModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "simulation/abilities/Ability.h"
#include "simulation/attacks/Attacks.h"

namespace simulation {

constexpr int kTicks = 100;  // that most abilities of the cases last

inline float Damage(Tower& tower) { return Part<DamageModel>(tower).damage; }

// Definitions count in seconds.
constexpr float Seconds(int ticks) { return (static_cast<float>(ticks) + 0.5f) / 60; }

// An ability that recharges in 1000 ticks. The lines given add what is special about it.
template <std::invocable<AbilityModel&> Init>
Ref<AbilityModel> AbilityOf(Array<Model> behaviors, Init&& init) {
    return Make<AbilityModel>("Ability", [&](AbilityModel& m) {
        m.displayName = "Ability";
        m.behaviors = std::move(behaviors);
        m.cooldown = Seconds(1000);
        m.enabled = true;
        init(m);
    });
}
inline Ref<AbilityModel> AbilityOf(Array<Model> behaviors) {
    return AbilityOf(std::move(behaviors), [](AbilityModel&) {});
}

inline Ability& AbilityOn(Tower& tower) { return *tower.entity->GetBehaviorInDependants<Ability>(); }

// At once, whatever the cooldown.
inline void Use(Tower& tower) { AbilityOn(tower).Activate(true); }

// A weapon that fires once a second, with pierce 4 and damage 2.
inline Ref<AttackModel> GunOf(Text name = "Gun") {
    return Make<AttackModel>(name, [](AttackModel& m) {
        m.range = 100;
        m.behaviors = {ModeOf<TargetFirstModel>()};
        m.weapons = {Make<WeaponModel>("", [](WeaponModel& w) {
            w.rate = 1;
            w.emission = Make<SingleEmissionModel>("");
            w.behaviors = Array<WeaponBehaviorModel>(0);
            w.projectile = Make<ProjectileModel>("Shot", [](ProjectileModel& p) {
                p.id = "Shot";
                p.pierce = 4;
                p.behaviors = {Make<DamageModel>("", [](DamageModel& d) { d.damage = 2, d.damageTypes = {"Sharp"}; })};
            });
        })};
    });
}

// A match whose rounds last for ever. The first has begun unless the case says no.
class RoundMatch : public SmallMatch {
public:
    explicit RoundMatch(bool started = true) : RoundMatch(started, [](SmallMatch&) {}) {}
    template <class Init>
    RoundMatch(bool started, Init&& init) {
        SetUnits({Unit("Unit")});
        const auto never = Group("Unit", 1, 1e6f, 1e6f);
        SetRounds({{never}, {never}, {never}});
        init(*this);
        Begin();
        sim.SetHealth(100);
        Rounds().SetRound(0);
        if (started) StartRound();
    }
    void StartRound() { Rounds().StartRound(); }
};

}  // namespace simulation

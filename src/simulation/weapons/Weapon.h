#pragma once

#include <climits>
#include <vector>

#include "models/projectiles/ProjectileModel.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/attacks/Attack.h"
#include "util/SizedList.h"
#include "util/Vectors.h"

namespace simulation {

class AnimationStateOverride;
class Emission;
class Projectile;
class Tower;
class WeaponBehavior;
class WeaponRateMin;

// Decides when an attack shoots, and makes the shots. When the weapon has reloaded and there is a target, it begins a
// throw: the tower's animation starts, and the shots leave the weapon `animationOffset` later.
class Weapon final : public AttackBehavior {
public:
    RUNS(Weapon, AttackBehavior, WeaponModel)

    static constexpr int kReadyAtOnce = INT_MIN;

    int animationStartedAt = -1;      // tick of the throw that is under way, or -1
    int lastEmission = kReadyAtOnce;  // by Clock()
    int rateFrames = 1;               // ticks to reload
    bool hasFiredThisFrame = false;
    Emission* emmision = nullptr;

    SizedList<WeaponBehavior*> weaponBehaviors;

    bool IsInThrow() const { return animationStartedAt >= 0; }
    int FrameOfReloadReady() const;
    bool IsReloadReady() const { return Clock() >= FrameOfReloadReady(); }
    int Clock() const;  // ticks of the match or, for a weapon that only fires in rounds, of its rounds

    Vector3 GetEmitPosition(Vector3 usual);  // before the offset of its definition
    Vector3 GetEjectPosition();
    void SetAnimation(int animation);

    void OnInitialise();
    void OnUpdatedModel();
    void Process(int elapsed);
    void OnDestroy();
    void State(MatchState& state);

private:
    void RoundStart() { missedRate_ = 0; }
    void UpdateBehaviorLists();
    void StartThrow(int elapsed);
    void SpawnDart(int elapsed);
    void Emit(Vector3 ejectPoint, int elapsed, bool doubleShot, SizedList<Projectile*>& created);
    float GetRate();  // seconds from shot to shot, with everything that changes it
    int CalcRateFrames();
    void UpdateMissedFrames();
    Ref<ProjectileModel> ApplyExtraDamagePrecision(ProjectileModel& def);
    int GetAnimationOverride(int animation);

    float missedRate_ = 0;  // shots of this round that a weapon faster than the ticks could not yet fire
    float fractionalPierce_ = 0;
    float bonusDamageCarryover_ = 0;  // seconds of fire
    WeaponRateMin* weaponRateMin_ = nullptr;
    SizedList<RootBehavior*> createdBehaviors_;
    SizedList<AnimationStateOverride*> animationStateOverrides_;

    struct Boosted {
        Ref<ProjectileModel> from;
        int extra;
        Ref<ProjectileModel> result;
    };
    std::vector<Boosted> boosted_;  // shots with the damage of several
};

}  // namespace simulation

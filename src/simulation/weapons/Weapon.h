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

// Decides when an attack shoots, and turns it into shots. A throw begins when the weapon has reloaded and there is a
// target; the shots leave it when its animation has come that far.
class Weapon final : public AttackBehavior {
public:
    RUNS(Weapon, AttackBehavior, WeaponModel)

    static constexpr int kReadyAtOnce = INT_MIN;

    int animationStartedAt = -1;      // tick of the throw that is under way, or -1
    int lastEmission = kReadyAtOnce;  // by the clock of the weapon, see Clock
    int rateFrames = 1;               // ticks to reload
    bool hasFiredThisFrame = false;
    Emission* emmision = nullptr;

    SizedList<WeaponBehavior*> weaponBehaviors;

    bool IsInThrow() const { return animationStartedAt >= 0; }
    int FrameOfReloadReady() const;
    bool IsReloadReady() const { return Clock() >= FrameOfReloadReady(); }
    int Clock() const;  // the match's, or that of the rounds when it only fires in them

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
    float GetRate();  // seconds, with all that speeds it up or slows it down
    int CalcRateFrames();
    void UpdateMissedFrames();
    Ref<ProjectileModel> ApplyExtraDamagePrecision(ProjectileModel& def);
    int GetAnimationOverride(int animation);

    float missedRate_ = 0;  // shots that fell between ticks in this round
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

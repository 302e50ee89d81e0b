#pragma once

#include "models/projectiles/CreationModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

// Shots and towers that come out of a shot.
namespace simulation {

class Emission;
class Tower;

// Has an emission on the shot's entity, which stays the one it began with.
class CreateProjectileBehavior : public ProjectileBehaviorOnEmit {
public:
    SIMULATED(CreateProjectileBehavior, ProjectileBehaviorOnEmit)

protected:
    void SetEmission(EmissionModel& definition);
    // In the name of the tower and the weapon that fired the shot.
    void Emit(ProjectileModel& def, Vector3 from, const Target& target, SizedList<Projectile*>* created = nullptr,
              HitList* collidedWith = nullptr);
    Target TargetUnit() const;  // only the unit of the shot's target

private:
    Emission* emission_ = nullptr;
};

class CreateProjectileOnContact final : public CreateProjectileBehavior {
public:
    RUNS(CreateProjectileOnContact, CreateProjectileBehavior, CreateProjectileOnContactModel)
    void Collide(Quorb& unit) override;
    void CollideMap(MapBlocker& blocker) override;
    void OnInitialise() { SetEmission(*Definition().emission); }
};

// Once, when so much of its pierce or of its life is spent.
class CreateProjectileOnExhaustFraction final : public CreateProjectileBehavior {
public:
    RUNS(CreateProjectileOnExhaustFraction, CreateProjectileBehavior, CreateProjectileOnExhaustFractionModel)
    void Exhausted() override { CheckFraction(1, 1); }
    void OnInitialise() { SetEmission(*Definition().emission); }
    void Process(int) { CheckFraction(projectile->ExhaustPeirceFraction(), projectile->ExhaustDurationFraction()); }
    void State(MatchState& state);

private:
    void CheckFraction(float pierceFraction, float durationFraction);
    bool isDone_ = false;
};

// With so many of its hits.
class CreateProjectileOnExhaustPierce final : public CreateProjectileBehavior {
public:
    RUNS(CreateProjectileOnExhaustPierce, CreateProjectileBehavior, CreateProjectileOnExhaustPierceModel)
    void Collide(Quorb& unit) override;
    void OnInitialise() { SetEmission(*Definition().emission); }
    void State(MatchState& state);

private:
    int timeOfLastCreation_ = 0;  // on the clock of the rounds
    int creationCount_ = 0;
};

class CreateProjectileOnExpire final : public CreateProjectileBehavior {
public:
    RUNS(CreateProjectileOnExpire, CreateProjectileBehavior, CreateProjectileOnExpireModel)
    void Expired() override;
    void OnInitialise() { SetEmission(*Definition().emission); }
};

class CreateProjectileOnInterval final : public CreateProjectileBehavior {
public:
    RUNS(CreateProjectileOnInterval, CreateProjectileBehavior, CreateProjectileOnIntervalModel)
    void OnInitialise();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    int createNextProjAt_ = 0;
};

// ---- towers ---------------------------------------------------------------------------------------------------------

// Where the shot ends, whatever is there. The new tower is tied to the one that fired.
class TowerCreatingBehavior : public ProjectileBehavior {
public:
    SIMULATED(TowerCreatingBehavior, ProjectileBehavior)

protected:
    Tower* Create(TowerModel& definition, Vector3 position);  // null when the shot is no player's
    void Tie(Tower& made, ParentTowerModel& definition);
    void TurnLikeShot(Tower& made);
    void AimLikeParent(Tower& made);
};

class CreateTower final : public TowerCreatingBehavior {
public:
    RUNS(CreateTower, TowerCreatingBehavior, CreateTowerModel)
    void Exhausted() override;

private:
    void DestroyOthers(Tower& made);
    bool ComesByItself(const BehaviorMutator& buff) const;
};

// One of four kinds, the one that can harm most of the units on the map.
class CreateTypedTower final : public TowerCreatingBehavior {
public:
    RUNS(CreateTypedTower, TowerCreatingBehavior, CreateTypedTowerModel)

    void SetTowerIndex(int towerIndex);  // kinds that are as good take turns
    TowerModel* CalculateTowerModel(int towerIndex);

    void Exhausted() override;

private:
    Ref<TowerModel> towerModelToMake_;
};

}  // namespace simulation

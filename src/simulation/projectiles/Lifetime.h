#pragma once

#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/TravelModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

// How long shots live, and what they may hit.
namespace simulation {

class Filter;

// ---- life -----------------------------------------------------------------------------------------------------------

class Age : public ProjectileBehavior {
public:
    RUNS(Age, ProjectileBehavior, AgeModel)

    int roundsLeft = 0;  // ends of rounds that it survives
    int createdAt = 0;   // on the clock of the rounds
    int lifespanFrames = 0;

    int GetAge() const;
    void ResetAge();
    void OnRoundPassed();

    void SetDataToSave(MetaData& data) override;
    void SetInfoFromData(const MetaData& data) override;

    void OnInitialise();
    void OnUpdatedModel();
    void Process(int elapsed);
    void State(MatchState& state);
};

class AgeRandom final : public Age {
public:
    RUNS(AgeRandom, Age, AgeRandomModel)
    void OnInitialise();
};

class ResetAgeOnContact final : public ProjectileBehavior {
public:
    RUNS(ResetAgeOnContact, ProjectileBehavior, ResetAgeOnContactModel)
    void Collide(Quorb& unit) override;
};

class DestroyIfTargetLost final : public ProjectileBehavior {
public:
    RUNS(DestroyIfTargetLost, ProjectileBehavior, DestroyIfTargetLostModel)
    void Process(int elapsed);
};

class DestroyProjectileIfTowerDestroyed final : public ProjectileBehavior {
public:
    RUNS(DestroyProjectileIfTowerDestroyed, ProjectileBehavior, DestroyProjectileIfTowerDestroyedModel)
    void Process(int elapsed);
};

class DestroyWhenHitImmune final : public ProjectileBehavior {
public:
    RUNS(DestroyWhenHitImmune, ProjectileBehavior, DestroyWhenHitImmuneModel)
    bool CanBeDepleted() override { return Definition().getsDestroyed; }
};

// When the player continues after a defeat, the match keeps the shots that have this.
class DontDestroyOnContinue final : public ProjectileBehavior {
public:
    RUNS(DontDestroyOnContinue, ProjectileBehavior, DontDestroyOnContinueModel)
};

// Has no effect.
class EndOfRoundClearBypass final : public ProjectileBehavior {
public:
    RUNS(EndOfRoundClearBypass, ProjectileBehavior, EndOfRoundClearBypassModel)
};

// Marks a shot that a saved match keeps.
class SavedProjectile final : public ProjectileBehavior {
public:
    RUNS(SavedProjectile, ProjectileBehavior, SavedProjectileModel)

    MetaData metaData;  // what the shot's behaviours last wrote for it

    void SetDataToSave(MetaData& data) override;
};

// ---- pierce and hits ------------------------------------------------------------------------------------------------

class RefreshPierce final : public ProjectileBehavior {
public:
    RUNS(RefreshPierce, ProjectileBehavior, RefreshPierceModel)
    void OnInitialise();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    int lastRefresh_ = 0;  // tick
};

class ClearHitQuorbs final : public ProjectileBehavior {
public:
    RUNS(ClearHitQuorbs, ProjectileBehavior, ClearHitQuorbsModel)
    void OnInitialise();
    void Process(int elapsed);
    void State(MatchState& state);

private:
    int lastClear_ = 0;  // tick
};

// Units that the shot still touches stay spared.
class ClearHitQuorbsWhenNoLongerColliding final : public ProjectileBehavior {
public:
    RUNS(ClearHitQuorbsWhenNoLongerColliding, ProjectileBehavior, ClearHitQuorbsWhenNoLongerCollidingModel)
    void Collide(Quorb& unit) override;
    void Process(int elapsed);
    void OnDestroy();
    void State(MatchState& state);

private:
    int lastClear_ = 0;  // tick
    HitList collidedWith_;
};

// Units with the tag cost more than one pierce.
class CollideExtraPierceReduction final : public ProjectileBehavior {
public:
    RUNS(CollideExtraPierceReduction, ProjectileBehavior, CollideExtraPierceReductionModel)
    bool IsTooMuch(const Quorb& unit) const;
    bool FilterCollision(Quorb& unit) override { return !IsTooMuch(unit); }
    void Collide(Quorb& unit) override;
};

class IgnoreInsufficientPierce final : public ProjectileBehavior {
public:
    RUNS(IgnoreInsufficientPierce, ProjectileBehavior, IgnoreInsufficientPierceModel)
    bool FilterCollision(Quorb& unit) override;
};

class CollideOnlyWithTarget final : public ProjectileBehavior {
public:
    RUNS(CollideOnlyWithTarget, ProjectileBehavior, CollideOnlyWithTargetModel)
    bool FilterCollision(Quorb& unit) override;
};

class ProjectileFilter final : public ProjectileBehavior {
public:
    RUNS(ProjectileFilter, ProjectileBehavior, ProjectileFilterModel)

    SizedList<Filter*> filters;  // as in the definition; paused ones do not count

    bool FilterCollision(Quorb& unit) override;
    bool OnlyHitRozu() override;
    bool CantHitRozu() override;
    bool CantHitCamo() override;

    void OnInitialise() { CreateFilters(); }
    void OnUpdatedModel();
    void OnDestroy() { filters.Clear(); }

private:
    void CreateFilters();
};

// Of the units with the tag it lets through every second that it is asked about, whoever asks.
class FilterFractionOfQuorbType final : public ProjectileBehavior {
public:
    RUNS(FilterFractionOfQuorbType, ProjectileBehavior, FilterFractionOfQuorbTypeModel)
    bool FilterCollision(Quorb& unit) override;
    void State(MatchState& state);

private:
    int collidedQuorbsOfTypeCount_ = 0;
    int affectedQuorbCount_ = 0;
};

}  // namespace simulation

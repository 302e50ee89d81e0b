#pragma once

#include "models/projectiles/ProjectileModel.h"

namespace models {

class SoundModel;

// ---- what it hits, and how often ------------------------------------------------------------------------------------

class ClearHitQuorbsModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ClearHitQuorbsModel, ProjectileBehaviorModel)
    float interval;  // seconds after which it may hit the same units again
    int intervalFrames;

    void Built();
};

// It may hit a unit again once that was out of its reach.
class ClearHitQuorbsWhenNoLongerCollidingModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ClearHitQuorbsWhenNoLongerCollidingModel, ProjectileBehaviorModel)
    float interval;  // seconds
    int intervalFrames;
};

class CollideExtraPierceReductionModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CollideExtraPierceReductionModel, ProjectileBehaviorModel)
    Text quorbTag;
    int extraAmount;  // of pierce that such a unit costs; without enough left there is no hit

    void FixedValues() { collisionPass = -1; }
};

// Flies past all others.
class CollideOnlyWithTargetModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CollideOnlyWithTargetModel, ProjectileBehaviorModel)
};

// Whether a unit that is immune to the shot uses it up.
class DestroyWhenHitImmuneModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DestroyWhenHitImmuneModel, ProjectileBehaviorModel)
    bool getsDestroyed;
};

// Hits every second unit with the tag.
class FilterFractionOfQuorbTypeModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(FilterFractionOfQuorbTypeModel, ProjectileBehaviorModel)
    float fraction;  // without effect: it is always half of them
    Text quorb;      // the tag
};

// ---- drops ----------------------------------------------------------------------------------------------------------

class CashModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CashModel, ProjectileBehaviorModel)
    float minimum, maximum;
    float bonusMultiplier;   // share added to both
    float salvage;           // share that is paid when nobody collects it
    bool noTransformCash;    // bonuses of towers don't count
    bool distributeSalvage;  // among all players
};

class CollectModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CollectModel, ProjectileBehaviorModel)
    float collectRadius;
    float timeToTake;       // seconds of its flight to the player,
    float anchorMinRadius;  // on a curve bent by a random point at this distance
    float anchorMaxRadius;
    Ref<SoundModel> sound;
};

class DepletionToCashModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DepletionToCashModel, ProjectileBehaviorModel)
    float minimum, maximum;
    float salvage;  // share that all players get if nobody collects it
};

// Experience for all heroes, when the player collects it.
class ExperiencePointsModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ExperiencePointsModel, ProjectileBehaviorModel)
    float amount;
};

}  // namespace models

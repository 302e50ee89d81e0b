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

class CollideOnlyWithTargetModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CollideOnlyWithTargetModel, ProjectileBehaviorModel)
};

class DestroyWhenHitImmuneModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DestroyWhenHitImmuneModel, ProjectileBehaviorModel)
    bool getsDestroyed;
};

// Hits every second unit with the tag.
class FilterFractionOfQuorbTypeModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(FilterFractionOfQuorbTypeModel, ProjectileBehaviorModel)
    float fraction;  // carried along
    Text quorb;
};

// ---- drops ----------------------------------------------------------------------------------------------------------

class CashModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(CashModel, ProjectileBehaviorModel)
    float minimum, maximum;
    float bonusMultiplier;   // share added to both
    float salvage;           // share that is paid when nobody collects it
    bool noTransformCash;    // the tower's bonuses don't count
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
    float salvage;  // share of the middle that all players get when it is removed
};

class ExperiencePointsModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(ExperiencePointsModel, ProjectileBehaviorModel)
    float amount;
};

}  // namespace models

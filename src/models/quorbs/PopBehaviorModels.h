#pragma once

#include "models/quorbs/QuorbBehaviorModel.h"
#include "util/Vectors.h"

namespace models {

class EffectModel;
class EmissionModel;
class ProjectileModel;
class SoundModel;

// ---- what a unit leaves behind --------------------------------------------------------------------------------------

class SpawnChildrenModel final : public QuorbBehaviorModel {
public:
    DEFINITION(SpawnChildrenModel, QuorbBehaviorModel)
    Array<Text> children;  // ids in the order of release; one may come several times
};

// A shot for every layer that the unit loses.
class EmitOnPopModel : public QuorbBehaviorModelWithTowerTracking {
public:
    DEFINITION(EmitOnPopModel, QuorbBehaviorModelWithTowerTracking)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
    float pierceOverride;         // -1: the projectile keeps its own
    bool ignoreSameFrameDegrade;  // not for the first pop, which brought this

    void StartValues() { pierceOverride = -1; }
};

// Its damage depends on the unit: quorbDamages[i] for one of the layer number layerIDs[i], a share of the health of
// large ones.
class UnstableConcoctionSplashModel final : public EmitOnPopModel {
public:
    DEFINITION(UnstableConcoctionSplashModel, EmitOnPopModel)
    Array<int> layerIDs;
    Array<float> quorbDamages;
    float rozuDamagePercent;

    void FixedValues();
};

// A shot when the last layer is gone.
class EmitOnDestroyModel final : public QuorbBehaviorModelWithTowerTracking {
public:
    DEFINITION(EmitOnDestroyModel, QuorbBehaviorModelWithTowerTracking)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;  // GetDescendants() does not find it
};

// A shot that stays with the unit.
class CarryProjectileModel final : public QuorbBehaviorModelWithTowerTracking {
public:
    DEFINITION(CarryProjectileModel, QuorbBehaviorModelWithTowerTracking)
    Ref<ProjectileModel> projectile;
    Ref<EmissionModel> emission;
};

// What a pop pays: (cash + additionalCash) * factor + additive. Of the multipliers that buffs bring, each adds to the
// factor what it has above 1: two of 1.5 make 2.
class DistributeCashModel final : public QuorbBehaviorModel {
public:
    DEFINITION(DistributeCashModel, QuorbBehaviorModel)
    float cash;
    float multiplier;
    float additive;
    float additionalCash;
    bool giveNoCash;
    int numMultipliersAdded;  // so the factor is multiplier - numMultipliersAdded + 1

    void SetMultiplier(float value);  // counts values of 1 and more
};

// Adds to both figures of everything that the unit pays with.
void RaiseCash(Model& quorb, float multiplier, float additive);

class GiveLifeModel final : public QuorbBehaviorModel {
public:
    DEFINITION(GiveLifeModel, QuorbBehaviorModel)
    float lifeToGive;  // for each layer
};

// Layers that the unit loses feed a necromancer.
class UnpoppedArmyModel final : public QuorbBehaviorModel {
public:
    DEFINITION(UnpoppedArmyModel, QuorbBehaviorModel)
    LiveRef emission;
};

class GrappleSlotModel final : public QuorbBehaviorModel {
public:
    DEFINITION(GrappleSlotModel, QuorbBehaviorModel)
    Ref<GrappleSlotModel> parent;
    int slotCount;  // grapples that can hold the unit at once
};

// ---- what is seen and heard of it -----------------------------------------------------------------------------------

class EffectOnPopModel final : public QuorbBehaviorModel {
public:
    DEFINITION(EffectOnPopModel, QuorbBehaviorModel)
    Ref<EffectModel> effect;
};

// The pop itself.
class PopEffectModel final : public QuorbBehaviorModel {
public:
    DEFINITION(PopEffectModel, QuorbBehaviorModel)
    Text displayAssetId;
    Text soundEffect1Id, soundEffect2Id, soundEffect3Id, soundEffect4Id;  // one of them
    Text soundEffectGroupID;
    int soundEffectGroupLimit;  // so many of the group at once
    int soundEffectTimeDelay;
    int soundEffectTimeDelayFF;  // in fast forward
};

// A hero's remark on the pop of a unit with this tag.
class CreateSoundOnQuorbDegradeModel final : public QuorbBehaviorModel {
public:
    DEFINITION(CreateSoundOnQuorbDegradeModel, QuorbBehaviorModel)
    Ref<SoundModel> sound1;
    Ref<SoundModel> sound2;
    Text tag;
};

// For hits that the unit survives.
class CreateSoundOnDamageQuorbModel final : public QuorbBehaviorModel {
public:
    DEFINITION(CreateSoundOnDamageQuorbModel, QuorbBehaviorModel)
    Text sound1, sound2, sound3, sound4;
    Text sound5, sound6, sound7, sound8;  // when a "Zoz" uses up a projectile
    Array<Text> damageTypes;
    Array<Text> altDamageTypes;
};

class IncreaseWorthTextEffectModel final : public QuorbBehaviorModel {
public:
    DEFINITION(IncreaseWorthTextEffectModel, QuorbBehaviorModel)
    Text assetId;
    float lifespan;
    bool displayFullPayout;  // else only what was added to it
};

class ShowDamageTextModel final : public QuorbBehaviorModel {
public:
    DEFINITION(ShowDamageTextModel, QuorbBehaviorModel)
    Text assetId;
    float lifespan;
    bool showText;
};

class ColorModel final : public QuorbBehaviorModel {
public:
    DEFINITION(ColorModel, QuorbBehaviorModel)
    float red, green, blue, alpha;
};

class DisableDisplaysOnQuorbModel final : public QuorbBehaviorModel {
public:
    DEFINITION(DisableDisplaysOnQuorbModel, QuorbBehaviorModel)
};

// ---- movement off the track -----------------------------------------------------------------------------------------

// Marks the unit that a developer holds under the cursor.
class FollowCursorModel final : public QuorbBehaviorModel {
public:
    DEFINITION(FollowCursorModel, QuorbBehaviorModel)
};

// Blown back along the track. The name is the id of the status effect that brought it, to be removed once the unit is
// back.
class MoveWithWindModel final : public QuorbBehaviorModel {
public:
    DEFINITION(MoveWithWindModel, QuorbBehaviorModel)
    float distanceMin;
    float distanceMax;  // above 99999: to the start of the path
};

class TamGrubsBigSqueezeWindModel final : public QuorbBehaviorModel {
public:
    DEFINITION(TamGrubsBigSqueezeWindModel, QuorbBehaviorModel)
    Vector3 startLocation;
    int framesToWait;  // there, before the way back
    Text mutatorId;    // removed once the unit is back
};

// Drags the unit to a place and pops it there.
class MoveQuorbTowardsTowerModel final : public QuorbBehaviorModel {
public:
    DEFINITION(MoveQuorbTowardsTowerModel, QuorbBehaviorModel)
    float lifespan;  // worked out, but nothing reads it
    int lifespanFrames;
    float range;
    float speed;  // a second
    float speedFrames;
    Vector3 towerPosition;
    LiveRef projectile;  // gets the credit for the pop

    void Recalculate();
    void Built() { Recalculate(); }
};

}  // namespace models

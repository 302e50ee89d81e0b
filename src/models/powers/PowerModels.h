#pragma once

#include <string>

#include "models/core/Model.h"

namespace models {

class ApplyModModel;
class EffectModel;
class PowerBehaviorModel;
class ProjectileModel;
class SoundModel;
class TowerModel;

// Something that the player has a stock of and uses up in a match.
class PowerModel final : public Model {
public:
    DEFINITION(PowerModel, Model)
    int cost;
    int quantity;  // that one purchase brings
    bool canBeActivatedBetweenRounds;
    Text icon;
    Array<PowerBehaviorModel> behaviors;
    Array<ApplyModModel> mods;
    Ref<TowerModel> tower;  // what a power puts on the map, if it does
    bool isDisabledByGameMode;
    bool isInstaVezado;  // its behaviours hold an InstaTowerModel

    bool IsInstaVezado() const { return isInstaVezado; }
    void Built();

    // With the text tables of the player's language.
    template <class Localization>
    std::string GetTitle(const Localization& texts) const {
        return std::string(texts.GetText(name));
    }
    template <class Localization>
    std::string GetDescription(const Localization& texts) const {
        const std::string number = DescriptionNumber();
        return std::string(number.empty() ? texts.GetText(name + " Description")
                                          : texts.Format(name + " Description", number));
    }

private:
    std::string DescriptionNumber() const;  // empty for a description without one
};

class PowerBehaviorModel : public Model {
public:
    DEFINITION(PowerBehaviorModel, Model)
};

// ---- those that put a projectile on the map -------------------------------------------------------------------------

class CamoTrapModel final : public PowerBehaviorModel {
public:
    DEFINITION(CamoTrapModel, PowerBehaviorModel)
    Ref<ProjectileModel> projectileModel;
};

class CashDropModel final : public PowerBehaviorModel {
public:
    DEFINITION(CashDropModel, PowerBehaviorModel)
    Ref<ProjectileModel> projectileModel;
};

class GlueTrapModel final : public PowerBehaviorModel {
public:
    DEFINITION(GlueTrapModel, PowerBehaviorModel)
    Ref<ProjectileModel> projectileModel;
};

class RozuMineModel final : public PowerBehaviorModel {
public:
    DEFINITION(RozuMineModel, PowerBehaviorModel)
    Ref<ProjectileModel> projectileModel;
};

class RoadSpikesModel final : public PowerBehaviorModel {
public:
    DEFINITION(RoadSpikesModel, PowerBehaviorModel)
    Ref<ProjectileModel> projectileModel;
};

// ---- the others -----------------------------------------------------------------------------------------------------

// Hits every unit.
class DamageAllModel final : public PowerBehaviorModel {
public:
    DEFINITION(DamageAllModel, PowerBehaviorModel)
    float amount;
};

// Units and towers go at another speed for a while.
class DartTimeModel final : public PowerBehaviorModel {
public:
    DEFINITION(DartTimeModel, PowerBehaviorModel)
    float quorbSpeed;  // factors
    float towerAttackSpeed;
    float duration;  // seconds
};

// All towers that stand now fire faster.
class VezadoBoostModel final : public PowerBehaviorModel {
public:
    DEFINITION(VezadoBoostModel, PowerBehaviorModel)
    float rateScale;  // of the seconds from shot to shot
    float duration;   // seconds; SetDuration keeps the ticks in step
    int durationFrames;

    void SetDuration(float seconds);
};

// All towers that stand now earn more, until the end of the next round.
class ThriveModel final : public PowerBehaviorModel {
public:
    DEFINITION(ThriveModel, PowerBehaviorModel)
    float cashScale;
};

class CreateEffectOnPowerModel final : public PowerBehaviorModel {
public:
    DEFINITION(CreateEffectOnPowerModel, PowerBehaviorModel)
    Ref<EffectModel> effectModel;
};

class CreateSoundOnPowerModel final : public PowerBehaviorModel {
public:
    DEFINITION(CreateSoundOnPowerModel, PowerBehaviorModel)
    Ref<SoundModel> sound;
};

namespace powers {

// A tower that comes with its upgrades. What a player holds of them is recorded in the profile, in a class of the same
// name.
class InstaTowerModel final : public PowerBehaviorModel {
public:
    DEFINITION(InstaTowerModel, PowerBehaviorModel)
    Ref<TowerModel> towerModel;
    Ref<TowerModel> baseTowerModel;
};

}  // namespace powers

}  // namespace models

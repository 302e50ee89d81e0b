#pragma once

#include "models/mods/ModModels.h"

namespace models {

class CheckAirUnitOverTrackModel;
class DamageModifierForTagModel;
class RemoveQuorbModifiersModel;

// What a tower is made of, how many shots it releases, how large it is drawn.

// ---- behaviours that come and go ------------------------------------------------------------------------------------

// The paint-stripping explosion cleanses by tags.
class PaintStripperModModel final : public MutatorModModel {
public:
    DEFINITION(PaintStripperModModel, MutatorModModel)
    Ref<RemoveQuorbModifiersModel> filteredRemoveQuorbModifiers;
    Text blacklistTags;  // separated by commas; blanks count
    Text whitelistTags;

    void MutateTower(TowerModel& tower, Text target) override;
};

class RemoveAbilityModModel final : public MutatorModModel {
public:
    DEFINITION(RemoveAbilityModModel, MutatorModModel)
    void MutateTower(TowerModel& tower, Text target) override;
};

class RemoveFilterOutTagModModel final : public MutatorModModel {
public:
    DEFINITION(RemoveFilterOutTagModModel, MutatorModModel)
    Text tagID;

    void MutateTower(TowerModel& tower, Text target) override;
};

class SetHeroLevelOnPlaceModModel final : public MutatorModModel {
public:
    DEFINITION(SetHeroLevelOnPlaceModModel, MutatorModModel)
    int level;

    void MutateTower(TowerModel& tower, Text target) override;
};

class StrikeDownTheFalseModModel final : public MutatorModModel {
public:
    DEFINITION(StrikeDownTheFalseModModel, MutatorModModel)
    Ref<DamageModifierForTagModel> script;  // one for all shots

    void MutateTower(TowerModel& tower, Text target) override;
};

class TargetedPineapplesModModel final : public MutatorModModel {
public:
    DEFINITION(TargetedPineapplesModModel, MutatorModModel)
    Ref<CheckAirUnitOverTrackModel> checkAirUnitOverTrackScript;

    void MutateTower(TowerModel& tower, Text target) override;
};

class TowerSellModModel final : public MutatorModModel {
public:
    DEFINITION(TowerSellModModel, MutatorModModel)
    float mutltiplier;
    float additional;
    int charges;

    void MutateTower(TowerModel& tower, Text target) override;
};

class TowerXpModModel final : public MutatorModModel {
public:
    DEFINITION(TowerXpModModel, MutatorModModel)
    float multiplier;

    void MutateTower(TowerModel& tower, Text target) override;
};

// ---- number of shots ------------------------------------------------------------------------------------------------

// Every shotCount-th shot goes out in an arc of `increase` more.
class AlternateArcModModel final : public MutatorModModel {
public:
    DEFINITION(AlternateArcModModel, MutatorModModel)
    int increase;
    int shotCount;

    void MutateTower(TowerModel& tower, Text target) override;
};

class EmissionArcCountModModel final : public MutatorModModel {
public:
    DEFINITION(EmissionArcCountModModel, MutatorModModel)
    int additionalCount;

    void MutateTower(TowerModel& tower, Text target) override;
};

class EmissionRandomCountModModel final : public MutatorModModel {
public:
    DEFINITION(EmissionRandomCountModModel, MutatorModModel)
    int additionalCount;

    void MutateTower(TowerModel& tower, Text target) override;
};

// ---- size -----------------------------------------------------------------------------------------------------------

// Another size of pictures: (value * baseValueMultiplier + baseValueAdditive) / value times the present one.
class DisplayModModel final : public MutatorModModel {
public:
    DEFINITION(DisplayModModel, MutatorModModel)
    float scaleReverseToBaseValueMultiplier;  // makes that value of the present size
    float baseValueAdditive;
    float baseValueMultiplier;

    void MutateTower(TowerModel& tower, Text target) override;
};

// The same for effects.
class EffectModModel final : public MutatorModModel {
public:
    DEFINITION(EffectModModel, MutatorModModel)
    float scaleReverseToBaseValueMultiplier;
    float baseValueAdditive;
    float baseValueMultiplier;

    void MutateTower(TowerModel& tower, Text target) override;
};

}  // namespace models

#pragma once

#include "models/core/Model.h"

namespace models {

class SwapTowerGraphicModel;
class SwapTowerSoundModel;
class SwapTowerSpriteModel;
class TowerModel;

// Another look for a tower. Each Swap...Model puts one asset in the place of another.
class SkinModel : public Model {
public:
    DEFINITION(SkinModel, Model)
    Text towerBaseId;
    int mmCost;  // in acorns
    bool isDefaultTowerSkin;
    Text display;
    Text iconPath;
    Array<SwapTowerSpriteModel> sprites;
    Array<SwapTowerGraphicModel> graphics;
    Array<SwapTowerSoundModel> sounds;
    Text headerImageBackground;  // without effect, as materialId
    Text materialId;
};

class HeroSkinModel final : public SkinModel {
public:
    DEFINITION(HeroSkinModel, SkinModel)
    Array<Text> uiPortraits;  // the main one, then those for the levels below
    Array<Text> uiPortraitLvls;
};

class SkinBehaviorModel : public Model {
public:
    DEFINITION(SkinBehaviorModel, Model)

    // True for a swap. The swap itself is done by whoever makes the tower.
    virtual bool Mutate(TowerModel&, const TowerModel&) const { return false; }
};

class SwapTowerGraphicModel final : public SkinBehaviorModel {
public:
    DEFINITION(SwapTowerGraphicModel, SkinBehaviorModel)
    Text lodToReplace;
    Text lodReplacement;
    bool Mutate(TowerModel&, const TowerModel&) const override { return true; }
};

class SwapTowerSoundModel final : public SkinBehaviorModel {
public:
    DEFINITION(SwapTowerSoundModel, SkinBehaviorModel)
    Text soundToReplace;
    Text soundReplacement;
    bool Mutate(TowerModel&, const TowerModel&) const override { return true; }
};

class SwapTowerSpriteModel final : public SkinBehaviorModel {
public:
    DEFINITION(SwapTowerSpriteModel, SkinBehaviorModel)
    Text spriteToReplace;
    Text spriteReplacement;
    bool Mutate(TowerModel&, const TowerModel&) const override { return true; }
};

}  // namespace models

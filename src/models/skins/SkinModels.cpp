/*
 * Describes skins and the asset swaps they hold, mainly how they are shared and compared. Swaps
 * always count as equal, so the difference between two skins has to show in the skin's own fields.
 */
#include "models/skins/SkinModels.h"

#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(SkinModel, "Assets.Scripts.Models.Skins") {
    f.KeepsName();
    FIELDS(towerBaseId, mmCost, isDefaultTowerSkin, display, iconPath, sprites, graphics, sounds, headerImageBackground,
           materialId);
    f.Shares({sprites, graphics, sounds});
    f.Forgets({display, headerImageBackground});
    f.Compares({isDefaultTowerSkin, towerBaseId, graphics, materialId, sprites, sounds, iconPath, mmCost, name});
    // Skins are equal only if they hold the very same swap arrays. Comparing contents could not
    // tell one swap from another.
    f.ComparesByIdentity({graphics, sprites, sounds});
}

DEFINE_MODEL(HeroSkinModel, "Assets.Scripts.Models.Skins") {
    FIELDS(uiPortraits, uiPortraitLvls);
    // The portraits have no part in equality: hero skins that differ in them alone are equal.
    f.ComparesLikeBase();
}

DEFINE_MODEL(SkinBehaviorModel, "Assets.Scripts.Models.Skins") {
    f.KeepsName();
    f.AlwaysEqual();
}

DEFINE_MODEL(SwapTowerGraphicModel, "Assets.Scripts.Models.Skins.Behaviors") {
    FIELDS(lodToReplace, lodReplacement);
    f.AlwaysEqual();
}

DEFINE_MODEL(SwapTowerSoundModel, "Assets.Scripts.Models.Skins.Behaviors") {
    FIELDS(soundToReplace, soundReplacement);
    f.AlwaysEqual();
}

DEFINE_MODEL(SwapTowerSpriteModel, "Assets.Scripts.Models.Skins.Behaviors") {
    FIELDS(spriteToReplace, spriteReplacement);
    f.AlwaysEqual();
}

}  // namespace models

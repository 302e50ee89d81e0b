/*
 * Gives a player's tower the looks of his skin by replacing asset names in a copy of its
 * definition. The skin is looked up by input id and then by base tower, and the copy is made only
 * if one is found. Graphics are swapped first, then sprites, then sounds, each throughout the
 * tower.
 */
#include "simulation/show/SkinManagerSim.h"

#include "models/display/DisplayModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/ProjectileModel.h"

namespace simulation {

SIMULATION_CLASS(SkinManagerSim)

Ref<TowerModel> SkinManagerSim::ApplySkinToTower(TowerModel& towerModel, int inputId) const {
    const TowerSkins* skins = playerTowerSkinData_.Find(inputId);
    const Ref<SkinModel>* skin = skins ? skins->Find(towerModel.baseId) : nullptr;
    // Either lookup may miss; the caller then holds the shared definition and not a copy.
    if (!skin) return Ref<TowerModel>(&towerModel);
    // An ordinary copy would share overlays and more with the towers of those who have no skin.
    Ref<TowerModel> copy = Clone(towerModel, CopyFor::NewMatch);
    ApplySkinChanges(*copy, **skin);
    // The tower that this one creates gets the same skin, without a lookup under its own base id.
    if (const auto* creation = copy->GetDescendant<CreateTowerModel>()) ApplySkinChanges(*creation->tower, **skin);
    return copy;
}

static void Swap(Text& asset, Text from, Text to) {
    // Without the second test, a swap that names no source would fill in every unset asset.
    if (asset == from && !from.IsNullOrEmpty()) asset = to;
}

// Each swap reaches everything before the next one begins, so the next may go on from what it left.
void SkinManagerSim::ApplySkinChanges(TowerModel& tower, const SkinModel& skin) {
    // Order counts: A to B followed by B to C turns A into C, while A to B followed by B to A
    // leaves both as A.
    for (const SwapTowerGraphicModel* swap : skin.graphics) {
        Swap(tower.display, swap->lodToReplace, swap->lodReplacement);
        tower.ForEachInDescendants<DisplayModel>(
            [&](DisplayModel& m) { Swap(m.display, swap->lodToReplace, swap->lodReplacement); });
    }
    for (const SwapTowerSpriteModel* swap : skin.sprites) {
        const Text from = swap->spriteToReplace, to = swap->spriteReplacement;
        Swap(tower.portrait, from, to);
        Swap(tower.icon, from, to);
        tower.ForEachInDescendants<ProjectileModel>([&](ProjectileModel& m) { Swap(m.display, from, to); });
        tower.ForEachInDescendants<EffectModel>([&](EffectModel& m) { Swap(m.assetId, from, to); });
        tower.ForEachInDescendants<AssetPathModel>([&](AssetPathModel& m) { Swap(m.assetPath, from, to); });
    }
    for (const SwapTowerSoundModel* swap : skin.sounds) {
        tower.ForEachInDescendants<SoundModel>(
            [&](SoundModel& m) { Swap(m.assetId, swap->soundToReplace, swap->soundReplacement); });
    }
}

}  // namespace simulation

/*
 * Chooses the pictures for towers and heroes. TowerImageLoader looks up the model by its ID, puts
 * its icon on the image and the sprite of its set behind it, and greys both alike. The set sprites
 * come from the shared TowerContainerSpritesAsset, which must have woken before Load is called.
 */
#include "widgets/TowerImages.h"

#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "models/game/GameModel.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"
#include "player/KavuPlayer.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace widgets {

void TowerSetBgSprites::Describe(engine::Fields& f) { FIELDS(primary, military, magic, support, hero); }

const Sprite* TowerSetBgSprites::GetSprite(std::string_view towerSet) const {
    const std::string name = util::ToLower(towerSet);
    if (name == "primary") return primary;
    if (name == "military") return military;
    if (name == "magic") return magic;
    if (name == "support") return support;
    return name == "hero" ? hero : nullptr;
}

DEFINE_COMPONENT(TowerContainerSpritesAsset) { FIELDS(standard, large); }

DEFINE_COMPONENT(DifficultySpritesAsset) { FIELDS(difficultySprites, difficultyBadgeSprites); }

const Sprite* GetPrimaryHeroIcon() {
    const Text hero = Profile().primaryHero, selected = CurrentPlayer().GetSelectedTowerSkin(hero);
    Text iconPath;
    // The order of the skins does not matter: the selected one replaces a default found earlier,
    // and a default is taken only while no path has been found. If the selected name matches no
    // skin, the default remains.
    for (const models::SkinModel* skin : GameData().skins) {
        if (skin->towerBaseId != hero) continue;
        if (skin->name == selected || (skin->isDefaultTowerSkin && !iconPath)) iconPath = skin->iconPath;
    }
    return iconPath ? GetSprite(iconPath) : nullptr;
}

DEFINE_COMPONENT(TowerImageLoader) {
    FIELDS(image);
    OPTIONAL_FIELDS(bg);
}

const Sprite* TowerImageLoader::GetBg(const models::TowerModel& tower) {
    return TowerContainerSpritesAsset::instance->standard.GetSprite(tower.towerSet);
}

void TowerImageLoader::Load(Text towerID, bool instaTower, bool dontShowLockedState) {
    const models::TowerModel* tower = GameData().GetTowerFromId(towerID);
    if (!tower) {
        util::LogInformation("Can't find " + std::string(towerID));
        // An unknown ID still gets a picture, but the grey state and the background keep what an
        // earlier Load gave them.
        return image->SetSprite(TowerContainerSpritesAsset::instance->standard.hero);
    }
    image->SetSprite(GetSprite(instaTower ? tower->instaIcon : tower->icon));
    // The ID may be that of a tower or a hero, so it is locked only if neither list has it.
    image->grey = !dontShowLockedState && !CurrentPlayer().HasUnlockedTower(tower->name) &&
                  !CurrentPlayer().HasUnlockedHero(tower->name);
    if (!bg) return;
    bg->SetSprite(GetBg(*tower));
    bg->grey = image->grey;
}

}  // namespace widgets

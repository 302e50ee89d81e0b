#include "widgets/TowerImages.h"

#include <algorithm>
#include <cctype>

#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "models/game/GameModel.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"
#include "player/KavuPlayer.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace widgets {

const Sprite* GetTowerSetSprite(std::string_view towerSet) {
    std::string name(towerSet);
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
    if (name == "hero") return GetSprite("packet-gold");
    return name == "primary" || name == "military" || name == "magic" || name == "support" ? GetSprite("packet-" + name)
                                                                                           : nullptr;
}

const Sprite* GetTowerSetPlate(std::string_view towerSet) { return GetSprite("label-" + util::ToLower(towerSet)); }

const Sprite* GetPrimaryHeroIcon() {
    const Text hero = Profile().primaryHero, selected = CurrentPlayer().GetSelectedTowerSkin(hero);
    Text iconPath;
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

void TowerImageLoader::Load(Text towerID, bool instaTower, bool dontShowLockedState) {
    const models::TowerModel* tower = GameData().GetTowerFromId(towerID);
    if (!tower) {
        util::LogInformation("Can't find " + std::string(towerID));
        return image->SetSprite(GetTowerSetSprite("Hero"));
    }
    image->SetSprite(GetSprite(instaTower ? tower->instaIcon : tower->icon));
    image->grey = !dontShowLockedState && !CurrentPlayer().HasUnlockedTower(tower->name) &&
                  !CurrentPlayer().HasUnlockedHero(tower->name);
    if (!bg) return;
    bg->SetSprite(GetTowerSetSprite(tower->towerSet));
    bg->grey = image->grey;
}

}  // namespace widgets

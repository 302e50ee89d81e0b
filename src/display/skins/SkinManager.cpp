#include "display/skins/SkinManager.h"

#include <algorithm>

#include "models/game/GameModel.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "widgets/Context.h"

namespace display {

std::string SkinUiData::GetName() const { return widgets::GetText("Skin " + std::string(id.View()) + " Name"); }

std::string SkinUiData::GetDescription() const {
    return widgets::GetText("Skin " + std::string(id.View()) + " Description");
}

SkinManager::SkinManager(player::GameContext& context) : context_(context) {
    for (models::SkinModel* skin : context.Model().skins) {
        if (models::As<models::HeroSkinModel>(skin)) skins_.push_back({skin->name, skin});
    }
}

SkinManager::~SkinManager() = default;

std::vector<SkinUiData*> SkinManager::GetTowerSkins(Text baseId) {
    std::vector<SkinUiData*> found;
    SkinUiData* usual = nullptr;
    for (SkinUiData& skin : skins_) {
        if (skin.skinModel->towerBaseId != baseId) continue;
        if (skin.skinModel->isDefaultTowerSkin) usual = &skin;
        else found.push_back(&skin);
    }
    if (usual) found.push_back(usual);
    return found;
}

SkinUiData* SkinManager::GetTowerSkinByName(Text baseId, Text skinName) {
    const auto found = std::ranges::find_if(
        skins_, [&](const SkinUiData& skin) { return skin.id == skinName && skin.skinModel->towerBaseId == baseId; });
    return found == skins_.end() ? nullptr : &*found;
}

bool SkinManager::HasTowerSkinUnlocked(Text baseId) {
    return std::ranges::any_of(GetTowerSkins(baseId), [&](const SkinUiData* skin) {
        return !skin->skinModel->isDefaultTowerSkin && context_.player->HasUnlockedTowerSkin(skin->id);
    });
}

SkinUiData& SkinManager::GetSelectedTowerSkin(Text baseId) {
    // A stored name that no skin of this tower bears counts as no selection, and the default below
    // replaces it in the profile.
    if (SkinUiData* selected = GetTowerSkinByName(baseId, context_.player->GetSelectedTowerSkin(baseId)))
        return *selected;
    for (SkinUiData& skin : skins_) {
        if (skin.skinModel->towerBaseId != baseId || !skin.skinModel->isDefaultTowerSkin) continue;
        context_.player->SetSelectedTowerSkin(baseId, skin.id);  // saved with whatever the asker is about
        return skin;
    }
    return StandIn(baseId);
}

// Makes one skin for each base id and finds it again on later calls. The deque matters: adding to
// its end leaves references handed out earlier valid, which a vector would not. The profile is not
// touched.
SkinUiData& SkinManager::StandIn(Text baseId) {
    if (const auto known = std::ranges::find(standIns_, baseId, &SkinUiData::id); known != standIns_.end())
        return *known;
    const util::Ref<models::SkinModel> skin = models::Make<models::SkinModel>(baseId);
    skin->towerBaseId = baseId;
    skin->isDefaultTowerSkin = true;
    if (const models::TowerModel* tower = context_.Model().GetTowerFromId(baseId)) skin->iconPath = tower->icon;
    return standIns_.emplace_back(baseId, skin);
}

void SkinManager::SetSelectedNewSkin(Text baseId, Text skinName) {
    if (!GetTowerSkinByName(baseId, skinName)) return;
    // Stored and saved before the event, so that its listeners already read the new choice.
    context_.player->SetSelectedTowerSkin(baseId, skinName);
    context_.player->Save();
    onHeroSwitched.Raise();
}

bool SkinManager::IsUsingCustomSkin() {
    const auto isCustom = [this](Text hero) {
        return !hero.IsNullOrEmpty() && !GetSelectedTowerSkin(hero).skinModel->isDefaultTowerSkin;
    };
    return isCustom(context_.Profile().primaryHero) || isCustom(context_.Profile().secondaryHero);
}

models::SkinChoices SkinManager::GetSimSkinData() const {
    models::SkinChoices choices;
    for (const SkinUiData& skin : skins_) {
        const Text baseId = skin.skinModel->towerBaseId;
        // Compares with the profile directly, so nothing is selected on the way. A skin named like
        // its tower is left out, and a tower whose stored name fits no skin adds no entry.
        if (skin.id != baseId && skin.id == context_.player->GetSelectedTowerSkin(baseId)) choices.Add(baseId, skin.id);
    }
    return choices;
}

}  // namespace display

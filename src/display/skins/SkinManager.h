#pragma once

#include <deque>
#include <string>
#include <vector>

#include "display/Forward.h"
#include "models/game/PlayerInfo.h"
#include "player/Forward.h"
#include "util/Ref.h"

namespace models {
class SkinModel;
}

namespace display {

// A skin, as the screens know it.
struct SkinUiData {
    Text id;
    util::Ref<models::SkinModel> skinModel;
    bool showUnlockEffect = false;

    std::string GetName() const;
    std::string GetDescription() const;
};

// The heroes' skins. Which one is selected stands in the current player's profile, and only there. What it hands out
// lives as long as it does.
class SkinManager {
public:
    explicit SkinManager(player::GameContext& context);  // which has its game data
    ~SkinManager();

    std::vector<SkinUiData*> GetTowerSkins(Text baseId);  // the default one last
    SkinUiData* GetTowerSkinByName(Text baseId, Text skinName);
    bool HasTowerSkinUnlocked(Text baseId);  // any but the default one

    // Without a selection the default skin becomes it, and the player is saved. A tower without skins gets one of its
    // own name and icon.
    SkinUiData& GetSelectedTowerSkin(Text baseId);
    void SetSelectedNewSkin(Text baseId, Text skinName);  // an unknown one changes nothing
    bool IsUsingCustomSkin();                             // on either of the player's heroes
    util::Event<> onHeroSwitched;

    // For MatchSetup and PlayerInfo. The bridge looks these names up, a peer's as well.
    models::SkinChoices GetSimSkinData() const;

    void SetHeroCurrentlyBeingViewed(SkinUiData* skin) { heroSkinCurrentlyBeingViewed_ = skin; }
    SkinUiData* GetHeroCurrentlyBeingViewed() const { return heroSkinCurrentlyBeingViewed_; }

private:
    SkinUiData& StandIn(Text baseId);

    player::GameContext& context_;
    std::deque<SkinUiData> skins_, standIns_;
    SkinUiData* heroSkinCurrentlyBeingViewed_ = nullptr;
};

}  // namespace display

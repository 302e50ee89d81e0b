#pragma once

#include <vector>

#include "app/Names.h"

namespace maps {
class MapDetails;
}

namespace app {

class FacebookFriendPanel;

// What the animators of maps, modes and medals show, by the triggers "UnlockState_0" to "UnlockState_2".
enum class UnlockState { locked, unlocking, open };
void ShowUnlockState(Animator& animator, UnlockState state);  // replaces a state that the animator has not begun yet
Routine TimedUnlock(Weak<Animator> animator, float realSeconds);

bool IsAnnouncedAsNew(Text mapId);  // by the remote settings
// The saved match of that map. Null if there is none that can go on, and in co-op.
std::shared_ptr<player::MapSaveDataModel> FindMatchToContinue(Text mapId);

// One map with its lock and the medals won on it (Postcard of ui/menus/maps.xml). Its object takes the map's id.
class MapButton : public Component {
public:
    COMPONENT(MapButton, Component)

    struct Showing {
        bool locked = false;
        bool showUnlock = false;
        float unlockDelay = 0;  // seconds, after `delay`
        float delay = 0;        // before anything is awarded
        const player::DailyChallengeModel* dcm = nullptr;
    };
    virtual void Init(const maps::MapDetails& map, const Showing& showing);
    void OnClick();

private:
    void OnWake() override;
    void Instance_OnLoggedIn(bool loggedIn);
    void LoadMap();
    void ShowNewBanners();
    void ShowMedals(float delay);
    void SetMedal(Animator& medal, Text difficulty, Text mode, float delay);
    Routine ShowMedal(Weak<Animator> medal, Text difficulty, Text mode, float delay);

    Weak<Image> mapImage, mapBackground;
    const Sprite *basicBackground = nullptr, *goldBackground = nullptr, *blackBackground = nullptr;
    std::vector<Weak<Object>> newBanners;
    Weak<Label> mapName, lockReason;
    Weak<Object> medals;  // difficulties, and below them modes, by name
    Weak<Object> zedadaGoldSparkles, zedadaHematiteSparkles, continueIcon;
    Weak<Animator> animator;
    Weak<Button> button;
    Weak<FacebookFriendPanel> friendPanel;
    const engine::AudioClip* medalSound = nullptr;
    Text mapId;
};

}  // namespace app

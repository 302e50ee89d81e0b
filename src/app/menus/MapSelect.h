#pragma once

#include <vector>

#include "app/Names.h"
#include "app/menus/MapPages.h"
#include "widgets/Gestures.h"

namespace maps {
class MapDetails;
}

namespace widgets {
class GenericUIToggleClickSounds;
}

namespace app {

class MapButton;
class MapPip;

bool IsReadyToOpen(const maps::MapDetails& map);  // its page has only to be shown

// The maps of one group, a page at a time (MapPages of ui/menus/maps.xml). Each win in the group before opens one more
// map, at the moment when the player sees its page.
class MapSelectTransition final : public Component {
public:
    COMPONENT(MapSelectTransition, Component)

    void SetDifficultyIndex(int index);
    void NextPage();
    void PrevPage();
    void Close();
    static void StaticClearState() { pages = {}; }  // forgets the page that he saw last

    // For development.
    void CheatUnlockAllLevels();
    void CheatLockAllLevels();

private:
    static constexpr const char* openTransitionName = "AnimationIndex";
    enum AnimationIndex { kOpening, kClosing, kTurning };

    void OnWake() override;
    void OnEnable() override;
    void TurnPage(util::FunctionRef<void()> turn);
    void UpdateMaps(AnimationIndex animationIndex);
    void ShowMaps(const std::vector<maps::MapDetails*>& selectedMaps, float medalDelay);
    void ShowGroup(int group);
    void ShowPips();
    void ResetPips();
    MapPip& GetInactivePip();  // which it activates

    static inline MapPages pages;

    std::vector<Weak<MapButton>> mapButtons;
    std::vector<Weak<Toggle>> difficultyToggles;
    std::vector<Weak<widgets::GenericUIToggleClickSounds>> genericUIToggleClickSounds;  // of those toggles
    Weak<Object> pip, pipParent;
    Weak<Animator> anim;
    Weak<Label> groupDescription, groupProgress;
    TouchGesture::GestureSettings gestureSetting;
    float unlockSpacing = 0.4f;  // seconds between two maps that open on one page
};

// Above a MapSelectTransition: opens the next screen when a map is chosen. The screen of co-op derives from this.
class MapSelectScreen : public Component {
public:
    COMPONENT(MapSelectScreen, Component)
    virtual void CloseAndTransitionToNext() { LeaveFor("DifficultySelectUI"); }
    virtual void OnBackClicked() { LeaveFor("HomeScreen"); }

protected:
    void LeaveFor(Text screenName);
};

}  // namespace app

#pragma once

#include <vector>

#include "app/Names.h"
#include "widgets/screens/HandedScreen.h"

namespace app {

class CollectionEventMilestoneItem;

// The collection event: how far the player has come, and the crate that he works towards. While a crate waits, there is
// no way out but to open it.
class CollectionEventUI final : public HandedScreen {
public:
    COMPONENT(CollectionEventUI, HandedScreen)
    static inline Text from = "MainMenu";  // or "GameEventsScreen": where it leads back to

    void Open();
    void CloseMenu();
    void OnCollect();
    void OnPlay();

private:
    void Update() override;
    void LoadMilestoneBar();
    void LoadRewardBar();
    Routine FillBar();

    Weak<Animator> themes;  // its int "Theme" dresses the screen
    Weak<Label> titleText, countdownText, collectProgressText, collectGoalText, speedBubbleText, gatheredText;
    Weak<Object> countdownGroup, eventEndedText, max, playButton, collectButton;
    std::vector<Weak<CollectionEventMilestoneItem>> milestoneItems;  // wood first, as the next
    std::vector<Weak<Object>> crateObjects;
    Weak<Image> collectProgressInnerBarImage, lastSeenInnerBarImage, currentInnerBarImage, completedInnerBarImage;
    float barFillDelay = 0.6f;       // seconds
    float barFillLerpSpeed = 0.06f;  // the share of the way that a frame goes
    bool isShowing = false;
};

}  // namespace app

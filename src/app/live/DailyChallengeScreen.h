#pragma once

#include "app/live/ChallengeView.h"
#include "app/lobby/LobbySeeker.h"
#include "widgets/screens/HandedScreen.h"

namespace app {

class LootPanel;

// One challenge of the calendar before it is played, alone or together. It does nothing until it is bound.
class DailyChallengeScreen final : public HandedScreen {
public:
    COMPONENT(DailyChallengeScreen, HandedScreen)

    void Bind(Challenge dcmToShow);
    void Play();
    void ContinueClicked();
    void CloseMenu();
    void CoopQuickMatchClicked() { StartRoutine(OnGo(true)); }
    void CoopCreateMatchClicked() { StartRoutine(OnGo(false)); }
    void CoopJoinMatchClicked();
    void CancelSearch() { seeker.Cancel(); }
    player::LootSet GetVictoryLoot() const;

private:
    void Update() override;
    void ShowSuccessor();
    Challenge SavedChallenge() const;
    void Start(Challenge challenge, bool loadSaved);
    Routine OnGo(bool quickMatch);
    WayBack WayHere() const;
    void EnableButtons(bool enable);

    Challenge dcm;
    bool locked = false;
    LobbySeeker seeker;
    Weak<ChallengeView> view;
    Weak<Label> title, date, timeRemaining, continueTxt;
    Weak<Image> titleBannerImg;
    std::vector<const Sprite*> titleBanners;  // by the type of challenge
    Weak<LootPanel> lootPanel;
    Weak<Button> playBtn, coopCreateMatchBtn, coopQuickMatchBtn;
    Weak<Object> claimedPanel, continueBtn, regularButtons, coopButtons, lookingForGame;
};

}  // namespace app

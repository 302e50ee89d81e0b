#pragma once

#include <optional>
#include <vector>

#include "app/Names.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/ScreenTransition.h"

// Where a new tower or hero is presented. None of these writes the profile.
namespace app {

class UnlockTowerButton;

// The step of a rank-up at which the player picks one tower of a set.
class TowerUnlockScreen final : public ScreenTransition {
public:
    COMPONENT(TowerUnlockScreen, ScreenTransition)

    void SetUpTowers(Text towerSet, const std::vector<Text>& candidates);  // at least one
    void SelectTower(UnlockTowerButton& button);
    Text SelectedTower() const;

private:
    void OnUnlockTower();
    Routine UnlockedTower();

    Weak<Object> towerButton;
    Weak<Button> unlock;
    Weak<Label> title, towerName, towerInfo;
    float towerUnlockDelay = 2;

    std::vector<Weak<UnlockTowerButton>> towerButtons;
    Weak<UnlockTowerButton> selectedButton;
    bool towerUnlocked = false;
};

// A hero steps forward. His scene, his id with "UnlockUI", holds one screen of each of the two kinds below.
class HeroEntrance : public ScreenTransition {
public:
    COMPONENT(HeroEntrance, ScreenTransition)
    virtual void Present(Text heroId);  // it opens, and is gone when it has closed

private:
    Weak<Label> heroName, heroShortDescription;
};

// As a step of a rank-up.
class HeroUnlockScreen final : public HeroEntrance {
public:
    COMPONENT(HeroUnlockScreen, HeroEntrance)
    void Present(Text heroId) override;
};

// Holds the place of that step among the others.
class HeroUnlockScreenLoader final : public Component {
public:
    COMPONENT(HeroUnlockScreenLoader, Component)
    HeroUnlockScreen* StartLoading(Text heroId);  // open; null for a hero without a scene
};

// When he has been bought.
class HeroPurchaseSplash final : public HeroEntrance {
public:
    COMPONENT(HeroPurchaseSplash, HeroEntrance)
    static void ShowHeroSplash(Text heroId);  // nothing for a hero without a scene
    void Present(Text heroId) override;

private:
    void Update() override;
    void Dismiss();

    std::optional<Frame::EscapeLock> escapeLock;
};

// Return or Escape went down in this frame, and no popup has taken it.
bool WasKeyToGoOnPressed();

}  // namespace app

#pragma once

#include "app/hud/PowersMenu.h"

namespace engine {
class ToggleGroup;
}
namespace models {
class TowerModel;
}

// The ready-made towers that the player holds: a group for each family below the powers, and a list of the ticked one.
namespace app {

class StandardInstaTowerGroupButton;

// Whether x is listed before y: the highest tier first, then the most beside it, then by the main path and the side
// path.
bool TowerComp(const models::TowerModel& x, const models::TowerModel& y);

class StandardInstaTowerButton final : public StandardPowerButton {
public:
    COMPONENT(StandardInstaTowerButton, StandardPowerButton)

    void SetPower(util::Ref<models::PowerModel> power) override;
    bool HasInventory() const;  // the match's rules allow one more of its tower
    bool IsAvailable() const override { return HasInventory() && !ModeDisabled(); }
    int GetUseCount() const override;
    void OnPointerClick(const engine::PointerEvent&) override {}

private:
    void DoubleClickedPowerButton() override {}  // insta towers are not for sale
    void PowerButtonDown() override;
    bool IsLocked() const override { return !IsAvailable(); }

    Weak<Label> tiers;
    Weak<Image> bg;
};

class InstaTowersMenu final : public RatioObject {
public:
    COMPONENT(InstaTowersMenu, RatioObject)
    static inline Weak<InstaTowersMenu> instaTowersInstance;
    InstaTowersMenu();
    ~InstaTowersMenu() override;

    void Init() override { instaTowersInstance = this; }
    void LoadPowers();                                   // when a match has been made
    void Show(models::TowerModel* baseTower = nullptr);  // none: the last one again
    void Hide();
    bool showing = false;
    void InstaQuantityChanged();

    // For the input manager. By the tower, not its button: the answer may come when the button shows another.
    bool InsideMenuRect(Vector2 pixel) const;
    static void InstaUseSuccess(const models::TowerModel& tower);
    static void InstaUseDone(const models::TowerModel& tower);  // the match's answer, as the next
    static void InstaUseFailed(const models::TowerModel& tower);

private:
    void Update() override;
    void RebuildPowers();
    void FitToButtons();

    ButtonPool pool_;
    Weak<Animator> animator;
    Weak<engine::ScrollView> swipe;
    Weak<Label> title;
    float tallest = 0;
    util::Ref<models::TowerModel> baseTowerModel;
    bool rebuildTowerSet = false;
};

class InstaTowerGroupMenu final : public RatioObject {
public:
    COMPONENT(InstaTowerGroupMenu, RatioObject)
    static inline Weak<InstaTowerGroupMenu> instance;

    void Init() override { instance = this; }
    void LoadInstaTowerGroups();  // when a match has been made
    void DestroyGroups();         // when it is cleared
    void ClearSelection();
    void OnSelectedInstaTowerChanged();

private:
    void Update() override;
    void InstaQuantityChanged();
    void CreateInstaTowerGroups();  // those that are missing
    void CheckInventory();

    Weak<Object> instaTowerGroupButtons, groupTemplate, heading;
    Weak<engine::ToggleGroup> toggleGroup;
    std::vector<Weak<StandardInstaTowerGroupButton>> allButtons;
    bool needsToCreateBtns = false;
    std::vector<util::Connection> listening_;  // for as long as the match
};

}  // namespace app

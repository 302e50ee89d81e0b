/*
 * Splits a shelf of powers into three layers: PowerButton decides whether its power can be used
 * and reacts to presses, StandardPowerButton draws it with icon, count and highlight, and
 * PowersMenu pools the buttons, holds the selection and shows a placement in progress. The buttons
 * reach the menu through its static instance.
 */
#pragma once

#include "app/hud/ShelfButton.h"
#include "engine/draw/Color.h"
#include "util/Ref.h"
#include "widgets/screens/Ratio.h"

namespace engine {
class ScrollView;
}
namespace models {
class PowerModel;
}

namespace app {

class PowerButton : public ShelfButton {
public:
    COMPONENT(PowerButton, ShelfButton)
    PowerButton();
    // Defined in the .cpp, where PowerModel is a complete type for the Ref member.
    ~PowerButton() override;

    virtual void SetPower(util::Ref<models::PowerModel> power);
    models::PowerModel* GetPower() const;
    bool ModeDisabled() const;
    bool RoundDisabled() const;
    // Asks for the mode and the round as well as the player, so it can be false for a power that
    // HasAPowerToUse counts.
    virtual bool IsAvailable() const;

    bool ButtonActivated() override;
    virtual void StartDragging() = 0;
    virtual void StopDragging() = 0;
    virtual void Highlight() = 0;
    virtual void StopHighlight() = 0;
    virtual Image& GetIcon() const = 0;

protected:
    virtual void PowerButtonDown() = 0;
    virtual void DoubleClickedPowerButton() = 0;  // or held it down
    virtual void UpdateIcon() = 0;
    virtual void UpdatePowerDisplay() = 0;

    // Null until SetPower; the checks above read it without a test.
    util::Ref<models::PowerModel> powerModel;

private:
    void Update() override;
    void Select() override;
    // The flag is ignored: both of its values end in the same call.
    void ShowDetails(bool) override { DoubleClickedPowerButton(); }
};

class StandardPowerButton : public PowerButton {
public:
    COMPONENT(StandardPowerButton, PowerButton)

    void StartDragging() override;
    void StopDragging() override;
    void Highlight() override;
    void StopHighlight() override;
    Image& GetIcon() const override;
    virtual int GetUseCount() const;

protected:
    void DoubleClickedPowerButton() override;
    void PowerButtonDown() override;
    void UpdateIcon() override;
    void UpdatePowerDisplay() override;
    // Looks at mode and round but not at the count, so a power with none left isn't greyed for
    // that.
    virtual bool IsLocked() const { return ModeDisabled() || RoundDisabled(); }

private:
    Weak<Image> icon, selectedHighlight;
    Weak<CountBadge> powerCountIcon;
    engine::Color lockedColor = engine::Color::black, highlightColor, invalidHighlightColor;
};

// Every power of the match with the number that the player holds, and below them his insta towers.
class PowersMenu final : public RatioObject {
public:
    COMPONENT(PowersMenu, RatioObject)
    static inline Weak<PowersMenu> instance;

    void Init() override;
    void LoadPowers();  // when a match has been made
    void Open();        // these two through RightMenu
    void Close();
    bool open = false;

    std::vector<PowerButton*> Buttons() const { return pool_.InUse<PowerButton>(); }
    PowerButton* SelectedButton() const { return selectedButton.Get(); }
    void Select(PowerButton* button);
    // Only raises the flag; Update moves the list over the next frames, until it arrives or the
    // player drags it.
    void ShowInstaVezados() { scrollingToInstaVezados = true; }

    // For the input manager. Points are in pixels.
    void StartPowerPlacement(PowerButton& button);
    void UpdatePowerPlacer(Vector2 point, bool canPlace);
    void EndPowerPlacement();
    bool InsideMenuRect(Vector2 point) const;
    // By the power, not its button: the answer may come when the button shows another.
    static void PowerUseSuccess(const models::PowerModel& power);
    static void PowerUseDone(const models::PowerModel& power);  // the match's answer, as the next
    static void PowerUseFailed(const models::PowerModel& power);

private:
    void OnWake() override;
    void Update() override;
    void SetRect(const Object& shape);
    void RebuildPowers();
    void MenuScrolled();
    void OnSceneHit();
    bool HasAPowerToUse() const;
    // Follows showingLargeButton, which SetRect sets and which stays true where SetRect doesn't
    // run.
    Weak<Button> GetMorePowersButton() const { return showingLargeButton ? getMorePowersLarge : getMorePowersSmall; }
    void UpdateShowInstaVezadosButton();
    float InstaSectionOffset() const;

    ButtonPool pool_;
    Weak<Animator> animator;  // that brings it out
    Weak<engine::ScrollView> scrollRect;
    Weak<Button> getMorePowersLarge, getMorePowersSmall;
    Weak<Object> showInstaVezadosButton, showInstaVezadosButtonSmall, iphoneXRect;
    Weak<Image> powerIcon;
    engine::Color refusedColor;
    Weak<PowerButton> selectedButton;
    bool scrollingToInstaVezados = false, showingLargeButton = true;
};

}  // namespace app

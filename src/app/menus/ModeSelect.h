#pragma once

#include "app/Names.h"

// From the choice of a map to the launch. The templates are in ui/menus/modes.xml.
namespace app {

// Co-op has screens of its own that derive from these two.
class DifficultySelectScreen : public Component {
public:
    COMPONENT(DifficultySelectScreen, Component)
    void OnEasyClicked() { Choose("Easy"); }
    void OnMediumClicked() { Choose("Medium"); }
    void OnHardClicked() { Choose("Hard"); }
    virtual void CloseAndTransitionToNext();
    virtual void OnBackClicked();

private:
    void Choose(Text difficulty);
};

// Shows the modes of the difficulty that is chosen.
class ModeScreen : public Component {
public:
    COMPONENT(ModeScreen, Component)
    virtual void OnModeSelected();  // the mode is already in Context().choice
    virtual void OnBackClicked();

    // For development.
    void DebugUnlockModes();
    void DebugLockModes();

protected:
    void OnWake() override;

private:
    Weak<Object> easyModes, mediumModes, hardModes;
    Weak<Image> medal;
    const Sprite *easyMedal = nullptr, *mediumMedal = nullptr, *hardMedal = nullptr;
};

// Locked until its `unlockMode` is won on this map and difficulty. Below a ModeScreen.
class ModeButton final : public Component {
public:
    COMPONENT(ModeButton, Component)
    void ButtonClicked();
    // Applies to all buttons below, except locked modes.
    static void SetNestedInteractable(const Object& toGetFrom, bool flag);

    Text modeType;

private:
    enum class State { unknown, locked, unlocked };

    void OnEnable() override { currentState = State::unknown; }
    void Update() override;
    bool IsLocked() const;
    void Lock();
    void Unlock();
    void DisplayUnlockAnimation();
    void ShowMedal();
    ModeScreen& Screen() const { return *GetObject().FindAbove<ModeScreen>(); }
    void AskBeforeOverriding();
    void OverrideSavedGame();
    void CancelOverride();
    void Launch();

    Text unlockMode;
    float unlockDelay = 0;
    Weak<Button> button;
    Weak<Animator> animator;
    Weak<Label> lockReason;
    Weak<Object> medal;  // with an animator, "Image" and, for a win in one sitting, perhaps "Image2"
    const engine::AudioClip* medalSound = nullptr;
    State currentState = State::unknown;
};

}  // namespace app

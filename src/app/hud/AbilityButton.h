#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/Names.h"
#include "bridge/handles/AbilityToSimulation.h"
#include "engine/draw/Color.h"
#include "engine/ui/Pointer.h"

namespace app {

// Fires an ability, and shows how long it still needs.
class AbilityButton : public Component, public engine::HoverHandler {
public:
    COMPONENT(AbilityButton, Component)
    using Ability = bridge::AbilityToSimulation;

    static bool IsListed(const Ability& ability);  // it is one that gets a button
    static bool IsAnyTipShown() { return shownTip_ && shownTip_->IsActive(); }

    virtual const Ability* GetAbility() const { return ability ? &*ability : nullptr; }
    // Without one, or with another player's, nothing is to be seen.
    virtual void SetAbility(const Ability* handle, int ownerId);
    virtual void UpdateButton();
    void OnClick();
    std::string Press();  // as a click does; gives why it came to nothing, in a log's words

    void OnPointerEnter() override { ShowTip(true); }
    void OnPointerExit() override { ShowTip(false); }

private:
    void Update() override { UpdateButton(); }
    void OnDisable() override { ShowTip(false); }
    void ShowTip(bool isHovered);
    void CheckEnabled(const Ability& shown);
    void CheckCooldown(const Ability& shown);
    virtual void PutLast() {}  // before the shown ability is used
    static std::string CheckAndActivateAbility(Ability pressed);

    static inline Weak<Object> shownTip_;

    std::optional<Ability> ability;
    bool isUsable_ = false;  // by the local player

    Weak<Button> button;
    Weak<Image> icon, cooldownFade, disabledImage;
    Weak<Object> activeEffect, infoPanel;
    Weak<Label> infoTitle, infoDescription;
    engine::Color cooldownColor;  // of the icon
    const engine::AudioClip* readySound = nullptr;
};

// One button for all abilities of a kind, with the number of those that are ready.
class StackedAbilityButton final : public AbilityButton {
public:
    COMPONENT(StackedAbilityButton, AbilityButton)

    const Ability* GetAbility() const override;  // the first that is ready, else the next to be
    void SetAbility(const Ability* handle, int ownerId) override;
    void AddAbility(const Ability& handle, int ownerId);
    int GetReadyCount() const;
    void UpdateButton() override;

private:
    void PutLast() override;
    static bool SortByCooldown(const Ability& a, const Ability& b);

    std::vector<Ability> abilities;

    Weak<Label> abilityCount;
    Weak<Object> abilityCountContainer;
};

}  // namespace app

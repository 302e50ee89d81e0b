#pragma once

#include "bridge/handles/Selectable.h"
#include "models/game/CustomInputData.h"

namespace models {
class AbilityModel;
}

namespace bridge {

class TowerToSimulation;

// One ability of a tower. A value, made anew for each request. Of an ability that is gone, all is false, 0 or nothing.
class AbilityToSimulation {
public:
    AbilityToSimulation(Link ability, int towerId);

    Ref<AbilityModel> model;  // as it was when the handle was made
    int id() const { return ability_.Id(); }
    std::shared_ptr<TowerToSimulation> Tower() const;

    bool IsReady() const;
    bool IsActive() const;
    bool IsEnabled() const;
    bool ShowInAbilityMenu() const;
    bool CanUseAbility() const;
    float CooldownRemaining() const;  // seconds, as the next
    float CooldownTotal() const;
    int FrameAdded() const;

    // What the player has to choose before it is activated; null and nothing for most.
    Text GetCustomInputClass() const;
    AbilityInputData GetCustomInputData() const;

    void Pressed() const;  // its button: some answer with a sound, on this peer alone
    void Activate() const;
    void ApplyCustomInputData(const CustomInputAnswer& data) const;  // and then activates it

    // On this peer alone, so not in a running co-op match.
    void ResetCooldown() const;
    void Reset() const;

private:
    Link ability_;
    int towerId_;
};

}  // namespace bridge

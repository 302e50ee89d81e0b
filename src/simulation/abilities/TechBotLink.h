#pragma once

#include "models/abilities/OtherTowerAbilityModels.h"
#include "simulation/abilities/Ability.h"
#include "simulation/show/Marker.h"

namespace simulation {

class DisplayBehavior;
class SelectableObject;

// Ties its tower, a bot, to another tower of the same player. The bot turns towards it and activates its abilities as
// soon as they are ready.
class TechBotLink final : public AbilityBehavior {
public:
    RUNS(TechBotLink, AbilityBehavior, TechBotLinkModel)

    Tower* LinkedTower() const;
    void LinkTower(Tower& other);
    void UnlinkTower();
    void SetRotation(float degrees);  // of the part that turns

    void Activate() override;
    void Pressed() override;
    bool CanUseAbility() const override;
    bool ShowInAbilityMenu() const override { return !IsLinked(); }
    CustomUIData GetCustomUIData() const override;
    void PerformCustomUIAction() override { UnlinkTower(); }
    Text GetCustomInputClass() const override { return "TechBotInput"; }
    AbilityInputData GetCustomInputData() const override;
    void ApplyCustomInputData(const CustomInputAnswer& data) override;

    void OnInitialise();
    void OnDestroy();
    void State(MatchState& state);

private:
    bool IsLinked() const { return linkedTower_.WasSet(); }
    bool IsEligible(const Tower& other) const;  // but perhaps taken, or without use
    bool IsTowerAlreadyLinked(const Tower& other) const;
    static bool IsUsed(const Ability& other);
    static bool DoesTowerHaveValidAbilities(Tower& other);
    bool IsBanned(Tower& other) const;

    void OnTowerOwnerReassigned() override;
    void Step(int elapsed) override;
    void ActivateAbilities(Tower& linked);
    DisplayBehavior* GetRotatingDisplay() const { return entity->GetDisplayBehavior(); }
    void SetAnimation(int state);
    bool IsTravelDisplayInPostLifetime() const { return travelDisplayPostLifetimeCurrent_ >= 0; }
    void UpdateTravelEffect();
    void DestroyTravelDisplay();

    // While one of the two is selected, a line of dots leads from one to the other. On this peer only.
    void UpdateConnectedDisplay(SelectableObject* selected);
    void PlotPointsToLinkedTower();
    void RemoveDisplays();

    Handle<Tower> linkedTower_;
    Array<int> linkedTowerTiers_;  // after an upgrade the bot shows that it links anew
    Handle<Entity> travelDisplay_;
    int travelDisplayPostLifetimeCurrent_ = -1;  // ticks that it stays once it has arrived; -1 before
    Marker linkedTowerDisplay_;
    SizedList<Marker> lineDotDisplays_;
};

}  // namespace simulation

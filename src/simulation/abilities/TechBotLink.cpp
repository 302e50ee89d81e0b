/*
 * Links a bot to one tower and fires that tower's abilities for it. A choice of the player reaches
 * LinkTower through ApplyCustomInputData, which starts the steps; Step then turns the bot,
 * activates what is ready and moves the travel effect, and stops itself once the link is gone.
 * linkedTower_ tells three states apart: not set, set with a living tower, and set with a tower
 * that has vanished, which Step answers by unlinking. The dots and the marker follow the selection
 * instead, through a listener that OnInitialise adds and OnDestroy removes.
 */
#include "simulation/abilities/TechBotLink.h"

#include <algorithm>
#include <cmath>

#include "models/towers/TowerLifeModels.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/AudioManager.h"
#include "simulation/show/Effects.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/TowerManager.h"

namespace simulation {

SIMULATION_CLASS(TechBotLink)

// ---- life -----------------------------------------------------------------------------------------------------------

// The part that turns is shown on the ability's own entity.
void TechBotLink::OnInitialise() {
    TransformBehavior* own = entity->GetTransformBehavior();
    // An entity that has a transform already keeps it; SetRotation relies on there being one.
    TransformBehavior& transform = own ? *own : entity->AddBehavior<TransformBehavior>();
    transform.SetParent(&tower->Transform());
    transform.SetPosition(tower->Position());
    transform.rotation = tower->Rotation();
    Sim().OnSelectionChanged.Add<&TechBotLink::UpdateConnectedDisplay>(this);
    ListenToOwner();
}

// The bot and its tower may belong to different players now.
void TechBotLink::OnTowerOwnerReassigned() {
    UnlinkTower();
    DestroyTravelDisplay();
}

void TechBotLink::OnDestroy() {
    Sim().OnSelectionChanged.Remove<&TechBotLink::UpdateConnectedDisplay>(this);
    RemoveDisplays();
    linkedTower_ = nullptr;
    DestroyTravelDisplay();
    Sim().AbilitiesChanged();
}

void TechBotLink::State(MatchState& state) {
    state.Add("linkedTower", linkedTower_);
    state.Add("travelDisplayPostLifetimeCurrent", travelDisplayPostLifetimeCurrent_);
}

void TechBotLink::SetRotation(float degrees) { entity->GetTransformBehavior()->rotation = degrees; }

void TechBotLink::SetAnimation(int state) {
    if (DisplayBehavior* turning = GetRotatingDisplay()) turning->node.SetAnimationState(state);
}

// ---- choosing a tower -----------------------------------------------------------------------------------------------

// Those that need a choice of the player are left to him, and those that go off by themselves need no bot.
bool TechBotLink::IsUsed(const Ability& other) {
    static const Array<Text> abilityBanList{"Redeploy", "Overclock"};
    return !abilityBanList.Contains(other.Definition().displayName) && !other.GetCustomInputClass() &&
           !other.Definition().IsPassive();
}

bool TechBotLink::DoesTowerHaveValidAbilities(Tower& other) {
    return other.entity->ForEachBehaviorInDependants<Ability>([](Ability& ability) { return IsUsed(ability); });
}

bool TechBotLink::IsTowerAlreadyLinked(const Tower& other) const {
    for (const TechBotLink& bot : Factory().GetUncast<TechBotLink>())
        if (&bot != this && bot.LinkedTower() == &other) return true;
    return false;
}

bool TechBotLink::IsEligible(const Tower& other) const {
    static const Text bot = "TechBot";
    return other.owner == tower->owner && other.Definition().baseId != bot &&
           !other.Definition().GetChild<TowerExpireModel>();
}

bool TechBotLink::IsBanned(Tower& other) const {
    return !IsEligible(other) || IsTowerAlreadyLinked(other) || !DoesTowerHaveValidAbilities(other);
}

void TechBotLink::Pressed() {
    Sim().audioManager->PlaySound(
        {.assetId = Definition().activateSound, .groupId = "TechBotClickedSounds", .groupLimit = 1});
}

bool TechBotLink::CanUseAbility() const {
    for (Tower& other : Factory().GetUncast<Tower>())
        if (!IsBanned(other)) return true;
    return false;
}

AbilityInputData TechBotLink::GetCustomInputData() const {
    TechBotCIData data{.validTargetImgId = Definition().selectionObjectPath,
                       .baseHelperMsg = "Select a tower to link",
                       .alreadyLinkedMsg = "Tower is already linked",
                       .noAbilityMsg = "Tower must have an ability",
                       .cantLinkMsg = "Cannot link to this tower"};
    for (Tower& other : Factory().GetUncast<Tower>()) {
        if (!IsEligible(other)) continue;
        // The order decides for a tower to which two lists apply: one that another bot holds goes
        // to the taken ones even if it has no ability to use.
        auto& list = IsTowerAlreadyLinked(other)          ? data.alreadylinkedIds
                     : DoesTowerHaveValidAbilities(other) ? data.validTowerIds
                                                          : data.noAbilityIds;
        list.push_back(other.Id);
    }
    return data;
}

// The choice was made some ticks ago.
void TechBotLink::ApplyCustomInputData(const CustomInputAnswer& data) {
    const int* id = std::get_if<int>(&data);
    if (!id) return;
    Tower* other = Sim().towerManager->GetTowerById(*id);
    if (other && !IsBanned(*other)) LinkTower(*other);
    Sim().AbilitiesChanged();
}

// Plays the sound and no more: the link is made in ApplyCustomInputData and the work is done in
// Step.
void TechBotLink::Activate() {
    Sim().audioManager->PlaySound(
        {.assetId = Definition().confirmSound, .groupId = "TechBotConfirmedSounds", .groupLimit = 1});
}

CustomUIData TechBotLink::GetCustomUIData() const {
    if (!IsLinked()) return {};
    return ActionButtonUI{.buttonText = "Unlink"};
}

// ---- the link -------------------------------------------------------------------------------------------------------

Tower* TechBotLink::LinkedTower() const { return linkedTower_.Get(); }

// Also called by Step for the tower that is linked already, when its tiers have changed. The tiers
// are then stored anew, which keeps Step from linking again on the next tick.
void TechBotLink::LinkTower(Tower& other) {
    linkedTower_ = &other;
    linkedTowerTiers_ = other.Definition().tiers;
    SetAnimation(0);  // only then a lower state takes its place
    SetAnimation(Definition().linkAnimationState);
    StartSteps();
    UpdateConnectedDisplay(Sim().SelectedObj());  // in a shared match the choice comes after the bot is selected again
    Sim().AbilitiesChanged();
    Sim().CustomUIChanged(*tower);
}

void TechBotLink::UnlinkTower() {
    // Without a link the animation is left alone, since OnTowerOwnerReassigned calls this for
    // unlinked bots too.
    if (IsLinked()) SetAnimation(Definition().idleAnimationState);
    linkedTower_ = nullptr;
    RemoveDisplays();
    Sim().AbilitiesChanged();
    Sim().CustomUIChanged(*tower);
}

static Vector3 WhereItIs(Tower& tower) {
    // For a tower with an air unit the unit's position counts, so the bot and the travel effect
    // follow the unit rather than the tower's own position.
    const AirUnit* airUnit = AirUnit::Of(tower);
    return airUnit ? airUnit->Position() : tower.Position();
}

void TechBotLink::Step(int) {
    Tower* linked = linkedTower_.Get();
    if (IsLinked() && !linked) {
        UnlinkTower();
    } else if (linked) {
        if (!std::ranges::equal(linkedTowerTiers_, linked->Definition().tiers)) LinkTower(*linked);
        SetRotation((WhereItIs(*linked) - tower->Position()).Rotation());
        ActivateAbilities(*linked);
        // An ability of the linked tower may have destroyed this bot; nothing below may run on it
        // then.
        if (IsDestroyed()) return;
    }
    UpdateTravelEffect();
    // Comes last, so that UpdateTravelEffect has run once more without a link and has removed the
    // effect; with the steps stopped it would stay where it is.
    if (!IsLinked()) StopSteps();
}

void TechBotLink::ActivateAbilities(Tower& linked) {
    // Gathered first and activated afterwards, because an activation can add or remove behaviors
    // while the walk over them is still going on.
    const ScratchList<Ability*> linkedAbilities;
    linked.entity->ForEachBehaviorInDependants<Ability>([&](Ability& other) {
        if (IsUsed(other)) linkedAbilities->Add(&other);
    });
    for (Ability* other : *linkedAbilities) {
        if (IsDestroyed()) return;
        if (other->IsDestroyed() || !other->IsReady(false) || !other->CanUseAbility()) continue;
        other->Activate(false);
        SetAnimation(Definition().activateAnimationState);
        if (const EffectModel* effect = Definition().activatedTowerAbilityEffectModel.Get())
            Sim().SpawnEffect(EffectAt(*effect, tower->Position()));
        // One travel effect at a time: if several abilities go off in the same tick, the last
        // one's effect remains. Destroying also resets the countdown for the new one.
        DestroyTravelDisplay();
        if (const EffectModel* effect = Definition().travelEffectModel.Get())
            travelDisplay_ = Sim().SpawnEffect(EffectAt(*effect, tower->Position()));
    }
}

// ---- the effect that goes along it ----------------------------------------------------------------------------------

void TechBotLink::UpdateTravelEffect() {
    static constexpr int kTravelDisplayPostLifetime = 12;  // ticks
    Entity* travelling = travelDisplay_.Get();
    Tower* linked = linkedTower_.Get();
    if (!travelling || !linked) return DestroyTravelDisplay();

    TransformBehavior& transform = *travelling->GetTransformBehavior();
    const Vector2 at = transform.Position().ToVector2();
    const Vector2 target = WhereItIs(*linked).ToVector2();
    const float step = PerSecondToPerTick(Definition().travelEffectSpeed);
    Vector2 next = target;
    // The effect moves by step each tick until it is nearer than that. That tick puts it on the
    // target and sets the countdown to 12; the following ones count 11, 10 and so on while it
    // stays with the tower, and the twelfth reaches 0 and destroys it.
    if (!IsTravelDisplayInPostLifetime()) {
        if (at.DistanceSquared(target) < step * step) travelDisplayPostLifetimeCurrent_ = kTravelDisplayPostLifetime;
        else next = at + (target - at).Normalized() * step;
    } else if (--travelDisplayPostLifetimeCurrent_ == 0) {
        return DestroyTravelDisplay();
    }
    transform.SetPosition({next.x, next.y, transform.Position().z});
}

void TechBotLink::DestroyTravelDisplay() {
    if (Entity* travelling = travelDisplay_.Get()) travelling->Destroy();
    travelDisplay_ = nullptr;
    // Not 0, which IsTravelDisplayInPostLifetime takes for a countdown that is running.
    travelDisplayPostLifetimeCurrent_ = -1;
}

// ---- what the player sees of it -------------------------------------------------------------------------------------

void TechBotLink::UpdateConnectedDisplay(SelectableObject* selected) {
    Tower* linked = linkedTower_.Get();
    if (!linked || (selected != tower && selected != linked)) return RemoveDisplays();
    if (selected == tower) linkedTowerDisplay_.Show(Sim(), Definition().selectionObjectPath, linked->Position());
    else linkedTowerDisplay_.Hide();
    PlotPointsToLinkedTower();
}

void TechBotLink::PlotPointsToLinkedTower() {
    // Dots that exist are kept, so moving the selection from one of the two to the other does not
    // draw them again. After RemoveDisplays the list is empty and they are placed anew.
    if (!lineDotDisplays_.IsEmpty()) return;
    const TechBotLinkModel& m = Definition();
    const Vector3 from = tower->Position();
    const Vector3 way = linkedTower_->Position() - from;
    const float length = way.Magnitude() - 2 * m.lineDotOffset;
    // Makes sure that count is at least 1, so there is no division by zero below.
    if (length < m.lineDotSpacing || m.lineDotSpacing <= 0) return;
    const int count = FloorToInt(length / m.lineDotSpacing);
    // Runs up to count itself, so there is a dot at both ends and the spacing is stretched to fit.
    // With towers 105 apart, an offset of 10 and a spacing of 16, length is 85 and count 5: six
    // dots, 17 apart, from 10 to 95.
    for (int i = 0; i <= count; ++i) {
        const Vector3 dot =
            from + way.Normalized() * (length * static_cast<float>(i) / static_cast<float>(count) + m.lineDotOffset);
        lineDotDisplays_.Add(Marker());
        lineDotDisplays_.Last().Show(Sim(), m.lineDisplayPath, {dot.x, dot.y, 2});
    }
}

void TechBotLink::RemoveDisplays() {
    for (Marker& dot : lineDotDisplays_) dot.Hide();
    lineDotDisplays_.Clear();
    linkedTowerDisplay_.Hide();
}

}  // namespace simulation

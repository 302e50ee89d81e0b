// What behaviours ask the match to show, what the player has selected, and help in development.
#include "models/game/GameModel.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/match/InputAction.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/rules/CandyEventManager.h"
#include "simulation/show/EffectLimitManager.h"
#include "simulation/show/Mesh.h"
#include "simulation/show/Requests.h"
#include "simulation/space/Attachments.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/SpecialEmissions.h"

namespace simulation {

// ---- effects --------------------------------------------------------------------------------------------------------

// It belongs to a moment, a puff of dust or a splash, and not to something that stays.
static bool IsPassing(const EffectRequest& effect) {
    constexpr float kLongestMoment = 30;  // seconds
    // A lifespan of zero or less sets no end by age. With destroyOnTransformDestroy set, the
    // lifespan counts here only when alwaysUseAge is set as well.
    const bool endsByAge = effect.lifespan > 0 && (!effect.destroyOnTransformDestroy || effect.alwaysUseAge);
    return effect.throwawayEffect || (endsByAge && effect.lifespan <= kLongestMoment);
}

Entity* Simulation::SpawnEffect(const EffectRequest& effect) {
    // While a match is restored, an effect that would soon be over is dropped, but a lasting one
    // is still built. One with a lifespan of 2 seconds and no tie to a transform is skipped, one
    // of 60 seconds is made. Callers must expect nullptr.
    if (effect.asset.View().empty() || (isRestoring && IsPassing(effect))) return nullptr;
    // These become a plain request and never an entity, so there is nothing to hand back. Limits,
    // animation and following, all handled further down, do not apply to them.
    if (effect.throwawayEffect) {
        AddRequest(throwawayEffects, {effect.asset, effect.position, effect.rotation, effect.scale});
        return nullptr;
    }
    const bool isTied = effect.transform && effect.destroyOnTransformDestroy;
    // This comes before the limit is touched, so an effect that is not made takes up no place in
    // the count.
    if (isTied && effect.transform->IsDestroyed()) return nullptr;
    if (effect.limit != EffectRequest::kNoLimit) {
        // An effect is counted only after the manager has let it through, so a refused one leaves
        // the limit and the count as they were.
        if (!effectLimitManager->CanPlayEffect(effect.asset)) return nullptr;
        effectLimitManager->SetLimit(effect.asset, effect.limit);
        effectLimitManager->AddEffect(effect.asset);
    }
    // What is followed is the transform behaviour found from the entity upwards, which need not be
    // effect.transform itself. If there is none, the position and rotation of the request are used
    // and nothing is followed.
    TransformBehavior* followed = effect.transform ? effect.transform->entity->GetTransformBehaviorInParent() : nullptr;

    Entity& entity = factory.Create<Entity>();
    auto& transform = entity.AddBehavior<TransformBehavior>();
    // The start is copied from the followed transform here; the Follow behaviours added at the end
    // are what keep the effect with it afterwards.
    transform.SetPosition(followed && effect.followTransformPosition ? followed->Position() : effect.position);
    transform.rotation = followed && effect.followTransformRotation ? followed->rotation : effect.rotation;
    transform.scale = {effect.scale, effect.scale, effect.scale};
    DisplayNode& node = entity.AddBehavior<DisplayBehavior>().node;
    node.isFullscreen = effect.isFullscreen;
    node.SetObjectId(effect.asset);
    // -1 stands for no choice and leaves the node in the state it has.
    if (effect.animationState != -1) node.SetAnimationState(effect.animationState);
    node.animationSpeed = effect.animationSpeed;
    if (effect.scaleTime > 0) {
        node.scaleTime = effect.scaleTime;
        node.minScale = effect.minScale;
        node.maxScale = effect.maxScale;
    }

    // The end is tied to the transform named in the request, and not to the one that is followed.
    if (isTied) entity.AddBehavior<DestroyOnTransformDestroy>().Watch(*effect.transform);
    // A tied effect ignores its lifespan unless alwaysUseAge is set; then whichever end comes
    // first counts. An effect that is neither tied nor given a lifespan stays until something else
    // destroys it, so its caller has to keep the returned entity.
    if (effect.lifespan > 0 && (!isTied || effect.alwaysUseAge)) {
        entity.AddBehavior<AgeingDestroy>().EndAfter(SecondsToTicks(effect.lifespan), effect.useRoundTime);
    }
    if (followed && effect.followTransformPosition) entity.AddBehavior<FollowTransformPosition>().Follow(followed);
    if (followed && effect.followTransformRotation) entity.AddBehavior<FollowTransformRotation>().Follow(followed);
    return &entity;
}

// Unlike SpawnEffect this sets an age in every case and returns nothing, so the text cannot be
// moved or ended by the caller. It is not held back while a match is restored either.
void Simulation::CreateTextEffect(Vector3 position, Text asset, float lifespan, Text text, bool notLocalized) {
    Entity& entity = factory.Create<Entity>();
    entity.AddBehavior<TransformBehavior>().SetPosition(position);
    TextDisplayNode& node = entity.AddBehavior<TextDisplayBehavior>().node;
    node.text = text;
    node.SetObjectId(asset);
    node.notLocalized = notLocalized;
    entity.AddBehavior<AgeingDestroy>().EndAfter(SecondsToTicks(lifespan));
}

std::vector<Mesh> Simulation::GetRangeMeshes(const Tower& tower) const {
    // The eye is raised along z by the height of the throw marker, so the range is measured from
    // there and not from the foot of the tower.
    const Vector3 eye = tower.Position() + Vector3(0, 0, tower.Definition().GetPrimaryWeaponThrowMarkerHeight());
    return GetInputManager(tower.owner).GetRangeMeshes(tower.Definition(), eye, true);
}

// ---- selection ------------------------------------------------------------------------------------------------------

SelectableObject* Simulation::GetSelection(Vector2 at, float selectionRadius) const {
    return map->GetSelection(at, selectionRadius);
}
SelectableObject* Simulation::SelectedObj() const { return selectedObj_.Get(); }

void Simulation::SelectionChanged(SelectableObject* selected) {
    // Stored before the event is raised, so that a listener that asks SelectedObj() already gets
    // the new selection.
    selectedObj_ = selected;
    OnSelectionChanged.Raise(selected);
}

// ---- players --------------------------------------------------------------------------------------------------------

void Simulation::SetCursor(float x, float y, bool cursorActive, bool ignoreCursor, int inputIndex) {
    GetInputManager(inputIndex).SetCursor(x, y, cursorActive, ignoreCursor);
}

void Simulation::SetValidCoopAreas(std::vector<int> areas, int inputIndex) {
    // A new list is made for each call and is const from then on. Whoever still holds the former
    // pointer keeps an unchanged list.
    GetInputManager(inputIndex).validCoopAreas = std::make_shared<const std::vector<int>>(std::move(areas));
}

Xp Simulation::DrainXp(int inputIndex) {
    Xp drained = GetInputManager(inputIndex).xp.Drain();
    // Told only after the XP has been taken out, so the host does not read the amount from before.
    host.XpChanged();
    return drained;
}

void Simulation::SellTower(Tower& tower, int inputId) {
    // The sale is queued for the next tick: asked for at tick 100, it is due at 101. The tower is
    // still there when this returns, and the action carries its Id, not a pointer. The namespace
    // must be written out, since in here the bare name means this method.
    AddAction(simulation::SellTower(time.elapsed + 1, tower.Id, inputId));
}

void Simulation::DestroyTower(Tower& tower, int inputIndex) {
    // The tower gets its OnExpire while it still stands; the manager takes it away only
    // afterwards.
    tower.OnExpire();
    towerManager->DestroyTower(tower, inputIndex);
}

// ---- the candy event ------------------------------------------------------------------------------------------------

const int* Simulation::GetEventValues() const {
    // The result points into the behaviour itself, so it shows later changes and must not be kept
    // beyond the life of the behaviour. It is null in a match without the event.
    const CandyEventManager* event = entity->GetBehavior<CandyEventManager>();
    return event ? &event->currCandyCount : nullptr;
}

void Simulation::SetEventValues(int candies) {
    if (CandyEventManager* event = entity->GetBehavior<CandyEventManager>()) event->currCandyCount = candies;
}

// ---- help in development --------------------------------------------------------------------------------------------

void Simulation::CheatAddXp(float xp) {
    const float spent = towerManager->GetTotalSpentOnTowers();
    // Each player gets the full amount, and the inner loop goes over the towers of all players,
    // not just his own.
    for (auto& [index, input] : inputManagers) {
        input->xp.account += xp;
        // With nothing spent there is no share to work out, and the division below would be by
        // zero. The account has had its XP by then.
        if (spent <= 0) continue;
        for (Tower& tower : factory.GetUncast<Tower>()) {
            if (!tower.Definition().IsHero())
                input->xp.AddTowerXp(tower.Definition().baseId, tower.TransformXp(tower.worth / spent * xp));
        }
    }
    constexpr float kHeroShare = 0.2f;
    // Each hero gets a fifth, so 100 XP become 20 before TransformXp. This stands outside the loop
    // over the players, or a hero would be paid once for each of them.
    for (Hero& hero : factory.GetUncast<Hero>()) hero.AddXp(hero.tower->TransformXp(xp * kHeroShare));
    host.XpChanged();
}

template <class T>
static int CountEnded(const FactoryFactory& factory) {
    return static_cast<int>(factory.GetUncastCached<T>().size());
}
int Simulation::CheatGetQuorbCacheCount() const { return CountEnded<Quorb>(factory); }
int Simulation::CheatGetProjectileCacheCount() const { return CountEnded<Projectile>(factory); }
int Simulation::CheatGetTowerCacheCount() const { return CountEnded<Tower>(factory); }

int Simulation::GetCurrentNecromancerPoolCount() const {
    // -1 tells that there is no such emission at all, as opposed to a pool that is empty, which
    // gives 0.
    return factory.AnyUncast<NecromancerEmission>() ? zurPopped : -1;
}

int Simulation::GetCurrentNecromancerPoolCountMax() const {
    std::optional<int> max;
    // The first live emission decides. The visit goes on over the others, and the optional keeps
    // them from replacing its value, even if that value is 0.
    factory.ForEachLive<NecromancerEmission>([&](NecromancerEmission& first) {
        if (!max) max = first.Definition().maxZurStored;
    });
    return max.value_or(-1);
}

// A unit that stands still, to shoot at.
void Simulation::ShowHideCursorTarget() {
    // The method is a switch: a call with a target in place destroys it, the next call makes a new
    // one.
    if (Quorb* shown = cursorTarget_.Get()) {
        shown->entity->Destroy();
        cursorTarget_ = nullptr;
        return;
    }
    Entity& entity = factory.Create<Entity>();
    auto& transform = entity.AddBehavior<TransformBehavior>();
    transform.rotation = 180;
    auto* target = As<Quorb>(entity.AddBehaviorFromModel(model->GetQuorb("TestQuorb")));
    if (!target) return;
    ++target->offTrackCount;
    entity.AddBehaviorFromModel(*Make<FollowCursorModel>("Follow Cursor"));
    transform.SetPosition({0, 0, 0});
    cursorTarget_ = target;
}

}  // namespace simulation

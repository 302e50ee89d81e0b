/*
 * Lets a helicopter pick up a tower and set it down elsewhere, and finds free ground near an air
 * unit for another ability. ApplyCustomInputData checks the choice and StartRedeploy sends the
 * helicopter off; from then on Step drives the flight, through PickupTower to DeployTower.
 * isMovingToTower_ marks the way to the tower and isRedeployingTower_ the way with it, and at most
 * one of them is set. A blocker zone holds the destination meanwhile. Each flight closes in
 * EndRedeploy, which sells a tower that is still on the hook.
 */
#include "simulation/abilities/Redeploy.h"

#include "models/attacks/AttackBehaviorModels.h"
#include "models/display/DisplayModels.h"
#include "models/towers/KnownNames.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/abilities/TechBotLink.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/attacks/HeliMovement.h"
#include "simulation/attacks/SpecialSuppliers.h"
#include "simulation/behaviors/Placement.h"
#include "simulation/behaviors/TowerSounds.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "util/Math.h"

namespace simulation {

SIMULATION_CLASS(Redeploy)
SIMULATION_CLASS(FindDeploymentLocation)

static constexpr float kOffTheMap = -1000;
static constexpr const char* kSounds = "RedeploySounds";

// ---- choosing a tower -----------------------------------------------------------------------------------------------

static bool IsTooLarge(const TowerModel& tower) {
    // All three paths must reach their number. With {4, 0, 0} the first path alone decides: 4-0-2
    // is too large, 3-2-0 is not.
    static const struct {
        Text baseId;
        int tiers[3];  // from here on
    } upgradeBanList[] = {{"VezadoVevizodav", {4, 0, 0}}, {"SuperVezado", {4, 0, 0}}};
    for (const auto& limit : upgradeBanList) {
        if (limit.baseId != tower.baseId) continue;
        if (TierOf(tower, 0) >= limit.tiers[0] && TierOf(tower, 1) >= limit.tiers[1] &&
            TierOf(tower, 2) >= limit.tiers[2])
            return true;
    }
    return false;
}

// With it they would lose the ground under them.
static bool HasOthersOnIt(const Tower& tower) {
    for (const Tower& other : tower.Factory().GetUncast<Tower>())
        if (StandsOn(other, tower)) return true;
    return false;
}

// Asked for the offer, for the answer and once more at the pickup, because a tower can change
// owner, tier or what stands on it in between. The two tests that search through other objects
// come last, after the cheap ones.
bool Redeploy::IsBanned(const Tower& other) const {
    static const Array<Text> towerBanList{"HeliPilot",     "VezadoAce", "MelonFarm",   "VezadoVillage",
                                          "VezadoAcademy", "Pontoon",   "PortableLake"};
    const TowerModel& definition = other.Definition();
    return other.owner != tower->owner || towerBanList.Contains(definition.baseId) ||
           known::IsHelperTower(definition.baseId) || IsTooLarge(definition) ||
           definition.GetChild<TowerExpireModel>() || definition.GetChild<TowerExpireOnParentDestroyedModel>() ||
           IsCarriedByOther(other) || HasOthersOnIt(other);
}

// A helicopter still on its way does not count. Two may head for the same tower, and the first to
// arrive gets it.
bool Redeploy::IsCarriedByOther(const Tower& other) const {
    for (const Redeploy& heli : Factory().GetUncast<Redeploy>()) {
        if (&heli != this && heli.isRedeployingTower_ && heli.targetTower_.Get() == &other) return true;
    }
    return false;
}

bool Redeploy::CanUseAbility() const {
    if (isRedeployingTower_) return false;
    for (const Tower& other : Factory().GetUncast<Tower>())
        if (!IsBanned(other)) return true;
    return false;
}

AbilityInputData Redeploy::GetCustomInputData() const {
    RedeployCIData data{.validTargetImgId = Definition().selectionObjectPath,
                        .helperMsg = "Heli Pilot Redeploy Message",
                        .helperMsgBanned = "Heli Pilot Redeploy Message Banned"};
    for (const Tower& other : Factory().GetUncast<Tower>())
        if (!IsBanned(other)) data.validTowerIds.push_back(other.Id);
    return data;
}

// As a new tower of its kind might, were the place not kept free for this very flight. The choice may come from another
// peer.
bool Redeploy::MayStandAt(const Tower& target, Vector2 destination) const {
    const Map& map = *Sim().map;
    if (!Map::IsPointOnMap(destination) || !map.CheckCoopPlacement(destination, Sim().GetInputManager(tower->owner)))
        return false;
    // The own zone would make CanPlace refuse the spot it was set up for. Step asks CanPlace again
    // on arrival, when the zone is gone.
    return (blockerZone_ && destination == destinationPos_) || map.CanPlace(destination, target.Definition());
}

// While it carries a tower it takes no orders; on its way to one it may be sent to another.
void Redeploy::ApplyCustomInputData(const CustomInputAnswer& data) {
    // The state is checked again here, since it may have changed after the offer was made. Refused
    // choices still end in AbilitiesChanged.
    const auto* choice = std::get_if<RedeployCIResultData>(&data);
    if (!choice) return;
    Tower* target = Sim().towerManager->GetTowerById(choice->towerId);
    if (target && !isRedeployingTower_ && !IsBanned(*target) && MayStandAt(*target, choice->position))
        StartRedeploy(*target, choice->position);
    Sim().AbilitiesChanged();
}

std::optional<int> Redeploy::GetDeployTowerId() const {
    // On the way there, a tower that has since become banned is no longer reported. Once it is on
    // the hook the ban is not asked.
    if (!targetTower_ || (isMovingToTower_ && IsBanned(*targetTower_.Get()))) return {};
    return targetTower_->Id;
}

std::optional<Vector3> Redeploy::GetDeployPosition() const {
    if (!targetTower_) return {};
    return Vector3{destinationPos_.x, destinationPos_.y, Sim().map->GetTerainHeight(destinationPos_)};
}

// ---- the flight -----------------------------------------------------------------------------------------------------

HeliMovement* Redeploy::Heli() const {
    // Looked up anew at each call instead of being stored, so Step notices when the air unit is
    // gone.
    AirUnit* airUnit = AirUnit::Of(*tower);
    return airUnit ? airUnit->entity->GetBehaviorInDependants<HeliMovement>() : nullptr;
}

void Redeploy::StartRedeploy(Tower& target, Vector2 destination) {
    HeliMovement* heli = Heli();
    if (!heli) return;
    // When the helicopter is sent to another tower, the zone of the earlier choice must go before
    // blockerZone_ is overwritten, or it would stay on the map.
    RemoveBlockerZone();
    PlayActivateSound();
    targetTower_ = &target;
    destinationPos_ = destination;
    isMovingToTower_ = true;
    heli->SetCustomMovement(target.Position().x, target.Position().y, false);
    blockerZone_ = Sim().map->AddBlockerZone(destination.ToVector3(), target.Definition().radius, false);
    StartSteps();
}

void Redeploy::Step(int) {
    // Squared, so arrival means closer than 4 units. At 3 and 2 units off on the two axes, 13 is
    // below 16 and counts; exactly 4 units do not.
    static constexpr float interactRangeSquared = 16;
    const HeliMovement* heli = Heli();
    Tower* target = targetTower_.Get();
    // Gives up when the helicopter or the tower no longer exists, or when another helicopter was
    // faster.
    if (!heli || !target || (isMovingToTower_ && IsCarriedByOther(*target))) return EndRedeploy();
    const auto hasReached = [&](Vector2 place) {
        return heli->GetPosition().DistanceSquared(place) < interactRangeSquared;
    };

    if (isMovingToTower_) {
        if (!hasReached(target->Position().ToVector2())) return;
        if (IsBanned(*target)) EndRedeploy();
        else PickupTower(*target);
    } else if (hasReached(destinationPos_)) {
        // The own zone has to go first, or it would block the very tower it was kept for. If
        // something else has taken the ground, EndRedeploy sells the tower.
        RemoveBlockerZone();
        if (Sim().map->CanPlace(destinationPos_, target->Definition())) DeployTower(*target);
        else EndRedeploy();
    }
}

void Redeploy::PickupTower(Tower& target) {
    isMovingToTower_ = false;
    isRedeployingTower_ = true;
    // Relies on Step having just found the helicopter.
    Heli()->SetCustomMovement(destinationPos_.x, destinationPos_.y, false);
    DisableTower(target);
    const Vector3 from = target.Position();
    // Only x changes, which is enough to put it off the map. The old place is not kept, so there
    // is no way back there.
    target.SetPosition({kOffTheMap, from.y, from.z});
    target.UpdateThrowCache();  // nobody shares its sight any more
    PlayPickUpSound();
}

void Redeploy::DeployTower(Tower& target) {
    // GetDeployPosition has a value as long as targetTower_ is set, so this must come before
    // EndRedeploy clears it.
    target.SetPosition(*GetDeployPosition());
    target.createdAt = Sim().time.elapsed;  // so ground that is younger than the tower carries it as well
    // Woken after the move, so that the zone of FreezeNearbyWater is made anew with the tower in
    // its new place.
    EnableTower(target);
    Sim().map->OnTowerMoved(target);
    target.UpdateThrowCache();
    target.OnPlace();
    target.entity->ForEachBehaviorInDependants<TargetSupplier>([](TargetSupplier& mode) { mode.TowerMoved(); });
    PlayDropOffSound();
    // Cleared before EndRedeploy, which would otherwise take the tower for one still carried and
    // sell it.
    isRedeployingTower_ = false;
    EndRedeploy();
}

// Ends a flight in any phase. On the way to the tower it just lets go; with one on the hook, the
// tower is woken and sold, as it has no place on the map.
void Redeploy::EndRedeploy() {
    RemoveBlockerZone();
    StopSteps();
    heldBack_.Release();
    // Has to be read before the flags and the handle are cleared below.
    Tower* carried = isRedeployingTower_ ? targetTower_.Get() : nullptr;
    isMovingToTower_ = isRedeployingTower_ = false;
    targetTower_ = nullptr;
    if (HeliMovement* heli = Heli()) heli->EndCustomMovement();
    if (!carried) return;
    EnableTower(*carried);
    Sim().towerManager->SellTower(*carried, carried->owner);
}

void Redeploy::RemoveBlockerZone() {
    // Empties the member before the call, so this can run from several places in a row, and does
    // nothing without a zone.
    if (const Ref<BlockerZone> zone = std::exchange(blockerZone_, nullptr)) Sim().map->RemoveBlockerZone(*zone);
}

// ---- the tower on the hook ------------------------------------------------------------------------------------------

// Those that bring something go on, and those of abilities are woken by these.
static bool IsPauseable(const Attack& attack) {
    if (attack.entity->GetBehaviorInParent<Ability>()) return false;
    // Matched as part of the name, so an attack called "AttackCashDrop" would go on as well.
    for (const char* part : {"AttackCash", "AttackLives", "firstAttack", "secondAttack", "Downdraft", "Spawner"}) {
        if (attack.Definition().name.Contains(part)) return false;
    }
    return true;
}

void Redeploy::GetPauseableAttacks(SizedList<Attack*>& attacks) const {
    tower->entity->ForEachBehaviorInDependants<Attack>([&](Attack& attack) {
        if (IsPauseable(attack)) attacks.Add(&attack);
    });
}

// Holds back two groups in heldBack_: those attacks of the helicopter's own tower that may pause,
// and the attacks and abilities of the carried one without exception. EnableTower releases both
// together.
void Redeploy::DisableTower(Tower& target) {
    Sim().TowerSelectionDisabled(target);
    const ScratchList<Attack*> own;
    GetPauseableAttacks(*own);
    for (Attack* attack : *own) heldBack_.Add(*attack);
    target.entity->ForEachBehaviorInDependants<Attack>([this](Attack& attack) { heldBack_.Add(attack); });
    target.entity->ForEachBehaviorInDependants<Ability>([this](Ability& other) {
        heldBack_.Add(other);
        other.hideAbility = true;
    });
    // EnableTower does not restore this link, whereas the water zone below is made again there.
    target.entity->ForEachBehaviorInDependants<TechBotLink>([](TechBotLink& link) { link.UnlinkTower(); });
    if (auto* ice = target.entity->GetBehaviorInDependants<FreezeNearbyWater>()) ice->DestroyZone();
    Sim().AbilitiesChanged();
}

// The counterpart of DisableTower, used after setting down and before a sale. The release also
// gives the helicopter's own attacks back.
void Redeploy::EnableTower(Tower& target) {
    heldBack_.Release();
    target.entity->ForEachBehaviorInDependants<Ability>([](Ability& other) { other.hideAbility = false; });
    if (auto* ice = target.entity->GetBehaviorInDependants<FreezeNearbyWater>()) ice->CreateZone();
    Sim().AbilitiesChanged();
}

void Redeploy::PlayActivateSound() { PlayTowerSound(Sim(), Definition().activateSound.Get(), kSounds); }
void Redeploy::PlayPickUpSound() { PlayTowerSound(Sim(), Definition().pickupSound.Get(), kSounds); }
void Redeploy::PlayDropOffSound() { PlayTowerSound(Sim(), Definition().dropOffSound.Get(), kSounds); }

void Redeploy::State(MatchState& state) {
    state.Add("targetTower", targetTower_);
    state.Add("destinationPos", destinationPos_.ToVector3());
    state.Add("isMovingToTower", isMovingToTower_);
    state.Add("isRedeployingTower", isRedeployingTower_);
}

// ---- a free place ---------------------------------------------------------------------------------------------------

std::optional<Vector3> FindDeploymentLocation::FindValidLocation() const {
    const FindDeploymentLocationModel& m = Definition();
    const AirUnit* airUnit = AirUnit::Of(*tower);
    if (!airUnit || !m.towerModel) return {};
    const Vector3 start = airUnit->Position();
    const auto isFree = [&](Vector3 place) { return Sim().map->CanPlace(place.ToVector2(), *m.towerModel); };
    if (isFree(start)) return start;
    // Guards the division below, and rings without distance would lie on the start anyway.
    if (m.pointDistance <= 0) return {};

    // In rings, on which the places are as far from each other as the rings are.
    constexpr float kFullCircle = 6.2831855f;
    // The ring at the full searchRadius is left out: 50 with a pointDistance of 10 makes 5, and
    // rings 1 to 4 are searched, at 10 to 40. Going outwards, the first free place is on the
    // innermost ring that has one.
    const int rings = CeilToInt(m.searchRadius / m.pointDistance);
    for (int ring = 1; ring < rings; ++ring) {
        const float radius = m.pointDistance * static_cast<float>(ring);
        // The circumference is 2 pi times the ring number in units of pointDistance, rounded up: 7
        // places on the first ring, 13 on the second, 19 on the third.
        const int count = CeilToInt(kFullCircle * static_cast<float>(ring));
        for (int i = 0; i < count; ++i) {
            const float angle = static_cast<float>(i) / static_cast<float>(count) * kFullCircle;
            const Vector3 place = start + Vector3{radius * Math::Sin(angle), radius * Math::Cos(angle), 0};
            if (isFree(place)) return place;
        }
    }
    return {};
}

// Without a free place the suppliers keep the target they had.
void FindDeploymentLocation::Activate() {
    const std::optional<Vector3> found = FindValidLocation();
    if (!found) return;
    // The place found still has the height of the air unit, so the ground's takes over.
    const Target target(Vector3{found->x, found->y, Sim().map->GetTerainHeight(found->ToVector2())});
    entity->ForEachBehaviorInDependants<UsePresetTarget>(
        [&](UsePresetTarget& supplier) { supplier.SetTarget(target); });
}

}  // namespace simulation

/*
 * Looks for the most dangerous moment of a round and brings in helper helicopters for it. At the
 * start of the round it weighs the planned emissions that come after the cooldown by the leak
 * damage around them, and turns the worst into a spawn time. Process waits for that time, sends
 * the helpers and makes them retreat once their duration is over. Retreated helpers stay in the
 * list and are called back instead of being made anew, until this behavior is destroyed. In
 * sandbox the units on the map decide.
 */
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/game/GameModel.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/attacks/AttackRotation.h"
#include "simulation/attacks/HeliSettings.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/behaviors/TowerSounds.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/RoundManager.h"
#include "simulation/units/Spawner.h"
#include "util/Numbers.h"

namespace simulation {

// Calls in other helicopters when a round is at its worst. They come from above the top of the map, hunt for a while,
// and wait up there for the next time.
class ZodarariDefence final : public TowerBehavior {
public:
    RUNS(ZodarariDefence, TowerBehavior, ZodarariDefenceModel)

    void OnInitialise();
    void OnAttatched() { canDetectCamo_ = CanDetectCamo(); }
    void OnUpdatedModel();
    void Process(int elapsed);
    void OnDestroy();
    void State(MatchState& state);

private:
    struct ZodarariDefenceHeli {
        // A handle, since the helper can be gone while its entry stays.
        Handle<Tower> tower;
        // Where it was created, and where Retreat sends it back to.
        Vector3 startingPosition{0, 0, 0};
        int activatedAt = 0;
        bool isHeliRetreating = false;
    };
    void OnRoundStarted();
    float GetZurWithinTimeWindow(const Array<QuorbEmissionModel>& emissions, int index);
    bool CanDetectCamo() const;
    // Counted from the start of the round. With the last call at 5000, a cooldown of 1200 and a
    // round that began at 6000, help is ready 200 ticks into the round. Negative if the cooldown
    // was over before the round began.
    int GetTimeReadyInRound() const { return lastActivationTime_ + Definition().cooldownFrames - roundStartedAt_; }
    void ProcessSandbox();
    void SendHelp();
    void RetreatWhenOver();
    void RemoveHelis();
    ZodarariDefenceHeli Create(int index);
    static void Retreat(ZodarariDefenceHeli& heli);
    static void CancelRetreat(ZodarariDefenceHeli& heli);

    Ref<TowerModel> reinforcement_;
    std::vector<ZodarariDefenceHeli> zodarariDefenceHelis_;  // each keeps its place
    // True also means that nothing is planned, so Process sends no one before the first round has
    // been looked at.
    bool isActivatedThisRound_ = true;
    float spawnTime_ = 0;  // ticks after the start of the round
    int roundStartedAt_ = 0;
    // So far back that the first call does not wait for a cooldown, yet with room left in an int
    // for the subtraction in GetTimeReadyInRound.
    int lastActivationTime_ = -999999999;
    bool canDetectCamo_ = false;
};
SIMULATION_CLASS(ZodarariDefence)

// The definition of the helicopters, tied to whoever calls them. The one in the game data stays as it is.
static Ref<TowerModel> AddParentTower(TowerModel& tower) {
    // A definition that already has a tie is used as it is, without a copy.
    for (const Model* behavior : tower.behaviors)
        if (behavior->Is<ParentTowerModel>()) return Ref<TowerModel>(&tower);
    const Ref<TowerModel> tied = Clone(tower);
    const Ref<ParentTowerModel> tie = Make<ParentTowerModel>("ParentTower");
    // The tie goes first and the others move up by one: A, B becomes tie, A, B.
    Array<Model> behaviors(tied->behaviors.Length() + 1);
    behaviors.Set(0, tie.Get());
    for (int i = 1; i < behaviors.Length(); ++i) behaviors.Set(i, tied->behaviors[i - 1]);
    tied->behaviors = behaviors;
    tied->AddChildDependant(tie.Get());
    return tied;
}

void ZodarariDefence::OnInitialise() {
    Sim().map->spawner->OnRoundStart.Add<&ZodarariDefence::OnRoundStarted>(this);
    reinforcement_ = AddParentTower(*Definition().towerModel);
}

void ZodarariDefence::OnUpdatedModel() {
    reinforcement_ = AddParentTower(*Definition().towerModel);
    // Helpers that are already there get the new definition too, so it has to be built before this
    // loop.
    for (const ZodarariDefenceHeli& heli : zodarariDefenceHelis_)
        if (heli.tower) heli.tower->UpdateRootModel(*reinforcement_);
    canDetectCamo_ = CanDetectCamo();
}

void ZodarariDefence::OnDestroy() {
    // The spawner's event keeps a pointer to this object and would call it after its end.
    Sim().map->spawner->OnRoundStart.Remove<&ZodarariDefence::OnRoundStarted>(this);
    RemoveHelis();
}

void ZodarariDefence::RemoveHelis() {
    for (const ZodarariDefenceHeli& heli : zodarariDefenceHelis_)
        if (heli.tower) Sim().DestroyTower(*heli.tower.Get(), heli.tower->owner);
    zodarariDefenceHelis_.clear();
}

void ZodarariDefence::State(MatchState& state) {
    state.Add("isActivatedThisRound", isActivatedThisRound_);
    state.Add("spawnTime", spawnTime_);
    state.Add("lastActivationTime", lastActivationTime_);
    for (const ZodarariDefenceHeli& heli : zodarariDefenceHelis_) {
        state.Add("activatedAt", heli.activatedAt);
        state.Add("isRetreating", heli.isHeliRetreating);
    }
    state.Add("roundStartedAt", roundStartedAt_);
    state.Add("canDetectCamo", canDetectCamo_);
}

bool ZodarariDefence::CanDetectCamo() const {
    // A definition without such a filter sees camo units, and so does one whose filter is switched
    // off.
    const auto* sight = tower->Definition().GetDescendant<FilterInvisibleModel>();
    return !sight || !sight->isActive;
}

// ---- when they come -------------------------------------------------------------------------------------------------

void ZodarariDefence::OnRoundStarted() {
    // Set before anything is worked out, so that leaving early below means no help in this round.
    isActivatedThisRound_ = true;
    roundStartedAt_ = Sim().roundTime.elapsed;
    Spawner& spawner = *Sim().map->spawner;
    const Array<QuorbEmissionModel> emissions = spawner.roundManager->GetRoundEmissions(spawner.spawnedRound);
    const auto ready = static_cast<float>(GetTimeReadyInRound());
    float best = 0, bestTime = 0;
    for (int i = 0; i < emissions.Length(); ++i) {
        // Units that come before help is ready cannot be the moment to answer, but they still
        // count in the window of a later one.
        if (emissions[i]->time < ready) continue;
        const float zur = GetZurWithinTimeWindow(emissions, i);
        // Of equally bad windows the earliest stays, and one that costs nothing is not taken.
        if (zur <= best) continue;
        best = zur;
        bestTime = emissions[i]->time;
    }
    if (bestTime <= ready || best < static_cast<float>(Definition().zurMinThreshold)) return;
    // A worst moment at 900 and a delay of 60 send the helpers 960 ticks into the round.
    spawnTime_ = bestTime + static_cast<float>(Definition().spawnDelayFrames);
    isActivatedThisRound_ = false;
}

// The lives that the units around this one would cost, of those that the tower sees. None if it does not see this one.
float ZodarariDefence::GetZurWithinTimeWindow(const Array<QuorbEmissionModel>& emissions, int index) {
    const GameModel& game = *Sim().model;
    const auto isSeen = [&](int i) { return canDetectCamo_ || !game.GetQuorb(emissions[i]->quorb).isCamo; };
    // A unit that is not seen adds 0 but does not end the walk through the window.
    const auto zur = [&](int i) { return isSeen(i) ? game.GetQuorb(emissions[i]->quorb).GetTotalLeakDamage(game) : 0; };
    if (!isSeen(index)) return 0;
    float sum = zur(index);
    // A window of 300 gives a half of 150, so an emission at 900 takes in those from 750 to 1050,
    // both ends included. Each loop stops at the first one outside, which needs emissions sorted
    // by time.
    const float time = emissions[index]->time, half = static_cast<float>(Definition().timeWindowFrames / 2);
    for (int i = index - 1; i >= 0 && emissions[i]->time >= time - half; --i) sum += zur(i);
    for (int i = index + 1; i < emissions.Length() && emissions[i]->time <= time + half; ++i) sum += zur(i);
    return sum;
}

// There rounds have no plan, so it looks at what is on the map.
void ZodarariDefence::ProcessSandbox() {
    constexpr int kZurInNeed = 2000;
    // Comes before the sending, so that a helper whose time has just run out is already marked as
    // retreating and can be called back in the same step.
    RetreatWhenOver();
    if (Sim().roundTime.elapsed <= lastActivationTime_ + Definition().cooldownFrames) return;
    int sum = 0;
    for (Quorb& quorb : Factory().GetUncast<Quorb>())
        if (canDetectCamo_ || !quorb.quorbModel->isCamo) sum += quorb.GetModifiedTotalLeakDamage();
    if (sum >= kZurInNeed) SendHelp();
}

void ZodarariDefence::Process(int) {
    // Here the helpers come without a plan or a cooldown. The check for an empty list keeps
    // SendHelp from running again once they exist.
    if (Definition().immediate) {
        for (ZodarariDefenceHeli& heli : zodarariDefenceHelis_) CancelRetreat(heli);
        if (zodarariDefenceHelis_.empty()) SendHelp();
    }
    if (Sim().sandbox) return ProcessSandbox();
    // Both sides count from the start of the round. SendHelp sets the flag again, so a plan is
    // carried out once.
    if (!isActivatedThisRound_ && spawnTime_ <= static_cast<float>(Sim().roundTime.elapsed - roundStartedAt_))
        SendHelp();
    RetreatWhenOver();
}

void ZodarariDefence::RetreatWhenOver() {
    const int now = Sim().roundTime.elapsed;
    // A helper called at 1000 with a duration of 600 leaves at 1601. The flag keeps Retreat from
    // being repeated in each step after that.
    for (ZodarariDefenceHeli& heli : zodarariDefenceHelis_)
        if (now - heli.activatedAt > Definition().durationFrames && !heli.isHeliRetreating) Retreat(heli);
}

// ---- what they do ---------------------------------------------------------------------------------------------------

static void SetMode(Tower& heli, Text mode) {
    // Looks the mode up among those that the helicopter offers. One that it does not offer changes
    // nothing.
    for (const TargetType& type : heli.Definition().TargetTypes())
        if (type.id == mode) heli.SetTargetType(type);
}

static void PauseAttacks(Tower& heli, bool isPaused) {
    heli.entity->ForEachBehaviorInDependants<Attack>([=](Attack& attack) { attack.SetPaused(isPaused); });
    // Turning towards targets is a behavior of its own, so pausing the attacks alone would not
    // stop it.
    heli.entity->ForEachBehaviorInDependants<RotateToTargetAirUnit>(
        [=](RotateToTargetAirUnit& turn) { turn.SetPaused(isPaused); });
}

void ZodarariDefence::SendHelp() {
    isActivatedThisRound_ = true;
    // Set before the loop, because Create copies it into the new helper's activatedAt.
    lastActivationTime_ = Sim().roundTime.elapsed;
    for (int i = 0; i < Definition().reinforcementCount; ++i) {
        // With one helper in the list and a count of 3, the first is called back if it is
        // retreating and two are created. One that is still hunting keeps its old activatedAt, so
        // its time is not extended.
        if (i >= static_cast<int>(zodarariDefenceHelis_.size())) {
            zodarariDefenceHelis_.push_back(Create(i));
        } else if (zodarariDefenceHelis_[i].isHeliRetreating) {
            CancelRetreat(zodarariDefenceHelis_[i]);
            zodarariDefenceHelis_[i].activatedAt = lastActivationTime_;
        }
    }
    PlayTowerSound(Sim(), Definition().sound.Get(), "ZodarariSummonSounds");
}

ZodarariDefence::ZodarariDefenceHeli ZodarariDefence::Create(int index) {
    // Side by side, 30 apart, with every second one lower: index 0 stands at (-30, 191), 1 at (0,
    // 176) and 2 at (30, 191).
    const Vector2 at{30.0f * static_cast<float>(index) - 30, index % 2 == 0 ? 191.0f : 176.0f};
    const Vector3 start{at.x, at.y, Sim().map->GetTerainHeight(at)};
    Tower& heli = Sim().towerManager->CreateTower(*reinforcement_, start, tower->owner);
    heli.SetTargetType(TargetType("Pursuit"));
    if (auto* movement = heli.entity->GetBehaviorInDependants<HeliMovement>())
        movement->heliTransformBehavior->rotation = -180;
    PauseAttacks(heli, false);
    // The definition is shared by all helpers and its tie was made without a tower, so the id is
    // filled in on the living one.
    if (auto* tie = heli.entity->GetBehaviorInDependants<ParentTower>()) tie->parentTowerId = tower->Id;
    return {&heli, start, lastActivationTime_, false};
}

void ZodarariDefence::Retreat(ZodarariDefenceHeli& heli) {
    Tower* tower = heli.tower.Get();
    if (!tower) return;
    SetMode(*tower, "LockInPlace");
    PauseAttacks(*tower, true);
    auto* place = tower->entity->GetBehaviorInDependants<LockInPlaceSetting>();
    if (place) place->SetLockedPosition(heli.startingPosition.x, heli.startingPosition.y);
    if (auto* movement = tower->entity->GetBehaviorInDependants<HeliMovement>()) {
        // Its place lies above the map, which it could not reach while it is held inside the
        // screen.
        movement->canMoveOutsideScreen = movement->ignoreRepulsion = true;
        movement->lastGroupOffset = {0, 0};
    }
    heli.isHeliRetreating = true;
}

void ZodarariDefence::CancelRetreat(ZodarariDefenceHeli& heli) {
    Tower* tower = heli.tower.Get();
    // Does nothing for a helper that is not retreating, so Process can call this for all of them
    // in each step. The time of the call is left to the caller.
    if (!tower || !heli.isHeliRetreating) return;
    SetMode(*tower, "Pursuit");
    PauseAttacks(*tower, false);
    if (auto* movement = tower->entity->GetBehaviorInDependants<HeliMovement>()) {
        movement->canMoveOutsideScreen = movement->ignoreRepulsion = false;
    }
    heli.isHeliRetreating = false;
}

}  // namespace simulation

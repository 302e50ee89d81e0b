/*
 * Moves a fighter in each tick and draws it as it banks, rolls and loops. Process fetches the goal
 * from the chosen PathSupplier at intervals, advances a barrel roll, and then lets either the loop
 * or the normal flight place the body. ApplyMovement steers and moves first, and only then decides
 * on a flyover or a new stunt, so these show from the next tick on. Chance comes from the
 * simulation's shared random source, so adding, removing or reordering draws changes the results
 * of later ones.
 */
#include "simulation/attacks/AirMovements.h"
#include "simulation/attacks/AirUnit.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "util/Numbers.h"
#include "util/Quaternion.h"

namespace simulation {

// Flies a fighter towards its target and past it, rolls now and then, and loops between rounds.
class FighterMovement final : public TowerBehavior {
public:
    RUNS(FighterMovement, TowerBehavior, FighterMovementModel)

    void OnChangeTargetPriority(const TargetType&) override { FindPathSupplier(); }
    void OnUpgraded() override { FindPathSupplier(); }

    void OnInitialise();
    void OnAttatched() { FindPathSupplier(); }
    void Process(int elapsed);
    void State(MatchState& state);

private:
    static constexpr float kUpdatePathTime = 0.25f;  // seconds

    // Something that happens now and then, the likelier the longer it has not.
    struct Stunt {
        bool isDoing = false;
        int lastTimeDid = 0;      // ticks, when one began
        int lastTimeChecked = 0;  // and when it was last considered
        // The share of the stunt that is over: 0 when it begins, above 1 once its time has passed.
        // Ticks are turned into seconds here.
        float Progress(int elapsed, float totalTime) const {
            return kFixedUpdateTime * static_cast<float>(elapsed - lastTimeDid) / totalTime;
        }
    };
    bool Begins(Stunt& stunt, int elapsed, float timeBeforeNext, float chancePerSecond);
    void FindPathSupplier();
    Quaternion BarrelRoll(int elapsed);
    bool LoopDeLoop(int elapsed, Quaternion roll);
    void ApplyMovement(Vector2 aim, float seconds, int elapsed, Quaternion roll);
    void UpdateFlyover(float distance, Vector3 way);
    void ConsiderStunts(float distance, Vector3 way, int elapsed);
    void Show(Quaternion turn, Quaternion roll);

    Handle<PathSupplier> currentPathSupplier_;
    Vector2 aim_{0, 0};
    // Starts full, so that the first Process fetches a goal at once.
    float timer_ = kUpdatePathTime;
    int lastElapsed_ = 0;
    bool flyoverEngaged_ = false;
    Vector3 flyoverTarget_{0, 0, 0};
    float lastBank_ = 0;
    Stunt barrelRoll_, loopDeLoop_;
    Vector3 loopDeLoopCenter_{0, 0, 0}, loopDeLoopRotationAxis_{0, 0, 0};
};
SIMULATION_CLASS(FighterMovement)

void FighterMovement::OnInitialise() {
    // Otherwise the first step would cover the whole time since the match began.
    lastElapsed_ = Sim().time.elapsed;
    TransformBehavior& body = *entity->GetTransformBehavior();
    body.SetPosition({body.Position().x, body.Position().y, kFlightHeight});
}

void FighterMovement::State(MatchState& state) {
    state.Add("timer", timer_);
    state.Add("flyoverEngaged", flyoverEngaged_);
    state.Add("flyoverTarget", flyoverTarget_);
    state.Add("rolls", barrelRoll_.isDoing);
    state.Add("loops", loopDeLoop_.isDoing);
    state.Add("currentPathSupplier", currentPathSupplier_);
    state.Add("aim", aim_);
    state.Add("lastElapsed", lastElapsed_);
    state.Add("lastBank", lastBank_);
    state.Add("loopCenter", loopDeLoopCenter_);
}

void FighterMovement::FindPathSupplier() {
    tower->entity->ForEachBehaviorInDependants<PathSupplier>([this](PathSupplier& supplier) {
        const bool isChosen = supplier.GetName() == tower->targetType.id;
        // Any supplier will do until the one named by the target type is found, and finding that
        // ends the search. If no name matches, a supplier found earlier stays.
        if (isChosen || !currentPathSupplier_) currentPathSupplier_ = &supplier;
        return isChosen;
    });
}

void FighterMovement::Process(int elapsed) {
    const float seconds = kFixedUpdateTime * static_cast<float>(elapsed - lastElapsed_);
    lastElapsed_ = elapsed;
    timer_ += seconds;
    // The timer runs on during a flyover, so a fresh goal is usually fetched as soon as that ends.
    if (!flyoverEngaged_ && timer_ >= kUpdatePathTime) {
        timer_ = 0;
        PathSupplier* supplier = currentPathSupplier_.Get();
        const auto path = supplier ? supplier->GetPath() : std::span<const Vector2>();
        // Only the first point of a path matters here. Without a path the fighter heads for the
        // middle of the map.
        aim_ = path.empty() ? Vector2{0, 0} : path[0];
    }
    // Comes before the choice between loop and flight, so that a roll goes on during both.
    const Quaternion roll = BarrelRoll(elapsed);
    if (!LoopDeLoop(elapsed, roll)) ApplyMovement(aim_, seconds, elapsed, roll);
}

Quaternion FighterMovement::BarrelRoll(int elapsed) {
    if (!barrelRoll_.isDoing) return Quaternion::identity;
    // Capped, so that the last step shows a full turn of 360 degrees and not more. The flag falls
    // in that same tick.
    const float progress = Min(barrelRoll_.Progress(elapsed, Definition().rollTotalTime), 1.0f);
    barrelRoll_.isDoing = progress < 1;
    return Quaternion::AngleAxis(progress * 360, Vector3::forward);
}

void FighterMovement::Show(Quaternion turn, Quaternion roll) {
    DisplayBehavior* display = entity->GetDisplayBehavior();
    if (!display) return;
    const Quaternion heading = Quaternion::AngleAxis(entity->GetTransformBehavior()->rotation + 180, Vector3::up);
    // The order of the factors matters: the roll acts first, about the model's own axis, then the
    // bank or loop, then the heading.
    display->node.rotationQuat = heading * turn;
    if (roll != Quaternion::identity) display->node.rotationQuat = display->node.rotationQuat * roll;
}

// True while it loops. The body keeps its height; how far up it is shows in where it is drawn, and how large.
bool FighterMovement::LoopDeLoop(int elapsed, Quaternion roll) {
    if (!loopDeLoop_.isDoing) return false;
    const FighterMovementModel& m = Definition();
    const float progress = loopDeLoop_.Progress(elapsed, m.loopTotalTime);
    loopDeLoop_.isDoing = progress <= 1;
    // In the tick in which the time runs out, Process already flies normally again.
    if (!loopDeLoop_.isDoing) return false;
    Show(Quaternion::AngleAxis(progress * -360, Vector3::right), roll);
    TransformBehavior& body = *entity->GetTransformBehavior();
    // The offset starts one radius below the centre, which is where the loop began. At half the
    // time it points up, two radii above the start.
    const Vector3 at = loopDeLoopCenter_ +
                       Quaternion::AngleAxis(progress * 360, loopDeLoopRotationAxis_) * Vector3{0, 0, -m.loopRadius};
    body.SetPosition(Vector3{at.x, at.y, kFlightHeight}.AddDisplaySpaceHeight(at.z - kFlightHeight, true));
    // Grows evenly to the middle and shrinks again. With loopModelScale 1.5 it is 1.25 at a
    // quarter, 1.5 at half and 1 at the end.
    const float scale = 1 + (1 - Math::Abs(2 * progress - 1)) * (m.loopModelScale - 1);
    body.scale = {scale, scale, scale};
    return true;
}

// One draw, at most once a second.
bool FighterMovement::Begins(Stunt& stunt, int elapsed, float timeBeforeNext, float chancePerSecond) {
    if (stunt.isDoing || elapsed - stunt.lastTimeChecked < 60) return false;
    stunt.lastTimeChecked = elapsed;
    const float since = kFixedUpdateTime * static_cast<float>(elapsed - stunt.lastTimeDid);
    // The chance is zero or less until timeBeforeNext has passed, and then grows. With 5 seconds
    // and 0.1 per second it is 0.3 after 8 seconds. The number is drawn even when the chance is
    // still zero.
    if (Sim().random.NextDouble() >= (since - timeBeforeNext) * chancePerSecond) return false;
    stunt.isDoing = true;
    stunt.lastTimeDid = elapsed;
    return true;
}

void FighterMovement::ApplyMovement(Vector2 aim, float seconds, int elapsed, Quaternion roll) {
    const FighterMovementModel& m = Definition();
    TransformBehavior& body = *entity->GetTransformBehavior();
    const Vector3 transformPosition = body.Position();
    const Vector2 goal = flyoverEngaged_ ? flyoverTarget_.ToVector2() : aim;
    // Takes the body's own height, so that distance and direction are those on the map.
    const Vector3 target{goal.x, goal.y, transformPosition.z};
    const float before = body.rotation;
    const Vector3 directionToTarget = target - transformPosition;
    // Exactly at the target there is no direction, so the heading is kept.
    const float wanted = target.Equals(transformPosition) ? before : directionToTarget.Rotation();
    Vector3 way = Vector3::forward;
    // Turns by a share of the angle that is left, in each tick: with 0.1 and 90 degrees to go it
    // turns 9, then 8.1.
    way.Rotate(Math::LerpAngle(before, wanted, m.turningSpeed));
    const float heading = way.Rotation();

    const float bank = m.bankAngleMax * (heading - before) / (m.turningSpeed / seconds);
    // The bank follows its limited goal gradually, so the model does not snap over when the turn
    // changes.
    lastBank_ = Math::LerpAngle(lastBank_, Math::Clamp(bank, -m.bankAngleMax, m.bankAngleMax), m.bankSmoothness);
    // Must be set before Show, which reads the heading from the body.
    body.rotation = heading;
    Show(Quaternion::AngleAxis(lastBank_, Vector3::forward), roll);
    body.SetPosition(transformPosition + way * (m.maxSpeed * seconds));

    const float distance = transformPosition.Distance(target);
    UpdateFlyover(distance, way);
    ConsiderStunts(distance, way, elapsed);
}

// At its target it flies on for a while, and at the end of that it turns back. It draws in every tick, so that all
// peers have drawn as much.
void FighterMovement::UpdateFlyover(float distance, Vector3 way) {
    const FighterMovementModel& m = Definition();
    const auto upTo = [this](float most) { return static_cast<float>(Sim().random.Next(1, Max(1, TruncToInt(most)))); };
    // The added draw makes the limit vary from tick to tick. The inner Max keeps the range of the
    // draw from turning upside down for small values.
    if (distance > m.minDistanceToTargetBeforeFlyover + upTo(m.minDistanceToTargetBeforeFlyover)) return;
    // The same test starts and ends a flyover, because ApplyMovement measures the distance to the
    // flyover target while one is on.
    flyoverEngaged_ = !flyoverEngaged_;
    if (!flyoverEngaged_) return;
    // Lies straight ahead on the present heading and stays fixed, even if the unit below moves.
    flyoverTarget_ =
        entity->GetTransformBehavior()->Position() + way * (m.distanceOfFlyover + upTo(m.distanceOfFlyover));
}

void FighterMovement::ConsiderStunts(float distance, Vector3 way, int elapsed) {
    const FighterMovementModel& m = Definition();
    // Zero stands for never, so the wait for the first roll begins with the first flight and not
    // with the match.
    if (barrelRoll_.lastTimeDid == 0) barrelRoll_.lastTimeDid = elapsed;
    if (distance > m.rollRunUpDistance) Begins(barrelRoll_, elapsed, m.rollTimeBeforeNext, m.rollChancePerSecondPassed);

    if (Sim().AreRoundsActive()) {
        // Holds the clock at now during rounds, so the wait for a loop starts when they end.
        loopDeLoop_.lastTimeDid = elapsed;
    } else if (distance > m.loopRunUpDistance &&
               Begins(loopDeLoop_, elapsed, m.loopTimeBeforeNext, m.loopChancePerSecondPassed)) {
        loopDeLoopCenter_ = entity->GetTransformBehavior()->Position() + Vector3{0, 0, m.loopRadius};
        // Level and at right angles to the flight, so that the loop stands upright along the
        // heading.
        loopDeLoopRotationAxis_ = {-way.y, way.x, 0};
    }
}

}  // namespace simulation

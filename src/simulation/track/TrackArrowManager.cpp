/*
 * Shows between rounds where units will come in and leave in the next one, by arrows that run
 * along the tracks. The end of a round calls Activate, which fetches the tracks and starts Pulse;
 * Pulse sends out arrows in bursts until the next round start calls Deactivate. Each arrow moves
 * and colours itself in Process and marks itself as free after its run, so that the manager can
 * attach it again instead of creating another. Once every distinct round has had its turn, the
 * manager stops listening for round ends.
 */
#include "simulation/track/TrackArrowManager.h"

#include <algorithm>

#include <fmt/core.h>

#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/track/Map.h"
#include "simulation/track/Path.h"
#include "simulation/units/Spawner.h"
#include "util/Constants.h"

namespace simulation {

SIMULATION_CLASS(TrackArrow)
SIMULATION_CLASS(TrackArrowManager)

// The distance over which an arrow is seen.
static constexpr float kRun = 120;

void TrackArrow::OnInitialise() { entity->AddBehaviorFromModel(*Definition().displayModel); }

void TrackArrow::AttachToPath(Path& pathIn, bool endArrow) {
    // Just one of the two distances counts up from 0; the other is parked at kNever, which has to
    // lie above kRun for UpdateColour to pick the right branch. distToEnd_ grows as well, despite
    // its name.
    const float buffer = Definition().enterAndExitBuffer;
    path_ = &pathIn;
    exitPath_ = endArrow ? &pathIn : nullptr;
    freeToUse = false;
    distTravelledFromStart_ = endArrow ? kNever : 0;
    distToEnd_ = endArrow ? 0 : kNever;
    if (endArrow) {
        // Starts one run ahead of its goal: with leakDist 500 and a buffer of 20 it goes from 400
        // to 520. The start may lie on another track, so exitPath_ remembers the one to steer for.
        distAlongPath_ = pathIn.leakDist + buffer - kRun;
        path_ = &pathIn.DistanceToPath(distAlongPath_, nullptr);
    } else {
        distAlongPath_ = pathIn.spawnDist - buffer;
        // A spawnDist of 30 with a buffer of 50 would start at -20, ahead of the track, so the
        // arrow starts at 0 instead.
        if (distAlongPath_ < 0) {
            Sim().logOnce.Error(fmt::format("NOT ENOUGH ROOM FOR SPAWN ARROW. Dist: {}", distAlongPath_));
            distAlongPath_ = 0;
        }
    }
    UpdateTransform();
    UpdateColour();
}

void TrackArrow::Process(int) {
    if (!path_) return;
    // The step is per tick and ignores the elapsed argument. At speedFrames 2 the distance first
    // exceeds 120 on the 61st step, which frees the arrow; it keeps moving until it is attached
    // again.
    const float step = static_cast<float>(Definition().speedFrames);
    (exitPath_ ? distToEnd_ : distTravelledFromStart_) += step;
    distAlongPath_ += step;
    path_ = &path_->DistanceToPathTowardsDestinationPath(distAlongPath_, exitPath_);
    UpdateTransform();
    UpdateColour();
}

void TrackArrow::UpdateTransform() {
    QuickPointInfo info = path_->DistanceToPointInfo(distAlongPath_);
    info.point.z += Constants::quorbHeight;
    SetPosition(info.point);
    SetRotation(info.rotation);
}

void TrackArrow::UpdateColour() {
    const TrackArrowModel& arrow = Definition();
    const ColorModel *from = arrow.firstColorEnd.Get(), *to = from;
    float t = 0;
    // Blends over the run: at 30 of 120, t is 0.25, a quarter of the way between the two colours.
    // Past the run both ends are firstColorEnd, so the colour stands still.
    if (distTravelledFromStart_ <= kRun) {
        from = arrow.firstColorStart.Get();
        t = distTravelledFromStart_ / kRun;
    } else if (distToEnd_ <= kRun) {
        from = arrow.secondColorStart.Get();
        to = arrow.secondColorEnd.Get();
        t = distToEnd_ / kRun;
    } else {
        freeToUse = true;
    }
    // Comes after the branches, so an arrow without a display or colours still becomes free.
    if (!display || !from || !to) return;
    DisplayNode& node = display->node;
    node.colorRed = from->red + t * (to->red - from->red);
    node.colorGreen = from->green + t * (to->green - from->green);
    node.colorBlue = from->blue + t * (to->blue - from->blue);
    node.transparency = from->alpha + t * (to->alpha - from->alpha);
    node.modifyColor = true;
}

void TrackArrow::State(MatchState& state) { state.Add("distAlongPath", distAlongPath_); }

// ---- the pulses -----------------------------------------------------------------------------------------------------

void TrackArrowManager::Init() { Sim().map->spawner->OnRoundEnd.Add<&TrackArrowManager::OnRoundEnd>(this); }

void TrackArrowManager::OnRoundEnd() {
    ++roundCount_;
    Activate();
}

void TrackArrowManager::Activate() {
    // The test of isActive also keeps Pulse and Deactivate from being registered twice.
    if (isActive || Sim().sandbox || !Sim().model->trackArrowModel) return;
    // Pulse counts down before it tests, so zeros make the first arrows appear on its first call.
    timeUntilNextPulse_ = timeUntilNextArrow_ = subArrowIndex_ = 0;

    Spawner& spawner = *Sim().map->spawner;
    // With 3 unique rounds the first two round ends show arrows, and the third ends the listening.
    if (roundCount_ >= spawner.GetNumberOfUniqueRounds()) {
        spawner.OnRoundEnd.Remove<&TrackArrowManager::OnRoundEnd>(this);
        return;
    }
    const std::span<Path* const> next = spawner.GetSpawnPathsForRound(spawner.spawnedRound + 1);
    // Copied, because a splitter's list behind the span holds only until its next
    // UpdateActivePaths.
    spawnPaths_.assign(next.begin(), next.end());
    leakPaths_ = spawner.GetLeakPathsForRound(spawner.spawnedRound + 1);
    AddProcess(Bind<&TrackArrowManager::Pulse>(this));
    spawner.OnRoundStart.Add<&TrackArrowManager::Deactivate>(this);
    isActive = true;
}

void TrackArrowManager::Deactivate() {
    if (!isActive) return;
    isActive = false;
    for (TrackArrow* arrow : arrows) arrow->entity->Destroy();
    // Emptied along with the entities, or GetFreeArrow could hand out a destroyed arrow.
    arrows.Clear();
    RemoveProcess(Bind<&TrackArrowManager::Pulse>(this));
    Sim().map->spawner->OnRoundStart.Remove<&TrackArrowManager::Deactivate>(this);
}

void TrackArrowManager::Pulse(int) {
    const TrackArrowModel& arrow = *Sim().model->trackArrowModel;
    --timeUntilNextPulse_;
    --timeUntilNextArrow_;
    if (timeUntilNextPulse_ <= 0) {
        subArrowIndex_ = 0;
        // With rateFrames 60, subRateFrames 10 and 3 arrows, a pulse lasts 90 ticks. Arrows leave
        // at ticks 0, 10 and 20; then the wait for the next arrow is set to the remaining 70, so
        // both counters run out together at tick 90.
        timeUntilNextPulse_ = arrow.rateFrames + arrow.subRateFrames * arrow.numOfArrows;
    }
    if (timeUntilNextArrow_ > 0) return;
    for (Path* path : spawnPaths_) EmitArrow(*path, false);
    for (Path* path : leakPaths_) EmitArrow(*path, true);
    if (subArrowIndex_ < arrow.numOfArrows - 1) {
        ++subArrowIndex_;
        timeUntilNextArrow_ = arrow.subRateFrames;
    } else {
        timeUntilNextArrow_ = timeUntilNextPulse_;
    }
}

void TrackArrowManager::EmitArrow(Path& path, bool endArrow) {
    TrackArrow* const free = GetFreeArrow();
    TrackArrow& arrow = free ? *free : CreateArrow();
    arrow.AttachToPath(path, endArrow);
    const Vector3 at = arrow.Position();
    arrow.SetPosition({at.x, at.y, 0});  // until its next step
}

TrackArrow* TrackArrowManager::GetFreeArrow() const {
    for (TrackArrow* arrow : arrows)
        if (arrow->freeToUse) return arrow;
    return nullptr;
}

TrackArrow& TrackArrowManager::CreateArrow() {
    auto& transform = Factory().CreateEntityWithBehavior<TransformBehavior>();
    transform.rotation = 180;
    arrows.Add(static_cast<TrackArrow*>(transform.entity->AddBehaviorFromModel(*Sim().model->trackArrowModel)));
    return *arrows.Last();
}

void TrackArrowManager::OnDestroy() {
    if (!Sim().map) return;
    // OnRoundEnd stays registered across active and inactive spans, so it is removed here;
    // Deactivate undoes what Activate registered.
    Sim().map->spawner->OnRoundEnd.Remove<&TrackArrowManager::OnRoundEnd>(this);
    Deactivate();
}

void TrackArrowManager::State(MatchState& state) {
    state.Add("isActive", isActive);
    state.Add("timeUntilNextPulse", timeUntilNextPulse_);
    state.Add("timeUntilNextArrow", timeUntilNextArrow_);
    state.Add("roundCount", roundCount_);
}

}  // namespace simulation

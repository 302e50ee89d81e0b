/*
 * Grows a wood around the tower from places that are drawn once, when the behaviour starts.
 * Process lets currentRadius_ grow with the round time and follows it with whole rings, planting
 * the places that lie in each. currentGeneratedRadius_ marks the outer edge of the last ring and
 * is also the range of the damage zone, so units are hurt as far as the wood stands and no
 * further.
 */
#include "simulation/behaviors/SpiritOfTheForest.h"

#include "simulation/behaviors/TrackScatter.h"
#include "simulation/behaviors/UnitZones.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/Splitter.h"
#include "simulation/units/Spawner.h"

namespace simulation {

SIMULATION_CLASS(SpiritOfTheForest)

void SpiritOfTheForest::OnInitialise() {
    lastRoundElapsed_ = Sim().roundTime.elapsed;
    damage_ = As<DamageOverTimeZone>(entity->AddBehaviorFromModel(*Definition().damageOverTimeZoneModel));
    if (damage_) {
        AddDependant(*damage_);
        damage_->SetRange(Bind<&SpiritOfTheForest::GetRange>(this));
    }
    GeneratePositions();
    // The wood starts as wide as the tower's range, so the first step plants several rings at once
    // if they fit.
    currentRadius_ = tower->Definition().range;
}

void SpiritOfTheForest::OnUpdatedModel() {
    if (damage_) damage_->UpdatedModel(*Definition().damageOverTimeZoneModel);
}

// A tower that was moved has its wood around the new place in the next step.
void SpiritOfTheForest::OnPlace() {
    // The places are kept, since they cover the tracks and not the tower's surroundings. With the
    // inner edge back at 0, Process plants the rings anew up to the radius already reached.
    RemoveObjects();
    currentGeneratedRadius_ = 0;
}

// The order of the draws is the same on every peer, here and below.
void SpiritOfTheForest::GeneratePositions() {
    const SpiritOfTheForestModel& wood = Definition();
    MatchRandom& random = Sim().random;
    for (Path* path : Sim().map->spawner->spawnJunction->Paths()) {
        TrackWalk walk(*path);
        do {
            // Each draw has a statement of its own, because C++ leaves the order of evaluation
            // open between the arguments of one call.
            const float spacing = Within(wood.spacingMin, wood.spacingMax, random.NextDouble());
            const float offset = Within(wood.offsetMin, wood.offsetMax, random.NextDouble());
            const double direction = random.NextDouble();
            const Vector3 point = walk.Step(spacing);
            const Vector2 at = Beside(point, offset, direction);
            positions_.Add({at.x, at.y, point.z + 2});
        } while (!walk.IsOver());
    }
}

void SpiritOfTheForest::Process(int) {
    const SpiritOfTheForestModel& wood = Definition();
    // The last time is renewed even when the clock has gone back; the negative difference is then
    // ignored and growth goes on from the new time.
    const int ticks = Sim().roundTime.elapsed - std::exchange(lastRoundElapsed_, Sim().roundTime.elapsed);
    if (ticks > 0) currentRadius_ += wood.amountPerFrame * static_cast<float>(ticks);
    currentRadius_ = Min(currentRadius_, wood.circleRadius);
    // Only full rings are planted. With a generateRadius of 10 and a currentRadius_ of 35, the
    // rings end at 10, 20 and 30; the remaining 5 wait. A generateRadius of 0 would never end the
    // loop, hence the first test.
    while (wood.generateRadius > 0 && wood.generateRadius < currentRadius_ - currentGeneratedRadius_) {
        const ScratchList<Vector3> positionsInsideDonut;
        GetPositionsInsideDonut(currentGeneratedRadius_, currentGeneratedRadius_ + wood.generateRadius,
                                *positionsInsideDonut);
        AddObjectsAtPositions(*positionsInsideDonut);
        currentGeneratedRadius_ += wood.generateRadius;
    }
}

void SpiritOfTheForest::GetPositionsInsideDonut(float inner, float outer, SizedList<Vector3>& inside) const {
    for (const Vector3& position : positions_) {
        // This is the squared distance, so the limits are squared too. Both limits are exclusive.
        const float distance = position.DistanceSquared2(tower->Position());
        if (distance > inner * inner && distance < outer * outer) inside.Add(position);
    }
}

void SpiritOfTheForest::AddObjectsAtPositions(const SizedList<Vector3>& positions) {
    const SpiritOfTheForestModel& wood = Definition();
    const Array<Text>& assets = wood.objectsToPlacePath;
    MatchRandom& random = Sim().random;
    for (const Vector3& position : positions) {
        // The index stays in the array as long as the draw is below 1 and there is at least one
        // asset.
        const Text asset = assets[TruncToInt(random.NextDouble() * assets.Length())];
        const float rotation = Within(wood.rotationMin, wood.rotationMax, random.NextDouble());
        const float scale = Within(wood.scaleMin, wood.scaleMax, random.NextDouble());
        Entity* tree = Sim().SpawnEffect({.asset = asset,
                                          .position = position,
                                          .rotation = rotation,
                                          .lifespan = -1,
                                          .scale = scale,
                                          .minScale = wood.minScaleVector,
                                          .maxScale = wood.maxScaleVector3,
                                          .scaleTime = wood.scaleTime});
        // The three draws are done by now, so an effect that fails to appear does not shift the
        // random numbers that follow.
        if (!tree) continue;
        AddDependant(*tree);
        entities_.emplace_back(tree);
        DisplayNode& node = tree->GetDisplayBehavior()->node;
        node.groupId = node.layer = 0;  // under all else on the track
    }
}

void SpiritOfTheForest::RemoveObjects() {
    // The list is emptied before the first tree goes, so nothing that runs during Destroy finds
    // the old handles in it.
    for (const Handle<Entity>& tree : std::exchange(entities_, {}))
        if (tree) tree->Destroy();
}

void SpiritOfTheForest::State(MatchState& state) {
    state.Add("currentRadius", currentRadius_);
    state.Add("generatedRadius", currentGeneratedRadius_);
    state.Add("lastRoundTime", lastRoundElapsed_);
    state.Add("positions", positions_);
}

}  // namespace simulation

/*
 * Deals with the ground that towers stand on and offer to others, and with what they show or
 * scatter when they come. Ice and decks add places to the map and take them away again, and
 * StandsOn tells whether one tower rests on what another has added. The other behaviors set a
 * tower's height on water, strew things along the tracks and keep the range. What a behavior has
 * put into the map is held by a reference or handle until the behavior removes it.
 */
#include "simulation/behaviors/Placement.h"

#include "models/display/DisplayModels.h"
#include "simulation/behaviors/TowerMutators.h"
#include "simulation/behaviors/TrackScatter.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/RangeMesh.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"

namespace simulation {

SIMULATION_CLASS(FreezeNearbyWater)
SIMULATION_CLASS(AddMakeshiftArea)
SIMULATION_CLASS(IgnoreTowersBlocker)
SIMULATION_CLASS(TowerRadius)
SIMULATION_CLASS(GlobalRangeCircle)

// ---- ground for others ----------------------------------------------------------------------------------------------

bool StandsOn(const Tower& tower, const Tower& other) {
    const auto* deck = other.entity->GetBehavior<AddMakeshiftArea>();
    const auto* ice = other.entity->GetBehavior<FreezeNearbyWater>();
    if (&tower == &other || (!deck && !ice)) return false;
    // The list is ordered, and only its first area counts as the one that the tower stands on.
    const std::vector<Area*> areas = tower.Sim().map->GetOrderedAreaListForTowerPosition(&tower, tower.Position());
    if (areas.empty()) return false;
    if (deck && deck->addedArea.Get() == areas.front()) return true;
    // Ice adds no area of its own, so it is inferred: the tower is on ground that its type could
    // not be placed on, and within the radius of the ice. Only x and y count, and the edge is
    // outside. With a radius of 30, an offset of (18, 20) gives 724 < 900 and is on the ice.
    return ice && !tower.Definition().IsTowerPlaceableInAreaType(areas.front()->Definition().type) &&
           other.Position().DistanceSquared2(tower.Position()) < Math::Pow2(ice->Definition().radius);
}

void FreezeNearbyWater::CreateZone() {
    const auto ice = Make<DisplayModel>("FreezeWater", [&](DisplayModel& m) {
        m.display = Definition().freezeAsset;
        m.positionOffset = {0, 1, 0};
        m.ignoreRotation = true;
    });
    zone_ = Sim().map->CreatePlacementZone(AreaType::land, AreaType::water, tower->Position(), Definition().radius,
                                           AddBehaviorToIceTowerMutator(*ice));
}

void FreezeNearbyWater::OnUpdatedModel() {
    // The zone is resized in place. If there is none yet, CreateZone reads the new radius itself.
    if (zone_) zone_->radius = Definition().radius;
}

void FreezeNearbyWater::DestroyZone() {
    // The member is emptied before the map is called, so a second call does nothing, and the local
    // reference holds the zone until the map is done with it.
    if (const Ref<PlacementZone> zone = std::exchange(zone_, nullptr)) Sim().map->DestroyPlacementZone(*zone, nullptr);
}

void AddMakeshiftArea::OnAttatched() {
    // Without points there is no area. The handle stays empty, and OnDestroy has nothing to
    // remove.
    if (Definition().points.Length() > 0) addedArea = &Sim().map->CreateArea(*CreatePlaceableAreaModel());
}

Ref<AreaModel> AddMakeshiftArea::CreatePlaceableAreaModel() {
    const AddMakeshiftAreaModel& definition = Definition();
    std::vector<Vector2> outline;
    // The points are offsets from the tower, fixed to where it stands at this moment. With the
    // tower at (100, 50, 10), the point (5, 5, 3) becomes (105, 55).
    for (const Vector3& point : definition.points) outline.push_back((point + tower->Position()).ToVector2());
    return Make<AreaModel>(definition.name + "Area", [&](AreaModel& m) {
        m.id = Sim().map->GetNextFreeAreaID();
        m.polygon = new Polygon(std::move(outline));
        // The last point alone gives the height: 3 + 10 = 13 for that tower. It needs at least one
        // point, which OnAttatched has checked.
        m.height = (definition.points[definition.points.Length() - 1] + tower->Position()).z;
        m.type = definition.newAreaType;
        m.renderHeightOffset = definition.renderHeightOffset;
        m.filterInTowerSizes = definition.filterInTowerSizes;
        m.filterOutSpecificTowers = definition.filterOutSpecificTowers;
        m.ignoreZAxisTowerCollision = definition.ignoreZAxisTowerCollision;
    });
}

void AddMakeshiftArea::OnDestroy() {
    // The map may have dropped the area before the tower goes. The definition decides whether the
    // towers on it go too.
    if (Area* area = addedArea.Get()) Sim().map->DestroyArea(*area, tower, Definition().destroyTowersOnAreaWhenSold);
}

// One match between the two lists is enough. "all" matches any name, but an empty list of names
// gives false even then. "Land" also matches an empty name, and the capitals in "Water" and "Land"
// are bridged by hand.
bool IgnoreTowersBlocker::FilterTowers(const Array<Text>& names) const {
    const auto isSame = [](Text ignored, Text name) {
        return ignored == "all" || ignored == name || (ignored == "Water" && name == "water") ||
               (ignored == "Land" && (name == "land" || name == ""));
    };
    for (Text ignored : Definition().filteredTowers)
        for (Text name : names)
            if (isSame(ignored, name)) return true;
    return false;
}

// ---- where it stands ------------------------------------------------------------------------------------------------

// On water it stands a little higher.
class PlacementAreaTypeHeightSetting final : public TowerBehavior {
public:
    RUNS(PlacementAreaTypeHeightSetting, TowerBehavior, PlacementAreaTypeHeightSettingModel)

    void OnPlace() override {
        const std::vector<Area*> areas = Sim().map->GetOrderedAreaListForTowerPosition(tower, tower->Position());
        if (areas.empty() || areas.front()->Definition().type != AreaType::water) return;
        // From the water, not from where it is: a tower that is restored or moved is placed again.
        const Vector3 at = tower->Position();
        // With water at 2 and a waterHeight of 1.5 the tower comes to 3.5 however often it is
        // placed; added to its own height, it would be at 5 the second time.
        tower->SetPosition({at.x, at.y, areas.front()->RenderHeight() + Definition().waterHeight});
    }
};
SIMULATION_CLASS(PlacementAreaTypeHeightSetting)

// Scatters things along the tracks that are in use when the tower comes. They leave with it.
class PlaceAlongTrack final : public TowerBehavior {
public:
    RUNS(PlaceAlongTrack, TowerBehavior, PlaceAlongTrackModel)

    void OnAttatched() { PlaceObjects(); }

private:
    void PlaceObjects() {
        const Spawner& spawner = *Sim().map->spawner;
        for (Path* path : spawner.GetSpawnPathsForRound(spawner.spawnedRound)) Scatter(*path);
    }
    // The order of the draws is the same on every peer.
    void Scatter(Path& start) {
        const PlaceAlongTrackModel& things = Definition();
        const Array<Text> assets = things.objectsToPlacePath;
        // With nothing to choose from it returns before the first draw, so the random sequence
        // stays untouched.
        if (assets.Length() == 0) return;
        MatchRandom& random = Sim().random;
        TrackWalk walk(start);
        // The end is tested after the step, so even a very short track gets one thing.
        do {
            // The draw is cut down to an index: 0.7 with 3 assets gives 2.1 and so the last one.
            // Each draw up to the offset has a statement of its own, because C++ does not fix the
            // order in which the arguments of a call are evaluated.
            const Text asset = assets[TruncToInt(random.NextDouble() * assets.Length())];
            const float spacing = Within(things.spacingMin, things.spacingMax, random.NextDouble());
            const float rotation = Within(things.rotationMin, things.rotationMax, random.NextDouble());
            const float scale = Within(things.scaleMin, things.scaleMax, random.NextDouble());
            const float offset = Within(things.offsetMin, things.offsetMax, random.NextDouble());
            const Vector3 point = walk.Step(spacing);
            const Vector2 at = Beside(point, offset, random.NextDouble());
            Entity* thing = Sim().SpawnEffect({.asset = asset,
                                               .position = {at.x, at.y, point.z},
                                               .rotation = rotation,
                                               .lifespan = 99999,
                                               .scale = scale});
            // An effect may fail to appear, but its six draws are made by then, so the sequence
            // does not depend on it.
            if (thing) AddDependant(*thing);
        } while (!walk.IsOver());
    }
};
SIMULATION_CLASS(PlaceAlongTrack)

// ---- range ----------------------------------------------------------------------------------------------------------

void TowerRadius::OnInitialise() { range = tower->Definition().range; }

void TowerRadius::Process(int) {
    // While isLate_ is set, range still has its earlier value; this step reads it anew, once.
    if (std::exchange(isLate_, false)) range = tower->Definition().range;
}

void TowerRadius::State(MatchState& state) {
    // Both are saved, as range can differ from the definition while the flag is set.
    state.Add("range", range);
    state.Add("isLate", isLate_);
}

void GlobalRangeCircle::OnInitialise() { rangeMesh = &tower->entity->AddBehavior<GlobalRangeMesh>(); }

void GlobalRangeCircle::OnDestroy() {
    // The mesh is a behavior of the tower's entity, which may have removed it already; then the
    // handle is empty.
    if (GlobalRangeMesh* mesh = rangeMesh.Get()) tower->entity->RemoveBehavior(*mesh);
}

}  // namespace simulation

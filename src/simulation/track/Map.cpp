/*
 * Holds the ground of a match and answers where towers may stand, what blocks a line of sight and
 * where tracks start and end. OnInitialise builds it from the map's model, and later calls add or
 * take away areas and zones. Areas are kept highest first, so the first one found at a point is
 * the top one, which placement and height lookups rely on. When ground or a placement zone goes,
 * CanPlace judges the standing towers again and those that fail are sold. Several queries share
 * intersects_ as scratch space, so its content lasts only until the next of them.
 */
#include "simulation/track/Map.h"

#include <algorithm>
#include <limits>

#include <fmt/core.h>

#include "models/maps/MapEventModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/behaviors/Placement.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/CollisionChecker.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/MapEvents.h"
#include "simulation/track/MapGizmos.h"
#include "simulation/track/PathManager.h"
#include "simulation/track/Removeable.h"
#include "simulation/track/Splitter.h"
#include "simulation/units/Spawner.h"
#include "util/Constants.h"

namespace simulation {

SIMULATION_CLASS(Area)
SIMULATION_CLASS(MapBlocker)
SIMULATION_CLASS(Map)

void Area::OnInitialise() {
    // CountsFor compares this with the time at which a tower was made, which is how ground that
    // appears under a standing tower is left out of its checks.
    createdAt = Sim().time.elapsed;
    name = Definition().name;
}

void Area::State(MatchState& state) {
    state.Add("type", static_cast<int>(Definition().type));
    state.Add("createdAt", createdAt);
}

// ---- set-up ---------------------------------------------------------------------------------------------------------

void Map::OnInitialise() {
    // The order matters: the path manager must exist before the junction is initialised with it,
    // and the blockers come last because creating them refreshes tower caches and the collision
    // checker.
    MapModel& map = Definition();
    mapWideQuorbSpeed = map.mapWideQuorbSpeed;

    const ScratchList<RootBehavior*> made;
    entity->AddBehaviorFromModels(AsModels(map.areas.Without([](const AreaModel* area) { return area->isDisabled; })),
                                  &*made);
    // Goes through the new areas backwards, so that they enter the list with the last of the model
    // first.
    for (int i = made->Count() - 1; i >= 0; --i) {
        auto* area = static_cast<Area*>((*made)[i]);
        areas.Add(area);
        area->oo = areas.Count();
    }
    // Puts higher areas first: the comparison gives 1 when a is lower than b and so belongs behind
    // it. CreateArea keeps the same order when it inserts.
    areas.Sort([](const Area* a, const Area* b) { return a->Height() < b->Height() ? 1 : 0; });
    AreasChanged();
    // Disabled areas count here too, since they can still be created later under their own id.
    // With ids 3 and 7 the next free one is at least 8.
    for (const AreaModel* area : map.areas) nextFreeAreaID_ = std::max(nextFreeAreaID_, area->id + 1);

    entity->AddBehaviorFromModels(AsModels(map.removeables));
    // Gizmos and events get an entity of their own each, unlike the removeables, which are
    // behaviors of the map's entity.
    for (MapGizmoModel* gizmo : map.gizmos)
        gizmos.Add(static_cast<MapGizmo*>(Factory().Create<Entity>().AddBehaviorFromModel(*gizmo, true)));
    for (MapEventModel* event : map.mapEvents)
        mapEvents.Add(static_cast<MapEvent*>(Factory().Create<Entity>().AddBehaviorFromModel(*event, true)));

    pathManager = &entity->AddBehavior<PathManager>();
    pathManager->Init(map.paths);
    spawner = &entity->AddBehavior<Spawner>();
    // A map without a spawner model, or whose spawner names no forward splitter, gets a plain
    // junction made on the spot, so spawnJunction_ is set in either case.
    const Ref<SplitterModel> junction = map.spawner ? map.spawner->forwardSplitter : nullptr;
    spawnJunction_ = Splitter::GetSplitter(junction ? *junction : *Make<SplitterModel>("Spawner"));
    spawnJunction_->Init(*pathManager);
    spawnJunction_->UpdateActivePaths();
    spawner->spawnJunction = spawnJunction_.Get();

    // Goes by the blocker's own flag and not by its parent area, so an enabled blocker is created
    // even if the area it belongs to is disabled.
    CreateBlockers([](const BlockerModel& blocker) { return !blocker.isDisabled; });
}

// A second step for the events, which OnInitialise has only created.
void Map::Init() {
    for (MapEvent* event : mapEvents) event->Init();
}

// Rebuilds the list of sight-blocking areas that the line and wall queries go through. It must
// follow each change to areas, or those queries would miss a new area or hold a pointer to one
// that is gone.
void Map::AreasChanged() {
    blockerAreas_.Clear();
    for (Area* area : areas)
        if (area->Definition().isBlocker) blockerAreas_.Add(area);
}

// Makes a blocker for each definition that the filter accepts, on an entity of its own that is
// registered as a dependant of the map's. Nothing checks whether a definition already has its
// blocker, so a second call with the same filter makes a second set.
template <class Wanted>
void Map::CreateBlockers(Wanted wanted) {
    bool isAny = false;
    for (BlockerModel* definition : Definition().blockers) {
        if (!wanted(*definition)) continue;
        Entity& own = *Factory().CreateEntityWithBehavior<TransformBehavior>().entity;
        auto& blocker = own.AddBehavior<MapBlocker>();
        entity->AddDependant(own);
        blocker.SetPosition(definition->circle->position);
        blocker.SetRadius(definition->circle->radius);
        blocker.parentId = definition->parentId;
        blockers.Add(&blocker);
        isAny = true;
    }
    // Told once after the whole batch, and not at all if nothing was made, because the refresh
    // goes over every tower.
    if (isAny) BlockersChanged();
}

// Tower caches are renewed before the event is raised, so listeners already find them up to date;
// the collision checker takes in the blockers after the listeners have run.
void Map::BlockersChanged() {
    UpdateThrowCaches();
    OnBlockersChanged.Raise();
    Sim().collisionChecker->FillBlockers();
}

void Map::UpdateThrowCaches() {
    for (Tower& tower : Factory().GetUncast<Tower>()) tower.UpdateThrowCache();
}

// ---- where towers may stand -----------------------------------------------------------------------------------------

// Around a tower with a rectangular footprint; none for the others, which are circles.
static std::optional<AABB> FootprintBox(Vector2 at, const TowerModel& towerModel, float scale = 1) {
    // The widths are full widths, so each side lies half a width from the centre. A width of 20 at
    // scale 1 reaches 10 to either side, at scale 0.5 only 5.
    const auto* rectangle = models::As<RectangleFootprintModel>(towerModel.footprint);
    if (!rectangle) return {};
    const Vector2 halfExtents{rectangle->xWidth * (0.5f * scale), rectangle->yWidth * (0.5f * scale)};
    return AABB{at - halfExtents, at + halfExtents};
}

// Picks the test by the two shapes: box against box, box against circle whichever of the two is
// the box, or circle against circle. Circles may touch: radii of 6 and 8 overlap below a distance
// of 14, and at exactly 14 the comparison of 196 with 196 lets the tower through.
static bool OverlapsOtherTower(Vector2 at, const TowerModel& towerModel, const Tower& tower) {
    const TowerModel& other = tower.Definition();
    const Vector2 centre = tower.Position().ToVector2();
    const std::optional<AABB> box = FootprintBox(at, towerModel), otherBox = FootprintBox(centre, other);
    if (otherBox) return box ? box->AABBCollision(*otherBox) : otherBox->CircleCollision(at, towerModel.radius);
    if (box) return box->CircleCollision(centre, other.radius);
    return centre.DistanceSquared(at) < Math::Pow2(other.radius + towerModel.radius);
}

// A tower that stands already is not affected by ground that came later.
static bool CountsFor(const Area& area, const Tower* existing) {
    // Without an existing tower, as when placing a new one, all ground counts. The comparison is
    // strict, so ground made at the same moment as the tower does not count for it either.
    return !existing || area.createdAt < existing->createdAt;
}

// A zone opens an area when it is meant for that type of ground, the tower could stand on the type
// that the zone stands in for, the zone lies no lower than the area, and the point is strictly
// within its radius.
static bool IsOpenedBy(const PlacementZone& zone, Vector2 at, const AreaModel& area, TowerModel& towerModel) {
    return zone.canPlaceOnMapAreaType == area.type && towerModel.IsTowerPlaceableInAreaType(zone.towerAreaType) &&
           zone.position.z >= area.height && zone.position.DistanceSquared2(at) < zone.radius * zone.radius;
}

static bool CanHaveTowerSize(const AreaModel& area, TowerModel& towerModel) {
    // The names filtered out are looked for inside the base id, so an entry also excludes towers
    // whose id merely contains it.
    for (const Text tower : area.filterOutSpecificTowers)
        if (towerModel.baseId.Contains(tower)) return false;
    // An empty list of sizes admits every size.
    return area.filterInTowerSizes.Length() == 0 || area.filterInTowerSizes.Contains(towerModel.GetTowerSize());
}

// Judges a new tower when existing is null, and otherwise whether a standing one may remain. A
// standing tower is checked against the ground alone: it returns before blocker zones and other
// towers, because it would find itself among the towers and count as blocked.
bool Map::CanPlace(Vector2 at, TowerModel& towerModel, Tower* existing) const {
    const FootprintModel* footprint = towerModel.footprint.Get();
    if (!existing && !IsPointOnMap(at)) return false;
    if (existing && footprint && footprint->ignoresPlacementCheck) return true;
    // Areas are sorted highest first, so this finds the top area at the point. For a standing
    // tower, newer ground is passed over and the older ground below it decides.
    const auto baseArea = std::find_if(areas.begin(), areas.end(), [&](const Area* area) {
        return CountsFor(*area, existing) && area->IsPointInside(at);
    });
    if (baseArea == areas.end()) return true;

    const AreaModel& base = (*baseArea)->Definition();
    // The tower's own kind of ground is enough by itself; a placement zone is asked only when that
    // fails.
    if (!towerModel.IsTowerPlaceableInAreaType(base.type) && !DoesPlacementZoneMakeAreaValid(at, base, towerModel))
        return false;
    if (!CanHaveTowerSize(base, towerModel) || ReachesOverEdges(at, towerModel, base, existing)) return false;
    if (existing) return true;
    if (BlockedByBlockerZone(at, towerModel)) return false;
    return (footprint && footprint->ignoresTowerOverlap) || !BlockedByTower(at, towerModel, base);
}

bool Map::DoesPlacementZoneMakeAreaValid(Vector2 at, const AreaModel& area, TowerModel& towerModel) const {
    return std::any_of(placementZones.begin(), placementZones.end(),
                       [&](const Ref<PlacementZone>& zone) { return IsOpenedBy(*zone, at, area, towerModel); });
}

// Uses the same test as DoesPlacementZoneMakeAreaValid, so the zones that let a tower stand
// somewhere are the ones whose mutators OnTowerCreated hands out.
std::vector<Ref<PlacementZone>> Map::GetInfluencingPlacementZones(Vector2 at, const AreaModel& area,
                                                                  TowerModel& towerModel) const {
    std::vector<Ref<PlacementZone>> zones;
    for (const Ref<PlacementZone>& zone : placementZones)
        if (IsOpenedBy(*zone, at, area, towerModel)) zones.push_back(zone);
    return zones;
}

// Whether it reaches over the edge of its own area, or of another kind of ground that lies as high or a little higher.
// The rim of the tower may.
bool Map::ReachesOverEdges(Vector2 at, TowerModel& towerModel, const AreaModel& base, const Tower* existing) const {
    // The footprint is scaled by this before it is tested against the edges, which is what leaves
    // the rim out.
    constexpr float kScale = Constants::towerPlaceOverlapRadiusScale;
    const std::optional<AABB> box = FootprintBox(at, towerModel, kScale);
    const auto reachesOver = [&](const AreaModel& area) {
        intersects_.clear();
        if (box) area.polygon->FindIntersections(*box, intersects_);
        else area.polygon->FindIntersections(at, towerModel.radius * kScale, intersects_);
        return !intersects_.empty();
    };
    const bool isAmphibious = towerModel.IsAmphibiousBased();
    // An amphibious tower on ground at height 0 or below may cross the edge of its own area, as at
    // a shore; the loop below still tests it against the neighbouring ground.
    if (!(isAmphibious && base.height <= 0) && reachesOver(base)) return true;
    for (const Area* other : areas) {
        const AreaModel& area = other->Definition();
        const float higher = area.height - base.height;
        // Only ground from 0 to 5 above the base is tested. With a base at 10, areas at 10 to 15
        // count, while one at 9 or 16 is passed over. Ground of the base's own type does not get
        // in the way.
        if (!CountsFor(*other, existing) || !(higher >= 0 && higher <= 5) || area.type == base.type) continue;
        // At equal height an amphibious tower may straddle two kinds of ground if it could stand
        // on both.
        if (isAmphibious && higher == 0 && towerModel.IsTowerPlaceableInAreaType(area.type) &&
            towerModel.IsTowerPlaceableInAreaType(base.type))
            continue;
        if (reachesOver(area)) return true;
    }
    return false;
}

bool Map::BlockedByBlockerZone(Vector2 at, const TowerModel& towerModel) const {
    const std::optional<AABB> box = FootprintBox(at, towerModel);
    return std::any_of(blockerZones.begin(), blockerZones.end(), [&](const Ref<BlockerZone>& zone) {
        if (box) return !zone->inverse && box->CircleCollision(zone->position.ToVector2(), zone->radius);
        const float distance = zone->position.DistanceSquared2(at);
        // An inverse zone blocks what is outside it, and the whole circle of the tower must fit
        // in. With a zone radius of 50 and a tower radius of 8, an inverse zone blocks from a
        // distance of 42 outwards, an ordinary one up to and including 58.
        return zone->inverse ? distance >= Math::Pow2(zone->radius - towerModel.radius)
                             : distance <= Math::Pow2(zone->radius + towerModel.radius);
    });
}

// Whether a standing tower lets this one overlap it, because of its kind or of the ground that it needs.
static bool IsIgnoredBy(const TowerModel& towerModel, const Tower& standing) {
    // The standing tower decides, not the new one: without this behavior on it, nothing is
    // ignored.
    const auto* ignored = standing.entity->GetBehavior<IgnoreTowersBlocker>();
    return ignored && (ignored->FilterTowers({towerModel.baseId}) || ignored->FilterTowers(towerModel.placeableArea));
}

bool Map::BlockedByTower(Vector2 at, const TowerModel& towerModel, const AreaModel& base) const {
    for (const Tower& tower : Factory().GetUncast<Tower>()) {
        const FootprintModel* footprint = tower.Definition().footprint.Get();
        if (footprint && footprint->doesntBlockTowerPlacement) continue;
        // On such ground, towers whose height differs by 5 or more from that of the base are
        // passed over, so one may be placed below or above another.
        if (base.ignoreZAxisTowerCollision && Math::Abs(tower.Position().z - base.height) >= 5) continue;
        if (OverlapsOtherTower(at, towerModel, tower) && !IsIgnoredBy(towerModel, tower)) return true;
    }
    return false;
}

void Map::SetNumberPlayers(int count) {
    // Any other count leaves the layout as it was.
    if (count < 1 || count > 4) return;
    AreaLayoutType wanted = count <= 2 ? AreaLayoutType::PLAYERS_2 : AreaLayoutType::PLAYERS_4;
    for (CoopAreaLayoutModel* layout : Definition().coopAreaLayouts) {
        // A layout without borders wins over one for the number of players unless that comes first.
        if (layout->areaLayoutType == AreaLayoutType::FREE_FOR_ALL) wanted = AreaLayoutType::FREE_FOR_ALL;
        else if (layout->areaLayoutType != wanted) continue;
        // After a layout without borders, wanted has changed, so those for a number of players no
        // longer match. With three players and the layouts PLAYERS_2, FREE_FOR_ALL, PLAYERS_4, the
        // first is skipped, the second is taken and the third skipped; with PLAYERS_4 in front,
        // the loop stops there.
        coopLayoutModelToUse = Ref<CoopAreaLayoutModel>(layout);
        if (wanted != AreaLayoutType::FREE_FOR_ALL) break;
    }
}

// One area that contains the point and is closed to the player is enough to refuse. A point
// outside all areas of the layout is allowed.
bool Map::CheckCoopPlacement(Vector2 at, const InputManager& player) const {
    if (!coopLayoutModelToUse || coopLayoutModelToUse->areaLayoutType == AreaLayoutType::FREE_FOR_ALL) return true;
    for (const CoopAreaModel* area : coopLayoutModelToUse->areaModels)
        if (!player.MayBuildIn(area->areaIndex) && area->polygon->IsPointInside(at)) return false;
    return true;
}

// Gives the tower what it needs to stand on foreign ground.
void Map::OnTowerCreated(Tower& tower) {
    const Vector2 at = tower.Position().ToVector2();
    for (const Area* area : areas) {
        // The tower has to stand on this area, not merely above or below it, so the heights may
        // differ by at most 1. The negated form also skips the area if the difference is not a
        // number.
        if (!(Math::Abs(area->RenderHeight() - tower.Position().z) <= 1) || !area->IsPointInside(at)) continue;
        // On ground of its own kind it needs no help from a zone, and the areas that follow are
        // not looked at.
        if (tower.Definition().IsTowerPlaceableInAreaType(area->Definition().type)) return;
        for (const Ref<PlacementZone>& zone : GetInfluencingPlacementZones(at, area->Definition(), tower.Definition()))
            if (zone->mutator) tower.AddMutatorIncludeSubTowers(*zone->mutator, {});
    }
}

// It leaves behind what its old ground gave it.
void Map::OnTowerMoved(Tower& tower) {
    // Takes off the mutators of every zone still listed, then lets OnTowerCreated add those for
    // the new place. A zone already erased from the list is not covered, so its mutator must be
    // removed beforehand.
    for (const Ref<PlacementZone>& zone : placementZones)
        if (zone->mutator) tower.RemoveMutatorIncludeSubTowers(*zone->mutator);
    OnTowerCreated(tower);
}

Ref<PlacementZone> Map::CreatePlacementZone(AreaType towerAreaType, AreaType canPlaceOnMapAreaType, Vector3 position,
                                            float radius, Ref<BehaviorMutator> mutator) {
    Ref<PlacementZone> zone = new PlacementZone();
    zone->towerAreaType = towerAreaType;
    zone->canPlaceOnMapAreaType = canPlaceOnMapAreaType;
    zone->position = position;
    zone->radius = radius;
    zone->mutator = std::move(mutator);
    placementZones.push_back(zone);
    return zone;
}

void Map::DestroyPlacementZone(PlacementZone& zone, Tower* ignore) {
    // The list may hold the last reference to the zone, and it is still read after being erased,
    // so this one keeps it alive until the end.
    const Ref<PlacementZone> held = &zone;
    if (std::erase(placementZones, held) == 0) return;
    // The zone must be out of the list by now, or CanPlace would still count it and no tower would
    // lose its ground.
    const std::vector<Handle<Tower>> leaving = TowersThatCannotStay(ignore);
    for (Tower& tower : Factory().GetUncast<Tower>()) {
        if (&tower == ignore || !zone.mutator || !tower.IsMutatedBy(zone.mutator->id)) continue;
        // OnTowerMoved goes through the listed zones and no longer meets this one, so its mutator
        // is taken off here first.
        tower.RemoveMutator(*zone.mutator);
        OnTowerMoved(tower);  // perhaps onto another zone
    }
    Sell(leaving);
}

// Passes each tower as its own existing one, so it is judged by its ground. Only collects them,
// because selling changes the set of towers being gone through.
std::vector<Handle<Tower>> Map::TowersThatCannotStay(const Tower* ignore) const {
    std::vector<Handle<Tower>> towers;
    for (Tower& tower : Factory().GetUncast<Tower>()) {
        if (&tower != ignore && !CanPlace(tower.Position().ToVector2(), tower.Definition(), &tower))
            towers.emplace_back(&tower);
    }
    return towers;
}

// One sale may take other towers with it.
void Map::Sell(const std::vector<Handle<Tower>>& towers) {
    for (const Handle<Tower>& held : towers)
        if (Tower* tower = held.Get()) Sim().towerManager->SellTower(*tower, tower->owner);
}

Ref<BlockerZone> Map::AddBlockerZone(Vector3 position, float radius, bool inverse) {
    Ref<BlockerZone> zone = new BlockerZone();
    zone->position = position;
    zone->radius = radius;
    zone->inverse = inverse;
    blockerZones.push_back(zone);
    return zone;
}

// A zone that is not in the list changes nothing.
void Map::RemoveBlockerZone(BlockerZone& zone) { std::erase(blockerZones, Ref<BlockerZone>(&zone)); }

// ---- the ground -----------------------------------------------------------------------------------------------------

Area& Map::CreateArea(AreaModel& areaModel) {
    auto& area = static_cast<Area&>(*entity->AddBehaviorFromModel(areaModel));
    // Goes in behind the higher areas but ahead of those of equal height, so the newest wins
    // there. With heights 10, 5, 5, 0, a new area of 5 lands at index 1.
    int place = 0;
    while (place < areas.Count() && areas[place]->Height() > area.Height()) ++place;
    areas.InsertRange(place, {&area});
    AreasChanged();
    // Brings along the blockers that name this area as their parent, whether or not they are
    // marked as disabled.
    if (areaModel.isBlocker)
        CreateBlockers([&](const BlockerModel& blocker) { return blocker.parentId == areaModel.id; });
    return area;
}

// Creates the first area with this name, even a disabled one; if there is none, it logs an error
// and leaves the map unchanged.
void Map::CreateAreaFromExistingModel(Text areaName) {
    for (AreaModel* area : Definition().areas) {
        if (area->name != areaName) continue;
        CreateArea(*area);
        return;
    }
    LogError(fmt::format("CreateAreaFromExistingModel - no model matches name: {}", areaName.View()));
}

void Map::DestroyArea(Area& area, Tower* ignore, bool forceDestroyTowers) {
    // An area that is not in the list, such as one already destroyed, is left alone.
    if (!areas.Contains(&area)) return;
    bool isBlockerGone = false;
    // The index moves on only when the blocker stays; after a removal the next one has slid into
    // the same place.
    for (int i = 0; i < blockers.Count();) {
        MapBlocker& blocker = *blockers[i];
        if (blocker.parentId != area.Definition().id) {
            ++i;
            continue;
        }
        blockers.RemoveAt(i);
        entity->RemoveDependant(*blocker.entity);
        blocker.entity->Destroy();
        isBlockerGone = true;
    }
    std::vector<Handle<Tower>> leaving;
    // Forced removal picks the towers that stand on this area, so it has to look while the area
    // still exists.
    if (forceDestroyTowers) {
        for (Tower& tower : Factory().GetUncast<Tower>()) {
            const Vector3 at = tower.Position();
            if (&tower != ignore && Math::Abs(at.z - area.RenderHeight()) <= 1 && area.IsPointInside(at.ToVector2()))
                leaving.emplace_back(&tower);
        }
    }
    areas.Remove(&area);
    AreasChanged();
    entity->RemoveBehavior(area);
    // Without force, it is asked who can stay on what remains, so the area must be out of the list
    // first. A tower survives if the ground below suits it.
    if (!forceDestroyTowers) leaving = TowersThatCannotStay(ignore);
    Sell(leaving);
    if (isBlockerGone) BlockersChanged();
}

// Gives the top area at the point because of the order of the list, or null where there is none.
Area* Map::GetFirstAreaAt(Vector2 at) const {
    for (Area* area : areas)
        if (area->IsPointInside(at)) return area;
    return nullptr;
}

float Map::GetTerainHeight(Vector2 at) const {
    const Area* area = GetFirstAreaAt(at);
    return area ? area->RenderHeight() : 0;
}

AreaType Map::GetAreaAt(Vector2 at) const {
    const Area* area = GetFirstAreaAt(at);
    return area ? area->Definition().type : AreaType::unplaceable;
}

std::vector<Area*> Map::GetAllAreasOfTypeThatTouchPoint(Vector2 at) const {
    std::vector<Area*> found;
    for (Area* area : areas)
        if (area->IsPointInside(at)) found.push_back(area);
    return found;
}

// The test of the centre catches a circle that lies wholly inside an area and so crosses none of
// its edges.
std::vector<Area*> Map::GetAllAreasOfTypeThatTouchCircle(Vector2 at, float radius) const {
    std::vector<Area*> found;
    for (Area* area : areas) {
        intersects_.clear();
        area->Definition().polygon->FindIntersections(at, radius, intersects_);
        if (!intersects_.empty() || area->IsPointInside(at)) found.push_back(area);
    }
    return found;
}

// The result keeps the order of areas, highest first. Ground newer than the tower is dropped; with
// a null tower nothing is, and off the map the list is empty.
std::vector<Area*> Map::GetOrderedAreaListForTowerPosition(const Tower* tower, Vector3 position) const {
    if (!IsPointOnMap(position)) return {};
    std::vector<Area*> found = GetAllAreasOfTypeThatTouchPoint(position.ToVector2());
    std::erase_if(found, [tower](const Area* area) { return !CountsFor(*area, tower); });
    return found;
}

bool Map::IsPointOnMap(Vector2 at, float border) {
    // The y of a ground point is the world's z, hence the mixed limits. A positive border widens
    // the map on all four sides, a negative one narrows it.
    return at.x >= Constants::worldXMin - border && at.x <= Constants::worldXMax + border &&
           at.y >= Constants::worldZMin - border && at.y <= Constants::worldZMax + border;
}

Vector2 Map::GetPointWithinMap(Vector2 at, float border) {
    return {Math::Clamp(at.x, Constants::worldXMin - border, Constants::worldXMax + border),
            Math::Clamp(at.y, Constants::worldZMin - border, Constants::worldZMax + border)};
}

// ---- sight ----------------------------------------------------------------------------------------------------------

bool Map::IsTargetLineClear(Vector3 a, Vector3 b) const {
    const AABB line{{Math::Min(a.x, b.x), Math::Min(a.y, b.y)}, {Math::Max(a.x, b.x), Math::Max(a.y, b.y)}};
    for (const Area* area : blockerAreas_) {
        const Polygon& polygon = *area->Definition().polygon;
        // Only the height of the start counts: an area blocks if it is higher than a, whatever the
        // height of b. The comparison of bounds spares the costlier polygon test for areas that
        // the line cannot reach.
        if (!(a.z < area->Height()) || line.minBounds.x > polygon.maxPoint.x || line.maxBounds.x < polygon.minPoint.x ||
            line.minBounds.y > polygon.maxPoint.y || line.maxBounds.y < polygon.minPoint.y) {
            continue;
        }
        if (polygon.Intersects(a.ToVector2(), b.ToVector2())) return false;
    }
    return true;
}

bool Map::FindBlockerIntersection(Vector3 a, Vector3 b, Vector2& out) const {
    intersects_.clear();
    for (const Area* area : blockerAreas_) {
        if (a.z < area->Height())
            area->Definition().polygon->FindIntersections(a.ToVector2(), b.ToVector2(), intersects_);
    }
    // Without a crossing, out is the end of the line, so it can be used whatever the result.
    // Otherwise it is the crossing nearest to a, over all blocking areas together.
    out = b.ToVector2();
    float nearest = std::numeric_limits<float>::infinity();
    for (const Vector2 crossing : intersects_) {
        const float distance = a.DistanceSquared2(crossing);
        if (distance < nearest) {
            nearest = distance;
            out = crossing;
        }
    }
    return !intersects_.empty();
}

void Map::GetBlockerEdges(Vector3 from, std::vector<BlockerEdge>& list) const {
    list.clear();
    for (const Area* area : blockerAreas_) {
        if (!(from.z < area->Height())) continue;
        const std::vector<Vector2>& points = area->Definition().polygon->points;
        for (std::size_t i = 1; i < points.size(); ++i) list.push_back({points[i - 1], points[i]});
    }
}

void Map::GetBlockerWalls(Vector3 from, std::vector<BlockerWall>& list) const {
    list.clear();
    const Vector2 point = from.ToVector2();
    for (const Area* area : blockerAreas_) {
        const float height = area->Height();
        if (!(from.z < height)) continue;
        const std::vector<Vector2>& points = area->Definition().polygon->points;
        const std::size_t count = points.size();
        for (std::size_t i = 0; i < count; ++i) {
            // The indices wrap round the polygon: with four points and i at 0, a is point 3, and
            // with i at 3, c is point 0. The count is added before subtracting because the index
            // is unsigned and cannot go below 0.
            const Vector2 a = points[(i + count - 1) % count], b = points[i], c = points[(i + 1) % count];
            const bool isLeftOfNext = Math::FindSideOfLineFromPoint(point, b, c) > 0;
            const bool isLeftOfLast = Math::FindSideOfLineFromPoint(point, a, b) > 0;
            // The wall from b to c is left out when the point is on the positive side of both it
            // and the wall before it.
            if (isLeftOfNext && isLeftOfLast) continue;
            // Compares the two walls that meet at b: 1 if the point is on the positive side of the
            // earlier one only, -1 if of this one only, and 0 if of neither.
            const int side = isLeftOfLast ? 1 : isLeftOfNext ? -1 : 0;
            const bool isInternalAngle = Math::FindSideOfLineFromPoint(c, a, b) < 0;
            list.push_back({{b.x, b.y, height}, {c.x, c.y, height}, side, isInternalAngle});
        }
    }
}

// ---- tracks ---------------------------------------------------------------------------------------------------------

// A place just inside or outside the map may lie on the track before or behind.
std::vector<Vector3> Map::GetTrackStartPoints(float offset) const {
    std::vector<Vector3> found;
    for (const Ref<Path>& path : pathManager->paths) {
        // A hidden track counts while it is active. One with an entry router is left out, since it
        // is not entered from outside but through that router.
        if ((!path->isHidden || path->isActive) && !path->entryRouter)
            found.push_back(path->PeekPointWithinFullPath(path->spawnDist + offset));
    }
    return found;
}

std::vector<Vector3> Map::GetTrackEndPoints(float offset) const {
    std::vector<Vector3> found;
    for (const Ref<Path>& path : pathManager->paths) {
        if ((!path->isHidden || path->isActive) && !path->exitRouter)
            found.push_back(path->PeekPointWithinFullPath(path->leakDist + offset));
    }
    return found;
}

Path* Map::FindPath(Text pathName) const {
    Path* path = pathManager->GetPath(pathName);
    // A wrong name is logged and gives null, so the two methods that change a track then do
    // nothing.
    if (!path)
        Sim().logOnce.Error(fmt::format("{}: there is no track {}", Definition().mapName.View(), pathName.View()));
    return path;
}

// Sets the flag alone; the junction, the path manager and the throw caches are brought up to date
// by UpdateActivePaths, which the caller has to run.
void Map::ChangePathActiveness(Text pathName, bool isActive) {
    if (Path* path = FindPath(pathName)) path->isActive = isActive;
}

void Map::ChangePathHiddeness(Text pathName, bool isHidden) {
    if (Path* path = FindPath(pathName)) path->isHidden = isHidden;
}

void Map::UpdateActivePaths() {
    spawnJunction_->UpdateActivePaths();
    pathManager->UpdateActivePaths();
    // Comes last, so the towers work out their caches from the tracks as just updated.
    UpdateThrowCaches();
}

void Map::State(MatchState& state) {
    state.Add("mapWideQuorbSpeed", mapWideQuorbSpeed);
    state.Add("nextFreeAreaID", nextFreeAreaID_);
    // Areas and zones are written in the order in which they are kept, so that order is part of
    // the recorded state.
    for (const Area* area : areas) state.Add("area", area->Id);
    for (const Ref<PlacementZone>& zone : placementZones) state.Add("placementZone", zone->position);
    for (const Ref<BlockerZone>& zone : blockerZones) state.Add("blockerZone", zone->position);
    spawnJunction_->State(state);
}

}  // namespace simulation

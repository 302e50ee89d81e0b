/*
 * Gives attacks places to aim at instead of units: a point that was picked, the last press of the
 * pointer, or positions generated around the tower. Generated positions are worked out ahead and
 * kept in lists, so that a shot only chooses among them, and the lists are built anew when the
 * tower moves. Their randomness comes from Sim().random, which makes the number and order of draws
 * part of the course of the match. The staggered mode shares its point with the ordinary mode on
 * the same tower, and moves its weapon's lastEmission to fit between the shots of other towers.
 */
#include "simulation/attacks/PointSuppliers.h"

#include "models/towers/FootprintModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/weapons/Weapon.h"
#include "util/Numbers.h"

namespace simulation {

SIMULATION_CLASS(TargetSelectedPoint)
SIMULATION_CLASS(TargetStaggeredShots)
SIMULATION_CLASS(TargetPointer)
SIMULATION_CLASS(RandomPosition)

// ---- the player's point ---------------------------------------------------------------------------------------------

void TargetSelectedPoint::OnInitialise() {
    Sim().OnSelectionChanged.Add<&TargetSelectedPoint::OnSelectionChanged>(this);
    const auto starts = Sim().map->GetTrackStartPoints(40);
    // Without any start point targetPoint stays at the origin. needsTarget_ is left true in both
    // cases, because this is only a default and not a choice of the player.
    if (!starts.empty()) targetPoint = starts.front();
}

void TargetSelectedPoint::OnUpdatedModel() { targetImg_.SetScale(Definition().scale); }

void TargetSelectedPoint::OnDestroy() {
    Sim().OnSelectionChanged.Remove<&TargetSelectedPoint::OnSelectionChanged>(this);
    StopDraw();
}

void TargetSelectedPoint::State(MatchState& state) {
    state.Add("targetPoint", targetPoint);
    state.Add("needsTarget", needsTarget_);
}

// Ends the wait for the player's input as well: once needsTarget_ is false,
// NeedsTargetTypeCustomInputSetup no longer asks for a point. The marker is moved along, in case
// it is on show.
void TargetSelectedPoint::SetTargetPosition(Vector3 position) {
    targetPoint = position;
    needsTarget_ = false;
    targetImg_.MoveTo(position);
}

CustomInputData TargetSelectedPoint::GetTargetTypeCustomInputData() const {
    const float scale = Definition().scale;
    return SelectTargetCIData{.targetImageId = Definition().display,
                              .targetImageScale = {scale, scale, scale},
                              .helperMessage = "MortarMessage"};
}

void TargetSelectedPoint::ApplyTargetTypeData(const CustomInputAnswer& data) {
    // An answer that holds something other than a Vector2 is ignored, and the old point stays. The
    // answer is flat, so the height is looked up in the map.
    if (const auto* at = std::get_if<Vector2>(&data))
        SetTargetPosition({at->x, at->y, Sim().map->GetTerainHeight(*at)});
}

void TargetSelectedPoint::OnSelectionChanged(SelectableObject* selected) {
    // Whatever else is selected hides the marker, and so does null when the selection is cleared.
    if (selected == attack->tower) StartDraw();
    else StopDraw();
}

void TargetSelectedPoint::StartDraw() { targetImg_.Show(Sim(), Definition().display, targetPoint, Definition().scale); }

void TargetPointer::PointerDown(float x, float y) {
    Tower& tower = *attack->tower;
    // Compares squares, which saves the root. A press at exactly the radius still counts: with a
    // radius of 10, a distance of 10 gives 100 >= 100 and moves the point, while 9 gives 81 and
    // leaves it.
    if (tower.Position().DistanceSquared2(Vector2{x, y}) >= tower.Definition().radiusSquared) targetPoint_ = {x, y, 0};
}

void TargetPointer::State(MatchState& state) { state.Add("targetPoint", targetPoint_); }

// ---- in turns -------------------------------------------------------------------------------------------------------

void TargetStaggeredShots::OnInitialise() {
    // Needed for a tower that begins with this mode already chosen. If its weapon does not exist
    // yet, Stagger returns without changing anything.
    if (attack->tower->targetType.id == GetName()) Stagger();
}

template <class Callback>
void TargetStaggeredShots::ForEachOtherPoint(Callback&& callback) const {
    attack->tower->entity->ForEachBehaviorInDependants<TargetSelectedPoint>([&](TargetSelectedPoint& other) {
        // This class is itself a TargetSelectedPoint, so the search can come upon it too. Without
        // the test, GetTargetTypeCustomInputData and ApplyTargetTypeData would call themselves
        // without end.
        if (!other.Is<TargetStaggeredShots>()) callback(other);
    });
}

void TargetStaggeredShots::OnSwitchedTo() {
    Sim().towerManager->OnTowerCreated.Add<&TargetStaggeredShots::OnTowerCreated>(this);
    // The ordinary mode may have been given a new point while this one was not in use, so its
    // point is copied before the first shot.
    ForEachOtherPoint([this](TargetSelectedPoint& other) { TakePoint(other); });
    Stagger();
}

void TargetStaggeredShots::OnSwitchedFrom() {
    Sim().towerManager->OnTowerCreated.Remove<&TargetStaggeredShots::OnTowerCreated>(this);
}

CustomInputData TargetStaggeredShots::GetTargetTypeCustomInputData() const {
    CustomInputData data = TargetSelectedPoint::GetTargetTypeCustomInputData();
    // The ordinary mode's data replaces its own, which remains only as a fallback for a tower
    // without that mode. With several, the last one visited wins.
    ForEachOtherPoint([&](const TargetSelectedPoint& other) { data = other.GetTargetTypeCustomInputData(); });
    return data;
}

void TargetStaggeredShots::ApplyTargetTypeData(const CustomInputAnswer& data) {
    TargetSelectedPoint::ApplyTargetTypeData(data);
    // Passes the answer on, so that the point stays the same when the player goes back to the
    // ordinary mode.
    ForEachOtherPoint([&](TargetSelectedPoint& other) { other.ApplyTargetTypeData(data); });
}

void TargetStaggeredShots::OnTowerCreated(Tower&, TowerModel& definition, float, bool) {
    // Only a new tower of the kind that Stagger looks at can change the pauses.
    if (definition.baseId == Definition().filterTower) Stagger();
}

static int SortByLowest(int a, int b) { return a < b ? -1 : a > b ? 1 : 0; }

// Collects when the others shot last and when they are due next, sorts these times and puts its
// own last shot in the middle of the longest pause. With a rate of 60 and others at 100 and 120,
// the times are 100, 120, 160 and 180; the longest pause is 40, from 120, so lastEmission becomes
// 140. One rate later, 200 is again midway between 180 and 220.
void TargetStaggeredShots::Stagger() {
    const ScratchList<Tower*> towers;
    Sim().towerManager->GetTowersByBaseId(Definition().filterTower, *towers);
    if (towers->Count() < 2) return;
    // An attack makes its weapons after its modes.
    if (!thisWeaponBehavior_)
        attack->tower->entity->ForEachBehaviorInDependants<Weapon>(
            [this](Weapon& last) { thisWeaponBehavior_ = &last; });
    // Called too early, it finds no weapon; the next call looks again, since the handle is still
    // empty.
    if (!thisWeaponBehavior_) return;

    const ScratchList<int> fireTimes;
    for (Tower* tower : *towers) {
        if (tower == attack->tower) continue;
        Attack* staggered = nullptr;
        tower->entity->ForEachBehaviorInDependants<Attack>([&](Attack& own) {
            if (own.CheckIfCreatedBehaviorExists<TargetStaggeredShots>()) staggered = &own;
        });
        if (!staggered) continue;
        staggered->entity->ForEachBehaviorInDependants<Weapon>([&](Weapon& other) {
            const int rate = other.rateFrames;
            // Weapons with another rate drift against this one, so that no fixed place between
            // their shots would last.
            if (rate != thisWeaponBehavior_->rateFrames) return;
            // A weapon that is ready at once has no last shot to go by. It is treated as if it had
            // fired one rate before its tower was created, which makes last + rate the moment of
            // creation.
            const int last =
                other.lastEmission == Weapon::kReadyAtOnce ? tower->createdAtRoundTime - rate : other.lastEmission;
            fireTimes->Add(last);
            fireTimes->Add(last + rate);
        });
    }
    fireTimes->Sort(SortByLowest);
    // Starts below any possible pause, so the first pair is always taken. Of equal pauses the
    // earliest wins, and with no times at all lastEmission stays as it was.
    int longest = -1;
    for (int i = 1; i < fireTimes->Count(); ++i) {
        const int before = (*fireTimes)[i - 1], pause = (*fireTimes)[i] - before;
        if (pause <= longest) continue;
        longest = pause;
        thisWeaponBehavior_->lastEmission = before + pause / 2;
    }
}

// ---- places around the tower ----------------------------------------------------------------------------------------

static Ref<TowerModel> Probe(const RandomPositionModel& definition, bool blocks) {
    // A tower that is never built and serves only as a question to Map::CanPlace. The two variants
    // differ in the footprint's three flags alone, so a place that only the second one fits is one
    // that other towers block.
    return Make<TowerModel>("", [&](TowerModel& m) {
        m.baseId = m.towerSet = m.display = "";
        m.cost = m.range = 0;
        m.radius = definition.targetRadius;
        m.placeableArea = {definition.areaType};
        m.isSubTower = true;
        m.footprint = Make<CircleFootprintModel>("", [&](CircleFootprintModel& f) {
            f.radius = definition.targetRadius;
            f.doesntBlockTowerPlacement = f.ignoresPlacementCheck = f.ignoresTowerOverlap = !blocks;
        });
    });
}

void RandomPosition::OnInitialise() {
    // Probes and offsets have to exist before CheckPositions, which dereferences the first and
    // walks the second.
    towerModelBlocks_ = Probe(Definition(), true);
    towerModelDoesNotBlock_ = Probe(Definition(), false);
    CalculatePossibleOffsets();
    CheckPositions();
    Sim().towerManager->OnTowerCreated.Add<&RandomPosition::TowerCreated>(this);
    Sim().towerManager->OnTowerDestroyed.Add<&RandomPosition::TowerDestroyed>(this);
}

void RandomPosition::OnDestroy() {
    Sim().towerManager->OnTowerCreated.Remove<&RandomPosition::TowerCreated>(this);
    Sim().towerManager->OnTowerDestroyed.Remove<&RandomPosition::TowerDestroyed>(this);
}

void RandomPosition::State(MatchState& state) {
    // The lists are saved although they could be filled again, because their order comes from
    // random draws. The offsets follow from the definition and are left out.
    state.Add("index", index_);
    state.Add("unblockedPositions", unblockedPositions_);
    state.Add("positionsBlockedByTowers", positionsBlockedByTowers_);
    state.Add("invalidPositions", invalidPositions_);
}

void RandomPosition::TowerCreated(Tower& tower, TowerModel&, float, bool) { TowerDestroyed(tower); }

void RandomPosition::TowerDestroyed(Tower& tower) {
    const FootprintModel* footprint = tower.Definition().footprint.Get();
    // A tower without a footprint is taken to block. One that does not block changes no result,
    // and skipping it also avoids a new shuffle.
    if (!footprint || !footprint->doesntBlockTowerPlacement) CheckPositions();
}

// Rings around the tower; neighbours on a ring are as far apart as the rings are.
void RandomPosition::CalculatePossibleOffsets() {
    const RandomPositionModel& m = Definition();
    if (m.pointDistance <= 0) return;
    // Whole rings only, and the outermost may stay short of maxDistance: from 10 to 40 at a
    // distance of 10 there are 3, with radii 10, 20 and 30.
    const int rings = TruncToInt((m.maxDistance - m.minDistance) / m.pointDistance);
    for (int ring = 0; ring < rings; ++ring) {
        const float radius = m.minDistance + m.pointDistance * static_cast<float>(ring);
        possibleOffsets_.Add({0, radius, 0});
        // NaN on rings too small for two.
        const float step = 2 * Math::Asin(m.pointDistance * 0.5f / radius) * Math::Rad2Deg;
        // Stops one step before the full turn, so that the last point does not crowd the first.
        // With a step of 60 it adds 60 to 300, six points in all; the 0.01 keeps the last one
        // despite rounding. Comparisons with NaN are false, which leaves such a ring its single
        // point.
        for (int i = 1; step * static_cast<float>(i) < 360 - step + 0.01f; ++i) {
            Vector3 offset{0, 1, 0};
            offset.Rotate(step * static_cast<float>(i));
            possibleOffsets_.Add(offset * radius);
        }
    }
}

void RandomPosition::CheckPositions() {
    // The lists stay empty then, and GetTargets can offer only an empty Target.
    if (Definition().ignoreTerrain) return;
    const Map& map = *Sim().map;
    const float trackDistance = Definition().idealDistanceWithinTrack;
    const auto fits = [&](Vector2 at) -> SizedList<Vector3>& {
        const auto any = [](PathSegment&) { return true; };
        // Too far from the track counts as invalid, whatever stands there. A distance of 0 or less
        // turns this test off.
        if (trackDistance > 0 && !map.pathManager->GetPathSegmentsInRange(at, trackDistance, false, false, any))
            return invalidPositions_;
        // The order matters: the stricter probe goes first, and only where it fails does the
        // second tell towers from other obstacles.
        if (map.CanPlace(at, *towerModelBlocks_)) return unblockedPositions_;
        return map.CanPlace(at, *towerModelDoesNotBlock_) ? positionsBlockedByTowers_ : invalidPositions_;
    };
    unblockedPositions_.Clear();
    positionsBlockedByTowers_.Clear();
    invalidPositions_.Clear();
    for (const Vector3& offset : possibleOffsets_) {
        const Vector2 at = (attack->tower->Position() + offset).ToVector2();
        if (Map::IsPointOnMap(at)) fits(at).Add({at.x, at.y, map.GetTerainHeight(at)});
    }
    for (auto* positions : {&unblockedPositions_, &positionsBlockedByTowers_, &invalidPositions_}) {
        // Shuffles each list from its end, swapping every entry with one at or before it. GetFrom
        // can then simply walk the list and still give places in random order.
        for (int last = positions->Count() - 1; last > 0; --last)
            std::swap((*positions)[Sim().random.Next(last + 1)], (*positions)[last]);
    }
}

bool RandomPosition::GetFrom(const SizedList<Vector3>& positions, TargetCallback& callback) {
    // One index serves all three lists. Set to the last entry, it wraps round to 0 in the next
    // step: 7 in a list of 3 becomes 2, then 0.
    if (index_ >= positions.Count()) index_ = positions.Count() - 1;  // of a longer list
    // Tries each place once at most, beginning after the one given last. Because index_ outlives
    // the call, the next shot goes on from there.
    for (int i = 0; i < positions.Count(); ++i) {
        index_ = (index_ + 1) % positions.Count();
        Vector3 at = positions[index_];
        // Moves a copy, so the stored place does not wander from shot to shot.
        if (Definition().randomOffset > 0) at.RandomOffsetFromRadius(Sim().random, Definition().randomOffset);
        if (callback(Target(at))) return true;
    }
    return false;
}

void RandomPosition::GetTargets(TargetCallback callback) {
    if (possibleOffsets_.IsEmpty() && callback(Target())) return;
    // From best to worst: places that only towers block come before invalid ones, and a later list
    // is used only if the callback refused the whole of the earlier ones.
    for (const auto* positions : {&unblockedPositions_, &positionsBlockedByTowers_, &invalidPositions_}) {
        if (!positions->IsEmpty() && GetFrom(*positions, callback)) return;
    }
    callback(Target());
}

// Anywhere around the tower, as far as the map goes.
class RandomPositionBasic final : public TargetSupplier {
public:
    RUNS(RandomPositionBasic, TargetSupplier, RandomPositionBasicModel)

    void OnInitialise() { PreparePositions(); }
    void OnUpdatedModel() { PreparePositions(); }
    void TowerMoved() override { PreparePositions(); }
    bool CanHaveTarget() const override { return true; }
    void GetTargets(TargetCallback callback) override {
        callback(Target(positions_[Sim().random.Next(0, positions_.Count())].ToVector3()));
    }
    void State(MatchState& state) { state.Add("positions", positions_); }

private:
    // Makes up to 100 places and drops those that fail the map test. The distance, not the area,
    // is evenly spread, so places lie denser near the tower: from 20 to 60, a draw of 0.25 gives
    // 30.
    void PreparePositions() {
        const RandomPositionBasicModel& m = Definition();
        const Vector2 tower = attack->tower->Position().ToVector2();
        positions_.Clear();
        for (int i = 0; i < 100; ++i) {
            const double away = Sim().random.NextDouble();
            const float angle = static_cast<float>(Sim().random.NextDouble() * 6.2831854820251465);
            const float distance = static_cast<float>(away * (m.maxRadius - m.minRadius) + m.minRadius);
            const Vector2 at{tower.x + Math::Cos(angle) * distance, tower.y + Math::Sin(angle) * distance};
            if (Map::IsPointOnMap(at, -m.mapBorder)) positions_.Add(at);
        }
        // GetTargets picks an entry without checking for an empty list, so there must be at least
        // one.
        if (positions_.IsEmpty()) positions_.Add(tower);
    }
    SizedList<Vector2> positions_;
};
SIMULATION_CLASS(RandomPositionBasic)

}  // namespace simulation

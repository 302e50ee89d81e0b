/*
 * Answers where an aim is and whether it still holds. The kinds of aim are tried in a fixed order,
 * different for the two questions, and the first that was set decides. A unit or tower that is
 * gone is answered with its remembered place.
 */
#include "simulation/projectiles/Target.h"

#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"

namespace simulation {

Target::Target(Quorb* unit, Vector3 offset) : quorb(unit), quorbTargetOffset(offset) {
    if (unit) lastQuorbPosition = unit->Position();
}

Target::Target(Tower& aim) : tower(&aim), lastQuorbPosition(aim.Position()) {}

bool Target::IsValid() const {
    // A unit that was set but is gone ends it here; a point or tower set beside it does not make
    // the target valid again.
    if (quorb.WasSet()) return quorb && !quorb->Invulnerable();
    if (pathSegment) return true;
    return tower.WasSet() ? bool(tower) : position.has_value();
}

std::optional<Vector3> Target::Position() const {
    if (position) return position;
    if (quorb.WasSet()) return quorb ? quorb->Position() + quorbTargetOffset : lastQuorbPosition;
    if (pathSegment) return pathSegment->path->DistanceToPoint(pathSegment->centre);
    if (tower.WasSet()) return tower ? tower->Position() : lastQuorbPosition;
    return std::nullopt;
}

std::optional<Vector3> Target::Position() {
    const std::optional<Vector3> at = std::as_const(*this).Position();
    // A live unit or tower guarantees that there is a value to read. For a unit, the offset is
    // remembered with it.
    if (!position && (quorb || (!quorb.WasSet() && tower))) lastQuorbPosition = *at;
    return at;
}

float QuorbTargetProxy::Distance() const { return quorb->distanceTraveled; }

void Target::State(MatchState& state) const {
    state.Add("unit", quorb);
    state.Add("tower", tower);
    state.Add("point", position);
    state.Add("offset", quorbTargetOffset);
}

}  // namespace simulation

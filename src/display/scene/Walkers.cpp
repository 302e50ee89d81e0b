/*
 * Moves each walking entity on once a frame, however many objects show it, and poses them all from
 * that one progress. A frame runs from BeginFrame through the Step calls to EndFrame, and its list
 * of changes stays readable until the next BeginFrame.
 */
#include "display/scene/Walkers.h"

#include <cmath>

#include "async/Loop.h"
#include "engine/world/Projection.h"

namespace display {
namespace {

constexpr float kFacingRight = 90, kFacingLeft = 270;

}  // namespace

float Walkers::Step(int groupId, Vector2 place, engine::Gait& gait) {
    const auto [entry, isNew] = walkers_.try_emplace(groupId);
    Walker& walker = entry->second;
    // Starts at its present place, so its first frame has no distance to walk.
    if (isNew) walker = {engine::Gait::Progress::OfWalker(groupId), place};
    if (!std::exchange(walker.isSeen, true)) {
        const Vector2 way = place - std::exchange(walker.place, place);
        const float length = way.Magnitude();
        // Going nearly straight up or down, or standing still, keeps the old side, so the figure
        // doesn't flicker between both.
        if (std::abs(way.x) > engine::kMirrorSlack * length) walker.facesLeft = way.x < 0;
        gait.Advance(walker.progress, length, async::DeltaTime());
    }
    gait.Follow(walker.progress);
    return walker.facesLeft ? kFacingLeft : kFacingRight;
}

void Walkers::EndFrame() {
    for (auto entry = walkers_.begin(); entry != walkers_.end();) {
        if (std::exchange(entry->second.isSeen, false)) {
            ++entry;
        } else {
            // Whoever vanished is noted at his last place, so WhoChangedAt finds him only after
            // this.
            Change(entry->first, entry->second.place);
            entry = walkers_.erase(entry);
        }
    }
}

int Walkers::WhoChangedAt(Vector2 place) const {
    constexpr float kFarthest = 6;  // in fast forward it has walked on since
    int nearest = 0;
    float least = kFarthest;
    for (const Changed& changed : changed_) {
        const float distance = changed.place.Distance(place);
        // Exactly 6 away is already too far, and of two equally near the earlier one stays.
        if (distance >= least) continue;
        least = distance;
        nearest = changed.groupId;
    }
    return nearest;
}

}  // namespace display

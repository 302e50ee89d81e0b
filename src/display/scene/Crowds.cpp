#include "display/scene/Crowds.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/track/Map.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"

namespace display {
namespace {

constexpr float kNear = 10;  // units: a little more than a quorb is wide

}  // namespace

bool Crowds::IsHidden(int entity) const { return std::ranges::binary_search(hidden_, entity); }

void Crowds::Update(const simulation::Simulation& match) {
    Collect(match);
    hidden_.clear();
    drawn_.clear();
    for (std::size_t i = 0; i < units_.size(); ++i) {
        Unit& unit = units_[i];
        unit.isHidden = unit.isHidden && MayHide(i);
        if (unit.isHidden) hidden_.push_back(unit.entity);
        else drawn_.push_back(&unit);
    }
    std::ranges::sort(hidden_);
}

// A pop gives a unit a new layer id; cracks and growth do not. Who is still outside the picture may change unseen: the
// next ones come up behind him.
void Crowds::Collect(const simulation::Simulation& match) {
    const int nextId = std::exchange(nextId_, match.idNext);
    units_.clear();
    match.factory.ForEachLive<simulation::Quorb>([&](const simulation::Quorb& quorb) {
        if (quorb.quorbModel->isRozu || !quorb.path || !quorb.display || !quorb.display->node.IsShown()) return;
        const simulation::DisplayNode& node = quorb.display->node;
        const bool isNew = quorb.layerId >= nextId || !simulation::Map::IsPointOnMap(*node.position);
        units_.push_back({.entity = node.groupId,
                          .look = quorb.quorbModel->display,
                          .wayLeft = quorb.path->MaxDistUntilLeak() - quorb.distanceTraveled,
                          .place = node.position->ToVector2(),
                          .isNew = isNew,
                          .isHidden = isNew || IsHidden(node.groupId)});
    });
    std::ranges::sort(units_, {}, [](const Unit& unit) { return std::pair(unit.wayLeft, unit.entity); });
}

// Only between a drawn one of his look and another who follows, both close by. So the first and the last are drawn, and
// no tower shoots at a bare road. Other looks do not count: they walk at other speeds, and would leave him alone.
bool Crowds::MayHide(std::size_t index) const {
    const Unit& unit = units_[index];
    // The way that is left does not tell two roads apart.
    const auto areTogether = [](const Unit& one, const Unit& other) {
        return one.look == other.look && one.place.Distance(other.place) <= kNear;
    };
    const Unit* ahead = nullptr;
    for (const Unit* other : drawn_ | std::views::reverse) {
        if (ahead || unit.wayLeft - other->wayLeft > kNear) break;
        if (areTogether(*other, unit)) ahead = other;
    }
    if (!ahead || (unit.isNew && unit.wayLeft - ahead->wayLeft >= SpacingFor(unit))) return false;
    for (const Unit& other : units_ | std::views::drop(index + 1)) {
        if (other.wayLeft - ahead->wayLeft > kNear) break;
        if (areTogether(*ahead, other)) return true;
    }
    return false;
}

// How far apart those of his look are drawn. In one place that is up to three of all looks together, and one more for
// each tenfold of them.
float Crowds::SpacingFor(const Unit& unit) const {
    constexpr float kNoCrowd = 3;
    const auto first = std::ranges::lower_bound(units_, unit.wayLeft - kNear / 2, {}, &Unit::wayLeft);
    const auto last = std::ranges::upper_bound(units_, unit.wayLeft + kNear / 2, {}, &Unit::wayLeft);
    const auto all = static_cast<float>(last - first);
    if (all <= kNoCrowd) return 0;
    const auto alike = static_cast<float>(std::ranges::count(first, last, unit.look, &Unit::look));
    return kNear / (kNoCrowd + std::log10(all / kNoCrowd)) * all / alike;
}

}  // namespace display

/*
 * Turns the tracks of a map's scene into definitions. A path takes its points from the PointSource
 * on its object, its ends from markers below it, and its junctions from the splitters it refers
 * to; all places are converted to simulation space. Splitters and the spawner decide which path
 * comes next, and know the paths by name only. Definitions are built on first request and kept, so
 * changes to the scene must come before that.
 */
#include "maps/Paths.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/objects/Describe.h"
#include "maps/PointSources.h"
#include "util/Log.h"

namespace maps {
namespace {

using models::Make;
using models::PathModel;
using models::PathSpawnerModel;
using models::SplitterModel;

class SpawnPoint : public Component {
public:
    COMPONENT(SpawnPoint, Component)
};

class LeakPoint : public Component {
public:
    COMPONENT(LeakPoint, Component)
};

// Without a marker the place is Vector3::invalid, which cannot be mistaken for a marker that
// stands at the origin.
Vector3 PlaceOf(const Component* marker) {
    return marker ? marker->GetObject().WorldPosition().ToSimulationSpace(true) : Vector3::invalid;
}

class AlternateQuorbSplitter : public Splitter {
public:
    COMPONENT(AlternateQuorbSplitter, Splitter)

private:
    Ref<SplitterModel> MakeKind(Text name) const override { return Make<models::AlternateQuorbsSplitterModel>(name); }
};

class AlternateRoundSplitter : public Splitter {
public:
    COMPONENT(AlternateRoundSplitter, Splitter)

private:
    Ref<SplitterModel> MakeKind(Text name) const override { return Make<models::AlternateRoundSplitterModel>(name); }
};

class AlternateRoundMultiPathSplitter : public Splitter {
public:
    COMPONENT(AlternateRoundMultiPathSplitter, Splitter)

private:
    Ref<SplitterModel> MakeKind(Text name) const override {
        return Make<models::AlternateRoundMultiPathSplitterModel>(
            name, [&](auto& m) { m.groupPaths = ToValueArray(groupPaths); });
    }
    std::vector<int> groupPaths;
};

class RozuOnlySplitter : public Splitter {
public:
    COMPONENT(RozuOnlySplitter, Splitter)

private:
    Ref<SplitterModel> MakeKind(Text name) const override {
        Array<bool> flags(static_cast<int>(rozuOnlyPath.size()));
        // An item left empty counts as false: true, empty, true becomes true, false, true. The
        // places must stay, as they are what the flags are matched by.
        for (int i = 0; i < flags.Length(); ++i) flags[i] = rozuOnlyPath[i].value_or(false);
        return Make<models::RozuOnlySplitterModel>(name, [&](auto& m) { m.rozuOnlyPath = flags; });
    }
    std::vector<std::optional<bool>> rozuOnlyPath;  // the items of a vector<bool> have no address to read into
};

DEFINE_COMPONENT(SpawnPoint) {}
DEFINE_COMPONENT(LeakPoint) {}
DEFINE_COMPONENT(AlternateQuorbSplitter) {}
DEFINE_COMPONENT(AlternateRoundSplitter) {}
DEFINE_COMPONENT(AlternateRoundMultiPathSplitter) { FIELDS(groupPaths); }
DEFINE_COMPONENT(RozuOnlySplitter) { FIELDS(rozuOnlyPath); }

}  // namespace

DEFINE_COMPONENT(Path) {
    FIELDS(isActive, isHidden);
    OPTIONAL_FIELDS(entrySplitter, exitSplitter);
}

Ref<PathModel> Path::Def() {
    if (def_) return def_;
    const Ref<PathModel> path = Make<PathModel>(GetObject().name);
    path->points = Points();
    path->isActive = isActive;
    path->isHidden = isHidden;
    path->spawnPoint = PlaceOf(GetObject().FindBelow<SpawnPoint>());
    path->leakPoint = PlaceOf(GetObject().FindBelow<LeakPoint>());
    // Without a splitter the model stays empty, and PathSpawner::Default goes by just that.
    if (entrySplitter) path->entryModel = entrySplitter->Def();
    if (exitSplitter) path->exitModel = exitSplitter->Def();
    return def_ = path;
}

// A path without a source or without points is logged, not refused: it stays in the definition
// with an empty list.
Array<PointInfo> Path::Points() const {
    const PointSource* source = Get<PointSource>();
    std::optional<PointSource::Infos> points = source ? source->GetPointInfo() : std::nullopt;
    if (!points) {
        util::LogError(fmt::format("{}, name:{}",
                                   source ? "Path PointSource has no point info" : "Path has no PointSource",
                                   GetObject().name.View()));
        return Array<PointInfo>(0);
    }
    // Changes the local copy only; the source keeps its points in scene space.
    for (PointInfo& info : *points) info.point = info.point.ToSimulationSpace(true);
    return ToValueArray(*points);
}

// Must run before Def, which keeps the points it read first. A line with points of its own has its
// list turned round; otherwise the nodes trade places.
void Path::ReverseAllPoints() {
    if (auto* line = Get<PolyLineNodes>(); line && !line->points.points.empty()) {
        std::ranges::reverse(line->points.points);  // its children are no nodes then
        return;
    }
    std::vector<Object*> nodes;
    for (Object* child : GetObject().Children()) {
        // The nodes of a curve are its children, so they take its place in the row: A, a curve of
        // B and C, then D gives A, B, C, D.
        const bool isCurve = child->Get<BezierLineNodes>() || child->Get<CurvedLineNodes>();
        if (isCurve) nodes.insert(nodes.end(), child->Children().begin(), child->Children().end());
        else nodes.push_back(child);
    }
    // Swaps positions from both ends inwards, while objects and their order stay. Of five nodes,
    // the first and fifth and the second and fourth trade places, and the middle one stays. World
    // positions are needed because nodes may have different parents.
    for (std::size_t i = 0; i < nodes.size() / 2; ++i) {
        Object &early = *nodes[i], &late = *nodes[nodes.size() - 1 - i];
        const Vector3 position = early.WorldPosition();
        early.SetWorldPosition(late.WorldPosition());
        late.SetWorldPosition(position);
    }
}

// Keeps order and repeats: a path listed twice is named twice.
Array<Text> PathIds(const std::vector<Weak<Path>>& paths, const Component& owner) {
    std::vector<Text> ids;
    for (const Weak<Path>& path : paths) ids.push_back(Required(path, owner, "a path").GetObject().name);
    return ToValueArray(ids);
}

DEFINE_COMPONENT(Splitter) { OPTIONAL_FIELDS(paths); }

Ref<SplitterModel> Splitter::Def() {
    if (def_) return def_;
    const Ref<SplitterModel> splitter = MakeKind(GetObject().name);
    // Set here for every kind, so MakeKind need not. Names are enough, and asking for the paths'
    // definitions instead could go round in circles, since Path::Def asks its splitters for
    // theirs.
    splitter->paths = PathIds(paths, *this);
    return def_ = splitter;
}

Ref<SplitterModel> Splitter::MakeKind(Text name) const { return Make<SplitterModel>(name); }

DEFINE_COMPONENT(PathSpawner) { FIELDS(forwardSplitter, reverseSplitter); }

Ref<PathSpawnerModel> PathSpawner::Def() {
    if (def_) return def_;
    const Ref<PathSpawnerModel> spawner = Make<PathSpawnerModel>(GetObject().name);
    spawner->forwardSplitter = Required(forwardSplitter, *this, "forwardSplitter").Def();
    spawner->reverseSplitter = Required(reverseSplitter, *this, "reverseSplitter").Def();
    return def_ = spawner;
}

// Stands in when the scene has no spawner. Forwards it takes the paths without an entry splitter,
// in reverse those without an exit splitter. If A has only an exit splitter and B only an entry
// splitter, forwards gets A and reverse gets B.
Ref<PathSpawnerModel> PathSpawner::Default(const Array<PathModel>& paths) {
    const auto overPathsWithout = [&](Text name, Ref<SplitterModel> PathModel::* junction) {
        std::vector<Text> ids;
        for (const PathModel* path : paths) {
            if (!(path->*junction)) ids.push_back(path->pathId);
        }
        return Make<models::AlternateQuorbsSplitterModel>(name, [&](auto& m) { m.paths = ToValueArray(ids); });
    };
    return Make<PathSpawnerModel>("spawnerDefault", [&](PathSpawnerModel& m) {
        m.forwardSplitter = overPathsWithout("forwardDefault", &PathModel::entryModel);
        m.reverseSplitter = overPathsWithout("reverseDefault", &PathModel::exitModel);
    });
}

}  // namespace maps

#pragma once

#include "maps/Definitions.h"
#include "models/maps/MapEventModels.h"
#include "models/maps/MapModels.h"

namespace maps {

class Splitter;

// A track along the point source on its object, whose name is its id. Units come and go at the SpawnPoint and the
// LeakPoint below it, else at the edge of the map.
class Path : public Component {
public:
    COMPONENT(Path, Component)
    Ref<models::PathModel> Def();

    // For designers: its nodes, and those of the curves among them, swap places end for end.
    void ReverseAllPoints();

private:
    Array<models::PointInfo> Points() const;

    bool isActive = true, isHidden = false;
    Weak<Splitter> entrySplitter, exitSplitter;
    Ref<models::PathModel> def_;
};

Array<Text> PathIds(const std::vector<Weak<Path>>& paths, const Component& owner);

// A junction. Its subclasses say who takes which of the paths.
class Splitter : public Component {
public:
    COMPONENT(Splitter, Component)
    Ref<models::SplitterModel> Def();

protected:
    virtual Ref<models::SplitterModel> MakeKind(Text name) const;

private:
    std::vector<Weak<Path>> paths;
    Ref<models::SplitterModel> def_;
};

// Where new units come from, forwards and in reverse mode.
class PathSpawner : public Component {
public:
    COMPONENT(PathSpawner, Component)
    Ref<models::PathSpawnerModel> Def();

    // For a map without one: units take in turn all the paths that nothing leads to.
    static Ref<models::PathSpawnerModel> Default(const Array<models::PathModel>& paths);

private:
    Weak<Splitter> forwardSplitter, reverseSplitter;
    Ref<models::PathSpawnerModel> def_;
};

}  // namespace maps

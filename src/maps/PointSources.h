#pragma once

#include <optional>
#include <vector>

#include "maps/Definitions.h"

// The lines of tracks and the outlines of areas. Their points are the scene's, with y up; whoever reads them converts.
namespace maps {

using models::PointInfo;

// What holds for units at one node of a track.
class PathPointInfo : public Component {
public:
    COMPONENT(PathPointInfo, Component)
    Text id;  // by which a removable changes it
    float quorbScale = 1, rozuScale = 1;
    bool quorbsInvulnerable = false, rozusInvulnerable = false;
};

// A node that lies where another object does.
class PointReference : public Component {
public:
    COMPONENT(PointReference, Component)
    Weak<Object> point;
};

class PointSource : public Component {
public:
    COMPONENT(PointSource, Component)
    using Points = std::vector<Vector3>;
    using Infos = std::vector<PointInfo>;

    // The base class has no list. A line that cannot be drawn is a MapError.
    std::optional<Points> GetPoints() const;
    std::optional<Points> GetPointsLocal() const { return GetPoints(); }
    std::optional<Infos> GetPointInfo() const { return Trace(Use::track); }

    // Where its nodes are, those of nested lines left out.
    virtual Points NodePositions() const;

    static PointInfo CreatePointInfo(const PathPointInfo* annotation, Vector3 position);

protected:
    enum class Use : std::uint8_t { outline, track };  // a track is never closed
    virtual std::optional<Infos> Trace(Use) const { return {}; }
};

// Straight from node to node. Its nodes are its children, of which each may be a curve of its own; or they are written
// in `points`, and its children are free for other things.
class PolyLineNodes : public PointSource {
public:
    COMPONENT(PolyLineNodes, PointSource)

    // "x,z x,z …" in the object's own space.
    struct Written {
        std::vector<Vector2> points;
    };
    Written points;
    float height = 0;  // of the written points, which stay where they are on the screen
    bool close = false;

    Points NodePositions() const override;

protected:
    std::optional<Infos> Trace(Use use) const override;
    virtual Infos Connect(Infos nodes) const { return nodes; }

private:
    Infos WrittenNodes() const;
    Infos ChildNodes(Use use) const;
};

// A node, then two handles and a node for each section.
class BezierLineNodes : public PolyLineNodes {
public:
    COMPONENT(BezierLineNodes, PolyLineNodes)

protected:
    Infos Connect(Infos nodes) const override;
};

// A smooth curve through the nodes.
class CurvedLineNodes : public PolyLineNodes {
public:
    COMPONENT(CurvedLineNodes, PolyLineNodes)
    int samplesPer100Units = 100;

protected:
    Infos Connect(Infos nodes) const override;
};

}  // namespace maps

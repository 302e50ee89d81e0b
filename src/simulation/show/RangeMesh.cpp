/*
 * Builds two kinds of overlay from the walls around a point: the circle a tower reaches with
 * shadows in it, and the part of the map hidden from a place. Both send rays from that point,
 * aimed above all at the ends of walls, and join neighbouring rays into triangles. That only works
 * if the rays are added or sorted by angle. The vertices are relative to the point, so the caller
 * has to place the finished mesh. No state is kept between calls.
 */
#include "simulation/show/RangeMesh.h"

#include <algorithm>
#include <limits>

#include "simulation/match/Simulation.h"
#include "simulation/track/Map.h"
#include "util/Geometry.h"

namespace simulation {

SIMULATION_CLASS(MeshBehavior)
SIMULATION_CLASS(RangeMesh)
SIMULATION_CLASS(GlobalRangeMesh)

static constexpr float kFarthest = std::numeric_limits<float>::max();

// ---- the range of a tower -------------------------------------------------------------------------------------------

namespace {

// Spokes from the centre. Between two of them lie three bands: what is seen, the shadow behind something, and the rim.
class RangeMeshBuilder {
public:
    // `lines` must equal the number of AddLine calls to come, because the first line is joined to
    // the last by that count. The walls are held by reference and must outlive the builder.
    RangeMeshBuilder(const std::vector<BlockerWall>& walls, Vector2 centre, float range, bool ignoreBlockers, int lines)
        : walls_(walls), centre_(centre), range_(range), ignoreBlockers_(ignoreBlockers), lines_(lines) {
        mesh.verticies.reserve(lines * kLineVertices);
        mesh.uvs.reserve(lines * kLineVertices);
        mesh.triangles.reserve(lines * 18);
    }

    // Adds three pairs of vertices: centre to seen, seen to inner, inner to outer. Points are
    // repeated so that each band can have its own uvs. On a clear line seen equals inner, and the
    // shadow band has no width there.
    void AddLine(float bearing) {
        const int s = static_cast<int>(mesh.verticies.size());
        // With 50 lines the first one refers to vertex 294, which exists only once the last line
        // has been added. Until then the mesh is not usable.
        const int p = s == 0 ? (lines_ - 1) * kLineVertices : s - kLineVertices;  // the first line joins the last
        // The rim is one unit wide; a range below 1 puts its inner edge at the centre.
        Vector3 inner{0, Max(0.0f, range_ - 1), 0}, outer{0, Max(0.0f, range_), 0};
        inner.Rotate(bearing);
        outer.Rotate(bearing);
        Vector3 seen = inner;
        const bool isClear = !IsBlocked(outer.ToVector2(), seen);

        const float rim = isClear ? 1 : 0.4f;
        mesh.verticies.insert(mesh.verticies.end(), {{0, 0, 0}, seen, seen, inner, outer, inner});
        mesh.uvs.insert(mesh.uvs.end(), {{0.6f, 0.6f}, {0.6f, 0.6f}, {0, 0}, {0, 0}, {rim, rim}, {rim, rim}});
        // Two triangles fill the band between this line and the previous one. For the second line
        // s is 6 and p is 0, so band 2 gives 8, 2, 9 and 9, 2, 3.
        for (int band = 0; band < kLineVertices; band += 2) {
            mesh.triangles.insert(mesh.triangles.end(),
                                  {s + band, p + band, s + band + 1, s + band + 1, p + band, p + band + 1});
        }
    }

    Mesh mesh;

private:
    static constexpr int kLineVertices = 6;

    // Finds the nearest wall hit within range and writes it to `seen`, relative to the centre.
    // Without a hit `seen` keeps the value the caller gave it.
    bool IsBlocked(Vector2 outer, Vector3& seen) const {
        if (ignoreBlockers_) return false;
        float nearest = kFarthest;
        for (const BlockerWall& wall : walls_) {
            Vector2 hit;
            if (!Math::FindIntersectionLineLine(centre_, centre_ + outer, wall.point.ToVector2(),
                                                wall.endPoint.ToVector2(), hit))
                continue;
            const float distance = hit.DistanceSquared(centre_);
            // Distances stay squared on both sides: with range 60, a hit 50 away passes as 2500
            // against 3600. The negated form also rejects a distance that is not a number.
            if (!(distance < nearest) || !(distance <= range_ * range_)) continue;
            nearest = distance;
            seen = (hit - centre_).ToVector3();
        }
        return nearest < kFarthest;
    }

    const std::vector<BlockerWall>& walls_;
    Vector2 centre_;
    float range_;
    bool ignoreBlockers_;
    int lines_;
};

}  // namespace

Mesh RangeMesh::GetMeshStatically(const Simulation& sim, const Vector3& position, float range, bool ignoreBlockers) {
    std::vector<BlockerWall> walls;
    sim.map->GetBlockerWalls(position, walls);
    // Brings bearings into the range of the sectors, which count up from 0: -90 becomes 270.
    const auto bearing = [&](const BlockerWall& wall) {
        const float rotation = (wall.point - position).Rotation();
        return rotation < 0 ? rotation + 360 : rotation;
    };
    std::stable_sort(walls.begin(), walls.end(),
                     [&](const BlockerWall& a, const BlockerWall& b) { return bearing(a) < bearing(b); });
    // Only these walls get extra lines. The count below and the loop must use the same test, or
    // the builder's number of lines would be wrong.
    const auto isCorner = [](const BlockerWall& wall) { return wall.side != 0 || wall.internalAngle; };
    const auto corners = static_cast<int>(std::count_if(walls.begin(), walls.end(), isCorner));

    constexpr int kSectors = 50;
    constexpr float kSector = 360.0f / kSectors;
    RangeMeshBuilder builder(walls, position.ToVector2(), range, ignoreBlockers, kSectors + 2 * corners);
    // Runs once through the sorted walls across all sectors. With sectors of 7.2 degrees, a corner
    // at 10 falls into sector 1, so the lines go 7.2, 9.999, 10.001, 14.4. The last sector takes
    // whatever is left, so no counted corner is missed.
    std::size_t next = 0;
    for (int sector = 0; sector < kSectors; ++sector) {
        builder.AddLine(kSector * static_cast<float>(sector));
        // One line on either side of each corner gives its shadow a sharp edge.
        for (; next < walls.size() &&
               (sector == kSectors - 1 || bearing(walls[next]) < kSector * static_cast<float>(sector + 1));
             ++next) {
            if (!isCorner(walls[next])) continue;
            builder.AddLine(bearing(walls[next]) - 0.001f);
            builder.AddLine(bearing(walls[next]) + 0.001f);
        }
    }
    // A member is not moved on return by itself; without the move the whole mesh would be copied.
    return std::move(builder.mesh);
}

// ---- what a tower does not see of the map ---------------------------------------------------------------------------

namespace {

// Where a ray first hits something, and where it leaves the map behind that; both from where it starts.
struct Pex {
    float angle;
    Vector2 p, extP;
};

// Listed in ring order, so each corner and the next one, with the last leading back to the first,
// form an edge.
constexpr Vector2 kBorder[] = {{-225, -191}, {225, -191}, {225, 191}, {-225, 191}};

// The last edges are those of the border.
std::optional<Pex> CastRay(const std::vector<BlockerEdge>& edges, const Vector3& from, Vector2 ray) {
    float nearest = kFarthest;
    Pex hit{};
    for (std::size_t i = 0; i < edges.size(); ++i) {
        const Vector2 start = edges[i].s, way = edges[i].e - start;
        if (way.x == ray.x || way.y == ray.y) continue;
        // `along` is the place on the edge, from 0 to 1, and `distance` counts lengths of the ray.
        // From 0, 0 with ray 100, 50, the right border gives `along` of about 0.79 and a distance
        // of 2.25, so the hit is 225, 112.5.
        const float along = (ray.y * (from.x - start.x) + ray.x * (start.y - from.y)) / (ray.y * way.x - ray.x * way.y);
        if (!(along >= 0 && along <= 1)) continue;
        const float distance = (start.x + way.x * along - from.x) / ray.x;
        if (!(distance > 0)) continue;
        if (distance < nearest) {
            nearest = distance;
            hit.p = ray * distance;
        }
        // Border edges are known only by being the last four in the list. They also compete as the
        // nearest hit, so on a free view both points coincide and the ring has no width.
        if (i + std::size(kBorder) >= edges.size()) hit.extP = ray * distance;
    }
    if (nearest == kFarthest) return {};
    // Taken from the hit and not from the ray's angle, so that all angles share one range for
    // sorting, even for a ray turned slightly past half a circle.
    hit.angle = Math::Atan2(hit.p.y, hit.p.x);
    return hit;
}

// Between each point and the one behind it, closed to a ring.
Mesh RingOf(const std::vector<Pex>& hits) {
    Mesh mesh;
    for (const Pex& hit : hits) {
        mesh.verticies.push_back(hit.p.ToVector3());
        mesh.verticies.push_back(hit.extP.ToVector3());
    }
    const auto count = static_cast<int>(mesh.verticies.size());
    // Fewer than two hits make no ring; a single triangle without area stands in, so the mesh is
    // never empty.
    if (count < 3) return {.triangles = {0, 0, 0}, .uvs = {{0, 0}}, .verticies = {{0, 0, 0}}};
    mesh.uvs.assign(count, {0, 0});
    // Even vertices are hits, odd ones border points. Each joins the next two, and swapping the
    // order on even ones keeps all triangles facing one way. With six vertices: 0, 2, 1, then 1,
    // 2, 3, and finally 5, 0, 1.
    for (int i = 0; i < count; ++i) {
        const int next = (i + 1) % count, afterNext = (i + 2) % count;
        if (i % 2 == 0) mesh.triangles.insert(mesh.triangles.end(), {i, afterNext, next});
        else mesh.triangles.insert(mesh.triangles.end(), {i, next, afterNext});
    }
    return mesh;
}

}  // namespace

// `radius` sets only the length of the rays, in which distances are measured; walls farther away
// still count.
Mesh GlobalRangeMesh::CalculateVisibilityPolygon(const Simulation& sim, const Vector3& position, float radius) {
    std::vector<BlockerEdge> edges;
    sim.map->GetBlockerEdges(position, edges);
    // The border has to be appended last, because CastRay recognises it by its place.
    for (std::size_t i = 0; i < std::size(kBorder); ++i)
        edges.push_back({kBorder[i], kBorder[(i + 1) % std::size(kBorder)]});

    // A ray at each corner, and one just past it on either side.
    std::vector<Pex> polyPointsToExterior;
    for (const BlockerEdge& towards : edges) {
        const float corner = Math::Atan2(towards.s.y - position.y, towards.s.x - position.x);
        // At the end of a wall one neighbouring ray can be stopped while the other passes. That
        // pair forms the straight side of the shadow.
        for (const float angle : {corner - 0.0001f, corner, corner + 0.0001f}) {
            const Vector2 ray{Math::Cos(angle) * radius, Math::Sin(angle) * radius};
            if (const std::optional<Pex> hit = CastRay(edges, position, ray)) polyPointsToExterior.push_back(*hit);
        }
    }
    std::stable_sort(polyPointsToExterior.begin(), polyPointsToExterior.end(),
                     [](const Pex& a, const Pex& b) { return a.angle < b.angle; });
    return RingOf(polyPointsToExterior);
}

}  // namespace simulation

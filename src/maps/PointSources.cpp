/*
 * Turns the nodes of tracks and areas into lists of points in scene space. PolyLineNodes::Trace
 * gathers nodes from written text or child objects, checks their reach, repeats the first one for
 * a closed outline and hands them to the virtual Connect, where Bezier and curved lines put
 * samples between them. Child curves are traced the same way first, so their samples become nodes
 * of the outer line. RoadOutline instead takes a finished line above it and lays a strip along it.
 * Annotations of nodes travel along in PointInfo.
 */
#include "maps/PointSources.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/objects/Describe.h"
#include "engine/xml/Xml.h"
#include "util/CubicSpline.h"
#include "util/Geometry.h"
#include "util/Log.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace maps {
namespace {

constexpr int kSamplesPerSection = 60;
// A map reaches to 160. A slip of the pen far beyond it would make samples and blockers until the memory is full. What
// is written may be pixels of a drawing.
constexpr float kFarthest = 500, kFarthestWritten = 5000;

Vector2 OnGround(Vector3 point) { return {point.x, point.z}; }
float Length(Vector2 step) { return util::Math::Sqrt(step.x * step.x + step.y * step.y); }

// With what holds `share` of the way from one node to the next, but without an id.
PointInfo Between(const PointInfo& from, const PointInfo& to, float share, Vector3 position) {
    // Equal ends are returned as they are, since the weighted sum could differ from them by
    // rounding. Between 1 and 2, a share of 0.25 gives 1.25.
    const auto mix = [share](float a, float b) { return a == b ? a : a * (1 - share) + b * share; };
    return {.point = position,
            .quorbScale = mix(from.quorbScale, to.quorbScale),
            .rozuScale = mix(from.rozuScale, to.rozuScale),
            .quorbsInvulnerable = from.quorbsInvulnerable && to.quorbsInvulnerable,
            .rozusInvulnerable = from.rozusInvulnerable && to.rozusInvulnerable};
}

// The annotation of some written nodes of the line on its object, counted from 0.
class Stretch : public PathPointInfo {
public:
    COMPONENT(Stretch, PathPointInfo)
    int from = 0, to = 0;
};

// The outline of a road along the nearest line above it. An outline must not cross itself, so a road with a loop is
// made of several parts.
class RoadOutline : public PointSource {
public:
    COMPONENT(RoadOutline, PointSource)

private:
    std::optional<Infos> Trace(Use) const override;
    Points MiddleLine() const;

    float width = 15;
    int part = 1, parts = 1;
};

// Every corner costs time when a tower is placed, so the dense points of curves are thinned.
PointSource::Points RoadOutline::MiddleLine() const {
    // A point is kept only if it lies this far, measured on the ground, from the last one kept.
    constexpr float kSpacing = 4;
    const Object* parent = GetObject().Parent();
    const PolyLineNodes* line = parent ? parent->FindAbove<PolyLineNodes>() : nullptr;
    if (!line) throw MapError(GetObject(), "there is no line above it");
    if (part < 1 || part > parts) throw MapError(GetObject(), "there is no such part");

    const Points all = line->GetPoints().value_or(Points{});
    Points kept;
    for (const Vector3& point : all) {
        if (kept.empty() || Length(OnGround(point - kept.back())) >= kSpacing) kept.push_back(point);
    }
    if (kept.size() < 2) return {};
    // The last point kept may fall short of the line's end, so it is moved there.
    kept.back() = all.back();
    const std::size_t steps = kept.size() - 1;
    // Neighbouring parts share a node, so no gap opens between them. With 10 steps in 3 parts they
    // run over the nodes 0 to 3, 3 to 6 and 6 to 10.
    return {kept.begin() + steps * (part - 1) / parts, kept.begin() + steps * part / parts + 1};
}

// There on one side and back on the other. It goes on a little beyond both ends, into the roads that join there.
std::optional<PointSource::Infos> RoadOutline::Trace(Use) const {
    const Points line = MiddleLine();
    if (line.size() < 2) return Infos{};
    const auto heading = [&](std::size_t i) {
        const Vector2 step = OnGround(line[i + 1] - line[i]);
        return step * (1 / Length(step));
    };
    Infos outline(2 * line.size());
    for (std::size_t i = 0; i < line.size(); ++i) {
        const bool isLast = i + 1 == line.size();
        const Vector2 in = heading(i == 0 ? 0 : i - 1), out = heading(isLast ? i - 1 : i);
        // Half the width, stretched at a bend so that both sides stay parallel to the road. With a
        // width of 15 a straight piece gives a length of 7.5, a right angle about 10.6. The floor
        // of 0.25 keeps the divisor from reaching zero where the line turns back on itself.
        const Vector2 mitre = (in + out) * (width / 2 / std::max(1 + in.x * out.x + in.y * out.y, 0.25f));
        const Vector3 middle = line[i] + Vector3(mitre.x, 0, mitre.y) * (i == 0 ? -1.0f : isLast ? 1.0f : 0.0f);
        const Vector3 aside(-mitre.y, 0, mitre.x);
        outline[i] = CreatePointInfo(nullptr, middle + aside);
        // The far side is filled from the back, so the list runs round the road. Of 3 nodes, the
        // first fills places 0 and 5, the last 2 and 3.
        outline[outline.size() - 1 - i] = CreatePointInfo(nullptr, middle - aside);
    }
    return outline;
}

DEFINE_COMPONENT(Stretch) { FIELDS(from, to); }
DEFINE_COMPONENT(RoadOutline) { FIELDS(width, part, parts); }

}  // namespace

static void ReadValue(engine::Reading&, std::string_view text, PolyLineNodes::Written& value) {
    for (const std::string_view word : engine::xml::Words(text)) {
        const std::optional<Vector2> point = util::ParsePoint(word);
        if (!point) throw engine::BadValue("a list of points like 1,2 3,4");
        // This wide limit is for numbers in the object's own space. CheckReach applies the narrow
        // one after the object's matrix has moved and scaled them.
        if (std::max(std::abs(point->x), std::abs(point->y)) > kFarthestWritten)
            throw engine::BadValue("a list of points near the map");
        value.points.push_back(*point);
    }
}

DEFINE_COMPONENT(PathPointInfo) { FIELDS(id, quorbScale, rozuScale, quorbsInvulnerable, rozusInvulnerable); }
DEFINE_COMPONENT(PointReference) { OPTIONAL_FIELDS(point); }
DEFINE_COMPONENT(PointSource) {}
DEFINE_COMPONENT(PolyLineNodes) { FIELDS(points, height, close); }
DEFINE_COMPONENT(BezierLineNodes) {}
DEFINE_COMPONENT(CurvedLineNodes) { FIELDS(samplesPer100Units); }

// Asks for the outline, so a closed line ends with its first node again. A source without a list
// stays distinct from one with an empty list.
std::optional<PointSource::Points> PointSource::GetPoints() const {
    const std::optional<Infos> infos = Trace(Use::outline);
    if (!infos) return {};
    Points points;
    for (const PointInfo& info : *infos) points.push_back(info.point);
    return points;
}

PointSource::Points PointSource::NodePositions() const {
    Points positions;
    for (const Object* node : GetObject().Children()) positions.push_back(node->WorldPosition());
    return positions;
}

PointInfo PointSource::CreatePointInfo(const PathPointInfo* annotation, Vector3 position) {
    // A node without annotation gets scales of 1, the same as an annotation with its defaults.
    if (!annotation) return {.point = position, .quorbScale = 1, .rozuScale = 1};
    return {.id = annotation->id,
            .point = position,
            .quorbScale = annotation->quorbScale,
            .rozuScale = annotation->rozuScale,
            .quorbsInvulnerable = annotation->quorbsInvulnerable,
            .rozusInvulnerable = annotation->rozusInvulnerable};
}

PointSource::Points PolyLineNodes::NodePositions() const {
    if (points.points.empty()) return PointSource::NodePositions();
    // Added after the object's matrix, so the object's own scale and rotation do not change the
    // height.
    const Vector3 lift = Vector3(0, 0, height).ToDisplaySpace(true);
    Points positions;
    for (const Vector2 point : points.points)
        positions.push_back(GetObject().WorldMatrix()({point.x, 0, point.y}) + lift);
    return positions;
}

// Runs before Connect, so a distant node throws before samples are made for it. The limit holds in
// simulation space, hence the conversion.
static void CheckReach(const PointSource::Infos& nodes, const Object& line) {
    for (const PointInfo& node : nodes) {
        const Vector3 at = node.point.ToSimulationSpace(true);
        if (std::abs(at.x) > kFarthest || std::abs(at.y) > kFarthest)
            throw MapError(line,
                           fmt::format("the point {:.0f},{:.0f} of {} lies far off the map", at.x, at.y, line.Path()));
    }
}

std::optional<PointSource::Infos> PolyLineNodes::Trace(Use use) const {
    Infos nodes = points.points.empty() ? ChildNodes(use) : WrittenNodes();
    CheckReach(nodes, GetObject());
    // Done before Connect, so the closing piece is shaped like the others. A closed Bezier outline
    // of 6 nodes thus becomes 7, a number that its Connect accepts.
    if (close && use == Use::outline && !nodes.empty()) nodes.push_back(nodes.front());
    return Connect(std::move(nodes));
}

PointSource::Infos PolyLineNodes::WrittenNodes() const {
    Infos nodes;
    for (const Vector3 position : NodePositions()) nodes.push_back(CreatePointInfo(nullptr, position));
    for (const Stretch* stretch : GetObject().GetAll<Stretch>()) {
        if (stretch->from < 0 || stretch->to < stretch->from || stretch->to >= std::ssize(nodes))
            throw MapError(GetObject(), "a stretch lies beyond its nodes");
        // Both ends of a stretch are included, so with 5 nodes `to` can be 4 at most. The whole
        // info is replaced except for the position; where stretches overlap, the one visited later
        // wins.
        for (int i = stretch->from; i <= stretch->to; ++i) nodes[i] = CreatePointInfo(stretch, nodes[i].point);
    }
    return nodes;
}

PointSource::Infos PolyLineNodes::ChildNodes(Use use) const {
    Infos nodes;
    int references = 0, sections = 0;
    for (const Object* node : GetObject().Children()) {
        const PointReference* reference = node->Get<PointReference>();
        // Only Bezier and curved children are traced as lines of their own. A child with a plain
        // PolyLineNodes counts as a single node.
        const PolyLineNodes* section = node->Get<BezierLineNodes>();
        if (!section) section = node->Get<CurvedLineNodes>();
        references += reference != nullptr;

        // A reference that points at something goes before a curve on the same child. The
        // annotation still comes from the child, not from the object referred to. An empty
        // reference falls through to the cases below.
        if (reference && reference->point) {
            nodes.push_back(CreatePointInfo(node->Get<PathPointInfo>(), reference->point->WorldPosition()));
        } else if (section) {
            // Trace of a PolyLineNodes returns a list or throws, and neither curve class overrides
            // it, so the optional can be read unchecked.
            std::ranges::copy(*section->Trace(use), std::back_inserter(nodes));
            ++sections;
        } else {
            nodes.push_back(CreatePointInfo(node->Get<PathPointInfo>(), node->WorldPosition()));
        }
    }
    if (nodes.empty() && use == Use::outline) {
        util::LogError(fmt::format(
            "No Points Added in PolyLineNode! Name:{} Num Children: {} PointReferenceCount: {} BezierLineNodeCount: {}",
            GetObject().name.View(), GetObject().Children().size(), references, sections));
    }
    return nodes;
}

PointSource::Infos BezierLineNodes::Connect(Infos nodes) const {
    // Each section adds 3 nodes to the first. No nodes at all are allowed and give an empty line,
    // as does a single node.
    if (!nodes.empty() && nodes.size() % 3 != 1)
        throw MapError(GetObject(), fmt::format("a Bezier line has 4, 7, 10… nodes, not {}", nodes.size()));
    Infos line;
    for (std::size_t i = 1; i < nodes.size(); i += 3) {
        const PointInfo &start = nodes[i - 1], &end = nodes[i + 2];
        // The function takes both ends first, then the two handles. Annotations on handles have no
        // effect, as only start and end are mixed.
        const Points samples = util::Math::MakeBerierPoints(start.point, end.point, nodes[i].point, nodes[i + 1].point,
                                                            kSamplesPerSection);
        line.push_back(start);
        // The first and last samples are replaced by the nodes themselves, which keep their ids. A
        // section gives 60 points, so two give 120, with the node between them twice.
        for (int k = 1; k + 1 < kSamplesPerSection; ++k) {
            line.push_back(Between(start, end, static_cast<float>(k) / (kSamplesPerSection - 1), samples[k]));
            // Between leaves the id out. The samples get one only if both ends agree on it.
            if (start.id == end.id) line.back().id = start.id;
        }
        line.push_back(end);
    }
    return line;
}

// A step without length, or a single sample, would make points that are not numbers, and no two peers would agree.
PointSource::Infos CurvedLineNodes::Connect(Infos nodes) const {
    Infos apart;
    util::CubicSpline::Floats x, z, distances, curveX, curveZ;
    for (const PointInfo& node : nodes) {
        // Distances run along the ground, so a node straight above the last one is dropped too.
        // Comparing the sums also catches a step too small to change the float.
        const float distance = apart.empty() ? 0 : distances.back() + Length(OnGround(node.point - apart.back().point));
        if (!apart.empty() && distance == distances.back()) continue;
        apart.push_back(node);
        distances.push_back(distance);
        x.push_back(node.point.x);
        z.push_back(node.point.z);
    }
    if (apart.size() < 2) return apart;
    // Truncated: at 100 samples per 100 units, a length of 2.5 gives 2 samples.
    const int count = util::TruncToInt(static_cast<float>(samplesPer100Units) * (distances.back() / 100));
    // The spacing below divides by count - 1, so it needs at least 2 samples.
    if (count < 2) return count == 1 ? Infos{apart.front()} : Infos{};

    util::CubicSpline::FitParametric(x, z, count, curveX, curveZ);
    Infos line;
    std::size_t next = 1;
    for (int i = 0; i < count; ++i) {
        // Samples are spread evenly from the first node to the last. As `along` only grows, `next`
        // never has to go back; its bound holds even if rounding carries the last sample past the
        // end. With distances 0, 40 and 100, a sample at 55 lies in the second section with a
        // share of 0.25.
        const float along = distances.back() / static_cast<float>(count - 1) * static_cast<float>(i);
        while (distances[next] < along && next + 1 < apart.size()) ++next;
        const PointInfo &from = apart[next - 1], &to = apart[next];
        const float share = (along - distances[next - 1]) / (distances[next] - distances[next - 1]);
        // Only x and z follow the spline; the height runs straight from node to node.
        const float y = (1 - share) * from.point.y + share * to.point.y;
        line.push_back(Between(from, to, share, {curveX[i], y, curveZ[i]}));
        // Unlike on a Bezier line, one named end is enough to name the samples; if both are named,
        // the earlier node wins.
        line.back().id = from.id.IsNullOrEmpty() ? to.id : from.id;
    }
    return line;
}

}  // namespace maps

#include <cmath>
#include <vector>

#include "authoring/demo/DemoData.h"
#include "models/maps/MapEventModels.h"
#include "models/maps/MapModels.h"
#include "util/Polygon.h"

// The track winds through a town. A hall beside the first stretch stands in the way of what is thrown and seen; a pond
// takes up room.
//
// No corner has whole coordinates: whether a point lies in an area is found along a diagonal, and one that hits a
// corner exactly would go astray.
namespace authoring {
namespace {

constexpr float kTrackWidth = 17.3f;
constexpr float kHallHeight = 40;

const std::vector<Vector2> kTrack = {
    {-178, 52.4f}, {-58, 52.4f}, {-58, -48.6f}, {24, -48.6f}, {24, 64.4f}, {96, 64.4f}, {96, -22.6f}, {178, -22.6f},
};
constexpr float kSpawnX = -150, kLeakX = 150;  // on the first and on the last stretch

std::vector<Vector2> Box(float left, float bottom, float right, float top) {
    return {{left, bottom}, {left, top}, {right, top}, {right, bottom}};
}

// The outline of a track whose stretches meet at right angles: there on the one side, back on the other.
std::vector<Vector2> Outline(const std::vector<Vector2>& line, float width) {
    const auto side = [&](std::size_t i) {  // a unit to the left of the stretch that begins here
        const Vector2 along = line[i + 1] - line[i];
        const float length = std::sqrt(along.x * along.x + along.y * along.y);
        return Vector2(-along.y / length, along.x / length);
    };
    std::vector<Vector2> left, right;
    for (std::size_t i = 0; i < line.size(); ++i) {
        Vector2 out = side(i + 1 < line.size() ? i : i - 1);
        if (i > 0 && i + 1 < line.size()) out = out + side(i - 1);  // the corner of both
        left.push_back(line[i] + out * (width / 2));
        right.push_back(line[i] - out * (width / 2));
    }
    left.insert(left.end(), right.rbegin(), right.rend());
    return left;
}

template <class Init>
Ref<AreaModel> Area(Text name, AreaType type, std::vector<Vector2> corners, Init&& init) {
    return Make<AreaModel>(name, [&](AreaModel& m) {
        m.type = type;
        m.polygon = new Polygon(std::move(corners));
        init(m);
    });
}

Ref<PathModel> Track() {
    std::vector<Vector2> points = kTrack;
    points.insert(points.begin() + 1, {kSpawnX, kTrack.front().y});
    points.insert(points.end() - 1, {kLeakX, kTrack.back().y});
    return Make<PathModel>("Path", [&](PathModel& m) {
        m.points = Array<PointInfo>(static_cast<int>(points.size()));
        for (int i = 0; i < m.points.Length(); ++i) {
            m.points[i] = {.point = {points[i].x, points[i].y, 0}, .quorbScale = 1, .rozuScale = 1};
        }
        m.isActive = true;
        m.spawnPoint = m.points[1].point;
        m.leakPoint = m.points[m.points.Length() - 2].point;
    });
}

}  // namespace

Ref<MapModel> BuildTownCentre() {
    return Make<MapModel>("", [](MapModel& m) {
        m.mapName = "Demo";
        const auto plain = [](AreaModel&) {};
        const std::vector<Vector2> pond = {
            {-126.3f, -78.1f}, {-112.7f, -38.3f}, {-88.1f, -42.9f}, {-82.6f, -84.2f}, {-104.2f, -96.7f}};
        const std::vector<Vector2> hall = Box(-46.3f, -24.7f, -24.9f, 15.6f);
        // Of equal height the later one lies on top.
        m.areas = {
            Area("Surroundings", AreaType::unplaceable, Box(-180.3f, -140.7f, 180.3f, 140.7f), plain),
            Area("Town", AreaType::land, Box(-147.3f, -112.9f, 147.3f, 112.9f), plain),
            Area("Pond", AreaType::water, pond, plain),
            Area("Track", AreaType::track, Outline(kTrack, kTrackWidth), plain),
            Area("HallGround", AreaType::unplaceable, hall, plain),
            Area("Hall", AreaType::unplaceable, hall,
                 [](AreaModel& area) {
                     area.height = kHallHeight;
                     area.isBlocker = true;
                 }),
        };
        for (int i = 0; i < m.areas.Length(); ++i) m.areas[i]->id = i;
        // What shots run into.
        m.blockers = Array<BlockerModel>(0);
        for (const Ref<Circle>& circle : Polygon::FillPolygon(Polygon(hall), 3)) {
            m.blockers = m.blockers.With(Make<BlockerModel>("Hall", [&](BlockerModel& blocker) {
                                             blocker.parentId = m.areas.Length() - 1;
                                             blocker.circle = new Circle(
                                                 circle->radius, {circle->position.x, circle->position.y, kHallHeight});
                                         }).Get());
        }
        m.paths = {Track()};
        m.spawner = Make<PathSpawnerModel>("Spawner", [](PathSpawnerModel& spawner) {
            const auto junction = [] {
                return Make<SplitterModel>("Junction", [](SplitterModel& s) { s.paths = {"Path"}; });
            };
            spawner.forwardSplitter = junction();
            spawner.reverseSplitter = junction();
        });
        m.difficulty = Make<map::DifficultyModel>("Beginner");
        m.musicModel = Make<MusicModel>("TownCentre", [](MusicModel& music) {
            music.musicTrackNames = {"Music/TownSlow", "Music/TownMedium", "Music/TownFast"};
            music.musicTrackLengths = {96, 84, 72};
        });
    });
}

}  // namespace authoring

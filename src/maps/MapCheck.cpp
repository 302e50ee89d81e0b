/*
 * Checks the maps of the set and collects what is wrong as faults with a file and line. For each
 * map it checks the listing, then loads the map and looks at roads, names, ground, room for towers
 * and music. Errors thrown or logged on the way become faults too. The loading of a map has its
 * own catch, so a runtime error there does not keep the next maps from being checked.
 */
#include "maps/MapCheck.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>

#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Stage.h"
#include "engine/xml/FaultKinds.h"
#include "engine/xml/Xml.h"
#include "loader/Check.h"
#include "maps/Map.h"
#include "maps/MapLoader.h"
#include "maps/MapSet.h"
#include "models/maps/MapEventModels.h"
#include "util/CapturedLog.h"
#include "util/Constants.h"
#include "util/TextFormat.h"

namespace maps {
namespace {

using engine::xml::Faults;
using engine::xml::Place;
using models::AreaModel;
using models::AreaType;
using models::MapModel;
using models::PathModel;
using models::SplitterModel;
using util::Constants;

constexpr float kSmallTower = 6;  // radius
constexpr float kWidestGap = 1;   // between a track and the next

Place PlaceOf(const Object& object) { return {object.origin.file, object.origin.line}; }

bool IsOnMap(Vector2 at) {
    // The limits themselves count as off the map, so a road may end exactly on the edge. The y of
    // a flat point is the world's z.
    return at.x > Constants::worldXMin && at.x < Constants::worldXMax && at.y > Constants::worldZMin &&
           at.y < Constants::worldZMax;
}

// Units go one way in reverse mode and the other way otherwise.
struct Direction {
    std::string_view name;
    bool isReverse;

    const SplitterModel* Onward(const PathModel& path) const {
        // In reverse units leave a path where they otherwise enter it, so the entry's junction is
        // the one ahead.
        return (isReverse ? path.entryModel : path.exitModel).Get();
    }
    // Needs at least one point; Check turns away shorter paths before this is called.
    Vector3 Start(const PathModel& path) const { return path.points[isReverse ? path.points.Length() - 1 : 0].point; }
    Vector3 End(const PathModel& path) const { return path.points[isReverse ? 0 : path.points.Length() - 1].point; }
    // The two points change roles as well: units going in reverse leak where the others spawn.
    Vector3 Leak(const PathModel& path) const { return isReverse ? path.spawnPoint : path.leakPoint; }
};

class MapChecker {
public:
    MapChecker(const MapModel& map, Place place, Faults& faults)
        : map_(map), place_(std::move(place)), faults_(faults) {}

    void Check() {
        // Has to come first and end the check, because the later steps index the first and last
        // points and compare neighbours.
        const auto hasNoLength = [](const PathModel* path) { return path->points.Length() < 2; };
        if (map_.paths.Length() == 0 || std::any_of(map_.paths.begin(), map_.paths.end(), hasNoLength))
            return Fault("it needs a path, and each path two points");
        for (const Direction& direction : {Direction{"forwards", false}, Direction{"in reverse", true}}) {
            // Each direction has its own junction at the spawner, and that one needs an active
            // path just like those between roads.
            CheckJunction(direction.isReverse ? *map_.spawner->reverseSplitter : *map_.spawner->forwardSplitter,
                          direction);
            for (const PathModel* path : map_.paths) CheckEnd(*path, direction);
        }
        for (const std::string& fault : loader::CheckMap(map_)) Fault(fault);
        for (const PathModel* path : map_.paths) CheckGroundUnder(*path);
        CheckNames(map_.paths, "paths");
        CheckNames(map_.removeables, "removables");
        CheckNames(map_.mapEvents, "events");
        if (!HasRoomForATower()) Fault("there is no room for a tower");
    }

private:
    void Fault(std::string_view what) { faults_.Add(place_, fmt::format("{}: {}", map_.mapName.View(), what)); }

    // Gives null for an id that no path has; the callers test for it.
    const PathModel* Find(Text id) const {
        for (const PathModel* path : map_.paths) {
            if (path->pathId == id) return path;
        }
        return nullptr;
    }

    void CheckJunction(const SplitterModel& junction, const Direction& direction) {
        // An unknown id counts as closed, and a single active path is enough for the junction.
        const auto isOpen = [&](Text id) { return Find(id) && Find(id)->isActive; };
        if (std::none_of(junction.paths.begin(), junction.paths.end(), isOpen))
            Fault(fmt::format("{}, {} leads to no active path", direction.name, junction.name.View()));
    }

    void CheckEnd(const PathModel& path, const Direction& direction) {
        const SplitterModel* junction = direction.Onward(path);
        if (!junction) {
            // Without a junction ahead, a road may end off the map, or on it if it has a leak
            // point for this direction.
            if (IsOnMap(direction.End(path).ToVector2()) && direction.Leak(path) == Vector3::invalid)
                Fault(fmt::format("{}, {} is a dead end: a road begins and ends off the map or at a junction",
                                  direction.name, path.pathId.View()));
            return;
        }
        CheckJunction(*junction, direction);
        for (const Text id : junction->paths) {
            // An id without a path is reported in the same words, and testing it first keeps Start
            // from a null path. If one road ends at x 10, a next one beginning at 10.8 passes and
            // one at 11.5 does not.
            if (!Find(id) || direction.Start(*Find(id)).Distance(direction.End(path)) > kWidestGap)
                Fault(
                    fmt::format("{}, {} does not begin where {} ends", direction.name, id.View(), path.pathId.View()));
        }
    }

    // Events and saved matches know these by their names.
    template <class T>
    void CheckNames(const Array<T>& all, std::string_view kind) {
        for (int i = 0; i < all.Length(); ++i) {
            for (int earlier = 0; earlier < i; ++earlier) {
                // Compares each with those before it, so a name used three times gives three
                // faults.
                if (all[earlier]->name == all[i]->name) Fault(fmt::format("two {} are {}", kind, all[i]->name.View()));
            }
        }
    }

    const AreaModel& GroundAt(Vector2 at) const {
        // The map needs at least one area. The first is also the answer where no enabled area
        // covers the point, whatever its own shape.
        const AreaModel* top = map_.areas[0];
        for (const AreaModel* area : map_.areas) {
            // At equal height the later area wins, so the order of the areas matters.
            if (!area->isDisabled && area->height >= top->height && area->polygon->IsPointInside(at)) top = area;
        }
        return *top;
    }

    // Looks between the points. These are often round numbers, at which it is a matter of luck what counts as inside an
    // area.
    void CheckGroundUnder(const PathModel& path) {
        for (int i = 1; i < path.points.Length(); ++i) {
            // This lies 63 hundredths of the way along: between 0 and 100 it looks at 63. Only the
            // first such place on a path is reported.
            const Vector2 at = (path.points[i - 1].point * 0.37f + path.points[i].point * 0.63f).ToVector2();
            if (IsOnMap(at) && (GroundAt(at).type == AreaType::land || GroundAt(at).type == AreaType::water))
                return Fault(
                    fmt::format("towers can stand on {} at {:.0f},{:.0f}; a road that crosses itself needs parts=\"2\"",
                                path.pathId.View(), at.x, at.y));
        }
    }

    bool IsFreeLand(Vector2 at) const {
        std::vector<Vector2> crossings;
        for (const AreaModel* area : map_.areas) {
            if (!area->isDisabled) area->polygon->FindIntersections(at, kSmallTower, crossings);
        }
        // An edge of any enabled area within the tower's circle rules the spot out, even if the
        // ground under its centre is land.
        return crossings.empty() && GroundAt(at).type == AreaType::land;
    }

    bool HasRoomForATower() const {
        constexpr float kStep = 3.7f;
        for (float y = Constants::worldZMin; y < Constants::worldZMax; y += kStep) {
            for (float x = Constants::worldXMin; x < Constants::worldXMax; x += kStep) {
                // Testing the ground first spares the search for crossings, which goes through all
                // the areas, wherever there is no land. The first fit ends the search.
                if (GroundAt({x, y}).type == AreaType::land && IsFreeLand({x, y})) return true;
            }
        }
        return false;
    }

    const MapModel& map_;
    Place place_;
    Faults& faults_;
};

// As "maps/MillPond.xml:7: what", or without a place.
void AddLines(std::string_view text, const Place& otherwise, Faults& faults) {
    constexpr std::string_view kEnding = ".xml:";
    while (!text.empty()) {
        std::string_view line = util::TakeUntil(text, '\n');
        const std::size_t ending = line.find(kEnding);
        if (ending == line.npos) {
            faults.Add(otherwise, line);
            continue;
        }
        // For "maps/MillPond.xml:7: what" the ending is found at 13, so the file is the first 17
        // characters. The colon goes with the prefix, 7 is read as the line, and "what" remains
        // after trimming. A number that cannot be read becomes 0.
        const std::string_view file = line.substr(0, ending + kEnding.size() - 1);
        line.remove_prefix(ending + kEnding.size());
        const int number = util::ParseNumber<int>(util::TakeUntil(line, ':')).value_or(0);
        faults.Add({file, number}, util::Trim(line));
    }
}

void AddError(const std::runtime_error& error, const Place& otherwise, Faults& faults) {
    const auto* ofDocument = dynamic_cast<const engine::xml::DocumentError*>(&error);
    // A document error brings faults with their own places, which are kept as they are. From other
    // errors only the text is left to take a place from.
    if (ofDocument && !ofDocument->faults.IsEmpty()) faults.Add(ofDocument->faults);
    else AddLines(error.what(), otherwise, faults);
}

void CheckMusic(const Map& map, Faults& faults) {
    const engine::Assets* assets = engine::Stage::Current().GetAssets();
    for (const Text name : map.MusicNames()) {
        // Map::MusicDef only returns null when a clip is missing, so the names are tried again
        // here to tell which. Without assets there is nothing to compare with, and nothing is
        // reported.
        if (assets && !assets->FindClip(name.View()))
            faults.Add(PlaceOf(map.GetObject()), {engine::xml::FaultKind::unknownSound, name,
                                                  fmt::format("there is no music '{}'", name.View())});
    }
}

void CheckMap(MapSet& set, const MapDetails& details, Faults& faults) {
    // Must be there before the load, so that errors logged during it are caught as well.
    const util::CapturedLog log;
    Place place = PlaceOf(details.GetObject());
    try {
        MapLoader loader(set);
        const Ref<MapModel> map = loader.LoadNow(details.id);
        // Until here faults point to the entry in the set, since the map's own root is not known
        // yet. From here on they point to the map.
        place = PlaceOf(*loader.currentMap);
        MapChecker(*map, place, faults).Check();
        CheckMusic(loader.currentMap->Require<Map>(), faults);
        loader.ClearMap();
    } catch (const std::runtime_error& error) { AddError(error, place, faults); }
    for (const util::CapturedLog::Entry& entry : log.Entries()) {
        // Messages below the level of an error are not faults.
        if (entry.level == util::LogLevel::Error) AddLines(entry.message, place, faults);
    }
}

// One win opens one map.
void CheckListing(const MapSet& set, const MapDetails& details, Faults& faults) {
    const Place place = PlaceOf(details.GetObject());
    // Find gives one entry for an id, so another entry with the same id is not the one it returns.
    if (set.Find(details.id) != &details) faults.Add(place, fmt::format("{} is listed twice", details.id.View()));
    const auto opensIt = [&](const MapDetails* map) {
        return map->isAvailable && map->difficulty == details.unlockDifficulty;
    };
    // Index counts from 0: an Index of 2 needs three available maps of the unlocking difficulty,
    // and two are too few. Maps of the first difficulty are exempt.
    if (details.difficulty != mapDifficulties[0] && details.Index >= std::ranges::count_if(set.Maps(), opensIt))
        faults.Add(place, fmt::format("there are too few maps to unlock {}", details.id.View()));
}

void CheckEveryMapIsListed(const MapSet& set, Faults& faults) {
    for (const std::string& file : engine::Stage::Current().GetDocuments().Library().List("maps")) {
        const std::filesystem::path path(file);
        // Looks only at files directly in the folder. "maps/MillPond.xml" is sought as MillPond,
        // and the set's own file is left out.
        if (path.parent_path() == "maps" && path.stem() != "MapSet" && !set.Find(path.stem().string()))
            faults.Add({file, 1}, "this map is not in the MapSet");
    }
}

}  // namespace

void CheckMaps(Faults& faults) {
    try {
        // If the set itself cannot be loaded there are no maps to go through, and the catch below
        // reports that against the set's file.
        MapSet& set = MapSet::FindOrLoad();
        CheckEveryMapIsListed(set, faults);
        for (const MapDetails* details : set.Maps()) {
            CheckListing(set, *details, faults);
            CheckMap(set, *details, faults);
        }
    } catch (const std::runtime_error& error) { AddError(error, {"maps/MapSet.xml", 1}, faults); }
}

}  // namespace maps

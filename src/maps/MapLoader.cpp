/*
 * Opens a map's scene and reads the match's definition from it. Load waits a frame and hands over
 * to LoadNow, which looks up the map's details, reads difficulty and co-op layouts, and only then
 * opens the scene. ReadScene depends on its order: ground and tracks, then skins, then events, and
 * at last the removal of Data with the pointers into it. On success the scene stays open as
 * currentMap, which ResetMap and ClearMap work on; on failure it is unloaded. ClearMap also
 * cancels a load that is still waiting, by way of a counter.
 */
#include "maps/MapLoader.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/Device.h"
#include "engine/assets/Assets.h"
#include "engine/assets/Sprite.h"
#include "engine/objects/Stage.h"
#include "maps/Areas.h"
#include "maps/CoopAreas.h"
#include "maps/HolidaySkin.h"
#include "maps/Map.h"
#include "maps/MapEvents.h"
#include "maps/MapGizmos.h"
#include "maps/MapSet.h"
#include "maps/Paths.h"
#include "maps/RandomAnimation.h"
#include "maps/Surroundings.h"
#include "util/Log.h"

namespace maps {
namespace {

using engine::Reach;
using models::AreaModel;
using models::BlockerModel;
using models::Make;
using models::MapEventModel;
using models::MapModel;

constexpr float kSmallestBlocker = 2;  // radius

template <class T>
auto DefinitionsBelow(const Object& root) {
    std::vector<decltype(std::declval<T>().Def())> definitions;
    for (T* component : root.FindAllBelow<T>()) definitions.push_back(component->Def());
    return definitions;
}

void OfferAsPrototype(Object& object) { Surroundings::Get().onPrototype.Raise(object.Path(), object); }

// The rating is the place in mapDifficulties, counted from 0: "Advanced" is third and gives 2. The
// spelling must match exactly, capitals included.
Ref<models::map::DifficultyModel> DifficultyOf(const MapDetails& details) {
    const auto found = std::ranges::find(mapDifficulties, details.difficulty.View());
    if (found == mapDifficulties.end())
        throw MapError(details.GetObject(), fmt::format("there is no difficulty '{}'", details.difficulty.View()));
    return Make<models::map::DifficultyModel>(
        details.difficulty, [&](auto& m) { m.difficultyRating = static_cast<int>(found - mapDifficulties.begin()); });
}

Array<models::CoopAreaLayoutModel> ReadCoopLayouts(const MapSet& set, Text division) {
    std::vector<Ref<models::CoopAreaLayoutModel>> layouts;
    for (const CoopAreaLayout* layout :
         GetCoopAreaLayoutsForDivision(Required(set.coopLayouts, set, "coopLayouts"), division)) {
        layouts.push_back(layout->Def());
        for (const Weak<Object>& line : layout->whiteLineDisplays) OfferAsPrototype(*line);
    }
    // Checked only here, since a division that is unknown simply yields no layouts and the loop
    // above does nothing.
    if (layouts.empty()) throw MapError(set.GetObject(), fmt::format("there is no division '{}'", division.View()));
    return ToArray(layouts);
}

// The ground under everything else: a rectangle of 320 by 260 around the origin, made even if the
// scene has no BaseArea. That component only decides the type, which is land without it.
Ref<AreaModel> ReadBaseArea(const Object& root) {
    const BaseArea* base = root.FindBelow<BaseArea>();
    return Make<AreaModel>("BaseArea", [&](AreaModel& m) {
        m.polygon = new util::Polygon({{-160, 130}, {160, 130}, {160, -130}, {-160, -130}});
        m.type = base ? base->type : AreaType::land;
    });
}

// Covers the area with circles. They are found in two dimensions, so the height comes from the
// area, as do the id and the disabled state that tie a circle to it.
void AddBlockers(Text name, const AreaModel& area, std::vector<Ref<BlockerModel>>& blockers) {
    for (const Ref<util::Circle>& circle : util::Polygon::FillPolygon(*area.polygon, kSmallestBlocker)) {
        blockers.push_back(Make<BlockerModel>(name, [&](BlockerModel& m) {
            m.parentId = area.id;
            m.circle = new util::Circle(circle->radius, {circle->position.x, circle->position.y, area.height});
            m.isDisabled = area.isDisabled;
        }));
    }
}

// An area without points keeps its id, so that those of the others stay.
void ReadGround(const Object& root, MapModel& map) {
    std::vector<Ref<AreaModel>> areas{ReadBaseArea(root)};
    std::vector<Ref<BlockerModel>> blockers;
    int id = 0;
    for (Area* area : root.FindAllBelow<Area>()) {
        const Object& object = area->GetObject();
        // The base area comes first in the list, so ids and places agree until an area is skipped.
        // Of three areas with the second empty, the others get ids 1 and 3 but stand at places 1
        // and 2. Look areas up by id, not by place.
        const Ref<AreaModel> definition = area->MakeDef(++id);
        // This writes into the definition that is already listed in map.removeables, so Def must
        // keep returning the same one. The id is noted even if the area turns out to have no
        // points.
        if (Removeable* removeable = object.FindAbove<Removeable>()) removeable->Def()->ids.Add(id);
        if (!definition) {
            util::LogError(fmt::format("Area has no points. Name: {}", object.name.View()));
            continue;
        }
        areas.push_back(definition);
        if (definition->isBlocker) AddBlockers(object.name, *definition, blockers);
    }
    map.areas = ToArray(areas);
    map.blockers = ToArray(blockers);
}

// The effects below an obstacle become an event of its name.
void SupportLegacyRemoveables(const std::vector<Removeable*>& removeables, std::vector<Ref<MapEventModel>>& events) {
    for (Removeable* removeable : removeables) {
        const Object* object = removeable->removeableObject.Get();
        // Most of the work is for obstacles with such an effect; without one, no event is made and
        // the sale needs nothing from here.
        if (!object || !object->FindBelow<OnRemoveableSold>()) continue;
        const auto trigger = Make<models::RemoveableSoldTriggerModel>(
            fmt::format("{}Trigger", object->name.View()), [&](auto& m) { m.removableName = removeable->Def()->name; });
        events.push_back(Make<MapEventModel>(object->name, [&](MapEventModel& m) {
            m.oneTimeEvent = true;
            // The trigger names the removable by its definition, while the event and the trigger
            // are named after the object: for Rock they are Rock and RockTrigger.
            m.triggers = {trigger};
            for (OnRemoveableSold* effect : object->FindAllBelow<OnRemoveableSold>()) m.vistaActions.push_back(effect);
        }));
    }
}

// Forgets the visuals that have just been destroyed, with "Data" or by a holiday skin. Their memory lasts to the end of
// this frame.
void ForgetDeadVisuals(MapModel& map) {
    // The models know a visual only by their own interface, so the cast goes across to the
    // Component that the same object also is. A visual that were no Component would make it throw.
    const auto isDead = [](auto* visual) { return !dynamic_cast<Component&>(*visual).IsAlive(); };
    for (MapEventModel* event : map.mapEvents) std::erase_if(event->vistaActions, isDead);
    for (models::MapGizmoModel* gizmo : map.gizmos) std::erase_if(gizmo->vistaBehaviors, isDead);
}

// What the skins switch on or off may hold events, but no ground and no tracks: those are read before.
void ReadScene(Object& root, std::span<const std::string> skins, MapModel& map) {
    // Weak, because the steps between here and the end may destroy objects; it is asked again
    // before it is destroyed.
    Weak<Object> data = root.FindChild("Data");
    if (!data) throw MapError(root, "a map needs a child named Data");

    const std::vector<Removeable*> removeables = root.FindAllBelow<Removeable>();
    map.removeables = ToArray(DefinitionsBelow<Removeable>(root));
    // The paths and the ground must be read before the skins, and the paths before the default
    // spawner, which is made from them.
    ReadGround(root, map);
    map.gizmos = ToDefArray<models::MapGizmoModel>(root.FindAllBelow<MapGizmo>());
    map.paths = ToArray(DefinitionsBelow<Path>(root));

    // Reach::all finds skins on switched-off objects too, which the plain search passes over.
    HolidaySkin::Dress(root.FindAllBelow<HolidaySkin>(Reach::all), skins);
    map.musicModel = root.Require<Map>().MusicDef();
    for (AnimatorBehaviors* behavior : root.FindAllBelow<AnimatorBehaviors>()) behavior->run();

    PathSpawner* spawner = root.FindBelow<PathSpawner>();
    map.spawner = spawner ? spawner->Def() : PathSpawner::Default(map.paths);
    // Searched for after the skins, so that what they have switched on or off is taken into
    // account.
    std::vector<Ref<MapEventModel>> events = DefinitionsBelow<MapEvent>(root);
    SupportLegacyRemoveables(removeables, events);
    map.mapEvents = ToArray(events);
    if (const MapMods* mods = root.FindBelow<MapMods>()) map.mapWideQuorbSpeed = mods->quorbSpeed;

    // Offered while the objects still exist: those below Data are gone a few lines further down.
    for (TrackArrow* arrow : root.FindAllBelow<TrackArrow>(Reach::all)) OfferAsPrototype(arrow->GetObject());
    for (auto* indicator : root.FindAllBelow<CoopPlayerIndicator>(Reach::all)) OfferAsPrototype(indicator->GetObject());
    if (Surroundings::Get().isLowQuality) StopDecoration(root);
    // Nothing may be read from Data after this. The definitions hold names and values by now,
    // except for the visuals, whose pointers are cleared up at once.
    if (data) data->DestroyNow();
    ForgetDeadVisuals(map);
}

}  // namespace

// Only a hint. Without assets, or without a picture such as Maps/Pond/Ground for the map Pond, it
// does nothing and reports nothing.
void MapLoader::ExpectGround(Text map) {
    const engine::Stage& stage = engine::Stage::Current();
    const engine::Assets* assets = stage.GetAssets();
    const engine::Sprite* ground = assets ? assets->FindSprite(fmt::format("Maps/{}/Ground", map.View())) : nullptr;
    if (ground) stage.GetDevice().Expect(*ground->texture);
}

MapLoader::MapLoader(MapSet& mapSet, std::vector<std::string> skins) : mapSet_(mapSet), skins_(std::move(skins)) {}

// The loading screen has a frame in which to show first.
async::Task<Ref<MapModel>> MapLoader::Load(Text map, Text coopDivisionType) {
    // If ClearMap runs during the wait, the count differs afterwards and the load stops before it
    // has opened a scene. Past that check there is no further wait.
    const int timesCleared = timesCleared_;
    co_await async::NextFrame();
    if (timesCleared != timesCleared_) throw async::Cancelled();
    co_return LoadNow(map, coopDivisionType);
}

Ref<MapModel> MapLoader::LoadNow(Text name, Text coopDivisionType) {
    const MapDetails& details = DetailsOf(name);
    const Text division = coopDivisionType == kOwnDivision ? details.coopMapDivisionType : coopDivisionType;
    // The scene is opened last, so an unknown difficulty or division is refused before there is
    // anything to unload.
    return Make<MapModel>("", [&](MapModel& map) {
        map.mapName = name;
        map.difficulty = DifficultyOf(details);
        map.coopAreaLayouts = ReadCoopLayouts(*mapSet_, division);
        OpenScene(details, map);
    });
}

// An open map is not unloaded here, only replaced in currentMap, so ClearMap has to come before
// the next load.
void MapLoader::OpenScene(const MapDetails& details, MapModel& map) {
    engine::Scene& scene = engine::Stage::Current().PrepareScene(details.id);
    try {
        scene.Activate();
        const Map* root = scene.GetComponentInScene<Map>();
        if (!root) throw MapError(details.GetObject(), "its scene has no Map");
        ReadScene(root->GetObject(), skins_, map);
        // Last in the block, so that a load that fails does not leave currentMap pointing into a
        // scene that is being unloaded.
        currentMap = root->GetObject();
    } catch (...) {
        scene.Unload();
        throw;
    }
    currentMapName = details.id;
    // Noted after ReadScene, when Data is gone, and before the match can hide any of them.
    const std::vector<MapVistaAction*> visuals = currentMap->FindAllBelow<MapVistaAction>();
    visuals_.assign(visuals.begin(), visuals.end());
}

const MapDetails& MapLoader::DetailsOf(Text map) const {
    if (const MapDetails* details = mapSet_->Find(map.View())) return *details;
    util::LogWarning(
        fmt::format("There is no associated map details entry in the Defaults.prefab for map: {}", map.View()));
    throw MapError(fmt::format("there is no map '{}'", map.View()));
}

// An action that has hidden its own object is not found here. So those that were there at first count too.
void MapLoader::ResetMap() {
    if (!currentMap) return;
    for (MapVistaAction* visual : currentMap->FindAllBelow<MapVistaAction>()) {
        if (std::ranges::find(visuals_, Weak(visual)) == visuals_.end()) visuals_.push_back(visual);
    }
    // Those found for the first time were added above and stay for later resets. Those destroyed
    // since are passed over.
    for (const Weak<MapVistaAction>& visual : visuals_) {
        if (visual) visual->SetToOriginalState();
    }
}

// The scene itself, not one of its name: the next match may be loading the same map.
void MapLoader::ClearMap() {
    // Counted even if no map is open, because a load may be waiting for its frame.
    ++timesCleared_;
    currentMapName = {};
    visuals_.clear();
    // Empties currentMap before the scene goes, so that whatever looks during the unloading finds
    // no map. If the scene is gone already, there is nothing to unload.
    if (const Weak<Object> root = std::exchange(currentMap, nullptr)) root->GetScene().Unload();
}

}  // namespace maps

/*
 * Holds what the building steps of the rows share: following references to definitions, turning
 * authored text and numbers into arrays, finding graphics and markers in the scene, and gathering
 * mods and behaviours. A value that cannot be used is mostly reported through Fail, which throws
 * BuildFailed and so ends the build of the component that asked. Helpers that merely find nothing
 * return null, zero or an empty array instead, and the caller has to tell these apart.
 */
#include "authoring/components/Conversions.h"

#include <fmt/ranges.h>

#include <algorithm>

#include "authoring/cascade/Project.h"
#include "models/display/DisplayModels.h"
#include "models/mods/ModModels.h"
#include "util/TextFormat.h"

namespace authoring {

// Puts the reason on the item before throwing, since BuildFailed is thrown without one. It does
// not return, so callers may use the checked value straight after.
void Fail(const CascadingItem& item, const std::string& what) {
    item.Refuse(what);
    throw BuildFailed();
}

Ref<Object> DefOf(CascadingItem& item) {
    if (!item.type.definition) Fail(item, fmt::format("{} is referred to, but defines nothing", item.type.name));
    const Ref<Object> definition = item.Def();
    // A null here ends the caller's build too, with no message added at this point.
    if (!definition) throw BuildFailed();
    return definition;
}

CascadingItem& ReferenceOrChild(CascadingItem& item, std::string_view field, std::string_view className) {
    CascadingItem* found = item.Reference(field);
    // The field wins; children are searched only when it names nothing.
    if (!found) found = item.object.GetComponentInImediateChildren(className);
    if (!found) Fail(item, fmt::format("{} needs a {}: as '{}', or on a child", item.type.name, className, field));
    return *found;
}

CascadingItem& Beside(CascadingItem& item, std::string_view className) {
    CascadingItem* found = item.object.Get(className);
    if (!found) Fail(item, fmt::format("{} needs a {} on the same object", item.type.name, className));
    return *found;
}

Ref<ObjectArray> ToDefArray(const Items& items, const ClassInfo& elementClass) {
    // No items give null, but items that are all disabled give an array of length 0. Callers that
    // need an array in both cases go through OrEmpty.
    if (items.empty()) return nullptr;
    std::vector<Ref<Object>> definitions;
    // Asks for all definitions before checking one, so a failure early in the list does not keep
    // the later ones from being built.
    for (CascadingItem* item : items)
        if (item && item->enabled && item->type.definition) definitions.push_back(item->Def());

    const Ref<ObjectArray> array = ObjectArray::Make(elementClass, static_cast<int>(definitions.size()));
    for (int i = 0; i < array->Length(); ++i) {
        if (!definitions[i]) throw BuildFailed();
        assert(definitions[i]->Class().IsA(elementClass));
        array->Set(i, definitions[i].Get());
    }
    return array;
}

// ---- assets ---------------------------------------------------------------------------------------------------------

Ref<DisplayModel> Display(Text name, Text assetId, int layer) {
    return Make<DisplayModel>(name, [&](DisplayModel& m) {
        m.display = assetId;
        m.layer = layer;
    });
}

const SceneObject* FindGraphic(SceneObject& object) {
    const std::vector<SceneObject*> all = object.ActiveObjects();
    // Searches from the back, so of several tagged objects the last one counts.
    const auto tagged =
        std::find_if(all.rbegin(), all.rend(), [](const SceneObject* one) { return one->tag == "TowerGraphic"; });
    if (tagged != all.rend()) return *tagged;
    const Items groups = object.GetComponentsInImediateChildren("LodGroup");
    return groups.empty() ? nullptr : &groups.front()->object;
}

// A given display wins, then the graphic's path. With neither, only a skin is refused, and that
// does not throw: the caller gets null in both cases.
Text GetGraphicPath(const CascadingItem& towerOrSkin, Text display) {
    if (display) return display;
    if (const SceneObject* graphic = FindGraphic(towerOrSkin.object)) return graphic->GetGameObjectPath();
    if (towerOrSkin.Is("Skin"))
        towerOrSkin.Refuse(fmt::format("Missing LODGroup on tower: {}", towerOrSkin.object.name.View()));
    return nullptr;
}

const SceneObject& DrawnObjectOf(const CascadingItem& unit) {
    return unit.object.children.empty() ? unit.object : *unit.object.children.front();
}

// "a/b/Cat" gives "Cat". Without a slash rfind returns npos, and npos + 1 wraps to 0, so the whole
// name stays.
Text LastName(Text assetName) { return assetName.View().substr(assetName.View().rfind('/') + 1); }

Dictionary<AssetPathModel> GetDictionary(CascadingItem& overlayGroup) {
    auto overlays = Dictionary<AssetPathModel>::Make();
    // Goes by the fields of the class, so a new asset field on the group becomes a new key without
    // a change here. Fields of other kinds, such as layer, and unset pictures get no entry.
    for (const Field& field : overlayGroup.type.fields) {
        const Text picture = field.kind == Kind::Asset ? overlayGroup.Asset(field.name) : nullptr;
        if (!picture) continue;
        // Keys are the field names with a capital, "redRegrow" becoming "RedRegrow"; only "bad"
        // gets another word, "Dud".
        std::string key(field.name == "bad" ? "Dud" : field.name);
        key[0] = static_cast<char>(std::toupper(key[0]));
        overlays.Set(key, Make<AssetPathModel>("", [&](AssetPathModel& m) { m.assetPath = picture; }).Get());
    }
    return overlays;
}

Array<Text> GetSpriteArray(CascadingItem& spriteGroup) {
    constexpr int kMostRepeats = 1000;
    std::vector<Text> sprites;
    for (std::string_view entry : CommaSeperatedListToStringArray(spriteGroup.String("sprites"))) {
        const std::size_t star = entry.find('*');
        // "A*3" gives 3 and a bare "A" gives 1. A count that is no number becomes 0 and is refused
        // below, like "A*0" or "A*1001".
        const int repeats = star == entry.npos ? 1 : ParseNumber<int>(entry.substr(star + 1)).value_or(0);
        if (repeats < 1 || repeats > kMostRepeats)
            Fail(spriteGroup, fmt::format("'{}' is not NAME or NAME*COUNT", entry));
        // Without a star, substr(0, npos) takes the whole entry.
        sprites.insert(sprites.end(), repeats, AssetId(entry.substr(0, star)));
    }
    return Array<Text>(sprites);
}

float LengthOf(CascadingItem& item, std::string_view assetField) {
    const Project& project = item.object.project;
    const Text asset = item.String(assetField);
    // Gives 0 when the project has no way to measure a drawing, and when the field is empty.
    return project.lengthOf && asset != "" ? project.lengthOf(asset) : 0;
}

// ---- points ---------------------------------------------------------------------------------------------------------

Array<Vector3> Vectors(CascadingItem& item, std::string_view field) {
    const std::vector<float> numbers = item.Numbers(field);
    // Six numbers make two vectors, seven are refused, and none make an empty array.
    if (numbers.size() % 3 != 0) Fail(item, fmt::format("{} {} takes numbers in threes", item.type.name, field));
    Array<Vector3> vectors(static_cast<int>(numbers.size() / 3));
    for (int i = 0; i < vectors.Length(); ++i) vectors[i] = {numbers[3 * i], numbers[3 * i + 1], numbers[3 * i + 2]};
    return vectors;
}

Array<Vector3> GetPoints(CascadingItem* pointSource) { return pointSource ? Vectors(*pointSource, "points") : nullptr; }

// Without a marker the three values stay as the caller set them. A marker at (2, 5, 3) gives x -2,
// y 3, z 5.
void SetEject(const SceneObject* marker, float& x, float& y, float& z) {
    if (!marker) return;
    x = 0 - marker->position.x;  // never -0
    y = marker->position.z;
    z = marker->position.y;
}

// The first one of this name, depth first.
static const SceneObject* ResursiveSearch(const SceneObject& object, std::string_view name) {
    for (const auto& child : object.children) {
        if (child->name == name) return child.get();
        // The name is tested before this, so an object holding a Tower can itself be the match,
        // but nothing below it is searched.
        const SceneObject* below = child->Get("Tower") ? nullptr : ResursiveSearch(*child, name);
        if (below) return below;
    }
    return nullptr;
}

// The marker of the last object that has one, depth first.
static const SceneObject* LastEjectMarker(SceneObject& object) {
    // The object's own marker is only the starting value: one found below replaces it, and a later
    // child's replaces an earlier child's.
    const SceneObject* last = object.Follow("Markers/Eject");
    for (const auto& child : object.children) {
        const SceneObject* below = child->Get("Tower") ? nullptr : LastEjectMarker(*child);
        if (below) last = below;
    }
    return last;
}

const SceneObject* EjectMarkerOf(const CascadingItem& tower) {
    const SceneObject* marker = LastEjectMarker(tower.object);
    return marker ? marker : ResursiveSearch(tower.object, "Eject");
}

// ---- gathering ------------------------------------------------------------------------------------------------------

Text TowersOfSets(Project& project, Text towersAndSets) {
    std::vector<Text> towers;
    for (Text name : CommaSeperatedListToStringArray(towersAndSets)) {
        // Remembers the length to see whether the name matched a set. If set S holds A and B,
        // "S,C" gives "A,B,C": C adds nothing in the loop and is kept as a tower's name. A tower
        // listed both by name and through its set appears twice.
        const std::size_t before = towers.size();
        for (const CascadingItem* entry : project.All("TowerDetails"))
            for (const SceneObject* object : project.Named(entry->id))
                if (CascadingItem* tower = object->Get("Tower");
                    tower && (name == "*" || tower->String("towerSet") == name))
                    towers.push_back(entry->id);
        if (towers.size() == before) towers.push_back(name);
    }
    return fmt::format("{}", fmt::join(towers, ","));
}

Items Subscriptions(Project& project, std::string_view field, const std::vector<Text>& names) {
    Items found;
    for (CascadingItem* subscription : project.All("AppliesTo")) {
        const std::vector<Text> listed = CommaSeperatedListToStringArray(subscription->String(field));
        // A "*" in the subscription's list matches even when names is empty. A subscription that
        // lists several of the names is still added once.
        const auto isMeant = [&](Text name) { return name == "*" || std::ranges::find(names, name) != names.end(); };
        if (std::ranges::any_of(listed, isMeant)) found.push_back(subscription);
    }
    return found;
}

Array<ApplyModModel> GatherMods(const CascadingItem& item, std::string_view field, const std::vector<Text>& names) {
    Items mods = item.object.Find("ApplyMod", Scope::Below);
    for (CascadingItem* subscription : Subscriptions(item.object.project, field, names)) mods.push_back(subscription);
    return ToDefArray<ApplyModModel>(mods);
}

// Looks at the behaviours on this one object only, and asks their definitions, so no class names
// need listing here.
static bool HasOwnEntity(const SceneObject& object) {
    return std::ranges::any_of(object.Find("TowerBehavior", Scope::Own), [](const CascadingItem* behavior) {
        return behavior->type.definition && behavior->type.definition->BoxInEntity();
    });
}

Items StripTowerBehavoiurs(const CascadingItem& owner, std::string_view ownerClass) {
    Items behaviors = owner.object.Find("TowerBehavior", Scope::Below);
    std::erase_if(behaviors, [&](const CascadingItem* behavior) {
        // Climbs from the behaviour's object to just below the owner's. For behaviours on the
        // owner's own object the loop does not run, and only the owner itself is dropped.
        for (const SceneObject* at = &behavior->object; at != &owner.object; at = at->parent) {
            if (at->Get(ownerClass) || at->Get("Tower")) return true;
            // The behaviour's own object is left out of this test. An attack on a child of the
            // owner is therefore kept, while behaviours on objects below that attack are dropped
            // if it runs on its own entity.
            if (at != &behavior->object && HasOwnEntity(*at)) return true;
        }
        return behavior == &owner;
    });
    return behaviors;
}

}  // namespace authoring

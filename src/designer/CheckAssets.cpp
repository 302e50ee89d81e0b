#include <fmt/core.h>

#include <algorithm>

#include "authoring/components/Conversions.h"
#include "baker/Bake.h"
#include "designer/Checks.h"
#include "designer/Slips.h"
#include "designer/Sources.h"
#include "designer/Towers.h"
#include "engine/xml/FaultKinds.h"
#include "models/towers/KnownNames.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

// Screens take the sprite of these, and cannot show a display that is put together from several.
bool IsPlainPicture(std::string_view field) {
    return field.starts_with("icon") || field.ends_with("Icon") || field.ends_with("ortrait");
}
bool IsSound(std::string_view field) { return field.starts_with("sound") || field.find("Sound") != field.npos; }

bool HasDarkTwin(std::string_view picture) {
    return known::EndsLikeOneOf(picture, known::kDarkTurrets) || known::EndsLikeOneOf(picture, known::kDarkEffects) ||
           known::EndsLikeOneOf(picture, known::kDarkShots);
}

constexpr const char* kNamedByTheRules[] = {"Icons/Buffs/BuffIconSniperLeakxx5", "Icons/Buffs/BuffIconTrueSunGod555"};

class AssetCheck {
public:
    explicit AssetCheck(Session& session) : session_(session), pictures_(session.pictures) {}

    void Run() {
        for (CascadingItem* item : session_.project.Everything()) {
            if (IsOnlyCompared(item->object)) continue;
            CheckFields(*item);
            if (item->Is("SpriteGroup")) CheckSprites(*item);
            if (item->Is("Achievement")) {
                const std::string icon = fmt::format("Icons/Achievements/{}", item->Int("achievementId"));
                Need(pictures_.HasSprite(icon), icon, "sprite", item->place);
            }
            if (item->Is("AirUnit") && item->object.Find("LodGroup", Scope::Below).empty()) CheckOwnAsset(item->object);
            if (item->Is("VezadoTemple") && item->String("tcbooDisplayBase") != "") CheckDarkTwins(*item);
            if (item->Is("Quorb")) CheckOwnAsset(DrawnObjectOf(*item));
            if (item->Is("Knowledge") || item->Is("StoreProduct") || item->Is("LodGroup")) CheckOwnAsset(item->object);
        }
        named_.insert(std::begin(kNamedByTheRules), std::end(kNamedByTheRules));
        ReportUnused();
    }

private:
    static bool IsOnlyCompared(const SceneObject& object) {
        return object.parent && (object.parent->name == "OtherOrders" || IsOnlyCompared(*object.parent));
    }

    // Once for each asset, where it is first named.
    void Need(bool isThere, std::string_view name, const char* what, const Place& place) {
        named_.emplace(name);
        if (isThere) return;
        const Fault fault = WhatIsMissing(name, what);
        if (missed_.insert(fault.text).second) session_.faults.Refuse(place, fault);
    }

    bool IsUndrawn(std::string_view kind, std::string_view tower) {
        constexpr std::string_view kKinds[] = {"Towers", "Portraits", "Upgrades"};
        const auto hasNone = [&](auto one) { return !pictures_.HasSpritesIn(fmt::format("{}/{}/", one, tower)); };
        return std::ranges::count(kKinds, kind) > 0 && std::ranges::all_of(kKinds, hasNone);
    }

    // One in the shop that flies, too: it is drawn and shown in another way than those that stand.
    std::string_view FlyingModel(const CascadingItem* tower) {
        const auto flies = [](const CascadingItem* one) {
            return one && !one->object.Find("AirUnit", Scope::Below).empty();
        };
        for (const CascadingItem* entry : session_.project.All("ShopTowerDetails"))
            if (const CascadingItem* other = session_.Find("Tower", entry->id);
                flies(tower) && flies(other) && other != tower)
                return entry->id;
        return "";
    }

    // Its sheet was copied, and draws under another name.
    std::string WhatIsDrawnInstead(std::string_view kind, std::string_view tower) {
        const std::string sheet = fmt::format("/{}.svg", tower);
        for (const baker::Drawing& drawing : session_.pictures.Drawings()) {
            const Place& place = OwnPlace(drawing.place);
            const std::vector<std::string_view> parts = util::Split(drawing.name, '/');
            if (place.file.View().ends_with(sheet) && parts.size() > 2 && parts[0] == kind)
                return fmt::format("{} draws '{}': write {} in its place", place.file.View(), parts[1], tower);
        }
        return "";
    }

    // The looks of a new tower, "Towers/PeaVezado/13", are missing together, and one line speaks for all.
    Fault WhatIsMissing(std::string_view name, const char* what) {
        const FaultKind kind = std::string_view(what) == "sound" ? FaultKind::unknownSound : FaultKind::unknownPicture;
        const std::vector<std::string_view> parts = util::Split(name, '/');
        if (parts.size() >= 3 && kind == FaultKind::unknownPicture) {
            if (IsUndrawn(parts[0], parts[1])) {
                const CascadingItem* tower = session_.Find("Tower", parts[1]);
                if (!tower)  // but one that another tower makes
                    return {FaultKind::undrawn, parts[1],
                            fmt::format("there are no drawings of {}: add them to art/helpers/helpers.svg", parts[1])};
                if (const std::string others = WhatIsDrawnInstead(parts[0], parts[1]); !others.empty())
                    return {FaultKind::undrawn, parts[1], others};
                const std::string_view model = FlyingModel(tower);
                return {FaultKind::undrawn, parts[1],
                        fmt::format("there are no drawings of '{0}': write art/{1}/{0}.svg, like {2}", parts[1],
                                    tower->object.Get("Hero") ? "heroes" : "towers",
                                    model.empty() ? "those beside it" : fmt::format("{}.svg", model))};
            }
            if (parts.size() > 3) return {kind, name, fmt::format("there is no {} '{}'", what, name)};
            const std::string folder = fmt::format("{}/{}/", parts[0], parts[1]);
            if (!pictures_.HasSpritesIn(folder))
                return {kind, folder, fmt::format("there is no {} '{}…'", what, folder)};
            const bool isDrawn = pictures_.HasSprite(fmt::format("{}/Body", name));
            if (isDrawn && pictures_.HasDisplaysIn(folder))
                return fmt::format("no display shows the drawing '{}', but others of this tower", name);
            if (isDrawn) {
                // A hero's looks are his levels, and <Hero> shows his costume too.
                const bool isHero = parts[2] == "1" || parts[2] == "10" || parts[2] == "20";
                const std::string_view id = isHero ? parts[1].substr(0, parts[1].find("Festive")) : parts[1];
                if (const std::string_view model = FlyingModel(session_.Find("Tower", id)); !model.empty())
                    return {FaultKind::undisplayed, id,
                            fmt::format("no display shows the drawings 'Towers/{0}/…': put '{0}' beside '{1}' in "
                                        "display/towers.xml",
                                        id, model)};
                const char* element = isHero ? "Hero" : session_.Find("Tower", id) ? "Family" : "Figure";
                return {FaultKind::undisplayed, id,
                        fmt::format("no display shows the drawings 'Towers/{0}/…': write <{1} id=\"{0}\"/> into "
                                    "display/towers.xml",
                                    id, element)};
            }
        }
        return {kind, name, fmt::format("there is no {} '{}'", what, name)};
    }

    void NeedPicture(std::string_view name, const Place& place) {
        Need(pictures_.HasDisplay(name) || pictures_.HasSprite(name), name, "picture", place);
    }

    void CheckFields(CascadingItem& item) {
        for (int i = 0; i < static_cast<int>(item.slots.size()); ++i) {
            const Field& field = item.type.fields[i];
            const Slot& slot = item.Calculated(i);
            const Place& place = slot.text ? slot.place : item.place;
            if (slot.value == "") continue;
            if (field.name == "buffIconName") {
                const std::string sprite = fmt::format("Icons/Buffs/{}", slot.value.View());
                Need(pictures_.HasSprite(sprite), sprite, "sprite", place);
            }
            if (field.kind != Kind::Asset) continue;
            if (IsSound(field.name)) Need(pictures_.HasSound(slot.value), slot.value, "sound", place);
            else if (IsPlainPicture(field.name)) Need(pictures_.HasSprite(slot.value), slot.value, "sprite", place);
            else NeedPicture(slot.value, place);
        }
    }

    void CheckSprites(CascadingItem& group) {
        for (std::string_view entry : CommaSeperatedListToStringArray(group.String("sprites")))
            NeedPicture(entry.substr(0, entry.find('*')), group.place);
    }

    void CheckOwnAsset(const SceneObject& object) {
        if (object.asset) NeedPicture(object.asset, object.place);
        else
            session_.faults.Refuse(object.place, fmt::format("'{}' is shown, and needs an asset=", object.name.View()));
    }

    // A temple that turns dark puts a mark behind the names of some of its pictures.
    void CheckDarkTwins(const CascadingItem& temple) {
        CascadingItem* tower = temple.object.GetInParents("Tower");
        if (!tower) return;
        const auto needTwin = [&](Text name) { NeedPicture(name + known::kDarkMark, temple.place); };
        needTwin(tower->String("portrait"));
        for (CascadingItem* item : tower->object.Find("Component", Scope::Below)) {
            if (item->Is("Achievement")) {
                const std::string icon = fmt::format("Icons/Achievements/{}", item->Int("achievementId"));
                Need(pictures_.HasSprite(icon), icon, "sprite", item->place);
            }
            if (item->Is("AirUnit") && item->object.asset) needTwin(item->object.asset);
            if (!item->Is("Tower") && !item->Is("Projectile") && !item->Is("Effect")) continue;
            const Text display = item->String("display");
            if (!HasDarkTwin(display)) continue;
            needTwin(display);
            if (item->Is("Tower")) needTwin(item->String("portrait"));
        }
    }

    // Only in the folders that screens and maps never name.
    void ReportUnused() {
        constexpr std::string_view folders[] = {
            "Shots/",       "Upgrades/",       "Overlays/",        "Icons/Abilities/", "Icons/Knowledge/",
            "Icons/Buffs/", "Effects/Blasts/", "Effects/Puddles/", "Effects/Beams/",   "Effects/Lines/"};
        const std::set<std::string> inOthers = pictures_.SpritesInOtherDisplays();
        for (const baker::Drawing& drawing : pictures_.Drawings()) {
            const bool isOurs =
                std::ranges::any_of(folders, [&](auto folder) { return drawing.name.starts_with(folder); });
            if (isOurs && !inOthers.contains(drawing.name) && !named_.contains(drawing.name))
                session_.faults.Report(drawing.place, fmt::format("nothing shows '{}'", drawing.name));
        }
    }

    Session& session_;
    Pictures& pictures_;
    std::set<std::string, std::less<>> named_, missed_;
};

// What the code shows and plays by name, and what an action of a document is given.
class NamedAssets {
public:
    explicit NamedAssets(Session& session) : session_(session), pictures_(session.pictures) {
        for (const baker::Drawing& drawing : pictures_.Drawings()) AddFolderOf(drawing.name);
        for (const std::string& sound : pictures_.Sounds()) AddFolderOf(sound);
        for (const CascadingItem* tower : session_.project.All("Tower"))
            if (IsBaseTower(*tower)) ids_.emplace(tower->object.name);
        for (const CascadingItem* power : session_.project.All("Power")) ids_.emplace(power->object.name);
        for (const Document& map : session_.Documents("maps"))
            ForEachElement(map.root, [this](const engine::xml::Node& node) {
                if (node.name == "MapDetails") ids_.emplace(node.Get("id"));
            });
    }

    void Check() {
        ForEachSource(session_, [&](Text file, std::string_view source) {
            if (file.Contains("/models/")) return;  // start values, which each document replaces
            ForEachLiteral(file, source, [&](const Literal& literal) {
                if (!literal.isWhole) return;
                Need(literal.text, literal.place);
                FindSlip(literal);
            });
        });
        for (const char* folder : {"scenes", "maps", "display"}) {
            for (const Document& document : session_.Documents(folder)) {
                ForEachElement(document.root, [&](const engine::xml::Node& node) {
                    for (const auto& attribute : node.attributes) {
                        const std::string_view value = attribute.value;
                        const std::size_t open = value.find('(');
                        if (open != value.npos && value.ends_with(')'))
                            Need(value.substr(open + 1, value.size() - open - 2), node.place);
                    }
                });
            }
        }
    }

private:
    void AddFolderOf(std::string_view name) {
        if (const std::size_t slash = name.find('/'); slash != name.npos) folders_.emplace(name.substr(0, slash));
    }

    void Need(std::string_view name, const Place& place) {
        const std::size_t slash = name.find('/');
        if (slash == name.npos || name.ends_with('/') || !folders_.contains(name.substr(0, slash))) return;
        if (!pictures_.HasDisplay(name) && !pictures_.HasSprite(name) && !pictures_.HasSound(name) &&
            !pictures_.HasSpritesIn(std::string(name) + '/'))
            session_.faults.Refuse(
                place, {FaultKind::unknownName, name, fmt::format("there is no picture or sound '{}'", name)});
    }

    // Whatever is done with it: nothing else is called almost like a tower, a power or a map.
    void FindSlip(const Literal& literal) {
        if (literal.before.ends_with("GetSprite(") && !pictures_.HasSprite(literal.text))
            session_.faults.Refuse(literal.place, {FaultKind::unknownSprite, literal.text,
                                                   fmt::format("there is no sprite '{}'", literal.text)});
        if (ids_.contains(literal.text)) return;
        for (const std::string& id : ids_)
            if (IsSlip(literal.text, id))
                session_.faults.Refuse(literal.place,
                                       fmt::format("nothing is called '{}': did you mean '{}'?", literal.text, id));
    }

    Session& session_;
    Pictures& pictures_;
    std::set<std::string, std::less<>> folders_, ids_;  // of pictures and sounds; of towers and the like
};

}  // namespace

void CheckAssets(Session& session) {
    Pictures& pictures = session.pictures;
    pictures.Art();
    pictures.Sounds();
    if (!pictures.FaultsSoFar().IsEmpty()) return;  // of a sheet that cannot be read every sprite would be missing
    baker::TryAssets({session.library.Folder()}, pictures.Art(), session.faults.refused);
    CheckDocuments(session);
    if (session.project.isWhole) AssetCheck(session).Run();
    NamedAssets(session).Check();
}

}  // namespace designer

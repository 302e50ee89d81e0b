/*
 * Explains why a picture cannot be shown, and what to write where. MissingLooks goes from the
 * widest cause to the narrowest: nothing drawn for the tower, nothing in the folder, then drawings
 * that no display uses. TellDrawing and TellDisplay word the advice, and both ask FlyingModel for
 * an existing tower to copy from. The order of the tests matters, since the later ones take for
 * granted that the folder has sprites.
 */
#include "designer/MissingLooks.h"

#include <fmt/core.h>

#include <algorithm>

#include "designer/Session.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

// True only if all three folders are empty. A tower with portraits but nothing under "Towers/" is
// not undrawn, and MissingLooks reports the empty folder instead.
bool IsUndrawn(Pictures& pictures, std::string_view kind, std::string_view tower) {
    constexpr std::string_view kKinds[] = {"Towers", "Portraits", "Upgrades"};
    const auto hasNone = [&](auto one) { return !pictures.HasSpritesIn(fmt::format("{}/{}/", one, tower)); };
    return std::ranges::count(kKinds, kind) > 0 && std::ranges::all_of(kKinds, hasNone);
}

// One in the shop that flies, too: it is drawn and shown in another way than those that stand.
std::string_view FlyingModel(Session& session, const CascadingItem* tower) {
    const auto flies = [](const CascadingItem* one) {
        return one && !one->object.Find("AirUnit", Scope::Below).empty();
    };
    // A tower that does not fly, or a null one, gets an empty list and so no model. The tower
    // itself is passed over, as it cannot be its own example.
    for (const CascadingItem* entry : flies(tower) ? session.project.All("ShopTowerDetails") : Items())
        if (const CascadingItem* other = session.Find("Tower", entry->id); flies(other) && other != tower)
            return entry->id;
    return "";
}

constexpr std::string_view kCostume = "Festive";  // behind the name of a hero, whose sheet draws both

// Its sheet was copied, and draws under another name.
std::string WhatIsDrawnInstead(Session& session, std::string_view kind, std::string_view tower) {
    // The slash makes the whole file name count: "/Pea.svg" does not match "SnowPea.svg".
    const std::string sheet = fmt::format("/{}.svg", tower);
    for (const baker::Drawing& drawing : session.pictures.Drawings()) {
        const Place& place = OwnPlace(drawing.place);
        const std::vector<std::string_view> parts = Split(drawing.name, '/');
        if (place.file.View().ends_with(sheet) && parts.size() > 2 && parts[0] == kind)
            return fmt::format("{} draws '{}': write {} in its place", place.file.View(), parts[1], tower);
    }
    return "";
}

std::string TellDrawing(Session& session, std::string_view kind, std::string_view id) {
    // "SailorFestive" becomes "Sailor". A name without the suffix stays whole, because find then
    // gives npos and substr takes everything.
    id = id.substr(0, id.find(kCostume));
    const CascadingItem* tower = session.Find("Tower", id);
    // Has to come before the Get("Hero") below, which needs a tower.
    if (!tower)  // but one that another tower makes
        return fmt::format("there are no drawings of {}: add them to art/helpers/helpers.svg", id);
    if (const std::string others = WhatIsDrawnInstead(session, kind, id); !others.empty()) return others;
    const std::string_view model = FlyingModel(session, tower);
    return fmt::format("there are no drawings of '{0}': write art/{1}/{0}.svg, like {2}", id,
                       tower->object.Get("Hero") ? "heroes" : "towers",
                       model.empty() ? "those beside it" : fmt::format("{}.svg", model));
}

// A hero's looks are his levels, and <Hero> shows his costume too.
Fault TellDisplay(Session& session, std::string_view id, std::string_view look) {
    // Heroes are recognised by the look alone, so this works without a tower. For other looks, an
    // id without a tower is written as a Figure.
    const bool isHero = look == "1" || look == "10" || look == "20";
    if (isHero) id = id.substr(0, id.find(kCostume));
    const CascadingItem* tower = session.Find("Tower", id);
    const std::string_view model = FlyingModel(session, tower);
    const bool hasTool = session.pictures.HasSprite(fmt::format("Towers/{}/{}/Tool", id, look));
    // With a flying model the id joins the entry of that model. Otherwise a new element is
    // proposed, with a blank tool if the look has no "Tool" sprite and is not a hero's.
    const std::string what = model.empty() ? fmt::format("write <{} id=\"{}\"{}/> into",
                                                         isHero  ? "Hero"
                                                         : tower ? "Family"
                                                                 : "Figure",
                                                         id, hasTool || isHero ? "" : " tool=\" \"")
                                           : fmt::format("put '{}' beside '{}' in", id, model);
    return {FaultKind::undisplayed, id,
            fmt::format("no display shows the drawings 'Towers/{}/…': {} display/towers.xml", id, what)};
}

}  // namespace

std::optional<Fault> MissingLooks(Session& session, std::string_view picture) {
    const std::vector<std::string_view> parts = Split(picture, '/');
    if (parts.size() < 3) return std::nullopt;
    const std::string_view kind = parts[0], id = parts[1];
    Pictures& pictures = session.pictures;
    // Comes before the test for more than three parts, so "Towers/Pea/13/Body" also leads to the
    // advice for a tower that has no drawings at all.
    if (IsUndrawn(pictures, kind, id)) return Fault(FaultKind::undrawn, id, TellDrawing(session, kind, id));
    if (parts.size() > 3) return std::nullopt;
    const std::string folder = fmt::format("{}/{}/", kind, id);
    // Reached for "Portraits/Pea/13", for example, if the tower is drawn but has no portraits.
    if (!pictures.HasSpritesIn(folder))
        return Fault(FaultKind::unknownPicture, folder, fmt::format("there is no picture '{}…'", folder));
    if (picture.starts_with(kWorn) && pictures.HasSprite(picture))
        return Fault(FaultKind::undisplayed, id,
                     fmt::format("no display shows the drawings '{0}…': put '{1}' beside 'Frost' in display/quorbs.xml",
                                 folder, id));
    // A look counts as drawn if it has a "Body" sprite below it. Without one there is nothing to
    // tell about displays.
    if (!pictures.HasSprite(fmt::format("{}/Body", picture))) return std::nullopt;
    // If the folder has displays, the tower was entered and just this look is missing, so advice
    // to add the tower would mislead.
    if (pictures.HasDisplaysIn(folder))
        return Fault(fmt::format("no display shows the drawing '{}', but others of this tower", picture));
    return TellDisplay(session, id, parts[2]);
}

}  // namespace designer

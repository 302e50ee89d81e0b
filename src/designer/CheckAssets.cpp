/*
 * Compares the names of pictures and sounds in the game data with what the art and sound sheets
 * provide. Each name that an item uses goes through Need, which notes it as used and refuses it if
 * it is missing. Once all items are through, the notes serve the opposite question: which drawings
 * nothing shows. That order matters, as a drawing looked up too early would be reported as unused.
 * The sheets must be read without faults before any of this starts.
 */
#include <fmt/core.h>

#include <algorithm>

#include "authoring/components/Conversions.h"
#include "baker/Bake.h"
#include "designer/Checks.h"
#include "designer/MissingLooks.h"
#include "designer/Towers.h"
#include "engine/xml/FaultKinds.h"
#include "models/towers/KnownNames.h"
#include "util/TextFormat.h"

// The pictures and sounds that the game data names.
namespace designer {
namespace {

// Screens take the sprite of these, and cannot show a display that is put together from several.
bool IsPlainPicture(std::string_view field) {
    // Leaving out the first letter lets one test cover both "portrait" and "somePortrait".
    return field.starts_with("icon") || field.ends_with("Icon") || field.ends_with("ortrait");
}
bool IsSound(std::string_view field) { return field.starts_with("sound") || field.find("Sound") != field.npos; }

// Counted as used without being looked up, so that ReportUnused leaves them alone.
constexpr const char* kNamedByTheRules[] = {"Icons/Buffs/BuffIconSniperLeakxx5"};

class AssetCheck {
public:
    explicit AssetCheck(Session& session) : session_(session), pictures_(session.pictures) {}

    void Run() {
        for (CascadingItem* item : session_.Everything()) {
            // What is skipped here is neither refused for a missing asset nor counted as showing
            // one.
            if (IsOnlyCompared(item->object)) continue;
            CheckFields(*item);
            if (item->Is("SpriteGroup")) CheckSprites(*item);
            // The name is built from the number: achievementId 7 needs "Icons/Achievements/7".
            if (item->Is("Achievement")) {
                const std::string icon = fmt::format("Icons/Achievements/{}", item->Int("achievementId"));
                Need(pictures_.HasSprite(icon), icon, "sprite", item->place);
            }
            // With a LodGroup below it the unit needs no asset of its own; the group is an item
            // too and is checked two lines further down.
            if (item->Is("AirUnit") && item->object.Find("LodGroup", Scope::Below).empty()) CheckOwnAsset(item->object);
            if (item->Is("Quorb")) CheckOwnAsset(DrawnObjectOf(*item));
            if (IsAny(*item, {"Knowledge", "StoreProduct", "LodGroup"})) CheckOwnAsset(item->object);
        }
        // Must come before ReportUnused, which reads named_.
        named_.insert(std::begin(kNamedByTheRules), std::end(kNamedByTheRules));
        ReportUnused();
    }

private:
    static bool IsOnlyCompared(const SceneObject& object) {
        // Looks upward at any depth, so all that lies below "OtherOrders" counts, but not that
        // object itself.
        return object.parent && (object.parent->name == "OtherOrders" || IsOnlyCompared(*object.parent));
    }

    // Once for each asset, where it is first named.
    void Need(bool isThere, std::string_view name, const char* what, const Place& place) {
        named_.emplace(name);
        if (isThere) return;
        const bool isSound = std::string_view(what) == "sound";
        // MissingLooks may have a more fitting fault for a picture; it is not asked about sounds.
        // The general fault is the fallback.
        const Fault fault = (isSound ? std::nullopt : MissingLooks(session_, name))
                                .value_or(Fault(isSound ? FaultKind::unknownSound : FaultKind::unknownPicture, name,
                                                fmt::format("there is no {} '{}'", what, name)));
        // The text of the fault is the key, so a second item with the same missing name adds
        // nothing.
        if (missed_.insert(fault.text).second) session_.faults.Refuse(place, fault);
    }

    void NeedPicture(std::string_view name, const Place& place) {
        const bool isWorn = name.starts_with(kWorn);  // by a quorb, and only a display knows where
        // A worn name must be a display, even if a sprite of that name exists. Others may be
        // either.
        Need(pictures_.HasDisplay(name) || (!isWorn && pictures_.HasSprite(name)), name, "picture", place);
    }

    void CheckFields(CascadingItem& item) {
        for (int i = 0; i < static_cast<int>(item.slots.size()); ++i) {
            const Field& field = item.type.fields[i];
            const Slot& slot = item.Calculated(i);
            // A value without text of its own, such as one not written on the item, is told at the
            // item's place.
            const Place& place = slot.text ? slot.place : item.place;
            if (slot.value == "") continue;
            // This field holds just the end of the name, so it is completed here, before the
            // filter that lets only assets through.
            if (field.name == "buffIconName") {
                const std::string sprite = fmt::format("Icons/Buffs/{}", slot.value.View());
                Need(pictures_.HasSprite(sprite), sprite, "sprite", place);
            }
            if (field.kind != Kind::Asset) continue;
            // The order decides: a field whose name fits both tests is looked up as a sound.
            if (IsSound(field.name)) Need(pictures_.HasSound(slot.value), slot.value, "sound", place);
            else if (IsPlainPicture(field.name)) Need(pictures_.HasSprite(slot.value), slot.value, "sprite", place);
            else NeedPicture(slot.value, place);
        }
    }

    void CheckSprites(CascadingItem& group) {
        // An entry may carry a suffix after a star: "Spark*3" is looked up as "Spark". Without a
        // star, find gives npos and the entry stays whole.
        for (std::string_view entry : CommaSeperatedListToStringArray(group.String("sprites")))
            NeedPicture(entry.substr(0, entry.find('*')), group.place);
    }

    void CheckOwnAsset(const SceneObject& object) {
        if (object.asset) NeedPicture(object.asset, object.place);
        else
            session_.faults.Refuse(object.place, fmt::format("'{}' is shown, and needs an asset=", object.name.View()));
    }

    // Only in the folders that screens and maps never name.
    void ReportUnused() {
        constexpr std::string_view folders[] = {
            "Shots/",       "Upgrades/",       "Overlays/",        "Icons/Abilities/", "Icons/Knowledge/",
            "Icons/Buffs/", "Effects/Blasts/", "Effects/Puddles/", "Effects/Beams/",   "Effects/Lines/"};
        // A sprite may be shown as a piece of another display without any item naming it, so those
        // are gathered first.
        const std::set<std::string> inOthers = pictures_.SpritesInOtherDisplays();
        for (const baker::Drawing& drawing : pictures_.Drawings()) {
            const bool isOurs =
                std::ranges::any_of(folders, [&](auto folder) { return drawing.name.starts_with(folder); });
            const bool isDarkTwin = drawing.name.ends_with(known::kDarkMark);  // shown when a temple turns dark
            // All four must hold before a drawing is told, and it is then reported at its own
            // place in the sheet.
            if (isOurs && !isDarkTwin && !inOthers.contains(drawing.name) && !named_.contains(drawing.name))
                session_.faults.Report(drawing.place, fmt::format("nothing shows '{}'", drawing.name));
        }
    }

    Session& session_;
    Pictures& pictures_;
    std::set<std::string, std::less<>> named_, missed_;
};

}  // namespace

void CheckAssets(Session& session) {
    Pictures& pictures = session.pictures;
    // Both are called for their faults: FaultsSoFar is asked right after, and must already know of
    // broken sheets.
    pictures.Art();
    pictures.Sounds();
    if (!pictures.FaultsSoFar().IsEmpty()) return;  // of a sheet that cannot be read every sprite would be missing
    baker::TryAssets({session.library.Folder()}, pictures.Art(), session.faults.refused);
    CheckDocuments(session);
    // With just a part of the project loaded, drawings used by the rest would seem unused.
    if (session.project.isWhole) AssetCheck(session).Run();
    CheckNamedAssets(session);
}

}  // namespace designer

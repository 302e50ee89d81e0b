/*
 * Collects the pictures, sprites and sounds that components ask for and the game lacks, then tells
 * of them by folder. Run goes through all items first: each name is looked up, and Need files the
 * missing ones in `missing_` under their folder. Only afterwards does Tell report, because the
 * number of others in a folder is not known before the end.
 */
#include <fmt/core.h>

#include <map>

#include "authoring/components/Conversions.h"
#include "designer/rules/Rules.h"
#include "util/TextFormat.h"

// The pictures and sounds that the game data names.
namespace designer {
namespace {

class AssetCheck {
public:
    explicit AssetCheck(Session& session) : session_(session), pictures_(session.pictures) {}

    void Run() {
        for (CascadingItem* item : session_.Everything()) {
            CheckFields(*item);
            // Only what stands before a '*' is the name of the picture; an entry without one is
            // taken whole.
            if (item->Is("SpriteGroup"))
                for (std::string_view entry : CommaSeperatedListToStringArray(item->String("sprites")))
                    NeedPicture(entry.substr(0, entry.find('*')), item->place);
            if (item->Is("Achievement"))
                NeedSprite(fmt::format("Icons/Achievements/{}", item->Int("achievementId")), item->place);
            if (IsAny(*item, {"Knowledge", "StoreProduct", "LodGroup"}) && item->object.asset)
                NeedPicture(item->object.asset, item->place);
        }
        for (const auto& [owner, missing] : missing_) Tell(missing);
    }

private:
    struct Missing {
        std::string name;  // the first
        const char* what;
        std::set<std::string, std::less<>> names;
        std::vector<Place> places;  // that ask for the first
    };

    void CheckFields(CascadingItem& item) {
        for (int i = 0; i < static_cast<int>(item.slots.size()); ++i) {
            const Field& field = item.type.fields[i];
            const Slot& slot = item.Calculated(i);
            // A value with a text of its own is blamed on the place of that text, others on the
            // component.
            const Place& place = slot.text ? slot.place : item.place;
            if (slot.value == "") continue;
            // Comes before the filter by kind, so it is looked up whatever kind the field has. The
            // value is only the last part of the sprite's name.
            if (field.name == "buffIconName") NeedSprite(fmt::format("Icons/Buffs/{}", slot.value.View()), place);
            if (field.kind != Kind::Asset) continue;
            // The order matters: a field with "sound" in its name is looked up among the sounds,
            // even if it also ends in "Icon".
            if (field.name.starts_with("sound") || field.name.find("Sound") != field.name.npos)
                Need(pictures_.HasSound(slot.value), slot.value, "sound", place);
            // Screens take the sprite of these, and cannot show a display that is put together from several.
            else if (field.name.starts_with("icon") || field.name.ends_with("Icon") || field.name.ends_with("ortrait"))
                NeedSprite(slot.value, place);
            else NeedPicture(slot.value, place);
        }
    }

    void NeedSprite(std::string_view name, const Place& place) {
        Need(pictures_.HasSprite(name), name, "sprite", place);
    }
    void NeedPicture(std::string_view name, const Place& place) {
        Need(pictures_.HasDisplay(name) || pictures_.HasSprite(name), name, "picture", place);
    }

    // The looks of a new tower, "Towers/PeaVezado/13", are missing together, and one line speaks for all.
    void Need(bool isThere, std::string_view name, const char* what, const Place& place) {
        if (isThere) return;
        // "Towers/PeaVezado/13" has two slashes and is filed under "Towers/PeaVezado"; a name with
        // one slash or none stands for itself. "Icons/Achievements/7" goes under
        // "Icons/Achievements", so all missing icons of achievements share one entry.
        const std::string_view owner = std::ranges::count(name, '/') > 1 ? name.substr(0, name.rfind('/')) : name;
        // An entry that is already there stays as it is, so `name` and `what` are those of the
        // first that was missing.
        Missing& missing = missing_.try_emplace(std::string(owner), Missing{std::string(name), what}).first->second;
        missing.names.emplace(name);
        // Others of the folder are only counted. If 13, 14 and 15 are missing, each place that
        // asks for 13 is told, with "nor 2 more beside it".
        if (name == missing.name) missing.places.push_back(place);
    }

    void Tell(const Missing& missing) {
        // As a string_view the text is compared; two plain `const char*` would compare their
        // addresses.
        const FaultKind kind =
            missing.what == std::string_view("sound") ? FaultKind::unknownSound : FaultKind::unknownPicture;
        const std::string others =
            missing.names.size() > 1 ? fmt::format(", nor {} more beside it", missing.names.size() - 1) : "";
        for (const Place& place : missing.places)
            session_.faults.Refuse(
                place, {kind, missing.name, fmt::format("there is no {} '{}'{}", missing.what, missing.name, others)});
    }

    Session& session_;
    Pictures& pictures_;
    std::map<std::string, Missing> missing_;  // by the folder that lacks them
};

}  // namespace

void CheckAssets(Session& session) { AssetCheck(session).Run(); }

}  // namespace designer

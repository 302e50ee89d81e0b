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
        std::string name;
        const char* what;
        Place place;
        int more = -1;
    };

    void CheckFields(CascadingItem& item) {
        for (int i = 0; i < static_cast<int>(item.slots.size()); ++i) {
            const Field& field = item.type.fields[i];
            const Slot& slot = item.Calculated(i);
            const Place& place = slot.text ? slot.place : item.place;
            if (slot.value == "") continue;
            if (field.name == "buffIconName") NeedSprite(fmt::format("Icons/Buffs/{}", slot.value.View()), place);
            if (field.kind != Kind::Asset) continue;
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
        if (isThere || !seen_.emplace(name).second) return;
        const std::vector<std::string_view> parts = Split(name, '/');
        const std::string_view owner = parts.size() > 2 ? name.substr(0, name.rfind('/')) : name;
        ++missing_.try_emplace(std::string(owner), Missing{std::string(name), what, place}).first->second.more;
    }

    void Tell(const Missing& missing) {
        const std::string others = missing.more > 0 ? fmt::format(", nor {} more beside it", missing.more) : "";
        session_.faults.Refuse(
            missing.place,
            {missing.what == std::string_view("sound") ? FaultKind::unknownSound : FaultKind::unknownPicture,
             missing.name, fmt::format("there is no {} '{}'{}", missing.what, missing.name, others)});
    }

    Session& session_;
    Pictures& pictures_;
    std::set<std::string, std::less<>> seen_;
    std::map<std::string, Missing> missing_;  // by the folder that lacks them
};

}  // namespace

void CheckAssets(Session& session) { AssetCheck(session).Run(); }

}  // namespace designer

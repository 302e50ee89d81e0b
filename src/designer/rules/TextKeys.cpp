/*
 * Gathers the English keys that towers, other game data, documents and the remote settings ask
 * for, and refuses those that the table lacks. The passes feed Need, which files each missing key
 * under its document and line; Tell reports at the end, since it must know how many lines of a
 * document lack texts. A key is told once, at the place that asks first, so the order of the
 * passes decides where it shows up.
 */
#include <fmt/ranges.h>

#include <map>

#include "designer/SettingsSource.h"
#include "designer/rules/Rules.h"
#include "models/game/Difficulty.h"
#include "player/events/ServerEvent.h"
#include "player/texts/LocalizationManager.h"
#include "player/texts/TextKeys.h"

// The texts that the game data and the documents ask for.
namespace designer {
namespace {

class KeyCheck {
public:
    explicit KeyCheck(Session& session) : session_(session) {}

    void Run() {
        NeedThoseOfTowers();
        NeedThoseOfTheRest();
        NeedThoseOfDocuments();
        for (const auto& [file, lines] : missing_) Tell(lines);
    }

private:
    // What one line asks for
    struct Missing {
        Place place;
        std::vector<std::string> keys;
    };

    // Of a new tower, which has none yet, the first line speaks for all.
    void Tell(const std::vector<Missing>& lines) {
        constexpr std::size_t kFew = 5;
        // Five lines give five faults; six give one, at the first line, which mentions "5 more
        // lines".
        const bool isNew = lines.size() > kFew;
        for (const Missing& missing : std::span(lines).first(isNew ? 1 : lines.size())) {
            std::string more;
            // The hint on renaming is for a line that lacks several keys at once, as happens when
            // a name that is also a key was changed.
            if (isNew) more = fmt::format(", nor those of {} more lines here", lines.size() - 1);
            else if (missing.keys.size() > 1) more = " (to rename what players own, keep its name and change its text)";
            session_.faults.Refuse(
                missing.place, {FaultKind::unknownText, missing.keys[0],
                                fmt::format("there is no English text '{}'{}", fmt::join(missing.keys, "', '"), more)});
        }
    }

    // Joins the stem with each ending: "X" with "" and " Description" asks for "X" and "X
    // Description". told_ is touched last, so it holds missing keys only, and a key asked for
    // again adds nothing.
    void Need(Text stem, std::initializer_list<const char*> endings, const Place& place) {
        for (const char* ending : endings)
            if (const Text key = stem + ending;
                key != "" && !english_.contains(key.View()) && told_.emplace(key).second) {
                std::vector<Missing>& lines = missing_[OwnPlace(place).file];
                // Only the last entry is compared, so keys of one line share a fault if they are
                // asked for one after the other.
                if (lines.empty() || lines.back().place != place) lines.push_back({place, {}});
                lines.back().keys.emplace_back(key);
            }
    }

    void NeedThoseOfTowers() {
        Project& project = session_.project;
        // An entry that names no tower is passed over here, as CheckShop refuses it. Missing texts
        // are reported at the tower, not at its entry in the shop.
        for (const CascadingItem* entry : project.All("TowerDetails"))
            if (const CascadingItem* tower = session_.Find("Tower", entry->id)) {
                Need(entry->id, {"", " Description"}, tower->place);
                if (entry->Is("HeroDetails")) Need(entry->id, {" Short Description"}, tower->place);
            }
        for (const CascadingItem* upgrade : project.All("Upgrade")) {
            // A hero's level needs a description but no name.
            const bool isLevel = upgrade->object.parent->GetComponentInImediateChildren("Hero");
            if (!isLevel) Need(upgrade->object.name, {""}, upgrade->place);
            Need(upgrade->object.name, {" Description"}, upgrade->place);
        }
        for (CascadingItem* item : session_.Everything()) {
            if (item->Is("Ability"))
                Need(item->String("displayName"), {" Ability", " Ability Description"}, item->place);
            for (const char* field : {"buffLocsName", "buttonText"})
                if (item->type.FieldIndex(field) >= 0) Need(item->String(field), {""}, item->place);
        }
    }

    void NeedThoseOfTheRest() {
        Project& project = session_.project;
        for (const CascadingItem* power : project.All("Power"))
            Need(power->object.name, {"", " Description"}, power->place);
        // Without an id the object's name is the stem. The ending has no blank before it, unlike
        // that of powers: "X" asks for "XDescription".
        for (const CascadingItem* item : project.All("Knowledge"))
            Need(item->id == "" ? item->object.name : item->id, {"", "Description"}, item->place);
        for (const CascadingItem* skin : project.All("HeroSkin"))
            Need(skin->id, {"SkinName", "SkinDescription"}, skin->place);
        // The key is built from the number: an achievementId of 7 asks for "Achievement 7 Name"
        // and "Achievement 7 Description".
        for (CascadingItem* one : project.All("Achievement"))
            Need(fmt::format("Achievement {}", one->Int("achievementId")), {" Name", " Description"}, one->place);
        for (CascadingItem* unit : project.All("Quorb")) Need(unit->String("baseId"), {""}, unit->place);
    }

    void NeedThoseOfDocuments() {
        for (const char* folder : {"scenes", "maps", "display"})
            for (const Document& document : session_.Documents(folder))
                ForEachElement(document.root, [&](const Node& node) {
                    for (const char* attribute : {"key", "menuName", "menuDescription", "locHeading"})
                        Need(node.Get(attribute), {""}, node.place);
                    if (node.name == "MapDetails") Need(node.Get("id"), {""}, node.place);
                });
        // Takes up the faults of expanding the settings, which are dropped with it: this check
        // reports missing texts alone.
        engine::xml::Faults told;
        ForEachElement(session_.library.Expand(kSettingsFile, told), [&](const Node& node) {
            if (node.Find("name")) Need(player::EventNameKey(node.Get("name")), {""}, node.place);
        });
    }

    Session& session_;
    // Initialized from session_, so it has to stay declared after it.
    const TextTable& english_ = session_.Texts(player::LocalizationManager::kEnglish);
    std::set<std::string, std::less<>> told_;
    // The keys are views, so the names of the documents must outlive this map.
    std::map<std::string_view, std::vector<Missing>> missing_;  // by the document that asks
};

}  // namespace

void CheckTextKeys(Session& session) { KeyCheck(session).Run(); }

}  // namespace designer

#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
#include "designer/Towers.h"
#include "engine/assets/Assets.h"
#include "engine/draw/TextLayout.h"
#include "player/texts/LocalizationManager.h"
#include "util/Files.h"
#include "util/Utf8.h"

// The names and descriptions of towers and upgrades: that they fit, and are not copied from another.
namespace designer {
namespace {

using player::LocalizationManager;

class TowerTextCheck {
public:
    explicit TowerTextCheck(Session& session)
        : session_(session), english_(session.Texts(LocalizationManager::kEnglish)) {
        session.pictures.AddFonts(fonts_);
        for (const CascadingItem* entry : session.project.All("TowerDetails"))
            if (CascadingItem* tower = session.Find("Tower", entry->id)) owners_.emplace_back(entry->id, tower);
        for (CascadingItem* upgrade : session.project.All("Upgrade"))
            if (!IsLevel(*upgrade)) owners_.emplace_back(upgrade->object.name, upgrade);
        // Whoever copies a line writes his document last.
        std::ranges::stable_sort(owners_, [&](const auto& one, const auto& other) {
            return session.project.IsNewer(*other.second, *one.second);
        });
    }

    void Run() {
        for (const Text language : LocalizationManager::languageCodes) CheckNames(session_.Texts(language));
        CheckDescriptions();
    }

private:
    // Two towers or upgrades with one name: often a line was copied, and only its key changed.
    void CheckNames(const TextTable& table) {
        std::map<std::string_view, const Place*> places;
        for (const auto& [key, owner] : owners_) {
            const auto entry = table.find(key);
            if (entry == table.end()) continue;
            const auto& [place, name] = entry->second;
            CheckLength(entry->second, owner->Is("Upgrade"));
            const auto description = table.find(key + " Description");
            if (owner->Is("Upgrade") && description != table.end()) CheckCard(description->second);
            const Place& first = *places.emplace(name, &place).first->second;
            if (first == place) continue;
            shared_.insert(name);
            session_.faults.Report(place, fmt::format("'{}' is also the name at {}", name, first.ToString()));
        }
    }

    // In the panel of the selected tower: its ribbon (hud/panels/parts.xml) and the buttons below (upgrades.xml).
    void CheckLength(const Entry& name, bool isUpgrade) {
        engine::TextLayout layout;
        if (isUpgrade)
            layout.Set(name.value, {.font = fonts_.FindFont("text"), .minSize = 36, .lineHeight = 0.95f}, {286, 86});
        else layout.Set(name.value, {.font = fonts_.FindFont("head"), .minSize = 44, .wrap = false}, {560, 98});
        if (layout.Overflows() && util::FirstLineThatIsNoUtf8(name.value) == 0)  // which has been told
            session_.faults.Refuse(name.place,
                                   fmt::format("'{}' is too long for the tower's panel: shorten it", name.value));
        else if (!isUpgrade) CheckTile(name);
    }

    // On the tiles of the challenge editor: TowerName in ui/live/challenge.xml.
    void CheckTile(const Entry& name) {
        engine::TextLayout layout;
        layout.Set(name.value, {.font = fonts_.FindFont("text"), .minSize = 36, .lineHeight = 0.86f}, {206, 84});
        if (layout.Overflows())
            session_.faults.Refuse(name.place, fmt::format("'{}' is too wide for the tiles of towers: shorten it, or "
                                                           "write it as two words",
                                                           name.value));
    }

    // In the card beside the upgrade: infoDescription in hud/panels/parts.xml.
    void CheckCard(const Entry& description) {
        engine::TextLayout layout;
        layout.Set(description.value, {.font = fonts_.FindFont("text"), .minSize = 32}, {804, 174});
        if (layout.Overflows() && util::FirstLineThatIsNoUtf8(description.value) == 0)
            session_.faults.Refuse(description.place, "this is too long for the card beside the upgrade: shorten it");
    }

    // One that was copied along still tells of something else.
    void CheckDescriptions() {
        std::map<std::string_view, std::vector<CascadingItem*>> byText;
        for (const auto& [key, owner] : owners_) {
            const auto entry = english_.find(key + " Description");
            if (entry == english_.end()) continue;
            const auto& [place, text] = entry->second;
            std::vector<CascadingItem*>& others = byText[text];
            const auto isTwin = [&, owner = owner](CascadingItem* other) { return AreTwins(*owner, *other, text); };
            if (const auto twin = std::ranges::find_if(others, isTwin); twin != others.end())
                session_.faults.Report(
                    place, fmt::format("'{}' has the same text: what is different here?", (*twin)->object.name.View()));
            others.push_back(owner);
            ReportOtherTowers(*owner, entry->second);
        }
    }

    // "Fires faster." is true of many, but seldom of two upgrades of one path.
    static bool AreTwins(CascadingItem& one, CascadingItem& other, std::string_view text) {
        constexpr int kShort = 8;  // words
        const bool areOfOnePath = one.Is("Upgrade") && other.Is("Upgrade") &&
                                  &one.object.Document() == &other.object.Document() &&
                                  one.Int("path") == other.Int("path");
        return areOfOnePath || std::ranges::count(text, ' ') >= kShort;
    }

    // It may speak of one that its document speaks of, too.
    void ReportOtherTowers(const CascadingItem& owner, const Entry& description) {
        for (const CascadingItem* tower : session_.project.All("TowerDetails")) {
            const auto entry = english_.find(tower->id.View());
            const std::string_view name = entry == english_.end() ? "" : std::string_view(entry->second.value);
            if (name.empty() || shared_.contains(name) || description.value.find(name) == std::string::npos) continue;
            const std::string document =
                ReadText(fmt::format("{}/{}", session_.library.Folder(), OwnPlace(owner.place).file.View()));
            if (document.find(tower->id.View()) == document.npos)
                session_.faults.Report(description.place, fmt::format("this speaks of the {}: is it copied?", name));
        }
    }

    Session& session_;
    const TextTable& english_;
    engine::Assets fonts_;
    std::vector<std::pair<std::string, CascadingItem*>> owners_;  // of names, by their keys
    std::set<std::string, std::less<>> shared_;                   // names that two have
};

}  // namespace

void CheckTowerTexts(Session& session) { TowerTextCheck(session).Run(); }

}  // namespace designer

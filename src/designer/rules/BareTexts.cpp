#include <fmt/core.h>

#include <cctype>

#include "designer/rules/Rules.h"
#include "player/texts/LocalizationManager.h"

// Texts that stand in a screen itself: players of all languages would read them.
namespace designer {
namespace {

bool IsForDevelopers(const Node& node) {
    return std::ranges::any_of(node.children, [](const Node& child) {
        return child.name == "with.TurnOffOnRelease" || child.name == "with.TitleScreenDebugUI";
    });
}

void Look(Session& session, const Node& node) {
    if (IsForDevelopers(node)) return;
    const std::string_view text = node.Get("text");
    const auto isLetter = [](unsigned char one) { return std::isalpha(one) != 0; };
    const auto isIn = [&](const auto& entry) { return entry.second.value.find(text) != std::string::npos; };
    // A name is the same in all languages, and stands in the texts of others, too.
    const auto isName = [&](Text language) {
        return language != player::LocalizationManager::kEnglish && std::ranges::any_of(session.Texts(language), isIn);
    };
    if (node.name == "Label" && !node.Find("key") && std::ranges::any_of(text, isLetter) &&
        std::ranges::none_of(player::LocalizationManager::languageCodes, isName))
        session.faults.Refuse(node.place, {FaultKind::plain, text,
                                           fmt::format("players of all languages would read '{}': write key=", text)});
    for (const Node& child : node.children) Look(session, child);
}

}  // namespace

void CheckBareTexts(Session& session) {
    for (const auto& [file, document] : session.Documents("scenes"))
        if (!file.starts_with(kForDevelopers)) Look(session, document);
}

}  // namespace designer

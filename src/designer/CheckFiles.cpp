/*
 * Refuses documents by their path alone. Files outside the folders of kEndings are told of first;
 * then each of these folders is gone through, and WhyNobodyReads gives either the reason against a
 * file or an empty string, which refuse drops.
 */
#include <fmt/ranges.h>

#include <algorithm>
#include <filesystem>
#include <ranges>

#include "designer/Checks.h"
#include "player/texts/LocalizationManager.h"

// Nobody reads a document that is called otherwise, and all that it holds would be missing.
namespace designer {
namespace {

constexpr std::pair<const char*, std::string_view> kEndings[] = {
    {"art", ".svg .xml .css"}, {"display", ".xml"},  {"game", ".xml"},        {"hud", ".xml"},   {"maps", ".xml"},
    {"scenes", ".xml"},        {"settings", ".xml"}, {"sounds", ".abc .txt"}, {"texts", ".txt"}, {"ui", ".xml"},
};

// As texts/German/towers.txt or texts/German.txt.
bool IsOfALanguage(const std::filesystem::path& table) {
    // The second part of the path names the language, and stem() makes German of both German and
    // German.txt. So the path has to come with its folder in front.
    const std::filesystem::path language = (++table.begin())->stem();
    return std::ranges::count(player::LocalizationManager::languageCodes, language.string()) > 0;
}

std::string WhyNobodyReads(std::string_view folder, std::string_view endings, const std::filesystem::path& file) {
    const std::filesystem::path name = file.filename();
    if (name.string().starts_with('.') || name.string().ends_with('~')) return "";  // an editor's own
    // The extension keeps its dot and has to match in the same case: in maps/, .XML is refused,
    // and so is a file without any.
    if (std::ranges::count(engine::xml::Words(endings), name.extension().string()) == 0)
        return fmt::format("files in {}/ end in {}", folder, endings);
    return folder == "texts" && !IsOfALanguage(file) ? "texts stand in the folder of their language" : "";
}

}  // namespace

void CheckFiles(Session& session) {
    const auto refuse = [&](const std::string& file, const std::string& why) {
        if (!why.empty()) session.faults.Refuse({file}, "nobody reads this: " + why);
    };
    const auto folders = kEndings | std::views::keys;
    // A file at the top has no '/', so its whole name is compared with the folders.
    for (const std::string& file : session.library.List(""))
        if (std::ranges::count(folders, file.substr(0, file.find('/'))) == 0)
            refuse(file, fmt::format("documents stand in {}", fmt::join(folders, ", ")));
    for (const auto& [folder, endings] : kEndings)
        for (const std::string& file : session.library.List(folder, ""))
            refuse(file, WhyNobodyReads(folder, endings, file));
}

}  // namespace designer

/*
 * Refuses the files that nobody would read. The first pass goes over the whole library and looks
 * only at the top folder of each file. The second goes folder by folder through kEndings and looks
 * at the ending, and for texts at the language too. A file in an unknown folder is therefore told
 * once, by the first pass.
 */
#include <fmt/ranges.h>

#include <filesystem>
#include <ranges>

#include "designer/rules/Rules.h"
#include "player/texts/LocalizationManager.h"

// Nobody reads a document that stands elsewhere or is called otherwise, and all that it holds would be missing.
namespace designer {
namespace {

// A folder and the endings it may hold, parted by blanks. Each ending keeps its dot, since it is
// compared with path.extension(), which has one.
constexpr std::pair<std::string_view, std::string_view> kEndings[] = {
    {"art", ".svg .xml .css"}, {"display", ".xml"},  {"game", ".xml"},        {"hud", ".xml"},   {"maps", ".xml"},
    {"scenes", ".xml"},        {"settings", ".xml"}, {"sounds", ".abc .txt"}, {"texts", ".txt"}, {"ui", ".xml"},
};

// As texts/German/towers.txt or texts/German.txt.
bool IsOfALanguage(const std::filesystem::path& table) {
    // The second part of the path names the language: `German` as a folder, or `German.txt`, from
    // which stem() takes the ending. The path needs at least two parts.
    const std::filesystem::path language = (++table.begin())->stem();
    return std::ranges::count(player::LocalizationManager::languageCodes, language.string()) > 0;
}

}  // namespace

void CheckFiles(Session& session) {
    const auto refuse = [&](const std::string& file, const std::string& why) {
        session.faults.Refuse({file}, "nobody reads this: " + why);
    };
    const auto folders = kEndings | std::views::keys;
    // A file without any '/' counts with its whole name as the folder, so one that lies at the top
    // is refused as well.
    for (const std::string& file : session.library.List(""))
        if (std::ranges::count(folders, std::string_view(file).substr(0, file.find('/'))) == 0)
            refuse(file, fmt::format("documents stand in {}", fmt::join(folders, ", ")));
    for (const auto& [folder, endings] : kEndings)
        for (const std::string& file : session.library.List(folder, "")) {
            const std::filesystem::path path = file, name = path.filename();
            if (name.string().starts_with('.') || name.string().ends_with('~')) continue;  // an editor's own
            if (std::ranges::count(engine::xml::Words(endings), path.extension().string()) == 0)
                refuse(file, fmt::format("files in {}/ end in {}", folder, endings));
            else if (folder == "texts" && !IsOfALanguage(path))
                refuse(file, "texts stand in the folder of their language");
        }
}

}  // namespace designer

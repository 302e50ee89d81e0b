#include "designer/Texts.h"

#include <algorithm>
#include <filesystem>

#include "designer/Session.h"
#include "player/texts/LocalizationManager.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace designer {

void ForEachTextLine(const Session& session, util::Text language, util::FunctionRef<void(const TextLine& line)> read) {
    using player::LocalizationManager;
    const std::string& folder = session.library.Folder();
    for (const std::string& file : LocalizationManager::FilesOf(folder, language)) {
        const std::string text = util::ReadText(file), name = std::filesystem::path(file).lexically_relative(folder);
        const std::vector<std::string_view> written = util::Split(text, '\n');
        for (auto& [number, key, value] :
             LocalizationManager::ReadLines(text, language == LocalizationManager::kEnglish)) {
            const std::string_view line = written[number - 1];
            const bool isWhole = value && std::ranges::count(line, '"') % 2 == 0;
            const std::string_view faultyKey = line.substr(0, line.find_first_of(",;=\t"));
            read({{name, number}, line, std::string(isWhole ? std::string_view(key) : faultyKey), value});
        }
    }
}

std::set<int> PlacesIn(std::string_view text) {
    std::set<int> places;
    for (std::size_t at = text.find('{'); at != text.npos; at = text.find('{', at + 1)) {
        const std::size_t end = text.find_first_of(":,}", at);
        if (const auto number = util::ParseNumber<int>(text.substr(at + 1, end - at - 1))) places.insert(*number);
    }
    return places;
}

}  // namespace designer

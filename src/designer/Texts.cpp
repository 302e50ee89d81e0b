/*
 * Walks the tables of one language below a folder and hands each line that the localization
 * manager reads to a callback, with its place, raw text, key and value.
 */
#include "designer/Texts.h"

#include <filesystem>

#include "player/texts/LocalizationManager.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace designer {

void ForEachTextLine(const std::string& folder, util::Text language,
                     util::FunctionRef<void(const TextLine& line)> read) {
    using player::LocalizationManager;
    for (const std::string& file : LocalizationManager::FilesOf(folder, language)) {
        const std::string text = util::ReadText(file), name = std::filesystem::path(file).lexically_relative(folder);
        const std::vector<std::string_view> written = util::Split(text, '\n');
        for (auto& [number, key, value] :
             LocalizationManager::ReadLines(text, language == LocalizationManager::kEnglish))
            read({{name, number}, written[number - 1], key, value});
    }
}

}  // namespace designer

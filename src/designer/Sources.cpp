#include "designer/Sources.h"

#include <filesystem>

#include "util/Files.h"
#include "util/TextFormat.h"

namespace designer {

namespace fs = std::filesystem;

bool ForEachSource(const Session& session, util::FunctionRef<void(Text file, std::string_view text)> read) {
    const fs::path content = session.library.Folder();
    std::error_code noSources;
    bool areThere = false;
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(content / ".." / "src", noSources)) {
        if (!file.is_regular_file() || file.path().parent_path().filename() == "designer") continue;
        read(file.path().lexically_relative(content).string(), ReadText(file.path()));
        areThere = true;
    }
    return areThere;
}

void ForEachLiteral(Text file, std::string_view source, util::FunctionRef<void(const Literal& literal)> read) {
    int number = 0;
    for (const std::string_view line : Split(source, '\n')) {
        ++number;
        const std::string_view code = line.substr(0, line.find("//"));
        const std::vector<std::string_view> pieces = Split(code, '"');  // every second one is a literal
        for (std::size_t i = 1; i + 1 < pieces.size(); i += 2) {
            const std::string_view before = Trim(source.substr(0, pieces[i].data() - 1 - source.data()));
            const std::string_view after = Trim(pieces[i + 1]);
            const bool isWhole = !before.ends_with('+') && !after.starts_with('+') && !after.starts_with(") +") &&
                                 pieces[i].find('{') == std::string_view::npos;
            read({pieces[i], before, isWhole, {file, number}});
        }
    }
}

}  // namespace designer

#include "designer/Sources.h"

#include <filesystem>

#include "util/Files.h"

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

}  // namespace designer

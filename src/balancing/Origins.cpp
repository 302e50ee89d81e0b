#include "balancing/Origins.h"

#include <fmt/core.h>

#include <filesystem>

#include "util/Files.h"
#include "util/TextFormat.h"

namespace balancing {

namespace fs = std::filesystem;

Origins::Origins(const std::string& folder) {
    constexpr std::string_view kName = " name=\"";
    for (const char* kind : {"towers", "heroes"}) {
        std::error_code none;
        for (const fs::directory_entry& file : fs::directory_iterator(fs::path(folder) / "game" / kind, none)) {
            const std::string text = util::ReadText(file.path());
            int number = 0;
            for (const std::string_view line : util::Split(text, '\n')) {
                ++number;
                const std::size_t name = line.find(kName);
                if (name == line.npos) continue;
                const std::string_view rest = line.substr(name + kName.size());
                // The tower comes first, and what has the name of an upgrade lies within that.
                places_.try_emplace(std::string(rest.substr(0, rest.find('"'))),
                                    fmt::format("{}:{}: ", file.path().string(), number));
            }
        }
    }
}

std::string Origins::PlaceOf(std::string_view name) const {
    const auto place = places_.find(name);
    return place == places_.end() ? "" : place->second;
}

}  // namespace balancing

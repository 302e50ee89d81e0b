#include "authoring/cascade/Faults.h"

#include <fmt/core.h>

namespace authoring {

void Faults::Refuse(Place place, const std::string& what, Text state) { Add(refused_, place, what, state); }
void Faults::Report(Place place, const std::string& what, Text state) { Add(reported_, place, what, state); }

void Faults::Add(std::vector<std::string>& lines, Place place, const std::string& what, Text state) {
    std::string line = place.line > 0 ? fmt::format("{}:{}: {}", place.file.View(), place.line, what)
                                      : fmt::format("{}: {}", place.file.View(), what);
    if (!said_.insert(line).second) return;
    if (state) line += fmt::format(" (in {})", state.View());
    lines.push_back(std::move(line));
}

}  // namespace authoring

/*
 * Builds the text of a map error from file, line, object name and complaint.
 */
#include "maps/Definitions.h"

#include <fmt/format.h>

namespace maps {

MapError::MapError(const Object& at, std::string_view what)
    : runtime_error(fmt::format("{}:{}: {}: {}", at.origin.file.View(), at.origin.line, at.name.View(), what)) {}

}  // namespace maps

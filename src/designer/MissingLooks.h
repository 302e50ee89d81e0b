#pragma once

#include <optional>
#include <string_view>

#include "engine/xml/Xml.h"

namespace designer {

struct Session;

inline constexpr std::string_view kWorn = "Overlays/";

// The looks of a new tower, "Towers/PeaVezado/13", are missing together, and one line speaks for all. None for other
// pictures.
std::optional<engine::xml::Fault> MissingLooks(Session& session, std::string_view picture);

}  // namespace designer

#pragma once

#include <string_view>

#include "designer/Session.h"
#include "util/FunctionRef.h"

namespace designer {

// The game's C++ files, if they lie beside the content: `read` gets the name of each and its text. False without them.
bool ForEachSource(const Session& session, util::FunctionRef<void(Text file, std::string_view text)> read);

}  // namespace designer

#pragma once

#include <string_view>

#include "designer/Session.h"
#include "util/FunctionRef.h"

namespace designer {

// Scenes that only developers open: nothing in them needs to work.
inline constexpr std::string_view kShowcase = "scenes/dev/";

// The game's C++ files, if they lie beside the content: `read` gets the name of each and its text. False without them.
bool ForEachSource(const Session& session, util::FunctionRef<void(Text file, std::string_view text)> read);

// A text in the code. Others are put together of pieces.
struct Literal {
    std::string_view text, before;  // that line and all above it, up to the text
    bool isWhole = true;
    Place place;
};
void ForEachLiteral(Text file, std::string_view source, util::FunctionRef<void(const Literal& literal)> read);

}  // namespace designer

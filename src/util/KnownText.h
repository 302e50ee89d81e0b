#pragma once

#include "util/Text.h"

namespace util {

// Null if there is no such Text yet. For what strangers send, since a Text that is made stays.
Text KnownText(std::string_view text);

}  // namespace util

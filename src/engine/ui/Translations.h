#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "util/Delegate.h"

namespace engine {

// Of a key, in the language that is shown. Unlike Translation::Find it may ask whether something is a key at all.
std::optional<std::string> FindTranslation(std::string_view key);

// Who knows which key was meant by one without a text. Empty if none was.
void SetKeyAdviser(util::Delegate<std::string(std::string_view missing)> adviser);

}  // namespace engine

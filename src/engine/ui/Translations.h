#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "util/Delegate.h"

namespace engine {

// The text of a key in the language that is shown. Unlike Translation::Find it notes no defect if there is none.
std::optional<std::string> FindTranslation(std::string_view key);

// `adviser` gets a key without a text, and gives the key that was probably meant, or an empty text.
void SetKeyAdviser(util::Delegate<std::string(std::string_view missing)> adviser);

}  // namespace engine

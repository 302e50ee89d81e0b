#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Of a key, in the language that is shown. Unlike Translation::Find it may ask whether something is a key at all.
std::optional<std::string> FindTranslation(std::string_view key);

}  // namespace engine

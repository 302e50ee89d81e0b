#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "util/Spelling.h"

namespace json {
class Value;
}
namespace models {
class GameModel;
}

namespace player {

// What a profile that a person wrote names, and the game does not know: "12: there is no tower 'DartVezdo': did you
// mean 'DartVezado'?", with the line in the text. A player's own may well have such names, from older versions.
std::vector<std::string> FindUnknownNames(std::string_view text, const json::Value& members,
                                          const models::GameModel& model, const util::Names& maps);

}  // namespace player

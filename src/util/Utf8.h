#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace util {

inline constexpr char32_t kReplacementCharacter = 0xFFFD;

// The character at `offset`, which moves past it. A byte that begins none is the replacement character.
char32_t NextCharacter(std::string_view text, std::size_t& offset);
int FirstLineThatIsNoUtf8(std::string_view text);  // 0 if all is well
std::size_t CountCharacters(std::string_view text);
void AppendCharacter(std::string& text, char32_t character);

}  // namespace util

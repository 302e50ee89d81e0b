#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Texts are UTF-8 already, so a std::string holds text and bytes alike.
namespace services {

// Digests as lower-case hexadecimal digits.
namespace HashUtilities {
std::string ToHexString(std::string_view bytes);
std::string HexMD5(std::string_view input);
std::string HexSha256(std::string_view input);
std::string HexHmacSha1(std::string_view key, std::string_view input);
}  // namespace HashUtilities

// Fit for secrets.
std::string RandomBytes(std::size_t count);

// Takes the same time wherever the two differ.
bool SecretsAreEqual(std::string_view a, std::string_view b);

}  // namespace services

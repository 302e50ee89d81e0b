#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace services {

// The standard alphabet, padded, in one line.
std::string ToBase64(std::string_view bytes);
// White space is skipped. Nothing for any other stray character, or for wrong padding.
std::optional<std::string> FromBase64(std::string_view text);

// Leaves only letters, digits and "-._~" as they are, so the result may stand anywhere in an address.
std::string PercentEncode(std::string_view text);
// A "%" without two hexadecimal digits behind it stays.
std::string PercentDecode(std::string_view text);

// Named texts in the order they were added, as a web form posts them and a query carries them.
class Form {
public:
    static Form Decode(std::string_view encoded);

    Form& Add(std::string name, std::string value);
    Form& Add(std::string name, int value) { return Add(std::move(name), std::to_string(value)); }
    // The first of that name, or null.
    const std::string* Find(std::string_view name) const;
    std::string Encode() const;

    std::vector<std::pair<std::string, std::string>> fields;
};

}  // namespace services

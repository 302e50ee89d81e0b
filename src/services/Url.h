#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace services {

// Scheme, host and port as a browser spells them: lower case, without the scheme's usual port. Nothing for what is no
// http or https address.
std::optional<std::string> Origin(std::string_view url);

inline bool IsWebAddress(std::string_view url) { return Origin(url).has_value(); }

// Hands an http or https address to the desktop's browser. False for any other text, and when there is no browser.
bool OpenInBrowser(std::string_view url);

}  // namespace services

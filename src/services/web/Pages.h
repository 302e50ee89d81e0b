#pragma once

#include <string>
#include <string_view>

// The addresses of the host's pages. Languages go by their names in the game: "English", "German".
namespace services {

class Api;

std::string GetAccountUrl(const Api& api, bool hasAccount, std::string_view languageCode);
std::string PatchNotesUrl(const Api& api, std::string_view language);

}  // namespace services

/*
 * Builds the addresses of the host's account page and of the patch notes from the game's settings
 * and language.
 */
#include "services/web/Pages.h"

#include <fmt/core.h>

#include "services/Api.h"

namespace services {
namespace {

// The codes are not all ISO ones: Danish is "dk" and Japanese "jp", not "da" and "ja".
constexpr std::pair<std::string_view, const char*> kLocales[] = {
    {"Danish", "dk"},      {"German", "de"},   {"ChineseSimplified", "chs"},
    {"Russian", "ru"},     {"Swedish", "sv"},  {"ChineseTraditional", "cht"},
    {"French", "fr"},      {"Japanese", "jp"}, {"Norwegian", "no"},
    {"Korean", "ko"},      {"Spanish", "es"},  {"Turkish", "tur"},
    {"Portuguese", "bpt"}, {"Italian", "it"},  {"Finnish", "fn"},
};

const char* LocaleOf(std::string_view languageCode) {
    for (const auto& [language, locale] : kLocales) {
        if (language == languageCode) return locale;
    }
    // English has no row and ends here, as does a name in other letter case, such as "german".
    return "en";
}

}  // namespace

std::string GetAccountUrl(const Api& api, bool hasAccount, std::string_view languageCode) {
    const Application& application = api.context.application;
    const Form query = Form()
                           .Add("vista", "true")
                           .Add("platform", application.platform)
                           .Add("locale", LocaleOf(languageCode))
                           .Add("version", application.version);
    // The query is never empty, so the tail may begin with "&".
    return api.ApiUrl() + (hasAccount ? "/sdk/profile.html?" : "/sdk/index.html?") + query.Encode() +
           (api.context.HasSharedHost() ? "" : "&alone=true");
}

// This one takes the game's own name, not the locale: German ends in changelog_German.
std::string PatchNotesUrl(const Api& api, std::string_view language) {
    return fmt::format("{}/appdocs/{}/appdocs/changelog_{}", api.CdnUrl(), api.ApiParameters.AppID,
                       PercentEncode(language));
}

}  // namespace services

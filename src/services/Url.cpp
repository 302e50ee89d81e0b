/*
 * Reduces addresses to scheme, host and port, and opens them in a browser. IsWebAddress and
 * OpenInBrowser both rest on Origin, so what counts as a web address is decided there alone.
 */
#include "services/Url.h"

#include <curl/curl.h>

#include <algorithm>
#include <memory>
#include <system_error>

#include "services/ChildProcess.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace services {
namespace {

// Empty where the address has none.
std::string LowerCasePart(CURLU* url, CURLUPart which) {
    char* text = nullptr;
    // With this flag, port 443 of an https address counts as none.
    if (curl_url_get(url, which, &text, CURLU_NO_DEFAULT_PORT) != CURLUE_OK) return "";
    const std::string part = util::ToLower(text);
    curl_free(text);
    return part;
}

// Browsers read a backslash as a slash and drop control characters: they would see another host than we do.
bool IsAmbiguous(unsigned char c) { return c <= ' ' || c == '\\' || c == 127; }

}  // namespace

std::optional<std::string> Origin(std::string_view url) {
    if (std::any_of(url.begin(), url.end(), IsAmbiguous)) return std::nullopt;
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parsed(curl_url(), curl_url_cleanup);
    // curl needs a terminated copy. Without flags it guesses no scheme, so text without one is
    // refused.
    if (curl_url_set(parsed.get(), CURLUPART_URL, std::string(url).c_str(), 0) != CURLUE_OK) return std::nullopt;
    const std::string scheme = LowerCasePart(parsed.get(), CURLUPART_SCHEME);
    if (scheme != "http" && scheme != "https") return std::nullopt;
    const std::string port = LowerCasePart(parsed.get(), CURLUPART_PORT);
    // Path, query and user name are left out, so addresses that differ only there have the same
    // origin.
    return scheme + "://" + LowerCasePart(parsed.get(), CURLUPART_HOST) + (port.empty() ? "" : ":" + port);
}

bool OpenInBrowser(std::string_view url) {
    if (!IsWebAddress(url)) {
        util::LogWarning("An address that is not http or https was not opened");
        return false;
    }
    try {
        StartDetached({"xdg-open", std::string(url)});
        // Says that the start did not fail, not that a page was shown.
        return true;
    } catch (const std::system_error& error) {
        util::LogWarning(std::string("No browser: ") + error.what());
        return false;
    }
}

}  // namespace services

/*
 * Reads the settings from JSON, checks them and can point them at another host. The Describe
 * methods name the fields for the JSON reader, and Load puts the file's path in front of its
 * errors. UseHost changes settings that are already loaded.
 */
#include "services/Settings.h"

#include "json/Json.h"
#include "services/Hashes.h"
#include "services/Url.h"
#include "util/Files.h"

namespace services {

std::string_view NameOf(Environments environment) {
    return environment == Environments::STAGING ? "STAGING" : "PRODUCTION";
}

void ServicesSettings::Urls::Describe(json::Fields& f) {
    f.Require("Api, Cdn, Priority");
    FIELDS(Api, Cdn, Priority);
}

void ServicesSettings::Describe(json::Fields& f) {
    f.Require("appID, skuID, skuSignature, analyticsSalt, scrambleOffset, scrambleCycle, passwordInputs, ADMIN_GUID");
    FIELDS(appID, skuID, skuSignature, analyticsSalt, scrambleOffset, scrambleCycle, passwordInputs, ADMIN_GUID);
    FIELDS(production, staging, analyticsUrl, assetServerUrl, socialPictureUrl);
    FIELDS(analyticsAgentKeyIOS, analyticsAgentKeyAndroid, platformAchievementIDs);
    // ShiftAt takes an index modulo this number, so zero would be a division by zero.
    if (scrambleCycle < 1) throw json::Error("must be at least 1", "scrambleCycle");
}

ServicesSettings ServicesSettings::Load(const std::string& path) {
    try {
        return json::Read<ServicesSettings>(util::ReadText(path));
    } catch (const json::Error& error) { throw std::runtime_error(path + ": " + error.what()); }
}

ServicesSettings ServicesSettings::Shipped() { return Load(util::ProgramFolder() + "/services.json"); }

void ServicesSettings::UseHost(std::string_view url) {
    // Refuses before anything is changed.
    if (!IsWebAddress(url)) throw std::invalid_argument("not an http or https address: " + std::string(url));
    while (url.ends_with('/')) url.remove_suffix(1);
    // A copy, since `url` may be a view into one of the strings replaced below.
    const std::string root(url);
    production = staging = {root, root, root + "/storage/static"};
    analyticsUrl = assetServerUrl = root;
}

std::string IdentityFileName(std::string_view sharedHostUrl) {
    if (sharedHostUrl.empty()) return "identity";
    // Spellings of one host that differ in case, path or the usual port share a file. Text without
    // an origin is hashed as it stands.
    const std::string origin = Origin(sharedHostUrl).value_or(std::string(sharedHostUrl));
    return "identity-" + HashUtilities::HexSha256(origin).substr(0, 16);
}

}  // namespace services

#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "json/Value.h"
#include "services/Scrambler.h"

namespace services {

enum class Environments { STAGING, PRODUCTION };
std::string_view NameOf(Environments environment);

// content/services.json: what the game, its tools and the host must agree on. No address ends in a slash.
struct ServicesSettings {
    struct Urls {
        std::string Api, Cdn, Priority;
        void Describe(json::Fields& f);
    };

    // Throw std::runtime_error that names the file. The shipped one lies beside the programs.
    static ServicesSettings Load(const std::string& path);
    static ServicesSettings Shipped();

    // Points every address at one host. Throws std::invalid_argument for what is no http or https address.
    void UseHost(std::string_view url);

    const std::string& ApiUrl(Environments environment) const { return UrlsOf(environment).Api; }
    const std::string& CdnUrl(Environments environment) const { return UrlsOf(environment).Cdn; }
    const std::string& CdnPriorityUrl(Environments environment) const { return UrlsOf(environment).Priority; }
    TheRealDravinCypher Scrambler() const { return {scrambleOffset, scrambleCycle}; }

    void Describe(json::Fields& f);

    int appID = 0, skuID = 0;
    std::string skuSignature;   // signs calls, answers and settings documents
    std::string analyticsSalt;  // signs the game's own analytics
    int scrambleOffset = 0, scrambleCycle = 1;
    std::vector<std::string> passwordInputs;  // one for each version of the save files' password
    std::string ADMIN_GUID;                   // a cloud save from this device replaces the local one unasked
    Urls production, staging;
    std::string analyticsUrl, assetServerUrl, socialPictureUrl;
    std::string analyticsAgentKeyIOS, analyticsAgentKeyAndroid;
    std::vector<std::string> platformAchievementIDs;  // in the order in which they were registered

private:
    const Urls& UrlsOf(Environments environment) const {
        return environment == Environments::STAGING ? staging : production;
    }
};

// A session goes only to the host that issued it, so a player's folder has an identity file for each shared host.
// Without an address: that of the private host, whatever its port, and of a machine without a network.
std::string IdentityFileName(std::string_view sharedHostUrl = {});

}  // namespace services

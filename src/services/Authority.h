#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "json/Value.h"
#include "services/Http.h"

namespace services {

// Signs the calls of one session, or of none, and checks their answers.
struct Authority {
    // The body of a call whose arguments are `data`. The signature covers that very text.
    std::string Authorise(const std::string& data) const;
    // The data of an answer. Throws InvalidRequestError for a refusal and InvalidResponseError for all else.
    std::string Open(const std::string& url, std::string_view answer) const;
    bool Validate(const json::Value& response) const;  // its signature. Throws json::Error when it has no data

    VistaWebRequestConnection connection;
    std::string Host;
    int AppID = 0, SkuID = 0;
    std::string SkuSignature;
    OptionalText Session;
};

// 19 decimal digits.
std::string NonceOf(std::uint64_t bits);
std::string CallSignature(std::string_view session, std::string_view skuSignature, std::string_view data,
                          std::string_view nonce);

}  // namespace services

/*
 * Wraps the arguments of a call in a signed envelope and unwraps the answer. Both directions
 * depend on SkuSignature: it goes into the MD5 of a call and is the HMAC key for an answer.
 */
#include "services/Authority.h"

#include <fmt/core.h>

#include <cstring>

#include "json/Json.h"
#include "services/Errors.h"
#include "services/Hashes.h"
#include "services/endpoints/Records.h"

namespace services {

using json::Value;

static std::string generate64BitNonce() {
    std::uint64_t bits;
    std::memcpy(&bits, RandomBytes(sizeof bits).data(), sizeof bits);
    return NonceOf(bits);
}

// The largest value has 20 digits, so all are padded to 20 and the first digit is cut: 42 becomes
// 17 zeros and "42", and 18446744073709551615 becomes "8446744073709551615".
std::string NonceOf(std::uint64_t bits) { return fmt::format("{:020}", bits).substr(1); }

std::string CallSignature(std::string_view session, std::string_view skuSignature, std::string_view data,
                          std::string_view nonce) {
    return HashUtilities::HexMD5(fmt::format("{}{}{}{}", session, skuSignature, data, nonce));
}

std::string Authority::Authorise(const std::string& data) const {
    const std::string nonce = generate64BitNonce();
    const Value auth =
        Value::Object({{"Session", Session ? Value(*Session) : Value()}, {"AppID", AppID}, {"SkuID", SkuID}});
    // Without a session the signature takes an empty text, while Auth carries a null.
    const std::string sig = CallSignature(Session.value_or(""), SkuSignature, data, nonce);
    return json::Write(Value::Object({{"Data", data}, {"Auth", auth}, {"Sig", sig}, {"Nonce", nonce}}));
}

std::string Authority::Open(const std::string& url, std::string_view answer) const {
    try {
        const Value response = json::Parse(answer);
        // Looked at before the signature, because Validate throws for an answer without data. A
        // malformed error object throws json::Error and ends as an InvalidResponseError.
        if (const Value& error = MemberOf(response, "error"); !error.IsNull()) throw InvalidRequestError(url, error);
        if (!Validate(response)) throw InvalidResponseError(url, "response had invalid signature");
        return MemberOf(response, "data").AsString();
    } catch (const json::Error&) { throw InvalidResponseError(url, std::current_exception()); }
}

bool Authority::Validate(const Value& response) const {
    const Value& data = MemberOf(response, "data");
    if (!data.IsString()) throw json::Error("is no text", "data");
    return MemberOf(response, "sig").AsString() == HashUtilities::HexHmacSha1(SkuSignature, data.AsString());
}

}  // namespace services

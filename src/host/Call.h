#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "json/Value.h"
#include "services/Errors.h"

namespace host {

// The types of refusals. The game reacts to those of services::refusals in its own way, and to all others alike.
namespace refusals {
using namespace services::refusals;
inline constexpr char kInvalidRequest[] = "ERR_INVALID_REQUEST";
inline constexpr char kInvalidSignature[] = "ERR_INVALID_SIGNATURE";
inline constexpr char kInvalidParameter[] = "ERR_INVALID_PARAMETER";
inline constexpr char kInvalidEmail[] = "ERR_USER_INVALID_EMAIL";
inline constexpr char kInvalidName[] = "ERR_USER_INVALID_NAME";
inline constexpr char kPasswordTooShort[] = "ERR_USER_PASSWORD_TOO_SHORT";
inline constexpr char kWrongPassword[] = "ERR_USER_WRONG_PASSWORD";
inline constexpr char kWrongLogin[] = "ERR_USER_WRONG_EMAIL_OR_PASSWORD";
inline constexpr char kNotYours[] = "ERR_ACCESS_DENIED";
inline constexpr char kNotFound[] = "ERR_NOT_FOUND";
inline constexpr char kLimitReached[] = "ERR_LIMIT_REACHED";
inline constexpr char kTooManyTries[] = "ERR_TOO_MANY_TRIES";
inline constexpr char kUnknownEndpoint[] = "ERR_UNKNOWN_ENDPOINT";
inline constexpr char kNotServed[] = "ERR_ENDPOINT_NOT_SERVED";
inline constexpr char kInternal[] = "ERR_INTERNAL";
}  // namespace refusals

// Thrown to refuse a call. The account pages choose their message by the type. The reason never repeats what the caller
// sent.
class Refusal : public std::runtime_error {
public:
    Refusal(const char* type, const std::string& reason) : runtime_error(reason), type_(type) {}
    std::string ToJson() const;

private:
    const char* type_;
};

bool IsLoopbackAddress(std::string_view address);

// Limits are counted for each network: for an IPv4 address, or for the first 64 bits of an IPv6 address, since a
// provider gives all addresses that begin with them to one customer.
std::string NetworkOf(std::string_view address);

// A call whose signature and session have been checked. Its arguments have not: read each with one of these methods,
// which throw a Refusal if it is of another kind or beyond the bound that you give. Lengths are in bytes.
struct Call {
    static constexpr std::size_t kLongestName = 128;

    // Must not be empty.
    const std::string& Name(std::string_view key, std::size_t longest = kLongestName) const;
    // May be empty, or missing.
    const std::string& Text(std::string_view key, std::size_t longest) const;
    std::vector<std::string> Names(std::string_view key, std::size_t most) const;
    std::int64_t Number(std::string_view key, std::int64_t least, std::int64_t most) const;
    bool Flag(std::string_view key) const { return arguments[key].AsBool(); }
    // `longest` is the length of its JSON.
    const json::Value& Object(std::string_view key, std::size_t longest) const;
    bool Has(std::string_view key) const { return !arguments[key].IsNull(); }

    bool IsGuest() const { return account.empty(); }
    bool IsFromThisMachine() const;
    std::string Network() const { return NetworkOf(peerAddress); }

    json::Value arguments;
    std::string account, sessionHash;  // empty for a guest
    std::string peerAddress, localAddress;
    std::int64_t now = 0;
};

[[noreturn]] void RefuseParameter(std::string_view key, std::string_view problem);

// Which handler answers which path. Handlers run on many threads at once.
class Routes {
public:
    using Handler = std::function<json::Value(const Call&)>;
    struct Route {
        bool needsAccount;
        Handler handler;
    };

    void ForAnyone(std::string path, Handler handler) { routes_[std::move(path)] = {false, std::move(handler)}; }
    void ForAccounts(std::string path, Handler handler) { routes_[std::move(path)] = {true, std::move(handler)}; }
    const Route* Find(const std::string& path) const;

private:
    std::unordered_map<std::string, Route> routes_;
};

// Two digits for each byte.
std::string RandomHex(std::size_t bytes);
// To be read out and typed: capitals and digits without O, I, 0 and 1.
std::string RandomCode(std::size_t length);

}  // namespace host

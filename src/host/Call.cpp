/*
 * Gives handlers checked access to a call's arguments, and helpers for refusals, addresses, routes
 * and random texts. The readers throw through RefuseParameter(), so a handler that goes on holds
 * values within the bounds it gave. A refusal is written as JSON with its type and reason.
 */
#include "host/Call.h"

#include <arpa/inet.h>
#include <fmt/core.h>

#include <algorithm>

#include "json/Json.h"
#include "services/Hashes.h"

namespace host {

using json::Value;

std::string Refusal::ToJson() const {
    const Value details = Value::Object({{"reason", what()}, {"fix", ""}});
    return json::Write(Value::Object({{"error", Value::Object({{"type", type_}, {"details", details}})}}));
}

void RefuseParameter(std::string_view key, std::string_view problem) {
    throw Refusal(refusals::kInvalidParameter, fmt::format("{} {}", key, problem));
}

// Text() lets a missing argument through as an empty one, so this one test refuses both.
const std::string& Call::Name(std::string_view key, std::size_t longest) const {
    const std::string& name = Text(key, longest);
    if (name.empty()) RefuseParameter(key, "is missing");
    return name;
}

const std::string& Call::Text(std::string_view key, std::size_t longest) const {
    const Value& value = arguments[key];
    if (!value.IsString() && !value.IsNull()) RefuseParameter(key, "is no text");
    if (value.AsString().size() > longest) RefuseParameter(key, "is too long");
    return value.AsString();
}

std::vector<std::string> Call::Names(std::string_view key, std::size_t most) const {
    if (arguments[key].Items().size() > most) RefuseParameter(key, "has too many entries");
    std::vector<std::string> names;
    for (const Value& item : arguments[key].Items()) {
        if (item.AsString().size() > kLongestName) RefuseParameter(key, "has an entry that is too long");
        names.push_back(item.AsString());
    }
    return names;
}

std::int64_t Call::Number(std::string_view key, std::int64_t least, std::int64_t most) const {
    const std::int64_t number = arguments[key].AsInt64();
    if (number < least || number > most) RefuseParameter(key, fmt::format("is not from {} to {}", least, most));
    return number;
}

const Value& Call::Object(std::string_view key, std::size_t longest) const {
    const Value& value = arguments[key];
    if (!value.IsObject()) RefuseParameter(key, "is no object");
    if (json::Write(value).size() > longest) RefuseParameter(key, "is too long");
    return value;
}

bool Call::IsFromThisMachine() const { return IsLoopbackAddress(peerAddress); }

bool IsLoopbackAddress(std::string_view address) {
    return address.starts_with("127.") || address == "::1" || address == "localhost";
}

std::string NetworkOf(std::string_view address) {
    in6_addr bits;
    // inet_pton() does not accept a zone after a percent sign, so it is cut off first.
    const std::string literal(address.substr(0, address.find('%')));
    // A plain IPv4 address does not parse as IPv6 and is returned as its own network.
    if (inet_pton(AF_INET6, literal.c_str(), &bits) != 1) return literal;
    char text[INET6_ADDRSTRLEN];
    // The IPv4 address sits in the last four bytes, and the first eight are zero. This must come
    // before the zeroing below, or all such clients would share one network and its limits.
    if (IN6_IS_ADDR_V4MAPPED(&bits)) return inet_ntop(AF_INET, bits.s6_addr + 12, text, sizeof text);
    std::fill(bits.s6_addr + 8, bits.s6_addr + 16, 0);
    return inet_ntop(AF_INET6, &bits, text, sizeof text);
}

// Null for an unknown path. It takes no lock, so all paths must be registered before other threads
// look them up.
const Routes::Route* Routes::Find(const std::string& path) const {
    const auto found = routes_.find(path);
    return found == routes_.end() ? nullptr : &found->second;
}

std::string RandomHex(std::size_t bytes) { return services::HashUtilities::ToHexString(services::RandomBytes(bytes)); }

std::string RandomCode(std::size_t length) {
    constexpr std::string_view kAlphabet = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    static_assert(256 % kAlphabet.size() == 0, "or some letters would come more often");
    std::string code = services::RandomBytes(length);
    // With 32 characters, each stands for 8 of the 256 byte values: byte 200 gives 200 % 32 = 8,
    // the letter J.
    for (char& c : code) c = kAlphabet[static_cast<unsigned char>(c) % kAlphabet.size()];
    return code;
}

}  // namespace host

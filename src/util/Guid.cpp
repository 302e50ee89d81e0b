/*
 * Makes ids of 16 bytes and turns them into text and back. Parse and ToString share one rule for
 * the places of the hyphens, so text that was written reads back as the same bytes.
 */
#include "util/Guid.h"

#include <unistd.h>

#include <cerrno>
#include <charconv>
#include <system_error>

namespace util {
namespace {

// Two digits a byte, which makes groups of 8, 4, 4, 4 and 12.
constexpr bool HyphenComesBefore(std::size_t byte) { return byte == 4 || byte == 6 || byte == 8 || byte == 10; }

}  // namespace

Guid Guid::New() {
    Guid guid;
    if (getentropy(guid.bytes.data(), guid.bytes.size()) != 0) {
        throw std::system_error(errno, std::generic_category(), "no random bytes for an id");
    }
    // Version and variant replace the upper bits and leave the rest random: 0xab becomes 0x4b
    // here, and 0xff becomes 0xbf in byte 8.
    guid.bytes[6] = (guid.bytes[6] & 0x0f) | 0x40;
    guid.bytes[8] = (guid.bytes[8] & 0x3f) | 0x80;
    return guid;
}

std::optional<Guid> Guid::Parse(std::string_view text) {
    const bool hasHyphens = text.size() == 36;
    if (!hasHyphens && text.size() != 32) return std::nullopt;
    Guid guid;
    const char* at = text.data();
    for (std::size_t i = 0; i < guid.bytes.size(); ++i, at += 2) {
        if (hasHyphens && HyphenComesBefore(i) && *at++ != '-') return std::nullopt;
        // Both characters must be used up: "1g" stops after one. A sign fails as well, as the
        // target is unsigned.
        if (std::from_chars(at, at + 2, guid.bytes[i], 16).ptr != at + 2) return std::nullopt;
    }
    return guid;
}

std::string Guid::ToString() const {
    constexpr std::string_view kDigits = "0123456789abcdef";
    std::string text;
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        if (HyphenComesBefore(i)) text += '-';
        text += kDigits[bytes[i] >> 4];
        text += kDigits[bytes[i] & 15];
    }
    return text;
}

std::uint32_t Guid::Hash() const {
    std::uint32_t hash = 0;
    for (const std::uint8_t byte : bytes) hash = hash * 31 + byte;
    return hash;
}

}  // namespace util

/*
 * Wraps text in a label, a checksum and a shift of each byte, and undoes it again. The checksum is
 * taken of the plain text, so Decrypt has to shift back before it can check.
 */
#include "services/Scrambler.h"

#include <fmt/core.h>

#include <array>
#include <cstdint>

namespace services {
namespace {

constexpr std::int32_t CRC_KEY = static_cast<std::int32_t>(0xEDB88320);

// Not CRC-32, on purpose: the shift copies the sign bit, and every stored document was summed that way.
constexpr std::array<std::uint32_t, 256> kCrcSteps = [] {
    std::array<std::uint32_t, 256> steps{};
    for (std::int32_t byte = 0; byte < 256; ++byte) {
        std::int32_t step = byte;
        // Byte 1 first becomes CRC_KEY, 0xEDB88320, which is negative; the next shift then gives
        // 0xF6DC4190, where an unsigned one would give 0x76DC4190.
        for (int bit = 0; bit < 8; ++bit) step = (step & 1) ? (step >> 1) ^ CRC_KEY : step >> 1;
        steps[byte] = static_cast<std::uint32_t>(step);
    }
    return steps;
}();

}  // namespace

std::string TheRealDravinCypher::getHexCrc(std::string_view bytes) {
    std::uint32_t crc = 0;
    // The index needs unsigned bytes to stay within the table. Here the shift is unsigned, and
    // empty text sums to "00000000".
    for (const unsigned char byte : bytes) crc = (crc >> 8) ^ kCrcSteps[(crc & 0xFF) ^ byte];
    return fmt::format("{:08x}", crc);
}

std::string TheRealDravinCypher::Encrypt(std::string_view text) const {
    std::string bytes = std::string(LABEL) + getHexCrc(text);
    bytes.reserve(HEADER_LENGTH + text.size());
    // With offset 3 and cycle 2, "AAA" becomes "DED". Sums beyond a byte wrap, and the subtraction
    // in Decrypt wraps them back.
    for (std::size_t i = 0; i < text.size(); ++i) bytes += static_cast<char>(text[i] + ShiftAt(i));
    return bytes;
}

std::string TheRealDravinCypher::Decrypt(std::string_view bytes, bool checkCrc) const {
    if (bytes.size() < HEADER_LENGTH) throw ScrambleError("invalid input - shorter than its header");
    std::string content(bytes.substr(HEADER_LENGTH));
    for (std::size_t i = 0; i < content.size(); ++i) content[i] = static_cast<char>(content[i] - ShiftAt(i));
    if (checkCrc) check(bytes.substr(0, HEADER_LENGTH), content);
    return content;
}

void TheRealDravinCypher::check(std::string_view header, std::string_view content) {
    if (!CanDecrypt(header)) throw ScrambleError("invalid input - header is not \"RIZEDU\"");
    const std::string expected = getHexCrc(content);
    const std::string_view claimed = header.substr(LABEL_LENGTH);
    if (claimed != expected) throw ScrambleError(fmt::format("bad CRC - expected {}, claimed: {}", expected, claimed));
}

}  // namespace services

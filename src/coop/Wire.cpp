/*
 * Appends values to a byte vector and reads them back from a span that shrinks with each read. The
 * reading methods all get their bytes through Take, which checks the length first, so input that
 * is cut short ends in a WireError.
 */
#include "coop/Wire.h"

#include <fmt/format.h>

#include <cmath>
#include <cstring>

namespace coop {

void ByteWriter::Raw(const void* from, std::size_t size) {
    const auto* bytes = static_cast<const std::uint8_t*>(from);
    bytes_.insert(bytes_.end(), bytes, bytes + size);
}

void ByteWriter::Count(std::size_t count) {
    // 300 becomes 0xAC 0x02: its low seven bits, 44, with the top bit set for more to come, then
    // 2.
    for (; count >= 0x80; count >>= 7) Byte(static_cast<int>(count & 0x7f) | 0x80);
    Byte(static_cast<int>(count));
}

void ByteWriter::String(std::string_view text) {
    Count(text.size());
    Raw(text.data(), text.size());
}

ByteSpan ByteReader::Take(std::size_t size) {
    if (size > rest_.size()) throw WireError(fmt::format("ends {} bytes early", size - rest_.size()));
    const ByteSpan taken = rest_.first(size);
    rest_ = rest_.subspan(size);
    return taken;
}

template <class T>
T ByteReader::Number() {
    T value;
    // Copied, since the bytes may lie at any alignment.
    std::memcpy(&value, Take(sizeof value).data(), sizeof value);
    if (!std::isfinite(value)) throw WireError("a number is not finite");
    return value;
}

std::int32_t ByteReader::Int() { return Number<std::int32_t>(); }
float ByteReader::Float() { return Number<float>(); }
double ByteReader::Double() { return Number<double>(); }

bool ByteReader::Bool() {
    const int value = Byte();
    if (value > 1) throw WireError(fmt::format("a flag is {}", value));
    return value;
}

std::size_t ByteReader::Count(std::size_t most) {
    constexpr int kMostBits = 28;
    std::size_t count = 0;
    for (int shift = 0; shift < kMostBits; shift += 7) {
        const int byte = Byte();
        count |= static_cast<std::size_t>(byte & 0x7f) << shift;
        // Checked after every byte, so a count that is too large stops early; four bytes without
        // an end fall out of the loop to the same error.
        if (count > most) break;
        if (byte < 0x80) return count;
    }
    throw WireError(fmt::format("a length is above {}", most));
}

std::string_view ByteReader::String(std::size_t longest) {
    const ByteSpan bytes = Take(Count(longest));
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

void ByteReader::End() const {
    if (!rest_.empty()) throw WireError(fmt::format("{} bytes are too many", rest_.size()));
}

}  // namespace coop

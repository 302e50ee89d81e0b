#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string_view>
#include <vector>

// Numbers as peers exchange them: little-endian, without padding.
namespace coop {

using Bytes = std::vector<std::uint8_t>;
using ByteSpan = std::span<const std::uint8_t>;

// What a peer sent cannot be read. One line that says what and where.
class WireError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

static_assert(std::endian::native == std::endian::little);

class ByteWriter {
public:
    void Byte(int value) { bytes_.push_back(static_cast<std::uint8_t>(value)); }  // its low 8 bits
    void Bool(bool value) { Byte(value); }
    void Int(std::int32_t value) { Raw(&value, sizeof value); }
    void Float(float value) { Raw(&value, sizeof value); }
    void Double(double value) { Raw(&value, sizeof value); }
    void Count(std::size_t count);  // seven bits a byte, the lowest first
    void String(std::string_view text);
    void Append(ByteSpan bytes) { Raw(bytes.data(), bytes.size()); }

    Bytes Take() { return std::move(bytes_); }

private:
    void Raw(const void* from, std::size_t size);
    Bytes bytes_;
};

// Throws WireError at the end of the bytes, and for a number that is not finite.
class ByteReader {
public:
    explicit ByteReader(ByteSpan bytes) : rest_(bytes) {}

    int Byte() { return Take(1)[0]; }
    bool Bool();
    std::int32_t Int();
    float Float();
    double Double();
    std::size_t Count(std::size_t most);
    std::string_view String(std::size_t longest);  // looks into the bytes
    ByteSpan Rest() { return Take(rest_.size()); }
    void End() const;  // nothing may be left

private:
    ByteSpan Take(std::size_t size);
    template <class T>
    T Number();

    ByteSpan rest_;
};

}  // namespace coop

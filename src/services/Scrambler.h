#pragma once

#include <cstddef>
#include <stdexcept>
#include <string>
#include <string_view>

namespace services {

class ScrambleError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// The form of settings documents and of their copies on the device: a label, a checksum, and the text with a number
// added to each byte. It shows damage and hides nothing.
class TheRealDravinCypher {
public:
    static constexpr std::string_view LABEL = "RIZEDU";
    static constexpr std::size_t LABEL_LENGTH = 6, CRC_LENGTH = 8, HEADER_LENGTH = LABEL_LENGTH + CRC_LENGTH;

    // Both must be the host's: see ServicesSettings::Scrambler.
    TheRealDravinCypher(int offset, int cycle) : offset_(offset), cycle_(cycle) {}

    std::string Encrypt(std::string_view text) const;
    // Throws ScrambleError for what is shorter than a header and, with `checkCrc`, for a wrong label or checksum.
    std::string Decrypt(std::string_view bytes, bool checkCrc) const;
    static bool CanDecrypt(std::string_view bytes) { return bytes.starts_with(LABEL); }
    static std::string getHexCrc(std::string_view bytes);

private:
    static void check(std::string_view header, std::string_view content);
    int ShiftAt(std::size_t index) const { return offset_ + static_cast<int>(index % cycle_); }

    int offset_, cycle_;
};

}  // namespace services

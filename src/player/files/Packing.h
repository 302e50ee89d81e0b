#pragma once

#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

#include "player/files/Disk.h"

// What save files, the packed game data and challenge codes are made of. A std::string holds bytes here.
namespace player {

class DamagedData : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// A zlib stream. Inflating throws DamagedData, also when the result would be longer than `limit`.
std::string Deflate(std::string_view bytes, std::string_view moreBytes = {});
std::string Inflate(std::string_view stream, std::size_t limit = disk::kLargestFile);

// A new salt of 24 bytes, then AES-128-CBC. Every copy of the game knows the passwords, so this shows damage and keeps
// nothing secret. Decrypting throws DamagedData.
std::string Encrypt(std::string_view bytes, std::string_view password);
std::string Decrypt(std::string_view saltAndCiphertext, std::string_view password);

// Little-endian. Taking advances `bytes`, and throws DamagedData when they are too few.
void AppendInteger(std::string& bytes, std::uint64_t value, int size);
std::uint64_t TakeInteger(std::string_view& bytes, int size);
std::string_view TakeBytes(std::string_view& bytes, std::size_t count);

}  // namespace player

/*
 * Wraps OpenSSL's digests, HMAC and random source, and throws std::runtime_error where one of them
 * fails. The hashes share Digest, a buffer large enough for any algorithm, and come out as
 * lowercase hexadecimal text.
 */
#include "services/Hashes.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <stdexcept>

namespace services {
namespace {

struct Digest {
    unsigned char bytes[EVP_MAX_MD_SIZE];
    unsigned size = 0;

    // Only the first `size` bytes were written: 16 for MD5, thus 32 digits, and 20 for SHA-1, thus
    // 40.
    std::string Hex() const { return HashUtilities::ToHexString({reinterpret_cast<const char*>(bytes), size}); }
};

std::string HexHash(const EVP_MD* algorithm, std::string_view input) {
    Digest digest;
    if (!EVP_Digest(input.data(), input.size(), digest.bytes, &digest.size, algorithm, nullptr))
        throw std::runtime_error("a hash function is not available");
    return digest.Hex();
}

}  // namespace

std::string HashUtilities::ToHexString(std::string_view bytes) {
    constexpr char kDigits[] = "0123456789abcdef";
    std::string text;
    text.reserve(2 * bytes.size());
    // Unsigned, because a negative char would give a negative index. The byte 0xAF gives "af".
    for (const unsigned char byte : bytes) {
        text += kDigits[byte >> 4];
        text += kDigits[byte & 15];
    }
    return text;
}

std::string HashUtilities::HexMD5(std::string_view input) { return HexHash(EVP_md5(), input); }

std::string HashUtilities::HexSha256(std::string_view input) { return HexHash(EVP_sha256(), input); }

std::string HashUtilities::HexHmacSha1(std::string_view key, std::string_view input) {
    Digest digest;
    // The data() of an empty view may be null, so an empty key is passed as a valid pointer with
    // length 0.
    if (!HMAC(EVP_sha1(), key.empty() ? "" : key.data(), static_cast<int>(key.size()),
              reinterpret_cast<const unsigned char*>(input.data()), input.size(), digest.bytes, &digest.size))
        throw std::runtime_error("a hash function is not available");
    return digest.Hex();
}

std::string RandomBytes(std::size_t count) {
    std::string bytes(count, '\0');
    // Failure can be 0 or -1, so only 1 counts as success.
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(count)) != 1)
        throw std::runtime_error("the system gives no random bytes");
    return bytes;
}

bool SecretsAreEqual(std::string_view a, std::string_view b) {
    // CRYPTO_memcmp takes the same time wherever the first difference lies. The sizes are compared
    // first, as it reads a.size() bytes of both.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace services

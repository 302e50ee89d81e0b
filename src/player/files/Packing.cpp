/*
 * Compresses, enciphers and takes apart byte strings, each step with its inverse. Encrypt puts a
 * fresh salt before the ciphertext, and Decrypt takes it off again to derive the same key and IV
 * from the password. The Take functions share one moving view: each call cuts its bytes from the
 * front, so fields must be read in the order in which they were appended. Content that does not
 * fit ends in DamagedData.
 */
#include "player/files/Packing.h"

#include <openssl/evp.h>
#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <memory>

#include "services/Hashes.h"

namespace player {
namespace {

constexpr int ZLIB_LEVEL = 3, ZLIB_BUFFER_BYTES = 2048;
constexpr auto AES_MODE = EVP_aes_128_cbc;
// Encrypt and Decrypt must agree on all of these, so after a change, content from before it can no
// longer be deciphered.
constexpr int PBKDF2_ITERATIONS = 10, PBKDF2_SALT_BITS = 192, AES_KEY_BITS = 128, AES_BLOCK_BITS = 128;
constexpr int kSaltBytes = PBKDF2_SALT_BITS / 8, kBlockBytes = AES_BLOCK_BITS / 8, kKeyBytes = AES_KEY_BITS / 8;

const unsigned char* In(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }
unsigned char* Out(std::string& bytes, std::size_t at = 0) {
    return reinterpret_cast<unsigned char*>(bytes.data()) + at;
}

enum class Direction { Decrypt, Encrypt };

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)>;

// Derives 32 bytes from password and salt: the first 16 are the IV, the other 16 the key. The salt
// must have kSaltBytes bytes, because that many are read whatever its size.
Cipher GetAes(Direction direction, std::string_view password, std::string_view salt) {
    unsigned char derived[kBlockBytes + kKeyBytes];
    const unsigned char *const iv = derived, *const key = derived + kBlockBytes;
    Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    const bool isReady = cipher &&
                         PKCS5_PBKDF2_HMAC_SHA1(password.data(), static_cast<int>(password.size()), In(salt),
                                                kSaltBytes, PBKDF2_ITERATIONS, sizeof derived, derived) &&
                         EVP_CipherInit_ex(cipher.get(), AES_MODE(), nullptr, key, iv, direction == Direction::Encrypt);
    if (!isReady) throw std::runtime_error("the system's library offers no AES");
    return cipher;
}

std::string RunCipher(const Cipher& cipher, std::string_view input) {
    // Padding adds 1 to 16 bytes when encrypting: 100 bytes become 112, and 16 become 32. The
    // spare block covers that, and the real size is set at the end.
    std::string output(input.size() + kBlockBytes, '\0');
    int size = 0, lastSize = 0;
    if (!EVP_CipherUpdate(cipher.get(), Out(output), &size, In(input), static_cast<int>(input.size())) ||
        !EVP_CipherFinal_ex(cipher.get(), Out(output, size), &lastSize)) {
        throw DamagedData("the content cannot be deciphered");
    }
    output.resize(size + lastSize);
    return output;
}

}  // namespace

std::string Deflate(std::string_view bytes, std::string_view moreBytes) {
    z_stream state{};
    if (deflateInit(&state, ZLIB_LEVEL) != Z_OK) throw std::bad_alloc();
    const std::unique_ptr<z_stream, int (*)(z_stream*)> ending(&state, deflateEnd);

    std::string stream;
    // Both inputs form one stream, as if they had been joined. Z_FINISH must come with the second
    // even if it is empty, since it writes the end of the stream.
    for (const auto& [input, flush] : {std::pair(bytes, Z_NO_FLUSH), std::pair(moreBytes, Z_FINISH)}) {
        state.next_in = In(input);
        state.avail_in = static_cast<uInt>(input.size());
        // A full buffer may mean that more output is waiting, so the loop goes on until one is
        // left partly empty.
        do {
            char buffer[ZLIB_BUFFER_BYTES];
            state.next_out = reinterpret_cast<unsigned char*>(buffer);
            state.avail_out = sizeof buffer;
            deflate(&state, flush);
            stream.append(buffer, sizeof buffer - state.avail_out);
        } while (state.avail_out == 0);
    }
    return stream;
}

std::string Inflate(std::string_view stream, std::size_t limit) {
    z_stream state{.next_in = In(stream), .avail_in = static_cast<uInt>(stream.size())};
    if (inflateInit(&state) != Z_OK) throw std::bad_alloc();
    const std::unique_ptr<z_stream, int (*)(z_stream*)> ending(&state, inflateEnd);

    std::string bytes;
    int result = Z_OK;
    while (result == Z_OK && state.total_out <= limit) {
        // Room grows with each round: a stream of 100 bytes gets 656 bytes, then 1968. The one
        // byte beyond the limit tells a result that just fits from one that is too long.
        bytes.resize(std::min(2 * bytes.size() + 4 * stream.size() + 256, limit + 1));
        state.next_out = Out(bytes, state.total_out);
        state.avail_out = static_cast<uInt>(bytes.size() - state.total_out);
        result = inflate(&state, Z_NO_FLUSH);
    }
    // Checked first, because a stop at the limit can also leave the stream unfinished. A stream
    // that is cut short makes no more progress, leaves the loop with an error and fails at the
    // next check.
    if (state.total_out > limit) throw DamagedData("the content is too large");
    if (result != Z_STREAM_END) throw DamagedData("the content cannot be inflated");
    bytes.resize(state.total_out);
    return bytes;
}

std::string Encrypt(std::string_view bytes, std::string_view password) {
    const std::string salt = services::RandomBytes(kSaltBytes);
    return salt + RunCipher(GetAes(Direction::Encrypt, password, salt), bytes);
}

std::string Decrypt(std::string_view saltAndCiphertext, std::string_view password) {
    // This also shortens saltAndCiphertext, so that the next line deciphers only what follows the
    // salt.
    const std::string_view salt = TakeBytes(saltAndCiphertext, kSaltBytes);
    return RunCipher(GetAes(Direction::Decrypt, password, salt), saltAndCiphertext);
}

void AppendInteger(std::string& bytes, std::uint64_t value, int size) {
    // The lowest byte goes first: 0x1234 in two bytes gives 34 12. The size may be 8 at most, as a
    // wider shift is undefined.
    for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * i);
}

std::uint64_t TakeInteger(std::string_view& bytes, int size) {
    const unsigned char* taken = In(TakeBytes(bytes, size));
    std::uint64_t value = 0;
    // Each byte is unsigned and widened before the shift, so 0xFF brings no sign bits along and
    // high bytes are not lost.
    for (int i = 0; i < size; ++i) value |= std::uint64_t{taken[i]} << 8 * i;
    return value;
}

std::string_view TakeBytes(std::string_view& bytes, std::size_t count) {
    // Checked before anything is cut off, so a failure leaves the view as it was. What is returned
    // still points into the caller's buffer.
    if (bytes.size() < count) throw DamagedData("the file ends too early");
    const std::string_view taken = bytes.substr(0, count);
    bytes.remove_prefix(count);
    return taken;
}

}  // namespace player

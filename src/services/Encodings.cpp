/*
 * Converts bytes and names to text that fits in addresses and form posts, and back. Form builds on
 * the percent functions: Encode escapes each name and value before it joins them, and Decode
 * splits before it unescapes, so a "&" or "=" inside a value survives the round trip.
 */
#include "services/Encodings.h"

#include "util/TextFormat.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

namespace services {
namespace {

constexpr std::string_view kBase64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// -1 for what is no digit.
int Base64Digit(char c) {
    if (c >= 'A' && c <= 'Z') return c - 'A';
    if (c >= 'a' && c <= 'z') return c - 'a' + 26;
    if (c >= '0' && c <= '9') return c - '0' + 52;
    return c == '+' ? 62 : c == '/' ? 63 : -1;
}

bool IsUnreserved(char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-' || c == '.' ||
           c == '_' || c == '~';
}

std::string DecodeFormText(std::string_view encoded) {
    std::string text(encoded);
    std::replace(text.begin(), text.end(), '+', ' ');
    // "+" is replaced first, so that a plus sent as "%2B" stays one: "1+2%2B3" gives "1 2+3".
    return PercentDecode(text);
}

}  // namespace

std::string ToBase64(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    std::uint32_t bits = 0;
    int count = 0;
    for (const unsigned char byte : bytes) {
        bits = bits << 8 | byte;
        // `count` is the number of low bits not yet written. Older bits may stay above them or
        // fall off the top; the mask with 63 hides them.
        for (count += 8; count >= 6; count -= 6) text += kBase64[bits >> (count - 6) & 63];
    }
    // Fills the last digit with zero bits. "M" is 77: the loop writes 77 >> 2 = 19, "T", then 2
    // bits are left and give 16, "Q". Padding makes it "TQ==".
    if (count > 0) text += kBase64[bits << (6 - count) & 63];
    while (text.size() % 4 != 0) text += '=';
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t bits = 0;
    std::size_t digits = 0, padding = 0;
    int count = 0;
    for (const char c : text) {
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        if (c == '=') {
            ++padding;
            continue;
        }
        const int digit = Base64Digit(c);
        // Padding may only be followed by more padding or white space.
        if (digit < 0 || padding > 0) return std::nullopt;
        ++digits;
        bits = bits << 6 | digit;
        count += 6;
        if (count >= 8) {
            count -= 8;
            // The cast drops the bits of earlier bytes. For "TQ==" 12 bits hold 1232, and 1232 >>
            // 4 is 77, "M". The 4 bits left over are ignored.
            bytes += static_cast<char>(bits >> count);
        }
    }
    // The padding is required: "TQ" is refused, with 2 digits and no padding.
    if (padding > 2 || (digits + padding) % 4 != 0) return std::nullopt;
    return bytes;
}

std::string PercentEncode(std::string_view text) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const unsigned char c : text) {
        if (IsUnreserved(c)) encoded += c;
        else encoded += {'%', kDigits[c >> 4], kDigits[c & 15]};
    }
    return encoded;
}

std::string PercentDecode(std::string_view text) {
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        unsigned char byte = text[i];
        if (byte == '%' && i + 2 < text.size()) {
            const char* digits = text.data() + i + 1;
            unsigned char value = 0;
            // Both characters must be read. For "%4G" the parser stops at "G", so the "%" is kept
            // as it is.
            if (std::from_chars(digits, digits + 2, value, 16).ptr == digits + 2) {
                byte = value;
                i += 2;
            }
        }
        decoded += static_cast<char>(byte);
    }
    return decoded;
}

Form Form::Decode(std::string_view encoded) {
    Form form;
    while (!encoded.empty()) {
        const std::string_view field = util::TakeUntil(encoded, '&');
        // The first "=" divides, so "a=b=c" is "a" with the value "b=c".
        const std::size_t equals = field.find('=');
        if (equals == field.npos) form.Add(DecodeFormText(field), "");
        else form.Add(DecodeFormText(field.substr(0, equals)), DecodeFormText(field.substr(equals + 1)));
    }
    return form;
}

Form& Form::Add(std::string name, std::string value) {
    fields.emplace_back(std::move(name), std::move(value));
    return *this;
}

// The pointer leads into `fields`, so a later Add may invalidate it.
const std::string* Form::Find(std::string_view name) const {
    for (const auto& [fieldName, value] : fields) {
        if (fieldName == name) return &value;
    }
    return nullptr;
}

std::string Form::Encode() const {
    std::string encoded;
    for (const auto& [name, value] : fields) {
        // Even an empty pair writes "=", so the text is empty only before the first field.
        if (!encoded.empty()) encoded += '&';
        encoded += PercentEncode(name) + '=' + PercentEncode(value);
    }
    return encoded;
}

}  // namespace services

/*
 * Appends JSON to a single string, with commas, line breaks and indents decided by a depth and two
 * flags. Values, keys and opening brackets pass through Raw to BeginValue, which puts what must
 * stand between them and the token before. Callers have to keep the order of a document: Open, a
 * Key before each value of an object, then the matching Close. Only the depth is checked.
 */
#include "json/Writer.h"

#include <charconv>
#include <cmath>

#include "json/Value.h"
#include "util/Utf8.h"

namespace json {
namespace {

// Takes an unsigned char, since bytes from 0x80 up would be negative in a signed one and pass for
// control characters.
bool IsPlain(unsigned char character) {
    return character >= 0x20 && character < 0x80 && character != '"' && character != '\\';
}

// Appends the character at the start of the text, which is not a plain one, and tells how many bytes it had.
std::size_t AppendSpecial(std::string& out, std::string_view text) {
    // The first two run in parallel: a line feed is at index 4 of kSpecials, and index 4 of
    // kLetters is 'n'.
    constexpr std::string_view kSpecials = "\"\\\b\f\n\r\t", kLetters = "\"\\bfnrt", kDigits = "0123456789abcdef";
    const auto first = static_cast<unsigned char>(text[0]);
    if (const std::size_t index = kSpecials.find(text[0]); index != kSpecials.npos) {
        out += {'\\', kLetters[index]};
    } else if (first < 0x20) {
        out += {'\\', 'u', '0', '0', kDigits[first >> 4], kDigits[first & 15]};
    } else {
        std::size_t length = 0;
        util::AppendCharacter(out, util::NextCharacter(text, length));
        return length;
    }
    return 1;
}

// The view points into the object's own buffer, so a copy would still look at the original's.
struct Digits {
    template <class T>
    explicit Digits(T number) : text(buffer, std::to_chars(buffer, std::end(buffer), number).ptr) {}

    char buffer[32];
    std::string_view text;
};

}  // namespace

void Writer::Number(std::int64_t number) { Raw(Digits(number).text); }
void Writer::Number(std::uint64_t number) { Raw(Digits(number).text); }
void Writer::Number(float number) { RealNumber(number); }
void Writer::Number(double number) { RealNumber(number); }

template <class Real>
void Writer::RealNumber(Real number) {
    if (std::isnan(number)) return String("NaN");
    if (std::isinf(number)) return String(number > 0 ? "Infinity" : "-Infinity");
    const Digits digits(number);
    Raw(digits.text);
    // Keeps a whole real number real when read back: 5 becomes 5.0, while 1e+20 is left alone.
    if (digits.text.find_first_of(".e") == std::string_view::npos) text_ += ".0";
}

void Writer::String(std::string_view text) {
    Raw("\"");
    while (!text.empty()) {
        // Runs of plain characters are appended in one piece; only the character that ends a run
        // is handled singly.
        std::size_t plain = 0;
        while (plain < text.size() && IsPlain(text[plain])) ++plain;
        text_.append(text.data(), plain);
        text.remove_prefix(plain);
        if (!text.empty()) text.remove_prefix(AppendSpecial(text_, text));
    }
    text_ += '"';
}

void Writer::Tree(const Value& value) {
    switch (value.GetType()) {
        case Value::Type::Null: return Null();
        case Value::Type::Bool: return Bool(value.AsBool());
        case Value::Type::Integer: return Number(value.AsInt64());
        case Value::Type::Unsigned: return Number(value.AsUInt64());
        case Value::Type::Real: return Number(value.AsDouble());
        case Value::Type::String: return String(value.AsString());
        case Value::Type::Array:
            Open('[');
            for (const Value& item : value.Items()) Tree(item);
            return Close(']');
        case Value::Type::Object:
            Open('{');
            for (const Member& member : value.Members()) {
                Key(member.key);
                Tree(member.value);
            }
            return Close('}');
    }
}

void Writer::Open(char bracket) {
    if (depth_ >= kMaxDepth) throw Error("the document is nested too deeply");  // it could not be read again
    Raw({&bracket, 1});
    ++depth_;
    isFirst_ = true;
}

void Writer::Key(std::string_view key) {
    String(key);
    text_ += ':';
    if (style_.indented) text_ += ' ';
    isAfterKey_ = true;
}

void Writer::Close(char bracket) {
    // Lowered before the line break, so that the bracket lines up with the line that opened it. An
    // empty container gets no break and stays {} or [].
    --depth_;
    if (!isFirst_) BreakLine();
    text_ += bracket;
    // The closed container is now an element of its parent, so whatever follows there needs a
    // comma.
    isFirst_ = false;
}

void Writer::Raw(std::string_view token) {
    BeginValue();
    text_ += token;
}

void Writer::BeginValue() {
    // A value after its key needs neither comma nor break, because the key already got them; nor
    // does the outermost value.
    if (!isAfterKey_ && depth_ > 0) {
        if (!isFirst_) text_ += ',';
        BreakLine();
    }
    isFirst_ = isAfterKey_ = false;
}

void Writer::BreakLine() {
    if (!style_.indented) return;
    text_ += '\n';
    text_.append(2 * depth_, ' ');
}

}  // namespace json

/*
 * Converts the simple kinds of member between JSON and C++. ReadSimple and WriteSimple take
 * untyped pointers and choose the conversion by T at compile time; vectors go through the record
 * functions instead. Slot's ReadMember and ReadItem wrap each read, so that an error names the
 * place in the document where it arose.
 */
#include "json/Kinds.h"

#include <bit>
#include <charconv>

#include "json/Json.h"
#include "util/DateTime.h"
#include "util/Guid.h"
#include "util/Vectors.h"

namespace json {
namespace {

// The path grows from the inside out as the error passes each level: "x", then "[2].x", then
// "heroes[2].x". A dot goes only before a name, not before an index.
[[noreturn]] void RethrowBelow(const std::string& step, const Error& error) {
    const bool needsDot = !error.Path().empty() && error.Path()[0] != '[';
    throw Error(error.Reason(), step + (needsDot ? "." : "") + error.Path());
}

// Ids come as numbers from one hand and as texts from another.
std::string TextOf(const Value& value) { return value.IsNumber() || value.IsBool() ? Write(value) : value.AsString(); }

// Null gives a default T, while a text that does not parse is an error.
template <class T>
T ParseOrThrow(const Value& from, const char* what) {
    if (from.IsNull()) return {};
    if (const auto parsed = T::Parse(from.AsString())) return *parsed;
    throw Error(std::string("the text is no ") + what);
}

template <class T>
void DescribeVector(void* object, Fields& f) {
    T& vector = *static_cast<T*>(object);
    f.Key("x", vector.x);
    f.Key("y", vector.y);
    if constexpr (std::same_as<T, util::Vector3>) f.Key("z", vector.z);
}

// Rounding the digits to a double and that to a float goes wrong only where the double lies midway between two floats.
float ToFloat(double number) {
    // The cast drops 29 bits of the fraction, and midway means that just the highest of them is
    // set. 1.0000000596046448 lies a little above the middle between 1 and the next float, but its
    // double is exactly the middle and the cast gives 1. Reading the digits straight into a float
    // gives 1.0000001.
    constexpr std::uint64_t kDroppedBits = (1 << 29) - 1, kMidway = 1 << 28;
    float result = static_cast<float>(number);
    if ((std::bit_cast<std::uint64_t>(number) & kDroppedBits) == kMidway) {
        char digits[32];
        std::from_chars(digits, std::to_chars(digits, std::end(digits), number).ptr, result);
    }
    return result;
}

template <class T>
T ToInteger(const Value& from) {
    // Taken separately because the upper half of this range does not fit into the std::int64_t
    // used below. The others are checked against T: 300 for a std::uint8_t throws instead of
    // wrapping.
    if constexpr (std::same_as<T, std::uint64_t>) return from.AsUInt64();
    const std::int64_t number = from.AsInt64();
    if (!std::in_range<T>(number)) throw Error("the number is out of range");
    return static_cast<T>(number);
}

}  // namespace

void Slot::ReadMember(std::string_view key, const Value& from) const {
    // Keeps a very long key from swelling the error's path.
    constexpr std::size_t kLongestKeyShown = 80;
    try {
        Read(from);
    } catch (const Error& error) { RethrowBelow(std::string(key.substr(0, kLongestKeyShown)), error); }
}

// The item must be an element of the list itself, not a copy: its index is worked out from its
// address.
void Slot::ReadItem(const Value& list, const Value& item) const {
    try {
        Read(item);
    } catch (const Error& error) { RethrowBelow("[" + std::to_string(&item - list.Items().data()) + "]", error); }
}

namespace detail {

template <class T>
void ReadSimple(const Value& from, void* into) {
    T& object = *static_cast<T*>(into);
    // bool comes before the integers because std::integral holds for it too.
    if constexpr (std::same_as<T, bool>) object = from.AsBool();
    else if constexpr (std::integral<T>) object = ToInteger<T>(from);
    else if constexpr (std::same_as<T, float>) object = ToFloat(from.AsDouble());
    else if constexpr (std::same_as<T, double>) object = from.AsDouble();
    else if constexpr (std::same_as<T, std::string>) object = TextOf(from);
    else if constexpr (std::same_as<T, util::Text>) object = from.IsNull() ? util::Text() : util::Text(TextOf(from));
    else if constexpr (std::same_as<T, util::DateTime>) object = ParseOrThrow<T>(from, "date");
    else if constexpr (std::same_as<T, util::Guid>) object = ParseOrThrow<T>(from, "GUID");
    else if constexpr (std::same_as<T, Value>) object = from;
    else ReadRecord(from, into, DescribeVector<T>);
}

template <class T>
void WriteSimple(Writer& writer, const void* from) {
    const T& object = *static_cast<const T*>(from);
    // std::uint64_t must be named before the other integers, whose cast to std::int64_t would turn
    // its large values negative.
    if constexpr (std::same_as<T, bool>) writer.Bool(object);
    else if constexpr (OneOf<T, std::uint64_t, float, double>) writer.Number(object);
    else if constexpr (std::integral<T>) writer.Number(static_cast<std::int64_t>(object));
    else if constexpr (std::same_as<T, std::string>) writer.String(object);
    else if constexpr (std::same_as<T, util::Text>) object ? writer.String(object) : writer.Null();
    else if constexpr (OneOf<T, util::DateTime, util::Guid>) writer.String(object.ToString());
    else if constexpr (std::same_as<T, Value>) writer.Tree(object);
    else WriteRecord(writer, from, DescribeVector<T>);
}

// The templates are defined only in this .cpp, so each simple kind has to be instantiated here;
// one that is used without its line fails to link.
#define SIMPLE(T)                                     \
    template void ReadSimple<T>(const Value&, void*); \
    template void WriteSimple<T>(Writer&, const void*)
SIMPLE(bool);
SIMPLE(std::int8_t);
SIMPLE(std::uint8_t);
SIMPLE(std::int16_t);
SIMPLE(std::uint16_t);
SIMPLE(std::int32_t);
SIMPLE(std::uint32_t);
SIMPLE(std::int64_t);
SIMPLE(std::uint64_t);
SIMPLE(float);
SIMPLE(double);
SIMPLE(std::string);
SIMPLE(util::Text);
SIMPLE(util::DateTime);
SIMPLE(util::Guid);
SIMPLE(util::Vector2);
SIMPLE(util::Vector3);
SIMPLE(Value);
#undef SIMPLE

// These names are part of the format. If they changed, pairs in stored documents would be read as
// missing and keep their defaults.
void DescribePair(Fields& f, Slot first, Slot second) {
    f.Key("Item1", first);
    f.Key("Item2", second);
}

// A key is always text in JSON, so the value is written as usual and then trimmed: quotes come
// off, and 5.0 becomes 5, while 5.5 stays.
std::string KeyText(Slot key) {
    std::string text = json::Write(key);
    if (text.starts_with('"')) return text.substr(1, text.size() - 2);
    if (text.ends_with(".0")) text.resize(text.size() - 2);
    return text;
}

}  // namespace detail
}  // namespace json

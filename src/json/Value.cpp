/*
 * Keeps a JSON value as a tagged union: type_ says which member of content_ is in use, and texts,
 * lists and objects lie on the heap, owned by one Value each. Copies are deep, while a move takes
 * the pointer and leaves null behind. AsInt and AsUInt64 lean on AsInt64, which falls back on
 * AsDouble, so the exact whole-number cases have to be caught before that step. Objects are
 * vectors of members, so a lookup is a linear search and the order of arrival is kept.
 */
#include "json/Value.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <utility>

#include "util/TextFormat.h"

namespace json {
namespace {

std::string_view NameOf(Value::Type type) {
    switch (type) {
        case Value::Type::Null: return "null";
        case Value::Type::Bool: return "a flag";
        case Value::Type::String: return "a text";
        case Value::Type::Array: return "a list";
        case Value::Type::Object: return "an object";
        default: return "a number";
    }
}

}  // namespace

// Reason and path are also kept apart, so that a catcher can throw again with a longer path and
// the same reason.
Error::Error(const std::string& reason, const std::string& path)
    : std::runtime_error(path.empty() ? reason : path + ": " + reason), reason_(reason), path_(path) {}

Value::Value(float number) : Value(static_cast<double>(number)) {
    char digits[32];
    // Goes by way of the shortest digits: 0.1f widened directly would be 0.10000000149, but its
    // digits "0.1" give the double 0.1.
    std::from_chars(digits, std::to_chars(digits, std::end(digits), number).ptr, content_.real);
}

Value::Value(std::string text) : type_(Type::String), content_{.text = new std::string(std::move(text))} {}

Value Value::Array(std::initializer_list<Value> items) {
    Value array;
    array.content_.items = new std::vector<Value>(items);
    // Set only after the allocation: should that throw, the value is still null and its destructor
    // frees nothing.
    array.type_ = Type::Array;
    return array;
}

Value Value::Object() { return Object({}); }

Value Value::Object(std::initializer_list<Member> members) {
    Value object;
    object.content_.members = new std::vector<Member>(members);
    object.type_ = Type::Object;
    return object;
}

// The pointers are shared for a moment, then replaced by copies of what they point to. Copying the
// vector copies its elements through this same constructor, so the depth of the tree is the depth
// of the recursion.
Value::Value(const Value& other) : type_(other.type_), content_(other.content_) {
    if (IsString()) content_.text = new std::string(*content_.text);
    if (IsArray()) content_.items = new std::vector<Value>(*content_.items);
    if (IsObject()) content_.members = new std::vector<Member>(*content_.members);
}

// The argument is already a separate value, so assigning a value to itself or one of its own
// elements to it works. The old content leaves with the argument.
Value& Value::operator=(Value other) noexcept {
    std::swap(type_, other.type_);
    std::swap(content_, other.content_);
    return *this;
}

Value::~Value() {
    if (IsString()) delete content_.text;
    if (IsArray()) delete content_.items;
    if (IsObject()) delete content_.members;
}

void Value::ThrowExpected(std::string_view what) const {
    throw Error("expected " + std::string(what) + ", found " + std::string(NameOf(type_)));
}

bool Value::AsBool() const {
    if (IsNull()) return false;
    if (!IsBool()) ThrowExpected("a flag");
    return content_.integer != 0;
}

int Value::AsInt() const {
    const std::int64_t number = AsInt64();
    if (!std::in_range<int>(number)) throw Error("the number is out of range");
    return static_cast<int>(number);
}

std::int64_t Value::AsInt64() const {
    if (type_ == Type::Integer) return content_.integer;
    // Parsed as a whole number first because a double holds only 53 bits: "9007199254740993" would
    // come back ending in 2.
    if (IsString()) {
        if (const auto number = util::ParseNumber<std::int64_t>(*content_.text)) return *number;
    }
    const double number = AsDouble();
    // Written as a negation so that NaN fails too. The upper bound is exclusive because 2^63
    // itself does not fit; a value of type Unsigned is at least that large and always ends here.
    if (!(number >= -0x1p63 && number < 0x1p63)) throw Error("the number is out of range");
    if (number != std::floor(number)) throw Error("expected a whole number");
    return static_cast<std::int64_t>(number);
}

std::uint64_t Value::AsUInt64() const {
    // The bits were stored as a signed number; casting back restores them, so 2^63 and above
    // survive.
    if (type_ == Type::Unsigned) return static_cast<std::uint64_t>(content_.integer);
    const std::int64_t number = AsInt64();
    if (number < 0) throw Error("the number is out of range");
    return static_cast<std::uint64_t>(number);
}

double Value::AsDouble() const {
    if (type_ == Type::Real) return content_.real;
    if (type_ == Type::Integer) return static_cast<double>(content_.integer);
    if (type_ == Type::Unsigned) return static_cast<double>(AsUInt64());
    if (IsNull()) return 0;
    if (IsString()) {
        const std::string& text = *content_.text;
        // The three texts that Writer puts for numbers JSON cannot express, so these come back as
        // they were.
        if (text == "NaN") return std::numeric_limits<double>::quiet_NaN();
        if (text == "Infinity") return std::numeric_limits<double>::infinity();
        if (text == "-Infinity") return -std::numeric_limits<double>::infinity();
        if (const auto number = util::ParseNumber<double>(text)) return *number;
    }
    ThrowExpected("a number");
}

const std::string& Value::AsString() const {
    // Static, because a reference to it is returned and must outlive the call.
    static const std::string kEmpty;
    if (IsNull()) return kEmpty;
    if (!IsString()) ThrowExpected("a text");
    return *content_.text;
}

std::span<const Value> Value::Items() const {
    if (IsNull()) return {};
    if (!IsArray()) ThrowExpected("a list");
    return *content_.items;
}

std::span<const Member> Value::Members() const {
    if (IsNull()) return {};
    if (!IsObject()) ThrowExpected("an object");
    return *content_.members;
}

Value* Value::Find(std::string_view key) {
    if (!IsObject()) return nullptr;
    // With repeated keys the first one is found, while Remove takes out all of them.
    const auto found = std::ranges::find(*content_.members, key, &Member::key);
    return found == content_.members->end() ? nullptr : &found->value;
}

const Value* Value::Find(std::string_view key) const { return const_cast<Value*>(this)->Find(key); }

const Value& Value::operator[](std::string_view key) const {
    // One shared null stands for everything missing, so lookups can be chained: value["a"]["b"] is
    // null when "a" is absent.
    static const Value kNull;
    const Value* found = Find(key);
    return found ? *found : kNull;
}

// The reference holds until the list grows again, which may move its elements.
Value& Value::Add(Value item) {
    if (IsNull()) *this = Array();
    if (!IsArray()) ThrowExpected("a list");
    return content_.items->emplace_back(std::move(item));
}

// A present key keeps its place among the members. On a value that is neither null nor an object
// Find gives nothing, and Append then throws.
Value& Value::Set(std::string_view key, Value value) {
    if (Value* present = Find(key)) return *present = std::move(value);
    return Append(std::string(key), std::move(value));
}

Value& Value::Append(std::string key, Value value) {
    if (IsNull()) *this = Object();
    if (!IsObject()) ThrowExpected("an object");
    content_.members->push_back({std::move(key), std::move(value)});
    return content_.members->back().value;
}

bool Value::Remove(std::string_view key) {
    return IsObject() && std::erase_if(*content_.members, [key](const Member& member) { return member.key == key; });
}

bool operator==(const Value& a, const Value& b) {
    using enum Value::Type;
    // One real number is enough to compare both as doubles, so 5 equals 5.0. Integer and Unsigned
    // need no such step: their ranges do not overlap, so differing types mean differing numbers.
    if (a.IsNumber() && b.IsNumber() && (a.type_ == Real || b.type_ == Real)) return a.AsDouble() == b.AsDouble();
    if (a.type_ != b.type_) return false;
    if (a.IsNull()) return true;
    if (a.IsString()) return *a.content_.text == *b.content_.text;
    if (a.IsArray()) return *a.content_.items == *b.content_.items;
    if (!a.IsObject()) return a.content_.integer == b.content_.integer;
    const auto isInB = [&b](const Member& member) {
        const Value* other = b.Find(member.key);
        return other && *other == member.value;
    };
    return a.Members().size() == b.Members().size() && std::ranges::all_of(a.Members(), isInB);
}

}  // namespace json

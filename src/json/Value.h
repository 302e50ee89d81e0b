#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// JSON as a tree, for documents whose shape is not known beforehand. Records use json/Json.h.
namespace json {

class Fields;

// The one way in which reading fails: "towers[2].rank: expected a number, found a list".
class Error : public std::runtime_error {
public:
    explicit Error(const std::string& reason, const std::string& path = {});
    const std::string& Reason() const { return reason_; }
    const std::string& Path() const { return path_; }

private:
    std::string reason_, path_;
};

struct Member;

class Value {
public:
    enum class Type : std::uint8_t { Null, Bool, Integer, Unsigned, Real, String, Array, Object };

    Value() = default;
    Value(std::nullptr_t) {}
    template <std::same_as<bool> T>  // or every pointer would be a flag
    Value(T flag) : type_(Type::Bool), content_{.integer = flag} {}
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    Value(T number) : type_(Type::Integer), content_{.integer = static_cast<std::int64_t>(number)} {
        if (std::unsigned_integral<T> && content_.integer < 0) type_ = Type::Unsigned;
    }
    Value(double number) : type_(Type::Real), content_{.real = number} {}
    Value(float number);  // 0.1f is written as 0.1
    Value(std::string text);
    Value(std::string_view text) : Value(std::string(text)) {}
    Value(const char* text) : Value(std::string(text)) {}

    static Value Array(std::initializer_list<Value> items = {});
    static Value Object();
    static Value Object(std::initializer_list<Member> members);

    Value(const Value& other);
    Value(Value&& other) noexcept : type_(other.type_), content_(other.content_) { other.type_ = Type::Null; }
    Value& operator=(Value other) noexcept;
    ~Value();

    Type GetType() const { return type_; }
    bool IsNull() const { return type_ == Type::Null; }
    bool IsBool() const { return type_ == Type::Bool; }
    bool IsNumber() const { return type_ == Type::Integer || type_ == Type::Unsigned || type_ == Type::Real; }
    bool IsString() const { return type_ == Type::String; }
    bool IsArray() const { return type_ == Type::Array; }
    bool IsObject() const { return type_ == Type::Object; }

    // Null reads as false, 0, "" or no elements; a number may come as a text, a whole one as 5.0. All else is an Error.
    bool AsBool() const;
    int AsInt() const;
    std::int64_t AsInt64() const;
    std::uint64_t AsUInt64() const;
    double AsDouble() const;
    const std::string& AsString() const;
    std::span<const Value> Items() const;
    std::span<const Member> Members() const;  // in the order they came

    // Looking up never fails: what is missing, or is asked of something that is no object, is null.
    const Value* Find(std::string_view key) const;
    Value* Find(std::string_view key);
    const Value& operator[](std::string_view key) const;

    // These make an array or an object of null, and return the new element.
    Value& Add(Value item);
    Value& Set(std::string_view key, Value value);
    Value& Append(std::string key, Value value);  // for a key that is known to be new
    bool Remove(std::string_view key);

    // Numbers are compared by value, members in any order.
    friend bool operator==(const Value& a, const Value& b);

    [[noreturn]] void ThrowExpected(std::string_view what) const;

private:
    union Content {
        std::int64_t integer;
        double real;
        std::string* text;
        std::vector<Value>* items;
        std::vector<Member>* members;
    };

    Type type_ = Type::Null;
    Content content_{};
};

struct Member {
    std::string key;
    Value value;
};

// What a document may hold at most; the memory that it takes is bounded by these and its own length.
inline constexpr int kMaxDepth = 64;
inline constexpr int kMaxValues = 4'000'000;

// A byte-order mark in front is skipped.
Value Parse(std::string_view text);

}  // namespace json

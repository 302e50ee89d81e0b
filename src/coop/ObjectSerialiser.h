#pragma once

#include <initializer_list>
#include <string>
#include <variant>

#include "coop/Wire.h"
#include "models/core/Values.h"
#include "models/game/CustomInputData.h"
#include "models/game/PlayerInfo.h"
#include "util/Fields.h"
#include "util/FunctionRef.h"

// The contents of messages that have no layout of their own. The bytes name the type and each field; large contents are
// deflated, since a frame of the relay holds 32 KB. A record states its members once:
//
//     struct Join {
//         static constexpr const char* kType = "Join";
//         void Describe(coop::Fields& f) { FIELDS(id, hero); }
//         ...
//     };
//     bytes = Serialise(join);   join = Deserialise<Join>(bytes);
//
// The sender never chooses what is made: the receiver says which type it expects, and a field is of one of the kinds
// below, none of which nests. Anything else, too much of it, or a number that is not finite is a WireError that names
// type and field.
namespace coop {

inline constexpr std::size_t kLongestName = 256;           // bytes of a util::Text
inline constexpr std::size_t kMostElements = 1024;         // of a list or a map
inline constexpr std::size_t kLargestContent = 4'000'000;  // bytes, and so of a std::string

class Field {
public:
    // A field's kind on the wire is its place in this list.
    using Pointer = std::variant<bool*, int*, float*, double*, util::Text*, std::string*, std::vector<int>*,
                                 std::vector<util::Text>*, util::OrderedMap<int, int>*, models::SkinChoices*,
                                 models::TargetType*, models::CustomInputAnswer*>;
    template <class T>
    Field(T& member) : pointer(&member) {}

    Pointer pointer;
};

class Fields {
public:
    explicit Fields(ByteWriter& out) : out_(&out) {}
    explicit Fields(ByteReader& in) : in_(&in) {}

    void Add(std::string_view names, std::initializer_list<Field> members);

    bool knownNamesOnly = false;  // what this game has no util::Text for is read as null

private:
    ByteWriter* out_ = nullptr;
    ByteReader* in_ = nullptr;
};

using Describer = util::FunctionRef<void(Fields&)>;

Bytes SerialiseAs(std::string_view type, Describer describe);

// For a receiver that accepts one of several types.
class ObjectReader {
public:
    explicit ObjectReader(ByteSpan bytes);
    ObjectReader(const ObjectReader&) = delete;

    std::string_view Type() const { return type_; }
    void Read(std::string_view expectedType, Describer describe);

private:
    std::string inflated_;
    ByteReader in_;
    std::string_view type_;
};

// Records as above; a value of one of the kinds of Field by itself; a PlayerInfo.
template <class T>
struct Content {
    static constexpr const char* kType = "Value";
    static void Describe(Fields& f, T& value) { FIELDS(value); }
};
template <class T>
    requires requires { T::kType; }
struct Content<T> {
    static constexpr const char* kType = T::kType;
    static void Describe(Fields& f, T& record) { record.Describe(f); }
};
template <>
struct Content<models::PlayerInfo> {
    static constexpr const char* kType = "PlayerInfo";
    static void Describe(Fields& f, models::PlayerInfo& player);
};

template <class T>
Bytes Serialise(T content) {
    return SerialiseAs(Content<T>::kType, [&](Fields& f) { Content<T>::Describe(f, content); });
}

template <class T>
T Deserialise(ByteSpan bytes) {
    T content{};
    ObjectReader(bytes).Read(Content<T>::kType, [&](Fields& f) { Content<T>::Describe(f, content); });
    return content;
}

}  // namespace coop

/*
 * Binds each C++ type at compile time to a small table of functions that read it from a JSON tree,
 * write it as text and may tell whether it is null. A Slot keeps only a variable's address and
 * that table, so it owns nothing and the variable must outlive it. Concepts sort the types by
 * shape, and Read and Write test them in the same order, so the first match decides for a type
 * that fits several. Wrappers and containers make new Slots for what they hold, which is how
 * nested types are followed.
 */
#pragma once

#include <string>
#include <type_traits>
#include <utility>

#include "json/Value.h"
#include "json/Writer.h"
#include "util/Text.h"

namespace util {
struct DateTime;
struct Guid;
struct Vector2;
struct Vector3;
}  // namespace util

// How each type is read and written. Containers are told by what they can do, so none of their headers is needed here.
namespace json {

struct Kind {
    void (*read)(const Value& from, void* into);
    void (*write)(Writer& writer, const void* object);
    // Stays null for a type that has no null state; Slot::IsNull then answers false.
    bool (*isNull)(const void* object) = nullptr;
};

template <class T>
constexpr Kind MakeKind();
template <class T>
inline constexpr Kind kKindOf = MakeKind<T>();

namespace detail {

template <class T, class... Candidates>
concept OneOf = (std::same_as<T, Candidates> || ...);

// MakeKind asks for these before it looks at shape; std::string has a value_type and would
// otherwise be read as a list.
template <class T>
concept Simple = OneOf<T, bool, std::int8_t, std::uint8_t, std::int16_t, std::uint16_t, std::int32_t, std::uint32_t,
                       std::int64_t, std::uint64_t, float, double, std::string, util::Text, util::DateTime, util::Guid,
                       util::Vector2, util::Vector3, Value>;
template <class T>
concept Converted = requires(T& object, const Value& value) { object.FromJson(value), object.ToJson(); };
template <class T>
concept DescribedOutside = requires(T& record, Fields& f) { DescribeJson(f, record); };
template <class T>
concept Record = DescribedOutside<T> || requires(T& record, Fields& f) { record.Describe(f); };
template <class T>
concept Pointer = requires { typename T::element_type; };
template <class T>
concept Nullable = Pointer<T> || requires(T& optional) { optional.has_value(); };
template <class T>
concept Pinned = requires { typename T::PinnedType; };
template <class T>
concept Pair = requires { typename T::first_type; };
template <class T>
concept Map = requires { typename T::mapped_type; } || requires { typename T::Entry; };

// A class that says nothing of its members, or a list of such.
template <class T>
inline constexpr bool kIsSilent = std::is_class_v<T> && !Simple<T> && !Converted<T> && !Record<T> && !Pair<T> &&
                                  !Pinned<T> && !Nullable<T> && !Map<T>;
// Looks through value_type at any depth, so a list of lists of a silent class is silent too. An
// optional has a value_type as well and is judged by what it holds.
template <class T>
    requires(!Simple<T> && requires { typename T::value_type; })
inline constexpr bool kIsSilent<T> = kIsSilent<typename T::value_type>;

}  // namespace detail

// A variable of any type that JSON knows. With the type hidden, a record compiles to little more than a list of these.
class Slot {
public:
    // Slot itself is shut out so that copying a non-const Slot does not wrap it in another. The
    // const of an object is cast away to fit one pointer type, so a Slot made from a const object
    // must only be written or asked for null, not read into.
    template <class T>
        requires(!std::same_as<std::remove_const_t<T>, Slot> && !detail::kIsSilent<std::remove_const_t<T>>)
    Slot(T& object) : object_(const_cast<std::remove_const_t<T>*>(&object)), kind_(&kKindOf<std::remove_const_t<T>>) {}

    void Read(const Value& from) const { kind_->read(from, object_); }
    void Write(Writer& writer) const { kind_->write(writer, object_); }
    bool IsNull() const { return kind_->isNull && kind_->isNull(object_); }

    // As Read; an error gets the element's place put in front of its path.
    void ReadMember(std::string_view key, const Value& from) const;
    void ReadItem(const Value& list, const Value& item) const;

private:
    void* object_;
    const Kind* kind_;
};

namespace detail {

// Defined for the Simple types.
template <class T>
void ReadSimple(const Value& from, void* into);
template <class T>
void WriteSimple(Writer& writer, const void* object);

using Describer = void (*)(void* record, Fields& f);
void ReadRecord(const Value& from, void* record, Describer describe);
void WriteRecord(Writer& writer, const void* record, Describer describe);
void DescribePair(Fields& f, Slot first, Slot second);

int IndexOfName(std::string_view names, std::string_view name);
std::string KeyText(Slot key);

template <class T>
void Describe(void* record, Fields& f) {
    T& object = *static_cast<T*>(record);
    // The free function wins where a type has both it and a member Describe. What remains is a
    // pair, since Read and Write come here only for a Record or a Pair.
    if constexpr (DescribedOutside<T>) DescribeJson(f, object);
    else if constexpr (Record<T>) object.Describe(f);
    else DescribePair(f, object.first, object.second);
}

template <class T>
void ReadEnum(const Value& from, T& into) {
    std::underlying_type_t<T> number = 0;
    int index = -1;
    if constexpr (requires { JsonNames(into); }) {
        if (from.IsString()) index = IndexOfName(JsonNames(into), from.AsString());
    }
    // A text that is no known name takes the numeric way, as does any value that is not a text. A
    // found index is cast straight to the enum, so the names must stand in the order of the
    // enumerators' values.
    if (index < 0) Slot(number).Read(from);
    into = index < 0 ? static_cast<T>(number) : static_cast<T>(index);
}

template <class T>
void ReadEntries(const Value& from, T& map) {
    for (const Member& member : from.Members()) {
        // Only the type of its result is used: returning by value strips const and reference from
        // the key. It is never called, so begin() of an empty map is not dereferenced.
        [[maybe_unused]] const auto keyOf = [](auto& entry) {
            auto& [key, value] = entry;
            return key;
        };
        decltype(keyOf(*map.begin())) key{};
        // The name is passed as a text Value, so a key that is an enum or a number is read by its
        // own kind, and errors carry the name as their place.
        Slot(key).ReadMember(member.key, member.key);
        Slot(map[key]).ReadMember(member.key, member.value);
    }
}

template <class T>
void ReadItems(const Value& from, T& list) {
    for (const Value& item : from.Items()) {
        // Made anew for each item, so that nothing of the item before it shows through where this
        // one leaves members out.
        typename T::value_type element{};
        Slot(element).ReadItem(from, item);
        if constexpr (requires { list.Add(element); }) list.Add(std::move(element));
        else list.insert(list.end(), std::move(element));
    }
}

template <class T>
void Read(const Value& from, void* into) {
    T& object = *static_cast<T*>(into);
    if constexpr (std::is_enum_v<T>) {
        ReadEnum(from, object);
    } else if constexpr (Converted<T>) {
        object.FromJson(from);
    } else if constexpr (Record<T> || Pair<T>) {
        ReadRecord(from, into, Describe<T>);
    } else if constexpr (Pinned<T>) {
        Slot(*object).Read(from);
    } else if constexpr (Nullable<T>) {
        // Emptied first, so null leaves nothing behind. Otherwise a fresh object is made and then
        // filled, and if filling throws, the half-read object stays in place.
        object.reset();
        if (from.IsNull()) return;
        if constexpr (Pointer<T>) object.reset(new std::remove_const_t<typename T::element_type>());
        else object.emplace();
        Slot(*object).Read(from);
    } else {
        // Starts from an empty container: reading replaces the old elements and does not add to
        // them.
        object = T();
        if constexpr (Map<T>) ReadEntries(from, object);
        else ReadItems(from, object);
    }
}

template <class T>
void Write(Writer& writer, const void* from) {
    const T& object = *static_cast<const T*>(from);
    if constexpr (std::is_enum_v<T>) {
        // Enums go out as numbers even where they have names; ReadEnum takes either.
        writer.Number(static_cast<std::int64_t>(object));
    } else if constexpr (Converted<T>) {
        writer.Tree(object.ToJson());
    } else if constexpr (Record<T> || Pair<T>) {
        WriteRecord(writer, from, Describe<T>);
    } else if constexpr (Pinned<T>) {
        Slot(*object).Write(writer);
    } else if constexpr (Nullable<T>) {
        if (object) Slot(*object).Write(writer);
        else writer.Null();
    } else if constexpr (Map<T>) {
        writer.Open('{');
        for (const auto& [key, value] : object) {
            // Names in JSON are texts, so a key of another type is first turned into one by
            // KeyText.
            if constexpr (std::is_convertible_v<decltype(key), std::string_view>) writer.Key(key);
            else writer.Key(KeyText(key));
            Slot(value).Write(writer);
        }
        writer.Close('}');
    } else {
        writer.Open('[');
        for (const typename T::value_type& element : object) Slot(element).Write(writer);
        writer.Close(']');
    }
}

template <class T>
bool IsNull(const void* from) {
    const T& object = *static_cast<const T*>(from);
    if constexpr (Simple<T>) return object.IsNull();
    else return !object;
}

}  // namespace detail

template <class T>
constexpr Kind MakeKind() {
    using namespace detail;
    // Text and Value are asked through their own IsNull; pointers and optionals are tested with
    // the operator ! instead. Simple comes before Nullable, so no shape test can claim a simple
    // type.
    if constexpr (OneOf<T, util::Text, Value>) return {ReadSimple<T>, WriteSimple<T>, IsNull<T>};
    else if constexpr (Simple<T>) return {ReadSimple<T>, WriteSimple<T>};
    else if constexpr (Nullable<T>) return {detail::Read<T>, detail::Write<T>, IsNull<T>};
    else return {detail::Read<T>, detail::Write<T>};
}

}  // namespace json

#pragma once

#include "json/Kinds.h"
#include "util/Fields.h"

// Records to JSON and back. A record declares `void Describe(json::Fields& f);`, for which json/Value.h or a forward
// declaration is enough, and states its members once, in a .cpp:
//
//     void Hero::Describe(json::Fields& f) {
//         Tower::Describe(f);  // a base class
//         FIELDS(rank, xp, skins_);  // the key is the name, without a trailing underscore
//         f.Key("default", isDefault);
//         f.Property("Level", [&] { return Level(); }, [&](int level) { SetLevel(level); });
//     }
//
// Members are written, and read, in that order. A missing one keeps its value, an unknown one is ignored, and lists and
// maps are replaced. Null is none for an optional, a pointer or a util::Text, leaves a nested record as it is, and is
// zero or empty for all else.
//
// Members may be: flags, numbers, std::string, util::Text, DateTime, Guid, Vector2 and Vector3; json::Value; records;
// optional, shared_ptr, unique_ptr and Pinned; vectors and sets; maps with texts, numbers, enumerations or GUIDs as
// keys; std::pair; any class with `Value ToJson() const` and `void FromJson(const Value&)`. Enumerations are numbers;
// one that counts from 0 is also read by name when `std::string_view JsonNames(Enum)` beside it returns "First, Second,
// ...".
//
// For a record of a layer that knows no JSON, `void DescribeJson(json::Fields& f, Record& record)` in its namespace
// does the same.
//
// A util::Text is never freed: what strangers send goes into a std::string.
namespace json {

class Fields {
public:
    explicit Fields(Writer& writer) : writer_(&writer) {}
    explicit Fields(const Value& object) : members_(object.Members()) {}

    bool IsReading() const { return !writer_; }

    void Add(std::string_view names, std::initializer_list<Slot> members);
    void Key(std::string_view key, Slot member);

    // Reading fails when one of these keys, with commas between them, is missing or null.
    void Require(std::string_view keys);

    // The setter is called only when the key is there.
    template <class Get, class Set>
    void Property(std::string_view key, Get get, Set set) {
        std::decay_t<decltype(get())> value{};
        if (!IsReading()) {
            value = get();
            Key(key, value);
        } else if (const Value* found = Find(key)) {
            Slot(value).ReadMember(key, *found);
            set(std::move(value));
        }
    }

    // A map whose entries are laid over those that it has.
    template <class Map>
    void Merge(std::string_view key, Map& map) {
        const auto layOver = [&map](const Map& entries) {
            for (const auto& [entryKey, value] : entries) map[entryKey] = value;
        };
        Property(key, [&map] { return map; }, layOver);
    }

    // From here on a key that is not found letter for letter is looked for without regard to case.
    void IgnoreCase() { ignoresCase_ = true; }
    // Null when it is missing, and when writing.
    const Value* Find(std::string_view key);

private:
    Writer* writer_ = nullptr;
    std::span<const Member> members_;
    bool ignoresCase_ = false;
    std::size_t next_ = 0;  // where the search begins: most documents come in the order in which they are read
};

std::string Write(Slot value, Style style = {});
template <class T>
std::string Write(const T& value, Style style = {}) {
    return Write(Slot(value), style);
}

template <class T>
Value ToValue(const T& value, Style style = {}) {
    return Parse(Write(value, style));
}

// All of these throw json::Error; what Populate had read by then stays read.
template <class T>
void PopulateFrom(const Value& value, T& into) {
    Slot(into).Read(value);
}
template <class T>
void Populate(std::string_view text, T& into) {
    PopulateFrom(Parse(text), into);
}
template <class T>
T FromValue(const Value& value) {
    T result{};
    PopulateFrom(value, result);
    return result;
}
template <class T>
T Read(std::string_view text) {
    return FromValue<T>(Parse(text));
}

}  // namespace json

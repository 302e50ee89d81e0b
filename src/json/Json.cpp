/*
 * Runs a record's description in either direction: the same calls write the members, or look up
 * their keys and read them. ReadRecord and WriteRecord make a Fields for one record and pass it to
 * the describer, whose calls to Add end in Key.
 */
#include "json/Json.h"

#include <strings.h>

namespace json {
namespace {

// Takes the first name off a list with commas.
std::string_view TakeName(std::string_view& names) {
    while (names.starts_with(' ')) names.remove_prefix(1);
    // Without a comma, find gives npos and the whole rest is the name. From "a, b" this takes "a"
    // and leaves " b", whose space goes at the next call.
    const std::string_view name = names.substr(0, names.find(','));
    names.remove_prefix(name.size() < names.size() ? name.size() + 1 : name.size());
    return name;
}

}  // namespace

void Fields::Add(std::string_view names, std::initializer_list<Slot> members) {
    // Names and members are paired by position, so both must be in the same order.
    for (const Slot& member : members) {
        std::string_view key = TakeName(names);
        if (key.ends_with('_')) key.remove_suffix(1);
        Key(key, member);
    }
}

void Fields::Key(std::string_view key, Slot member) {
    if (IsReading()) {
        if (const Value* found = Find(key)) member.ReadMember(key, *found);
    } else if (!writer_->GetStyle().omitNulls || !member.IsNull()) {
        writer_->Key(key);
        member.Write(*writer_);
    }
}

void Fields::Require(std::string_view keys) {
    while (IsReading() && !keys.empty()) {
        const std::string_view key = TakeName(keys);
        const Value* found = Find(key);
        if (!found || found->IsNull()) throw Error("is missing", std::string(key));
    }
}

// Starts behind the last hit and goes round once, so keys asked for in the document's order take
// one comparison each. A miss ends where it began, and the next search loses nothing.
const Value* Fields::Find(std::string_view key) {
    for (std::size_t tried = 0; tried < members_.size(); ++tried) {
        if (next_ == members_.size()) next_ = 0;
        const Member& member = members_[next_++];
        if (member.key == key) return &member.value;
    }
    if (!ignoresCase_) return nullptr;
    // Runs only after the exact search has failed, so an exact key wins over one that differs in
    // case.
    for (const Member& member : members_) {
        if (member.key.size() == key.size() && strncasecmp(member.key.data(), key.data(), key.size()) == 0)
            return &member.value;
    }
    return nullptr;
}

std::string Write(Slot value, Style style) {
    Writer writer(style);
    value.Write(writer);
    return writer.Take();
}

namespace detail {

void ReadRecord(const Value& from, void* record, Describer describe) {
    Fields fields(from);
    describe(record, fields);
}

void WriteRecord(Writer& writer, const void* record, Describer describe) {
    Fields fields(writer);
    writer.Open('{');
    // Describers take a mutable record because they serve reading too. With a writer, Key and
    // Property only read from the members.
    describe(const_cast<void*>(record), fields);
    writer.Close('}');
}

// The position is the enumeration's value: in "First, Second", "Second" gives 1. An unknown name
// gives -1.
int IndexOfName(std::string_view names, std::string_view name) {
    for (int index = 0; !names.empty(); ++index) {
        if (TakeName(names) == name) return index;
    }
    return -1;
}

}  // namespace detail
}  // namespace json

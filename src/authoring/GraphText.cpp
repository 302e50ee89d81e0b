/*
 * Turns places in a graph of game objects into text and finds places from text. Dump hands a path
 * to Follow, which walks it from the root one field or bracket at a time, and then prints either
 * the single value reached or, through DumpBelow, what lies beneath the object reached.
 * Collections of plain values go through WithPlain, those of objects through the two element
 * lookups. Nothing here changes the objects, and a failed lookup is told by -1, an empty optional
 * or false.
 */
#include "authoring/GraphText.h"

#include <fmt/format.h>

#include <algorithm>
#include <optional>
#include <unordered_map>
#include <variant>

#include "models/core/Describe.h"
#include "models/core/Model.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

// An absent text gives a bare null, which keeps it apart from a text that reads "null", since that
// one gets quotes. A line feed becomes \n, so a text of several lines still fills one line of a
// dump.
std::string Quoted(Text text) {
    if (!text) return "null";
    std::string quoted = "\"";
    for (const char c : text.View()) {
        if (c == '"' || c == '\\') quoted += '\\';
        if (c == '\n') quoted += "\\n";
        else quoted += c;
    }
    return quoted + '"';
}

std::string TextOf(int value) { return std::to_string(value); }
std::string TextOf(float value) { return fmt::format("{}", value); }
std::string TextOf(Text value) { return Quoted(value); }
std::string TextOf(const Vector3& value) { return fmt::format("({}, {}, {})", value.x, value.y, value.z); }
std::string TextOf(const TargetType& value) { return Quoted(value.id) + (value.isActionable ? " actionable" : ""); }
std::string TextOf(const RoundBounds& value) { return fmt::format("{} to {}", value.lowerBounds, value.upperBounds); }
std::string TextOf(StoreFilter value) { return std::to_string(static_cast<int>(value)); }

// Calls `call` with the collection in its own type, if it holds plain values of a kind that the file knows.
template <class Call>
bool WithPlain(const Object& object, Call call) {
    // The fold over || stops at the first type that fits, so the call runs at most once. For an
    // object of another kind it does not run at all, which leaves PlainCount at 0 and PlainText
    // empty.
    const auto tryEach = [&]<class... Collections>(std::type_identity<Collections>...) {
        return ([&] {
            const auto* collection = As<Collections>(&object);
            if (collection) call(*collection);
            return collection != nullptr;
        }() || ...);
    };
    // A type added here also needs a TextOf overload above, because PlainText compiles its call
    // for each of them.
    return tryEach(std::type_identity<ValueArray<int>>(), std::type_identity<ValueArray<float>>(),
                   std::type_identity<ValueArray<Text>>(), std::type_identity<ValueArray<Vector3>>(),
                   std::type_identity<ValueArray<TargetType>>(), std::type_identity<ValueArray<RoundBounds>>(),
                   std::type_identity<ValueList<Text>>(), std::type_identity<ValueList<StoreFilter>>());
}

}  // namespace

int PlainCount(const Object& collection) {
    int count = 0;
    WithPlain(collection, [&](const auto& values) {
        if constexpr (requires { values.Length(); }) count = values.Length();
        else count = values.Count();
    });
    return count;
}

std::string PlainText(const Object& collection, int index) {
    std::string text;
    WithPlain(collection, [&](const auto& values) { text = TextOf(values.Values()[index]); });
    return text;
}

std::string Summary(const Object* object) {
    if (!object) return "null";
    if (const auto* array = As<ObjectArray>(object))
        return fmt::format("{}[{}]", array->ElementClass().UniqueName(), array->Length());
    if (const auto* list = As<ObjectList>(object))
        return fmt::format("{}[{}]", list->ElementClass().UniqueName(), list->Count());
    if (const auto* dictionary = As<ObjectDictionary>(object))
        return fmt::format("{}[{}]", dictionary->ValueClass().UniqueName(), dictionary->Count());
    // A class of size 0 is taken for a collection, and as the object collections were dealt with
    // above, one of plain values is left.
    if (object->Class().Size() == 0) return fmt::format("{}[{}]", object->Class().Name(), PlainCount(*object));
    return object->Class().UniqueName();
}

std::string ValueText(const FieldInfo& field, const Object& record) {
    switch (field.kind) {
        case FieldKind::Int: return TextOf(field.In<int>(record));
        case FieldKind::Float: return TextOf(field.In<float>(record));
        case FieldKind::Bool: return field.In<bool>(record) ? "true" : "false";
        case FieldKind::Text: return TextOf(field.In<Text>(record));
        case FieldKind::Vector3: return TextOf(field.In<Vector3>(record));
        case FieldKind::TargetType: return TextOf(field.In<TargetType>(record));
        case FieldKind::Date: return std::to_string(field.In<std::int64_t>(record));
        default: return Summary(field.IsReference() ? field.Reference(record).Get() : nullptr);
    }
}

int FindElement(const Object& collection, std::string_view selector) {
    const auto index = ParseNumber<int>(selector);
    // Keys come before positions in a dictionary: with the keys "1" and "0" in this order, the
    // selector 1 gives index 0. Elsewhere a number is at once a position, and an element named 1
    // is found with name=1.
    if (!index || collection.Is<ObjectDictionary>()) {
        const int named = FindNamedElement(collection, selector);
        if (!index || named >= 0) return named;
    }
    return *index >= 0 && *index < ElementCount(collection) ? *index : -1;
}

int FindNamedElement(const Object& collection, std::string_view selector) {
    const int count = ElementCount(collection);
    if (const auto* dictionary = As<ObjectDictionary>(&collection)) {
        for (int i = 0; i < count; ++i)
            if (dictionary->Key(i) == selector) return i;
        return -1;
    }
    // Only the first equals sign splits: baseId=Tack looks for Tack in the field baseId. A
    // selector without one is the value sought in the field called name.
    const std::size_t equals = selector.find('=');
    const std::string_view fieldName = equals == selector.npos ? "name" : Trim(selector.substr(0, equals));
    const std::string_view value = equals == selector.npos ? selector : Trim(selector.substr(equals + 1));
    for (int i = 0; i < count; ++i) {
        const Object* element = ElementAt(collection, i);
        const FieldInfo* field = element ? element->Class().Field(fieldName) : nullptr;
        if (!field) continue;
        // Texts are compared bare because ValueText would put quotes around them; other kinds must
        // match their printed form, such as true for a bool.
        if (field->kind == FieldKind::Text ? field->In<Text>(*element) == value : ValueText(*field, *element) == value)
            return i;
    }
    return -1;
}

namespace {

// What a path leads to: an object, which may be absent, or the text of a plain value.
using Reached = std::variant<const Object*, std::string>;

std::optional<Reached> ElementOf(const Object& collection, std::string_view selector) {
    // Plain values can be picked by position only; a selector that is no number becomes -1 and
    // fails the range check.
    if (const int count = PlainCount(collection)) {
        const int index = ParseNumber<int>(selector).value_or(-1);
        if (index < 0 || index >= count) return std::nullopt;
        return PlainText(collection, index);
    }
    const int index = FindElement(collection, selector);
    if (index < 0) return std::nullopt;
    return ElementAt(collection, index);
}

std::optional<Reached> FieldOf(const Object& record, std::string_view name) {
    const FieldInfo* field = record.Class().Field(name);
    if (!field || field->storing == Storing::NotStored) return std::nullopt;
    if (field->IsReference()) return field->Reference(record).Get();
    return ValueText(*field, record);
}

// For towers[3].range the field step ends at 6, the bracket step reads 3 and ends at 9, and the
// last step skips the dot and reads range from 10. An empty path gives the root itself. A path may
// end at an absent object, but one that goes on below it, or below a plain value, leads nowhere.
std::optional<Reached> Follow(const Object& root, std::string_view path) {
    std::optional<Reached> reached = &root;
    for (std::size_t at = 0; reached && at < path.size();) {
        const auto* object = std::get_if<const Object*>(&*reached);
        if (!object || !*object) return std::nullopt;
        if (path[at] == '[') {
            const std::size_t end = path.find(']', at);
            if (end == path.npos) return std::nullopt;
            reached = ElementOf(**object, path.substr(at + 1, end - at - 1));
            at = end + 1;
        } else {
            if (at > 0 && path[at++] != '.') return std::nullopt;
            const std::size_t end = std::min(path.find_first_of(".[", at), path.size());
            reached = FieldOf(**object, path.substr(at, end - at));
            at = end;
        }
    }
    return reached;
}

// Walks with a stack of its own instead of recursion, so deep data does not use up the call stack.
// An object's path is recorded when a reference to it is first printed, not when its contents are,
// so later references can name that path and cycles come to an end.
void DumpBelow(const Object* start, std::string_view path, std::ostream& out) {
    std::unordered_map<const Object*, std::string> paths{{start, std::string(path)}};
    std::vector<const Object*> open{start};
    StoredFields fields;
    while (!open.empty()) {
        const Object& object = *open.back();
        const std::string here = paths[&object];
        const std::size_t below = open.size();
        open.pop_back();
        const auto reference = [&](std::string place, const Object* value) {
            out << place << " = ";
            // An absent value counts as new, so that Summary prints its null; known is not read
            // then.
            const auto [known, isNew] = value ? paths.try_emplace(value, place) : std::pair(paths.end(), true);
            if (isNew) out << Summary(value) << '\n';
            else out << known->second << '\n';
            if (value && isNew) open.push_back(value);
        };
        for (int i = 0; i < ElementCount(object); ++i)
            reference(fmt::format("{}[{}]", here, ElementLabel(object, i)), ElementAt(object, i));
        for (int i = 0; i < PlainCount(object); ++i) out << fmt::format("{}[{}] = {}\n", here, i, PlainText(object, i));
        for (const FieldInfo* field : fields.Of(object.Class())) {
            const std::string place = fmt::format("{}{}{}", here, here.empty() ? "" : ".", field->Name());
            if (field->IsReference()) reference(place, field->Reference(object).Get());
            else out << place << " = " << ValueText(*field, object) << '\n';
        }
        // The entries from below - 1 on are those this object has just pushed, since it was itself
        // popped from that place. Turning them round puts the first child on top, so contents
        // follow in the order of the references.
        std::reverse(open.begin() + static_cast<std::ptrdiff_t>(below - 1), open.end());
    }
}

}  // namespace

bool Dump(const Object& root, std::string_view path, std::ostream& out) {
    const std::optional<Reached> reached = Follow(root, path);
    if (!reached) return false;
    if (const auto* text = std::get_if<std::string>(&*reached)) out << path << " = " << *text << '\n';
    else if (const Object* object = std::get<const Object*>(*reached)) DumpBelow(object, path, out);
    else out << path << " = null\n";
    return true;
}

}  // namespace authoring

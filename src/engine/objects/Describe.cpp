/*
 * Turns the text of documents into values for the fields of components. There is a ReadValue for
 * each kind of value, and text that does not fit throws a BadValue with what was wanted, from
 * which In makes the fault to report. Actions are resolved while they are read, so a wrong class,
 * operation or argument shows then and not when the action is called. Fields holds what a class
 * lists about itself, and finds a field by a name cut from the text of the macro's arguments.
 */
#include "engine/objects/Describe.h"

#include <algorithm>
#include <cmath>

#include <fmt/ranges.h>

#include "engine/assets/Assets.h"
#include "engine/objects/Making.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace engine {
namespace {

using xml::FaultKind;

// Takes the piece off the front of the text, together with the separator: "a, b" gives "a" and
// leaves " b". Without a separator it takes all that is left.
std::string_view NextPiece(std::string_view& text, char separator) {
    return util::Trim(util::TakeUntil(text, separator));
}

// "460x560" and "20px" without their letters; nothing where there is no number.
std::string WithoutLetters(std::string_view text) {
    std::string numbers(text);
    std::ranges::replace_if(numbers, [](char letter) { return letter >= 'a' && letter <= 'z'; }, ' ');
    const std::vector<std::string_view> words = xml::Words(numbers);
    // "460x560" becomes "460 560". Of "big" only blanks remain: all_of holds for no words, and
    // joining none gives the empty string, which means that there is nothing to suggest.
    const bool areNumbers =
        std::ranges::all_of(words, [](std::string_view word) { return bool(util::ParseNumber<float>(word)); });
    return areNumbers && numbers != text ? fmt::format("{}", fmt::join(words, " ")) : "";
}

// For an int, "20px" fails with "a whole number: write '20'". Infinity and NaN are refused too,
// even if they parse.
template <class T>
T Number(std::string_view text) {
    const std::optional<T> number = util::ParseNumber<T>(text);
    if (number && std::isfinite(*number)) return *number;
    const std::string meant = WithoutLetters(text);
    throw BadValue(fmt::format("a {}number{}", std::is_integral_v<T> ? "whole " : "",
                               meant.empty() ? "" : fmt::format(": write '{}'", meant)),
                   FaultKind::plain);
}

// For a count of 4, "2" gives 2 2 2 2. An empty text, or any other number of numbers, throws.
std::vector<float> ExactlyOrOne(std::string_view text, std::size_t count) {
    std::vector<float> numbers = ReadNumbers(text);
    if (numbers.size() == 1) numbers.resize(count, float{numbers[0]});
    if (numbers.size() != count) throw BadValue(fmt::format("{} numbers", count));
    return numbers;
}

// Without assets or with an empty name the value becomes null and nothing is reported. Only a name
// that the assets do not know throws.
template <class Asset>
void ReadAsset(const Reading& in, std::string_view name, const Asset*& value,
               const Asset* (Assets::*find)(std::string_view) const, const char* what, FaultKind kind) {
    value = in.assets && !name.empty() ? (in.assets->*find)(name) : nullptr;
    if (!value && in.assets && !name.empty()) throw BadValue(what, kind);
}

// "Close, Open, and "
std::string NamesOf(const auto& operations) {
    std::string names;
    for (const Fields::Operation& operation : operations) names += fmt::format("{}, ", operation.name);
    return names.empty() ? "" : names + "and ";
}

// "Popup.Open(3)" is cut into the class Popup, the operation Open and the argument "3".
Action::Call ReadCall(std::string_view text) {
    // Only a dot before the bracket counts: in "Open(1.5)" it belongs to the argument, and the
    // class is missing.
    if (text.substr(0, text.find('(')).find('.') == text.npos)
        throw BadValue("an action, which is written Class.Operation", FaultKind::plain);
    const bool hasArgument = text.ends_with(')');
    if (hasArgument) text.remove_suffix(1);
    const ComponentClass* receiver = ComponentClass::Find(NextPiece(text, '.'));
    // Without a bracket the rest is the name, and the exchange leaves the text empty, as there is
    // no argument.
    const std::string_view name = hasArgument ? NextPiece(text, '(') : std::exchange(text, {});
    if (!receiver || !receiver->ConcreteKind())
        throw BadValue("an action: there is no such class", FaultKind::unknownElement);

    // Only an instance can list its operations, so one is made for the question, of a subclass if
    // the class is abstract. It is gone after the next statement: the addresses in f.fields must
    // not be used then, but the operations hold only names and functions.
    Fields f;
    MakeComponent(*receiver->ConcreteKind())->Describe(f);
    const auto operation = std::ranges::find(f.operations, name, &Fields::Operation::name);
    if (operation == f.operations.end())
        throw BadValue(fmt::format("an action: {} has {}no ACTION({}) beside its FIELDS", receiver->name,
                                   NamesOf(f.operations), name),
                       FaultKind::plain);
    if (hasArgument && !operation->takesArgument) throw BadValue("an action: the operation takes no argument");
    // Parsed here just to find a fault early. The text itself is kept, and invoke parses it again
    // at each call.
    if (hasArgument) operation->check(text);
    return {receiver, operation->invoke, std::string(text), hasArgument, operation->name};
}

}  // namespace

BadValue::BadValue(const std::string& wanted) : BadValue(wanted, FaultKind::unknownName) {}

xml::Fault BadValue::In(std::string_view field, std::string_view text) const {
    return {kind, text, fmt::format("{}: '{}' is not {}", field, text, what()), word.empty() ? field : word};
}

std::vector<float> ReadNumbers(std::string_view text) {
    std::vector<float> numbers;
    for (const std::string_view word : xml::Words(text)) numbers.push_back(Number<float>(word));
    return numbers;
}

// "a b c" gives three items, but one if items have words; "a b, c" gives "a b" and "c". A comma at
// the end adds nothing, while "a,,b" has an empty item in the middle.
std::vector<std::string_view> SplitList(std::string_view text, bool itemsHaveWords) {
    if (!itemsHaveWords && text.find(',') == text.npos) return xml::Words(text);
    std::vector<std::string_view> items;
    while (!util::Trim(text).empty()) items.push_back(NextPiece(text, ','));
    return items;
}

void ReadValue(Reading&, std::string_view text, bool& value) { detail::ReadArgument(text, value); }
void ReadValue(Reading&, std::string_view text, int& value) { value = Number<int>(text); }
void ReadValue(Reading&, std::string_view text, std::int64_t& value) { value = Number<std::int64_t>(text); }
void ReadValue(Reading&, std::string_view text, float& value) { value = Number<float>(text); }
void ReadValue(Reading&, std::string_view text, double& value) { value = Number<double>(text); }
void ReadValue(Reading&, std::string_view text, std::string& value) { value = text; }
void ReadValue(Reading&, std::string_view text, util::Text& value) { value = text; }

void ReadValue(Reading&, std::string_view text, Vector2& value) {
    const std::vector<float> n = ExactlyOrOne(text, 2);
    value = {n[0], n[1]};
}

void ReadValue(Reading&, std::string_view text, Vector3& value) {
    const std::vector<float> n = ExactlyOrOne(text, 3);
    value = {n[0], n[1], n[2]};
}

void ReadValue(Reading&, std::string_view text, Rect& value) {
    const std::vector<float> n = ExactlyOrOne(text, 4);
    value = {n[0], n[1], n[2], n[3]};
}

void ReadValue(Reading&, std::string_view text, Insets& value) {
    std::vector<float> n = ReadNumbers(text);
    // "10 20" becomes 10 20 10 20: left and right 10, top and bottom 20.
    n = n.size() == 2 ? std::vector{n[0], n[1], n[0], n[1]} : ExactlyOrOne(text, 4);
    value = {n[0], n[1], n[2], n[3]};
}

void ReadValue(Reading& in, std::string_view text, Color& value) {
    // Without assets there is no palette to ask: a hex colour is taken and anything else becomes
    // white, so only a reading with assets can fail below.
    const std::optional<Color> color =
        in.assets ? in.assets->FindColor(text) : Color::FromHex(text).value_or(Color::white);
    if (!color) throw BadValue("a colour of the palette", FaultKind::unknownColour);
    value = *color;
}

void ReadValue(Reading&, std::string_view text, Curve& value) {
    value.keys.clear();
    // Without commas these are values at even distances from 0 to 1: "0 1 0" has a step of 0.5 and
    // gives the keys (0, 0), (0.5, 1) and (1, 0). A single number is one key at 0.
    if (text.find(',') == text.npos) {
        const std::vector<float> values = ReadNumbers(text);
        const float step = values.size() > 1 ? 1.0f / (values.size() - 1) : 0;
        for (const float number : values) value.keys.push_back({step * value.keys.size(), number});
        return;
    }
    for (const std::string_view pair : SplitList(text, true)) {
        const std::vector<float> key = ReadNumbers(pair);
        // With commas each item is a time and a value, as in "0 1, 2 5". A time below the duration
        // so far is refused; an equal one is allowed.
        if (key.size() != 2 || (!value.keys.empty() && key[0] < value.Duration())) throw BadValue("a curve");
        value.keys.push_back({key[0], key[1]});
    }
}

// Calls are added in the order in which they stand. The text is split at ';' before a call is
// read, so an argument cannot contain one. An empty call between two of them throws, but a ';' at
// the end does no harm.
void ReadValue(Reading&, std::string_view text, Action& value) {
    value = {};
    while (!util::Trim(text).empty()) value.Add(ReadCall(NextPiece(text, ';')));
}

void ReadValue(Reading& in, std::string_view text, const Sprite*& value) {
    ReadAsset(in, text, value, &Assets::FindSprite, "a sprite", FaultKind::unknownPicture);
}

void ReadValue(Reading& in, std::string_view text, const AudioClip*& value) {
    ReadAsset(in, text, value, &Assets::FindClip, "a sound", FaultKind::unknownSound);
}

void ReadValue(Reading& in, std::string_view text, const Font*& value) {
    ReadAsset(in, text, value, &Assets::FindFont, "a font", FaultKind::unknownName);
}

namespace detail {

// ENUM_NAMES makes both the names and its array of values from the same list, so the index fits
// both: in "left, center, right", "center" is 1. Case counts.
std::size_t IndexOfName(std::string_view names, std::string_view name) {
    std::size_t index = 0;
    for (std::string_view rest = names; !rest.empty(); ++index) {
        if (NextPiece(rest, ',') == name) return index;
    }
    throw BadValue(fmt::format("one of {}", names), FaultKind::plain);
}

void ReadArgument(std::string_view text, bool& value) {
    if (text != "true" && text != "false") throw BadValue("true or false", FaultKind::plain);
    value = text == "true";
}

void ReadArgument(std::string_view text, int& value) { value = Number<int>(text); }
void ReadArgument(std::string_view text, float& value) { value = Number<float>(text); }

}  // namespace detail

// With the names "seconds_, style_.size", index 0 gives "seconds" and index 1 gives "size".
std::string_view Fields::Field::Name() const {
    std::string_view rest = names, name;
    for (int i = 0; i <= index; ++i) name = NextPiece(rest, ',');
    if (name.ends_with('_')) name.remove_suffix(1);
    return name.substr(name.rfind('.') + 1);  // the member of a member goes by its own name
}

// The index starts at 0 in each call, because it counts within these names only; members must
// stand in the same order as their names. The pointer is kept, so the names must outlive the
// fields, as a literal does.
void Fields::Add(const char* names, std::initializer_list<Member> members, bool areOptional) {
    int index = 0;
    for (const Member& member : members) fields.push_back({member, names, index++, areOptional});
}

// Names are cut out anew for each comparison, and the first match wins. Null if there is none.
const Fields::Field* Fields::Find(std::string_view name) const {
    const auto found = std::ranges::find(fields, name, &Field::Name);
    return found == fields.end() ? nullptr : &*found;
}

}  // namespace engine

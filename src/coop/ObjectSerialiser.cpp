/*
 * Turns a described object into bytes that name its type and fields, and back. SerialiseAs writes
 * the type name and lets the describer call Fields::Add for the members; the whole then goes out
 * plain or deflated behind one leading byte. ObjectReader undoes the packing and takes the type
 * name as it is made, and Read runs the describer over the rest. One describer serves both
 * directions, so what Put writes for a type, Get has to read in the same order.
 */
#include "coop/ObjectSerialiser.h"

#include <fmt/format.h>

#include "player/files/Packing.h"

namespace coop {

using namespace models;

namespace {

enum class Packing { Plain = 0, Deflated = 1 };
constexpr std::size_t kWorthDeflating = 1024;

// Or a few bytes would keep every receiver busy with megabytes. What packs even better travels as it is.
std::size_t LargestUnpacked(std::size_t packed) { return std::min(kLargestContent, 100 * packed); }

// ---- each kind of value, out and in ---------------------------------------------------------------------------------

void Put(ByteWriter&, std::monostate) {}
void Get(ByteReader&, std::monostate&) {}
void Put(ByteWriter& out, bool value) { out.Bool(value); }
void Get(ByteReader& in, bool& value) { value = in.Bool(); }
void Put(ByteWriter& out, int value) { out.Int(value); }
void Get(ByteReader& in, int& value) { value = in.Int(); }
void Put(ByteWriter& out, float value) { out.Float(value); }
void Get(ByteReader& in, float& value) { value = in.Float(); }
void Put(ByteWriter& out, double value) { out.Double(value); }
void Get(ByteReader& in, double& value) { value = in.Double(); }
void Put(ByteWriter& out, const std::string& value) { out.String(value); }
void Get(ByteReader& in, std::string& value) { value = in.String(kLargestContent); }

void Put(ByteWriter& out, Text value) {
    out.Bool(!value.IsNull());
    if (value) out.String(value);
}
void Get(ByteReader& in, Text& value) { value = in.Bool() ? Text(in.String(kLongestName)) : Text(); }
// For what may bring thousands of names. Those that nothing in this game has are of no use, and would stay for ever.
Text GetKnown(ByteReader& in) { return in.Bool() ? Text::Known(in.String(kLongestName)) : Text(); }

void Put(ByteWriter& out, Vector2 point) {
    out.Float(point.x);
    out.Float(point.y);
}
void Get(ByteReader& in, Vector2& point) { point = {in.Float(), in.Float()}; }

void Put(ByteWriter& out, const RedeployCIResultData& choice) {
    out.Int(choice.towerId);
    Put(out, choice.position);
}
void Get(ByteReader& in, RedeployCIResultData& choice) {
    choice.towerId = in.Int();
    Get(in, choice.position);
}

void Put(ByteWriter& out, const TargetType& type) {
    Put(out, type.id);
    out.Bool(type.isActionable);
    out.Bool(type.actionOnCreate);
}
void Get(ByteReader& in, TargetType& type) {
    type = TargetType{GetKnown(in), in.Bool(), in.Bool()};
}

template <class T>
void GetElement(ByteReader& in, T& element) {
    Get(in, element);
}
// Being no template, this overload wins for Text, so names in lists and maps, as keys or as
// values, are read with GetKnown.
void GetElement(ByteReader& in, Text& name) { name = GetKnown(in); }

template <class T>
void Put(ByteWriter& out, const std::vector<T>& list) {
    out.Count(list.size());
    for (const T& element : list) Put(out, element);
}
template <class T>
void Get(ByteReader& in, std::vector<T>& list) {
    // Count throws above kMostElements, so a wrong length cannot ask for a huge allocation.
    list.resize(in.Count(kMostElements));
    for (T& element : list) GetElement(in, element);
}

template <class Key, class Value>
void Put(ByteWriter& out, const OrderedMap<Key, Value>& map) {
    out.Count(map.Count());
    for (const auto& [key, value] : map) {
        Put(out, key);
        Put(out, value);
    }
}
template <class Key, class Value>
void Get(ByteReader& in, OrderedMap<Key, Value>& map) {
    map.Clear();
    for (std::size_t left = in.Count(kMostElements); left > 0; --left) {
        Key key;
        GetElement(in, key);
        GetElement(in, map[key]);
    }
}

void Put(ByteWriter& out, const CustomInputAnswer& answer) {
    out.Byte(static_cast<int>(answer.index()));
    std::visit([&](const auto& value) { Put(out, value); }, answer);
}
void Get(ByteReader& in, CustomInputAnswer& answer) {
    // The index byte picks an empty value of the right alternative, which Get then fills: index 3
    // gives an int, and four more bytes are read. The order here has to be that of the variant,
    // since the assertion compares only the number of kinds.
    const CustomInputAnswer kinds[] = {std::monostate(), Vector2(), std::vector<Vector2>(), 0, RedeployCIResultData()};
    static_assert(std::size(kinds) == std::variant_size_v<CustomInputAnswer>);
    answer = kinds[in.Count(std::size(kinds) - 1)];
    std::visit([&](auto& value) { Get(in, value); }, answer);
}

// ---- the whole ------------------------------------------------------------------------------------------------------

std::string_view AsText(ByteSpan bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }
ByteSpan AsBytes(std::string_view text) { return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}; }

// The limit follows from the packed size: for 2,000 bytes it is 200,000, and it is at most
// 4,000,000. Damaged data is reported as a WireError, like everything else that cannot be read.
std::string Inflate(ByteSpan packed) try {
    return player::Inflate(AsText(packed), LargestUnpacked(packed.size()));
} catch (const player::DamagedData& error) { throw WireError(fmt::format("the packed content: {}", error.what())); }

// Cuts the next name off the front: from "id, hero" it returns "id" and leaves ", hero", whose
// separators the next call skips. The last name runs to the end. The list must still hold a name
// at each call.
std::string_view TakeName(std::string_view& names) {
    names.remove_prefix(names.find_first_not_of(", "));
    const std::string_view name = names.substr(0, names.find(','));
    names.remove_prefix(name.size());
    return name;
}

}  // namespace

// Names and members are paired by position. A reader has to describe the same fields in the same
// order as the writer; a differing name or kind throws before the value is touched.
void Fields::Add(std::string_view names, std::initializer_list<Field> members) {
    for (const Field& member : members) {
        const std::string_view name = TakeName(names);
        const auto kind = static_cast<int>(member.pointer.index());
        if (out_) {
            out_->String(name);
            out_->Byte(kind);
            std::visit([&](const auto* value) { Put(*out_, *value); }, member.pointer);
            continue;
        }
        // Each level puts its name in front: "ends 3 bytes early" becomes "hero: ends 3 bytes
        // early" here and "Join.hero: ends 3 bytes early" in Read.
        try {
            if (in_->String(kLongestName) != name || in_->Byte() != kind) throw WireError("another field stands here");
            const auto* text = std::get_if<Text*>(&member.pointer);
            if (text && knownNamesOnly) **text = GetKnown(*in_);
            else std::visit([&](auto* value) { Get(*in_, *value); }, member.pointer);
        } catch (const WireError& error) { throw WireError(fmt::format("{}: {}", name, error.what())); }
    }
}

Bytes SerialiseAs(std::string_view type, Describer describe) {
    ByteWriter body;
    body.String(type);
    Fields fields(body);
    describe(fields);
    const Bytes plain = body.Take();

    ByteWriter out;
    const std::string packed = plain.size() < kWorthDeflating ? "" : player::Deflate(AsText(plain));
    // The reader's limit has to hold for what is sent: 300,000 bytes that pack to 2,000 exceed
    // 200,000 and so go out plain.
    if (plain.size() > LargestUnpacked(packed.size())) {
        out.Byte(static_cast<int>(Packing::Plain));
        out.Append(plain);
    } else {
        out.Byte(static_cast<int>(Packing::Deflated));
        out.Append(AsBytes(packed));
    }
    return out.Take();
}

// The members type_ and in_ look into inflated_, or for plain content into the caller's bytes,
// which must then outlive this reader.
ObjectReader::ObjectReader(ByteSpan bytes) : in_(bytes) {
    if (static_cast<Packing>(in_.Bool()) == Packing::Deflated) {
        inflated_ = Inflate(in_.Rest());
        in_ = ByteReader(AsBytes(inflated_));
    }
    type_ = in_.String(kLongestName);
}

void ObjectReader::Read(std::string_view expectedType, Describer describe) {
    // Thrown before any field is read, so the reader can still be asked for another type. A
    // successful call uses up the bytes, and Read cannot be repeated.
    if (type_ != expectedType) throw WireError(fmt::format("{}: the content is of another type", expectedType));
    try {
        Fields fields(in_);
        describe(fields);
    } catch (const WireError& error) { throw WireError(fmt::format("{}.{}", expectedType, error.what())); }
    in_.End();
}

void Content<PlayerInfo>::Describe(Fields& f, PlayerInfo& player) {
    // The binding has to name as many members as the struct has, in their order, so a new member
    // of PlayerInfo stops the build until it is added here.
    auto& [playerNumber, displayName, rank, hero, requestedMods, medalIndex, medalCount, selectedTowerSkins] = player;
    FIELDS(playerNumber, displayName, rank, hero, requestedMods, medalIndex, medalCount, selectedTowerSkins);
}

}  // namespace coop

/*
 * Translates between loot text and loot entries, and writes the debug lines. Deserialize splits
 * the text, ReadEntry looks the kind up in kKinds, and that kind's Read builds the entry from its
 * Arguments. A bad entry throws Malformed, which Deserialize catches entry by entry. The Serialize
 * methods write arguments in an order that the matching Read accepts, so the two must change
 * together.
 */
#include <fmt/core.h>

#include <algorithm>
#include <span>

#include "player/loot/LootSet.h"
#include "util/Log.h"
#include "util/TextFormat.h"

// Loot text: entries with "#" between them, each a kind and, behind ":", its arguments with "," between them.
namespace player {
namespace {

constexpr std::string_view kNamespace = "Assets.Scripts.Models.Store.Loot";

constexpr std::string_view kRandomPowerNames[] = {"Attack", "Best"};

template <class Enum>
std::string NameOrNumber(std::span<const std::string_view> names, Enum value) {
    const auto index = static_cast<std::size_t>(value);
    // A value without a name is written as its number, which Named reads back. A negative one
    // becomes a huge index and so also takes the number.
    return index < names.size() ? std::string(names[index]) : std::to_string(static_cast<int>(value));
}

struct Malformed {};

// What is asked for without a default must be there, and of its type: else Malformed is thrown.
class Arguments {
public:
    Arguments() = default;
    // The pieces are views into the text, which must outlive this object.
    explicit Arguments(std::string_view text) : pieces_(util::Split(text, BaseLoot::serializeSeparator)) {}

    bool Has(std::size_t i) const { return i < pieces_.size(); }
    bool IsInt(std::size_t i) const { return util::ParseNumber<int>(At(i)).has_value(); }
    std::string_view At(std::size_t i) const { return Has(i) ? util::Trim(pieces_[i]) : throw Malformed(); }
    Text IdOrNone(std::size_t i) const { return Has(i) ? Text(At(i)) : Text(); }
    int Int(std::size_t i) const { return IsInt(i) ? *util::ParseNumber<int>(At(i)) : throw Malformed(); }
    // The default stands in only for a missing argument: one that is there but is no integer still
    // throws.
    int Int(std::size_t i, int otherwise) const { return Has(i) ? Int(i) : otherwise; }

    template <class Enum>
    Enum Named(std::size_t i, std::span<const std::string_view> names) const {
        const auto found = std::ranges::find(names, At(i));
        // Names win over numbers: Silver gives 6, and so does the text 6. The number is not
        // checked against the enum's range.
        return static_cast<Enum>(found == names.end() ? Int(i) : found - names.begin());
    }

    Tiers TierDigits(std::size_t i) const {
        const std::string_view digits = At(i);
        Tiers tiers{};
        if (digits.size() < tiers.size()) throw Malformed();
        for (std::size_t path = 0; path < tiers.size(); ++path) {
            // The text 205 gives tiers 2, 0 and 5. A character that is no digit is logged and its
            // tier stays 0, while a text that is too short rejects the entry; characters past the
            // last tier are ignored.
            if (digits[path] >= '0' && digits[path] <= '9') tiers[path] = digits[path] - '0';
            else util::LogError(fmt::format("Can't parse first tier: {}", digits[path]));
        }
        return tiers;
    }

private:
    std::vector<std::string_view> pieces_;
};

template <class T>
T Read(const Arguments& arguments) {
    // Default-constructible kinds ignore their arguments, and the others handled here take one
    // integer. A kind that needs more has its own specialization, which must stand above kKinds,
    // where Read is instantiated.
    if constexpr (std::is_default_constructible_v<T>) return T();
    else return T(arguments.Int(0));
}
template <>
FullTowerUnlockLoot Read(const Arguments& arguments) {
    return FullTowerUnlockLoot(arguments.IdOrNone(0));
}
template <>
InstaVezadoLoot Read(const Arguments& arguments) {
    return {arguments.At(0), arguments.TierDigits(1), arguments.Int(2, 1)};
}
template <>
PowerLoot Read(const Arguments& arguments) {
    return {arguments.At(0), arguments.Int(1, 1)};
}
template <>
RaceBadgeLoot Read(const Arguments& arguments) {
    return {arguments.Named<RaceBadgeType>(0, kRaceBadgeNames), arguments.Int(1, 1)};
}
template <>
RandomInstaVezadoLoot Read(const Arguments& arguments) {
    // The text has tier, quantity, tower, seed, but the constructor takes the tower first. The
    // text 3,2 means two towers of tier 3, with no fixed tower and a seed of -1.
    return {arguments.IdOrNone(2), arguments.Int(0), arguments.Int(1), arguments.Int(3, -1)};
}
template <>
RandomPowerLoot Read(const Arguments& arguments) {
    return {arguments.Named<RandomPowerType>(0, kRandomPowerNames), arguments.Int(1)};
}
template <>
TowerXPLoot Read(const Arguments& arguments) {
    // Both orders are accepted, told apart by whether the first argument is an integer:
    // 500,DartVezado and DartVezado,500 mean the same, and 500 alone leaves the tower open.
    if (arguments.IsInt(0)) return {arguments.IdOrNone(1), arguments.Int(0)};
    return {arguments.At(0), arguments.Int(1)};
}

struct Kind {
    std::string_view name;
    std::shared_ptr<const BaseLoot> (*read)(const Arguments&);
};

template <class... T>
constexpr std::array<Kind, sizeof...(T)> KindsOf() {
    return {Kind{T::kName, [](const Arguments& arguments) -> std::shared_ptr<const BaseLoot> {
                     return std::make_shared<T>(Read<T>(arguments));
                 }}...};
}

// Only kinds in this list can be read from text. The search takes the first match, so their names
// must differ.
constexpr auto kKinds = KindsOf<BigQuorbsModeLoot, CollectionEventLoot, DoubleCashModeLoot, FullTowerUnlockLoot,
                                HeroBoosterLoot, InstaVezadoLoot, InstaVezadoPacksLoot, InstaRankLoot,
                                KnowledgePointsLoot, VezadoMoneyLoot, PowerLoot, PowersPacksLoot, RaceBadgeLoot,
                                RandomInstaVezadoLoot, RandomPowerLoot, SmallQuorbsModeLoot, TowerXPLoot, TrophyLoot>();

std::shared_ptr<const BaseLoot> ReadEntry(std::string_view entry, std::string_view wholeText) {
    constexpr std::size_t kLongestQuote = 1000;  // or a long text with many such entries would fill the log
    const std::vector<std::string_view> pieces = util::Split(entry, ':');
    std::string_view name = util::Trim(pieces[0]);
    // Done before the lookup, so that a name with InstaTower in it is read as an InstaVezado
    // entry, arguments included.
    if (name.find("InstaTower") != std::string_view::npos) {
        name = InstaVezadoLoot::kName;
        util::LogWarning(fmt::format("rename: InstaTower to {}Loot: {}", name, wholeText.substr(0, kLongestQuote)));
    }
    const auto kind = std::ranges::find(kKinds, name, &Kind::name);
    if (kind == kKinds.end()) {
        util::LogError(fmt::format("Invalid loot type {}.{}Loot", kNamespace, name));
        throw Malformed();
    }
    auto loot = kind->read(pieces.size() > 1 ? Arguments(pieces[1]) : Arguments());
    // A quantity of zero or less makes the entry malformed, so no such entry gets into a set from
    // text.
    return loot->GetQuantity() > 0 ? loot : throw Malformed();
}

}  // namespace

Text NameOf(LootFrom from) {
    // The first name fills index 0, as LootFrom starts at 1: dailyChest is 1 and finds its own
    // name.
    static constexpr std::string_view kNames[] = {
        "0",        "dailyChest", "achievement", "gifting", "ingameVictory",  "powerSelect",
        "tutorial", "round100",   "cheat",       "race",    "collectionEvent"};
    return NameOrNumber(kNames, from);
}

LootSet LootSet::Deserialize(std::string_view data) {
    LootSet set;
    Deserialize(data, set);
    return set;
}

void LootSet::Deserialize(std::string_view data, LootSet& appendTo) {
    if (!data.data()) return util::LogInformation("Encountered malformed loot");
    for (const std::string_view entry : util::Split(data, '#')) {
        // The try is inside the loop, so one bad entry costs only itself: with three entries and a
        // bad second, the first and third are added.
        try {
            appendTo.push_back(ReadEntry(entry, data));
        } catch (const Malformed&) { util::LogInformation(fmt::format("Malformed Loot Reward data: {}", entry)); }
    }
}

std::string LootSet::Serialize() const {
    std::string text;
    // After the first entry the text holds at least a colon, so testing for empty text puts #
    // between entries only.
    for (const auto& entry : *this)
        text += fmt::format("{}{}:{}", text.empty() ? "" : "#", entry->KindName(), entry->Serialize());
    return text;
}

std::string LootSet::GetDebugContents() const {
    std::string lines;
    for (const auto& entry : *this) lines += entry->ToString() + "\n";
    return lines;
}

std::string BaseLoot::ToString() const {
    // Kinds not derived from BaseQuantityLoot show no quantity.
    const bool hasQuantity = dynamic_cast<const BaseQuantityLoot*>(this);
    const std::string quantity = hasQuantity ? fmt::format(" qty:{}", GetQuantity()) : "";
    return fmt::format("{}.{}Loot{}{}", kNamespace, KindName(), quantity, DebugFields());
}

std::string FullTowerUnlockLoot::Serialize() const { return tower.CString(); }
std::string FullTowerUnlockLoot::DebugFields() const { return fmt::format(" tower:{}", tower.View()); }

std::string InstaVezadoLoot::Serialize() const {
    return fmt::format("{},{},{}", baseTower.View(), DigitsOf(tiers), quantity);
}
std::string InstaVezadoLoot::DebugFields() const {
    return fmt::format(" baseTower:{} tiers:{}", baseTower.View(), DigitsOf(tiers));
}

std::string PowerLoot::Serialize() const { return fmt::format("{},{}", power.View(), quantity); }
std::string PowerLoot::DebugFields() const { return fmt::format(" power:{}", power.View()); }

std::string RaceBadgeLoot::Serialize() const {
    return fmt::format("{},{}", NameOrNumber(kRaceBadgeNames, badgeType), quantity);
}

std::string RandomInstaVezadoLoot::Serialize() const {
    return fmt::format("{},{},{},{}", tier, quantity, fixedBaseTower.View(), seed);
}
std::string RandomInstaVezadoLoot::DebugFields() const { return fmt::format(" Tier:{}", tier); }

std::string RandomPowerLoot::Serialize() const {
    return fmt::format("{},{}", NameOrNumber(kRandomPowerNames, randomPowerType), quantity);
}
std::string RandomPowerLoot::DebugFields() const {
    return " randomPowerType:" + NameOrNumber(kRandomPowerNames, randomPowerType);
}

// Tower first, the second of the two orders that Read accepts.
std::string TowerXPLoot::Serialize() const { return fmt::format("{},{}", tower.View(), quantity); }
std::string TowerXPLoot::DebugFields() const { return fmt::format(" tower:{}", tower.View()); }

}  // namespace player

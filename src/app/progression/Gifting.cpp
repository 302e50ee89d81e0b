/*
 * Reads messages from the account's inbox as gifts, turns one into loot and hands it over when the
 * player confirms. LoadGifts walks the inbox and keeps the first message that brings something
 * now, ProcessLoot shows its text in a popup, and ConfirmGift applies the loot, saves and opens
 * the rewards screen. Parse sends each entry of a message through a table that pairs a kind's name
 * with the members it needs and the call that adds it. The profile's list of received ids keeps a
 * message from being given twice.
 */
#include "app/progression/Gifting.h"

#include <algorithm>
#include <span>

#include "app/game/UI.h"
#include "app/progression/RewardsScreen.h"
#include "engine/draw/RichText.h"
#include "json/Json.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/Api.h"
#include "util/Log.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

using player::LootSet;

// One flat record for all kinds of gift, of which each kind reads a few members. Zero and the
// empty string mean not given, which is what Given tests.
struct GiftData {
    int quantity = 0, xp = 0;
    std::string tier, tower, product, power, type, contents;
    void Describe(json::Fields& f) { FIELDS(quantity, tier, tower, xp, product, power, type, contents); }
};

// The name picks the row of kGiftKinds that handles the value.
struct Gift {
    std::string name;
    GiftData value;
    void Describe(json::Fields& f) { FIELDS(name, value); }
};

// The optional keeps a missing list apart from an empty one: the first makes value() throw in
// Parse, the second gives a gift without loot.
struct GiftingJson {
    std::string message;
    std::optional<std::vector<Gift>> currencies;
    void Describe(json::Fields& f) { FIELDS(message, currencies); }
};

// The position in the list becomes the enum's value, so names must follow the enum's order from 0.
// An unknown name throws, and Parse then gives up the whole message.
template <class Enum>
Enum Named(std::string_view name, std::span<const std::string_view> names) {
    const auto found = std::ranges::find(names, name);
    if (found == names.end()) throw std::invalid_argument("there is no type " + std::string(name));
    return static_cast<Enum>(found - names.begin());
}

// Case does not matter here: "Best" becomes "best", found at position 1.
player::RandomPowerType PowerTypeOf(std::string_view name) {
    constexpr std::string_view names[] = {"attack", "best"};
    return Named<player::RandomPowerType>(util::ToLower(name), names);
}

// Unlike PowerTypeOf, this needs the exact case of the listed names.
player::RaceBadgeType BadgeOf(std::string_view name) {
    return Named<player::RaceBadgeType>(name, player::kRaceBadgeNames);
}

// Short texts are filled with zeros from the left: "20" becomes "020" and gives 0, 2, 0. Each
// digit is held within 0 to 5, so "900" gives 5, 0, 0. An empty text or one longer than three is
// logged and gives 0, 0, 0, and the gift still goes on.
player::Tiers TiersOf(std::string text) {
    if (!text.empty() && text.size() < 3) text.insert(0, 3 - text.size(), '0');
    player::Tiers tiers{};
    if (text.size() != 3) util::LogWarning("Gift tier not correct format");
    else std::ranges::transform(text, tiers.begin(), [](char digit) { return std::clamp(digit - '0', 0, 5); });
    return tiers;
}

// The members of GiftData without which a gift brings nothing.
enum Needs : unsigned { kQuantity = 1, kTower = 2, kXp = 4, kType = 8, kPower = 16, kProduct = 32, kContents = 64 };

// Packs what is filled into bits: a quantity of 3 with a tower gives 1 | 2 = 3. Amounts of zero or
// less count as missing. The tier has no bit, so a kind that reads it must cope with an empty one.
unsigned Given(const GiftData& data) {
    return (data.quantity > 0 ? kQuantity : 0) | (data.xp > 0 ? kXp : 0) | (data.tower.empty() ? 0 : kTower) |
           (data.type.empty() ? 0 : kType) | (data.power.empty() ? 0 : kPower) | (data.product.empty() ? 0 : kProduct) |
           (data.contents.empty() ? 0 : kContents);
}

// Holds a copy of the gift's data, which AddGift may therefore change, but refers to the caller's
// context and loot.
struct Parcel : GiftData {
    player::GameContext& context;
    LootSet& loot;
};

// The add function runs only when every member named in needs is filled; other members may be
// empty. The lambdas capture nothing, which lets them be plain function pointers in a constexpr
// table.
constexpr struct GiftKind {
    std::string_view name;
    unsigned needs;
    void (*add)(Parcel& p);
} kGiftKinds[] = {
    {"VezadoMoney", kQuantity, [](Parcel& p) { p.loot.AddVezadoMoney(p.quantity); }},
    {"KnowledgePoints", kQuantity, [](Parcel& p) { p.loot.AddKnowledgePoints(p.quantity); }},
    {"Trophies", kQuantity, [](Parcel& p) { p.loot.AddTrophies(p.quantity); }},
    {"CollectionEvent", kQuantity, [](Parcel& p) { p.loot.AddCollectionEventItem(p.context, p.quantity); }},
    {"RaceBadge", kType | kQuantity, [](Parcel& p) { p.loot.AddRaceBadges(BadgeOf(p.type), p.quantity); }},
    {"Power", kPower | kQuantity, [](Parcel& p) { p.loot.AddPower(p.power, p.quantity); }},
    {"RandomPower", kType | kQuantity, [](Parcel& p) { p.loot.AddRandomPower(PowerTypeOf(p.type), p.quantity); }},
    {"TowerXP", kTower | kXp, [](Parcel& p) { p.loot.AddTowerXP(p.tower, p.xp); }},
    {"FullTowerUnlock", kTower, [](Parcel& p) { p.loot.AddFullTowerUnlock(p.context, p.tower); }},
    {"InstaVezado", kTower | kQuantity, [](Parcel& p) { p.loot.AddInstaTower(p.tower, TiersOf(p.tier), p.quantity); }},
    {"RandomInstaVezado", kQuantity,
     [](Parcel& p) { p.loot.AddRandomInstaVezado("", util::ParseNumber<int>(p.tier).value(), p.quantity); }},
    {"SmallQuorbs", kQuantity, [](Parcel& p) { p.loot.AddSmallQuorbsMode(); }},
    {"BigQuorbs", kQuantity, [](Parcel& p) { p.loot.AddBigQuorbsMode(); }},
    {"StoreItem", kProduct, [](Parcel& p) { p.loot.AddProduct(p.context, "kavu_" + p.product); }},
    {"RAW", kContents, [](Parcel& p) { LootSet::Deserialize(p.contents, p.loot); }},
};

// An unknown kind is logged and a known one with missing members is passed over silently; in both
// cases the message's other entries still count.
void AddGift(player::GameContext& context, const Gift& gift, LootSet& loot) {
    const GiftKind* kind = std::ranges::find(kGiftKinds, gift.name, &GiftKind::name);
    if (kind == std::end(kGiftKinds)) return util::LogWarning("Unknown gift type: " + gift.name);
    Parcel parcel{gift.value, context, loot};
    // Done before Given looks, so a tower made only of spaces counts as missing.
    std::erase(parcel.tower, ' ');
    // All needed bits must be there: with needs 3 and only a quantity given, 1 & 3 is 1 and
    // nothing is added.
    if ((Given(parcel) & kind->needs) == kind->needs) kind->add(parcel);
}

bool WasReceived(const std::string& id) { return std::ranges::count(Profile().giftsReceived, Text(id)); }

}  // namespace

// Fills message and loot as it goes, so after false they may hold a part of the gift and the
// object should be dropped, as LoadGifts does.
bool GiftMessageModel::Parse(player::GameContext& context, std::string_view json) {
    try {
        const auto read = json::Read<GiftingJson>(json);
        message = read.message;
        for (const Gift& gift : read.currencies.value()) AddGift(context, gift, loot);
        return true;
    } catch (const json::Error& error) {
        util::LogError(std::string("Gifting Deserialize Failed: ") + error.what());
    } catch (const std::exception& error) {
        util::LogError(std::string("Gifting Loot Conversion Failed: ") + error.what());
    }
    return false;
}

Task<> Gifting::LoadGifts() {
    const auto account = Context().player ? CurrentPlayer().ZelkAccount : nullptr;
    if (!account) co_return;
    try {
        const services::PubSubChannelModel inbox = co_await account->PubSub_Read.Call("inbox", 0);
        for (const services::PubSubMessageModel& message : inbox.messages) {
            if (WasReceived(message.Id)) continue;
            GiftMessageModel candidate{message.Id};
            if (candidate.Parse(Context(), message.Payload) && !candidate.loot.empty()) {
                // The converted loot serves only as a test here. Its id stays off the received
                // list, so a later load tries the message again.
                if (candidate.loot.Convert(Context()).empty()) continue;  // it is for an event that does not run now
                // Not marked as received yet; ConfirmGift does that. There is room for one gift,
                // so the messages after it wait for another load.
                gift = std::move(candidate);
                break;
            }
            // Reached by messages that cannot be read or hold no loot, so that they are not parsed
            // again. Nothing is saved at this point.
            Profile().giftsReceived.push_back(message.Id);
        }
    } catch (const std::exception& error) { util::LogError(std::string("Gifting Failed: ") + error.what()); }
}

// If another popup replaces this one, the gift is offered again the next time.
void Gifting::ProcessLoot(Callback completeCallback) {
    // An empty function stands in for a missing one, so the calls below need no test.
    if (!completeCallback) completeCallback = [] {};
    if (!gift) return completeCallback();
    // The message comes from the inbox, so it is escaped to be shown as it is and not read as
    // markup. The gift stays in its member while the popup is open.
    PopupScreen::instance->ShowPopup({.title = GetText("Gift received"),
                                      .body = engine::EscapeRichText(gift->message),
                                      .okCallback = WhileAlive(this, &Gifting::ConfirmGift, completeCallback),
                                      .background = BackGround::Clear,
                                      .abandonedCallback = completeCallback});
}

void Gifting::ConfirmGift(Callback completeCallback) {
    // Emptied first, so a second confirmation finds no gift and applies nothing.
    const std::optional<GiftMessageModel> taken = std::exchange(gift, std::nullopt);
    LootSet loot;
    if (taken && !WasReceived(taken->id)) {
        Profile().giftsReceived.push_back(taken->id);
        // Converted anew, since the context may have changed while the popup was open.
        loot = taken->loot.Convert(Context());
        loot.Apply(Context(), player::LootFrom::gifting);
        // Comes after Apply, so hidden loot is still given and merely left off the screen.
        loot.RemoveHiddenLoot();
        SaveAndSync();
    }
    // Loot is empty when nothing was taken, when the id was already received or when all of it is
    // hidden. No screen opens then, so the callback has to run here.
    if (!loot.empty()) RewardsScreen::Show(loot, std::move(completeCallback));
    else if (completeCallback) completeCallback();
}

}  // namespace app

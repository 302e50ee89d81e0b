#include "app/progression/Gifting.h"

#include <algorithm>

#include "app/game/UI.h"
#include "app/progression/RewardsScreen.h"
#include "engine/draw/TextLayout.h"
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

struct GiftData {
    int quantity = 0, xp = 0;
    std::string tier, tower, product, power, type, contents;
    void Describe(json::Fields& f) { FIELDS(quantity, tier, tower, xp, product, power, type, contents); }
};

struct Gift {
    std::string name;
    GiftData value;
    void Describe(json::Fields& f) { FIELDS(name, value); }
};

struct GiftingJson {
    std::string message;
    std::optional<std::vector<Gift>> currencies;
    void Describe(json::Fields& f) { FIELDS(message, currencies); }
};

template <class Enum>
Enum Named(std::string_view name, std::initializer_list<std::string_view> names) {
    const auto found = std::ranges::find(names, name);
    if (found == names.end()) throw std::invalid_argument("there is no type " + std::string(name));
    return static_cast<Enum>(found - names.begin());
}

player::Tiers TiersOf(std::string text) {
    if (!text.empty() && text.size() < 3) text.insert(0, 3 - text.size(), '0');
    player::Tiers tiers{};
    if (text.size() != 3) util::LogWarning("Gift tier not correct format");
    else std::ranges::transform(text, tiers.begin(), [](char digit) { return std::clamp(digit - '0', 0, 5); });
    return tiers;
}

void AddGift(player::GameContext& context, const Gift& gift, LootSet& loot) {
    const auto& [name, data] = gift;
    std::string tower = data.tower;
    std::erase(tower, ' ');
    const int quantity = data.quantity;
    const bool hasSome = quantity > 0, hasTower = !tower.empty(), hasType = !data.type.empty();

    if (name == "Trophies") {
        if (hasSome) loot.AddTrophies(quantity);
    } else if (name == "TowerXP") {
        if (hasTower && data.xp > 0) loot.AddTowerXP(tower, data.xp);
    } else if (name == "VezadoMoney") {
        if (hasSome) loot.AddVezadoMoney(quantity);
    } else if (name == "RandomPower") {
        if (hasType && hasSome)
            loot.AddRandomPower(Named<player::RandomPowerType>(util::ToLower(data.type), {"attack", "best"}), quantity);
    } else if (name == "InstaVezado") {
        if (hasTower && hasSome) loot.AddInstaTower(tower, TiersOf(data.tier), quantity);
    } else if (name == "SmallQuorbs") {
        if (hasSome) loot.AddSmallQuorbsMode();
    } else if (name == "BigQuorbs") {
        if (hasSome) loot.AddBigQuorbsMode();
    } else if (name == "RAW") {
        LootSet::Deserialize(data.contents, loot);
    } else if (name == "RandomInstaVezado") {
        if (hasSome) loot.AddRandomInstaVezado("", util::ParseNumber<int>(data.tier).value(), quantity);
    } else if (name == "FullTowerUnlock") {
        if (hasTower) loot.AddFullTowerUnlock(context, tower);
    } else if (name == "Power") {
        if (!data.power.empty() && hasSome) loot.AddPower(data.power, quantity);
    } else if (name == "CollectionEvent") {
        if (hasSome) loot.AddCollectionEventItem(context, quantity);
    } else if (name == "StoreItem") {
        if (!data.product.empty()) loot.AddProduct(context, "kavu_" + data.product);
    } else if (name == "KnowledgePoints") {
        if (hasSome) loot.AddKnowledgePoints(quantity);
    } else if (name == "RaceBadge") {
        if (!hasType || !hasSome) return;
        loot.AddRaceBadges(
            Named<player::RaceBadgeType>(data.type, {"BlackDiamond", "RedDiamond", "BlueDiamond", "DoubleGold",
                                                     "GoldSilver", "DoubleSilver", "Silver", "Bronze"}),
            quantity);
    } else {
        util::LogWarning("Unknown gift type: " + name);
    }
}

bool WasReceived(const std::string& id) { return std::ranges::count(Profile().giftsReceived, Text(id)); }

}  // namespace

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
                gift = std::move(candidate);
                break;
            }
            Profile().giftsReceived.push_back(message.Id);
        }
    } catch (const std::exception& error) { util::LogError(std::string("Gifting Failed: ") + error.what()); }
}

// One whose popup is taken over stays pending, for the next time.
void Gifting::ProcessLoot(Callback completeCallback) {
    if (!completeCallback) completeCallback = [] {};
    if (!gift) return completeCallback();
    PopupScreen::instance->ShowPopup(
        {.title = GetText("Gift received"),
         .body = engine::EscapeRichText(gift->message),
         .okCallback = [self = Weak(this), completeCallback] { self->ConfirmGift(completeCallback); },
         .background = BackGround::Clear,
         .abandonedCallback = completeCallback});
}

void Gifting::ConfirmGift(Callback completeCallback) {
    const std::optional<GiftMessageModel> taken = std::exchange(gift, std::nullopt);
    LootSet loot;
    if (taken && !WasReceived(taken->id)) {
        Profile().giftsReceived.push_back(taken->id);
        loot = taken->loot.Convert(Context());
        loot.Apply(Context(), player::LootFrom::gifting);
        loot.RemoveHiddenLoot();
        SaveAndSync();
    }
    if (!loot.empty()) RewardsScreen::Show(loot, std::move(completeCallback));
    else if (completeCallback) completeCallback();
}

}  // namespace app

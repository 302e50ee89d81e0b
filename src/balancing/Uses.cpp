// What the towers of the shop are good for, each path compared with all others of its price.
#include <fmt/core.h>

#include <algorithm>
#include <sstream>

#include "balancing/Checks.h"
#include "balancing/SideBySide.h"
#include "models/game/ShopModels.h"
#include "util/Constants.h"

namespace balancing {
namespace {

constexpr float kSamePrice = 1.1f;
constexpr float kClearlyMore = 1.05f;
// As shares of what the price asks.
constexpr float kLeastThatCounts = 0.05f, kLeastOfASpeciality = 0.25f;

constexpr std::string_view kNames[] = {"crowd", "carrier", "ambush", "afar", "camo",    "lead", "purple", "rounds",
                                       "help",  "h.camo",  "h.lead", "hold", "h.carr.", "cash", "idle"};
static_assert(std::size(kNames) == kUses);

// One path up to one tier, with two tiers of either path beside it, or a base tower.
struct Offer {
    std::string name;
    Text kind;
    bool needsWater = false;
    std::vector<TowerModel*> states;
    float price = 0;
    Profile profile{};
    Profile share{};  // of what the price asks
};

std::vector<Offer> AllOffers(const GameModel& data, const std::vector<Text>& kinds) {
    std::vector<Offer> offers;
    for (const Text kind : kinds) {
        TowerModel& base = *data.GetTower(kind);
        const bool needsWater = !base.IsTowerPlaceableInAreaType(AreaType::land);
        offers.push_back({fmt::format("{}/00", kind.View()), kind, needsWater, {&base}});
        for (int path = 0; path < Constants::pathCount; ++path) {
            for (int tier = 3; tier <= Constants::tierCount; ++tier) {
                Offer offer{fmt::format("{}/{}{}", kind.View(), path + 1, tier), kind, needsWater};
                for (int side = 0; side < Constants::pathCount; ++side) {
                    int tiers[Constants::pathCount] = {};
                    tiers[path] = tier;
                    if (side == path) continue;
                    tiers[side] = 2;
                    offer.states.push_back(data.GetTower(kind, tiers[0], tiers[1], tiers[2]));
                }
                offers.push_back(std::move(offer));
            }
        }
    }
    return offers;
}

void Measure(GameModel& data, std::vector<Offer>& offers, int jobs) {
    std::vector<std::pair<Offer*, TowerModel*>> work;
    for (Offer& offer : offers)
        for (TowerModel* state : offer.states) work.emplace_back(&offer, state);
    const std::vector<std::string> lines = RunSideBySide(static_cast<int>(work.size()), jobs, [&](int i) {
        std::string line;
        for (const float value : MeasureProfile(data, *work[i].second)) line += fmt::format("{} ", value);
        return line;
    });
    for (std::size_t i = 0; i < work.size(); ++i) {
        auto [offer, state] = work[i];
        offer->price = Max(offer->price, WorthOf(data, *state));
        std::istringstream line(lines[i]);
        for (std::size_t use = 0; use < kUses; ++use) {
            float value = 0;
            line >> value;
            offer->profile[use] = Max(offer->profile[use], value);
            offer->share[use] = offer->profile[use] / PlannedUse(data, *state, static_cast<Use>(use));
        }
    }
}

// It costs no more, and can stand wherever the other can.
bool CanReplace(const Offer& rival, const Offer& offer) {
    return rival.price <= kSamePrice * offer.price && (offer.needsWater || !rival.needsWater);
}

bool IsBetterInEverything(const Offer& rival, const Offer& offer) {
    for (std::size_t use = 0; use < kUses; ++use)
        if (offer.share[use] > kLeastThatCounts && rival.profile[use] < kClearlyMore * offer.profile[use]) return false;
    return true;
}

// In what one of its paths does no other kind comes near it.
bool IsBestFor(const std::vector<Offer>& offers, Text kind, std::size_t use) {
    return std::ranges::any_of(offers, [&](const Offer& offer) {
        if (offer.kind != kind || offer.share[use] < kLeastOfASpeciality) return false;
        return std::ranges::none_of(offers, [&](const Offer& rival) {
            return rival.kind != kind && CanReplace(rival, offer) &&
                   kClearlyMore * rival.profile[use] > offer.profile[use];
        });
    });
}

}  // namespace

void Checks::EachHasItsUse(const std::vector<Text>& kinds, int jobs) {
    std::vector<Offer> offers = AllOffers(*data_, kinds);
    Measure(*data_, offers, jobs);

    table_ << fmt::format("{:18} {:>7}", "", "price");
    for (const std::string_view name : kNames) table_ << fmt::format(" {:>7}", name);
    for (const Offer& offer : offers) {
        table_ << fmt::format("\n{:18} {:7.0f}", offer.name, offer.price);
        for (const float value : offer.profile) table_ << fmt::format(" {:7.{}f}", value, value < 10 ? 2 : 0);
        for (const Offer& rival : offers) {
            if (&rival == &offer || !CanReplace(rival, offer) || !IsBetterInEverything(rival, offer)) continue;
            table_ << Flag("uses", offer.name, fmt::format("{} does all of it better", rival.name));
            break;
        }
    }
    table_ << '\n';

    for (const Text kind : kinds) {
        std::string best;
        for (std::size_t use = 0; use < kUses; ++use)
            if (IsBestFor(offers, kind, use)) best += fmt::format(" {}", kNames[use]);
        table_ << fmt::format("{:18} for its price the best for{}\n", kind.View(), best);
        if (best.empty())
            table_ << Flag("uses", std::string(kind.View()), "for its price it is the best for nothing") << '\n';
    }
}

}  // namespace balancing

// What the towers of the shop are good for, each path compared with all others of its price.
#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <sstream>

#include "authoring/GraphText.h"
#include "balancing/Checks.h"
#include "balancing/SideBySide.h"
#include "models/game/ShopModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "util/BuildCache.h"
#include "util/Constants.h"
#include "util/Files.h"

namespace balancing {
namespace {

// Measures what towers do for their price and flags those that others outdo. AllOffers lists the
// base tower and the upgraded paths of the given kinds, and Measure must fill in price, profile
// and share before anything is compared. EachHasItsUse then makes two passes: the first looks for
// an offer that some rival, even of its own kind, beats in all that counts; the second asks
// whether a kind is still best at anything beside the other kinds. Findings that have a rival go
// through FlagUse, which picks the side that has to change.
constexpr float kSamePrice = 1.1f;
// Used in both directions: a rival must do at least 1.05 times as much to be better, and a kind
// must do 1.05 times as much as its strongest rival to be best.
constexpr float kClearlyMore = 1.05f;
// As shares of what the price asks.
constexpr float kLeastThatCounts = 0.05f, kLeastOfASpeciality = 0.25f;

// Looked up with the same index as Offer::profile, so the order has to follow Use; the assertion
// below checks only the number of names.
constexpr std::string_view kNames[] = {"crowd", "carrier", "ambush", "afar", "camo",    "lead", "purple", "rounds",
                                       "help",  "h.camo",  "h.lead", "hold", "h.carr.", "cash", "idle"};
static_assert(std::size(kNames) == kUses);

// One path up to one tier, with two tiers of either path beside it, or a base tower.
struct Offer {
    std::string name;
    Text kind;
    bool needsWater = false;
    // Points into the game model, which has to outlive the offers.
    std::vector<TowerModel*> states;
    float price = 0;
    // The highest value for each use over all states, so two uses may owe their values to
    // different states.
    Profile profile{};
    Profile share{};  // of what the price asks
};

std::vector<Offer> AllOffers(const GameModel& data, const std::vector<Text>& kinds) {
    std::vector<Offer> offers;
    for (const Text kind : kinds) {
        TowerModel& base = *data.GetTower(kind);
        // Asked of the base tower only and taken over for its upgraded paths.
        const bool needsWater = !base.IsTowerPlaceableInAreaType(AreaType::land);
        offers.push_back({fmt::format("{}/00", kind.View()), kind, needsWater, {&base}});
        for (int path = 0; path < Constants::pathCount; ++path) {
            for (int tier = 3; tier <= Constants::tierCount; ++tier) {
                Offer offer{fmt::format("{}/{}{}", kind.View(), path + 1, tier), kind, needsWater};
                // With three paths, path 0 at tier 4 is named "kind/14" and gets the states 4-2-0
                // and 4-0-2.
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

std::string TextOf(const Object& part) {
    std::ostringstream text;
    authoring::Dump(part, "", text);
    return text.str();
}

// All that a measure depends on beside the state: the rules, the units and rounds, and who stands beside it.
std::string Surroundings(const GameModel& data) {
    // On Linux this is the running program itself, so a build with other rules gives another
    // fingerprint and old measures are not taken for new ones.
    std::string text = util::ReadText("/proc/self/exe");
    for (const QuorbModel* unit : data.quorbs) text += TextOf(*unit);
    for (const RoundSetModel* rounds : data.roundSets) text += TextOf(*rounds);
    // A tower that comes to influence the measuring has to be added here, or a change to it would
    // leave the cache key as it was.
    for (const char* neighbour : {"DartVezado", "BombShooter", "ShinobiVezado", "MelonFarm"})
        for (const TowerModel* state : StatesOf(data, neighbour)) text += TextOf(*state);
    return util::Fingerprint(text);
}

void Measure(GameModel& data, std::vector<Offer>& offers, int jobs, const util::BuildCache* known) {
    // Holds pointers into `offers`, which must not grow until the results are merged below.
    std::vector<std::pair<Offer*, TowerModel*>> work;
    for (Offer& offer : offers)
        for (TowerModel* state : offer.states) work.emplace_back(&offer, state);
    const std::string surroundings = known ? Surroundings(data) : "";
    const std::vector<std::string> lines = RunSideBySide(static_cast<int>(work.size()), jobs, [&](int i) {
        TowerModel& state = *work[i].second;
        const auto measure = [&] {
            std::string line;
            // fmt writes the shortest text that reads back as the same float, so nothing is lost
            // on the way through text.
            for (const float value : MeasureProfile(data, state)) line += fmt::format("{} ", value);
            return line;
        };
        if (!known) return measure();
        // The key joins the surroundings with the whole state, so a change to either asks for a
        // new measure.
        return util::ReadText(known->Get(surroundings + TextOf(state), [&] {
            const std::string line = measure();
            return util::Bytes(line.begin(), line.end());
        }));
    });
    // The jobs only return text, and the offers are written here, one after the other; line i
    // belongs to work[i].
    for (std::size_t i = 0; i < work.size(); ++i) {
        auto [offer, state] = work[i];
        // The dearest state sets the price of the whole offer.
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
    // For an offer at 1000 a rival may cost up to about 1100. One that needs water can replace
    // only another that needs it.
    return rival.price <= kSamePrice * offer.price && (offer.needsWater || !rival.needsWater);
}

bool IsBetterInEverything(const Offer& rival, const Offer& offer) {
    // Against 40 the rival needs 42. Uses with a share of 0.05 or less are passed over, so an
    // offer without any that counts is beaten by whatever can replace it.
    for (std::size_t use = 0; use < kUses; ++use)
        if (offer.share[use] > kLeastThatCounts && rival.profile[use] < kClearlyMore * offer.profile[use]) return false;
    return true;
}

// How much more the rival does of this.
float Lead(const Offer& rival, const Offer& offer, std::size_t use) {
    // 30 against 20 gives 0.5, and 15 against 20 gives -0.25. The offer's own value must not be
    // zero, which is why callers look at its share first.
    return rival.profile[use] / offer.profile[use] - 1;
}

// Of all that an offer is good for, where the rival leads least.
std::size_t NearestUse(const Offer& rival, const Offer& offer) {
    // kUses stands for "none yet" and is returned if no use counts. The test for it below comes
    // before Lead, which would otherwise read past the profile.
    std::size_t nearest = kUses;
    for (std::size_t use = 0; use < kUses; ++use)
        if (offer.share[use] > kLeastThatCounts &&
            (nearest == kUses || Lead(rival, offer, use) < Lead(rival, offer, nearest)))
            nearest = use;
    return nearest;
}

struct Rivalry {
    const Offer *offer = nullptr, *rival = nullptr;  // no rival: no other kind can replace it
    std::size_t use = 0;
    float lead = std::numeric_limits<float>::max();
};

// With which path a kind is best at this beside the others, and who is its strongest rival there.
Rivalry BestOf(const std::vector<Offer>& offers, Text kind, std::size_t use, Text without = nullptr) {
    // The largest lead among the rivals is taken for each offer, then the offer where that is
    // smallest. If A's rivals lead by 0.3 and 0.1 and B's only one by -0.2, B is chosen with -0.2.
    Rivalry best;
    for (const Offer& offer : offers) {
        if (offer.kind != kind || offer.share[use] < kLeastOfASpeciality) continue;
        // -1 is the lead of a rival that does nothing, so such a one is never named, and an offer
        // without rivals counts as best.
        Rivalry here{&offer, nullptr, use, -1};
        for (const Offer& rival : offers)
            if (rival.kind != kind && rival.kind != without && CanReplace(rival, offer) &&
                Lead(rival, offer, use) > here.lead)
                here.rival = &rival, here.lead = Lead(rival, offer, use);
        if (here.lead < best.lead) best = here;
    }
    return best;
}

// A lead of -0.05 gives 0.9975 and passes, -0.04 gives 1.008 and does not. The default lead of a
// Rivalry without an offer fails too.
bool IsBest(const Rivalry& rivalry) { return kClearlyMore * (1 + rivalry.lead) <= 1; }

}  // namespace

// One of two has to change: that which was asked about, else that whose document is newer.
std::string Checks::FlagUse(const std::string& subject, const std::string& what, const Rival& better,
                            const Rival& worse, std::string_view use, const std::vector<Text>& asked) {
    // Unlike in EachHasItsUse, an empty list means here that nobody was asked about, so the age of
    // the documents decides.
    const auto isAsked = [&](const Rival& one) { return std::ranges::count(asked, one.kind) > 0; };
    const bool isBetterAtFault =
        isAsked(better) != isAsked(worse) ? isAsked(better) : origins_.IsNewer(better.kind, worse.kind);
    const Rival &changed = isBetterAtFault ? better : worse, &other = isBetterAtFault ? worse : better;
    // Tells where the side that is not to change can be found. A place that ends in ": " is cut by
    // these two characters and put in brackets.
    std::string place = origins_.PlaceOf(OriginOf(other.name));
    if (place.ends_with(": ")) place = fmt::format(" ({} is at {})", other.name, place.substr(0, place.size() - 2));
    return Flag("uses", subject,
                fmt::format("{}: make {} {} at {}, or {}{}", what, changed.name, isBetterAtFault ? "weaker" : "better",
                            use, isBetterAtFault ? "dearer" : "cheaper", place),
                OriginOf(changed.name));
}

void Checks::EachHasItsUse(const std::vector<Text>& kinds, int jobs, const std::vector<Text>& asked,
                           const util::BuildCache* known) {
    // Kinds that were not asked about are measured as well, since they are rivals to those that
    // were.
    std::vector<Offer> offers = AllOffers(*data_, kinds);
    Measure(*data_, offers, jobs, known);
    const auto isAsked = [&](Text kind) { return asked.empty() || std::ranges::count(asked, kind) > 0; };
    const auto percent = [](float lead) { return std::round(100 * lead); };

    table_ << fmt::format("{:18} {:>7}", "", "price");
    for (const std::string_view name : kNames) table_ << fmt::format(" {:>7}", name);
    for (const Offer& offer : offers) {
        std::string row = fmt::format("\n{:18} {:7.0f}", offer.name, offer.price);
        for (const float value : offer.profile) row += fmt::format(" {:7.{}f}", value, value < 10 ? 2 : 0);
        if (isAsked(offer.kind)) table_ << row;
        for (const Offer& rival : offers) {
            // One of the two must have been asked about, so an offer whose row is not printed can
            // still lead to a flag.
            if (&rival == &offer || !(isAsked(offer.kind) || isAsked(rival.kind)) || !CanReplace(rival, offer) ||
                !IsBetterInEverything(rival, offer))
                continue;
            const std::size_t use = NearestUse(rival, offer);
            std::string what = fmt::format("{} does all of it better", rival.name);
            if (use < kUses)
                what += fmt::format(", at least by {:.0f} % ({})", percent(Lead(rival, offer, use)), kNames[use]);
            const std::string mark = FlagUse(offer.name, what, {rival.name, rival.kind}, {offer.name, offer.kind},
                                             use < kUses ? kNames[use] : "something", asked);
            if (isAsked(offer.kind)) table_ << mark;
            // One flag for an offer is enough: the first rival in the order of the list.
            break;
        }
    }
    table_ << '\n';

    for (const Text kind : kinds) {
        std::string best;
        Rivalry nearest;
        bool isTaken = false;
        for (std::size_t use = 0; use < kUses; ++use) {
            const Rivalry here = BestOf(offers, kind, use);
            if (!here.offer) continue;
            if (IsBest(here)) best += fmt::format(" {}", kNames[use]);
            if (!here.rival) continue;
            // Rather what a single other kind has taken from it. Others than those asked about are only told of that.
            const bool isTakenHere = IsBest(BestOf(offers, kind, use, here.rival->kind));
            if (!isAsked(kind) && !(isTakenHere && isAsked(here.rival->kind))) continue;
            // A use taken by a single kind goes before the others, and among equals the smaller
            // lead wins: taken at 0.4 is preferred to not taken at 0.1.
            if (isTakenHere < isTaken || (isTakenHere == isTaken && here.lead >= nearest.lead)) continue;
            nearest = here;
            isTaken = isTakenHere;
        }
        if (isAsked(kind)) table_ << fmt::format("{:18} for its price the best for{}\n", kind.View(), best);
        if (!best.empty() || (!isAsked(kind) && !nearest.rival)) continue;
        const std::string subject(kind.View());
        std::string what = "for its price it is the best for nothing", mark;
        if (nearest.rival) {
            const auto& [offer, rival, use, lead] = nearest;
            // As nothing was best, the lead is above about -0.048 here, so zero and the small
            // negative leads are told as "as much as".
            what += lead > 0 ? fmt::format("; at {} {} does {:.0f} % more than {}", kNames[use], rival->name,
                                           percent(lead), offer->name)
                             : fmt::format("; at {} {} does as much as {}", kNames[use], rival->name, offer->name);
            mark = FlagUse(subject, what, {rival->name, rival->kind}, {offer->name, kind}, kNames[use], asked);
        } else {
            mark = Flag("uses", subject, what);
        }
        if (isAsked(kind)) table_ << mark << '\n';
    }
}

}  // namespace balancing

/*
 * Adds up what matches report into the statistics of a profile, and converts the record of the
 * oldest profiles into the present one. For the present record, a single table of counters drives
 * both Combine and Describe, so a counter's key, its place in the file and its way of merging are
 * set in one line. The maps are handled by templates that both records share. PopulateFromOld goes
 * by way of JSON: it writes the old record, turns its flags into numbers and reads the result into
 * the new record.
 */
#include "player/profile/Statistics.h"

#include <algorithm>

#include "json/Json.h"
#include "util/Numbers.h"

namespace player {
namespace {

using New = models::RivazozuzOzuDuzo;
using Old = AnalyticsProfileInfo;

// What both records have, under the same keys.
template <class Record>
void DescribeMaps(json::Fields& f, Record& record) {
    f.Key("heroesPlacedByName", record.heroesPlacedByName);
    f.Key("upgradesPurchasedByTier", record.upgradesPurchasedByTier);
    f.Key("heroUpgradesPurchasedByTier", record.heroUpgradesPurchasedByTier);
    f.Key("abilitiesActivatedByName", record.abilitiesActivatedByName);
    f.Key("heroLevelsByName", record.heroLevelsByName);
    f.Key("heroWonCount", record.heroWonCount);
    f.Key("powerHistory", record.powerHistory);
    f.Key("vezadoTypeWins", record.vezadoTypeWins);
}

void Increase(double& total, double amount) { total += amount; }
// Whole numbers stop at the limit of int instead of overflowing. AddEntries picks the overload by
// the value type of the map.
void Increase(int& total, int amount) { total = util::SaturatingAdd(total, amount); }

template <class Map>
void AddEntries(Map& totals, const Map& amounts) {
    // A key that the totals lack starts from 0, so adding {a: 2} to {b: 1} gives both.
    for (const auto& [key, amount] : amounts) Increase(totals[key], amount);
}

template <class Record>
void CombineMaps(Record& record, const Record& other) {
    AddEntries(record.upgradesPurchasedByTier, other.upgradesPurchasedByTier);
    AddEntries(record.heroUpgradesPurchasedByTier, other.heroUpgradesPurchasedByTier);
    AddEntries(record.abilitiesActivatedByName, other.abilitiesActivatedByName);
    AddEntries(record.heroesPlacedByName, other.heroesPlacedByName);
    // A level is a state and not an amount, so the other record's value replaces the own one: 20
    // followed by 12 gives 12, not 32.
    for (const auto& [hero, level] : other.heroLevelsByName) record.heroLevelsByName[hero] = level;
    AddEntries(record.heroWonCount, other.heroWonCount);
    AddEntries(record.vezadoTypeWins, other.vezadoTypeWins);
}

// An entry may be present with 0, which does not count: wins of 3, 0 and 1 give 2.
template <class Map>
int CountPositive(const Map& map) {
    return static_cast<int>(std::ranges::count_if(map, [](const auto& entry) { return entry.value > 0; }));
}

// How Combine treats a counter: sum it, set it to 1 if either side is not 0, take the larger
// value, or leave it alone.
enum class Merge { Added, Either, Larger, Not };
struct Counter {
    const char* key;
    double New::* member;
    Merge merge;
};

// In the order of the file.
#define COUNTER(name, merge) {#name, &New::name, Merge::merge}
// The macro makes the member's name the key, so renaming a member changes the file format. A
// counter missing from this table would be neither saved nor combined.
constexpr Counter kCounters[] = {
    COUNTER(gameID, Not),
    COUNTER(quorbsPopped, Added),
    COUNTER(rozusPopped, Added),
    COUNTER(rirsPopped, Added),
    COUNTER(vizisPopped, Added),
    COUNTER(zozsPopped, Added),
    COUNTER(badsPopped, Added),
    COUNTER(fortifiedPopped, Added),
    COUNTER(purplesPopped, Added),
    COUNTER(camosPopped, Added),
    COUNTER(ceramicsPopped, Added),
    COUNTER(regrowPopped, Added),
    COUNTER(leadPopped, Added),
    COUNTER(coopCashRecieved, Added),
    COUNTER(coopCashSent, Added),
    COUNTER(totalTowersPlaced, Added),
    COUNTER(totalTowersSold, Added),
    COUNTER(totalPowersActivated, Added),
    COUNTER(totalUpgradesPurchased, Added),
    COUNTER(totalAbilitiesActivated, Added),
    COUNTER(timesHeroPlaced, Added),
    COUNTER(timesHeroSold, Added),
    COUNTER(timesGameRestarted, Not),
    COUNTER(thirdLevelHeroAbilityUsed, Either),
    COUNTER(tenthLevelHeroAbilityUsed, Either),
    COUNTER(reportedFirstSession, Not),
    COUNTER(reportedFirstPurchase, Not),
    COUNTER(vezadoMoneyEarned, Added),
    COUNTER(cashEarned, Added),
    COUNTER(ecoEarned, Not),
    COUNTER(instaVezadosUsed, Added),
    COUNTER(quorbsLeaked, Added),
    COUNTER(coopMaxHeroesPlacedOnScreen, Larger),
    COUNTER(coopQuorbsPopped, Not),
    COUNTER(coopPowersUsed, Not),
    COUNTER(coopInstaVezadosUsed, Not),
    COUNTER(coopCashGiven, Not),
    COUNTER(coopMapsBeaten, Not),
    COUNTER(coop2PlayerMapsBeaten, Not),
    COUNTER(coop3PlayerMapsBeaten, Not),
    COUNTER(coop4PlayerMapsBeaten, Not),
    COUNTER(quorbPopsOnPeninsula, Added),
    COUNTER(quorbPopsMasterVizurodor, Added),
    COUNTER(quorbsRevealedByShimmer, Added),
    COUNTER(tetrimino, Either),
    COUNTER(allForOne, Either),
    COUNTER(masterOfLife, Either),
    COUNTER(rainbowQuorbsPoppedWithMagic, Added),
};
#undef COUNTER

}  // namespace

// The new record is built from the current values before it is assigned, so the named members
// survive; the others go back to their start values, and the maps other than powerHistory become
// empty.
void AnalyticsProfileInfo::Default() {
    *this = {.powerHistory = powerHistory,
             .gameID = gameID,
             .ceramicsPopped = ceramicsPopped,
             .regrowPopped = regrowPopped,
             .leadPopped = leadPopped,
             .coopCashRecieved = coopCashRecieved,
             .coopCashSent = coopCashSent};
}

void AnalyticsProfileInfo::Combine(const AnalyticsProfileInfo& other) {
    // The counters that Default keeps, such as ceramicsPopped and coopCashSent, are left out of
    // this sum.
    for (int Old::* counter :
         {&Old::quorbsPopped, &Old::rozusPopped, &Old::rirsPopped, &Old::vizisPopped, &Old::zozsPopped,
          &Old::badsPopped, &Old::fortifiedPopped, &Old::purplesPopped, &Old::camosPopped, &Old::totalTowersPlaced,
          &Old::totalPowersActivated, &Old::totalTowersSold, &Old::totalUpgradesPurchased,
          &Old::totalAbilitiesActivated, &Old::timesHeroPlaced, &Old::timesHeroSold}) {
        Increase(this->*counter, other.*counter);
    }
    thirdLevelHeroAbilityUsed = other.thirdLevelHeroAbilityUsed;
    tenthLevelHeroAbilityUsed = other.tenthLevelHeroAbilityUsed;
    CombineMaps(*this, other);
}

int AnalyticsProfileInfo::GetGamesWonWithDifferentHeroes() const { return CountPositive(heroWonCount); }

void AnalyticsProfileInfo::Describe(json::Fields& f) {
    DescribeMaps(f, *this);
    FIELDS(gameID, quorbsPopped, rozusPopped, rirsPopped, vizisPopped, zozsPopped, badsPopped, fortifiedPopped,
           purplesPopped, camosPopped, ceramicsPopped, regrowPopped, leadPopped, coopCashRecieved, coopCashSent,
           totalTowersPlaced, totalTowersSold, totalPowersActivated, totalUpgradesPurchased, totalAbilitiesActivated,
           timesHeroPlaced, timesHeroSold, timesGameRestarted, thirdLevelHeroAbilityUsed, tenthLevelHeroAbilityUsed,
           reportedFirstSession, reportedFirstPurchase);
}

void ProfileStatistics::Combine(const RivazozuzOzuDuzo& other, bool coopSelected) {
    for (const Counter& counter : kCounters) {
        double& own = this->*counter.member;
        const double others = other.*counter.member;
        if (counter.merge == Merge::Added) own += others;
        // These counters serve as flags in a double: 0 and 3 give 1, and the result stays 1 from
        // then on.
        if (counter.merge == Merge::Either) own = own != 0 || others != 0;
        if (counter.merge == Merge::Larger) own = std::max(own, others);
    }
    // Counted on top of the totals: 500 quorbs popped in a coop match raise both quorbsPopped and
    // coopQuorbsPopped by 500. The loop above skips these three coop counters, which the table
    // marks as Not.
    if (coopSelected) {
        coopQuorbsPopped += other.quorbsPopped;
        coopPowersUsed += other.totalPowersActivated;
        coopInstaVezadosUsed += other.instaVezadosUsed;
    }
    // The type has to be spelled out, because the two arguments have different types and the
    // template could not deduce one for both.
    CombineMaps<New>(*this, other);
}

// The old record's keys are the first of the new one's, so it reads as a new one once its flags are numbers.
void ProfileStatistics::PopulateFromOld(const AnalyticsProfileInfo& old) {
    const json::Value stored = json::ToValue(old);
    json::Value numbers;
    // The old record stores flags as true or false, where the new one has doubles: true becomes 1,
    // and other values pass unchanged.
    for (const auto& [key, value] : stored.Members()) numbers.Append(key, value.IsBool() ? int{value.AsBool()} : value);
    *this = {{.ecoEarned = ecoEarned, .coopCashGiven = coopCashGiven}};
    // ecoEarned and coopCashGiven have no key in the old record, which is why the assignment
    // before this carries them over by hand.
    json::PopulateFrom(numbers, *this);
}

// Keeps a different set than the old record's Default: here ceramicsPopped and its like start
// again at 0, too. The inner braces fill the base, where the members are declared.
void ProfileStatistics::Default() {
    *this = {{.powerHistory = powerHistory, .gameID = gameID, .ecoEarned = ecoEarned, .coopCashGiven = coopCashGiven}};
}

int ProfileStatistics::GetGamesWonWithDifferentHeroes() const { return CountPositive(heroWonCount); }

void ProfileStatistics::Describe(json::Fields& f) {
    DescribeMaps(f, *this);
    // The maps come first and the counters after them, as in the old record.
    for (const Counter& counter : kCounters) f.Key(counter.key, this->*counter.member);
}

}  // namespace player

/*
 * Walks through a saved match before it is restored and throws SaveError at the first thing that
 * is out of bounds; it changes nothing. CheckSaveData tests the top members itself and hands each
 * entry of a list to a checker of its own. Every checker gets a Place, which links back to the one
 * around it, so a refusal can spell out the whole path. The bounds agree with what restoring
 * relies on, such as saved ids that are unique and not negative.
 */
#include "bridge/save/SaveCheck.h"

#include <fmt/format.h>

#include "bridge/save/SavedDefinitions.h"
#include "bridge/save/TowerKeys.h"
#include "models/abilities/AbilityModel.h"
#include "models/towers/TowerModel.h"
#include "player/MapSaveDataModel.h"
#include "util/OrderedSet.h"
#include "util/TextFormat.h"

namespace bridge {

using namespace models;
using namespace player;

namespace {

constexpr double kMostRounds = 100'000;
constexpr double kMostTiers = 100;  // a hero's levels count as tiers
constexpr double kMostCharges = 1'000'000'000;
constexpr double kMostLives = 1'000'000'000;
// Fits into a float, whose largest value is about 3.4e38, so infinity is refused.
constexpr double kMostOfAnything = 1e38;
constexpr std::size_t kMostTowers = 5'000;
constexpr std::size_t kMostShots = 50'000;
constexpr std::size_t kMostEntries = 1'000;  // of every other list

// A place in the record. Its name is only put together when something is wrong there.
class Place {
public:
    // The record itself: it has no outer place, and its path is empty.
    Place() = default;
    // Keeps a pointer and a view, not copies. Both the outer place and the name must outlive this
    // one, which holds for places made on the way down and used only during the call.
    Place(const Place& outer, std::string_view name, int index = kNoIndex)
        : outer_(&outer), name_(name), index_(index) {}

    [[noreturn]] void Refuse(std::string_view member, const std::string& why) const {
        throw SaveError(fmt::format("{}{}: {}", Path(), member, why));
    }
    // Both bounds are allowed. NaN fails both comparisons and so ends in Refuse.
    void Within(std::string_view member, double value, double lowest, double highest) const {
        if (value >= lowest && value <= highest) return;
        Refuse(member, fmt::format("{} is not from {} to {}", value, ToGeneral(lowest), ToGeneral(highest)));
    }
    // Exactly `most` entries still pass.
    void AtMost(std::string_view member, std::size_t count, std::size_t most) const {
        if (count > most) Refuse(member, fmt::format("{} entries are more than {}", count, most));
    }
    void Position(const Vector3& position) const {
        for (const float coordinate : {position.x, position.y, position.z})
            Within("position", coordinate, -kFarthestSavedPlace, kFarthestSavedPlace);
    }
    // For a key with one whole number from 0 up, the reason begins "expected 1 whole number from 0
    // to".
    [[noreturn]] void RefuseKey(Text key, const NumberFormat& format) const {
        Refuse(fmt::format("metaData[\"{}\"]", key.View()), "expected " + format.Describe());
    }

private:
    // Far from any usual index, as the players are named by their key in the record and not by a
    // position counted from 0.
    static constexpr int kNoIndex = INT32_MIN;
    // Built from the outermost place inwards, with a dot after each: free tower 2 of player 1
    // gives "players[1].freeTowers[2].", and Refuse puts "charges" behind it.
    std::string Path() const {
        if (!outer_) return "";
        if (index_ == kNoIndex) return fmt::format("{}{}.", outer_->Path(), name_);
        return fmt::format("{}{}[{}].", outer_->Path(), name_, index_);
    }

    const Place* outer_ = nullptr;
    std::string_view name_;
    int index_ = kNoIndex;
};

template <class T, class Check>
void CheckEach(const Place& outer, std::string_view name, const std::vector<T>& list, std::size_t most, Check check) {
    // The length comes first, so an overlong list is refused before any entry is looked at.
    outer.AtMost(name, list.size(), most);
    // The Place lives only as long as this call, so `check` must not keep it.
    for (int i = 0; i < std::ssize(list); ++i) check(Place(outer, name, i), list[i]);
}

// Older records have these members at their top.
template <class Player>
void CheckPossessions(const Place& place, const Player& player) {
    // Cash may be negative, unlike the charges below.
    place.Within("cash", player.cash, -kMostOfAnything, kMostOfAnything);
    CheckEach(place, "freeTowers", player.freeTowers, kMostEntries,
              [](const Place& at, const FreeTowerSaveDataModel& free) {
                  at.Within("charges", free.charges, 0, kMostCharges);
              });
    CheckEach(place, "towerDiscounts", player.towerDiscounts, kMostEntries,
              [](const Place& at, const TowerDiscountSaveDataModel& discount) {
                  at.Within("charges", discount.charges, 0, kMostCharges);
                  at.Within("multiplier", discount.multiplier, -kMostSavedAmount, kMostSavedAmount);
                  at.Within("subtraction", discount.subtraction, -kMostSavedAmount, kMostSavedAmount);
                  at.AtMost("towers", discount.towers.size(), kMostEntries);
              });
}

// Compares with the display name, since that is what a tower's cooldown keys go by. Without a
// definition the answer is no, so such a key is not refused for a tower that restoring leaves out
// anyway.
bool HasAbility(const TowerModel* tower, Text displayName) {
    if (!tower) return false;
    for (const AbilityModel& ability : tower->GetDescendants<AbilityModel>())
        if (ability.displayName == displayName) return true;
    return false;
}

void CheckTower(const Place& place, const TowerSaveDataModel& tower, SavedDefinitions& definitions) {
    // Negative ids are refused because Find takes them for no tower at all.
    place.Within("IdLastSave", tower.IdLastSave, 0, kMostSavedCount);
    place.Within("worth", tower.worth, 0, kMostSavedAmount);
    place.Within("heroXpInCurrentLevel", tower.heroXpInCurrentLevel, 0, kMostSavedAmount);
    place.Within("createdAt", tower.createdAt, 0, kMostSavedCount);
    // -1 is allowed here: it marks a missing time, which CreateSavedTower skips.
    place.Within("createdAtRoundTime", tower.createdAtRoundTime, -1, kMostSavedCount);
    place.Within("pathOneTier", tower.pathOneTier, 0, kMostTiers);
    place.Within("pathTwoTier", tower.pathTwoTier, 0, kMostTiers);
    place.Within("pathThreeTier", tower.pathThreeTier, 0, kMostTiers);
    // The tower has its saved id by the time its parent is looked up, so it would find itself and
    // become its own parent.
    if (tower.parentTowerId == tower.IdLastSave) place.Refuse("parentTowerId", "a tower cannot have made itself");
    place.Position(tower.position);
    place.AtMost("metaData", tower.metaData.Count(), kMostEntries);
    for (const auto& [key, text] : tower.metaData) {
        const NumberFormat* format = FormatOfTowerKey(key);
        if (format && !format->Read(text)) place.RefuseKey(key, *format);
        // A key without a fixed format matters only if it names an ability of this tower; then its
        // text must be a cooldown. Text that reads as one passes at once, which spares the search
        // through the definition. Other unknown keys are let through.
        if (!format && !kCooldownFormat.Read(text) && HasAbility(definitions.Of(tower), key))
            place.RefuseKey(key, kCooldownFormat);
    }
}

// The behaviours of a shot read its keys by themselves.
void CheckShot(const Place& place, const ProjectileSaveDataModel& shot) {
    // Lowest, highest and whether it must be whole. The counts stay at their default of 1, so each
    // key holds exactly one number: for "roundsLeft", "12" passes, while "12.5" and "12,13" do
    // not.
    static constexpr std::pair<const char*, NumberFormat> kKeys[] = {
        {"createdAt", {0, kMostSavedCount, true}},
        {"roundsLeft", {-kMostSavedCount, kMostSavedCount, true}},
        {"lifespanFrames", {INT32_MIN, INT32_MAX, true}},
        {"CashMinimum", {-kMostSavedAmount, kMostSavedAmount}},
        {"CashMaximum", {-kMostSavedAmount, kMostSavedAmount}},
        {"Collected", {0, kMostSavedAmount}},
        {"CashCollected", {0, kMostSavedAmount}},
    };
    place.Within("pierce", shot.pierce, -kMostOfAnything, kMostOfAnything);
    place.Position(shot.position);
    place.AtMost("metaData", shot.metaData.Count(), kMostEntries);
    // A key that is absent is fine, and keys outside the table are not looked at.
    for (const auto& [key, format] : kKeys) {
        const std::string* text = shot.metaData.Find(key);
        if (text && !format.Read(*text)) place.RefuseKey(key, format);
    }
}

// Neither number may be negative. A refusal here reads like "gizmoSaveData[0].data[1].int1".
void CheckGizmo(const Place& place, const MapGizmoSaveData& gizmo) {
    static constexpr double kMostUses = 100'000;
    CheckEach(place, "data", gizmo.data, kMostEntries, [](const Place& at, const MapGizmoBehaviorSaveData& data) {
        at.Within("int1", data.int1, 0, kMostUses);
        at.Within("int2", data.int2, 0, kMostSavedCount);
    });
}

}  // namespace

void CheckSaveData(const MapSaveDataModel& record, const GameModel& game) {
    const Place top;
    // At least 1, because Restore passes on the round less one.
    top.Within("round", record.round, 1, kMostRounds);
    top.Within("timeStep", record.timeStep, 0, kMostSavedCount);
    top.Within("roundTimeStep", record.roundTimeStep, 0, kMostSavedCount);
    top.Within("health", record.health, 0, kMostLives);
    top.Within("shield", record.shield, 0, kMostLives);
    top.Within("eventInt1", record.eventInt1, 0, kMostCharges);
    top.Within("thriving", record.thriving, 0, kMostEntries);

    // The record's own members are checked whatever its version, and the players' further down by
    // the same rules.
    CheckPossessions(top, record);
    // Only a current record must have players, as older ones keep these members at the top.
    // Restoring for a player alone falls back on the first entry, so there has to be one.
    if (record.version >= MapSaveDataModel::kVersion && record.players.IsEmpty())
        top.Refuse("players", "there is none");
    for (const auto& [index, player] : record.players) CheckPossessions(Place(top, "players", index), player);

    top.AtMost("imfLoanAmounts", record.imfLoanAmounts.Count(), kMostEntries);
    for (const auto& [rate, amount] : record.imfLoanAmounts) {
        // The rate is a share from 0 to 1. The amount may be negative. Both are reported under the
        // same name.
        top.Within("imfLoanAmounts", rate, 0, 1);
        top.Within("imfLoanAmounts", amount, -kMostSavedAmount, kMostSavedAmount);
    }

    // One for all towers, so that each check uses the same lookup.
    SavedDefinitions definitions(game);
    OrderedSet<int> ids;
    CheckEach(top, "placedTowers", record.placedTowers, kMostTowers,
              [&](const Place& place, const TowerSaveDataModel& tower) {
                  CheckTower(place, tower, definitions);
                  // Parents, shooters and ties find a tower by its saved id, so two with the same
                  // id could not be told apart. The second one is refused.
                  if (!ids.Add(tower.IdLastSave)) place.Refuse("IdLastSave", "another tower has it too");
              });
    // The shooter's id is not checked, because a shot whose tower is not found is restored without
    // one.
    CheckEach(top, "placedProjectiles", record.placedProjectiles, kMostShots, CheckShot);
    CheckEach(top, "gizmoSaveData", record.gizmoSaveData, kMostEntries, CheckGizmo);
    // Only the number of names counts here; Restore skips heroes that the game data lacks.
    top.AtMost("risenHeroes", record.risenHeroes.size(), kMostEntries);
    top.AtMost("activeRemoveablesByName", record.activeRemoveablesByName.size(), kMostEntries);
}

}  // namespace bridge

/*
 * Keeps the state of a tower that its definition can't supply as text under named keys, and brings
 * it back. One table ties each key to a number format, a writer and mostly a reader. Writing runs
 * through the whole table; reading takes the rows of one stage at a time, so the caller has to go
 * through the stages in their order. Writers question the tower's handle and pass their numbers
 * through a Writer, which skips what the format won't write. Readers get an Entry, which is false
 * when the text is absent or can't be read, and act on the simulated tower.
 */
#include "bridge/save/TowerKeys.h"

#include <algorithm>

#include "bridge/VistaToSimulation.h"
#include "models/game/GameModel.h"
#include "simulation/abilities/AttackSwitching.h"
#include "simulation/abilities/Economy.h"
#include "simulation/abilities/Overclock.h"
#include "simulation/abilities/TechBotLink.h"
#include "simulation/attacks/AirMovements.h"
#include "simulation/attacks/CustomMovementPattern.h"
#include "simulation/attacks/HeliSettings.h"
#include "simulation/attacks/PointSuppliers.h"
#include "simulation/behaviors/Bank.h"
#include "simulation/behaviors/Brews.h"
#include "simulation/behaviors/Cities.h"
#include "simulation/behaviors/Placement.h"
#include "simulation/behaviors/SoulbindManager.h"
#include "simulation/behaviors/SpiritOfTheForest.h"
#include "simulation/behaviors/StateEffects.h"
#include "simulation/behaviors/TowerBuffs.h"
#include "simulation/behaviors/TowerMechanisms.h"
#include "simulation/behaviors/TowerMutators.h"
#include "simulation/behaviors/VezadoTemple.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/weapons/Rates.h"

namespace bridge {

namespace {

class Writer;
class Entry;

// In a family the name goes on: with a number, a tower set, the name of an ability.
enum class Naming : std::uint8_t { single, family };

// One row of the table. A writer may decide to put nothing, and a reader is called even then, with
// an Entry that is false; it must test the Entry itself unless it is wrapped in Into. The format
// serves both directions, so changing it also changes which older records can be read.
struct Key {
    std::string_view name;
    NumberFormat format;
    void (*write)(const TowerToSimulation& tower, Writer& out);
    void (*read)(Tower& tower, const Entry& in) = nullptr;  // null when another key's reader takes this one along
    Naming naming = Naming::single;
    KeyStage stage = KeyStage::Own;
};

constexpr int kAny = NumberFormat::kAnyCount;
// A most of 0 marks a key whose text is no number; FormatOfTowerKey passes over it.
constexpr NumberFormat kNoNumbers{0, 0, false, 0, 0};
constexpr NumberFormat kAmount{0, kMostSavedAmount};
constexpr NumberFormat kSigned{-kMostSavedAmount, kMostSavedAmount};
constexpr NumberFormat kDistance{0, kFarthestSavedPlace};
constexpr NumberFormat kCount{0, kMostSavedCount, true};
constexpr NumberFormat kSignedCount{-kMostSavedCount, kMostSavedCount, true};
constexpr NumberFormat kSwitch{0, 1, true};
// A list may be empty, which WriteBrewed and WriteOverclocked can produce.
constexpr NumberFormat kIds{0, kMostSavedCount, true, 0, kAny};
// Starts at 1, as a tower without a stack isn't listed at all.
constexpr NumberFormat kStacks{1, kMostSavedCount, true, 0, kAny};
// Exactly two numbers, so an Entry that is true can be read with Point without a check of its
// length.
constexpr NumberFormat kPoint{-kFarthestSavedPlace, kFarthestSavedPlace, false, 2, 2};
// Exactly three, which LoadAirUnitDetails counts on when it reads numbers 0 to 2.
constexpr NumberFormat kPlace{-kFarthestSavedPlace, kFarthestSavedPlace, false, 3, 3};
constexpr NumberFormat kPoints{-kFarthestSavedPlace, kFarthestSavedPlace, false, 0, kAny};

// Declared ahead of the table because Entry::Other needs it, while the table needs the readers
// that use Entry.
const Key& KeyNamed(std::string_view name);

// ---- writing and reading one key ------------------------------------------------------------------------------------

class Writer {
public:
    Writer(MetaData& data, const Key& key, const VistaToSimulation& bridge, std::span<const int> savedIds)
        : bridge(bridge), data_(data), key_(key), savedIds_(savedIds) {}

    const VistaToSimulation& bridge;

    // Goes past the format. Text put here must be something the key's reader can deal with by
    // itself.
    void PutText(std::string text) { data_[key_.name] = std::move(text); }
    void Put(double number) { PutMember("", number); }
    // The suffix is joined to the key's name: "CreatedArea" with "0" is stored as "CreatedArea0".
    void PutMember(std::string_view suffix, double number) { PutAll({number}, suffix); }
    // Without a point no key is written, and the reader sees an Entry that is false.
    void Put(std::optional<Vector2> point) {
        if (point) PutAll({point->x, point->y});
    }
    void Put(Vector3 place) { PutAll({place.x, place.y, place.z}); }
    void Put(const std::vector<int>& list) { PutAll({list.begin(), list.end()}); }
    // Points are laid out flat, so (1, 2) and (3, 4) become the numbers 1, 2, 3, 4. The end is
    // added after formatting and is left out with the rest if the format refuses the numbers.
    void Put(const std::vector<Vector2>& points, std::string_view end = "") {
        std::vector<double> numbers;
        for (const Vector2 point : points) numbers.insert(numbers.end(), {point.x, point.y});
        if (const auto text = key_.format.Write(numbers)) PutText(*text + std::string(end));
    }

    std::span<const int> SavedIds() const { return savedIds_; }
    bool IsSaved(int towerId) const { return std::ranges::binary_search(savedIds_, towerId); }

private:
    // If the format returns no text, the key stays out of the record altogether, rather than being
    // there with an empty value.
    void PutAll(const std::vector<double>& numbers, std::string_view suffix = "") {
        if (auto text = key_.format.Write(numbers)) data_[Text(key_.name) + suffix] = std::move(*text);
    }

    MetaData& data_;
    const Key& key_;
    std::span<const int> savedIds_;
};

// The value of one key, if the tower has it.
class Entry {
public:
    // Absent text and text that the format can't read both leave the numbers unset. The Entry
    // refers to the data and the key without copying them, so it must not outlive either.
    Entry(const MetaData& data, const Key& key, std::string_view suffix = "") : data_(data), key_(key) {
        text_ = data.Find(Text(key.name) + suffix);
        if (text_) numbers_ = key.format.Read(*text_);
    }

    explicit operator bool() const { return numbers_.has_value(); }
    // For keys without numbers, such as "DarkTemple", where the bool would be of no use.
    bool IsThere() const { return text_; }  // whatever it holds
    // The suffix is put behind the key's own name, not behind an earlier suffix: a member of a
    // member starts from the family name again.
    Entry Member(std::string_view suffix) const { return {data_, key_, suffix}; }
    // Lets one reader take several keys along. The name has to be in the table.
    Entry Other(std::string_view name) const { return {data_, KeyNamed(name)}; }

    // This and the readers below take the numbers without a check. Test the Entry first, and stay
    // within the count that its format guarantees.
    float Float(std::size_t at = 0) const { return static_cast<float>((*numbers_)[at]); }
    int Int() const { return TruncToInt(numbers_->front()); }
    Vector2 Point(std::size_t at = 0) const { return {Float(at), Float(at + 1)}; }
    std::vector<Vector2> Points() const {
        std::vector<Vector2> points;
        // Stops before a number without a partner: of five numbers the first four give two points
        // and the fifth is dropped.
        for (std::size_t at = 0; at + 1 < numbers_->size(); at += 2) points.push_back(Point(at));
        return points;
    }
    std::vector<int> Ints() const {
        std::vector<int> list;
        for (const double number : *numbers_) list.push_back(TruncToInt(number));
        return list;
    }
    // Of a family: what each name has behind it.
    Sacrifice AsSacrifice() const {
        // Goes through all the tower's keys, as the names behind the prefix aren't known
        // beforehand. "Temple_X" with 300 gives X = 300. "TrueTemple_X" doesn't start with
        // "Temple_", so the two sacrifices stay apart. A value that the format can't read is
        // skipped.
        Sacrifice sacrifice;
        for (const auto& [name, text] : data_) {
            if (!name.StartsWith(key_.name)) continue;
            const std::string_view towerSet = name.View().substr(key_.name.size());
            if (const Entry worth = Member(towerSet)) sacrifice[towerSet] = worth.Float();
        }
        return sacrifice;
    }

private:
    const MetaData& data_;
    const Key& key_;
    const std::string* text_;
    std::optional<std::vector<double>> numbers_;
};

// A reader for the tower's first behaviour of this kind, whether or not the key is there.
template <class Behavior, void (*kRead)(Behavior&, const Entry&)>
void Always(Tower& tower, const Entry& in) {
    // A tower without the behaviour is passed over, so a record may hold keys that its present
    // definition has no use for. The function called has to cope with an Entry that is false.
    if (Behavior* behavior = tower.entity->GetBehaviorInDependants<Behavior>()) kRead(*behavior, in);
}

// The same, only when it is.
template <class Behavior, void (*kRead)(Behavior&, const Entry&)>
void Into(Tower& tower, const Entry& in) {
    if (in) Always<Behavior, kRead>(tower, in);
}

// Writers of what the tower's handle answers to a question: a point if there is one; a number unless it is -1; a list
// with a key for each; a sacrifice with a key for each tower set.
template <auto kQuestion>
void Point(const TowerToSimulation& tower, Writer& out) {
    out.Put((tower.*kQuestion)());
}

template <auto kQuestion>
void UnlessNone(const TowerToSimulation& tower, Writer& out) {
    // Zero is a real answer and is written; only exactly -1 is taken as none.
    if (const double number = (tower.*kQuestion)(); number != -1) out.Put(number);
}

template <auto kQuestion>
void Numbered(const TowerToSimulation& tower, Writer& out) {
    // Numbers count from 0 in the order of the answers: the values 1 and 0 are stored behind "0"
    // and "1". The matching reader has to meet the behaviours in that same order.
    for (int number = 0; const int value : (tower.*kQuestion)()) out.PutMember(std::to_string(number++), value);
}

template <auto kQuestion>
void ByTowerSet(const TowerToSimulation& tower, Writer& out) {
    for (const auto& [towerSet, worth] : (tower.*kQuestion)()) out.PutMember(towerSet, worth);
}

// ---- each kind of behaviour, out and in -----------------------------------------------------------------------------

void WriteCooldowns(const TowerToSimulation& tower, Writer& out) {
    // This family's name is empty, so an ability's display name alone is the key.
    for (const AbilityToSimulation& ability : tower.Abilities())
        out.PutMember(ability.model->displayName, ability.CooldownRemaining());
}

void LoadAbilityInfo(Tower& tower, const Entry& in) {
    tower.entity->ForEachBehaviorInDependants<Ability>([&](Ability& ability) {
        // Seconds are saved and ticks are set, hence the division by the length of one update. An
        // ability without a key keeps the cooldown it came with.
        if (const Entry seconds = in.Member(ability.Definition().displayName))
            ability.SetCooldownRemaining(seconds.Float() / kFixedUpdateTime);
    });
}

// The abilities' buttons stand in this order, and so do their hotkeys.
void WriteAbilityTicks(const TowerToSimulation& tower, Writer& out) {
    for (const AbilityToSimulation& ability : tower.Abilities())
        out.PutMember(ability.model->displayName, ability.FrameAdded());
}

void LoadAbilityTicks(Tower& tower, const Entry& in) {
    tower.entity->ForEachBehaviorInDependants<Ability>([&](Ability& ability) {
        if (const Entry tick = in.Member(ability.Definition().displayName)) ability.frameAdded = tick.Int();
    });
}

template <bool kIsTrueTemple>
void LoadTempleInfo(VezadoTemple& temple, const Entry& in) {
    // Runs for every temple, also without a single key; the sacrifice is then empty. The flag
    // tells the first sacrifice from the second, which has its own keys and a later row in the
    // table.
    temple.RunTempleLoadSacrifice(in.AsSacrifice(), kIsTrueTemple);
}

void WriteDarkTemple(const TowerToSimulation& tower, Writer& out) {
    if (tower.IsDarkTemple()) out.PutText("true");
}

void LoadDarkTemple(VezadoTemple& temple, const Entry& in) {
    // That the key is there decides; its text isn't looked at.
    if (in.IsThere()) temple.ApplyTCBOO();
}

void LoadBankInfo(Bank& bank, const Entry& in) { bank.Restore(in.Float()); }

void LoadLoanInfo(ImfLoan& loan, const Entry& in) {
    // A loan that is paid off is still saved, as 0, and must not start a new collection.
    if (in.Float() > 0) loan.AddLoanCollectionBehavior(in.Float());
}

void WriteSoulbound(const TowerToSimulation& tower, Writer& out) {
    std::vector<int> ids = tower.GetSoulboundTowerIds();
    // An id that isn't in the record would point at nothing after loading. If none is left, the
    // key is not written.
    std::erase_if(ids, [&](int id) { return !out.IsSaved(id); });
    if (!ids.empty()) out.Put(ids);
}

// These are ids from the saved match, and are kept apart as the previous ones until they can be
// matched with the towers now standing.
void LoadSoulBoundDetails(SoulbindManager& manager, const Entry& in) { manager.previousSoulboundTowerIds = in.Ints(); }

void WritePlanePoints(const TowerToSimulation& tower, Writer& out) {
    const auto points = tower.GetCustomPathPoints();
    // The text ends with an additional comma, which the format has to accept when it reads the
    // list again.
    if (points && !points->empty()) out.Put(*points, ",");
}

void LoadPlanePoints(CustomMovementPattern& loop, const Entry& in) { loop.SetPath(in.Points()); }

void LoadSpiritRadius(SpiritOfTheForest& wood, const Entry& in) { wood.SetCurrentRadius(in.Float()); }

void LoadMortarTargetLocations(TargetSelectedPoint& aim, const Entry& in) {
    // Without a readable point the target is set to zero, which is why the table uses Always here
    // and not Into.
    aim.SetTargetPosition(in ? in.Point().ToVector3() : Vector3::zero);
}

// Three rows share this writer, each with another member of the same transform. A tower without an
// air unit writes none of them.
template <auto kMember>
void WriteAirUnit(const TowerToSimulation& tower, Writer& out) {
    if (const auto unit = tower.GetAirUnitTransform()) out.Put(*unit.*kMember);
}

// Position, rotation and time on the path are restored together or not at all. The latter two have
// no reader of their own in the table, so this one fetches them.
void LoadAirUnitDetails(AirUnit& unit, const Entry& in) {
    const Entry rotation = in.Other("AirUnit Rotation"), timeOnPath = in.Other("AirUnit TimeOnPath");
    if (!rotation || !timeOnPath) return;
    const Vector3 position{in.Float(0), in.Float(1), in.Float(2)};
    // A unit on a path also needs its time along it. Setting only the transform, as is done below
    // for the others, would lose that.
    if (auto* movement = unit.tower->entity->GetBehaviorInDependants<PathMovement>())
        return movement->SetPositionFromSave(position, rotation.Float(), timeOnPath.Float());
    unit.transform->SetPosition(position);
    unit.transform->rotation = rotation.Float();
}

void WritePatrolPoints(const TowerToSimulation& tower, Writer& out) {
    if (const auto points = tower.GetPatrolPoints()) out.Put(*points);
}

// One for each way in which a helicopter is steered.
void LoadHeliDetails(FollowTouchSetting& mode, const Entry& in) { mode.SetPosition(in.Point()); }
void LoadHeliDetails(LockInPlaceSetting& mode, const Entry& in) { mode.SetLockedPosition(in.Float(0), in.Float(1)); }
void LoadHeliDetails(PursuitSetting& mode, const Entry& in) { mode.SetPositionSaveData(in.Point()); }
void LoadHeliDetails(PatrolPointsSetting& mode, const Entry& in) { mode.SetPositionFromsSave(in.Points()); }

void LoadAttackSwitchDetails(Tower& tower, const Entry& in) {
    int number = 0;
    tower.entity->ForEachBehaviorInDependants<ActivateAttackSwitch>([&](ActivateAttackSwitch& attackSwitch) {
        // The number goes up for each switch, even when its key is absent. If only 0 and 2 are
        // saved, the second switch is left alone and the third still gets its own value.
        if (const Entry index = in.Member(std::to_string(number++))) attackSwitch.SetNextAttackIndex(index.Int());
    });
}

void WriteCrates(const TowerToSimulation& tower, Writer& out) {
    // Without crates neither this key nor the one for their cash is written.
    if (tower.GetVizozodidevoCrates() > 0) out.Put(tower.GetVizozodidevoCrates());
}

void WriteCrateCash(const TowerToSimulation& tower, Writer& out) {
    if (tower.GetVizozodidevoCrates() > 0) out.Put(tower.GetVizozodidevoCrateCash());
}

void LoadVizozodidevoDetails(Vizozodidevo& city, const Entry& in) {
    const Entry crateCash = in.Other("Vizozodidevo Crate Cash");
    // Crates whose cash is absent or unreadable are loaded with -1 in its place.
    city.Load(in.Int(), crateCash ? crateCash.Float() : -1);
}

// Paths count from 0. The root is asked, so a form taken on for a while neither gives nor hides
// the top tier.
bool HasTopTier(const TowerToSimulation& tower, Text baseId, int path) {
    const Ref<TowerModel> root = tower.Root();
    return root->baseId == baseId && TierOf(*root, path) == 5;
}

void WriteBrewed(const TowerToSimulation& tower, Writer& out) {
    if (!HasTopTier(tower, "Vizurodor", 0)) return;
    // The bridge is asked about the whole match, not about this tower, so the list covers each
    // saved tower with that brew, whoever gave it.
    std::vector<int> ids = out.bridge.GetTowerIdsMutatedBy("BerserkerBrewPerma");
    std::erase_if(ids, [&](int id) { return !out.IsSaved(id); });
    std::ranges::sort(ids);
    out.Put(ids);
}

void LoadPermanentBrew(LoadVizurodorBrewInfo& info, const Entry& in) { info.previousAffectdTowerIds = in.Ints(); }

void WriteTechBotLink(const TowerToSimulation& tower, Writer& out) {
    // The test also drops a link to a tower that is left out of the record.
    if (out.IsSaved(tower.GetTechBotLinkId())) out.Put(tower.GetTechBotLinkId());
}

void LoadTechBotLink(TechBotLink& link, const Entry& in) {
    // The saved id belongs to the old match, so the other tower is sought by the id it had at the
    // last save. It must have been placed by now, hence the stage OtherTowers in the table.
    Tower* other = link.Sim().towerManager->GetTowerByIdLastSave(in.Int());
    // Its partner may not have come back, and a tower can't be linked to itself.
    if (!other || other == link.tower) return;
    link.LinkTower(*other);
    // Turns the bot to face its partner, along the line from its own place to the other's.
    link.SetRotation((other->Position() - link.tower->Position()).Rotation());
}

// A totem that has run out counts on below 0, and -1 would read as "no totem", and so as a full one.
void WriteTotemRounds(const TowerToSimulation& tower, Writer& out) {
    if (tower.GetSimTower()->entity->GetBehaviorInDependants<EnergisingTotemBehavior>())
        out.Put(Max(tower.GetEnergisingTotemRoundsLeft(), 0));
}

void LoadEnergisingTotemRoundsLeft(EnergisingTotemBehavior& totem, const Entry& in) {
    // The definition may allow fewer rounds than the record has: 40 saved against 12 allowed gives
    // 12. There is no lower limit here, so a count below 0 stays as it is.
    totem.SetRoundsRemaining(Min(in.Int(), totem.Definition().rounds));
}

// What stood there then may have been sold since, and a dearer one built. Without any, the key has no name behind it.
void WriteTeacher(const TowerToSimulation& tower, Writer& out) {
    if (const auto* near = tower.GetSimTower()->entity->GetBehaviorInDependants<BaseTowersInRadius>())
        out.PutMember(near->GetBaseId(), near->GetBaseIdWorth());
}

// The reading of a sacrifice fits here as well: what stands behind the prefix is the base id, and
// the number its worth. Study comes after that, once the saved base is set, and also runs when
// there was no key.
void LoadTeacher(BaseTowersInRadius& near, const Entry& in) {
    for (const auto& [baseId, worth] : in.AsSacrifice()) near.SetBase(baseId, worth);
    near.tower->entity->ForEachBehavior<AcademyTowerMutatorGroup>([](auto& group) { group.Study(); });
}

void LoadLifeBasedAttackSpeedFrom(LifeBasedAttackSpeed& speed, const Entry& in) { speed.calculateFrom = in.Int(); }

void LoadCreatedAreaCreationTimes(Tower& tower, const Entry& in) {
    int number = 0;
    tower.entity->ForEachBehaviorInDependants<AddMakeshiftArea>([&](AddMakeshiftArea& maker) {
        // A maker without an area takes no number. If the first of two has none, the second reads
        // "CreatedArea0". The list of times that was written has to be counted in the same way.
        if (!maker.addedArea) return;
        if (const Entry tick = in.Member(std::to_string(number++))) maker.addedArea->createdAt = tick.Int();
    });
}

// Writes one of two lists that belong together by position. Both instances go through the saved
// ids in the same order and skip the same towers: 2 stacks on tower 4 and 1 on tower 9 give the
// ids 4, 9 and the stacks 2, 1. A change to the filter must hold for both.
template <bool kWantsStacks>
void WriteOverclocked(const TowerToSimulation& tower, Writer& out) {
    if (!HasTopTier(tower, "EngineerVezado", 1) || !tower.GetIsOverclockPermanent()) return;
    const OrderedMap<int, int> stacks = out.bridge.GetPermanentOverclockStacks();
    std::vector<int> list;
    for (const int id : out.SavedIds())
        if (const int* count = stacks.Find(id)) list.push_back(kWantsStacks ? *count : id);
    out.Put(list);
}

// The engineer who made it faster for good may have been sold. What is still under way counts as done.
void WriteOwnOverclocks(const TowerToSimulation& tower, Writer& out) {
    const Tower& own = *tower.GetSimTower();
    const auto* forGood = own.GetMutator<OverclockPermanentModel::OverclockPermanentMutator>();
    // Starts from the stacks the tower already has and adds those still due to it from each
    // ability under way. The sum may go beyond the maximum; LoadOwnOverclocks cuts it down.
    int stacks = forGood ? forGood->stacks : 0;
    for (const OverclockPermanent& ability : own.Factory().GetUncast<OverclockPermanent>())
        stacks += ability.CountDue(own);
    if (stacks > 0) out.Put(stacks);
}

void LoadOwnOverclocks(Tower& tower, const Entry& in) {
    // The effect is defined on the engineer and not on the tower that bears it, so it is taken
    // from the 0-5-0 definition. This needs no engineer on the map. Without a readable key, or
    // without that definition, nothing is added.
    const TowerModel* engineer = in ? tower.Sim().model->GetTower("EngineerVezado", 0, 5, 0) : nullptr;
    if (auto* forGood = engineer ? engineer->GetDescendant<OverclockPermanentModel>() : nullptr)
        tower.AddMutator(*forGood->MutatorByStack(Min(in.Int(), forGood->maxStacks)), {.useRoundTime = true});
}

void WriteRangeUps(const TowerToSimulation& tower, Writer& out) {
    // The behaviour itself is asked, so a count of 0 is written as well; only a tower that has no
    // such behaviour goes without the key.
    if (const auto* grown = tower.GetSimTower()->entity->GetBehaviorInDependants<RangeUpFromUpgrade>())
        out.Put(grown->GetCount());
}

void LoadRangeUps(RangeUpFromUpgrade& grown, const Entry& in) { grown.SetCount(in.Int()); }

void LoadPermanentOverclocks(LoadOverclockInfo& info, const Entry& in) {
    // Ids without their stacks say nothing about how strong each effect was, so one list without
    // the other is ignored.
    const Entry savedStacks = in.Other("OverclockPermanentTowerStacks");
    if (!savedStacks) return;
    const std::vector<int> ids = in.Ints(), stacks = savedStacks.Ints();
    info.SetInfoFromSave(ids, stacks);
}

// ---- the table ------------------------------------------------------------------------------------------------------

using Saved = TowerToSimulation;
using enum KeyStage;
using enum Naming;

// In the order in which they are written, and within a stage read.
// clang-format off
constexpr Key kKeys[] = {
    {"", kCooldownFormat, WriteCooldowns, LoadAbilityInfo, family},
    {"Ability Added ", kCount, WriteAbilityTicks, LoadAbilityTicks, family},
    {"Temple_", kAmount, ByTowerSet<&Saved::GetTempleSacrificeAmounts>,
     Always<VezadoTemple, LoadTempleInfo<false>>, family, Sacrifices},
    {"TrueTemple_", kAmount, ByTowerSet<&Saved::GetTrueTempleSacrificeAmounts>,
     Always<VezadoTemple, LoadTempleInfo<true>>, family, SecondSacrifice},
    {"DarkTemple", kNoNumbers, WriteDarkTemple, Always<VezadoTemple, LoadDarkTemple>, single, SecondSacrifice},
    {"BankValue", kAmount, UnlessNone<&Saved::GetBankAmount>, Into<Bank, LoadBankInfo>},
    {"LoanAmount", kAmount, UnlessNone<&Saved::GetIMFLoanAmount>, Into<ImfLoan, LoadLoanInfo>},
    {"SoulboundTowerIds", kIds, WriteSoulbound, Into<SoulbindManager, LoadSoulBoundDetails>},
    {"Plane Points", kPoints, WritePlanePoints, Into<CustomMovementPattern, LoadPlanePoints>},
    {"Spirit Radius", kDistance, UnlessNone<&Saved::GetSpiritOfTheForestRadius>,
     Into<SpiritOfTheForest, LoadSpiritRadius>},
    {"Mortar Target Position", kPoint, Point<&Saved::GetMortarTargetPosition>,
     Always<TargetSelectedPoint, LoadMortarTargetLocations>},
    {"AirUnit Position", kPlace, WriteAirUnit<&Saved::AirUnitTransform::position>, Into<AirUnit, LoadAirUnitDetails>},
    {"AirUnit Rotation", kSigned, WriteAirUnit<&Saved::AirUnitTransform::rotation>},
    {"AirUnit TimeOnPath", kSigned, WriteAirUnit<&Saved::AirUnitTransform::timeOnPath>},
    {"HeliPilot FollowTouch Position", kPoint, Point<&Saved::GetFollowTouchPosition>,
     Into<FollowTouchSetting, LoadHeliDetails>},
    {"HeliPilot LockInPlace Position", kPoint, Point<&Saved::GetLockInPlacePosition>,
     Into<LockInPlaceSetting, LoadHeliDetails>},
    {"HeliPilot Pursuit Position", kPoint, Point<&Saved::GetPursuitPosition>, Into<PursuitSetting, LoadHeliDetails>},
    {"HeliPilot PatrolPoints Points", kPoints, WritePatrolPoints, Into<PatrolPointsSetting, LoadHeliDetails>},
    {"Activate Attack Switch Index ", kSwitch, Numbered<&Saved::GetActivateAttackSwitchIndices>,
     LoadAttackSwitchDetails, family},
    {"Vizozodidevo Crates", kCount, WriteCrates, Into<Vizozodidevo, LoadVizozodidevoDetails>},
    {"Vizozodidevo Crate Cash", kAmount, WriteCrateCash},
    {"PermanentBrewTowers", kIds, WriteBrewed, Into<LoadVizurodorBrewInfo, LoadPermanentBrew>},
    {"Tech Bot Link Id", kCount, WriteTechBotLink, Into<TechBotLink, LoadTechBotLink>, single, OtherTowers},
    {"Energising Totem Rounds", kSignedCount, WriteTotemRounds,
     Into<EnergisingTotemBehavior, LoadEnergisingTotemRoundsLeft>},
    {"Learnt From ", kAmount, WriteTeacher, Always<BaseTowersInRadius, LoadTeacher>, family},
    {"Life Based Attack Speed From", kCount, UnlessNone<&Saved::GetLifeBasedAttackSpeedRound>,
     Into<LifeBasedAttackSpeed, LoadLifeBasedAttackSpeedFrom>},
    {"CreatedArea", kCount, Numbered<&Saved::GetCreatedAreaCreationTimes>, LoadCreatedAreaCreationTimes, family},
    {"OverclockPermanentTowers", kIds, WriteOverclocked<false>, Into<LoadOverclockInfo, LoadPermanentOverclocks>},
    {"OverclockPermanentTowerStacks", kStacks, WriteOverclocked<true>},
    {"Overclocked For Good", kCount, WriteOwnOverclocks, LoadOwnOverclocks},
    {"Range Ups", kCount, WriteRangeUps, Into<RangeUpFromUpgrade, LoadRangeUps>, single, OtherTowers},
};
// clang-format on

const Key& KeyNamed(std::string_view name) {
    // The name must match a row letter for letter, including a blank at the end of a family's
    // name. A miss is a mistake in the code and not in a record, hence the assert.
    const auto key = std::ranges::find(kKeys, name, &Key::name);
    assert(key != std::end(kKeys));
    return *key;
}

}  // namespace

// Each key gets its own Writer, bound to its name and format, and all of them fill the same map.
// The saved ids must be ascending and complete, since the writers drop references to other towers
// by them.
MetaData WriteTowerKeys(const TowerToSimulation& tower, const VistaToSimulation& bridge,
                        std::span<const int> savedIds) {
    MetaData data;
    for (const Key& key : kKeys) {
        Writer out(data, key, bridge, savedIds);
        key.write(tower, out);
    }
    return data;
}

// Does the rows of one stage, in the order of the table. The tower is checked again before each
// key, so that once a reader has led to its destruction no further one touches it. A key that is
// absent still reaches its reader.
void ReadTowerKeys(Tower& tower, const MetaData& data, KeyStage stage) {
    for (const Key& key : kKeys)
        if (key.read && key.stage == stage && !tower.IsDestroyed()) key.read(tower, Entry(data, key));
}

// Tells which numbers may stand under a key, for example the format of counts for "CreatedArea3".
// Null means that there is nothing to check by, not that the key is wrong: cooldowns and
// "DarkTemple" get it too. The pointer leads into the table and stays valid.
const NumberFormat* FormatOfTowerKey(std::string_view name) {
    for (const Key& key : kKeys) {
        // Every name starts with an empty one, so the cooldowns' row, the first in the table,
        // would otherwise answer for all keys.
        if (key.name.empty() || key.format.most == 0) continue;
        if (key.naming == Naming::family ? name.starts_with(key.name) : name == key.name) return &key.format;
    }
    return nullptr;
}

}  // namespace bridge

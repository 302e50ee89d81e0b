#include "bridge/save/TowerKeys.h"

#include <algorithm>

#include "bridge/VistaToSimulation.h"
#include "simulation/abilities/AttackSwitching.h"
#include "simulation/abilities/Economy.h"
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
#include "simulation/behaviors/VezadoTemple.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/weapons/Rates.h"

namespace bridge {

namespace {

class Writer;
class Entry;

struct Key {
    std::string_view name;
    NumberFormat format;
    void (*write)(const TowerToSimulation& tower, Writer& out);
    Delegate<void(Tower& tower, const Entry& in)> read;  // empty when another key's reader takes this one along
    KeyStage stage = KeyStage::Own;
    bool isFamily = false;  // the name goes on: with a number, a tower set, the name of an ability
};

constexpr int kAny = NumberFormat::kAnyCount;
constexpr NumberFormat kNoNumbers{0, 0, false, 0, 0};
constexpr NumberFormat kAmount{0, kMostSavedAmount};
constexpr NumberFormat kSigned{-kMostSavedAmount, kMostSavedAmount};
constexpr NumberFormat kDistance{0, kFarthestSavedPlace};
constexpr NumberFormat kCount{0, kMostSavedCount, true};
constexpr NumberFormat kSignedCount{-kMostSavedCount, kMostSavedCount, true};
constexpr NumberFormat kSwitch{0, 1, true};
constexpr NumberFormat kIds{0, kMostSavedCount, true, 0, kAny};
constexpr NumberFormat kStacks{1, kMostSavedCount, true, 0, kAny};
constexpr NumberFormat kPoint{-kFarthestSavedPlace, kFarthestSavedPlace, false, 2, 2};
constexpr NumberFormat kPlace{-kFarthestSavedPlace, kFarthestSavedPlace, false, 3, 3};
constexpr NumberFormat kPoints{-kFarthestSavedPlace, kFarthestSavedPlace, false, 0, kAny};

const Key& KeyNamed(std::string_view name);

// ---- writing and reading one key ------------------------------------------------------------------------------------

class Writer {
public:
    Writer(MetaData& data, const Key& key, const VistaToSimulation& bridge, std::span<const int> savedIds)
        : bridge(bridge), data_(data), key_(key), savedIds_(savedIds) {}

    const VistaToSimulation& bridge;

    void PutText(std::string text) { data_[key_.name] = std::move(text); }
    void Put(double number) { PutMember("", number); }
    void PutMember(std::string_view suffix, double number) { PutAll({number}, suffix); }
    void PutUnlessNone(double number) {
        if (number != -1) Put(number);
    }
    void Put(std::optional<Vector2> point) {
        if (point) PutAll({point->x, point->y});
    }
    void Put(Vector3 place) { PutAll({place.x, place.y, place.z}); }
    void Put(const std::vector<int>& list) { PutAll({list.begin(), list.end()}); }
    void Put(const std::vector<Vector2>& points, std::string_view end = "") {
        std::vector<double> numbers;
        for (const Vector2 point : points) numbers.insert(numbers.end(), {point.x, point.y});
        if (const auto text = key_.format.Write(numbers)) PutText(*text + std::string(end));
    }
    void PutNumbered(const std::vector<int>& list) {
        for (std::size_t i = 0; i < list.size(); ++i) PutMember(std::to_string(i), list[i]);
    }
    void PutSacrifice(const Sacrifice& sacrifice) {
        for (const auto& [towerSet, worth] : sacrifice) PutMember(towerSet, worth);
    }

    std::span<const int> SavedIds() const { return savedIds_; }
    bool IsSaved(int towerId) const { return std::ranges::binary_search(savedIds_, towerId); }

private:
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
    Entry(const MetaData& data, const Key& key, std::string_view suffix = "") : data_(data), key_(key) {
        text_ = data.Find(Text(key.name) + suffix);
        if (text_) numbers_ = key.format.Read(*text_);
    }

    explicit operator bool() const { return numbers_.has_value(); }
    bool IsThere() const { return text_; }  // whatever it holds
    Entry Member(std::string_view suffix) const { return {data_, key_, suffix}; }
    Entry Other(std::string_view name) const { return {data_, KeyNamed(name)}; }

    float Float(std::size_t at = 0) const { return static_cast<float>((*numbers_)[at]); }
    int Int() const { return TruncToInt(numbers_->front()); }
    Vector2 Point(std::size_t at = 0) const { return {Float(at), Float(at + 1)}; }
    std::vector<Vector2> Points() const {
        std::vector<Vector2> points;
        for (std::size_t at = 0; at + 1 < numbers_->size(); at += 2) points.push_back(Point(at));
        return points;
    }
    std::vector<int> Ints() const {
        std::vector<int> list;
        for (const double number : *numbers_) list.push_back(TruncToInt(number));
        return list;
    }
    Sacrifice AsSacrifice() const {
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
template <class Behavior, class Read>
auto Always(Read read) {
    return [read](Tower& tower, const Entry& in) {
        if (Behavior* behavior = tower.entity->GetBehaviorInDependants<Behavior>()) read(*behavior, in);
    };
}

// The same, only when it is.
template <class Behavior, class Read>
auto Into(Read read) {
    return Always<Behavior>([read](Behavior& behavior, const Entry& in) {
        if (in) read(behavior, in);
    });
}

// ---- those that take more than a line -------------------------------------------------------------------------------

void WriteCooldowns(const TowerToSimulation& tower, Writer& out) {
    for (const AbilityToSimulation& ability : tower.Abilities())
        out.PutMember(ability.model->displayName, ability.CooldownRemaining());
}

void LoadAbilityInfo(Tower& tower, const Entry& in) {
    tower.entity->ForEachBehaviorInDependants<Ability>([&](Ability& ability) {
        if (const Entry seconds = in.Member(ability.Definition().displayName))
            ability.SetCooldownRemaining(seconds.Float() / kFixedUpdateTime);
    });
}

void LoadLoanInfo(ImfLoan& loan, const Entry& in) {
    if (in.Float() > 0) loan.AddLoanCollectionBehavior(in.Float());
}

void WriteSoulbound(const TowerToSimulation& tower, Writer& out) {
    std::vector<int> ids = tower.GetSoulboundTowerIds();
    std::erase_if(ids, [&](int id) { return !out.IsSaved(id); });
    if (!ids.empty()) out.Put(ids);
}

void WritePlanePoints(const TowerToSimulation& tower, Writer& out) {
    const auto points = tower.GetCustomPathPoints();
    if (points && !points->empty()) out.Put(*points, ",");
}

void LoadAirUnitDetails(AirUnit& unit, const Entry& in) {
    const Entry rotation = in.Other("AirUnit Rotation"), timeOnPath = in.Other("AirUnit TimeOnPath");
    if (!rotation || !timeOnPath) return;
    const Vector3 position{in.Float(0), in.Float(1), in.Float(2)};
    if (auto* movement = unit.tower->entity->GetBehaviorInDependants<PathMovement>())
        return movement->SetPositionFromSave(position, rotation.Float(), timeOnPath.Float());
    unit.transform->SetPosition(position);
    unit.transform->rotation = rotation.Float();
}

void LoadAttackSwitchDetails(Tower& tower, const Entry& in) {
    int number = 0;
    tower.entity->ForEachBehaviorInDependants<ActivateAttackSwitch>([&](ActivateAttackSwitch& attackSwitch) {
        if (const Entry index = in.Member(std::to_string(number++))) attackSwitch.SetNextAttackIndex(index.Int());
    });
}

void LoadVizozodidevoDetails(Vizozodidevo& city, const Entry& in) {
    const Entry cash = in.Other("Vizozodidevo Crate Cash");
    city.Load(in.Int(), cash ? cash.Float() : -1);
}

bool HasTopTier(const TowerToSimulation& tower, Text baseId, int path) {
    const Ref<TowerModel> root = tower.Root();
    return root->baseId == baseId && TierOf(*root, path) == 5;
}

void WriteBrewed(const TowerToSimulation& tower, Writer& out) {
    if (!HasTopTier(tower, "Vizurodor", 0)) return;
    std::vector<int> ids = out.bridge.GetTowerIdsMutatedBy("BerserkerBrewPerma");
    std::erase_if(ids, [&](int id) { return !out.IsSaved(id); });
    std::ranges::sort(ids);
    out.Put(ids);
}

void LoadTechBotLink(TechBotLink& link, const Entry& in) {
    Tower* other = link.Sim().towerManager->GetTowerByIdLastSave(in.Int());
    if (!other || other == link.tower) return;
    link.LinkTower(*other);
    link.SetRotation((other->Position() - link.tower->Position()).Rotation());
}

void LoadCreatedAreaCreationTimes(Tower& tower, const Entry& in) {
    int number = 0;
    tower.entity->ForEachBehaviorInDependants<AddMakeshiftArea>([&](AddMakeshiftArea& maker) {
        if (!maker.addedArea) return;
        if (const Entry tick = in.Member(std::to_string(number++))) maker.addedArea->createdAt = tick.Int();
    });
}

template <bool kWantsStacks>
void WriteOverclocked(const TowerToSimulation& tower, Writer& out) {
    if (!HasTopTier(tower, "EngineerVezado", 1) || !tower.GetIsOverclockPermanent()) return;
    const OrderedMap<int, int> stacks = out.bridge.GetPermanentOverclockStacks();
    std::vector<int> list;
    for (const int id : out.SavedIds())
        if (const int* count = stacks.Find(id)) list.push_back(kWantsStacks ? *count : id);
    out.Put(list);
}

void LoadPermanentOverclocks(LoadOverclockInfo& info, const Entry& in) {
    const Entry savedStacks = in.Other("OverclockPermanentTowerStacks");
    if (!savedStacks) return;
    const std::vector<int> ids = in.Ints(), stacks = savedStacks.Ints();
    info.SetInfoFromSave(ids, stacks);
}

// ---- the table ------------------------------------------------------------------------------------------------------

// In the order in which they are written, and within a stage read.
const std::vector<Key>& Keys() {
    using Saved = const TowerToSimulation&;
    using In = const Entry&;
    static const std::vector<Key> keys{
        {.name = "", .format = kCooldownFormat, .write = WriteCooldowns, .read = &LoadAbilityInfo, .isFamily = true},
        {.name = "Temple_",
         .format = kAmount,
         .write = [](Saved tower, Writer& out) { out.PutSacrifice(tower.GetTempleSacrificeAmounts()); },
         .read = Always<VezadoTemple>(
             [](VezadoTemple& temple, In in) { temple.RunTempleLoadSacrifice(in.AsSacrifice(), false); }),
         .stage = KeyStage::Sacrifices,
         .isFamily = true},
        {.name = "TrueTemple_",
         .format = kAmount,
         .write = [](Saved tower, Writer& out) { out.PutSacrifice(tower.GetTrueTempleSacrificeAmounts()); },
         .read = Always<VezadoTemple>(
             [](VezadoTemple& temple, In in) { temple.RunTempleLoadSacrifice(in.AsSacrifice(), true); }),
         .stage = KeyStage::SecondSacrifice,
         .isFamily = true},
        {.name = "DarkTemple",
         .format = kNoNumbers,
         .write =
             [](Saved tower, Writer& out) {
                 if (tower.IsDarkTemple()) out.PutText("true");
             },
         .read = Always<VezadoTemple>([](VezadoTemple& temple, In in) {
             if (in.IsThere()) temple.ApplyTCBOO();
         }),
         .stage = KeyStage::SecondSacrifice},
        {.name = "BankValue",
         .format = kAmount,
         .write = [](Saved tower, Writer& out) { out.PutUnlessNone(tower.GetBankAmount()); },
         .read = Into<Bank>([](Bank& bank, In in) { bank.SetCash(in.Float()); })},
        {.name = "LoanAmount",
         .format = kAmount,
         .write = [](Saved tower, Writer& out) { out.PutUnlessNone(tower.GetIMFLoanAmount()); },
         .read = Into<ImfLoan>(LoadLoanInfo)},
        {.name = "SoulboundTowerIds",
         .format = kIds,
         .write = WriteSoulbound,
         .read = Into<SoulbindManager>(
             [](SoulbindManager& manager, In in) { manager.previousSoulboundTowerIds = in.Ints(); })},
        {.name = "Plane Points",
         .format = kPoints,
         .write = WritePlanePoints,
         .read = Into<CustomMovementPattern>([](CustomMovementPattern& loop, In in) { loop.SetPath(in.Points()); })},
        {.name = "Spirit Radius",
         .format = kDistance,
         .write = [](Saved tower, Writer& out) { out.PutUnlessNone(tower.GetSpiritOfTheForestRadius()); },
         .read = Into<SpiritOfTheForest>([](SpiritOfTheForest& wood, In in) { wood.SetCurrentRadius(in.Float()); })},
        {.name = "Mortar Target Position",
         .format = kPoint,
         .write = [](Saved tower, Writer& out) { out.Put(tower.GetMortarTargetPosition()); },
         .read = Always<TargetSelectedPoint>([](TargetSelectedPoint& aim, In in) {
             aim.SetTargetPosition(in ? in.Point().ToVector3() : Vector3::zero);
         })},
        {.name = "AirUnit Position",
         .format = kPlace,
         .write =
             [](Saved tower, Writer& out) {
                 if (const auto unit = tower.GetAirUnitTransform()) out.Put(unit->position);
             },
         .read = Into<AirUnit>(LoadAirUnitDetails)},
        {.name = "AirUnit Rotation",
         .format = kSigned,
         .write =
             [](Saved tower, Writer& out) {
                 if (const auto unit = tower.GetAirUnitTransform()) out.Put(unit->rotation);
             }},
        {.name = "AirUnit TimeOnPath",
         .format = kSigned,
         .write =
             [](Saved tower, Writer& out) {
                 if (const auto unit = tower.GetAirUnitTransform()) out.Put(unit->timeOnPath);
             }},
        {.name = "HeliPilot FollowTouch Position",
         .format = kPoint,
         .write = [](Saved tower, Writer& out) { out.Put(tower.GetFollowTouchPosition()); },
         .read = Into<FollowTouchSetting>([](FollowTouchSetting& mode, In in) { mode.SetPosition(in.Point()); })},
        {.name = "HeliPilot LockInPlace Position",
         .format = kPoint,
         .write = [](Saved tower, Writer& out) { out.Put(tower.GetLockInPlacePosition()); },
         .read = Into<LockInPlaceSetting>(
             [](LockInPlaceSetting& mode, In in) { mode.SetLockedPosition(in.Float(0), in.Float(1)); })},
        {.name = "HeliPilot Pursuit Position",
         .format = kPoint,
         .write = [](Saved tower, Writer& out) { out.Put(tower.GetPursuitPosition()); },
         .read = Into<PursuitSetting>([](PursuitSetting& mode, In in) { mode.SetPositionSaveData(in.Point()); })},
        {.name = "HeliPilot PatrolPoints Points",
         .format = kPoints,
         .write =
             [](Saved tower, Writer& out) {
                 if (const auto points = tower.GetPatrolPoints()) out.Put(*points);
             },
         .read = Into<PatrolPointsSetting>(
             [](PatrolPointsSetting& mode, In in) { mode.SetPositionFromsSave(in.Points()); })},
        {.name = "Activate Attack Switch Index ",
         .format = kSwitch,
         .write = [](Saved tower, Writer& out) { out.PutNumbered(tower.GetActivateAttackSwitchIndices()); },
         .read = &LoadAttackSwitchDetails,
         .isFamily = true},
        {.name = "Vizozodidevo Crates",
         .format = kCount,
         .write =
             [](Saved tower, Writer& out) {
                 if (tower.GetVizozodidevoCrates() > 0) out.Put(tower.GetVizozodidevoCrates());
             },
         .read = Into<Vizozodidevo>(LoadVizozodidevoDetails)},
        {.name = "Vizozodidevo Crate Cash",
         .format = kAmount,
         .write =
             [](Saved tower, Writer& out) {
                 if (tower.GetVizozodidevoCrates() > 0) out.Put(tower.GetVizozodidevoCrateCash());
             }},
        {.name = "PermanentBrewTowers",
         .format = kIds,
         .write = WriteBrewed,
         .read = Into<LoadVizurodorBrewInfo>(
             [](LoadVizurodorBrewInfo& info, In in) { info.previousAffectdTowerIds = in.Ints(); })},
        {.name = "Tech Bot Link Id",
         .format = kCount,
         .write =
             [](Saved tower, Writer& out) {
                 if (out.IsSaved(tower.GetTechBotLinkId())) out.Put(tower.GetTechBotLinkId());
             },
         .read = Into<TechBotLink>(LoadTechBotLink),
         .stage = KeyStage::OtherTowers},
        // A totem that has run out counts on below 0, and -1 would read as "no totem", and so as a full one.
        {.name = "Energising Totem Rounds",
         .format = kSignedCount,
         .write =
             [](Saved tower, Writer& out) {
                 if (tower.GetSimTower()->entity->GetBehaviorInDependants<EnergisingTotemBehavior>())
                     out.Put(Max(tower.GetEnergisingTotemRoundsLeft(), 0));
             },
         .read = Into<EnergisingTotemBehavior>([](EnergisingTotemBehavior& totem, In in) {
             totem.SetRoundsRemaining(Min(in.Int(), totem.Definition().rounds));
         })},
        {.name = "Life Based Attack Speed From",
         .format = kCount,
         .write = [](Saved tower, Writer& out) { out.PutUnlessNone(tower.GetLifeBasedAttackSpeedRound()); },
         .read =
             Into<LifeBasedAttackSpeed>([](LifeBasedAttackSpeed& speed, In in) { speed.calculateFrom = in.Int(); })},
        {.name = "CreatedArea",
         .format = kCount,
         .write = [](Saved tower, Writer& out) { out.PutNumbered(tower.GetCreatedAreaCreationTimes()); },
         .read = &LoadCreatedAreaCreationTimes,
         .isFamily = true},
        {.name = "OverclockPermanentTowers",
         .format = kIds,
         .write = WriteOverclocked<false>,
         .read = Into<LoadOverclockInfo>(LoadPermanentOverclocks)},
        {.name = "OverclockPermanentTowerStacks", .format = kStacks, .write = WriteOverclocked<true>},
    };
    return keys;
}

const Key& KeyNamed(std::string_view name) {
    const auto key = std::ranges::find(Keys(), name, &Key::name);
    assert(key != Keys().end());
    return *key;
}

}  // namespace

MetaData WriteTowerKeys(const TowerToSimulation& tower, const VistaToSimulation& bridge,
                        std::span<const int> savedIds) {
    MetaData data;
    for (const Key& key : Keys()) {
        Writer out(data, key, bridge, savedIds);
        key.write(tower, out);
    }
    return data;
}

void ReadTowerKeys(Tower& tower, const MetaData& data, KeyStage stage) {
    for (const Key& key : Keys())
        if (key.read && key.stage == stage && !tower.IsDestroyed()) key.read(tower, Entry(data, key));
}

const NumberFormat* FormatOfTowerKey(std::string_view name) {
    for (const Key& key : Keys()) {
        if (key.name.empty() || key.format.most == 0) continue;
        if (key.isFamily ? name.starts_with(key.name) : name == key.name) return &key.format;
    }
    return nullptr;
}

}  // namespace bridge

/*
 * Holds the data of one challenge: it turns them into JSON and back, brings the tower list into
 * line with the game data, and derives the lists of towers and modifiers. Validate sets the type
 * and the event id, on which GetMapSaveId and SetUniqueId rely. The getters for towers call
 * ValidateTowerSet themselves, so the first such call may rebuild and reorder the list. Clone and
 * CopyValues go through JSON too.
 */
#include "player/events/DailyChallengeModel.h"

#include <algorithm>

#include "json/Json.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/loot/LootSet.h"

namespace player {

void TowerData::Describe(json::Fields& f) { FIELDS(tower, max, isHero); }

void QuorbHealthMultipliers::Describe(json::Fields& f) { FIELDS(quorbs, rozus); }

void QuorbModifiers::Describe(json::Fields& f) {
    FIELDS(speedMultiplier, rozuSpeedMultiplier, healthMultipliers, allCamo, allRegen);
}

void StartRules::Describe(json::Fields& f) { FIELDS(lives, maxLives, cash, round, endRound); }

// A new field has to be added here too, or Clone drops it. The type, the event id, the unique id
// and validatedTowerSet are not listed, so they do not travel.
void DailyChallengeModel::Describe(json::Fields& f) {
    FIELDS(towers, map, difficulty, rewards, mode, id, maxTowers, quorbModifiers, disableMK, disableSelling,
           disablePowers, noContinues, noInstaReward, startRules, name, displayIncludedTowers, seed, numberOfPlayers,
           coopDivisionType, replaces);
}

void DailyChallengeModel::Validate(ChallengeType type, Text useID) {
    chalType = type;
    eventID = useID;
}

void DailyChallengeModel::SetUniqueId(util::DateTime chalDate) {
    const std::string date = chalDate.ToString();
    // Needs the eventID from Validate. The date is cut at its first T; without one, npos keeps the
    // whole text.
    uniqueDCId = eventID + date.substr(0, date.find('T'));
}

std::optional<LootSet> DailyChallengeModel::GetLootSet() const {
    if (!rewards || rewards->empty()) return std::nullopt;
    return LootSet::Deserialize(*rewards);
}

Text DailyChallengeModel::GetMapSaveId() const {
    switch (chalType) {
        case ChallengeType::Regular: return "DC";
        case ChallengeType::Advanced: return "ADC";
        case ChallengeType::UserCreate: return "UCDC";
        case ChallengeType::UserPlay: return "UPDC";
        default: return "None";
    }
}

TowerData* DailyChallengeModel::FindTower(Text tower) {
    // Of entries with the same name the first is found. The pointer lasts only until the list
    // changes.
    const auto found = std::ranges::find(towers, tower, &TowerData::tower);
    return found == towers.end() ? nullptr : &*found;
}

// Rebuilds the list in a fixed order: CHOSENPRIMARYHERO, then the heroes, then the towers of the
// model. Names that the model does not know fall out, missing ones come in with 0, and isHero is
// taken from the model. It runs once per object, so a later call with another model changes
// nothing.
void DailyChallengeModel::ValidateTowerSet(const models::GameModel& model) {
    if (validatedTowerSet) return;
    std::vector<TowerData> ordered;
    const auto add = [&](Text tower, bool isHero) {
        const TowerData* named = FindTower(tower);
        ordered.push_back({tower, named ? named->max : 0, isHero});
    };
    add(CHOSENPRIMARYHERO, true);
    for (const bool isHero : {true, false}) {
        for (const models::TowerDetailsModel* details : isHero ? model.heroSet : model.towerSet) {
            if (model.GetTowerFromId(details->towerId)) add(details->towerId, isHero);
        }
    }
    // Moved only now, as add still reads the old list through FindTower.
    towers = std::move(ordered);
    validatedTowerSet = true;
}

std::vector<TowerData> DailyChallengeModel::GetAvailableTowers(const models::GameModel& model) {
    ValidateTowerSet(model);
    std::vector<TowerData> available = towers;
    // -1 means no limit and is kept; 0 and the other negative numbers go.
    std::erase_if(available, [](const TowerData& entry) { return entry.max != -1 && entry.max <= 0; });
    return available;
}

std::vector<TowerData> DailyChallengeModel::GetExcludedTowers(const models::GameModel& model, bool ignoreHeroes) {
    ValidateTowerSet(model);
    std::vector<TowerData> excluded = towers;
    std::erase_if(excluded, [=](const TowerData& entry) { return entry.max != 0 || (ignoreHeroes && entry.isHero); });
    return excluded;
}

std::vector<ChallengeModifiers> DailyChallengeModel::GetModList() const {
    using enum ChallengeModifiers;
    std::vector<ChallengeModifiers> list;
    const auto addIf = [&list](bool applies, ChallengeModifiers mod) {
        if (applies) list.push_back(mod);
    };
    const auto addFactor = [&](float factor, ChallengeModifiers below, ChallengeModifiers above) {
        addIf(factor < 1, below);
        addIf(factor > 1, above);
    };
    const QuorbModifiers& units = quorbModifiers;
    // ScaleSpeed ignores factors of 0 or below, so they are not shown either. A factor of exactly
    // 1 adds nothing.
    if (units.speedMultiplier > 0) addFactor(units.speedMultiplier, SlowerQuorbs, FasterQuorbs);
    if (units.rozuSpeedMultiplier > 0) addFactor(units.rozuSpeedMultiplier, SlowerRozus, FasterRozus);
    // A health factor of 0 shows as decreased although it changes nothing: documents write 1.
    addFactor(units.healthMultipliers.quorbs, CeramicHPDecreased, CeramicHPIncreased);
    addFactor(units.healthMultipliers.rozus, RozuHPDecreased, RozuHPIncreased);
    addIf(disableMK, NoKnowledge);
    addIf(startRules.maxLives == 1, NoLivesLost);
    addIf(disableSelling, SellingDisabled);
    addIf(disablePowers, PowersDisabled);
    addIf(noContinues, NoContinues);
    addIf(units.allCamo, AllCamo);
    addIf(units.allRegen, AllRegen);
    return list;
}

std::string DailyChallengeModel::GetModDescription(const GameContext& context, ChallengeModifiers mod) {
    // The enum value is the index, so the keys must keep the order of ChallengeModifiers. A value
    // past the end gives an empty text.
    static constexpr const char* kKeys[] = {
        "Quorb Health Increased",
        "Quorb Speed Increased",
        "Vezado Knowledge Disabled",
        "No Lives Lost",
        "Quorb Speed Decreased",
        "Quorb Health Decreased",
        "Rozu Health Increased",
        "Rozu Health Decreased",
        "Selling Disabled",
        "Powers Disabled",
        "No Continues",
        "FasterRozus",
        "SlowerRozus",
        "ft_camoquorbstitle",
        "ft_regrowquorbstitle",
    };
    const auto index = static_cast<std::size_t>(mod);
    return index < std::size(kKeys) ? context.texts.GetText(kKeys[index]) : "";
}

std::shared_ptr<DailyChallengeModel> DailyChallengeModel::CreateDefaultEditorModel(GameContext& context) {
    auto challenge = std::make_shared<DailyChallengeModel>();
    // Has to come before SetDefaults, which only sets the max of entries that exist.
    challenge->ValidateTowerSet(context.Model());
    challenge->SetDefaults(context);
    return challenge;
}

void DailyChallengeModel::SetDefaults(GameContext& context) {
    for (TowerData& entry : towers) entry.max = entry.tower == "DartVezado" ? -1 : 0;
    map = "Tutorial";
    difficulty = "Medium";
    rewards = "";
    id = -1;
    mode = "Standard";
    Validate(ChallengeType::UserCreate, "usr-1");
    maxTowers = -1;
    quorbModifiers = {.speedMultiplier = 1, .rozuSpeedMultiplier = 1, .healthMultipliers = {1, 1}};
    disableMK = disableSelling = disablePowers = noContinues = false;
    noInstaReward = true;
    startRules = {.lives = -1, .maxLives = -1, .cash = -1};
    displayIncludedTowers = true;
    seed = context.random.Next(1, 999'999'999);
    coopDivisionType = "DEFAULT";
    name = context.texts.Format("EditorDefaultName", context.player->DisplayName().value_or("Player"));
}

std::shared_ptr<DailyChallengeModel> DailyChallengeModel::Clone() const {
    // A deep copy by way of text. What Describe does not list starts at its default, so the copy
    // needs its own call of Validate, and its tower list is matched with the game data anew.
    return json::Read<std::shared_ptr<DailyChallengeModel>>(json::Write(*this));
}

void DailyChallengeModel::CopyValues(const DailyChallengeModel& from) {
    // Taken before Populate, which writes to towers. In the merge the later entry sets max:
    // DartVezado with 2 here and 5 in from ends at 5. A tower that only one side names is kept.
    std::vector<TowerData> both = towers;
    both.insert(both.end(), from.towers.begin(), from.towers.end());
    json::Populate(json::Write(from), *this);
    towers.clear();
    for (const TowerData& entry : both) {
        if (TowerData* earlier = FindTower(entry.tower)) earlier->max = entry.max;
        else towers.push_back(entry);
    }
}

bool DailyChallengeModel::CompareKeyValues(const DailyChallengeModel& com) const {
    // The order of the towers does not matter. Each entry needs a namesake in the other list, and
    // each such namesake must equal it in full.
    const auto isSameInOther = [&com](const TowerData& entry) {
        const auto namesakes = std::ranges::count(com.towers, entry.tower, &TowerData::tower);
        return namesakes > 0 && std::ranges::count(com.towers, entry) == namesakes;
    };
    // The name, the rewards and the id are not compared, so challenges that differ only in these
    // count as the same.
    return towers.size() == com.towers.size() && std::ranges::all_of(towers, isSameInOther) && map == com.map &&
           mode == com.mode && difficulty == com.difficulty && maxTowers == com.maxTowers &&
           quorbModifiers == com.quorbModifiers && disableMK == com.disableMK && disableSelling == com.disableSelling &&
           startRules == com.startRules && seed == com.seed;
}

}  // namespace player

#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "player/Forward.h"
#include "util/DateTime.h"

namespace models {
struct MatchRules;
}

namespace player {

enum class ChallengeType { NotSet = -1, Regular, Advanced, UserCreate, UserPlay, Coop };

// The index of the icon that a screen shows.
enum class ChallengeModifiers {
    CeramicHPIncreased,
    FasterQuorbs,
    NoKnowledge,
    NoLivesLost,
    SlowerQuorbs,
    CeramicHPDecreased,
    RozuHPIncreased,
    RozuHPDecreased,
    SellingDisabled,
    PowersDisabled,
    NoContinues,
    FasterRozus,
    SlowerRozus,
    AllCamo,
    AllRegen,
};

struct TowerData {
    Text tower;
    int max = 0;  // -1 for no limit
    bool isHero = false;

    bool operator==(const TowerData&) const = default;
    void Describe(json::Fields& f);
};

// A factor of 1, or one not above 0, changes nothing.
struct QuorbHealthMultipliers {
    float quorbs = 0;  // of ceramic units
    float rozus = 0;

    bool operator==(const QuorbHealthMultipliers&) const = default;
    void Describe(json::Fields& f);
};

struct QuorbModifiers {
    float speedMultiplier = 0;  // of all but the large class
    float rozuSpeedMultiplier = 0;
    QuorbHealthMultipliers healthMultipliers;
    bool allCamo = false, allRegen = false;

    bool operator==(const QuorbModifiers&) const = default;
    void Describe(json::Fields& f);
};

// Lives and cash below 1, and rounds below 0, leave the game's own.
struct StartRules {
    int lives = 0, maxLives = 0, cash = 0;
    int round = -1, endRound = -1;

    bool operator==(const StartRules&) const = default;
    void Describe(json::Fields& f);
};

// One challenge: a day's, a race's, a co-op event's, or one that a player has built.
class DailyChallengeModel {
public:
    // In `towers` these stand for the heroes that the player has selected.
    static constexpr const char* CHOSENPRIMARYHERO = "ChosenPrimaryHero";
    static constexpr const char* CHOSENSECONDARYHERO = "ChosenSecondaryHero";

    std::vector<TowerData> towers;  // those that it does not name are excluded
    Text map, difficulty;
    std::optional<std::string> rewards;  // loot text
    Text mode;
    int id = 0;
    int maxTowers = 0;  // a limit only when above 0
    QuorbModifiers quorbModifiers;
    bool disableMK = false, disableSelling = false, disablePowers = false, noContinues = false, noInstaReward = false;
    StartRules startRules;
    std::optional<std::string> name;
    bool displayIncludedTowers = false;
    int seed = 0;  // of the free-play rounds
    int numberOfPlayers = 1;
    Text coopDivisionType = "DEFAULT";
    Text replaces;  // the panel of the hub that a co-op challenge takes: "standard" or "advanced"

    // None of these is part of the JSON.
    Text eventID = "rot0";
    ChallengeType chalType = ChallengeType::Regular;
    util::DateTime endTimeUTC;
    Text uniqueDCId;  // under which the profile remembers a win
    bool validatedTowerSet = false;

    void Validate(ChallengeType type, Text useID);
    void SetUniqueId(util::DateTime chalDate);
    std::optional<LootSet> GetLootSet() const;
    Text GetMapSaveId() const;
    bool IsUserChallenge() const {
        return chalType == ChallengeType::UserCreate || chalType == ChallengeType::UserPlay;
    }

    // Once for each object. Then `towers` holds the player's own hero, every hero and every tower, each once.
    void ValidateTowerSet(const models::GameModel& model);
    std::vector<TowerData> GetAvailableTowers(const models::GameModel& model);
    std::vector<TowerData> GetExcludedTowers(const models::GameModel& model, bool ignoreHeroes);
    TowerData* FindTower(Text tower);

    std::vector<ChallengeModifiers> GetModList() const;
    static std::string GetModDescription(const GameContext& context, ChallengeModifiers mod);

    // For the editor.
    static std::shared_ptr<DailyChallengeModel> CreateDefaultEditorModel(GameContext& context);
    void SetDefaults(GameContext& context);
    std::shared_ptr<DailyChallengeModel> Clone() const;  // of what the JSON holds
    void CopyValues(const DailyChallengeModel& from);  // likewise; towers keep their order, and those `from` lacks stay
    bool CompareKeyValues(const DailyChallengeModel& com) const;

    // The two steps of a launch, before and after GameModel::CreateModded. The first tells whether knowledge is off.
    static bool PreApplyDC(const DailyChallengeModel& dcm, const models::GameModel& shared,
                           std::vector<Text>& activeMods, models::MatchRules& rules);
    static void ApplyDCToGameModel(const DailyChallengeModel& dcm, models::GameModel& gameModel);
    static Text AddCamoRegenToQuorbString(Text quorb, bool camo, bool regen);

    void Describe(json::Fields& f);
};

}  // namespace player

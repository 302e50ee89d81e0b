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

// What makes a challenge special. Its number is the index of its icon on the screens.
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
    int max = 0;  // how many of it may stand at a time: 0 forbids it, -1 sets no limit
    bool isHero = false;

    bool operator==(const TowerData&) const = default;
    void Describe(json::Fields& f);
};

// A factor of 1, or one not above 0, changes nothing.
struct QuorbHealthMultipliers {
    float quorbs = 0;  // of ceramic units only
    float rozus = 0;   // of the carriers

    bool operator==(const QuorbHealthMultipliers&) const = default;
    void Describe(json::Fields& f);
};

struct QuorbModifiers {
    float speedMultiplier = 0;      // of all units but the carriers (QuorbModel.isRozu)
    float rozuSpeedMultiplier = 0;  // of the carriers
    QuorbHealthMultipliers healthMultipliers;
    bool allCamo = false, allRegen = false;

    bool operator==(const QuorbModifiers&) const = default;
    void Describe(json::Fields& f);
};

// If lives or cash are below 1, or a round is below 0, the game's own value counts.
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

    std::vector<TowerData> towers;  // a tower that is not in the list is forbidden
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
    int seed = 0;  // decides what comes in the free-play rounds
    int numberOfPlayers = 1;
    Text coopDivisionType = "DEFAULT";
    Text replaces;  // the panel of the hub that a co-op challenge takes: "standard" or "advanced"

    // None of these is part of the JSON.
    Text eventID = "rot0";
    ChallengeType chalType = ChallengeType::Regular;
    util::DateTime endTimeUTC;
    Text uniqueDCId;  // a player's profile notes a win under this id
    bool validatedTowerSet = false;

    void Validate(ChallengeType type, Text useID);
    void SetUniqueId(util::DateTime chalDate);
    std::optional<LootSet> GetLootSet() const;
    Text GetMapSaveId() const;
    bool IsUserChallenge() const {
        return chalType == ChallengeType::UserCreate || chalType == ChallengeType::UserPlay;
    }

    // Completes `towers`: afterwards it lists the player's chosen hero, every hero and every tower, in this order. Only
    // the first call does something.
    void ValidateTowerSet(const models::GameModel& model);
    std::vector<TowerData> GetAvailableTowers(const models::GameModel& model);
    std::vector<TowerData> GetExcludedTowers(const models::GameModel& model, bool ignoreHeroes);
    TowerData* FindTower(Text tower);

    std::vector<ChallengeModifiers> GetModList() const;
    static std::string GetModDescription(const GameContext& context, ChallengeModifiers mod);

    // For the editor.
    static std::shared_ptr<DailyChallengeModel> CreateDefaultEditorModel(GameContext& context);
    void SetDefaults(GameContext& context);
    // These two copy only what is part of the JSON. CopyValues keeps the order of `towers`, and those that `from`
    // lacks.
    std::shared_ptr<DailyChallengeModel> Clone() const;
    void CopyValues(const DailyChallengeModel& from);
    bool CompareKeyValues(const DailyChallengeModel& com) const;

    // Called when a match is launched, before and after GameModel::CreateModded. PreApplyDC returns whether the
    // challenge switches knowledge off.
    static bool PreApplyDC(const DailyChallengeModel& dcm, const models::GameModel& shared,
                           std::vector<Text>& activeMods, models::MatchRules& rules);
    static void ApplyDCToGameModel(const DailyChallengeModel& dcm, models::GameModel& gameModel);
    static Text AddCamoRegenToQuorbString(Text quorb, bool camo, bool regen);

    void Describe(json::Fields& f);
};

}  // namespace player

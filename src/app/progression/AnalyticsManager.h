/*
 * Gives the rest of the game one method for each kind of event, taking the facts of that event as
 * plain arguments. Below them the private Report takes an event's name with a list of Field, and
 * Post takes a name with a finished body and runs as a coroutine. Field turns texts, numbers and
 * tiers into strings, so that one list can mix them. What must last between calls, such as the
 * session's number and the two positions in a match's record, is kept in members, and a static
 * weak reference leads to the component.
 */
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

#include "app/Names.h"
#include "player/loot/LootFrom.h"
#include "player/profile/Holdings.h"

namespace models {
// A forward declaration is enough, since this header takes the type only by reference.
struct RivazozuzOzuDuzo;
}

namespace app {

// Tells the host what is played. Each event is one signed request, sent at once and then forgotten; before Initialise
// events are dropped. What PlayerEvents announces is reported without anybody's asking.
class AnalyticsManager final : public Component {
public:
    COMPONENT(AnalyticsManager, Component)
    static inline Weak<AnalyticsManager> instance;

    // Shared by EndTrack, EndDailyChallenge, EndRace and RetrieveTopScoreAndPostRaceAnalytics, so
    // a new value concerns all four.
    enum class EndMapState { won, lost, quit };

    void Initialise();
    void StartSession();
    void FirstSession();  // once for each profile

    // After each round: reports what was placed and used in it, adds its statistics to the profile, and saves.
    void UpdateProfileAnalytics(const models::RivazozuzOzuDuzo& change);
    void SkipRecordedChanges();  // what the record of a restored match holds was reported in its time

    // With all that belongs to a challenge or a race.
    void ReportStartOfMatch();
    void EndTrackanalytics();  // as a match is left
    void RetrieveTopScoreAndPostRaceAnalytics(EndMapState state);

    // A match
    void StartTrack(Text gameMode, bool resumedGame, Text coopMode, Text mapName, Text difficulty, bool overwroteSave,
                    int knowledgePoints, float vezadoMoney, Text heroSelected, Text eventId, int rank);
    // Money and knowledge points stand in the opposite order to StartTrack, and both are int here,
    // so the compiler does not notice when they are swapped.
    void StartDailyChallenge(Text mapName, Text difficulty, int challengeId, Text challengeType, int vezadoMoney,
                             int knowledgePoints, Text heroSelected);
    // Freeplay and a match without lost lives come as flags of their own, because the state tells
    // only won, lost or quit.
    void EndTrack(EndMapState state, bool wasFreeplay, int roundsReached, int livesLeft, bool noLivesLost);
    void EndDailyChallenge(EndMapState state, int challengeId, Text challengeType, int roundReached, int livesLeft,
                           bool noLivesLost);
    void FirstTimeWin(Text gameMode, Text difficulty, Text mapName);
    // Neighbouring numbers convert into one another without an error, so a call must keep exactly
    // to this order.
    void EndRace(Text eventID, int roundReached, bool wasBestTime, EndMapState state, int currCash, int currLives,
                 int towersPlaced, float timeRecorded, float averageTowerAttackSpeed, float averageTowerDamage,
                 float averageTowerPierce, int abilitiesUsed, int cashSpent);
    void PlaceTower(int gameId, Text towerName, int roundId, int x, int y);
    void PlaceHero(int gameId, Text heroName, int roundId, int x, int y);
    void UsePower(int gameId, Text powerName, int roundId, int x, int y, int powersRemaining);
    void UpgradeUnit(Text unitName, Text upgradeName, player::Tiers upgradeId, int roundId, int cashSpent, int x,
                     int y);
    void LevelUpHero(Text heroName, int newLevel, int cashSpent, int roundId, Text map, Text difficulty);
    void SellVezado(Text vezadoName, int roundId, player::Tiers rawTier, int cashReceived, int cashBalance);
    void UseActivatedAbility(Text abilityUsed, int roundId, int livesLeft);
    void UseInstaVezado(Text vezadoType, player::Tiers rawTier);

    // After a defeat
    void UseContinue(Text map, Text difficulty, int mmSpent, int roundReached);
    void UseCoopContinue(Text map, Text difficulty, int mmSpent, int roundReached);
    void RestartGame(Text map, Text difficulty, int roundReached);
    void RestartCoopGame(Text map, Text difficulty, int roundReached);
    void RestartRace(Text eventID, int mmSpent, int mmLeft);

    // Progress
    void RankUp(int rankReached);
    void UnlockTowerTier(std::string_view tierUnlocked, Text towerName, Text upgradeName, int xpSpent, int xpLeftover);
    void UnlockKnowledge(int pointsSpent, Text knowledgeName, Text knowledgeTree, int pointsLeft);
    void GainKnowledgePoints(int pointsEarnt, Text howEarnt);
    void GainVezadoMoney(int amountGained, Text gainedBy);
    void SpendVezadoMoney(int amountSpent, Text spentOn, int amountLeft);
    void GetPower(Text powerName, int quantity, int mmSpent, player::LootFrom gainedBy);
    void GetInstaVezado(Text vezadoName, player::Tiers rawTier, player::LootFrom source);
    void UnlockHero(Text heroName, int playerLevel);
    void UnlockHeroSkin(Text heroName, Text skinName, int playerLevel);
    void SelectHero(Text heroName);
    void UnlockAchievement(std::string_view achievementName);
    void TutorialStepComplete(int tutorialStep);

    // Races
    void StartRace(Text eventID);
    void EarntBadge(Text raceEventID, player::RaceBadgeType badgeType);
    void EarntTrophies(Text raceEventID, int quantity);
    void HackerDetected(Text triggeredBy, Text hackType, std::string_view hackedValue, bool triggerEverytime);

    // Co-op
    void CoopCreatedMatch(int numPlayers, Text mapName, Text difficulty, Text mode, std::string_view matchId);
    void CoopSetPublic(std::string_view matchId);
    void CoopJoinedMatchWithCode(std::string_view matchId);
    void CoopStartQuickMatch(Text matchType);
    void CoopJoinedQuickMatch(Text matchType, std::string_view matchId);
    void CoopLeftLobby(std::string_view matchId);
    void DesyncDetected(Text map, Text difficulty, int numOfPlayers, int roundReached);
    void ShowPlayerPause(Text map, Text difficulty, int numOfPlayers, int roundReached, bool wasMe);
    void ShowColourOfPlayerPause(Text colour);
    void PlayerDisconnected(Text map, Text difficulty, int numOfPlayers, int roundReached, std::string_view reason);
    void SendEmote(Text emoteId);
    void SendMute(bool muted);

    // The device and the account
    void DeviceModel(std::string_view modelName);
    void AccountMerged(Text newUserId);
    void TXNetworkingError(Text type, std::string_view info, Text url);
    void ReportAttribution(std::string_view conversionDate, std::string_view clickDate, std::string_view campaignName,
                           std::string_view adGroupName, std::string_view keyword, int adGroupId, int campaignId,
                           bool attribution);

private:
    // One whose Text is absent is left out. Truth is 1 or 0.
    struct Field {
        // This constructor can leave text absent. Those with a body below always set it, so an
        // empty string given to them is still a value.
        Field(const char* name, Text text);
        Field(const char* name, std::string_view text) : name(name), text(text) {}
        Field(const char* name, const std::string& text) : name(name), text(text) {}
        // Without this overload a literal would convert equally well to std::string_view and to
        // std::string, and the call would be ambiguous. The pointer must not be null, as a
        // std::string is built from it.
        Field(const char* name, const char* text) : name(name), text(text) {}
        // A bool arrives here too: its promotion to int is preferred to a conversion to float, so
        // true is written as "1" and false as "0".
        Field(const char* name, int number) : name(name), text(std::to_string(number)) {}
        Field(const char* name, float number);
        Field(const char* name, const player::Tiers& tiers) : name(name), text(player::DigitsOf(tiers)) {}

        // Not owned, so it must outlive the Field, as a string literal does.
        const char* name;
        // An owned copy, so a view passed to a constructor may end once the Field is built.
        std::optional<std::string> text;
    };
    static Field GameNumber();
    // Unlike in Report, sendAnalyticsIfHacker has no default here, so each call has to decide.
    void ReportSession(std::string_view eventName, bool sendAnalyticsIfHacker);

    void OnWake() override;
    void ReportChanges();
    // The list's array ends with the calling expression, so whatever is needed after the call must
    // be copied out of it first.
    void Report(std::string_view eventName, std::initializer_list<Field> fields, bool sendAnalyticsIfHacker = false);
    // Both strings are taken by value because a coroutine keeps such parameters in its own frame;
    // a view could dangle once the caller has gone on.
    Task<> Post(std::string eventName, std::string body);
    Task<> RefreshStanding();

    bool sendAnalytics = false, hackerDetectedWasCalled = false;
    int sessionId = -1;
    // Two positions, because placed towers and activated powers are counted separately.
    std::size_t processedTowerIndex = 0, processedPowerActivateIndex = 0;
    std::vector<std::string> disabledEventNames;
};

}  // namespace app

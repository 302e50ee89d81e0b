/*
 * Maps the settings of coop play to and from JSON, and turns the switches for quick matches into
 * lists of values. The groups are nested: Coop describes its timers, network values, kicking rules
 * and quick match settings, and the last of these holds buckets with switches for tracks, players,
 * difficulties and modes. In the file a choice is a named flag; GetArray gives the values of those
 * that are on.
 */
#include "player/settings/CoopSettings.h"

#include "json/Json.h"
#include "models/game/Difficulty.h"

namespace player {
namespace {

using models::DifficultyType;
using models::ModeType;

// The result keeps the order in which the switches are listed and is empty when none is on.
// Callers must name T, since it cannot be deduced from nested braces.
template <class T>
std::vector<T> SwitchedOn(std::initializer_list<std::pair<bool, T>> switches) {
    std::vector<T> values;
    for (const auto& [isOn, value] : switches) {
        if (isOn) values.push_back(value);
    }
    return values;
}

}  // namespace

void TimerSkuSettings::Describe(json::Fields& f) {
    FIELDS(maxLobbyWaitTime, lobbyStartWaitTime, defeatScreenWaitTime, defeatScreenStartsInTime, idleLobbyExpireTime,
           mapLoadTimeout, reconnectIntervalSeconds, maxReconnectAttempts, latencyCheckPeriodSeconds,
           latencyCheckTimeoutSeconds, latencyFailsBeforeReconnect);
}

void NetworkVariables::Describe(json::Fields& f) {
    FIELDS(inputDelayLatencyMultiplier, inputDelayMin, inputDelayMax, signoffIntervalAsInputDelayMultiplier,
           timeScaleMin, timeScaleMax, timeScaleThresholdToStart, timeScaleThresholdToStopAsMultiplierOfStart,
           timeScaleTargetRatio, timeScaleChangePerSecond, cursorUpdateInterval, syncCheckInterval, allowResync,
           timeScaleDeclareSampleRange, timeScaleDeclareThresholdRatio, timeScaleDeclareReductionMultiplier,
           timeScaleDeclareRecoveryThresholdRatio, timeScaleDeclareRecoveryMultiplier);
}

// With beginner and expert on, the result is "Beginner", "Expert".
std::vector<Text> QuickMatchSkuSettings::Tracktypes::GetArray() const {
    return SwitchedOn<Text>(
        {{beginner, "Beginner"}, {intermediate, "Intermediate"}, {advanced, "Advanced"}, {expert, "Expert"}});
}

void QuickMatchSkuSettings::Tracktypes::Describe(json::Fields& f) { FIELDS(beginner, intermediate, advanced, expert); }

// Gives the numbers of players themselves, not positions in the list: two and four switched on
// give 2 and 4.
std::vector<int> QuickMatchSkuSettings::Players::GetArray() const {
    return SwitchedOn<int>({{two, 2}, {three, 3}, {four, 4}});
}

void QuickMatchSkuSettings::Players::Describe(json::Fields& f) { FIELDS(two, three, four); }

std::vector<Text> QuickMatchSkuSettings::Difficulties::GetArray() const {
    return SwitchedOn<Text>(
        {{easy, DifficultyType::Easy}, {medium, DifficultyType::Medium}, {hard, DifficultyType::Hard}});
}

void QuickMatchSkuSettings::Difficulties::Describe(json::Fields& f) { FIELDS(easy, medium, hard); }

// A new mode needs an entry here and one in Describe. Without this one its switch would be read
// but have no effect on the list; without the other it would keep its start value. The flag and
// the mode may differ in name, as magicVezadosOnly and MagicOnly do.
std::vector<Text> QuickMatchSkuSettings::Modes::GetArray() const {
    return SwitchedOn<Text>({
        {standard, ModeType::Standard},
        {primaryOnly, ModeType::PrimaryOnly},
        {deflation, ModeType::Deflation},
        {militaryOnly, ModeType::MilitaryOnly},
        {apopalypse, ModeType::Apopalypse},
        {reverse, ModeType::Reverse},
        {magicVezadosOnly, ModeType::MagicOnly},
        {doubleRozuHealth, ModeType::DoubleRozuHealth},
        {halfCash, ModeType::HalfCash},
        {alternateQuorbsRounds, ModeType::AlternateQuorbsRounds},
        {derorevivi, ModeType::Derorevivi},
        {zedada, ModeType::ZEDADA},
    });
}

void QuickMatchSkuSettings::Modes::Describe(json::Fields& f) {
    FIELDS(standard, primaryOnly, deflation, militaryOnly, apopalypse, reverse, magicVezadosOnly, doubleRozuHealth,
           halfCash, alternateQuorbsRounds, derorevivi, zedada);
}

void QuickMatchSkuSettings::Bucket::Describe(json::Fields& f) {
    FIELDS(trackTypes, players, difficulties, modes, lvlLock);
}

void QuickMatchSkuSettings::Describe(json::Fields& f) { FIELDS(buckets, matchByDeviceSpec, compatibleSpecs); }

void Coop::KickingSettings::Describe(json::Fields& f) {
    FIELDS(latencyWarningThresholdTimeMs, disconnectThresholdStrikes, lagThresholdSteps, pauseForSyncTimeSeconds,
           pauseForLongTimeSeconds, appBackgroundThresholdTimeSeconds, initialSettleTimeSeconds);
}

void Coop::Describe(json::Fields& f) {
    FIELDS(quickMatch, timerSettings, networkVariables, kickingSettings, compatibleVersions, coopUnlockLevel);
}

}  // namespace player

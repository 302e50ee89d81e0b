/*
 * Tells the JSON reader which members of the settings structs belong to the document. Structs
 * nest, and each lists only its own members, so reading ServerSettings leads down to the single
 * numbers.
 */
#include "player/settings/ServerSettings.h"

#include "json/Json.h"

namespace player {

void Quality::RenderQualityData::Describe(json::Fields& f) { FIELDS(high, low); }

void Quality::ResolutionData::Describe(json::Fields& f) { FIELDS(half, quarter); }

void Quality::Describe(json::Fields& f) { FIELDS(renderQuality, resolution); }

void NewsPanel::Describe(json::Fields& f) {
    FIELDS(crossPromo, dailyChallenge, advancedChallenge, race, coopChallenge);
}

void CEMod::Describe(json::Fields& f) { FIELDS(min, max, chanceToMod); }

void ChallengeEditorSettings::Restrictions::Describe(json::Fields& f) {
    FIELDS(endRound, quorbSpeed, rozuSpeed, ceramicHealth, rozuHealth);
}

// Even yes-or-no settings such as allCamo are a CEMod, so the document gives an object with min,
// max and chanceToMod for them.
void ChallengeEditorSettings::RandomGenerator::Describe(json::Fields& f) {
    FIELDS(maxTowers, towerCount, chanceForTower, chanceForHero, quorbSpeed, rozuSpeed, ceramicHealth, rozuHealth,
           disableMK, disableSelling, disablePowers, noContinues, startLives, maxLives, startRound, endRound, startCash,
           noLivesLost, allCamo, allRegen);
}

void ChallengeEditorSettings::Describe(json::Fields& f) { FIELDS(enabled, restrictions, randomGenerator); }

void ServerSettings::SaveFile::Describe(json::Fields& f) { FIELDS(ignoreCorrupted); }

// A document without imageUrlPrefix leaves it empty, which is the sign for RemoteSettings::Use to
// fill it in.
void ServerSettings::Describe(json::Fields& f) {
    FIELDS(imageUrlPrefix, quality, newMapIcon, newsPanelPriority, dailyResetUTCOffset, mkFullRespecCost,
           rateMePopupVersion, playSessionCheckPeriodSeconds, dataBackupPeriodSeconds, coopEnabled, challengeEditor,
           coop, skuCacheLifeInSec, saveFile);
}

// Read beside ServerSettings, as a section of SkuSettings, and not within it.
void VersionSettings::Describe(json::Fields& f) { FIELDS(minimum, current, popupIntervalDays, update_url); }

}  // namespace player

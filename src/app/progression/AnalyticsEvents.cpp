// The vocabulary that the host knows. Some names end in a blank, and must.
#include <utility>

#include "app/boot/Game.h"
#include "app/game/InGame.h"
#include "app/progression/AnalyticsManager.h"
#include "bridge/VistaToSimulation.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"

namespace app {
namespace {

// Capitalised on purpose of the event names that use it. Other events spell truth differently,
// "yes" in startTrack and "true" in iadAttribution, so the spellings are not interchangeable.
const char* InWords(bool truth) { return truth ? "True" : "False"; }

// The value of the state is the index, so the words must stay in the order of EndMapState, and a
// state added there needs a word here.
const char* NameOf(AnalyticsManager::EndMapState state) {
    constexpr const char* names[] = {"won", "lost", "quit"};
    return names[static_cast<int>(state)];
}

}  // namespace

// ---- a match --------------------------------------------------------------------------------------------------------

void AnalyticsManager::StartTrack(Text gameMode, bool resumedGame, Text coopMode, Text mapName, Text difficulty,
                                  bool overwroteSave, int knowledgePoints, float vezadoMoney, Text heroSelected,
                                  Text eventId, int rank) {
    // Raised before GameNumber() is read below, so the new match reports under its own number: a
    // stored 41 becomes 42, and startTrack and the events after it carry 42. Calling this twice
    // for one match would split its events over two numbers.
    ++CurrentPlayer().GetAnalyticsInfo().gameID;
    Report("startTrack", {{"game_mode", gameMode},
                          {"resumed_game", resumedGame ? "yes" : "no"},
                          {"coop_mode", coopMode},
                          {"map_name", mapName},
                          {"difficulty", difficulty},
                          {"overwrote_save", overwroteSave},
                          {"vezado_money", vezadoMoney},
                          {"knowledge_points", knowledgePoints},
                          GameNumber(),
                          {"hero_selected", heroSelected.View()},
                          {"event_id", eventId.View()},
                          {"rank", rank}});
}

// Call it after StartTrack, which raises the number that GameNumber() reads; the other way round,
// the challenge would carry the number of the previous match. The money is a whole number here and
// a float in startTrack, so a balance of 1250.75 arrives as 1250. A null hero is left out of the
// form, because heroSelected is passed as Text.
void AnalyticsManager::StartDailyChallenge(Text mapName, Text difficulty, int challengeId, Text challengeType,
                                           int vezadoMoney, int knowledgePoints, Text heroSelected) {
    Report("startDailyChallenge", {{"map_name", mapName},
                                   {"challenge_id", challengeId},
                                   {"challenge_type", challengeType},
                                   {"difficulty", difficulty},
                                   {"vezado_money", vezadoMoney},
                                   {"knowledge_points", knowledgePoints},
                                   GameNumber(),
                                   {"hero_selected", heroSelected}});
}

// With the end round at 40, a player who dies in round 52 is reported by EndTrackanalytics as
// "lost" with was_freeplay true and round_reached 52. Being in freeplay therefore does not by
// itself mean a win.
void AnalyticsManager::EndTrack(EndMapState state, bool wasFreeplay, int roundsReached, int livesLeft,
                                bool noLivesLost) {
    Report("endTrack", {GameNumber(),
                        {"win_loss_quit", NameOf(state)},
                        {"was_freeplay", wasFreeplay},
                        {"round_reached", roundsReached},
                        {"lives_left", livesLeft},
                        {"no_lives_lost", noLivesLost}});
}

// EndTrackanalytics sends this in addition to endTrack, and just when the end round was reached,
// so from there the state is won or lost but not quit. Both events carry the same game_id, which
// ties them together.
void AnalyticsManager::EndDailyChallenge(EndMapState state, int challengeId, Text challengeType, int roundReached,
                                         int livesLeft, bool noLivesLost) {
    Report("endDailyChallenge", {GameNumber(),
                                 {"challenge_id", challengeId},
                                 {"challenge_type", challengeType},
                                 {"win_loss_quit", NameOf(state)},
                                 {"round_reached", roundReached},
                                 {"lives_left", livesLeft},
                                 {"no_lives_lost", noLivesLost}});
}

// The number is read at the time of the call, so this has to go out before the next StartTrack
// raises it.
void AnalyticsManager::FirstTimeWin(Text gameMode, Text difficulty, Text mapName) {
    Report("firstTimeWin", {{"game_mode", gameMode}, {"difficulty", difficulty}, {"map_name", mapName}, GameNumber()});
}

// Carries no game_id; a race is told apart by its event_id. The integers and the floats stand side
// by side in the parameters and in another order than in the form, so two swapped arguments would
// compile and be reported under each other's names.
void AnalyticsManager::EndRace(Text eventID, int roundReached, bool wasBestTime, EndMapState state, int currCash,
                               int currLives, int towersPlaced, float timeRecorded, float averageTowerAttackSpeed,
                               float averageTowerDamage, float averageTowerPierce, int abilitiesUsed, int cashSpent) {
    Report("endRace", {{"event_id", eventID},
                       {"round_reached", roundReached},
                       {"time_recorded", timeRecorded},
                       {"was_best_score", InWords(wasBestTime)},
                       {"win_loss_quit", NameOf(state)},
                       {"current_cash", currCash},
                       {"current_lives", currLives},
                       {"towers_placed", towersPlaced},
                       {"abilities_used", abilitiesUsed},
                       {"cash_spent", cashSpent},
                       {"average_tower_attack_speed", averageTowerAttackSpeed},
                       {"average_tower_damage", averageTowerDamage},
                       {"average_tower_pierce", averageTowerPierce}});
}

// The number is passed in, unlike in most match events, because ReportChanges reads it once for a
// whole batch of placements.
void AnalyticsManager::PlaceTower(int gameId, Text towerName, int roundId, int x, int y) {
    Report("placeTower", {{"game_id", gameId}, {"tower_name", towerName}, {"round_id", roundId}, {"x", x}, {"y", y}});
}

// A hero is a placement like a tower, but under its own event and with hero_name in place of
// tower_name. ReportChanges picks between the two by the isHero mark of the record.
void AnalyticsManager::PlaceHero(int gameId, Text heroName, int roundId, int x, int y) {
    Report("placeHero", {{"game_id", gameId}, {"hero_name", heroName}, {"round_id", roundId}, {"x", x}, {"y", y}});
}

// ReportChanges looks up powersRemaining when it reports, not when the power was used. Two uses of
// one power in the same batch can therefore carry the same count.
void AnalyticsManager::UsePower(int gameId, Text powerName, int roundId, int x, int y, int powersRemaining) {
    Report("usePower", {{"game_id", gameId},
                        {"power_name", powerName},
                        {"round_id", roundId},
                        {"x", x},
                        {"y", y},
                        {"powers_remaining", powersRemaining}});
}

// Takes the number from GameNumber() where PlaceTower gets it from its caller; both come from the
// same counter, so upgrades and placements of one match can be joined by game_id.
void AnalyticsManager::UpgradeUnit(Text unitName, Text upgradeName, player::Tiers upgradeId, int roundId, int cashSpent,
                                   int x, int y) {
    Report("upgradeUnit", {GameNumber(),
                           {"unit_name", unitName},
                           {"upgrade_name", upgradeName},
                           {"upgrade_id", upgradeId},
                           {"round_id", roundId},
                           {"cash_spent", cashSpent},
                           {"x", x},
                           {"y", y}});
}

// The round goes out as current_round here, but as round_id in the placement and upgrade events.
// The names belong to the event, so they must not be made uniform on one side alone.
void AnalyticsManager::LevelUpHero(Text heroName, int newLevel, int cashSpent, int roundId, Text map, Text difficulty) {
    Report("levelUpHero", {GameNumber(),
                           {"hero_name", heroName},
                           {"new_level", newLevel},
                           {"cash_spent", cashSpent},
                           {"current_round", roundId},
                           {"map", map},
                           {"difficulty", difficulty}});
}

// The tier is sent as vezado_tier, as in getInstaVezado, while useInstaVezado calls it tier.
void AnalyticsManager::SellVezado(Text vezadoName, int roundId, player::Tiers rawTier, int cashReceived,
                                  int cashBalance) {
    Report("sellVezado", {GameNumber(),
                          {"vezado_name", vezadoName},
                          {"round_id", roundId},
                          {"vezado_tier", rawTier},
                          {"cash_received", cashReceived},
                          {"cash_balance", cashBalance}});
}

// Sent at once from the listener that ReportStartOfMatch sets up, not gathered in a batch like
// placements and powers. The lives arrive there as a float and are cut to whole ones, so 99.5 is
// reported as 99.
void AnalyticsManager::UseActivatedAbility(Text abilityUsed, int roundId, int livesLeft) {
    Report("useActivatedAbility",
           {GameNumber(), {"ability_used", abilityUsed}, {"round_id", roundId}, {"lives_left", livesLeft}});
}

void AnalyticsManager::UseInstaVezado(Text vezadoType, player::Tiers rawTier) {
    if (!InGame::Simulation()) return;  // one that was not placed is not in use
    // The round comes from the bridge, so the check for a running simulation has to stay ahead of
    // this list. Both counts are read at this moment: the first covers the insta towers as a
    // whole, the second just the group of vezadoType.
    Report("useInstaVezado", {{"vezado_type", vezadoType},
                              {"tier", rawTier},
                              GameNumber(),
                              {"game_reward", Game::GetVezadoMoneyRewardOfMatch()},
                              {"round_id", Bridge().GetCurrentRound()},
                              {"instas_remaining ", CurrentPlayer().GetNumberOfInstaTowers()},
                              {"instas_this_class_remaining ", CurrentPlayer().GetInstaTowerGroupQuanity(vezadoType)}});
}

// ---- after a defeat -------------------------------------------------------------------------------------------------

void AnalyticsManager::UseContinue(Text map, Text difficulty, int mmSpent, int roundReached) {
    Report("useContinue", {GameNumber(),
                           {"map", map},
                           {"difficulty", difficulty},
                           {"round_reached", roundReached},
                           {"mm_spent", mmSpent}});
}

// Has the same fields as useContinue, with the kind of game told by the event name alone. A field
// added to one belongs in the other if the two are to stay comparable.
void AnalyticsManager::UseCoopContinue(Text map, Text difficulty, int mmSpent, int roundReached) {
    Report("useCoopContinue", {GameNumber(),
                               {"map", map},
                               {"difficulty", difficulty},
                               {"round_reached", roundReached},
                               {"mm_spent", mmSpent}});
}

// Takes no price and sends mm_spent as 0, which gives a restart the same fields as a continue, so
// the choices after a defeat can be set side by side.
void AnalyticsManager::RestartGame(Text map, Text difficulty, int roundReached) {
    Report("restartGame",
           {GameNumber(), {"map", map}, {"difficulty", difficulty}, {"round_reached", roundReached}, {"mm_spent", 0}});
}

// The co-op twin of restartGame, again with a fixed mm_spent of 0.
void AnalyticsManager::RestartCoopGame(Text map, Text difficulty, int roundReached) {
    Report("restartCoopGame",
           {GameNumber(), {"map", map}, {"difficulty", difficulty}, {"round_reached", roundReached}, {"mm_spent", 0}});
}

// The name sent is restartRaceForMM, not the name of the method. It is also the name by which the
// event is looked up once the host has disabled it. Here the price is real and comes with what is
// left after it.
void AnalyticsManager::RestartRace(Text eventID, int mmSpent, int mmLeft) {
    Report("restartRaceForMM", {{"event_id", eventID}, {"mm_spent", mmSpent}, {"mm_left", mmLeft}});
}

// ---- progress -------------------------------------------------------------------------------------------------------

void AnalyticsManager::RankUp(int rankReached) { Report("rankUp", {{"rank_reached", rankReached}}); }

// From the player's events the price arrives as a float and OnWake cuts it to a whole number
// before calling this; the leftover is an integer already.
void AnalyticsManager::UnlockTowerTier(std::string_view tierUnlocked, Text towerName, Text upgradeName, int xpSpent,
                                       int xpLeftover) {
    Report("unlockTowerTier", {{"tier_unlocked", tierUnlocked},
                               {"tower_name", towerName},
                               {"upgrade_name", upgradeName},
                               {"xp_spent", xpSpent},
                               {"xp_leftover", xpLeftover}});
}

// OnWake connects this method directly, so its parameters must keep the order and types of the
// unlockKnowledge event. Points spent and points left are both integers, and the compiler would
// not notice them swapped.
void AnalyticsManager::UnlockKnowledge(int pointsSpent, Text knowledgeName, Text knowledgeTree, int pointsLeft) {
    Report("unlockKnowledge", {{"points_spent", pointsSpent},
                               {"knowledge_name", knowledgeName},
                               {"knowledge_tree", knowledgeTree},
                               {"points_left", pointsLeft}});
}

// The spelling "earnt" is part of both field names; correcting it would send fields under names
// the host does not know.
void AnalyticsManager::GainKnowledgePoints(int pointsEarnt, Text howEarnt) {
    Report("gainKnowledgePoints", {{"points_earnt", pointsEarnt}, {"how_earnt", howEarnt}});
}

void AnalyticsManager::GainVezadoMoney(int amountGained, Text gainedBy) {
    Report("gainVezadoMoney", {{"amount_gained", amountGained}, {"gained_by", gainedBy}});
}

// Just the amount spent is truncated on the way from the player's event; what is left is passed
// through as it came.
void AnalyticsManager::SpendVezadoMoney(int amountSpent, Text spentOn, int amountLeft) {
    Report("spendVezadoMoney", {{"amount_spent", amountSpent}, {"spent_on", spentOn}, {"amount_left", amountLeft}});
}

// When it comes from the getPower event the price is 0, since that event has none to give. A
// caller that knows the price has to call this method itself.
void AnalyticsManager::GetPower(Text powerName, int quantity, int mmSpent, player::LootFrom gainedBy) {
    Report("getPower", {{"power_name", powerName},
                        {"quantity", quantity},
                        {"mm_spent", mmSpent},
                        {"gained_by", player::NameOf(gainedBy)}});
}

// The origin goes out as source here, but as gained_by in getPower, though both are a LootFrom
// turned into a word by the same function.
void AnalyticsManager::GetInstaVezado(Text vezadoName, player::Tiers rawTier, player::LootFrom source) {
    Report("getInstaVezado",
           {{"vezado_name", vezadoName}, {"vezado_tier", rawTier}, {"source", player::NameOf(source)}});
}

void AnalyticsManager::UnlockHero(Text heroName, int playerLevel) {
    Report("unlockHero", {{"hero_name", heroName}, {"player_level", playerLevel}});
}

// Both names are passed as Text, so one that is null is left out of the form and the event is sent
// without it.
void AnalyticsManager::UnlockHeroSkin(Text heroName, Text skinName, int playerLevel) {
    Report("unlockHeroSkin", {{"hero_name", heroName}, {"hero_skin_name", skinName}, {"player_level", playerLevel}});
}

void AnalyticsManager::SelectHero(Text heroName) { Report("selectHero", {{"hero_name", heroName}}); }

// Takes the name as a view, so there is no null here to be left out.
void AnalyticsManager::UnlockAchievement(std::string_view achievementName) {
    Report("unlockAchievement", {{"achievement_name", achievementName}});
}

void AnalyticsManager::TutorialStepComplete(int tutorialStep) {
    Report("tutorialStepComplete", {{"tutorial_step", tutorialStep}});
}

// ---- races ----------------------------------------------------------------------------------------------------------

void AnalyticsManager::StartRace(Text eventID) { Report("startRace", {{"event_id", eventID}}); }

void AnalyticsManager::EarntBadge(Text raceEventID, player::RaceBadgeType badgeType) {
    // The cast lets one comparison catch both ends: a negative value such as -1 turns into a huge
    // unsigned number and fails the check below just as one past the last name does.
    const auto kind = static_cast<std::size_t>(badgeType);
    if (kind >= std::size(player::kRaceBadgeNames)) return;  // loot text may give any number
    Report("earntBadge", {{"badge_type", player::kRaceBadgeNames[kind]}, {"event_id ", raceEventID}});
}

// The blank in "event_id " is shared with earntBadge. The other race events, startRace, endRace
// and restartRaceForMM, send the name without it.
void AnalyticsManager::EarntTrophies(Text raceEventID, int quantity) {
    Report("earntTrophies", {{"trophy_amount", quantity}, {"event_id ", raceEventID}});
}

void AnalyticsManager::HackerDetected(Text triggeredBy, Text hackType, std::string_view hackedValue,
                                      bool triggerEverytime) {
    // The mark is set by each call, whatever is decided next. The first call gets through; later
    // ones need triggerEverytime. A first call with triggerEverytime also uses up the turn of an
    // ordinary call after it. The mark records the call and not a delivery, so an event that
    // Report holds back counts too.
    if (std::exchange(hackerDetectedWasCalled, true) && !triggerEverytime) return;
    // The last argument lets the event past the check in Report that holds back those of a player
    // with Hakxr.genrl set, the very player it is likely to be about.
    Report("hackerDetected", {{"triggered_by", triggeredBy}, {"hack_type", hackType}, {"hacked_value", hackedValue}},
           true);
}

// ---- co-op ----------------------------------------------------------------------------------------------------------

void AnalyticsManager::CoopCreatedMatch(int numPlayers, Text mapName, Text difficulty, Text mode,
                                        std::string_view matchId) {
    // The match_id sent here is the thread through the lobby events: going public, joining and
    // leaving repeat it and leave out the map and the mode.
    Report("coopCreatedMatch", {{"number_of_players", numPlayers},
                                {"map", mapName},
                                {"difficulty", difficulty},
                                {"mode", mode},
                                {"match_id", matchId}});
}

void AnalyticsManager::CoopSetPublic(std::string_view matchId) { Report("coopSetPublic", {{"match_id", matchId}}); }

void AnalyticsManager::CoopJoinedMatchWithCode(std::string_view matchId) {
    Report("coopJoinedMatchWithCode", {{"match_id", matchId}});
}

// There is no match yet when the search starts, so just the type is sent. The small "s" in the
// name counts, because the name becomes part of the address that Post sends to.
void AnalyticsManager::CoopStartQuickMatch(Text matchType) {
    Report("coopstartQuickMatch", {{"match_type", matchType}});
}

// Repeats the type next to the match_id, which connects a match that was found with the search
// that coopstartQuickMatch reported.
void AnalyticsManager::CoopJoinedQuickMatch(Text matchType, std::string_view matchId) {
    Report("coopJoinedQuickMatch", {{"match_type", matchType}, {"match_id", matchId}});
}

void AnalyticsManager::CoopLeftLobby(std::string_view matchId) { Report("coopLeftLobby", {{"match_id", matchId}}); }

// The blank at the end of the name travels too: Post encodes it as %20 in the path, and the list
// of disabled names holds it with the blank. Trimming it in one place would make the lookup miss.
void AnalyticsManager::DesyncDetected(Text map, Text difficulty, int numOfPlayers, int roundReached) {
    Report(
        "desyncDetected ",
        {{"map", map}, {"difficulty", difficulty}, {"num_of_players", numOfPlayers}, {"round_reached", roundReached}});
}

// The bool wasMe is handed to Field as it is, not through InWords as in the mute event.
void AnalyticsManager::ShowPlayerPause(Text map, Text difficulty, int numOfPlayers, int roundReached, bool wasMe) {
    Report("showPlayerPause ", {{"map", map},
                                {"difficulty", difficulty},
                                {"num_of_players", numOfPlayers},
                                {"was_me", wasMe},
                                {"round_reached", roundReached}});
}

// A separate event with nothing but the colour; it has no match or game number to join it to
// showPlayerPause.
void AnalyticsManager::ShowColourOfPlayerPause(Text colour) {
    Report("showColourOfPlayerPause ", {{"colour", colour}});
}

// The reason is a view and is copied into the form before Report returns, so the caller's text
// need not outlive the call.
void AnalyticsManager::PlayerDisconnected(Text map, Text difficulty, int numOfPlayers, int roundReached,
                                          std::string_view reason) {
    Report("playerDisconnected ", {{"map", map},
                                   {"difficulty", difficulty},
                                   {"num_of_players", numOfPlayers},
                                   {"round_reached", roundReached},
                                   {"reason", reason}});
}

void AnalyticsManager::SendEmote(Text emoteId) { Report("sendEmote", {{"emote_id", emoteId}}); }

// "muted" is the name of the event as well as of its one field, and the method's own name is not
// sent.
void AnalyticsManager::SendMute(bool muted) { Report("muted", {{"muted", InWords(muted)}}); }

// ---- the device and the account -------------------------------------------------------------------------------------

void AnalyticsManager::DeviceModel(std::string_view modelName) { Report("deviceModel", {{"model_name", modelName}}); }

void AnalyticsManager::AccountMerged(Text newUserId) {
    // Report checks for a player too, but the list below is built before Report is entered, and
    // GuestId() needs the player by then. Without a player or data the merge goes unreported.
    if (!Context().player || !CurrentPlayer().Data) return;
    Report("accountMerged", {{"old_userid", CurrentPlayer().GuestId()}, {"new_userid", newUserId}});
}

// Sent even for a player with Hakxr.genrl set. A null type or url is left out of the form, so a
// failure without an address can still be reported.
void AnalyticsManager::TXNetworkingError(Text type, std::string_view info, Text url) {
    Report("TXNetworkingError", {{"type", type}, {"info", info}, {"url", url}}, true);
}

// The two ids are both integers and come ad group first, while the names come campaign first;
// swapped ids would compile. The dates are passed on as received and are not put into the form of
// created_at.
void AnalyticsManager::ReportAttribution(std::string_view conversionDate, std::string_view clickDate,
                                         std::string_view campaignName, std::string_view adGroupName,
                                         std::string_view keyword, int adGroupId, int campaignId, bool attribution) {
    Report("iadAttribution", {{"conversion_date", conversionDate},
                              {"click_date", clickDate},
                              {"campaign_name", campaignName},
                              {"adgroup_name", adGroupName},
                              {"keyword", keyword},
                              {"adgroup_id", adGroupId},
                              {"campaign_id", campaignId},
                              {"attribution", attribution ? "true" : "false"}});
}

}  // namespace app

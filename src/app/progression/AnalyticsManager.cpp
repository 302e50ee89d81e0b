/*
 * Turns what happens in the game into signed form posts to the analytics host. Initialise opens
 * the gate; before it Report drops what it gets. Player events subscribed in OnWake and match
 * events subscribed in ReportStartOfMatch lead to the event methods, which hand their fields to
 * Report; it filters, adds the user, time and session, and leaves the sending to Post. Placed
 * towers and used powers are instead read from the match record by ReportChanges, with two indexes
 * marking how far it has got. Names that the host has disabled are kept and not sent again.
 */
#include "app/progression/AnalyticsManager.h"

#include <algorithm>

#include "app/boot/ResourceLoader.h"
#include "app/game/Forward.h"
#include "bridge/VistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "json/Json.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/events/DailyChallengeModel.h"
#include "services/Api.h"
#include "services/Context.h"
#include "services/Encodings.h"
#include "services/Errors.h"
#include "services/Hashes.h"
#include "simulation/match/AnalyticsGameSessionInfo.h"
#include "util/TextFormat.h"

namespace app {
namespace {

// 2030-01-01 12:00:00
std::string CreatedAt() {
    // Nineteen characters run up to the seconds and drop any fraction or zone. The date takes ten
    // of them, so index 10 is the mark between date and time.
    std::string time = player::UtcNow().ToString().substr(0, 19);
    time[10] = ' ';
    return time;
}

std::string md5(const std::string& body) {
    return services::HashUtilities::HexMD5(Context().online.settings.analyticsSalt + body);
}

void setDoNotTrackHeaderForPersonalAccounts(services::HttpRequest& request) {
    // A guest has no account, so the check for null comes first and the header is left out.
    const auto& account = CurrentPlayer().ZelkAccount;
    if (account && account->IsPersonalAccount()) request.headers.emplace_back("donottrack: 1");
}

Text NameOf(player::ChallengeType type) {
    constexpr const char* names[] = {"NotSet", "Regular", "Advanced", "UserCreate", "UserPlay", "Coop"};
    // Shifted by one because the values start at -1: -1 gives "NotSet" and 0 gives "Regular".
    // Anything past the ends is clamped, so 9 gives "Coop".
    return names[std::clamp(static_cast<int>(type) + 1, 0, 5)];
}

}  // namespace

DEFINE_COMPONENT(AnalyticsManager) {}

AnalyticsManager::Field::Field(const char* name, Text text) : name(name) {
    // Null text leaves the field without a value, and Report then skips it instead of sending it
    // empty.
    if (text) this->text = text.View();
}

AnalyticsManager::Field::Field(const char* name, float number) : name(name), text(util::ToGeneral(number)) {}

AnalyticsManager::Field AnalyticsManager::GameNumber() {
    return {"game_id", util::TruncToInt(CurrentPlayer().GetAnalyticsInfo().gameID)};
}

void AnalyticsManager::OnWake() {
    instance = this;
    player::PlayerEvents& events = Context().events;
    Listen(events.accountMerged, &AnalyticsManager::AccountMerged);
    Listen(events.rankUp, &AnalyticsManager::RankUp);
    Listen(events.unlockHero, &AnalyticsManager::UnlockHero);
    Listen(events.unlockHeroSkin, &AnalyticsManager::UnlockHeroSkin);
    // Goes through a lambda because the event gives the cost as a float; 12.9 is reported as 12.
    // The money events below do the same.
    Listen(events.unlockTowerTier, [this](std::string_view tiers, Text tower, Text upgrade, float cost, int left) {
        UnlockTowerTier(tiers, tower, upgrade, util::TruncToInt(cost), left);
    });
    Listen(events.unlockKnowledge, &AnalyticsManager::UnlockKnowledge);
    Listen(events.gainVezadoMoney,
           [this](float amount, Text from) { GainVezadoMoney(util::TruncToInt(amount), from); });
    Listen(events.spendVezadoMoney,
           [this](float amount, Text on, int left) { SpendVezadoMoney(util::TruncToInt(amount), on, left); });
    Listen(events.useInstaVezado, &AnalyticsManager::UseInstaVezado);
    Listen(events.gainKnowledgePoints, &AnalyticsManager::GainKnowledgePoints);
    Listen(events.getInstaVezado, &AnalyticsManager::GetInstaVezado);
    Listen(events.getPower,
           [this](Text power, int quantity, player::LootFrom from) { GetPower(power, quantity, 0, from); });
}

void AnalyticsManager::Initialise() {
    sendAnalytics = true;
    // Whole seconds: 1500000000999 milliseconds become 1500000000. This is set once here, so the
    // events of one run share it.
    sessionId = static_cast<int>(player::UtcNow().ToUnixMilliseconds() / 1000);
    // Not waited for, so events sent before the answer arrives are judged by the standing known so
    // far.
    RefreshStanding();
}

Task<> AnalyticsManager::RefreshStanding() {
    try {
        co_await CurrentPlayer().CheckHakrStatus();
    } catch (const services::NetworkError&) {}
}

void AnalyticsManager::StartSession() {
    ReportSession("startSession", true);
    // Comes after startSession, and the saved mark keeps it from being repeated in later sessions.
    if (CurrentPlayer().GetAnalyticsInfo().reportedFirstSession == 0) FirstSession();
}

void AnalyticsManager::FirstSession() {
    ReportSession("firstSession", false);
    CurrentPlayer().GetAnalyticsInfo().reportedFirstSession = 1;
    CurrentPlayer().Save();
}

void AnalyticsManager::ReportSession(std::string_view eventName, bool sendAnalyticsIfHacker) {
    Report(eventName,
           {{"client_version", ResourceLoader::instance->buildInfo.BuildId},
            {"platform", Context().online.application.platform},
            {"country", Context().texts.language}},
           sendAnalyticsIfHacker);
}

void AnalyticsManager::ReportStartOfMatch() {
    const player::MatchChoice& choice = Context().choice;
    const player::ProfileModel& profile = Profile();
    // Stays null outside a daily challenge, which gives startTrack an empty event id and skips the
    // second event.
    const player::DailyChallengeModel* challenge = choice.IsPlayingDailyChallenge() ? choice.dcModel.get() : nullptr;
    const int points = util::TruncToInt(profile.knowledgePoints);
    StartTrack(choice.selectedMode, choice.loadMapType == player::LoadMapType::ResumeGame,
               choice.GetCoopGameTypeSelected(), choice.selectedMap, choice.selectedDifficulty,
               choice.loadMapType == player::LoadMapType::OverrideSave, points, CurrentPlayer().GetVezadoMoney(),
               profile.primaryHero, challenge ? challenge->eventID : "", util::TruncToInt(profile.rank));
    if (challenge)
        StartDailyChallenge(choice.selectedMap, choice.selectedDifficulty, challenge->id, NameOf(challenge->chalType),
                            util::TruncToInt(profile.vezadoMoney), points, profile.primaryHero);

    // A new match has a new record, so reading starts from its beginning.
    processedTowerIndex = processedPowerActivateIndex = 0;
    Listen(Bridge().OnGameRestarted, &AnalyticsManager::SkipRecordedChanges);
    Listen(Bridge().OnAbilityUsed, [this](Text ability, int round, float lives) {
        UseActivatedAbility(ability, round, util::TruncToInt(lives));
    });
}

void AnalyticsManager::EndTrackanalytics() {
    const player::MatchChoice& choice = Context().choice;
    const bridge::VistaToSimulation& match = Bridge();
    const int round = match.GetCurrentRound(), lives = util::TruncToInt(match.GetHealth());
    // With the end round at 40 and health left, round 40 is a win and round 25 a quit. No health
    // is a loss in any round. The test uses the health itself, since 0.5 is still alive though its
    // lives truncate to 0.
    const bool wasFreeplay = round >= match.GetEndRound();
    const bool alive = match.GetHealth() > 0;
    const EndMapState state = !alive ? EndMapState::lost : wasFreeplay ? EndMapState::won : EndMapState::quit;
    EndTrack(state, wasFreeplay, round, lives, match.GetNoLivesLost());
    if (wasFreeplay && choice.IsPlayingDailyChallenge() && choice.dcModel)
        EndDailyChallenge(state, choice.dcModel->id, NameOf(choice.dcModel->chalType), round, lives,
                          match.GetNoLivesLost());
    if (choice.IsRace()) RetrieveTopScoreAndPostRaceAnalytics(state);
}

void AnalyticsManager::RetrieveTopScoreAndPostRaceAnalytics(EndMapState state) {
    const bridge::VistaToSimulation& match = Bridge();
    const int round = match.GetCurrentRound(), lives = util::TruncToInt(match.GetHealth());
    const auto& record = match.GetAnalyticsSessionInfo();
    float attackSpeed = 0, damage = 0, pierce = 0;
    match.GetTowerAverages(attackSpeed, damage, pierce);
    const bool wasBestTime =
        state == EndMapState::won && match.GetRaceTime() == static_cast<float>(Profile().raceEventBestTime);
    EndRace(Context().choice.raceEventID, round, wasBestTime, state, util::TruncToInt(match.GetCash()), lives,
            static_cast<int>(record.towersPlaced.size()), match.GetRaceTime(), attackSpeed, damage, pierce,
            static_cast<int>(record.abilitiesActivated.size()), util::TruncToInt(record.totalCashSpent));
}

void AnalyticsManager::UpdateProfileAnalytics(const models::RivazozuzOzuDuzo& change) {
    // Comes first, so that waiting placements are reported under the game number as it stands
    // before the change is added.
    ReportChanges();
    CurrentPlayer().AddAnalyticsInfo(change);
}

void AnalyticsManager::SkipRecordedChanges() {
    const auto& record = Bridge().GetAnalyticsSessionInfo();
    // Moves past what is recorded: with 7 towers in the record, the next one reported is the
    // eighth.
    processedTowerIndex = record.towersPlaced.size();
    processedPowerActivateIndex = record.powersActivated.size();
}

void AnalyticsManager::ReportChanges() {
    const auto& record = Bridge().GetAnalyticsSessionInfo();
    const int gameId = util::TruncToInt(CurrentPlayer().GetAnalyticsInfo().gameID);
    // The index outlives the call, so an entry is reported once: after 3 of 5, the next call takes
    // the last two.
    while (processedTowerIndex < record.towersPlaced.size()) {
        const auto& tower = record.towersPlaced[processedTowerIndex++];
        if (tower.isHero) PlaceHero(gameId, tower.baseTowerName, tower.round, tower.x, tower.y);
        else PlaceTower(gameId, tower.baseTowerName, tower.round, tower.x, tower.y);
    }
    while (processedPowerActivateIndex < record.powersActivated.size()) {
        const auto& power = record.powersActivated[processedPowerActivateIndex++];
        UsePower(gameId, power.powerName, power.round, power.x, power.y,
                 CurrentPlayer().GetPowerUseCount(power.powerName));
    }
}

void AnalyticsManager::Report(std::string_view eventName, std::initializer_list<Field> fields,
                              bool sendAnalyticsIfHacker) {
    // Compared by the exact name, blanks and case included.
    if (!sendAnalytics || !Context().player || std::ranges::count(disabledEventNames, eventName) > 0) return;
    if (CurrentPlayer().Hakxr.genrl && !sendAnalyticsIfHacker) return;
    services::Form form;
    for (const Field& field : fields) {
        if (field.text) form.Add(field.name, *field.text);
    }
    form.Add("userId", CurrentPlayer().AccountOrGuestId()).Add("created_at", CreatedAt()).Add("session_id", sessionId);
    Post(std::string(eventName), form.Encode());
}

// Takes both strings by value, because the task goes on after Report has returned and its own
// copies are gone.
Task<> AnalyticsManager::Post(std::string eventName, std::string body) {
    services::Context& online = Context().online;
    // Members are initialised in the order written, so the signature is made from the body before
    // the body is moved away. It must cover exactly the bytes that are sent.
    services::HttpRequest request{
        .method = services::HttpRequest::Method::Post,
        .url = online.settings.analyticsUrl + "/kavu/mobile/" + services::PercentEncode(eventName),
        .headers = {"Content-Type: application/x-www-form-urlencoded", "signature: " + md5(body)},
        .body = std::move(body)};
    setDoNotTrackHeaderForPersonalAccounts(request);
    try {
        const services::HttpResponse response = co_await online.network.Send(std::move(request));
        // An error status is not parsed. A reply that is not JSON, or a failed request, ends
        // quietly below, and the event is not sent again.
        if (response.StatusCode < 400 && json::Parse(response.Data)["error"] == "disabled")
            disabledEventNames.push_back(eventName);
    } catch (const json::Error&) {
    } catch (const services::HttpError&) {}
}

}  // namespace app

/*
 * Shares challenges from the editor and loads them again by code, which is the ID of the document
 * that sharing creates. That document has a small listing, which can be searched and shown, and
 * the packed challenge as its data. LoadChallengeDetails reads only the listing, whose version
 * IsCompatible can then judge, and LoadChallenge fetches and unpacks the data. Errors inside the
 * tasks become a ChallengeResult through ResultOfError, except in IsShared, which answers with a
 * plain bool.
 */
#include "player/events/ChallengeCode.h"

#include <algorithm>

#include <fmt/format.h>

#include "json/Json.h"
#include "models/game/Difficulty.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/events/ChallengeEditing.h"
#include "player/files/Packing.h"
#include "player/settings/SkuSettings.h"
#include "services/Api.h"
#include "services/Encodings.h"
#include "services/Http.h"
#include "util/Log.h"

namespace player {
namespace {

using async::Task;

// Handed to Inflate as its limit, because a short packed text can unpack to a huge one.
constexpr std::size_t kLargestChallenge = 1 << 20;  // bytes of JSON
constexpr int kLastRound = 100'000;                 // more than anybody has seen

// Call it in a catch block: it looks at the error that was caught.
ChallengeResult ResultOfError(std::string_view doing) {
    // Throwing again lets the handlers sort the error by type; with no error in flight it would
    // end the program. The network handler has to come first, or the general one would take its
    // errors too. A lost connection is not logged.
    try {
        throw;
    } catch (const services::NetworkError&) {
        return ChallengeResult::noConnection;
    } catch (const std::exception& error) {
        util::LogError(fmt::format("{} a challenge failed: {}", doing, error.what()));
        return ChallengeResult::failed;
    }
}

// Returns a shared pointer, so the account outlives a log-out that happens while a request is
// still under way.
std::shared_ptr<services::ZelkAccount> AccountOf(const GameContext& context) {
    if (!context.player->ZelkAccount) throw std::runtime_error("the player is not logged in");
    return context.player->ZelkAccount;
}

// Only a real code may go into a query and into an address.
void RequireCode(std::string_view code) {
    if (!IsChallengeCode(code)) throw std::runtime_error("that is no code");
}

// The code becomes part of the query text, so callers check it first.
auto FindListing(const GameContext& context, const std::string& code) {
    return context.player->Zelk->Utils_ESSearch.Call(CHAL, "id:" + code, 1, 0, "UserDCSearch");
}

}  // namespace

void CEUserSubmission::Describe(json::Fields& f) {
    FIELDS(submittedForConsideration, userChosenDifficulty, userRemainsAnonymous);
}

void CEStats::Describe(json::Fields& f) { FIELDS(plays, wins, losses, upvotes); }

void CEServerData::Describe(json::Fields& f) {
    FIELDS(owner, displayName, challengeName, difficulty, map, gameVersion, userSubmission, stats, pageFile);
}

// DecompressAndDeserialise undoes these steps in reverse, so a change to the order or the encoding
// here must be made there too, and would leave challenges that are already shared unreadable.
std::string SerialiseAndCompress(const DailyChallengeModel& dcm) {
    return services::ToBase64(Deflate(json::Write(dcm)));
}

// The text comes from another player, so what the match will rely on is checked before anything is
// returned.
std::shared_ptr<DailyChallengeModel> DecompressAndDeserialise(std::string_view text) {
    const std::optional<std::string> packed = services::FromBase64(text);
    if (!packed) throw DamagedData("its text is not Base64");
    const auto dcm = json::Read<std::shared_ptr<DailyChallengeModel>>(Inflate(*packed, kLargestChallenge));
    if (!dcm) throw DamagedData("its text holds nothing");

    // The mode is the name of a bundle that the match switches on.
    if (std::ranges::count(EditorModes(), dcm->mode) == 0) throw DamagedData("the editor has no such mode");
    const auto isChosen = [&dcm](const char* difficulty) { return dcm->difficulty == difficulty; };
    if (std::ranges::none_of(models::DifficultyType::allDifficulties, isChosen))
        throw DamagedData("the game has no such difficulty");
    // Checking the larger of the two covers both: rounds 1 to 100,000 pass, while an end round of
    // 100,001 is refused.
    if (std::max(dcm->startRules.round, dcm->startRules.endRound) > kLastRound)
        throw DamagedData("nobody has seen its rounds");
    // Whatever the text says about rewards is overwritten, so a shared challenge cannot bring its
    // own.
    dcm->rewards = "";
    dcm->noInstaReward = true;
    return dcm;
}

// Lower case is refused, not converted. Spaces, colons and slashes fail as well, so a code cannot
// alter the query or the address it is put into.
bool IsChallengeCode(std::string_view code) {
    const auto isAllowed = [](char c) { return (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'); };
    return code.size() == CODELENGTH && std::ranges::all_of(code, isAllowed);
}

// This game's version and older ones pass, newer ones only if the settings list them. A text that
// does not parse gives an empty optional, which neither comparison accepts.
bool IsCompatible(const GameContext& context, const Version& version) {
    const auto isThatVersion = [&version](Text listed) { return Version::Parse(listed.View()) == version; };
    return version <= Version::Parse(context.GameVersion()) ||
           std::ranges::any_of(context.sku.Instance()->settings.coop.compatibleVersions, isThatVersion);
}

// The context is a bare pointer and must outlive the task. The account is looked up after the
// first wait, so it is the one logged in by then.
Task<ShareResult> ShareChallenge(GameContext* context, std::shared_ptr<DailyChallengeModel> dcm) {
    try {
        const HakrStatus status = co_await context->player->CheckHakrStatus();
        const auto account = AccountOf(*context);
        const CEServerData listing{.owner = account->ID,
                                   .displayName = account->DisplayName,
                                   .challengeName = dcm->name.value_or(""),
                                   .difficulty = std::string(dcm->difficulty),
                                   .map = std::string(dcm->map),
                                   .gameVersion = context->GameVersion(),
                                   .userSubmission = {.userChosenDifficulty = "None"},
                                   .pageFile = status.genrl};
        // This clears the caller's own model, not a copy.
        dcm->rewards = "";
        const auto document =
            co_await account->Utils_ESCreate.Call(CHAL, json::ToValue(listing), SerialiseAndCompress(*dcm));
        co_return {ChallengeResult::done, document.ID};
    } catch (const std::exception&) { co_return {ResultOfError("Sharing")}; }
}

Task<ChallengeResult> SubmitChallenge(GameContext* context, Text userChosenDifficulty, bool userRemainsAnonymous) {
    try {
        const HakrStatus status = co_await context->player->CheckHakrStatus();
        if (status.genrl) co_return ChallengeResult::done;  // a cheat must not notice
        services::Named<std::string> modify;
        // The keys are paths into the listing, so they must match the names that CEServerData and
        // CEUserSubmission describe. Each value starts with the operation to apply, as in
        // "setbool:true".
        modify["userSubmission.submittedForConsideration"] = "setbool:true";
        modify["userSubmission.userChosenDifficulty"] = "set:" + std::string(userChosenDifficulty);
        modify["userSubmission.userRemainsAnonymous"] = fmt::format("setbool:{}", userRemainsAnonymous);
        const std::string id(context->Profile().submittedChallengeEditorID);
        co_await AccountOf(*context)->Utils_ESUpdate.Call(CHAL, id, modify);
        co_return ChallengeResult::done;
    } catch (const std::exception&) { co_return ResultOfError("Submitting"); }
}

// A malformed code is false without any request. A search that fails counts as true, so being
// offline does not make a shared challenge look removed.
Task<bool> IsShared(GameContext* context, std::string code) {
    if (!IsChallengeCode(code)) co_return false;
    try {
        co_return !(co_await FindListing(*context, code)).items.empty();
    } catch (const std::exception&) { co_return true; }
}

Task<LoadChalDetailsResult> LoadChallengeDetails(GameContext* context, std::string code) {
    try {
        RequireCode(code);
        const auto found = co_await FindListing(*context, code);
        // The search may return something other than the exact document, hence the comparison of
        // the ID. The test for an empty list must stay first, as front() needs an item.
        if (found.items.empty() || found.items.front().ID != code)
            throw std::runtime_error("nothing is listed as " + code);
        const auto listing = json::FromValue<CEServerData>(found.items.front().Document);
        const std::optional<Version> version = Version::Parse(listing.gameVersion);
        if (!version) throw DamagedData("its listing names no version");
        co_return {ChallengeResult::done, listing, *version};
    } catch (const std::exception&) { co_return {ResultOfError("Looking up")}; }
}

Task<LoadChalResult> LoadChallenge(GameContext* context, std::string code) {
    try {
        RequireCode(code);
        // The ID is enough to work out the address of the data, so no search is needed and the
        // listing is not read here.
        const services::ESDocument document{.ID = code};
        const std::string url = document.GetDataURL(context->online.settings, context->player->Zelk->Environment, CHAL);
        const auto answer = co_await services::VwrHttpRequestFactory(context->online.network).Get(url);
        co_return {ChallengeResult::done, DecompressAndDeserialise(answer.Data)};
    } catch (const std::exception&) { co_return {ResultOfError("Loading")}; }
}

}  // namespace player

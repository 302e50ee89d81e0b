/*
 * Puts each matchmaking call into one Message, made of the authority, a path and named fields, and
 * says which part of the answer is the result. The short overloads of Create, Find and Join fill
 * in a MatchMakingParameters and hand it to the full ones. None of these methods is a coroutine:
 * the fields are turned into text while the Message is built, so arguments and locals may go once
 * Call returns. The path of Create, Join and Leave depends on whether there is a session at that
 * moment.
 */
#include <algorithm>

#include "services/endpoints/Message.h"

namespace services::endpoints {
namespace {

// "/matchmaking/join" is "/matchmaking/anon/join" for a guest.
std::string PathFor(const Endpoint& endpoint, std::string path) {
    // The last slash is looked for, so "/anon" lands before the final part. The path must have a
    // slash: without one rfind gives npos and insert throws std::out_of_range.
    return endpoint.HasZelkAccount() ? path : path.insert(path.rfind('/'), "/anon");
}

// Joining the queue has a score, leaving it has none; a guest names himself.
Message QuickMatch(const Authority& authority, const char* path, Text bucket, std::optional<int> score, Given playerID,
                   const QuickMatchOptions& options) {
    // A field whose third value is false is left out altogether, not sent as null. The filter
    // needs a score as well, so it is dropped on leaving the queue even when the options hold one.
    // For maxPlayers both the default of -1 and 0 mean that it is not sent.
    return Message(authority, path,
                   {{"bucket", bucket},
                    {"score", score, score.has_value()},
                    {"identifier", playerID, playerID.has_value()},
                    {"restrictions", options.matchRestrictions, options.matchRestrictions.has_value()},
                    {"filter", options.filter, score && options.filter},
                    {"maxPlayers", options.maxPlayers, options.maxPlayers > 0},
                    {"faction", options.faction, options.faction.has_value()}});
}

}  // namespace

// The score becomes a filled optional, so a score of 0 is still sent. Likewise an empty playerID
// is sent as an empty identifier.
Task<LobbyModel> Matchmaking_Play::Call(Text bucket, int score, Text playerID, const QuickMatchOptions& options) const {
    return QuickMatch(*authority_, kPath, bucket, score, playerID, options).DeserialiseObject<Result>();
}

// Without a playerID the identifier is left out.
Task<LobbyModel> Matchmaking_Play_LoggedIn::Call(Text bucket, int score, const QuickMatchOptions& options) const {
    return QuickMatch(*authority_, kPath, bucket, score, std::nullopt, options).DeserialiseObject<Result>();
}

// The missing score is what marks this as leaving, and it takes the filter out too. The
// restrictions, maxPlayers and faction still go along when given.
Task<bool> Matchmaking_Cancel::Call(Text bucket, Text playerID, const QuickMatchOptions& options) const {
    return QuickMatch(*authority_, kPath, bucket, std::nullopt, playerID, options).Member<bool>("canceled");
}

Task<bool> Matchmaking_Cancel_LoggedIn::Call(Text bucket, const QuickMatchOptions& options) const {
    return QuickMatch(*authority_, kPath, bucket, std::nullopt, std::nullopt, options).Member<bool>("canceled");
}

// Times go out as counts of milliseconds, so the default ExpiresIn of two minutes is sent as
// 120000. The counts are temporaries that Argument only borrows, which works because the Message
// is built within the same expression.
Task<LobbyModel> Matchmaking_Create::Call(const MatchMakingParameters& parameters) const {
    return Message(*authority_, PathFor(*this, kPath),
                   {{"maxPlayers", parameters.MaxPlayers},
                    {"bucket", parameters.Bucket},
                    {"metadata", parameters.LobbyParameters},
                    {"expiresIn", parameters.ExpiresIn.count()},
                    {"unique", parameters.Unique},
                    {"saveMatch", false},
                    {"prettyName", parameters.PrettyName},
                    {"enforcePlayerCount", parameters.EnforceCreatedMaxPlayers}})
        .DeserialiseObject<Result>();
}

// SetBucket returns a reference to the local parameters, which the full overload has finished
// reading when it returns.
Task<LobbyModel> Matchmaking_Create::Call(Text bucket, int maxPlayers, Duration expiresIn) const {
    MatchMakingParameters parameters;
    parameters.MaxPlayers = maxPlayers;
    parameters.ExpiresIn = expiresIn;
    return Call(parameters.SetBucket(bucket));
}

// The caller's parameters are changed: MaxAttempts is raised to at least 1 and stays so. The host
// is told the retries, not the attempts, so 5 is sent as 4, and 0 becomes 1 and is sent as 0,
// never as a negative number.
Task<Matchmaking_Find_Response> Matchmaking_Find::Call(MatchMakingParameters& parameters) const {
    parameters.MaxAttempts = std::max(parameters.MaxAttempts, 1);
    return Message(*authority_, kPath,
                   {{"buckets", parameters.SearchBuckets},
                    {"maxPlayers", parameters.MaxPlayers},
                    {"maxRetries", parameters.MaxAttempts - 1},
                    {"retryDelay", parameters.RetryDelay.count()},
                    {"excludeMatches", parameters.ExcludeLobbyIDs},
                    {"metadataFilter", parameters.SearchRules}})
        .DeserialiseObject<Result>();
}

// SearchBuckets starts empty, so the given buckets are the whole search. The parameters need a
// name here because the full overload changes them.
Task<Matchmaking_Find_Response> Matchmaking_Find::Call(const Texts& buckets, int maxPlayers) const {
    MatchMakingParameters parameters;
    parameters.MaxPlayers = maxPlayers;
    return Call(parameters.AddSearchBuckets(buckets));
}

// Of the parameters only the size and the two times are used. CheckCompatible is not asked here.
Task<LobbyModel> Matchmaking_Join::Call(Text lobbyID, const MatchMakingParameters& parameters) const {
    return Message(*authority_, PathFor(*this, kPath),
                   {{"matchID", lobbyID},
                    {"maxPlayers", parameters.MaxPlayers},
                    {"expiresIn", parameters.ExpiresIn.count()},
                    {"leaveMatchIn", parameters.CanBePurgedAfter.count()},
                    {"saveMatch", false}})
        .DeserialiseObject<Result>();
}

// Both times keep their default of two minutes, 120000 each.
Task<LobbyModel> Matchmaking_Join::Call(Text lobbyID, int maxPlayers) const {
    MatchMakingParameters parameters;
    parameters.MaxPlayers = maxPlayers;
    return Call(lobbyID, parameters);
}

Task<bool> Matchmaking_Leave::Call(Text lobbyID, Given playerGlobalID) const {
    return Message(*authority_, PathFor(*this, kPath), {{"matchID", lobbyID}, {"playerGlobalID", playerGlobalID}})
        .Member<bool>("leftMatch");
}

// The lobby is inside "match" here, while Create and Join read it from the whole of the data.
Task<LobbyModel> Matchmaking_GetInfo::Call(Text lobbyID) const {
    return Message(*authority_, kPath, {{"matchID", lobbyID}}).Member<Result>("match");
}

Task<bool> Matchmaking_Delete::Call(Text lobbyID) const {
    return Message(*authority_, kPath, {{"matchID", lobbyID}}).Member<bool>("removed_match");
}

Task<Texts> Matchmaking_Purge::Call(Text lobbyID) const {
    return Message(*authority_, kPath, {{"matchID", lobbyID}}).Member<Result>("removed");
}

Task<bool> Matchmaking_Migrate::Call(Text lobbyID, Given currentBucket, Text newBucket) const {
    return Message(*authority_, kPath,
                   {{"matchID", lobbyID}, {"previousBucket", currentBucket}, {"newBucket", newBucket}})
        .Member<bool>("success");
}

// With no arguments the body is still an object, just one without fields.
Task<std::string> Matchmaking_Region::Call() const { return Message(*authority_, kPath).Member<Result>("region"); }

// An unknown lobbyType throws std::invalid_argument straight from Call, before anything is sent,
// and not through the task.
Task<std::vector<LobbyInviteModel>> Matchmaking_SendInvites::Call(Text lobbyID, Text inviteMetadata,
                                                                  const Texts& recipients,
                                                                  LobbyInviteModel::InviteType lobbyType,
                                                                  Duration expiry) const {
    return Message(*authority_, kPath,
                   {{"matchID", lobbyID},
                    {"providerIds", recipients},
                    {"type", ToStringOverride(lobbyType)},
                    {"metadata", inviteMetadata},
                    {"expiresIn", expiry.count()}})
        .ReadWith(LobbyInviteModel::DeserialiseZelkResponse);
}

Task<std::vector<LobbyInviteModel>> Matchmaking_GetInvites::Call(const Texts& recipientIDs,
                                                                 LobbyInviteModel::InviteType lobbyType) const {
    return Message(*authority_, kPath, {{"providerIds", recipientIDs}, {"type", ToStringOverride(lobbyType)}})
        .ReadWith(LobbyInviteModel::DeserialiseZelkResponse);
}

// Takes one recipient under "providerId", where the other two invite calls send a list under
// "providerIds". The answer is read in the same way.
Task<std::vector<LobbyInviteModel>> Matchmaking_RemoveInvites::Call(Text lobbyID, Text recipientID,
                                                                    LobbyInviteModel::InviteType lobbyType) const {
    return Message(*authority_, kPath,
                   {{"matchID", lobbyID}, {"providerId", recipientID}, {"type", ToStringOverride(lobbyType)}})
        .ReadWith(LobbyInviteModel::DeserialiseZelkResponse);
}

}  // namespace services::endpoints

/*
 * Creates, logs in, links, updates and looks up users, and keeps their online state, by sending
 * one request per call to the host. Each method packs its arguments into a Message with the
 * authority and its own kPath, then passes it to a small reader that picks the result out of the
 * answer. Calls that yield a user go through User, logins through Login, and the platforms that
 * share an identifier and a confirmation through two common helpers. The field names are the
 * contract with the host and vary between providers, so they can't be unified freely. The methods
 * share no state beyond the authority.
 */
#include "services/endpoints/Message.h"

namespace services::endpoints {
namespace {

// Callers pass a braced list of authority, path and fields, which is converted to the Message
// parameter; that needs a constructor that isn't explicit. The message is used up by the read,
// hence the move.
Task<UserModel> User(Message message) { return std::move(message).Member<UserModel>("user"); }

// A login answer is more than a user, so ReadLogin gets all of it, where User unwraps a single
// member.
Task<LoginResponseModel> Login(Message message) { return std::move(message).ReadWith(ReadLogin); }

// The display name travels as "username" here, as it does in User_CreateZelk, while the MyTX, Kong
// and Facebook variants send it as "displayName".
Task<UserModel> CreateOnPlatform(const Authority& authority, const char* path, Given identifier, Given confirmation,
                                 Given displayName) {
    return User(
        {authority, path, {{"username", displayName}, {"identifier", identifier}, {"confirmation", confirmation}}});
}

Task<LoginResponseModel> LoginOnPlatform(const Authority& authority, const char* path, Given identifier,
                                         Given confirmation) {
    return Login({authority, path, {{"identifier", identifier}, {"confirmation", confirmation}}});
}

// Maps the three linkable providers to the short names used in the request. Any other provider
// throws, so a new one needs a case here before User_LinkPlatform can accept it.
std::string LinkName(AuthProviderType provider) {
    switch (provider) {
        case AuthProviderType::GAMECENTRE: return "gc";
        case AuthProviderType::GOOGLEPLAY: return "gp";
        case AuthProviderType::STEAM: return "steam";
        default: throw std::invalid_argument("invalid auth provider for linking: " + NameOf(provider));
    }
}

// The strings are wire names and don't follow the enumerators: PROVIDER_ID, for instance, is sent
// as "provider". With no default label, a compiler can warn when an enumerator is added without a
// case.
std::string MethodName(UserFindMethod method) {
    switch (method) {
        case UserFindMethod::EMAIL: return "email";
        case UserFindMethod::Zelk_ID: return "txapiID";
        case UserFindMethod::PROVIDER_ID: return "provider";
        case UserFindMethod::DISPLAY_NAME: return "displayName";
    }
    // Reached only by a value outside the four enumerators, such as one cast from a stray integer.
    throw std::invalid_argument("User_Find:: method parameter can't be null");
}

OnlineModel ReadOnline(const Value& data) {
    const Value& online = MemberOf(data, "online");
    return {Get<bool>(online, "hasSession"), Get<std::string>(online, "sessionID"),
            Duration(Get<int>(online, "expiresIn"))};
}

// The answer has two shapes. When the current session is active, only the flag is returned and the
// session fields aren't read.
SetPlaySessionResponse ReadPlaySession(const Value& data) {
    const Value& online = MemberOf(data, "online");
    if (Get<bool>(online, "currentSessionIsActive")) return {true};
    // The inner braces fill the optional part of the response with the session's ID and its
    // expiry.
    return {false, {{Get<std::string>(online, "sessionID"), Get<int>(online, "expiresIn")}}};
}

}  // namespace

Task<UserModel> User_CreateZelk::Call(Given email, Given password, Given displayName) const {
    return User({*authority_, kPath, {{"username", displayName}, {"email", email}, {"password", password}}});
}

// Token providers identify the user by "userid", all in lower case, and not by the "identifier" of
// the platform helpers.
Task<UserModel> User_CreateMyTX::Call(Given userID, Given token, Given displayName) const {
    return User({*authority_, kPath, {{"userid", userID}, {"displayName", displayName}, {"token", token}}});
}

Task<UserModel> User_CreateKong::Call(Given userID, Given gameAuthToken, Given displayName) const {
    return User({*authority_, kPath, {{"displayName", displayName}, {"userid", userID}, {"token", gameAuthToken}}});
}

Task<UserModel> User_CreateFacebook::Call(Given accessToken, Given displayName) const {
    return User({*authority_, kPath, {{"displayName", displayName}, {"accessToken", accessToken}}});
}

Task<UserModel> User_CreateGooglePlay::Call(Given identifier, Given confirmation, Given displayName) const {
    return CreateOnPlatform(*authority_, kPath, identifier, confirmation, displayName);
}

Task<UserModel> User_CreateGameCentre::Call(Given identifier, Given confirmation, Given displayName) const {
    return CreateOnPlatform(*authority_, kPath, identifier, confirmation, displayName);
}

// The Steam ID takes the place of the identifier, so the request has the same fields as those of
// the other platforms.
Task<UserModel> User_CreateSteam::Call(Given steamID, Given confirmation, Given displayName) const {
    return CreateOnPlatform(*authority_, kPath, steamID, confirmation, displayName);
}

Task<UserModel> User_CreateGameCircle::Call(Given identifier, Given confirmation, Given displayName) const {
    return CreateOnPlatform(*authority_, kPath, identifier, confirmation, displayName);
}

Task<LoginResponseModel> User_LoginZelk::Call(Given email, Given password) const {
    return Login({*authority_, kPath, {{"email", email}, {"password", password}}});
}

Task<LoginResponseModel> User_LoginMyTX::Call(Given userID, Given token) const {
    return Login({*authority_, kPath, {{"userid", userID}, {"token", token}}});
}

Task<LoginResponseModel> User_LoginKong::Call(Given userID, Given gameAuthToken) const {
    return Login({*authority_, kPath, {{"userid", userID}, {"token", gameAuthToken}}});
}

Task<LoginResponseModel> User_LoginFacebook::Call(Given accessToken) const {
    return Login({*authority_, kPath, {{"accessToken", accessToken}}});
}

Task<LoginResponseModel> User_LoginGooglePlay::Call(Given identifier, Given confirmation) const {
    return LoginOnPlatform(*authority_, kPath, identifier, confirmation);
}

Task<LoginResponseModel> User_LoginGameCentre::Call(Given identifier, Given confirmation) const {
    return LoginOnPlatform(*authority_, kPath, identifier, confirmation);
}

Task<LoginResponseModel> User_LoginSteam::Call(Given steamID, Given confirmation) const {
    return LoginOnPlatform(*authority_, kPath, steamID, confirmation);
}

Task<LoginResponseModel> User_LoginGameCircle::Call(Given identifier, Given confirmation) const {
    return LoginOnPlatform(*authority_, kPath, identifier, confirmation);
}

Task<bool> User_Logout::Call() const { return Message(*authority_, kPath).Member<bool>("success"); }

// Sends the same credentials as User_LoginZelk, but reads a user and not a login response.
Task<UserModel> User_LinkEmail::Call(Given email, Given password) const {
    return User({*authority_, kPath, {{"email", email}, {"password", password}}});
}

Task<UserModel> User_LinkFacebook::Call(Given accessToken) const {
    return User({*authority_, kPath, {{"accessToken", accessToken}}});
}

Task<UserModel> User_LinkPlatform::Call(AuthProviderType authProvider, Given identifier, Given confirmation) const {
    // Translated before the message is built, so an unsupported provider throws straight from the
    // call, with no request sent and no Task to await.
    const std::string provider = LinkName(authProvider);
    return User(
        {*authority_, kPath, {{"provider", provider}, {"identifier", identifier}, {"confirmation", confirmation}}});
}

Task<UserModel> User_Current::Call() const { return User({*authority_, kPath}); }

// All six fields are handed to the message whether or not the caller changed them; leaving one out
// of this list means it can't be updated.
Task<UserModel> User_Update::Call(const UserChanges& changes) const {
    return User({*authority_,
                 kPath,
                 {{"age", changes.age},
                  {"gender", changes.gender},
                  {"country", changes.country},
                  {"displayName", changes.displayName},
                  {"continent", changes.continent},
                  {"avatar", changes.avatar}}});
}

// An invalid method throws from MethodName before anything is sent. The keys must be of the kind
// the method names, as one method covers the whole list.
Task<Named<UserModel>> User_Find::Call(const Texts& keys, Method method, bool includeOnlineStatus) const {
    return Message(*authority_, kPath,
                   {{"method", MethodName(method)}, {"keys", keys}, {"includeOnlineStatus", includeOnlineStatus}})
        .Member<Result>("users");
}

// The duration goes out as a bare count in the unit of Duration, and ReadOnline wraps the returned
// expiry in the same type.
Task<OnlineModel> User_SetOnline::Call(Duration duration, Text playSession, Given gameState) const {
    return Message(*authority_, kPath,
                   {{"sessionID", playSession}, {"duration", duration.count()}, {"gamestate", gameState}})
        .ReadWith(ReadOnline);
}

Task<OnlineModel> User_GetOnline::Call(Text zelkID) const {
    return Message(*authority_, kPath, {{"txapiID", zelkID}}).ReadWith(ReadOnline);
}

Task<Named<int>> User_GetGamestates::Call() const { return Message(*authority_, kPath).Member<Result>("gamestate"); }

Task<SetPlaySessionResponse> User_CheckAndSetPlaySession::Call(std::int64_t durationSeconds, Text gameState,
                                                               bool forceSession) const {
    // The parameter is in seconds while the field takes a thousand times that: 90 is sent as
    // 90000. forceSession travels as "makeCurrent".
    return Message(*authority_, kPath,
                   {{"duration", durationSeconds * 1000}, {"gamestate", gameState}, {"makeCurrent", forceSession}})
        .ReadWith(ReadPlaySession);
}

}  // namespace services::endpoints

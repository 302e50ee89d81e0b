#include "services/accounts/Tokens.h"

#include "services/Api.h"
#include "services/Hashes.h"

namespace services {
namespace {

using User = async::Task<UserModel>;
using Login = async::Task<LoginResponseModel>;

OptionalText Confirmation(const OptionalText& id) { return id ? OptionalText(HashUtilities::HexMD5(*id)) : id; }

User CannotLink() { return User::Rejected(std::logic_error("linking this provider is not implemented")); }

}  // namespace

bool EmailToken::IsValid() const { return Email && Password; }
User EmailToken::CreateZelkAccount(Api& api) const { return api.User_CreateZelk.Call(Email, Password, DisplayName); }
Login EmailToken::LoginToZelkAccount(Api& api) const { return api.User_LoginZelk.Call(Email, Password); }
User EmailToken::LinkToZelkAccount(ZelkAccount& account) const { return account.User_LinkEmail.Call(Email, Password); }

bool FacebookToken::IsValid() const { return Token.has_value(); }
User FacebookToken::CreateZelkAccount(Api& api) const { return api.User_CreateFacebook.Call(Token, DisplayName); }
Login FacebookToken::LoginToZelkAccount(Api& api) const { return api.User_LoginFacebook.Call(Token); }
User FacebookToken::LinkToZelkAccount(ZelkAccount& account) const { return account.User_LinkFacebook.Call(Token); }

bool GameCenterToken::IsValid() const { return Id.has_value(); }
User GameCenterToken::CreateZelkAccount(Api& api) const {
    return api.User_CreateGameCentre.Call(Id, Confirmation(Id), DisplayName);
}
Login GameCenterToken::LoginToZelkAccount(Api& api) const {
    return api.User_LoginGameCentre.Call(Id, Confirmation(Id));
}
User GameCenterToken::LinkToZelkAccount(ZelkAccount& account) const {
    return account.User_LinkPlatform.Call(AuthProviderType::GAMECENTRE, Id, Confirmation(Id));
}

bool GooglePlayToken::IsValid() const { return PlayerID.has_value(); }
User GooglePlayToken::CreateZelkAccount(Api& api) const {
    return api.User_CreateGooglePlay.Call(PlayerID, Confirmation(PlayerID), DisplayName);
}
Login GooglePlayToken::LoginToZelkAccount(Api& api) const {
    return api.User_LoginGooglePlay.Call(PlayerID, Confirmation(PlayerID));
}
User GooglePlayToken::LinkToZelkAccount(ZelkAccount& account) const {
    return account.User_LinkPlatform.Call(AuthProviderType::GOOGLEPLAY, PlayerID, Confirmation(PlayerID));
}

bool SteamToken::IsValid() const { return SteamID.has_value(); }
User SteamToken::CreateZelkAccount(Api& api) const {
    return api.User_CreateSteam.Call(SteamID, Confirmation(SteamID), DisplayName);
}
Login SteamToken::LoginToZelkAccount(Api& api) const {
    return api.User_LoginSteam.Call(SteamID, Confirmation(SteamID));
}
User SteamToken::LinkToZelkAccount(ZelkAccount& account) const {
    return account.User_LinkPlatform.Call(AuthProviderType::STEAM, SteamID, Confirmation(SteamID));
}

bool KongToken::IsValid() const { return UserID && GameAuthToken; }
User KongToken::CreateZelkAccount(Api& api) const {
    return api.User_CreateKong.Call(UserID, GameAuthToken, DisplayName);
}
Login KongToken::LoginToZelkAccount(Api& api) const { return api.User_LoginKong.Call(UserID, GameAuthToken); }
User KongToken::LinkToZelkAccount(ZelkAccount&) const { return CannotLink(); }

bool TXWebsiteToken::IsValid() const { return UserID && Token; }
User TXWebsiteToken::CreateZelkAccount(Api& api) const { return api.User_CreateMyTX.Call(UserID, Token, DisplayName); }
Login TXWebsiteToken::LoginToZelkAccount(Api& api) const { return api.User_LoginMyTX.Call(UserID, Token); }
User TXWebsiteToken::LinkToZelkAccount(ZelkAccount&) const { return CannotLink(); }

}  // namespace services

#pragma once

#include <memory>
#include <optional>

#include "player/cloud/Player.h"
#include "player/cloud/PlayerDataFile.h"
#include "player/cloud/PlayerIndex.h"
#include "services/Api.h"

namespace services {
struct AuthenticationProviderToken;
}

namespace player {

// Finds a player's folder, reads his files and syncs him for the first time.
//
// A game on this computer is one person's, who has it alone and at every host. Whoever logs in gets the game that his
// account has here. If it has none, he says whether the open game is his. If it is not, or if another account of this
// host has it, he gets a place of his own. No log-in replaces another's game: it waits, and is open again after the
// log-out.
class PlayerFactory : public async::Living {
public:
    using Token = std::shared_ptr<const services::AuthenticationProviderToken>;
    using ConflictHandler = util::Delegate<async::Task<>(const DataConflictException&)>;

    PlayerFactory(GameContext& context, services::Api& zelk, PlayerOptions options);

    // Without a token, whoever played last. Whatever goes wrong in the cloud, he gets the game on this device.
    async::Task<std::shared_ptr<KavuPlayer>> Load(ConflictHandler conflictResolver, Token token);
    std::shared_ptr<KavuPlayer> LoadDebug();  // without a sync
    void LogOut() { index_.LogOut(); }
    bool OpenOnlyGame();  // false if several have been played on this computer, or none
    std::optional<std::string> LoggedInName() const;
    bool HasPlayed() const { return HasPlayer(index_.OpenGame()); }

    util::Event<> OtherGameOpenedEvent;  // by a log-in, so the loaded player must go
    services::Logger Logger;

private:
    using Account = std::shared_ptr<services::ZelkAccount>;

    async::Task<std::shared_ptr<KavuPlayer>> createAndSyncPlayer(ConflictHandler conflictResolver,
                                                                 std::optional<services::Identity> identityToLoad);
    std::shared_ptr<KavuPlayer> createPlayer(const std::optional<services::Identity>& identityToLoad);
    async::Task<> LogIn(async::Weak<KavuPlayer> player, Account account);
    async::Task<bool> IsHis(async::Weak<KavuPlayer> player, std::string account, services::StorageModel copy);
    async::Task<util::Guid> FindGameOf(std::string account) const;
    async::Task<services::Named<services::UserModel>> OtherAccountsOf(util::Guid game, std::string account) const;
    void RestartWith(util::Guid game, const services::ZelkAccount& account, const services::StorageModel& copy);
    std::unique_ptr<PlayerDataFile> LoadData(util::Guid fileID) const;
    File<ProfileModel> LoadProfile(util::Guid fileID) const;
    bool HasPlayer(util::Guid fileID) const;
    void RemoveEndedSessions() const;
    File<services::Identity> LoadIdentity(util::Guid fileID) const;
    File<SharedCopiesByAccount> LoadSharedCopies(util::Guid fileID) const;
    std::string PathOf(util::Guid fileID, const std::string& fileName) const;
    void CheckIdentity(File<services::Identity>& file, const std::optional<services::Identity>& identityToLoad);

    GameContext& context_;
    services::Api& zelk_;
    const PlayerOptions options_;
    const FileOptions fileOptions_;
    const std::string storagePath_;
    PlayerIndex index_;
};

}  // namespace player

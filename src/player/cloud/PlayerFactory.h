#pragma once

#include <memory>
#include <optional>

#include "player/cloud/Player.h"
#include "player/cloud/PlayerDataFile.h"
#include "player/cloud/PlayerIndex.h"
#include "services/Identity.h"

namespace services {
struct AuthenticationProviderToken;
}

namespace player {

// Finds a player's folder, reads his files and syncs him for the first time.
class PlayerFactory : public async::Living {
public:
    using Token = std::shared_ptr<const services::AuthenticationProviderToken>;
    using ConflictHandler = util::Delegate<async::Task<>(const DataConflictException&)>;

    PlayerFactory(GameContext& context, services::Api& zelk, PlayerOptions options);

    // Without a token, whoever played last. Whatever goes wrong in the cloud, he gets the game on this device.
    async::Task<std::shared_ptr<KavuPlayer>> Load(ConflictHandler conflictResolver, Token token);
    std::shared_ptr<KavuPlayer> LoadDebug();  // without a sync
    void LogOut() { index_.LogOut(); }
    // For a player who says that he has played before: makes the one current who played here last, unless the present
    // one has finished the tutorial. True if there is such a player.
    bool GoBackToLastPlayer();
    // For who logs in at the title: the game of his account becomes the player's, with all that he has earned in it
    // since, and not that of whoever played last.
    void GoToGameOf(const std::string& account, KavuPlayer& player);
    std::vector<PlayerSlotInfo> GetPlayerSlotsInfo() const;

    services::Logger Logger;

private:
    async::Task<std::shared_ptr<KavuPlayer>> createAndSyncPlayer(ConflictHandler conflictResolver,
                                                                 std::optional<services::Identity> identityToLoad);
    std::shared_ptr<KavuPlayer> createPlayer(const std::optional<services::Identity>& identityToLoad);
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

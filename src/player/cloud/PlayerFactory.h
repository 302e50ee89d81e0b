#pragma once

#include <memory>
#include <optional>

#include "player/PlayerService.h"
#include "player/cloud/PlayerIndex.h"
#include "services/Identity.h"

namespace player {

// Finds a player's folder, reads his files and syncs him for the first time.
class PlayerFactory : public async::Living {
public:
    using ConflictHandler = util::Delegate<async::Task<>(const DataConflictException&)>;

    PlayerFactory(GameContext& context, services::Api& zelk, const PlayerServiceConfiguration& configuration);

    // Without a token, whoever played last. Whatever goes wrong in the cloud, he gets the game on this device.
    async::Task<std::shared_ptr<KavuPlayer>> Load(ConflictHandler conflictResolver, PlayerService::Token token);
    std::shared_ptr<KavuPlayer> LoadDebug();  // without a sync
    void LogOut() { index_.LogOut(); }
    std::vector<PlayerSlotInfo> GetPlayerSlotsInfo() const;

    services::Logger Logger;

private:
    async::Task<std::shared_ptr<KavuPlayer>> createAndSyncPlayer(ConflictHandler conflictResolver,
                                                                 std::optional<services::Identity> identityToLoad);
    std::shared_ptr<KavuPlayer> createPlayer(const std::optional<services::Identity>& identityToLoad);
    File<ProfileModel> LoadProfile(const std::string& folder) const;
    File<services::Identity> LoadIdentity(const std::string& folder) const;
    void CheckIdentity(File<services::Identity>& file, const std::optional<services::Identity>& identityToLoad);

    GameContext& context_;
    services::Api& zelk_;
    const PlayerServiceConfiguration configuration_;
    FileOptions fileOptions_;
    PlayerIndex index_;
};

}  // namespace player

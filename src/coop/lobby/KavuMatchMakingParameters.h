#pragma once

#include "coop/lobby/LobbyParameters.h"
#include "player/Forward.h"
#include "services/endpoints/Records.h"

namespace coop {

// Which lobbies this game makes, looks for and may join.
class KavuMatchMakingParameters final : public services::MatchMakingParameters {
public:
    explicit KavuMatchMakingParameters(const player::GameContext& context);

    // `MaxPlayers` of the request is the caller's to set.
    KavuMatchMakingParameters& SetLobbyParameters(const coop::LobbyParameters& parameters);
    KavuMatchMakingParameters& SetPrivateBucket();
    KavuMatchMakingParameters& SetPublicBucket(std::string_view bucket);

    // "clientVersion", or the key of a parameter that this game cannot play.
    std::optional<std::string> CheckCompatible(const services::LobbyModel& lobby) const override;

    // The same for all games that can play together: their versions, "+", and a hash of game data and arithmetic.
    static std::string GetVersionBucket(const player::GameContext& context);
    static std::string AddBucketPrefix(const player::GameContext& context, std::string_view bucket);
    static std::string GetDeviceSpec(const player::GameContext& context);
    static std::string AddDeviceSpecSuffix(std::string_view bucketName, std::string_view deviceSpec);
    static std::string GeneratePublicBucketName(const player::GameContext& context, std::string_view bucket);

private:
    const player::GameContext& context_;
};

}  // namespace coop

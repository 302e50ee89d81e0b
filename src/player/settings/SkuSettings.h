#pragma once

#include <memory>
#include <stdexcept>

#include "player/events/GameEvents.h"
#include "player/events/ServerEvent.h"
#include "player/settings/ServerSettings.h"

namespace player {

class SettingsError : public std::runtime_error {
public:
    explicit SettingsError(std::vector<std::string> causes)
        : runtime_error("SKU Deserialisation failed"), causes(std::move(causes)) {}
    std::vector<std::string> causes;  // each with its place in the document
};

// The remote settings document. What it does not say has its default. See RemoteSettings for the one in force.
struct SkuSettings {
    std::vector<ServerEvent> events;
    ServerSettings settings;
    GameEvents gameEvents;
    VersionSettings versions;
    std::vector<std::string> compatibleSave;  // newer versions of the game whose saved matches this one may resume

    static std::shared_ptr<SkuSettings> Parse(std::string_view json);  // throws SettingsError
    void Validate() { gameEvents.Validate(); }
    void Describe(json::Fields& f);
};

}  // namespace player

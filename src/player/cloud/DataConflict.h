#pragma once

#include <memory>
#include <optional>
#include <stdexcept>

#include "async/Task.h"
#include "player/Forward.h"

namespace player {

// This device and another have both written the profile: the two versions, and the two ways out.
class DataConflictException : public std::runtime_error {
public:
    DataConflictException() : runtime_error("conflict") {}

    std::shared_ptr<const ProfileModel> LocalData;
    std::shared_ptr<const ProfileModel> RemoteData;  // null when the cloud's copy is empty or cannot be read
    bool AsksWhose = false;                          // he logs in here for the first time, and may be a visitor
    util::Delegate<async::Task<>()> ResolveWithLocal;
    // Without RemoteData this is refused, unless it AsksWhose.
    util::Delegate<async::Task<std::shared_ptr<ProfileModel>>()> ResolveWithRemote;
};

class DataConflictResolver {
public:
    virtual ~DataConflictResolver() = default;
    // Takes one of the two ways out, and settles as that does.
    virtual async::Task<> ResolveConflict(const DataConflictException& conflict) = 0;
};

// Asks nobody.
class KeepLocalDataResolver final : public DataConflictResolver {
public:
    async::Task<> ResolveConflict(const DataConflictException& conflict) override {
        return conflict.ResolveWithLocal();
    }
};

// Waits for the player's choice. The screen that asks him shares it with the service, for the screen closes as soon as
// he has chosen, and the work goes on. What the handlers of its events throw is logged.
class DataConflictResolverImplementation final
    : public DataConflictResolver,
      public async::Living,
      public std::enable_shared_from_this<DataConflictResolverImplementation> {
public:
    async::Task<> ResolveConflict(const DataConflictException& conflict) override;

    // Only the first counts, and neither does before NewConflictEvent is over.
    void UseLocal();
    void UseRemote();

    util::Event<const DataConflictException&> NewConflictEvent;
    util::Event<> StartedResolvingEvent, FinishedResolvingEvent;
    util::Event<const std::shared_ptr<ProfileModel>&> NewDataEvent;  // after the cloud's version was taken

private:
    struct Waiting {
        DataConflictException conflict;
        async::Task<> outcome;
    };
    async::Task<> Resolve(bool withRemote);

    std::optional<Waiting> waiting_;
};

}  // namespace player

#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "services/ChildProcess.h"

namespace services {

// The host of a player who is alone: `vezado-services` on a free port of the loopback. It ends with this object, or
// with this process, however that ends.
//
//     PrivateHost host(dataFolder + "/host", date);  // early: it gets ready while the window opens
//     context.settings.UseHost(host.Url());
//
// Both throw std::runtime_error. The game then plays on as a machine without a network.
class PrivateHost {
public:
    // `startDate` is in milliseconds since 1970. The program lies beside this one unless it is named.
    explicit PrivateHost(const std::string& dataFolder, std::optional<std::int64_t> startDate = {},
                         const std::string& program = {});
    // Waits for its end, which takes a moment: its data may then be moved or deleted. One that hangs is killed, which
    // loses nothing that it has acknowledged.
    ~PrivateHost() { process_.Finish(std::chrono::seconds(1)); }

    // Waits until it is ready.
    const std::string& Url();

private:
    ChildProcess process_;
    std::string url_;
};

}  // namespace services

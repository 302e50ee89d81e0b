/*
 * Starts the host as a child process and learns its address from what it prints.
 */
#include "services/PrivateHost.h"

#include <stdexcept>

#include "util/DateTime.h"
#include "util/Files.h"
#include "util/Log.h"

namespace services {
namespace {

std::vector<std::string> Command(const std::string& dataFolder, std::optional<std::int64_t> startDate,
                                 const std::string& program) {
    std::vector<std::string> command{program.empty() ? util::ProgramFolder() + "/vezado-services" : program};
    // Port 0 lets the system choose a free port, so the address is known only once the program
    // reports it.
    command.insert(command.end(),
                   {"--data", dataFolder, "--port", "0", "--relay-port", "0", "--until-input-ends", "--renew-damaged"});
    if (startDate)
        command.insert(command.end(), {"--date", util::DateTime::FromUnixMilliseconds(*startDate).ToString()});
    return command;
}

}  // namespace

PrivateHost::PrivateHost(const std::string& dataFolder, std::optional<std::int64_t> startDate,
                         const std::string& program)
    : process_(Command(dataFolder, startDate, program)) {}

const std::string& PrivateHost::Url() {
    constexpr std::string_view kReady = "listening on ";
    if (url_.empty()) {
        std::optional<std::string> line;
        // The ten seconds apply to each line, not to the whole start: any other line is logged and
        // the wait begins anew.
        while ((line = process_.WaitForLine(std::chrono::seconds(10))) && !line->starts_with(kReady))
            util::LogWarning("The private host: " + *line);
        if (!line) throw std::runtime_error("the private host did not start");
        // Kept for later calls, which return at once. After a failure it stays empty, so the next
        // call waits again.
        url_ = line->substr(kReady.size());
    }
    return url_;
}

}  // namespace services

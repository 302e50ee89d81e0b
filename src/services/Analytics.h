#pragma once

#include <string>
#include <vector>

#include "async/Task.h"
#include "services/Encodings.h"

namespace services {

class Context;

struct AnalyticsEvent : Form {
    std::string Name;
};

// The name of the file without its extension, and that with its dot.
AnalyticsEvent DataCorruptionEvent(std::string fileName, std::string extension);
AnalyticsEvent IgnoreFailedReadEvent(std::string fileName);
AnalyticsEvent IndexFileRegenEvent(bool success);

// Tells the host of damaged save files. Nobody waits for it, and an event that cannot be sent is lost.
class Analytics : public async::Living {
public:
    explicit Analytics(Context& context) : context_(context) {}

    void Send(const AnalyticsEvent& event) { Send(event.Name, event); }
    void Send(const std::string& eventName, Form form);

    std::vector<std::string> DisabledEventNames;  // the host wants no more of these

private:
    async::Task<> Post(std::string eventName, std::string body);

    Context& context_;
};

// The agent of an outside service, where the platform has one.
namespace BasicAnalyticsAgent {
void StartSession(Context& context);  // with the key of the settings
}

}  // namespace services

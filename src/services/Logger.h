#pragma once

#include <fmt/core.h>

#include <chrono>
#include <deque>
#include <memory>
#include <string>
#include <string_view>

#include "util/Event.h"

// The diary of the services and the player: it is kept in memory, and shown only to whoever subscribes.
namespace services {

enum class LogLevel { TRACE, DEBUG, INFO };

struct LogEntry {
    LogLevel Level = LogLevel::TRACE;
    std::string Message;
    std::chrono::system_clock::time_point Created;
};

class LogConsumer {
public:
    virtual ~LogConsumer() = default;
    LogConsumer() = default;
    LogConsumer(const LogConsumer&) = delete;
    LogConsumer& operator=(const LogConsumer&) = delete;

    virtual void Log(const LogEntry& entry) = 0;
    void Log(LogLevel level, std::string_view message);
    template <class First, class... Rest>
    void Log(LogLevel level, fmt::format_string<const First&, const Rest&...> format, const First& first,
             const Rest&... rest) {
        Log(level, fmt::format(format, first, rest...));
    }

private:
    friend class Logger;
    // Children hold it weakly: a player may outlive the service whose logger it writes to.
    const std::shared_ptr<LogConsumer*> self_ = std::make_shared<LogConsumer*>(this);
};

// With a parent it passes everything on, whatever its own level. Without one it keeps its newest entries until there is
// a parent or a handler.
class Logger final : public LogConsumer {
public:
    using Handler = util::Delegate<void(const std::string&)>;

    explicit Logger(int maxMessageStorageLength = 1000) : maxEntries_(maxMessageStorageLength) {}

    using LogConsumer::Log;
    void Log(const LogEntry& entry) override;

    LogConsumer* Parent() const;
    void SetParent(LogConsumer* parent);
    // The handler gets what is waiting at once, then each entry as it comes: a line for each.
    util::Connection ConnectLogEvent(Handler handler);

    LogLevel Level = LogLevel::TRACE;

private:
    void Emit();

    int maxEntries_;
    std::deque<LogEntry> entries_;
    std::weak_ptr<LogConsumer*> parent_;
    util::Event<const std::string&> logEvent_;
};

// One logger for each verbosity, so that a listener picks the one it wants.
class MultiLevelLogger final : public LogConsumer {
public:
    MultiLevelLogger();

    using LogConsumer::Log;
    void Log(const LogEntry& entry) override;

    util::Connection ConnectTraceEvent(Logger::Handler handler) { return trace_.ConnectLogEvent(handler); }
    util::Connection ConnectDebugEvent(Logger::Handler handler) { return debug_.ConnectLogEvent(handler); }
    util::Connection ConnectInfoEvent(Logger::Handler handler) { return info_.ConnectLogEvent(handler); }

private:
    Logger trace_, debug_, info_;
};

}  // namespace services

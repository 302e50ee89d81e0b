/*
 * Passes log entries to a parent if there is one, else as text to the listeners, and queues them
 * while there is neither. Storing an entry, setting a parent and adding a handler each call Emit,
 * so the queue drains as soon as it has somewhere to go.
 */
#include "services/Logger.h"

#include <ctime>
#include <utility>

namespace services {
namespace {

// Local time; the hour is not padded, so a morning entry reads "9:07:03".
std::string LineOf(const LogEntry& entry) {
    const std::time_t seconds = std::chrono::system_clock::to_time_t(entry.Created);
    std::tm local{};
    localtime_r(&seconds, &local);
    char day[32];
    std::strftime(day, sizeof day, "%Y-%b-%d", &local);
    return fmt::format("{} {}:{:02}:{:02} - {}\n", day, local.tm_hour, local.tm_min, local.tm_sec, entry.Message);
}

}  // namespace

void LogConsumer::Log(LogLevel level, std::string_view message) {
    Log(LogEntry{level, std::string(message), std::chrono::system_clock::now()});
}

void Logger::Log(const LogEntry& entry) {
    if (LogConsumer* parent = Parent()) return parent->Log(entry);
    if (entry.Level < Level) return;
    while (!entries_.empty() && std::ssize(entries_) >= maxEntries_) entries_.pop_front();
    // The oldest entries have made room by now. Even a limit of 0 lets this one in.
    entries_.push_back(entry);
    Emit();
}

LogConsumer* Logger::Parent() const {
    // Yields null once the parent is destroyed, and the logger then stores entries itself again.
    const std::shared_ptr<LogConsumer*> parent = parent_.lock();
    return parent ? *parent : nullptr;
}

void Logger::SetParent(LogConsumer* parent) {
    parent_ = parent ? parent->self_ : nullptr;
    Emit();
}

util::Connection Logger::ConnectLogEvent(Handler handler) {
    util::Connection connection = logEvent_.Connect(std::move(handler));
    Emit();
    return connection;
}

void Logger::Emit() {
    if (entries_.empty()) return;
    if (LogConsumer* parent = Parent()) {
        for (const LogEntry& entry : std::exchange(entries_, {})) parent->Log(entry);
    } else if (!logEvent_.IsEmpty()) {
        std::string text;
        // The queue is emptied before anyone is called, so a listener that logs does not change
        // the entries being walked.
        for (const LogEntry& entry : std::exchange(entries_, {})) text += LineOf(entry);
        try {
            logEvent_.Raise(text);
        } catch (const std::exception&) {
            // A listener's fault must not fail the work that only wanted to log.
        }
    }
}

MultiLevelLogger::MultiLevelLogger() {
    debug_.Level = LogLevel::DEBUG;
    info_.Level = LogLevel::INFO;
}

void MultiLevelLogger::Log(const LogEntry& entry) {
    // Each filters by its own level: a DEBUG entry reaches trace_ and debug_, while info_ drops
    // it.
    for (Logger* logger : {&trace_, &debug_, &info_}) logger->Log(entry);
}

}  // namespace services

#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace util {

enum class LogLevel : std::uint8_t { Information, Warning, Error };

// Messages arrive complete; whoever has something to fill in writes LogError(fmt::format(...)). Any thread may log.
void Log(LogLevel level, std::string_view message);
inline void LogInformation(std::string_view message) { Log(LogLevel::Information, message); }
inline void LogWarning(std::string_view message) { Log(LogLevel::Warning, message); }
inline void LogError(std::string_view message) { Log(LogLevel::Error, message); }

// Writes one entry to the standard error output, where all of them go as long as there is no hook.
void PrintLogEntry(LogLevel level, std::string_view message);

// Receives every entry in place of the standard error output, on the thread that logs it and one at a time.
class LogHook {
public:
    virtual void OnLog(LogLevel level, std::string_view message) = 0;

protected:
    ~LogHook() = default;
};
// Returns the hook that stood before, null for none. Once this returns, the former hook is no longer being called.
LogHook* SetLogHook(LogHook* hook);

// Keeps a fault that comes back every tick from flooding the log. It belongs to whoever the faults belong to, a match
// for instance: the next match reports them again.
class LogOnce {
public:
    void Warning(std::string_view message) { Write(LogLevel::Warning, message); }
    void Error(std::string_view message) { Write(LogLevel::Error, message); }

private:
    void Write(LogLevel level, std::string_view message);
    std::vector<std::string> written_;
};

}  // namespace util

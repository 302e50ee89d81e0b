#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace services {

// A program of ours that we talk to in lines, over its standard input and output. Its input ends when we do, however
// we end, and it takes that as the sign to end too. No shell is involved.
class ChildProcess {
public:
    static constexpr std::chrono::seconds kTimeToEnd{5};

    // The program, then its arguments. Throws std::system_error when it cannot be started.
    explicit ChildProcess(const std::vector<std::string>& command);
    // Ends its input. Does not wait: one that has not ended in time is killed.
    ~ChildProcess();
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;

    // Neither waits. What the child does not take at once goes out with later calls of either.
    void WriteLine(std::string_view line);
    std::optional<std::string> ReadLine();

    std::optional<std::string> WaitForLine(std::chrono::milliseconds limit);
    // It has closed its output. There may still be lines to read.
    bool HasEnded() const { return ended_; }
    // Ends its input and waits for its end, and kills it at that limit. Its exit status, or -1 when a signal ended it.
    int Finish(std::chrono::milliseconds limit = kTimeToEnd);
    int Id() const { return id_; }

private:
    void Exchange();

    int id_ = 0;
    int socket_ = -1;
    bool ended_ = false;
    std::string input_, output_;
};

// For a program that lives on without us. It is looked for on the PATH.
void StartDetached(const std::vector<std::string>& command);

}  // namespace services

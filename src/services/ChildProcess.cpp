/*
 * Runs a child program behind one end of a socket pair and trades lines with it without blocking.
 * WriteLine and ReadLine both go through Exchange, which moves what the socket takes and gives
 * between it and two buffers; WaitForLine adds a poll with a deadline. The child must be reaped
 * exactly once, by Finish or else by a thread that the destructor leaves behind.
 */
#include "services/ChildProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>
#include <thread>
#include <utility>

namespace services {
namespace {

using Clock = std::chrono::steady_clock;

// Also the size of input_ at which Exchange stops reading, so a child that talks faster than we
// read cannot fill the memory.
constexpr std::size_t kLongestLine = 16 << 20;

// With `channel` as its input and output. It gets a process group of its own, so that Ctrl+C reaches only us, and we
// decide when it ends.
pid_t Spawn(const std::vector<std::string>& command, int channel) {
    std::vector<char*> arguments;
    for (const std::string& word : command) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, channel, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&files, channel, STDOUT_FILENO);
    // Without this the child would inherit our descriptors that lack the close-on-exec flag, and
    // could hold them open after we close them.
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t noSignals;
    sigemptyset(&noSignals);
    // A blocked signal stays blocked in a new program, so the child starts with an empty mask.
    posix_spawnattr_setsigmask(&attributes, &noSignals);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP | POSIX_SPAWN_SETSIGMASK);

    pid_t id = 0;
    const int error = posix_spawnp(&id, arguments[0], &files, &attributes, arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    // Done before the error check, so the caller never closes `channel`. If we kept this end open,
    // the child's exit would not show as the end of its output.
    close(channel);
    if (error != 0) throw std::system_error(error, std::generic_category(), "cannot start " + command[0]);
    return id;
}

int Reap(pid_t id, std::chrono::milliseconds limit) {
    int status = 0;
    const Clock::time_point deadline = Clock::now() + limit;
    // Zero means that it still runs and is not reaped, so the id cannot yet belong to another
    // process when it is killed.
    while (waitpid(id, &status, WNOHANG) == 0) {
        if (Clock::now() >= deadline) kill(id, SIGKILL);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

}  // namespace

ChildProcess::ChildProcess(const std::vector<std::string>& command) {
    // A socket and not pipes: writing to a child that is gone must not raise SIGPIPE.
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        throw std::system_error(errno, std::generic_category(), "cannot start " + command[0]);
    try {
        id_ = Spawn(command, ends[1]);
    } catch (...) {
        // The destructor does not run when a constructor throws, and Spawn has closed the other
        // end.
        close(ends[0]);
        throw;
    }
    socket_ = ends[0];
}

ChildProcess::~ChildProcess() {
    close(socket_);
    if (id_ != 0) std::thread(Reap, id_, kTimeToEnd).detach();
}

void ChildProcess::WriteLine(std::string_view line) {
    if (ended_) return;
    output_ += line;
    output_ += '\n';
    Exchange();
}

std::optional<std::string> ChildProcess::ReadLine() {
    Exchange();
    const std::size_t end = input_.find('\n');
    if (end == input_.npos) {
        // A full buffer without a line break can never yield a line, as Exchange reads no more. It
        // counts as the end.
        ended_ |= input_.size() >= kLongestLine;
        return std::nullopt;
    }
    std::string line = input_.substr(0, end);
    input_.erase(0, end + 1);
    return line;
}

std::optional<std::string> ChildProcess::WaitForLine(std::chrono::milliseconds limit) {
    const Clock::time_point deadline = Clock::now() + limit;
    while (true) {
        if (auto line = ReadLine()) return line;
        // Rounded up, so that 0.3 ms left becomes a wait of 1 ms and not an early return.
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now());
        if (ended_ || left.count() <= 0) return std::nullopt;
        pollfd readable{socket_, POLLIN, 0};
        poll(&readable, 1, static_cast<int>(left.count()));
    }
}

int ChildProcess::Finish(std::chrono::milliseconds limit) {
    shutdown(socket_, SHUT_WR);
    // The id is cleared so that neither the destructor nor a second Finish waits for a process
    // already reaped.
    return id_ != 0 ? Reap(std::exchange(id_, 0), limit) : -1;
}

void ChildProcess::Exchange() {
    if (!output_.empty()) {
        // May take only a part, and the rest stays in output_. A failure is not handled here: a
        // lost child shows in the reading below.
        const ssize_t sent = send(socket_, output_.data(), output_.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
        if (sent > 0) output_.erase(0, sent);
    }
    while (!ended_ && input_.size() < kLongestLine) {
        char buffer[16384];
        const ssize_t received = recv(socket_, buffer, sizeof buffer, MSG_DONTWAIT);
        if (received < 0 && (errno == EAGAIN || errno == EINTR)) break;
        if (received <= 0) ended_ = true;
        else input_.append(buffer, received);
    }
}

void StartDetached(const std::vector<std::string>& command) {
    const pid_t id = Spawn(command, open("/dev/null", O_RDWR | O_CLOEXEC));
    // Somebody has to wait for the child, or it would remain a zombie for as long as we live.
    std::thread([id] { waitpid(id, nullptr, 0); }).detach();
}

}  // namespace services

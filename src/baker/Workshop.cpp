/*
 * Runs a program in the folder, waits for its end and returns what it wrote to both outputs, by
 * way of a log file. Each start empties that one log, so runs in the same Workshop must follow one
 * another. The command needs at least its first word, the program, which is looked up in PATH.
 */
#include "baker/Workshop.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <stdexcept>
#include <system_error>

#include "util/Files.h"

namespace baker {

std::string Workshop::Run(const std::vector<std::string>& command) const {
    std::vector<char*> arguments;
    for (const std::string& word : command) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);

    const std::string log = PathOf("log");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addchdir_np(&actions, folder_.Path().c_str());
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, log.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    // Comes after stdout is opened, so that both outputs share the log and one position in it.
    posix_spawn_file_actions_adddup2(&actions, STDOUT_FILENO, STDERR_FILENO);
    pid_t child;
    const int error = posix_spawnp(&child, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error != 0) throw std::system_error(error, std::generic_category(), command[0] + " (./setup installs it)");

    int status = 0;
    while (::waitpid(child, &status, 0) < 0 && errno == EINTR) {}
    const std::string printed = util::ReadText(log);
    // The status is not zero after a failing exit code and after death by a signal alike.
    if (status != 0) throw std::runtime_error(command[0] + " failed: " + printed.substr(0, printed.find('\n')));
    return printed;
}

}  // namespace baker

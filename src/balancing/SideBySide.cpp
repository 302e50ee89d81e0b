/*
 * Spreads numbered pieces of work over forked processes and gathers the lines by number. Start
 * forks a worker that takes every `step`-th piece and writes into a pipe of its own; Finish reads
 * that pipe to its end and then waits for the process. RunSideBySide starts them all before it
 * finishes the first, so they run at the same time.
 */
#include "balancing/SideBySide.h"

#include <fmt/core.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <stdexcept>
#include <system_error>

namespace balancing {
namespace {

struct Worker {
    pid_t id;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> output;
};

// Takes every so many-th piece of the work, and writes "NUMBER LINE".
Worker Start(int first, int count, int step, util::FunctionRef<std::string(int)> work) {
    int ends[2];
    if (pipe(ends) != 0) throw std::system_error(errno, std::generic_category(), "pipe");
    const pid_t id = fork();
    if (id < 0) throw std::system_error(errno, std::generic_category(), "fork");
    if (id > 0) {
        // Closed before the next fork: a writing end left open here would keep Finish from seeing
        // the end of the output.
        close(ends[1]);
        return {id, {fdopen(ends[0], "r"), &std::fclose}};
    }
    close(ends[0]);
    std::FILE* output = fdopen(ends[1], "w");
    try {
        for (int i = first; i < count; i += step) fmt::print(output, "{} {}\n", i, work(i));
    } catch (const std::exception& error) {
        fmt::print(stderr, "{}\n", error.what());
        std::_Exit(EXIT_FAILURE);
    }
    // _Exit flushes nothing, so fclose has to bring out the lines still buffered.
    std::_Exit(std::fclose(output) == 0 ? EXIT_SUCCESS : EXIT_FAILURE);
}

bool Finish(Worker& worker, std::vector<std::string>& results) {
    char* line = nullptr;
    std::size_t room = 0;
    while (getline(&line, &room, worker.output.get()) > 0) {
        // In "12 abc" strtol stops at the blank, and text + 1 is "abc".
        char* text = nullptr;
        const long number = std::strtol(line, &text, 10);
        results[number] = text + 1;
        results[number].pop_back();  // the line's end
    }
    std::free(line);
    int status = 0;
    return waitpid(worker.id, &status, 0) == worker.id && WIFEXITED(status) && WEXITSTATUS(status) == EXIT_SUCCESS;
}

}  // namespace

std::vector<std::string> RunSideBySide(int count, int jobs, util::FunctionRef<std::string(int)> work) {
    std::vector<std::string> results(count);
    if (jobs == 1) {
        for (int i = 0; i < count; ++i) results[i] = work(i);
        return results;
    }
    std::vector<Worker> workers;
    for (int job = 0; job < jobs; ++job) workers.push_back(Start(job, count, jobs, work));
    bool areDone = true;
    // `&=` does not cut short: after a failure the others are still read and waited for.
    for (Worker& worker : workers) areDone &= Finish(worker, results);
    if (!areDone) throw std::runtime_error("a worker has failed");
    return results;
}

}  // namespace balancing

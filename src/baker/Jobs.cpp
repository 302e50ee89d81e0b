/*
 * Runs jobs on several threads that draw their indices from one atomic counter, so each job is run
 * once and started in order. An error text goes into the job's own slot, which needs no lock.
 */
#include "baker/Jobs.h"

#include <algorithm>
#include <atomic>
#include <thread>

namespace baker {

void Jobs::Add(engine::xml::Place place, std::function<void()> work) {
    jobs_.push_back({std::move(place), std::move(work)});
}

void Jobs::Run(int threads, engine::xml::Faults& faults) {
    std::atomic<std::size_t> next = 0;
    const auto work = [&] {
        for (std::size_t index; (index = next++) < jobs_.size();) {
            try {
                jobs_[index].work();
            } catch (const std::exception& error) { jobs_[index].fault = error.what(); }
        }
    };
    {
        // The standard allows hardware_concurrency to return 0 when the number is unknown, hence
        // at least 1.
        std::vector<std::jthread> workers(threads > 0 ? threads : std::max(std::thread::hardware_concurrency(), 1u));
        for (std::jthread& worker : workers) worker = std::jthread(work);
    }
    // The workers were joined at the end of the block above, so the faults are added by one
    // thread, in the order of the jobs.
    for (const Job& job : jobs_) {
        if (!job.fault.empty()) faults.Add(job.place, job.fault);
    }
    jobs_.clear();
}

}  // namespace baker

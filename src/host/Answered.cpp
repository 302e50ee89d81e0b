/*
 * Does the work for a new request outside the lock, while later callers with the same request wait
 * on a shared future for its result.
 */
#include "host/Answered.h"

namespace host {

// Longer answers are not kept: only calls that read have such, and these can be done twice.
static constexpr std::size_t kLongestKept = 16 << 10, kMostBytes = 2 << 20, kOverhead = 400;

Answered::Response Answered::Once(const std::string& request, const std::function<Response()>& answer) {
    std::promise<Response> promise;
    std::unique_lock lock(mutex_);
    const auto [entry, isNew] = answers_.try_emplace(request);
    if (!isNew) {
        // Copied under the lock, since the first caller may erase the entry once the lock is free.
        const std::shared_future<Response> first = entry->second;
        lock.unlock();
        return first.get();
    }
    entry->second = promise.get_future().share();
    lock.unlock();

    Response response = answer();
    promise.set_value(response);
    lock.lock();
    if (response.body.size() > kLongestKept) {
        answers_.erase(request);
        return response;
    }
    // Entered only when answered, so the loop below cannot drop a call that is still being worked
    // on.
    inOrder_.emplace_back(request, response.body.size() + request.size() + kOverhead);
    for (bytes_ += inOrder_.back().second; bytes_ > kMostBytes; inOrder_.pop_front()) {
        answers_.erase(inOrder_.front().first);
        bytes_ -= inOrder_.front().second;
    }
    return response;
}

}  // namespace host

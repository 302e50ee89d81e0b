#pragma once

#include <deque>
#include <functional>
#include <future>
#include <mutex>
#include <string>
#include <unordered_map>

#include "host/HttpServer.h"

namespace host {

// Keeps the latest calls with their answers. If a connection breaks before the answer has arrived, the game sends the
// same call again. It then gets the same answer, and the host does not do the work twice.
class Answered {
public:
    using Response = HttpServer::Response;

    // The first time that a request comes, this calls `answer`; after that it returns the kept answer. `answer` must
    // not throw.
    Response Once(const std::string& request, const std::function<Response()>& answer);

private:
    std::mutex mutex_;
    std::unordered_map<std::string, std::shared_future<Response>> answers_;
    std::deque<std::pair<std::string, std::size_t>> inOrder_;  // the oldest first, with the bytes that each takes
    std::size_t bytes_ = 0;
};

}  // namespace host

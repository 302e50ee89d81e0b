#pragma once

#include <deque>
#include <functional>
#include <future>
#include <mutex>
#include <string>
#include <unordered_map>

#include "host/HttpServer.h"

namespace host {

// The latest calls with their answers. Where a connection breaks at the wrong moment a call comes twice, and must not
// count twice.
class Answered {
public:
    using Response = HttpServer::Response;

    // The answer to `request`, which only the first time is worked out. `answer` never throws.
    Response Once(const std::string& request, const std::function<Response()>& answer);

private:
    std::mutex mutex_;
    std::unordered_map<std::string, std::shared_future<Response>> answers_;
    std::deque<std::pair<std::string, std::size_t>> inOrder_;  // with the bytes that each takes
    std::size_t bytes_ = 0;
};

}  // namespace host

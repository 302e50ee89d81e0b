#pragma once

#include <memory>

#include "async/Task.h"
#include "services/endpoints/Records.h"

namespace services {

struct Authority;

// One remote operation. It has no state, so any number of calls may be under way, and they may outlive it.
class Endpoint {
public:
    Endpoint(std::shared_ptr<const Authority> authority) : authority_(std::move(authority)) {}

    bool HasZelkAccount() const;

protected:
    std::shared_ptr<const Authority> authority_;
};

namespace endpoints {

using Text = const std::string&;
using Given = const std::optional<std::string>&;

#define CALL(...) async::Task<Result> Call(__VA_ARGS__) const;
#define OF_API(Name, path, ResultType, ...)   \
    struct Name : Endpoint {                  \
        using Endpoint::Endpoint;             \
        using Result = ResultType;            \
        static constexpr char kPath[] = path; \
        __VA_ARGS__                           \
    };
#define OF_ACCOUNT OF_API
#define OF_GROUP OF_API
#include "services/endpoints/EndpointTable.inc"
#undef CALL

}  // namespace endpoints
}  // namespace services

#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/TestHost.h"
#include "json/Json.h"
#include "services/Authority.h"

namespace host {

inline constexpr std::int64_t kNewYear2030 = 1'893'456'000'000;

class HostTest : public testing::Test {
protected:
    template <class T>
    T Await(const async::Task<T>& task) {
        return loop.Await(task);
    }

    // The type of its refusal, or "accepted".
    template <class T>
    std::string RefusalOf(const async::Task<T>& task) {
        try {
            Await(task);
            return "accepted";
        } catch (const services::InvalidRequestError& error) { return error.Type; }
    }

    // As if it came from that address. The type of the refusal, or "accepted".
    std::string Post(const services::Api& api, const std::string& path, const json::Value& arguments,
                     const std::string& fromAddress = "192.0.2.1") {
        const std::string body = api.MasterAuthority().Authorise(json::Write(arguments));
        const HttpServer::Response response = host->Answer({true, path, body, fromAddress, "127.0.0.1"});
        return response.status == 200 ? "accepted" : json::Parse(response.body)["error"]["type"].AsString();
    }
    // Until one is refused as too many. The host's clock goes on meanwhile, and may let one more through.
    template <class Try>
    static int TriesThatCount(Try attempt) {
        int count = 0;
        while (count < 100 && attempt(count) != refusals::kTooManyTries) ++count;
        return count;
    }

    services::HttpResponse Get(const std::string& path, const services::OptionalText& etag = {}) {
        return Await(services::VwrHttpRequestFactory(device.network).Get(host.Url() + path, etag));
    }

    async::Loop loop{{.virtualClock = true}};
    TestHost host{{.startDate = kNewYear2030}};
    services::Context device{host.Settings()};
    services::Api guest{device, services::Environments::PRODUCTION, {.copySessionIDToAPI = false}};
    services::Api annsApi{device}, bobsApi{device};
    std::shared_ptr<services::ZelkAccount> ann = LogIn(annsApi, "ann@example.org"),
                                           bob = LogIn(bobsApi, "bob@example.org");
};

}  // namespace host

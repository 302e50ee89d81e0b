/*
 * Reports events to an analytics server as posted forms and starts the session of a separate
 * analytics agent. The free functions build ready-made events. Send adds the application's details
 * to a form and leaves the rest to Post, a coroutine that it does not wait for. When the server
 * answers that an event is disabled, Post notes the name, and Send drops later events of that
 * name.
 */
#include "services/Analytics.h"

#include <algorithm>

#include "json/Value.h"
#include "services/Context.h"
#include "services/Errors.h"
#include "util/Log.h"

namespace services {

AnalyticsEvent DataCorruptionEvent(std::string fileName, std::string extension) {
    return {Form().Add("filename", std::move(fileName)).Add("filetype", std::move(extension)), "vistareadfile"};
}

AnalyticsEvent IgnoreFailedReadEvent(std::string fileName) {
    return {Form().Add("filename", std::move(fileName)), "ignorefailedread"};
}

AnalyticsEvent IndexFileRegenEvent(bool success) {
    return {Form().Add("outcome", success ? "success" : "fail"), "vistaregenindexfile"};
}

void Analytics::Send(const std::string& eventName, Form form) {
    if (std::ranges::count(DisabledEventNames, eventName) > 0) return;
    const Application& application = context_.application;
    form.Add("platform", application.platform).Add("app", application.productName).Add("version", application.version);
    Post(eventName, form.Encode());
}

// Takes both strings by value because it may still be waiting for the network after Send has
// returned and its own strings are gone.
async::Task<> Analytics::Post(std::string eventName, std::string body) {
    const std::string url = context_.settings.analyticsUrl + "/zelk/mobile/" + PercentEncode(eventName);
    try {
        const HttpResponse response = co_await context_.network.Send(
            {HttpRequest::Method::Post, url, {"Content-Type: application/x-www-form-urlencoded"}, std::move(body)});
        // The status is tested first, so the body of an error answer is not parsed. A failed
        // request is dropped without a log entry or a second try.
        if (response.StatusCode < 400 && json::Parse(response.Data)["error"] == "disabled")
            DisabledEventNames.push_back(eventName);
    } catch (const json::Error& error) {
        util::LogError("The answer to the analytics event " + eventName + " is no JSON: " + error.what());
    } catch (const HttpError&) {}
}

void BasicAnalyticsAgent::StartSession(Context& context) {
    AnalyticsAgent& agent = *context.outside.analyticsAgent;
    // An agent that is not available gets neither call; otherwise Init comes before the session
    // starts.
    if (!agent.IsAvailable()) return;
    agent.Init(context.settings.analyticsAgentKeyAndroid);
    agent.OnStartSession();
}

}  // namespace services

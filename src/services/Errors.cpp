/*
 * Builds the errors of a request and their messages. Each constructor composes text_ once from its
 * members, and what() returns that text, so a member changed later does not show in it.
 * IgnoreNetworkErrors then sorts such errors by class and Type.
 */
#include "services/Errors.h"

#include <fmt/core.h>

#include "json/Json.h"

namespace services {

NetworkError::NetworkError(std::string url, std::string message)
    : HttpError(std::move(url), ErrorLevel::Network), message(std::move(message)) {
    // The parameter of the same name has been moved from, hence `this->`.
    text_ = fmt::format("NetworkError from \"{}\" - {}", Url, this->message);
}

void InvalidRequestError::Issue::Describe(json::Fields& f) {
    f.IgnoreCase();
    FIELDS(Parameter, Message);
}

void InvalidRequestError::DetailsField::Describe(json::Fields& f) {
    f.IgnoreCase();
    FIELDS(Reason, Fix);
}

InvalidRequestError::InvalidRequestError(std::string url, const json::Value& error)
    : HttpError(std::move(url), ErrorLevel::InvalidRequest) {
    json::Fields f(error);
    f.Key("type", Type);
    f.Key("account", Account);
    f.Key("description", Description);
    f.Key("details", Details);
    f.Key("issues", Issues);
    // This is what JavaScript makes of an object turned into text. It tells nothing, so Compose
    // leaves the line out.
    if (Description == "[object Object]") Description.reset();
    text_ = Compose();
}

std::string InvalidRequestError::Compose() const {
    std::string text = fmt::format("InvalidRequestError to \"{}\"\n - type: {}\n - account: {}", Url, Type, Account);
    // Details, issues and description get a line only when the answer had them, while type and
    // account are written even when empty.
    if (Details) text += fmt::format("\n - reason: {}\n - fix: {}", Details->Reason, Details->Fix);
    if (Issues) {
        std::string list;
        for (const Issue& issue : *Issues) {
            if (!list.empty()) list += ", ";
            list += fmt::format("Parameter: {}, Message: {}", issue.Parameter, issue.Message);
        }
        text += "\n - issues: [ " + list + " ]";
    }
    if (Description) text += "\n - description: " + *Description;
    return text;
}

InvalidResponseError::InvalidResponseError(std::string url, std::exception_ptr cause)
    : HttpError(std::move(url), ErrorLevel::InvalidResponse), Exception(std::move(cause)) {
    text_ = fmt::format("InvalidResponseError from \"{}\" - {}", Url, async::MessageOf(Exception));
}

// Wraps the text in an exception, so that Exception is set here too and one constructor composes
// the message.
InvalidResponseError::InvalidResponseError(std::string url, const std::string& cause)
    : InvalidResponseError(std::move(url), std::make_exception_ptr(std::runtime_error(cause))) {}

async::Task<> IgnoreNetworkErrors(async::Task<> work) {
    try {
        co_await work;
    } catch (const InvalidRequestError& refusal) {
        // Other refusals go on to the caller, and so does an InvalidResponseError, which no
        // handler here matches.
        if (refusal.Type != refusals::kNotAvailable) throw;
    } catch (const NetworkError&) {}
}

}  // namespace services

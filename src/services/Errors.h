#pragma once

#include <exception>
#include <optional>
#include <string>
#include <vector>

#include "async/Task.h"
#include "json/Value.h"

namespace services {

// Every failure of a request is one of the three below.
class HttpError : public std::exception {
public:
    enum class ErrorLevel { Network, InvalidRequest, InvalidResponse };

    const char* what() const noexcept override { return text_.c_str(); }

    std::string Url;
    ErrorLevel Level;

protected:
    HttpError(std::string url, ErrorLevel level) : Url(std::move(url)), Level(level) {}

    std::string text_;
};

// No usable answer came.
class NetworkError : public HttpError {
public:
    NetworkError(std::string url, std::string message);

    std::string message;
};

// The host refused, and said why.
class InvalidRequestError : public HttpError {
public:
    struct Issue {
        std::string Parameter, Message;
        void Describe(json::Fields& f);
    };
    struct DetailsField {
        std::string Reason, Fix;
        void Describe(json::Fields& f);
    };

    // From the member "error" of an answer. Throws json::Error when that is no such object.
    InvalidRequestError(std::string url, const json::Value& error);

    std::string Type, Account;
    std::optional<std::string> Description;
    std::optional<std::vector<Issue>> Issues;
    std::optional<DetailsField> Details;

private:
    std::string Compose() const;
};

// An answer came that cannot be read, or that is not the host's.
class InvalidResponseError : public HttpError {
public:
    InvalidResponseError(std::string url, std::exception_ptr cause);
    InvalidResponseError(std::string url, const std::string& cause);

    std::exception_ptr Exception;
};

// Succeeds also where the work failed for want of a network, or because the host is closed for now.
async::Task<> IgnoreNetworkErrors(async::Task<> work);

// The values of `Type` that the game tells apart.
namespace refusals {
inline constexpr char kNotAvailable[] = "ERR_API_IS_NOT_AVAILABLE";
inline constexpr char kInvalidSession[] = "ERR_INVALID_SESSION";
inline constexpr char kProviderAlreadyUsed[] = "ERR_ACCOUNT_PROVIDER_ALREADY_USED";
inline constexpr char kEmailAlreadyTaken[] = "ERR_USER_EMAIL_ALREADY_TAKEN";
inline constexpr char kFileIdentical[] = "ERR_STORAGE_FILE_IDENTICAL";
inline constexpr char kNoMatch[] = "ERR_MATCHMAKING_NO_MATCH";
inline constexpr char kPlayerMissing[] = "ERR_MATCHMAKING_ADD_PLAYER_ERROR_MISSING";
inline constexpr char kMatchIsFull[] = "ERR_MATCHMAKING_ADD_PLAYER_REASON_-5";
}  // namespace refusals

}  // namespace services

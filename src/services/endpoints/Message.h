#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "json/Json.h"
#include "services/Errors.h"
#include "services/endpoints/Endpoints.h"

// For the .cpp files of this folder: how a call is put together and its answer taken apart.
namespace services::endpoints {

using async::Task;
using json::Value;

// Borrows its value, so it lasts only as long as the expression that it stands in.
struct Argument {
    template <class T>
    Argument(std::string_view name, const T& value, bool isSent = true) : name(name), value(value), isSent(isSent) {}

    std::string_view name;
    json::Slot value;
    bool isSent;
};

template <class T>
T Get(const Value& object, std::string_view key) {
    return json::FromValue<T>(MemberOf(object, key));
}

// A call that has been sent. Its result is the whole of the answer's data, one member of it, or what a function
// makes of it.
class Message {
public:
    Message(const Authority& authority, std::string_view path, std::initializer_list<Argument> arguments = {});

    template <class T>
    Task<T> DeserialiseObject() && {
        return Receive<T>(std::move(*this), &json::FromValue<T>);
    }
    template <class T>
    Task<T> Member(const char* key) && {
        return Receive<T>(std::move(*this), [key](const Value& data) { return Get<T>(data, key); });
    }
    // Whatever `read` throws makes the answer an invalid one.
    template <class Read, class T = std::invoke_result_t<Read, const Value&>>
    Task<T> ReadWith(Read read) && {
        return Receive<T>(std::move(*this), read);
    }

private:
    template <class T>
    static Task<T> Receive(Message message, util::Delegate<T(const Value&)> read) {
        const std::string data = co_await message.data_;
        try {
            co_return read(json::Parse(data));
        } catch (const std::exception&) { throw InvalidResponseError(message.url_, std::current_exception()); }
    }

    std::string url_;
    Task<std::string> data_;
};

}  // namespace services::endpoints

/*
 * Builds the JSON body of a call, has it authorised and sent, and opens the answer as text for
 * Message to parse.
 */
#include "services/endpoints/Message.h"

#include "services/Authority.h"

namespace services {

bool Endpoint::HasZelkAccount() const { return authority_->Session.has_value(); }

namespace endpoints {
namespace {

std::string SerialiseObject(std::initializer_list<Argument> arguments) {
    json::Writer writer({});
    json::Fields fields(writer);
    writer.Open('{');
    for (const Argument& argument : arguments) {
        if (argument.isSent) fields.Key(argument.name, argument.value);
    }
    writer.Close('}');
    return writer.Take();
}

// Takes copies, because the coroutine may outlive the caller's authority and strings.
Task<std::string> SendMessage(Authority authority, std::string url, std::string data) {
    co_return authority.Open(url, co_await authority.connection.Call(url, authority.Authorise(data)));
}

}  // namespace

// url_ is declared before data_, so it is set when the send reads it.
Message::Message(const Authority& authority, std::string_view path, std::initializer_list<Argument> arguments)
    : url_(authority.Host + std::string(path)), data_(SendMessage(authority, url_, SerialiseObject(arguments))) {}

}  // namespace endpoints
}  // namespace services

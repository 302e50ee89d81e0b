#pragma once

#include <string>

#include "coop/Wire.h"

namespace coop {

// One message among the players of a session. Its content stays bytes until it reaches whoever owns the code: the
// session those from 0 to 6, the bridge those from 20.
struct KavuMessage {
    static constexpr int kEveryone = 0;
    static constexpr std::size_t kHeaderSize = 7;

    int code = 0;
    Bytes content;

    // Filled in by the session that sends it.
    int peerFrom = 0;
    int peerTarget = kEveryone;
    int messageId = 0;  // from 1, and higher with each message of one sender

    Bytes Encode() const;
    static KavuMessage Decode(ByteSpan bytes);  // throws WireError
    std::string GetActionName() const;          // empty unless it carries an action that names its type
};

}  // namespace coop

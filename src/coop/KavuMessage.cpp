/*
 * Turns a message into bytes and back; Encode and Decode must keep the same order of fields.
 */
#include "coop/KavuMessage.h"

#include "coop/ObjectSerialiser.h"

namespace coop {

Bytes KavuMessage::Encode() const {
    ByteWriter out;
    out.Byte(code);
    out.Byte(peerFrom);
    out.Byte(peerTarget);
    out.Int(messageId);
    // The content goes last and without a length, because Decode takes all that remains as
    // content.
    out.Append(content);
    return out.Take();
}

KavuMessage KavuMessage::Decode(ByteSpan bytes) {
    ByteReader in(bytes);
    KavuMessage message;
    message.code = in.Byte();
    message.peerFrom = in.Byte();
    message.peerTarget = in.Byte();
    message.messageId = in.Int();
    const ByteSpan content = in.Rest();
    message.content.assign(content.begin(), content.end());
    return message;
}

// The bridge's actions are objects behind one byte of its own.
std::string KavuMessage::GetActionName() const try {
    constexpr int kActionCode = 23;
    // The test for empty content also protects subspan(1) below, which needs at least one byte.
    if (code != kActionCode || content.empty()) return {};
    return std::string(ObjectReader(ByteSpan(content).subspan(1)).Type());
} catch (const WireError&) { return {}; }

}  // namespace coop

/*
 * Turns messages into framed bytes and back, for a stream that may be cut anywhere. A kind packs
 * its fields into a payload, and its `From` reads them in the same order. The writer puts head,
 * length, message part and tail behind what still waits; the reader gathers pieces and cuts one
 * whole frame at a time off the front. Both count the used bytes at the front of their buffer and
 * let DropUsed clear them away.
 */
#include "services/RelayFrames.h"

#include <bit>
#include <cstring>

namespace services::relay {
namespace {

// Numbers are copied to and from memory as they lie, so on a big-endian machine their bytes would
// be reversed.
static_assert(std::endian::native == std::endian::little);

constexpr std::string_view kHeadCode = "TXMlt", kTailCode = "Fn";
constexpr char kVersion = 1;
constexpr std::size_t kHeadSize = 8, kCountSize = 4;

template <class Number>
void Append(std::string& bytes, Number number) {
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

void AppendText(std::string& bytes, std::string_view text) {
    Append(bytes, static_cast<std::int32_t>(text.size()));
    bytes += text;
}

template <class... Numbers>
std::string Pack(Numbers... numbers) {
    std::string bytes;
    (Append(bytes, numbers), ...);
    return bytes;
}

// Has to agree with AppendPart, since the size is written ahead of the part. Code "DC" with a
// 4-byte payload gives 4 + 2 + 4 = 10.
std::size_t SizeOfPart(const Message& message) { return kCountSize + message.Code.size() + message.bytes.size(); }

void AppendPart(std::string& bytes, const Message& message) {
    AppendText(bytes, message.Code);
    bytes += message.bytes;
}

// Reads from the front of borrowed bytes. The views it returns point into the caller's buffer, so
// whatever must outlive that is copied.
class Fields {
public:
    explicit Fields(std::string_view bytes) : rest_(bytes) {}

    template <class Number = std::int32_t>
    Number Next() {
        Number number;
        std::memcpy(&number, Take(sizeof number).data(), sizeof number);
        return number;
    }
    // Read as unsigned, a length of -1 becomes 4294967295, which Take refuses.
    std::string_view Text() { return Take(Next<std::uint32_t>()); }
    std::string_view Rest() const { return rest_; }

private:
    std::string_view Take(std::size_t size) {
        if (size > rest_.size()) throw FormatError("a message of the relay ends too early");
        const std::string_view taken = rest_.substr(0, size);
        rest_.remove_prefix(size);
        return taken;
    }

    std::string_view rest_;
};

// The payload has no length of its own: it is all that follows the code, so the part must be cut
// exactly.
Message ReadMessage(std::string_view part) {
    Fields fields(part);
    const std::string_view code = fields.Text();
    if (code.size() > kLongestCode) throw FormatError("the code of a message is too long");
    return {std::string(code), std::string(fields.Rest())};
}

struct Head {
    std::uint8_t Version;  // any is taken
    std::int16_t MessageLength;
};

Head ReadHead(std::string_view bytes) {
    if (!bytes.starts_with(kHeadCode)) throw FormatError("Invalid message Head code");
    Fields fields(bytes.substr(kHeadCode.size()));
    // Braces evaluate from left to right, so the version is read before the length. The `From`
    // methods rely on this too.
    const Head head{fields.Next<std::uint8_t>(), fields.Next<std::int16_t>()};
    // This also refuses negative lengths, which would wrap to huge sizes in MessageReader::Read.
    if (head.MessageLength < static_cast<int>(kCountSize)) throw FormatError("Invalid message length");
    return head;
}

void ReadTail(std::string_view bytes) {
    if (!bytes.starts_with(kTailCode)) throw FormatError("Invalid message Tail code");
}

// Moving the rest only when it is the smaller half keeps the cost per byte constant. A burst's room is given back.
void DropUsed(std::string& buffer, std::size_t& used) {
    // Of 100 bytes, 40 used ones stay (40 < 60); at 50 used, the other 50 move to the front.
    if (used < buffer.size() - used) return;
    buffer.erase(0, used);
    used = 0;
    constexpr std::size_t kRoomToKeep = 16 << 10;
    if (buffer.empty() && buffer.capacity() > kRoomToKeep) buffer.shrink_to_fit();
}

}  // namespace

JoinMessage::operator Message() const {
    std::string bytes = Pack(PeerID);
    AppendText(bytes, MatchID);
    AppendText(bytes, PlayerGlobalID);
    return {CODE, std::move(bytes)};
}

JoinMessage JoinMessage::From(std::string_view payload) {
    Fields fields(payload);
    return {fields.Next(), std::string(fields.Text()), std::string(fields.Text())};
}

LatencyTestMessage::operator Message() const { return {CODE, Pack(Timestamp, PeerID, std::int32_t(IsReply))}; }

LatencyTestMessage LatencyTestMessage::From(std::string_view payload) {
    Fields fields(payload);
    return {fields.Next<std::int64_t>(), fields.Next(), fields.Next() != 0};
}

LatencyReportMessage::operator Message() const { return {CODE, Pack(Latency)}; }

LatencyReportMessage LatencyReportMessage::From(std::string_view payload) {
    return {Fields(payload).Next<std::int64_t>()};
}

PeerTargetedMessage::operator relay::Message() const {
    std::string bytes = Pack(PeerID, static_cast<std::int32_t>(SizeOfPart(Message)));
    AppendPart(bytes, Message);
    return {CODE, std::move(bytes)};
}

PeerTargetedMessage PeerTargetedMessage::From(std::string_view payload) {
    Fields fields(payload);
    PeerTargetedMessage targeted{fields.Next(), ReadMessage(fields.Text())};
    if (!fields.Rest().empty()) throw FormatError("a message for one peer is longer than it says");
    if (targeted.Message.Code == CODE) throw FormatError("a message for one peer holds another");
    return targeted;
}

PeerConnectedMessage::operator Message() const { return {CODE, Pack(PeerID)}; }
PeerConnectedMessage PeerConnectedMessage::From(std::string_view payload) { return {Fields(payload).Next()}; }

PeerDisconnectedMessage::operator Message() const { return {CODE, Pack(PeerID)}; }
PeerDisconnectedMessage PeerDisconnectedMessage::From(std::string_view payload) { return {Fields(payload).Next()}; }

void MessageReader::Add(std::string_view bytes) { buffer_ += bytes; }

std::optional<Message> MessageReader::Read() {
    const std::string_view frame = std::string_view(buffer_).substr(used_);
    if (frame.size() < kHeadSize) return std::nullopt;
    const int length = ReadHead(frame).MessageLength;
    // A length of 10 puts the tail at 18 and the end of the frame at 20.
    const std::size_t tail = kHeadSize + length;
    if (frame.size() < tail + kTailCode.size()) return std::nullopt;
    ReadTail(frame.substr(tail));
    Message message = ReadMessage(frame.substr(kHeadSize, length));
    // Reached only when the whole frame was good: a throw above leaves used_ as it was, so the
    // next call meets the same bytes. DropUsed may move the buffer under `frame`, but the message
    // holds copies.
    used_ += tail + kTailCode.size();
    DropUsed(buffer_, used_);
    return message;
}

void MessageWriter::Write(const Message& message) {
    // Checked before the first append, so a refused message leaves no half frame behind. The limit
    // is also the largest int16_t, so the cast below loses nothing.
    const std::size_t length = SizeOfPart(message);
    if (length > kLongestMessagePart || message.Code.size() > kLongestCode)
        throw std::length_error("a message is too long for a frame");
    buffer_ += kHeadCode;
    buffer_ += kVersion;
    Append(buffer_, static_cast<std::int16_t>(length));
    AppendPart(buffer_, message);
    buffer_ += kTailCode;
}

// `count` may be at most the size of Waiting(), and a view taken from there is no longer valid
// afterwards.
void MessageWriter::Drop(std::size_t count) {
    used_ += count;
    DropUsed(buffer_, used_);
}

}  // namespace services::relay

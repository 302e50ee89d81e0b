#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

// What a game and the relay say to each other. All numbers are little-endian:
//
//     "TXMlt"  version:1  length:2  |  code length:4  code  payload  |  "Fn"
//
// The length is that of the middle, the message part.
namespace services::relay {

inline constexpr std::size_t kLongestMessagePart = 32767, kLongestCode = 64;

// The game's own messages, whole and in parts. The second byte of either payload is the sender's number.
inline constexpr char KAVU_MESSAGE_CODE[] = "KAVU", KAVU_PART_CODE[] = "KPRT";

// From a reader: the stream is lost. From a kind's `From`: only that message is.
class FormatError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

struct Message {
    std::string Code;
    std::string bytes;

    friend bool operator==(const Message&, const Message&) = default;
};

// To the relay, first on every connection.
struct JoinMessage {
    static constexpr char CODE[] = "JSM";
    int PeerID = 0;
    std::string MatchID, PlayerGlobalID;

    operator Message() const;
    static JoinMessage From(std::string_view payload);
};

// A ping, and its echo.
struct LatencyTestMessage {
    static constexpr char CODE[] = "ECHO";
    std::int64_t Timestamp = 0;
    int PeerID = 0;
    bool IsReply = false;

    operator Message() const;
    static LatencyTestMessage From(std::string_view payload);
};

struct LatencyReportMessage {
    static constexpr char CODE[] = "ECHR";
    std::int64_t Latency = 0;  // milliseconds

    operator Message() const;
    static LatencyReportMessage From(std::string_view payload);
};

// For one peer alone, who unwraps it. It never holds another of its kind.
struct PeerTargetedMessage {
    static constexpr char CODE[] = "TRG";
    int PeerID = 0;
    relay::Message Message;

    operator relay::Message() const;
    static PeerTargetedMessage From(std::string_view payload);
};

// The relay's answer to a join, before it closes the connection: it never gave out that seat, or forgot it as it was
// started anew. It may refuse a seat that it knows as well, but then says nothing, and a later join may succeed.
struct SeatUnknownMessage {
    static constexpr char CODE[] = "NOS";

    operator Message() const { return {CODE, ""}; }
};

// The relay's two notices.
struct PeerConnectedMessage {
    static constexpr char CODE[] = "PCM";
    int PeerID = 0;

    operator Message() const;
    static PeerConnectedMessage From(std::string_view payload);
};

struct PeerDisconnectedMessage {
    static constexpr char CODE[] = "DC";
    int PeerID = 0;

    operator Message() const;
    static PeerDisconnectedMessage From(std::string_view payload);
};

// Takes a stream in pieces of any size.
class MessageReader {
public:
    void Add(std::string_view bytes);
    // Nothing until a frame is complete. After a FormatError every call fails.
    std::optional<Message> Read();

private:
    std::string buffer_;
    std::size_t used_ = 0;
};

// Frames that wait for a socket to take them.
class MessageWriter {
public:
    void Write(const Message& message);  // throws std::length_error for what no frame holds
    std::string_view Waiting() const { return std::string_view(buffer_).substr(used_); }
    void Drop(std::size_t count);  // of the waiting bytes, from the front

private:
    std::string buffer_;
    std::size_t used_ = 0;
};

}  // namespace services::relay

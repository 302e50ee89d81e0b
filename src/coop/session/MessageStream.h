#pragma once

#include <array>
#include <deque>
#include <map>

#include "coop/KavuMessage.h"
#include "coop/PlayerSet.h"
#include "coop/relay/TXMultiGameInterface.h"

namespace coop {

// Delivers each sender's messages once, whole and in order, even if connections break in between.
//
// A sender numbers his messages without gaps, and all of them go to everybody. So a receiver sees what is missing,
// holds back what came after it, and asks for it; the sender keeps his last thousand for that.
//
// A sender could cheat by sending different messages under one number. So a message that is missing is sent again to
// everybody. It is sent to one player alone only if he has been away, and he takes only what he has missed.
class MessageStream {
public:
    static constexpr std::size_t kMostKept = 1000;
    static constexpr std::size_t kLargestWhole = 32744;  // what a frame holds, even one for a single peer

    explicit MessageStream(TXMultiGameInterface& line) : line_(line) {}

    void Send(KavuMessage message);  // fills in the sender and the id
    void Receive(const relay::Message& frame, bool isTargeted);
    void Update();

    void Reconnected();  // asks everybody for what was missed
    bool IsCatchingUpWith(int peer) const;
    // What is wrong with a peer's message is logged, but not without end.
    void Complain(int peer, std::string_view fault);

    util::Event<KavuMessage&> OnMessage;  // all of the session's own, and of the bridge's those for the local player
    util::Event<int> OnPeerReconnected;
    // A sender's messages are gone for good, and whether a break of the own connection explains it.
    util::Event<int, bool> OnLost;
    util::Event<int, std::size_t> MessageEncodedEvent, MessageDecodedEvent;  // code, bytes
    util::Event<int> OnHeardFrom;
    util::Event<std::int64_t> OnOverflow;  // once: a message of so many bytes is announced, more than is accepted
    // Whether nothing is to be expected of that player at the moment, and whether his seat may have a new owner.
    util::Delegate<bool(int)> isAway = [](int) { return false; }, isSeatOpen = [](int) { return false; };

private:
    struct Sent {
        int id;
        Bytes bytes;
    };
    struct Sender {
        std::optional<int> lastId;  // the first that is seen begins the row
        std::map<int, KavuMessage> held;
        std::size_t heldBytes = 0;
        double waitingSince = 0, nextAskTime = 0;
        bool wasMissedByUs = false;
        int resendsBelow = 0;  // the id of the first that was heard with everybody after the own break

        int lastRequestId = 0;
        double nextAnswerTime = 0;

        Bytes parts;  // of one message, whose parts come in a row
        int partsId = 0, nextPart = 0;
    };

    void Transmit(const Sent& message, int onlyTo);
    void ReceivePart(ByteSpan payload, bool isTargeted);
    void Accept(ByteSpan bytes, bool isTargeted);
    static bool Admits(Sender& sender, int id, bool isTargeted);
    void Resend(Sender& asker, std::optional<int> after, int onlyTo);
    void Hold(Sender& sender, KavuMessage message);
    void Deliver(Sender& sender, KavuMessage message);
    bool IsForUs(const KavuMessage& message) const;
    void Ask(int peer);
    void ReceiveReconnectMessage(Sender& sender, const KavuMessage& request);
    Sender& SenderOf(int peer);

    TXMultiGameInterface& line_;
    int nextMessageId_ = 1;
    std::deque<Sent> sentMessages_;
    std::array<Sender, kMostPlayers + 1> senders_;  // by player number
    int complaints_ = 0;
    bool hasOverflowed_ = false;
};

}  // namespace coop

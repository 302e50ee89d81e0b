/*
 * Turns a line that can drop, cut or repeat messages into one ordered stream per sender. Send
 * numbers each outgoing message, keeps it for a while and transmits it, in parts if it is large.
 * Receive joins parts and leads to Accept, which delivers messages in the order of their ids and
 * holds those that come too early. Update has to run regularly, as it asks for what is missing and
 * reports a sender whose gap does not close. After a break of the own connection, Reconnected asks
 * all peers at once, and they answer from what they have kept.
 */
#include "coop/session/MessageStream.h"

#include <fmt/format.h>

#include <algorithm>
#include <climits>

#include "async/Loop.h"
#include "coop/ObjectSerialiser.h"
#include "coop/session/Codes.h"
#include "util/Log.h"

namespace coop {
namespace {

using LastReceived = util::OrderedMap<int, int>;  // message ids by player number

constexpr std::size_t kPartSize = 32000;
// The division rounds down, so one more part takes the remainder and another leaves room for what
// encoding adds to the content. For 70000 bytes of content that would be 2 + 2 = 4.
constexpr int kMostParts = kLargestContent / kPartSize + 2;
constexpr std::size_t kMostHeld = 4 * MessageStream::kMostKept, kMostHeldBytes = 4 * kLargestContent;
// Seconds. Asking costs a few bytes and answering may cost megabytes, hence the pause between answers.
constexpr double kTimeForAnswer = 0.1, kAskAgainAfter = 1, kPauseBetweenAnswers = 0.5, kLongestGap = 15;
constexpr double kResentBytesPerSecond = 64 << 10;

std::string ToPayload(ByteSpan bytes) { return {bytes.begin(), bytes.end()}; }

}  // namespace

// ---- sending --------------------------------------------------------------------------------------------------------

void MessageStream::Send(KavuMessage message) {
    message.peerFrom = line_.PeerID;
    // Ids must run without a hole, since receivers take a skipped one for a lost message.
    message.messageId = nextMessageId_++;
    const Sent& sent = sentMessages_.emplace_back(message.messageId, message.Encode());
    if (sentMessages_.size() > kMostKept) sentMessages_.pop_front();
    // Goes to everyone even if peerTarget names one player: the others need its id too, or they
    // would see a gap. IsForUs sorts it out at their end.
    Transmit(sent, KavuMessage::kEveryone);
    MessageEncodedEvent.Raise(message.code, sent.bytes.size());
}

// A part: the message's code and sender, its id, the part's index, the count of parts, the bytes.
void MessageStream::Transmit(const Sent& message, int onlyTo) try {
    const auto send = [&](const char* code, ByteSpan payload) {
        if (onlyTo == KavuMessage::kEveryone) line_.Send({code, ToPayload(payload)});
        else line_.SendToPeer(onlyTo, {code, ToPayload(payload)});
    };
    const ByteSpan whole = message.bytes;
    if (whole.size() <= kLargestWhole) return send(relay::KAVU_MESSAGE_CODE, whole);

    // Rounds up: 70000 bytes give 101999 / 32000 = 3 parts, of 32000, 32000 and 6000 bytes.
    const int count = static_cast<int>((whole.size() + kPartSize - 1) / kPartSize);
    for (int index = 0; index < count; ++index) {
        const ByteSpan rest = whole.subspan(index * kPartSize);
        ByteWriter part;
        part.Append(whole.first(2));
        part.Int(message.id);
        part.Int(index);
        part.Int(count);
        part.Append(rest.first(std::min(rest.size(), kPartSize)));
        send(relay::KAVU_PART_CODE, part.Take());
    }
} catch (const std::length_error& error) {
    Complain(line_.PeerID, error.what());  // the receivers will see the gap
}

// ---- receiving ------------------------------------------------------------------------------------------------------

void MessageStream::Receive(const relay::Message& frame, bool isTargeted) {
    const ByteSpan payload(reinterpret_cast<const std::uint8_t*>(frame.bytes.data()), frame.bytes.size());
    try {
        if (frame.Code == relay::KAVU_MESSAGE_CODE) Accept(payload, isTargeted);
        else if (frame.Code == relay::KAVU_PART_CODE) ReceivePart(payload, isTargeted);
    } catch (const WireError& error) { Complain(payload.size() >= 2 ? payload[1] : 0, error.what()); }
}

MessageStream::Sender& MessageStream::SenderOf(int peer) {
    if (peer < 1 || peer >= std::ssize(senders_) || peer == line_.PeerID) throw WireError("there is no such sender");
    return senders_[peer];
}

// Targeted frames may only fill in what came before the live stream. Reconnected opens the limit
// to INT_MAX, and the first new message that is not targeted then sets it. If 40 was the last id
// and 57 arrives live, 41 to 56 may come targeted, but 57 and above may not. An empty lastId
// compares as less than any id.
bool MessageStream::Admits(Sender& sender, int id, bool isTargeted) {
    if (isTargeted) return id < sender.resendsBelow;
    if (sender.resendsBelow == INT_MAX && id > sender.lastId) sender.resendsBelow = id;
    return true;
}

// The parts of a message that a break has cut are dropped; the message is then missed like any other.
void MessageStream::ReceivePart(ByteSpan payload, bool isTargeted) {
    ByteReader in(payload);
    in.Byte();
    const int peer = in.Byte(), id = in.Int(), index = in.Int(), count = in.Int();
    const ByteSpan bytes = in.Rest();
    Sender& sender = SenderOf(peer);
    if (!Admits(sender, id, isTargeted)) return;
    // Raised once for the whole stream, before the throw below. The product is 64 bits wide
    // because count comes from the wire and may be huge.
    if (count > kMostParts && !std::exchange(hasOverflowed_, true)) OnOverflow.Raise(count * std::int64_t{kPartSize});
    if (index < 0 || index >= count || count > kMostParts) throw WireError("a part is out of bounds");
    // Part 0 begins afresh and drops whatever was unfinished. The others must follow on: after 0
    // and 1, part 3 is ignored because 2 is due.
    if (index == 0) {
        sender.parts.clear();
        sender.partsId = id;
    } else if (id != sender.partsId || index != sender.nextPart) {
        return;
    }
    sender.parts.insert(sender.parts.end(), bytes.begin(), bytes.end());
    sender.nextPart = index + 1;
    // A long message that is next in turn counts as progress with each part. Otherwise Update
    // could ask for it again, or give its sender up, while it is still coming in.
    if (id - std::int64_t{1} == sender.lastId) sender.waitingSince = async::RealTime();
    if (sender.nextPart < count) return;

    const Bytes whole = std::exchange(sender.parts, {});
    sender.nextPart = 0;
    // Accept goes by the sender named inside the message, so that one must be the sender whose
    // parts were joined.
    if (whole.size() < 2 || whole[1] != peer) throw WireError("it speaks for another player");
    Accept(whole, isTargeted);
}

void MessageStream::Accept(ByteSpan bytes, bool isTargeted) {
    KavuMessage message = KavuMessage::Decode(bytes);
    const int peer = message.peerFrom, id = message.messageId;
    Sender& sender = SenderOf(peer);
    if (id < 1) throw WireError("its id is below 1");
    if (!Admits(sender, id, isTargeted)) return;
    // Raised before repeats are sorted out, so resent messages count as traffic and as a sign of
    // life too.
    MessageDecodedEvent.Raise(message.code, bytes.size());
    OnHeardFrom.Raise(peer);

    // The next owner of a seat counts from 1 again.
    if (message.code == ToInt(Codes::playerInfo) && id <= sender.lastId && isSeatOpen(peer)) sender = {};
    // The first message heard of a sender sets the start, whatever its id: 7 makes 6 the last one,
    // and nothing earlier is missed.
    if (!sender.lastId) sender.lastId = id - 1;
    if (id <= *sender.lastId) return;
    // Out of its turn, for two peers may each be waiting for the other.
    if (message.code == ToInt(Codes::reconnect)) ReceiveReconnectMessage(sender, message);
    if (id - 1 > *sender.lastId) return Hold(sender, std::move(message));

    sender.waitingSince = async::RealTime();
    sender.wasMissedByUs = false;
    Deliver(sender, std::move(message));
    // Hands on what the new message has made due. With 5 as the last id and 7, 8 and 10 held, the
    // arrival of 6 releases 7 and 8, while 10 goes on waiting for 9.
    while (!sender.held.empty() && sender.held.begin()->first - 1 <= *sender.lastId) {
        KavuMessage next = std::move(sender.held.extract(sender.held.begin()).mapped());
        sender.heldBytes -= next.content.size();
        if (next.messageId > *sender.lastId) Deliver(sender, std::move(next));
    }
}

// What there is no room for is one more gap.
void MessageStream::Hold(Sender& sender, KavuMessage message) {
    if (sender.held.empty()) sender.waitingSince = async::RealTime();
    const int id = message.messageId;
    const std::size_t size = message.content.size();
    if (sender.held.size() >= kMostHeld || sender.heldBytes + size > kMostHeldBytes) return;
    // A repeat of a held id is not stored, so its size must not be added either.
    if (sender.held.try_emplace(id, std::move(message)).second) sender.heldBytes += size;
}

// All players hear a message about the roster, whoever it is addressed to. Otherwise a player could tell each of them
// something else.
void MessageStream::Deliver(Sender& sender, KavuMessage message) {
    // Set before the event is raised, so that a handler which sends or asks already finds this
    // message counted as received.
    sender.lastId = message.messageId;
    if (message.code == ToInt(Codes::reconnect)) return;
    // This relies on the order of Codes: the values below reconnect go to all, those above it only
    // to their target.
    if (message.code < ToInt(Codes::reconnect) || IsForUs(message)) OnMessage.Raise(message);
}

bool MessageStream::IsForUs(const KavuMessage& message) const {
    return message.peerTarget == KavuMessage::kEveryone || message.peerTarget == line_.PeerID;
}

void MessageStream::Complain(int peer, std::string_view fault) {
    constexpr int kMostComplaints = 100;
    if (complaints_ == kMostComplaints) return;
    ++complaints_;
    util::LogWarning(fmt::format("A message of player {} is dropped: {}", peer, fault));
}

// ---- what was missed ------------------------------------------------------------------------------------------------

void MessageStream::Update() {
    const double now = async::RealTime();
    for (int peer = 1; peer < std::ssize(senders_); ++peer) {
        Sender& sender = senders_[peer];
        // Only a held message shows that there is a gap. If a sender's latest message is lost,
        // that is noticed when his next one arrives.
        if (sender.held.empty()) continue;
        if (isAway(peer)) {
            sender.waitingSince = now;
        } else if (now - sender.waitingSince > kLongestGap) {
            // A sender keeps his last thousand messages. If the missing one is among these, he is keeping it back on
            // purpose.
            const bool isNoLongerKept = sender.held.rbegin()->first - std::int64_t{*sender.lastId} > int{kMostKept};
            sender.held.clear();
            sender.heldBytes = 0;
            // The flag is true only if this peer was away itself and the missing message is too
            // old to be resent. With 200 as the last id and 1000 messages kept, a newest held id
            // of 1200 means that 201 is still kept; with 1201 it is gone.
            OnLost.Raise(peer, sender.wasMissedByUs && isNoLongerKept);
        } else if (now >= sender.nextAskTime && now - sender.waitingSince >= kTimeForAnswer) {
            sender.nextAskTime = now + kAskAgainAfter;
            Ask(peer);
        }
    }
}

void MessageStream::Reconnected() {
    for (Sender& sender : senders_) {
        sender.wasMissedByUs = true;
        sender.resendsBelow = INT_MAX;
        sender.waitingSince = async::RealTime();
    }
    Ask(KavuMessage::kEveryone);
}

bool MessageStream::IsCatchingUpWith(int peer) const {
    return peer >= 1 && peer < std::ssize(senders_) && senders_[peer].wasMissedByUs && !senders_[peer].held.empty();
}

void MessageStream::Ask(int peer) {
    LastReceived lastReceivedMessage;
    for (int number = 1; number < std::ssize(senders_); ++number) {
        // A sender not heard yet is left out, and on finding no entry for himself he resends all
        // he has kept.
        if (const std::optional<int> id = senders_[number].lastId) lastReceivedMessage.Add(number, *id);
    }
    Send({.code = ToInt(Codes::reconnect), .content = Serialise(lastReceivedMessage), .peerTarget = peer});
}

// Only the newest request counts: an older one may come again among what is resent.
void MessageStream::ReceiveReconnectMessage(Sender& sender, const KavuMessage& request) try {
    if (!IsForUs(request) || request.messageId <= sender.lastRequestId) return;
    sender.lastRequestId = request.messageId;
    const auto lastReceivedMessage = Deserialise<LastReceived>(request.content);
    if (lastReceivedMessage.Count() > kMostPlayers) throw WireError("it names too many players");

    const int* last = lastReceivedMessage.Find(line_.PeerID);
    const bool hasBeenAway = request.peerTarget == KavuMessage::kEveryone;
    // One who asks everyone has been away, and is answered alone. One who asks a single peer has a
    // gap in the live stream, where his Admits may refuse targeted frames. So that answer goes to
    // everyone, and those who have the messages already drop them as repeats.
    Resend(sender, last ? std::optional(*last) : std::nullopt, hasBeenAway ? request.peerFrom : KavuMessage::kEveryone);
    if (hasBeenAway) OnPeerReconnected.Raise(request.peerFrom);
} catch (const WireError& error) { Complain(request.peerFrom, error.what()); }

void MessageStream::Resend(Sender& asker, std::optional<int> after, int onlyTo) {
    // A request that comes too soon is dropped, not put off; the asker's Update repeats it while
    // the gap lasts.
    if (async::RealTime() < asker.nextAnswerTime) return;
    std::size_t bytes = 0;
    for (const Sent& sent : sentMessages_) {
        // Without a last id this comparison is false, so everything kept is sent.
        if (sent.id <= after) continue;
        Transmit(sent, onlyTo);
        bytes += sent.bytes.size();
    }
    // The pause grows with the size of the answer: 131072 bytes cost 2 seconds. It is at least 0.5
    // and at most 5, a third of the longest gap, so that the asker can be answered again before he
    // gives up.
    const double pause = static_cast<double>(bytes) / kResentBytesPerSecond;
    asker.nextAnswerTime = async::RealTime() + std::clamp(pause, kPauseBetweenAnswers, kLongestGap / 3);
}

}  // namespace coop

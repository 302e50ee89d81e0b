/*
 * Carries messages between sessions in one process, on a clock that only Advance moves. Broadcast
 * encodes a message, Send puts it with its due time on each line that leads away from the sender,
 * and Advance decodes what is due and hands it to Receive at the other end.
 */
#include "coop/Loopback.h"

#include <algorithm>
#include <stdexcept>

#include "coop/session/Codes.h"

namespace coop {

static constexpr int kQuitCode = ToInt(Codes::quit);

// ---- one end --------------------------------------------------------------------------------------------------------

void LoopbackSession::Broadcast(KavuMessage message) {
    if (isDisposed_) return;
    message.peerFrom = self_.playerNumber;
    message.messageId = nextMessageId_++;
    network_.Send(*this, message.Encode());
}

void LoopbackSession::Receive(const KavuMessage& message) {
    // Send ignores the target, so each receiver sorts out here what is not meant for it.
    const bool isMeant = message.peerTarget == KavuMessage::kEveryone || message.peerTarget == self_.playerNumber;
    if (isDisposed_ || !isMeant) return;
    if (message.code != kQuitCode) return ParsedMessages.push_back(message);
    std::erase_if(players_, [&](const PlayerInfo& player) { return player.playerNumber == message.peerFrom; });
    latencies_.Remove(message.peerFrom);
    PlayerDisconnectedEvent.Raise(message.peerFrom);
}

void LoopbackSession::Dispose() {
    // Sent before the flag is set, as Broadcast is silent afterwards. A second Dispose therefore
    // sends nothing.
    Broadcast({.code = kQuitCode});
    isDisposed_ = true;
}

void LoopbackSession::BootSelf(const std::string& reason) {
    bootReason = reason;
    Dispose();
}

// ---- all of them ----------------------------------------------------------------------------------------------------

Loopback::Loopback(std::vector<Member> members) {
    // IsAuthority takes the first player in the list, so sorting gives that role to the lowest
    // number. When he quits, it falls to the next.
    std::ranges::sort(members, {}, [](const Member& member) { return member.player.playerNumber; });
    for (const Member& member : members) {
        LoopbackSession& session = *sessions_.emplace_back(new LoopbackSession(*this, member.player, member.lag));
        for (const auto& [player, lag] : members) {
            session.players_.push_back(player);
            session.latencies_[player.playerNumber] = {player.playerNumber, {}, lag, lag, lag};
        }
    }
    for (const auto& from : sessions_) {
        // One line for each direction: 3 members make 6 lines, and each can stall by itself.
        for (const auto& to : sessions_)
            if (from != to) lines_.push_back({from.get(), to.get()});
    }
}

LoopbackSession& Loopback::Of(int playerNumber) {
    for (const auto& session : sessions_)
        if (session->Self().playerNumber == playerNumber) return *session;
    throw std::out_of_range("no player " + std::to_string(playerNumber));
}

void Loopback::Send(const LoopbackSession& from, const Bytes& bytes) {
    // Half of both round trips: lags of 100 and 60 ms make a message due after 80 ms.
    for (Line& line : lines_)
        if (line.from == &from) line.messages.push_back({now_ + (from.lag_ + line.to->lag_).TotalSeconds() / 2, bytes});
}

void Loopback::Stall(int from, int to, double seconds) {
    for (Line& line : lines_)
        if (line.from == &Of(from) && line.to == &Of(to)) line.stalledUntil = now_ + seconds;
}

void Loopback::Advance(double seconds) {
    now_ += seconds;
    for (Line& line : lines_) {
        // Looking at the front is enough, because the lags are fixed and due times on a line never
        // decrease.
        while (now_ >= line.stalledUntil && !line.messages.empty() && line.messages.front().due <= now_) {
            const KavuMessage message = KavuMessage::Decode(line.messages.front().bytes);
            // Removed before delivery, since a listener may send in turn and add to the queues.
            line.messages.pop_front();
            line.to->Receive(message);
        }
    }
}

}  // namespace coop

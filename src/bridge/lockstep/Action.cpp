/*
 * Turns co-op actions into bytes and back, and refuses malformed ones on the way in. Encode writes
 * a type byte, then either a fixed cursor layout or the named fields of any other kind; Decode
 * picks the reader by that byte and checks the result. Describe serves both directions, so only
 * the cursor layout must be kept in step by hand.
 */
#include "bridge/lockstep/Action.h"

#include <fmt/format.h>

#include <cmath>

#include "coop/PlayerSet.h"

namespace bridge {

using coop::ByteReader;
using coop::Bytes;
using coop::ByteWriter;
using coop::WireError;

namespace {

// The first byte. Cursors are most of the traffic and have a layout of their own.
enum TypeId { kSerialised = 0, kCursor = 1 };

void Describe(Action& action, coop::Fields& f) {
    // The names bind by position, so they must follow the order of Action's members. The kind must
    // be set beforehand, since visit describes the one held now.
    auto& [kind, actionId, peer, step, queuedOnStep, generation] = action;
    FIELDS(actionId, peer, step, queuedOnStep);
    std::visit([&](auto& own) { own.Describe(f); }, kind);
}

template <class... Kinds>
bool BecomeKind(std::variant<Kinds...>& kind, std::string_view name) {
    // The fold stops at the first matching name. An unknown name leaves the kind untouched and
    // gives false.
    return ((name == Kinds::kType && (kind = Kinds{}, true)) || ...);
}

Action ReadSerialised(ByteReader& in) {
    coop::ObjectReader reader(in.Rest());
    Action action;
    if (!BecomeKind(action.kind, reader.Type())) throw WireError("no such kind of action");
    reader.Read(action.Name(), [&](coop::Fields& f) {
        f.knownNamesOnly = true;
        Describe(action, f);
    });
    return action;
}

Action ReadCursor(ByteReader& in) {
    // Braces guarantee reading from left to right, which the arguments of a call would not. The
    // order here and below must match Encode.
    const SetCursorAction cursor{in.Float(), in.Float(), in.Bool(), in.Bool(), in.Byte()};
    const Action action{cursor, in.Int(), in.Byte(), in.Int(), in.Int()};
    in.End();
    return action;
}

// What is wrong with an action by itself, or null. What depends on the match is looked at when it runs.
template <class Kind>
const char* FaultOf(const Kind& kind, int maker) {
    constexpr float kFarthest = 100'000;
    constexpr double kMostCash = 1e15;
    constexpr const char* kForAnother = "it speaks for another player";
    if constexpr (requires { kind.inputId; }) {
        if (kind.inputId != maker) return kForAnother;
    }
    if constexpr (requires { kind.from; }) {
        if (kind.from != maker) return kForAnother;
    }
    // Named one by one, because a PeerLeaveAction may rightly carry another player's peerId.
    if constexpr (std::same_as<Kind, SendEmoteAction> || std::same_as<Kind, LoadSaveAction>) {
        if (kind.peerId != maker) return kForAnother;
    }
    if constexpr (std::same_as<Kind, PeerLeaveAction>) {
        if (kind.peerId < 0 || kind.peerId > coop::kMostPlayers) return "there is no such player";
    }
    if constexpr (requires { kind.x; }) {
        // A coordinate of 100000 still passes, 100001 does not.
        if (std::abs(kind.x) > kFarthest || std::abs(kind.y) > kFarthest) return "its place is nowhere near the map";
    }
    if constexpr (requires { kind.amount; }) {
        if (kind.amount <= 0) return "its amount is not above 0";
    }
    if constexpr (requires { kind.cash; }) {
        if (kind.cash < 0 || kind.cash > kMostCash) return "its cash is out of bounds";
    }
    return nullptr;
}

}  // namespace

std::string_view Action::Name() const {
    return std::visit([](const auto& own) { return own.kType; }, kind);
}

std::optional<int> Action::CallbackId() const {
    const auto idOf = [](const auto& own) -> std::optional<int> {
        if constexpr (requires { own.callbackId; }) return own.callbackId;
        // Reached by the kinds that have no callbackId.
        return {};
    };
    return std::visit(idOf, kind);
}

Bytes Action::Encode() const {
    ByteWriter out;
    if (const auto* cursor = As<SetCursorAction>()) {
        out.Byte(kCursor);
        out.Float(cursor->x);
        out.Float(cursor->y);
        out.Bool(cursor->cursorActive);
        out.Bool(cursor->ignoreCursor);
        out.Byte(cursor->inputId);
        out.Int(actionId);
        out.Byte(peer);
        out.Int(step);
        out.Int(queuedOnStep);
    } else {
        // Describe needs an action it may write to, as it also fills one when reading.
        Action copy = *this;
        out.Byte(kSerialised);
        out.Append(coop::SerialiseAs(Name(), [&](coop::Fields& f) { Describe(copy, f); }));
    }
    return out.Take();
}

Action Action::Decode(coop::ByteSpan bytes) {
    ByteReader in(bytes);
    const int typeId = in.Byte();
    if (typeId != kSerialised && typeId != kCursor) throw WireError(fmt::format("no type of action is {}", typeId));
    const Action action = typeId == kCursor ? ReadCursor(in) : ReadSerialised(in);
    const char* fault = std::visit([&](const auto& own) { return FaultOf(own, action.peer); }, action.kind);
    // Checked last, so this message replaces an earlier one.
    if (action.actionId < 0 || action.step < 0) fault = "its number or its step is below 0";
    if (fault) throw WireError(fmt::format("{}: {}", action.Name(), fault));
    return action;
}

}  // namespace bridge

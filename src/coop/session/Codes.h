#pragma once

namespace coop {

// Of the session's own messages. Those of the bridge begin at 20.
enum class Codes { playerInfo, start, freeplay, chainOfCommand, quit, peerLatency, reconnect };

constexpr int ToInt(Codes code) { return static_cast<int>(code); }

}  // namespace coop

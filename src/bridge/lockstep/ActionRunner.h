#pragma once

namespace bridge {

class NetworkedVistaToSimulation;
struct Action;

// Does to the match what the action says, as its maker.
void RunAction(const Action& action, NetworkedVistaToSimulation& bridge);

}  // namespace bridge

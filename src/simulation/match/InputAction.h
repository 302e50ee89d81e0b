#pragma once

namespace simulation {

class Simulation;

// Something that a player does, stamped with the tick it belongs to.
class InputAction {
public:
    explicit InputAction(int frame) : frame(frame) {}
    virtual ~InputAction() = default;
    virtual void Run(Simulation&) {}

    int frame;  // only for those that the match keeps for later; Simulation::AddAction runs one at once
};

class SellTower final : public InputAction {
public:
    SellTower(int frame, int towerId, int inputId) : InputAction(frame), towerId(towerId), inputId(inputId) {}
    void Run(Simulation& sim) override;

    int towerId;
    int inputId;
};

class StartRound final : public InputAction {
public:
    using InputAction::InputAction;
    void Run(Simulation& sim) override;
};

}  // namespace simulation

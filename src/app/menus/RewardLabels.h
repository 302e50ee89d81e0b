#pragma once

#include "app/Names.h"

namespace app {

// Tells what a win would bring. The kinds are CoopVezadoMoneyLabel, ModeCollectionEventItems and the others of
// RewardLabels.cpp; each looks at the choice when it starts.
class RewardLabel : public Component {
public:
    COMPONENT(RewardLabel, Component)
    virtual void LateStart() = 0;  // for a lobby, whose choice changes

private:
    void OnStart() override { LateStart(); }
};

}  // namespace app

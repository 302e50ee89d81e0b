#pragma once

#include "app/Names.h"

namespace app {

// Beside a button that costs acorns: shows when the player has too few. A click then tells him so (CanPay).
class AcornButton final : public Component {
public:
    COMPONENT(AcornButton, Component)
    void SetPrice(int acorns);

private:
    void LateUpdate() override;

    int price_ = 0;
    Weak<Label> cost;
    Weak<Animator> looks;  // its bool "TooDear"
};

}  // namespace app

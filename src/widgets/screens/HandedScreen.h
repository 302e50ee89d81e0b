#pragma once

#include "widgets/Context.h"

namespace widgets {

// The base of a screen's class that shows nothing until whoever opens the screen has handed it something (WhenOpen).
// Without that the screen does not open: the log and `content check` say so.
class HandedScreen : public Component {
public:
    COMPONENT(HandedScreen, Component)
    void CheckDocument() const override;
};

}  // namespace widgets

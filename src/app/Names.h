#pragma once

#include "widgets/Context.h"

// The application is made of widgets, and sees all their names, and with them the commonest of the engine.
namespace app {

using namespace widgets;

}  // namespace app

#pragma once

namespace widgets {

// The key of what the player reads when the host cannot be asked: `usual`, unless its certificate is the reason.
const char* WhyNoHost(const char* usual);

}  // namespace widgets

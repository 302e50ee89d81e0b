#pragma once

#include "engine/assets/Assets.h"

namespace engine {

// The shipped pictures, sounds and fonts, read once for all tests of a program.
inline const Assets& BuiltAssets() {
    static const Assets assets(ASSET_FOLDER);
    return assets;
}

}  // namespace engine

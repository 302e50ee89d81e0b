#pragma once

#include <string>
#include <string_view>

#include "player/Forward.h"

namespace app {

// When the player is asked to rate the game: once after his third win, and every third win after the settings have
// announced another version, until he answers. All of it is kept in the profile, which these save when they change it.
class RatePrompts {
public:
    static constexpr const char* kFirstEvent = "RateGame";
    static constexpr const char* kAfterUpdateEvent = "RateGameAfterUpdate";
    enum class Prompt { none, first, afterUpdate };

    // If the text is no version, nobody is asked because of it.
    RatePrompts(player::KavuPlayer& player, std::string_view rateMePopupVersion);

    void ArmIfVersionChanged();
    Prompt Due() const;
    void Disarm();  // until the next version
    void Accept(Prompt prompt);

private:
    player::KavuPlayer& player_;
    std::string announced_;  // normalised
};

}  // namespace app

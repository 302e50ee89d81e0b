#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/objects/Component.h"

namespace maps {

enum class EventName : std::int32_t { None, Halloween, Christmas, Race, Easter, Fireworks, FourthOfJuly, BastilleDay };

// Dresses a map or the menu's world for the events that are under way.
class HolidaySkin : public engine::Component {
public:
    COMPONENT(HolidaySkin, engine::Component)

    // `skins` are as the remote settings spell them: the holiday's, then "race". The base class returns whether one of
    // them is its own. The derived classes act on that, and return true.
    virtual bool OnSkin(std::span<const std::string> skins);

    // One of them may destroy others.
    static void Dress(const std::vector<HolidaySkin*>& all, std::span<const std::string> skins);

private:
    std::vector<EventName> eventNames{EventName::None};
};

}  // namespace maps

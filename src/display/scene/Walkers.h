#pragma once

#include <memory_resource>
#include <unordered_map>

#include "display/Forward.h"
#include "engine/world/Gait.h"

namespace display {

// How each entity that walks has come along. Its body and its overlays are objects of their own, which come and go; by
// sharing this they hop together and face the same way.
class Walkers {
public:
    // Poses one object of the entity, and gives its heading. The first of a frame moves the entity on.
    float Step(int groupId, Vector2 place, engine::Gait& gait);
    void EndFrame();  // forgets those who were not seen

private:
    struct Walker {
        engine::Gait::Progress progress;
        Vector2 place;
        bool facesLeft = false, isSeen = false;
    };

    std::pmr::unsynchronized_pool_resource memory_;
    std::pmr::unordered_map<int, Walker> walkers_{&memory_};
};

}  // namespace display

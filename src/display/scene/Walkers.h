#pragma once

#include <memory_resource>
#include <unordered_map>
#include <vector>

#include "display/Forward.h"
#include "engine/world/Gait.h"

namespace display {

// How each entity that walks has come along. Its body and its overlays are objects of their own, which come and go; by
// sharing this they hop together and face the same way.
class Walkers {
public:
    void BeginFrame() { changed_.clear(); }
    // Poses one object of the entity, and gives its heading. The first of a frame moves the entity on.
    float Step(int groupId, Vector2 place, engine::Gait& gait);
    void Change(int groupId, Vector2 place) { changed_.push_back({groupId, place}); }  // it has a new body
    void EndFrame();  // forgets those who were not seen

    // An effect only says where it happens. This is the entity that got a new body or disappeared there in this frame;
    // 0 for none.
    int WhoChangedAt(Vector2 place) const;

private:
    struct Walker {
        engine::Gait::Progress progress;
        Vector2 place;
        bool facesLeft = false, isSeen = false;
    };
    struct Changed {
        int groupId;
        Vector2 place;
    };

    std::pmr::unsynchronized_pool_resource memory_;
    std::pmr::unordered_map<int, Walker> walkers_{&memory_};
    std::vector<Changed> changed_;
};

}  // namespace display

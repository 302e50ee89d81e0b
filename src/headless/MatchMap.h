#pragma once

#include <memory>
#include <string>

#include "models/maps/MapModels.h"

namespace headless {

// The map of a match, and the scene that its definition points into. It must outlive the match; one at a time.
class MatchMap {
public:
    // From the documents below `contentFolder`, or the built ones if that is empty. Throws PlayError.
    MatchMap(const std::string& name, const std::string& contentFolder);
    ~MatchMap();

    models::MapModel& Definition() const { return *definition_; }

private:
    struct Scene;
    std::unique_ptr<Scene> scene_;
    models::Ref<models::MapModel> definition_;
};

}  // namespace headless

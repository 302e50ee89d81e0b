#pragma once

#include <memory>
#include <string>

#include "models/maps/MapModels.h"

namespace headless {

// The map of a match, and the scenes that its definitions point into. It must outlive the match; one at a time.
class MatchMap {
public:
    // From the documents below `contentFolder`, or the built ones if that is empty. Throws PlayError.
    MatchMap(const std::string& name, const std::string& contentFolder);
    ~MatchMap();

    // Each peer needs its own: reverse mode turns the tracks of the one that it is given.
    models::Ref<models::MapModel> NewDefinition();
    const std::string& Name() const { return name_; }

private:
    struct Scene;
    std::unique_ptr<Scene> scene_;
    std::string name_;
};

}  // namespace headless

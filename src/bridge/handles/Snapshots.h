#pragma once

#include "bridge/handles/Selectable.h"
#include "models/game/SaveData.h"
#include "util/Vectors.h"

namespace models {
class ProjectileModel;
class QuorbModel;
}  // namespace models

// Units and shots as they were when somebody asked. Positions are those of the match.
namespace bridge {

struct QuorbToSimulation {
    int id;
    Vector3 position;
    Ref<QuorbModel> Def;
    Link unit;

    Ref<QuorbModel> GetBaseModel() const;  // without its status effects; null when the unit is gone
};

struct ProjectileToSimulation {
    int id;
    Vector3 position;
    float pierce;
    Ref<ProjectileModel> Def;
    MetaData metaData;
    int owner;
    int emittedByTowerId;  // -1 when no tower did, or it is gone
};

}  // namespace bridge

/*
 * Turns the gizmos of a map's scene into definitions. A gizmo takes its place from an area on or
 * below its object, and gathers the behaviours that stand on the object itself; those for the
 * match become models, those for the scene stay pointers. The machines share one set of prices and
 * times, which a common base fills in before the kind adds what is its own.
 */
#include "maps/MapGizmos.h"

#include "engine/objects/Describe.h"
#include "maps/Areas.h"
#include "maps/Paths.h"

namespace maps {
namespace {

using BehaviorDef = Ref<models::MapGizmoBehaviorModel>;

class WorkshopMachine : public MapGizmoBehavior {
public:
    COMPONENT(WorkshopMachine, MapGizmoBehavior)

protected:
    // The terms are private, so a kind gets them into its model only through this. It returns the
    // model still open to change, for the kind to fill in the rest.
    template <class T>
    Ref<T> MakeWithTerms(Text name) const {
        return models::Make<T>(name, [&](T& m) {
            m.duration = duration;
            m.firstUseCost = firstUseCost;
            m.roundCost = roundCost;
            m.roundsPerCostTier = roundsPerCostTier;
            m.costPerTimesUsed = costPerTimesUsed;
        });
    }

private:
    // Pure again, because the inherited Build gives null: a machine that forgot its own would
    // otherwise compile and have no definition.
    BehaviorDef Build(Text name) const override = 0;

    float duration = 0;  // seconds
    int firstUseCost = 0, roundCost = 0, roundsPerCostTier = 0, costPerTimesUsed = 0;
};

class WorkshopPowerCore : public WorkshopMachine {
public:
    COMPONENT(WorkshopPowerCore, WorkshopMachine)

private:
    BehaviorDef Build(Text name) const override {
        const auto core = MakeWithTerms<models::WorkshopPowerCoreModel>(name);
        core->normalPathNames = PathIds(normalPaths, *this);
        core->extendedPathNames = PathIds(extendedPaths, *this);
        return core;
    }
    std::vector<Weak<Path>> normalPaths, extendedPaths;
};

class WorkshopReverseMotor : public WorkshopMachine {
public:
    COMPONENT(WorkshopReverseMotor, WorkshopMachine)

private:
    BehaviorDef Build(Text name) const override {
        const auto motor = MakeWithTerms<models::WorkshopReverseMotorModel>(name);
        motor->globalMapSpeedSet = globalMapSpeedSet;
        return motor;
    }
    float globalMapSpeedSet = 0;
};

DEFINE_COMPONENT(WorkshopMachine) { FIELDS(duration, firstUseCost, roundCost, roundsPerCostTier, costPerTimesUsed); }
DEFINE_COMPONENT(WorkshopPowerCore) { FIELDS(normalPaths, extendedPaths); }
DEFINE_COMPONENT(WorkshopReverseMotor) { FIELDS(globalMapSpeedSet); }

}  // namespace

DEFINE_COMPONENT(MapGizmoBehavior) {}
DEFINE_COMPONENT(MapGizmoVistaBehavior) {}
DEFINE_COMPONENT(MapGizmo) {}

Ref<models::MapGizmoModel> MapGizmo::Def() {
    if (def_) return def_;
    const Object& object = GetObject();
    const Area* area = object.FindBelow<Area>();
    if (!area) throw MapError(object, "a gizmo needs an area");
    def_ = models::Make<models::MapGizmoModel>(object.name, [&](models::MapGizmoModel& m) {
        m.areaName = area->GetObject().name;
        // The place is that of the area's nodes; where the gizmo's own object stands does not
        // count.
        m.position = MiddleOf(area->NodePositions(), object);
        m.behaviors = ToDefArray<models::MapGizmoBehaviorModel>(object.GetAll<MapGizmoBehavior>());
        // Bare pointers to live components: the loader has to strike out those that are destroyed
        // later in the load.
        for (MapGizmoVistaBehavior* visual : object.GetAll<MapGizmoVistaBehavior>()) m.vistaBehaviors.push_back(visual);
    });
    return def_;
}

}  // namespace maps

/*
 * Turns the event components of a map's scene into the definitions that a match runs on. An event
 * collects the definitions of its triggers and actions, which build their own from their fields
 * when first asked; the base classes then keep the result. Removables, areas and paths go over by
 * name, so these definitions do not hold on to the scene. The visual actions are the exception: an
 * event keeps plain pointers to the live components.
 */
#include "maps/MapEvents.h"

#include <fmt/format.h>

#include "engine/objects/Describe.h"
#include "maps/Areas.h"
#include "maps/Paths.h"

namespace maps {
namespace {

using models::Make;
using TriggerDef = Ref<models::MapTriggerModel>;
using ActionDef = Ref<models::MapActionModel>;

// Takes the name from the removable's definition, not from its object, so that triggers and
// actions follow whatever name the definition goes by.
Text NameOf(const Weak<Removeable>& removeable, const Component& owner) {
    return Required(removeable, owner, "removeable").Def()->name;
}

// The prefix is part of the name that the model gets: an area object called Pond becomes
// AreaModel_Pond.
Text NameOf(const Weak<Area>& area, const Component& owner) {
    return fmt::format("AreaModel_{}", Required(area, owner, "area").GetObject().name.View());
}

class AfterRoundTrigger : public MapTrigger {
public:
    COMPONENT(AfterRoundTrigger, MapTrigger)

private:
    TriggerDef Build(Text name) const override {
        return Make<models::AfterRoundTriggerModel>(name, [&](auto& m) { m.round = round; });
    }
    int round = 0;
};

class PreQuorbSpawnTrigger : public MapTrigger {
public:
    COMPONENT(PreQuorbSpawnTrigger, MapTrigger)

private:
    TriggerDef Build(Text name) const override {
        return Make<models::PreQuorbSpawnTriggerModel>(name, [&](auto& m) { m.quorbTag = quorbTag; });
    }
    Text quorbTag;
};

class RemoveableSoldTrigger : public MapTrigger {
public:
    COMPONENT(RemoveableSoldTrigger, MapTrigger)

private:
    TriggerDef Build(Text name) const override {
        return Make<models::RemoveableSoldTriggerModel>(name,
                                                        [&](auto& m) { m.removableName = NameOf(removeable, *this); });
    }
    Weak<Removeable> removeable;
};

class ReverseModeTrigger : public MapTrigger {
public:
    COMPONENT(ReverseModeTrigger, MapTrigger)

private:
    TriggerDef Build(Text name) const override { return Make<models::ReverseModeTriggerModel>(name); }
};

class CreateAreaAction : public MapAction {
public:
    COMPONENT(CreateAreaAction, MapAction)

private:
    ActionDef Build(Text name) const override {
        return Make<models::CreateAreaActionModel>(name, [&](auto& m) { m.areaName = NameOf(area, *this); });
    }
    Weak<Area> area;
};

class DestroyAreaAction : public MapAction {
public:
    COMPONENT(DestroyAreaAction, MapAction)

private:
    ActionDef Build(Text name) const override {
        return Make<models::DestroyAreaActionModel>(name, [&](auto& m) { m.areaName = NameOf(area, *this); });
    }
    Weak<Area> area;
};

class PathActiveAction : public MapAction {
public:
    COMPONENT(PathActiveAction, MapAction)

private:
    ActionDef Build(Text name) const override {
        // The path goes by the name of its object, which is also what Path::Def names its model
        // after. Two paths of one name could not be told apart here.
        return Make<models::PathActiveActionModel>(name, [&](auto& m) {
            m.setActiveToo = setActiveToo;
            m.pathName = Required(path, *this, "path").GetObject().name;
        });
    }
    Weak<Path> path;
    bool setActiveToo = false;
};

class RemovableActiveAction : public MapAction {
public:
    COMPONENT(RemovableActiveAction, MapAction)

private:
    ActionDef Build(Text name) const override {
        return Make<models::RemovableActiveActionModel>(name, [&](auto& m) {
            m.setActiveToo = setActiveToo;
            m.removeableName = NameOf(removeable, *this);
        });
    }
    Weak<Removeable> removeable;
    bool setActiveToo = false;
};

class SellRemoveableAction : public MapAction {
public:
    COMPONENT(SellRemoveableAction, MapAction)

private:
    ActionDef Build(Text name) const override {
        return Make<models::SellRemoveableActionModel>(name,
                                                       [&](auto& m) { m.removeableName = NameOf(removeable, *this); });
    }
    Weak<Removeable> removeable;
};

// A field must be named here as well as declared in its class; one that is left out keeps its
// default whatever the scene says.
DEFINE_COMPONENT(AfterRoundTrigger) { FIELDS(round); }
DEFINE_COMPONENT(PreQuorbSpawnTrigger) { FIELDS(quorbTag); }
DEFINE_COMPONENT(RemoveableSoldTrigger) { FIELDS(removeable); }
DEFINE_COMPONENT(ReverseModeTrigger) {}
DEFINE_COMPONENT(CreateAreaAction) { FIELDS(area); }
DEFINE_COMPONENT(DestroyAreaAction) { FIELDS(area); }
DEFINE_COMPONENT(PathActiveAction) { FIELDS(path, setActiveToo); }
DEFINE_COMPONENT(RemovableActiveAction) { FIELDS(removeable, setActiveToo); }
DEFINE_COMPONENT(SellRemoveableAction) { FIELDS(removeable); }

}  // namespace

// A plain MapTrigger or MapAction builds nothing: its Build gives null, and so does its Def. Only
// the kinds above have a definition to offer.
DEFINE_COMPONENT(MapTrigger) {}
DEFINE_COMPONENT(MapAction) {}
DEFINE_COMPONENT(MapVistaAction) {}
DEFINE_COMPONENT(OnRemoveableSold) {}

// The triggers are optional only for reading; Def still refuses an event without one.
DEFINE_COMPONENT(MapEvent) {
    FIELDS(oneTimeEvent, allTriggersRequired);
    OPTIONAL_FIELDS(triggers, actions, vistaActions);
}

// Built once, then shared. If something below throws, def_ is still empty, so the next call tries
// again and fails with the same message instead of handing out half an event.
Ref<models::MapEventModel> MapEvent::Def() {
    if (def_) return def_;
    def_ = Make<models::MapEventModel>(GetObject().name, [&](models::MapEventModel& m) {
        m.oneTimeEvent = oneTimeEvent;
        m.allTriggersRequired = allTriggersRequired;
        m.triggers = ToDefArray<models::MapTriggerModel>(triggers);
        if (m.triggers.Length() == 0) throw MapError(GetObject(), "an event needs a trigger");
        m.actions = ToDefArray<models::MapActionModel>(actions);
        // Unset or dead entries are passed over. The rest are stored as bare pointers, so whoever
        // destroys a visual must also take it out of this list, as the loader does for those that
        // go while it loads.
        for (const Weak<MapVistaAction>& action : vistaActions) {
            if (action) m.vistaActions.push_back(action.Get());
        }
    });
    return def_;
}

}  // namespace maps

#pragma once

#include "maps/Definitions.h"
#include "models/maps/MapEventModels.h"

// How a map changes during a match: when its triggers fire, an event has the match do its actions and the scene show
// its visual ones.
namespace maps {

class MapTrigger : public Component {
public:
    COMPONENT(MapTrigger, Component)
    Ref<models::MapTriggerModel> Def() { return def_ ? def_ : def_ = Build(GetObject().name); }

private:
    virtual Ref<models::MapTriggerModel> Build(Text) const { return nullptr; }
    Ref<models::MapTriggerModel> def_;
};

class MapAction : public Component {
public:
    COMPONENT(MapAction, Component)
    Ref<models::MapActionModel> Def() { return def_ ? def_ : def_ = Build(GetObject().name); }

private:
    virtual Ref<models::MapActionModel> Build(Text) const { return nullptr; }
    Ref<models::MapActionModel> def_;
};

// The match calls it in the middle of a tick, so it neither throws nor asks the match anything. It must last as long
// as the map does: "Data" is no place for it.
class MapVistaAction : public Component, public models::MapVistaAction {
public:
    COMPONENT(MapVistaAction, Component)
    void GotoPostAction() override { PerformAction(); }
};

// Those below a removable's `removeableObject` play when it is sold, without an event of their own.
class OnRemoveableSold : public MapVistaAction {
public:
    COMPONENT(OnRemoveableSold, MapVistaAction)
    void GotoPostAction() override {}
};

class MapEvent : public Component {
public:
    COMPONENT(MapEvent, Component)
    Ref<models::MapEventModel> Def();

private:
    bool oneTimeEvent = false, allTriggersRequired = false;
    std::vector<Weak<MapTrigger>> triggers;
    std::vector<Weak<MapAction>> actions;
    std::vector<Weak<MapVistaAction>> vistaActions;
    Ref<models::MapEventModel> def_;
};

}  // namespace maps

#pragma once

#include "maps/Definitions.h"
#include "models/maps/MapModels.h"

// Machines that the player switches on for a price and a time.
namespace maps {

// What a gizmo does to the match.
class MapGizmoBehavior : public Component {
public:
    COMPONENT(MapGizmoBehavior, Component)
    Ref<models::MapGizmoBehaviorModel> Def() { return def_ ? def_ : def_ = Build(GetObject().name); }

private:
    virtual Ref<models::MapGizmoBehaviorModel> Build(Text) const { return nullptr; }
    Ref<models::MapGizmoBehaviorModel> def_;
};

// What the scene shows of it. All that holds for a MapVistaAction holds here.
class MapGizmoVistaBehavior : public Component, public models::MapGizmoVistaBehavior {
public:
    COMPONENT(MapGizmoVistaBehavior, Component)
};

// Both kinds of behaviour are on its own object; the first Area on or below that is where the player clicks.
class MapGizmo : public Component {
public:
    COMPONENT(MapGizmo, Component)
    Ref<models::MapGizmoModel> Def();

private:
    Ref<models::MapGizmoModel> def_;
};

}  // namespace maps

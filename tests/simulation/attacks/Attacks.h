#pragma once

#include "models/attacks/AttackModels.h"
#include "models/attacks/TargetSupplierModels.h"
#include "models/display/DisplayModels.h"
#include "models/towers/AirUnitModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/SmallMatch.h"
#include "simulation/attacks/TargetSupplier.h"
#include "simulation/space/DisplayBehavior.h"

namespace simulation {

inline Ref<QuorbModel> Standing(Text id, float danger) {
    return Unit(id, [=](QuorbModel& m) {
        m.danger = danger;
        m.SetSpeed(0);
    });
}

// An attack without weapons that reaches so far. The lines given add what is special about it.
template <std::invocable<AttackModel&> Init>
Ref<AttackModel> AttackOf(float range, Array<Model> behaviors, Init&& init) {
    return Make<AttackModel>("Attack", [&](AttackModel& m) {
        m.weapons = Array<WeaponModel>(0);
        m.behaviors = std::move(behaviors);
        m.range = range;
        init(m);
    });
}
inline Ref<AttackModel> AttackOf(float range, Array<Model> behaviors) {
    return AttackOf(range, std::move(behaviors), [](AttackModel&) {});
}

inline Ref<TowerModel> TowerWith(Text baseId, Array<Model> behaviors, float range = 50) {
    return TowerOf(baseId, [&](TowerModel& m) {
        m.behaviors = std::move(behaviors);
        m.range = range;
    });
}

template <class Mode>
Ref<Model> ModeOf() {
    return Make<Mode>("", [](Mode& m) {
        if constexpr (requires { m.isSelectable; }) m.isSelectable = true;
    });
}

// The first of its definition in force.
template <class T>
T& Part(Tower& tower) {
    return *tower.Definition().GetDescendant<T>();
}

inline Attack& AttackOn(Tower& tower) { return *tower.entity->GetBehaviorInDependants<Attack>(); }

// What it would shoot at now, or null.
inline Quorb* Aim(Attack& attack) {
    attack.ClearTarget();
    attack.FindTarget();
    return attack.frameTarget.quorb.Get();
}

// It stays until somebody ends it.
inline Ref<EffectModel> EffectOf(Text asset) {
    return Make<EffectModel>("", [&](EffectModel& m) { m.assetId = asset, m.scale = 1, m.lifespan = -1; });
}

// How many pictures of this kind are on the map, those of this peer alone included.
inline int Shown(SmallMatch& match, Text asset) {
    int count = 0;
    for (const DisplayBehavior& shown : match.sim.factory.GetUncast<DisplayBehavior>())
        count += shown.node.ObjectId() == asset;
    for (const DisplayBehavior& shown : match.sim.factory.GetLocal<DisplayBehavior>())
        count += shown.node.ObjectId() == asset;
    return count;
}

// How a helicopter flies.
inline Ref<HeliMovementModel> Hovering() {
    return Make<HeliMovementModel>("", [](HeliMovementModel& m) {
        m.maxSpeed = 100;
        m.rotationSpeed = 0.2f;
        m.movementForceStart = 120;
        m.movementForceEnd = 200;
        m.slowdownRadiusMin = 5;
        m.slowdownRadiusMax = 30;
        m.minVelocityCapScale = 0.1f;
        m.otherHeliRepulsionRange = 10;
        m.otherHeliRepulsonForce = 50;
    });
}

}  // namespace simulation

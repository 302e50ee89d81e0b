#pragma once

#include "models/display/DisplayModels.h"
#include "simulation/match/Simulation.h"

namespace simulation {

// An effect as its definition describes it, at this place or in the middle of the map.
inline EffectRequest EffectAt(const EffectModel& effect, Vector3 position) {
    return {.asset = effect.assetId,
            .position = effect.useCenterPosition ? Vector3{0, 0, 0} : position,
            .lifespan = effect.lifespan,
            .scale = effect.scale,
            .isFullscreen = effect.fullscreen,
            .useRoundTime = effect.useRoundTime};
}

// The same, where this thing is. The effect follows it, and ends with it, if its definition says so.
inline EffectRequest EffectOn(const EffectModel& effect, RootBehavior& thing, Vector3 position) {
    EffectRequest request = EffectAt(effect, position);
    request.transform = &thing;
    request.followTransformPosition = effect.useTransformPosition;
    request.followTransformRotation = effect.useTransfromRotation;
    request.destroyOnTransformDestroy = effect.destroyOnTransformDestroy;
    request.alwaysUseAge = effect.alwaysUseAge;
    return request;
}

}  // namespace simulation

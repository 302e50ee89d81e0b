/*
 * Declares modifiers for powers, most with a single tuning figure. Nearly all override
 * MutatePower, which receives one power by non-const reference and a target text, so the change is
 * made in place on that power. PreGamePrepModModel overrides MutateGame instead and receives the
 * whole game together with a second, read-only one.
 */
#pragma once

#include "models/mods/ModModels.h"

namespace models {

// A forward declaration is enough while this header only names the type inside a Ref. Code that
// looks inside the projectile needs its full definition.
class ProjectileModel;

// What makes powers better. Each changes everything of its kind in the powers that subscribe, whatever the target.

class MelonFarmerModModel final : public MutatorModModel {
public:
    DEFINITION(MelonFarmerModModel, MutatorModModel)
    float rangeMultiplier;

    void MutatePower(PowerModel& power, Text target) override;
};

class CamoTrapModModel final : public MutatorModModel {
public:
    DEFINITION(CamoTrapModModel, MutatorModModel)
    float pierceIncrease;

    void MutatePower(PowerModel& power, Text target) override;
};

class DartTimeModModel final : public MutatorModModel {
public:
    DEFINITION(DartTimeModModel, MutatorModModel)
    float durationIncrease;  // seconds

    void MutatePower(PowerModel& power, Text target) override;
};

// Only "Dud" stays out of the trap.
class GlueTrapModModel final : public MutatorModModel {
public:
    // Declares no figure of its own, unlike its neighbours, so there is no amount to tune from the
    // data.
    DEFINITION(GlueTrapModModel, MutatorModModel)
    void MutatePower(PowerModel& power, Text target) override;
};

class RozuMineModModel final : public MutatorModModel {
public:
    DEFINITION(RozuMineModModel, MutatorModModel)
    float damageIncrease;

    void MutatePower(PowerModel& power, Text target) override;
};

class VezadoBoostModModel final : public MutatorModModel {
public:
    DEFINITION(VezadoBoostModModel, MutatorModModel)
    float durationIncrease;  // seconds

    void MutatePower(PowerModel& power, Text target) override;
};

class PowerModModel final : public MutatorModModel {
public:
    DEFINITION(PowerModModel, MutatorModModel)
    float costDecrease;

    void MutatePower(PowerModel& power, Text target) override;
};

// Puts a projectile on every track before the first round.
class PreGamePrepModModel final : public MutatorModModel {
public:
    DEFINITION(PreGamePrepModModel, MutatorModModel)
    float distFromEdgeOfMap;
    Ref<ProjectileModel> projectileModel;

    // Takes no target text, so nothing in the call narrows the work to one power or tower. The
    // const parameter can be read for comparison but must not be changed.
    void MutateGame(GameModel& game, const GameModel& unmodded) override;
};

class RoadSpikesPierceModModel final : public MutatorModModel {
public:
    DEFINITION(RoadSpikesPierceModModel, MutatorModModel)
    float addition;

    void MutatePower(PowerModel& power, Text target) override;
};

class SuperVezadoStormModModel final : public MutatorModModel {
public:
    DEFINITION(SuperVezadoStormModModel, MutatorModModel)
    float damageIncrease;

    void MutatePower(PowerModel& power, Text target) override;
};

class ThriveModModel final : public MutatorModModel {
public:
    DEFINITION(ThriveModModel, MutatorModModel)
    float cashMultiplierIncrease;

    void MutatePower(PowerModel& power, Text target) override;
};

}  // namespace models

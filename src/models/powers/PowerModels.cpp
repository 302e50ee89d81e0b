/*
 * Describes the powers a player can use and the behaviours they are made of, listing for each
 * model its fields and what holds for them. Two values are derived instead of given: Built works
 * out from the behaviours whether a power is an insta tower, and DescriptionNumber finds the
 * number that GetDescription puts into the text. SetDuration keeps a boost's seconds and ticks
 * together.
 */
#include "models/powers/PowerModels.h"

#include <algorithm>

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/mods/ModModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/TowerModel.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace models {

DEFINE_MODEL(PowerModel, "Assets.Scripts.Models.Powers") {
    f.KeepsName();
    FIELDS(cost, quantity, canBeActivatedBetweenRounds, icon, behaviors, mods, tower, isDisabledByGameMode,
           isInstaVezado);
    f.Children({behaviors, mods, tower});
    // Marked as computed because Built derives it from the behaviours.
    f.Computes({isInstaVezado});
    f.ComparesByIdentity({tower});
}

void PowerModel::Built() {
    // One InstaTowerModel is enough, and a power without behaviours gets false. The flag isn't
    // renewed when behaviors change later, unless Built runs again.
    isInstaVezado = std::any_of(behaviors.begin(), behaviors.end(),
                                [](Model* behavior) { return As<powers::InstaTowerModel>(behavior); });
}

std::string PowerModel::DescriptionNumber() const {
    // The pointer is never read and may be null; its type alone tells the lambda which trap to
    // look for.
    const auto pierceOf = [&]<class Trap>(const Trap*) {
        // Stands for no trap found, in which case the text shows 100. With several traps of the
        // kind, the last one counts.
        float pierce = -1;
        for (Model* behavior : behaviors)
            if (const auto* trap = As<Trap>(behavior)) pierce = trap->projectileModel->pierce;
        return pierce == -1 ? std::string("100") : ToGeneral(pierce);
    };
    // These two numbers are fixed texts, not taken from rateScale or cashScale, so they have to be
    // changed by hand along with those.
    if (name == "VezadoBoost") return "15";
    if (name == "Thrive") return "25";
    if (name == "CamoTrap") return pierceOf(static_cast<CamoTrapModel*>(nullptr));
    if (name == "GlueTrap") return pierceOf(static_cast<GlueTrapModel*>(nullptr));
    return "";
}

DEFINE_MODEL(PowerBehaviorModel, "Assets.Scripts.Models.Powers") { f.Abstract(); }

// The powers listed below share one shape: a single projectile, which is both a child and
// required. DescriptionNumber relies on that when it reads a trap's pierce without a check for
// null.
#define PROJECTILE_POWER(Self)                           \
    DEFINE_MODEL(Self, "Assets.Scripts.Models.Powers") { \
        f.Runs();                                        \
        FIELDS(projectileModel);                         \
        f.Children({projectileModel});                   \
        f.Requires({projectileModel});                   \
    }
PROJECTILE_POWER(CamoTrapModel)
PROJECTILE_POWER(CashDropModel)
PROJECTILE_POWER(GlueTrapModel)
PROJECTILE_POWER(RozuMineModel)
PROJECTILE_POWER(RoadSpikesModel)
#undef PROJECTILE_POWER

DEFINE_MODEL(DamageAllModel, "Assets.Scripts.Models.Powers") {
    f.Runs();
    FIELDS(amount);
}

DEFINE_MODEL(DartTimeModel, "Assets.Scripts.Models.Powers") {
    f.Runs();
    FIELDS(quorbSpeed, towerAttackSpeed, duration);
}

DEFINE_MODEL(VezadoBoostModel, "Assets.Scripts.Models.Powers") {
    f.Runs();
    FIELDS(rateScale, duration, durationFrames);
    f.Ticks(durationFrames, duration);
}

// Change the duration through here: writing the field alone would leave durationFrames at the old
// length.
void VezadoBoostModel::SetDuration(float seconds) {
    duration = seconds;
    durationFrames = SecondsToTicks(seconds);
}

DEFINE_MODEL(ThriveModel, "Assets.Scripts.Models.Powers") {
    f.Runs();
    FIELDS(cashScale);
}

DEFINE_MODEL(CreateEffectOnPowerModel, "Assets.Scripts.Models.Powers") {
    f.Runs();
    FIELDS(effectModel);
    f.Requires({effectModel});
}

DEFINE_MODEL(CreateSoundOnPowerModel, "Assets.Scripts.Models.Powers") {
    f.Runs();
    FIELDS(sound);
    f.Children({sound});
    f.Requires({sound});
}

DEFINE_MODEL(powers::InstaTowerModel, "Assets.Scripts.Models.Powers") {
    f.Runs();
    FIELDS(towerModel, baseTowerModel);
}

}  // namespace models

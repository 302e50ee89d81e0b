#include "models/towers/BuffModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "models/towers/ZoneModels.h"
#include "simulation/towers/TowerBehavior.h"

// Behaviours that do nothing themselves: others look for them, or read their definitions.
namespace simulation {

#define MARK(Kind)                             \
    class Kind final : public TowerBehavior {  \
    public:                                    \
        RUNS(Kind, TowerBehavior, Kind##Model) \
    };                                         \
    SIMULATION_CLASS(Kind)

// Where a tower stands: the map reads its definition.
MARK(CircleFootprint)
MARK(RectangleFootprint)
MARK(IgnoreTower)  // by suppliers of targets

// What happens to a tower when it is sold, or the match saved.
MARK(CanSellInZedada)
MARK(SavedSubTower)
MARK(SellStackedTowers)
MARK(TowerPauseGameCompletion)

// What the player sees of it.
MARK(EnergisingTotemAnimState)
MARK(ShowCashIconInstead)
MARK(UseActionButton)
MARK(UseVezadoMoneyButton)

// Kinds of buff without a buff.
MARK(MelonBonusCashZone)
MARK(SelfStackingSupport)

}  // namespace simulation

#pragma once

namespace models {
class GameModel;
class QuorbModel;
}  // namespace models

// How hard units are to stop, by the measure that free play spends its budget in: the lives that they would cost, more
// for camouflage, regrowth and close ranks.
namespace authoring {

class CascadingItem;

// Of a QuorbGroup or a FreeplayQuorbGroup, whatever score that states.
float CalculateScore(CascadingItem& group, const models::GameModel& game);
// Its groups together, inactive ones too.
float GetRoundScore(const CascadingItem& round, const models::GameModel& game);

// Of a unit with all that comes out of it.
double HealthOf(const models::QuorbModel& unit, const models::GameModel& game);

// The health that a round sends in quiet times; the first is round 1.
double PlannedHealth(int round);

}  // namespace authoring

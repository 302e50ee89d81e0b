/*
 * Assembles a small GameModel in code: units, rounds, freeplay groups, track arrows, towers and
 * modes. BuildDemo is the way in and lets AddDemoTowers and AddDemoModes extend the model it is
 * filling. The modes are bundles of rules: one for each difficulty, one that applies to every
 * match, and two for special modes. All of them end up in game.mods, while the difficulties are
 * also listed in difficultyModels.
 */
#include "authoring/demo/DemoData.h"

#include "authoring/DataSets.h"
#include "models/display/DisplayModels.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/maps/MapModels.h"
#include "models/mods/GameModeModModels.h"
#include "models/mods/GameRuleModModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"

namespace authoring {
namespace {

Ref<TrackArrowModel> TrackArrows() {
    // All four colours are pure white and differ only in alpha, so the arrows change by fading and
    // not by hue.
    const auto white = [](Text name, float alpha) {
        return Make<ColorModel>(name, [&](ColorModel& m) {
            m.red = m.green = m.blue = 1;
            m.alpha = alpha;
        });
    };
    return Make<TrackArrowModel>("", [&](TrackArrowModel& m) {
        m.displayModel = Make<DisplayModel>("Arrow", [](DisplayModel& d) { d.display = "Track/Arrow"; });
        m.speed = 120;
        m.firstCoveragePercent = 0.5f;
        m.secondCoveragePercent = 0.5f;
        m.enterAndExitBuffer = 10;
        m.rate = 3;
        m.subRate = 0.25f;
        m.numOfArrows = 3;
        // The two pairs mirror each other: the first goes from alpha 0 to 1 and the second from 1
        // to 0. Their coverages of 0.5 each add up to the whole.
        m.firstColorStart = white("FirstStart", 0);
        m.firstColorEnd = white("FirstEnd", 1);
        m.secondColorStart = white("SecondStart", 1);
        m.secondColorEnd = white("SecondEnd", 0);
    });
}

// Makes a rule of type T but returns it as a reference to the base, so that one array can hold
// rules of different types. The reference from Make lives until the whole return expression is
// done, so the object is still held when the new one takes it.
template <class T, class Init>
Ref<MutatorModModel> Rule(Text name, Init&& init) {
    return Ref<MutatorModModel>(Make<T>(name, init).Get());
}

// A bundle that its own name switches on, unless it says otherwise.
Ref<ModModel> Bundle(Text name, Array<MutatorModModel> rules) {
    // The name serves twice, as the model's name and as its toggle. Renaming a bundle therefore
    // also changes what switches it on, unless the caller replaces the toggles as AddDemoModes
    // does for one of them.
    return Make<ModModel>(name, [&](ModModel& m) {
        m.toggles = {name};
        m.mutatorMods = std::move(rules);
    });
}

// One row of the table in AddDemoModes. The rows are filled by position, so reordering fields of
// the same type would silently swap their values. A factor of 1 changes nothing.
struct DifficultyPlan {
    const char* id;
    float lives;
    float prices;  // factor
    float speed;   // of all units, factor
    float rating;  // of rewards, factor
    float vezadoMoney;
};

// Lives are an amount added, while the other three values multiply. For Easy that means 200 lives
// added and prices times 0.85, so 1000 becomes 850 before any rounding.
Ref<ModModel> DifficultyBundle(const DifficultyPlan& plan) {
    return Bundle(plan.id,
                  {
                      Rule<StartingHealthModModel>("Lives", [&](auto& m) { m.addition = plan.lives; }),
                      Rule<GlobalCostModModel>("Prices", [&](auto& m) { m.multiplier = plan.prices; }),
                      Rule<GlobalSpeedModModel>("Speed", [&](auto& m) { m.multiplier = plan.speed; }),
                      Rule<SelectedDifficultyRatingModModel>("Rating", [&](auto& m) { m.multiplier = plan.rating; }),
                  });
}

}  // namespace

// Adds to whatever mods the game already holds. The difficulties run from round 1 to 40, so
// Deflation, starting in round 21, leaves the last 20.
void AddDemoModes(GameModel& game) {
    static constexpr DifficultyPlan plans[] = {
        {DifficultyType::Easy, 200, 0.85f, 1, 1, 50},
        {DifficultyType::Medium, 150, 0.92f, 1, 1.1f, 75},
        {DifficultyType::Hard, 100, 1, 1.03f, 1.2f, 100},
    };
    for (const DifficultyPlan& plan : plans) {
        // The difficulty and the list of all bundles hold the same object: two equal ones would both act.
        const Ref<ModModel> bundle = DifficultyBundle(plan);
        // The result of With has to be assigned back, here and for the difficulties.
        game.mods = game.mods.With(bundle.Get());
        // The difficulties share their rounds and the three money scales. Only the id, the
        // starting vezadoMoney and the bundle come from the plan.
        game.difficultyModels = game.difficultyModels.With(Make<DifficultyModel>(plan.id, [&](DifficultyModel& m) {
                                                               m.id = plan.id;
                                                               m.startRound = 1;
                                                               m.endRound = 40;
                                                               m.vezadoMoney = plan.vezadoMoney;
                                                               m.mod = bundle;
                                                               m.intermediateVezadoMoneyScale = 1.5f;
                                                               m.advancedVezadoMoneyScale = 2;
                                                               m.expertVezadoMoneyScale = 3;
                                                           }).Get());
    }

    const Ref<ModModel> always = Bundle("Always", {
                                                      Rule<BonusCashPerRoundModModel>("RoundBonus",
                                                                                      [](auto& m) {
                                                                                          m.baseCash = 100;
                                                                                          m.roundMultiple = 1;
                                                                                      }),
                                                  });
    // Replaces the toggle that Bundle set from the name, so it must come after that call.
    always->toggles = {""};  // the name that every match has

    // All the money at once, and the second half of the rounds.
    const Ref<ModModel> deflation =
        Bundle(ModeType::Deflation, {
                                        Rule<StartingCashModModel>("Cash", [](auto& m) { m.changeBase = 16000; }),
                                        Rule<StartingRoundModModel>("Start", [](auto& m) { m.round = 21; }),
                                        Rule<DeflationModel>("NoIncome", [](auto&) {}),
                                    });
    // Two rules are needed, as one halves the starting cash and the other the cash earned later. A
    // start of 1000 becomes 500.
    const Ref<ModModel> halfCash =
        Bundle(ModeType::HalfCash, {
                                       Rule<StartingCashModModel>("Cash", [](auto& m) { m.multiplier = 0.5f; }),
                                       Rule<ModifyAllCashModModel>("Income", [](auto& m) { m.multiplier = 0.5f; }),
                                   });
    // These three go only into the list of mods, since none of them is a difficulty to choose.
    for (const Ref<ModModel>& bundle : {always, deflation, halfCash}) game.mods = game.mods.With(bundle.Get());
}

Ref<GameModel> BuildDemo() {
    // The plain fields are set first; the two Add functions then take the same model and extend it
    // in place.
    return Make<GameModel>("", [](GameModel& game) {
        game.quorbs = DemoUnits();
        game.roundSets = {DemoRounds()};
        game.freeplayGroups = DemoFreeplayGroups();
        game.trackArrowModel = TrackArrows();
        AddDemoTowers(game);
        AddDemoModes(game);
    });
}

}  // namespace authoring

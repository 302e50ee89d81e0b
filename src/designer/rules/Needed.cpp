/*
 * Checks that what the game asks for by name is there: items by class and name through Need, then
 * components within certain tower states, then cash for units and enough rounds in each set. The
 * tables at the top hold the names written out here; modes and knowledge sets come from the lists
 * of the game itself, so a new entry there is asked for without a change here.
 */
#include <fmt/core.h>

#include <algorithm>

#include "authoring/Content.h"
#include "designer/rules/Rules.h"
#include "engine/xml/Xml.h"
#include "models/game/Difficulty.h"
#include "player/KnowledgeHelper.h"
#include "util/Spelling.h"

// What the code of the game asks for by its name.
namespace designer {
namespace {

// `names` holds several names parted by blanks, so no name in it may contain a blank. One that
// does, like `Challenge Cash`, needs its own call of Need.
struct Needed {
    const char *className, *names;
};
// Of a unit only the one with most words in its name: `variants` makes the others along with it.
constexpr Needed kNeeded[] = {
    {"Tower", "DartVezado Ferrin"},  // which a new profile owns
    {"Quorb",
     "RedRegrowCamo BlueRegrowCamo GreenRegrowCamo YellowRegrowCamo PinkRegrowCamo BlackRegrowCamo WhiteRegrowCamo "
     "PurpleRegrowCamo LeadRegrowFortifiedCamo ZebraRegrowCamo RainbowRegrowCamo CeramicRegrowFortifiedCamo "
     "RozuFortified RirFortified ViziFortified ZozFortifiedCamo DudFortified TestQuorb"},
    {"Difficulty", "Tutorial Easy Medium Hard"},
    {"RoundSet", "DefaultRoundSet"},
    {"Mod",
     "CoopStandardCash2 CoopStandardCash3 CoopStandardCash4 CoopDeflationCash2 CoopDeflationCash3 CoopDeflationCash4 "
     "DailyChallenge DoubleStartingCash CandyEvent"},
    {"StoreProduct", "kavu_instatowerspack kavu_powersattackpack"},
};

// What the code asks these states of towers for.
struct Relied {
    const char *tower, *className;
};
// A state may stand here more than once, with one row for each class that it must hold.
constexpr Relied kReliedOn[] = {
    {"SuperVezado-400", "VezadoTemple"},
    {"SuperVezado-500", "VezadoTemple"},
    {"VezadoVevizodav-400", "AddMakeshiftArea"},
    {"VezadoVevizodav-003", "MerchantShip"},
    {"VezadoVevizodav-005", "TradeEmpireBuff"},
    {"MelonFarm-500", "MelonCentralBuff"},
    {"MelonFarm-003", "PerRoundCashBonusTower"},
    {"Vizurodor-500", "LoadVizurodorBrewInfo"},
    {"EngineerVezado-050", "OverclockPermanent"},
    {"EngineerVezado-050", "LoadOverclockInfo"},
    {"VezadoVillage-500", "Attack"},
    {"VezadoVillage-050", "VisibilitySupport"},
};

// It may be there, and misspelt.
void Need(Session& session, std::string_view className, std::string_view name) {
    // If nothing has the name, the first item of the class whose name is a slip of it gets the
    // fault, so that it is told where the typing error is. Without one there is no such line, and
    // the fault goes to the folder of the game.
    if (session.Find(className, name)) return;
    const std::string what = fmt::format("the game needs the {} '{}'", className, name);
    for (const CascadingItem* other : session.project.All(className))
        if (util::IsSlip(name, other->object.name))
            return other->Refuse(fmt::format("{}: is it this '{}'?", what, other->object.name.View()));
    session.faults.Refuse({kGameFolder}, what);
}

void CheckTowers(Session& session) {
    for (const auto& [tower, className] : kReliedOn) {
        const CascadingItem* state = session.Find("Tower", tower);
        // Components that start inactive count too. A state that is not found is passed over here.
        if (state && state->object.Find(className, Scope::BelowWithInactive).empty())
            state->Refuse(fmt::format("the game relies on a {} here", className));
    }
}

void CheckUnits(Session& session) {
    for (const CascadingItem* unit : session.project.All("Quorb"))
        if (!unit->object.Get("DistributeCash")) unit->Refuse("a unit pays nothing without a DistributeCash");
}

// The longest match sets the measure for all round sets. With an endRound of 80 and an EndRoundMod
// of 100, a set of 99 rounds is refused.
void CheckRounds(Session& session) {
    int last = 0;
    // Only the first pair spells out its type; the second takes it over from there.
    for (const auto& [className, field] : {std::pair("Difficulty", "endRound"), {"EndRoundMod", "round"}})
        for (CascadingItem* item : session.project.All(className)) last = std::max(last, item->Int(field));
    for (const CascadingItem* set : session.project.All("RoundSet"))
        if (std::ssize(set->object.Find("Round", Scope::BelowWithInactive)) < last)
            set->Refuse(fmt::format("matches last up to {} rounds", last));
}

}  // namespace

void CheckNeeded(Session& session) {
    for (const auto& [className, names] : kNeeded)
        for (const std::string_view name : engine::xml::Words(names)) Need(session, className, name);
    // Each mode but Standard has to have a Mod of the same name.
    for (const std::string_view mode : ModeType::allModes)
        if (mode != ModeType::Standard) Need(session, "Mod", mode);
    for (const std::string_view set : player::KnowledgeHelper::kSets) Need(session, "KnowledgeSet", set);
    Need(session, "StartingCashMod", "Challenge Cash");  // into which a challenge writes its own
    CheckTowers(session);
    CheckUnits(session);
    CheckRounds(session);
}

}  // namespace designer

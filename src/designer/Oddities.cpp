/*
 * Reports content that is valid but looks unintended: templates without a use, modifiers that
 * reach nobody, and rounds far from the planned health. ReportOddities runs the searches one after
 * the other, and each writes straight into the faults of the session. The search for templates
 * needs just the documents, while the others run only if the game was built.
 */
#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "authoring/Content.h"
#include "authoring/RoundScores.h"
#include "authoring/checks/Checks.h"
#include "designer/Checks.h"
#include "models/game/GameModel.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"

// What may be meant, and so is only reported.
namespace designer {
namespace {

using engine::xml::Node;

// Two passes, since a template may stand before its first use or in another document. A use inside
// another template counts too, even if nothing uses that one. Documents outside "game/" neither
// count as users nor have their templates reported.
void ReportUnusedTemplates(Session& session) {
    std::set<std::string_view> elements;
    const auto forEachOfGame = [&](const auto& visit) {
        for (const Document& document : session.AsWritten())
            if (document.file.starts_with("game/")) ForEachElement(document.root, visit);
    };
    forEachOfGame([&](const Node& node) { elements.insert(node.name); });
    forEachOfGame([&](const Node& node) {
        if (node.name == "template" && !elements.contains(node.Get("name")))
            session.faults.Report(node.place, fmt::format("nothing uses the template '{}'", node.Get("name")));
    });
}

// The modifiers that need no subscriber.
const Words kChangeTheGameItself = {
    "Apopalypse",
    "Deflation",
    "Reverse",
    "QuorbHealth",
    "QuorbSetMod",
    "SetHealthForQuorbMod",
    "GlobalSpeedMod",
    "StartingRoundMod",
    "EndRoundMod",
    "DisableContinueMod",
    "DisableVezadoKnowledgeMod",
    "DisablePowersMod",
    "DisableSellTowerMod",
    "LockTowerMod",
    "LockTowerSetMod",
    "TierFiveCountMod",
    "StartingCashMod",
    "BonusCashPerRoundMod",
    "GlobalTowerIncomeMod",
    "ModifyAllCashMod",
    "FreeTowerMod",
    "SellMultiplierMod",
    "SimTowerDiscountMod",
    "UpgradeCostMod",
    "StartingHealthMod",
    "MaxHealthMod",
    "StartingShieldMod",
    "VezadoMoneyMod",
    "GlobalCostMod",
    "SelectedDifficultyRatingMod",
    "HeroXpPerRoundMod",
    "OnVezadoKnowledgePurchaseMod",
    "PreGamePrepMod",
    "CandyEventMod",
};

// Towers, units, powers and shop entries are changed only for a bundle that they subscribe to.
void ReportBundlesWithoutSubscribers(Session& session) {
    // Holds the bundles by address. ApplyMod names its bundle by reference, and AppliesTo stands
    // for the one it lies in. All of them must be gathered before the first bundle is judged, as a
    // subscriber may come later than its bundle.
    std::set<const CascadingItem*> subscribed;
    for (CascadingItem* item : session.Everything()) {
        if (item->wasRead && item->Is("ApplyMod")) subscribed.insert(item->Reference("mod"));
        if (item->wasRead && item->Is("AppliesTo")) subscribed.insert(item->object.GetInParents("Mod"));
    }
    for (const CascadingItem* bundle : session.project.All("Mod")) {
        if (subscribed.contains(bundle)) continue;
        // Each modifier gets its own report at its own place, so a bundle with two of them that
        // need a subscriber gives two lines.
        for (const CascadingItem* mod : bundle->object.Find("MutatorMod", Scope::BelowWithInactive)) {
            if (!kChangeTheGameItself.contains(mod->type.name))
                session.faults.Report(mod->place,
                                      fmt::format("nobody subscribes to the bundle of this {}", mod->type.name));
        }
    }
}

// With 1000 planned, a round is reported below 600 or above 2500, and from round 61 to 87 only
// above 6000 instead. The limits themselves still pass. The lower limit is the same for all
// rounds.
void ReportRoundsOutOfBand(Session& session) {
    constexpr double kLeast = 0.6, kMost = 2.5;
    constexpr double kMostOnHard = 6;  // on the way to its end
    constexpr int kFirstOnHard = 61, kLastOnHard = 87;
    for (const CascadingItem* set : session.project.All("RoundSet")) {
        int number = 0;
        for (const CascadingItem* round : set->object.Find("Round", Scope::BelowWithInactive)) {
            // The number is the position in the set, starting at 1. Inactive rounds are counted as
            // well, so that the later ones keep their numbers and are compared with the right
            // plan.
            ++number;
            double health = 0;
            for (CascadingItem* item : round->object.Find("QuorbGroup", Scope::Below)) {
                // The health of a group is its count times that of one quorb: 10 quorbs of 4
                // health add 40. A round without groups stays at 0.
                const auto group = item->DefAs<QuorbGroupModel>();
                health += group->count * HealthOf(session.game->GetQuorb(group->quorb), *session.game);
            }
            const double planned = PlannedHealth(number);
            const bool isOnHard = number >= kFirstOnHard && number <= kLastOnHard;
            if (health < kLeast * planned || health > (isOnHard ? kMostOnHard : kMost) * planned)
                session.faults.Report(
                    round->place,
                    fmt::format("round {} sends {:.0f} health, in quiet times it is {:.0f}", number, health, planned));
        }
    }
}

}  // namespace

void ReportOddities(Session& session) {
    ReportUnusedTemplates(session);
    // The rounds need the models of the built game, and ReportRoundsOutOfBand uses the pointer
    // without a test of its own.
    if (!session.game) return;
    ReportBundlesWithoutSubscribers(session);
    ReportRoundsOutOfBand(session);
    ReportOutliers(session);
}

}  // namespace designer

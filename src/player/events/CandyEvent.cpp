/*
 * Switches a running candy event on for one match: it adds the activation name to the active mods,
 * then gives the rules a copy of each bundle that this name toggles, with the event's skin filled
 * in.
 */
#include "player/events/CandyEvent.h"

#include "models/game/CandyEventModels.h"
#include "models/game/GameModel.h"
#include "player/GameContext.h"
#include "player/events/ServerEvent.h"

namespace player {

void AddCandyEvent(const GameContext& context, std::vector<Text>& activeMods, models::MatchRules& rules) {
    const auto event = context.sku.GetActiveEvent(ServerEventType::Candy);
    // Leaves both the mods and the rules untouched.
    if (!event || !context.choice.IsCandyEventAllowed()) return;
    const Text activation = "CandyEvent";
    activeMods.push_back(activation);
    for (const models::ModModel& bundle : context.Model().GetDescendants<models::ModModel>()) {
        if (!bundle.toggles.Contains(activation)) continue;
        // The skin goes into a clone, so the bundle in the shared game model keeps its own for
        // later matches.
        const auto& own = rules.ownMods.emplace_back(models::Clone(bundle, models::CopyFor::NewMatch));
        for (models::MutatorModModel* entry : own->mutatorMods) {
            // Never absent, which would mean that no event runs.
            if (auto* candy = models::As<models::CandyEventModModel>(entry))
                candy->skin = event->metadata.skin.CString();
        }
    }
}

}  // namespace player

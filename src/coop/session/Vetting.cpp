/*
 * Fits a player's description of himself to the model of this game. Three helpers look up heroes,
 * knowledge and skins in the model, and Vetted applies them to its own copy, field by field. What
 * does not fit is mended or left out, without a report to the caller: numbers are brought into
 * range, and unknown mods and skins vanish.
 */
#include "coop/session/Vetting.h"

#include <algorithm>

#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/skins/SkinModels.h"
#include "player/GameContext.h"
#include "util/Utf8.h"

namespace coop {
namespace {

using models::GameModel;
using util::Text;

constexpr int kLongestDisplayName = 64, kHighestMedalIndex = 5;

// Counts characters, not bytes, so a name of other than Latin letters may be as long. Whatever
// lies below the space, such as a line break, becomes a space.
Text CutName(std::string_view name) {
    std::string cut;
    std::size_t offset = 0;
    for (int count = 0; count < kLongestDisplayName && offset < name.size(); ++count)
        util::AppendCharacter(cut, std::max(util::NextCharacter(name, offset), U' '));
    return cut;
}

// An unknown hero gives way to the first of the set. Null comes back only if the set is empty.
Text KnownHero(const GameModel& game, Text hero) {
    for (const auto& details : game.heroSet) {
        if (details->towerId == hero) return hero;
    }
    for (const auto& details : game.heroSet) return details->towerId;
    return nullptr;
}

// These names switch bundles on, among which are also the rules of modes and challenges.
bool IsKnowledge(const GameModel& game, Text id) {
    for (const auto& set : game.knowledgeSets) {
        for (const auto& tier : set->tiers) {
            for (const auto& item : tier->items) {
                if (item->id == id) return true;
            }
        }
    }
    return false;
}

bool IsSkinOf(const GameModel& game, Text baseId, Text name) {
    for (const auto& skin : game.skins) {
        if (skin->name == name && skin->towerBaseId == baseId) return true;
    }
    return false;
}

}  // namespace

models::PlayerInfo Vetted(models::PlayerInfo player, const player::GameContext& context) {
    const GameModel& game = context.Model();
    player.displayName = CutName(player.displayName);
    player.rank = std::max(player.rank, 0);
    player.hero = KnownHero(game, player.hero);
    player.medalIndex = std::clamp(player.medalIndex, 0, kHighestMedalIndex);
    player.medalCount = std::max(player.medalCount, 0);
    std::erase_if(player.requestedMods, [&](Text id) { return !IsKnowledge(game, id); });
    // The list is emptied first and filled again with the pairs that pass, so it does not change
    // while it is walked.
    for (const auto& [baseId, skin] : std::exchange(player.selectedTowerSkins, {})) {
        if (IsSkinOf(game, baseId, skin)) player.selectedTowerSkins.Add(baseId, skin);
    }
    return player;
}

}  // namespace coop

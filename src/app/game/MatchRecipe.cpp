/*
 * Turns the player's menu choices into the game data of one match. The constructor gathers
 * difficulty, mode, team size, knowledge, challenge and events into bundles and flattens them into
 * the ordered activeMods, with rules passed along. CreateModel then builds a model from both and
 * lays the choices that are not mods on top. Both read the context, so a choice changed in between
 * would mix two matches.
 */
#include "app/game/MatchRecipe.h"

#include <algorithm>

#include "models/game/Difficulty.h"
#include "models/mods/ModModels.h"
#include "player/GameContext.h"
#include "player/MatchBundles.h"
#include "player/events/CandyEvent.h"
#include "player/events/DailyChallengeModel.h"
#include "player/profile/ProfileModel.h"
#include "util/Utf8.h"

namespace app {
namespace {

using models::ModeType;
using util::Text;

// Of a team's knowledge each item counts once.
std::vector<Text> KnowledgeOf(const player::GameContext& context, const std::vector<models::PlayerInfo>& roster) {
    // Alone, the player's own acquired knowledge counts, or none if it is disabled. In co-op the
    // names come from the roster's requestedMods, in order of first appearance: members asking for
    // A, B and B, C give A, B, C.
    const player::ProfileModel& profile = context.Profile();
    if (!context.choice.selectedCoopMode) {
        if (profile.knowledgeDisabled) return {};
        return {profile.acquiredKnowledge.begin(), profile.acquiredKnowledge.end()};
    }
    std::vector<Text> names;
    for (const models::PlayerInfo& member : roster) {
        for (const Text name : member.requestedMods) {
            if (std::ranges::find(names, name) == names.end()) names.push_back(name);
        }
    }
    return names;
}

// Only ever turns powers off; a false that is already in the model stays.
void CheckPowersEnabled(const player::MatchChoice& choice, models::GameModel& model) {
    const bool isModeWithout = choice.selectedMode == ModeType::Sandbox || choice.selectedMode == ModeType::ZEDADA;
    const bool isBeingCreated = choice.IsPlayingDailyChallenge() && choice.IsCreationMode();
    if (isModeWithout || isBeingCreated || choice.tutorial || choice.IsRace()) model.powersEnabled = false;
}

}  // namespace

MatchRecipe::MatchRecipe(const player::GameContext& context, const std::vector<models::PlayerInfo>& roster) {
    const player::MatchChoice& choice = context.choice;
    player::MatchBundles bundles{
        .difficulty = choice.tutorial ? Text(player::MatchChoice::tutorialDifficulty) : choice.selectedDifficulty,
        .mode = choice.selectedMode,
        .players = roster.size(),
        .doubleCash = choice.IsDoubleCashAllowed() && context.Profile().inGameSettings.doubleCash,
        .challenge = choice.dcModel.get(),
        .knowledge = KnowledgeOf(context, roster)};
    // Must run before InOrder, which works from the bundles and rules passed here.
    player::AddCandyEvent(context, bundles.events, rules);
    activeMods = bundles.InOrder(context.Model(), rules);
}

util::Ref<models::GameModel> MatchRecipe::CreateModel(const player::GameContext& context, models::MapModel& map) const {
    const player::MatchChoice& choice = context.choice;
    const util::Ref<models::GameModel> model = context.Model().CreateModded(activeMods, &map, rules);
    if (choice.dcModel) player::DailyChallengeModel::ApplyDCToGameModel(*choice.dcModel, *model);
    model->gameMode = choice.selectedMode;
    // With both active the factors cancel: 0.5 * 2 = 1.
    model->globalQuorbScale =
        (context.Profile().smallQuorbsActive ? 0.5f : 1.0f) * (context.Profile().bigQuorbsActive ? 2 : 1);
    CheckPowersEnabled(choice, *model);
    return model;
}

// One more than the sum of its UTF-16 code units.
int FreeplaySeedOfLobby(std::string_view lobbyId) {
    std::uint32_t seed = 1;
    for (std::size_t offset = 0; offset < lobbyId.size();) {
        const char32_t character = util::NextCharacter(lobbyId, offset);
        const char32_t beyond = character - 0x10000;
        // Above 0xFFFF a character counts as its two surrogates: U+1F600 leaves 0xF600, which adds
        // 0xD83D and 0xDE00. For smaller ones beyond wraps around and is not used.
        seed += character < 0x10000 ? character : 0xD800 + (beyond >> 10) + 0xDC00 + (beyond & 0x3FF);
    }
    return static_cast<int>(seed);
}

}  // namespace app

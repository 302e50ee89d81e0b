/*
 * Sets up a match from its settings and script, then drives it step by step. The constructor
 * settles mode, difficulty and heroes first; then, for each player in turn, it makes a game with
 * the rules applied, launches a simulation on it and seats a scripted player there. Without lags
 * there is one seat and no network. With them there is one peer for each lag, joined by a loopback
 * network that must exist before the first launch. A step is then one tick of the single match, or
 * one advance of the network followed by a frame of each peer.
 */
#include "headless/MatchPlay.h"

#include <fmt/format.h>

#include <algorithm>

#include "bridge/FrameTicks.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "bridge/save/SaveCheck.h"
#include "coop/Loopback.h"
#include "headless/MatchMap.h"
#include "headless/ScriptedPlayer.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/mods/ModModels.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
#include "player/MatchBundles.h"
#include "player/events/DailyChallengeModel.h"
#include "util/Constants.h"

namespace headless {

using namespace models;
using Kind = MatchScript::Kind;

namespace {

// Answers a wrong name with the list of right ones. `where` tells the place in the script; it is
// empty for names from the settings, and then the colon is dropped too.
void RequireOneOf(const std::vector<Text>& known, Text name, const char* what, const std::string& where = "") {
    if (std::find(known.begin(), known.end(), name) != known.end()) return;
    const std::vector<std::string_view> names(known.begin(), known.end());
    const char* colon = where.empty() ? "" : ": ";
    throw PlayError(
        fmt::format("{}{}no {} \"{}\"; there are: {}", where, colon, what, name.View(), fmt::join(names, ", ")));
}

// Those that the data has modifiers for, and the plain one. The sandbox is none: nobody wins or loses there.
std::vector<Text> Modes(const GameModel& game) {
    std::vector<Text> modes;
    for (const Text mode : ModeType::allModes) {
        if (mode == ModeType::Sandbox) continue;
        // The plain mode counts as known from the start, since it needs no modifier. Another one
        // is offered only if the toggles of some mod contain it.
        bool known = mode == ModeType::Standard;
        for (const ModModel* mod : game.mods) known = known || mod->toggles.Contains(mode);
        if (known) modes.push_back(mode);
    }
    return modes;
}

Text DifficultyOf(const GameModel& game, const MatchSettings& settings) {
    std::vector<Text> known;
    for (const DifficultyModel* difficulty : game.difficultyModels) known.push_back(difficulty->id);
    Text difficulty = settings.difficulty;
    // A difficulty that was asked for wins, then the regular one of the mode, then Easy. The
    // result is checked against the data in each case, so a fallback can be refused as well.
    if (difficulty.IsNull()) difficulty = ModeType::GetRegularDifficultyForMode(settings.mode);
    if (difficulty.IsNull()) difficulty = DifficultyType::Easy;
    RequireOneOf(known, difficulty, "difficulty");
    return difficulty;
}

Ref<GameModel> DataOfMatch(const GameModel& shared, MapModel& map, const MatchSettings& settings) {
    MatchRules rules;
    // The number of players is the number of lags: 3 for three peers, but 0 for a single player,
    // who has none.
    const player::MatchBundles bundles{.difficulty = settings.difficulty,
                                       .mode = settings.mode,
                                       .players = settings.lags.size(),
                                       .challenge = settings.challenge.get(),
                                       .knowledge = settings.knowledge};
    const Ref<GameModel> game = shared.CreateModded(bundles.InOrder(shared, rules), &map, rules);
    // The challenge works on the game that the mods have already changed, so this must stay behind
    // CreateModded.
    if (settings.challenge) player::DailyChallengeModel::ApplyDCToGameModel(*settings.challenge, *game);
    game->gameMode = settings.mode;
    game->freeplayRoundSeed = settings.seed;
    return game;
}

// What the script names must be there, whether or not the rules will allow it.
void CheckScript(const MatchScript& script, const GameModel& game, int players) {
    std::vector<Text> towers, priorities, powers;
    for (const Array<TowerDetailsModel>& shop : {game.towerSet, game.heroSet}) {
        // An entry of the shop counts only if the game has a tower for it. Placing one that is
        // merely listed thus fails here, before any match is launched.
        for (const TowerDetailsModel* details : shop)
            if (game.GetTower(details->towerId)) towers.push_back(details->towerId);
    }
    for (TowerModel* tower : game.towers) {
        // Many towers can share a priority. Each is kept once, so that the error message doesn't
        // repeat it.
        for (const TargetType& type : tower->TargetTypes())
            if (std::ranges::find(priorities, type.id) == priorities.end()) priorities.push_back(type.id);
    }
    for (const PowerModel* power : game.powers) powers.push_back(power->name);

    for (const MatchScript::Action& action : script.actions) {
        if (action.kind == Kind::Place) RequireOneOf(towers, action.name, "tower", action.where);
        if (action.kind == Kind::Target) RequireOneOf(priorities, action.name, "priority", action.where);
        if (action.kind == Kind::Power) RequireOneOf(powers, action.name, "power", action.where);
        if (action.kind == Kind::Save && players > 1)
            throw PlayError(fmt::format("{}: a shared match cannot be saved", action.where));
        // Players count from 1. In a match of 2, a line for player 3 or 0 is refused; otherwise it
        // would belong to no seat.
        if (action.player < 1 || action.player > players)
            throw PlayError(fmt::format("{}: no player {} in a match of {}", action.where, action.player, players));
    }
}

// The one that a challenge prescribes, else the first of the game.
Text UsualHero(const GameModel& game, const MatchSettings& settings) {
    for (const TowerDetailsModel* hero : game.heroSet) {
        // The order of the game's heroes decides, not that of the challenge: if it lists several,
        // the one that comes first in heroSet is taken.
        if (settings.challenge &&
            std::ranges::count(settings.challenge->towers, hero->towerId, &player::TowerData::tower) > 0)
            return hero->towerId;
    }
    return game.heroSet.Length() > 0 ? game.heroSet[0]->towerId : Text(MatchScript::kAnyHero);
}

// A player has chosen the first hero that his lines place.
Text HeroOf(int player, const MatchScript& script, const GameModel& game) {
    // Lines of other players and towers that are no heroes are passed over. The result is null if
    // the player places no hero. The placeholder for any hero must have been replaced by then, as
    // it is matched against real ids.
    for (const MatchScript::Action& action : script.actions) {
        if (action.kind != Kind::Place || action.player != player) continue;
        for (const TowerDetailsModel* hero : game.heroSet)
            if (hero->towerId == action.name) return action.name;
    }
    return nullptr;
}

}  // namespace

// Settings are checked before anything is launched. The script is moved into the member first,
// because the scripted players and Launch work with script_ itself, after its names have been
// settled.
MatchPlay::MatchPlay(const GameModel& shared, MatchMap& map, const MatchSettings& asked, MatchScript script,
                     MatchWatcher& watcher)
    : script_(std::move(script)) {
    MatchSettings settings = asked;
    RequireOneOf(Modes(shared), settings.mode, "mode");
    settings.difficulty = DifficultyOf(shared, settings);

    if (settings.resume && script_.HasBuildList()) throw PlayError("a build list cannot be resumed");
    // This has to come before HeroOf and CheckScript. Both compare with the ids in the data, so a
    // placeholder left in would give the player no chosen hero and fail as an unknown tower.
    for (MatchScript::Action& action : script_.actions)
        if (action.kind == Kind::Place && action.name == MatchScript::kAnyHero)
            action.name = UsualHero(shared, settings);

    std::vector<coop::Loopback::Member> members;
    for (const int lag : settings.lags) {
        // Peers are numbered from 1 in the order of their lags: with lags 50 and 120, player 2 is
        // the one with 120.
        const int player = static_cast<int>(members.size()) + 1;
        members.push_back(
            {{.playerNumber = player, .hero = HeroOf(player, script_, shared)}, TimeSpan::FromMilliseconds(lag)});
    }
    if (!members.empty()) network_ = std::make_unique<coop::Loopback>(members);

    const int players = Max(static_cast<int>(members.size()), 1);
    for (int player = 1; player <= players; ++player) {
        // Each round of the loop asks for a new map definition, since applying the rules may turn
        // its tracks; sharing one would let a second peer turn them again.
        const Ref<GameModel> game = DataOfMatch(shared, *map.NewDefinition(), settings);
        // One check is enough, as the games of all peers come from the same data and settings. It
        // stands before the launch of player 1, so a bad script starts no match.
        if (player == 1) CheckScript(script_, *game, players);
        // The first place goes to the real watcher for player 1 alone and to nobody_ for the
        // others; the second is the real watcher for all of them.
        const ScriptedPlayer::Audience audience{player == 1 ? watcher : nobody_, watcher};
        seats_.push_back({player, std::make_unique<ScriptedPlayer>(Launch(*game, settings, player), player, script_,
                                                                   settings.rounds, audience)});
    }
}

// Defined here because the header only declares Loopback and ScriptedPlayer. Members go in reverse
// order of declaration, so the seats with their matches are destroyed before network_, whose
// sessions the peers refer to.
MatchPlay::~MatchPlay() = default;

// Needs network_ to be settled already, as that alone decides between a peer and a single match.
// Peers all start from the same fixed seed; settings.seed reaches them through the free play seed
// that DataOfMatch sets.
std::unique_ptr<bridge::VistaToSimulation> MatchPlay::Launch(GameModel& game, const MatchSettings& settings,
                                                             int player) {
    using Networked = bridge::NetworkedVistaToSimulation;
    const bridge::MatchSetup setup{.difficulty = settings.difficulty,
                                   .mode = settings.mode,
                                   .hero = HeroOf(player, script_, game),
                                   .savedMapsId = game.map->mapName,
                                   .logFolder = "."};
    std::unique_ptr<bridge::VistaToSimulation> match;
    if (network_) {
        coop::LoopbackSession& session = network_->Of(player);
        auto peer = std::make_unique<Networked>(game, Networked::kSeed, setup, session);
        // The event keeps a plain pointer to the peer. Moving the unique_ptr afterwards doesn't
        // change the object's address, so the pointer still fits.
        session.PlayerDisconnectedEvent.Add<&Networked::Boot>(peer.get());
        match = std::move(peer);
    } else {
        match = std::make_unique<bridge::VistaToSimulation>(game, settings.seed, setup);
    }
    match->DistributeInventoryForPlayers();
    match->ApplyExtraNotInSimModelSettings();
    if (!network_) match->PlayerJoin();
    try {
        // Also called for a new match, with null. A save that doesn't fit is reported under the
        // option that named it.
        match->LoadSaveModel(settings.resume.get());
    } catch (const bridge::SaveError& error) { throw PlayError(fmt::format("--resume: {}", error.what())); }
    match->InitGuideArrows();
    return match;
}

// ---- the match as it goes -------------------------------------------------------------------------------------------

bool MatchPlay::IsOver() const {
    return std::ranges::all_of(seats_, [this](const Seat& seat) { return IsOver(seat); });
}

bool MatchPlay::IsOver(const Seat& seat) const {
    // A peer whose session is disposed counts as finished, even if its script has not ended.
    // Otherwise IsOver would go on waiting for its script.
    return seat.scripted->IsOver() || (network_ && network_->Of(seat.player).IsDisposed());
}

void MatchPlay::Step() {
    if (!network_) return seats_.front().scripted->Step();
    // The network moves on once per frame and before any seat runs, so that its clock doesn't
    // depend on the number of peers.
    network_->Advance(Constants::frameRenderTimeTarget);
    for (Seat& seat : seats_) RunFrame(seat);
}

// As the game does it, at 60 frames a second.
void MatchPlay::RunFrame(Seat& seat) {
    bridge::VistaToSimulation& match = seat.scripted->Match();
    constexpr float kFrame = Constants::frameRenderTimeTarget;
    // ticksDue belongs to the seat and lasts from frame to frame. The ticks are taken at the speed
    // that holds before Update.
    int ticks = bridge::TakeTicks(seat.ticksDue, match.speed.TimeScale(), kFrame);
    match.Update(kFrame);
    // The match can end in the middle of a frame; the ticks that are left are then dropped.
    for (; ticks > 0 && !IsOver(seat); --ticks) seat.scripted->Step();
}

const bridge::VistaToSimulation& MatchPlay::Bridge() const { return seats_.front().scripted->Match(); }
float MatchPlay::Lives() const { return seats_.front().scripted->Lives(); }
std::vector<MatchPlay::Score> MatchPlay::Scores() const { return seats_.front().scripted->Labels().Scores(); }
bridge::TowerHandle MatchPlay::Standing(Text label) const { return seats_.front().scripted->Labels().Standing(label); }

std::vector<MatchPlay::PeerResult> MatchPlay::Peers() const {
    std::vector<PeerResult> peers;
    if (!network_) return peers;
    // One result for each seat, in order of player number, with the reason for being thrown out if
    // there is one. Comparing the hashes is left to the caller.
    for (const Seat& seat : seats_)
        peers.push_back({seat.player, seat.scripted->Match().Fingerprint(), network_->Of(seat.player).bootReason});
    return peers;
}

}  // namespace headless

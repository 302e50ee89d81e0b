// What InGame does as rounds begin and end, up to the victory.

#include <algorithm>

#include "app/boot/Game.h"
#include "app/game/GameOverScreen.h"
#include "app/game/InGame.h"
#include "app/game/UI.h"
#include "app/hud/ShopMenu.h"
#include "app/hud/TowerSelectionMenu.h"
#include "app/live/RaceRewards.h"
#include "app/live/RaceVictoryScreen.h"
#include "app/menus/Friends.h"
#include "app/menus/MainMenu.h"
#include "app/progression/AchievementManager.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/RewardsScreen.h"
#include "bridge/VistaToSimulation.h"
#include "coop/Session.h"
#include "display/skins/SkinManager.h"
#include "engine/Random.h"
#include "models/game/Difficulty.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/MapSaveDataModel.h"
#include "player/events/DailyChallengeModel.h"
#include "player/loot/LootSet.h"
#include "simulation/match/Xp.h"

namespace app {
namespace {

using models::ModeType;
using player::LootFrom;
using player::LootSet;

constexpr int kRoundsBetweenGifts = 100;
constexpr int kWinsBetweenLoginPrompts = 10;

bool BringsInstaTower(int completedRound) {
    const player::MatchChoice& choice = Context().choice;
    // The completed round counts from 0: 99 gives 100 % 100 = 0 and brings a gift, and so does
    // 199. dcModel is empty outside a challenge and is tested before it is read.
    return (completedRound + 1) % kRoundsBetweenGifts == 0 && !choice.sandbox &&
           !(choice.dcModel && choice.dcModel->noInstaReward);
}

// If the game was killed, the match may play a round again whose gift the player already has. So the profile notes the
// match once for each gift.
bool ClaimInstaTower(int completedRound) {
    if (!BringsInstaTower(completedRound)) return false;
    std::vector<util::Guid>& claimed = Profile().gameIDsForWhichFreeplayLootHasBeenClaimed;
    // Counts the gifts due so far: index 99 gives 1, index 199 gives 2. If the list holds this
    // match once at index 199, one entry is missing and the gift is granted; if it holds it twice,
    // the round is a replay and brings nothing.
    const std::ptrdiff_t gifts = (completedRound + 1) / kRoundsBetweenGifts;
    // The numbers are signed because the difference can be negative: a match taken back from round
    // 200 to round 100 has two entries and one gift due, which gives -1. An unsigned type would
    // turn that into a huge count.
    const std::ptrdiff_t missing = gifts - std::ranges::count(claimed, Bridge().UniqueID);
    if (missing < 1) return false;
    // The claim is only noted in memory here. RoundEnd saves it together with the match state.
    claimed.insert(claimed.end(), missing, Bridge().UniqueID);
    return true;
}

LootSet GiftInsta() {
    LootSet gift;
    // A draw below 0.8 asks for 3, any other for 4.
    gift.AddRandomInstaVezado("", engine::Random::Value() < 0.8f ? 3 : 4, 1);
    // The gift is converted first, so the loot that is applied is also the loot returned for the
    // rewards screen.
    gift = gift.Convert(Context());
    gift.Apply(Context(), LootFrom::round100);
    return gift;
}

void AddCollectionEventRewards(LootSet& victoryLoot) {
    const player::MatchChoice& choice = Context().choice;
    const int items =
        Context().collection.GetNumOfCollectedItems(choice.selectedMode, choice.selectedMap, choice.selectedDifficulty,
                                                    UI::instance->GetDifficultyOfTrackByName(choice.selectedMap),
                                                    choice.IsPlayingDailyChallenge(), choice.IsRace());
    victoryLoot.AddCollectionEventItem(Context(), items);
}

// The amount goes into the statistics and the loot. The player receives it when OnVictory applies
// the loot, so this must be called before that.
void AddVezadoMoneyRewards(LootSet& victoryLoot) {
    const int amount = Game::GetVezadoMoneyRewardOfMatch();
    CurrentPlayer().GetAnalyticsInfo().vezadoMoneyEarned += amount;
    victoryLoot.AddVezadoMoney(amount);
}

void CountCoopWin(player::ProfileStatistics& statistics) {
    ++statistics.coopMapsBeaten;
    // The lobby is used without a test, so this may only be called in a co-op match.
    const std::size_t players = UI::instance->lobby->Players().size();
    // The comparison adds 1 or 0, so at most one of the three counters grows. Another number of
    // players shows only in the total.
    statistics.coop2PlayerMapsBeaten += players == 2;
    statistics.coop3PlayerMapsBeaten += players == 3;
    statistics.coop4PlayerMapsBeaten += players == 4;
}

void UpdateWinAchievements() {
    const player::MatchChoice& choice = Context().choice;
    if (!choice.IsAchievementProgressAllowed()) return;
    player::ProfileStatistics& statistics = CurrentPlayer().GetAnalyticsInfo();
    for (const TowerHandle& tower : Bridge().GetAllTowers()) {
        // The list also holds the towers of the other players in co-op, and their heroes must not
        // count for this one.
        const bool isOwnHero = tower->owner() == Bridge().GetInputId() && tower->Def()->IsHero();
        if (isOwnHero) ++statistics.heroWonCount[tower->Def()->baseId];
    }
    if (Bridge().IsCoop()) CountCoopWin(statistics);
    if (choice.IsPlayingDailyChallenge()) ++Profile().challengesPlayed;
    if (UI::instance->skinManager->IsUsingCustomSkin()) ++Profile().winsWithCustomHeroSkin;
    // This is a mark and not a count: winning this way again leaves it at 1.
    if (choice.selectedMode == ModeType::ZEDADA && Bridge().GetActiveTowerCount() == 2) Profile().twoTC = 1;
    if (choice.selectedDifficulty == "Hard" && Bridge().GetAllForOne()) statistics.allForOne = 1;
    // ShowVictoryScreen reads this number later, so the current win is already included in it.
    ++Profile().completedGame;
}

void RecordCompletion(bool completesMap) {
    const player::MatchChoice& choice = Context().choice;
    if (completesMap) {
        const Text map = Bridge().GetMapName();
        // This is asked before CompleteMode below notes the win; afterwards every win would look
        // like a repeated one.
        if (!CurrentPlayer().HasCompletedMode(map, choice.selectedDifficulty, choice.selectedMode, false))
            AnalyticsManager::instance->FirstTimeWin(choice.selectedMode, choice.selectedDifficulty, map);
        CurrentPlayer().CompleteMap(map);
        CurrentPlayer().CompleteMode(map, choice.selectedDifficulty, choice.selectedMode, !choice.loadedGame);
    }
    // Challenges and races are noted even if the win does not complete the map.
    if (choice.IsPlayingDailyChallenge()) Profile().CompletedDailyChallenge(*choice.dcModel);
    if (!choice.IsRace()) return;
    Profile().CompletedRace(choice.raceEventID);
    RaceRewards::RememberRacer(choice.raceEventID);
    RecordRaceTime();
}

}  // namespace

void InGame::BeginAccount() {
    // A match that is not saved opens its account with a default Guid instead of its own id.
    CurrentPlayer().BeginMatch(IsMatchSaved() ? Bridge().UniqueID : util::Guid(), Bridge().matchWon);
}

// Other matches do not touch the saved match of the map.
bool InGame::IsMatchSaved() {
    const player::MatchChoice& choice = Context().choice;
    return !IsTutorialRunning() && !choice.IsRace() && !choice.sandbox && !Bridge().IsCoop();
}

// This only takes a picture of the match and writes nothing. The result is null for a match that
// is not saved, and SaveProfileAndMatch accepts that.
std::shared_ptr<player::MapSaveDataModel> InGame::StateToSave(int roundUpToo) {
    if (!IsMatchSaved()) return nullptr;
    const auto state = std::make_shared<player::MapSaveDataModel>(Bridge().GetSaveData(roundUpToo));
    // RetryLastRound needs this mark to know which expenses came after the state was taken.
    state->lastExpense = Profile().matchAccount.lastExpense;
    return state;
}

void InGame::SaveProfileAndMatch(std::shared_ptr<player::MapSaveDataModel> state) {
    // A null state leaves a match that is still waiting to be written untouched.
    if (state) CurrentPlayer().unwrittenMatch = std::move(state);
    CurrentPlayer().Save();
}

void InGame::ForgetSavedMatch() {
    // A race, sandbox, tutorial or co-op match leaves the map's saved match alone, but the profile
    // is still saved, so callers can rely on that.
    if (!IsMatchSaved()) return CurrentPlayer().Save();
    CurrentPlayer().EndMatch();
    Profile().savedMaps.Remove(Context().choice.MapDataSaveId());
    // The waiting state must go before the save, or the match just forgotten could be written
    // again.
    CurrentPlayer().unwrittenMatch = nullptr;
    CurrentPlayer().Save();
}

void InGame::RoundStart(int roundArrayIndex) {
    // SeenRound counts from 1 and the index from 0, so index 0 is noted as round 1.
    if (Context().choice.IsRoundSeenAllowed()) CurrentPlayer().SeenRound(roundArrayIndex + 1);
    CheckFirstTimeQuorbs();
    CheckFirstTimeTriggers(roundArrayIndex);
}

void InGame::RoundEnd(int completedRound, int highestCompletedRound) {
    bridge::VistaToSimulation& match = Bridge();
    const player::MatchChoice& choice = Context().choice;
    // A lost match brings no rewards and is not stored again, even if a round still ends
    // afterwards.
    if (match.matchLost) return;
    // matchWon makes the victory happen once; rounds in freeplay also pass the end round but find
    // it set. Rounds may end out of order, so the highest one decides.
    const bool justGotVictory = !match.matchWon && highestCompletedRound >= match.GetEndRound();
    if (justGotVictory) {
        match.matchWon = true;
        OnShowVictory.Raise();
    }
    // The state is taken here, before the rewards, and names the round after the highest completed
    // one. It is written further down, so that it and the rewards go into the same save.
    const std::shared_ptr<player::MapSaveDataModel> state = StateToSave(highestCompletedRound + 1);
    ShopMenu::instance->RoundEnd();
    if (!OnTutorialRoundEnd.IsEmpty()) {
        OnTutorialRoundEnd.Raise(completedRound);
        // On the end round the tutorial's listeners take over, and the rewards and the save below
        // are left out.
        if (completedRound == match.GetEndRound()) return;
    }
    if (UI::instance->IsMapCompletionAndRewardsAllowed() && choice.selectedDifficulty != choice.tutorialDifficulty) {
        CurrentPlayer().CompletedRound(choice.selectedMap, choice.selectedDifficulty, choice.selectedMode,
                                       completedRound + 1);
    }

    const bool giftInsta = ClaimInstaTower(completedRound);
    bool showsRankUp = false;
    // Each branch drains the XP exactly once: a victory does it in OnVictory, any other round in
    // TakeXpAndGift.
    if (justGotVictory) match.Win(giftInsta);  // which leads to OnVictory
    else showsRankUp = TakeXpAndGift(giftInsta);
    TowerSelectionMenu::instance->TowerXpChanged();

    if (choice.IsAchievementProgressAllowed()) {
        AnalyticsManager::instance->UpdateProfileAnalytics(match.GetAnalyticsProfileInfoChange());
        CheckCustomAchievements(highestCompletedRound);
    }
    SaveProfileAndMatch(state);
    if (match.GetCurrentRound() >= match.GetEndRound() && !match.IsCoop()) SocialNetwork().UploadPublicProfile();
    // The next round may start only now, after the save. Co-op does not wait for a rank-up or gift
    // screen, because the other players go on.
    CheckAutoStartNextRound(justGotVictory, !match.IsCoop() && (showsRankUp || giftInsta));
}

bool InGame::TakeXpAndGift(bool giftInsta) {
    const Callback checks = AfterLevelUpChecks(giftInsta, Later(&InGame::CheckHintMessage));
    // Alone, the UI shows a new rank and runs the checks after it. Its answer tells RoundEnd
    // whether a screen holds up the next round.
    if (!Bridge().IsCoop()) return UI::instance->DrainXp(checks);
    // The match goes on, so a new rank waits until the player has time for it.
    const simulation::Xp xp = Bridge().DrainXp();
    // The XP is credited at once without the rank-up screen, and the checks run directly after it.
    CurrentPlayer().DrainXP(xp.account, xp.towers);
    checks();
    return false;
}

void InGame::CheckAutoStartNextRound(bool justGotVictory, bool autoPlayBlockingScreenShown) {
    if (justGotVictory || autoPlayBlockingScreenShown || Context().choice.selectedMode == ModeType::Apopalypse) return;
    // With overlapping rounds, the next one starts only when the last of them has ended.
    if (!Bridge().AreRoundsActive() && Bridge().CanAutoStart()) Bridge().AutoStartRound();
}

void InGame::CheckCustomAchievements(int highestCompletedRound) {
    // Index 99 is round 100, the last one that counts, and the match must have been won already.
    if (!Bridge().matchWon || highestCompletedRound > 99) return;
    for (const TowerHandle& tower : Bridge().GetAllTowers()) {
        if (tower->Def()->baseId == "Vizurodor" && tower->Def()->tiers[2] == 5)
            AchievementManager::instance->UpdateBMAAchievement(tower->damageDealt());
    }
}

void InGame::OnVictory(bool giftInsta) {
    const player::MatchChoice& choice = Context().choice;
    Bridge().matchWon = true;
    LootSet victoryLoot = choice.GetVictoryLoot(Profile()).Convert(Context());  // else random loot grants nothing
    if (Context().collection.IsEventActive()) AddCollectionEventRewards(victoryLoot);
    Bridge().UpdateEndOfGameAnalytics();
    // The money and the completed map depend on this, while the loot of the choice and the
    // collection event do not.
    const bool rewards = UI::instance->IsMapCompletionAndRewardsAllowed();
    if (rewards) AddVezadoMoneyRewards(victoryLoot);
    // The loot is granted here, so everything must be added before this line. Anything added later
    // would appear on the victory screen without being received.
    victoryLoot.Apply(Context(), LootFrom::ingameVictory);
    UpdateWinAchievements();

    // In a standard Apopalypse match the victory screen is left out, and the next hint is checked
    // instead.
    const bool showVictory =
        choice.selectedMode != ModeType::Apopalypse || choice.gameType != models::GameType::Standard;
    // The loot is captured by value because this runs after the screens, when OnVictory has long
    // returned.
    const auto show = [victoryLoot](InGame& self) {
        if (Bridge().matchWon) self.ShowVictoryScreen(victoryLoot);  // a friend may have restarted the match meanwhile
    };
    const Callback last = showVictory ? Later(show) : Later(&InGame::CheckHintMessage);
    // Before the victory screen, which saves: the win and all that it brings go into one save.
    RecordCompletion(rewards);
    CurrentPlayer().WinMatch();
    // The order on screen is rank-up, then gift, then victory screen or hint. Each one starts the
    // next through its callback.
    UI::instance->DrainXp(AfterLevelUpChecks(giftInsta, last));
    CurrentPlayer().Save();
}

// The gift is there at once, so that the round's save has it, and shows after a rank-up.
Callback InGame::AfterLevelUpChecks(bool giftInsta, Callback last) {
    if (!giftInsta) return last;
    // GiftInsta runs while the callback is being made, not when it is called, so the player has
    // the gift even if the screen never opens. Each call with giftInsta set grants another one, so
    // call this once for a round.
    return [gift = GiftInsta(), last] { RewardsScreen::Show(gift, last); };
}

void InGame::ShowVictoryScreen(const LootSet& victoryLoot) {
    const Text mode = Context().choice.selectedMode;
    // These two modes are announced by their own name, with a key made of "Mode " and the mode.
    // The others go by the difficulty.
    const bool goesByMode = mode == ModeType::Derorevivi || mode == ModeType::ZEDADA;
    UncoverSharedMatch();
    CloseInGamePopups();
    GameOverScreen::instance->ShowVictory(goesByMode ? Text("Mode " + mode) : Context().choice.selectedDifficulty,
                                          victoryLoot,
                                          {.onHomeClick = Later(&InGame::VictoryQuitToMenu),
                                           .onFreeplayClick = Later(&InGame::StartFreePlay),
                                           .onRestartClick = Later(&InGame::Restart)});
    // The prompt is due when the number of wins divides by 10, such as 10 or 20.
    if (Profile().completedGame % kWinsBetweenLoginPrompts == 0) MainMenu::showLoginPopupDelay = 1;
    SaveAndSync();
}

void InGame::StartFreePlay() {
    // The hint becomes due here but does not cover the freeplay popup: UpdateHint holds it back
    // until that popup has been answered.
    CheckHintMessage();
    ShowEventPopup({.eventName = "et_freeplay", .image = EventPicture::freeplay, .firstTime = false});
}

}  // namespace app

/*
 * Carries out the game's reads and changes of the player's progress. Most methods work straight on
 * Profile(), look up rules in the context's Model(), and raise an event after the change, so that
 * listeners find the new state. Model() throws until the game data is loaded; saving and replacing
 * the data check for it first, while the rank, tower list and insta tower methods count on it.
 * Insta towers are looked up through GetInstaTower, which creates entries, or HeldInstaTowers,
 * which only filters them.
 */
#include "player/KavuPlayer.h"

#include <algorithm>
#include <limits>
#include <system_error>

#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KnowledgeHelper.h"
#include "services/Api.h"
#include "util/Log.h"
#include "util/Numbers.h"

namespace player {
namespace {

using util::SaturatingAdd;
using util::TruncToInt;

template <class T>
bool Holds(const std::vector<T>& list, T element) {
    return std::ranges::find(list, element) != list.end();
}

// True for an empty `elements`: a player without unlocked heroes has seen all of them.
bool HoldsAll(const std::vector<Text>& list, const std::vector<Text>& elements) {
    return std::ranges::all_of(elements, [&list](Text element) { return Holds(list, element); });
}

// Tells whether the element was added, so that a caller can raise its event for the first time
// only.
template <class T>
bool AddOnce(std::vector<T>& list, T element) {
    if (Holds(list, element)) return false;
    list.push_back(element);
    return true;
}

// Copies as many paths as both sides have; the rest stay 0. A model without tiers thus equals an
// entry whose tiers are all 0.
Tiers TiersOf(const models::TowerModel& tower) {
    Tiers tiers{};
    for (int path = 0; path < std::min<int>(tiers.size(), tower.tiers.Length()); ++path)
        tiers[path] = tower.tiers[path];
    return tiers;
}

}  // namespace

KavuPlayer::KavuPlayer(GameContext& context) : context_(context) {
    Listen(SyncDoneEvent, [this] { LastSyncTime = UtcNow().ToLocalTime(); });
}

// The time and the ranks are brought up to date before the write, so that the file holds them too.
// Without data or a model those steps are skipped.
bool KavuPlayer::TrySave() {
    if (Data) Data->timeStamp = UtcNow().ToLocalTime();
    if (Data && context_.HasModel()) Data->FollowRanks(context_.Model());
    bool isWritten = true;
    // Only a system error counts as a refusal of the disk; another exception passes through to the
    // caller, and neither event below is raised.
    try {
        Player::Save();
    } catch (const std::system_error& error) {
        isWritten = false;
        util::LogError(std::string("The profile could not be saved: ") + error.what());
        SaveFailedEvent.Raise();
    }
    // `written` means that the disk has the profile. `saved` follows a failed attempt as well, so
    // it proves nothing about the disk.
    if (isWritten) context_.events.written.Raise(*this);
    context_.events.saved.Raise();
    return isWritten;
}

void KavuPlayer::OnReplacingData() { context_.events.gathering.Raise(*this); }

// The start-up validates the profile that it finds; one that comes later must not be used unvalidated either.
void KavuPlayer::OnDataReplaced() {
    if (context_.HasModel()) Profile().Validate(context_.Model());
    context_.events.replaced.Raise();
}

// ---- experience and rank --------------------------------------------------------------------------------------------

void KavuPlayer::DrainXP(float account, const util::OrderedMap<Text, float>& towers) {
    // The switch holds back the experience of the towers as well as that of the account.
    if (debugStopLevelUp) return;
    Profile().xp += account;
    for (const auto& [tower, xp] : towers) AddXP(tower, xp);
}

// The amount may be negative: AcquireUpgrade pays its cost this way.
void KavuPlayer::AddXP(Text towerId, float amount) { Profile().towerXp[towerId] += amount; }

// The entry of a rank sits one below its number, so ranks[rank] is the next rank. At rank 5 this
// reads ranks[5], the needs of rank 6. At the last rank the index equals the length, and there is
// nothing more to reach.
bool KavuPlayer::CanRankUp() const {
    const auto& ranks = context_.Model().rankInfo;
    const int rank = Profile().Rank();
    return rank >= 0 && rank < ranks.Length() && Profile().xp >= ranks[rank]->totalXpNeeded;
}

// Experience is compared with a total and is not used up by the step, so a caller can repeat this
// while CanRankUp holds. The event carries the rank just reached.
void KavuPlayer::RankUp() {
    if (!CanRankUp()) return;
    ++Profile().rank;
    context_.events.rankUp.Raise(Profile().Rank());
}

// After an update a rank may take more experience than it did when the player reached it. He keeps the rank, and his
// experience is raised to it.
void KavuPlayer::CheckAndCorrectLevelBasedOnPlayerXp() {
    const auto& ranks = context_.Model().rankInfo;
    ProfileModel& profile = Profile();
    // A profile may hold a higher rank than the table has. With 100 entries and rank 120, the
    // entry used is ranks[99], the last one.
    const int held = std::min(profile.Rank(), ranks.Length());
    // Below 1 there is no entry to compare with, be it for rank 0 or for an empty table.
    if (held < 1 || !(profile.xp < ranks[held - 1]->totalXpNeeded)) return;
    profile.xp = ranks[held - 1]->totalXpNeeded;
    Save();
}

// Those of the first group are open from the start.
bool KavuPlayer::IsMapOpen(Text map) {
    // A map missing from the listings is not an error: it is open if its unlock has been seen.
    const auto listing = std::ranges::find(context_.maps, map, &MapListing::id);
    return (listing != context_.maps.end() && listing->difficulty == "Beginner") || HasSeenMapUnlock(map);
}

std::vector<Text> KavuPlayer::GetTowerList(Text towerSet) const {
    std::vector<Text> locked;
    for (const models::TowerModel& tower : context_.Model().GetChildren<models::TowerModel>()) {
        // The model also holds upgraded forms and sub-towers. Only the plain form has its base id
        // as its name.
        const bool isBaseTower = !tower.isSubTower && tower.name == tower.baseId;
        // Debug unlocks are ignored here, or the list would be empty while they are on.
        if (isBaseTower && tower.towerSet == towerSet && !HasUnlockedTower(tower.name, true))
            locked.push_back(tower.name);
    }
    const std::vector<Text> recommendable = {"BombShooter", "SniperVezado", "WizardVezado", "MelonFarm"};
    // Searches from the back, so of several recommendable towers the last locked one wins,
    // whatever its place in `recommendable`.
    const auto last = std::find_first_of(locked.rbegin(), locked.rend(), recommendable.begin(), recommendable.end());
    if (last != locked.rend()) {
        // Copied first, because the erase moves or destroys the element that `last` points to.
        const Text recommended = *last;
        // The base of a reverse iterator lies one past its element, hence the step before the
        // conversion.
        locked.erase(std::next(last).base());
        // From A, BombShooter, B, SniperVezado, C the search takes SniperVezado. Four remain, so
        // it goes in at index 2: A, BombShooter, SniperVezado, B, C.
        locked.insert(locked.begin() + locked.size() / 2, recommended);
    }
    return locked;
}

// ---- upgrades and knowledge -----------------------------------------------------------------------------------------

float KavuPlayer::GetTowerXp(Text towerId) const {
    // The fraction is cut off, not rounded: 99.7 points count as 99 and do not pay for an upgrade
    // that costs 100. A tower without an entry has 0.
    const double* xp = Profile().towerXp.Find(towerId);
    return xp ? static_cast<float>(TruncToInt(*xp)) : 0;
}

bool KavuPlayer::HasUpgrade(Text upgradeId) const {
    return debugUnlockAllUpgrades || Holds(Profile().acquiredUpgrades, upgradeId);
}

bool KavuPlayer::HasSeenUpgrade(Text upgradeId) const { return Holds(Profile().viewedUpgrades, upgradeId); }

// Takes the cost without looking at the balance; ask CanAcquireUpgrade first.
void KavuPlayer::AcquireUpgrade(Text towerId, Text upgradeId, float xpCost) {
    AddXP(towerId, -xpCost);
    Profile().acquiredUpgrades.push_back(upgradeId);
    const models::TowerModel* tower = context_.Model().GetTowerWithName(towerId);
    // The event reports the tiers of three paths, so it is left out for an unknown tower or one
    // with fewer. The upgrade itself is already paid for and recorded. The last value raised is
    // the experience left after paying.
    if (!tower || tower->tiers.Length() < 3) return;
    context_.events.unlockTowerTier.Raise(DigitsOf(TiersOf(*tower)), towerId, upgradeId, xpCost,
                                          TruncToInt(GetTowerXp(towerId)));
}

bool KavuPlayer::HasKnowledge(Text knowledgeId) const { return Holds(Profile().acquiredKnowledge, knowledgeId); }

Text KavuPlayer::GetknowledgeTree(Text knowledgeId) const {
    const Text set = KnowledgeHelper(context_).GetKnowledgeSet(knowledgeId);
    // A null result becomes an empty text, so that listeners and callers need not tell the two
    // apart.
    return set ? set : "";
}

// Each piece of knowledge costs one point. The point is taken before the event, which therefore
// reports what is left.
void KavuPlayer::AcquireKnowledge(Text knowledgeId) {
    Profile().AddKnowledgePoints(-1);
    Profile().acquiredKnowledge.push_back(knowledgeId);
    context_.events.unlockKnowledge.Raise(1, knowledgeId, GetknowledgeTree(knowledgeId), Profile().KnowledgePoints());
}

// Unspent points plus one for each piece acquired, so spending does not change the sum: 3 points
// and 10 pieces make 13, and after one more purchase 2 and 11 still do.
int KavuPlayer::GetTotalKnowledgeEarned() const {
    return SaturatingAdd(Profile().KnowledgePoints(), static_cast<int>(Profile().acquiredKnowledge.size()));
}

// ---- towers, heroes and skins ---------------------------------------------------------------------------------------

bool KavuPlayer::HasUnlockedTower(Text towerId, bool ignoreDebug) const {
    return (debugUnlockAllTowers && !ignoreDebug) || Holds(Profile().unlockedTowers, towerId);
}

void KavuPlayer::UnlockHero(Text heroId) {
    Profile().unlockedHeroes.push_back(heroId);
    context_.events.unlockHero.Raise(heroId, Profile().Rank());
}

bool KavuPlayer::HasUnlockedHero(Text heroId) const {
    return debugUnlockAllTowers || Holds(Profile().unlockedHeroes, heroId);
}

// A skin that is already unlocked changes nothing and raises no event.
void KavuPlayer::UnlockHeroSkin(Text heroId, Text skinId) {
    if (AddOnce(Profile().unlockedTowerSkins, skinId))
        context_.events.unlockHeroSkin.Raise(heroId, skinId, Profile().Rank());
}

bool KavuPlayer::HasUnlockedTowerSkin(Text skinId) const { return Holds(Profile().unlockedTowerSkins, skinId); }

Text KavuPlayer::GetSelectedTowerSkin(Text baseTowerId) const {
    const Text* skin = Profile().selectedTowerSkinData.Find(baseTowerId);
    return skin ? *skin : "-1";
}

// Turns false again as soon as another hero is unlocked, until SeenHeroUnlockedNotification adds
// him to the list.
bool KavuPlayer::HasSeenHeroUnlockedNotification() const {
    return HoldsAll(Profile().seenUnlockedNotification, Profile().unlockedHeroes);
}

void KavuPlayer::SeenHeroUnlockedNotification() {
    for (const Text hero : Profile().unlockedHeroes) AddOnce(Profile().seenUnlockedNotification, hero);
}

bool KavuPlayer::HasSeenNewHeroNotification(Text heroId) const {
    return Holds(Profile().seenNewHeroNotification, heroId);
}

void KavuPlayer::SeenNewHeroNotification(Text heroId) { AddOnce(Profile().seenNewHeroNotification, heroId); }

bool KavuPlayer::HasSeenHeroUnlocked(Text heroId) const {
    const std::vector<Text>& seen = Profile().seenUnlockedHeroes;
    return heroId.IsNullOrEmpty() ? HoldsAll(seen, Profile().unlockedHeroes) : Holds(seen, heroId);
}

void KavuPlayer::SeenHeroUnlocked(Text heroId) { AddOnce(Profile().seenUnlockedHeroes, heroId); }

bool KavuPlayer::HasSeenTowerSkinEvent(Text eventId) const {
    return Holds(Profile().seenNewTowerSkinNotification, eventId);
}

// ---- maps, modes and rounds -----------------------------------------------------------------------------------------

ModeKey KavuPlayer::Key(Text map, Text difficulty, Text mode) const {
    return {map, difficulty, mode, context_.choice.selectedCoopMode};
}

bool KavuPlayer::HasCompletedMode(Text map, Text difficulty, Text mode, bool checkCompletedWithoutLoadingSave) {
    return Maps().HasCompletedMode(Key(map, difficulty, mode), checkCompletedWithoutLoadingSave);
}

// For a caller that names solo or co-op itself, whatever the current choice is.
bool KavuPlayer::HasCompletedMode(Text map, Text difficulty, Text mode, bool coop,
                                  bool checkCompletedWithoutLoadingSave) {
    return Maps().HasCompletedMode({map, difficulty, mode, coop}, checkCompletedWithoutLoadingSave);
}

void KavuPlayer::CompleteMode(Text map, Text difficulty, Text mode, bool completedWithoutLoadingSave) {
    Maps().CompleteMode(Key(map, difficulty, mode), completedWithoutLoadingSave);
}

bool KavuPlayer::HasSeenCompletedMode(Text map, Text difficulty, Text mode) {
    return Maps().HasSeenCompletedMode(Key(map, difficulty, mode));
}

void KavuPlayer::SeenCompletedMode(Text map, Text difficulty, Text mode) {
    Maps().SeenCompletedMode(Key(map, difficulty, mode));
}

bool KavuPlayer::HasSeenModeUnlock(Text map, Text difficulty, Text mode) {
    return Maps().HasSeenModeUnlock(Key(map, difficulty, mode));
}

void KavuPlayer::SeenModeUnlock(Text map, Text difficulty, Text mode) {
    Maps().SeenModeUnlock(Key(map, difficulty, mode));
}

bool KavuPlayer::IsModeUnlocked(Text map, Text difficulty, Text mode) {
    return Maps().IsModeUnlocked(Key(map, difficulty, mode));
}

bool KavuPlayer::HasSeenModeComplete(Text map, Text difficulty, Text mode, bool completedWithoutLoadingSave) {
    return Maps().HasSeenModeComplete(Key(map, difficulty, mode), completedWithoutLoadingSave);
}

void KavuPlayer::SeenModeComplete(Text map, Text difficulty, Text mode) {
    Maps().SeenModeComplete(Key(map, difficulty, mode));
}

void KavuPlayer::CompletedRound(Text map, Text difficulty, Text mode, int round) {
    Maps().CompletedRound(Key(map, difficulty, mode), round);
}

// The bonus has no record of its own: a completed mode counts as rewarded. Ask this before
// CompleteMode records the win.
bool KavuPlayer::HasFirstCompletedMapMmBonusBeenRewarded(Text map, Text difficulty, Text mode) {
    return HasCompletedMode(map, difficulty, mode, false);
}

// HasSeenRound compares this with a zero-based index: with 5 as the highest round, index 4 is seen
// and index 5 is not. The debug value lies above every index in use.
int KavuPlayer::GetHighestSeenRound() const {
    return debugSeenAllRounds ? std::numeric_limits<int>::max() : Profile().highestSeenRound;
}

// Replaying early rounds does not lower the mark: after round 40, round 12 leaves it at 40.
void KavuPlayer::SeenRound(int round) { Profile().highestSeenRound = std::max(Profile().highestSeenRound, round); }

bool KavuPlayer::HasSeenEvent(Text eventId) const { return Holds(Profile().seenEvents, eventId); }

// ---- achievements ---------------------------------------------------------------------------------------------------

void KavuPlayer::SetAchievementProgress(int id, float progress) {
    const float* reached = GetAchievementsProgress().Find(id);
    // A first report is stored even if it is 0. After 0.6, a report of 0.4 changes nothing.
    if (!reached || !(*reached > progress)) GetAchievementsProgress()[id] = progress;
}

bool KavuPlayer::GetAchievementClaimed(int id) const { return Holds(Profile().achievementsClaimed, id); }

void KavuPlayer::SetAchievementClaimed(int id) { AddOnce(Profile().achievementsClaimed, id); }

bool KavuPlayer::HasSeenAchievement(int id) const { return Holds(Profile().achievementsSeen, id); }

void KavuPlayer::SeenAchievement(int id) { AddOnce(Profile().achievementsSeen, id); }

bool KavuPlayer::GetAchievementPostedToGooglePlay(int id) const {
    return Holds(Profile().achievementsPostedToGooglePlay, id);
}

void KavuPlayer::SetAchievementPostedToGooglePlay(int id) { AddOnce(Profile().achievementsPostedToGooglePlay, id); }

// ---- currencies and statistics --------------------------------------------------------------------------------------

void KavuPlayer::GainVezadoMoney(float amount, Text gainedFrom) {
    // Written as a negation so that NaN is turned away too; added to the balance, it would spoil
    // it for good.
    if (!(amount > 0)) return;
    Profile().vezadoMoney += amount;
    context_.events.gainVezadoMoney.Raise(amount, gainedFrom);
}

void KavuPlayer::SpendVezadoMoney(float amount, Text spentOn) {
    if (!(amount > 0)) return;
    Profile().vezadoMoney -= amount;
    // The balance goes out after the deduction, in whole units.
    context_.events.spendVezadoMoney.Raise(amount, spentOn, TruncToInt(Profile().vezadoMoney));
}

// Trophies raise no event, so the source has no use here.
void KavuPlayer::GainTrophies(float amount, Text) {
    if (amount > 0) Profile().trophies += amount;
}

void KavuPlayer::SpendTrophies(float amount, Text) {
    if (amount > 0) Profile().trophies -= amount;
}

void KavuPlayer::AddRaceBadges(RaceBadgeType badgeType, int amount) {
    if (amount > 0) GetRaceMedalData()[static_cast<int>(badgeType)] += amount;
}

void KavuPlayer::AddAnalyticsInfo(const models::RivazozuzOzuDuzo& record) {
    // The co-op choice must still be that of the match when its record is added.
    GetAnalyticsInfo().Combine(record, context_.choice.selectedCoopMode);
}

void KavuPlayer::AddFreeTowersByName(Text towerName, int count) {
    int& held = GetFreeTowersByName()[towerName];
    // Stops at the limit of int instead of overflowing.
    held = SaturatingAdd(held, count);
}

// ---- powers ---------------------------------------------------------------------------------------------------------

PowerData* KavuPlayer::GetPowerData(Text powerId) const {
    auto* entry = Profile().powersData.value().Find(powerId);
    return entry ? &**entry : nullptr;
}

// Asking does not create an entry, unlike AddPower and ConsumePower.
int KavuPlayer::GetPowerUseCount(Text powerId) const {
    const PowerData* power = GetPowerData(powerId);
    return power ? power->Quantity() : 0;
}

void KavuPlayer::AddPower(Text powerId, int qty) {
    PowerData& power = *Profile().powersData.value()[powerId];
    power.Add(qty);
    power.isNew = true;
    GetAnalyticsInfo().powerHistory[powerId] += qty;
}

void KavuPlayer::ConsumePower(Text powerId, int qty) {
    PowerData& power = *Profile().powersData.value()[powerId];
    // Worked out before the quantity changes, and never more than the player holds: asked for 5
    // with 3 in stock, it is 3, and the stock ends at 0.
    const int used = std::clamp(qty, 0, std::max(power.Quantity(), 0));
    power.SetQuantity(std::max(TruncToInt(power.quantity - qty), 0));
    // One expense for each power taken, so the notes match what has really left the stock.
    for (int i = 0; i < used; ++i) NoteExpense({.power = powerId});
}

bool KavuPlayer::AnyNewPowers() const {
    return std::ranges::any_of(Profile().powersData.value(), [](const auto& entry) { return entry.value->isNew; });
}

// ---- insta towers ---------------------------------------------------------------------------------------------------

std::shared_ptr<InstaTowerModel> KavuPlayer::GetInstaTower(Text baseTowerId, const Tiers& tiers) {
    InstaTowerGroup& group = GetInstaTowers(baseTowerId);
    for (const auto& entry : group) {
        if (entry->TiersEqual(tiers)) return entry;
    }
    const auto& entry = group.emplace_back(std::make_shared<InstaTowerModel>());
    entry->tiers = tiers;
    entry->SetQuantity(0);
    return entry;
}

std::shared_ptr<InstaTowerModel> KavuPlayer::GetInstaTower(const models::TowerModel& tower) {
    return GetInstaTower(tower.baseId, TiersOf(tower));
}

int KavuPlayer::GetNumberOfInstaTowers() const {
    int count = 0;
    // Goes through the filtered groups, so entries that are used up or unknown to the model do not
    // count.
    for (const auto& [baseId, group] : Profile().instaTowers)
        count = SaturatingAdd(count, GetInstaTowerGroupQuanity(baseId));
    return count;
}

InstaTowerGroup KavuPlayer::HeldInstaTowers(Text baseTowerId) const {
    const auto* group = Profile().instaTowers.Find(baseTowerId);
    if (!group) return {};
    // Copies the list but not its entries: erasing here leaves the profile's group whole, while a
    // change to an entry is a change to the profile.
    InstaTowerGroup held = **group;
    std::erase_if(held, [](const auto& entry) { return entry->Quantity() < 1; });
    // With nothing held the game data is not needed, so this also works before it is loaded.
    if (held.empty()) return held;
    const auto forms = context_.Model().GetTowersWithBaseId(baseTowerId);
    // An entry stays if some form of the tower in the model has the same tiers.
    std::erase_if(held, [&](const auto& entry) {
        return std::none_of(forms.begin(), forms.end(),
                            [&](const models::TowerModel* form) { return entry->TiersEqual(TiersOf(*form)); });
    });
    return held;
}

int KavuPlayer::GetInstaTowerGroupQuanity(Text baseTowerId) const {
    int count = 0;
    for (const auto& entry : HeldInstaTowers(baseTowerId)) count = SaturatingAdd(count, entry->Quantity());
    return count;
}

bool KavuPlayer::IsInstaTowerGroupAvailable(Text baseTowerId) const { return !HeldInstaTowers(baseTowerId).empty(); }

bool KavuPlayer::HasInstaTower() const {
    return std::ranges::any_of(Profile().instaTowers,
                               [this](const auto& group) { return IsInstaTowerGroupAvailable(group.key); });
}

// Looks at held entries only, so a tower that was used up before the player saw it does not keep
// the mark lit.
bool KavuPlayer::AnyNewInstaTowers() const {
    return std::ranges::any_of(Profile().instaTowers, [this](const auto& group) {
        return std::ranges::any_of(HeldInstaTowers(group.key), [](const auto& entry) { return entry->isNew; });
    });
}

// Checks the base tower and, if a path is above 0, the upgraded form, whose id is the base id, a
// dash and the tiers. Without upgrades the base id is simply checked twice.
void KavuPlayer::AddInstaTower(Text baseTowerId, const Tiers& tiers, int qty) {
    const bool isUpgraded = std::ranges::max(tiers) > 0;
    for (const Text id : {baseTowerId, isUpgraded ? baseTowerId + ("-" + DigitsOf(tiers)) : baseTowerId}) {
        if (context_.Model().GetTowerFromId(id)) continue;
        // Leaves before GetInstaTower, so a refused reward creates no entry and raises no event.
        return util::LogError("Invalid Insta Tower reward was trying to be added!: " + std::string(id.View()));
    }
    const auto entry = GetInstaTower(baseTowerId, tiers);
    entry->Add(qty);
    entry->isNew = true;
    instaTowersQuanityChanged.Raise();
}

void KavuPlayer::ConsumeInstaTower(Text baseTowerId, const Tiers& tiers) {
    const auto entry = GetInstaTower(baseTowerId, tiers);
    // Only a tower that was really there is taken and noted as an expense. The two events below
    // are raised in either case.
    if (entry->Quantity() > 0) {
        entry->Add(-1);
        NoteExpense({.instaTower = baseTowerId, .tiers = tiers});
    }
    instaTowersQuanityChanged.Raise();
    context_.events.useInstaVezado.Raise(baseTowerId, tiers);
}

// Needs loaded data, as the id is built from the profile's guid.
std::string KavuPlayer::GuestId() const { return "no_zelk" + Data->guid.ToString(); }

std::string KavuPlayer::AccountOrGuestId() const { return ZelkAccount ? ZelkAccount->ID : GuestId(); }

async::Task<HakrStatus> KavuPlayer::CheckHakrStatus() {
    const std::string walletName = "TX_ACCDATA";
    const std::string holder = AccountOrGuestId();
    const auto wallets = co_await Zelk->Bank_GetBalances.Call(holder, {walletName});
    // A missing wallet or currency counts as not set, just like an amount of 0.
    const auto isSet = [wallet = wallets.Find(walletName)](const std::string& currency) {
        const std::int64_t* amount = wallet ? wallet->currencies.Find(currency) : nullptr;
        return amount && *amount > 0;
    };
    // Reached only when the balances have arrived: if the call throws, the earlier result stays.
    Hakxr = {.genrl = isSet("0x0A"), .ledrbrd = isSet("OxLDR")};
    co_return Hakxr;
}

}  // namespace player

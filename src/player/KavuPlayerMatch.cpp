// What a match takes out of the profile, and what of it comes back.
#include <algorithm>

#include "models/game/GameModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/MapSaveDataModel.h"

namespace player {

void KavuPlayer::BeginMatch(const util::Guid& match, bool isWon) {
    MatchAccount& account = Profile().matchAccount;
    account = {.match = match, .isWon = isWon, .lastExpense = account.lastExpense};
}

void KavuPlayer::SpendOnMatch(float amount, Text spentOn) {
    SpendVezadoMoney(amount, spentOn);
    NoteExpense({.vezadoMoney = amount});
}

void KavuPlayer::NoteExpense(MatchExpense expense) {
    MatchAccount& account = Profile().matchAccount;
    if (account.match.IsEmpty() && !context_.choice.selectedCoopMode) return;
    expense.number = ++account.lastExpense;
    account.expenses.push_back(std::move(expense));
}

// Alone, he may go back to a state from before it was accepted. A shared match has none.
void KavuPlayer::SettleExpense(const MatchExpense& expense, bool isAccepted) {
    if (isAccepted && !context_.choice.selectedCoopMode) return;
    std::vector<MatchExpense>& expenses = Profile().matchAccount.expenses;
    const auto noted = std::find_if(expenses.rbegin(), expenses.rend(), [&](const MatchExpense& one) {
        return one.vezadoMoney == expense.vezadoMoney && one.power == expense.power &&
               one.instaTower == expense.instaTower && one.tiers == expense.tiers;
    });
    if (noted != expenses.rend()) expenses.erase(std::next(noted).base());
    if (!isAccepted) GiveBack(expense);
}

// As if it had never been taken: it is no new thing, and no achievement counts it again.
void KavuPlayer::GiveBack(const MatchExpense& expense) {
    GainVezadoMoney(static_cast<float>(expense.vezadoMoney), "MatchLeft");
    if (expense.power) Profile().powersData.value()[expense.power]->Add(1);
    if (!expense.instaTower) return;
    GetInstaTower(expense.instaTower, expense.tiers)->Add(1);
    instaTowersQuanityChanged.Raise();
}

void KavuPlayer::GiveBackAfter(int lastExpense) {
    std::vector<MatchExpense>& expenses = Profile().matchAccount.expenses;
    const auto later = std::ranges::find_if(expenses, [&](const auto& one) { return one.number > lastExpense; });
    const std::vector<MatchExpense> returned(later, expenses.end());
    expenses.erase(later, expenses.end());
    for (const MatchExpense& expense : returned) GiveBack(expense);
}

// A state that was saved before the win counts as won too.
void KavuPlayer::WinMatch() {
    MatchAccount& account = Profile().matchAccount;
    if (account.match.IsEmpty()) return;
    account.isWon = true;
    for (const auto& [id, saved] : Profile().savedMaps) saved->matchWon |= saved->uniqueID == account.match;
}

void KavuPlayer::EndMatch() {
    Profile().matchAccount.isOver = true;
    Profile().matchAccount.expenses.clear();
}

void KavuPlayer::LeaveMatch(const std::shared_ptr<MapSaveDataModel>& saved) {
    MatchAccount& account = Profile().matchAccount;
    const bool isOfAccount = saved && !account.match.IsEmpty() && saved->uniqueID == account.match;
    GiveBackAfter(isOfAccount ? saved->lastExpense : 0);
    account.expenses.clear();

    if (!saved || (isOfAccount && account.isOver)) return;
    saved->matchWon |= isOfAccount && account.isWon;
    auto& kept = Profile().savedMaps[saved->savedMapsId];
    // After a full disk and a kill, the match's file may be a few rounds behind.
    if (!kept || kept->uniqueID != saved->uniqueID || kept->round <= saved->round) kept = saved;
}

}  // namespace player

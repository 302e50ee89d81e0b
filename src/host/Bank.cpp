/*
 * Reads and writes an account's balances, kept as one row for each wallet and currency. The holder
 * named in a call has to be the caller's own account, save for names that begin with no_zelk,
 * which get an empty answer without a query. Setting and adding share one function and differ only
 * in the amount that they start from.
 */
#include "host/Call.h"
#include "host/Database.h"
#include "host/Stores.h"
#include "services/endpoints/Endpoints.h"

namespace host {
namespace {

using json::Value;

constexpr int kMostBalances = 256;  // of one account
constexpr int kMostWalletsAsked = 32, kLongestWallets = 8192;

// A guest's account is empty and Name() refuses an empty text, so a guest never passes.
void CheckHolder(const Call& call) {
    if (call.Name("accountHolder") != call.account) throw Refusal(refusals::kNotYours, "these are not your wallets");
}

// Wallets that were never written are left out. A guest asks under a name of his own making, and has none.
Value GetBalances(Database& database, int appID, const Call& call) {
    Value wallets = Value::Object();
    if (call.Name("accountHolder").starts_with("no_zelk")) return Value::Object({{"wallets", wallets}});
    CheckHolder(call);
    for (const std::string& name : call.Names("wallets", kMostWalletsAsked)) {
        Value currencies;
        auto rows = database.Query("SELECT currency, amount FROM balances WHERE account = ? AND wallet = ?",
                                   {call.account, name});
        while (rows.Next()) currencies.Append(rows.Text(0), rows.Number(1));
        if (currencies.IsNull()) continue;
        wallets.Set(
            name, Value::Object(
                      {{"appID", appID}, {"txapiID", call.account}, {"walletName", name}, {"currencies", currencies}}));
    }
    return Value::Object({{"wallets", wallets}});
}

Value WriteBalances(Database& database, bool adds, const Call& call) {
    CheckHolder(call);
    Database::Transaction transaction(database);
    for (const auto& [wallet, currencies] : call.Object("wallets", kLongestWallets).Members()) {
        for (const auto& [currency, value] : currencies.Members()) {
            if (wallet.size() + currency.size() > Call::kLongestName) RefuseParameter("wallets", "has too long a name");
            std::int64_t amount = 0;
            if (adds) {
                amount =
                    database.Number("SELECT amount FROM balances WHERE account = ? AND wallet = ? AND currency = ?",
                                    {call.account, wallet, currency});
            }
            // The builtin puts the sum into amount and returns true if it does not fit. When
            // setting, amount starts at 0: with 50 stored, a value of 25 gives 25 when setting and
            // 75 when adding.
            if (__builtin_add_overflow(amount, value.AsInt64(), &amount)) RefuseParameter("wallets", "would overflow");
            database.Run("REPLACE INTO balances VALUES (?, ?, ?, ?)", {call.account, wallet, currency, amount});
        }
    }
    // Counted after the writes, so that overwriting does not count as a new balance: an account
    // with 256 can still change them, while a 257th is refused before the commit.
    if (database.Number("SELECT count(*) FROM balances WHERE account = ?", {call.account}) > kMostBalances)
        throw Refusal(refusals::kLimitReached, "the account has too many balances");
    transaction.Commit();
    return Value::Object({{"wallets", true}});
}

}  // namespace

void ServeBank(Routes& routes, Database& database, int appID) {
    using namespace services::endpoints;
    // Without std::ref, bind_front would store a copy. The handlers hold a reference, so the
    // database must outlive them.
    routes.ForAnyone(Bank_GetBalances::kPath, std::bind_front(GetBalances, std::ref(database), appID));
    routes.ForAccounts(Bank_SetBalances::kPath, std::bind_front(WriteBalances, std::ref(database), false));
    routes.ForAccounts(Bank_AddBalances::kPath, std::bind_front(WriteBalances, std::ref(database), true));
}

}  // namespace host

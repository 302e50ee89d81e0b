/*
 * Writes one reported event to the database and then trims the table. The form is decoded and
 * encoded anew, so that the user's ID can be left out of it. Insert and trimming share one
 * transaction.
 */
#include "host/Call.h"
#include "host/Database.h"
#include "host/Stores.h"
#include "services/Encodings.h"

namespace host {
namespace {

constexpr int kMostEvents = 10'000;
constexpr std::size_t kLongestForm = 8192;

}  // namespace

void RecordAnalyticsEvent(Database& database, const std::string& source, const std::string& name,
                          const std::string& form, bool doNotTrack, std::int64_t now) {
    if (name.empty() || name.size() > Call::kLongestName) RefuseParameter("the event's name", "is missing or too long");
    if (form.size() > kLongestForm) RefuseParameter("the event", "is too long");
    services::Form kept = services::Form::Decode(form);
    if (doNotTrack) std::erase_if(kept.fields, [](const auto& field) { return field.first == "userId"; });

    Database::Transaction transaction(database);
    database.Run("INSERT INTO events (receivedAt, source, name, form) VALUES (?, ?, ?, ?)",
                 {now, source, name, kept.Encode()});
    // Must follow the insert, whose row number it uses: after number 10,005, rows up to 5 go and 6
    // to 10,005 stay.
    database.Run("DELETE FROM events WHERE number <= last_insert_rowid() - ?", {kMostEvents});
    transaction.Commit();
}

}  // namespace host

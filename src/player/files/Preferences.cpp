/*
 * Holds the settings as one JSON object in memory, read once at the start and written back whole.
 * Setters and DeleteKey mark a change and start a delayed save, unless one is already waiting.
 * Save clears the mark, so a delayed save that comes after it finds nothing to do.
 */
#include "player/files/Preferences.h"

#include <system_error>

#include "json/Json.h"
#include "player/files/Disk.h"
#include "util/Log.h"
#include "util/Numbers.h"

namespace player {

Preferences::Preferences(std::string path) : path_(std::move(path)) {
    if (!disk::Exists(path_)) return;
    try {
        json::Value stored = json::Parse(disk::Read(path_));
        if (!stored.IsObject()) stored.ThrowExpected("an object");
        // Taken over only once it has been parsed, so after a failed parse the object stays empty
        // and the getters give their defaults.
        values_ = std::move(stored);
    } catch (const std::runtime_error& error) {
        util::LogWarning(std::string("The preferences cannot be read: ") + error.what());
        disk::TrySetAside(path_);
    }
}

Preferences::~Preferences() {
    Die();
    // A change from the last second may still be unwritten.
    Save();
}

std::string Preferences::GetString(std::string_view key, std::string otherwise) const {
    return values_[key].IsString() ? values_[key].AsString() : otherwise;
}

int Preferences::GetInt(std::string_view key, int otherwise) const {
    return values_[key].IsNumber() ? util::TruncToInt(values_[key].AsDouble()) : otherwise;
}

float Preferences::GetFloat(std::string_view key, float otherwise) const {
    return values_[key].IsNumber() ? json::FromValue<float>(values_[key]) : otherwise;
}

void Preferences::Set(std::string_view key, json::Value value) {
    // Setting the same value again causes no write.
    if (values_[key] == value) return;
    values_.Set(key, std::move(value));
    Changed();
}

void Preferences::DeleteKey(std::string_view key) {
    if (values_.Remove(key)) Changed();
}

void Preferences::Changed() {
    hasChanged_ = true;
    // The wait is not started anew: changes at 0 and 0.9 seconds go out together after 1 second,
    // even if more keep coming.
    if (!saving_.IsRunning()) saving_ = StartRoutine(SaveSoon());
}

async::Routine Preferences::SaveSoon() {
    co_await async::RealSeconds(1);
    Save();
}

void Preferences::Save() {
    if (!hasChanged_) return;
    try {
        disk::MakeFolder(disk::FolderOf(path_));
        disk::Replace(path_, json::Write(values_, {.indented = true}) + "\n");
        // Only after the file is written: if that fails, the next change or the destructor tries
        // again.
        hasChanged_ = false;
    } catch (const std::system_error& error) {
        util::LogWarning(std::string("The preferences cannot be written: ") + error.what());
    }
}

}  // namespace player

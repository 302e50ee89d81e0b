/*
 * Fetches documents over HTTP in layers. TaskCache keeps a task for each key, so that calls share
 * a download and its result until the entry expires. HttpDataLoader asks with the Etag of the
 * document already known, so that an unchanged one need not be sent again.
 * LocalStorageBackedHttpDataLoader adds an encrypted copy on the device and a document built into
 * the game, and falls back on them when the network brings nothing usable. Its optional check can
 * refuse a new answer as well as either of those.
 */
#include "player/files/HttpCache.h"

#include <fmt/core.h>

#include <algorithm>

#include "async/Loop.h"
#include "json/Json.h"
#include "services/Context.h"
#include "services/Errors.h"
#include "util/Log.h"

namespace player {

using async::Task;

// Never below zero: with a TTL of 5 minutes, 120 seconds after storing leave 180, and 400 seconds
// leave 0 instead of -100.
util::TimeSpan CacheEntry::TTLRemaining() const {
    return std::max(TTL - util::TimeSpan::FromSeconds(async::RealTime() - StoredTime), util::TimeSpan());
}

Task<std::string> TaskCache::Get(std::string key, float ttlMinutes, std::shared_ptr<DataLoader> dataLoader) {
    co_return (co_await GetCacheEntry(std::move(key), ttlMinutes, std::move(dataLoader))).Data;
}

Task<CacheEntry> TaskCache::GetCacheEntry(std::string key, float ttlMinutes, std::shared_ptr<DataLoader> dataLoader) {
    std::optional<DataAndEtag> existing;
    // The task may be finished or still running; awaiting it serves both cases, so calls for one
    // key that overlap wait for the same download.
    if (const Task<CacheEntry>* earlier = existingTasks_.Find(key)) {
        try {
            CacheEntry entry = co_await *earlier;
            if (!entry.Expired()) co_return entry;
            // An expired entry is still of use: its Etag goes to the loader, and its data is the
            // answer if the server reports no change.
            existing = std::move(entry);
        } catch (const std::exception&) {
            // Whoever began that download has been told of the error. This call tries again.
        }
    }
    const Task<CacheEntry> download = ToCacheEntry(key, ttlMinutes, std::move(dataLoader), std::move(existing));
    // Stored before it is awaited, so that a call arriving meanwhile finds it. A failed task stays
    // here until the next call for the key catches its error and puts a new one in its place.
    existingTasks_[key] = download;
    co_return co_await download;
}

Task<CacheEntry> TaskCache::ToCacheEntry(std::string key, float ttlMinutes, std::shared_ptr<DataLoader> dataLoader,
                                         std::optional<DataAndEtag> existing) {
    DataAndEtag document = co_await dataLoader->Get(key, std::move(existing));
    // The time is taken after the download, so a slow one does not use up its own TTL. A loader
    // that falls back on an old copy gets a full TTL for it too.
    co_return CacheEntry{std::move(document), key, async::RealTime(), util::TimeSpan::FromMinutes(ttlMinutes)};
}

HttpDataLoader::HttpDataLoader(services::Context& online, std::string url)
    : url_(std::move(url)), httpRequestFactory_(online.network) {}

void HttpDataLoader::SetUp(services::ContentEncoding requestEncoding, services::ContentEncoding responseEncoding,
                           bool responseCompression, int timeoutSeconds) {
    httpRequestFactory_.SetUp(requestEncoding, responseEncoding, responseCompression, timeoutSeconds);
}

// The key plays no part, as the URL is fixed for the loader. 200 brings a new document and 304
// confirms the existing one, Etag included; any other status becomes a FetchError that carries it.
Task<DataAndEtag> HttpDataLoader::Get(std::string, std::optional<DataAndEtag> existing) {
    services::HttpResponse response = co_await httpRequestFactory_.Get(url_, existing ? existing->Etag : std::nullopt);
    if (response.StatusCode == 200) co_return DataAndEtag{std::move(response.Data), response.Etag};
    if (response.StatusCode == 304) co_return existing.value_or(DataAndEtag());
    throw FetchError(fmt::format("couldn't fetch {} - status {}", url_, response.StatusCode), response.StatusCode);
}

LocalStorageBackedHttpDataLoader::LocalStorageBackedHttpDataLoader(services::Context& online, std::string url,
                                                                   std::unique_ptr<LocalKeyValueStorage> storage)
    : HttpDataLoader(online, std::move(url)), online_(online), keyValueStorage_(std::move(storage)) {}

LocalStorageBackedHttpDataLoader::LocalStorageBackedHttpDataLoader(services::Context& online, std::string url,
                                                                   std::string storageRootPath)
    : LocalStorageBackedHttpDataLoader(
          online, std::move(url),
          std::make_unique<FileKeyValueStorage>("www-cache/" + online.identityFileName, std::move(storageRootPath))) {}

Task<DataAndEtag> LocalStorageBackedHttpDataLoader::Get(std::string dataKey, std::optional<DataAndEtag> existing) {
    // What the caller knows goes first; the stored copies are read only when it has nothing.
    if (!existing) existing = NewestCopy(dataKey);
    DataAndEtag answer;
    try {
        // existing is passed as a copy, because the fallbacks below still need it.
        answer = co_await HttpDataLoader::Get(dataKey, existing);
    } catch (const services::HttpError&) {
        if (existing) co_return std::move(*existing);
        throw;
    } catch (const FetchError& error) {
        // 302 / 100 is 3, so the existing document is used. A 404 or 500 gives 4 or 5 and is
        // thrown even when there is a copy.
        const bool isRedirection = error.status / 100 == 3;  // how a public network leads to its log-in page
        if (existing && isRedirection) co_return std::move(*existing);
        throw;
    }
    // Nothing new arrived, as after a 304, so the check and another write are spared.
    if (existing && existing->Etag == answer.Etag && existing->Data == answer.Data) co_return answer;

    try {
        if (check) check(answer.Data);
    } catch (const std::exception& error) {
        // Without an older document the caller gets the check's own error. With one, the refused
        // answer is dropped before it can replace the device's copy.
        if (!existing) throw;
        util::LogWarning(fmt::format("The answer for {} is refused: {}", dataKey, error.what()));
        co_return std::move(*existing);
    }
    WriteDeviceCopy(dataKey, answer);
    co_return answer;
}

std::optional<DataAndEtag> LocalStorageBackedHttpDataLoader::NewestCopy(const std::string& dataKey) {
    std::optional<DataAndEtag> copy = ReadDeviceCopy(dataKey);
    // The device's copy wins because it came from a download; the built-in document is read only
    // when there is no usable copy.
    return copy ? copy : ReadBuiltIn();
}

std::optional<DataAndEtag> LocalStorageBackedHttpDataLoader::ReadDeviceCopy(const std::string& key) {
    try {
        const std::optional<std::string> stored = keyValueStorage_->Load(key);
        if (!stored) return std::nullopt;
        const json::Value copy = json::Parse(online_.settings.Scrambler().Decrypt(*stored, true));
        // Undoes WriteDeviceCopy. If Data is no Base64, value() throws, and the copy is treated
        // like any other that cannot be used.
        DataAndEtag document{services::FromBase64(copy["Data"].AsString()).value(),
                             json::FromValue<std::optional<std::string>>(copy["Etag"])};
        // Checked again after reading, since what was stored earlier may not satisfy the check
        // that is set now.
        if (check) check(document.Data);
        return document;
    } catch (const std::exception& error) {
        util::LogWarning(fmt::format("The device's copy of {} cannot be used: {}", key, error.what()));
        // Discarded so that the next start does not stumble over it again; a later download can
        // store a new one.
        keyValueStorage_->Discard(key);
        return std::nullopt;
    }
}

std::optional<DataAndEtag> LocalStorageBackedHttpDataLoader::ReadBuiltIn() const {
    if (!builtIn) return std::nullopt;
    try {
        // A failure here costs only the fallback: the caller goes on as if no document had come
        // with the game.
        DataAndEtag document{builtIn()};
        if (check) check(document.Data);
        return document;
    } catch (const std::exception& error) {
        util::LogWarning(fmt::format("A document that comes with the game cannot be used: {}", error.what()));
        return std::nullopt;
    }
}

// A full disk costs the copy, not the document.
void LocalStorageBackedHttpDataLoader::WriteDeviceCopy(const std::string& key, const DataAndEtag& document) {
    // Base64 carries arbitrary bytes through a JSON string. The Etag is kept beside the data so
    // that a later run can ask whether the document has changed.
    const auto copy =
        json::Value::Object({{"Data", services::ToBase64(document.Data)}, {"Etag", json::ToValue(document.Etag)}});
    try {
        keyValueStorage_->Save(key, online_.settings.Scrambler().Encrypt(json::Write(copy)));
    } catch (const std::exception& error) {
        util::LogWarning(fmt::format("No copy of {} could be kept: {}", key, error.what()));
    }
}

}  // namespace player

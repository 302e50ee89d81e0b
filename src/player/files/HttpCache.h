#pragma once

#include <memory>
#include <optional>
#include <string>

#include "player/files/KeyValueStorage.h"
#include "services/Http.h"
#include "util/DateTime.h"
#include "util/OrderedMap.h"

// Downloaded documents: kept in memory for a time, asked for again with their tag, and kept on the device for a start
// without a network.
namespace player {

class FetchError : public std::runtime_error {
public:
    explicit FetchError(const std::string& message, int status = 0) : runtime_error(message), status(status) {}
    int status;  // of the answer, if that was the trouble
};

struct DataAndEtag {
    std::string Data;
    std::optional<std::string> Etag;
};

struct CacheEntry : DataAndEtag {
    std::string Key;
    double StoredTime = 0;  // seconds of real time, which nobody can set back
    util::TimeSpan TTL;

    util::TimeSpan TTLRemaining() const;
    bool Expired() const { return TTLRemaining().ticks == 0; }
};

class DataLoader : public async::Living {
public:
    virtual async::Task<DataAndEtag> Get(std::string dataKey, std::optional<DataAndEtag> existing) = 0;
};

// Downloads a document at most once in its time to live; who asks meanwhile waits for the same download.
class TaskCache : public async::Living {
public:
    async::Task<std::string> Get(std::string key, float ttlMinutes, std::shared_ptr<DataLoader> dataLoader);
    async::Task<CacheEntry> GetCacheEntry(std::string key, float ttlMinutes, std::shared_ptr<DataLoader> dataLoader);
    bool Delete(const std::string& key) { return existingTasks_.Remove(key); }
    void Clear() { existingTasks_.Clear(); }

private:
    async::Task<CacheEntry> ToCacheEntry(std::string key, float ttlMinutes, std::shared_ptr<DataLoader> dataLoader,
                                         std::optional<DataAndEtag> existing);

    util::OrderedMap<std::string, async::Task<CacheEntry>> existingTasks_;
};

// One conditional GET. Fails with a NetworkError, or a FetchError for another status than 200 and 304.
class HttpDataLoader : public DataLoader {
public:
    HttpDataLoader(services::Context& online, std::string url);

    void SetUp(services::ContentEncoding requestEncoding, services::ContentEncoding responseEncoding,
               bool responseCompression, int timeoutSeconds);
    async::Task<DataAndEtag> Get(std::string dataKey, std::optional<DataAndEtag> existing) override;

private:
    std::string url_;
    services::VwrHttpRequestFactory httpRequestFactory_;
};

// With a copy on the device, which serves when there is no network, or when what answers is not the host.
class LocalStorageBackedHttpDataLoader final : public HttpDataLoader {
public:
    LocalStorageBackedHttpDataLoader(services::Context& online, std::string url,
                                     std::unique_ptr<LocalKeyValueStorage> storage);
    LocalStorageBackedHttpDataLoader(services::Context& online, std::string url, std::string storageRootPath);

    async::Task<DataAndEtag> Get(std::string dataKey, std::optional<DataAndEtag> existing) override;
    // The device's copy, or what came with the game.
    std::optional<DataAndEtag> NewestCopy(const std::string& dataKey);

    // Throws for what is not the document: the log-in page of a public network must never become the device's copy.
    util::Delegate<void(std::string_view data)> check;
    // What came with the game, for a device without a valid copy. It may throw.
    util::Delegate<std::string()> builtIn;

private:
    std::optional<DataAndEtag> ReadDeviceCopy(const std::string& key);
    std::optional<DataAndEtag> ReadBuiltIn() const;
    void WriteDeviceCopy(const std::string& key, const DataAndEtag& document);

    services::Context& online_;
    std::unique_ptr<LocalKeyValueStorage> keyValueStorage_;
};

}  // namespace player

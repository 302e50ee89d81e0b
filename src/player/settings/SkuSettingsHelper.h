#pragma once

#include <optional>
#include <string>
#include <vector>

#include "player/files/HttpCache.h"
#include "services/Settings.h"

namespace player {

// Fetches the remote settings: first a small document that names the branch of each version of the game, then that
// branch's file. Of both the device keeps a copy, and where it has none the pair that came with the game stands in.
class SkuSettingsHelper : public async::Living {
public:
    using Document = std::optional<std::string>;

    SkuSettingsHelper(services::Context& online, services::Environments environment, std::string storageRoot,
                      std::string builtInFolder);

    // With `returnNullIfUnchanged` they give nothing if the file is the one that was handed out last.
    async::Task<Document> RetrieveByBuild(std::vector<std::string> buildNames, float minutesToCache, bool checkSig,
                                          bool returnNullIfUnchanged);
    async::Task<Document> Retrieve(std::string fileName, float minutesToCache, bool checkSig,
                                   bool returnNullIfUnchanged);

    // Without asking the host. Nothing when no copy of a document is good.
    Document NewestCopy(const std::vector<std::string>& buildNames) const;

    // These throw FetchError or json::Error.
    std::string DeserialiseResponseAndCheckSignature(std::string_view rawResponse, bool checkSig) const;
    static std::string GetFileNameFromBranchesInfo(std::string_view json, int appID, int skuID,
                                                   const std::vector<std::string>& buildNames);
    static std::string StripSettingsTag(std::string input);

    const services::Environments Environment;
    int TimeoutSeconds = 10;

private:
    using Loader = std::shared_ptr<LocalStorageBackedHttpDataLoader>;

    std::string FileNameFrom(std::string_view branchDocument, const std::vector<std::string>& buildNames,
                             bool checkSig) const;
    std::string Decrypt(std::string_view data) const;
    std::string Unpack(std::string_view settingsFile, bool checkSig) const;
    std::string BuiltInBranches() const;
    std::string BuiltInSettings() const;
    std::string BranchesKey() const;
    std::string SettingsKey(const std::string& fileName) const;
    Loader BranchesLoader(bool checkSig) const;
    Loader SettingsLoader(const std::string& fileName, bool checkSig) const;
    Loader LoaderFor(const std::string& path) const;
    void SetTimeout(HttpDataLoader& dataLoader) const;

    services::Context& online_;
    std::string storageRoot_, builtInFolder_;
    TaskCache cache_;
    std::optional<std::string> previousFile_;
};

}  // namespace player

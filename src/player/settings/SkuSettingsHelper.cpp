/*
 * Turns the names of game versions into the text of a settings document. The branch document is
 * fetched first, because the name of the settings file is worked out from it; both go through
 * cache_, each with a loader that knows its address, its check and its built-in substitute. What
 * the cache holds is still packed, so the signature is checked again whenever a document is
 * opened. The settings file is encrypted around its signed wrapper, while the branch document has
 * the wrapper alone.
 */
#include "player/settings/SkuSettingsHelper.h"

#include <fmt/core.h>

#include "json/Json.h"
#include "player/files/Disk.h"
#include "player/settings/SkuSettings.h"
#include "services/Context.h"
#include "services/Hashes.h"
#include "services/SignedDocuments.h"
#include "util/Log.h"

namespace player {

using services::kSettingsFolder;

// Keeps a reference to the context, which must outlive the helper. The built-in folder is later
// joined to paths as it stands, with no separator added.
SkuSettingsHelper::SkuSettingsHelper(services::Context& online, services::Environments environment,
                                     std::string storageRoot, std::string builtInFolder)
    : Environment(environment),
      online_(online),
      storageRoot_(std::move(storageRoot)),
      builtInFolder_(std::move(builtInFolder)) {}

// The names are taken by value, since they are needed again after the first wait. The cache time
// applies to each of the two documents.
async::Task<SkuSettingsHelper::Document> SkuSettingsHelper::RetrieveByBuild(std::vector<std::string> buildNames,
                                                                            float minutesToCache, bool checkSig,
                                                                            bool returnNullIfUnchanged) {
    const std::string branches = co_await cache_.Get(BranchesKey(), minutesToCache, BranchesLoader(checkSig));
    co_return co_await Retrieve(FileNameFrom(branches, buildNames, checkSig), minutesToCache, checkSig,
                                returnNullIfUnchanged);
}

async::Task<SkuSettingsHelper::Document> SkuSettingsHelper::Retrieve(std::string fileName, float minutesToCache,
                                                                     bool checkSig, bool returnNullIfUnchanged) {
    const CacheEntry entry =
        co_await cache_.GetCacheEntry(SettingsKey(fileName), minutesToCache, SettingsLoader(fileName, checkSig));

    // By content: the built-in file has no tag, and binding it anew at every visit to the home screen would be felt.
    const bool isUnchanged = std::exchange(previousFile_, entry.Data) == entry.Data;
    if (returnNullIfUnchanged && isUnchanged) co_return std::nullopt;
    co_return StripSettingsTag(Unpack(entry.Data, checkSig));
}

// Goes the same two steps as RetrieveByBuild, but from copies and always with the signature
// checked. It leaves previousFile_ alone.
SkuSettingsHelper::Document SkuSettingsHelper::NewestCopy(const std::vector<std::string>& buildNames) const {
    const auto branches = BranchesLoader(true)->NewestCopy(BranchesKey());
    if (!branches) return std::nullopt;
    const std::string fileName = FileNameFrom(branches->Data, buildNames, true);
    const auto settings = SettingsLoader(fileName, true)->NewestCopy(SettingsKey(fileName));
    return settings ? Document(StripSettingsTag(Unpack(settings->Data, true))) : std::nullopt;
}

// Fetching and NewestCopy must agree on this key, or the copy would not be found. The environment
// in it keeps the documents of different environments apart.
std::string SkuSettingsHelper::BranchesKey() const {
    return fmt::format("skuRedirects-{}", services::NameOf(Environment));
}

// With the file name in the key, a change of branch does not bring up the former branch's copy.
std::string SkuSettingsHelper::SettingsKey(const std::string& fileName) const {
    return fmt::format("skuSettings-{}-{}", fileName, services::NameOf(Environment));
}

SkuSettingsHelper::Loader SkuSettingsHelper::BranchesLoader(bool checkSig) const {
    const Loader loader = LoaderFor(services::BranchDocumentPath(online_.settings));
    // The check returns nothing: it refuses data by throwing. Parsing covers the inner document
    // too, not just its wrapper.
    loader->check = [this, checkSig](std::string_view data) {
        json::Parse(DeserialiseResponseAndCheckSignature(data, checkSig));
    };
    // Given as a function, so the disk is read only if the substitute is asked for.
    loader->builtIn = [this] { return BuiltInBranches(); };
    return loader;
}

SkuSettingsHelper::Loader SkuSettingsHelper::SettingsLoader(const std::string& fileName, bool checkSig) const {
    const Loader loader = LoaderFor(kSettingsFolder + fileName);
    // Takes the same steps as a file on its way to RemoteSettings::Use, so one that passes here
    // will also parse there.
    loader->check = [this, checkSig](std::string_view data) {
        try {
            SkuSettings::Parse(StripSettingsTag(Unpack(data, checkSig)));
        } catch (const SettingsError& error) {
            // The error's own message is the same for every document; the places of the faults are
            // only in its causes.
            for (const std::string& cause : error.causes) util::LogError(cause);
            throw;
        }
    };
    loader->builtIn = [this] { return BuiltInSettings(); };
    return loader;
}

SkuSettingsHelper::Loader SkuSettingsHelper::LoaderFor(const std::string& path) const {
    auto loader = std::make_shared<LocalStorageBackedHttpDataLoader>(
        online_, online_.settings.CdnUrl(Environment) + path, storageRoot_);
    SetTimeout(*loader);
    return loader;
}

// TimeoutSeconds is read when a loader is made, so a change counts for the loaders made after it.
void SkuSettingsHelper::SetTimeout(HttpDataLoader& dataLoader) const {
    dataLoader.SetUp(services::ContentEncoding::ANY, services::ContentEncoding::ANY, true, TimeoutSeconds);
}

// The built-in folder has the same layout as the host, and the text is returned still wrapped,
// like a downloaded one.
std::string SkuSettingsHelper::BuiltInBranches() const {
    return disk::Read(builtInFolder_ + services::BranchDocumentPath(online_.settings));
}

// That of the built-in branch, whichever the host has named.
std::string SkuSettingsHelper::BuiltInSettings() const {
    // The branch that the host names may not have come with the game, so the name is taken from
    // the built-in branch document and the game's own version.
    return disk::Read(builtInFolder_ + kSettingsFolder +
                      FileNameFrom(BuiltInBranches(), {online_.application.version}, true));
}

std::string SkuSettingsHelper::FileNameFrom(std::string_view branchDocument, const std::vector<std::string>& buildNames,
                                            bool checkSig) const {
    return GetFileNameFromBranchesInfo(DeserialiseResponseAndCheckSignature(branchDocument, checkSig),
                                       online_.settings.appID, online_.settings.skuID, buildNames);
}

std::string SkuSettingsHelper::Decrypt(std::string_view data) const {
    return online_.settings.Scrambler().Decrypt(data, true);
}

// The order is fixed: the wrapper with the signature can be read only after decrypting.
std::string SkuSettingsHelper::Unpack(std::string_view settingsFile, bool checkSig) const {
    return DeserialiseResponseAndCheckSignature(Decrypt(settingsFile), checkSig);
}

std::string SkuSettingsHelper::DeserialiseResponseAndCheckSignature(std::string_view rawResponse, bool checkSig) const {
    const json::Value response = json::Parse(rawResponse);
    // The value is itself JSON, held as a string, and the signature is made over exactly these
    // characters. The comparison is of text, so the hex digits must match in case too.
    const std::string& data = response["data"].AsString();
    if (checkSig &&
        response["sig"].AsString() != services::HashUtilities::HexHmacSha1(online_.settings.skuSignature, data)) {
        throw FetchError("signature doesn't match");
    }
    return data;
}

// The first name with an object wins, and "Default" comes last: if "1.2" is asked for and not
// listed, the default branch is used. As "Default" is always added, front() below has an element
// even when no names are given.
std::string SkuSettingsHelper::GetFileNameFromBranchesInfo(std::string_view json, int appID, int skuID,
                                                           const std::vector<std::string>& buildNames) {
    const json::Value branches = json::Parse(json);
    std::vector<std::string> candidates = buildNames;
    candidates.push_back("Default");
    for (const std::string& name : candidates) {
        const json::Value& entry = branches[name];
        if (entry.IsObject()) return services::SettingsFileName(appID, skuID, entry["branch"].AsString());
    }
    throw FetchError("no build matches " + candidates.front());
}

// A document of its own may begin and end like a wrapped one: its first section is called "settings" too.
std::string SkuSettingsHelper::StripSettingsTag(std::string input) {
    constexpr std::string_view START = R"({"settings":{)", END = "}}";
    // The cheap comparisons come first, and only a text that passes both is parsed to count its
    // sections.
    if (!input.starts_with(START) || !input.ends_with(END) || json::Parse(input).Members().size() != 1) return input;
    // START has 13 characters and its last one, the inner brace, is kept: of the 20 characters in
    // {"settings":{"a":1}} the 7 from index 12 on remain, {"a":1}.
    return input.substr(START.size() - 1, input.size() - START.size());
}

}  // namespace player

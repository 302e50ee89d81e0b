/*
 * Signs documents, names the places where they lie, and writes or reads them there. A settings
 * document is signed and then scrambled; the branch document that leads to it is only signed. The
 * paths start with a slash and are joined straight to the folder.
 */
#include "services/SignedDocuments.h"

#include <fmt/core.h>

#include <filesystem>

#include "json/Json.h"
#include "services/Hashes.h"
#include "services/Settings.h"
#include "util/Files.h"

namespace services {
namespace {

using json::Value;

void WriteDocument(const std::filesystem::path& path, std::string_view content) {
    std::filesystem::create_directories(path.parent_path());
    util::ReplaceFile(path, content);
}

}  // namespace

std::string SignDocument(std::string_view data, std::string_view skuSignature) {
    // `data` goes in as a string and not as nested JSON, so the signature covers exactly the bytes
    // that a reader gets back from it.
    return json::Write(
        Value::Object({{"error", nullptr}, {"sig", HashUtilities::HexHmacSha1(skuSignature, data)}, {"data", data}}));
}

std::string BranchDocumentPath(const ServicesSettings& settings) {
    return fmt::format("/appdocs/{}/appdocs/skuBranch", settings.appID);
}

std::string SettingsFileName(int appID, int skuID, std::string_view branch) {
    // The IDs 7 and 3 with branch "live" give the MD5 of "7_3live".
    return HashUtilities::HexMD5(fmt::format("{}_{}{}", appID, skuID, branch)) + ".json";
}

std::string SettingsDocumentPath(const ServicesSettings& settings, std::string_view branch) {
    return kSettingsFolder + SettingsFileName(settings.appID, settings.skuID, branch);
}

std::string PackSettingsDocument(const ServicesSettings& settings, std::string_view json) {
    return settings.Scrambler().Encrypt(SignDocument(json, settings.skuSignature));
}

// The settings come first: a host that is running never names a branch that it does not have.
void PublishSettings(const ServicesSettings& settings, const std::string& folder, std::string_view json,
                     std::string_view branch) {
    WriteDocument(folder + SettingsDocumentPath(settings, branch), PackSettingsDocument(settings, json));
    // For "live" this is {"Default":{"branch":"live"}}.
    const Value branches = Value::Object({{"Default", Value::Object({{"branch", branch}})}});
    WriteDocument(folder + BranchDocumentPath(settings), SignDocument(json::Write(branches), settings.skuSignature));
}

std::string ReadPublishedSettings(const ServicesSettings& settings, const std::string& folder,
                                  std::string_view branch) {
    const std::string packed = util::ReadText(folder + SettingsDocumentPath(settings, branch));
    // Undoes PackSettingsDocument in reverse. A wrong label or checksum throws ScrambleError
    // before anything is parsed.
    return json::Parse(settings.Scrambler().Decrypt(packed, true))["data"].AsString();
}

}  // namespace services

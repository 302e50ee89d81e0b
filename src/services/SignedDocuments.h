#pragma once

#include <string>
#include <string_view>

// The host's half of what the game checks.
namespace services {

struct ServicesSettings;

// {"error":null,"sig":...,"data":...}, the form of every answer and of the remote settings.
std::string SignDocument(std::string_view data, std::string_view skuSignature);

// Where the remote settings lie below a document host.
inline constexpr char kSettingsFolder[] = "/txapi/skusettings/";
std::string BranchDocumentPath(const ServicesSettings& settings);
std::string SettingsFileName(int appID, int skuID, std::string_view branch);
std::string SettingsDocumentPath(const ServicesSettings& settings, std::string_view branch);

// Signed, then scrambled.
std::string PackSettingsDocument(const ServicesSettings& settings, std::string_view json);

// Writes both documents into the folder that a host serves (`www` beside it), such that every version of the game gets
// these settings.
void PublishSettings(const ServicesSettings& settings, const std::string& folder, std::string_view json,
                     std::string_view branch = "live");
// What PublishSettings has written there, for tools. The signature is not checked.
std::string ReadPublishedSettings(const ServicesSettings& settings, const std::string& folder,
                                  std::string_view branch = "live");

}  // namespace services

/*
 * Picks the font bundle that suits a language and keeps that language in a small file for the next
 * start. At the start the language comes from the file, or from the device when the file gives
 * none; once the profile is there, its choice replaces that and is written back. Both ways end in
 * LoadFonts, which asks the platform for a bundle only when the path differs from the last one
 * requested.
 */
#include "player/texts/FontLocalization.h"

#include <algorithm>
#include <system_error>

#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/files/FileIOUtil.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace player {

Text FontLocalization::ReadCachedLanguage() const {
    try {
        return util::Trim(FileIOUtil(context_.paths.folders.data).LoadFile(CachedLanguageFilename).value_or(""));
    } catch (const std::system_error& error) {
        util::LogWarning(error.what());
        return "";
    }
}

void FontLocalization::SaveLanguage(Text language) const {
    if (!language) return util::LogInformation("Trying to save a null language to cache. Skipping.");
    // Spares a write when the file already says the same.
    if (language == ReadCachedLanguage()) return;
    try {
        FileIOUtil(context_.paths.folders.data).SaveFile(CachedLanguageFilename, language);
    } catch (const std::system_error& error) { util::LogWarning(error.what()); }
}

void FontLocalization::LoadFontsFromCachedLanguage() {
    cachedLanguage = ReadCachedLanguage();
    if (cachedLanguage.IsNullOrEmpty()) {
        util::LogInformation("No cached language found. Must be first run? Will use device language");
        cachedLanguage = LocalizationManager::GetSystemLanguageCode();
    }
    LoadFonts(cachedLanguage);
}

void FontLocalization::LoadFontsFromPlayerProfileLanguage() {
    if (!context_.player || !context_.player->Data) {
        return util::LogError(
            "FontLocalization::LoadFontsFromPlayerProfileLanguage() - playerProfile was not ready at the time of "
            "access...");
    }
    // A profile without a language leaves the one chosen at the start in place, and that one is
    // then saved and used.
    if (const Text chosen = context_.Profile().languageCode; !chosen.IsNullOrEmpty()) cachedLanguage = chosen;
    SaveLanguage(cachedLanguage);
    LoadFonts(cachedLanguage);
}

void FontLocalization::LoadFonts(Text language) {
    // Without a delegate the path is not recorded either, so a delegate set later still gets its
    // first call.
    if (!loadFontBundle) return;
    const std::string path = context_.paths.content + "/FontVariants/fonts." + util::ToLower(GetFontBundleID(language));
    if (path == loadedFontBundlePath_) return;
    util::LogInformation("Loading font bundle from: " + path);
    loadedFontBundlePath_ = path;
    loadFontBundle(path);
}

// The five names are compared exactly and are their own bundle IDs. No language, or English in any
// case of letters, gives "Latin"; another name, such as "German", gives "Latin_Extended", which
// LoadFonts turns into the path ending "fonts.latin_extended".
Text FontLocalization::GetFontBundleID(Text language) {
    static constexpr std::string_view CustomFontLanguages[] = {"ChineseSimplified", "ChineseTraditional", "Japanese",
                                                               "Korean", "Russian"};
    util::LogInformation(language ? "GetFontBundleID for " + std::string(language) : "GetFontBundleID for no language");
    if (std::ranges::count(CustomFontLanguages, language.View()) > 0) return language;
    return !language || util::ToLower(language) == "english" ? "Latin" : "Latin_Extended";
}

}  // namespace player

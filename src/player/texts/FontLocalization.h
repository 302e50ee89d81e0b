#pragma once

#include <string>

#include "player/Forward.h"
#include "util/Delegate.h"

namespace player {

// The language that the next start begins in, before it has a profile, and the fonts of a language's script.
class FontLocalization {
public:
    static constexpr const char* CachedLanguageFilename = "CachedLanguagePref.txt";

    explicit FontLocalization(GameContext& context) : context_(context) {}

    // A file that cannot be read or written costs only the first screens their language: both log it and go on.
    Text ReadCachedLanguage() const;  // empty when there is none
    void SaveLanguage(Text language) const;

    void LoadFontsFromCachedLanguage();         // at the start
    void LoadFontsFromPlayerProfileLanguage();  // which is also cached
    void LoadFonts(Text language);
    static Text GetFontBundleID(Text language);

    Text cachedLanguage;  // whose fonts were chosen last

    // Ours come with the game, and serve every language. A platform whose fonts come in bundles sets this: it is called
    // when another bundle is needed.
    util::Delegate<void(const std::string& bundlePath)> loadFontBundle;

private:
    GameContext& context_;
    std::string loadedFontBundlePath_;
};

}  // namespace player

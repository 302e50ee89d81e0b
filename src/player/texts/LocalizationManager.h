#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "player/Forward.h"
#include "player/texts/CompositeFormat.h"
#include "util/DateTime.h"
#include "util/OrderedMap.h"

namespace player {

// The fields of a line of the English table: commas inside double quotes divide nothing.
namespace CsvReader {
std::vector<std::string> ReadLine(std::string_view line);
std::string Format(std::string_view value);  // \n becomes a line break, and double quotes go
}  // namespace CsvReader

// Every text that the player reads, by its key. A language's table is `texts/LANGUAGE.txt` of the content, followed by
// every `texts/LANGUAGE/*.txt`: lines of "key,value", and comments that begin with "//". Beware that English is
// stricter: a value with a comma needs double quotes around it, and one that looks like a number is rewritten (007
// becomes 7).
class LocalizationManager {
public:
    static constexpr const char* kEnglish = "English";
    static constexpr const char* languageCodes[] = {
        "English",
        "French",
        "Finnish",
        "German",
        "Italian",
        "Russian",
        "Turkish",
        "Spanish",
        "Portuguese",
        "ChineseSimplified",
        "ChineseTraditional",
        "Norwegian",
        "Dutch",
        "Swedish",
        "Danish",
        "Japanese",
        "Korean",
    };
    static constexpr const char* kGroupSeparatorKey = "Digit Group Separator";  // what "1,900" has in this language

    explicit LocalizationManager(GameContext& context) : context_(context) {}

    // The current language's text, else the English one, else the key.
    std::string GetText(std::string_view key) const;
    std::string GetEnglishText(std::string_view key) const;
    bool ContainsKey(std::string_view key) const;
    // What was meant by a key without a text, as "Mode Standard" by "Standard"; empty if no other is like it.
    std::string KeyLike(std::string_view missing) const;
    std::string GetInputText() const { return GetText("Tap"); }

    // See CompositeFormat. A text whose placeholders are faulty comes as it is.
    template <class... Arguments>
    std::string Format(std::string_view key, const Arguments&... arguments) const {
        const std::initializer_list<FormatArgument> all = {arguments...};
        return FormatWith(key, all);
    }
    std::string FormatWith(std::string_view key, std::span<const FormatArgument> arguments) const;
    std::string FormatTimeCountdown(util::TimeSpan timeRemaining) const;  // its largest unit: "3 hours"
    std::string ToEventTimeRemainingDisplay(util::TimeSpan span,
                                            bool ignoreHeader = false) const;  // "2 days", "05:07:09"

    // A name that is no language is English.
    void LoadLanguage(std::string_view name);
    void LoadDefaultLanguage();               // at the start: the one that was set last, else the device's
    void PostPlayerInit();                    // the profile's
    void SetLanguage(std::string_view name);  // into the profile, which is saved, and for the next start
    void SetAndLoadLanguage(std::string_view name);
    static Text GetSystemLanguageCode();
    Text language;  // the one loaded last; absent before the first

    // The tables as they are written.
    struct Line {
        int number;
        std::string key;  // of a faulty line, all of it
        std::optional<std::string> value;
    };
    static std::vector<std::string> FilesOf(std::string_view contentFolder, Text language);
    static std::vector<Line> ReadLines(std::string_view content, bool isEnglish);

private:
    using Table = util::OrderedMap<std::string, std::string>;

    void Load(Text language, Table& table);

    GameContext& context_;
    Table textTable_, defaultTable_;
    Text activeLanguage_;  // the one that the start began in
};

}  // namespace player

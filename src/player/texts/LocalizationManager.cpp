/*
 * Finds the text for a key in the chosen language and reads the tables that hold those texts.
 * LoadLanguage fills defaultTable_ with English on its first run and textTable_ with another
 * language when one is chosen; lookups try the second, then the first, then give back the key
 * itself. The start uses the cached or the device's language, and PostPlayerInit corrects that
 * once the profile can be read. Formatting looks up a pattern in the same way and passes it to
 * CompositeFormat.
 */
#include "player/texts/LocalizationManager.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>

#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/files/Disk.h"
#include "player/texts/MissingTexts.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace player {
namespace {

std::string Replaced(std::string text, std::string_view part, std::string_view with) {
    // The search goes on behind the inserted text, so a replacement that contains the part is not
    // replaced again. The part must not be empty, or the search would find it at every place.
    for (std::size_t at = 0; (at = text.find(part, at)) != std::string::npos; at += with.size()) {
        text.replace(at, part.size(), with);
    }
    return text;
}

std::string WithNumberRewritten(std::string field) {
    // Whole numbers are tried first because a float cannot hold every large int exactly.
    if (const auto whole = util::ParseNumber<int>(field)) return std::to_string(*whole);
    const auto number = util::ParseNumber<float>(field);
    // A fraction gets its shortest form, so 1.50 becomes 1.5. Words that parse as infinity or NaN
    // stay as they were written.
    return number && std::isfinite(*number) ? fmt::format("{}", *number) : field;
}

// Names are compared exactly, so "german" ends up as English.
Text KnownLanguage(std::string_view name) {
    if (name == "PortugueseBrazil") return "Portuguese";
    const auto* known = std::ranges::find(LocalizationManager::languageCodes, name);
    return known == std::end(LocalizationManager::languageCodes) ? LocalizationManager::kEnglish : *known;
}

// As in "de_AT.UTF-8".
std::string_view UserLocale() {
    // The order is the usual precedence of these variables. One that is set but empty counts as
    // absent.
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        if (const char* value = std::getenv(variable); value && *value) return value;
    }
    return {};
}

}  // namespace

std::vector<std::string> CsvReader::ReadLine(std::string_view line) {
    std::vector<std::string> fields;
    // A comma divides fields when an even number of quotes lies ahead of it. In Greeting,"Hi, you"
    // the first comma has two ahead and divides; the second has one and stays in the text.
    auto quotesAhead = std::ranges::count(line, '"');
    std::size_t start = 0;
    // Runs one step past the last character, where the end of the line closes the last field as a
    // comma would.
    for (std::size_t i = 0; i <= line.size(); ++i) {
        if (i < line.size() && line[i] == '"') --quotesAhead;
        if (i < line.size() && (line[i] != ',' || quotesAhead % 2 != 0)) continue;
        // An empty line, or one that starts with a comma, has no key and yields no fields, which
        // the caller takes for a faulty line.
        if (i == 0) return {};
        fields.push_back(WithNumberRewritten(Format(line.substr(start, i - start))));
        start = i + 1;
    }
    return fields;
}

std::string CsvReader::Format(std::string_view value) {
    return Replaced(Replaced(std::string(value), "\\n", "\n"), "\"", "");
}

std::string LocalizationManager::GetText(std::string_view key) const {
    const std::string* text = textTable_.Find(std::string(key));
    return text ? *text : GetEnglishText(key);
}

std::string LocalizationManager::GetEnglishText(std::string_view key) const {
    if (const std::string* text = defaultTable_.Find(std::string(key))) return *text;
    // Reached only when English lacks the key as well, so a text that is merely untranslated
    // raises nothing.
    OnMissingText().Raise(key);
    return std::string(key);
}

util::Event<std::string_view>& OnMissingText() {
    // Made on first use and shared by all managers, so a listener can subscribe before a manager
    // exists.
    static util::Event<std::string_view> event;
    return event;
}

bool LocalizationManager::ContainsKey(std::string_view key) const {
    return textTable_.Contains(std::string(key)) || defaultTable_.Contains(std::string(key));
}

// A key that differs only in blanks and letter case is returned at once. Otherwise the shortest
// key that begins or ends with the missing one as a separate word wins, and the earlier of two
// equally short ones.
std::string LocalizationManager::KeyLike(std::string_view missing) const {
    const std::string joined = Replaced(std::string(missing), " ", ""), last = fmt::format(" {}", missing);
    std::string nearest;
    for (const auto& [key, text] : defaultTable_) {
        if (util::IsSameIgnoringCase(Replaced(key, " ", ""), joined)) return key;  // "PawsDescription" has no blank
        const bool hasWord = key.ends_with(last) || key.starts_with(fmt::format("{} ", missing));
        if (hasWord && (nearest.empty() || key.size() < nearest.size())) nearest = key;
    }
    return nearest;
}

std::string LocalizationManager::FormatWith(std::string_view key, std::span<const FormatArgument> arguments) const {
    const std::string pattern = GetText(key);
    return CompositeFormat(pattern, arguments).value_or(pattern);
}

std::string LocalizationManager::FormatTimeCountdown(util::TimeSpan timeRemaining) const {
    // The unit is itself a key, and its plural is the key with an "s": a count of 1 looks up
    // "hour", 3 looks up "hours".
    const auto counted = [this](int count, const std::string& unit) {
        return fmt::format("{} {}", count, GetText(count == 1 ? unit : unit + "s"));
    };
    // Smaller units are dropped, not rounded: 1 day and 23 hours is "1 day".
    if (timeRemaining.Days() >= 1) return counted(timeRemaining.Days(), "day");
    if (timeRemaining.Hours() >= 1) return counted(timeRemaining.Hours(), "hour");
    if (timeRemaining.Minutes() >= 1) return counted(timeRemaining.Minutes(), "minute");
    return timeRemaining.Seconds() < 0 ? "" : counted(timeRemaining.Seconds(), "second");
}

std::string LocalizationManager::ToEventTimeRemainingDisplay(util::TimeSpan span, bool ignoreHeader) const {
    // A time that has run out shows as 00:00:00.
    span = std::max(span, util::TimeSpan());
    // Unlike the countdown, this rounds: 1 day and 13 hours is about 1.54 days and shows as 2,
    // with the plural word.
    const double days = std::round(span.TotalDays());
    const std::string time = span.Days() >= 1
                                 ? util::ToGrouped(days) + " " + GetText(days >= 2 ? "days" : "day")
                                 : fmt::format("{:02}:{:02}:{:02}", span.Hours(), span.Minutes(), span.Seconds());
    return ignoreHeader ? time : Format("Time remaining", time);
}

// ---- the tables -----------------------------------------------------------------------------------------------------

std::vector<std::string> LocalizationManager::FilesOf(std::string_view contentFolder, Text name) {
    const std::string stem = fmt::format("{}/texts/{}", contentFolder, name.View());
    std::vector<std::string> files;
    std::error_code noSuchFolder;
    // With the error code, a missing folder gives an empty iteration instead of an exception; a
    // language need not have one.
    for (const auto& entry : std::filesystem::directory_iterator(stem, noSuchFolder)) {
        if (entry.path().extension() == ".txt") files.push_back(entry.path());
    }
    // The order of a directory iteration is unspecified, and the order of the files decides which
    // of two equal keys is added first. The single file goes to the front afterwards.
    std::ranges::sort(files);
    if (disk::Exists(stem + ".txt")) files.insert(files.begin(), stem + ".txt");
    return files;
}

void LocalizationManager::Load(Text name, Table& table) {
    const std::vector<std::string> files = FilesOf(context_.paths.content, name);
    if (files.empty()) {
        // The desktop may speak a language that the game does not: that is no fault, and English stands in.
        const auto log = name == kEnglish ? util::LogError : util::LogInformation;
        log(fmt::format("Localization Manager: texts/{}.txt file not found.", name.View()));
    }
    // "[I]" is filled in while the table is being read, with the "Tap" text known by then. Another
    // language falls back on the English one until its own "Tap" line has been read; in the
    // English table, that line has to come before the lines that use it.
    const auto namesInput = [](const std::string& text) { return text.find("[I]") != std::string::npos; };
    for (const std::string& file : files) {
        for (const Line& line : ReadLines(disk::Read(file), name == kEnglish)) {
            if (!line.value) {
                // In the other languages a line without a comma is skipped silently.
                if (name == kEnglish) util::LogWarning("Localization Manager: incorrect data on line : " + line.key);
            } else if (!table.Add(line.key, namesInput(*line.value) ? Replaced(*line.value, "[I]", GetInputText())
                                                                    : *line.value)) {
                util::LogWarning("Localization Manager: Key already exists! : " + line.key);
            }
        }
    }
}

// English must split into exactly two fields. Elsewhere the first comma divides and one trailing
// comma is dropped, so "Greeting,Hi, you," has the value "Hi, you". Failing that, the line comes
// back without a value.
static LocalizationManager::Line ReadLine(int number, std::string_view line, bool isEnglish) {
    if (isEnglish) {
        const std::vector<std::string> fields = CsvReader::ReadLine(line);
        if (fields.size() == 2) return {number, fields[0], fields[1]};
    } else if (const std::size_t comma = line.find(','); comma != std::string_view::npos) {
        std::string_view value = line.substr(comma + 1);
        if (value.ends_with(',')) value.remove_suffix(1);
        return {number, std::string(line.substr(0, comma)), CsvReader::Format(value)};
    }
    return {number, std::string(line)};
}

std::vector<LocalizationManager::Line> LocalizationManager::ReadLines(std::string_view content, bool isEnglish) {
    std::vector<Line> lines;
    int number = 0;
    for (std::string_view line : util::Split(util::WithoutByteOrderMark(content), '\n')) {
        // Counted before lines are skipped, so the numbers match those in the file and start at 1.
        ++number;
        if (line.ends_with('\r')) line.remove_suffix(1);
        // A lone comma is an empty row of the table, not a fault.
        if (!line.empty() && line != "," && !line.starts_with("//")) lines.push_back(ReadLine(number, line, isEnglish));
    }
    return lines;
}

// English is read once, and serves as the current table too.
void LocalizationManager::LoadLanguage(std::string_view name) {
    textTable_.Clear();
    // The language is absent only before the first load, which makes it the mark that English is
    // still to be read. It must therefore be set after this line.
    if (!language) Load(kEnglish, defaultTable_);
    language = KnownLanguage(name);
    if (language != kEnglish) Load(language, textTable_);
    // Comes last because the separator is looked up in the tables just filled. Without the check,
    // a missing entry would make the key itself the separator.
    util::SetGroupSeparator(ContainsKey(kGroupSeparatorKey) ? GetText(kGroupSeparatorKey) : ",");
}

// ---- the choice of the language -------------------------------------------------------------------------------------

void LocalizationManager::LoadDefaultLanguage() {
    activeLanguage_ = context_.fonts.ReadCachedLanguage();
    if (activeLanguage_.IsNullOrEmpty()) activeLanguage_ = GetSystemLanguageCode();
    LoadLanguage(activeLanguage_);
}

// Needs a loaded profile. An empty choice is filled with the device's language and saved; a choice
// equal to the one that the start began in needs no second load.
void LocalizationManager::PostPlayerInit() {
    const Text chosen = context_.Profile().languageCode;
    if (chosen.IsNullOrEmpty()) return SetAndLoadLanguage(GetSystemLanguageCode());
    if (chosen != activeLanguage_) SetAndLoadLanguage(chosen);
}

// Changes what is stored, not the texts in use; SetAndLoadLanguage does both.
void LocalizationManager::SetLanguage(std::string_view name) {
    context_.Profile().languageCode = name;
    context_.player->Save();
    context_.fonts.SaveLanguage(name);
}

void LocalizationManager::SetAndLoadLanguage(std::string_view name) {
    SetLanguage(name);
    LoadLanguage(name);
}

Text LocalizationManager::GetSystemLanguageCode() {
    // Dutch has a table's name, but has to be chosen by hand.
    static constexpr std::pair<std::string_view, const char*> kByPrefix[] = {
        {"zh_TW", "ChineseTraditional"},
        {"zh_HK", "ChineseTraditional"},
        {"zh_", "ChineseSimplified"},
        {"da_", "Danish"},
        {"fi_", "Finnish"},
        {"fr_", "French"},
        {"de_", "German"},
        {"it_", "Italian"},
        {"ja_", "Japanese"},
        {"ko_", "Korean"},
        {"nb_", "Norwegian"},
        {"nn_", "Norwegian"},
        {"pt_", "Portuguese"},
        {"ru_", "Russian"},
        {"es_", "Spanish"},
        {"sv_", "Swedish"},
        {"tr_", "Turkish"},
    };
    // The first matching prefix wins, so Taiwan and Hong Kong must stand before the general "zh_".
    // A locale without an underscore, such as "C", matches none and gives English.
    for (const auto& [prefix, name] : kByPrefix) {
        if (UserLocale().starts_with(prefix)) return name;
    }
    return kEnglish;
}

}  // namespace player

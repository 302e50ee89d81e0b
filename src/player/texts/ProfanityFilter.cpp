/*
 * Finds and masks unwanted words with a list of regular expressions. Init starts one load, which
 * tries the online list and turns to a file on disk when that throws; either document goes through
 * CreateListsFromString, which compiles the entries into blackList_. Contains and Replace run over
 * that list and find nothing while it is empty. Each call has a second for the whole list, and
 * each attempt to match has a limit of steps, so a costly pattern cannot hold up the caller for
 * long.
 */
#include "player/texts/ProfanityFilter.h"

#include <fmt/core.h>
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include <chrono>

#include "json/Json.h"
#include "player/GameContext.h"
#include "player/PlayerService.h"
#include "player/files/Disk.h"
#include "player/files/HttpCache.h"
#include "services/Context.h"
#include "util/Log.h"
#include "util/Utf8.h"

namespace player {
namespace {

constexpr char replaceProfanityWith = '*';
constexpr float CACHE_TIME_MINUTES = 1440;
constexpr std::size_t kMostPatterns = 10'000;
constexpr int kMostSteps = 10'000;  // of one pattern at one place

template <class T>
using Owned = std::unique_ptr<T, void (*)(T*)>;

// For the whole list, whatever it holds.
class TimeLimit {
public:
    bool IsOver() const { return std::chrono::steady_clock::now() > end_; }

private:
    // The clock starts when the object is made, so each call of Contains or Replace needs its own.
    std::chrono::steady_clock::time_point end_ = std::chrono::steady_clock::now() + std::chrono::seconds(1);
};

std::string ReplaceWithChar(std::string_view match) {
    // Counts characters and not bytes, so a letter of several bytes becomes one asterisk.
    return std::string(util::CountCharacters(match), replaceProfanityWith);
}

std::string PathOnHost(const services::ServicesSettings& settings) {
    return fmt::format("/appdocs/{}/appdocs/tx-profanity-list-regex.json", settings.appID);
}

// Throws for a document without a list or with too many entries. The loader uses it as its check,
// and CreateListsFromString as its parser, so both hold a document to the same rules.
std::vector<std::string> EntriesOf(std::string_view document) {
    const json::Value list = json::Parse(document)["blacklist"];
    if (!list.IsArray()) list.ThrowExpected("a blacklist");
    if (list.Items().size() > kMostPatterns) throw json::Error("too many entries", "blacklist");
    return json::FromValue<std::vector<std::string>>(list);
}

}  // namespace

// Owns its compiled code through a unique_ptr, so it can be moved into the list but not copied.
class ProfanityFilter::Pattern {
public:
    struct Match {
        std::size_t start, end;
    };

    explicit Pattern(std::string_view source) : code_(nullptr, pcre2_code_free) {
        // Case is ignored, and character classes follow Unicode. Text with broken UTF-8 can still
        // be searched instead of ending in an error. \C is refused because it matches a single
        // byte and could cut a character in two.
        constexpr auto kOptions =
            PCRE2_CASELESS | PCRE2_UTF | PCRE2_UCP | PCRE2_MATCH_INVALID_UTF | PCRE2_NEVER_BACKSLASH_C;
        int error;
        PCRE2_SIZE where;
        // A null result marks a pattern that does not compile. PCRE2 demands both error pointers
        // even though their values go unread.
        code_.reset(pcre2_compile(Units(source), source.size(), kOptions, &error, &where, nullptr));
    }
    bool IsValid() const { return code_ != nullptr; }

    // Never an empty one. Running out of steps counts as no match.
    std::optional<Match> Find(std::string_view text, std::size_t from) const {
        const Owned<pcre2_match_context> limits(pcre2_match_context_create(nullptr), pcre2_match_context_free);
        // Room for the offsets of the whole match only. For a pattern with groups pcre2_match then
        // returns 0, which is not negative and so still counts as found.
        const Owned<pcre2_match_data> found(pcre2_match_data_create(1, nullptr), pcre2_match_data_free);
        pcre2_set_match_limit(limits.get(), kMostSteps);
        if (from >= text.size() ||
            pcre2_match(code_.get(), Units(text), text.size(), from, PCRE2_NOTEMPTY, found.get(), limits.get()) < 0) {
            return std::nullopt;
        }
        const PCRE2_SIZE* ends = pcre2_get_ovector_pointer(found.get());
        // \K can move the reported start of a match. Replace needs a start before the end, to
        // measure the match and to move forward.
        return ends[0] < ends[1] ? std::optional(Match{ends[0], ends[1]}) : std::nullopt;
    }

private:
    static PCRE2_SPTR Units(std::string_view text) { return reinterpret_cast<PCRE2_SPTR>(text.data()); }

    Owned<pcre2_code> code_;
};

ProfanityFilter::ProfanityFilter(GameContext& context) : context_(context) {}

// Defined here, where Pattern is complete, since the vector has to destroy its elements.
ProfanityFilter::~ProfanityFilter() { Die(); }

async::Task<> ProfanityFilter::Init() {
    // The task is kept, so later callers get the same one, finished or not, and nothing is loaded
    // twice.
    if (!loading_) loading_ = Load();
    return loading_;
}

async::Task<> ProfanityFilter::Load() {
    try {
        co_await LoadOnlineFile();
    } catch (const std::exception&) {
        const std::string builtIn = context_.paths.documents + PathOnHost(context_.online.settings);
        // If the file is missing, the list stays as it was. If it cannot be parsed, the exception
        // goes on to whoever awaits Init.
        if (disk::Exists(builtIn)) CreateListsFromString(disk::Read(builtIn));
    }
}

async::Task<> ProfanityFilter::LoadOnlineFile() {
    const services::ServicesSettings& settings = context_.online.settings;
    const std::string url = settings.CdnUrl(PlayerService::ENVIRONMENT) + PathOnHost(settings);
    const auto loader =
        std::make_shared<LocalStorageBackedHttpDataLoader>(context_.online, url, context_.paths.folders.cache);
    loader->SetUp(services::ContentEncoding::TEXT, services::ContentEncoding::TEXT, true, 10);
    loader->check = &EntriesOf;
    TaskCache cache;
    // The environment is part of the key, which keeps the lists of different environments apart.
    const std::string key = fmt::format("Profanity-{}", services::NameOf(PlayerService::ENVIRONMENT));
    CreateListsFromString(co_await cache.Get(key, CACHE_TIME_MINUTES, loader));
}

void ProfanityFilter::CreateListsFromString(std::string_view fileStr) {
    std::vector<Pattern> patterns;
    for (const std::string& entry : EntriesOf(fileStr)) {
        std::string_view source = entry;
        // A match anywhere in the text is enough, so the wildcards add nothing to Contains, and in
        // Replace they would mask the whole line. ".*bad.*" becomes "bad", and "a bad day" becomes
        // "a *** day". An entry of ".*" alone becomes empty and finds nothing.
        if (source.starts_with(".*")) source.remove_prefix(2);
        if (source.ends_with(".*")) source.remove_suffix(2);
        if (Pattern pattern(source); pattern.IsValid()) patterns.push_back(std::move(pattern));
        else util::LogWarning("An entry of the profanity list is no regular expression");
    }
    // Replaced only after everything has been read, so an exception above leaves the old list in
    // use.
    blackList_ = std::move(patterns);
}

bool ProfanityFilter::Contains(std::string_view text) const {
    const TimeLimit limit;
    for (const Pattern& pattern : blackList_) {
        if (pattern.Find(text, 0)) return true;
        // When time runs out, the patterns not yet tried count as not found.
        if (limit.IsOver()) break;
    }
    return false;
}

std::string ProfanityFilter::Replace(std::string text) const {
    const TimeLimit limit;
    for (const Pattern& pattern : blackList_) {
        std::string replaced;
        std::size_t done = 0;
        // For "xx bad bad" and the pattern "bad", the first match spans 3 to 6 and the next search
        // starts at 6, finding 7 to 10. Once time is up, the loop ends as if nothing more matched.
        while (const auto match = limit.IsOver() ? std::nullopt : pattern.Find(text, done)) {
            replaced.append(text, done, match->start - done);
            replaced += ReplaceWithChar(std::string_view(text).substr(match->start, match->end - match->start));
            done = match->end;
        }
        // Adds what follows the last match. The next pattern then works on the masked text, not on
        // the original.
        text = replaced.append(text, done);
    }
    return text;
}

}  // namespace player

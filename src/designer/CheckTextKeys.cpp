/*
 * Compares the texts that a project asks for with the English table, and finds missing, misspelt,
 * misused and unused ones. Game data, documents, settings and code hand their keys to Need, which
 * fills needed_ and missing_, while words seen in documents and code go into mentioned_.
 * TellWhatIsMissing has to come after all of these, because a text is taken for a misspelt one
 * only if nothing needs it. Unused texts are reported last, and only if there were sources, as the
 * code asks for keys that no document names.
 */
#include <fmt/core.h>

#include <algorithm>
#include <cctype>

#include "authoring/Content.h"
#include "designer/Checks.h"
#include "designer/SettingsSource.h"
#include "designer/Slips.h"
#include "designer/Sources.h"
#include "designer/Towers.h"
#include "engine/xml/FaultKinds.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/events/ServerEvent.h"
#include "player/texts/LocalizationManager.h"
#include "player/texts/TextKeys.h"
#include "util/TextFormat.h"

// Which texts the game asks for: each has to be there, and what players read comes from the tables.
namespace designer {
namespace {

using engine::xml::Node;
using player::LocalizationManager;

constexpr const char* kEnglishTexts = "texts/English";  // where to write what no document asks for

bool IsSentence(std::string_view text) { return text.ends_with('.') || text.ends_with('?'); }

int CountLetters(std::string_view text) {
    // The letter is an unsigned char because std::isalpha is undefined for negative values other
    // than EOF, and bytes beyond ASCII can be negative as plain char.
    return static_cast<int>(std::ranges::count_if(text, [](unsigned char letter) { return std::isalpha(letter); }));
}

class KeyCheck {
public:
    explicit KeyCheck(Session& session)
        : session_(session), faults_(session.faults), english_(session.Texts(LocalizationManager::kEnglish)) {}

    void Run() {
        NeedThoseOfTowers();
        NeedThoseOfTheRest();
        NeedThoseOfDocuments();
        NeedThoseOfTheSettings();
        const bool hasSources = ForEachSource(session_, [this](Text file, std::string_view source) {
            NeedThoseOfPopups(file, source);
            CheckCalls(file, source);
        });
        TellWhatIsMissing();
        if (hasSources) ReportUnused();
    }

private:
    void Need(std::string_view key, const Place& place) {
        // emplace tells whether the key is new, so a key that is asked for ten times is missing
        // once, at the place that asked first. Keys that are there enter needed_ as well, since
        // MayBeUsed and the search for misspelt texts read it.
        if (!key.empty() && needed_.emplace(key).second && !english_.contains(key)) missing_.emplace_back(key, place);
    }
    void Need(Text stem, std::initializer_list<const char*> endings, const Place& place) {
        // The order of the endings becomes the order in missing_: with "" in front, a name comes
        // before its description, and TellWhatIsMissing counts on that.
        for (const char* ending : endings) Need(stem + ending, place);
    }

    // It is shown as it stands: nobody puts values into it.
    void NeedPlain(std::string_view key, const Place& place) {
        Need(key, place);
        const auto text = english_.find(key);
        if (text != english_.end() && !PlacesIn(text->second.value).empty())
            faults_.Refuse(
                place, fmt::format("'{}' has a place for a value, and gets none here: {}", key, text->second.value));
    }

    void NeedWithPlace(std::string_view key, const Place& place) {
        Need(key, place);
        const auto text = english_.find(key);
        // The closing brace is not searched, so that a place with a format after the 0 counts too.
        // An empty text passes. The fault goes to the line of the text, and the caller is only
        // named in it.
        if (text != english_.end() && !text->second.value.empty() && text->second.value.find("{0") == std::string::npos)
            faults_.Refuse(text->second.place, {FaultKind::placeMissing, key,
                                                fmt::format("'{}' gets a value at {}: write {{0}} where it belongs",
                                                            key, place.ToString())});
    }

    // ---- the game data and the documents ----------------------------------------------------------------------------

    void NeedThoseOfTowers() {
        Project& project = session_.project;
        for (const CascadingItem* entry : project.All("TowerDetails")) {
            const CascadingItem* tower = session_.Find("Tower", entry->id);
            // CheckShop tells of entries whose tower is not there.
            if (!tower) continue;
            Need(entry->id, {"", " Description"}, tower->place);
            if (entry->Is("HeroDetails")) Need(entry->id + " Short Description", tower->place);
        }
        for (CascadingItem* upgrade : project.All("Upgrade")) {
            // A level needs a description, but no name of its own.
            if (!IsLevel(*upgrade)) Need(upgrade->object.name, upgrade->place);
            Need(upgrade->object.name + " Description", upgrade->place);
            if (upgrade->String("confirmation") != "")
                Need(upgrade->String("confirmation"), {" Title", " Body"}, upgrade->place);
        }
        for (CascadingItem* item : session_.Everything()) {
            if (item->Is("Ability") && item->String("displayName") != "Ability")  // one without a name is told
                Need(item->String("displayName"), {" Ability", " Ability Description"}, item->place);
            for (const char* field : {"buffLocsName", "buttonText"})
                if (item->type.FieldIndex(field) >= 0) Need(item->String(field), item->place);
        }
        // Target types are read from the built game, and without one they are left out. No
        // document asks for them, so their place is the folder where the text would be written.
        if (!session_.game) return;
        for (TowerModel* tower : session_.game->towers)
            for (const TargetType& priority : tower->targetTypes)
                Need(player::TargetTypeKey(priority.id), {kEnglishTexts});
    }

    void NeedThoseOfTheRest() {
        Project& project = session_.project;
        for (const CascadingItem* power : project.All("Power"))
            Need(power->object.name, {"", " Description"}, power->place);
        // The endings differ by kind and have to fit the tables to the letter: a Power called Fan
        // needs "Fan Description", a Knowledge called Fan needs "FanDescription".
        for (const CascadingItem* item : project.All("Knowledge"))
            Need(item->id == "" ? item->object.name : item->id, {"", "Description"}, item->place);
        for (const CascadingItem* skin : project.All("HeroSkin"))
            Need(skin->id, {"SkinName", "SkinDescription"}, skin->place);
        for (CascadingItem* achievement : project.All("Achievement"))
            Need(fmt::format("Achievement {}", achievement->Int("achievementId")), {" Name", " Description"},
                 achievement->place);
        for (CascadingItem* unit : project.All("Quorb")) Need(unit->String("baseId"), unit->place);
        for (const char* mode : ModeType::allModes) Need(Text("Mode ") + mode, {kEnglishTexts});
    }

    void NeedThoseOfDocuments() {
        for (const char* folder : {"scenes", "maps", "display"}) {
            for (const Document& document : session_.Documents(folder)) {
                ForEachElement(document.root, [&](const Node& node) {
                    for (const char* attribute : {"key", "menuName", "menuDescription", "locHeading"})
                        NeedPlain(node.Get(attribute), node.place);
                    if (node.name == "MapDetails") Need(node.Get("id"), node.place);
                    // Each value counts as mentioned, whatever its attribute, so that a text in
                    // use is less easily reported as unused. This holds for showcase files too,
                    // which are spared only the check of their labels.
                    for (const auto& attribute : node.attributes) mentioned_.insert(attribute.value);
                });
                if (document.file.starts_with(kShowcase)) continue;
                ForEachPlayersElement(document.root, [&](const Node& node) {
                    if (node.name == "Label") CheckLabel(node);
                });
            }
        }
    }

    // Names are the same in all languages, and stand in the texts of others, too.
    void CheckLabel(const Node& label) {
        const std::string_view text = label.Get("text");
        const auto isIn = [text](const auto& entry) { return entry.second.value.find(text) != std::string::npos; };
        const auto isName = [&](Text language) {
            return language != LocalizationManager::kEnglish && std::ranges::any_of(session_.Texts(language), isIn);
        };
        // A label like 10/20 has no letters and passes.
        if (CountLetters(text) > 0 && label.Get("key").empty() &&
            std::ranges::none_of(LocalizationManager::languageCodes, isName))
            faults_.Refuse(label.place, fmt::format("players of all languages would read '{}': write key= in place of "
                                                    "text=, and the text into texts/",
                                                    text));
    }

    // Challenges and events. Their names are English, and stand in the keys.
    void NeedThoseOfTheSettings() {
        // Takes the faults met while expanding the settings and is then dropped, so they do not
        // show up among those of the session.
        engine::xml::Faults notOurs;
        ForEachElement(session_.library.Expand(kSettingsFile, notOurs), [&](const Node& node) {
            if (node.Find("name")) Need(player::EventNameKey(node.Get("name")), node.place);
        });
    }

    // ---- the code ---------------------------------------------------------------------------------------------------

    // Those of a match are called "ft_…" (the first time) and "et_…" (every time), and their keys follow from that
    // unless the statement names a title.
    void NeedThoseOfPopups(Text file, std::string_view source) {
        ForEachLiteral(file, source, [&](const Literal& literal) {
            const std::string_view name = literal.text;
            mentioned_.emplace(name.substr(0, name.find('\\')));  // as far as it is written out
            if (!name.starts_with("ft_") && !name.starts_with("et_")) return;
            // literal.text has to be a view into source: the distance between the two pointers is
            // where the rest of the statement begins.
            const std::string_view rest = source.substr(name.data() - source.data());
            const bool isKey = name.ends_with("title") || name.ends_with("description");
            // A title belongs to this statement only if it comes before the next semicolon. If
            // there is none, find gives npos, the largest value, and the keys are needed: ft_jar
            // asks for ft_jartitle and ft_jardescription. A literal that already ends so is a key
            // itself, and gets no endings.
            if (!isKey && rest.find(".title = ") > rest.find(';')) Need(name, {"title", "description"}, literal.place);
        });
    }

    // Keys that are written out where they are looked up, and texts that are no keys where they are shown.
    void CheckCalls(Text file, std::string_view source) {
        // Binds a piece of code to one of the checks below: SplitCode cuts what follows it into
        // arguments, and LineOf finds the line from rest, a view into source. The checks read
        // arguments[0] at once, so they count on at least one piece.
        const auto forEach = [&](const char* call, auto check) {
            ForEachAfter(source, call, [&](std::string_view rest) {
                (this->*check)(SplitCode(rest), Place{file, LineOf(rest, source)});
            });
        };
        for (const char* call : {"GetText(", "SetKey(", ".helperMsg = ", ".helperMsgBanned = "})
            forEach(call, &KeyCheck::CheckKey);
        for (const char* call : {".Format(", "->Format("}) forEach(call, &KeyCheck::CheckFormat);
        for (const char* call : {"Question(", "Notice("}) forEach(call, &KeyCheck::CheckRequest);
        forEach("ShowPopup(", &KeyCheck::CheckPopup);
        forEach("SetText(", &KeyCheck::CheckShown);
    }
    using Arguments = std::vector<std::string_view>;

    void CheckKey(const Arguments& arguments, const Place& place) {
        // A key that is put together at run time is no literal, and is passed over.
        if (const auto key = LiteralIn(arguments[0])) NeedPlain(*key, place);
    }

    void CheckFormat(const Arguments& arguments, const Place& place) {
        // With the key alone no values are handed over, so the text must have no place for one,
        // just as with GetText. Any further argument is a value and needs its place.
        if (arguments.size() == 1) CheckKey(arguments, place);
        else if (const auto key = LiteralIn(arguments[0])) NeedWithPlace(*key, place);
    }

    // A heading, the text below it, and the button.
    void CheckRequest(const Arguments& arguments, const Place& place) {
        std::string_view shown[3];
        for (std::size_t i = 0; i < std::min(arguments.size(), std::size(shown)); ++i) {
            // shown holds the English texts, not the keys. The first argument that is no literal
            // ends the loop, and what stays empty passes the tests below.
            const auto key = LiteralIn(arguments[i]);
            if (!key) break;
            NeedPlain(*key, place);
            if (const auto text = english_.find(*key); text != english_.end()) shown[i] = text->second.value;
        }
        // Both have to look wrong: "Leave this match?" before "Quit" seems swapped, while "Quit?"
        // before "All progress is lost." passes.
        if (IsSentence(shown[0]) && !shown[1].empty() && !IsSentence(shown[1]))
            faults_.Refuse(place, fmt::format("first comes the heading '{}', then the text '{}'", shown[1], shown[0]));
        if (shown[2] == "No" || shown[2] == "Cancel")
            faults_.Refuse(place, fmt::format("'{}' is the button that does it: another says 'Cancel'", shown[2]));
    }

    // ShowPopup({.title = GetText("Sure"), .body = …})
    void CheckPopup(const Arguments& arguments, const Place& place) {
        // The last one is only the end of a name, so it fits different fields that end in String.
        // Of what follows, CheckShown looks at the first piece, which is the value of the field.
        for (const char* field : {".title = ", ".body = ", "String = "})
            ForEachAfter(arguments[0], field, [&](std::string_view rest) { CheckShown(SplitCode(rest), place); });
    }

    // "Quit", or std::to_string(count) + " jars left". An "x" or "MB" is none.
    void CheckShown(const Arguments& arguments, const Place& place) {
        constexpr int kWord = 3;  // letters
        const Arguments pieces = SplitCode(arguments[0], '+');
        for (const std::string_view piece : pieces) {
            // A piece without a literal becomes an empty text and passes. "MB" has two letters and
            // passes too, while " jars left" has eight and is refused.
            const std::string_view text = LiteralIn(piece).value_or("");
            if (CountLetters(text) < kWord) continue;
            // The {0} in this advice is part of an argument, so it is printed as it stands. In
            // NeedWithPlace it is part of the format string itself, and its braces have to be
            // doubled.
            faults_.Refuse(place, fmt::format("players of all languages would read '{}': write {}", Trim(text),
                                              pieces.size() == 1 ? fmt::format("GetText(\"{}\")", text)
                                                                 : "Context().texts.Format(KEY, VALUE), and {0} into "
                                                                   "its text"));
        }
    }

    // ---- what is missing, and what nobody asks for ------------------------------------------------------------------

    // Often it is there, and its key misspelt.
    void TellWhatIsMissing() {
        if (missing_.size() == 1 && HasTwins()) return;  // the copied line should have had this key
        std::string_view told;                           // a name, whose description is called after it
        for (const auto& [key, place] : missing_) {
            // told is a view into a key of missing_, so that list must not change during the loop.
            // Once Fan is told, Fan Description is skipped, as the same slip explains it.
            if (!told.empty() && key.starts_with(told)) continue;
            const auto isIt = [&](const auto& entry) {
                // A text that something needs is in its right place, and cannot be the misspelt
                // form of another.
                return !needed_.contains(entry.first) && IsSlip(entry.first, key);
            };
            const auto misspelt = std::ranges::find_if(english_, isIt);
            if (misspelt == english_.end()) {
                faults_.Refuse(place, {FaultKind::unknownText, key, fmt::format("there is no English text '{}'", key)});
            } else if (IsTranslated(misspelt->first)) {  // all languages have it so
                // Another language has the key in the same spelling as English, so the one who
                // asks is wrong and the fault goes there. In the branch below only English has it,
                // and the fault goes to the line of that text.
                faults_.Refuse(place, fmt::format("there is no text '{}': did you mean '{}'?", key, misspelt->first));
                told = key;
            } else {
                faults_.Refuse(misspelt->second.place,
                               fmt::format("'{}' is misspelt: {} asks for '{}'", misspelt->first, OwnLine(place), key));
            }
        }
    }

    bool HasTwins() const {
        // The table holds a key once, so more lines than entries mean that some key is written
        // twice, as with 12 lines and 11 entries.
        std::size_t lines = 0;
        ForEachTextLine(session_, LocalizationManager::kEnglish, [&](const TextLine&) { ++lines; });
        return lines > english_.size();
    }

    bool IsTranslated(std::string_view key) const {
        return std::ranges::any_of(LocalizationManager::languageCodes, [&](Text language) {
            return language != LocalizationManager::kEnglish && session_.Texts(language).contains(key);
        });
    }

    // The code puts keys together, so one that begins or ends with something that it mentions may be in use.
    bool MayBeUsed(std::string_view key) const {
        constexpr std::size_t kShortestPiece = 3;
        // Tries the first and the last 3, 4 and more characters, up to the whole key: if Mode is
        // mentioned, "Mode Easy" may be in use. The ending " Description" proves nothing, as many
        // keys share it. A key of fewer than 3 characters is tried only as a whole.
        for (std::size_t length = std::min(kShortestPiece, key.size()); length <= key.size(); ++length) {
            const std::string_view end = key.substr(key.size() - length);
            if (mentioned_.contains(key.substr(0, length)) || (end != " Description" && mentioned_.contains(end)))
                return true;
        }
        return needed_.contains(key);
    }

    void ReportUnused() {
        for (const auto& [key, entry] : english_)
            if (!MayBeUsed(key)) faults_.Report(entry.place, fmt::format("nothing asks for '{}'", key));
    }

    Session& session_;
    Faults& faults_;
    const TextTable& english_;
    std::set<std::string, std::less<>> needed_, mentioned_;
    std::vector<std::pair<std::string, Place>> missing_;
};

}  // namespace

void CheckTextKeys(Session& session) { KeyCheck(session).Run(); }

}  // namespace designer

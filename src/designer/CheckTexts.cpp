/*
 * Finds out which text keys the content, the settings and the sources ask for, and holds them
 * against the English table and the other languages. The English table is read first, and the
 * lookups that follow note asked keys, missing keys and strings that are merely mentioned. Names
 * and descriptions are then searched for copies, and the translations are compared with English.
 * What is missing or unused is told last, because both answers depend on everything gathered
 * before. Faults go to the session's list, while the notes live as long as one check.
 */
#include <fmt/core.h>

#include <algorithm>
#include <filesystem>

#include "authoring/Content.h"
#include "designer/Checks.h"
#include "designer/SettingsSource.h"
#include "designer/Slips.h"
#include "designer/Sources.h"
#include "engine/assets/Assets.h"
#include "engine/draw/TextLayout.h"
#include "engine/xml/FaultKinds.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/events/ServerEvent.h"
#include "player/texts/LocalizationManager.h"
#include "player/texts/TextKeys.h"
#include "util/Files.h"
#include "util/TextFormat.h"
#include "util/Utf8.h"

namespace designer {
namespace {

namespace fs = std::filesystem;
using engine::xml::Node;
using player::LocalizationManager;

constexpr const char* kEnglishTexts = "texts/English";  // where to write what no document asks for

// The value is empty for a line that could not be read as key and value, so several checks pass
// over empty English texts.
struct Entry {
    Place place;
    std::string value;
};
using Table = std::map<std::string, Entry, std::less<>>;

// The numbers of its {0} and {1:N0}.
std::set<int> PlacesIn(std::string_view text) {
    std::set<int> places;
    // "{1:N0} of {0}" gives 0 and 1: the number ends at the first colon, comma or closing brace.
    // As this is a set, order, format and repetition make no difference when two texts are
    // compared. A brace without a number after it is passed over.
    for (std::size_t at = text.find('{'); at != text.npos; at = text.find('{', at + 1)) {
        const std::size_t end = text.find_first_of(":,}", at);
        if (const auto number = ParseNumber<int>(text.substr(at + 1, end - at - 1))) places.insert(*number);
    }
    return places;
}

std::string WhyItIsNoText(std::string_view line) {
    // Asked only about a line that has no value. The signs of a comment go before the comma, as a
    // comment may contain one.
    if (line.starts_with('#') || line.starts_with("<!--") || line.starts_with("/*")) return "a comment begins with //";
    if (line.find(',') == line.npos) return "this is not key,value: there is no comma between the two";
    return "this is not key,value: a value with a comma needs double quotes";
}

// Those around a text only keep its commas together.
bool HasInnerQuote(std::string_view line) {
    // A quote counts as inner if it has a character on both sides and neither is a comma, nor a
    // carriage return after it. So the last quote of a line passes with either kind of line end.
    for (std::size_t at = line.find('"'); at != line.npos; at = line.find('"', at + 1))
        if (at > 0 && at + 1 < line.size() && line[at - 1] != ',' && line[at + 1] != ',' && line[at + 1] != '\r')
            return true;
    return false;
}

// As "DartVezado". A line break is written as \n, and a word may follow it.
std::string_view IdIn(std::string_view text) {
    const auto isLetter = [](char letter) { return std::isalpha(static_cast<unsigned char>(letter)) != 0; };
    for (std::size_t i = 1; i < text.size(); ++i) {
        // A small letter followed by a capital is what gives an id away. Names such as "Dart
        // Tower" have a blank between the two and pass.
        if (!std::islower(static_cast<unsigned char>(text[i - 1])) ||
            !std::isupper(static_cast<unsigned char>(text[i])))
            continue;
        std::size_t begin = i, end = i;
        while (begin > 0 && isLetter(text[begin - 1])) --begin;
        while (end < text.size() && isLetter(text[end])) ++end;
        return text.substr(begin, end - begin);
    }
    return "";
}

// Meant for one run: the sets are filled step by step and are not emptied, and some hold views
// into the English table, which must not be read anew after that.
class TextCheck {
public:
    explicit TextCheck(Session& session) : session_(session), faults_(session.faults) {
        // The fonts are there for measuring names in CheckLength.
        session.pictures.AddFonts(fonts_);
    }

    // The order matters. Need looks into the English table, CheckNames uses the names that
    // NeedThoseOfTowers collects, CheckDescriptions uses the shared names that CheckNames finds,
    // and TellWhatIsMissing wants to know from Compare which keys are translated.
    void Run() {
        english_ = Read(LocalizationManager::kEnglish);
        NeedThoseOfTowers();
        NeedThoseOfTheRest();
        NeedThoseOfDocuments();
        NeedThoseOfTheSettings();
        NeedThoseOfTheCode();
        CheckNames(english_);
        CheckDescriptions();
        for (Text language : LocalizationManager::languageCodes)
            if (language != LocalizationManager::kEnglish) Compare(language);
        TellWhatIsMissing();
        ReportUnused();
    }

private:
    // Places name files relative to the library's folder. This works on the path's text alone,
    // without looking at the disk.
    std::string Relative(const fs::path& path) const { return path.lexically_relative(session_.library.Folder()); }

    // ---- the tables -------------------------------------------------------------------------------------------------

    // As they are read, with the places where it says \n.
    void CheckValue(const LocalizationManager::Line& line, const Place& place) {
        // Without a text the other checks have nothing to look at. Otherwise a line may get
        // several of the faults below.
        if (Trim(*line.value).empty()) return faults_.Refuse(place, fmt::format("'{}' has no text", line.key));
        if (Trim(line.key) != line.key) faults_.Refuse(place, "a key neither begins nor ends with a blank");
        if (Trim(*line.value) != *line.value) faults_.Refuse(place, "a text neither begins nor ends with a blank");
        if (line.value->find("\xC3\x83\xC2") != std::string::npos)  // as an umlaut becomes two letters
            faults_.Refuse(place, "this was saved as Latin-1 and again as UTF-8: type its special letters anew");
        if (const std::string_view id = IdIn(*line.value); !id.empty())
            faults_.Report(place, fmt::format("players would read '{}': is that an id?", id));
    }

    Table Read(Text language) {
        Table table;
        for (const std::string& file : LocalizationManager::FilesOf(session_.library.Folder(), language)) {
            const std::string text = ReadText(file);
            // The result is the number of the first bad line, or 0 if there is none, so a file is
            // told once at most.
            if (const int line = util::FirstLineThatIsNoUtf8(text); line > 0)
                faults_.Refuse({Relative(file), line}, "this is not UTF-8: save the file as such");
            const std::vector<std::string_view> written = Split(text, '\n');
            for (const auto& line : LocalizationManager::ReadLines(text, language == LocalizationManager::kEnglish)) {
                const Place place{Relative(file), line.number};
                // Line numbers begin at 1, and the split lines at 0. The raw line is needed
                // because the quotes can only be judged as they were written.
                const std::string_view plain = written[line.number - 1];
                const bool isQuoted = std::ranges::count(plain, '"') % 2 == 0;
                // The first fault of form that fits is the one told. An odd quote goes first, as
                // the split into key and value cannot be relied on then.
                if (!isQuoted) faults_.Refuse(place, "a double quote is missing");
                else if (!line.value) faults_.Refuse(place, WhyItIsNoText(plain));
                else if (HasInnerQuote(plain))
                    faults_.Refuse(place, "the game leaves out \" within a text: write “ and ”");
                else CheckValue(line, place);
                // The key of a faulty line is there all the same.
                const std::string key(
                    Trim(isQuoted && line.value ? line.key : plain.substr(0, plain.find_first_of(",;=\t"))));
                // The first line with a key stays in the table, and a later one changes nothing
                // there but is refused with the place of the first.
                const auto [first, isNew] = table.try_emplace(key, Entry{place, line.value.value_or("")});
                if (isNew) continue;
                // A key that is there three times counts twice, as each line after the first adds
                // one. TellWhatIsMissing looks for exactly one.
                countOfTwins_ += language == LocalizationManager::kEnglish;
                faults_.Refuse(place, fmt::format("'{}' is at {} already", key, first->second.place.ToString()));
            }
        }
        return table;
    }

    void Compare(Text language) {
        // Reading tells the faults of form even if the comparison below ends early.
        const Table table = Read(language);
        if (table.empty()) return;
        CheckNames(table);
        std::vector<std::pair<std::string_view, Place>> untranslated;
        for (const auto& [key, original] : english_) {
            const auto translated = table.find(key);
            // One language that has the key is enough. The view points into the English table,
            // which outlives this one.
            if (translated != table.end()) translated_.insert(key);
            if (translated == table.end()) untranslated.emplace_back(key, original.place);
            else if (IsStillEnglish(translated->second.value, original.value))
                faults_.Report(translated->second.place, "this is still the English text");
            else if (!original.value.empty() && PlacesIn(translated->second.value) != PlacesIn(original.value))
                faults_.Refuse(
                    translated->second.place,
                    {FaultKind::placesDiffer, key, fmt::format("'{}' has other {{0}} places than in English", key)});
        }
        bool isMisspelt = false;  // then it is the other that has no translation
        for (const auto& [key, entry] : table) {
            if (english_.contains(key)) continue;
            faults_.Report(entry.place, fmt::format("'{}' is not in English", key));
            isMisspelt = true;
        }
        // With an unknown key in the table nothing is said of missing ones, since the two are
        // probably the same text under two spellings.
        if (!isMisspelt) TellWhatIsUntranslated(untranslated, language);
    }

    // A name may be the same in both, and has capitals.
    static bool IsStillEnglish(std::string_view translated, std::string_view original) {
        constexpr int kWords = 3;
        const auto isUsual = [](std::string_view word) {
            return word.size() > 1 && std::ranges::all_of(word, [](unsigned char one) { return std::islower(one); });
        };
        // Two blanks make three words. Below that, only a full stop at the end or a word wholly in
        // small letters marks it as a sentence: "Place here" is told, "Dart Tower" is not.
        return translated == original && (original.ends_with('.') || std::ranges::count(original, ' ') + 1 >= kWords ||
                                          std::ranges::any_of(Split(original, ' '), isUsual));
    }

    // Of a block that nobody has translated one line tells.
    void TellWhatIsUntranslated(std::vector<std::pair<std::string_view, Place>> keys, Text language) {
        constexpr int kGap = 3;  // with a heading between them
        // The keys arrive in alphabetical order. Blocks can only be seen once they are sorted by
        // file and line.
        std::ranges::stable_sort(keys, {},
                                 [](const auto& key) { return std::pair(key.second.file.View(), key.second.line); });
        for (std::size_t first = 0, next; first < keys.size(); first = next) {
            const auto& [key, place] = keys[first];
            // The gap is measured from the line before, not from the first of the block: 10, 13
            // and 16 belong together although 16 is 6 away from 10. The next block starts where
            // this one breaks off, at least one further on.
            for (next = first + 1; next < keys.size(); ++next)
                if (keys[next].second.file != place.file || keys[next].second.line > keys[next - 1].second.line + kGap)
                    break;
            const std::string others =
                next == first + 1 ? " is" : fmt::format(" and others up to line {} are", keys[next - 1].second.line);
            faults_.Report(place, fmt::format("'{}'{} not in {}", key, others, language.View()));
        }
    }

    // Whoever copies a line writes his document last.
    std::vector<std::pair<std::string, CascadingItem*>> NamesByAge() const {
        std::vector<std::pair<std::string, CascadingItem*>> names(names_.begin(), names_.end());
        // Puts the older one first. Where neither is newer the order by key stays, so the reports
        // come out the same each time.
        std::ranges::stable_sort(names, [this](const auto& one, const auto& other) {
            return session_.project.IsNewer(*other.second, *one.second);
        });
        return names;
    }

    // Two towers or upgrades with one name: often a line was copied, and only its key changed.
    void CheckNames(const Table& table) {
        std::map<std::string_view, const Place*> places;
        for (const auto& [key, owner] : NamesByAge()) {
            const auto entry = table.find(key);
            if (entry == table.end()) continue;
            CheckLength(entry->second, owner->Is("Upgrade"));
            // The older owner takes the name, so the report lands on the younger one, which is
            // more likely the copy. The views and pointers stay valid because the table does not
            // change meanwhile.
            const auto [first, isNew] = places.emplace(entry->second.value, &entry->second.place);
            if (isNew) continue;
            // Kept for ReportOtherTowers, where a name that two of them bear does not tell which
            // one is meant.
            shared_.insert(entry->second.value);
            faults_.Report(entry->second.place,
                           fmt::format("'{}' is also the name at {}", entry->second.value, first->second->ToString()));
        }
    }

    // In the panel of the selected tower: its ribbon (hud/panels/parts.xml) and the buttons below (upgrades.xml).
    void CheckLength(const Entry& name, bool isUpgrade) {
        engine::TextLayout layout;
        // An upgrade's name is laid out in a box of 286 by 86, a tower's without wrapping in one
        // of 560 by 98. These sizes must follow the panel's documents when those change.
        if (isUpgrade)
            layout.Set(name.value, {.font = fonts_.FindFont("text"), .minSize = 36, .lineHeight = 0.95f}, {286, 86});
        else layout.Set(name.value, {.font = fonts_.FindFont("head"), .minSize = 44, .wrap = false}, {560, 98});
        if (layout.Overflows() && util::FirstLineThatIsNoUtf8(name.value) == 0)  // which has been told
            faults_.Refuse(name.place, fmt::format("'{}' is too long for the tower's panel: shorten it", name.value));
    }

    // A description that was copied along, and still tells of something else.
    void CheckDescriptions() {
        constexpr int kShort = 8;  // words: "Fires faster." is true of many
        std::map<std::string_view, std::vector<CascadingItem*>> byText;
        for (const auto& [key, owner] : NamesByAge()) {
            const auto entry = english_.find(key + " Description");
            if (entry == english_.end()) continue;
            const auto& [place, text] = entry->second;
            std::vector<CascadingItem*>& others = byText[text];
            const auto isTwin = [&, owner = owner](CascadingItem* other) {
                // Two upgrades on one path of the same document should differ however short their
                // texts are. For other pairs the text needs at least 8 blanks, so nine words:
                // "Fires faster." has one blank and passes.
                const bool isSamePath = owner->Is("Upgrade") && other->Is("Upgrade") &&
                                        &other->object.Document() == &owner->object.Document() &&
                                        other->Int("path") == owner->Int("path");
                return isSamePath || std::ranges::count(text, ' ') >= kShort;
            };
            if (const auto twin = std::ranges::find_if(others, isTwin); twin != others.end())
                faults_.Report(
                    place, fmt::format("'{}' has the same text: what is different here?", (*twin)->object.name.View()));
            // Added after the search, so that an owner never finds itself. As the older come
            // first, the twin that is named is the oldest that fits.
            others.push_back(owner);
            ReportOtherTowers(*owner, entry->second);
        }
    }

    // It may speak of one that its document speaks of, too.
    void ReportOtherTowers(const CascadingItem& owner, const Entry& description) {
        for (const CascadingItem* tower : session_.project.All("TowerDetails")) {
            const auto name = english_.find(tower->id.View());
            // The name is searched for as it stands in English, so a plural such as "Darts" counts
            // for "Dart" too.
            if (name == english_.end() || shared_.contains(name->second.value) ||
                description.value.find(name->second.value) == description.value.npos)
                continue;
            // The document is read only once a name was found in the text, which spares reading
            // files for the other towers.
            const std::string document =
                ReadText(fmt::format("{}/{}", session_.library.Folder(), OwnPlace(owner.place).file.View()));
            // The document is searched for the tower's id, not for its English name.
            if (document.find(tower->id.View()) == document.npos)
                faults_.Report(description.place,
                               fmt::format("this speaks of the {}: is it copied?", name->second.value));
        }
    }

    // ---- the keys that are asked for --------------------------------------------------------------------------------

    void Need(std::string_view key, const Place& place) {
        // A key goes into the list of missing ones at most once, with the first place that asked
        // for it. It counts as needed even if it is missing, which keeps it from being asked
        // again.
        if (!key.empty() && needed_.emplace(key).second && !english_.contains(key)) missing_.emplace_back(key, place);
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
        // Searching for "{0" without the closing brace lets "{0:N0}" pass. Here the fault belongs
        // to the text, and the message names the place that gives the value.
        if (text != english_.end() && !text->second.value.empty() && text->second.value.find("{0") == std::string::npos)
            faults_.Refuse(text->second.place, {FaultKind::placeMissing, key,
                                                fmt::format("'{}' gets a value at {}: write {{0}} where it belongs",
                                                            key, place.ToString())});
    }

    // Often it is there, and its key misspelt.
    void TellWhatIsMissing() {
        // One surplus line and one missing key are taken for a single slip: the line was copied
        // and kept its old key. Read has refused that line already.
        if (countOfTwins_ == 1 && missing_.size() == 1) return;  // the copied line should have had this key
        std::string_view told;                                   // a name, whose description is called after it
        for (const auto& [key, place] : missing_) {
            if (!told.empty() && key.starts_with(told)) continue;
            const auto isIt = [&](const auto& entry) {
                // A key that something asks for is right as it stands. Only one that nobody asks
                // for can be the misspelt form of the missing one.
                return !needed_.contains(entry.first) && IsSlip(entry.first, key);
            };
            const auto misspelt = std::ranges::find_if(english_, isIt);
            // If a translation has the same spelling, the table is believed and the asking
            // document is at fault. Otherwise the English line is.
            const bool isRight = misspelt != english_.end() && translated_.contains(misspelt->first);
            if (isRight) {  // all languages have it so
                faults_.Refuse(place, fmt::format("there is no text '{}': did you mean '{}'?", key, misspelt->first));
                // After a misspelt name its " Description" would be missing too. Keys that begin
                // with the name are skipped until another takes its place.
                told = key;
            } else if (misspelt == english_.end())
                faults_.Refuse(place, {FaultKind::unknownText, key, fmt::format("there is no English text '{}'", key)});
            else
                faults_.Refuse(misspelt->second.place,
                               fmt::format("'{}' is misspelt: {} asks for '{}'", misspelt->first, OwnLine(place), key));
        }
    }

    void Need(Text stem, std::initializer_list<const char*> endings, const Place& place) {
        // An empty ending asks for the stem itself. Blanks belong to the endings, so "
        // Description" and "Description" lead to different keys.
        for (const char* ending : endings) Need(stem + ending, place);
    }

    void NeedThoseOfTowers() {
        Project& project = session_.project;
        for (const CascadingItem* entry : project.All("TowerDetails")) {
            CascadingItem* tower = session_.Find("Tower", entry->id);
            // Details without a tower of that id ask for no texts.
            if (!tower) continue;
            Need(entry->id, {"", " Description"}, tower->place);
            names_.emplace(entry->id.View(), tower);
            if (entry->Is("HeroDetails")) Need(entry->id + " Short Description", tower->place);
        }
        for (CascadingItem* upgrade : project.All("Upgrade")) {
            // The levels of a hero are upgrades as well, but need only a description. They stay
            // out of the names that are compared and measured.
            const bool isLevel = upgrade->object.parent->GetComponentInImediateChildren("Hero");
            if (!isLevel) {
                Need(upgrade->object.name, upgrade->place);
                names_.emplace(upgrade->object.name.View(), upgrade);
            }
            Need(upgrade->object.name + " Description", upgrade->place);
            if (upgrade->String("confirmation") != "")
                Need(upgrade->String("confirmation"), {" Title", " Body"}, upgrade->place);
        }
        for (CascadingItem* item : project.Everything()) {
            if (item->Is("Ability") && item->String("displayName") != "Ability")  // one without a name is told
                Need(item->String("displayName"), {" Ability", " Ability Description"}, item->place);
            // The field is looked for in the type first, because these are items of all kinds and
            // not each has it.
            for (const char* field : {"buffLocsName", "buttonText"})
                if (item->type.FieldIndex(field) >= 0) Need(item->String(field), item->place);
        }
        // The priorities come from the built game. Without one they are not asked for, and the
        // keys from the documents are still there.
        if (!session_.game) return;
        for (TowerModel* tower : session_.game->towers) {
            for (const TargetType& priority : tower->targetTypes)
                Need(player::TargetTypeKey(priority.id), {kEnglishTexts});
        }
    }

    void NeedThoseOfTheRest() {
        Project& project = session_.project;
        for (const CascadingItem* power : project.All("Power"))
            Need(power->object.name, {"", " Description"}, power->place);
        // The id is the stem where there is one, and the object's name otherwise.
        for (const CascadingItem* item : project.All("Knowledge"))
            Need(item->id == "" ? item->object.name : item->id, {"", "Description"}, item->place);
        for (const CascadingItem* skin : project.All("HeroSkin"))
            Need(skin->id, {"SkinName", "SkinDescription"}, skin->place);
        // Number 7 asks for "Achievement 7 Name" and "Achievement 7 Description".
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
                    // The value of any attribute may be a piece of a key that the code puts
                    // together, so all are kept for MayBeUsed, not only the four above.
                    for (const auto& attribute : node.attributes) mentioned_.insert(attribute.value);
                });
            }
        }
    }

    // Challenges and events. Their names are English, and stand in the keys.
    void NeedThoseOfTheSettings() {
        // Faults found while expanding the settings end up here and are dropped, so that they do
        // not appear among those of the texts.
        engine::xml::Faults notOurs;
        ForEachElement(session_.library.Expand(kSettingsFile, notOurs), [&](const Node& node) {
            if (node.Find("name")) Need(player::EventNameKey(node.Get("name")), node.place);
        });
    }

    // The sources beside the content, if they are there: keys that are written out where they are looked up.
    void NeedThoseOfTheCode() {
        // The answer is kept because ReportUnused has nothing to go by without the sources.
        hasSources_ = ForEachSource(session_, [this](Text file, std::string_view source) {
            int number = 0;
            for (std::string_view line : Split(source, '\n')) {
                const Place place{file, ++number};
                ReadLiterals(line, place);
                // A statement may go on in the next lines, so some checks get the source from this
                // line to its end. The subtraction relies on Split giving views into the source
                // itself, not copies.
                const std::string_view fromThereOn = source.substr(line.data() - source.data());
                NeedThoseOfAPopup(line, fromThereOn, place);
                NeedThoseOfARequest(line, fromThereOn, place);
                CheckLiterals(line, fromThereOn, place);
                CheckJoinedText(line, place);
            }
        });
    }

    void ReadLiterals(std::string_view line, const Place& place) {
        const std::vector<std::string_view> pieces = Split(line, '"');  // every second one is a literal
        // GetText("A", "B") splits into GetText( and A and a comma and B and the closing bracket,
        // so literals have odd numbers. The bound leaves out a last piece that no quote closes.
        for (std::size_t i = 1; i + 1 < pieces.size(); i += 2) {
            mentioned_.emplace(pieces[i].substr(0, pieces[i].find('\\')));  // as far as it is written out
            // In GetText("MD " + id) a plus follows the literal, so "MD " is only a piece of a
            // key. It is mentioned, but not asked for.
            const bool isWholeArgument = pieces[i + 1].starts_with(')') || pieces[i + 1].starts_with(',');
            for (const char* call :
                 {"GetText(", ".Format(", "->Format(", "SetKey(", ".helperMsg = ", ".helperMsgBanned = "})
                if (isWholeArgument && pieces[i - 1].ends_with(call)) {
                    // Format("A", count) hands over a value and its text needs a place for it.
                    // Format("A") hands over none, and its text is treated as plain.
                    if (std::string_view(call).ends_with("Format(") && pieces[i + 1].starts_with(','))
                        NeedWithPlace(pieces[i], place);
                    else NeedPlain(pieces[i], place);
                }
        }
    }

    // Those of a match are called "ft_…" (the first time) and "et_…" (every time), and their keys follow from that
    // unless the statement names a title.
    void NeedThoseOfAPopup(std::string_view line, std::string_view fromThereOn, const Place& place) {
        // A search without result gives the largest number, so a missing title never comes before
        // the semicolon and the line is looked at.
        if (line.find("t_") == line.npos || fromThereOn.find(".title = ") < fromThereOn.find(';')) return;
        const std::vector<std::string_view> pieces = Split(line, '"');
        for (std::size_t i = 1; i + 1 < pieces.size(); i += 2) {
            const std::string_view name = pieces[i];
            const bool isKey = name.ends_with("title") || name.ends_with("description");
            // "ft_jar" asks for "ft_jartitle" and "ft_jardescription". A literal that already ends
            // so is a whole key and gets nothing added.
            if (!isKey && (name.starts_with("ft_") || name.starts_with("et_")))
                Need(name, {"title", "description"}, place);
        }
    }

    // Its first arguments are keys, and may go on in the next line: a heading, the text below it, and the button.
    void NeedThoseOfARequest(std::string_view line, std::string_view fromThereOn, const Place& place) {
        // A search that fails gives the largest number, so the smaller of the two is the call that
        // comes first, or none if both fail.
        const std::size_t call = std::min(line.find("Question(\""), line.find("Notice(\""));
        if (call == line.npos) return;
        const std::vector<std::string_view> pieces = Split(fromThereOn.substr(call), '"');
        std::string shown[3];
        // Goes on as long as nothing but a comma stands between two literals, and stops at the
        // first other argument. Literals 1, 3 and 5 land in shown at 0, 1 and 2.
        for (std::size_t i = 1; i + 1 < pieces.size() && (i == 1 || Trim(pieces[i - 1]) == ","); i += 2) {
            NeedPlain(pieces[i], place);
            const auto text = english_.find(pieces[i]);
            if (i < 6 && text != english_.end()) shown[i / 2] = text->second.value;
        }
        const auto isSentence = [](std::string_view text) { return text.ends_with('.') || text.ends_with('?'); };
        // Judged by the English texts and not by the keys: a first text that ends as a sentence,
        // before one that does not, means the two were swapped.
        if (isSentence(shown[0]) && !shown[1].empty() && !isSentence(shown[1]))
            faults_.Refuse(place, fmt::format("first comes the heading '{}', then the text '{}'", shown[1], shown[0]));
        if (shown[2] == "No" || shown[2] == "Cancel")
            faults_.Refuse(place, fmt::format("'{}' is the button that does it: another says 'Cancel'", shown[2]));
    }

    // What is shown as it stands must come from the tables.
    void CheckLiterals(std::string_view line, std::string_view fromThereOn, const Place& place) {
        const auto refuse = [&](std::string_view before, std::string_view text) {
            const bool isShown = before.ends_with("SetText(") || before.ends_with(".title = ") ||
                                 before.ends_with(".body = ") || before.ends_with("String = ");
            const auto isLetter = [](unsigned char letter) { return std::isalpha(letter); };
            // One letter is let through, so "x" or "5" may be written directly.
            if (isShown && std::ranges::count_if(text, isLetter) > 1)
                faults_.Refuse(place,
                               fmt::format("players of all languages would read '{0}': write GetText(\"{0}\")", text));
        };
        constexpr std::string_view kPopup = "ShowPopup(";
        const std::size_t popup = line.find(kPopup);
        if (popup == line.npos && line.find("SetText(\"") == line.npos) return;
        std::string_view code = line;
        if (popup != line.npos) {
            // The line and the longer view begin at the same character, so the position found in
            // one holds for the other. The call may then run over several lines, up to its
            // semicolon.
            code = fromThereOn.substr(popup + kPopup.size());
            if (!Trim(code).starts_with("{.")) return;
            code = code.substr(0, code.find(';'));
        }
        const std::vector<std::string_view> pieces = Split(code, '"');
        for (std::size_t i = 1; i + 1 < pieces.size(); i += 2) refuse(pieces[i - 1], pieces[i]);
    }

    // "SetText(std::to_string(count) + " jars left")", but not "SetText(GetText("MD " + id))".
    void CheckJoinedText(std::string_view line, const Place& place) {
        constexpr std::string_view kCall = "SetText(";
        constexpr int kWord = 3;  // letters: not an "x" or "MB"
        const std::size_t call = line.find(kCall);
        if (call == line.npos) return;
        const std::vector<std::string_view> pieces = Split(line.substr(call + kCall.size()), '"');
        std::ptrdiff_t depth = 0;
        for (std::size_t i = 1; i + 1 < pieces.size(); i += 2) {
            // Counts the brackets open since the call. Before " jars left" the one of to_string is
            // closed again, which gives 0, so the words go straight to the screen. Before "MD "
            // the one of GetText is open, which gives 1, and the piece belongs to a key.
            depth += std::ranges::count(pieces[i - 1], '(') - std::ranges::count(pieces[i - 1], ')');
            const bool isJoined = Trim(pieces[i - 1]).ends_with('+') || Trim(pieces[i + 1]).starts_with('+');
            const auto isLetter = [](unsigned char letter) { return std::isalpha(letter); };
            // Ends with the first such literal, so a line gets one fault of this kind at most.
            if (depth == 0 && isJoined && std::ranges::count_if(pieces[i], isLetter) >= kWord)
                return faults_.Refuse(place, fmt::format("players of all languages would read '{}': write "
                                                         "Context().texts.Format(KEY, VALUE), and {{0}} into its text",
                                                         Trim(pieces[i])));
        }
    }

    // The code puts keys together, so one that begins or ends with something that it mentions may be in use.
    bool MayBeUsed(std::string_view key) const {
        constexpr std::size_t kShortestPiece = 3;
        // Tries beginnings and ends from 3 letters up to the whole key. With "MD " mentioned, "MD
        // Lava" may be in use. A key shorter than 3 is compared as a whole.
        for (std::size_t length = std::min(kShortestPiece, key.size()); length <= key.size(); ++length) {
            if (mentioned_.contains(key.substr(0, length))) return true;
            // If this ending counted, one mention of it would make each description look used, and
            // none could be reported.
            if (key.substr(key.size() - length) != " Description" &&
                mentioned_.contains(key.substr(key.size() - length)))
                return true;
        }
        return needed_.contains(key);
    }

    void ReportUnused() {
        // Without the sources nothing is told, since keys that only the code asks for would all
        // look unused.
        for (const auto& [key, entry] : english_)
            if (hasSources_ && !MayBeUsed(key)) faults_.Report(entry.place, fmt::format("nothing asks for '{}'", key));
    }

    Session& session_;
    Faults& faults_;
    engine::Assets fonts_;
    Table english_;
    std::set<std::string_view> translated_;
    // These own their strings, because many keys are put together on the spot and the text of a
    // source need not outlive its visit.
    std::set<std::string, std::less<>> needed_, mentioned_, shared_;  // by two towers or upgrades, as their name
    // The items are only pointed to. If two items share a key, the first one entered stays its
    // owner.
    std::map<std::string, CascadingItem*> names_;                     // of towers and upgrades, and whose they are
    // In the order of asking, which puts a name before its description, as TellWhatIsMissing
    // expects.
    std::vector<std::pair<std::string, Place>> missing_;
    int countOfTwins_ = 0;  // keys that are there twice in English
    bool hasSources_ = false;
};

}  // namespace

void CheckTexts(Session& session) { TextCheck(session).Run(); }

}  // namespace designer

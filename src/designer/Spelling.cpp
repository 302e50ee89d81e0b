#include "designer/Spelling.h"

#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <vector>

#include "authoring/cascade/ComponentClass.h"
#include "designer/Session.h"
#include "designer/Sources.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Making.h"
#include "engine/xml/FaultKinds.h"
#include "player/texts/LocalizationManager.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

using engine::xml::Node;

std::string Ask(std::string_view name) { return name.empty() ? "" : fmt::format(": did you mean '{}'?", name); }

// Letters to add, drop, replace or swap with their neighbour.
int Slips(std::string_view a, std::string_view b) {
    std::vector<int> previous(b.size() + 1), before, row(b.size() + 1);
    for (std::size_t j = 0; j <= b.size(); ++j) previous[j] = static_cast<int>(j);
    for (std::size_t i = 1; i <= a.size(); ++i) {
        row[0] = static_cast<int>(i);
        for (std::size_t j = 1; j <= b.size(); ++j) {
            row[j] = std::min({previous[j] + 1, row[j - 1] + 1, previous[j - 1] + (a[i - 1] != b[j - 1])});
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                row[j] = std::min(row[j], before[j - 2] + 1);
        }
        before = std::exchange(previous, row);
    }
    return previous.back();
}

constexpr int kSure = 3;  // counts for a name that exists, however seldom it is written

int MostSlips(std::size_t length) { return length < 7 ? 1 : 2; }

struct Guess {
    std::string_view name;
    int slips = 99;
};

// A slip seldom hits the first letter.
bool BeginAlike(std::string_view a, std::string_view b) {
    return !a.empty() &&
           std::tolower(static_cast<unsigned char>(a[0])) == std::tolower(static_cast<unsigned char>(b[0]));
}

// "Rank 6" is no slip for "Rank 5", nor a word for itself. But a blank is one.
bool DifferOnlyInDigits(std::string_view a, std::string_view b) {
    const auto withoutDigits = [](std::string_view text) {
        std::string letters(text);
        std::erase_if(letters, [](char letter) { return letter == ' ' || (letter >= '0' && letter <= '9'); });
        return letters;
    };
    constexpr const char* kDigits = "0123456789";
    const bool haveDigits = a.find_first_of(kDigits) != a.npos || b.find_first_of(kDigits) != b.npos;
    return (haveDigits || a == b) && withoutDigits(a) == withoutDigits(b);
}

// Of equally near names the one that is written most.
Guess Nearest(std::string_view word, const std::map<std::string, int, std::less<>>& names, bool mayBeCutShort) {
    constexpr std::size_t kShortest = 3;
    Guess best{.slips = MostSlips(word.size()) + 1};
    if (word.size() < kShortest) return {};
    const auto own = names.find(word);
    int most = own == names.end() ? 0 : own->second - 1;
    for (const auto& [name, count] : names) {
        const int difference = std::abs(static_cast<int>(name.size()) - static_cast<int>(word.size()));
        if (difference > best.slips || !BeginAlike(name, word) || DifferOnlyInDigits(name, word)) continue;
        const int slips = mayBeCutShort && name.starts_with(word) ? 1 : Slips(word, name);
        if (slips > MostSlips(word.size()) || slips > best.slips || (slips == best.slips && count <= most)) continue;
        best = {name, slips};
        most = count;
    }
    return best.name.empty() ? Guess() : best;
}

// A part that family.xml expects of the sheet of each family, as "hat-2".
std::string AdviseOnPart(std::string_view word) {
    constexpr const char* kTemplates[] = {"Base", "First", "Second", "Major"};
    const std::size_t dash = word.find('-');
    const std::string_view place = word.substr(0, dash);
    const auto tier = dash == word.npos ? std::nullopt : util::ParseNumber<int>(word.substr(dash + 1));
    const bool isPlace = place == "tool" || place == "hat" || place == "back";
    if (!isPlace || !tier || *tier < 0 || *tier >= std::ssize(kTemplates)) return "";
    return fmt::format(": the sheet needs a <{} on=\"{}\">", kTemplates[*tier], place);
}

bool IsSameBut(std::string_view a, std::string_view b) {
    return std::ranges::equal(
        a, b, {}, [](char letter) { return std::tolower(static_cast<unsigned char>(letter)); },
        [](char letter) { return std::tolower(static_cast<unsigned char>(letter)); });
}

// What other kits call it.
constexpr std::pair<std::string_view, std::string_view> kHabits[] = {
    {"visible", "active=\"false\""},
    {"hidden", "active=\"false\""},
    {"width", "box=\"w400 h150\""},
    {"height", "box=\"w400 h150\""},
    {"x", "box=\"l60 t300\""},
    {"y", "box=\"l60 t300\""},
    {"margin", "box=\"l20 r20 t10 b10\""},
    {"id", "name="},
    {"image", "sprite="},
    {"src", "sprite="},
    {"spacing", "gap="},
    {"onClick", "click="},
    {"font-size", "size="},
    {"maxLength", "limit="},
};

// "button-gold" and others for "button-blue", and "face-hero" for "hero".
std::string ListKin(std::string_view word, const std::map<std::string, int, std::less<>>& known) {
    constexpr int kMost = 6;
    constexpr std::size_t kShortest = 4;
    const std::size_t dash = word.rfind('-');
    const std::string_view stem = word.substr(0, dash == word.npos ? dash : dash + 1);
    std::string kin;
    int count = 0;
    for (const auto& [name, uses] : known)
        if (stem.size() >= kShortest && name.find('/') == name.npos && name.find(stem) != name.npos && ++count <= kMost)
            kin += fmt::format("{}'{}'", kin.empty() ? "" : ", ", name);
    return kin.empty() ? "" : fmt::format(": there are {}{}", kin, count > kMost ? " and others" : "");
}

std::string AdviseOnChoice(std::string_view word, std::string_view choices) {
    std::map<std::string, int, std::less<>> names;
    for (const std::string_view choice : util::Split(choices, ',')) names.emplace(util::Trim(choice), 1);
    return Ask(Nearest(word, names, false).name);
}

std::string StyleKey(std::string_view name) { return fmt::format("style {}", name); }

// Those that a component of the engine or the game has.
void AddFieldsOf(std::string_view className, std::map<std::string, int, std::less<>>& names) {
    const engine::ComponentClass* type = engine::ComponentClass::Find(className);
    if (!type || !type->make) return;
    engine::Fields fields;
    std::unique_ptr<engine::Component> component;
    try {
        component = engine::MakeComponent(*type);
    } catch (const std::runtime_error&) { return; }  // which its document tells
    component->Describe(fields);
    for (const engine::Fields::Field& field : fields.fields) names[std::string(field.Name())] += kSure;
}

// It, and the pieces of a list.
void AddWords(const std::string& value, std::map<std::string, int, std::less<>>& words) {
    if (value.find('=') != value.npos) return;  // a condition
    ++words[value];
    for (const char separator : {' ', ','})
        for (const std::string_view word : util::Split(value, separator))
            if (word.size() < value.size()) ++words[std::string(word)];
}

// "../src/app" of "../src/app/menus/DiaryScreen.cpp".
std::string_view LayerOf(std::string_view file) {
    const std::size_t layer = file.find("src/") + 4;
    return file.substr(0, file.find('/', layer));
}

}  // namespace

bool IsSlip(std::string_view word, std::string_view name) {
    constexpr std::size_t kShortest = 4;
    return name.size() >= kShortest && BeginAlike(word, name) && !DifferOnlyInDigits(word, name) &&
           Slips(word, name) == 1;
}

Spelling::Spelling(Session& session) {
    ReadDocuments(session);
    for (const authoring::ComponentClass* type : authoring::ComponentClass::All()) {
        elements_[std::string(type->name)] += kSure;
        for (const authoring::Field& field : type->fields)
            fields_[std::string(type->name)][std::string(field.name)] += kSure;
    }
    ForEachSource(session, [&](Text file, std::string_view source) {
        const auto collect = [&](std::string_view call, auto read) {
            for (std::size_t at = 0; (at = source.find(call, at)) != source.npos;) {
                at += call.size();
                read(std::string(source.substr(at, source.find_first_of(",)", at) - at)));
            }
        };
        collect(" COMPONENT(", [&](const std::string& name) { declared_.insert(name); });
        ReadMembers(source);
        collect("DEFINE_COMPONENT(", [&](const std::string& name) {
            defined_.emplace(name, file);
            if (engine::ComponentClass::Find(name)) layers_.emplace(LayerOf(file));
        });
    });
    for (const std::string& name : declared_) elements_[name] += kSure;
    for (const baker::Drawing& drawing : session.pictures.Drawings())
        words_[drawing.name] = pictures_[drawing.name] = kSure;
    for (const auto& [name, value] : session.pictures.Art().palette)
        palette_.emplace(name, engine::Color::FromHex(value).value_or(engine::Color()));
    for (const std::string& sound : session.pictures.Sounds()) words_[sound] = sounds_[sound] = kSure;
    for (const CascadingItem* tower : session.project.All("Tower"))
        if (IsBaseTower(*tower)) towers_[std::string(tower->object.name)] = kSure;
    using player::LocalizationManager;
    for (const std::string& file :
         LocalizationManager::FilesOf(session.library.Folder(), LocalizationManager::kEnglish)) {
        const std::string table = util::ReadText(file);
        for (const auto& line : LocalizationManager::ReadLines(table, true)) {
            textKeys_[line.key] += kSure;
            if (line.value) keysOf_.emplace(*line.value, line.key);
        }
    }
}

void Spelling::ReadDocuments(Session& session) {
    engine::xml::Faults toldAlready;
    std::vector<std::string> files = session.library.List("");
    std::ranges::copy(session.library.List("", ".svg"), std::back_inserter(files));
    for (const std::string& file : files) {
        words_[std::filesystem::path(file).stem()] += kSure;  // of a screen, a map
        files_.insert(file);
        const Node document =
            engine::xml::Parse(util::ReadText(session.library.Folder() + '/' + file), file, toldAlready);
        // Whoever includes any other document gets a second one of all that it holds.
        const bool onlyDefines = std::ranges::all_of(document.children, [](const Node& node) {
            return node.name == "template" || node.name == "include" || node.name == "style" || node.name == "states";
        });
        ForEachElement(document, [&](const Node& node) {
            const std::string here = fmt::format("{} {}", node.place.ToString(), ClassIn(node.name));
            written_.insert(here);
            if (node.children.empty() && !node.name.View().starts_with("with.")) bare_.insert(here);
            if (node.name == "template" && file.starts_with("ui/") && !node.children.empty())
                madeBy_.emplace(node.children.front().name, node.Get("name"));
            if (node.name == "template" && std::filesystem::path(file).parent_path() == "ui")
                for (const auto& parameter : node.attributes)
                    takenBy_[std::string(parameter.name)].emplace(node.Get("name"));
            if (node.name == "include") {
                const std::string beside = std::filesystem::path(file).parent_path() / node.Get("file");
                users_[std::ranges::count(files, beside) ? beside : std::string(node.Get("file"))].push_back(file);
            }
            if (node.name == "style" && onlyDefines) templates_[StyleKey(node.Get("name"))].push_back(file);
            if (node.name == "template") {
                ++ownTemplates_[file][std::string(ClassIn(node.Get("name")))];
                if (onlyDefines) templates_[std::string(ClassIn(node.Get("name")))].push_back(file);
                if (node.Get("name").starts_with("with.")) withTemplates_.emplace(ClassIn(node.Get("name")));
            }
            ++elements_[std::string(ClassIn(node.name == "template" ? node.Get("name") : node.name.View()))];
            for (const auto& [name, value] : node.attributes) {
                ++fields_[std::string(ClassIn(node.name))][std::string(name.View())];
                AddWords(value, words_);
                if (name == "colour" && !file.starts_with("display/") && !file.starts_with("art/")) ++colours_[value];
                AddWords(value, wordsOf_[file]);
                const bool isVariable = name == "id" && node.name.View().ends_with("Variable");
                if (isVariable) ++variables_[value];
                else if (name == "name" || name == "id") ++namesOf_[file][value];
            }
        });
    }
}

// As "Weak<Label> title, body_;".
void Spelling::ReadMembers(std::string_view source) {
    constexpr std::string_view kClass = "    COMPONENT(", kMember = "    Weak<";
    std::string_view owner;
    for (const std::string_view line : util::Split(source, '\n')) {
        if (line.starts_with(kClass)) owner = line.substr(kClass.size(), line.find(',') - kClass.size());
        if (line.starts_with("};")) owner = {};
        if (owner.empty() || !line.starts_with(kMember) || line.find('>') == line.npos) continue;
        const std::string_view type = line.substr(kMember.size(), line.find('>') - kMember.size());
        for (std::string_view name : util::Split(line.substr(line.find('>') + 1), ',')) {
            name = util::Trim(name.substr(0, name.find(';')));
            if (name.ends_with('_')) name.remove_suffix(1);
            wanted_.emplace(fmt::format("{}.{}", owner, name), type.substr(type.rfind(':') + 1));
        }
    }
}

// Popup looks below itself for 'title', and finds none.
std::string Spelling::AdviseOnMissingObject(const Fault& fault, std::string_view place) const {
    const std::string_view owner = std::string_view(fault.owner).substr(0, fault.owner.find('.'));
    const std::string_view file = place.substr(0, place.rfind(':'));
    const std::string here = fmt::format("{} {}", place, owner);
    if (bare_.contains(here)) {
        const auto made = madeBy_.find(owner);
        return made == madeBy_.end() ? fmt::format(": write <with.{}/>", owner)
                                     : fmt::format(": write <{}>", made->second);
    }
    if (const std::string_view near = NearestName(fault.word, file); !near.empty()) return Ask(near);
    const auto names = namesOf_.find(file);
    if (names != namesOf_.end() && names->second.contains(fault.word))
        return ": it stands elsewhere in this document, so move it or the class";
    return written_.contains(here) ? fmt::format(": give one this name, or write {}=\"ITS NAME\"", fault.word)
                                   : ": give one this name";
}

std::string Spelling::AdviseOnCode(std::string_view file) const {
    const std::string_view shown = file.substr(file.find("src/"));
    if (!file.ends_with(".cpp")) return fmt::format(": nothing compiles {}, as it does not end in .cpp", shown);
    if (!layers_.empty() && !layers_.contains(LayerOf(file)))
        return fmt::format(": nothing compiles {}: move it into src/app/", shown);
    return ": it is newer than this program, so build 'content' anew";
}

std::string Spelling::AdviseOnClass(std::string_view member) const {
    const auto wanted = wanted_.find(member);
    return wanted == wanted_.end() ? "" : fmt::format(": it has to be or have a {}", wanted->second);
}

// Some write the text itself where its key belongs.
std::string Spelling::AdviseOnKey(std::string_view key) const {
    if (key.starts_with('$')) return fmt::format(": write $({})", key.substr(1));
    const auto found = keysOf_.find(key);
    return found == keysOf_.end() ? Ask(Nearest(key, textKeys_, false).name)
                                  : fmt::format(": it is the text of '{}', so write that", found->second);
}

// "UiScreen.CloseAndTransitionTo(HomeScreen)" for a screen.
std::string_view Spelling::CallWith(std::string_view argument) const {
    const bool isCall = argument.ends_with(')');  // which only lacks its class
    const std::string end = isCall ? fmt::format(".{}", argument) : fmt::format("({})", argument);
    std::string_view most;
    for (const auto& [word, count] : words_)
        if (word.ends_with(end) && word.find('.') < word.find('(') &&
            (most.empty() || count > words_.find(most)->second))
            most = word;
    return most;
}

// The class of which documents mostly call it.
std::string_view Spelling::OwnerOf(std::string_view operation) const {
    std::map<std::string_view, int> owners;
    for (const auto& [word, count] : words_) {
        const std::size_t dot = word.find('.');
        const std::string_view owner = std::string_view(word).substr(0, dot);
        if (dot != word.npos && word.substr(dot + 1, word.find('(') - dot - 1) == operation &&
            engine::ComponentClass::Find(owner))
            owners[owner] += count;
    }
    const auto most = std::ranges::max_element(owners, {}, [](const auto& owner) { return owner.second; });
    return most == owners.end() ? "" : most->first;
}

// Of equally near words one of the same document.
std::string_view Spelling::NearestWord(std::string_view word, std::string_view file) const {
    const Guess any = Nearest(word, words_, true);
    const auto own = wordsOf_.find(file);
    const Guess near = own == wordsOf_.end() ? Guess() : Nearest(word, own->second, true);
    return near.slips <= any.slips ? near.name : any.name;
}

// What a path like "Harpoon/Damage" or "#charge" looks for in its own document, and does not find there.
std::string_view Spelling::NearestName(std::string_view path, std::string_view file) const {
    const auto names = namesOf_.find(file);
    if (names == namesOf_.end()) return "";
    for (std::string_view part : util::Split(path, '/')) {
        if (part.starts_with('#')) part.remove_prefix(1);
        if (names->second.contains(part) || authoring::ComponentClass::Find(part)) continue;
        for (const auto& [name, count] : names->second)
            if (IsSlip(part, name)) return name;
    }
    return "";
}

std::string Spelling::AdviseOnField(std::string_view word, std::string_view owner) const {
    const auto known = fields_.find(owner);
    Names names = known == fields_.end() ? Names() : known->second;
    AddFieldsOf(owner, names);
    const std::string_view near = Nearest(word, names, false).name;
    if (near.empty() && word == "click") return ": put this into a Button, which has one";
    if (word == "sprite") return ": put an <Image sprite=…/> into it";
    for (const auto& [habit, right] : kHabits) {
        const std::string_view field = right.substr(0, right.find('='));
        const bool isOfObject = field == "active" || field == "box" || field == "name";
        if (habit == word && (isOfObject || names.contains(field))) return fmt::format(": write {}", right);
    }
    const auto templates = takenBy_.find(word);
    const bool isOfOne = near.empty() && templates != takenBy_.end() && templates->second.size() == 1;
    if (isOfOne) return fmt::format(": <{}> has it", *templates->second.begin());
    const authoring::ComponentClass* type = authoring::ComponentClass::Find(owner);
    if (!near.empty() || !type) return Ask(near);
    if (word == "range" && type->IsA("SupportBehavior")) return ": it reaches as far as its tower";
    // Where most others have it, as <Weapon rate="1">.
    std::string_view element = "Button";
    int most = 0;
    for (const auto& [name, attributes] : fields_)
        if (const auto found = attributes.find(word); found != attributes.end() && found->second > most)
            most = found->second, element = name;
    return most > 0 ? fmt::format(": it belongs to <{}{}>", withTemplates_.contains(element) ? "with." : "", element)
                    : "";
}

// The one that lies nearest, if it is of the same kind; all screens may use those of ui/.
std::string_view Spelling::DocumentWithTemplate(std::string_view name, std::string_view user) const {
    std::string_view nearest;
    std::ptrdiff_t longest = 0;
    const auto known = templates_.find(name);
    if (known == templates_.end()) return nearest;
    for (const std::string_view document : known->second) {
        const std::ptrdiff_t shared = std::ranges::mismatch(document, user).in1 - document.begin();
        const bool isOfKind = document.starts_with(user.substr(0, user.find('/'))) || document.starts_with("ui/");
        if (!isOfKind || (!nearest.empty() && shared <= longest)) continue;
        nearest = document;
        longest = shared;
    }
    // Better the one by which most others get it, as ui/common.xml.
    const auto countOfUsers = [this](std::string_view document) {
        const auto users = users_.find(document);
        return users == users_.end() ? 0 : users->second.size();
    };
    if (const auto users = users_.find(nearest); users != users_.end())
        for (const std::string_view document : users->second)
            if (document.starts_with("ui/") && countOfUsers(document) > countOfUsers(nearest)) nearest = document;
    return nearest;
}

// Often it lacks its folder, or has it twice because a template puts it before the name.
std::string Spelling::AdviseOnAsset(std::string_view word, const Names& known) const {
    constexpr std::size_t kShortest = 3;
    // 'card.png', 'Icons/pencil'
    for (const std::string_view plain : {word.substr(0, word.rfind('.')), word.substr(word.rfind('/') + 1)})
        if (plain.size() < word.size() && known.contains(plain)) return Ask(plain);
    std::string meant;
    for (const auto& [name, count] : known) {
        const std::string_view folder = std::string_view(name).substr(0, name.rfind('/') + 1);
        if (!folder.empty() && word == std::string(folder) + name)
            return fmt::format(": write only '{}', since '{}' is put before it", name.substr(folder.size()), folder);
        if (IsSameBut(word, name)) return Ask(name);
        const std::string_view last = std::string_view(name).substr(folder.size());
        const bool isInFolder = word.size() > folder.size() + kShortest && word.starts_with(folder) && !folder.empty();
        if (IsSameBut(word, last) || (isInFolder && last.ends_with(word.substr(folder.size()))))
            meant += fmt::format("{}'{}'", meant.empty() ? "" : " or ", name);
    }
    if (!meant.empty()) return fmt::format(": did you mean {}?", meant);
    const std::string_view near = Nearest(word, known, true).name;
    return near.empty() ? ListKin(word, known) : Ask(near);
}

std::string Spelling::AdviseOnTower(std::string_view word) const {
    const std::string_view tower = word.substr(0, word.find('-'));
    if (towers_.contains(tower))
        return fmt::format(": a state is called like '{}-302', with up to five tiers on one path and two on another",
                           tower);
    return Ask(Nearest(tower, towers_, false).name);
}

// 'umber 50' lacks a sign; for '#ff0000' or 'red' it is the nearest of those that screens use.
std::string Spelling::AdviseOnColour(std::string_view word) const {
    constexpr std::pair<std::string_view, std::string_view> kUsual[] = {
        {"red", "#f00"},    {"green", "#0c0"}, {"blue", "#00f"},  {"yellow", "#ff0"}, {"orange", "#f80"},
        {"purple", "#808"}, {"black", "#000"}, {"brown", "#630"}, {"grey", "#888"},   {"gray", "#888"},
    };
    const std::string_view name = word.substr(0, word.find(' '));
    if (palette_.contains(name)) return Ask(fmt::format("{}%", word));
    const auto usual = std::ranges::find(kUsual, name, [](const auto& one) { return one.first; });
    const auto wanted = engine::Color::FromHex(usual == std::end(kUsual) ? name : usual->second);
    if (!wanted) {
        const std::string_view near = Nearest(word, colours_, false).name;
        return near.empty() ? ": art/kit/palette.css has the colours" : Ask(near);
    }
    std::string_view nearest;
    float least = 4;
    for (const auto& [used, count] : colours_) {
        const auto colour = palette_.find(used);
        if (colour == palette_.end()) continue;
        const float r = colour->second.r - wanted->r, g = colour->second.g - wanted->g,
                    b = colour->second.b - wanted->b;
        const float distance = r * r + g * g + b * b;
        if (distance >= least) continue;
        least = distance;
        nearest = used;
    }
    return Ask(nearest);
}

std::string Spelling::AdviseOnVariable(std::string_view word) const {
    const std::size_t digits = word.find_last_not_of("0123456789") + 1;
    if (digits < word.size() && variables_.contains(word.substr(0, digits)))
        return Ask(fmt::format("{}*{}", word.substr(0, digits), word.substr(digits)));
    return Ask(Nearest(word, variables_, false).name);
}

// Of an edit.
std::string Spelling::AdviseOnSelector(std::string_view word, std::string_view file) const {
    if (authoring::ComponentClass::Find(word)) return fmt::format(": <with.{}/> adds one", word);
    if (const std::string_view name = NearestName(word, file); !name.empty()) return Ask(name);
    if (word.starts_with('#')) return AdviseOnVariable(word.substr(1));
    const auto names = namesOf_.find(file);
    return names == namesOf_.end() ? "" : Ask(Nearest(word, names->second, false).name);
}

// Its folder may be missing, or given as seen from elsewhere.
std::string Spelling::AdviseOnFile(std::string_view word) const {
    if (word.empty()) return ": write <include file=\"ui/common.xml\"/>";
    for (std::string_view rest = word; rest.find('/') != rest.npos; rest.remove_prefix(rest.find('/') + 1))
        if (rest != word && files_.contains(rest)) return Ask(rest);
    const std::string_view name = word.substr(word.rfind('/') + 1);
    for (const auto& [file, users] : users_)
        if (file != word && files_.contains(file) && std::string_view(file).substr(file.rfind('/') + 1) == name)
            return Ask(file);
    return "";
}

bool Spelling::Includes(std::string_view user, std::string_view document, int steps) const {
    const auto users = users_.find(document);
    return users != users_.end() && std::ranges::any_of(users->second, [&](const std::string& other) {
               return other == user || (steps > 1 && Includes(user, other, steps - 1));
           });
}

// Of the word's own class, or any name that is like it.
std::string Spelling::AdviseOnComponent(std::string_view word, std::string_view owner, std::string_view file) const {
    const authoring::ComponentClass *type = authoring::ComponentClass::Find(word),
                                    *wanted = authoring::ComponentClass::Find(owner);
    if (type && wanted && type->IsA(*wanted)) return fmt::format(": <with.{}/> adds one", word);
    if (!wanted) return AdviseOnName(word, file);
    return Ask(NearestName(word, file));
}

std::string Spelling::AdviseOnName(std::string_view word, std::string_view file) const {
    if (const std::string_view name = NearestName(word, file); !name.empty()) return Ask(name);
    return word.starts_with('#') ? "" : Ask(NearestWord(word, file));
}

// "UiScreen.Close(HomeScreen)"
std::string Spelling::AdviseOnAction(std::string_view word, std::string_view file) const {
    const std::size_t dot = word.substr(0, word.find('(')).find('.');
    if (dot == word.npos) return Ask(CallWith(word));
    const std::string_view className = word.substr(0, dot), operation = word.substr(dot + 1);
    if (engine::ComponentClass::Find(className)) return AdviseOnName(word, file);
    const std::string_view near = Nearest(className, elements_, false).name;
    const std::string_view owner = OwnerOf(operation.substr(0, operation.find('(')));
    return near.empty() && !owner.empty() ? fmt::format(": {} has this operation", owner) : Ask(near);
}

std::string Spelling::AdviseOnElement(std::string_view word, std::string_view file) const {
    if (declared_.contains(word))
        return defined_.contains(word) ? AdviseOnCode(defined_.find(word)->second)
                                       : fmt::format(": its .cpp lacks a DEFINE_COMPONENT({})", word);
    if (word == "Text" || word == "TextBlock") return Ask("Label");
    if (Includes(file, DocumentWithTemplate(word, file)))
        return withTemplates_.contains(word) ? fmt::format(": write <with.{}>", word)
                                             : fmt::format(": write <{}>, without 'with.'", word);
    const auto own = ownTemplates_.find(file);
    const Guess near = own == ownTemplates_.end() ? Guess() : Nearest(word, own->second, false);
    return Ask(near.name.empty() ? Nearest(word, elements_, false).name : near.name);
}

// <canvas>
std::string Spelling::AdviseOnMisplaced(std::string_view word) const {
    const auto isMeant = [&](const auto& one) { return one.first != word && IsSameBut(one.first, word); };
    const auto meant = std::ranges::find_if(elements_, isMeant);
    return meant == elements_.end() ? "" : Ask(meant->first);
}

std::string_view Spelling::MissingDocument(const Fault& fault, std::string_view file) const {
    if (fault.kind == FaultKind::unknownStyle) return DocumentWithTemplate(StyleKey(fault.word), file);
    if (fault.kind != FaultKind::unknownElement || declared_.contains(fault.word)) return "";
    const std::string_view document = DocumentWithTemplate(fault.word, file);
    return Includes(file, document) ? "" : document;
}

std::string Spelling::Advise(const Fault& fault, std::string_view place) const {
    const std::string_view file = place.substr(0, place.rfind(':')), word = fault.word, owner = fault.owner;
    if (const std::string_view document = MissingDocument(fault, file); !document.empty())
        return fmt::format(": write <include file=\"{}\"/>, which has it", document);
    using enum engine::xml::FaultKind;
    switch (fault.kind) {
        case brokenStates:
        case unknownName:
        case unknownPose:
        case unknownSlot:
        case unknownState:
        case unknownStyle:
        case unseenObject: return AdviseOnName(word, file);
        case misplaced: return AdviseOnMisplaced(word);
        case missingObject: return AdviseOnMissingObject(fault, place);
        case unknownAction:
        case unknownReceiver: return AdviseOnAction(word, file);
        case unknownChoice: return AdviseOnChoice(word, owner);
        case unknownColour: return AdviseOnColour(word);
        case unknownComponent: return AdviseOnComponent(word, owner, file);
        case unknownEdit: return Ask(Nearest(word, elements_, false).name);
        case unknownElement: return AdviseOnElement(word, file);
        case unknownField: return AdviseOnField(word, owner);
        case unknownFile: return AdviseOnFile(word);
        case unknownPart: return AdviseOnPart(word);
        case unknownPicture:
        case unknownSprite: return AdviseOnAsset(word, pictures_);
        case unknownSound: return AdviseOnAsset(word, sounds_);
        case unknownText: return file.starts_with("game/") ? AdviseOnName(word, file) : AdviseOnKey(word);
        case unknownTower: return Ask(Nearest(word, towers_, false).name);
        case unknownVariable: return AdviseOnVariable(word);
        case unmatchedEdit: return AdviseOnSelector(word, file);
        case wrongObject: return AdviseOnClass(owner);
        default: return "";
    }
}

}  // namespace designer

#include "designer/Spelling.h"

#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <vector>

#include "authoring/cascade/ComponentClass.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Making.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

std::string Ask(std::string_view name) { return name.empty() ? "" : fmt::format(": did you mean '{}'?", name); }

bool IsSameBut(std::string_view a, std::string_view b) {
    return std::ranges::equal(
        a, b, {}, [](char letter) { return std::tolower(static_cast<unsigned char>(letter)); },
        [](char letter) { return std::tolower(static_cast<unsigned char>(letter)); });
}

// What other kits call it.
constexpr std::pair<std::string_view, std::string_view> kElements[] = {
    {"Text", "Label"},    {"TextBlock", "Label"}, {"Panel", "Image sprite=\"panel\""}, {"Icon", "Image"},
    {"Picture", "Image"}, {"Input", "TextField"}, {"TextInput", "TextField"},          {"List", "Scroller"},
};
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
    {"fontSize", "size="},
    {"heading", "key="},
    {"maxLength", "limit="},
};

std::string_view LastPart(std::string_view path) { return path.substr(path.rfind('/') + 1); }

// "button-gold" and others for "button-blue", "face-hero" for "hero", and "Maps/MillPond/Postcard" for "MillPond".
std::string ListKin(std::string_view word, const Names& known) {
    constexpr int kMost = 6;
    constexpr std::size_t kShortest = 4;
    const std::size_t dash = word.rfind('-');
    const std::string_view stem = word.substr(0, dash == word.npos ? dash : dash + 1);
    const std::string folder = fmt::format("/{}/", word);
    std::string kin;
    int count = 0;
    for (const auto& [name, uses] : known)
        if (stem.size() >= kShortest && name.find(name.find('/') == name.npos ? stem : folder) != name.npos &&
            ++count <= kMost)
            kin += fmt::format("{}'{}'", kin.empty() ? "" : ", ", name);
    return kin.empty() ? "" : fmt::format(": there are {}{}", kin, count > kMost ? " and others" : "");
}

std::string AdviseOnChoice(std::string_view word, std::string_view choices) {
    Names names;
    for (const std::string_view choice : util::Split(choices, ',')) names.emplace(util::Trim(choice), 1);
    return Ask(Nearest(word, names).name);
}

// Those that a component of the engine or the game has.
void AddFieldsOf(std::string_view className, Names& names) {
    const engine::ComponentClass* type = engine::ComponentClass::Find(className);
    if (!type || !type->make) return;
    engine::Fields fields;
    std::unique_ptr<engine::Component> component;
    try {
        component = engine::MakeComponent(*type);
    } catch (const std::runtime_error&) { return; }  // which its document tells
    component->Describe(fields);
    for (const engine::Fields::Field& field : fields.fields) names[std::string(field.Name())] += KnownNames::kSure;
}

}  // namespace

// One that family.xml expects of the sheet of each family, as "hat-2", or one of a document that has many of its kind,
// as "thing-bread".
std::string Spelling::AdviseOnPart(std::string_view word) const {
    constexpr const char* kTemplates[] = {"Base", "First", "Second", "Major"};
    const std::size_t dash = word.find('-');
    const std::string_view place = word.substr(0, dash);
    const auto tier = dash == word.npos ? std::nullopt : util::ParseNumber<int>(word.substr(dash + 1));
    const bool isPlace = place == "tool" || place == "hat" || place == "back";
    if (isPlace && tier && *tier >= 0 && *tier < std::ssize(kTemplates))
        return fmt::format(": the sheet needs a <{} on=\"{}\">", kTemplates[*tier], place);
    constexpr std::ptrdiff_t kMany = 5;
    const auto countOfKind = [&](const auto& document) {
        return std::ranges::count_if(document.second,
                                     [&](const auto& one) { return one.first.starts_with(word.substr(0, dash + 1)); });
    };
    const auto most = std::ranges::max_element(known_.namesOf, {}, countOfKind);
    if (dash == word.npos || most == known_.namesOf.end() || countOfKind(*most) < kMany) return "";
    const std::string_view near = Nearest(word, most->second).name;
    return near.empty() ? fmt::format(": {} has those that there are", most->first) : Ask(near);
}

// Popup looks below itself for 'title', and finds none.
std::string Spelling::AdviseOnMissingObject(const Fault& fault, std::string_view place) const {
    const std::string_view owner = std::string_view(fault.owner).substr(0, fault.owner.find('.'));
    const std::string_view file = place.substr(0, place.rfind(':'));
    const std::string here = fmt::format("{} {}", place, owner);
    if (known_.bare.contains(here)) {
        const auto made = known_.madeBy.find(owner);
        return made == known_.madeBy.end() ? fmt::format(": write <with.{}/>", owner)
                                           : fmt::format(": write <{}>", made->second);
    }
    if (const std::string_view near = NearestName(fault.word, file); !near.empty()) return Ask(near);
    const auto names = known_.namesOf.find(file);
    if (names != known_.namesOf.end() && names->second.contains(fault.word))
        return ": it stands elsewhere in this document, so move it or the class";
    return known_.written.contains(here) ? fmt::format(": give one this name, or write {}=\"ITS NAME\"", fault.word)
                                         : ": give one this name";
}

std::string Spelling::AdviseOnCode(std::string_view file) const {
    const std::string_view shown = file.substr(file.find("src/"));
    if (!file.ends_with(".cpp")) return fmt::format(": nothing compiles {}, as it does not end in .cpp", shown);
    if (!known_.layers.empty() && !known_.layers.contains(KnownNames::LayerOf(file)))
        return fmt::format(": nothing compiles {}: move it into src/app/", shown);
    return ": it is newer than this program, so build 'content' anew";
}

std::string Spelling::AdviseOnClass(std::string_view member) const {
    const auto wanted = known_.wanted.find(member);
    return wanted == known_.wanted.end() ? "" : fmt::format(": it has to be or have a {}", wanted->second);
}

// Some write the text itself where its key belongs.
std::string Spelling::AdviseOnKey(std::string_view key) const {
    if (key.starts_with('$')) return fmt::format(": write $({})", key.substr(1));
    const auto found = known_.keysOf.find(key);
    return found == known_.keysOf.end() ? Ask(Nearest(key, known_.textKeys).name)
                                        : fmt::format(": it is the text of '{}', so write that", found->second);
}

// "UiScreen.CloseAndTransitionTo(HomeScreen)" for a screen.
std::string_view Spelling::CallWith(std::string_view argument) const {
    const bool isCall = argument.ends_with(')');  // which only lacks its class
    const std::string end = isCall ? fmt::format(".{}", argument) : fmt::format("({})", argument);
    std::string_view most;
    for (const auto& [word, count] : known_.words)
        if (word.ends_with(end) && word.find('.') < word.find('(') &&
            (most.empty() || count > known_.words.find(most)->second))
            most = word;
    return most;
}

// The class of which documents mostly call it.
std::string_view Spelling::OwnerOf(std::string_view operation) const {
    std::map<std::string_view, int> owners;
    for (const auto& [word, count] : known_.words) {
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
    const Guess any = Nearest(word, known_.words, true);
    const auto own = known_.wordsOf.find(file);
    const Guess near = own == known_.wordsOf.end() ? Guess() : Nearest(word, own->second, true);
    return near.slips <= any.slips ? near.name : any.name;
}

// What a path like "Harpoon/Damage" or "#charge" looks for in its own document, and does not find there.
std::string_view Spelling::NearestName(std::string_view path, std::string_view file) const {
    const auto names = known_.namesOf.find(file);
    if (names == known_.namesOf.end()) return "";
    for (std::string_view part : util::Split(path, '/')) {
        if (part.starts_with('#')) part.remove_prefix(1);
        if (names->second.contains(part) || authoring::ComponentClass::Find(part)) continue;
        for (const auto& [name, count] : names->second)
            if (IsSlip(part, name)) return name;
    }
    return "";
}

std::string Spelling::AdviseOnField(std::string_view word, std::string_view owner) const {
    const auto known = known_.fields.find(owner);
    Names names = known == known_.fields.end() ? Names() : known->second;
    AddFieldsOf(owner, names);
    const std::string_view near = Nearest(word, names).name;
    if (near.empty() && word == "click") return ": put this into a Button, which has one";
    if (word == "sprite") return ": put an <Image sprite=…/> into it";
    for (const auto& [habit, right] : kHabits) {
        const std::string_view field = right.substr(0, right.find('='));
        const bool isOfObject = field == "active" || field == "box" || field == "name" || field == "key";
        if (habit == word && (isOfObject || names.contains(field))) return fmt::format(": write {}", right);
    }
    const auto templates = known_.takenBy.find(word);
    const bool isOfOne = near.empty() && templates != known_.takenBy.end() && templates->second.size() == 1;
    if (isOfOne) return fmt::format(": <{}> has it", *templates->second.begin());
    return Ask(near);
}

// The one that lies nearest, if it is of the same kind; all screens may use those of ui/.
std::string_view Spelling::DocumentWithTemplate(std::string_view name, std::string_view user) const {
    std::string_view nearest;
    std::ptrdiff_t longest = 0;
    const auto known = known_.templates.find(name);
    if (known == known_.templates.end()) return nearest;
    for (const std::string_view document : known->second) {
        const std::ptrdiff_t shared = std::ranges::mismatch(document, user).in1 - document.begin();
        const bool isOfKind = document.starts_with(user.substr(0, user.find('/'))) ||
                              (document.starts_with("ui/") && !user.starts_with("game/"));
        if (!isOfKind || (!nearest.empty() && shared <= longest)) continue;
        nearest = document;
        longest = shared;
    }
    // Better the one by which most others get it, as ui/common.xml.
    const auto countOfUsers = [this](std::string_view document) {
        const auto users = known_.users.find(document);
        return users == known_.users.end() ? 0 : users->second.size();
    };
    if (const auto users = known_.users.find(nearest); users != known_.users.end())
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
    const std::string_view near = Nearest(word, known, true).name, last = LastPart(word), other = LastPart(near);
    const bool isNear = last == other || !Nearest(last, {{std::string(other), 1}}, true).name.empty();
    return near.empty() || !isNear ? ListKin(word, known) : Ask(near);
}

std::string Spelling::AdviseOnDrawing(std::string_view word) const {
    const std::string folder(word.substr(0, word.rfind('/') + 1));
    if (folder.empty()) return "";
    // Those of other towers are called 'Towers/VezadoAce/00/Craft', too.
    const std::string_view kind = word.substr(0, word.find('/') + 1);
    const std::size_t rest = word.find('/', kind.size());
    for (const auto& [name, count] : known_.pictures) {
        if (rest == word.npos || !name.starts_with(kind) || !name.ends_with(word.substr(rest))) continue;
        const std::string_view owner =
            std::string_view(name).substr(kind.size(), name.find('/', kind.size()) - kind.size());
        if (known_.textKeys.contains(fmt::format("{} Description", owner)))
            return fmt::format(": draw it like '{}', in art/towers/{}.svg", name, owner);
    }
    const auto isBesideIt = [&](const auto& known) { return known.first.starts_with(folder); };
    return std::ranges::any_of(known_.pictures, isBesideIt)
               ? fmt::format(": `content sheet content x.png {}` draws what is there", folder)
               : "";
}

std::string Spelling::AdviseOnTower(std::string_view word) const {
    const std::string_view tower = word.substr(0, word.find('-'));
    if (known_.towers.contains(tower))
        return fmt::format(": a state is called like '{}-302', with up to five tiers on one path and two on another",
                           tower);
    return Ask(Nearest(tower, known_.towers).name);
}

// 'umber 50' lacks a sign; for '#ff0000' or 'red' it is the nearest of those that screens use.
std::string Spelling::AdviseOnColour(std::string_view word) const {
    constexpr std::pair<std::string_view, std::string_view> kUsual[] = {
        {"red", "#f00"},    {"green", "#0c0"}, {"blue", "#00f"},  {"yellow", "#ff0"}, {"orange", "#f80"},
        {"purple", "#808"}, {"black", "#000"}, {"brown", "#630"}, {"grey", "#888"},   {"gray", "#888"},
    };
    const std::string_view name = word.substr(0, word.find(' '));
    if (known_.palette.contains(name)) return Ask(fmt::format("{}%", word));
    const auto usual = std::ranges::find(kUsual, name, [](const auto& one) { return one.first; });
    const auto wanted = engine::Color::FromHex(usual == std::end(kUsual) ? name : usual->second);
    if (!wanted) {
        const std::string_view near = Nearest(word, known_.colours).name;
        return near.empty() ? ": art/kit/palette.css has the colours" : Ask(near);
    }
    std::string_view nearest;
    float least = 4;
    for (const auto& [used, count] : known_.colours) {
        const auto colour = known_.palette.find(used);
        if (colour == known_.palette.end()) continue;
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
    if (digits < word.size() && known_.variables.contains(word.substr(0, digits)))
        return Ask(fmt::format("{}*{}", word.substr(0, digits), word.substr(digits)));
    return Ask(Nearest(word, known_.variables).name);
}

// Of an edit.
std::string Spelling::AdviseOnSelector(std::string_view word, std::string_view file) const {
    if (authoring::ComponentClass::Find(word)) return fmt::format(": <with.{}/> adds one", word);
    if (const std::string_view name = NearestName(word, file); !name.empty()) return Ask(name);
    if (word.starts_with('#')) return AdviseOnVariable(word.substr(1));
    const auto names = known_.namesOf.find(file);
    return names == known_.namesOf.end() ? "" : Ask(Nearest(word, names->second).name);
}

// Its folder may be missing, or given as seen from elsewhere.
std::string Spelling::AdviseOnFile(std::string_view word, std::string_view file) const {
    if (word.empty()) return ": write <include file=\"ui/common.xml\"/>";
    // "../rules/pen.xml" is right for those a folder deeper.
    const std::string folder(file.substr(0, file.rfind('/') + 1));
    if (word.starts_with("../"))
        if (const auto users = known_.users.find(folder + std::string(word.substr(3))); users != known_.users.end())
            for (const std::string_view user : users->second)
                if (user.find('/', folder.size()) != user.npos)
                    return fmt::format(": this document belongs into {}, like others that use it",
                                       user.substr(0, user.rfind('/') + 1));
    for (std::string_view rest = word; rest.find('/') != rest.npos; rest.remove_prefix(rest.find('/') + 1))
        if (rest != word && known_.files.contains(rest)) return Ask(rest);
    const std::string_view name = word.substr(word.rfind('/') + 1);
    if (const std::string shared = fmt::format("ui/{}", name); known_.files.contains(shared)) return Ask(shared);
    for (const auto& [file, users] : known_.users)
        if (file != word && known_.files.contains(file) && std::string_view(file).substr(file.rfind('/') + 1) == name)
            return Ask(file);
    return "";
}

bool Spelling::Includes(std::string_view user, std::string_view document, int steps) const {
    const auto users = known_.users.find(document);
    return users != known_.users.end() && std::ranges::any_of(users->second, [&](const std::string& other) {
               return other == user || (steps > 1 && Includes(user, other, steps - 1));
           });
}

// Of the word's own class, or any name that is like it.
std::string Spelling::AdviseOnComponent(std::string_view word, std::string_view owner, std::string_view file) const {
    const authoring::ComponentClass *type = authoring::ComponentClass::Find(word),
                                    *wanted = authoring::ComponentClass::Find(owner);
    if (type && wanted && type->IsA(*wanted)) return fmt::format(": <with.{}/> adds one", word);
    if (!wanted) return AdviseOnName(word, file);
    const auto names = known_.namesOf.find(file);
    if (names != known_.namesOf.end() && names->second.contains(word))
        return fmt::format(": put <with.{}/> onto '{}'", owner == "Emission" ? "SingleEmission" : owner, word);
    return Ask(NearestName(word, file));
}

std::string Spelling::AdviseOnName(std::string_view word, std::string_view file) const {
    if (const std::string_view name = NearestName(word, file); !name.empty()) return Ask(name);
    return word.starts_with('#') ? "" : Ask(NearestWord(word, file));
}

// An action was copied from another screen, and still names the class of that.
std::string Spelling::AdviseOnScreen(std::string_view action, std::string_view file) const {
    const std::string_view other = action.substr(0, action.find('.'));
    if (!other.ends_with("Screen") || other == "UiScreen") return "";
    std::string_view own;
    for (auto name = known_.written.lower_bound(fmt::format("{}:", file));
         name != known_.written.end() && name->starts_with(file); ++name) {
        const std::string_view one = std::string_view(*name).substr(name->find(' ') + 1);
        if (one == other) return "";
        if (one.ends_with("Screen") && known_.declared.contains(one)) own = one;
    }
    return own.empty()
               ? ""
               : fmt::format(": this screen has the class {0}, so write {0}{1}", own, action.substr(other.size()));
}

// "UiScreen.Close(HomeScreen)"
std::string Spelling::AdviseOnAction(std::string_view word, std::string_view file) const {
    const std::size_t dot = word.substr(0, word.find('(')).find('.');
    if (dot == word.npos) return Ask(CallWith(word));
    const std::string_view className = word.substr(0, dot), operation = word.substr(dot + 1);
    const std::string_view near =
        engine::ComponentClass::Find(className) ? NearestWord(word, file) : Nearest(className, known_.elements).name;
    if (const std::string advice = AdviseOnScreen(word, file); near.empty() && !advice.empty()) return advice;
    if (engine::ComponentClass::Find(className)) return AdviseOnName(word, file);
    const std::string_view owner = OwnerOf(operation.substr(0, operation.find('(')));
    return near.empty() && !owner.empty() ? fmt::format(": {} has this operation", owner) : Ask(near);
}

std::string Spelling::AdviseOnElement(std::string_view word, std::string_view file) const {
    if (known_.declared.contains(word))
        return known_.defined.contains(word) ? AdviseOnCode(known_.defined.find(word)->second)
                                             : fmt::format(": its .cpp lacks a DEFINE_COMPONENT({})", word);
    for (const auto& [habit, right] : kElements)
        if (habit == word) return fmt::format(": write <{}>", right);
    if (Includes(file, DocumentWithTemplate(word, file)))
        return known_.withTemplates.contains(word) ? fmt::format(": write <with.{}>", word)
                                                   : fmt::format(": write <{}>, without 'with.'", word);
    const auto own = known_.ownTemplates.find(file);
    if (own != known_.ownTemplates.end())
        if (const Guess near = Nearest(word, own->second); !near.name.empty()) return Ask(near.name);
    const std::string_view near = Nearest(word, known_.elements).name;
    const bool isOfTowers = authoring::ComponentClass::Find(near) || !DocumentWithTemplate(near, file).empty();
    return file.starts_with("game/") && !isOfTowers ? GuessComponent(word) : Ask(near);
}

// "CashPerRound", of whoever has not looked what there is.
std::string Spelling::GuessComponent(std::string_view word) const {
    Names names;
    for (const authoring::ComponentClass* type : authoring::ComponentClass::All())
        if (!type->isAbstract && !type->IsA("MutatorMod"))
            names.emplace(type->name, known_.elements.find(type->name)->second);
    for (const auto& [name, documents] : known_.templates)
        if (documents[0].starts_with("game/")) names.emplace(name, known_.elements.find(name)->second);
    const Kin kin = FindKin(word, names);
    std::string found;
    for (const std::string_view name : kin.names)
        found += fmt::format("{}<{}{}>", found.empty() ? "" : " or ", IsWrittenWith(name) ? "with." : "", name);
    if (found.empty()) return ": `content components` lists all";
    return fmt::format(": is it {}?{}", found,
                       kin.word.empty() ? "" : fmt::format(" `content components {}` lists more", kin.word));
}

// Of a template it is in the name, and of a component what most do.
bool Spelling::IsWrittenWith(std::string_view name) const {
    return known_.withTemplates.contains(name) ||
           (authoring::ComponentClass::Find(name) && !known_.templates.contains(name) &&
            !known_.asElements.contains(name));
}

// <canvas>
std::string Spelling::AdviseOnMisplaced(std::string_view word) const {
    const auto isMeant = [&](const auto& one) { return one.first != word && IsSameBut(one.first, word); };
    const auto meant = std::ranges::find_if(known_.elements, isMeant);
    return meant == known_.elements.end() ? "" : Ask(meant->first);
}

std::string_view Spelling::MissingDocument(const Fault& fault, std::string_view file) const {
    if (fault.kind == FaultKind::unknownStyle) return DocumentWithTemplate(KnownNames::OfStyle(fault.word), file);
    if (fault.kind != FaultKind::unknownElement || known_.declared.contains(fault.word)) return "";
    const std::string_view document = DocumentWithTemplate(fault.word, file);
    return Includes(file, document) ? "" : document;
}

// "game/towers/PeaVezado.xml" has its texts in towers.txt.
std::string Spelling::TableFor(std::string_view file) const {
    for (const std::string_view part : util::Split(file.substr(0, file.rfind('.')), '/'))
        if (known_.tables.contains(part)) return fmt::format("texts/English/{}.txt", part);
    return "texts/English";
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
        case noReceiver: {
            const std::string advice = AdviseOnScreen(word, file);
            return advice.empty() ? fmt::format(": write <with.{}/> onto an object above this one, or another class",
                                                word.substr(0, word.find('.')))
                                  : advice;
        }
        case unknownChoice: return AdviseOnChoice(word, owner);
        case unknownColour: return AdviseOnColour(word);
        case unknownComponent: return AdviseOnComponent(word, owner, file);
        case unknownEdit: return Ask(Nearest(word, known_.elements).name);
        case unknownElement: return AdviseOnElement(word, file);
        case unknownField: return file.starts_with("game/") ? tower_.OnField(fault) : AdviseOnField(word, owner);
        case unknownFile: return AdviseOnFile(word, file);
        case unknownPart: return AdviseOnPart(word);
        case unknownPicture:
        case unknownSprite: {
            const std::string advice = AdviseOnAsset(word, known_.pictures);
            const bool isOfScreens = file.starts_with("scenes/") || file.starts_with("hud/") || file.ends_with(".cpp");
            if (!advice.empty()) return advice;
            return isOfScreens ? ": `content sheet content FOLDER` draws all there are" : AdviseOnDrawing(word);
        }
        case unknownSound: return AdviseOnAsset(word, known_.sounds);
        case unknownText: {
            const std::string advice = file.starts_with("game/") ? "" : AdviseOnKey(word);
            return advice.empty() ? fmt::format(": add it to {}", TableFor(file)) : advice;
        }
        case unknownTower: return Ask(Nearest(word, known_.towers).name);
        case unknownVariable: return AdviseOnVariable(word);
        case unmatchedEdit: {
            const std::string advice = tower_.OnSelector(fault);
            return advice.empty() ? AdviseOnSelector(word, file) : advice;
        }
        case wrongObject: return AdviseOnClass(owner);
        default: return "";
    }
}

}  // namespace designer

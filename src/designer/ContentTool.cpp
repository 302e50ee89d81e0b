#include "designer/ContentTool.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <filesystem>
#include <ranges>
#include <regex>
#include <stdexcept>

#include "authoring/Content.h"
#include "baker/Bake.h"
#include "baker/Sheets.h"
#include "designer/Checks.h"
#include "designer/FaultReport.h"
#include "designer/Listings.h"
#include "designer/SettingsSource.h"
#include "designer/Spelling.h"
#include "loader/FlatFileCodeGen.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
#include "player/texts/LocalizationManager.h"
#include "services/Settings.h"
#include "services/SignedDocuments.h"
#include "util/CapturedLog.h"
#include "util/Files.h"
#include "util/GameFiles.h"

namespace designer {
namespace {

using namespace authoring;
using namespace models;
using Arguments = std::vector<std::string>;

constexpr int kDone = 0, kFaults = 1, kWrongArguments = 2;
constexpr const char* kUsage = R"(usage: content build DIR OUT               write the game data and its list of loot
       content publish DIR WWW             sign the remote settings, into the folder that a host serves
       content check DIR [SUBJECT...]      find every fault; subjects: rules assets texts maps screens settings oddities
       content show DIR NAME...            a tower's state, a unit or another object, with its values
       content sheet DIR OUT.png PREFIX... the sprites whose names begin so, side by side
       content sheet DIR FOLDER            all of them, a sheet for each kind
       content components [WORD...]        the components and their fields, and the templates of ./content
)";
constexpr const char* kFolder = "content";

struct Subject {
    std::string_view name;
    void (*check)(Session&);
    bool asksTheGame = true;  // for towers and the like, which may be missing only because their document is faulty
};
constexpr Subject kSubjects[] = {
    {"rules", CheckRules},        {"assets", CheckAssets, false},   {"texts", CheckTexts},
    {"maps", CheckMaps, false},   {"screens", CheckScreens, false}, {"settings", CheckSettings},
    {"oddities", ReportOddities},
};

// Each place is told as seen from where the program was called, so that it can be opened: "content/game/shop.xml:4".
// And one in the code, which is "../src/…" from the content, is "src/…".
void Print(const std::string& folder, const std::vector<std::string>& lines, std::ostream& to) {
    static const std::regex furtherPlace(R"(([ (])((?:\.\./)?[a-z]+/[^ :'"]+:[0-9]))");
    const std::string written = folder + "/../src/", sources = std::filesystem::path(written).lexically_normal();
    for (const std::string& line : lines) {
        std::string told = folder + '/' + std::regex_replace(line, furtherPlace, "$1" + folder + "/$2");
        for (std::size_t at; (at = told.find(written)) != told.npos;) told.replace(at, written.size(), sources);
        to << told << '\n';
    }
}

// First what is wrong with the pictures' sources: it may be why one is missing.
int Finish(Session& session, std::ostream& err) {
    engine::xml::Faults faults = session.pictures.FaultsSoFar();
    faults.Add(session.faults.refused);
    if (faults.IsEmpty()) return kDone;
    session.AsWritten();  // what a document that is no XML holds is missing elsewhere
    Print(session.library.Folder(), ToRead(session.unreadable.IsEmpty() ? faults : session.unreadable, session), err);
    return kFaults;
}

// What loot can name, as it begins there: the host, which has no game data, refuses gifts of anything else.
std::string NamesInLoot(const GameModel& game) {
    std::string lines;
    for (const PowerModel* power : game.powers) lines += fmt::format("Power:{}\n", power->name.View());
    for (const TowerDetailsModel* entry : game.towerSet) {
        const Text tower = entry->towerId;
        lines += fmt::format("FullTowerUnlock:{0}\nTowerXP:{0}\n", tower.View());
        for (const TowerModel* form : game.GetTowersWithBaseId(tower)) {
            if (form->tiers.Length() == 3)
                lines += fmt::format("InstaVezado:{},{}\n", tower.View(), fmt::join(form->tiers, ""));
        }
    }
    return lines;
}

int Build(const std::string& folder, const std::string& file, std::ostream& err) {
    Session session(folder);
    const CapturedLog progress;  // of the writer, which nobody needs
    // Effects last as long as their displays play: with a faulty one they would be cut short.
    if (session.game && session.pictures.FaultsSoFar().IsEmpty()) {
        loader::FlatFileCodeGen::Generate(*session.game, file);
        util::ReplaceFile(std::filesystem::path(file).replace_filename(util::kLootFile), NamesInLoot(*session.game));
    }
    return Finish(session, err);
}

int Publish(const std::string& folder, const std::string& served, std::ostream& err) {
    engine::xml::Library library(folder);
    engine::xml::Faults faults;
    const SettingsSource source(library, faults);
    Print(folder, faults.Lines(), err);
    if (!faults.IsEmpty()) return kFaults;
    services::PublishSettings(services::ServicesSettings::Load(folder + "/services.json"), served, source.Json());
    return kDone;
}

// As texts/German/towers.txt or texts/German.txt.
bool IsOfALanguage(const std::filesystem::path& table) {
    const std::filesystem::path language = (++table.begin())->stem();
    return std::ranges::count(player::LocalizationManager::languageCodes, language.string()) > 0;
}

// Nobody reads a document that is called otherwise, and all that it holds would be missing.
bool AreFilesCalledRight(Session& session) {
    static constexpr std::pair<const char*, std::string_view> endings[] = {
        {"art", ".svg .xml .css"}, {"display", ".xml"},  {"game", ".xml"},        {"hud", ".xml"},   {"maps", ".xml"},
        {"scenes", ".xml"},        {"settings", ".xml"}, {"sounds", ".abc .txt"}, {"texts", ".txt"}, {"ui", ".xml"},
    };
    bool areRight = true;
    const auto refuse = [&](const std::string& file, const std::string& why) {
        session.faults.Refuse({file}, "nobody reads this: " + why);
        areRight = false;
    };
    for (const std::string& file : session.library.List("")) {
        const auto folders = endings | std::views::keys;
        if (std::ranges::count(folders, file.substr(0, file.find('/'))) == 0)
            refuse(file, fmt::format("documents stand in {}", fmt::join(folders, ", ")));
    }
    for (const auto& [subfolder, known] : endings) {
        for (const std::string& file : session.library.List(subfolder, "")) {
            const std::filesystem::path path(file), name = path.filename();
            if (name.string().starts_with('.') || name.string().ends_with('~')) continue;  // an editor's own
            if (std::ranges::count(engine::xml::Words(known), name.extension().string()) == 0)
                refuse(file, fmt::format("files in {}/ end in {}", subfolder, known));
            else if (subfolder == std::string_view("texts") && !IsOfALanguage(path))
                refuse(file, "texts stand in the folder of their language");
        }
    }
    return areRight;
}

int Check(const std::string& folder, const Arguments& subjects, util::DateTime today, std::ostream& out,
          std::ostream& err) {
    Session session(folder);
    session.today = today;
    if (session.game) loader::FlatFileCodeGen::Write(*session.game);  // throws for what no file can hold
    if (!AreFilesCalledRight(session)) return Finish(session, err);
    for (const Subject& subject : kSubjects) {
        const bool isWanted = subjects.empty() || std::ranges::count(subjects, subject.name) > 0;
        if (isWanted && (session.project.isWhole || !subject.asksTheGame)) subject.check(session);
    }
    if (Finish(session, err) != kDone) return kFaults;
    // Beside a fault most of these would only follow from it.
    Print(folder, ToRead(session.faults.reported, session), out);
    out << folder << ": no fault\n";
    return kDone;
}

int Sheet(const std::string& folder, const std::string& file, const Arguments& prefixes, std::ostream& err) {
    engine::xml::Faults faults;
    const int count = baker::DrawContactSheet({folder}, {prefixes}, file, faults);
    Print(folder, faults.Lines(), err);
    if (count == 0) err << "no sprite has such a name\n";
    return count > 0 && faults.IsEmpty() ? kDone : kFaults;
}

int AllSheets(const std::string& folder, const std::filesystem::path& target, std::ostream& err) {
    engine::xml::Faults faults;
    std::set<std::string> kinds;
    Arguments plainNames;
    for (const baker::Drawing& drawing : baker::ReadArt(folder, faults).drawings) {
        const std::size_t slash = drawing.name.find('/');
        if (slash == std::string::npos) plainNames.push_back(drawing.name);
        else kinds.insert(drawing.name.substr(0, slash));
    }
    std::filesystem::create_directories(target);
    int result = plainNames.empty() ? kDone : Sheet(folder, target / "Interface.png", plainNames, err);
    for (const std::string& kind : kinds)
        result = std::max(result, Sheet(folder, target / (kind + ".png"), {kind + '/'}, err));
    return result;
}

int Show(const std::string& folder, const Arguments& names, std::ostream& out, std::ostream& err) {
    Session session(folder);
    int result = Finish(session, err);
    for (const std::string& name : names) {
        for (SceneObject* object : session.project.Named(name)) ShowObject(*object, session.game.Get(), out);
        if (!session.project.Named(name).empty()) continue;
        err << fmt::format("nothing is called '{}'{}\n", name, Spelling(session).AdviseOnTower(name));
        result = kFaults;
    }
    return result;
}

int Components(const Arguments& words, std::ostream& out, std::ostream& err) {
    int result = kDone;
    for (const std::string& word : words.empty() ? Arguments{""} : words) {
        const bool isInProject = std::filesystem::is_directory(std::filesystem::path(kFolder) / kGameFolder);
        const bool isTemplate = isInProject && ListTemplates(engine::xml::Library(kFolder), word, out);
        if (ListComponents(word, out) || isTemplate) continue;
        err << fmt::format("no component{} has '{}' in its name or its fields\n", isInProject ? " or template" : "",
                           word);
        result = kFaults;
    }
    return result;
}

bool IsWellFormed(const Arguments& arguments) {
    const auto isSubject = [](const std::string& word) {
        return std::ranges::any_of(kSubjects, [&](const auto& subject) { return subject.name == word; });
    };
    const std::size_t count = arguments.size();
    if (count < 2) return false;
    if (arguments[0] == "check") return std::all_of(arguments.begin() + 2, arguments.end(), isSubject);
    return ((arguments[0] == "build" || arguments[0] == "publish") && count == 3) ||
           (arguments[0] == "show" && count >= 3) || (arguments[0] == "sheet" && count >= 3);
}

// Of `content check DIR towers`.
std::string UnknownSubject(const Arguments& arguments) {
    if (arguments.size() < 3 || arguments[0] != "check") return "";
    std::vector<std::string_view> names;
    for (const Subject& subject : kSubjects) names.push_back(subject.name);
    for (const std::string& word : Arguments(arguments.begin() + 2, arguments.end()))
        if (std::ranges::count(names, word) == 0)
            return fmt::format("there is no subject '{}'; there are {}\n", word, fmt::join(names, ", "));
    return "";
}

int Run(const Arguments& arguments, std::ostream& out, std::ostream& err, util::DateTime today) {
    const auto from = [&](int first) { return Arguments(arguments.begin() + first, arguments.end()); };
    const std::string command = arguments.empty() ? "" : arguments[0];
    if (command == "components") return Components(from(1), out, err);
    if (!IsWellFormed(arguments)) {
        const std::string subject = UnknownSubject(arguments);
        err << (subject.empty() ? kUsage : subject);
        return kWrongArguments;
    }
    const std::string& folder = arguments[1];
    if (!std::filesystem::is_directory(std::filesystem::path(folder) / kGameFolder)) {
        err << fmt::format("{} has no folder '{}': name the folder 'content'\n", folder, kGameFolder);
        return kWrongArguments;
    }
    if (command == "build") return Build(folder, arguments[2], err);
    if (command == "publish") return Publish(folder, arguments[2], err);
    if (command == "check") return Check(folder, from(2), today, out, err);
    if (command == "sheet" && arguments.size() == 3) return AllSheets(folder, arguments[2], err);
    if (command == "sheet") return Sheet(folder, arguments[2], from(3), err);
    return Show(folder, from(2), out, err);
}

}  // namespace

int RunContent(const Arguments& arguments, std::ostream& out, std::ostream& err, util::DateTime today) {
    try {
        return Run(arguments, out, err, today);
    } catch (const std::runtime_error& error) { err << error.what() << '\n'; }
    return kFaults;
}

const char* ContentUsage() { return kUsage; }

}  // namespace designer

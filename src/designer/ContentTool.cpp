/*
 * Carries out the commands of the content tool: it builds the game data, publishes settings,
 * checks, shows objects and draws sheets. RunContent turns runtime errors into a line and a
 * result, and Run finds the command in kCommands by its name and number of arguments. The
 * command's function gets a Call, loads what it needs from the folder and returns one of the three
 * results. The components command goes its own way, as it takes no folder.
 */
#include "designer/ContentTool.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <filesystem>
#include <regex>
#include <stdexcept>

#include "authoring/Content.h"
#include "baker/Bake.h"
#include "baker/Sheets.h"
#include "designer/Listings.h"
#include "designer/Report.h"
#include "designer/SettingsSource.h"
#include "designer/rules/Rules.h"
#include "loader/FlatFileCodeGen.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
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

// The numbers rise with severity, which DrawAllSheets relies on when it keeps the largest.
constexpr int kDone = 0, kFaults = 1, kWrongArguments = 2;
constexpr const char* kUsage = R"(usage: content build DIR OUT               write the game data and its list of loot
       content publish DIR WWW             sign the remote settings, into the folder that a host serves
       content check DIR                   find every fault
       content show DIR NAME...            a tower's state, a unit or another object, with its values
       content sheet DIR OUT.png PREFIX... the sprites whose names begin so, side by side
       content sheet DIR FOLDER            all of them, a sheet for each kind
       content components [WORD...]        the components and their fields, and the templates of ./content
)";
// Only the components command looks here, as it is not told a folder.
constexpr const char* kFolder = "content";

// `content COMMAND FOLDER REST...`
struct Call {
    // A reference to the arguments of Run, which must outlive the call; rest is a copy.
    const std::string& folder;
    const Arguments rest;
    std::ostream &out, &err;
    util::DateTime today;
};

// Each place is told as seen from where the program was called, so that it can be opened: "content/game/shop.xml:4".
int Tell(const std::string& folder, const std::vector<std::string>& faults, std::ostream& err) {
    // Finds further places within the text, after a space or an opening bracket. With the folder
    // "content", "game/shop.xml:4: see game/towers.xml:12" becomes "content/game/shop.xml:4: see
    // content/game/towers.xml:12". The place at the start has neither before it and gets its
    // folder separately. One digit of the line number is enough to know a place; the others stay
    // as they are.
    static const std::regex furtherPlace(R"(([ (])([a-z]+/[^ :'"]+:[0-9]))");
    for (const std::string& fault : faults)
        err << folder << '/' << std::regex_replace(fault, furtherPlace, "$1" + folder + "/$2") << '\n';
    return faults.empty() ? kDone : kFaults;
}

// Faulty pictures and refused faults alone decide the result. They are gathered in a copy, so the
// session keeps its own lists as they were.
int Finish(Session& session, std::ostream& err) {
    engine::xml::Faults faults = session.pictures.FaultsSoFar();  // first: it may be why others miss a picture
    faults.Add(session.faults.refused);
    return faults.IsEmpty() ? kDone : Tell(session.library.Folder(), ToRead(faults, session), err);
}

// What loot can name, as it begins there: the host, which has no game data, refuses gifts of anything else.
std::string NamesInLoot(const GameModel& game) {
    std::string lines;
    for (const PowerModel* power : game.powers) lines += fmt::format("Power:{}\n", power->name.View());
    for (const TowerDetailsModel* entry : game.towerSet) {
        const Text tower = entry->towerId;
        lines += fmt::format("FullTowerUnlock:{0}\nTowerXP:{0}\n", tower.View());
        for (const TowerModel* form : game.GetTowersWithBaseId(tower)) {
            // Only forms with three tiers can be named so. A form of PeaVezado with the tiers 1, 0
            // and 3 gives "InstaVezado:PeaVezado,103".
            if (form->tiers.Length() == 3)
                lines += fmt::format("InstaVezado:{},{}\n", tower.View(), fmt::join(form->tiers, ""));
        }
    }
    return lines;
}

int Build(const Call& call) {
    Session session(call.folder);
    // It is there, since kCommands lets build run only with one argument after the folder.
    const std::string& file = call.rest[0];
    const CapturedLog progress;  // of the writer, which nobody needs
    // Effects last as long as their displays play: with a faulty one they would be cut short.
    if (session.game && session.pictures.FaultsSoFar().IsEmpty()) {
        loader::FlatFileCodeGen::Generate(*session.game, file);
        // The list goes into the same folder as the game data, under a fixed name.
        util::ReplaceFile(std::filesystem::path(file).replace_filename(util::kLootFile), NamesInLoot(*session.game));
    }
    // Also reached when nothing was written, and then tells why.
    return Finish(session, call.err);
}

int Publish(const Call& call) {
    engine::xml::Library library(call.folder);
    engine::xml::Faults faults;
    const SettingsSource source(library, faults);
    // Must come before publishing: settings with a fault are neither signed nor written.
    if (Tell(call.folder, faults.Lines(), call.err) != kDone) return kFaults;
    services::PublishSettings(services::ServicesSettings::Load(call.folder + "/services.json"), call.rest[0],
                              source.Json());
    return kDone;
}

int Check(const Call& call) {
    Session session(call.folder);
    // Has to be set before CheckAll, which gets nothing but the session.
    session.today = call.today;
    CheckAll(session);
    if (Finish(session, call.err) != kDone) return kFaults;
    call.out << call.folder << ": no fault\n";
    return kDone;
}

int DrawSheet(const std::string& folder, const std::string& file, const Arguments& prefixes, std::ostream& err) {
    engine::xml::Faults faults;
    const int count = baker::DrawContactSheet({folder}, {prefixes}, file, faults);
    Tell(folder, faults.Lines(), err);
    if (count == 0) err << "no sprite has such a name\n";
    // A sheet without a single sprite is a failure, and so is one that was drawn with faults,
    // though its file may be there.
    return count > 0 && faults.IsEmpty() ? kDone : kFaults;
}

int DrawAllSheets(const std::string& folder, const std::filesystem::path& target, std::ostream& err) {
    engine::xml::Faults faults;
    // A kind is what stands before the first slash: "towers/Pea" belongs to "towers". The set
    // names each kind once, so each gets one sheet. Names without a slash go together onto one of
    // their own.
    std::set<std::string> kinds;
    Arguments plainNames;
    for (const baker::Drawing& drawing : baker::ReadArt(folder, faults).drawings) {
        const std::size_t slash = drawing.name.find('/');
        if (slash == std::string::npos) plainNames.push_back(drawing.name);
        else kinds.insert(drawing.name.substr(0, slash));
    }
    std::filesystem::create_directories(target);
    // Without plain names this sheet is left out, as DrawSheet counts one without sprites as a
    // fault.
    int result = plainNames.empty() ? kDone : DrawSheet(folder, target / "Interface.png", plainNames, err);
    // The slash at the end keeps "tower" from taking in the sprites of "towers". A failed sheet
    // does not stop the others, and the worst result is kept.
    for (const std::string& kind : kinds)
        result = std::max(result, DrawSheet(folder, target / (kind + ".png"), {kind + '/'}, err));
    return result;
}

int Sheet(const Call& call) {
    const std::string& target = call.rest[0];
    // The first argument is the target, so the prefixes begin after it; without any, the target is
    // a folder and not a picture.
    const Arguments prefixes(call.rest.begin() + 1, call.rest.end());
    return prefixes.empty() ? DrawAllSheets(call.folder, target, call.err)
                            : DrawSheet(call.folder, target, prefixes, call.err);
}

int Show(const Call& call) {
    Session session(call.folder);
    // The faults are told first, but the objects are shown all the same, so that one can look into
    // what is wrong. The result stays a failure even if each name is found.
    int result = Finish(session, call.err);
    for (const std::string& name : call.rest) {
        for (SceneObject* object : session.project.Named(name)) ShowObject(*object, session.game.Get(), call.out);
        if (!session.project.Named(name).empty()) continue;
        call.err << fmt::format("nothing is called '{}'\n", name);
        result = kFaults;
    }
    return result;
}

int Components(const Arguments& words, std::ostream& out, std::ostream& err) {
    int result = kDone;
    for (const std::string& word : words.empty() ? Arguments{""} : words) {
        const bool isInProject = std::filesystem::is_directory(std::filesystem::path(kFolder) / kGameFolder);
        // Evaluated before the components are listed and kept in a variable, so that a word that
        // fits both lists both. Within the condition below, a component found would cut the
        // templates short.
        const bool isTemplate = isInProject && ListTemplates(engine::xml::Library(kFolder), word, out);
        if (ListComponents(word, out) || isTemplate) continue;
        err << fmt::format("no component{} has '{}' in its name or its fields\n", isInProject ? " or template" : "",
                           word);
        result = kFaults;
    }
    return result;
}

struct Command {
    std::string_view name;
    int (*run)(const Call& call);
    // With the default, build takes exactly one argument after the folder. Check sets both to 0
    // and takes none.
    std::size_t least, most = 1;  // arguments after the folder
};
constexpr std::size_t kAny = 1000000;
constexpr Command kCommands[] = {
    {"build", Build, 1},     {"publish", Publish, 1},   {"check", Check, 0, 0},
    {"show", Show, 1, kAny}, {"sheet", Sheet, 1, kAny},
};

int Run(const Arguments& arguments, std::ostream& out, std::ostream& err, util::DateTime today) {
    const auto from = [&](int first) { return Arguments(arguments.begin() + first, arguments.end()); };
    if (!arguments.empty() && arguments[0] == "components") return Components(from(1), out, err);
    // For "show DIR A B" this is 4 - 2 = 2. With fewer than two arguments it is more than any
    // command allows, so none matches and the usage is shown.
    const std::size_t count = arguments.size() < 2 ? kAny + 1 : arguments.size() - 2;
    const auto isMeant = [&](const Command& one) {
        // The count is tested before the name, so arguments[0] is not read when there are no
        // arguments.
        return count >= one.least && count <= one.most && one.name == arguments[0];
    };
    const auto command = std::ranges::find_if(kCommands, isMeant);
    if (command == std::end(kCommands)) {
        err << kUsage;
        return kWrongArguments;
    }
    const std::string& folder = arguments[1];
    // Tested here once for each command in the table, before a session or a library is loaded from
    // the folder.
    if (!std::filesystem::is_directory(std::filesystem::path(folder) / kGameFolder)) {
        err << fmt::format("{} has no folder '{}': name the folder 'content'\n", folder, kGameFolder);
        return kWrongArguments;
    }
    return command->run({folder, from(2), out, err, today});
}

}  // namespace

int RunContent(const Arguments& arguments, std::ostream& out, std::ostream& err, util::DateTime today) {
    // Errors of the file system are runtime errors, too, and end here as a line and a failure.
    // Exceptions of other kinds pass through to the caller.
    try {
        return Run(arguments, out, err, today);
    } catch (const std::runtime_error& error) { err << error.what() << '\n'; }
    return kFaults;
}

const char* ContentUsage() { return kUsage; }

}  // namespace designer

/*
 * Carries out one command of the tool on the files that its arguments name. RunGameData passes the
 * arguments to RunCommand, which picks a function by the command's name and the number of
 * arguments; that function loads the models, does its work and returns the exit code. Runtime
 * errors that a command lets through become one line on err and the code 2. The commands share no
 * state, and models are compared through DeepCompare.
 */
#include "authoring/GameDataTool.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>
#include <stdexcept>

#include "authoring/DeepCompare.h"
#include "authoring/GraphText.h"
#include "authoring/JsonOverride.h"
#include "authoring/SampleData.h"
#include "loader/Check.h"
#include "loader/FlatFileCodeGen.h"
#include "models/game/GameModel.h"
#include "models/mods/ModModels.h"
#include "models/rounds/RoundModels.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

constexpr const char* kUsage = "usage: gamedata check|dump|compare|match|patch|sample ...; --help tells more";
constexpr const char* kHelp = R"(gamedata: looks at game-data files and makes them.

  check FILE           counts its records, and names what no match could be played with
  dump FILE [PATH]     every value below a place such as towers[DartVezado].behaviors[0]
  compare A B          the values that differ
  match FILE NAME...   what the modifiers that these names switch on make of a match
  patch FILE JSON OUT  writes a copy with the values of a JSON document:
                       {"towers": {"DartVezado": {"range": 40}, "[3]": {...}, "baseId=Tack": {...}}}
  sample OUT           writes a file with a definition of every class, to try other readers on

Ends with 0 when it is done, 1 when the answer is no, 2 for wrong arguments and unreadable files.
)";

Ref<GameModel> Load(const std::string& file) { return GameModelLoader(file).LoadUnchecked(); }

// Only the faults that CheckGameData finds make the result 1. A file without a root, or with
// classes that nothing runs, is reported and still gives 0.
int Check(const std::string& file, std::ostream& out, bool (*isRun)(const ClassInfo&)) {
    GameModelLoader loader(file);
    const Ref<GameModel> game = loader.LoadUnchecked();
    if (!game) {
        out << "no root\n";
        return 0;
    }
    int total = 0;
    for (const GameModelLoader::Count& record : loader.Records()) {
        out << record.name << ' ' << record.count << '\n';
        total += record.count;
    }
    out << "total " << total << '\n';
    for (const GameModelLoader::Count& record : loader.Records()) {
        const ClassInfo* info = ClassInfo::Find(record.name);
        // Without isRun this lists nothing, and a record whose name belongs to no known class is
        // passed over.
        if (isRun && info && !isRun(*info)) out << "nothing runs " << record.name << '\n';
    }
    const std::vector<std::string> faults = CheckGameData(*game);
    for (const std::string& fault : faults) out << fault << '\n';
    return faults.empty() ? 0 : 1;
}

int DumpFile(const std::string& file, const std::string& path, std::ostream& out, std::ostream& err) {
    const Ref<GameModel> model = Load(file);
    if (!model) {
        out << "no root\n";
        // The whole of an empty file is dumped by saying so, but a place in it cannot be found.
        return path.empty() ? 0 : 1;
    }
    if (Dump(*model, path, out)) return 0;
    err << "no such path: " << path << '\n';
    return 1;
}

bool PrintDifferences(const GameModel* a, const GameModel* b, std::ostream& out) {
    bool any = false;
    DeepCompare().VisitDifferences(a, b, [&](const DeepCompare::Difference& difference) {
        out << difference.path << ": " << difference.a << " -> " << difference.b << '\n';
        // Sets the flag and at the same time asks for the next difference.
        return any = true;
    });
    return any;
}

int Compare(const std::string& a, const std::string& b, std::ostream& out) {
    const Ref<GameModel> first = Load(a), second = Load(b);
    // The bool becomes the exit code: 1 when something differs, 0 when nothing does. A file
    // without a root comes in as null, which the comparison accepts, so two such files are equal.
    return PrintDifferences(first.Get(), second.Get(), out);
}

// A set, so that a name shared by several modifiers is listed once, and in sorted order, in the
// message of Match.
std::set<std::string_view> ActivationNames(const GameModel& game) {
    std::set<std::string_view> names;
    for (const ModModel& bundle : game.GetDescendants<ModModel>())
        for (const Text toggle : bundle.toggles) names.insert(toggle.View());
    return names;
}

// What the modifiers of these names make of a match, and how it begins.
int Match(const std::string& file, const std::vector<Text>& activeMods, std::ostream& out, std::ostream& err) {
    const Ref<GameModel> shared = GameModelLoader(file).Load();
    if (!shared) {
        out << "no root\n";
        return 1;
    }
    const std::set<std::string_view> known = ActivationNames(*shared);
    // All names are checked before anything is printed, and the first unknown one ends the command
    // with 2.
    for (const Text name : activeMods) {
        if (known.contains(name.View())) continue;
        err << fmt::format("no modifier answers to \"{}\"; there are: {}\n", name.View(), fmt::join(known, ", "));
        return 2;
    }
    // The plain match is made by CreateModded too, rather than taking the shared model itself.
    // Whatever it does without modifiers is then on both sides, and only the effect of the names
    // is printed.
    const Ref<GameModel> plain = shared->CreateModded({}), match = shared->CreateModded(activeMods);
    PrintDifferences(plain.Get(), match.Get(), out);
    out << "cash " << ToGeneral(match->cash) << "\nlives " << ToGeneral(match->startingHealth) << '\n';

    const RoundSetModel* set = match->roundSetsByName.Find(match->quorbSet);
    // Shows the first five rounds at most, and none when the match's round set is not found.
    for (int round = 0; set && round < std::min(set->rounds.Length(), 5); ++round) {
        std::vector<std::pair<int, Text>> units;
        for (const QuorbEmissionModel* unit : set->rounds[round]->Emissions())
            units.emplace_back(CeilToInt(unit->time), unit->quorb);
        // Only the tick is compared, and the stable sort keeps the order of Emissions among
        // equals: times 0.4 and 0.9 both round up to tick 1 and stay as they came.
        std::stable_sort(units.begin(), units.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
        for (const auto& [tick, unit] : units)
            out << "round " << round + 1 << ": " << tick << ' ' << unit.View() << '\n';
    }
    return 0;
}

int Patch(const std::string& file, const std::string& json, const std::string& target, std::ostream& err) {
    const Ref<GameModel> model = Load(file);
    const std::string document = ReadText(json);
    if (!model) {
        err << file << " has no root\n";
        return 1;
    }
    // Asked before the patch changes the model. A file that already had faults can still be
    // patched, as the result is then not checked for them; a sound one must stay sound.
    const bool wasSound = CheckGameData(*model).empty();
    JsonOverride patch;
    std::vector<std::string> errors = patch.Override(*model, document);
    if (errors.empty() && wasSound) errors = CheckGameData(*model);
    if (!errors.empty()) {
        // Only the first error is written out, to keep to one line: three errors end in "(and 2
        // more)".
        err << fmt::format("{}: {}", json, errors[0])
            << (errors.size() > 1 ? fmt::format(" (and {} more)", errors.size() - 1) : "") << '\n';
        return 1;
    }
    try {
        // The target is not touched before this point, so a refused patch leaves no file behind.
        FlatFileCodeGen::Generate(*model, target);
    } catch (const GameDataError& error) {  // what the patch made of it has no place in a file
        err << error.what() << '\n';
        return 1;
    }
    // Only a warning: the file has been written and the result stays 0.
    if (!patch.Futile().empty())
        err << fmt::format("warning: every match starts anew with {}; a modifier can change that\n",
                           fmt::join(patch.Futile(), ", "));
    return 0;
}

int WriteSample(const std::string& target) {
    FlatFileCodeGen::Generate(*BuildSample(), target);
    return 0;
}

int RunCommand(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err,
               bool (*isRun)(const ClassInfo&)) {
    const std::size_t count = arguments.size();
    const std::string command = count > 0 ? arguments[0] : "";
    // Looks at every argument, so a file or modifier whose name begins with two dashes is refused
    // as well.
    for (const std::string& argument : arguments) {
        if (!argument.starts_with("--")) continue;
        err << "unknown option " << argument << "; " << kUsage << '\n';
        return 2;
    }
    try {
        // The count includes the command itself, so "patch" with its three files makes 4. A wrong
        // count matches no line and falls through to the usage text.
        if (command == "check" && count == 2) return Check(arguments[1], out, isRun);
        if (command == "dump" && (count == 2 || count == 3))
            return DumpFile(arguments[1], count == 3 ? arguments[2] : "", out, err);
        if (command == "compare" && count == 3) return Compare(arguments[1], arguments[2], out);
        // With a count of 2 the list of names is empty, and the match is played without modifiers.
        if (command == "match" && count >= 2)
            return Match(arguments[1], {arguments.begin() + 2, arguments.end()}, out, err);
        if (command == "patch" && count == 4) return Patch(arguments[1], arguments[2], arguments[3], err);
        if (command == "sample" && count == 2) return WriteSample(arguments[1]);
        // A known command gets here when its count is wrong, and then only the usage is printed.
        // The empty name stands for a call without arguments, which is not called unknown either.
        const std::set<std::string> commands{"", "check", "dump", "compare", "match", "patch", "sample"};
        if (!commands.contains(command)) err << "unknown command " << command << "; ";
        err << kUsage << '\n';
    } catch (const std::runtime_error& error) {  // a file that is damaged, or cannot be read or written
        err << error.what() << '\n';
    }
    // Reached after the usage text and after a caught error alike.
    return 2;
}

}  // namespace

int RunGameData(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err,
                bool (*isRun)(const ClassInfo&)) {
    const int result = RunCommand(arguments, out, err, isRun);
    // Buffered output may fail only when it is flushed. A failure then outweighs the command's own
    // result, so a cut-off listing does not end with 0.
    if (out.flush()) return result;
    err << "the output could not be written\n";
    return 2;
}

const char* GameDataUsage() { return kHelp; }

}  // namespace authoring

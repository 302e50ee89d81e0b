#include "authoring/GameDataTool.h"

#include <fmt/format.h>

#include <system_error>

#include "authoring/DataSets.h"
#include "authoring/DeepCompare.h"
#include "authoring/GraphText.h"
#include "authoring/JsonOverride.h"
#include "loader/FlatFileCodeGen.h"
#include "models/game/GameModel.h"
#include "util/Files.h"

namespace authoring {
namespace {

constexpr const char* kUsage =
    "usage: gamedata check FILE | dump FILE [PATH] | compare A B | patch FILE JSON OUT | write NAME OUT";

Ref<GameModel> Load(const std::string& file) { return GameModelLoader(file).Load(); }

int Check(const std::string& file, std::ostream& out) {
    GameModelLoader loader(file);
    if (!loader.Load()) {
        out << "no root\n";
        return 0;
    }
    int total = 0;
    for (const GameModelLoader::Count& record : loader.Records()) {
        out << record.name << ' ' << record.count << '\n';
        total += record.count;
    }
    out << "total " << total << '\n';
    return 0;
}

int DumpFile(const std::string& file, const std::string& path, std::ostream& out, std::ostream& err) {
    const Ref<GameModel> model = Load(file);
    if (!model) {
        out << "no root\n";
        return path.empty() ? 0 : 1;
    }
    if (Dump(*model, path, out)) return 0;
    err << "no such path: " << path << '\n';
    return 1;
}

int Compare(const std::string& a, const std::string& b, std::ostream& out) {
    const Ref<GameModel> first = Load(a), second = Load(b);
    int result = 0;
    DeepCompare().VisitDifferences(first.Get(), second.Get(), [&](const DeepCompare::Difference& difference) {
        out << difference.path << ": " << difference.a << " -> " << difference.b << '\n';
        result = 1;
        return true;
    });
    return result;
}

int Patch(const std::string& file, const std::string& json, const std::string& target, std::ostream& err) {
    const Ref<GameModel> model = Load(file);
    const std::vector<std::uint8_t> document = ReadFile(json);
    if (!model) {
        err << file << " has no root\n";
        return 1;
    }
    const std::vector<std::string> errors =
        JsonOverride().Override(*model, {reinterpret_cast<const char*>(document.data()), document.size()});
    if (!errors.empty()) {
        err << fmt::format("{}: {}", json, errors[0]) << (errors.size() > 1 ? fmt::format(" (and {} more)", errors.size() - 1) : "") << '\n';
        return 1;
    }
    try {
        FlatFileCodeGen::Generate(*model, target);
    } catch (const GameDataError& error) {  // what the patch made of it has no place in a file
        err << error.what() << '\n';
        return 1;
    }
    return 0;
}

int Write(const std::string& name, const std::string& target, std::ostream& err) {
    std::string names;
    for (const DataSet& set : DataSets()) {
        if (name == set.name) {
            FlatFileCodeGen::Generate(*set.build(), target);
            return 0;
        }
        names += fmt::format("{}{}", names.empty() ? "" : ", ", set.name);
    }
    err << fmt::format("no data set \"{}\"; there are: {}\n", name, names);
    return 2;
}

}  // namespace

int RunGameData(const std::vector<std::string>& arguments, std::ostream& out, std::ostream& err) {
    const std::size_t count = arguments.size();
    const std::string command = count > 0 ? arguments[0] : "";
    try {
        if (command == "check" && count == 2) return Check(arguments[1], out);
        if (command == "dump" && (count == 2 || count == 3)) return DumpFile(arguments[1], count == 3 ? arguments[2] : "", out, err);
        if (command == "compare" && count == 3) return Compare(arguments[1], arguments[2], out);
        if (command == "patch" && count == 4) return Patch(arguments[1], arguments[2], arguments[3], err);
        if (command == "write" && count == 3) return Write(arguments[1], arguments[2], err);
        err << kUsage << '\n';
    } catch (const GameDataError& error) {
        err << error.what() << '\n';
    } catch (const std::system_error& error) {
        err << error.what() << '\n';
    }
    return 2;
}

}  // namespace authoring

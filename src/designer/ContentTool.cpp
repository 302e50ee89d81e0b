#include "designer/ContentTool.h"

#include <fmt/core.h>

#include <filesystem>
#include <system_error>

#include "authoring/Content.h"
#include "designer/Listings.h"
#include "engine/xml/Library.h"
#include "loader/FlatFileCodeGen.h"
#include "models/game/GameModel.h"

namespace designer {
namespace {

using namespace authoring;
using namespace models;
using Arguments = std::vector<std::string>;

constexpr int kDone = 0, kFaults = 1, kWrongArguments = 2;
constexpr const char* kUsage = R"(usage: content build DIR OUT            write the game data
       content check DIR                find every fault
       content show DIR NAME...         a tower's state, a unit or another object, with its values
       content components [WORD...]     the components and their fields
)";

// The documents of one content folder, built.
struct Session {
    explicit Session(const std::string& folder) : library(folder) { game = BuildContent(project, library); }

    int Finish(std::ostream& err) const {
        for (const std::string& line : project.faults.refused.Lines()) err << library.Folder() << '/' << line << '\n';
        return project.faults.refused.IsEmpty() ? kDone : kFaults;
    }

    engine::xml::Library library;
    Project project;
    Ref<GameModel> game;
};

int Build(Session& session, const std::string& file, std::ostream& err) {
    if (session.game) loader::FlatFileCodeGen::Generate(*session.game, file);
    return session.Finish(err);
}

int Check(Session& session, std::ostream& out, std::ostream& err) {
    if (session.game) loader::FlatFileCodeGen::Write(*session.game);
    for (const std::string& line : session.project.faults.reported.Lines())
        out << session.library.Folder() << '/' << line << '\n';
    return session.Finish(err);
}

int Show(Session& session, const Arguments& names, std::ostream& out, std::ostream& err) {
    int result = session.Finish(err);
    for (const std::string& name : names) {
        for (SceneObject* object : session.project.Named(name)) ShowObject(*object, out);
        if (!session.project.Named(name).empty()) continue;
        err << fmt::format("nothing is called '{}'\n", name);
        result = kFaults;
    }
    return result;
}

int Components(const Arguments& words, std::ostream& out, std::ostream& err) {
    int result = kDone;
    for (const std::string& word : words.empty() ? Arguments{""} : words) {
        if (ListComponents(word, out)) continue;
        err << fmt::format("no component has '{}' in its name or its fields\n", word);
        result = kFaults;
    }
    return result;
}

int Run(const Arguments& arguments, std::ostream& out, std::ostream& err) {
    const std::string command = arguments.empty() ? "" : arguments[0];
    const std::size_t count = arguments.size();
    if (command == "components") return Components({arguments.begin() + 1, arguments.end()}, out, err);

    const bool isKnown =
        (command == "build" && count == 3) || (command == "check" && count == 2) || (command == "show" && count >= 3);
    if (!isKnown) {
        err << kUsage;
        return kWrongArguments;
    }
    if (!std::filesystem::is_directory(std::filesystem::path(arguments[1]) / kGameFolder)) {
        err << fmt::format("{} has no folder '{}'\n", arguments[1], kGameFolder);
        return kWrongArguments;
    }
    Session session(arguments[1]);
    if (command == "build") return Build(session, arguments[2], err);
    if (command == "check") return Check(session, out, err);
    return Show(session, {arguments.begin() + 2, arguments.end()}, out, err);
}

}  // namespace

int RunContent(const Arguments& arguments, std::ostream& out, std::ostream& err) {
    try {
        return Run(arguments, out, err);
    } catch (const loader::GameDataError& error) {
        err << error.what() << '\n';
    } catch (const std::system_error& error) { err << error.what() << '\n'; }
    return kFaults;
}

}  // namespace designer

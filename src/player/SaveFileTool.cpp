/*
 * Carries out the commands of a small tool that prints, replaces or creates save files.
 * RunSaveFileTool picks the command and turns whatever is thrown into a message and an exit
 * status. Show and Write both go through Open, which finds out whether a file has a password, and
 * Write saves with the same password or lack of one. New builds a profile from a fresh one and the
 * given members, and saves it through the player code that the game uses.
 */
#include "player/SaveFileTool.h"

#include <fmt/ranges.h>

#include <filesystem>
#include <ostream>

#include "loader/GameModelLoader.h"
#include "models/game/GameModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/PlayerService.h"
#include "player/ProfileNames.h"
#include "player/cloud/PlayerFactory.h"
#include "player/files/Packing.h"
#include "services/Context.h"
#include "util/Files.h"
#include "util/GameFiles.h"

namespace player {
namespace {

using json::Value;

constexpr char kUsage[] =
    "usage: savefile show FILE                  print a save file's header and content as JSON\n"
    "       savefile write FILE JSON_FILE       replace its content; what `show` printed will do\n"
    "       savefile new --home DIR JSON_FILE   make a new player, with these members laid over his profile\n"
    "                                           (the game keeps him only with \"HasCompletedTutorial\": true)\n";

// Puts the file's name in front of whatever is wrong with its content.
template <class Work>
auto About(const std::string& path, Work work) {
    try {
        return work();
    } catch (const std::system_error&) {
        // A system_error is itself a runtime_error, so this handler has to stand first, or the
        // file would be named twice.
        throw;  // it names the file already
    } catch (const std::runtime_error& error) { throw std::runtime_error(path + ": " + error.what()); }
}

struct Opened {
    FileFormatV1 header;
    // Null when the file was readable without a password. Write hands it on, so that a plain file
    // stays plain.
    std::shared_ptr<const PasswordGenerator> passwords;
    Value content;
};

Opened Read(std::string_view bytes, const std::shared_ptr<const PasswordGenerator>& passwords) {
    const std::unique_ptr<FileReader> reader = CreateFileReader(bytes, passwords.get());
    const FileFormatV1 header = reader->ReadFileFormat();
    return {header, passwords, json::Parse(reader->ReadFileContent())};
}

// Nothing in a file says whether it has a password: it has one if it cannot be read without.
Opened Open(const std::string& path, const services::ServicesSettings& settings) {
    return About(path, [&] {
        const std::string bytes = disk::Read(path);
        // The type of the error has to be looked at in here, since About passes a runtime error on
        // as a plain one with the file's name in front.
        try {
            return Read(bytes, nullptr);
        } catch (const DamagedData&) { return Read(bytes, PlayerSavePasswordGenerator(settings)); }
    });
}

void Show(const std::string& path, const services::ServicesSettings& settings, std::ostream& out) {
    const Opened file = Open(path, settings);
    const Value header = Value::Object({{"SaveCount", file.header.SaveCount},
                                        {"Guid", file.header.Guid->ToString()},
                                        {"DateCreated", file.header.DateCreated->ToString()},
                                        {"DateModified", file.header.DateModified->ToString()},
                                        {"Encrypted", file.passwords != nullptr}});
    out << json::Write(Value::Object({{"header", header}, {"content", file.content}}), {.indented = true}) << "\n";
}

bool IsFromShow(const Value& document) {
    // The count matters: a document with these two members and others besides is taken for content
    // as it stands.
    return document.Find("header") && document.Find("content") && document.Members().size() == 2;
}

Value ReadContent(const std::string& jsonPath) {
    const Value document = About(jsonPath, [&] { return json::Parse(disk::Read(jsonPath)); });
    return IsFromShow(document) ? document["content"] : document;
}

// A test whose profile misspells a name would pass for the wrong reason. Without game data beside the program nothing
// is known.
void RequireKnownNames(const std::string& jsonPath) {
    const std::filesystem::path assets = util::ProgramFolder() + "/assets";
    const std::string text = disk::Read(jsonPath);
    const Value members = json::Parse(text);
    std::error_code failure;
    // What `show` printed has its names one level deeper, under "content", so the check would
    // report "header" itself as an unknown member.
    if (IsFromShow(members) || !std::filesystem::exists(assets / util::kGameDataFile, failure)) return;
    util::Names maps;
    // If the folder cannot be opened the loop has nothing to go through, and with no maps known
    // the map names go unchecked.
    for (const auto& file : std::filesystem::directory_iterator(assets / "files/maps", failure))
        if (file.path().extension() == ".xml") ++maps[file.path().stem()];
    const auto model = loader::GameModelLoader(assets / util::kGameDataFile).LoadUnchecked();
    std::vector<std::string> faults = FindUnknownNames(text, members, *model, maps);
    // Puts the file before the line number, so "12: there is no tower" becomes "new.json:12: there
    // is no tower".
    for (std::string& fault : faults) fault = fmt::format("{}:{}", jsonPath, fault);
    if (!faults.empty()) throw std::runtime_error(fmt::format("{}", fmt::join(faults, "\n")));
}

void Write(const std::string& path, const std::string& jsonPath, const services::ServicesSettings& settings) {
    // Opening the file and checking the new content both come before the save, so that a failure
    // in either leaves the file as it was.
    const Opened opened = Open(path, settings);
    const Value content = ReadContent(jsonPath);
    // Other save files may hold something else, so the profile's rules apply to this name alone.
    // The converted profile is thrown away; what counts is whether the conversion throws.
    if (disk::NameOf(path) == PlayerService::PLAYER_SAVE_FILE_NAME) {
        About(jsonPath, [&] { json::FromValue<ProfileModel>(content); });  // or the game would set it aside
    }
    // Opened once more, now as a file that can be saved, with the password it was found to have
    // and the strategy of PlayerService.
    File<Value> file = FileStorage::Load<Value>(path, {opened.passwords, PlayerService::SAVE_STRATEGY});
    file.SetContentAndSave(std::make_shared<Value>(content));
}

// All that can be wrong with the JSON is found before the home folder is touched.
void New(const std::string& home, const std::string& jsonPath, const services::ServicesSettings& settings) {
    const std::shared_ptr<ProfileModel> profile = ProfileModel::ForNewPlayer();
    const Value members = ReadContent(jsonPath);
    About(jsonPath, [&] { json::PopulateFrom(members, *profile); });
    RequireKnownNames(jsonPath);

    const Folders folders = Folders::Under(home);
    // Declared before the services and the player, so it is destroyed after them and holds until
    // they are done.
    const FolderLock lock(folders);
    services::Context online(settings);
    online.network.isOffline = true;
    GameContext context(online, {folders}, 0);
    // Stands in for PlayerService. It has the same configuration, so the file name, password
    // version and strategy are those the game will look for.
    const PlayerServiceComponent service(context, PlayerService::ConfigurationFor(context));
    const std::shared_ptr<KavuPlayer> player = PlayerFactory(context, service.Zelk(), service.Options).LoadDebug();
    // A profile whose copies could not be read counts as a player too, and is not written over.
    if (player->Data || player->profileWasLost) throw std::runtime_error(home + " has a player already");
    player->Data = profile;
    // The second time for his backup.
    if (!player->TrySave() || !player->TrySave()) throw std::runtime_error(home + " cannot be written to");
}

}  // namespace

int RunSaveFileTool(const std::vector<std::string>& arguments, const services::ServicesSettings& settings,
                    std::ostream& out, std::ostream& errors) {
    const auto is = [&](std::string_view command, std::size_t count) {
        // The size is compared first, so that an empty list is not asked for its first argument.
        // The count includes the command itself.
        return arguments.size() == count && arguments[0] == command;
    };
    try {
        if (is("show", 2)) {
            Show(arguments[1], settings, out);
        } else if (is("write", 3)) {
            Write(arguments[1], arguments[2], settings);
        } else if (is("new", 4) && arguments[1] == "--home" && !arguments[2].empty()) {
            New(arguments[2], arguments[3], settings);
        } else {
            // Reached also without arguments, with the wrong number of them, or with an empty DIR
            // after --home.
            errors << kUsage;
            return 2;
        }
        return 0;
    } catch (const std::exception& error) {
        errors << "savefile: " << error.what() << "\n";
        return 2;
    }
}

const char* SaveFileUsage() { return kUsage; }

}  // namespace player

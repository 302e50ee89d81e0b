/*
 * Runs the host from the command line, or does one of two small jobs on its data: sending a gift
 * or renewing a password. The first argument picks the command, and each command reads its own
 * options through Arguments. A mistake in them is thrown as UsageError and ends with the usage
 * text and status 2, any other failure with status 1. Serving depends on its order: the database
 * is examined before the host opens it, and the end signals are blocked before the host starts its
 * threads.
 */
#include "host/HostTool.h"

#include <arpa/inet.h>
#include <fmt/core.h>
#include <getopt.h>
#include <malloc.h>
#include <poll.h>
#include <sys/signalfd.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>

#include "host/Host.h"
#include "host/Repair.h"
#include "host/Stores.h"
#include "services/Socket.h"
#include "util/DateTime.h"
#include "util/Files.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace host {
namespace {

// The usage text names both numbers again, so they must be changed together.
constexpr int kUsualPort = 9339, kUsualRelayPort = 9340;

constexpr char kUsage[] = R"(usage: vezado-services [OPTIONS]
       vezado-services gift [--data DIR] --to EMAIL --loot TEXT --message TEXT
       vezado-services password [--data DIR] --for EMAIL    prints a new one, and logs the account out everywhere

  --data DIR                     accounts, saves and scores (~/.local/share/vezado-services);
                                 files in DIR/www are served in place of the shipped ones
  --listen ADDRESS               127.0.0.1; 0.0.0.0 lets other machines in
  --port N                       9339; 0 picks a free one
  --relay-port N                 9340, where co-op matches connect; a free one with --port 0
  --relay-address ADDRESS:PORT   what lobbies name as their relay, where a router stands between
  --date 2030-01-01T12:00:00Z    where its clock starts
  --tls-cert FILE --tls-key FILE speak https
  --until-input-ends             end when the standard input does
  --renew-damaged                set a damaged database aside, and begin anew with what can be read of it
)";

// For what the user can put right on the command line. RunHostTool has to catch it ahead of
// std::exception, its base.
class UsageError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// The options given, by name without the dashes. One given twice keeps its last value. A switch is
// kept with an empty value, so ask for it with Has.
class Arguments {
public:
    // `names` take a value; `switches` do not.
    Arguments(int argc, char** argv, std::initializer_list<const char*> names,
              std::initializer_list<const char*> switches) {
        std::vector<option> options;
        for (const char* name : names) options.push_back({name, required_argument, nullptr, 0});
        for (const char* name : switches) options.push_back({name, no_argument, nullptr, 0});
        // getopt_long finds the end of the list by an entry of zeros.
        options.push_back({});
        // With 0, glibc's getopt starts afresh, whatever it parsed before in this process.
        optind = 0;
        // Keeps getopt from printing its own message beside that of UsageError.
        opterr = 0;
        // The "+" stops at the first word that is no option, instead of moving it behind the
        // others; the check after the loop then reports it.
        for (int index = 0, found; (found = getopt_long(argc, argv, "+", options.data(), &index)) != -1;) {
            // Each entry above has no flag and the value 0, so a known option returns 0, and
            // anything else is an error.
            if (found != 0) throw UsageError(fmt::format("{} is unknown, or lacks its value", argv[optind - 1]));
            // The name comes from the list and not from argv, since getopt_long also takes an
            // unambiguous beginning, such as --li for --listen.
            values_[options[index].name] = optarg ? optarg : "";
        }
        if (optind < argc) throw UsageError(fmt::format("what is \"{}\"?", argv[optind]));
    }

    bool Has(const std::string& name) const { return values_.contains(name); }
    // `otherwise` stands in only for an option that is absent; one given as empty stays empty.
    std::string Get(const std::string& name, const std::string& otherwise = "") const {
        return Has(name) ? values_.at(name) : otherwise;
    }
    std::string Require(const std::string& name) const {
        if (Get(name).empty()) throw UsageError("--" + name + " is missing");
        return Get(name);
    }

private:
    std::map<std::string, std::string> values_;
};

// 0 passes, as it asks for a free port.
int ParsePort(const std::string& text) {
    const std::optional<int> port = util::ParseNumber<int>(text);
    if (!port || *port < 0 || *port > 65535) throw UsageError("\"" + text + "\" is no port");
    return *port;
}

// A name will not do: of its addresses a peer might take one on which the relay does not listen.
RelayAddress ParseRelayAddress(const std::string& text) {
    // The last colon is the one before the port, because an IPv6 address has its own: "[::1]:9340"
    // is split into "[::1]" and "9340", and then loses its brackets. Without a colon, `ip` is the
    // whole text, and the check below refuses it.
    const std::size_t colon = text.rfind(':');
    std::string ip = text.substr(0, colon);
    if (ip.starts_with('[') && ip.ends_with(']')) ip = ip.substr(1, ip.size() - 2);
    // Large enough for either kind of address. Only whether the parsing succeeds matters; the text
    // is what is returned.
    in6_addr parsed;
    if (colon == text.npos ||
        (inet_pton(AF_INET, ip.c_str(), &parsed) != 1 && inet_pton(AF_INET6, ip.c_str(), &parsed) != 1))
        throw UsageError("--relay-address takes an address in numbers and a port, such as 192.0.2.7:9340");
    return {ip, ParsePort(text.substr(colon + 1))};
}

std::string DataFolder(const Arguments& arguments) {
    // An empty --data is an error and does not fall back to the default, whereas an empty
    // environment variable counts as unset.
    if (arguments.Has("data")) return arguments.Require("data");
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/vezado-services";
    if (const char* home = std::getenv("HOME"); home && *home)
        return std::string(home) + "/.local/share/vezado-services";
    throw UsageError("--data is missing, and there is no home folder");
}

HostOptions OptionsFrom(const Arguments& arguments) {
    HostOptions options{.dataFolder = DataFolder(arguments), .webFolders = {util::ProgramFolder() + "/www"}};
    options.http = {arguments.Get("listen", options.http.address),
                    ParsePort(arguments.Get("port", std::to_string(kUsualPort))), arguments.Get("tls-cert"),
                    arguments.Get("tls-key")};
    // Passes when both are given or neither is.
    if (options.http.tlsCertificate.empty() != options.http.tlsKey.empty())
        throw UsageError("--tls-cert and --tls-key go together");
    // With --port 0 the relay also takes a free port unless told otherwise, so such a host does
    // not need 9340 to be free. With --port 8000 it stays at 9340.
    options.relayPort = ParsePort(arguments.Get("relay-port", std::to_string(options.http.port ? kUsualRelayPort : 0)));
    if (arguments.Has("relay-address")) options.relayAddress = ParseRelayAddress(arguments.Get("relay-address"));
    if (arguments.Has("date")) {
        const std::optional<util::DateTime> date = util::DateTime::Parse(arguments.Get("date"));
        if (!date) throw UsageError("--date takes the form 2030-01-01T12:00:00Z");
        options.startDate = date->ToUniversalTime().ToUnixMilliseconds();
    }
    options.settings = services::ServicesSettings::Shipped();
    return options;
}

// To be called before any thread starts, so that none of them gets these signals. They can then be read as a file.
int TakeEndSignals() {
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGTERM);
    sigaddset(&signals, SIGINT);
    // A blocked signal does not end the process but waits to be read from the descriptor. New
    // threads inherit this mask from the one that makes them.
    sigprocmask(SIG_BLOCK, &signals, nullptr);
    return signalfd(-1, &signals, SFD_CLOEXEC);
}

// poll skips a descriptor of -1, so without `watchesInput` only a signal ends the wait.
void WaitForEnd(int signals, bool watchesInput) {
    pollfd files[] = {{signals, POLLIN, 0}, {watchesInput ? STDIN_FILENO : -1, POLLIN, 0}};
    while (true) {
        // Nothing is ready when poll was interrupted, so it starts over.
        if (poll(files, 2, -1) <= 0) continue;
        char ignored[256];
        // If no signal woke poll, the input did, so the read does not block. What it reads is
        // dropped; 0 marks the end of the input, and an error counts as the end too.
        if (files[0].revents != 0 || read(STDIN_FILENO, ignored, sizeof ignored) <= 0) return;
    }
}

// A missing copy is no reason not to serve, so it gives just a warning.
void TryKeepCopy(const std::string& dataFolder) {
    try {
        KeepCopy(dataFolder);
    } catch (const std::runtime_error& error) {
        util::LogWarning(fmt::format("The database has no new copy: {}", error.what()));
    }
}

void Serve(int argc, char** argv) {
    const Arguments arguments(argc, argv,
                              {"data", "listen", "port", "relay-port", "relay-address", "date", "tls-cert", "tls-key"},
                              {"until-input-ends", "renew-damaged"});
    const HostOptions options = OptionsFrom(arguments);
    if (!IsLoopbackAddress(options.http.address) && options.http.tlsCertificate.empty())
        util::LogWarning("Passwords from other machines travel unencrypted. Give --tls-cert and --tls-key.");
    // Or every thread that once hashed a password would keep that memory for itself.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    services::relay::RaiseDescriptorLimit();

    // This must come before Host, which would open and migrate the same file. Damage ends the
    // program unless --renew-damaged was given, so nobody loses data without having asked for a
    // new start.
    if (const std::string damage = DamageOf(options.dataFolder); !damage.empty()) {
        const std::string message = fmt::format("{} is damaged: {}", DatabaseFile(options.dataFolder), damage);
        if (!arguments.Has("renew-damaged")) throw std::runtime_error(message);
        util::LogWarning(message);
        fmt::print("its database was damaged, and is kept as {}\n", RenewDatabase(options.dataFolder));
    }
    const int signals = TakeEndSignals();
    const Host host(options);
    util::LogInformation(fmt::format("The relay listens on port {}", host.relay.Port()));
    fmt::print("listening on {}\n", host.Url());
    // Output into a pipe is buffered, and a program that waits there for the address would not see
    // it yet.
    std::fflush(stdout);
    // By now the host's constructor has opened the database and brought its tables up to date.
    if (arguments.Has("renew-damaged")) TryKeepCopy(options.dataFolder);
    // On return `host` is destroyed, which stops its server first and then the rest.
    WaitForEnd(signals, arguments.Has("until-input-ends"));
}

// For the commands below, during which the host may be running.
std::string ExistingDataFolder(const Arguments& arguments) {
    const std::string folder = DataFolder(arguments);
    // Database would make a missing folder, so a mistyped --data would otherwise end in a new,
    // empty database.
    if (!std::filesystem::is_directory(folder)) throw std::runtime_error(folder + ": no host has its data there");
    return folder;
}

void Gift(int argc, char** argv) {
    const Arguments arguments(argc, argv, {"data", "to", "loot", "message"}, {});
    const std::string email = arguments.Require("to");
    const std::string loot = arguments.Require("loot"), message = arguments.Require("message");
    // This is a connection of its own, perhaps beside that of a running host; SQLite's locks keep
    // their writes apart, and each waits a while for the other.
    Database database(ExistingDataFolder(arguments));
    // This is the machine's date. A host started with --date keeps its offset only in its own
    // memory, where this command cannot see it.
    SendGift(database, email, loot, message, Clock(std::nullopt).Now());
    fmt::print("the gift waits in the inbox of {}\n", email);
}

void Password(int argc, char** argv) {
    const Arguments arguments(argc, argv, {"data", "for"}, {});
    const std::string email = arguments.Require("for");
    Database database(ExistingDataFolder(arguments));
    // Nothing but the password goes to the standard output, so a script can take it from there.
    fmt::print("{}\n", ResetPassword(database, email));
}

}  // namespace

int RunHostTool(int argc, char** argv) {
    try {
        // Without arguments the command is empty, and the host serves. So it does for any other
        // word, but a mistyped command such as "gfit" is then refused by Arguments.
        const std::string_view command = argc > 1 ? argv[1] : "";
        // Moved on by one, argv has the command in the place of the program's name, which getopt
        // skips.
        if (command == "gift") Gift(argc - 1, argv + 1);
        else if (command == "password") Password(argc - 1, argv + 1);
        else Serve(argc, argv);
        return 0;
    } catch (const UsageError& error) {
        fmt::print(stderr, "vezado-services: {}\n{}", error.what(), kUsage);
        return 2;
    } catch (const std::exception& error) {
        fmt::print(stderr, "vezado-services: {}\n", error.what());
        return 1;
    }
}

const char* HostUsage() { return kUsage; }

}  // namespace host

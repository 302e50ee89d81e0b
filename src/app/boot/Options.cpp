/*
 * Turns the command line into Options. Read first checks each value by itself while getopt_long
 * walks the arguments, and then checks which options may go together, so their order does not
 * matter. What it refuses ends in BadOptions, with a text that names the argument or the rule. A
 * new option needs an entry in kOptions, a case in Read and a line in Usage.
 */
#include "app/boot/Options.h"

#include <getopt.h>

#include <fmt/format.h>

#include "engine/script/Command.h"
#include "util/DateTime.h"
#include "util/TextFormat.h"

namespace app {
namespace {

// Starting at 256 keeps these codes apart from the characters that getopt_long returns itself,
// such as ':' and '?'.
enum Name { kHome = 256, kSize, kServices, kDev, kScript, kClock, kDate, kSeed, kShow, kRecord, kPreview };

constexpr option kOptions[] = {
    {"home", required_argument, nullptr, kHome},
    {"size", required_argument, nullptr, kSize},
    {"services", required_argument, nullptr, kServices},
    {"dev", no_argument, nullptr, kDev},
    {"script", required_argument, nullptr, kScript},
    {"clock", required_argument, nullptr, kClock},
    {"date", required_argument, nullptr, kDate},
    {"seed", required_argument, nullptr, kSeed},
    {"show", no_argument, nullptr, kShow},
    {"record", required_argument, nullptr, kRecord},
    {"preview", required_argument, nullptr, kPreview},
    {},
};

template <class T>
T Require(std::optional<T> value, std::string_view wanted) {
    // Names the value through optarg, so it may be called only while that option is being handled.
    if (!value) throw BadOptions(fmt::format("'{}' is not {}", optarg, wanted));
    return *value;
}

std::optional<bool> IsVirtual(std::string_view clock) {
    return clock == "virtual" || clock == "real" ? std::optional(clock == "virtual") : std::nullopt;
}

std::optional<std::string> Services(std::string text) {
    // Only the start of an address is checked, not whether a host follows.
    const bool isOne = text == "none" || text.starts_with("http://") || text.starts_with("https://");
    return isOne ? std::optional(text) : std::nullopt;
}

}  // namespace

const char* Options::Usage() {
    return R"(usage: vezado [--home DIR] [--size 1920x1080] [--services URL|none] [--dev]
              [--script FILE|- [--clock virtual|real] [--date 2030-01-01T12:00:00Z] [--seed N]
               [--show | --record FILE.wav]]

  --home      keeps saves, settings, cache and log in this folder
  --size      of the window, in pixels
  --services  the host of accounts, events and co-op; without it the game starts one of its own
  --dev       allows cheats and development screens
  --script    plays by these commands (docs/scripts.md), without a window unless --show is given
  --clock     virtual: every frame is 1/60 s, as fast as can be; real: for peers of a shared match
  --date      at which the game's calendar starts
  --seed      makes chance repeat
  --record    writes all that would be heard into this file
  --preview   shows one scene or document with only the engine's components awake; with --dev, all
)";
}

Options Options::Read(int count, char** arguments) {
    Options options;
    // Stays empty without --clock, so that an explicit "real" can be told from no choice at all.
    std::optional<bool> isVirtual;
    // In glibc an optind of 0 starts a fresh scan, and an opterr of 0 silences getopt's own
    // messages, as BadOptions carries the text.
    optind = opterr = 0;
    // The leading colon makes a missing value come back as ':' rather than '?'. An option given
    // twice keeps its last value.
    for (int name; (name = getopt_long(count, arguments, ":", kOptions, nullptr)) != -1;) {
        switch (name) {
            case kHome: options.home = optarg; break;
            case kSize:
                options.size = Require(engine::script::ReadScreenSize(optarg), "a size such as 1280x720");
                break;
            case kServices: options.services = Require(Services(optarg), "an http or https address, or none"); break;
            case kDev: options.dev = true; break;
            case kScript: options.script = optarg; break;
            case kClock: isVirtual = Require(IsVirtual(optarg), "virtual or real"); break;
            // For example, 2030-01-01T12:00:00Z becomes 1893499200000.
            case kDate: options.date = Require(util::DateTime::Parse(optarg), "a date").ToUnixMilliseconds(); break;
            case kSeed: options.seed = Require(util::ParseNumber<std::int64_t>(optarg), "a whole number"); break;
            case kShow: options.show = true; break;
            case kRecord: options.record = optarg; break;
            case kPreview: options.preview = optarg; break;
            case ':': throw BadOptions(fmt::format("{} needs a value", arguments[optind - 1]));
            default: throw BadOptions(fmt::format("there is no option {}", arguments[optind - 1]));
        }
    }
    // GNU getopt moves plain arguments behind the options, so a stray word is found here even if
    // it came first.
    if (optind < count) throw BadOptions(fmt::format("'{}' is no option", arguments[optind]));
    // An empty --script counts as none, so these options are refused with it too.
    if (!options.IsScripted() && (isVirtual || options.date || options.seed || options.show)) {
        throw BadOptions("--clock, --date, --seed and --show go with --script");
    }
    if (options.HasWindow() && !options.record.empty()) throw BadOptions("--record goes with --script, without --show");
    // A script without --clock runs on the virtual clock; a game without a script never does.
    options.virtualClock = options.IsScripted() && isVirtual.value_or(true);
    return options;
}

}  // namespace app

/*
 * Plays script lines against a running stage: a line becomes a Command, a table picks its handler,
 * and the handler injects input events and runs frames. Play reads the lines and hands them to
 * Run, which turns exceptions into an outcome and the text of an answer. What has to wait goes
 * through Retry, which asks a check once a frame until it names no obstacle or the time is up. The
 * handlers share fields: said_ gathers lines for the answer, refusal_ and exception_ hold what
 * listeners heard from the game meanwhile, and pointer_ and held_ carry the state of the pointer
 * from one command to the next.
 */
#include "engine/script/Player.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <filesystem>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "async/Loop.h"
#include "engine/Input.h"
#include "engine/assets/AudioClip.h"
#include "engine/draw/DrawList.h"
#include "engine/script/Screen.h"
#include "engine/ui/Controls.h"
#include "engine/ui/ScrollView.h"
#include "engine/world/AudioSource.h"
#include "util/Log.h"
#include "util/Scope.h"
#include "util/TextFormat.h"

namespace engine::script {
namespace {

using Kind = InputEvent::Kind;

// What has not moved for so long is still, whatever its animators are busy with.
constexpr int kFramesOfRest = 30;
constexpr double kLongestSettling = 3;  // seconds that `check` waits for animations
constexpr double kSecondsForMaybe = 2;  // that `click T maybe` waits for its target

// Thrown for a command that was understood but did not come off. Run gives Outcome::failed for it
// and Outcome::bad for a BadCommand, and ClickIfShown catches this type alone, so a BadCommand
// passes straight through it.
class Failure : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// Splits at "+" and keeps the order as written, which TapKey relies on. The callers read the whole
// list before they send anything, so an unknown name in the middle leaves no key pressed.
std::vector<Key> ReadKeys(std::string_view names) {
    std::vector<Key> keys;
    while (!names.empty()) {
        const std::string_view name = util::TakeUntil(names, '+');
        const std::optional<Key> key = FindKey(name);
        if (!key) throw BadCommand(fmt::format("there is no key '{}': write Escape, Return, F1 or Q", name));
        keys.push_back(*key);
    }
    return keys;
}

// An object with this tag takes the pointer on behalf of the world that a camera shows below it.
bool StandsForWorld(const Object* object) { return object && object->tag == "World"; }

// An empty string means that nothing is in the way, as Retry expects of its checks.
std::string Hindrance(const Target& target, const Object* cover, std::string_view help) {
    return cover ? fmt::format("{} is covered by {}{}", target.written, NameAndPlaceOf(*cover), help) : "";
}

// How to get at an object that is covered where it was aimed at.
std::string WayAround(const Object& object, const Object& cover, const Target& target) {
    // Without an "@" find gives npos, and substr then keeps the whole name.
    const std::string name = target.written.substr(0, target.written.find('@'));
    // Tries nine places, the middle first, and names the first that is both visible and free.
    for (const float y : {0.5f, 0.2f, 0.8f}) {
        for (const float x : {0.5f, 0.2f, 0.8f}) {
            // Scripts count shares from the top, rectangles from the bottom: a y of 0.2 in the
            // script is 0.8 here.
            const Vector2 pixel = object.WorldRect().At({x, 1 - y});
            if (VisibleRect(object).Contains(pixel) && !CoverOf(object, pixel))
                return fmt::format(": write {}@{:.1f},{:.1f}", name, x, y);
        }
    }
    // No place was free. If a blocker lies above the object, whatever would take a press on the
    // cover is the thing to click first. Without such a receiver there is no hint.
    const Object* sheet = IsBehindBlocker(object) ? Pointer::PressReceiver(const_cast<Object*>(&cover)) : nullptr;
    return sheet ? fmt::format(": click {} first", sheet->name.View()) : "";
}

// Goes outwards through all ancestors, so that an object in nested scroll views is brought into
// sight in each of them. A view is left alone if the object belongs to it without being in its
// scrolled content.
void Reveal(const Object& object) {
    for (const Object* above = object.Parent(); above; above = above->Parent()) {
        ScrollView* view = above->Get<ScrollView>();
        if (view && object.IsWithin(view->Content())) view->Reveal(object);
    }
}

double SecondsOf(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Gives an empty string once the expectation holds, and otherwise the reason for Retry. Without a
// text it is enough that one object is found; with a text, some label in one of the objects must
// show exactly that.
std::string ExpectationMissed(const Target& target, const std::optional<std::string>& text, bool isWanted) {
    std::vector<std::string> texts;
    bool isShown = false;
    for (const Object* object : FindShown(target)) {
        for (const std::string& shown : TextsWithin(*object)) texts.push_back(Quoted(shown));
        // The gathered texts are already in quotes, so the wanted one is quoted too before they
        // are compared.
        isShown |= !text || std::ranges::count(texts, Quoted(*text));
    }
    if (isShown == isWanted) return {};
    if (isShown) return target.written + " is shown";
    if (texts.empty()) return target.written + (text ? " has no text" : " is not shown");
    // Here text has a value: without one, any object found would have set isShown, and with none
    // found the line above has returned. An empty text is left out because find would see it in
    // everything.
    const auto hasPart = [&](const std::string& shown) { return !text->empty() && shown.find(*text) != shown.npos; };
    return fmt::format("{} shows {}{}", target.written, fmt::join(texts, ", "),
                       std::ranges::any_of(texts, hasPart) ? kWriteAll : "");
}

}  // namespace

Player::Player(Stage& stage) : stage_(stage) {
    // The first exception is kept until Run or Play reports it. Retry and Wait look at it as well,
    // and stop waiting as soon as there is one.
    Listen(async::Loop::Current().onException, [this](std::string_view text) {
        if (exception_.empty()) exception_ = text;
    });
    // Here the latest refusal wins; Run clears it before a line begins.
    Listen(stage.GetInput().onRefused, [this](std::string_view what) { refusal_ = what; });
    // Names pile up over any number of lines until the command "sounds" takes them.
    Listen(AudioSource::onClipBegun, [this](const AudioClip& clip) { sounds_.push_back(clip.name); });
}

Player::Outcome Player::Play(const std::string& file) {
    const bool isFile = file != "-";
    const int descriptor = isFile ? open(file.c_str(), O_RDONLY | O_CLOEXEC) : STDIN_FILENO;
    if (descriptor < 0) {
        util::LogError(fmt::format("{}: {}", file, std::strerror(errno)));
        return Outcome::bad;
    }
    // Standard input was not opened here, so it stays open.
    const util::OnScopeExit closing([&] {
        if (isFile) close(descriptor);
    });

    Outcome worst = Outcome::ok;
    // Blank lines and comments are counted too, so the number in the log is that of the line in
    // the file.
    for (int number = 1; const std::optional<std::string> line = NextLine(descriptor); ++number) {
        const Answer answer = Run(*line);
        std::fputs(answer.text.c_str(), stdout);
        // Standard output into a pipe is buffered in blocks. Without the flush, a program that
        // waits for the answer before it writes its next line would wait for ever.
        std::fflush(stdout);
        // The outcomes are numbered by how bad they are, so the greater one is the worse.
        worst = std::max(worst, answer.outcome);
        if (isFile && worst != Outcome::ok) util::LogError(fmt::format("{}:{}: {}", file, number, *line));
        if (hasQuit_ || (isFile && worst != Outcome::ok)) break;
    }
    // Run takes the exceptions that come during a line. What is left here came between lines, for
    // instance in the frames that NextLine runs, and must still spoil the result.
    return exception_.empty() ? worst : std::max(worst, Outcome::failed);
}

// On the real clock the game goes on while the next line is being thought of.
std::optional<std::string> Player::NextLine(int descriptor) {
    std::size_t end;
    // One read may bring several lines or part of one. Whatever lies behind the first line end
    // stays in unread_ for the next call.
    while ((end = unread_.find('\n')) == unread_.npos) {
        // With a timeout of 0 poll just asks, and a frame is run for as long as there is nothing
        // to read. On a virtual clock no frames run here and read blocks, so that game time
        // depends on the commands and not on how fast they arrive.
        pollfd ready{descriptor, POLLIN};
        while (!async::Loop::Current().HasVirtualClock() && !stage_.IsQuitting() && poll(&ready, 1, 0) == 0) RunFrame();
        char bytes[4096];
        const ssize_t count = read(descriptor, bytes, sizeof bytes);
        // A read of 0 is the end of the input. A last line without a line end is then given once,
        // and as the exchange empties unread_, the next call gives nothing. An error other than
        // EINTR ends the input in the same way.
        if (count > 0) unread_.append(bytes, count);
        else if (count < 0 && errno == EINTR) continue;
        else return unread_.empty() ? std::nullopt : std::optional(std::exchange(unread_, {}));
    }
    std::string line = unread_.substr(0, end);
    unread_.erase(0, end + 1);
    return line;
}

Player::Answer Player::Run(std::string_view line) {
    Answer answer;
    std::string reason;
    // A refusal from frames between the lines must not be blamed on this one.
    refusal_.clear();
    try {
        Command command(line);
        // An exception that is already waiting is not lost by this return: it stays for the next
        // line that has a command, or for the end of Play.
        if (command.Name().empty()) return answer;
        Perform(command);
        // A line that expects a refusal turns the rule round: it fails if the game accepts what it
        // does.
        if (command.ExpectsRefusal() && refusal_.empty()) throw Failure("the game has refused nothing");
        if (!command.ExpectsRefusal() && !refusal_.empty()) throw Failure(refusal_);
    } catch (const std::exception& error) {
        // Anything else that a handler throws, such as an error of the file system, counts as
        // failed.
        answer.outcome = dynamic_cast<const BadCommand*>(&error) ? Outcome::bad : Outcome::failed;
        reason = error.what();
    }
    // An exception of the game takes the place of the command's own reason, and fails a command
    // that went well. The maximum keeps a bad command bad.
    if (!exception_.empty()) {
        answer.outcome = std::max(answer.outcome, Outcome::failed);
        reason = std::exchange(exception_, {});
    }
    // The reason has to fit on the answer's last line, by which a reader tells "ok" from "failed:
    // ".
    std::ranges::replace(reason, '\n', ' ');
    // What was said is told after a failure too: "check" lists its defects this way and then
    // throws.
    for (const std::string& said : std::exchange(said_, {})) answer.text += "  " + said + "\n";
    answer.text += answer.outcome == Outcome::ok ? "ok\n" : "failed: " + reason + "\n";
    return answer;
}

void Player::Perform(Command& command) {
    static constexpr std::pair<std::string_view, void (Player::*)(Command&)> kCommands[] = {
        {"click", &Player::Click},     {"press", &Player::Press},       {"move", &Player::Move},
        {"release", &Player::Release}, {"wheel", &Player::Wheel},       {"resize", &Player::Resize},
        {"key", &Player::TapKey},      {"keydown", &Player::KeyDown},   {"keyup", &Player::KeyUp},
        {"type", &Player::Type},       {"wait", &Player::Wait},         {"expect", &Player::Expect},
        {"texts", &Player::Texts},     {"controls", &Player::Controls}, {"sounds", &Player::Sounds},
        {"shot", &Player::Shot},       {"page", &Player::Page},         {"check", &Player::Check},
        {"quit", &Player::Quit},       {"textures", &Player::Textures}, {"cost", &Player::Cost},
    };
    for (const auto& [name, perform] : kCommands) {
        if (name != command.Name()) continue;
        // After the end of the game RunFrame does nothing, so a command could have no effect. Only
        // "quit" still makes sense.
        if (stage_.IsQuitting() && name != "quit") throw Failure("the game has ended");
        return (this->*perform)(command);
    }
    // Names that people know from elsewhere, and what to write here.
    static constexpr std::pair<std::string_view, std::string_view> kHabits[] = {
        {"drag", "press A, move B, release"},
        {"sleep", "wait 1"},
        {"pause", "wait 1"},
        {"screenshot", "shot a.png"},
        {"picture", "shot a.png"},
        {"tap", "click A"},
        {"touch", "click A"},
        {"hover", "move A"},
        {"scroll", "wheel A 3"},
        {"write", "type \"TEXT\""},
        {"enter", "key Enter"},
        {"assert", "expect A"},
        {"exit", "quit"},
    };
    std::string known;
    for (const auto& [habit, right] : kHabits)
        if (habit == command.Name()) throw BadCommand(fmt::format("there is no command '{}': write {}", habit, right));
    for (const auto& [name, perform] : kCommands) known += fmt::format("{}{}", known.empty() ? "" : ", ", name);
    throw BadCommand(fmt::format("there is no command '{}'; there are {}", command.Name(), known));
}

void Player::RunFrame() {
    // Loops that wait for something by running frames must test IsQuitting themselves, since from
    // here on no time passes in the game.
    if (stage_.IsQuitting()) return;
    const double begin = SecondsOf(CLOCK_MONOTONIC);
    stage_.RunFrame();
    stage_.Present();
    // Measured before the wait for the next frame, so that "cost" tells the work of a frame and
    // not the pause after it.
    slowestFrame_ = std::max(slowestFrame_, SecondsOf(CLOCK_MONOTONIC) - begin);
    if (!async::Loop::Current().HasVirtualClock()) stage_.GetDevice().WaitForFrame(stage_.targetFrameRate);
}

// Each event gets the pointer's last place, keys included, and a frame of its own. Thus a press
// and its release are never seen in the same frame.
void Player::Send(InputEvent event) {
    event.position = pointer_;
    stage_.GetInput().Inject(std::move(event));
    RunFrame();
}

// Asks at least once, even with no patience at all, and runs no frame if nothing is in the way at
// the first look. It returns when the obstacle is gone and throws Failure in all other cases.
void Player::Retry(double seconds, util::FunctionRef<std::string()> obstacle, const Target* target) {
    const double end = async::RealTime() + seconds;
    for (std::string reason; !(reason = obstacle()).empty(); RunFrame()) {
        if (stage_.IsQuitting()) throw Failure("the game has ended");
        if (async::RealTime() < end && exception_.empty()) continue;
        // Time is up. The reason that the check gave is now replaced by a fuller one if the target
        // is not shown; that search is too long to do each frame.
        const std::vector<Object*> shown = target && !target->IsPoint() ? FindShown(*target) : std::vector<Object*>();
        if (target && !target->IsPoint() && shown.empty()) reason = WhyNotShown(*target);
        // A popup is named as the cause unless one of the objects found lies in front of the
        // blockers. With nothing found any_of is false, so then a popup is named too. A hint to
        // write the whole text stands for itself.
        const bool isInFront = std::ranges::any_of(shown, [](Object* object) { return !IsBehindBlocker(*object); });
        const std::string popup = isInFront || reason.ends_with(kWriteAll) ? "" : OpenPopup();
        throw Failure(popup.empty() ? reason : fmt::format("{} ({})", popup, reason));
    }
}

std::string Player::AimAtPoint(const Target& target, bool mustBeFree, Vector2& pixel) const {
    if (target.kind == Target::Kind::pixel) {
        // Scripts count pixels from the top and the screen from the bottom: on a screen 720 high,
        // 100 becomes 620. Such a place is taken as it is, without a look at what covers it.
        pixel = {target.point.x, stage_.GetDevice().ScreenSize().y - target.point.y};
        return {};
    }
    const std::optional<Vector2> shown = PixelOf(target.point.ToVector3().ToDisplaySpace(false));
    if (!shown) return "no map is shown";
    pixel = *shown;
    // "move" may go to a covered place, "press" may not.
    const Object* cover = mustBeFree ? Pointer::ObjectAt(pixel) : nullptr;
    return Hindrance(target, StandsForWorld(cover) ? nullptr : cover, ": take another place of the map");
}

// Returns what is in the way, or an empty string with the place to aim at in pixel. It scrolls the
// object into sight as it goes, and needs the same Watch from frame to frame to tell whether the
// object is still.
std::string Player::AimAtObject(const Target& target, Watch& watch, Vector2& pixel) const {
    std::vector<Object*> found = FindShown(target);
    if (found.empty()) return target.written + " is not shown";
    // Of several, those behind a blocker are dropped, as a player could not mean them. If all are
    // behind one, none is dropped, so that at least one is left for what follows.
    if (found.size() > 1 && !std::ranges::all_of(found, [](Object* object) { return IsBehindBlocker(*object); })) {
        std::erase_if(found, [](const Object* object) { return IsBehindBlocker(*object); });
    }
    if (found.size() > 1)
        return fmt::format("{} is {} and {}", target.written, NameAndPlaceOf(*found[0]), NameAndPlaceOf(*found[1]));

    Object& object = *found.front();
    if (IsOnCanvas(object)) {
        Reveal(object);
        // The share is taken within the object's own rectangle and then carried through its
        // matrix, so it also holds for a turned or scaled object.
        pixel = object.WorldMatrix().Flat()(object.LocalRect().At({target.point.x, 1 - target.point.y}));
    } else if (const auto shown = PixelOf(object.WorldPosition())) {
        // An object of the world is aimed at where it stands; the share in the target plays no
        // part.
        pixel = *shown;
    } else {
        return target.written + " is not shown";
    }

    // The new Watch starts at 0 frames of rest, so a single move begins the count anew.
    const Watch before = std::exchange(watch, {object, PlaceWithoutPoses(object), pixel});
    if (before.object == watch.object && before.point == pixel) watch.framesAtRest = before.framesAtRest + 1;
    // At the first look there is no earlier object to compare with, so this is false and at least
    // one more frame is run before the aim can succeed.
    const bool isStill = before.object == watch.object && before.place == watch.place && !IsAnimated(object);
    // An animator may run on without moving anything. After 30 frames at the same pixel the object
    // is taken as still all the same.
    if (!isStill && watch.framesAtRest < kFramesOfRest) return target.written + " is moving";
    if (!Rect::FromCorners({0, 0}, stage_.GetDevice().ScreenSize()).Contains(pixel))
        return NameAndPlaceOf(object) + " is off the screen";
    const Object* cover = CoverOf(object, pixel);
    if (!IsOnCanvas(object)) return Hindrance(target, StandsForWorld(cover) ? nullptr : cover, "");
    return Hindrance(target, cover, cover ? WayAround(object, *cover, target) : "");
}

void Player::MoveTo(const Target& target, double patience, bool mustBeFree) {
    Watch watch;
    Vector2 pixel;
    const auto aim = [&] {
        return target.IsPoint() ? AimAtPoint(target, mustBeFree, pixel) : AimAtObject(target, watch, pixel);
    };
    Retry(patience, aim, &target);
    // The pointer is moved only after the aim has succeeded, so a failure leaves it where it was.
    pointer_ = pixel;
    Send({.kind = Kind::pointerMove});
}

// False if there was none to wait for.
bool Player::AwaitScreen(double patience) {
    const auto isOnItsWay = [this] { return isScreenOnItsWay && isScreenOnItsWay(); };
    if (!isOnItsWay()) return false;
    Retry(patience, [&] { return std::string(isOnItsWay() ? "a screen is still opening or closing" : ""); });
    RunFrame();  // what it covered takes keys from the next frame on
    return true;
}

void Player::Click(Command& command) {
    if (command.TakeLast("maybe")) return ClickIfShown(command);
    Press(command);
    Release(command);
}

// A notice may also go by itself while it is aimed at.
void Player::ClickIfShown(Command& command) {
    // TakeTarget uses up the words, and Press needs them again, so the target is read from a copy.
    const Target target = Command(command).TakeTarget();
    const auto isMissing = [&] { return ExpectationMissed(target, {}, true); };
    try {
        Retry(kSecondsForMaybe, isMissing);
        Press(command);
    } catch (const Failure&) {
        // Whatever went wrong, it does not matter if the target has gone by now. If it is still
        // there, the failure is real.
        if (!isMissing().empty()) return;
        throw;
    }
    Release(command);
}

void Player::Press(Command& command) {
    // The button has to be taken off first, because a target takes all the words that are left.
    const PointerButton button = command.TakeLast("right") ? PointerButton::right : PointerButton::left;
    const Target target = command.TakeTarget();
    // A screen that was opening or closing may have moved or covered the target, so it is aimed at
    // again after each such wait.
    do MoveTo(target, command.Patience(), true);
    while (AwaitScreen(command.Patience()));
    const Object* pressed = Pointer::PressReceiver(Pointer::ObjectAt(pointer_));
    const Control* control = pressed ? pressed->Get<Control>() : nullptr;
    // The click is sent nevertheless. Run makes a failure of this refusal, or is content with it
    // if the line expects one.
    if (control && !control->IsInteractable()) refusal_ = NameAndPlaceOf(*pressed) + " is disabled";
    Send({.kind = Kind::pointerDown, .button = held_ = button});
}

void Player::Move(Command& command) { MoveTo(command.TakeTarget(), command.Patience(), false); }

void Player::Release(Command& command) {
    command.RequireEnd();
    Send({.kind = Kind::pointerUp, .button = held_});
}

void Player::Wheel(Command& command) {
    // The number stands last and must go before Move reads the target. "wheel A 3" is sent as -3.
    const float notches = command.TakeLastNumber();
    Move(command);
    Send({.kind = Kind::wheel, .wheel = {0, -notches}});
}

void Player::Resize(Command& command) {
    const std::optional<Vector2> size = ReadScreenSize(command.TakeRest());
    if (!size) throw BadCommand("resize needs a size such as 1280x720");
    stage_.GetDevice().SetScreenSize(*size);
    RunFrame();
    RunFrame();
}

void Player::SendKeys(const std::vector<Key>& keys, Kind kind) {
    for (const Key key : keys) Send({.kind = kind, .key = key});
}

void Player::TapKey(Command& command) {
    // A misspelt key is reported at once and not after the wait for a screen.
    std::vector<Key> keys = ReadKeys(command.TakeRest());
    AwaitScreen(command.Patience());
    SendKeys(keys, Kind::keyDown);
    // Keys go up in the opposite order: for two keys joined by "+", the first is down for the
    // whole time that the second is.
    std::ranges::reverse(keys);
    SendKeys(keys, Kind::keyUp);
    // Under a popup most keys do nothing. That is a fault only if the game refused the key. If not, it is just said:
    // the key may have closed another popup.
    constexpr Key answers[] = {Key::Escape, Key::Return, Key::KeypadEnter, Key::Space};
    if (stage_.GetInput().IsTyping() || std::ranges::find_first_of(keys, answers) != keys.end()) return;
    if (std::string popup = OpenPopup(); !popup.empty())
        (refusal_.empty() ? said_.emplace_back() : refusal_) = std::move(popup);
}

void Player::KeyDown(Command& command) {
    const std::vector<Key> keys = ReadKeys(command.TakeRest());
    AwaitScreen(command.Patience());
    SendKeys(keys, Kind::keyDown);
}

// The counterpart of KeyDown, which leaves its keys down. It does not wait for a screen, so a held
// key can be let go at any time.
void Player::KeyUp(Command& command) { SendKeys(ReadKeys(command.TakeRest()), Kind::keyUp); }

void Player::Type(Command& command) {
    std::string text = command.TakeRest();
    if (!stage_.GetInput().IsTyping()) throw Failure("no field is in focus");
    Send({.kind = Kind::text, .text = std::move(text)});
}

void Player::Wait(Command& command) {
    // The small allowance spares an extra frame when the steps of the clock add up to a little
    // less than the time asked for, say 0.99999 instead of 1.
    const double end = async::RealTime() + command.TakeLastNumber() - 1e-4;
    command.RequireEnd();
    do RunFrame();
    while (async::RealTime() < end && !stage_.IsQuitting() && exception_.empty());
}

void Player::Expect(Command& command) {
    if (command.TakeFirst("not")) throw BadCommand("write 'expect no " + command.TakeRest() + "'");
    const bool isWanted = !command.TakeFirst("no");
    // The text in quotes stands behind the target and has to be taken before it.
    const std::optional<std::string> text = command.TakeLastText();
    const Target target = command.TakeTarget();
    if (target.IsPoint()) throw BadCommand("expect needs a name or a text");
    Retry(command.Patience(), [&] { return ExpectationMissed(target, text, isWanted); }, &target);
}

void Player::Texts(Command& command) {
    command.RequireEnd();
    said_ = ListTexts();
}

void Player::Controls(Command& command) {
    command.RequireEnd();
    said_ = ListControls();
}

void Player::Sounds(Command& command) {
    command.RequireEnd();
    said_ = std::exchange(sounds_, {});
}

// Counts the time of all threads, also those of a driver that draws in software.
void Player::Cost(Command& command) {
    command.RequireEnd();
    const Gauge now{async::FrameCount(), SecondsOf(CLOCK_PROCESS_CPUTIME_ID), SecondsOf(CLOCK_MONOTONIC)};
    const Gauge before = std::exchange(gauge_, now);
    // At least 1, so that there is no division by zero if no frame has run since the last time.
    // With 120 frames, 0.6 s of processor and 2 s of clock, the answer has 5 ms each and 60 a
    // second.
    const double frames = std::max<double>(static_cast<double>(now.frames - before.frames), 1);
    said_ = {fmt::format("{:.0f} frames, {:.1f} ms of processor each, {:.1f} a second, the slowest {:.0f} ms", frames,
                         (now.processor - before.processor) / frames * 1000, frames / (now.clock - before.clock),
                         std::exchange(slowestFrame_, 0) * 1000)};
}

void Player::Textures(Command& command) {
    command.RequireEnd();
    DrawList list;
    stage_.Draw(list);
    std::vector<const Texture*> textures;
    double total = 0;
    for (const auto& batch : list.Batches()) {
        // Many batches may share a texture, which takes its memory once.
        if (!batch.texture || std::ranges::count(textures, batch.texture)) continue;
        const Texture& texture = *textures.emplace_back(batch.texture);
        // Counts 4 bytes a pixel, and a third more for mipmaps: 1024 by 1024 is 4.2 MB, or 5.6 MB
        // with them.
        const double megabytes =
            4e-6 * texture.Width() * texture.Height() * (texture.GetSampling().mipmaps ? 4 / 3.0 : 1);
        said_.push_back(fmt::format("{} {:.1f} MB", texture.Name(), megabytes));
        total += megabytes;
    }
    said_.push_back(fmt::format("in all {:.0f} MB", total));
}

void Player::Shot(Command& command) {
    const std::filesystem::path file = command.TakeRest();
    // The comparison is exact, so "a.PNG" is turned down as well.
    if (file.extension() != ".png") throw BadCommand("a picture is a PNG: let its name end in .png");
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    DrawList list;
    stage_.Draw(list);
    stage_.GetDevice().SavePng(stage_.GetDevice().Capture(list), file);
}

void Player::Page(Command& command) {
    std::string javaScript = command.TakeRest();
    if (!runInPage) throw Failure("no page is open");
    // The task is held here while Retry runs frames, and its result is read only once it is no
    // longer pending.
    const async::Task<std::string> result = runInPage(std::move(javaScript));
    Retry(command.Patience(), [&] { return std::string(result.IsPending() ? "the page does not answer" : ""); });
    if (std::string text = result.Result(); !text.empty()) said_.push_back(std::move(text));
}

void Player::Check(Command& command) {
    command.RequireEnd();
    // The limit is needed because an animation that repeats would otherwise hold up the check for
    // ever. Defects are then looked for in whatever state the screen is.
    const double end = async::RealTime() + kLongestSettling;
    while (IsAnythingAnimated() && async::RealTime() < end && !stage_.IsQuitting()) RunFrame();
    said_ = ListDefects();
    if (!said_.empty())
        throw Failure(fmt::format("{} defect{} on the screen", said_.size(), said_.size() == 1 ? "" : "s"));
}

void Player::Quit(Command& command) {
    command.RequireEnd();
    // Does not end the stage: Play sees this after the answer and leaves its loop.
    hasQuit_ = true;
}

}  // namespace engine::script

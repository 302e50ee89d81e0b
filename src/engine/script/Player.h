#pragma once

#include <optional>
#include <string>
#include <vector>

#include "async/Task.h"
#include "engine/Device.h"
#include "engine/objects/Object.h"
#include "engine/script/Command.h"

namespace engine {
class Stage;
}

namespace engine::script {

// Plays the program in a person's place: it runs the frames, and gives them input as a device would. The commands are
// in docs/scripts.md.
class Player final : public async::Living {
public:
    enum class Outcome : std::uint8_t { ok = 0, failed = 1, bad = 2 };  // as exit statuses
    struct Answer {
        Outcome outcome = Outcome::ok;
        std::string text;  // whole lines; none for a comment
    };

    explicit Player(Stage& stage);

    Answer Run(std::string_view line);
    // Lines from a file until the first that fails, or from standard input ("-") to its end; answers go to standard
    // output. Gives the worst outcome.
    Outcome Play(const std::string& file);

    // In the open web view, if there is one; gives the value as text.
    util::Delegate<async::Task<std::string>(std::string javaScript)> runInPage;
    util::Delegate<bool()> isScreenOnItsWay;  // which ignores clicks and keys until it has come

private:
    // How a target has behaved over the last frames.
    struct Watch {
        Weak<Object> object;
        Vector2 place, point;
        int framesAtRest = 0;
    };

    void Perform(Command& command);
    void Click(Command& command);
    void ClickIfShown(Command& command);
    void Press(Command& command);
    void Move(Command& command);
    void Release(Command& command);
    void Wheel(Command& command);
    void Resize(Command& command);
    void TapKey(Command& command);
    void KeyDown(Command& command);
    void KeyUp(Command& command);
    void Type(Command& command);
    void Wait(Command& command);
    void Expect(Command& command);
    void Texts(Command& command);
    void Controls(Command& command);
    void Sounds(Command& command);
    void Textures(Command& command);
    void Cost(Command& command);
    void Shot(Command& command);
    void Page(Command& command);
    void Check(Command& command);
    void Quit(Command& command);

    void RunFrame();
    void Send(InputEvent event);
    void SendKeys(const std::vector<Key>& keys, InputEvent::Kind kind);
    bool AwaitScreen(double patience);
    void Retry(double seconds, util::FunctionRef<std::string()> obstacle, const Target* target = nullptr);
    void MoveTo(const Target& target, double patience, bool mustBeFree);
    std::string AimAtPoint(const Target& target, bool mustBeFree, Vector2& pixel) const;
    std::string AimAtObject(const Target& target, Watch& watch, Vector2& pixel) const;
    std::optional<std::string> NextLine(int descriptor);

    Stage& stage_;
    Vector2 pointer_{0, 0};
    PointerButton held_ = PointerButton::left;
    std::vector<std::string> said_, sounds_;
    std::string exception_, refusal_, unread_;
    // When "cost" was last asked; seconds.
    struct Gauge {
        std::int64_t frames;
        double processor, clock;
    } gauge_{};
    double slowestFrame_ = 0;  // since then
    bool hasQuit_ = false;
};

}  // namespace engine::script

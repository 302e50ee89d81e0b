#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Keys.h"
#include "engine/assets/Texture.h"
#include "engine/draw/Rect.h"

namespace engine {

struct AudioClip;
class DrawList;

enum class PointerButton : std::uint8_t { left, right, middle, back, forward };

struct InputEvent {
    enum class Kind : std::uint8_t {
        pointerMove,
        pointerDown,
        pointerUp,
        pointerLeave,
        wheel,
        keyDown,
        keyUp,
        text,
        resize,
        focusGained,
        focusLost,
        quit,
    };

    Kind kind;
    Vector2 position{};  // of the pointer, in pixels from the bottom left
    PointerButton button = PointerButton::left;
    Vector2 wheel{};  // in notches; y is positive away from the player
    Key key = Key::None;
    bool isRepeat = false;  // the key is being held
    std::string text;
};

// A sound that is playing. One that has ended is known no more, and nothing that is said to it has an effect.
enum class Voice : std::uint64_t { none };

struct VoiceSettings {
    float volume = 1;
    float pitch = 1;
    bool loop = false;
    bool paused = false;

    friend bool operator==(const VoiceSettings&, const VoiceSettings&) = default;
};

// The inside of the window, in pixels of the desktop from its top left.
struct WindowPlace {
    int x, y, width, height;
    unsigned long x11Window;  // 0 under other window systems
};

// All that the engine needs of the machine it runs on. `platform` has the real one.
class Device {
public:
    virtual ~Device() = default;

    // Appends what has happened since the last call.
    virtual void PollEvents(std::vector<InputEvent>& events) = 0;
    virtual void SetTextInput(bool on) = 0;  // `text` events come only while it is on

    virtual Vector2 ScreenSize() const = 0;   // in pixels
    virtual float Density() const = 0;        // pixels for one point of the desktop
    virtual Vector2 DesktopSize() const = 0;  // in pixels
    virtual void SetScreenSize(Vector2 pixels) = 0;
    virtual bool IsFullScreen() const = 0;
    virtual void SetFullScreen(bool on) = 0;
    virtual bool IsVisible() const = 0;  // false while minimised and without a window: there is no use in drawing
    virtual void Appear() {}             // before the first frame: a window that has nothing to show yet is not seen
    virtual void Leave() {}              // for good: the program ends its work without being seen or heard
    virtual void SetIcon(const Pixels& icon) = 0;
    virtual WindowPlace Place() const {
        return {0, 0, util::TruncToInt(ScreenSize().x), util::TruncToInt(ScreenSize().y), 0};
    }

    virtual void Expect(const Texture&) {}  // it will be drawn soon, and is made ready in the background
    virtual bool DrawsInSoftware() const { return false; }  // no graphics card helps
    virtual void Present(const DrawList& list) = 0;
    // Sleeps until a frame of so many a second is due; returns at once if waiting for the display took that long.
    virtual void WaitForFrame(int framesPerSecond) = 0;
    // Draws without showing. Throws std::runtime_error if the machine cannot draw.
    virtual Pixels Capture(const DrawList& list) = 0;

    virtual void SavePng(const Pixels& pixels, const std::string& path) = 0;  // throws std::runtime_error
    // Of a PNG or JPEG file whose size has been looked at: call Texture::Decode.
    virtual std::optional<Pixels> DecodePicture(std::span<const std::uint8_t> file) = 0;

    virtual std::string Clipboard() = 0;
    virtual void SetClipboard(const std::string& text) = 0;
    virtual void ShowMessage(const std::string& title, const std::string& text) = 0;  // returns when it is closed
    // In the player's browser. Anything but an http or https address is refused, with an error.
    bool OpenAddress(std::string_view address);

    virtual Voice StartVoice(const AudioClip& clip, const VoiceSettings& settings, float fromSeconds) = 0;
    virtual void ChangeVoice(Voice voice, const VoiceSettings& settings) = 0;
    virtual void StopVoice(Voice voice) = 0;

protected:
    virtual bool OpenInBrowser(const std::string& address) = 0;
};

// Shows and sounds nothing, and keeps what it was told: for tests.
class NullDevice : public Device {
public:
    struct Sounding {
        const AudioClip* clip;
        VoiceSettings settings;
        Voice voice;
    };

    Vector2 size{1920, 1080};
    bool fullScreen = false;
    std::vector<InputEvent> pending;
    std::string clipboard;
    std::vector<std::string> messages, openedAddresses;
    std::vector<Sounding> voices;  // started and not yet stopped
    int voicesStarted = 0;

    void PollEvents(std::vector<InputEvent>& events) override;
    void SetTextInput(bool) override {}
    Vector2 ScreenSize() const override { return size; }
    float Density() const override { return 1; }
    Vector2 DesktopSize() const override { return {1920, 1080}; }
    void SetScreenSize(Vector2 pixels) override;
    bool IsFullScreen() const override { return fullScreen; }
    void SetFullScreen(bool on) override { fullScreen = on; }
    bool IsVisible() const override { return false; }
    void SetIcon(const Pixels&) override {}
    void Present(const DrawList&) override {}
    void WaitForFrame(int) override {}
    Pixels Capture(const DrawList& list) override;
    void SavePng(const Pixels& pixels, const std::string& path) override;
    std::optional<Pixels> DecodePicture(std::span<const std::uint8_t>) override { return {}; }
    std::string Clipboard() override { return clipboard; }
    void SetClipboard(const std::string& text) override { clipboard = text; }
    void ShowMessage(const std::string&, const std::string& text) override { messages.push_back(text); }
    Voice StartVoice(const AudioClip& clip, const VoiceSettings& settings, float fromSeconds) override;
    void ChangeVoice(Voice voice, const VoiceSettings& settings) override;
    void StopVoice(Voice voice) override;

protected:
    bool OpenInBrowser(const std::string& address) override;
};

}  // namespace engine

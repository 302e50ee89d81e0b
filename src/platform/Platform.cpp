/*
 * Provides the engine's device in two kinds. Desktop has a window and paints a frame either
 * straight through the renderer or, where OpenGL runs without a graphics card, through Economy,
 * which may find that nothing needs to be shown. Offscreen serves scripts: it logs what would need
 * a player, mixes sound only into a recording, and sets up its graphics late. Both hold their pace
 * with a FramePacer, and both leave picture files to the same functions.
 */
#include "platform/Platform.h"

#include <SDL.h>
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <clocale>
#include <cmath>
#include <thread>

#include "platform/Economy.h"
#include "platform/Events.h"
#include "platform/Pictures.h"
#include "platform/Recorder.h"
#include "platform/Renderer.h"
#include "platform/Speaker.h"
#include "platform/TextureLoader.h"
#include "platform/Window.h"
#include "util/Log.h"

namespace platform {
namespace {

using engine::DrawList;
using engine::InputEvent;
using engine::Pixels;
using engine::Vector2;
using engine::Voice;
using engine::VoiceSettings;

// Also the size of a device without a window, and what DesktopSize answers if SDL cannot tell the
// desktop's mode.
constexpr Vector2 kUsualSize{1920, 1080};
constexpr Vector2 kSmallestWindow{640, 360};
constexpr float kShareOfDesktop = 0.85f;  // that a window of no given size takes, in the shape of the usual one

// A frame is due one period after the last one was due, not after it was finished, so the work on
// a frame is taken off the wait. At 60 frames a second, 5 ms of work leave about 11.7 ms of sleep.
class FramePacer {
public:
    void Wait(double seconds) {
        const auto period = std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
        due_ = std::max(due_ + period, Clock::now());  // a late frame is not made up for
        std::this_thread::sleep_until(due_);
    }

private:
    using Clock = std::chrono::steady_clock;
    // Starts at the clock's zero, which on Linux is when the machine was started, so the first
    // Wait returns at once.
    Clock::time_point due_;
};

class Desktop final : public engine::Device {
public:
    explicit Desktop(const DeviceOptions& options) : window_(Window::Place::desktop, options.title) {
        SDL_SetWindowMinimumSize(window_, static_cast<int>(kSmallestWindow.x), static_cast<int>(kSmallestWindow.y));
        const Vector2 room = DesktopSize() * kShareOfDesktop;
        // The smaller ratio keeps the shape and fits both ways. On a desktop of 1920 x 1200 the
        // room is 1632 x 1020, the ratios are 0.85 and 0.94, and the window becomes 1632 x 918.
        const float fitting = std::min(room.x / kUsualSize.x, room.y / kUsualSize.y);
        SetScreenSize(options.size == Vector2::zero ? kUsualSize * fitting : options.size);
        // On a desktop SDL begins with text input switched on; here it waits for SetTextInput.
        SDL_StopTextInput();
        // Not zero means that the driver refuses to wait for the display. WaitForFrame then relies
        // on its own clock alone.
        isSynchronised_ = SDL_GL_SetSwapInterval(1) == 0;
        if (!renderer_.DrawsInSoftware()) return;
        // Must come before the first texture is loaded: the room made for an atlas and the later
        // uploads into it both count their levels from this setting.
        renderer_.SampleCheaply();
        economy_.emplace(renderer_);
    }

    void PollEvents(std::vector<InputEvent>& events) override {
        speaker_.Update();
        loader_.Update();
        UpdateScreenSaver();
        for (SDL_Event event; SDL_PollEvent(&event);) {
            // Translate gives nothing for EXPOSED, so it is caught here. Otherwise Economy would
            // go on believing that the screen still shows the last frame.
            const bool isUncovered = event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_EXPOSED;
            if (isUncovered && economy_) economy_->Uncover();
            // Density and height are asked anew for each event, since the window may have changed
            // its size in between.
            if (auto translated = Translate(event, Density(), ScreenSize().y)) events.push_back(std::move(*translated));
        }
    }
    void SetTextInput(bool on) override { on ? SDL_StartTextInput() : SDL_StopTextInput(); }

    // At least one pixel each way. A width of zero would make Density zero as well, and
    // SetScreenSize divides by it.
    Vector2 ScreenSize() const override {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(window_, &width, &height);
        return {static_cast<float>(std::max(width, 1)), static_cast<float>(std::max(height, 1))};
    }
    // Pixels for each desktop point: a window 960 points wide with 1920 pixels has 2.
    float Density() const override {
        int width = 0;
        SDL_GetWindowSize(window_, &width, nullptr);
        return ScreenSize().x / static_cast<float>(std::max(width, 1));
    }
    Vector2 DesktopSize() const override {
        const SDL_DisplayMode mode = DesktopMode();
        return mode.w > 0 ? Vector2{static_cast<float>(mode.w), static_cast<float>(mode.h)} * Density() : kUsualSize;
    }
    // SDL takes points: 1920 x 1080 pixels at density 2 are asked for as 960 x 540. The window is
    // centred after it has its new size, because the centre is reckoned from that, and on the
    // display where it already is.
    void SetScreenSize(Vector2 pixels) override {
        const Vector2 points = pixels * (1 / Density());
        const int middle = SDL_WINDOWPOS_CENTERED_DISPLAY(std::max(SDL_GetWindowDisplayIndex(window_), 0));
        SDL_SetWindowSize(window_, static_cast<int>(std::lround(points.x)), static_cast<int>(std::lround(points.y)));
        SDL_SetWindowPosition(window_, middle, middle);
    }
    bool IsFullScreen() const override { return SDL_GetWindowFlags(window_) & SDL_WINDOW_FULLSCREEN; }
    // The DESKTOP kind keeps the display's own mode and only stretches the window over it.
    void SetFullScreen(bool on) override { SDL_SetWindowFullscreen(window_, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0); }
    bool IsVisible() const override {
        return !(SDL_GetWindowFlags(window_) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN));
    }
    void Appear() override {
        SDL_ShowWindow(window_);
        if (!economy_) return;
        // The driver only learns the window's new size with the frame that it shows next.
        DrawList nothing;
        nothing.Begin(ScreenSize());
        renderer_.Draw(nothing);
        SDL_GL_SwapWindow(window_);
    }
    void Leave() override {
        speaker_.StopAll();
        SDL_HideWindow(window_);
    }
    // Position and size are in SDL's desktop points, not in pixels as ScreenSize is.
    engine::WindowPlace Place() const override {
        engine::WindowPlace place{.x11Window = X11WindowOf(window_)};
        SDL_GetWindowPosition(window_, &place.x, &place.y);
        SDL_GetWindowSize(window_, &place.width, &place.height);
        return place;
    }
    // SDL makes a copy of its own, so the surface may go at the end of the line.
    void SetIcon(const Pixels& icon) override { SDL_SetWindowIcon(window_, ToSurface(icon).get()); }

    void Expect(const engine::Texture& texture) override { loader_.Expect(texture); }
    bool DrawsInSoftware() const override { return renderer_.DrawsInSoftware(); }
    // Without a swap the screen keeps the last frame. Then no driver waits for the display either,
    // and the pacer alone holds the rate.
    void Present(const DrawList& list) override {
        if (!IsVisible()) return;
        if (economy_ && !economy_->Draw(list)) return;
        if (!economy_) renderer_.Draw(list);
        SDL_GL_SwapWindow(window_);
    }
    void WaitForFrame(int framesPerSecond) override {
        // SDL gives 0 for a rate that it does not know.
        const int displayRate = DesktopMode().refresh_rate > 0 ? DesktopMode().refresh_rate : 60;
        const int rate = framesPerSecond > 0 ? framesPerSecond : displayRate;
        // Two clocks of nearly one rate would beat against each other, so where the display sets the pace ours runs a
        // little ahead. It still holds when a driver does not wait after all.
        const bool displaySetsPace = isSynchronised_ && IsVisible() && rate + 1 >= displayRate;
        // At 60 frames on a 60 Hz display this waits 15.8 ms instead of 16.7, so the display's
        // signal ends the frame and not our clock. A wish for 30 there fails the test and takes
        // the full 33.3 ms, while 59 still passes because of the added one.
        pacer_.Wait((displaySetsPace ? 0.95 : 1.0) / rate);
    }
    // Goes past Economy, so the picture has the whole list at full resolution.
    Pixels Capture(const DrawList& list) override { return renderer_.Capture(list); }
    void SavePng(const Pixels& pixels, const std::string& path) override { WritePng(pixels, path); }
    std::optional<Pixels> DecodePicture(std::span<const std::uint8_t> file) override { return ReadPngOrJpeg(file); }

    std::string Clipboard() override {
        // The text belongs to the caller and must go back through SDL_free, which happens after it
        // has been copied into the string.
        const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
        return text ? text.get() : "";
    }
    void SetClipboard(const std::string& text) override { SDL_SetClipboardText(text.c_str()); }
    void ShowMessage(const std::string& title, const std::string& text) override {
        // Where the player's locale is not installed, SDL's own window would break off at the first umlaut.
        if (const locale_t own = newlocale(LC_ALL_MASK, "", nullptr)) freelocale(own);
        else setenv("LC_ALL", "C.UTF-8", 1);
        // While the window is hidden the box stands alone instead of belonging to it.
        SDL_Window* owner = SDL_GetWindowFlags(window_) & SDL_WINDOW_HIDDEN ? nullptr : window_;
        if (SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, title.c_str(), text.c_str(), owner) != 0) {
            util::LogWarning(fmt::format("{}: {}", title, text));
        }
    }

    Voice StartVoice(const engine::AudioClip& clip, const VoiceSettings& settings, float fromSeconds) override {
        return speaker_.Start(clip, settings, fromSeconds);
    }
    void ChangeVoice(Voice voice, const VoiceSettings& settings) override { speaker_.Change(voice, settings); }
    void StopVoice(Voice voice) override { speaker_.Stop(voice); }

private:
    // It hands the address to xdg-open as one argument.
    bool OpenInBrowser(const std::string& address) override { return SDL_OpenURL(address.c_str()) == 0; }

    // Stays all zero if SDL fails, which the callers test for. A window whose display is unknown
    // has a negative index, and the first display stands in.
    SDL_DisplayMode DesktopMode() const {
        SDL_DisplayMode mode{};
        SDL_GetDesktopDisplayMode(std::max(SDL_GetWindowDisplayIndex(window_), 0), &mode);
        return mode;
    }

    // The order of these members matters. The renderer's constructor already calls OpenGL and
    // needs the window before it; the loader and Economy refer to the renderer and must be gone
    // before it goes.
    Window window_;
    Renderer renderer_;
    TextureLoader loader_{window_, renderer_};
    // Empty with a graphics card, which is how the methods above choose between the two ways to
    // draw.
    std::optional<Economy> economy_;
    Speaker speaker_;
    FramePacer pacer_;
    bool isSynchronised_ = false;
};

// For scripts. What would be shown in a box or a browser is logged.
class Offscreen final : public engine::NullDevice {
public:
    explicit Offscreen(const DeviceOptions& options) {
        size = options.size == Vector2::zero ? kUsualSize : options.size;
        if (!options.recording.empty()) recorder_.emplace(options.recording);
    }

    void PollEvents(std::vector<InputEvent>& events) override {
        if (recorder_) recorder_->Update();
        NullDevice::PollEvents(events);
    }
    void WaitForFrame(int framesPerSecond) override { pacer_.Wait(1.0 / (framesPerSecond > 0 ? framesPerSecond : 60)); }
    Pixels Capture(const DrawList& list) override {
        // A script that captures nothing thus needs neither a display nor OpenGL.
        if (!graphics_) graphics_ = std::make_unique<Graphics>();
        return graphics_->renderer.Capture(list);
    }
    void SavePng(const Pixels& pixels, const std::string& path) override { WritePng(pixels, path); }
    std::optional<Pixels> DecodePicture(std::span<const std::uint8_t> file) override { return ReadPngOrJpeg(file); }
    void ShowMessage(const std::string& title, const std::string& text) override {
        util::LogWarning(fmt::format("{}: {}", title, text));
    }
    Voice StartVoice(const engine::AudioClip& clip, const VoiceSettings& settings, float fromSeconds) override {
        // Without a recording there is no voice to change or stop, so the two methods below then
        // do nothing.
        return recorder_ ? recorder_->speaker.Start(clip, settings, fromSeconds) : Voice::none;
    }
    void ChangeVoice(Voice voice, const VoiceSettings& settings) override {
        if (recorder_) recorder_->speaker.Change(voice, settings);
    }
    void StopVoice(Voice voice) override {
        if (recorder_) recorder_->speaker.Stop(voice);
    }

private:
    // Held together so that the window comes first and goes last, as the renderer needs its
    // context.
    struct Graphics {
        Window window{Window::Place::nowhere, ""};
        Renderer renderer;
    };

    // Without its query, which may hold a secret.
    bool OpenInBrowser(const std::string& address) override {
        // Cut at the first "?" or "#". With neither, find_first_of gives npos and the whole
        // address is logged.
        util::LogInformation("A browser would open " + address.substr(0, address.find_first_of("?#")));
        return true;
    }

    std::unique_ptr<Graphics> graphics_;
    std::optional<Recorder> recorder_;
    FramePacer pacer_;
};

}  // namespace

std::unique_ptr<engine::Device> OpenDevice(const DeviceOptions& options) {
    if (options.window) return std::make_unique<Desktop>(options);
    return std::make_unique<Offscreen>(options);
}

}  // namespace platform

/*
 * Draws small pictures into memory, reads their pixels back and compares them with colours worked
 * out by hand. Decoded pictures, web addresses, input events and sound are tried in the same
 * spirit, without a visible window or a loudspeaker. A drawing test fills the fixture's list,
 * hands it to the device or to a renderer and looks at the result; Begin starts the list afresh,
 * so one list serves several pictures. In the sound tests the test itself mixes the samples out of
 * the speaker, and that is what moves the speaker's time on.
 */
#include "platform/Platform.h"

#include <SDL_events.h>
#include <SDL_image.h>
#include <SDL_video.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cmath>

#include "engine/BuiltAssets.h"
#include "engine/KeepScreenAwake.h"
#include "engine/assets/Assets.h"
#include "engine/assets/AudioClip.h"
#include "engine/assets/Sprite.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/TextLayout.h"
#include "platform/Events.h"
#include "platform/Pictures.h"
#include "platform/Renderer.h"
#include "platform/Speaker.h"
#include "platform/TextureLoader.h"
#include "platform/Window.h"
#include "util/CapturedLog.h"
#include "util/Files.h"
#include "util/TemporaryFolder.h"

namespace platform {
namespace {

using namespace engine;

// The tolerance is just over three steps of an 8-bit channel, 3 / 255 = 0.0118, which leaves room
// for rounding in a blend and for a lossy picture format.
void ExpectColor(Color found, Color expected) {
    for (const auto part : {&Color::r, &Color::g, &Color::b, &Color::a})
        EXPECT_NEAR(found.*part, expected.*part, 0.012f);
}

struct PlatformTest : testing::Test {
    std::unique_ptr<Device> device = OpenDevice({.window = false});
    util::TemporaryFolder folder;
    std::string file = folder.PathOf("picture");
    DrawList list;
};

// The texture is one pixel wide and two high, stretched over 8 x 8, so rows 0 to 3 show its lower
// pixel and rows 4 to 7 its upper one. Without smoothing the two do not run into each other, and a
// probe anywhere in a half gives the plain colour.
TEST_F(PlatformTest, EachShadeGivesItsColourTheRightWayUpWithinItsClip) {
    Pixels pixels(1, 2);
    // Row 1 is the upper one, because y grows upwards. The lower pixel is half transparent, so
    // each case also shows how its shade treats the alpha of a texture.
    pixels.Set(0, 1, {1, 0, 0});
    pixels.Set(0, 0, {0, 1, 0, 0.5f});
    const Texture texture("two", pixels, {.mipmaps = false, .smooth = false});
    // Expected colours over the blue ground {0, 0, 1}. The half-transparent green gives 0.5 *
    // green + 0.5 * blue = {0, 0.5, 0.5}; the additive paint keeps the whole blue and gives {0,
    // 0.5, 1}. The silhouette takes only the alpha from the texture. The solid shade ignores that
    // too, so both halves come out alike.
    const struct {
        Paint paint;
        Color top, bottom;
    } cases[] = {
        {{}, {1, 0, 0}, {0, 0.5f, 0.5f}},
        {{.additive = true}, {1, 0, 1}, {0, 0.5f, 1}},
        {{Color::white, Shade::grey}, {0.35f, 0.33f, 0.39f}, {0.275f, 0.265f, 0.795f}},
        {{{1, 1, 0}, Shade::silhouette}, {1, 1, 0}, {0.5f, 0.5f, 0.5f}},
        {{{1, 1, 1, 0.5f}, Shade::solid}, {0.5f, 0.5f, 1}, {0.5f, 0.5f, 1}},
    };
    for (const auto& [paint, top, bottom] : cases) {
        SCOPED_TRACE(static_cast<int>(paint.shade));
        list.Begin({8, 8}, {0, 0, 1});
        // The clip covers x 0 to 3 and y 1 to 7. The probes at (3, 7) and (3, 1) lie just inside
        // it; (4, 7) and (3, 0) lie one pixel outside and must keep the ground's blue.
        list.PushClip({0, 1, 4, 7});
        list.AddQuad(&texture, {0, 0, 1, 1}, {0, 0, 8, 8}, {}, paint);
        const Pixels shot = device->Capture(list);
        ExpectColor(shot.Get(3, 7), top);
        ExpectColor(shot.Get(3, 1), bottom);
        ExpectColor(shot.Get(4, 7), {0, 0, 1});
        ExpectColor(shot.Get(3, 0), {0, 0, 1});
    }
}

TEST_F(PlatformTest, ALetterHasAnOutlineOfTheWidthAskedFor) {
    const Assets assets(ASSET_FOLDER);
    TextLayout layout;
    // The second is not made by the build, and reaches a texture that the device already has.
    for (const char* letter : {"I", "І"}) {
        layout.Set(letter, {.font = assets.FindFont("text"), .size = 100}, {100, 120});
        list.Begin({100, 120});
        // The outline is a tenth of the size: 0.1 * 100 = 10 pixels on each side of the stem. A
        // row through the middle crosses it twice, which makes the 20 expected below.
        layout.Draw(list, {}, {{1, 0, 0}, 0.1f, {0, 1, 0}});
        const Pixels shot = device->Capture(list);
        float outline = 0;
        // Adding up the green channel counts a half-covered edge pixel as a half, so the width
        // comes out finer than whole pixels. It works because the fill is pure red and adds no
        // green.
        for (int x = 0; x < 100; ++x) outline += shot.Get(x, 60).g;
        EXPECT_NEAR(outline, 20, 1.5f) << letter;
        ExpectColor(shot.Get(50, 60), {1, 0, 0});
    }
}

TEST_F(PlatformTest, ATextureIsReleasedWhenItHasNotBeenDrawnForAWhile) {
    const Window window(Window::Place::nowhere, "");
    Renderer renderer;
    const Texture texture("postcard", Pixels(4, 4));
    list.Begin({4, 4});
    list.AddSprite(Sprite::Of(texture), {}, Paint{});
    renderer.Draw(list);
    // From here on the list is empty, so the texture goes undrawn in the frames that follow. It is
    // still held after 300 of them and gone with the next.
    list.Begin({4, 4});
    for (int frame = 0; frame < 300; ++frame) renderer.Draw(list);
    EXPECT_EQ(renderer.TextureCount(), 1u);
    renderer.Draw(list);
    EXPECT_EQ(renderer.TextureCount(), 0u);
}

TEST_F(PlatformTest, AnExpectedTextureIsThereBeforeItIsDrawnAndLooksTheSame) {
    const Window window(Window::Place::nowhere, "");
    const Assets assets(ASSET_FOLDER);
    const Sprite& sprite = *assets.FindSprite("trophy");
    list.Begin({100, 100});
    list.AddImage(sprite, {0, 0, 100, 100}, {}, Paint{});
    // The reference comes from a renderer of its own, which has to fetch the texture while it
    // draws. The renderer below starts without any, so its count tells what the loader has
    // brought.
    const Pixels drawnAtOnce = Renderer().Capture(list);

    Renderer renderer;
    TextureLoader loader(window, renderer);
    loader.Expect(*sprite.texture);
    loader.Expect(*assets.FindSprite("logo")->texture);
    // This limit is in real time, as the loader does not run on a virtual clock here. It keeps a
    // loader that never finishes from hanging the test.
    const auto giveUp = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (renderer.TextureCount() < 2 && std::chrono::steady_clock::now() < giveUp) loader.Update();
    // Must hold before the comparison: if the texture were missing, the capture might fetch it by
    // itself and the pictures would match without the loader.
    ASSERT_EQ(renderer.TextureCount(), 2u);
    EXPECT_EQ(renderer.Capture(list).bytes, drawnAtOnce.bytes);
    // The capture has used the texture that was loaded, for a second copy would have raised the
    // count.
    EXPECT_EQ(renderer.TextureCount(), 2u);
}

TEST_F(PlatformTest, PicturesFromOutsideAreReadOnlyIfSoundAndSmallEnough) {
    Pixels pixels(40, 20);
    pixels.Fill({1, 0.5f, 0});
    ASSERT_EQ(IMG_SaveJPG(ToSurface(pixels).get(), file.c_str(), 100), 0);
    const std::vector<std::uint8_t> jpeg = util::ReadFile(file);
    // Set only after the JPEG was written, since that format has no alpha. In the PNG this one
    // pixel shows that transparency and the order of the rows survive, and there the bytes must
    // match exactly. Both formats share one path, so the JPEG is read before the PNG overwrites
    // it.
    pixels.Set(3, 2, {0, 1, 1, 0.5f});
    device->SavePng(pixels, file);
    const std::vector<std::uint8_t> png = util::ReadFile(file);

    EXPECT_EQ(Texture::Decode(*device, "png", png)->Read().bytes, pixels.bytes);
    ExpectColor(Texture::Decode(*device, "jpeg", jpeg)->Read().Get(39, 19), {1, 0.5f, 0});

    const util::CapturedLog log;
    for (const std::vector<std::uint8_t>& bytes : {png, jpeg}) {
        // The limit of 39 is one less than the width of 40, so the picture is refused for its
        // size. Two formats make the two messages counted below.
        EXPECT_EQ(Texture::Decode(*device, "avatar", bytes, 39), nullptr);
        // Cut off after 45 bytes, a picture is damaged rather than too large. Two formats and the
        // empty input further down make three such messages.
        EXPECT_EQ(Texture::Decode(*device, "avatar", std::span(bytes).first(45)), nullptr);
    }
    EXPECT_EQ(Texture::Decode(*device, "avatar", {}), nullptr);
    EXPECT_EQ(log.CountOf("avatar is too large: 40 x 20"), 2);
    EXPECT_EQ(log.CountOf("avatar is damaged"), 3);
    EXPECT_THROW(device->SavePng(pixels, "/nowhere/shot.png"), std::runtime_error);
}

TEST_F(PlatformTest, OnlyWebAddressesAreOpened) {
    const util::CapturedLog log;
    // Refused are other schemes, something that reads like a command-line option, an address with
    // a line break in it, and an empty one.
    for (const char* address : {"file:///etc/passwd", "--help", "javascript:1", "https://a/\nb", ""}) {
        EXPECT_FALSE(device->OpenAddress(address)) << address;
    }
    // A space does not make an address invalid: it is written as %20. The log gets the address
    // without its query, so a token in it does not end up there.
    EXPECT_TRUE(device->OpenAddress("https://example.org/a b?token=secret"));
    EXPECT_EQ(log.CountOf("https://example.org/a%20b"), 1);
    EXPECT_EQ(log.CountOf("secret"), 0);
}

TEST(Window, TheScreenSaverIsHeldOffOnlyWhileThatIsWanted) {
    const Window window(Window::Place::nowhere, "");
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());
    {
        const KeepScreenAwake awake;
        // Holding the object only states the wish; this call passes it on to SDL. That is why it
        // is needed again after the scope has ended.
        UpdateScreenSaver();
        EXPECT_FALSE(SDL_IsScreenSaverEnabled());
    }
    UpdateScreenSaver();
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());
}

TEST(Events, ComeInPixelsFromTheBottomAndByOurNames) {
    SDL_Event event{.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_RIGHT, .x = 10, .y = 0}};
    // The middle of the point is taken before scaling: (10 + 0.5) * 2 = 21, and from the bottom
    // 600 - (0 + 0.5) * 2 = 599.
    EXPECT_EQ(Translate(event, 2, 600)->position, (Vector2{21, 599}));
    EXPECT_EQ(Translate(event, 2, 600)->button, PointerButton::right);

    // A key goes by the Latin letter printed on it, else by its place. On a French keyboard the
    // key in the place of Q prints a and counts as a, while the one that prints an ampersand is
    // still 1, and a Cyrillic letter falls back to Q.
    const struct {
        SDL_Scancode place;
        SDL_Keycode printed;
        const char* name;
    } keys[] = {
        {SDL_SCANCODE_Q, SDLK_a, "a"},  // French
        {SDL_SCANCODE_1, SDLK_AMPERSAND, "1"},
        {SDL_SCANCODE_Q, U'й', "Q"},
        {SDL_SCANCODE_KP_9, SDLK_KP_9, "Keypad9"},
        {SDL_SCANCODE_F12, SDLK_F12, "F12"},
        {SDL_SCANCODE_RETURN, SDLK_RETURN, "Enter"},
    };
    for (const auto& [place, printed, name] : keys) {
        event.key = {.type = SDL_KEYDOWN, .keysym = {place, printed}};
        EXPECT_EQ(Translate(event, 1, 1)->key, FindKey(name)) << name;
    }
}

TEST(Speaker, VoicesSoundPauseLoopAndEnd) {
    const Assets& assets = BuiltAssets();
    const AudioClip& click = *assets.FindClip("Sounds/Click");
    Speaker speaker(Speaker::Output::memory);
    // Gives the root of the summed squares over one second of sound. Every call uses up that
    // second, so the order of the calls below is the course of time.
    const auto loudness = [&] {  // of the next second
        std::vector<float> samples(Speaker::kMemoryRate * Speaker::kMemoryChannels);
        speaker.Mix(samples);
        speaker.Update();
        float sum = 0;
        for (const float sample : samples) sum += sample * sample;
        return std::sqrt(sum);
    };

    const Voice once = speaker.Start(click, {}, 0);
    const float whole = loudness();
    EXPECT_GT(whole, 1);
    // The click was over within the first second. Changing a voice that has ended does not bring
    // it back, even as a loop.
    speaker.Change(once, {.loop = true});
    EXPECT_LT(loudness(), 0.01f);

    const Voice held = speaker.Start(click, {.volume = 0.5f, .paused = true}, 0);
    EXPECT_LT(loudness(), 0.01f);
    // The settings are replaced as a whole: leaving out the pause ends it. Half the volume halves
    // the root of the squares, hence whole / 2.
    speaker.Change(held, {.volume = 0.5f});
    EXPECT_NEAR(loudness(), whole / 2, whole / 20);

    const Voice looping = speaker.Start(click, {.loop = true}, 0);
    // Energies add up under the root, so more than 1.5 times as loud means more than 1.5 * 1.5 =
    // 2.25 clicks' worth within the second.
    EXPECT_GT(loudness(), 1.5f * whole);
    speaker.Stop(looping);
    EXPECT_LT(loudness(), whole / 2);  // it fades out
    EXPECT_LT(loudness(), 0.01f);

    const util::CapturedLog log;
    const AudioClip damaged{"Sounds/Damaged", assets.Folder() + "/index.txt", 1};
    // Both starts fail, but the damaged sound is reported only once.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(speaker.Start(damaged, {}, 0), Voice::none);
    EXPECT_EQ(log.CountOf("The sound Sounds/Damaged is damaged"), 1);
}

TEST(Speaker, ATuneLoopsWithoutAHoleAndEndsWhenItLoopsNoMore) {
    const Assets& assets = BuiltAssets();
    const AudioClip& tune = *assets.FindClip("Music/Menu");
    Speaker speaker(Speaker::Output::memory);
    const auto soundingFrames = [&](int frames) {
        int sounding = 0;
        for (std::vector<float> samples(Speaker::kMemoryRate / 60 * Speaker::kMemoryChannels); frames > 0; --frames) {
            speaker.Mix(samples);
            speaker.Update();
            // A frame counts as sounding if a sample rises above a tiny threshold. A hole at the
            // seam of the loop would therefore show as a lower count.
            sounding += std::ranges::max(samples) > 1e-4f;
        }
        return sounding;
    };

    // Starts one second before the end, so the seam is reached after about 60 of the 600 frames.
    const Voice looping = speaker.Start(tune, {.loop = true}, tune.seconds - 1);
    EXPECT_EQ(soundingFrames(600), 600);
    std::vector<float> longFrame(6 * Speaker::kMemoryRate * Speaker::kMemoryChannels);
    // Six seconds are taken at once, with no Update in between to supply more of the tune.
    // Afterwards at most one frame may stay silent.
    speaker.Mix(longFrame);
    EXPECT_GE(soundingFrames(60), 59);
    speaker.Stop(looping);

    // Its end is in the queue already when it is told.
    const Voice ending = speaker.Start(tune, {.loop = true}, tune.seconds - 1);
    speaker.Change(ending, {.loop = false});
    // The last second makes 60 frames. One or two more may sound, as the end need not fall on the
    // border of a frame.
    EXPECT_NEAR(soundingFrames(120), 61, 1);
}

}  // namespace
}  // namespace platform

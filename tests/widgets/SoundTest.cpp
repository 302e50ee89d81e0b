/*
 * Checks the sound widgets on a stage whose only clips are made up in memory. Tests either hand an
 * AudioTask straight to the AudioFactory or work the controls through a scripted player, then run
 * frames and look at which sources play, how loud and how far along. Sixty frames make a second,
 * so a clip lasts 180.
 */
#include <gmock/gmock.h>

#include "engine/TestStage.h"
#include "engine/assets/Assets.h"
#include "engine/assets/AudioClip.h"
#include "engine/script/Player.h"
#include "engine/ui/Controls.h"
#include "engine/world/AudioSource.h"
#include "player/TestDevice.h"
#include "util/CapturedLog.h"
#include "widgets/sound/AudioFactory.h"
#include "widgets/sound/Sounds.h"

namespace widgets {
namespace {

using testing::ElementsAre;

// Clips of three seconds each.
const engine::Assets& Clips() {
    // Static, because the fixture hands the stage a pointer to it, which has to stay good for
    // every test.
    static engine::Assets assets;
    for (const char* name : {"a", "b", "c", "Sounds/Heroes/Ferrin/Select", "Sounds/Heroes/Ferrin/Level"})
        assets.Add(engine::AudioClip{name, "", 3});
    return assets;
}

struct Sound : engine::StageTest {
    // The context is set before the AudioFactory is added, so the factory finds it from its first
    // moment.
    Sound() : StageTest(&Clips()) {
        SetContext(&machine.context);
        Object::Create("Game").Add<AudioFactory>();
    }
    // The members go before the base class that holds the stage. Without this, objects still on
    // the stage would outlive the machine and its context.
    ~Sound() override {
        stage.DestroyEverything();
        SetContext(nullptr);
    }

    static void Execute(const AudioTask& task) { AudioFactory::instance->ExecuteTask(task); }
    // The id has to belong to a source that exists, as the result is dereferenced unchecked.
    static engine::AudioSource& Source(Text uniqueId) {
        return *AudioFactory::instance->FindSourceByUniqueId(uniqueId);
    }
    // The names come in the order of the sources on the factory's object, not in the order in
    // which they began. A source that is used again keeps its place.
    static std::vector<std::string> Playing() {
        std::vector<std::string> names;
        for (const auto* source : AudioFactory::instance->GetObject().GetAll<engine::AudioSource>()) {
            if (source->IsPlaying()) names.push_back(source->clip->name);
        }
        return names;
    }
    // Each line has to be answered with a plain ok, so a control that cannot be found or used
    // fails the test at that line.
    void Play(std::vector<std::string_view> lines) {
        for (const std::string_view line : lines) EXPECT_EQ(person.Run(line).text, "ok\n") << line;
    }

    // The two members below refer to this one or to the stage; preferences has to stay after
    // machine, as members are made in the order they are declared.
    player::TestDevice machine;
    player::Preferences& preferences = machine.context.preferences;
    engine::script::Player person{stage};
};

TEST_F(Sound, AFullGroupGivesUpItsOldestAndAFullPoolTheNewest) {
    for (const char* clip : {"a", "b", "c"}) {
        Execute({.assetId = clip, .play = true, .groupId = "two", .groupLimit = 2});
        RunFrames(10);
    }
    // The third request took the source of "a", the oldest of the group, so "c" stands first.
    EXPECT_THAT(Playing(), ElementsAre("c", "b"));
    for (int i = 0; i < 250; ++i) Execute({.assetId = "a", .play = true});
    EXPECT_EQ(std::ssize(Playing()), AudioFactory::maxNumOfSources);
}

TEST_F(Sound, ARequestWaitsForItsDelayOrForTheEndOfItsNamesake) {
    Execute({.assetId = "a", .play = true, .unique = true, .uniqueId = "voice"});
    // This one shares the id "voice" but waits for "a" to end instead of cutting it off.
    Execute({.assetId = "b", .play = true, .unique = true, .uniqueId = "voice", .switchUniqueWhenFinished = true});
    Execute({.assetId = "c", .play = true, .delay = 0.5f});
    // 29 frames are just short of the half second's delay, and two more are just past it.
    RunFrames(29);
    EXPECT_THAT(Playing(), ElementsAre("a"));
    RunFrames(2);
    EXPECT_THAT(Playing(), ElementsAre("a", "c"));
    // Now 186 frames, or 3.1 seconds, have gone by: "a" is over and "b" has its source, while "c"
    // began half a second late and still sounds.
    RunFrames(155);
    EXPECT_THAT(Playing(), ElementsAre("b", "c"));
}

TEST_F(Sound, AFadeIsAStraightLineAndAPausedSourceIsNotTaken) {
    Execute({.assetId = "a", .play = true, .unique = true, .uniqueId = "fading", .fadeTime = 2});
    Execute({.assetId = "b", .play = true, .unique = true, .pause = true, .uniqueId = "paused"});
    Execute({.assetId = "c", .play = true});
    RunFrames(60);
    // One second into a fade of two, half the volume is left.
    EXPECT_NEAR(Source("fading").Volume(), 0.5f, 0.01f);
    RunFrames(61);
    // A task with neither play nor pause lets the paused source go on. That "b" is still there
    // shows that "c" was given a source of its own.
    Execute({.unique = true, .uniqueId = "paused"});
    EXPECT_THAT(Playing(), ElementsAre("b", "c"));
}

TEST_F(Sound, AClickThatAsksTwiceIsHeardOnceAndATuneGoesOnFromScreenToScreen) {
    // Both calls fall in the same frame, and only one source results.
    for (int i = 0; i < 2; ++i) AudioFactory::Play(&*Clips().FindClip("a"));
    EXPECT_THAT(Playing(), ElementsAre("a"));
    const AudioTask tune{.assetId = "b", .play = true, .unique = true, .loop = true, .uniqueId = "tune"};
    Execute(tune);
    RunFrames(60);
    Execute({.assetId = "b", .unique = true, .loop = true, .uniqueId = "tune", .fadeTime = 2});
    RunFrames(30);
    // Asking again half a second into the fade neither starts the tune afresh nor leaves it at
    // 0.75: it is 90 frames in and back at full volume.
    Execute(tune);
    EXPECT_NEAR(Source("tune").Time(), 1.5f, 0.05f);
    EXPECT_EQ(Source("tune").Volume(), 1);
}

TEST_F(Sound, MusicThatPlaysFollowsItsSliderAndItsButton) {
    preferences.SetFloat("musicModifier", 0.5f);
    Execute({.assetId = "a", .play = true, .unique = true, .loop = true, .uniqueId = "MapMusic"});
    // The music plays at 0.3 of its modifier: 0.5 gives 0.15, and the slider's 0.8 gives 0.24
    // below.
    EXPECT_FLOAT_EQ(Source("MapMusic").Volume(), 0.15f);

    Object& canvas = Load(R"(<Canvas><MusicVolumeControl><Slider name="slider" box="w800 h100"/>
        <Button name="mute" click="VolumeControl.OnButtonPressed" box="t0 h200"><Image name="buttonImage"/></Button>
        </MusicVolumeControl></Canvas>)");
    auto& slider = *canvas.FindBelow<engine::Slider>();
    slider.SetValue(0.8f);
    EXPECT_FLOAT_EQ(Source("MapMusic").Volume(), 0.24f);
    Play({"click mute"});
    EXPECT_EQ(Source("MapMusic").Volume(), 0);
    // The second press brings back the volume from before the first.
    Play({"click mute"});
    EXPECT_FLOAT_EQ(Source("MapMusic").Volume(), 0.24f);
    slider.SetValue(0);
    EXPECT_TRUE(AudioFactory::MusicMuted());
}

TEST_F(Sound, AVolumeIsOnTheDiskAtOnceAndThatOfADragAtItsEnd) {
    // Reads the file into new Preferences each time, so a value that is only in memory does not
    // count. With nothing stored the answer would be 1, which no check here expects.
    const auto stored = [this] {
        return player::Preferences(machine.context.paths.folders.data + "/preferences.json").GetFloat("fxModifier", 1);
    };
    Load(R"(<Canvas><FXVolumeControl><Slider name="slider" box="w800 h100"/>
        <Image name="buttonImage"/></FXVolumeControl></Canvas>)")
        .FindBelow<engine::Slider>()
        ->SetValue(0.25f);
    EXPECT_EQ(stored(), 0.25f);
    // The press lands on the middle of the slider and moves it to 0.5, but the file keeps the old
    // value until the release.
    Play({"press slider"});
    EXPECT_EQ(stored(), 0.25f);
    Play({"release"});
    EXPECT_NEAR(stored(), 0.5f, 0.01f);
}

TEST_F(Sound, AToggleSoundsOnlyWhenItGoesOnAndASliderWhileItIsHeld) {
    Load(R"(<Canvas><Toggle name="switch" change="GenericUIToggleClickSounds.PlaySound" box="t0 h200">
          <with.GenericUIToggleClickSounds toggle="." clickSound="a" returnSound="b"/></Toggle>
        <Slider name="slider" box="w800 h100"><with.PlaySoundOnDrag sound="c"/></Slider></Canvas>)");
    Play({"click switch"});
    // One click that turns the toggle on starts both of its sounds.
    EXPECT_THAT(Playing(), ElementsAre("a", "b"));
    // The last wait is longer than the clip, so "c" is heard at its end only because holding the
    // slider repeats it.
    Play({"wait 4", "click switch", "press slider", "wait 4"});
    EXPECT_THAT(Playing(), ElementsAre("c"));
    Play({"release", "wait 3"});
    EXPECT_THAT(Playing(), ElementsAre());
}

TEST_F(Sound, AHeroSpeaksOtherwiseInACostume) {
    const util::CapturedLog log;
    Load("<EventSounds/>");
    for (const char* costume : {"", "Ferrin", "FerrinFestive"}) {
        EventSounds::instance->PlayHeroSelectedSound("Ferrin", costume);
        // A frame between the calls keeps the second Select from falling together with the first.
        RunFrames(1);
    }
    EventSounds::instance->PlayHeroSelectedSound("Nobody", "");
    // An empty costume and one named like the hero both give Select; the festive one gives Level.
    EXPECT_THAT(Playing(), ElementsAre("Sounds/Heroes/Ferrin/Select", "Sounds/Heroes/Ferrin/Select",
                                       "Sounds/Heroes/Ferrin/Level"));
    EXPECT_EQ(log.CountOf("reminder to make a voiceclip"), 1);
    // The costume is logged in two spellings, once each, and the counts tell capitals from small
    // letters.
    EXPECT_EQ(log.CountOf("Skin name: FerrinFestive"), 1);
    EXPECT_EQ(log.CountOf("Skin name: ferrinfestive"), 1);
}

}  // namespace
}  // namespace widgets

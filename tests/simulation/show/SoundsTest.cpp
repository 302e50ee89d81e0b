/*
 * Listens to what the simulation asks of the sound player. Nothing is played here: requests pile
 * up as tasks in the audio manager, and the tests take them out and read them. The fixture sets
 * units, 61 rounds and three tracks before the match begins, since its beginning already asks for
 * the first track. Most tests therefore throw that request away before they start.
 */
#include <gtest/gtest.h>

#include "models/game/Difficulty.h"
#include "simulation/SmallMatch.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/show/AudioManager.h"

namespace simulation {
namespace {

class Sounds : public testing::Test {
protected:
    Sounds() {
        match.SetUnits({Unit("Unit")});
        match.SetRounds(std::vector<std::vector<Ref<QuorbGroupModel>>>(61, {Group("Unit", 1)}));
        match.map->musicModel =
            Make<MusicModel>("", [](MusicModel& m) { m.musicTrackNames = {"Slow", "Medium", "Fast"}; });
        match.Begin();
    }
    // Leaves an empty list behind, so each call returns only what was asked since the last one.
    std::vector<AudioTask> Taken() { return std::exchange(match.sim.audioManager->audioTasks, {}); }
    // Puts the tasks into words; "next" marks a track that waits until the playing one has
    // finished.
    std::string Asked() {
        std::string asked;
        for (const AudioTask& task : Taken()) {
            asked += task.play ? task.assetId.View() : "stop looping";
            asked += task.switchUniqueWhenFinished ? " next, " : ", ";
        }
        return asked;
    }
    SmallMatch match;
};

TEST_F(Sounds, TheMusicGetsFasterWhenItsTrackEnds) {
    const std::vector<AudioTask> first = Taken();
    ASSERT_EQ(first.size(), 1u);
    EXPECT_EQ(first[0].assetId, "Slow");
    EXPECT_TRUE(first[0].play && first[0].loop && first[0].unique);
    EXPECT_FLOAT_EQ(first[0].volume, 0.3f);

    match.sim.SetHealth(1000);
    match.Rounds().SetRound(0);
    std::string heard;
    for (int round = 1; round <= 61; ++round) {
        match.Rounds().StartRound();
        match.Run(2);
        if (const std::string asked = Asked(); !asked.empty()) heard += std::to_string(round) + ": " + asked;
        // The unit is removed and a tick run before the next round starts.
        for (Quorb* unit : match.All<Quorb>()) unit->Destroy();
        match.Run();
    }
    // Two tasks make one change: the old track stops looping, and the new one follows when it
    // ends.
    EXPECT_EQ(heard, "30: stop looping, Medium next, 60: stop looping, Fast next, ");
}

TEST_F(Sounds, AMatchThatBeginsLateHasTheTempoOfItsRoundAtOnce) {
    Taken();
    Spawner& spawner = match.Rounds();
    match.game->difficultyModels = {
        Make<DifficultyModel>("", [](DifficultyModel& m) { m.id = "Late", m.startRound = 31; })};
    match.sim.InitialiseDifficulty("Late");
    EXPECT_EQ(Asked(), "Medium, ");
    // As a saved match does, or the sandbox.
    for (const auto& [round, expected] : {std::pair{45, ""}, {60, "Fast, "}, {28, "Slow, "}, {29, "Medium, "}}) {
        // SetRound counts from 0. So 28 starts the 29th round, which is still Slow, and 29 the
        // 30th, which is Medium. For 45 nothing is asked, because Medium is playing already.
        spawner.SetRound(round);
        spawner.StartRound();
        match.Run(2);
        EXPECT_EQ(Asked(), expected) << round;
    }
}

TEST_F(Sounds, ThatPlayAreChangedWithoutBeingPlayedAnew) {
    Taken();
    AudioManager& audio = *match.sim.audioManager;
    audio.StopSound("Hum");
    audio.PauseSound("Hum");
    audio.FadeoutSound("Hum", 2);
    audio.SetVolumeOfPlayingSound("Hum", 0.5f);
    const std::vector<AudioTask> tasks = Taken();
    ASSERT_EQ(tasks.size(), 4u);
    // A task without play speaks to the sound that already runs under this uniqueId.
    for (const AudioTask& task : tasks) EXPECT_TRUE(!task.play && task.uniqueId == "Hum");
    EXPECT_TRUE(tasks[0].stop && tasks[1].pause && tasks[2].fadeTime == 2 && tasks[3].volume == 0.5f);
}

TEST_F(Sounds, OfOneGroupWaitForEachOther) {
    Taken();
    const auto play = [&](Text group) {
        match.sim.audioLimiterManager->PlaySound({.soundId = "Pop", .groupId = group, .limitCounter = 5});
        // Taking the tasks also clears them, so the next call counts only its own.
        return Taken().size() == 1;
    };
    EXPECT_TRUE(play("Pops"));
    EXPECT_TRUE(play("Bangs"));
    // A limit of 5 refuses the next five ticks and lets the sixth play. The refused attempts do
    // not prolong the wait, or the sixth would fail too.
    for (int tick = 0; tick < 5; ++tick) {
        match.Run();
        EXPECT_FALSE(play("Pops")) << tick;
    }
    match.Run();
    EXPECT_TRUE(play("Pops"));
    EXPECT_FALSE(play("Pops"));
    // A new round ends the wait without a tick.
    match.Rounds().StartRound();
    EXPECT_TRUE(play("Pops"));
}

TEST_F(Sounds, NobodyTakesDoNotPileUp) {
    // No tick runs in between, so the list has to be kept short while sounds are being added.
    for (int i = 0; i < 100000; ++i) match.sim.audioManager->PlaySound({.assetId = "Pop"});
    EXPECT_LT(match.sim.audioManager->audioTasks.size(), 5000u);
}

}  // namespace
}  // namespace simulation

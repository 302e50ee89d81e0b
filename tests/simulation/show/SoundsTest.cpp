#include <gtest/gtest.h>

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
    std::vector<AudioTask> Taken() { return std::exchange(match.sim.audioManager->audioTasks, {}); }
    SmallMatch match;
};

TEST_F(Sounds, TheMusicGetsFasterWhenItsTrackEnds) {
    const std::vector<AudioTask> first = Taken();
    ASSERT_EQ(first.size(), 1u);
    EXPECT_EQ(first[0].assetId, "Slow");
    EXPECT_TRUE(first[0].play && first[0].loop && first[0].unique);
    EXPECT_FLOAT_EQ(first[0].volume, 0.3f);

    Spawner& spawner = match.Rounds();
    const auto start = [&](int round) {
        spawner.SetRound(round);
        spawner.StartRound();
        match.Run(2);
        std::string asked;
        for (const AudioTask& task : Taken())
            asked += std::string(task.play ? task.assetId.View() : "stop looping") + ", ";
        return asked;
    };
    EXPECT_EQ(start(28), "");
    EXPECT_EQ(start(29), "stop looping, Medium, ");
    EXPECT_EQ(start(29), "");  // played again
    EXPECT_EQ(start(59), "stop looping, Fast, ");
}

TEST_F(Sounds, OfOneGroupWaitForEachOther) {
    Taken();
    const auto play = [&](Text group) {
        match.sim.audioLimiterManager->PlaySound({.soundId = "Pop", .groupId = group, .limitCounter = 5});
        return Taken().size() == 1;
    };
    EXPECT_TRUE(play("Pops"));
    EXPECT_TRUE(play("Bangs"));
    for (int tick = 0; tick < 5; ++tick) {
        match.Run();
        EXPECT_FALSE(play("Pops")) << tick;
    }
    match.Run();
    EXPECT_TRUE(play("Pops"));
    EXPECT_FALSE(play("Pops"));
    match.Rounds().StartRound();
    EXPECT_TRUE(play("Pops"));
}

TEST_F(Sounds, NobodyTakesDoNotPileUp) {
    for (int i = 0; i < 100000; ++i) match.sim.audioManager->PlaySound({.assetId = "Pop"});
    EXPECT_LT(match.sim.audioManager->audioTasks.size(), 5000u);
}

}  // namespace
}  // namespace simulation

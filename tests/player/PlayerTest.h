#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "json/Json.h"
#include "player/TestDevice.h"
#include "util/CapturedLog.h"

namespace util {
inline void PrintTo(Text text, std::ostream* out) { *out << text.View(); }
}  // namespace util

namespace player {

// Four towers, a hero, six ranks, three powers, two trees of knowledge and a few units: see PlayerTest.cpp.
util::Ref<models::GameModel> SmallGame();

// The paths of all files below a folder, from there, sorted.
std::vector<std::string> FilesBelow(const std::string& folder);

// The part of a save file that follows its header.
std::string StoredContentOf(std::string_view json, const PasswordGenerator* passwords);

// On 2020-01-01, with the log kept out of sight.
class LoopTest : public testing::Test {
protected:
    util::CapturedLog log;
    async::Loop loop{{.virtualClock = true, .startDate = 1'577'836'800'000}};
};

// A new player of the small game, without a network.
class PlayerTest : public LoopTest {
protected:
    KavuPlayer& StartSmallGame() {
        context.SetModel(SmallGame());
        return device.Start();
    }

    TestDevice device;
    GameContext& context = device.context;
    KavuPlayer& player = StartSmallGame();
    ProfileModel& profile = player.Profile();
};

}  // namespace player

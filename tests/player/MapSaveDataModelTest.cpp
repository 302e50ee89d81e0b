/*
 * Checks that the state of a map in play survives reading and writing unchanged, and that saves of
 * versions 1 and 2 are brought up to the present form. The first test compares whole texts; the
 * second calls the version check by hand after reading or filling a model and then looks at the
 * fields it has moved or worked out.
 */
#include "player/MapSaveDataModel.h"

#include <gtest/gtest.h>

#include "json/Json.h"

namespace player {
namespace {

// As stored files have it: every key, in their order.
constexpr const char* kStored =
    R"({"version":3,"uniqueID":"01234567-89ab-cdef-0123-456789abcdef","round":6,"timeStep":9000,"roundTimeStep":8000,)"
    R"("matchWon":false,"gameVersion":"1.0","cash":0.0,"health":97.0,"shield":2.0,"eventInt1":4,)"
    R"("claimedFreeplayLoot":false,"savedMapsId":"Mill","mapName":"Mill","mapDifficulty":"Easy","modeName":"Standard",)"
    R"("trackType":null,"gameType":1,"primaryHero":null,"secondaryHero":null,"dailyChallengeEventID":"",)"
    R"("freeplayRoundSeed":77,"imfLoanAmounts":{"0.5":1200.0},"placedTowers":[{"pops":12,"damageDealt":5000000000,)"
    R"("worth":200.0,"IdLastSave":41,"createdAt":3,)"
    R"("targetType":{"id":"First","isActionable":false,"actionOnCreate":false,"intID":1},)"
    R"("position":{"x":1.5,"y":-2.0,"z":0.0},"baseId":"Dart","heroId":"","heroXpInCurrentLevel":0.0,"pathOneTier":2,)"
    R"("pathTwoTier":0,"pathThreeTier":1,"metaData":{"BankValue":"30"},"owner":-1,"createdAtRoundTime":0,)"
    R"("parentTowerId":-1,"display":""}],"placedProjectiles":[{"power":true,"pierce":9.0,"baseId":"Spikes",)"
    R"("position":{"x":0.0,"y":4.0,"z":0.0},"metaData":{},"owner":-1,"emittedByTowerId":-1}],"activeRemoveables":[],)"
    R"("activeRemoveablesByName":["Rock"],"gizmoSaveData":[{"name":"Core","data":[{"name":"On","int1":1,"int2":2}]}],)"
    R"("mapEventSaveData":{"Flood":{"triggerSaveData":{"Round":{"bool1":true}}}},"freeTowers":[],"towerDiscounts":[],)"
    R"("players":{"-1":{"index":-1,"cash":412.25,"hero":"Ferrin","freeTowers":[{"baseTowerID":"Dart","charges":1}],)"
    R"("towerDiscounts":[{"discountName":"Sale","charges":2,"towers":["Dart"],"multiplier":0.25,"subtraction":5.0}]}},)"
    R"("lastExpense":7,"thriving":1,"risenHeroes":["Ferrin 4"]})";

// The comparison is character by character, so it also covers the order of the keys, nulls and
// empty lists, whole numbers against 97.0, and a damage count of 5000000000, which does not fit
// into 32 bits.
TEST(MapSaveDataModel, IsWrittenAsItWasRead) { EXPECT_EQ(json::Write(json::Read<MapSaveDataModel>(kStored)), kStored); }

TEST(MapSaveDataModel, OlderVersionsAreBroughtUpToDate) {
    // Version 2 has the cash and the hero at the top level and no list of players. The check has
    // to make player -1 out of them.
    auto second = json::Read<MapSaveDataModel>(R"({"version":2,"round":50,"cash":500,"primaryHero":"Ferrin"})");
    second.OldMapDataVersionCheck(39);
    EXPECT_EQ(second.players[0].index, -1);
    EXPECT_EQ(second.players[0].cash, 500);
    EXPECT_EQ(second.players[0].hero, "Ferrin");
    // Round 50 is far beyond the 39 passed in, yet the match does not count as won: the round
    // decides this for version 1 only, as the next cases show.
    EXPECT_FALSE(second.matchWon);

    // The border lies one above the argument: with 39, round 40 is not won yet and round 41 is.
    for (const auto& [round, isWon] : {std::pair{40, false}, std::pair{41, true}}) {
        MapSaveDataModel first;
        first.version = 1;
        first.round = round;
        first.OldMapDataVersionCheck(39);
        EXPECT_EQ(first.matchWon, isWon) << round;
    }
}

}  // namespace
}  // namespace player

/*
 * Tests the checker of game data from both sides, and then what matches and copies do to data that
 * is shared. Sound content must give no faults, and each change in a table must give the fault
 * that describes it. The broadest test takes the known classes through OddGame and HarmsOf and
 * plays those changed games that the checker accepts, so checker and simulation have to agree on
 * what is playable. The last tests ask that a match with a skin leaves the shared game as it was
 * written, and that a copy and its original give a tower the same buff.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "frozen/FrozenGame.h"
#include "headless/MatchMap.h"
#include "headless/OddData.h"
#include "loader/FlatFileCodeGen.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/core/Collections.h"
#include "models/display/DisplayModels.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/mods/GameRuleModModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/SlowModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/rounds/RoundModels.h"
#include "models/skins/SkinModels.h"
#include "models/towers/MutationModels.h"
#include "simulation/show/SkinManagerSim.h"
#include "util/CapturedLog.h"

namespace simulation {
namespace {

using testing::Contains;
using testing::ContainsRegex;
using testing::ElementsAre;

TEST(SoundData, IsWhatAGameAndItsMapAre) {
    EXPECT_THAT(loader::CheckGameData(*frozen::Build()), ElementsAre());
    EXPECT_THAT(loader::CheckMap(*headless::MatchMap(frozen::kMap, frozen::kFolder).NewDefinition()), ElementsAre());
    // A track of one point has no stretch between points, hence length 0. ElementsAre asks for
    // exactly these two faults in this order.
    EXPECT_THAT(loader::CheckMap(*Make<MapModel>("", [](MapModel& m) { m.paths = {Track("Dot", {{1, 1, 0}})}; })),
                ElementsAre(ContainsRegex("points make a track of length 0"), "spawner is absent"));
}

TEST(SoundData, HasNoneOfTheseFaults) {
    const auto weapon = [](GameModel& g) { return g.GetDescendant<WeaponModel>(); };
    // Unit 0 is "Outer" and unit 1 "Inner", in the order that OddGame::Add lists them. In the case
    // with 200000 children the fault says 200001, one more for the unit that holds them.
    const auto inside = [](GameModel& g, int unit) { return g.quorbs[unit]->GetChild<SpawnChildrenModel>(); };
    const struct {
        std::function<void(GameModel&)> harm;
        const char* fault;
    } cases[] = {
        {[&](GameModel& g) { weapon(g)->emission = nullptr; },
         R"(^towers\[Inner]\.behaviors\[.*]\.weapons\[.*]\.emission is absent$)"},
        {[](GameModel& g) { g.towers[0]->behaviors.Set(0, nullptr); }, R"(behaviors\[0] is absent)"},
        {[](GameModel& g) { g.towers[0]->tiers = {0, 0}; }, "tiers has 2 entries and needs 3"},
        {[](GameModel& g) { g.towers[0]->range = NAN; }, "range is nan"},
        {[](GameModel& g) { g.roundSets[0]->rounds[0]->groups[0]->quorb = "Nobody"; }, "quorb names no unit: .Nobody"},
        {[&](GameModel& g) { inside(g, 0)->children = {"Inner", "Nobody"}; }, R"(children\[1] names no unit)"},
        {[&](GameModel& g) { inside(g, 1)->children = {"Outer"}; }, "is among its own children"},
        {[&](GameModel& g) { std::ranges::fill(inside(g, 0)->children = Array<Text>(200000), "Inner"); },
         "200001 units inside"},
        {[](GameModel& g) { g.roundSets[0]->sceneName = "Other"; }, "roundSets has none with"},
        {[](GameModel& g) { g.mods[0]->mutatorMods = {Make<QuorbSetModModel>("")}; }, "sceneName names no round set"},
        {[](GameModel& g) {
             g.difficultyModels = {Make<DifficultyModel>("", [](DifficultyModel& d) { d.startRound = 0; })};
         },
         "startRound is 0, below 1"},
        {[](GameModel& g) { g.towers[0]->behaviors = {Does<DamageModel>()}; },
         "is a DamageModel, which cannot act on a TowerModel"},
        {[&](GameModel& g) {
             const Ref<ProjectileModel> shot = weapon(g)->projectile;
             shot->behaviors = {
                 Does<CreateProjectileOnContactModel>([&](CreateProjectileOnContactModel& m) { m.projectile = shot; })};
         },
         "projectile contains itself"},
        {[&](GameModel& g) {
             // The same fan serves the weapon and the shots that follow: 1000 shots, each ending
             // in 1000 more, make 1000 + 1000 * 1000 = 1001000.
             const auto fan = Make<ArcEmissionModel>("", [](ArcEmissionModel& m) { m.Count = 1000; });
             weapon(g)->emission = fan;
             weapon(g)->projectile->behaviors = {Does<CreateProjectileOnExpireModel>(
                 [&](CreateProjectileOnExpireModel& m) { m.projectile = Shot(), m.emission = fan; })};
         },
         R"(weapons\[.*] ends in 1001000 shots)"},
        {[](GameModel& g) {
             // A bare pointer, so once next goes out of scope each level is kept alive only by the
             // one above it.
             Model* below = g.towers[0];
             // Each level doubles the number of paths, which makes 2^40 or about 1.1 trillion,
             // though it adds only 3 models, 120 in all. Following every path would take far too
             // long, so the checker has to notice the repetition.
             for (int level = 0; level < 40; ++level) {  // two ways lead to the next
                 const Ref<Model> next = Does<DamageModel>();

                 for (const Ref<Model>& way : {Does<DamageModel>(), Does<DamageModel>()}) {
                     way->AddChildDependant(next.Get());
                     below->AddChildDependant(way.Get());
                 }
                 below = next.Get();
             }
         },
         "over and over"},
    };
    for (const auto& c : cases) {
        // Each case gets a new game, so no change meets another. The OddGame itself is gone after
        // this line; the Ref keeps its game alive.
        const Ref<GameModel> game = OddGame::With(TravelStraitModel::info, false)->game;
        // Fetched before the harm, because some cases take away the weapon through which the shot
        // is found.
        const Ref<ProjectileModel> shot = weapon(*game)->projectile;
        // Shows that the fault found below comes from the case and was not there before.
        ASSERT_THAT(loader::CheckGameData(*game), ElementsAre());
        c.harm(*game);
        EXPECT_THAT(loader::CheckGameData(*game), Contains(ContainsRegex(c.fault)));
        shot->behaviors = nullptr;  // a circle would never be released
    }
}

// Every field of every class in turn is emptied or made absurd. Where this crashes or hangs, the class lacks a mark in
// its Describe; SHOW_HARMS=1 prints each case before it is played.
TEST(SoundData, NeverBreaksAMatch) {
    const CapturedLog log;
    const bool isShown = std::getenv("SHOW_HARMS");
    int played = 0;
    for (const ClassInfo* info : ClassInfo::All()) {
        // The switches flip with each harm, starting as true for the unchanged object.
        // Neighbouring harms thus run with the bools on and off in turn, not each harm with both.
        for (bool switches = false; const Harm& harm : HarmsOf(*info)) {
            const std::unique_ptr<OddGame> odd = OddGame::With(*info, switches = !switches);
            // Whether a class has a place does not depend on the harm, so a null here would come
            // again for the rest of the list.
            if (!odd) break;
            harm.apply(*odd->odd);
            // A game that the checker refuses is not played. One that it lets through must play
            // without an exception, so a harm that breaks a match calls for a rule in the checker
            // or more care in the simulation.
            if (!loader::CheckGameData(*odd->game).empty()) continue;
            if (isShown) fmt::print(stderr, "{}: {}\n", info->Name(), harm.text);
            EXPECT_NO_THROW(odd->Play()) << info->Name() << ": " << harm.text;
            ++played;
        }
    }
    // Keeps the test from passing emptily, as it would if nearly all games were refused or had no
    // place.
    EXPECT_GT(played, 5000);
}

TEST(SharedData, IsTheSameToTheByteAfterASkinnedMatch) {
    const Ref<GameModel> shared = frozen::Build();
    const auto glue = Make<SlowModel>("", [](SlowModel& m) {
        m.overlays = Dictionary<AssetPathModel>::Make();
        m.overlays.Set("Small",
                       Make<AssetPathModel>("Small", [](AssetPathModel& path) { path.assetPath = "Plain"; }).Get());
    });
    shared->towers[0]->GetDescendant<ProjectileModel>()->Append(
        shared->towers[0]->GetDescendant<ProjectileModel>()->behaviors, Array<Model>{glue});
    // Taken after the glue is added and before there is a match, so a difference at the end can
    // only come from the match, the skin or the caches.
    const std::vector<std::uint8_t> before = loader::FlatFileCodeGen::Write(*shared);

    SmallMatch match([&](SmallMatch& m) { m.game = shared->CreateModded({}); });
    SkinManagerSim::TowerSkins skins;
    skins[shared->towers[0]->baseId] = Make<SkinModel>("", [](SkinModel& m) {
        m.sprites = {Make<SwapTowerSpriteModel>(
            "", [](auto& swap) { swap.spriteToReplace = "Plain", swap.spriteReplacement = "Gold"; })};
    });
    // The skin is made known before the tower is placed. The definition read right after Place
    // already shows the new sprite, while the match's own list of towers keeps the old one.
    match.sim.skinManagerSim->AddSkinDataForInputId(-1, skins);
    const auto overlay = [](const TowerModel& tower) {
        return tower.GetDescendant<SlowModel>()->overlays.Find("Small")->assetPath;
    };
    EXPECT_EQ(overlay(match.Place(*match.game->towers[0], {0, 40}).Definition()), "Gold");
    EXPECT_EQ(overlay(*match.game->towers[0]), "Plain");  // for the other players

    // Nor do the caches reach the file.
    shared->towers[0]->GetTowerSize();
    for (FreeplayQuorbGroupModel* group : shared->freeplayGroups) group->QuorbEmissions();
    EXPECT_TRUE(loader::FlatFileCodeGen::Write(*shared) == before);
}

// Both copies are made before a buff is first asked for, so it cannot simply have been copied
// along. Original and copy must reach the same buff for tower 7, whichever of them is asked first.
TEST(SharedData, OfEarlyCopiesHasOneBuffForATower) {
    const auto hexes = Make<HexManagerModel>("", [](HexManagerModel& m) { m.hex = Make<HexModel>(""); });
    const Ref<HexManagerModel> copy = Clone(*hexes);
    EXPECT_EQ(copy->GetMutatorForTower(7), hexes->GetMutatorForTower(7));
    const auto barrage =
        Make<RozuBarrageModel>("", [](RozuBarrageModel& m) { m.damageOverTimeModel = Make<HexModel>(""); });
    const Ref<RozuBarrageModel> other = Clone(*barrage);
    EXPECT_EQ(other->GetMutatorForTower(7), barrage->GetMutatorForTower(7));
}

}  // namespace
}  // namespace simulation

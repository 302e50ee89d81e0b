// How the data of one match comes about: which bundles act, in which order, and that nothing of it reaches the shared
// data.

#include "ModText.h"
#include "models/core/BehaviorMutator.h"
#include "models/game/CandyEventModels.h"
#include "models/game/GameModel.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/maps/MapEventModels.h"
#include "models/maps/MapModels.h"
#include "models/mods/GameRuleModModels.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/SlowModels.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"

namespace models {
namespace {

// Makes a bundle that acts when a match names one of its toggles. The entries come from a
// Definitions without mods, so the modifiers themselves subscribe to nothing. The cast below is
// unchecked: an entry has to be a MutatorModModel.
Ref<ModModel> Bundle(Text name, std::initializer_list<Text> toggles, const std::string& entries) {
    std::vector<Ref<Model>> made = Definitions().MakeAll(entries);
    return Make<ModModel>(name, [&](ModModel& m) {
        m.toggles = Array<Text>(toggles);
        m.mutatorMods = Array<MutatorModModel>(static_cast<int>(made.size()));
        for (int i = 0; i < m.mutatorMods.Length(); ++i)
            m.mutatorMods.Set(i, static_cast<MutatorModModel*>(made[i].Get()));
    });
}

// Makes the shared game that matches are derived from. If powers is left empty, MakeAll yields no
// models and the power array has length 0.
Ref<GameModel> GameWith(std::initializer_list<Ref<ModModel>> mods, const std::string& powers = "") {
    return Make<GameModel>("", [&](GameModel& game) {
        game.mods = Array<ModModel>(mods);
        Definitions definitions;
        // Powers made here subscribe to the bundle called X, so a test that wants its powers
        // changed has to give its bundle that name.
        definitions.mods = {Make<ApplyModModel>("s", [](ApplyModModel& m) { m.mod = "X"; })};
        std::vector<Ref<Model>> made = definitions.MakeAll(powers);
        game.powers = Array<PowerModel>(static_cast<int>(made.size()));
        for (int i = 0; i < game.powers.Length(); ++i) game.powers.Set(i, static_cast<PowerModel*>(made[i].Get()));
    });
}

// A target has to be the last part of a name: Attack fits AttackModel_Attack_ in spite of the
// trailing underscore, but not DisplayModel_AttackDisplay, where more follows. One fitting target
// is enough, and an empty list fits.
TEST(TargetNames, AreHowNamesEnd) {
    const struct {
        const char* name;
        std::vector<Text> targets;
        bool expected;
    } cases[] = {
        {"AttackModel_Attack_", {"Attack"}, true},
        {"AttackModel_Attack_", {"Attack_"}, true},
        {"DisplayModel_AttackDisplay", {"Attack"}, false},
        {"AttackModel_A", {"B", "A"}, true},
        {"AttackModel_A", {}, true},
        {"", {"A"}, false},
    };
    for (const auto& c : cases) EXPECT_EQ(MutatorModModel::HasTargetName(c.name, c.targets), c.expected) << c.name;
}

// QuorbSetModModel overwrites the set, so the result shows which bundle acted last. For A, B that
// is Y and then X. With A, B, C the third name leads to Y again, which has acted already, so X
// stays.
TEST(MatchData, BundlesActInTheOrderOfTheNames) {
    const Ref<GameModel> shared = GameWith(
        {Bundle("X", {"B"}, "QuorbSetModModel sceneName=X"), Bundle("Y", {"A", "C"}, "QuorbSetModModel sceneName=Y")});
    EXPECT_EQ(shared->CreateModded({})->quorbSet, "DefaultRoundSet");
    EXPECT_EQ(shared->CreateModded({"A", "B"})->quorbSet, "X");
    EXPECT_EQ(shared->CreateModded({"B", "A"})->quorbSet, "Y");
    EXPECT_EQ(shared->CreateModded({"A", "B", "C"})->quorbSet, "X");  // C brings nothing new
    // Names are compared with their case, and a name without a bundle is skipped without an error.
    EXPECT_EQ(shared->CreateModded({"a", "Nobody"})->quorbSet, "DefaultRoundSet");
}

// The names put Half first, yet the bonus of 100 comes out as 50. The multiplier therefore has to
// run after the other bundle has added its BonusCashPerRoundModel; in plain name order the 100
// would stay.
TEST(MatchData, ModesActAfterEverythingElse) {
    const Ref<GameModel> shared = GameWith({Bundle("Half", {"Half"}, "ModifyAllCashModModel multiplier=0.5"),
                                            Bundle("Bonus", {"Bonus"}, "BonusCashPerRoundModModel baseCash=100")});
    EXPECT_EQ(shared->CreateModded({"Half", "Bonus"})->GetDescendant<BonusCashPerRoundModel>()->baseCash, 50);
}

// A match starts with 650. The greatest changeBase replaces that, additions are summed and
// multipliers multiplied: 650 * 2 * 1.5 is 1950. The second row gives (800 + 100 - 1000) * 2 =
// -200, which is held at 0.
TEST(MatchData, StartingCash) {
    const struct {
        const char* rules;
        float cash;
    } cases[] = {
        {"", 650},
        {"StartingCashModModel changeBase=500 addition=100; StartingCashModModel changeBase=800 addition=-1000 multiplier=2",
         0},
        {"StartingCashModModel multiplier=1; StartingCashModModel", 650},
        {"StartingCashModModel multiplier=2; StartingCashModModel multiplier=1.5", 1950},
        {"StartingCashModModel changeBase=300; StartingCashModModel changeBase=500; StartingCashModModel changeBase=-5",
         500},
    };
    for (const auto& c : cases)
        EXPECT_EQ(GameWith({Bundle("X", {"On"}, c.rules)})->CreateModded({"On"})->cash, c.cash) << c.rules;
}

// The third argument of CreateModded brings bundles for this match alone. Such a bundle still
// needs a toggle among the names: without one the cash stays 650.
TEST(MatchData, AMatchMayBringItsOwnBundles) {
    const Ref<ModModel> challenge = Bundle("DailyChallenge", {"DailyChallenge"}, "StartingCashModModel changeBase=1");
    const Ref<GameModel> shared = GameWith({challenge});
    // A clone, since the next line writes into the modifier. The later check for 1 would fail if
    // both bundles held the same object.
    const Ref<ModModel> own = Clone(*challenge);
    As<StartingCashModModel>(own->mutatorMods[0])->changeBase = 9000;
    EXPECT_EQ(shared->CreateModded({"DailyChallenge"}, nullptr, {{own}})->cash, 9000);
    EXPECT_EQ(shared->CreateModded({}, nullptr, {{own}})->cash, 650);
    EXPECT_EQ(shared->CreateModded({"DailyChallenge"})->cash, 1);
    EXPECT_EQ(GameWith({})->CreateModded({"DailyChallenge"}, nullptr, {{own}})->cash, 9000);  // it replaces none
}

// The skin picks the manager that is put into the match. Without a skin nothing is added; one that
// is not known, such as Easter with a capital letter, gives the Halloween manager.
TEST(MatchData, TheCandyEventLooksLikeTheSeason) {
    const Ref<ModModel> bundle = Bundle(
        "Candy", {"CandyEvent"},
        "CandyEventModModel managerModelHalloween=[CandyEventManagerModel numberGhosts=1]"
        " managerModelChristmas=[CandyEventManagerModel numberGhosts=2] managerModelEaster=[CandyEventManagerModel numberGhosts=3]");
    const Ref<GameModel> shared = GameWith({bundle});
    EXPECT_EQ(shared->CreateModded({"CandyEvent"})->behaviors.Length(), 0);
    for (const auto& [skin, ghosts] :
         {std::pair("halloween", 1), std::pair("christmas", 2), std::pair("easter", 3), std::pair("Easter", 1)}) {
        const Ref<ModModel> own = Clone(*bundle);
        As<CandyEventModModel>(own->mutatorMods[0])->skin = skin;
        const Ref<GameModel> match = shared->CreateModded({"CandyEvent"}, nullptr, {{own}});
        ASSERT_EQ(match->behaviors.Length(), 1);
        EXPECT_EQ(As<CandyEventManagerModel>(match->behaviors[0])->numberGhosts, ghosts) << skin;
    }
}

// Menu and match have to agree on the price. Both names switch on the same bundle, which acts
// once: 10 - 3 is 7, where a second turn would give 4.
TEST(MatchData, PowersCostInTheMenuWhatTheyCostInTheMatch) {
    const Ref<GameModel> shared = GameWith({Bundle("X", {"A", "B"}, "PowerModModel costDecrease=3")},
                                           "PowerModel:P cost=10; PowerModel:Q cost=20");
    const std::vector<Ref<PowerModel>> menu = shared->GetModdedPowers({"A", "B"});
    const Ref<GameModel> match = shared->CreateModded({"A", "B"});
    ASSERT_EQ(menu.size(), 2u);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(menu[i]->cost, match->powers[i]->cost);
    EXPECT_EQ(menu[0]->cost, 7);
    EXPECT_EQ(shared->powers[0]->cost, 10);
}

// Round numbers count from 1. The four marks stand for two Reds and a Blue in the first round and
// a Red in the second, so round=1 gives ++-- and round=2 gives ---+. Rounds 0 and 3 do not exist
// and change nothing.
TEST(MatchData, OneUnitOfOneRoundMayBeStronger) {
    const char* rounds =
        "RoundSetModel sceneName=DefaultRoundSet rounds=[RoundModel groups=[QuorbGroupModel quorb=Red count=2; QuorbGroupModel quorb=Blue count=1];"
        "RoundModel groups=[QuorbGroupModel quorb=Red count=1]]";
    for (const int round : {0, 1, 2, 3}) {
        const Ref<GameModel> shared = GameWith(
            {Bundle("X", {"On"},
                    "SetHealthForQuorbModModel round=" + std::to_string(round) + " quorbId=Red healthMultiplier=2")});
        shared->roundSets = {Ref<RoundSetModel>(Definitions().Make(rounds))};
        const Ref<GameModel> match = shared->CreateModded({"On"});
        std::string strong;
        for (RoundModel* each : match->GetRoundSet().rounds) {
            for (QuorbEmissionModel* unit : each->Emissions()) strong += unit->GetChargedMutators().empty() ? '-' : '+';
        }
        EXPECT_EQ(strong, round == 1 ? "++--" : round == 2 ? "---+" : "----") << round;
    }
}

// Reversing mirrors a round at its latest end. The first one ends at 20, so 0 to 10 becomes 10 to
// 20 and 5 to 20 becomes 0 to 15, while the groups keep their places in the array.
TEST(MatchData, ReversedTracksAndRounds) {
    const Ref<GameModel> shared = GameWith({Bundle("X", {"On"}, "ReverseModel")});
    shared->roundSets = {Ref<RoundSetModel>(Definitions().Make(
        "RoundSetModel sceneName=DefaultRoundSet rounds=[RoundModel groups=[QuorbGroupModel start=0 end=10; QuorbGroupModel start=5 end=20]; RoundModel groups=[QuorbGroupModel]]"))};
    const Ref<AlternateQuorbsSplitterModel> in = Make<AlternateQuorbsSplitterModel>("in"),
                                            out = Make<AlternateQuorbsSplitterModel>("out");
    const Ref<MapModel> map = Make<MapModel>("", [&](MapModel& m) {
        m.spawner = Make<PathSpawnerModel>("s", [&](PathSpawnerModel& s) {
            s.forwardSplitter = in;
            s.reverseSplitter = out;
        });
        m.paths = {Make<PathModel>("p", [&](PathModel& p) {
            p.points = Array<PointInfo>(2);
            p.points[0].distance = 1;
            p.points[1].distance = 2;
            p.entryModel = in;
            p.spawnPoint = Vector3(1, 2, 3);
        })};
    });
    const Ref<GameModel> match = shared->CreateModded({"On"}, map.Get());
    // The match takes the given map itself and turns it round in place, so the map handed in has
    // to belong to this match.
    EXPECT_EQ(match->map, map);
    EXPECT_EQ(map->paths[0]->points[0].distance, 2);
    // Entry and exit trade places. The path had no exit model, hence the empty entry afterwards,
    // and its spawn point becomes the leak point.
    EXPECT_EQ(map->paths[0]->exitModel, in);
    EXPECT_FALSE(map->paths[0]->entryModel);
    EXPECT_EQ(map->paths[0]->leakPoint.z, 3);
    EXPECT_EQ(map->spawner->forwardSplitter, out);
    ExpectDefinitions(
        *match,
        "RoundSetModel rounds=[RoundModel groups=[QuorbGroupModel start=10 end=20; QuorbGroupModel start=0 end=15]; RoundModel groups=[QuorbGroupModel end=0]]");
}

// A modifier that looked at single units has laid their round out.
TEST(MatchData, RoundsAreReversedWhoeverLookedAtThemBefore) {
    // Mirrored at 30, Red runs from 20 to 30 and Blue from 0 to 10. The two Reds come at the ends
    // of their span, the single Blue in the middle at 5. Both orders of the modifiers have to give
    // this.
    const std::string strong = "SetHealthForQuorbModModel round=1 quorbId=Red healthMultiplier=2";
    for (const std::string& entries : {strong + "; ReverseModel", "ReverseModel; " + strong}) {
        const Ref<GameModel> shared = GameWith({Bundle("X", {"On"}, entries)});
        shared->roundSets = {Ref<RoundSetModel>(Definitions().Make(
            "RoundSetModel sceneName=DefaultRoundSet rounds=[RoundModel groups=[QuorbGroupModel quorb=Red start=0 end=10 count=2; QuorbGroupModel quorb=Blue start=20 end=30 count=1]]"))};
        const Ref<MapModel> map = Make<MapModel>("", [](MapModel& m) { m.spawner = Make<PathSpawnerModel>("s"); });
        const Ref<GameModel> match = shared->CreateModded({"On"}, map.Get());
        // Units are listed by group rather than by time, so the Blue at 5 comes third.
        const auto& units = match->GetRoundSet().rounds[0]->Emissions();
        EXPECT_EQ(units[0]->time, 20) << entries;
        EXPECT_EQ(units[1]->time, 30) << entries;
        EXPECT_EQ(units[2]->time, 5) << entries;
        EXPECT_EQ(units[0]->GetChargedMutators().size(), 1u) << entries;
    }
}

// What a modifier puts into a match is one object for all shots there, and another one in the next match.
TEST(MatchData, InsertedDefinitionsBelongToTheMatch) {
    const Ref<GameModel> shared =
        GameWith({Bundle("X", {"On"}, "CeramicShockModModel slowModelToUse=[SlowForQuorbModel quorbId=Ceramic]")});
    Definitions definitions;
    definitions.mods = {Make<ApplyModModel>("s", [](ApplyModModel& m) { m.mod = "X"; })};
    shared->towers = {
        Ref<TowerModel>(definitions.Make("TowerModel behaviors=[ProjectileModel id=A; ProjectileModel id=B]"))};
    // The towers are assigned after GameWith has made the game, so they are added as its children
    // by hand.
    shared->AddChild(shared->towers);
    const auto slowOf = [](const GameModel& match, int shot) {
        const auto* projectile = As<ProjectileModel>(match.towers[0]->behaviors[shot]);
        return As<SlowForQuorbModel>(projectile->behaviors[0]);
    };
    const Ref<GameModel> first = shared->CreateModded({"On"}), second = shared->CreateModded({"On"});
    EXPECT_EQ(slowOf(*first, 0), slowOf(*first, 1));
    EXPECT_NE(slowOf(*first, 0), slowOf(*second, 0));
    // Calling Mutator on the slow of the first match must not fill the mutator field in the
    // second, which it would if the two shared an object.
    slowOf(*first, 0)->Mutator();
    EXPECT_FALSE(slowOf(*second, 0)->mutator);
}

}  // namespace
}  // namespace models

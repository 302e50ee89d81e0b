/*
 * Checks quorbs, the groups and rounds that send them out, and the scoring of freeplay groups. A
 * quorb finds its children by id in a game, so most family tests build a small game first. Totals
 * and child lists are stored after the first request and need an explicit call to refresh. Rounds
 * turn groups into timed emissions, and emissions carry mutators that change a quorb when applied.
 */
#include <gtest/gtest.h>

#include "models/game/GameModel.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "util/Numbers.h"

namespace models {
namespace {

// Without children the quorb gets no spawn behavior and is a leaf. Absent tags become an empty
// array, not null. Speed and health are the same for all, so tests differ just in what they pass.
Ref<QuorbModel> Quorb(Text id, float leakDamage, Array<Text> children = nullptr, Array<Text> tags = nullptr) {
    return Make<QuorbModel>("", [&](QuorbModel& m) {
        m.id = id;
        m.leakDamage = leakDamage;
        m.speed = 10;
        m.maxHealth = 1;
        m.tags = tags ? tags : Array<Text>(0);
        if (children)
            m.behaviors = {Make<SpawnChildrenModel>("c", [&](SpawnChildrenModel& c) { c.children = children; })};
    });
}

Ref<GameModel> Game(std::initializer_list<Ref<QuorbModel>> quorbs) {
    return Make<GameModel>("", [&](GameModel& m) { m.quorbs = Array<QuorbModel>(quorbs); });
}

TEST(Units, TotalTheirWholeFamily) {
    const Ref<GameModel> game = Game({Quorb("A", 1), Quorb("B", 3, {"A", "A"}), Quorb("C", 5, {"B", "A"})});
    QuorbModel& c = game->GetQuorb("C");
    // C counts itself (5), B with its two A's (3 + 1 + 1) and its own A (1), which makes 11.
    // Repeated children count each time, so the layers are C, B and three A's.
    EXPECT_EQ(c.GetTotalLeakDamage(*game), 5 + (3 + 1 + 1) + 1);
    EXPECT_EQ(c.GetTotalLayers(*game), 5);
    EXPECT_EQ(game->GetQuorb("A").GetTotalLayers(*game), 1);

    // The total is stored on first use, so the new damage stays invisible until ResetStoredZur.
    // After that it is 6 + 5 + 1 = 12.
    c.leakDamage = 6;
    EXPECT_EQ(c.GetTotalLeakDamage(*game), 11);
    c.ResetStoredZur();
    EXPECT_EQ(c.GetTotalLeakDamage(*game), 12);
    // A clone starts at -1, not yet computed, instead of inheriting the stored 12.
    EXPECT_EQ(Clone(c)->storedZur, -1);
}

TEST(Units, RebuildTheListOfTheirChildrenInPlace) {
    const Ref<GameModel> game = Game({Quorb("A", 1), Quorb("B", 3, {"A", "A"})});
    QuorbModel& b = game->GetQuorb("B");
    // The address is kept to show later that the refresh refills this same list.
    const ObjectList* list = b.GetChildQuorbModels(*game).Get();
    EXPECT_EQ(list->Count(), 2);
    EXPECT_EQ(list->Get(0), &game->GetQuorb("A"));

    // Changing the behavior does not touch the stored list, which still counts 2 until
    // UpdateChildQuorbModels is called.
    b.GetChild<SpawnChildrenModel>()->children = {"A"};
    EXPECT_EQ(b.GetChildQuorbModels(*game).Count(), 2);
    b.UpdateChildQuorbModels();
    EXPECT_EQ(b.GetChildQuorbModels(*game).Count(), 1);
    // Whoever already holds the list sees the new children, because the object is not replaced.
    EXPECT_EQ(b.GetChildQuorbModels(*game).Get(), list);
    EXPECT_EQ(game->GetQuorb("A").GetChildQuorbModels(*game).Count(), 0);
}

TEST(Units, AreEqualByWhatARunningUnitUses) {
    const Ref<QuorbModel> unit = Quorb("A", 1, {"B"}, {"A", "Camo"});
    EXPECT_EQ(unit->name, "A");
    // Each row changes one thing on a fresh clone and says whether the clone still equals its
    // source. Id, radius and the camo flag are ignored, and tags are compared by content.
    struct {
        const char* what;
        void (*change)(QuorbModel&);
        bool staysEqual;
    } cases[] = {
        {"nothing", [](QuorbModel&) {}, true},
        {"id", [](QuorbModel& m) { m.id = "X"; }, true},
        {"radius", [](QuorbModel& m) { m.radius = 4; }, true},
        {"isCamo", [](QuorbModel& m) { m.isCamo = true; }, true},
        {"equal tags", [](QuorbModel& m) { m.tags = CloneArrayBT(m.tags); }, true},
        {"other tags", [](QuorbModel& m) { m.tags = {"A"}; }, false},
        {"speed", [](QuorbModel& m) { m.SetSpeed(11); }, false},
        {"isInvulnerable", [](QuorbModel& m) { m.isInvulnerable = true; }, false},
        {"a behaviour", [](QuorbModel& m) { m.GetChild<SpawnChildrenModel>()->children = {"C"}; }, false},
    };
    for (const auto& one : cases) {
        const Ref<QuorbModel> copy = Clone(*unit);
        one.change(*copy);
        EXPECT_EQ(copy->IsEqual(unit.Get()), one.staysEqual) << one.what;
    }
    // An empty request is met by any unit. Order does not matter, but case does.
    EXPECT_TRUE(unit->HasTags(Array<Text>(0)));
    EXPECT_TRUE(unit->HasTags({"Camo", "A"}));
    EXPECT_FALSE(unit->HasTags({"A", "camo"}));
    // "camo" does not match the tag "Camo", so nothing is shared; "A" in the next call is.
    EXPECT_TRUE(unit->EmptyIntersection({"camo", "B"}));
    EXPECT_FALSE(unit->EmptyIntersection({"B", "A"}));
}

Ref<QuorbGroupModel> Group(float start, float end, int count, Text quorb = "A") {
    return Make<QuorbGroupModel>("g", [&](QuorbGroupModel& m) {
        m.quorb = quorb;
        m.start = start;
        m.end = end;
        m.count = count;
    });
}

std::vector<float> Times(const Array<QuorbEmissionModel>& emissions) {
    std::vector<float> times;
    for (const QuorbEmissionModel* emission : emissions) times.push_back(emission->time);
    return times;
}

TEST(Rounds, SpreadAGroupOverItsTime) {
    EXPECT_EQ(Times(Group(0, 60, 0)->GetEmissions()), (std::vector<float>{}));
    // A single unit goes in the middle of the span. From two on, the first and last sit on its
    // ends with equal steps between: four units over 60 are 60 / 3 = 20 apart.
    EXPECT_EQ(Times(Group(0, 60, 1)->GetEmissions()), (std::vector<float>{30}));
    EXPECT_EQ(Times(Group(10, 60, 2)->GetEmissions()), (std::vector<float>{10, 60}));
    EXPECT_EQ(Times(Group(0, 60, 4)->GetEmissions()), (std::vector<float>{0, 20, 40, 60}));
}

TEST(Rounds, KeepOneListOfUnitsGroupByGroup) {
    const Ref<RoundModel> round =
        Make<RoundModel>("r", [](RoundModel& m) { m.groups = {Group(100, 120, 3), Group(0, 10, 2)}; });
    // Emissions follow the order of the groups and are not sorted by time, so the later group
    // comes first here.
    EXPECT_EQ(Times(round->Emissions()), (std::vector<float>{100, 110, 120, 0, 10}));
    // The third argument is the number of layers. A value above 0 makes the mutator a charged one;
    // the next test passes 0 and finds its mutators in the other list.
    round->Emissions()[0]->AddHealthMutator(2, 0, 3);
    EXPECT_EQ(round->Emissions()[0]->GetChargedMutators().size(), 1u);

    const Ref<RoundModel> copy = Clone(*round);
    EXPECT_TRUE(copy->IsEqual(round.Get()));
    // Stops the test if the emission is shared, since the comparisons below would then compare an
    // object with itself.
    ASSERT_NE(copy->Emissions()[0], round->Emissions()[0]);
    const ChargedMutator& charged = copy->Emissions()[0]->GetChargedMutators().at(0);
    // The copy has its own charge record but shares the mutator behind it.
    EXPECT_EQ(charged.mutator, round->Emissions()[0]->GetChargedMutators()[0].mutator);
    EXPECT_EQ(charged.layerCount, 3);
    EXPECT_EQ(charged.initialLayerCount, 3);
    // Charged emissions no longer compare equal after cloning, though the rounds do: round
    // equality does not look at them.
    EXPECT_FALSE(copy->Emissions()[0]->IsEqual(round->Emissions()[0]));
    EXPECT_TRUE(copy->Emissions()[1]->IsEqual(round->Emissions()[1]));
}

TEST(Rounds, MutatorsChangeTheUnit) {
    const Ref<QuorbModel> unit = Make<QuorbModel>("", [](QuorbModel& m) {
        m.tags = {"A"};
        m.maxHealth = 10;
        m.speed = 10;
        m.behaviors = {Make<DistributeCashModel>("c", [](DistributeCashModel& c) { c.multiplier = 1; })};
    });
    const Ref<QuorbEmissionModel> emission = Make<QuorbEmissionModel>("e");
    // The unit has just the tag "A", so this mutator must refuse and leave health at 10. An empty
    // tag list, as in the next call, applies to any unit.
    emission->AddHealthMutator(2, 1, 0, {"Rozus"});
    emission->AddHealthMutator(2, 1, 0);
    emission->AddSpeedMutator(2, 5, 0, {"A"});
    emission->AddCashMutator(0.5f, 1, 0);
    const auto& mutators = emission->GetNonChargedMutators();
    EXPECT_FALSE(mutators[0]->Mutate(*unit, *unit));
    EXPECT_EQ(unit->maxHealth, 10);
    for (int i = 1; i < 4; ++i) EXPECT_TRUE(mutators[i]->Mutate(*unit, *unit));
    // Multiplication comes before addition: 10 * 2 + 1 = 21, and for speed 10 * 2 + 5 = 25.
    EXPECT_EQ(unit->maxHealth, 21);
    EXPECT_EQ(unit->speed, 25);
    EXPECT_EQ(unit->speedFrames, 25 * kFixedUpdateTime);
    const auto& cash = *unit->GetChild<DistributeCashModel>();
    // Cash works differently: the multiplier is added to the existing one, 1 + 0.5 = 1.5, and the
    // count of added multipliers goes up.
    EXPECT_EQ(cash.multiplier, 1.5f);
    EXPECT_EQ(cash.additive, 1);
    EXPECT_EQ(cash.numMultipliersAdded, 1);
    EXPECT_EQ(mutators[1]->id, "QuorbEmissionHealthMutator");
}

TEST(FreePlay, ScoresAGroupByItsUnitsAndTheirDensity) {
    const Ref<GameModel> game =
        Game({Quorb("A", 10), Quorb("Camo", 10, nullptr, {"Camo"}), Quorb("Both", 10, nullptr, {"Camo", "Grow"})});
    struct {
        Ref<QuorbGroupModel> group;
        float stored, expected;
    } cases[] = {
        {Group(0, 60, 1, "Camo"), 0, 11},  {Group(0, 60, 1, "Both"), -1, 12},
        {Group(0, 120, 2), 0, 16},  // 1 s for each unit
        {Group(0, 60, 2), 0, 20},   // 0.5 s
        {Group(0, 30, 2), 0, 22},   // 0.25 s
        {Group(0, 10, 2), 0, 28},   // 0.083 s
        {Group(0, 9, 2), 0, 36},    // 0.075 s
        {Group(0, 60, 1, "Nobody"), 7, 7},
    };
    for (const auto& one : cases) {
        // The group is built anew for each row, with bounds that let the clone check tell a copied
        // array from a shared one.
        const Ref<FreeplayQuorbGroupModel> group = Make<FreeplayQuorbGroupModel>("f", [&](FreeplayQuorbGroupModel& m) {
            m.score = one.stored;
            m.group = one.group;
            m.bounds = {{1, 5}};
        });
        EXPECT_FLOAT_EQ(group->CalculateScore(*game), one.expected) << one.group->end;
        const Ref<FreeplayQuorbGroupModel> copy = Clone(*group);
        EXPECT_EQ(copy->score, group->score);
        EXPECT_FALSE(copy->bounds.IsSameAs(group->bounds));
        EXPECT_FALSE(copy->IsEqual(group.Get()));
    }
}

}  // namespace
}  // namespace models

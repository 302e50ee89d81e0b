/*
 * Compares models and collections that differ in known ways and checks how DeepCompare describes
 * it. VisitDifferences() hands each difference to a callback, while Compare() answers yes or no
 * and logs the reason. Tower() supplies a new tree at each call, so that a change to one side
 * cannot reach the other.
 */
#include "authoring/DeepCompare.h"

#include <gtest/gtest.h>

#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/towers/TowerModel.h"
#include "util/CapturedLog.h"

namespace authoring {
namespace {

Ref<TowerModel> Tower() {
    return Make<TowerModel>("Dart", [](TowerModel& m) {
        m.tiers = {0, 1, 0};
        m.appliedUpgrades = {"a", "b"};
        m.behaviors = {Make<AttackModel>("One"), Make<EffectModel>("Effect", [](EffectModel& e) { e.assetId = "x"; })};
    });
}

// Answering true asks for the next difference, so the text gathers all of them.
std::string Differences(const Object& a, const Object& b) {
    std::string all;
    DeepCompare().VisitDifferences(&a, &b, [&](const DeepCompare::Difference& difference) {
        all += difference.path + ": " + difference.a + " -> " + difference.b + "\n";
        return true;
    });
    return all;
}

TEST(DeepCompare, FindsEveryDifference) {
    struct Case {
        const char* differences;
        void (*change)(TowerModel&);
    };
    // Plain array elements appear by index, models by name. Arrays of different length are told
    // once, as a whole, and an element of another class by its class alone. A null text differs
    // from an empty one.
    const Case cases[] = {
        {"", [](TowerModel&) {}},
        {"", [](TowerModel& m) { m.cachedThrowMarkerHeight = 5; }},  // a cache
        {"",
         [](TowerModel& m) {
             // Both calls are made on one tower only; whatever they leave behind in it must not
             // count as a difference.
             m.GetAreaTypes();
             m.Find<AttackModel>("AttackModel_One");
         }},  // used
        {"range: 1 -> 2\n", [](TowerModel& m) { m.range = 2; }},
        {"tiers[1]: 1 -> 7\n", [](TowerModel& m) { m.tiers = {0, 7, 0}; }},
        {"tiers: Int32Array[3] -> null\n", [](TowerModel& m) { m.tiers = nullptr; }},
        {"icon: null -> \"\"\n", [](TowerModel& m) { m.icon = ""; }},
        // Texts that were each seen before differ all the same.
        {"appliedUpgrades[0]: \"a\" -> \"b\"\nappliedUpgrades[1]: \"b\" -> \"a\"\n",
         [](TowerModel& m) { m.appliedUpgrades = {"b", "a"}; }},
        {"behaviors[EffectModel_Effect].assetId: \"x\" -> \"y\"\n",
         [](TowerModel& m) { static_cast<EffectModel&>(*m.behaviors[1]).assetId = "y"; }},
        {"behaviors: Model[2] -> Model[1]\n", [](TowerModel& m) { m.behaviors = {Ref<Model>(m.behaviors[0])}; }},
        {"behaviors[EffectModel_Effect]: EffectModel -> AttackModel\n",
         [](TowerModel& m) { m.behaviors.Set(1, Make<AttackModel>("").Get()); }},
    };
    for (const Case& changed : cases) {
        const Ref<TowerModel> a = Tower(), b = Tower();
        changed.change(*b);
        EXPECT_EQ(Differences(*a, *b), changed.differences);
    }
}

TEST(DeepCompare, SaysWhatKindOfDifferenceItIs) {
    // Each row makes a single change, because exactly one log line is expected, worded by the kind
    // of difference.
    const std::pair<const char*, void (*)(TowerModel&)> cases[] = {
        {"range: 1 != 2", [](TowerModel& m) { m.range = 2; }},
        {"tiers: array lengths don't match", [](TowerModel& m) { m.tiers = {0, 1}; }},
        {"tiers: null / not null: Int32Array", [](TowerModel& m) { m.tiers = nullptr; }},
        {"behaviors[EffectModel_Effect]: types don't match",
         [](TowerModel& m) { m.behaviors.Set(1, Make<AttackModel>("").Get()); }},
    };
    for (const auto& [expected, change] : cases) {
        const Ref<TowerModel> a = Tower(), b = Tower();
        change(*b);
        const CapturedLog log;
        EXPECT_FALSE(DeepCompare().Compare(a.Get(), b.Get()));
        // Asserted, because the next line takes the first entry.
        ASSERT_EQ(log.Entries().size(), 1u);
        EXPECT_EQ(log.Entries()[0].message, expected);
    }
}

TEST(DeepCompare, TellsListsFromDictionariesAndTakesKeysInTheirOrder) {
    // The log lives for one call, so entry 0 belongs to this pair. at() throws if Compare() said
    // no without logging.
    const auto told = [](const Object* a, const Object* b) {
        const CapturedLog log;
        return DeepCompare().Compare(a, b) ? "the same" : log.Entries().at(0).message;
    };
    // The towers are equal throughout, so only the keys and their order can differ: a, b against
    // b, a is told at position 0.
    const auto dictionary = [](std::initializer_list<Text> keys) {
        auto made = Dictionary<TowerModel>::Make();
        for (const Text key : keys) made.Set(key, Tower().Get());
        return made;
    };
    EXPECT_EQ(told(dictionary({"a", "b"}).Get(), dictionary({"a", "b"}).Get()), "the same");
    EXPECT_EQ(told(dictionary({"a", "b"}).Get(), dictionary({"b", "a"}).Get()), "[0]: a != b");
    EXPECT_EQ(told(dictionary({"a"}).Get(), dictionary({}).Get()), "IDictionary lengths don't match");

    auto texts = List<Text>::Make();
    texts.Add("a");
    EXPECT_EQ(told(texts.Get(), List<Text>::Make().Get()), "list lengths don't match");
    const Ref<ObjectList> towers = ObjectList::Make(TowerModel::info, 1);
    towers->Add(Tower().Get());
    EXPECT_EQ(told(towers.Get(), ObjectList::Make(TowerModel::info, 0).Get()), "list lengths don't match");

    // The same object on both sides costs no check. Equal but separate arrays are looked into and
    // bring the count to 2.
    DeepCompare counting;
    counting.Compare(texts.Get(), texts.Get());
    EXPECT_EQ(counting.GetCheckCount(), 0);
    const Array<Model> one{Make<EffectModel>("a")}, other{Make<EffectModel>("a")};
    counting.Compare(one.Get(), other.Get());
    EXPECT_EQ(counting.GetCheckCount(), 2);
}

TEST(DeepCompare, EndsInCirclesAndLogsTheFirstDifference) {
    // The tower's attack holds the tower again, so a walk that did not notice where it had been
    // would never end.
    const auto circle = [] {
        const Ref<TowerModel> tower = Tower();
        static_cast<AttackModel&>(*tower->behaviors[0]).behaviors = {Ref<Model>(tower)};
        return tower;
    };
    const Ref<TowerModel> a = circle(), b = circle();
    CapturedLog log;
    EXPECT_TRUE(DeepCompare().Compare(a.Get(), b.Get()));
    EXPECT_TRUE(DeepCompare().Compare(a.Get(), a.Get()));
    b->cost = b->range = 7;
    EXPECT_FALSE(DeepCompare().Compare(a.Get(), b.Get()));
    EXPECT_FALSE(DeepCompare().Compare(a.Get(), nullptr));
    // The references count each other round the circle, so neither tower would be freed unless it
    // is cut here.
    for (const auto& tower : {a, b}) static_cast<AttackModel&>(*tower->behaviors[0]).behaviors = nullptr;
}

}  // namespace
}  // namespace authoring

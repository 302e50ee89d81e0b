#include <gtest/gtest.h>

#include <cstring>
#include <stdexcept>

#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/filters/TowerFilterModels.h"
#include "models/mods/ModModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/SupportModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {
namespace {

// A definition with nothing but children, for the walks.
class Node : public Model {
public:
    DEFINITION(Node, Model)
    static Ref<Node> Of(Text name, std::initializer_list<Ref<Model>> children = {}) {
        Ref<Node> node = Make<Node>(name);
        for (const Ref<Model>& child : children) node->AddChildDependant(child.Get());
        return node;
    }
};
class Leaf final : public Node {
public:
    DEFINITION(Leaf, Node)
};
DEFINE_MODEL(Node, "Tests") {}
DEFINE_MODEL(Leaf, "Tests") {}

std::string Names(Walk<Node> walk) {
    std::string names;
    for (Node& node : walk) names += std::string(node.name.View().substr(node.name.View().find('_') + 1)) + " ";
    return names;
}

Ref<ProjectileModel> Dart(std::initializer_list<Ref<Model>> behaviors = {}) {
    return Make<ProjectileModel>("", [&](ProjectileModel& m) {
        m.id = "Dart";
        m.behaviors = Array<Model>(behaviors);
    });
}

Ref<DamageModel> Damage(float damage) {
    return Make<DamageModel>("Damage", [&](DamageModel& m) { m.damage = damage; });
}

TEST(Names, BearTheClassOfTheObjectItself) {
    EXPECT_EQ(Make<AttackModel>("Fast")->name, "AttackModel_Fast");
    EXPECT_EQ(Make<AttackModel>("AttackModel_Fast")->name, "AttackModel_Fast");
    EXPECT_EQ(Make<AttackModel>("attackmodel_Fast")->name, "AttackModel_attackmodel_Fast");
    EXPECT_EQ(Make<AttackAirUnitModel>("AttackModel_Fast")->name, "AttackAirUnitModel_AttackModel_Fast");
    EXPECT_EQ(Make<AttackModel>("")->name, "AttackModel_");
    EXPECT_TRUE(Make<AttackModel>(nullptr)->name.IsNull());
    EXPECT_EQ(Make<TowerModel>("DartVezado")->name, "DartVezado");
    EXPECT_EQ(Dart()->name, "ProjectileModel_Dart");

    const Ref<EmissionModel> renamed = Make<EmissionModel>("a");
    renamed->name = "mod";  // written directly, it gains the prefix with the next copy
    EXPECT_EQ(renamed->Clone()->name, "EmissionModel_mod");
}

TEST(Registry, KeepsOrderAndEveryChildOnce) {
    const Ref<Node> a = Node::Of("a"), b = Node::Of("b"), c = Node::Of("c");
    const Ref<Node> parent = Node::Of("parent", {a, b, a, c});
    EXPECT_EQ(Names(parent->GetChildren<Node>()), "a b c ");
    parent->RemoveChildDependant(b.Get());
    parent->RemoveChildDependant(b.Get());
    EXPECT_EQ(Names(parent->GetChildren<Node>()), "a c ");

    EXPECT_TRUE(a->childDependants_.IsNull());
    a->RemoveChildDependant(b.Get());
    EXPECT_TRUE(a->childDependants_.IsNull());
    a->AddChildDependant(nullptr);
    EXPECT_FALSE(a->childDependants_.IsNull());
    EXPECT_EQ(a->childDependants_.Count(), 0);
}

TEST(Walks, DirectMatchesFirstThenChildByChild) {
    const Ref<Leaf> a = Make<Leaf>("A"), d = Make<Leaf>("D"), e = Make<Leaf>("E"), c = Make<Leaf>("C");
    c->AddChildDependant(e.Get());
    const Ref<Node> b = Node::Of("B", {d});
    const Ref<Node> root = Node::Of("R", {a, b, c});
    std::string found;
    for (Leaf& leaf : root->GetDescendants<Leaf>()) found += leaf.name.View().back();
    EXPECT_EQ(found, "ACDE");
    EXPECT_EQ(root->GetDescendant<Leaf>(), a.Get());
    EXPECT_EQ(b->GetDescendant<Leaf>(), d.Get());
    EXPECT_EQ(a->GetDescendant<Leaf>(), nullptr);

    // Under two parents: once for each path.
    b->AddChildDependant(e.Get());
    EXPECT_EQ(Names(root->GetDescendants<Node>()), "A B C D E E ");
}

TEST(Walks, GoDeeperThanTheirInlinePlaces) {
    Ref<Node> node = Node::Of("0");
    for (int i = 1; i < 30; ++i) node = Node::Of(Text(std::to_string(i)), {node});
    int count = 0;
    for ([[maybe_unused]] Node& found : node->GetDescendants<Node>()) ++count;
    EXPECT_EQ(count, 29);
}

TEST(Walks, ReportButDontEnterSubTowers) {
    const Ref<AttackModel> attack = Make<AttackModel>("a");
    const Ref<TowerModel> sentry = Make<TowerModel>("Sentry", [&](TowerModel& m) {
        m.isSubTower = true;
        m.behaviors = {attack};
    });
    const Ref<Node> root = Node::Of("root", {sentry});
    EXPECT_EQ(root->GetDescendant<TowerModel>(), sentry.Get());
    EXPECT_EQ(root->GetDescendant<AttackModel>(), nullptr);
    EXPECT_EQ(sentry->GetDescendant<AttackModel>(), attack.Get());
}

TEST(Walks, SeeChangesBelowAndRefuseChangesUnderThem) {
    const Ref<Node> a = Node::Of("a"), b = Node::Of("b");
    const Ref<Node> root = Node::Of("root", {a, b});
    std::string found;
    for (Node& node : root->GetDescendants<Node>()) {
        found += node.name.View().back();
        if (&node == a.Get()) b->AddChildDependant(Node::Of("late").Get());
    }
    EXPECT_EQ(found, "abe");

    auto grow = [&] {
        for (Node& node : root->GetDescendants<Node>()) root->AddChildDependant(Node::Of(node.name).Get());
    };
    EXPECT_THROW(grow(), std::logic_error);

    // A dropped registry stays readable for the walk that reads it.
    int count = 0;
    for ([[maybe_unused]] Node& node : root->GetChildren<Node>()) {
        ++count;
        root->StripChildDependants();
    }
    EXPECT_EQ(count, 3);
}

TEST(Walks, MayAskForThoseThatHoldSomething) {
    const Ref<Node> deep = Node::Of("deep", {Make<Leaf>("x"), Make<Leaf>("y")});
    const Ref<Node> root = Node::Of("root", {Node::Of("bare"), Node::Of("above", {deep})});
    std::string found;
    root->ForEachInDescendantsWith<Node, Leaf>([&](Node& node, Walk<Leaf> leaves) {
        for (Leaf& leaf : leaves) found += std::string(node.name.View()) + ">" + leaf.name.View().back() + " ";
    });
    EXPECT_EQ(found, "Node_above>x Node_above>y Node_deep>x Node_deep>y ");
}

TEST(Arrays, ChangeIntoNewOnes) {
    const Array<Text> ab{"a", "b"};
    EXPECT_TRUE(CompareArrays(AddElementToArray(ab, "x"), {"a", "b", "x"}));
    EXPECT_TRUE(CompareArrays(AddElementToArray(ab, "x", 0), {"x", "a", "b"}));
    EXPECT_TRUE(CompareArrays(AddElementToArray(ab, "x", 1), {"a", "x", "b"}));
    EXPECT_TRUE(CompareArrays(AddElementToArray(Array<Text>(), "x"), {"x"}));
    EXPECT_TRUE(CompareArrays(CombineArrays(ab, {"x", "y"}), {"a", "b", "x", "y"}));
    EXPECT_FALSE(CompareArrays(Array<Text>(), Array<Text>(0)));

    const Ref<Node> a = Node::Of("a"), b = Node::Of("b");
    const Array<Node> rest = RemoveElementFromArray(Array<Node>{a, b, a}, a.Get());
    ASSERT_EQ(rest.Length(), 2);
    EXPECT_TRUE(rest[0] == b && rest[1] == a);
    EXPECT_EQ(RemoveElementFromArray(rest, Node::Of("b").Get()).Length(), 2);  // equal, but another one
}

TEST(Find, RemembersHitsByClassAndNeverMisses) {
    const Ref<Node> root = Node::Of("root", {Node::Of("a")});
    EXPECT_EQ(root->Find<Node>("Node_b"), nullptr);
    const Ref<Node> b = Node::Of("b");
    root->AddChildDependant(b.Get());
    EXPECT_EQ(root->Find<Node>("Node_b"), b.Get());
    EXPECT_EQ(root->Find<Leaf>("Node_b"), nullptr);
    root->RemoveChildDependant(b.Get());
    EXPECT_EQ(root->Find<Node>("Node_b"), b.Get());
    EXPECT_EQ(root->Find<Model>("Node_b"), nullptr);
    EXPECT_EQ(root->Find<Node>(nullptr), nullptr);
    EXPECT_EQ(root->Find<Node>("Node_root"), nullptr);
}

TEST(FiringChain, RegistersAndDerives) {
    const Ref<DamageModel> damage = Damage(1);
    const Ref<FilterAllModel> none = Make<FilterAllModel>("f");
    const Ref<ProjectileModel> shot = Make<ProjectileModel>("", [&](ProjectileModel& m) {
        m.id = "Dart";
        m.behaviors = {damage};
        m.filters = {none};
        m.pierce = 5;
        m.maxPierce = 3;
    });
    EXPECT_FALSE(shot->canCollideWithQuorbs);
    EXPECT_FALSE(shot->hasDamageModifiers);
    EXPECT_EQ(shot->CappedPierce(), 3);
    EXPECT_EQ(shot->childDependants_.Count(), 2);

    const Ref<WeaponModel> weapon = Make<WeaponModel>("w", [&](WeaponModel& m) {
        m.projectile = shot;
        m.emission = Make<EmissionModel>("e");
    });
    EXPECT_EQ(weapon->rateFrames, 59);  // one second, in single precision
    EXPECT_EQ(weapon->animationOffsetFrames, 12);
    EXPECT_EQ(weapon->GetDescendant<DamageModel>(), damage.Get());
    weapon->SetRate(2);
    EXPECT_EQ(weapon->rateFrames, 119);
}

TEST(Clone, IsMadeAnewAndSharesWhatTheClassShares) {
    const Ref<TowerModel> tower = Make<TowerModel>("DartVezado", [&](TowerModel& m) {
        m.baseId = "DartVezado";
        m.tiers = {1, 0, 2};
        m.mods = {Make<ApplyModModel>("x")};
        m.footprint = Make<CircleFootprintModel>("c", [](CircleFootprintModel& f) { f.radius = 6; });
        m.behaviors = {Make<AttackModel>("a", [&](AttackModel& a) {
            a.weapons = {Make<WeaponModel>("w", [&](WeaponModel& w) {
                w.projectile = Dart({Damage(2)});
                w.emission = Make<EmissionModel>("e");
            })};
        })};
    });
    tower->GetTowerSize();
    const Ref<TowerModel> copy = Clone(*tower);
    EXPECT_EQ(copy->name, "DartVezado");
    EXPECT_TRUE(copy->mods.IsSameAs(tower->mods));
    EXPECT_EQ(copy->footprint, tower->footprint);
    EXPECT_FALSE(copy->tiers.IsSameAs(tower->tiers));
    EXPECT_TRUE(CompareArrays(copy->tiers, tower->tiers));
    EXPECT_TRUE(copy->towerSize.IsNull());
    EXPECT_NE(copy->behaviors[0], tower->behaviors[0]);
    EXPECT_EQ(copy->GetDescendant<DamageModel>()->damage, 2);
    EXPECT_NE(copy->GetDescendant<DamageModel>(), tower->GetDescendant<DamageModel>());
    EXPECT_EQ(copy->childDependants_.Count(), 2);

    EXPECT_TRUE(copy->behaviors[0]->IsEqual(tower->behaviors[0]));
    EXPECT_FALSE(copy->IsEqual(tower.Get()));  // by the identity of tiers
    copy->GetDescendant<DamageModel>()->damage = 3;
    EXPECT_FALSE(copy->behaviors[0]->IsEqual(tower->behaviors[0]));
    EXPECT_EQ(tower->GetDescendant<DamageModel>()->damage, 2);
}

TEST(Clone, CopiesAbsentAsAbsent) {
    const Ref<TowerModel> bare = Make<TowerModel>("Bare");
    const Ref<TowerModel> copy = Clone(*bare);
    EXPECT_TRUE(copy->tiers.IsNull());
    EXPECT_FALSE(copy->footprint);
    EXPECT_TRUE(copy->IsEqual(bare.Get()));
    copy->footprint = Make<CircleFootprintModel>("c");
    EXPECT_FALSE(copy->IsEqual(bare.Get()));
    EXPECT_FALSE(bare->IsEqual(copy.Get()));
}

TEST(Support, ForgetsWhatItsMakerNeverTakes) {
    const Ref<PierceSupportModel> support = Make<PierceSupportModel>("p", [](PierceSupportModel& m) {
        m.pierce = 2;
        m.isCustomRadius = true;
        m.customRadius = 30;
        m.buffLocsName = "Pierce";
        m.buffIconName = "Icon";
    });
    ASSERT_TRUE(support->GetBuffIndicatorModel());
    EXPECT_EQ(support->GetBuffIndicatorModel()->name, "BuffIndicatorModel_Icon-Pierce");
    const Ref<PierceSupportModel> copy = Clone(*support);
    EXPECT_FALSE(copy->isCustomRadius);
    EXPECT_EQ(copy->customRadius, 0);
    EXPECT_EQ(copy->buffLocsName, "Pierce");
    EXPECT_EQ(copy->childDependants_.Count(), 1);
    EXPECT_EQ(copy->name, "PierceSupportModel_p");
    EXPECT_TRUE(copy->IsEqual(support.Get()));
    copy->pierce = 3;
    EXPECT_FALSE(copy->IsEqual(support.Get()));

    EXPECT_FALSE(Make<PierceSupportModel>("q")->showBuffIcon);
    const Ref<PierceSupportModel> nameless =
        Make<PierceSupportModel>("r", [](PierceSupportModel& m) { m.buffLocsName = nullptr; });
    EXPECT_TRUE(nameless->showBuffIcon);
    EXPECT_EQ(nameless->GetBuffIndicatorModel(), nullptr);
}

Ref<TargetSupplierSupportModel> SupplierSupport() {
    return Make<TargetSupplierSupportModel>("s", [](TargetSupplierSupportModel& m) {
        m.mutatorId = "Elite";
        m.targetSupplier = Make<TargetSupplierModel>("t");
    });
}

TEST(Mutators, AreSharedWithinAMatchAndNeverBeyondIt) {
    const Ref<TargetSupplierSupportModel> support = SupplierSupport();
    EXPECT_TRUE(support->isGlobal);
    EXPECT_FALSE(Clone(*support, CopyFor::NewMatch)->mutator);
    EXPECT_FALSE(support->mutator);  // and nothing was built on the shared data
    const Ref<TargetSupplierSupportModel> copy = Clone(*support);
    EXPECT_EQ(&copy->Mutator(), &support->Mutator());
    EXPECT_FALSE(Clone(*support, CopyFor::NewMatch)->mutator);
}

TEST(MatchCopies, HaveTheirOwnOfWhatCopiesShare) {
    const Ref<TargetSupplierModel> provider = Make<TargetSupplierModel>("t");
    const auto attack = [&] { return Make<AttackModel>("a", [&](AttackModel& m) { m.targetProvider = provider; }); };
    const Ref<TowerModel> tower = Make<TowerModel>("T", [&](TowerModel& m) {
        m.behaviors = {attack(), attack()};
        m.mods = {Make<ApplyModModel>("x")};
    });
    const auto providerOf = [](const TowerModel& t, int i) { return As<AttackModel>(t.behaviors[i])->targetProvider; };
    EXPECT_EQ(providerOf(*Clone(*tower), 0), provider);
    const Ref<TowerModel> own = Clone(*tower, CopyFor::NewMatch);
    EXPECT_NE(providerOf(*own, 0), provider);
    EXPECT_EQ(providerOf(*own, 0), providerOf(*own, 1));
    EXPECT_NE(own->mods[0], tower->mods[0]);
    EXPECT_EQ(own->childDependants_.Count(), 3);
}

TEST(Mutators, KeepTheirDefinitionAlive) {
    Ref<BehaviorMutator> held;
    {
        const Ref<TargetSupplierSupportModel> support = SupplierSupport();
        held = Ref<BehaviorMutator>(&support->Mutator());
    }
    EXPECT_EQ(static_cast<TargetSupplierSupportModel::MutatorTower&>(*held).supportModel->mutatorId, "Elite");

    // A copy outlives its source in the same way.
    Ref<TargetSupplierSupportModel> copy;
    {
        const Ref<TargetSupplierSupportModel> support = SupplierSupport();
        copy = Clone(*support);
    }
    EXPECT_EQ(copy->Mutator().supportModel->mutatorId, "Elite");
}

TEST(Mutators, GiveTheSameResultForTheSameInputUntilSwept) {
    const Ref<TargetSupplierSupportModel> support = SupplierSupport();
    const Ref<TowerModel> tower = Make<TowerModel>("T", [](TowerModel& m) { m.behaviors = {Make<AttackModel>("a")}; });
    MutationMemory memory;
    BehaviorMutator& mutator = support->Mutator();
    Model& first = mutator.MutateFromCache(*tower, *tower, memory);
    EXPECT_NE(&first, tower.Get());
    EXPECT_TRUE(first.GetDescendant<TargetSupplierModel>());
    EXPECT_FALSE(tower->GetDescendant<TargetSupplierModel>());
    EXPECT_EQ(&mutator.MutateFromCache(*tower, *tower, memory), &first);

    memory.BeginSweep();
    memory.Keep(mutator, *tower);
    memory.EndSweep();
    EXPECT_EQ(&mutator.MutateFromCache(*tower, *tower, memory), &first);
    EXPECT_TRUE(mutator.WasModelMutated(*tower));

    // What nobody keeps stays for twenty sweeps more.
    for (int sweep = 1; sweep <= 21; ++sweep) {
        memory.BeginSweep();
        memory.EndSweep();
        EXPECT_EQ(mutator.WasModelMutated(*tower), sweep <= 20) << sweep;
    }
}

TEST(Mutators, MatchTheirIdAndItsFirstParts) {
    const Ref<BehaviorMutator> mutator =
        MakeMutator<BehaviorMutator>([](BehaviorMutator& m) { m.Initialise("a:b:c", false); });
    for (const char* id : {"a:b:c", "a", "a:b"}) EXPECT_TRUE(mutator->Match(id)) << id;
    for (const char* id : {"c", "b", "b:c", ""}) EXPECT_FALSE(mutator->Match(id)) << id;
}

// Loading fills records field by field, so before that every byte of them must be zero.
TEST(Classes, StartAsZeroAndListEveryMember) {
    for (const ClassInfo* info : ClassInfo::All()) {
        if (info->Size() == 0) continue;  // collections
        const Ref<Object> raw = info->CreateRaw();
        const char* bytes = reinterpret_cast<const char*>(raw.Get());
        std::uint32_t end = info->Base() ? info->Base()->Size() : sizeof(Object);
        for (std::uint32_t i = sizeof(Object); i < info->Size(); ++i)
            ASSERT_EQ(bytes[i], 0) << info->Name() << " at byte " << i;

        // Members of a class follow each other with no more than padding between; a larger gap is a member not listed.
        const std::vector<FieldInfo>& own = info->OwnFields();
        for (const FieldInfo& field : own) {
            if (field.offset >= end) {
                EXPECT_LT(field.offset - end, std::min(field.size, 8u)) << info->Name() << " before " << field.Name();
            }
            end = field.offset + field.size;
        }
        EXPECT_LT(info->Size() - end, 8u) << info->Name() << " at its end";
    }
}

}  // namespace
}  // namespace models

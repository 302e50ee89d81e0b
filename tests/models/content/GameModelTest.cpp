/*
 * Checks the game model and the content models it holds with small fixtures built in memory. Make
 * takes a name and a function that fills in the fields, and derived values such as names, frame
 * counts and child lists are checked on the finished model. The tests then look things up, clone,
 * combine or compare. Many checks turn on identity: comparing pointers tells a shared object or
 * array from a copy with equal content, and several models' equality depends on that difference.
 */
#include <gtest/gtest.h>

#include <stdexcept>

#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/game/SimulationBehaviorModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/maps/MapModels.h"
#include "models/mods/ModModels.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"

namespace models {
namespace {

// Name and base id are separate so that upgraded towers can share a base: "Dart" and "Dart-203"
// both have the base id "Dart".
Ref<TowerModel> Tower(Text name, Text baseId) {
    return Make<TowerModel>(name, [&](TowerModel& m) { m.baseId = baseId; });
}
// The name is left empty because the model takes it from the id, which is why CombinesByName can
// read "P Q R " from quorbs built here.
Ref<QuorbModel> Quorb(Text id) {
    return Make<QuorbModel>("", [&](QuorbModel& m) { m.id = id; });
}
// All ranks share the name "Rank", so lookups have to go by position or by the unlock text, a
// comma-separated list such as "MM: 250, Hero:Ferrin".
Ref<RankInfoModel> Rank(int rank, Text unlocks) {
    return Make<RankInfoModel>("Rank", [&](RankInfoModel& m) {
        m.rank = rank;
        m.levelUnlockString = unlocks;
    });
}
// Each name is followed by a space, the last one too, so expected strings end in a space. Elements
// must not be null.
template <class T>
std::string Names(const Array<T>& models) {
    std::string names;
    for (const T* model : models) names += std::string(model->name.View()) + " ";
    return names;
}

TEST(GameModel, CopyTakesTheContentAndStartsTheRulesAnew) {
    // Cash, quorb set, mode and scale get values unlike those expected in the copy, so a field
    // carried over by mistake would show up.
    const Ref<GameModel> root = Make<GameModel>("mine", [](GameModel& m) {
        m.cash = 5;
        m.quorbSet = "Other";
        m.gameMode = ModeType::Reverse;
        m.globalQuorbScale = 2;
        m.towers = {Tower("Dart", "Dart")};
        m.quorbs = {Quorb("Red")};
        // The scene name matches the quorb set the copy falls back to, not the root's "Other".
        // That lets GetRoundSet on the copy find this set.
        m.roundSets = {Make<RoundSetModel>("Set", [](RoundSetModel& s) { s.sceneName = "DefaultRoundSet"; })};
        m.towerTierRestrictions = {Make<TowerTierRestrictionModel>("r")};
        m.map = Make<MapModel>("");
    });
    // The name passed in, "mine", does not survive: the model sets its own.
    EXPECT_EQ(root->name, "GameModel_");
    const Ref<GameModel> copy = Clone(*root, CopyFor::NewMatch);
    EXPECT_EQ(copy->cash, 650);
    EXPECT_EQ(copy->quorbSet, "DefaultRoundSet");
    EXPECT_EQ(copy->gameMode, "");
    EXPECT_EQ(copy->globalQuorbScale, 1);
    EXPECT_FALSE(copy->map);
    EXPECT_FALSE(copy->trackArrowModel);
    EXPECT_TRUE(copy->upgrades.IsNull());
    // Unlike the map and the mode, tower restrictions are carried over into the new match.
    EXPECT_EQ(copy->towerTierRestrictions.Length(), 1);

    // Quorbs and round sets are cloned, and the copy's lookups must lead to its own clones. If
    // they still led to the root's, changes made during a match would reach the root.
    EXPECT_NE(copy->quorbs[0], root->quorbs[0]);
    EXPECT_EQ(&copy->GetQuorb("Red"), copy->quorbs[0]);
    EXPECT_EQ(&copy->GetRoundSet(), copy->roundSets[0]);
    // The three are the tower, the quorb and the round set. The root counts one more, and the map
    // is what the copy lacks.
    EXPECT_EQ(copy->childDependants_.Count(), 3);  // no restriction among them
    EXPECT_EQ(root->childDependants_.Count(), 4);
    EXPECT_FALSE(copy->IsEqual(root.Get()));
}

TEST(GameModel, FindsWhatItHolds) {
    const Ref<GameModel> game = Make<GameModel>("", [](GameModel& m) {
        // The digits after the dash are the tiers of the three paths. "Ice" exists only as
        // "Ice-203", so asking for it without tiers must fail.
        m.towers = {Tower("Dart", "Dart"), Tower("Dart-203", "Dart"), Tower("Ice-203", "Ice")};
        m.quorbs = {Quorb("Red"), Quorb("RedRegrowCamo"), Quorb("RedRegrowFortifiedCamo")};
        // This tower hangs on a power and is absent from the game's own tower list, which
        // separates the two lookups by name and by id below.
        m.powers = {
            Make<PowerModel>("Totem", [](PowerModel& p) { p.tower = Tower("EnergisingTotem", "EnergisingTotem"); })};
        m.rankInfo = {Rank(1, ""), Rank(2, "MM: 250, Hero:Ferrin, Tower:Ice"), Rank(3, "Hero, Hero:Ferrin")};
        m.products = {Make<ProductModel>("p", [](ProductModel& p) { p.productID = "pack"; })};
        m.difficultyModels = {Make<DifficultyModel>("Hard", [](DifficultyModel& d) {
            d.vezadoMoney = 20;
            d.expertVezadoMoneyScale = 1.5f;
        })};
        m.mods = {Make<ModModel>("Bundle")};
    });
    EXPECT_EQ(game->GetTower("Dart"), game->towers[0]);
    // The tiers 2, 0, 3 are turned into the suffix "-203".
    EXPECT_EQ(game->GetTower("Dart", 2, 0, 3), game->towers[1]);
    EXPECT_EQ(game->GetTower("Ice"), nullptr);
    EXPECT_EQ(game->GetTowersWithBaseId("Dart").Length(), 2);
    EXPECT_EQ(game->GetTowersWithBaseId("Sun").Length(), 0);
    // GetTowerWithName does not see the tower of a power, while GetTowerFromId does.
    EXPECT_EQ(game->GetTowerWithName("EnergisingTotem"), nullptr);
    EXPECT_EQ(game->GetTowerFromId("EnergisingTotem"), game->powers[0]->tower.Get());

    // The id is put together from the base and the flags. The last flag adds "Fortified", which
    // goes before "Camo" and not at the end: "Red" becomes "RedRegrowFortifiedCamo".
    EXPECT_EQ(game->GetQuorb("Red", true, true).id, "RedRegrowCamo");
    EXPECT_EQ(game->GetQuorb("Red", true, true, true).id, "RedRegrowFortifiedCamo");
    // These lookups return references and so cannot answer with null; a miss throws instead. Tower
    // lookups return a null pointer.
    EXPECT_THROW(game->GetQuorb("Blue"), std::out_of_range);
    EXPECT_THROW(game->GetRoundSet(), std::out_of_range);
    // The argument is a zero-based position, so three ranks allow 0 to 2, and GetRankInfo(1) is
    // rank 2.
    EXPECT_THROW(game->GetRankInfo(3), std::out_of_range);
    EXPECT_THROW(game->GetRankInfo(-1), std::out_of_range);

    // The space after "MM:" is dropped, and a rank without an MM entry gives "0".
    EXPECT_EQ(game->GetRankInfo(1).GetMM(), "250");
    EXPECT_EQ(game->GetRankInfo(0).GetMM(), "0");
    // The unlock text here is "Hero, Hero:Ferrin". The bare "Hero" has no value and must not be
    // taken for the answer.
    EXPECT_EQ(game->GetRankInfo(2).GetHero(), "Ferrin");
    EXPECT_FALSE(game->GetRankInfo(2).HasTower());
    // Ferrin is listed at ranks 2 and 3, and the answer is the later one. A hero that no rank
    // lists gives -1.
    EXPECT_EQ(game->GetHeroUnlockLevel("Ferrin"), 3);
    EXPECT_EQ(game->GetHeroUnlockLevel("Nobody"), -1);

    // 20 * 1.5 = 30 for "Expert". The match is case-sensitive, so "expert" gets the plain 20, and
    // an unknown difficulty gives 0.
    EXPECT_EQ(game->GetVezadoMoneyReward("Hard", "Expert"), 30);
    EXPECT_EQ(game->GetVezadoMoneyReward("Hard", "expert"), 20);
    EXPECT_EQ(game->GetVezadoMoneyReward("Odd", "Expert"), 0);
    EXPECT_EQ(game->GetProduct("pack"), game->products[0]);
    // The two lookups are not interchangeable: GetModModel finds the bundle by name, GetMod
    // returns null for the same name.
    EXPECT_EQ(game->GetModModel("Bundle"), game->mods[0]);
    EXPECT_EQ(game->GetMod("Bundle"), nullptr);
}

TEST(GameModel, FindsProjectilesWhereverTheyHang) {
    // All these projectiles have the same id and therefore the same name, so pierce is what tells
    // the test which one was found.
    const auto shot = [](float pierce, std::initializer_list<Ref<Model>> behaviors) {
        return Make<ProjectileModel>("", [&](ProjectileModel& m) {
            m.id = "Spikes";
            m.pierce = pierce;
            m.behaviors = Array<Model>(behaviors);
        });
    };
    const Ref<ProjectileModel> saved = shot(3, {});
    const Ref<GameModel> game = Make<GameModel>("", [&](GameModel& m) {
        // Puts the projectile two levels down, inside a behavior of a power, so that a search of
        // the top level alone would miss it.
        const auto power = [](const Ref<ProjectileModel>& projectile) {
            return Make<PowerModel>("P", [&](PowerModel& p) {
                p.behaviors = {Make<RoadSpikesModel>("s", [&](RoadSpikesModel& s) { s.projectileModel = projectile; })};
            });
        };
        m.powers = {power(shot(1, {})), power(shot(2, {Make<PowerProjectileModel>("p"),
                                                       Make<SavedProjectileModel>("s", [&](SavedProjectileModel& s) {
                                                           s.saveId = "spikes";
                                                           s.projectileModel = saved;
                                                       })}))};
    });
    // Three projectiles match the name. The plain search returns the first, with pierce 1; with
    // the flag set it passes over that one and returns the one carrying a PowerProjectileModel,
    // with pierce 2.
    EXPECT_EQ(game->GetProjectileByName("ProjectileModel_Spikes")->pierce, 1);
    EXPECT_EQ(game->GetProjectileByName("ProjectileModel_Spikes", true)->pierce, 2);
    // The save id belongs to the behavior, but the result is the projectile that behavior holds.
    EXPECT_EQ(game->GetProjectileBySaveId("spikes"), saved.Get());
    EXPECT_EQ(game->GetProjectileBySaveId("other"), nullptr);
}

TEST(GameModel, CombinesByName) {
    const Ref<GameModel> game = Make<GameModel>("", [](GameModel& m) { m.quorbs = {Quorb("P"), Quorb("Q")}; });
    const Ref<GameModel> with = Make<GameModel>("", [](GameModel& m) {
        m.quorbs = {Quorb("Q"), Quorb("R")};
        m.towers = {Tower("T", "T")};
    });
    // A model whose name is already present is replaced in its place, and new names go to the end:
    // P, Q and Q, R give P, Q, R.
    game->Combine(*with);
    EXPECT_EQ(Names(game->quorbs), "P Q R ");
    // The incoming object itself is taken over, not a copy, so both games now share it.
    EXPECT_EQ(game->quorbs[1], with->quorbs[0]);
    // Lookups and the child list must follow the new arrays. A stale lookup would still return the
    // old Q, and a stale child list would lack T and R.
    EXPECT_EQ(&game->GetQuorb("Q"), with->quorbs[0]);
    EXPECT_EQ(&game->GetQuorb("R"), with->quorbs[1]);
    std::string children;
    for (Model& child : game->GetChildren<Model>()) children += std::string(child.name.View()) + " ";
    EXPECT_EQ(children, "T P Q R ");
}

TEST(Difficulty, RegistersItsModifiersBesideTheBundle) {
    const Ref<MutatorModModel> mod = Make<MutatorModModel>("m");
    const Ref<DifficultyModel> hard = Make<DifficultyModel>(
        "Hard", [&](DifficultyModel& d) { d.mod = Make<ModModel>("b", [&](ModModel& b) { b.mutatorMods = {mod}; }); });
    int found = 0;
    // Adds one for each time the walk meets this very object. It is met twice, once through the
    // bundle and once as a child of the difficulty itself.
    for (MutatorModModel& one : hard->GetDescendants<MutatorModModel>()) found += &one == mod.Get();
    EXPECT_EQ(found, 2);
    // "Standard" belongs to no single difficulty and gives null, while "Clicks" maps to "Hard".
    EXPECT_TRUE(ModeType::GetRegularDifficultyForMode("Standard").IsNull());
    EXPECT_EQ(ModeType::GetRegularDifficultyForMode("Clicks"), "Hard");
}

TEST(Shop, EntriesAreEqualWhateverTheirOwnLimits) {
    const auto entry = [](int pathOneMax, int count) {
        return Make<ShopTowerDetailsModel>("", [&](ShopTowerDetailsModel& m) {
            m.towerId = "Dart";
            m.pathOneMax = pathOneMax;
            m.towerCount = count;
        });
    };
    EXPECT_EQ(entry(1, 1)->name, "ShopTowerDetailsModel_Dart");
    // Path limits are left out of the comparison, but the tower count is part of it.
    EXPECT_TRUE(entry(1, 1)->IsEqual(entry(2, 1).Get()));
    EXPECT_FALSE(entry(1, 1)->IsEqual(entry(1, 2).Get()));
    EXPECT_EQ(entry(1, 1)->GetPathMax(0), 1);
    // Path indexes start at 0, so index 0 reads pathOneMax; index 3 gives 5.
    EXPECT_EQ(entry(1, 1)->GetPathMax(3), 5);
    // A count of -1 still means available, while 0 means none left.
    EXPECT_TRUE(entry(1, -1)->IsAvailable());
    EXPECT_FALSE(entry(1, 0)->IsAvailable());
}

TEST(Products, HaveStoresOfTheirOwn) {
    const Ref<ProductModel> product = Make<ProductModel>("p", [](ProductModel& m) {
        // The list has to be created before anything is added to it.
        m.stores = List<StoreFilter>::Make();
        m.stores.Add(StoreFilter::InGame);
        m.endDate = 7;
    });
    EXPECT_TRUE(product->enabled);
    const Ref<ProductModel> copy = Clone(*product);
    EXPECT_EQ(copy->stores.Count(), 1);
    EXPECT_EQ(copy->stores[0], StoreFilter::InGame);
    EXPECT_EQ(copy->endDate, 7);
    EXPECT_FALSE(copy->IsEqual(product.Get()));  // the lists are two
    // With the list shared the two are equal again, even though the product type now differs: the
    // type is not compared.
    copy->stores = product->stores;
    copy->productType = ProductModelType::Sale;
    EXPECT_TRUE(copy->IsEqual(product.Get()));
}

struct Texts {  // stands in for the text tables
    // The brackets show which key was asked for, and Format puts the argument after them, so one
    // string reveals both key and number.
    std::string GetText(Text key) const { return "<" + std::string(key.View()) + ">"; }
    std::string Format(Text key, std::string_view argument) const { return GetText(key) + std::string(argument); }
};

TEST(Powers, DescribeThemselves) {
    const auto trap = [](float pierce) {
        return Make<CamoTrapModel>("t", [&](CamoTrapModel& m) {
            m.projectileModel = Make<ProjectileModel>("", [&](ProjectileModel& p) { p.pierce = pierce; });
        });
    };
    // Descriptions are looked up under the power's name followed by " Description".
    const auto described = [](Text name, std::initializer_list<Ref<PowerBehaviorModel>> behaviors) {
        return Make<PowerModel>(name, [&](PowerModel& m) { m.behaviors = Array<PowerBehaviorModel>(behaviors); })
            ->GetDescription(Texts());
    };
    EXPECT_EQ(described("VezadoBoost", {}), "<VezadoBoost Description>15");
    EXPECT_EQ(described("Thrive", {}), "<Thrive Description>25");
    // Without a trap behavior the number falls back to 100. With traps it is their pierce, and the
    // null entry between them must be skipped.
    EXPECT_EQ(described("CamoTrap", {}), "<CamoTrap Description>100");
    EXPECT_EQ(described("CamoTrap", {trap(10), nullptr, trap(20)}), "<CamoTrap Description>20");
    // The behavior has to be of the power's own kind: a CamoTrapModel on "GlueTrap" is ignored and
    // 100 stays.
    EXPECT_EQ(described("GlueTrap", {trap(10)}), "<GlueTrap Description>100");
    EXPECT_EQ(described("RoadSpikes", {}), "<RoadSpikes Description>");
    EXPECT_EQ(Make<PowerModel>("Thrive")->GetTitle(Texts()), "<Thrive>");
}

TEST(Powers, KeepDerivedValuesInStep) {
    // The null entry comes first so that the search has to get past it to find the insta tower.
    const Ref<PowerModel> power =
        Make<PowerModel>("Insta", [](PowerModel& m) { m.behaviors = {nullptr, Make<powers::InstaTowerModel>("i")}; });
    EXPECT_TRUE(power->IsInstaVezado());
    EXPECT_FALSE(Make<PowerModel>("Thrive")->IsInstaVezado());

    const Ref<VezadoBoostModel> boost = Make<VezadoBoostModel>("b", [](VezadoBoostModel& m) { m.duration = 15; });
    // Frame counts come out one below sixty a second: 15 * 60 = 900 gives 899, and 20 * 60 = 1200
    // gives 1199.
    EXPECT_EQ(boost->durationFrames, 899);
    // The setter recomputes durationFrames together with the duration.
    boost->SetDuration(20);
    EXPECT_EQ(boost->durationFrames, 1199);
    EXPECT_EQ(Clone(*boost)->durationFrames, 1199);
}

TEST(Skins, AreComparedByTheirSwapListsAndTheName) {
    const Ref<HeroSkinModel> skin = Make<HeroSkinModel>("Ferrin2", [](HeroSkinModel& m) {
        m.display = "d";
        m.sprites = {Make<SwapTowerSpriteModel>("s", [](SwapTowerSpriteModel& s) { s.spriteToReplace = "a"; })};
        m.uiPortraits = {"p"};
    });
    const Ref<HeroSkinModel> copy = Clone(*skin);
    EXPECT_EQ(copy->name, "Ferrin2");
    // The copy drops the display and shares the sprite array, yet counts as equal, so the display
    // is not compared.
    EXPECT_TRUE(copy->display.IsNull());
    EXPECT_TRUE(copy->sprites.IsSameAs(skin->sprites));
    EXPECT_TRUE(copy->IsEqual(skin.Get()));
    // Cloned sprites sit in a new array, and that is enough to make the skins differ.
    copy->sprites = CloneModels(skin->sprites);
    EXPECT_FALSE(copy->IsEqual(skin.Get()));
    // The shared array is put back first so that the name is the one difference left to test.
    copy->sprites = skin->sprites;
    copy->name = "Other";
    EXPECT_FALSE(copy->IsEqual(skin.Get()));
}

TEST(Knowledge, ItemsAgreeWithTheirBundles) {
    const Ref<KnowledgeModel> item = Make<KnowledgeModel>("", [](KnowledgeModel& m) {
        m.id = "MoreCash";
        m.mod = Make<ModModel>("b", [](ModModel& b) { b.preApplies = true; });
        m.dontPreApply = true;
    });
    EXPECT_EQ(item->name, "KnowledgeModel_MoreCash");
    // dontPreApply on the item overrides the flag its bundle was built with.
    EXPECT_FALSE(item->mod->preApplies);
    const Ref<KnowledgeSetModel> set = Make<KnowledgeSetModel>("Primary", [&](KnowledgeSetModel& m) {
        m.tiers = {Make<KnowledgeTierModel>("t", [&](KnowledgeTierModel& t) { t.items = {item}; })};
    });
    EXPECT_EQ(set->knowledgeSetName, "Primary");
    // The search runs from the set through its tier and item down to the bundle.
    EXPECT_EQ(set->GetDescendant<ModModel>(), item->mod.Get());
    // Cloning a set shares its tiers, whereas cloning a tier clones the items. The cloned tier
    // still compares equal to its source.
    EXPECT_TRUE(Clone(*set)->tiers.IsSameAs(set->tiers));
    const Ref<KnowledgeTierModel> tier = Clone(*set->tiers[0]);
    EXPECT_NE(tier->items[0], item.Get());
    EXPECT_TRUE(tier->IsEqual(set->tiers[0]));
}

}  // namespace
}  // namespace models

/*
 * Checks how XML text about towers, upgrades, hero levels, bundles and quorbs becomes a game
 * model. Family() joins a small Dart tower and its 15 upgrades into one text, a test adds just the
 * edits it is about, and Documents yields either a game or a list of refusals. Tests that read
 * models first assert that Refused() is empty and then read single fields as text by dotted path.
 * Edits add up along the paths: the state Dart-301 carries U11, U12, U13 and U31. Many expected
 * numbers are worked out from the base tower's values, so a change there moves them.
 */
#include <fmt/core.h>

#include <map>

#include "authoring/TestDocuments.h"
#include "authoring/cascade/UpgradePaths.h"
#include "models/abilities/AbilityModel.h"
#include "models/attacks/AttackModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/mods/ModModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/TowerModel.h"
#include "models/weapons/WeaponModel.h"

namespace authoring {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Tests count on these values: cost 190, reach 36, rate 0.85, pierce 2, damage 1. Tower, Attack
// and shot all take their range from reach, so one edit of the variable moves the three together.
// The {} is where fmt puts the caller's extra elements; any other brace in this text would be read
// by fmt too.
constexpr const char* kBase =
    R"(<Tower name="Dart" towerSet="Primary" cost="190" radius="6" range="reach" placeableArea="Land">
  <with.FloatVariable id="reach" value="36"/>{}
  <Attack name="Attack" range="reach"><with.RotateToTarget/><with.AttackFilter/><with.FilterInvisible isActive="true"/>
    <Weapon name="Weapon" rate="0.85"><with.SingleEmission/>
      <Projectile name="Quill" display="Shots/Quill" pierce="2" radius="2">
        <with.TravelStrait range="reach*1.4" speed="300"/><with.ProjectileFilter/><with.FilterInvisible isActive="true"/>
        <with.Damage damage="1" damageType="Sharp"/>
  </Projectile></Weapon></Attack></Tower>)";

// The edits by upgrade ("13": path 1, tier 3). All 15 are there, each on the line 10 + its number.
Documents Family(const std::map<int, std::string>& edits, const std::string& inBase = "",
                 const std::string& beside = "") {
    std::string text = "<Family>" + fmt::format(kBase, inBase) + std::string(12, '\n');
    for (int number = 10; number < 40; ++number, text += '\n') {
        if (number % 10 < 1 || number % 10 > 5) continue;
        text += fmt::format(R"(<Upgrade name="U{}" path="{}" tier="{}">{}</Upgrade>)", number, number / 10, number % 10,
                            edits.contains(number) ? edits.at(number) : "");
    }
    // What is in beside follows the closing tag, so it is read as objects next to the family, and
    // it leaves the lines of the upgrades where they are.
    return Documents(text + "</Family>" + beside);
}

// Reads one field of the T that GetDescendant finds below a tower. A missing T gives "absent", so
// that a test can expect something to be gone; the tower itself has to exist.
template <class T>
std::string In(const Documents& documents, const char* tower, const char* field) {
    const T* found = documents.game->GetTowerWithName(tower)->GetDescendant<T>();
    return found ? FieldText(*found, field) : "absent";
}

TEST(Family, WritesAllStatesWithTheirValuesAndPaths) {
    const Documents documents = Family({
        {11, R"(<Set on="Projectile" pierce="x+1"/>)"},
        {12, R"(<Set on="Projectile" pierce="x+2"/>)"},
        {13, R"(<Set on="Damage" damage="x+1" damageType="Normal"/>
                <Add to="Attack/Weapon/Quill"><with.ProjectileBlockerCollisionRebound/></Add>)"},
        {31, R"(<Set on="FloatVariable#reach" value="x+8"/>)"},
    });
    ASSERT_THAT(documents.Refused(), IsEmpty());
    const GameModel& game = *documents.game;
    int paths = 0;
    for (const TowerModel* tower : game.towers) paths += tower->upgrades.Length();
    // A state uses at most two paths, and only one of them goes past tier 2. That makes 1 bare
    // tower, 3 * 5 states on one path and 3 * 16 on two (25 pairs of tiers less the 9 with both
    // above 2): 64.
    EXPECT_EQ(game.towers.Length(), 64);
    // Counted by arrival: the 15 states on one path are reached from one state each, the 48 on two
    // paths from two each, by taking a tier off either path. 15 + 96 = 111.
    EXPECT_EQ(paths, 111);

    const TowerModel& state = *game.GetTowerWithName("Dart-301");
    // Range is 36 + 8 = 44, pierce 2 + 1 + 2 = 5 and damage 1 + 1 = 2. The next states are listed
    // by path, so upgrades.1 belongs to path 3; path 2 would be a third path and has no entry. The
    // display goes by the highest tier, path 1 tier 3.
    const std::pair<const char*, const char*> expected[] = {
        {"baseId", "Dart"},
        {"range", "44"},
        {"tiers", "[3|0|1]"},
        {"tier", "3"},
        {"appliedUpgrades", "[U11|U12|U13|U31]"},
        {"upgrades.0.tower", "Dart-401"},  // weak
        {"upgrades.0.tier", "4"},
        {"upgrades.1.tower", "Dart-302"},
        {"upgrades.1.numberOfPathsUsed", "2"},
        {"upgrades.2", "none"},
        {"display", "Prefab:Assets/Towers/Dart/13.prefab"},
        {"footprint.radius", "6"},
        {"behaviors", "[AttackModel_Attack_|DisplayModel_TowerDisplay]"},
        {"behaviors.0.range", "44"},
        {"behaviors.0.behaviors.0.useThrowMarkerHeight", "true"},
        {"behaviors.0.weapons.0.ejectY", "4"},
        {"behaviors.0.weapons.0.ejectZ", "7"},
        {"behaviors.0.weapons.0.projectile.pierce", "5"},
        {"behaviors.0.weapons.0.projectile.behaviors.2.damage", "2"},
        {"behaviors.0.weapons.0.projectile.behaviors.2.damageTypes", "[Normal]"},
    };
    for (const auto& [path, text] : expected) EXPECT_EQ(FieldText(state, path), text) << path;
    // Range over speed gives the time of flight: reach is 44 in this state, and 44 * 1.4 = 61.6.
    // The shot's expression has to be worked out after the variable was changed; with the old 36
    // it would be 50.4.
    EXPECT_FLOAT_EQ(state.GetDescendant<TravelStraitModel>()->lifespan, 61.6f / 300);
    EXPECT_TRUE(state.GetDescendant<ProjectileBlockerCollisionReboundModel>());
    // If U13's x+1 ran again at tiers 4 and 5, this would be 4.
    EXPECT_EQ(In<DamageModel>(documents, "Dart-502", "damage"), "2");  // not once more in every later state

    // Tier 2 of path 3 outranks tier 1 of path 1, so the lower path leaves no trace in the
    // portrait.
    EXPECT_EQ(game.GetTowerWithName("Dart-102")->portrait, game.GetTowerWithName("Dart-002")->portrait);
    // These upgrades set no cost, so it comes from the tower's 190: 190 * 3 = 570 for tier 3, and
    // 190 * 0.4 = 76 for tier 1 below.
    EXPECT_EQ(FieldText(game.GetUpgrade("U23"), "cost"), "570");
    EXPECT_EQ(FieldText(game.GetUpgrade("U21"), "cost"), "75");  // 76, to the nearest 5
    EXPECT_EQ(FieldText(game.GetUpgrade("U23"), "xpCost"), "1500");
    // An upgrade's path and tier count from 0 in the model but from 1 in the document: path 2,
    // tier 3 reads "1" and "2".
    EXPECT_EQ(FieldText(game.GetUpgrade("U23"), "path") + FieldText(game.GetUpgrade("U23"), "tier"), "12");
}

TEST(Family, AnAddedEmissionTakesThePlaceOfTheOneBefore) {
    const Documents documents = Family({
        {13, R"(<Add to="Weapon"><with.ArcEmission count="3" angle="20"/></Add>)"},
        {14, R"(<Add to="Quill"><with.ProjectileFilter/></Add>)"},  // is there already
    });
    // This covers U14 as well: adding a ProjectileFilter to a shot that has one is accepted.
    ASSERT_THAT(documents.Refused(), IsEmpty());
    // Dart-200 lies before U13 and keeps the base's emission, so an edit must not reach back into
    // earlier states.
    EXPECT_EQ(In<SingleEmissionModel>(documents, "Dart-200", "name"), "SingleEmissionModel_");
    EXPECT_EQ(In<SingleEmissionModel>(documents, "Dart-400", "name"), "absent");
    EXPECT_EQ(In<ArcEmissionModel>(documents, "Dart-400", "Count"), "3");
}

TEST(Family, AStateIsReachedByASolidPathAndByAWeakOne) {
    Documents documents = Family({});
    // Gives the names of the states from which an upgrade leads to this one. A path belongs to the
    // state where it starts, so the name of its object is the origin.
    const auto origins = [&](const std::string& state) {
        std::vector<std::string_view> names;
        for (const CascadingItem* path : documents.project.Paths().GetUpgradePaths(documents.Item(state + "/Tower")))
            names.push_back(path->object.name);
        return names;
    };
    // Path 3 leads here from Dart-400 and path 1 from Dart-301. The order of the two is left open.
    EXPECT_THAT(origins("Dart-401"), testing::UnorderedElementsAre("Dart-400", "Dart-301"));
    EXPECT_THAT(origins("Dart"), IsEmpty());
}

TEST(Family, AnUpgradeBuildsOnWhatModVariablesHaveMadeOfAVariable) {
    // In each expression x is the value that the step before has left: Port gives 10, the tower's
    // own variable doubles it to 20, U11 adds 5.
    Documents documents = Family({{11, R"(<Set on="FloatVariable#arm" value="x+5"/>)"}},
                                 R"(<with.ModVariables from="Port"/><with.FloatVariable id="arm" value="x*2"/>)",
                                 R"(<Object name="Port"><with.FloatVariable id="arm" value="10"/></Object>)");
    ASSERT_THAT(documents.Refused(), IsEmpty());
    EXPECT_EQ(documents.Item("Dart/FloatVariable#arm").Float("value"), 20);
    EXPECT_EQ(documents.Item("Dart-100/FloatVariable#arm").Float("value"), 25);
    // U12 has no edit, so the 25 is inherited. Running U11 again would give 30.
    EXPECT_EQ(documents.Item("Dart-200/FloatVariable#arm").Float("value"), 25);
}

TEST(Family, ASubscriptionByModVariablesCountsOnceInEachState) {
    // Camp and Port each apply the same Gift. The tower subscribes to Camp from the start and to
    // Port from U31 on; Dart-302 lies one tier past U31, yet must list each of the two once.
    const Documents documents = Family({{31, R"(<Add><with.ModVariables id="port" from="Port"/></Add>)"}},
                                       R"(<with.ModVariables from="Camp"/>)",
                                       R"(<Object name="Camp"><with.ApplyMod mod="Gift"/></Object>
                  <Object name="Port"><with.ApplyMod mod="Gift"/></Object><Mod name="Gift"/>)");
    ASSERT_THAT(documents.Refused(), IsEmpty());
    EXPECT_EQ(FieldText(*documents.game->GetTowerWithName("Dart"), "mods"), "[Camp]");
    EXPECT_EQ(FieldText(*documents.game->GetTowerWithName("Dart-302"), "mods"), "[Port|Camp]");
}

TEST(Family, SideUpgradesActOnWhatTheMainPathHasPutIn) {
    // The edits of one upgrade run in the order written: the new Quill starts with pierce 10, is
    // doubled to 20 and gets 1 more.
    const Documents documents = Family({
        {13, R"(<Remove on="Quill"/><Add to="Weapon"><Projectile name="Quill" pierce="10"/></Add>
                <Set on="Attack/Quill" pierce="x*2"/><Set on="Quill" pierce="x+1"/>)"},
        {21, R"(<Set on="Projectile" pierce="x+100"/><Set on="Weapon" rate="x+t" main="1" from="3"/>)"},
        {22, R"(<Set on="Weapon" rate="x+t" main="1" from="3"/><Set on="Damage" damage="7" optional="true"/>)"},
    });
    ASSERT_THAT(documents.Refused(), IsEmpty());
    EXPECT_EQ(In<ProjectileModel>(documents, "Dart-300", "pierce"), "21");
    EXPECT_EQ(In<ProjectileModel>(documents, "Dart-300", "radius"), "0");  // nothing of the shot that it replaced
    // 21 + 100. Had path 2 gone first, its 100 would have been lost with the shot that U13
    // removes.
    EXPECT_EQ(In<ProjectileModel>(documents, "Dart-410", "pierce"), "121");
    // U21 and U22 each add t, which is 0.85 both times: 0.85 * 3 = 2.55. If t were the rate
    // reached so far, U22 would add 1.7 and the result would be 3.4.
    EXPECT_EQ(In<WeaponModel>(documents, "Dart-320", "rate"), "2.55");
    // Path 1 is at tier 2 here, below from="3", so neither edit of the rate applies.
    EXPECT_EQ(In<WeaponModel>(documents, "Dart-220", "rate"), "0.85");
    // Dart-020 still has the base's Damage. From tier 3 of path 1 on the new Quill has none, and
    // optional="true" is what lets U22 find nothing there without a refusal.
    EXPECT_EQ(In<DamageModel>(documents, "Dart-020", "damage"), "7");
}

TEST(Family, EditsStayOutOfAbilitiesAndSubTowersUnlessLedThere) {
    // A bare Attack or Tower in an edit means the parts of the main tower. To reach the attack
    // inside the ability or the helper, the edit has to name Burst or Helper first.
    const Documents documents = Family({
        {13, R"(<Add><SubTower name="Helper" range="5"><Attack name="Own" range="5"/></SubTower>
                  <Ability name="Burst" cooldown="9"><with.ActivateAttack lifespan="2"/><Attack name="Extra" range="3"/></Ability></Add>
                <Add to="Quill"><with.CreateTower tower="Helper"/></Add>)"},
        {14, R"(<Set on="Attack" range="70"/><Set on="Tower" cost="1"/><Set on="Ability" cooldown="x-1"/>)"},
        {15, R"(<Set on="Burst/Attack" range="x+1"/><Set on="Helper/Attack" range="x*2"/>)"},
    });
    ASSERT_THAT(documents.Refused(), IsEmpty());
    EXPECT_EQ(In<AbilityModel>(documents, "Dart-300", "addedViaUpgrade"), "U13");
    EXPECT_EQ(In<AbilityModel>(documents, "Dart-400", "cooldown"), "8");
    // U14's 70 must not arrive here; the range changes only with U15, from 3 to 4.
    EXPECT_EQ(In<AbilityModel>(documents, "Dart-400", "behaviors.0.attacks.0.range"), "3");
    EXPECT_EQ(In<AbilityModel>(documents, "Dart-520", "behaviors.0.attacks.0.range"), "4");
    EXPECT_EQ(In<AbilityModel>(documents, "Dart-520", "behaviors.0.attacks.0.weapons"), "[]");
    EXPECT_EQ(In<CreateTowerModel>(documents, "Dart-400", "tower.cost"), "0");
    EXPECT_EQ(In<CreateTowerModel>(documents, "Dart-400", "tower.behaviors.0.range"), "5");
    EXPECT_EQ(In<CreateTowerModel>(documents, "Dart-501", "tower.behaviors.0.range"), "10");  // this state's own helper
    // The helper hangs on the shot's CreateTower, so it is neither among these behaviors nor a
    // 65th tower in the game.
    EXPECT_EQ(FieldText(*documents.game->GetTowerWithName("Dart-500"), "behaviors"),
              "[AttackModel_Attack_|AbilityModel_Burst|DisplayModel_TowerDisplay]");
    EXPECT_EQ(documents.game->towers.Length(), 64);
}

TEST(Family, TrapsAreRefusedWithLineAndState) {
    // Each case must give exactly one message, although U13 goes into 15 states (path 1 at tiers 3
    // to 5, each with five choices for the side paths). The text expected is only a part of the
    // message.
    const struct {
        std::map<int, std::string> edits;
        const char* expected;
    } cases[] = {
        {{{13, R"(<Set on="ArcEmission" count="2"/>)"}}, "test.xml:23: 'ArcEmission' matches nothing (in Dart-300)"},
        {{{13, R"(<Remove on="ArcEmission"/>)"}}, "test.xml:23: there is no ArcEmission to remove: leave this out"},
        {{{13, R"(<Set on="Quill" peirce="2"/>)"}}, "test.xml:23: Projectile has no field 'peirce'"},
        {{{13, R"(<Add to="Attack"><with.Damage damageType="Sharp"/></Add>)"}},
         "test.xml:23: nothing gathers this Damage"},
        {{{13, R"(<Add to="Quill"><with.DamageInRingRadius damage="1" innerRingRadius="0.5"/></Add>)"}},
         "on one object need different ids"},
        {{{13, R"(<Set on="Damage" damageType="Sharpp"/>)"}},
         "test.xml:23: Damage damageType: there is no damage type"},
        {{{13, R"(<Set on="Damage" damageType=""/>)"}}, "no damageType. This is not allowed! - Dart"},
        {{{13, R"(<Set on="Attack/FilterInvisible" isActive="false"/>)"}},
         "this shot's FilterInvisible lets them pass"},
        {{{13, R"(<Set on="Quill" pierce="9" main="1,3"/>)"}}, "test.xml:23: 'main' lists paths from 1 to 3"},
        {{{13, R"(<Set on="Quill" pierce="9" from="four"/>)"}}, "test.xml:23: 'from' is a tier or a level"},
        {{{13, R"(<Remove on="Quill"/>)"}}, "Weapon needs a Projectile"},
        {{{13, R"(<Remove on="Tower"/>)"}}, "the tower itself cannot be removed"},
        {{{13, R"(<Add to="Quill"><with.CreateProjectileOnExhaustFraction projectile="." fraction="1"/></Add>)"}},
         "test.xml:23: CreateProjectileOnExhaustFraction emission=\"\": this field must be set"},
        {{{13,
           R"(<Add to="Quill"><with.FollowPathProjectile path="." speed="9"/><with.PointSource points="1 2"/></Add>)"}},
         "test.xml:23: PointSource points takes numbers in threes"},
        {{{13, R"(<Add to="Quill"><with.CreateTower tower="Dart-300"/></Add>)"}}, "Tower 'Dart-300' is part of itself"},
        {{{12, R"(<Set on="Quill" pierce="x*2"/>)"}, {21, R"(<Set on="Quill" pierce="x+1"/>)"}},
         "test.xml:22: Projectile pierce depends on the order"},
    };
    // The last case is refused because U12 and U21 would give 2 * 2 + 1 = 5 or (2 + 1) * 2 = 6,
    // depending on which comes first. Removing Quill is refused here but accepted in the test of
    // side upgrades, where the same upgrade adds another Projectile: what counts is the state
    // after all edits of an upgrade.
    for (const auto& one : cases) EXPECT_THAT(Family(one.edits).Refused(), ElementsAre(HasSubstr(one.expected)));

    EXPECT_THAT(Documents(R"(<Tower name="Mk2-301"/>)").Refused(), ElementsAre(HasSubstr("more than three tiers")));
    // The second U11 stands outside the family, so names must differ across the whole document and
    // not just within one family.
    EXPECT_THAT(Family({}, "", R"(<Upgrade name="U11"/>)").Refused(),
                ElementsAre(HasSubstr("is called 'U11' too: give this one another name")));
}

TEST(Family, BundlesReachThoseWhoSubscribe) {
    const Documents documents = Family({}, R"(<with.ApplyMod mod="Sharper" target="Quill/Projectile"/>)", R"(
        <Mod name="Sharper"><with.ProjectilePierceMod additionalPierce="3"/></Mod>
        <Mod name="Farther" toggles="A, B"><with.AppliesTo towers="Primary"/><with.RangeMod multiplier="1" addative="4"/></Mod>
        <Mod name="Others"><with.AppliesTo towers="Magic"/><with.ReduceCostMod amount="50"/></Mod>
        <Mod name="Cheaper"><with.SimTowerDiscountMod tower="Bow,Primary,Magic" charges="1"/></Mod>
        <ShopTowerDetails id="Dart"/>
        <Difficulty name="Easy" startRound="1" endRound="1"><with.Mod/><with.GlobalCostMod multiplier="0.5"/></Difficulty>)");
    ASSERT_THAT(documents.Refused(), IsEmpty());
    // Farther is switched on by B, one of its toggles; the other bundles are chosen by their own
    // names.
    const Ref<GameModel> match = documents.game->CreateModded({"Sharper", "B", "Others", "Cheaper", "Easy"});
    const TowerModel& tower = *match->GetTowerWithName("Dart-024");
    // Sharper gets here through the tower's own ApplyMod, 2 + 3, and Farther through AppliesTo and
    // the tower's set, 36 * 1 + 4.
    EXPECT_EQ(tower.GetDescendant<ProjectileModel>()->pierce, 5);
    EXPECT_EQ(tower.range, 40);
    // 190 * 0.5; a second pass would give 47.5. Others is on as well, but it applies to Magic, so
    // its 50 is not taken off.
    EXPECT_EQ(tower.cost, 95);  // once: the difficulty and the list of bundles hold one object
    // Primary is a tower set and gives way to the shop's tower in it, Dart. Bow and Magic match
    // nothing of the kind and stay as written.
    EXPECT_EQ(FieldText(*match, "behaviors.0.towers"), "[Bow|Dart|Magic]");
}

TEST(Family, AHeroIsOneChainOfLevels) {
    // n takes a range (2-20) or a list (3 10). Several Level elements may name the same level, and
    // their edits then run in the order written.
    const Documents documents(R"(<Family><Tower name="Ann" towerSet="Hero" range="10"><with.Hero/></Tower>
        <Level n="2-20"><Set on="Tower" range="x+1"/></Level>
        <Level n="3 10" xpCost="x+1"><Set on="Tower" range="x*2"/></Level>
        <Level n="3"><Add><Ability name="Shout"/></Add></Level></Family>)");
    ASSERT_THAT(documents.Refused(), IsEmpty());
    const GameModel& game = *documents.game;
    ASSERT_EQ(game.towers.Length(), 20);
    for (int level = 1; level <= 20; ++level) {
        EXPECT_EQ(game.towers[level - 1]->tier, level);
        EXPECT_EQ(game.towers[level - 1]->appliedUpgrades.Length(), level - 1);
    }
    // Level 2 has 11; level 3 makes it (11 + 1) * 2 = 24. The other order of the two edits would
    // give 23.
    EXPECT_EQ(FieldText(*game.towers[2], "range"), "24");
    EXPECT_EQ(FieldText(*game.towers[19], "range"), "72");  // (24 + 7) * 2 + 10
    EXPECT_EQ(FieldText(*game.towers[8], "upgrades.0.tower"), "Ann 10");
    // This is level 19, which still uses the picture of level 10: a level need not have its own.
    EXPECT_EQ(FieldText(*game.towers[18], "display"), "Prefab:Assets/Towers/Ann/10.prefab");
    EXPECT_EQ(In<AbilityModel>(documents, "Ann 7", "addedViaUpgrade"), "Ann Level 3");
    // 27 and 8 are the cubes of 3 and 2. That gives 285, and the x+1 in xpCost acts on this
    // figure.
    EXPECT_EQ(game.GetUpgrade("Ann Level 3").xpCost, 15 * (27 - 8) + 1);
}

TEST(Units, VariantsTakeTheSuffixesThatTheirRelativesHave) {
    const Documents documents(
        R"(<Quorb name="Red" variants="Regrow,Camo"><with.Grow only="Regrow" growTo="Pot" rate="3"/></Quorb>
        <Quorb name="Pot" tags="Hard, Round" variants="Camo,Fortified,Regrow">
          <with.RecieveDamage health="4+4"/><with.Leak damage="8"/><with.SpawnChildren children="Red,Red"/><with.DamageStateSet/>
          <with.DamageState healthPercent="0.75" display="Pot{variant}A"/><with.DamageState healthPercent="0.25" display="Pot{variant}B"/>
        </Quorb>
        <RoundSet name="Set"><Round name="3"><QuorbGroup quorb="PotCamo" count="8" position="6 0 0" scale="9 1 1"/></Round></RoundSet>)");
    ASSERT_THAT(documents.Refused(), IsEmpty());
    const GameModel& game = *documents.game;
    // Two variants give Red 4 forms, three give Pot 8.
    EXPECT_EQ(game.quorbs.Length(), 12);
    // The suffixes come as Regrow, Fortified, Camo, whatever order the variants attribute has. Red
    // has no Fortified form, so the children drop that suffix and keep the others. Damage state 0
    // is the one at 0.25, though it is written second.
    const std::pair<const char*, const char*> expected[] = {
        {"baseId", "Pot"},
        {"tags", "[Pot|Hard|Round|Camo|Fortified]"},
        {"maxHealth", "20"},
        {"leakDamage", "20"},
        {"display", "Prefab:Assets/Quorbs/PotRegrowFortifiedCamo.prefab"},
        {"icon", "Prefab:Assets/Portraits/Quorbs/PotRegrowFortifiedCamo.prefab"},
        {"behaviors.0.children", "[RedRegrowCamo|RedRegrowCamo]"},
        {"damageDisplayStates.0.displayPath", "Prefab:Assets/PotRegrowFortifiedCamoB.prefab"},
    };
    for (const auto& [path, text] : expected)
        EXPECT_EQ(FieldText(game.GetQuorb("Pot", true, true, true), path), text) << path;
    EXPECT_EQ(FieldText(game.GetQuorb("RedRegrowCamo"), "behaviors.0.growToId"), "PotRegrowCamo");
    // The tag Grow is on the form that has the Grow behavior. The Pot above has the Regrow suffix
    // but no such behavior, and no such tag.
    EXPECT_EQ(FieldText(game.GetQuorb("RedRegrowCamo"), "tags"), "[Red|Camo|Grow]");
    // only="Regrow" keeps the Grow behavior out of the plain form.
    EXPECT_EQ(FieldText(game.GetQuorb("Red"), "behaviors"), "[DisplayModel_QuorbDisplay]");
    // The first number of position is the start and that of scale the length, both times 60: 6 *
    // 60 = 360, and 360 + 9 * 60 = 900, which floats leave at 899.9999.
    EXPECT_EQ(FieldText(game, "roundSets.0.rounds.0.groups.0.start"), "360");
    EXPECT_EQ(FieldText(game, "roundSets.0.rounds.0.groups.0.end"), "899.9999");

    // Both quorbs lie on the loop, so there may be other messages besides the one about A; hence
    // Contains.
    EXPECT_THAT(Documents(R"(<Quorb name="A"><with.SpawnChildren children="B"/></Quorb>
                             <Quorb name="B"><with.SpawnChildren children="A"/></Quorb>)")
                    .Refused(),
                testing::Contains(HasSubstr("Quorb 'A' is part of itself")));
}

}  // namespace
}  // namespace authoring

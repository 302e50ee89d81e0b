#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include "designer/ContentTool.h"
#include "designer/Session.h"
#include "loader/GameModelLoader.h"
#include "models/game/GameModel.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/TowerModel.h"
#include "util/CapturedLog.h"
#include "util/Files.h"
#include "util/TemporaryFolder.h"

namespace designer {
namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

class ContentTool : public testing::Test {
protected:
    ContentTool() { Write("game/rounds.xml", "<document><RoundSet name='DefaultRoundSet'/></document>"); }

    void Write(const std::string& file, const std::string& text) { root.Write("content/" + file, text); }
    void WriteGame(const std::string& elements) { Write("game/a.xml", "<document>" + elements + "</document>"); }

    int Run(const std::vector<std::string>& arguments) {
        std::ostringstream outStream, errStream;
        const int result = RunContent(arguments, outStream, errStream, util::DateTime::FromDate(2026, 12, 1));
        out = outStream.str();
        err = errStream.str();
        return result;
    }

    const util::TemporaryFolder root;
    const fs::path folder = root.PathOf("content");
    const std::string data = root.PathOf("model.bytes");
    std::string out, err;
};

TEST_F(ContentTool, BuildsATowerWithoutItsPictures) {
    fs::copy("content/game/common", folder / "game/common");
    Write("game/towers/Pea.xml", R"(<document><include file="game/common/arms.xml"/><Family>
        <Vezado name="PeaVezado" towerSet="Primary" cost="150" reach="30"><Aimed name="Attack"><Weapon rate="pace">
            <with.SingleEmission/><Bolt name="Pea" display="Shots/Pea"><with.Stings type="Normal"/></Bolt>
        </Weapon></Aimed></Vezado>
        <Upgrade name="Dried Peas" path="1" tier="1"><Deeper by="1"/></Upgrade></Family></document>)");
    ASSERT_EQ(Run({"build", folder, data}), 0) << err;
    EXPECT_EQ(out + err, "");

    const CapturedLog quiet;
    const Ref<GameModel> game = loader::GameModelLoader(data).Load();
    EXPECT_EQ(game->GetTowerWithName("PeaVezado-100")->GetDescendant<ProjectileModel>()->pierce, 2);
    EXPECT_EQ(Run({"show", folder, "PeaVezado-100"}), 0);
    EXPECT_THAT(out, HasSubstr(" (from PeaVezado)\n"));
    EXPECT_THAT(out, HasSubstr(R"(Projectile display="Shots/Pea" pierce="2")"));
    EXPECT_EQ(Run({"check", folder, "assets"}), 1);
    EXPECT_THAT(err, HasSubstr("there is no picture 'Shots/Pea'"));
}

TEST_F(ContentTool, TheShippedContentBuildsTheSameEachTime) {
    ASSERT_EQ(Run({"build", "content", data}), 0) << err;
    const std::string first = ReadText(data);
    ASSERT_EQ(Run({"build", "content", data}), 0);
    EXPECT_TRUE(ReadText(data) == first);
}

TEST_F(ContentTool, TheShippedContentHasNoFault) { EXPECT_EQ(Run({"check", "content"}), 0) << err; }

TEST_F(ContentTool, ShowsTheScoresOfRounds) {
    WriteGame(R"(<Quorb name="Ghost" speed="1" radius="1"><with.Camo/><with.Leak damage="10"/></Quorb>
        <RoundSet name="Own"><Round><QuorbGroup quorb="Ghost" count="1"/>
        <QuorbGroup quorb="Ghost" count="2" scale="4 1 1" active="false"/></Round></RoundSet>)");
    ASSERT_EQ(Run({"show", folder, "Own"}), 0) << err;
    // 10 lives and a tenth for camouflage; two that are far apart count 0.8 each.
    EXPECT_THAT(out, AllOf(HasSubstr("count=\"1\" (scores 11.0)"), HasSubstr("count=\"2\" (scores 17.6)"),
                           HasSubstr("Round (scores 28.6)")));
}

TEST_F(ContentTool, AFaultLeavesTheOldFileAndWrongArgumentsAreToldApart) {
    WriteGame("<Tower cost='1+'/>\n<Towr/>");
    Write("game/b.xml", "<document>\n<Tower></document>");
    util::ReplaceFile(data, "old");
    EXPECT_EQ(Run({"build", folder, data}), 1);
    EXPECT_EQ(ReadText(data), "old");
    const std::string prefix = folder / "game/";
    EXPECT_THAT(err, AllOf(HasSubstr(prefix + "a.xml:1: Tower cost"),
                           HasSubstr(prefix + "a.xml:2: there is no component"), HasSubstr(prefix + "b.xml:2: ")));

    const std::vector<std::string> wrong[] = {
        {}, {"build", folder}, {"check", folder, "colours"}, {"check", root.PathOf("nowhere")}, {"paint", folder},
    };
    for (const auto& arguments : wrong) EXPECT_EQ(Run(arguments), 2) << testing::PrintToString(arguments);

    fs::remove(folder / "game/b.xml");
    WriteGame("");
    EXPECT_EQ(Run({"build", folder, root.PathOf("nowhere/model.bytes")}), 1);
    EXPECT_EQ(Run({"components", "RateSupport"}), 0);
    EXPECT_THAT(out, HasSubstr("isUnique:flag=true"));
}

TEST_F(ContentTool, EffectsAndBeamsAreMeasuredByTheirPictures) {
    Write("art/a.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" data-unit="10">
        <rect data-sprite="Beam" data-box="-5 -120 10 120" x="-5" y="-120" width="10" height="120"/></svg>)");
    Write("display/a.xml", R"(<document><Object resource="Generated/Assets/Smoke">
        <ParticleSystem delay="0.5" duration="1" life="0.25 2"/><ParticleSystem duration="9" loop="true"/></Object></document>)");
    WriteGame(R"(<CreateEffectOnExpire display="Smoke"/><RetargetOnContactDelay display="Beam"/>)");
    Session session(folder);
    const auto number = [&](const char* className, const char* field) {
        const Ref<Object> definition = session.Find(className, className)->Def();
        return definition->Class().Field(field)->In<float>(*definition);
    };
    EXPECT_EQ(number("CreateEffectOnExpire", "lifespan"), 3.5f);
    EXPECT_NEAR(number("RetargetOnContactDelay", "displayLength"), 12, 0.2);
}

TEST_F(ContentTool, ChecksPicturesAndSounds) {
    Write("art/a.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" data-unit="10">
        <circle data-sprite="Shots/Pea" r="5"/><circle data-sprite="Shots/Spare" r="5"/></svg>)");
    Write("display/a.xml", R"(<document><Object resource="Generated/Assets/Smoke"/></document>)");
    Write("sounds/a.txt", "Sounds/Pop\n    synth 0.1 sine 440\n");
    WriteGame(R"(<Projectile display="Shots/Pea"/><Effect display="Smoke"/><CreateSoundOnSell sound="Sounds/Pop"/>
        <Power icon="Smoke"/>
        <CreateSoundOnPickup sound="Sounds/Pip"/>
        <AirUnit/>
        <Object name="Bare"><with.Quorb/></Object>)");
    EXPECT_EQ(Run({"check", folder, "assets"}), 1);
    EXPECT_THAT(err, AllOf(HasSubstr("a.xml:2: there is no sprite 'Smoke'"),
                           HasSubstr("a.xml:3: there is no sound 'Sounds/Pip'"),
                           HasSubstr("a.xml:4: 'AirUnit' is shown, and needs an asset"),
                           HasSubstr("a.xml:5: 'Bare' is shown"), Not(HasSubstr("a.xml:1"))));
    EXPECT_THAT(out, AllOf(HasSubstr("nothing shows 'Shots/Spare'"), Not(HasSubstr("Shots/Pea"))));
}

// Each would build, and only somebody who plays would notice.
TEST_F(ContentTool, ChecksNumbersAndDocuments) {
    WriteGame(R"(<Family><Tower name="Dart" placeableArea="Lnad"/></Family>
        <Family><Tower name="Bow" cost="-5"/></Family>
        <Weapon/>
        <Projectile pierce="-1"/>
        <Weapon rate="0,85"/>
        <Projectile pierce="1"><with.Damage damage="1"/></Projectile>
        <Family><Tower name="Sling" cost="5"><Attack><Weapon rate="1"><Projectile/></Weapon></Attack></Tower></Family>)");
    Write("display/a.xml", R"(<document><Object resource="Generated/Assets/A"><with.LodGrup/></Object>
        <SpriteRenderer resource="Generated/Assets/B" sprite="Nothing"/>
        <Object resource="Generated/Assets/C"><with.Animator><state name="Idle" seconds="1"/></with.Animator>
            <with.VezadoAnimationController><field.animationStates name="Idel"/></with.VezadoAnimationController></Object>
        </document>)");
    Write("scenes/A.xml", "<document>\n<Button clik='HomeScreen.Play'/><Lable/></document>");
    Write("art/a.svg", "<svg xmlns='http://www.w3.org/2000/svg'>\n<g></svg>");
    EXPECT_EQ(Run({"check", folder, "rules", "assets"}), 1);
    for (const char* expected :
         {"game/a.xml:1: Tower placeableArea: there is no ground (Land or Water) 'Lnad'",
          "game/a.xml:1: a tower needs a cost above 0", "game/a.xml:1: nobody can buy 'Dart'",
          "game/a.xml:2: a tower needs a cost above 0", "game/a.xml:3: a weapon needs a rate above 0",
          "game/a.xml:4: a shot needs a pierce above 0", "game/a.xml:5: Weapon rate=\"0,85\": a comma makes it a list",
          "game/a.xml:6: a shot that hurts needs a radius", "game/a.xml:7: a Weapon needs an emission",
          "display/a.xml:1: there is no class or template 'LodGrup'",
          "display/a.xml:2: SpriteRenderer.sprite: 'Nothing'", "the animator has no state 'Idel'",
          "scenes/A.xml:2: Button has no field 'clik'", "scenes/A.xml:2: there is no class or template 'Lable'",
          "art/a.svg:2: </svg> stands where <g> of line 2 ends"})
        EXPECT_THAT(err, HasSubstr(expected));
}

TEST_F(ContentTool, ChecksThatEveryScreenIsThere) {
    Write("scenes/MainMenu.xml", R"(<document><Canvas><Image/><Object name='HomeScreen'><with.ScreenTransition/>
        <Button click='UiScreen.CloseAndTransitionTo(OrchadUI)'/></Object></Canvas></document>)");
    Write("scenes/menus/OrchardUI.xml", R"(<document><Canvas><ScreenTransition name='OrchardScreen'>
        <Button click='UiScreen.CloseAndTransitionToSeq(HomeScreen)'/></ScreenTransition></Canvas></document>)");
    Write("scenes/Wall.xml", R"(<document><CommonBackgroundScreen>
        <field.screens screenName='OrchardUI CellarUI'/></CommonBackgroundScreen></document>)");
    Write("scenes/BareUI.xml", "<document><Canvas><Image/></Canvas></document>");
    Write("../src/Home.cpp",
          "\nLeaveTo(*this, \"OrchardUI\");\nLeaveTo(*this, \"BarnUI\");\nLoad(hero + \"UnlockUI\");  // \"ShedUI\""
          "\nscreen.CloseAndTransitionTo(\n\"OrchardScreen\", {});\nTransitionTo(\"BareUI\");");
    EXPECT_EQ(Run({"check", folder, "screens"}), 1);
    EXPECT_THAT(err, AllOf(HasSubstr("MainMenu.xml:2: there is no screen 'OrchadUI'"),
                           HasSubstr("Wall.xml:2: there is no screen 'CellarUI'"),
                           HasSubstr("Home.cpp:3: there is no screen 'BarnUI'"),
                           HasSubstr("Home.cpp:6: the screen 'OrchardScreen' is opened as 'OrchardUI'")));
    EXPECT_THAT(err, AllOf(Not(HasSubstr("UnlockUI")), Not(HasSubstr("ShedUI")), Not(HasSubstr("'HomeScreen'"))));
    EXPECT_THAT(err, HasSubstr("BareUI.xml:1: this is opened as a screen"));
}

TEST_F(ContentTool, ChecksTexts) {
    WriteGame(R"(<Power name="Spikes"/>)");
    Write("scenes/Home.xml", "<document>\n<Label key='Play'/><Label key='Quit'/></document>");
    Write("../src/Home.cpp",
          "\nShow(texts.Format(\"Round\", 3), texts.GetText(\"Lost\"), texts.GetText(\"TT_\" + id));"
          "\nPop({.eventName = \"ft_bees\"});\nPop({.eventName = \"et_own\",\n.title = \"Play\"});"
          "\nQuestion(\"Play\",\n\"Sure\", [] { Log(\"yes\"); });");
    Write("texts/English.txt",
          "Spikes,Spikes\nPlay,Play\nRound,Round {0}\nPlay,Again\nWell,one, two\nOdd,Odd\nTT_Near,Near\n");
    Write("texts/German/a.txt", "Round,Runde {1}\nSpikes,Dornen\n");
    EXPECT_EQ(Run({"check", folder, "texts"}), 1);
    for (const char* expected :
         {"a.xml:1: there is no English text 'Spikes Description'", "Home.xml:2: there is no English text 'Quit'",
          "Home.cpp:2: there is no English text 'Lost'", "English.txt:4: 'Play' is at texts/English.txt:2 already",
          "Home.cpp:3: there is no English text 'ft_beestitle'", "English.txt:5: this is not key,value",
          "Home.cpp:6: there is no English text 'Sure'", "German/a.txt:1: 'Round' has other {0} places"})
        EXPECT_THAT(err, HasSubstr(expected));
    EXPECT_THAT(err, AllOf(Not(HasSubstr("text 'Play'")), Not(HasSubstr("'TT_'")), Not(HasSubstr("et_own")),
                           Not(HasSubstr("'yes'"))));
    EXPECT_THAT(out, AllOf(HasSubstr("'Play' is not in German"), HasSubstr("nothing asks for 'Odd'"),
                           Not(HasSubstr("nothing asks for 'TT_Near'"))));
}

TEST_F(ContentTool, ChecksWhatTheCodeReliesOn) {
    WriteGame(R"(<ShopTowerDetails id="DartVezado"/><Tower name="DartVezado" towerSet="Prime"/>
        <Tower name="SuperVezado-400"><with.VezadoTemple templeId="Other"/></Tower>
        <Achievement achievementId="1" loot="Nonsense:1"/>
        <RankInfo rank="2" levelUnlocks="Tower:DartVezado"/>
        <Mod name="Cheap"><with.FreeTowerMod baseTowerID="Dartt"/><with.ReduceCostMod/></Mod>
        <template name="Idle"/>)");
    EXPECT_EQ(Run({"check", folder, "rules", "oddities"}), 1);
    for (const char* expected :
         {"a.xml:1: 'DartVezado' needs 15 Upgrades", "there is no tower set 'Prime'",
          "a.xml:2: the templeId is 'Temple'", "a.xml:3: Invalid loot format Nonsense:1",
          "a.xml:4: this is the place of rank 1", "'Tower:DartVezado' is no reward",
          "a.xml:5: FreeTowerMod baseTowerID: there is no tower 'Dartt'", "the game needs the Quorb 'ZozFortifiedCamo'",
          "the game needs the Mod 'Clicks'", "not so: 2 3 4"})
        EXPECT_THAT(err, HasSubstr(expected));
    EXPECT_THAT(out, AllOf(HasSubstr("a.xml:6: note: nothing uses the template 'Idle'"),
                           HasSubstr("nobody subscribes to the bundle of this ReduceCostMod")));
}

TEST_F(ContentTool, ChecksTheNamesThatAMatchGoesBy) {
    WriteGame(R"(<Tower name="Tank"><with.HarrowdBaseRotation/><Attack name="Gun"/></Tower>
        <Tower name="Boat"><with.Submerge submergeAttack="Depth"/><Attack name="Depth"/></Tower>
        <EatQuorb projectile="Prize" emission="."><with.SingleEmission/><Projectile name="Prize"/></EatQuorb>
        <Tower name="Hive"><SubTower name="Drone"/></Tower>
        <Slow mutationId="Tar" multiplier="0.5"/>
        <Slow mutationId="Stun"/>
        <Tower name="Shrine"><with.VezadoTemple tcbooDisplayBase="Dark"/><Attack><Weapon><Projectile display="GoldenBlade"/></Weapon></Attack></Tower>
        <Slow mutationId="TarSlow" multiplier="0.5"/><Slow mutationId="Stun:Weak"/><SubTower name="Sentry"/>
        <Tower name="Thorn"><with.DruidVengeanceEffect/><Projectile display="Shots/Thorn"/></Tower>
        <Tower name="Storm"><with.DruidVengeanceEffect/><Projectile display="Shots/StormBolt"/></Tower>)");
    EXPECT_EQ(Run({"check", folder, "rules", "assets"}), 1);
    for (const char* expected : {"a.xml:1: HarrowdBaseRotation looks for an attack", "a.xml:2: under water only",
                                 "a.xml:3: what a full trap leaves", "a.xml:4: 'Drone' could be flown",
                                 "a.xml:5: 'Tar' would hold the Dud back", "a.xml:6: 'Stun' stuns",
                                 "a.xml:7: there is no picture 'GoldenBlade555'", "a.xml:9: wrath changes the shots"})
        EXPECT_THAT(err, HasSubstr(expected));
    EXPECT_THAT(err, AllOf(Not(HasSubstr("'TarSlow'")), Not(HasSubstr("'Stun:Weak'")), Not(HasSubstr("'Sentry'")),
                           Not(HasSubstr("a.xml:10: wrath"))));
}

TEST_F(ContentTool, ChecksMapsWithoutBakingTheirPictures) {
    WriteGame("");
    Write("maps/MapSet.xml",
          R"(<document><MapSet coopLayouts="."><MapDetails id="Gone" difficulty="Beginner"/></MapSet></document>)");
    EXPECT_EQ(Run({"check", folder, "maps"}), 1);
    EXPECT_THAT(err, HasSubstr("maps/MapSet.xml:1: "));
}

}  // namespace
}  // namespace designer

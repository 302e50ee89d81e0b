#include "ContentFolder.h"
#include "designer/Session.h"
#include "loader/GameModelLoader.h"
#include "models/game/GameModel.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/TowerModel.h"
#include "util/CapturedLog.h"

namespace designer {
namespace {

using ContentTool = ContentFolder;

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
    WriteGame("<Tower cst='1'/>\n<Towr/>");
    Write("game/b.xml", "<document>\n<Tower></document>");
    util::ReplaceFile(data, "old");
    EXPECT_EQ(Run({"build", folder, data}), 1);
    EXPECT_EQ(ReadText(data), "old");
    const std::string prefix = folder / "game/";
    EXPECT_THAT(err, AllOf(HasSubstr(prefix + "b.xml:2: "), Not(HasSubstr("a.xml"))));  // it may be why others fail
    fs::remove(folder / "game/b.xml");
    EXPECT_EQ(Run({"build", folder, data}), 1);
    EXPECT_THAT(err, AllOf(HasSubstr(prefix + "a.xml:1: Tower has no field 'cst'"),
                           HasSubstr(prefix + "a.xml:2: there is no component")));

    const std::vector<std::string> wrong[] = {
        {}, {"build", folder}, {"check", folder, "colours"}, {"check", root.PathOf("nowhere")}, {"paint", folder},
    };
    for (const auto& arguments : wrong) EXPECT_EQ(Run(arguments), 2) << testing::PrintToString(arguments);

    WriteGame("");
    Write("display/a.xml", "<document>\n<Object></document>");
    EXPECT_EQ(Run({"build", folder, data}), 1);
    EXPECT_EQ(ReadText(data), "old");
    EXPECT_THAT(err, HasSubstr("display/a.xml:2: "));
    fs::remove(folder / "display/a.xml");

    WriteGame("");
    EXPECT_EQ(Run({"build", folder, root.PathOf("nowhere/model.bytes")}), 1);
    EXPECT_EQ(Run({"components", "Stun"}), 0);
    EXPECT_THAT(out, HasSubstr("<with.Stuns> (template, content/game/common/arms.xml:"));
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

}  // namespace
}  // namespace designer

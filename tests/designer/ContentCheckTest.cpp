// What `content check` says. Each case is one slip of a designer: without its line he would meet it only in a match.

#include <fmt/core.h>

#include "ContentFolder.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"

namespace designer {
namespace {

using ContentCheck = ContentFolder;

struct Slip {
    const char *elements, *told;
};

TEST_F(ContentCheck, TellsWhatAMatchWouldRunWithoutAWord) {
    const Slip slips[] = {
        // Numbers
        {"<Weapon/>", "a weapon needs a rate above 0"},
        {"<Weapon rate='800'/>", "the seconds from shot to shot, up to 60"},
        {"<Weapon rate='0,85'/>", "Weapon rate=\"0,85\": a comma makes it a list"},
        {"<Weapon rate='0.8s'/>", "a number stands alone, without 's'"},
        {"<Tower cost='$380'/>", "a number stands alone, without '$'"},
        {"<Weapon rate='2*20%'/>", "20 % is 0.2"},
        {"<Projectile pierce='-1'/>", "a shot needs a pierce above 0"},
        {"<Projectile pierce='1'><with.Damage damage='1'/></Projectile>", "a shot that hurts needs a radius"},
        {"<Family><Tower name='Bow' towerSet='Magic' cost='-5'/></Family>", "a tower needs a cost above 0"},
        {"<RoundSet><Round><QuorbGroup position='8000 0 0'/></Round></RoundSet>",
         "a group begins at second 0 or later and is out by 600"},
        {"<Mod><with.WeaponReloadPercentageMod percentMultiplier='5'/></Mod>", "is a share: 0.05 is 5 %"},
        {"<KnowledgeTier name='1'><Knowledge/><Knowledge/></KnowledgeTier>",
         "another item of the tier stands in this column"},
        {"<Weapon><with.ArcEmission count='0'/></Weapon>", "an emission needs a count above 0"},
        {"<Weapon><with.ArcEmission count='3'/></Weapon>", "all these shots fly the same way: the angle"},
        {"<Tower>\n<with.FloatVariable id='pace' value='-2'/><Weapon rate='pace'/></Tower>",
         "here it is -2, from rate=\"pace\""},
        {"<Mod name='Cheap'><with.ReduceCostMod/></Mod>", "this ReduceCostMod changes nothing: it has no value"},
        {"<Tower><Weapon><with.SingleEmission/><Projectile pierce='1.5'/></Weapon></Tower>",
         "Projectile pierce has to be a whole number"},
        {"<Projectile><with.Damage damageType='Sharp,Cold'/></Projectile>", "a hit has one damageType"},
        {"<Projectile><with.Slow multiplier='55'/></Projectile>", "the multiplier is of their speed, from 0 to 1"},
        {"<Projectile><with.Slow multiplier='-0.1'/></Projectile>", "the multiplier is of their speed, from 0 to 1"},
        {"<SubTower><with.TowerExpire lifespan='30000'/></SubTower>", "in seconds, and up to 600 or MAX"},
        {"<Tower><RangeSupport multiplier='12'/></Tower>", "the multiplier is a share: 0.05 is 5 %"},
        {"<Projectile><with.SlowModifierForTag slowId='Gleu'/><with.Slow mutationId='Glue'/></Projectile>",
         "nothing gives the effect 'Gleu': did you mean 'Glue'?"},
        // What a component is of no use without
        {"<Tower><with.Bank id='a' display='Coin' capacity='round(9.5)'/><with.Bank id='b' display='Coin' capacity='900'/>"
         "\n<with.Bank id='c'/></Tower>",
         "a.xml:2: Bank has no capacity and no display: write them, like capacity=\"900\" display=\"Coin\""},
        {"<Tower><RangeSupport mutatorId='Hill'/></Tower>", "RangeSupport has no multiplier or additive: write one\n"},
        // Shots and figures
        {"<Family><Tower name='Sling' cost='5'><Attack><Weapon rate='1'><Projectile/></Weapon></Attack></Tower></Family>",
         "a Weapon needs an emission"},
        {"<Tower>\n<Attack>\n<Weapon><with.SingleEmission/><Projectile><with.TravelStrait speed='9'/></Projectile></Weapon></Attack></Tower>",
         "this attack never turns to its target, and its shots miss: add <with.Aims/>"},
        {"<Tower><Attack><Weapon><with.LineProjectileEmission/><Projectile/></Weapon></Attack></Tower>",
         "this attack never turns to its target, and its shots miss: add <with.Aims/>"},
        {"<Tower>\n<Weapon>\n<Projectile>\n<with.TravelStrait speed='9'/></Projectile></Weapon></Tower>",
         "this shot does nothing to whom it hits"},
        {"<Tower>\n<Projectile><with.ArriveAtTarget/></Projectile></Tower>",
         "nobody sees this shot: it needs a display"},
        {"<Projectile><with.TravelStrait speed='-9'/></Projectile>",
         "a shot that flies straight needs a speed above 0"},
        {"<Tower><Attack/></Tower>", "this attack has no weapon"},
        {"<Tower><AttackAirUnit/></Tower>", "this attack flies with an AirUnit, and the tower has none"},
        {"<Tower><AttackAirUnit/><AirUnit/></Tower>", "this never leaves its pad"},
        {"<Tower><AttackAirUnit/><AirUnit><CircleMovement/></AirUnit></Tower>",
         "nothing tells the CircleMovement where to fly: add <with.CirclePattern"},
        {"<Tower><AttackAirUnit><with.CirclePattern/></AttackAirUnit><AirUnit><CircleMovement/></AirUnit></Tower>",
         "what flies a figure aims at nobody: write fireWithoutTarget"},
        {"<Tower><Projectile><with.Damage/><with.CreateProjectileOnExpire projectile='Net' emission='Net'/></Projectile>"
         "<Projectile name='Net'/></Tower>",
         "there is no Emission 'Net': put <with.SingleEmission/> onto 'Net'"},
        {"<Attack/>", "this attack finds no target: add <with.FourPriorities/>"},
        {"<Attack fireWithoutTarget='true'><with.CirclePattern/></Attack>",
         "nobody can choose this CirclePattern: write isSelectable=\"true\""},
        {"<Ability cooldown='9'><with.CreateSoundOnAbility/></Ability>", "this ability does nothing"},
        {"<Ability cooldown='9'><with.ActivateAttack/></Ability>", "sets off the attack below the ability"},
        {"<Tower><Ability cooldown='9'/></Tower>", "an ability needs a name"},
        {"<Tower>\n<Projectile><with.Age lifespan='9'/><with.Cash/></Projectile></Tower>", "nobody can pick this up"},
        {"<Tower>\n<Projectile dontUseCollisionChecker='true'><with.ArriveAtTarget/><with.Damage/></Projectile></Tower>",
         "this shot touches nothing: put the damage"},
        {"<Tower>\n<Projectile><with.TravelStrait/><with.TravelAlongPath/></Projectile></Tower>",
         "a shot moves in one way, and a TravelStrait is there already"},
        {"<Weapon><with.ArcEmission count='3' angle='6.28'/></Weapon>", "the angle is in degrees: write 360"},
        {"<Tower>\n<Weapon fireBetweenRounds='true'><Projectile><with.Age/><with.Cash/></Projectile></Weapon></Tower>",
         "this throws cash without end, also between rounds: add"},
        {"<Ability name='Gale' cooldown='9'><with.ActivateAttack lifespan='10'/></Ability>", "it would never end"},
        {"<Projectile><with.RetargetOnContact/><with.Damage/></Projectile>", "write it after the Damage"},
        {"<Tower><AirUnit><with.HeliMovement/></AirUnit></Tower>", "put it onto a child of the AirUnit"},
        {"<Tower><Projectile name='A'><with.SavedProjectile saveId='Coin'/></Projectile>"
         "<Projectile name='B'><with.SavedProjectile saveId='Coin'/></Projectile></Tower>",
         "another shot of this tower has the saveId 'Coin'"},
        {"<Projectile><with.Wind chance='25'/></Projectile>", "Wind chance is a share: 0.05 is 5 %"},
        {"<RateSupport multiplier='1.2'/>", "towers get faster below 1"},
        {"<SlowQuorbsZone speedScale='90'/>", "above 0 and up to 1: 0.8 slows them to 80 %"},
        {"<DamageSupport isCustomRadius='true'/>", "this reaches nobody: write its customRadius"},
        {"<DamageSupport customRadius='60'/>", "customRadius counts only with isCustomRadius"},
        {"<Tower name='Bell-020'>\n<RateSupport multiplier='0.9'/></Tower>", "like mutatorId=\"BellRate\""},
        {"<Ability><Weapon rate='1'/></Ability>", "a weapon belongs into an attack, such as <AllRound>"},
        {"<Power><Projectile name='Pile'><with.PowerProjectile/></Projectile></Power>"
         "<Power>\n<Projectile name='Pile'><with.PowerProjectile/></Projectile></Power>",
         "a shot of another power is called 'Pile' too"},
        // Names that the match looks for
        {"<Tower name='Tank'><with.HarrowdBaseRotation/><Attack name='Gun'/></Tower>",
         "HarrowdBaseRotation looks for an attack that is called 'Attack'"},
        {"<Tower><with.Submerge submergeAttack='Depth'/><Attack name='Depth'/></Tower>", "under water only"},
        {"<Tower><with.Submerge/></Tower>", "nobody can send it down"},
        {"<EatQuorb projectile='Prize' emission='.'><with.SingleEmission/><Projectile name='Prize'/></EatQuorb>",
         "what a full trap leaves"},
        {"<Tower name='Hive'><SubTower name='Drone'/></Tower>",
         "nothing ever removes this tower: add <with.TowerExpire"},
        {"<Slow mutationId='Tar' multiplier='0.5'/>", "'Tar' would hold the Dud back"},
        {"<Slow mutationId='Stun'/>", "'Stun' stuns, so its id begins with"},
        {"<Tower>\n<Object><with.DruidVengeanceEffect damageModifierWrath='DamageModifierWrath' smallGlowEffect='Effect' mediumGlowEffect='Effect' epicGlowEffect='Effect'/><with.Effect/><with.DamageModifierWrath/></Object>\n<Projectile display='Shots/Thorn'/></Tower>",
         "wrath changes the shots"},
        // Names of others
        {"<Family><Tower name='Dart' placeableArea='Lnad'/></Family>",
         "there is no ground 'Lnad'; there are Land, Water"},
        {"<Family><Tower name='Dart'/></Family>", "a tower needs a towerSet: Primary, "},
        {"<Family><Tower name='Dart'/></Family>", "this tower does nothing: give it an attack"},
        {"<ShopTowerDetails id='Dart'/>\n<Family><Tower name='Drat'/></Family>", "'Drat' is called 'Dart' at "},
        {"<Family><Tower name='Dart'/></Family>", "nobody can buy 'Dart': put it into the list of towers"},
        {"<Family><Tower name='Dart2'/></Family>", "'Dart2' has a digit in its name"},
        {"<Family><Tower name='Pea Dart'/></Family>", "'Pea Dart' has a blank in its name"},
        {"<Family><Tower name='Dart' towerSet='Magic,Support'/></Family>", "a tower is of one towerSet"},
        {"<Weapon name='Sling'/><with.Weapon name='Bow'/>", "write <Weapon>, without 'with.'"},
        {"<Family><Tower name='Dart' towerSet='Magic'><Projectile name='Big Pea'/></Tower>\n<Upgrade name='Hat' "
         "path='1' tier='1'><Set on='BigPea' pierce='2'/></Upgrade></Family>",
         "a.xml:2: 'BigPea' matches nothing: did you mean 'Big Pea'?"},
        {"<ShopTowerDetails id='DartVezado'/>\n<Tower name='DartVezado'/>", "'DartVezado' needs 15 Upgrades"},
        {"<Family/>\n<Upgrade name='Hat' path='1' tier='1'><Set on='Damage' damage='2'/></Upgrade>",
         "a.xml:2: <Upgrade> belongs directly into <Family>"},
        {"<Family><Tower name='Dart' towerSet='Magic'><Projectile name='Pea'/></Tower>\n<Upgrade name='Hat' path='1' "
         "tier='1'><Set on='Pae' pierce='2'/></Upgrade></Family>",
         "a.xml:2: 'Pae' matches nothing: did you mean 'Pea'?"},
        {"<Tower towerSet='Prime'/>", "there is no tower set 'Prime'"},
        {"<Mod><with.AppliesTo targetNames='Blats'/></Mod>", "whose name ends in 'Blats'"},
        {"<Mod><with.FreeTowerMod baseTowerID='Dartt'/></Mod>", "FreeTowerMod baseTowerID: there is no tower 'Dartt'"},
        {"<Achievement achievementId='1' loot='Nonsense:1'/>", "Invalid loot format Nonsense:1"},
        {"<RankInfo rank='2'/>", "this is the place of rank 1"},
        {"<RankInfo rank='1' levelUnlocks='Tower:DartVezado'/>", "'Tower:DartVezado' is no reward"},
        // What is missing altogether, and what is called almost so
        {"", "game: the game needs the Quorb 'ZozFortifiedCamo'"},
        {"<Mod name='Click'/>", "a.xml:1: the game needs the Mod 'Clicks': is it this 'Click'?"},
        {"<Tower name='MelonFarm-500'/>", "a.xml:1: the game relies on a MelonCentralBuff here"},
        {"<Quorb name='Blob'/>", "a.xml:1: a unit pays nothing without a DistributeCash"},
        {"<Achievement achievementId='1'/>", "that no document has: 2 3 4"},
        {"<Achievement achievementId='83'/>", "a.xml:1: nothing counts what achievement 83 is for"},
    };
    for (const Slip& slip : slips) {
        WriteGame(slip.elements);
        EXPECT_EQ(Run({"check", folder, "rules"}), 1);
        EXPECT_THAT(err, HasSubstr(slip.told)) << slip.elements;
    }
}

TEST_F(ContentCheck, LetsPassWhatIsMeant) {
    WriteGame(R"(<Slow mutationId="TarSlow" multiplier="0.5"/><Slow mutationId="Stun:Weak"/><SubTower name="Sentry"/>
        <Tower name="Storm"><with.DruidVengeanceEffect/><Projectile display="Shots/StormBolt"/></Tower>
        <Tower name="Tack"><Attack><Weapon><with.ArcEmission angle="360"/><Projectile><with.TravelStrait/></Projectile></Weapon></Attack></Tower>)");
    Run({"check", folder, "rules"});
    for (const char* innocent : {"'TarSlow'", "'Stun:Weak'", "'Sentry'", "wrath", "never turns"})
        EXPECT_THAT(err, Not(HasSubstr(innocent)));
}

TEST_F(ContentCheck, TellsWhichPicturesAndSoundsAreMissing) {
    Write("art/a.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" data-unit="10">
        <circle data-sprite="Shots/Pea" r="5"/><circle data-sprite="Shots/Spare" r="5"/>
        <circle data-sprite="Overlays/Net/Small" r="5"/></svg>)");
    Write("display/a.xml", R"(<document><Object resource="Generated/Assets/Smoke"/></document>)");
    Write("sounds/a.txt", "Sounds/Pop\n    synth 0.1 sine 440\n");
    const Slip slips[] = {
        {"<Power icon='Smoke'/>", "there is no sprite 'Smoke'"},
        {"<CreateSoundOnPickup sound='Sounds/Pip'/>", "there is no sound 'Sounds/Pip': did you mean 'Sounds/Pop'?"},
        {"<CreateSoundOnPickup sound='Sounds/Whoosh'/>", "lists all there are, and there you can add it"},
        {"<OverlayGroup red='Overlays/Net/Small'/>",
         "no display shows the drawings 'Overlays/Net/…': put 'Net' beside"},
        {"<CreateSoundOnPickup sound='Sounds/Sounds/Pop'/>", ": write only 'Pop', since 'Sounds/' is put before it"},
        {"<Power icon='pea'/>", "there is no sprite 'pea': did you mean 'Shots/Pea'?"},
        {"<AirUnit/>", "'AirUnit' is shown, and needs an asset"},
        {"<Object name='Bare'><with.Quorb/></Object>", "'Bare' is shown"},
    };
    for (const Slip& slip : slips) {
        WriteGame(slip.elements);
        EXPECT_EQ(Run({"check", folder, "assets"}), 1);
        EXPECT_THAT(err, HasSubstr(slip.told)) << slip.elements;
    }
    WriteGame(R"(<Projectile display="Shots/Pea"/><Effect display="Smoke"/><CreateSoundOnSell sound="Sounds/Pop"/>)");
    EXPECT_EQ(Run({"check", folder, "assets"}), 0) << err;
    EXPECT_THAT(out, AllOf(HasSubstr("nothing shows 'Shots/Spare'"), Not(HasSubstr("Shots/Pea"))));

    WriteGame("<Power name='RoadSpikes'/>");
    Write("../src/Shop.cpp", "\nif (power == \"RoadSpike\") Show(\"RoadSpikes\");\nGetSprite(\"pea\");");
    EXPECT_EQ(Run({"check", folder, "assets"}), 1);
    EXPECT_THAT(err, AllOf(HasSubstr("Shop.cpp:2: nothing is called 'RoadSpike': did you mean 'RoadSpikes'?"),
                           HasSubstr("Shop.cpp:3: there is no sprite 'pea': did you mean 'Shots/Pea'?")));
}

TEST_F(ContentCheck, TellsWhatIsWrongInOtherFiles) {
    constexpr const char* kSvg = "<svg xmlns='http://www.w3.org/2000/svg'>\n";
    const struct {
        const char *file, *told;
        std::string text;
    } slips[] = {
        {"display/a.xml", "there is no class or template 'LodGrup': did you mean 'LodGroup'?",
         "<document><Object resource='Generated/Assets/A'><with.LodGrup/></Object>"
         "<Object resource='Generated/Assets/B'><with.LodGroup/></Object></document>"},
        {"display/a.xml", "a.xml:1: SpriteRenderer.sprite: 'Nothing'",
         "<document><SpriteRenderer resource='Generated/Assets/B' sprite='Nothing'/></document>"},
        {"display/a.xml", "the animator has no state 'Idel': did you mean 'Idle'?",
         R"(<document><Object resource="Generated/Assets/C"><with.Animator><state name="Idle" seconds="1"/></with.Animator>
            <with.VezadoAnimationController><field.animationStates name="Idel"/></with.VezadoAnimationController></Object></document>)"},
        {"scenes/A.xml", "A.xml:2: Button has no field 'clik'",
         "<document>\n<Button clik='HomeScreen.Play'/></document>"},
        {"scenes/A.xml", "'Popup.OKClick' is not an action: Popup has AnimStateEnd, OKClicked",
         "<document><Button click='Popup.OKClick'/></document>"},
        {"scenes/A.xml", "the animator beside it needs a state 'Closed' with when=\"AnimationIndex=1\"",
         "<document><ScreenTransition><with.Animator><state name='Open' when='AnimationIndex=0'/></with.Animator>"
         "</ScreenTransition></document>"},
        {"scenes/A.xml", "box: 'w-90 h90' is not a box: its width and height are never below 0",
         "<document><Object box='w-90 h90'/></document>"},
        {"scenes/A.xml", "A.xml:2: git has left a conflict here",
         "<document>\n<<<<<<< HEAD\n<A/>\n=======\n<B/>\n>>>>>>> main\n</document>"},
        {"scenes/A.xml", "A.xml:2: this comment is not closed before the next begins",
         "<document>\n<!-- A <!-- B --></document>"},
        {"scenes/A.xml", "there is no class or template 'Panel': write <Image sprite=\"panel\">",
         "<document><Panel/></document>"},
        {"scenes/A.xml", "there is no style 'Dark': there are Body, Lead",
         "<document><style name='Body' size='9'/><style name='Lead' size='9'/><Label style='Dark'/></document>"},
        {"scenes/A.xml", "A.xml:1: write <with.NAME/>, with a dot", "<document><with Panel/></document>"},
        {"scenes/A.xml", "A.xml:2: nobody reads what stands after </document>: move it up",
         "<document></document>\n<Object/>"},
        {"scenes/A.xml", "A.xml:2: this comment is never closed", "<document>\n<!-- A ->\n</document>"},
        {"scenes/A.xml", "A.xml:1: this is UTF-16", "\xff\xfe<"},
        {"scenes/A.xml", "there is no picture or sound 'Sounds/Pip'",
         "<document><Button click='Popup.Say(Sounds/Pip)'/></document>"},
        {"art/a.svg", "a.svg:2: </svg> stands where <g> of line 2 ends", kSvg + std::string("<g></svg>")},
        {"art/a.svg", "a.svg:2: there is no class 'goold'",
         kSvg + std::string("<g data-sprite='A' class='goold'/></svg>")},
        {"art/a.svg", "a.svg:2: g has no field 'data-unti'",
         kSvg + std::string("<g data-sprite='A' data-unti='2'/></svg>")},
        {"art/a.svg", "a.svg:2: 'scale(,55)' is no transform",
         kSvg + std::string("<g data-sprite='A' transform='scale(,55)'/></svg>")},
        {"art/a.svg", "a.svg:2: ';' means nothing in a path",
         kSvg + std::string("<path data-sprite='A' d='M0,0 L1;2'/></svg>")},
        {"art/a.svg", "there is no file '../rules/pen.xml': this document belongs into art/towers/",
         kSvg + std::string("<include file='../rules/pen.xml'/></svg>")},
        {"sounds/b.txt", "b.txt:1: \"synth 0.1 sine 440 hipass 200\" has a word that is no effect",
         "Sounds/Hum\n    synth 0.1 sine 440 hipass 200\n"},
        {"game/peas.txt", "game/peas.txt: nobody reads this: files in game/ end in .xml", "<document/>"},
        {"towers/Pea.xml", "towers/Pea.xml: nobody reads this: documents stand in art, ", "<document/>"},
        {"texts/towers.txt", "texts/towers.txt: nobody reads this: texts stand in the folder of their language", "A,B"},
    };
    Write("sounds/a.txt", "Sounds/Pop\n    synth 0.1 sine 440\n");
    Write("art/rules/pen.xml", "<document/>");
    Write("art/towers/Pea.svg", kSvg + std::string("<include file='../rules/pen.xml'/></svg>"));
    for (const auto& slip : slips) {
        Write(slip.file, slip.text);
        EXPECT_EQ(Run({"check", folder, "assets"}), 1);
        EXPECT_THAT(err, HasSubstr(slip.told)) << slip.text;
        fs::remove(folder / slip.file);
    }
}

TEST_F(ContentCheck, ChecksThatEveryScreenIsThere) {
    Write("scenes/MainMenu.xml", R"(<document><Canvas><Image/><Object name='HomeScreen'><with.ScreenTransition/>
        <Button click='UiScreen.CloseAndTransitionTo(OrchadUI)'/></Object></Canvas></document>)");
    Write("scenes/menus/OrchardUI.xml", R"(<document><Canvas><ScreenTransition name='OrchardScreen'>
        <Button click='UiScreen.CloseAndTransitionToSeq(HomeScreen)'/></ScreenTransition>
        <with.AnimationAudio/></Canvas></document>)");
    Write("scenes/Wall.xml", R"(<document><CommonBackgroundScreen>
        <field.screens screenName='OrchardUI CellarUI'/></CommonBackgroundScreen></document>)");
    Write("scenes/BareUI.xml", "<document><Canvas><Image/></Canvas></document>");
    Write("scenes/ShelfUI.xml",
          "<document><Canvas><ScreenTransition><with.HandedScreen/></ScreenTransition></Canvas></document>");
    Write("scenes/PlumPickUI.xml", "<document><Canvas><ScreenTransition/></Canvas></document>");
    Write("../src/Home.cpp",
          "\nLeaveTo(*this, \"OrchardUI\");\nLeaveTo(*this, \"BarnUI\");\nLoad(hero + \"UnlockUI\");  // \"ShedUI\""
          "\nscreen.CloseAndTransitionTo(\n\"OrchardScreen\", {});\nTransitionTo(\"BareUI\");"
          "\nLeaveTo(*this, \"PlumUI\");\nTransitionTo(\"ShelfUI\");"
          "\nTransitionTo(\"ShelfUI\", WhenOpen(&Shelf::Show, plum));");
    EXPECT_EQ(Run({"check", folder, "screens"}), 1);
    EXPECT_THAT(err, HasSubstr("Home.cpp:8: there is no screen 'PlumUI': did you mean 'PlumPickUI'?"));
    EXPECT_THAT(err, AllOf(HasSubstr("MainMenu.xml:2: there is no screen 'OrchadUI'"),
                           HasSubstr("Wall.xml:2: there is no screen 'CellarUI'"),
                           HasSubstr("Home.cpp:3: there is no screen 'BarnUI'"),
                           HasSubstr("Home.cpp:6: the screen 'OrchardScreen' is opened as 'OrchardUI'")));
    EXPECT_THAT(err, HasSubstr("Home.cpp:9: ShelfUI has to be told what to show: open it in code, with "
                               "WhenOpen(&Shelf::Show, plum) after its name"));
    EXPECT_THAT(err, AllOf(Not(HasSubstr("UnlockUI")), Not(HasSubstr("ShedUI")), Not(HasSubstr("'HomeScreen'"))));
    EXPECT_THAT(err, AllOf(HasSubstr("Home.cpp:7 opens this as a screen, so a MenuScreen has to be"),
                           HasSubstr("OrchardUI.xml:3: only the first child of the first root becomes the screen")));
}

TEST_F(ContentCheck, TellsWhatAPlayerCouldNotUse) {
    Write("../src/Home.cpp",
          "    COMPONENT(HomeScreen, Component)\n    COMPONENT(BarnScreen, Component)\n"
          " animator.Set(\"Open\");");
    Write("scenes/Home.xml", R"(<document><Canvas><Object name="Home"><with.HomeScreen/>
        <Animator><state name="A" when="Open=1"/></Animator>
        <Animator><state name="A" when="Open=1"/><state name="B"/></Animator>
        <Animator><state name="B" when="Opn=1"/></Animator>
        <with.CommonPanel/>
        <ScrollView><Column name="content"/></ScrollView>
        <Image sprite=""/><with.CommonPanel backClicked="Home.Go" showChangeHeroButton="true"/></Object></Canvas></document>)");
    EXPECT_EQ(Run({"check", folder, "screens"}), 1);
    EXPECT_THAT(err, AllOf(HasSubstr("Home.xml:3: nothing ever begins this state"),
                           HasSubstr("Home.xml:4: nothing sets 'Opn', which this state waits for"),
                           HasSubstr("Home.xml:5: this screen has no way back"),
                           HasSubstr("Home.xml:6: a list that scrolls needs fit"),
                           HasSubstr("Home.xml:7: sprite=\"\" says nothing"),
                           HasSubstr("Home.xml:7: hero=\"true\" shows the hero, and changeHero=")));
    EXPECT_THAT(err, HasSubstr("Home.cpp:2: no screen has this class: write <with.BarnScreen/> into its document"));
    EXPECT_EQ(std::ranges::count(err, '\n'), 7) << err;
}

// Of a class whose source stands below.
class Barn : public engine::Component {
public:
    COMPONENT(Barn, Component)
    void Open() {}
    async::Weak<engine::Object> line, row, crate, sack, list;
    async::Weak<engine::Label> title;
    async::Weak<engine::Button> ok;
};
DEFINE_COMPONENT(Barn) {
    OPTIONAL_FIELDS(line, row, crate, sack, list, title, ok);
    ACTION(Open);
}

TEST_F(ContentCheck, TellsWhatAScreenWouldNotShowOrDo) {
    Write(
        "../src/Barn.cpp",
        "DEFINE_COMPONENT(Barn) {}\nconst Object& entry = line->Instantiate(id, *list); ok->onClick; ok->SetActive(isOpen); "
        "Listen(ok->onClick, [this] { GetObject().Require<ScrollView>(); }); "
        "for (const auto& one : list->Children()) one->Destroy(); "
        "row->Instantiate(id, *list).FindBelow<Label>()->SetText(id); "
        "crate->Instantiate(id, *list).Require<Label>(\"sign\").SetText(id); "
        "const Object& bag = sack->Instantiate(id, *list); bag.FindChild(\"price\"); bag.Require<Label>(); row->Require<Label>(\"face/top/weight\");");
    const Slip slips[] = {
        {"<Button><Image plain='true'/></Button>", "a click on this button does nothing: it needs a click="},
        {"<Barn><Button name='list'><Image plain='true'/></Button></Barn>", "a click on this button does nothing"},
        {"<Button><Image plain='true'/></Button>\n<Button><Image plain='true'/></Button>\n<Button/>\n"
         "<Button><Image plain='true'/></Button>\n<Button><Image plain='true'/></Button>",
         "it needs a click= (also lines 2, 3, 4, 5)"},
        {"<Barn><Button name='ok'><Image plain='true'/></Button></Barn>", ""},
        {"<Label/>", "nothing ever writes into this label"},
        {"<Label text='0'/>", "nothing ever writes into this label"},
        {"<Barn><Label name='title'/></Barn>", ""},
        {"<Barn><Label name='tilte' text='Barn'/></Barn>", "Barn looks for 'title': is it this 'tilte'?"},
        {"<Image/>", "this image has no sprite"},
        {"<Barn><Object name='line'/></Barn>", "Barn copies 'line' for what it shows: write active=\"false\""},
        {"<Barn><Object name='line' active='false'/></Barn>", ""},
        {"<Barn><Object name='row' active='false'/></Barn>", "Barn looks below each copy of 'row' for its Label"},
        {"<Barn><Object name='crate' active='false'><Label name='sign'/></Object></Barn>", ""},
        {"<Barn><Object name='crate' active='false'><Object><Label name='sign'/></Object></Object></Barn>", ""},
        {"<Barn><Object name='top'><Label name='weight'/></Object></Barn>", ""},
        {"<Barn><Object name='sack' active='false'><Label/></Object></Barn>",
         "Barn looks on each copy of 'sack' for its Label, and there is none: write FindBelow<Label>()"},
        {"<Barn><Label name='sack' text='Barn' active='false'><Object name='face'><Label name='price'/></Object></Label></Barn>",
         "Barn looks in each copy of 'sack' for 'price', and there is none: did you mean 'face/price'?"},
        {"<Barn><Object name='crate' active='false'><Label name='Sign' text='Barn'/></Object></Barn>",
         "Barn looks in each copy of 'crate' for 'sign', and there is none: did you mean 'Sign'?"},
        {"<Barn><Object name='list'><Object name='line' active='false'/></Object></Barn>",
         "Barn copies 'line', and destroys it with all that is in 'list'"},
        {"<Barn list='content'><Button name='line' active='false' box='w900 h90'><Image plain='true'/></Button><ScrollView box='w400'>"
         "<Column name='content' fit='true' box='t0 h0'/></ScrollView></Barn>",
         "line: it is wider than its list"},
        {"<Button click='Barn.Open'><Image plain='true'/></Button>",
         "an action of Barn finds none: write <with.Barn/>"},
        {"<Button click='Barn.Open'><Image plain='true'/></Button><Barn/>", ""},
        {"<Button click='Barn.Open'><Image plain='true'/></Button><Barn/><Barn/>",
         "an action of Barn finds 2 of them, and none above it"},
        {"<Barn title='sign'/><Barn><Label name='sign'/></Barn>", "Barn finds the 'title' of another Barn"},
        {"<Image plain='true' box='l2000 r2000'/>", "Image: its box leaves it no width"},
        {"<Image plain='true' box='l9000 w90 h90'/>", "Image: it is off the screen"},
        {"<Label text='Barn' size='40' minSize='400'/>", "Label: its size 40 is below its minSize 400"},
        {"<Label text='Barn' box='w900 h90'/>\n<Image plain='true' box='w900 h90'/>",
         "Barn.xml:2: Image: it covers the text of "},
        {"<Image plain='true' box='w900 h90'/><Label text='Barn' box='w900 h90'/>", ""},
        {"<Image plain='true' box='x2900 w1800 h1700'>\n<Label text='Barn' box='w900 h90'/></Image>",
         "Barn.xml:1: Image: it is off the screen: x and y count from the middle"},
        {"<Image plain='true' box='t330 w1800 h2200'>\n<ScrollView><Column name='content' fit='true' box='t0 h0'/></ScrollView></Image>",
         "Barn.xml:1: Image: it goes off the screen, with its list"},
        {"<Object><Image plain='true' name='sheet' box='w900 h900'><Toggle box='w400 h90'><Image plain='true'/>"
         "</Toggle>\n<Button name='Keep' click='Barn.Open' box='w400 h90'><Image plain='true'/></Button></Image></Object><Barn/>",
         "Barn.xml:2: sheet/Keep: it covers Toggle: slot=\"buttons\" puts it into the row"},
        {"<Barn><with.Barn/></Barn>", "this has two Barn: write <with.Barn/> once"},
        {"<Toggle box='w90 h90'/>", "nobody sees this control"},
        {"<Toggle><Image plain='true'/></Toggle>", "nothing happens when a player chooses this"},
        {"<Object><Toggle mark='page' box='t0 h90'><Image plain='true'/></Toggle><Image name='page' plain='true' box='b0 h90'/></Object>",
         ""},
        {"<Barn name='tabs'><with.ToggleGroup/><Toggle group='tabs' isOn='true'><Image plain='true'/></Toggle>"
         "<Toggle name='lost'><Image plain='true'/></Toggle></Barn>",
         "this toggle is in no group: write group=\"tabs\""},
        {"<Barn><Object name='line' active='false'><Label name='title'/></Object></Barn>",
         "this is in the pattern 'line', which nobody sees"},
        {"<UiScreen><Button click='UiScreen.TransitionTo'><Image plain='true'/></Button></UiScreen>",
         "UiScreen.TransitionTo needs a value"},
        {"<Image plain='true' box='w90 h90' colour='#ff0000'/>", "colour: '#ff0000' is not a colour of the palette"},
        {"<Object><Image plain='true' name='sheet'/></Object>", "nobody can leave this dialog"},
        {"<Object><Image plain='true' name='sheet'><Image plain='true' name='heading'><Label name='text' size='50'/>"
         "</Image></Image></Object>",
         "the heading of this dialog is empty"},
        {"<Object box='w900 h900'><with.DialogKeys answers='.'/><Image plain='true' name='sheet'/></Object>",
         "its size from width= and height="},
        {"<Barn><Object name='list' active='false'><with.DialogKeys answers='.'/></Object></Barn>",
         "nothing opens this dialog: write list->SetActive(true)"},
        {"<Barn><Button name='ok' active='false'><with.DialogKeys answers='.'/><Image plain='true'/></Button></Barn>",
         ""},
        {"<Grid/>", "a Grid needs the size of its cells"},
        // As a script's `check` would see them.
        {"<Barn><Button click='Barn.Open' box='l3800 w400 h100'><Image plain='true'/></Button></Barn>",
         "Button: it is off the screen"},
        {"<Barn><Button click='Barn.Open' box='w400 h100'><Image plain='true'/></Button><Image plain='true' solid='true' box='w90 h90'/></Barn>",
         "Button: it is covered by Barn/Image"},
        {"<Barn active='false'><Button click='Barn.Open' box='l3800 w400 h100'><Image plain='true'/></Button></Barn>",
         "Button: it is off the screen"},
        {"<Barn><Button click='Barn.Open' box='w400 h100'><Image plain='true'/></Button><Button name='ok' box='w400 h100'><Image plain='true'/></Button></Barn>",
         ""},  // by turns
    };
    for (const auto& [elements, told] : slips) {
        Write("scenes/Barn.xml", fmt::format("<document><Canvas>{}</Canvas></document>", elements));
        EXPECT_EQ(Run({"check", folder, "screens"}), *told ? 1 : 0) << elements << '\n' << err;
        EXPECT_THAT(err, HasSubstr(told)) << elements;
    }
}

TEST_F(ContentCheck, TellsWhatNoStateOfAnAnimatorWaitsFor) {
    Write("../src/Barn.cpp", " COMPONENT(Barn, Component)\nrow->SetInteger(\"Light\", 2);\nDEFINE_COMPONENT(Barn) {}");
    const auto check = [&](const char* when) {
        Write("scenes/Barn.xml", fmt::format("<document><Canvas><Barn><Animator name='row'><state name='On' when='{}'/>"
                                             "</Animator></Barn></Canvas></document>",
                                             when));
        Run({"check", folder, "screens"});
        return err + out;
    };
    EXPECT_THAT(check("Lamp=2"), HasSubstr("Barn sets 'Light', and no state waits for it: write when=\"Light=1\""));
    EXPECT_THAT(check("Light=1"), HasSubstr("note: "));
    EXPECT_THAT(out, HasSubstr("Barn sets 'Light' to 2, for which there is no state"));
    EXPECT_THAT(check("Light=1 2"), Not(HasSubstr("Light")));
}

// The tab is asked when the screen opens. A choice in a dialog is asked when the player closes it.
TEST_F(ContentCheck, TellsWhichChoiceComesTooLate) {
    Write("scenes/Barn.xml",
          "<document><Canvas><Barn><Toggle name='row'><Image plain='true'/></Toggle></Barn></Canvas></document>");
    for (const auto& [caller, result] : {std::pair("OnWake() override", 1), {"Close()", 0}}) {
        Write("../src/Barn.cpp", fmt::format("DEFINE_COMPONENT(Barn) {{}}\n    void Fill() {{ Show(row->IsOn()); }}\n"
                                             "    void {} {{ Fill(); }}\n",
                                             caller));
        EXPECT_EQ(Run({"check", folder, "screens"}), result) << caller;
        EXPECT_THAT(err, HasSubstr(result ? "nothing happens when a player chooses this" : ""));
    }
}

TEST_F(ContentCheck, NotesAListThatDoesNotScroll) {
    Write("../src/Barn.cpp", "DEFINE_COMPONENT(Barn) {}\nline->Instantiate(id, *list);");
    Write("scenes/Barn.xml",
          "<document><Canvas><Barn><Image name='line' plain='true' active='false' box='w900 h90'/>\n"
          "<Column name='list' fit='true' box='t0 h0'/></Barn></Canvas></document>");
    EXPECT_EQ(Run({"check", folder, "screens"}), 0) << err;
    EXPECT_THAT(out, HasSubstr("Barn.xml:2: note: this list grows with its lines"));
}

TEST_F(ContentCheck, TellsWhatWasCopiedAndNotAdapted) {
    Write("texts/English.txt", "Towers,Towers\nHeroes,Heroes\n");
    Write("texts/German.txt", "Towers,Türme\nHeroes,Helden\n");
    Write(
        "../src/Barn.cpp",
        "\nclass Barn {\nprivate:\n    void Open() {}\n};\nDEFINE_COMPONENT(Barn) {\n    ACTION(Shut,\n           Open);\n}\n");
    const std::string heroes = "\n<Toggle name='heroes' group='tabs' box='h90 y200'><Label key='Heroes'/></Toggle>";
    const auto tabs = [](const std::string& rest) {
        return "<Barn name='tabs'><with.ToggleGroup/><Toggle name='towers' group='tabs' isOn='true' box='h90'>"
               "<Label key='Towers'/></Toggle>" +
               rest + "</Barn><Button click='Barn.Open' box='b0 w90 h90'><Image plain='true'/></Button>";
    };
    const auto change = [](std::string text, const std::string& from, const std::string& to) {
        return text.replace(text.find(from), from.size(), to);
    };
    const std::pair<std::string, const char*> slips[] = {
        {tabs(heroes), ""},
        {tabs(change(heroes, "'Heroes'", "'Towers'")), "this shows the same as "},
        {tabs(change(heroes, "'heroes'", "'towers'")), "beside it stands another 'towers'"},
        {tabs(change(heroes, "group='tabs'", "group='tabs' isOn='true'")), "2 toggles of this group have isOn"},
        {change(tabs(heroes), " isOn='true'", ""), "none of these toggles is on at first"},
        {tabs(heroes) + "\n<Button click='Barn.Open' box='b0 w90 h90 x200'><Image plain='true'/></Button>",
         "this does the same as "},
        {"<Barn name='tabs'><with.ToggleGroup/></Barn><Button click='Barn.Open' box='w90 h90'><Image plain='true'/></Button>",
         "no toggle belongs to this group: write group=\"tabs\""},
        {change(tabs(heroes), "<Button click='Barn.Open' box='b0 w90 h90'><Image plain='true'/></Button>", ""),
         "Barn.cpp:7: no document calls Barn.Open"},
    };
    for (const auto& [elements, told] : slips) {
        Write("scenes/Barn.xml", fmt::format("<document><Canvas>{}</Canvas></document>", elements));
        EXPECT_EQ(Run({"check", folder, "screens"}), *told ? 1 : 0) << elements << '\n' << err;
        EXPECT_THAT(err, HasSubstr(told)) << elements;
        EXPECT_LE(std::ranges::count(err, '\n'), 1) << err;
    }
}

TEST_F(ContentCheck, TellsWhatIsWrongWithAScreenAsAWhole) {
    const std::string screen =
        "<ScreenTransition name='Own'><Button click='UiScreen.CloseAndTransitionTo(HomeScreen)'/></ScreenTransition>";
    Write("scenes/MainMenu.xml",
          "<document><Canvas><Image/><ScreenTransition name='HomeScreen'><Button "
          "click='UiScreen.CloseAndTransitionTo(menus/AUI.xml)'/></ScreenTransition></Canvas></document>");
    Write("scenes/AUI.xml", "<document><Canvas>" + screen + "</Canvas></document>");
    Write("scenes/BUI.xml", "<document><Canvas>" + screen + "</Canvas></document>");
    Write("scenes/CUI.xml", "<document><Canvas><ScreenTransition name='C'/></Canvas></document>");
    Write("scenes/DUI.xml",
          "<document><Canvas><ScreenTransition name='D'>\n<Button "
          "click='UiScreen.CloseAndTransitionTo(DUI)'/>\n<Button "
          "click='UiScreen.CloseAndTransitionTo(MainMenu)'/></ScreenTransition></Canvas></document>");
    Write("scenes/BarnScreen.xml",
          "<document><Canvas><ScreenTransition><Button click='UiScreen.Close'/>"
          "<Button click='UiScreen.TransitionTo(BarnUI)'/></ScreenTransition></Canvas></document>");
    EXPECT_EQ(Run({"check", folder, "screens"}), 1);
    EXPECT_THAT(err, AllOf(HasSubstr("BarnScreen.xml:1: a screen needs a name"),
                           HasSubstr("opens BarnUI: rename this document to BarnUI.xml")));
    EXPECT_THAT(err, AllOf(HasSubstr("MainMenu.xml:1: AUI is opened by its name alone"),
                           HasSubstr("BUI.xml:1: the screen of AUI is called 'Own', too"),
                           HasSubstr("CUI.xml:1: this screen has no way back"),
                           HasSubstr("DUI.xml:2: this opens DUI, the screen on which it stands"),
                           HasSubstr("DUI.xml:3: MainMenu is no screen: open HomeScreen, which stands in it")));
}

TEST_F(ContentCheck, NotesAHeadingAndAWayBackOfAnotherScreen) {
    const auto write = [this](const std::string& name, const char* back) {
        Write("scenes/" + name + "UI.xml",
              fmt::format("<document><Canvas><ScreenTransition name='{}'><with.CommonPanel locHeading='Settings Title' "
                          "backClicked='UiScreen.CloseAndTransitionTo({})'/></ScreenTransition></Canvas></document>",
                          name, back));
    };
    Write("scenes/MainMenu.xml",
          "<document><Canvas><Image plain='true'/><ScreenTransition name='HomeScreen'><Button "
          "click='UiScreen.CloseAndTransitionTo(SettingsUI)'/><Button click='UiScreen.CloseAndTransitionTo(DiaryUI)'/>"
          "</ScreenTransition></Canvas></document>");
    write("Settings", "HomeScreen");
    write("Diary", "SettingsUI");
    EXPECT_EQ(Run({"check", folder, "screens"}), 0) << err;
    EXPECT_THAT(out,
                AllOf(HasSubstr("DiaryUI.xml:1: note: this has the heading of SettingsUI"),
                      HasSubstr("DiaryUI.xml:1: note: this leads back to SettingsUI, and is opened from MainMenu")));
    EXPECT_THAT(out, Not(HasSubstr("SettingsUI.xml:")));
}

TEST_F(ContentCheck, TellsWhatAScreensClassMisses) {
    Write(
        "../src/app/Barn.cpp",
        "    COMPONENT(Crate, Component)\n    COMPONENT(Label, Component)\nDEFINE_COMPONENT(Crate) { FIELDS(list); }\n"
        "    Weak<Label> title, list;\n    Weak<Object> made;\n"
        "made = Make(); made->Show(); title->SetKey(key); list->Clear();\n"
        "entry.Require<Crate>().Fill(); entry.Require<Label>();\n    void OnAwake() {\n    void OnWake() {\n");
    Write("../src/engine/Component.h", "    virtual void OnWake() {}");
    Write("scenes/Barn.xml", "<document><Canvas><Label text='list'/></Canvas></document>");
    EXPECT_EQ(Run({"check", folder, "screens"}), 1);
    EXPECT_THAT(err, AllOf(HasSubstr("Barn.cpp:4: nothing sets the member title: write it into FIELDS"),
                           HasSubstr("Barn.cpp:7: no object has a Crate: write <with.Crate/>")));
    EXPECT_THAT(err, HasSubstr("Barn.cpp:8: nobody calls OnAwake: write 'OnWake() override'"));
    EXPECT_EQ(std::ranges::count(err, '\n'), 3) << err;

    Write("scenes/Barn.xml", "<document>\n<Canvas><Crate/><Label/></Canvas></document>");
    Run({"check", folder, "assets"});
    EXPECT_THAT(err, HasSubstr("Barn.xml:2: there is no class or template 'Crate': it is newer than this program"));
    Write("../src/engine/Label.cpp", "DEFINE_COMPONENT(Label) {}");
    Run({"check", folder, "assets"});
    EXPECT_THAT(err, HasSubstr("'Crate': nothing compiles src/app/Barn.cpp: move it into src/app/"));
}

// They compile, and show only when somebody clicks.
TEST_F(ContentCheck, TellsWhatAScreensCallsGetWrong) {
    Write("texts/English.txt", "Diary,Diary\nSure,Cross it out?\nYes,Yes\nStop,Cancel\n");
    Write("texts/German.txt", "Diary,Tagebuch\nSure,Streichen?\nYes,Ja\nStop,Abbrechen\n");
    const std::pair<const char*, const char*> slips[] = {
        {"Listen(tabs[i]->onClick, [this, tower] { Ask(tower); });", ""},
        {"void Show(int count) {}", "Barn.cpp:3: nobody calls Show"},
        {"void Awake() {}", "Barn.cpp:3: nobody calls Awake: write 'OnWake() override'"},
        {"void OnWake() {}", ""},
        {"auto letters = Profile().letters;\n letters.push_back(text);\n Save();",
         "Barn.cpp:3: the profile keeps its own, as this changes a copy: write auto& letters"},
        {"auto& letters = Profile().letters;\n letters.push_back(text);\n Save();", ""},
        {"Weak<Label> wins;\n FIELDS(line, wins)", "Barn.cpp:3: nothing uses the member wins"},
        {"std::vector<Object*> rows;", "Barn.cpp:3: this may point to what is gone: write Weak<Object>"},
        {"Listen(ok->onClick, [&] { Ask(tower); });", "Barn.cpp:3: when this is called, what [&] refers to is gone"},
        {"WhileAlive(this,\n [this, &tower] {});", "Barn.cpp:3: when this is called, what [this, &tower] refers to"},
        {"saved.Add([this] {});", "Barn.cpp:3: this would be called when the component is gone: write Listen(EVENT"},
        {"line->Instantiate(id, *list).FindBelow<Label>();", ""},
        {"line->Instantiate(id, *list); line->FindBelow<Label>();", "Barn.cpp:3: 'line' is only the pattern"},
        {"Question(\"Diary\", \"Sure\", \"Yes\", done);", ""},
        {"Question(\"Diary\", \"Sure\", \"Yes\", WhileAlive(this, [this] { Go(); }));", ""},
        {"Question(\"Diary\", \"Sure\", \"Yes\",\n [this] { Go(); });",
         "Barn.cpp:3: the screen may be gone when the player answers: write WhileAlive(this"},
        {"Question(\"Sure\", \"Diary\", \"Yes\", done);",
         "Barn.cpp:3: first comes the heading 'Diary', then the text 'Cross it out?'"},
        {"Question(\"Diary\", \"Sure\", \"Stop\", done);", "Barn.cpp:3: 'Cancel' is the button that does it"},
    };
    Write("../src/engine/Component.h", "    virtual void OnWake() {}");
    Write("../src/Popup.h", "    virtual void Show(int count);");  // which a Barn does not have
    for (const auto& [code, told] : slips) {
        Write("../src/Barn.cpp", fmt::format("    COMPONENT(Barn, Component)\n\n    {}", code));
        Run({"check", folder, "screens"});
        const std::string ofScreens = err;
        Run({"check", folder, "texts"});
        if (*told) EXPECT_THAT(ofScreens + err, HasSubstr(told));
        else EXPECT_THAT(ofScreens + err, Not(HasSubstr("Barn.cpp:3")));
    }
}

TEST_F(ContentCheck, ChecksTexts) {
    WriteGame(R"(<Power name="Spikes"/><Power name="Glue"/>)");
    Write("scenes/Home.xml", "<document>\n<Label key='Play'/><Label key='Quit'/></document>");
    Write("../src/Home.cpp",
          "\nShow(texts.Format(\"Round\", 3), texts.GetText(\"Lost\"), texts.GetText(\"TT_\" + id));"
          "\nPop({.eventName = \"ft_bees\"});\nPop({.eventName = \"et_own\",\n.title = \"Play\"});"
          "\nQuestion(\"Play\",\n\"Sure\", [] { Log(\"yes\"); });\nTitledNotice(\"Play\", \"Late\");");
    Write("texts/English.txt",
          "Spikes,Spikes\nPlay,Play\nRound,Round {0}\nPlay,Again\nWell,one, two\nOdd,Odd\nTT_Near,Near\n"
          "Glue,\nGlue Descripton,Sticky\nFast, Faster\n# Bows\nBow;Bow\n");
    Write("texts/German/a.txt", "Round,Runde {1}\nSpikes,Dornen\nOdd,M\xfchle\n");
    EXPECT_EQ(Run({"check", folder, "texts"}), 1);
    for (const char* expected :
         {"a.xml:1: there is no English text 'Spikes Description'", "Home.xml:2: there is no English text 'Quit'",
          "/src/Home.cpp:2: there is no English text 'Lost'", "English.txt:4: 'Play' is at ",
          "/content/texts/English.txt:2 already", "Home.cpp:3: there is no English text 'ft_beestitle'",
          "English.txt:5: this is not key,value", "English.txt:8: 'Glue' has no text",
          "English.txt:9: 'Glue Descripton' is misspelt: ", "/content/game/a.xml:1 asks for 'Glue Description'",
          "Home.cpp:6: there is no English text 'Sure'", "Home.cpp:8: there is no English text 'Late'",
          "German/a.txt:1: 'Round' has other {0} places", "English.txt:10: a text neither begins nor ends with a blank",
          "English.txt:11: a comment begins with //", "English.txt:12: this is not key,value: there is no comma",
          "German/a.txt:3: this is not UTF-8"})
        EXPECT_THAT(err, HasSubstr(expected));
    EXPECT_THAT(err, Not(HasSubstr("..")));  // each place can be opened as it stands
    EXPECT_THAT(err, AllOf(Not(HasSubstr("text 'Play'")), Not(HasSubstr("'TT_'")), Not(HasSubstr("et_own")),
                           Not(HasSubstr("'yes'"))));
    EXPECT_EQ(out, "");
}

TEST_F(ContentCheck, TellsWhatAPlayerWouldReadWrongly) {
    Write(
        "scenes/Home.xml",
        "<document><Label key='Count'/>\n<Label key='Tear off'/>\n<Label text='Hay'/><Label text='Leer'/></document>");
    Write("../src/Home.cpp",
          "label->SetText(\"Tear\");\nShowPopup(\n{.body = \"Tear\"});\nGetText(\"Tear\");\n"
          "all->SetText(std::to_string(all) + \" jars\");\nall->SetText(texts.Format(\"Count\"));\n"
          "all->SetText(GetText(\"Tear \" + id) + \" MB\");");
    Write("texts/English.txt", "Count,{0} left\nTear,Tear off\nBlank, Blank\nLate,Late\nLater,Later\n");
    Write("texts/German/a.txt", "Count,noch {0}\nTear,Tear off\nBlank,Leer\n");
    EXPECT_EQ(Run({"check", folder, "texts"}), 1);
    EXPECT_THAT(err, AllOf(HasSubstr("Home.xml:1: 'Count' has a place for a value, and gets none here"),
                           HasSubstr("Home.xml:2: there is no English text 'Tear off': it is the text of 'Tear'"),
                           HasSubstr("Home.xml:3: players of all languages would read 'Hay'"),
                           HasSubstr("Home.cpp:1: players of all languages would read 'Tear'"),
                           HasSubstr("Home.cpp:2: players of all languages would read 'Tear'"),
                           HasSubstr("English.txt:3: a text neither begins nor ends with a blank")));
    EXPECT_THAT(err,
                AllOf(HasSubstr("Home.cpp:5: players of all languages would read 'jars': write Context().texts.Format"),
                      HasSubstr("Home.cpp:6: 'Count' has a place for a value, and gets none here"),
                      Not(HasSubstr("Home.cpp:7"))));
}

TEST_F(ContentCheck, TellsWhatTheProfileForgets) {
    Write("../src/player/profile/Barn.h",
          "struct Barn {\n    int hay = 0, oats = 0;\n    Map<Text, int> crates{1, 2}, sacks;  // full\n"
          "    struct Jar { int size = 0, age = 0; void Describe(json::Fields& f); };\n"
          "    struct Sack {\n        int weight = 0;\n        int dust = 0;\n    };\n"
          "    void Describe(json::Fields& f);\n};\n");
    Write("../src/player/profile/Barn.cpp",
          "void Barn::Describe(json::Fields& f) {\n    FIELDS(hay, crates);\n}\n"
          "void Barn::Jar::Describe(json::Fields& f) { FIELDS(size); }\n"
          "void Barn::Sack::Describe(json::Fields& f) { FIELDS(weight); }\n");
    EXPECT_EQ(Run({"check", folder, "screens"}), 1);
    EXPECT_THAT(err, AllOf(HasSubstr("Barn.h:2: this is forgotten when the game ends: write oats into the FIELDS"),
                           HasSubstr("Barn.h:3: this is forgotten when the game ends: write sacks"),
                           HasSubstr("Barn.h:4: this is forgotten when the game ends: write age"),
                           HasSubstr("Barn.h:7: this is forgotten when the game ends: write dust")));
    EXPECT_EQ(std::ranges::count(err, '\n'), 4) << err;
}

TEST_F(ContentCheck, NotesWhatNobodyUses) {
    WriteGame("<template name='Idle'/><Mod name='Cheap'><with.ReduceCostMod amount='0.5'/></Mod>");
    EXPECT_EQ(Run({"check", folder, "oddities"}), 0) << err;
    EXPECT_THAT(out, AllOf(HasSubstr("a.xml:1: note: nothing uses the template 'Idle'"),
                           HasSubstr("nobody subscribes to the bundle of this ReduceCostMod")));
}

TEST_F(ContentCheck, ChecksMapsWithoutBakingTheirPictures) {
    WriteGame("");
    Write("maps/MapSet.xml",
          R"(<document><MapSet coopLayouts="."><MapDetails id="Gone" difficulty="Beginner"/></MapSet></document>)");
    EXPECT_EQ(Run({"check", folder, "maps"}), 1);
    EXPECT_THAT(err, HasSubstr("maps/MapSet.xml:1: "));
}

}  // namespace
}  // namespace designer

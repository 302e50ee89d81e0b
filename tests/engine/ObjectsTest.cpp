#include <gmock/gmock.h>

#include "engine/TestStage.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "util/CapturedLog.h"

namespace engine {
namespace {

using testing::ElementsAre;

std::string trace;

class Tracer : public Component {
public:
    COMPONENT(Tracer, Component)
    void Note(std::string_view what) const { trace += std::string(GetObject().name) + "." + std::string(what) + " "; }
    void Count(int count) { Note(std::to_string(count)); }
    Routine Tick() {
        for (;;) {
            co_await async::NextFrame();
            Note("tick");
        }
    }
    util::Delegate<void()> onUpdate;

private:
    void OnWake() override { Note("wake"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void Update() override {
        if (onUpdate) onUpdate();
        Note("update");
    }
    void LateUpdate() override { Note("late"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }
};
DEFINE_COMPONENT(Tracer) { ACTION(Note, Count); }

enum class Mood { calm, cross = 7 };
ENUM_NAMES(Mood, calm, cross)

struct Medal {
    int points = 1;
    Weak<Object> icon;
    void Describe(Fields& f) { FIELDS(points, icon); }
};

struct Holder : Component {
    COMPONENT(Holder, Component)
    Weak<Tracer> body;
    Weak<Object> title;
    std::vector<Weak<Object>> pip;
    std::vector<Medal> medals;
    std::vector<Vector2> points;
    Mood mood_ = Mood::calm;
    float scale = 1;
    Action click;
};
DEFINE_COMPONENT(Holder) {
    FIELDS(body, medals, points, mood_, scale, click);
    OPTIONAL_FIELDS(title, pip);
}

struct Objects : StageTest {
    Objects() { trace.clear(); }
    static std::string Taken() { return std::exchange(trace, {}); }
};

TEST_F(Objects, CallbacksComeInTheOrderOfAFrame) {
    Object& a = Load("<Tracer name='a'><Tracer name='b' active='false'/></Tracer>");
    Object& b = *a.FindChild("b");
    EXPECT_EQ(Taken(), "a.wake a.enable ");
    b.SetActive(true);
    b.Get<Tracer>()->StartRoutine(b.Get<Tracer>()->Tick());
    RunFrames();
    EXPECT_EQ(Taken(), "b.wake b.enable a.start b.start a.update b.update b.tick a.late b.late ");
    a.SetActive(false);
    a.SetActive(true);
    a.Get<Tracer>()->SetEnabled(false);
    EXPECT_EQ(Taken(), "a.disable b.disable a.enable b.enable a.disable ");
    const Weak<Object> weak = b;
    a.Destroy();
    a.Destroy();
    RunFrames();
    EXPECT_EQ(Taken(), "b.update b.late b.disable a.destroy b.destroy ");
    EXPECT_FALSE(weak);
}

TEST_F(Objects, RunningCodeOutlivesTheDestructionOfEverythingAndAnExceptionSparesTheOthers) {
    const util::CapturedLog log;
    Object& a = Load("<Tracer name='a'><Tracer name='b'/><Tracer name='c'/></Tracer>");
    a.Get<Tracer>()->onUpdate = [] { Weak<Object>()->SetActive(true); };
    a.FindChild("b")->Get<Tracer>()->onUpdate = [this] { stage.DestroyEverything(); };
    trace.clear();
    RunFrames();
    EXPECT_THAT(Taken(), testing::EndsWith("a.disable b.disable c.disable a.destroy b.destroy c.destroy b.update "));
    EXPECT_EQ(log.CountOf("Exception in Tracer of Test:a"), 1);
}

TEST_F(Objects, ASceneWakesInTheNextFrameAndAMissingOneIsRefused) {
    stage.GetDocuments().Library().Add("scenes/menus/Home.xml", "<document><Tracer name='a'/></document>");
    const auto load = stage.LoadScene("Home");
    EXPECT_TRUE(VistaHelpers::GetAllComponents<Tracer>().empty());
    RunFrames();
    EXPECT_EQ(load.Result()->FindObject("a")->Path(), "Home:a");
    EXPECT_EQ(Taken(), "a.wake a.enable a.start a.late ");
    EXPECT_THROW(stage.LoadScene("Away").Result(), xml::DocumentError);
}

TEST_F(Objects, WhoLooksInTheWrongPlaceIsToldTheRightOne) {
    Object& line =
        *Load("<Object name='list'><Holder body='line/one'/><Object name='line'><Tracer name='one'/></Object></Object>")
             .FindChild("line");
    EXPECT_EQ(line.Require<Tracer>("one").GetObject().name, "one");
    const auto complaint = [](auto search) {
        try {
            search();
        } catch (const std::logic_error& error) { return std::string(error.what()); }
        return std::string();
    };
    EXPECT_THAT(complaint([&] { line.Require<Tracer>(); }),
                testing::EndsWith("has no Tracer itself: write FindBelow<Tracer>()"));
    EXPECT_THAT(complaint([&] { line.Require<Tracer>("won"); }),
                testing::EndsWith("has no child 'won': there are 'one'"));
    EXPECT_THAT(complaint([&] { line.Require<Holder>(); }), testing::EndsWith("has no Holder"));
}

TEST_F(Objects, ReferencesBindByNameAndACloneKeepsItsOwn) {
    Object& root = Load(R"(
        <template name="Card"><Object><Tracer name="body"/><Object name="title"/><slot/></Object></template>
        <Object><Object name="shared"/>
          <Holder name="holder" mood="cross" points="1 2, 3 4" title="card/title">
            <field.medals points="5" icon="shared"/><field.medals icon="card"/>
            <Card name="card"><Tracer name="body" tag="mine"/><Object name="pip"/><Object name="pip"/></Card>
        </Holder></Object>)");
    Object& copy = root.FindChild("holder")->Instantiate("copy", root);
    const Holder& holder = copy.Require<Holder>();
    EXPECT_EQ(holder.body->GetObject().tag, "mine");
    EXPECT_EQ(holder.title->Path(), "Test:Object/copy/card/title");
    ASSERT_EQ(holder.pip.size(), 2u);
    EXPECT_TRUE(holder.pip[1]->IsWithin(copy));
    EXPECT_EQ(holder.medals[0].icon, root.FindChild("shared"));
    EXPECT_EQ(holder.medals[1].icon, copy.FindChild("card"));
    EXPECT_EQ(holder.medals[0].points + holder.medals[1].points, 6);
    EXPECT_EQ(holder.mood_, Mood::cross);
    EXPECT_THAT(holder.points, ElementsAre(Vector2{1, 2}, Vector2{3, 4}));
}

TEST_F(Objects, AUserOfATemplateFindsItsPartsAndMayReplaceItsComponents) {
    const std::string sheet =
        "<template name='Sheet'><Object><with.Tracer/><Object name='body'><Tracer name='text'/></Object></Object></template>";
    Object& root = Load(sheet + "<Holder><Sheet name='one'><with.Tracer/></Sheet></Holder>");
    EXPECT_EQ(root.Require<Holder>().body->GetObject().Path(), "Test:Holder/one/body/text");
    EXPECT_EQ(root.FindChild("one")->Components().size(), 1u);
    try {
        Load(sheet + "<Holder><Sheet name='one'/><Sheet name='two'/></Holder>");
        FAIL();
    } catch (const xml::DocumentError& error) {
        EXPECT_THAT(error.what(), testing::EndsWith(R"(: write "one/body" or "two/body")"));
    }
}

TEST_F(Objects, AnActionGoesToTheNearestAboveElseToTheOnlyOne) {
    Object& root =
        Load(R"x(<Object><Holder click="Tracer.Note(far); Tracer.Count"><Tracer name="body"/></Holder></Object>)x");
    Object& holder = *root.FindChild("Holder");
    trace.clear();
    holder.Get<Holder>()->click.Invoke(holder, "3");
    EXPECT_EQ(Taken(), "body.far body.3 ");
    Object::Create("second").Add<Tracer>();
    EXPECT_THROW(holder.Get<Holder>()->click.Invoke(holder, "3"), std::logic_error);
    root.Add<Tracer>();
    trace.clear();
    holder.Get<Holder>()->click.Invoke(holder, "4");
    EXPECT_EQ(Taken(), "Object.far Object.4 ");
}

TEST_F(Objects, ADocumentsFaultsComeAllAtOnce) {
    try {
        Load(R"x(<Holder styel="x" mood="glad" scale="2" click="Tracer.Count(many)">
                 <Lable/><Object box="w10 l1 r1"/>
                 <Holder><Tracer name="body"/><Tracer name="body"/><Object name="x" click="1"/></Holder></Holder>
                 <Holder body="x" points="460x560"/>)x");
        FAIL();
    } catch (const xml::DocumentError& error) {
        EXPECT_STREQ(error.what(), R"x(test.xml:2: there is no class or template 'Lable'
test.xml:2: box: 'w10 l1 r1' is not a box such as 'l20 r50% b0 h100'
test.xml:3: Object has no field 'click'
test.xml:1: Holder has no field 'styel'
test.xml:1: Holder.mood: 'glad' is not one of calm, cross
test.xml:1: 'scale' may mean the object or its Holder: write <Object><with.Holder/></Object>
test.xml:1: Holder.click: 'Tracer.Count(many)' is not a whole number
test.xml:1: Holder looks below itself for 'body', which is not the name of one object alone: test.xml:3 has it, and test.xml:3
test.xml:3: Holder looks below itself for 'body', which is not the name of one object alone: test.xml:3 has it, and test.xml:3
test.xml:4: Holder.body: 'x' is not the name of an object that is or has a Tracer
test.xml:4: Holder.points: '460x560' is not a number: write '460 560')x");
    }
    EXPECT_EQ(Taken(), "");
    EXPECT_EQ(stage.FindScene("Test"), nullptr);
}

TEST_F(Objects, BoxesPlaceRectanglesInTheirParent) {
    const std::pair<const char*, Rect> cases[] = {
        {"", {0, 0, 1000, 500}},
        {"l10 r20 t30 b40", {10, 40, 970, 430}},
        {"w100 h50 y10", {450, 235, 100, 50}},
        {"r10 w100 t20 h50 p0,1", {890, 430, 100, 50}},
        {"l50%+5 b20% h10", {505, 100, 495, 10}},
    };
    for (const auto& [box, rect] : cases) {
        Object& root = Load(std::string("<Object box='l0 b0 w10 h10'><Object box='") + box + "'/></Object>");
        root.SetOffsets({0, 0}, {1000, 500});
        EXPECT_EQ(root.Children()[0]->WorldRect(), rect) << box;
    }
}

TEST_F(Objects, ChangingParentKeepsTheLocalOrTheWorldsValues) {
    Object& parent = Load("<Object position='10 0 0' rotation='0 90 0' scale='2'/>");
    Object& child = Object::Create("child");
    child.SetLocalPosition({0, 0, 1});
    child.SetParent(&parent);
    EXPECT_LT(child.WorldPosition().Distance({12, 0, 0}), 1e-4);
    child.SetLocalRotation(Rotation::Euler(30, 10, 20));
    child.SetParent(nullptr, Object::Keep::world);
    EXPECT_LT(child.LocalPosition().Distance({12, 0, 0}), 1e-4);
    EXPECT_LT(child.LocalRotation().EulerAngles().Distance({30, 100, 20}), 1e-3);
    EXPECT_EQ(child.LocalScale().x, 2);
}

}  // namespace
}  // namespace engine

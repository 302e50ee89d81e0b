#include <gmock/gmock.h>

#include "engine/TestStage.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Groups.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutUtil.h"

namespace engine {
namespace {

using namespace VistaHelpers;
using testing::ElementsAre;

struct Searches : StageTest {
    Object& root = Load(R"(<Object name="root">
        <Object name="branch" position="1 2 0"><Image name="twin" position="10 20 0"/><Object name="leaf"/></Object>
        <Object name="asleep" active="false"><with.Image/><Object name="dreamer"/></Object>
        <Image name="twin"/></Object>)");
    Object& At(std::string_view path) const { return *root.FindChild(path); }
};

TEST_F(Searches, ByNameGoDepthFirstOrChildrenFirst) {
    EXPECT_EQ(FindObject(root, "twin"), &At("branch/twin"));
    EXPECT_EQ(FindDeepChild(root, "twin"), &At("twin"));
    EXPECT_EQ(FindObject(root, "root"), &root);
    EXPECT_EQ(FindDeepChild(root, "root"), nullptr);
    for (const auto find : {FindObject, FindDeepChild}) EXPECT_EQ(find(root, "dreamer"), &At("asleep/dreamer"));
    EXPECT_EQ(GetUIPosition(At("branch/twin")), (Vector2{11, 22}));
}

TEST_F(Searches, ByClassOrLayerPassOverWhatIsInactive) {
    EXPECT_EQ(GetComponentInDirectChildren<Image>(root), At("twin").Get<Image>());
    EXPECT_EQ(GetAllComponents<Image>().size(), 2u);
    EXPECT_EQ(GetAllComponents<Image>("Test", Reach::all).size(), 3u);
    EXPECT_TRUE(GetAllComponents<Image>("Elsewhere").empty());
    stage.CreateScene("HeldBack");
    EXPECT_THAT(GetAllRootObjects(), ElementsAre(&root));

    At("twin").Get<Image>()->SetEnabled(false);
    EXPECT_EQ(GetEnabledComponent<Image>(At("twin")), nullptr);
    const Image& second = At("twin").Add<Image>();
    EXPECT_EQ(GetEnabledComponent<Image>(At("twin")), &second);

    SetLayerRecursively(root, "Props");
    At("branch").layer = "Towers";
    At("asleep").SetActive(true);
    std::vector<std::string> names;
    ForEachChildInLayer(root, "Props", [&](Object& object) { names.emplace_back(object.name); });
    EXPECT_THAT(names, ElementsAre("root", "twin", "leaf", "twin"));
}

using Locking = StageTest;

TEST_F(Locking, AGridKeepsItsPlacesWhenAChildIsHidden) {
    const std::tuple<const char*, Vector2, Vector2> cases[] = {
        {"columns='2'", {1000, 3 * 50 + 2 * 20}, {50, -165}},                         // the fifth begins the third row
        {"rows='2' justify='start'", {3 * 100 + (1 + 3 + 2) * 10, 900}, {270, -25}},  // or the third column
    };
    for (const auto& [shape, size, lastPlace] : cases) {
        Object& list = *Load(std::string("<Canvas><Grid cell='100 50' gap='10 20' box='w1000 h900' ") + shape +
                             "><repeat i='1 2 3 4 5'><Object/></repeat></Grid></Canvas>")
                            .Children()[0];
        LayoutUtil::LockLayout(list.Require<Grid>(), 1);
        list.Children()[0]->SetActive(false);
        RunFrames();
        EXPECT_EQ(list.Size(), size) << shape;
        EXPECT_EQ(list.Children()[4]->AnchoredPosition(), lastPlace) << shape;
    }
}

}  // namespace
}  // namespace engine

/*
 * Pins down how nodes, written as a points list or as child objects, become the points of a line
 * and what units are told along it. The cases load a small document and ask its PointSource for
 * the outline with GetPoints, the track with GetPointInfo or the nodes with NodePositions. A
 * written pair is x and z, with y left at 0.
 */
#include "maps/PointSources.h"

#include "maps/Paths.h"
#include "maps/TestMap.h"

namespace maps {
namespace {

struct PointSourcesTest : MapTest {
    PointSource& Line(const std::string& text) { return Load(text).Require<PointSource>(); }
};

TEST_F(PointSourcesTest, GivesSoManyPoints) {
    // Closing repeats the first point in the outline only, hence 4 and 3. A Bezier piece has 4
    // nodes and gives 60 points; 7 nodes make two pieces that share one. A curve gives one point
    // per unit of length unless told otherwise, so 100 + 150 makes 250, and 0.9 makes none. Nested
    // lines add up: 1 + 60 + 50 = 111.
    const struct {
        const char* line;
        std::size_t ofOutline, ofTrack;
    } cases[] = {
        {"<PolyLineNodes points='0,0 9,0 9,9' close='true'/>", 4, 3},
        {"<BezierLineNodes points='0,0 1,0 2,0 3,0'/>", 60, 60},
        {"<BezierLineNodes points='0,0 1,0 2,0 3,0 4,0 5,0 6,0'/>", 120, 120},
        {"<CurvedLineNodes points='0,0 100,0 100,150'/>", 250, 250},
        {"<CurvedLineNodes points='0,0 100,0' samplesPer100Units='7'/>", 7, 7},
        {"<CurvedLineNodes points='0,0 0.9,0'/>", 0, 0},
        {"<CurvedLineNodes points='4,4'/>", 1, 1},
        {"<PolyLineNodes><Object/><BezierLineNodes points='0,0 1,0 2,0 3,0'/><CurvedLineNodes points='0,0 50,0'/>"
         "</PolyLineNodes>",
         111, 111},
    };
    for (const auto& [line, ofOutline, ofTrack] : cases) {
        EXPECT_EQ(Line(line).GetPoints()->size(), ofOutline) << line;
        EXPECT_EQ(Line(line).GetPointInfo()->size(), ofTrack) << line;
    }
    // Five nodes are one too many for a single piece and too few for two, which take 4 and 7.
    EXPECT_THROW(Line("<BezierLineNodes points='0,0 1,0 2,0 3,0 4,0'/>").GetPoints(), MapError);
    EXPECT_THROW(Line("<PolyLineNodes points='0,0 1,0'><with.Stretch to='2'/></PolyLineNodes>").GetPoints(), MapError);
    EXPECT_TRUE(Line("<PolyLineNodes name='Bare'/>").GetPoints()->empty());
    EXPECT_EQ(log.CountOf("Name:Bare Num Children: 0 PointReferenceCount: 0 BezierLineNodeCount: 0"), 1);
}

TEST_F(PointSourcesTest, ACurveNeverGivesWhatIsNoNumber) {
    // A length of 1.5 leaves one sample, for which dividing by the count less one would mean
    // dividing by zero.
    EXPECT_THAT(*Line("<CurvedLineNodes points='2,3 3.5,3'/>").GetPoints(), ElementsAre(Vector3(2, 0, 3)));
    // Doubled nodes make stretches of no length. The 50 samples must still lie evenly from 0 to
    // 50, which is 50 / 49 apart.
    const PointSource::Points points = *Line("<CurvedLineNodes points='0,0 0,0 25,0 25,0 50,0'/>").GetPoints();
    ASSERT_EQ(points.size(), 50u);
    for (int i = 0; i < 50; ++i) EXPECT_LT(points[i].Distance({i * 50.0f / 49, 0, 0}), 0.001f) << i;
}

TEST_F(PointSourcesTest, WhatHoldsAtNodesIsBlendedBetweenThem) {
    const std::string first = "<PathPointInfo id='a' quorbsInvulnerable='true' rozusInvulnerable='true'/>";
    const std::string last = "<PathPointInfo position='100 8 0' quorbScale='3' quorbsInvulnerable='true'/>";

    const PointInfo ofCurve =
        Line("<CurvedLineNodes samplesPer100Units='5'>" + first + last + "</CurvedLineNodes>").GetPointInfo()->at(1);
    // Sample 1 of 5 lies a quarter of the way along: x = 25, y = 8 / 4 = 2 and scale = 1 + 2 / 4 =
    // 1.5. Shelter holds only where both nodes give it, so it stays for quorbs and ends for rozus.
    EXPECT_EQ(ofCurve, (PointInfo{"a", {25, 2, 0}, 0, 0, 1.5f, 1, true, false}));

    const PointSource::Infos bezier =
        *Line("<BezierLineNodes>" + first + "<Object/><Object/>" + last + "</BezierLineNodes>").GetPointInfo();
    EXPECT_TRUE(bezier[0].id == "a" && bezier[0].rozusInvulnerable);
    EXPECT_TRUE(!bezier[1].id && !bezier[1].rozusInvulnerable && bezier[1].quorbsInvulnerable);
    EXPECT_FLOAT_EQ(bezier[1].quorbScale, 1 + 2.0f / 59);
}

TEST_F(PointSourcesTest, ANodeMayStandInForAnotherObject) {
    const PointSource::Infos infos = *Line(R"(
        <PolyLineNodes>
          <PointReference point="Far"><with.PathPointInfo id="mine"/></PointReference>
          <PointReference position="1 0 0"/>
        </PolyLineNodes>
        <PathPointInfo name="Far" id="theirs" position="7 0 0"/>)")
                                          .GetPointInfo();
    // The first reference takes its place from Far but keeps the id of its own PathPointInfo; the
    // second names no object and uses its own position.
    EXPECT_TRUE(infos[0].id == "mine" && infos[0].point.x == 7 && infos[1].point.x == 1);
}

TEST_F(PointSourcesTest, ARoadsOutlineKeepsItsWidthRoundACorner) {
    const Object& road = Load("<PolyLineNodes points='0,0 20,0 20,30'><RoadOutline width='4'/></PolyLineNodes>");
    // Half the width, 2, goes to either side, and both ends reach 2 further. At the corner 20,0
    // the sides meet at 18,2 and 22,-2, which keeps both legs 4 wide.
    EXPECT_THAT(*road.Children()[0]->Require<PointSource>().GetPoints(),
                ElementsAre(Vector3(-2, 0, 2), Vector3(18, 0, 2), Vector3(18, 0, 32), Vector3(22, 0, 32),
                            Vector3(22, 0, -2), Vector3(-2, 0, -2)));
}

TEST_F(PointSourcesTest, APathCanBeTurnedRound) {
    Object& path = Load(R"(
        <Path><with.PolyLineNodes/>
          <Object position="1 0 0"/>
          <CurvedLineNodes position="0 0 5"><Object position="2 0 0"/><Object position="3 0 0"/></CurvedLineNodes>
        </Path>)");
    path.Require<Path>().ReverseAllPoints();
    // Positions trade places across the nesting while the objects keep theirs: the single node
    // takes the last position, and the curve gets the other two in reverse.
    EXPECT_EQ(path.Children()[0]->WorldPosition(), Vector3(3, 0, 5));
    EXPECT_THAT(path.Children()[1]->Require<PointSource>().NodePositions(),
                ElementsAre(Vector3(2, 0, 5), Vector3(1, 0, 0)));

    Object& written = Load("<Path><with.PolyLineNodes points='1,2 3,4'/></Path>");
    written.Require<Path>().ReverseAllPoints();
    EXPECT_THAT(written.Require<PointSource>().NodePositions(), ElementsAre(Vector3(3, 0, 4), Vector3(1, 0, 2)));
}

}  // namespace
}  // namespace maps

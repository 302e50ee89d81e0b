#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "simulation/attacks/Attacks.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Units stand still on a track along y = 0; a distance of 100 is at x = 0.
class UnitSearch : public testing::Test {
protected:
    std::vector<const Quorb*> Found(const TargetQuery& query, int count = 9) {
        match.Run(2);
        std::vector<const Quorb*> found;
        match.sim.quorbManager->GetTargets(query, count, [&](Quorb& unit) {
            found.push_back(&unit);
            return false;
        });
        return found;
    }

    SmallMatch match{[](SmallMatch&) {}};
};

// The best of the whole track comes first, and again in its place.
TEST_F(UnitSearch, GoesByThePriority) {
    EXPECT_EQ(match.sim.quorbManager->GetTarget({.range = 50, .targetType = TargetType::first}), nullptr);
    const Quorb* const back = &match.Put(*Standing("Weak", 1), 70);
    const Quorb* const middle = &match.Put(*Standing("Strong", 5), 95);
    const Quorb* const front = &match.Put(*Standing("Weak", 1), 120);
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::first}), ElementsAre(front, front, middle, back));
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::last}), ElementsAre(back, back, middle, front));
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::strong}), ElementsAre(middle, back, middle, front));
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::close}), ElementsAre(middle, front, back));
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::close}, 1), ElementsAre(middle));
    EXPECT_THAT(Found({.range = 50, .targetType = TargetType::close}, 0), IsEmpty());
    EXPECT_EQ(match.sim.quorbManager->GetQuorbByID(middle->Id), middle);
}

TEST_F(UnitSearch, ReachesFurtherForTheCirclesOfLargeUnits) {
    match.Put(*Standing("Small", 1), 130);
    const Ref<QuorbModel> type = Standing("Large", 9);
    type->isRozu = true;
    Quorb& large = match.Put(*type, 130);
    large.additionalCollisions.Add({{0, 0, 0}, 15, {0, 0, 0}});
    EXPECT_THAT(Found({.range = 20, .targetType = TargetType::close}), ElementsAre(&large));
    EXPECT_THAT(Found({.range = 10, .targetType = TargetType::close}), IsEmpty());
    EXPECT_THAT(Found({.range = 20, .targetType = TargetType::close, .cantTargetRozu = true}), IsEmpty());
}

TEST_F(UnitSearch, SeesAHiddenUnitThatIsOffItsTrack) {
    match.Put(*Standing("Far", 1), 10);
    const Ref<QuorbModel> type = Standing("Hidden", 1);
    type->isCamo = true;
    Quorb& hidden = match.Put(*type, 100);
    const TargetQuery blind{.range = 20, .targetType = TargetType::close, .cantTargetCamo = true};
    EXPECT_THAT(Found(blind), IsEmpty());
    ++hidden.offTrackCount;
    EXPECT_THAT(Found(blind), ElementsAre(&hidden));
}

}  // namespace
}  // namespace simulation

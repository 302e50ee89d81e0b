/*
 * Checks which target modes a tower offers for the suppliers in its attack, and how targeting and
 * attack behaviors are copied and compared. Offered builds a throwaway tower around the suppliers
 * and turns its modes into one string, so order, duplicates and flags are checked together. The
 * later tests alter a copy after cloning and compare again, which shows whether a field goes by
 * identity or by content.
 */
#include "models/FieldRules.h"
#include "models/attacks/AirUnitPatternModels.h"
#include "models/attacks/AttackBehaviorModels.h"
#include "models/attacks/TargetPositionModels.h"
#include "models/display/DisplayModels.h"

namespace models {
namespace {

// Works for any model type with these two flags. Both are set inside the fill function, so they
// are in place before Make returns.
template <class T>
Ref<T> Selectable(bool isOnSubTower = false) {
    return Make<T>("", [&](T& m) {
        m.isSelectable = true;
        m.isOnSubTower = isOnSubTower;
    });
}

// Writes each mode as its id, then "*" if it is actionable, "!" if its action runs on creation,
// and a space. A mode with both marks reads "TargetSelectedPoint*! ".
std::string Offered(std::initializer_list<Ref<Model>> suppliers, bool isSubTower = false) {
    const Ref<TowerModel> tower = Make<TowerModel>("T", [&](TowerModel& m) {
        m.isSubTower = isSubTower;
        m.behaviors = {Make<AttackModel>("a", [&](AttackModel& a) { a.behaviors = Array<Model>(suppliers); })};
    });
    std::string names;
    for (const TargetType& type : tower->TargetTypes()) {
        names += std::string(type.id.View()) + (type.isActionable ? "*" : "") + (type.actionOnCreate ? "!" : "") + " ";
    }
    return names;
}

TEST(Targeting, TowersOfferTheirSelectableModesOnce) {
    // Four different suppliers all stand for "First", which must appear once. The TargetLastModel
    // isn't marked as selectable and is left out.
    EXPECT_EQ(Offered({Selectable<TargetFirstModel>(), Selectable<TargetFirstAirUnitModel>(),
                       Selectable<FighterPilotPatternFirstModel>(),
                       Selectable<PathMovementFromScreenCenterPatternModel>(), Make<TargetLastModel>("")}),
              "First ");
    // The modes come in the order of their suppliers, and the marks differ from mode to mode:
    // Pursuit has none.
    EXPECT_EQ(Offered({Selectable<TargetSelectedPointModel>(), Selectable<TargetStaggeredShotsModel>(),
                       Selectable<LockInPlaceSettingModel>(), Selectable<PatrolPointsSettingModel>(),
                       Selectable<CustomMovementPatternModel>(), Selectable<PursuitSettingModel>()}),
              "TargetSelectedPoint*! Staggered* LockInPlace* PatrolPoints* CustomPath* Pursuit ");
    // A supplier meant for sub-towers is skipped on an ordinary tower. On a sub-tower it is
    // offered beside the others, so the flag doesn't hold back those without it.
    EXPECT_EQ(Offered({Selectable<TargetCloseModel>(true), Selectable<TargetLastModel>()}), "Last ");
    EXPECT_EQ(Offered({Selectable<TargetCloseModel>(true), Selectable<TargetLastModel>()}, true), "Close Last ");

    const Ref<TargetIndependantModel> independent = Selectable<TargetIndependantModel>();
    // The inner provider is selectable too, but the tower must list the outer model alone and not
    // "Strong".
    independent->targetProvider = Selectable<TargetStrongModel>();
    EXPECT_EQ(Offered({Make<RandomPositionBasicModel>(""), Make<UsePresetTargetModel>(""), independent}),
              "TargetIndependant ");
}

TEST(Targeting, FiguresAreNamedByTheirOrientation) {
    const Ref<FigureEightPatternModel> figure = Make<FigureEightPatternModel>("");
    EXPECT_EQ(figure->GetName(), "FigureInfinite");
    // Changed after the first GetName, so the name has to follow the current value and can't be
    // fixed while the model is built.
    figure->rotated = true;
    EXPECT_EQ(figure->GetName(), "FigureEight");
}

TEST(Targeting, CopiesAndComparisons) {
    // The rules are set field by field, so two fields of one class may differ, as tag and
    // findStrongest of TargetTagModel do. A changed rule needs its row changed here.
    ExpectFieldRules({
        {"TargetTagModel", "tag", true, false},
        {"TargetTagModel", "findStrongest", true, true},
        {"FarTargetTrackModel", "radius", true, true},
        {"RandomPositionBasicModel", "isOnSubTower", true, false},
        {"RandomPositionModel", "targetRadiusSquared", false, false},
        {"TargetStaggeredShotsModel", "filterTower", true, false},
        {"TargetStaggeredShotsModel", "display", false, true},
        {"TargetStaggeredShotsModel", "scale", false, true},
        {"UsePresetTargetModel", "isOnSubTower", true, true},
        {"PatrolPointsSettingModel", "pointSwitchDistanceSquared", false, false},
        {"RotateToTargetModel", "additionalRotation", true, false},
        {"RotateToTargetAirUnitModel", "additionalRotation", false, false},
        {"RotateToTargetAirUnitModel", "rotateOnlyOnThrow", false, true},
        {"RotateToPointerModel", "rateFrames", false, false},
    });

    const Ref<BrewTargettingModel> brew = Make<BrewTargettingModel>("", [](BrewTargettingModel& m) {
        m.towerIgnoreList = {"A"};
        m.ignoreMutationsByOrder = {"B"};
    });
    const Ref<BrewTargettingModel> copy = Clone(*brew);
    // The copy gets its own array here, and that alone doesn't make it unequal.
    EXPECT_FALSE(copy->ignoreMutationsByOrder.IsSameAs(brew->ignoreMutationsByOrder));
    EXPECT_TRUE(copy->IsEqual(brew.Get()));
    // This list goes by identity: a new array with the same single entry is enough to make the
    // models differ. They were equal before because the copy shared the list.
    copy->towerIgnoreList = {"A"};
    EXPECT_FALSE(copy->IsEqual(brew.Get()));
}

TEST(AttackBehaviors, ShareTheirEffectsWithCopies) {
    const Ref<CreateEffectWhileAttackingModel> behavior = Make<CreateEffectWhileAttackingModel>(
        "", [](CreateEffectWhileAttackingModel& m) { m.effectModel = Make<EffectModel>("e"); });
    EXPECT_EQ(behavior->childDependants_.Count(), 1);
    const Ref<CreateEffectWhileAttackingModel> copy = Clone(*behavior);
    // The copy's child is the very effect of its source, so a change to that effect shows in both.
    EXPECT_EQ(copy->GetChild<EffectModel>(), behavior->effectModel.Get());
    EXPECT_TRUE(copy->IsEqual(behavior.Get()));
    // Built just like the first effect, but a separate object, and that is enough to make the
    // behaviors unequal.
    copy->effectModel = Make<EffectModel>("e");
    EXPECT_FALSE(copy->IsEqual(behavior.Get()));
}

}  // namespace
}  // namespace models

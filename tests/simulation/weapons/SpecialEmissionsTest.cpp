/*
 * Checks emissions with rules of their own: those that raise units from a store, grapple, hit
 * along a line, take turns between markers, release over time or aim beside the target, and the
 * behaviours that turn shots or change them. With places a tower whose weapon has the emission
 * under test, and Emit then calls that emission directly, so reloading and gates play no part.
 * Both share the tower field, which With sets and Emit reads for owner and weapon. An emission
 * should therefore be used before the next call of With.
 */
#include "simulation/weapons/SpecialEmissions.h"

#include <gmock/gmock.h>

#include "models/attacks/TargetSupplierModels.h"
#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionBehaviorModels.h"
#include "models/filters/FilterModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/weapons/FiringModels.h"
#include "simulation/attacks/SpecialSuppliers.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/units/MovementBehaviors.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

// One track leads into the other: from -100 to 0, and from there to 100.
class SpecialEmissions : public testing::Test {
protected:
    SpecialEmissions() {
        // The junctions name each other, so the tracks are linked in both directions; the
        // necromancer test needs the way back from B to A.
        match.map->paths = {Track("A", {{-100, 0, 0}, {0, 0, 0}}, [](PathModel& p) { p.exitModel = Junction({"B"}); }),
                            Track("B", {{0, 0, 0}, {100, 0, 0}}, [](PathModel& p) { p.entryModel = Junction({"A"}); })};
        match.game->startingHealth = 100;
        match.Begin();
    }
    // A tower that never fires by itself, with this emission.
    template <class Model, class Init>
    Emission& With(Init&& init, const std::vector<Ref<models::Model>>& onAttack = {}) {
        const Ref<WeaponModel> weapon =
            WeaponOf(1, Shot(), [&](WeaponModel& m) { m.emission = Make<Model>("", init); });
        Array<models::Model> behaviors(0);
        for (const Ref<models::Model>& behavior : onAttack) behaviors = AddElementToArray(behaviors, behavior);
        // Each call adds another tower at the same place and leaves the former one in the match. A
        // test that still needs the former has to keep a reference to it, or destroy it before
        // going on.
        tower = &match.Place(
            *TowerWith("Gun", {AttackOf(50, behaviors, [&](AttackModel& m) { m.weapons = {weapon}; })}), {0, 40});
        return *WeaponOn(*tower).emmision;
    }
    using Shots = std::vector<Projectile*>;
    // Releases from the tower's own place unless told otherwise. The shot model is held by value,
    // so it lives at least as long as the call that gets its bare pointer.
    Shots Emit(Emission& emission, const Target& target, Vector3 from = {0, 40, 0}, bool doubleShot = false,
               Ref<ProjectileModel> shot = Shot()) {
        SizedList<Projectile*> shots;
        emission.Emit({.def = shot.Get(),
                       .ejectPoint = from,
                       .target = target,
                       .elapsed = match.sim.time.elapsed,
                       .owner = tower,
                       .weapon = &WeaponOn(*tower),
                       .created = &shots,
                       .doubleShot = doubleShot});
        return Shots(shots.begin(), shots.end());
    }
    // Collects one value from each shot. The element type is taken from an expression that is
    // never run, so an empty list is fine.
    template <class Value>
    static auto Of(const Shots& shots, Value value) {
        std::vector<decltype(value(*shots[0]))> values;
        for (Projectile* shot : shots) values.push_back(value(*shot));
        return values;
    }
    // Halves go to the even neighbour: 52.5 becomes 52, and 42.5 becomes 42.
    static int Degrees(float angle) { return static_cast<int>(RoundHalfToEven(angle)); }
    static int Heading(Projectile& shot) { return Degrees(shot.direction.Rotation()); }

    SmallMatch match;
    Tower* tower = nullptr;
};

// ---- the dead -------------------------------------------------------------------------------------------------------

TEST_F(SpecialEmissions, NecromancersRaiseWhatWasPopped) {
    const struct Case {
        int store, least, most, perSecond, maxPierce;
        int minCount, maxCount;
    } cases[]{
        {50, 2, 4, 20, 10, 2, 4}, {3, 5, 4, 20, 10, 5, 5},  // more than there is, for one each
        {50, 4, 4, 20, 10, 4, 4},                           // pierce (20 - 4) / 4
        {50, 0, 0, 20, 10, 0, 0}, {0, 2, 4, 20, 10, 0, 0},
    };
    const Ref<ProjectileModel> walker = Shot({Make<TravelAlongPathModel>("")});
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        auto& emission =
            static_cast<NecromancerEmission&>(With<NecromancerEmissionModel>([&](NecromancerEmissionModel& m) {
                m.minQuorbsSpawnedPerWave = c.least, m.maxQuorbsSpawnedPerWave = c.most;
                m.maxZurSpawnedPerSecond = c.perSecond, m.maxPiercePerQuorb = c.maxPierce;
                // The 60 that may be stored lies above the largest store in the table, so the
                // limit never cuts a case short.
                m.maxPathRandomRange = 20, m.maxPathOffset = 3, m.maxZurStored = 60;
            }));
        emission.SetZurPopped(c.store);
        // A bare point belongs to no track, so nothing is raised and the store must stay as it
        // was.
        EXPECT_THAT(Emit(emission, Target(Vector3::zero)), IsEmpty());  // nowhere to walk yet
        ASSERT_EQ(emission.ZurPopped(), c.store);

        const Shots raised = Emit(emission, Target(match.PathAt(1).segments[0]), {0, 40, 0}, false, walker);
        const int count = static_cast<int>(raised.size());
        EXPECT_TRUE(count >= c.minCount && count <= c.maxCount) << count;
        // What one release may spend, less one for each unit, is shared out as extra pierce. With
        // a store of 50 and two units that is (20 - 2) / 2 = 9 apiece, with three 17 / 3 = 5. With
        // a store of 3 and five units nothing is spare, so each takes 1.
        const int spare = Min(c.store, c.perSecond) - count;
        const int pierce = count > 0 && spare > 0 ? Min(Max(spare / count, c.least), c.maxPierce) : 1;
        // The 1 is the pierce that the plain shot brings along.
        EXPECT_THAT(Of(raised, [](Projectile& p) { return p.pierce; }), Each(static_cast<float>(1 + pierce)));
        // Each unit costs its extra pierce: four with 4 apiece take 16 of 50 and leave 34. Where
        // the store holds less than the cost, as with 3 for five units, it ends at 0.
        EXPECT_EQ(emission.ZurPopped(), Max(0, c.store - count * pierce));
        // 10 to 29 behind 3.5: all on the first track, whichever came before them.
        for (Projectile* shot : raised) {
            const auto& walk = *shot->entity->GetBehavior<TravelAlongPath>();
            EXPECT_EQ(walk.path, &match.PathAt(0));
            // The first track is 100 long, so 3.5 on the second one is 103.5 from its beginning.
            // Going back 10 to 29 gives 93.5 down to 74.5.
            EXPECT_TRUE(walk.distanceTraveled > 74 && walk.distanceTraveled < 94) << walk.distanceTraveled;
            // The sideways offset is added to the point on the track, so the position alone does
            // not lie on the path.
            EXPECT_EQ(shot->Position(), (walk.path->DistanceToPoint(walk.distanceTraveled) + walk.offsetPosition));
        }
        // Removes the tower before the next case, since its limit and the store are shared through
        // the match.
        match.sim.towerManager->DestroyTower(*tower, -1);
    }
}

TEST_F(SpecialEmissions, NecromancersShareAStoreOfTheMatch) {
    // Without any necromancer there is no store, which -1 tells apart from an empty one.
    EXPECT_EQ(match.sim.GetCurrentNecromancerPoolCount(), -1);
    EXPECT_EQ(match.sim.GetCurrentNecromancerPoolCountMax(), -1);
    const auto storing = [](int max) { return [=](NecromancerEmissionModel& m) { m.maxZurStored = max; }; };
    auto& small = static_cast<NecromancerEmission&>(With<NecromancerEmissionModel>(storing(10)));
    // With is about to point the field at another tower, and this one is still needed below.
    Tower& first = *tower;
    auto& large = static_cast<NecromancerEmission&>(With<NecromancerEmissionModel>(storing(100)));
    large.AddZurPopped(70);
    EXPECT_EQ(match.sim.GetCurrentNecromancerPoolCount(), 70);
    // The pool reports the limit of 10 although 70 are in it: the large tower added them under its
    // own limit of 100.
    EXPECT_EQ(match.sim.GetCurrentNecromancerPoolCountMax(), 10);
    small.AddZurPopped(1);
    // Adding through the small tower cuts the shared store from 71 to its limit of 10, and the
    // large one sees that as well.
    EXPECT_EQ(large.ZurPopped(), 10);
    // The end of a round empties the store.
    match.sim.map->spawner->OnRoundEnd.Raise();
    EXPECT_EQ(large.ZurPopped(), 0);

    large.AddZurPopped(-5);
    // Taking away more than there is stops at 0.
    EXPECT_EQ(large.ZurPopped(), 0);
    large.AddZurPopped(5);
    match.sim.towerManager->DestroyTower(first, -1);
    // The store lives on while one necromancer is left and is emptied with the last of them.
    EXPECT_EQ(match.sim.zurPopped, 5);
    match.sim.towerManager->DestroyTower(*tower, -1);
    EXPECT_EQ(match.sim.zurPopped, 0);
}

TEST_F(SpecialEmissions, NecromancersWaitForSomethingToRaise) {
    tower = &match.Place(*Shooting(WeaponOf(1, Shot(),
                                            [](WeaponModel& m) {
                                                m.emission = Make<NecromancerEmissionModel>(
                                                    "", [](NecromancerEmissionModel& e) { e.maxZurStored = 9; });
                                                m.behaviors = {Make<NecroEmissionFilterModel>("")};
                                                // No round is running here, so without this the
                                                // weapon would stay silent whatever its filter said.
                                                m.fireBetweenRounds = true;
                                            })),
                         {0, 40});
    match.Run(5);
    // The store is empty, so the weapon has not fired once in five ticks and still holds its
    // starting value.
    EXPECT_EQ(WeaponOn(*tower).lastEmission, Weapon::kReadyAtOnce);
    match.sim.zurPopped = 1;
    match.Run();
    EXPECT_EQ(WeaponOn(*tower).lastEmission, match.sim.time.elapsed);
}

TEST_F(SpecialEmissions, ThePrinceOfDarknessCallsStrongerOnesWhileTheStoreIsFull) {
    // This weapon is there for its limit of 100, against which the prince measures the store. It
    // stands second in the list, since the test takes the first weapon to be the prince's.
    const Ref<WeaponModel> necromancer = WeaponOf(1, Shot(), [](WeaponModel& m) {
        m.emission = Make<NecromancerEmissionModel>("", [](NecromancerEmissionModel& e) { e.maxZurStored = 100; });
    });
    const Ref<WeaponModel> prince = WeaponOf(1, Shot(), [](WeaponModel& m) {
        m.emission = Make<PrinceOfDarknessEmissionModel>("", [](PrinceOfDarknessEmissionModel& e) {
            e.alternateProjectile = Shot({}, 9);
            e.maxPathRandomRange = 2;
        });
    });
    tower = &match.Place(*TowerWith("Prince", {AttackOf(50, Array<Model>(0),
                                                        [&](AttackModel& m) { m.weapons = {prince, necromancer}; })}),
                         {0, 40});
    // The change lies between 69 and 70 of 100: from 70 on the alternate shot with pierce 9 comes,
    // below it the ordinary one with pierce 1, and with nothing stored none at all.
    for (const auto& [store, pierces] : {std::pair<int, std::vector<float>>{70, {9}}, {69, {1}}, {0, {}}}) {
        match.sim.zurPopped = store;
        const Shots shots = Emit(*WeaponOn(*tower).emmision, Target(match.PathAt(0).segments[5]));
        EXPECT_EQ(Of(shots, [](Projectile& p) { return p.pierce; }), pierces);
        // Unlike the necromancer, the prince spends nothing.
        EXPECT_EQ(match.sim.zurPopped, store);
    }
}

TEST_F(SpecialEmissions, GrapplesGoAsFarAsTheyReach) {
    Emission& emission = With<GrappleEmissionModel>([](GrappleEmissionModel& m) { m.numGrapples = 3; },
                                                    {Make<TargetGrapplableModel>("")});
    const Ref<QuorbModel> vizi = Unit("Vizi", [](QuorbModel& m) {
        m.tags = {"Vizi"};
        m.behaviors = Array<Model>(0);
    });
    const Ref<QuorbModel> plain = Unit("Zin", [](QuorbModel& m) { m.behaviors = Array<Model>(0); });
    Quorb *first = &match.Put(*vizi, 10), *second = &match.Put(*plain, 20), *third = &match.Put(*vizi, 30);
    auto& found = AttackOn(*tower).entity->GetBehavior<TargetGrapplable>()->quorbTargets;
    // Fills the supplier's list by hand. Its order decides who gets a grapple first.
    for (Quorb* unit : {first, second, third}) found.Add(unit);
    // Three grapples do not reach everyone: the first unit has two slots, the second takes what is
    // left, and nothing remains for the third, although it is the one aimed at.
    EXPECT_THAT(Of(Emit(emission, Target(third)), [](Projectile& p) { return p.GetTarget().quorb.Get(); }),
                ElementsAre(first, second));
    // The unit's model has no behaviours, so the slots were given to it during play.
    EXPECT_EQ(third->entity->GetBehavior<GrappleSlot>()->Definition().slotCount, 2);
    EXPECT_THAT(Emit(emission, Target(Vector3::zero)), IsEmpty());
}

// ---- behaviours -----------------------------------------------------------------------------------------------------

template <class T>
Ref<EmissionBehaviorModel> Turning(float offset) {
    return Make<T>("", [=](T& m) {
        // Sets the offset where the model has such a field, converted to the field's own type.
        // Models without one pass through unchanged, so a single helper serves them all.
        if constexpr (requires { m.offsetRotation; })
            m.offsetRotation = static_cast<decltype(m.offsetRotation)>(offset);
    });
}

// The tower faces 90 and shows its gun at 30. The unit is right above the place where the shot leaves.
TEST_F(SpecialEmissions, BehavioursTurnShots) {
    Quorb& red = match.Put(*Unit("Red"), 49, 1);
    match.Run();
    const Target nothing, unit(&red);
    const struct Case {
        std::vector<Ref<EmissionBehaviorModel>> behaviors;
        const Target& target;
        int expected;
    } cases[]{
        {{}, nothing, 30},
        {{Turning<EmissionRotationOffsetModel>(15)}, nothing, 105},
        {{Turning<EmissionArcRotationOffTowerDirectionModel>(15)}, nothing, 105},
        {{Turning<EmissionArcRotationOffDisplayDirectionModel>(5)}, nothing, 35},
        {{Turning<EmissionRotationOffDisplayModel>(5)}, nothing, 35},
        {{Turning<EmissionRotationOffDisplayOnEmitModel>(5)}, nothing, 35},
        {{Turning<EmissionRotationOffAlternateDisplayModel>(5)}, nothing, 35},
        {{Turning<EmissionRotationOffTowerDirectionModel>(0), Turning<EmissionArcRotationOffDisplayDirectionModel>(0)},
         nothing,
         90},
        {{Turning<EmissionRotationOffQuorbDirectionModel>(0)}, nothing, 90},
        {{Turning<EmissionRotationOffQuorbDirectionModel>(0)}, unit, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        Emission& emission = With<SingleEmissionModel>(
            [&](SingleEmissionModel& m) {
                for (const auto& behavior : c.behaviors) m.behaviors = AddElementToArray(m.behaviors, behavior);
            },
            {Make<DisplayModel>("", [](DisplayModel& m) { m.display = "Gun"; })});
        // Both rotations have to be set after With, which has just placed a new tower. They differ
        // so that the result shows which of the two was used.
        tower->SetRotation(90);
        AttackOn(*tower).entity->GetTransformBehavior()->rotation = 30;
        // Leaves 30 below the unit, so the way to it is exactly 0 wherever the unit stands on its
        // track.
        const Shots shots = Emit(emission, c.target, red.Position() - Vector3{0, 30, 0});
        EXPECT_EQ(Heading(*shots[0]), c.expected);
        EXPECT_EQ(Degrees(shots[0]->EjectRotation), c.expected);
        EXPECT_EQ(Degrees(shots[0]->Rotation()), c.expected);
    }
}

TEST_F(SpecialEmissions, ShotsFanOutAroundTheShotThatReleasesThem) {
    Projectile& shot = match.Fire(*Shot(), {0, 0, 0}, Emission::Heading(10));
    const auto arc = Make<ArcEmissionModel>("", [](ArcEmissionModel& m) {
        m.Count = 3;
        m.behaviors = {Make<EmissionRotationOffProjectileDirectionModel>(
            "", [](auto& fan) { fan.alwaysCentre = true, fan.angleInBetween = 20; })};
    });
    // Put on the shot's own entity, the emission finds the direction to fan around there; the
    // request names neither owner nor weapon.
    auto& emission = static_cast<Emission&>(*shot.entity->AddBehaviorFromModel(*arc));
    SizedList<Projectile*> shots;
    emission.Emit({.def = Shot().Get(), .created = &shots});
    // Three shots with 20 between them, centred on the heading of 10. The arc's own angle is not
    // set and not needed.
    EXPECT_THAT(Of(Shots(shots.begin(), shots.end()), Heading), ElementsAre(-10, 10, 30));
}

// Shots of another kind stay what they are.
TEST_F(SpecialEmissions, ShotsAtHiddenUnitsSeeHiddenUnits) {
    Emission& emission = With<SingleEmissionModel>(
        [](SingleEmissionModel& m) { m.behaviors = {Make<EmissionCamoIfTargetIsCamoModel>("")}; });
    // Makes a shot whose filter keeps it from hidden units. The pierce serves to tell two such
    // kinds apart.
    const auto blind = [](float pierce) {
        return Shot({Make<ProjectileFilterModel>("",
                                                 [](ProjectileFilterModel& f) {
                                                     f.filters = {Make<FilterInvisibleModel>(
                                                         "", [](FilterInvisibleModel& m) { m.isActive = true; })};
                                                 })},
                    pierce);
    };
    const Target hidden(&match.Put(*Unit("Hidden", [](QuorbModel& m) { m.isCamo = true; }), 10)),
        plain(&match.Put(*Unit("Red"), 20));
    const Ref<ProjectileModel> one = blind(1), two = blind(2);
    const auto fired = [&](const Target& target, const Ref<ProjectileModel>& shot) {
        // Reads the model that the shot really carries, which need not be the one handed in.
        const ProjectileModel& def = Emit(emission, target, {0, 40, 0}, false, shot)[0]->Definition();
        return std::pair(def.pierce, def.GetDescendant<FilterInvisibleModel>()->isActive);
    };
    EXPECT_EQ(fired(hidden, one), std::pair(1.0f, false));
    // The same model again, now at a unit in plain view: its filter is still active, so the change
    // for the hidden unit must not have touched the shared model.
    EXPECT_EQ(fired(plain, one), std::pair(1.0f, true));
    // Another shot from the same emission keeps its pierce of 2, so the changed model has to be
    // made from the shot given and not reused from the one before.
    EXPECT_EQ(fired(hidden, two), std::pair(2.0f, false));
}

// ---- placed, aimed and timed ----------------------------------------------------------------------------------------

TEST_F(SpecialEmissions, ABeamHitsAllOnItsWay) {
    Emission& emission = With<LineProjectileEmissionModel>([](auto&) {});
    AttackOn(*tower).entity->GetTransformBehavior()->rotation = 90;
    SizedList<Quorb*> units;
    // All three stand on the second track, to the right of the origin, where the beam points. The
    // one below stands on the first track, at x = -50.
    for (const float distance : {5.0f, 30.0f, 90.0f}) units.Add(&match.Put(*Unit("Red"), distance, 1));
    Quorb& behind = match.Put(*Unit("Red"), 50, 0);
    match.Run(2);
    Projectile& beam = *Emit(emission, Target(units[0]), {0, 0, 0}, false, Shot({Make<DisplayModel>("")}, 9))[0];
    // The direction holds the length of the beam as well, so it is no unit vector as with other
    // shots.
    EXPECT_NEAR(beam.direction.x, 999, 0.01);
    // The hits are there right after the release, without another tick. The pierce of 9 is more
    // than the three units need.
    for (Quorb* unit : units) EXPECT_TRUE(beam.collidedWith.Contains(unit->layerId));
    EXPECT_FALSE(beam.collidedWith.Contains(behind.layerId));
}

TEST_F(SpecialEmissions, ThrowMarkersTakeTurns) {
    const auto marker = [](float x) {
        return Make<ThrowMarkerOffsetModel>("", [=](ThrowMarkerOffsetModel& m) { m.ejectX = x; });
    };
    Emission& emission = With<EmissionWithOffsetsModel>([&](EmissionWithOffsetsModel& m) {
        m.throwMarkerOffsetModels = {marker(1), marker(2), marker(3)};
        m.projectileCount = 2;
    });
    const auto places = [](Projectile& p) { return Degrees(p.Position().x); };
    Quorb& unit = match.Put(*Unit("Red"), 39, 1);
    match.Run();
    // A double shot puts both projectiles at the marker used last. On the very first release that
    // falls to marker 1, which then counts as used.
    EXPECT_THAT(Of(Emit(emission, Target(&unit), {0, 0, 0}, true), places),
                ElementsAre(1, 1));  // there was none before it
    const Shots shots = Emit(emission, Target(&unit), {0, 0, 0});
    // An ordinary release gives each projectile the next marker, so two of them take 2 and 3.
    EXPECT_THAT(Of(shots, places), ElementsAre(2, 3));
    // The shots fly along the line from the tower to the unit, whichever marker they start from,
    // and so stay parallel.
    EXPECT_THAT(Of(shots, Heading), Each(Degrees((unit.Position() - tower->Position()).Rotation())));
    // Repeats marker 3 and does not go on to marker 1.
    EXPECT_THAT(Of(Emit(emission, Target(&unit), {0, 0, 0}, true), places), ElementsAre(3, 3));
}

TEST_F(SpecialEmissions, AReleaseMayTakeItsTime) {
    Emission& emission =
        With<EmissionOverTimeModel>([](EmissionOverTimeModel& m) { m.count = 3, m.timeBetween = 0.1f; });
    // Shows that the times below count from the release and not from the beginning of the match.
    match.Run(10);
    EXPECT_THAT(Emit(emission, Target(Vector3::zero)), IsEmpty());
    std::vector<int> ticks;
    for (int tick = 1; tick <= 30; ++tick) {
        const int before = match.sim.factory.GetCount<Projectile>();
        match.Run();
        // Counts in the factory, because the list of the release was read before any of these
        // shots existed. The tower does not fire by itself, so a higher count means a shot of this
        // emission.
        if (match.sim.factory.GetCount<Projectile>() > before) ticks.push_back(tick);
    }
    // 0.1 seconds are 6 ticks, and after the third shot nothing more comes.
    EXPECT_THAT(ticks, ElementsAre(1, 7, 13));
}

TEST_F(SpecialEmissions, AimBesideTheTarget) {
    const auto targets = [](Projectile& p) { return Degrees(p.GetTarget().Position()->x); };
    // The segment from 49 to 56 has its middle at 52.5 of a track that begins at 0.
    Emission& row = With<MultipleTrackEmissionModel>([](MultipleTrackEmissionModel& m) { m.count = 3, m.offset = 10; });
    // The targets lie at 42.5, 52.5 and 62.5 along the track. Rounding halves to even turns them
    // into 42, 52 and 62.
    EXPECT_THAT(Of(Emit(row, Target(match.PathAt(1).segments[7])), targets), ElementsAre(42, 52, 62));
    // A point without a track gives nothing to spread along.
    EXPECT_THAT(Emit(row, Target(Vector3::zero)), IsEmpty());

    Emission& spread = With<RandomTargetSpreadModel>([](RandomTargetSpreadModel& m) { m.spread = 8; });
    // Copied after the tower is placed and just before the release, so that both generators start
    // from the same state.
    MatchRandom same = match.sim.random;
    const Vector3 expected = Vector3{20, 5, 0} + Vector3::GetOffsetFromRadius(same, 8);
    EXPECT_EQ(*Emit(spread, Target(Vector3{20, 5, 0}))[0]->GetTarget().Position(), expected);
    // One offset is all that may be drawn; a further draw would shift everything random that
    // follows in the match.
    EXPECT_EQ(same.NextDouble(), match.sim.random.NextDouble());

    Emission& ahead = With<LerpEmissionModel>([](auto&) {});
    tower->SetRotation(90);
    // The target is 30 below the tower, but just that distance is used: the shot appears 30 ahead
    // of the tower, which faces along x.
    EXPECT_EQ(Degrees(Emit(ahead, Target(Vector3{0, 10, 0}))[0]->Position().x), 30);
}

}  // namespace
}  // namespace simulation

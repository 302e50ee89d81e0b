/*
 * Tests the abilities that wait for the player to pick a tower: a speed-up, a link, a lift to a
 * new place and a soul-binding. The tests build small tower models by hand, place them in a match
 * and send the pick through ApplyCustomInputData, while GetCustomInputData gives back which towers
 * are on offer. For the speed-up and the soul-binding the pick is merely stored and Use sets it
 * off; for the link and the lift the pick itself starts the work. After that the match runs a
 * counted number of ticks, and the tests compare rates, lives, positions or displays on both sides
 * of the tick where something should change.
 */
#include <gtest/gtest.h>

#include "models/abilities/ActivationModels.h"
#include "models/attacks/AirUnitPatternModels.h"
#include "models/attacks/AttackBehaviorModels.h"
#include "models/attacks/TargetPositionModels.h"
#include "models/display/DisplayModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/abilities/Overclock.h"
#include "simulation/abilities/Redeploy.h"
#include "simulation/abilities/Soulbind.h"
#include "simulation/abilities/TechBotLink.h"
#include "simulation/behaviors/SoulbindManager.h"
#include "simulation/space/DisplayBehavior.h"

// Abilities for which the player picks a tower.
namespace simulation {
namespace {

// The result is dereferenced unchecked, so the tower's model must contain the behavior that is
// asked for.
template <class T>
T& Running(Tower& tower) {
    return *tower.entity->GetBehaviorInDependants<T>();
}

// ---- overclock ------------------------------------------------------------------------------------------------------

Ref<TowerModel> Engineer() {
    // The two reductions are steps by the worth of the picked tower: from 1000 on, 100 frames
    // become 50, and from 2000 on they become 25.
    const auto once = Make<OverclockModel>("", [](OverclockModel& m) {
        m.lifespanFrames = 100;
        m.rateModifier = 0.5f;
        m.villageRangeModifier = 1;
        m.mutatorId = "Overclock";
        m.smallDurationReductionCash = 1000;
        m.smallDurationReductionScale = 0.5f;
        m.largeDurationReductionCash = 2000;
        m.largeDurationReductionScale = 0.25f;
    });
    // Stacks add up instead of multiplying: each takes 0.1 off the rate, so two give 0.8 and not
    // 0.81, and a third changes nothing.
    const auto forGood = Make<OverclockPermanentModel>("", [](OverclockPermanentModel& m) {
        m.rateModifier = 0.9f;
        m.villageRangeModifier = 1;
        m.mutatorId = "OverclockPermanent";
        m.maxStacks = 2;
    });
    return TowerWith("EngineerVezado", {GunOf(), AbilityOf({once, forGood})});
}
// A smaller rate means a faster weapon; an untouched gun has 1.
float Rate(Tower& tower) { return Part<WeaponModel>(tower).rate; }

TEST(Overclock, SpeedsUpThePickedTowerAndLeavesALittle) {
    RoundMatch match;
    Tower& engineer = match.Place(*Engineer(), {0, 40});
    Tower& dart = match.Place(*TowerWith("Dart", {GunOf()}), {40, 40});
    Tower& bot = match.Place(*TowerWith("TechBot", {GunOf()}), {80, 40});
    Ability& ability = AbilityOn(engineer);
    // The engineer may pick itself, but a tower with the base id "TechBot" is not on offer, and
    // sending its id all the same must leave its rate alone.
    EXPECT_EQ(std::get<OverclockCIData>(ability.GetCustomInputData()).validTowerIds,
              (std::vector{engineer.Id, dart.Id}));
    ability.ApplyCustomInputData(bot.Id);
    Use(engineer);
    EXPECT_EQ(Rate(bot), 1);
    ability.ApplyCustomInputData(dart.Id);
    // The values are what remains once the short boost is over. The run of 101 ticks goes one past
    // the 100 frames of the boost, so what is read then is the permanent part alone.
    for (float after : {0.9f, 0.8f, 0.8f}) {
        Use(engineer);
        EXPECT_LT(Rate(dart), 0.51f);
        match.Run(101);
        EXPECT_FLOAT_EQ(Rate(dart), after);
    }
    // The picked tower goes while its boost is running, so both the running boost and the stored
    // id must cope with a tower that is no longer there. The next use must not fall back on the
    // engineer either.
    Use(engineer);
    match.sim.SellTower(dart, -1);
    match.Run(101);
    Use(engineer);  // nobody is left to speed up
    EXPECT_EQ(Rate(engineer), 1);
}

TEST(Overclock, IsShorterForDearTowers) {
    // Both limits belong to the shorter time: 999 still gets the full 100 ticks, 1000 gets half.
    const std::pair<float, int> cases[] = {{999, 100}, {1000, 50}, {1999, 50}, {2000, 25}};
    for (const auto& [worth, ticks] : cases) {
        RoundMatch match;
        Tower& engineer = match.Place(*Engineer(), {0, 40});
        engineer.worth = worth;
        AbilityOn(engineer).ApplyCustomInputData(engineer.Id);
        Use(engineer);
        // Stopping one tick short and then taking a single step pins the end to the exact tick.
        match.Run(ticks - 1);
        EXPECT_TRUE(engineer.IsMutatedBy("Overclock")) << worth;
        match.Run();
        EXPECT_FALSE(engineer.IsMutatedBy("Overclock")) << worth;
    }
}

// ---- bots -----------------------------------------------------------------------------------------------------------

Ref<TowerModel> Bot() {
    return TowerWith("TechBot", {AbilityOf({Make<TechBotLinkModel>("", [](TechBotLinkModel& m) {
                         // Both displays share one name, so a count of "Line" cannot tell the dots
                         // from the selection object.
                         m.selectionObjectPath = m.lineDisplayPath = "Line";
                         m.lineDotOffset = 5;
                         m.lineDotSpacing = 10;
                         m.travelEffectSpeed = 60;
                         m.travelEffectModel = EffectOf("Travel");
                     })})});
}
Ref<TowerModel> Friend(Text ability = "Ability") {  // gets a life every 100 ticks
    return TowerWith("Dart",
                     {AbilityOf({Make<BonusLivesOnAbilityModel>("", [](BonusLivesOnAbilityModel& m) { m.amount = 1; })},
                                [=](AbilityModel& m) {
                                    // The display name matters to the bots: a tower whose ability
                                    // is called "Overclock" is listed under noAbilityIds, though
                                    // the ability does the same as that of any other Friend.
                                    m.displayName = ability;
                                    m.cooldown = Seconds(100);
                                })});
}

TEST(TechBots, ActivateTheAbilitiesOfTheirTower) {
    RoundMatch match;
    Tower& bot = match.Place(*Bot(), {0, 40});
    Tower& other = match.Place(*Friend(), {30, 40});
    Tower& busy = match.Place(*Friend("Overclock"), {60, 40});
    Ability& ability = AbilityOn(bot);
    auto data = std::get<TechBotCIData>(ability.GetCustomInputData());
    EXPECT_EQ(data.validTowerIds, std::vector{other.Id});
    EXPECT_EQ(data.noAbilityIds, std::vector{busy.Id});
    // A refused pick leaves the bot free, which shows in its ability staying in the menu; a
    // successful link takes it out.
    ability.ApplyCustomInputData(busy.Id);
    EXPECT_TRUE(ability.ShowInAbilityMenu());
    ability.ApplyCustomInputData(other.Id);
    EXPECT_FALSE(ability.ShowInAbilityMenu());
    match.Run(250);  // after 33, 133 and 233 ticks
    // Three activations on top of the 100 lives at the start. The bot is 30 away and its effect
    // covers 60 a second, or one per tick, so the first activation has to wait for it to arrive.
    EXPECT_EQ(match.sim.Health(), 103);
    // The bot has turned towards its tower, which stands straight along the x axis.
    EXPECT_EQ(ability.entity->GetTransformBehavior()->rotation, 90);

    // One tower takes one bot: the second sees it as already linked, and an order sent regardless
    // makes no link.
    Tower& second = match.Place(*Bot(), {0, 80});
    EXPECT_EQ(std::get<TechBotCIData>(AbilityOn(second).GetCustomInputData()).alreadylinkedIds, std::vector{other.Id});
    AbilityOn(second).ApplyCustomInputData(other.Id);
    EXPECT_FALSE(Running<TechBotLink>(second).LinkedTower());

    EXPECT_EQ(std::get<ActionButtonUI>(bot.GetCustomUIData()).buttonText, "Unlink");
    bot.PerformCustomUIAction();
    // Long enough for the activations that would have come after 333 and 433 ticks, had the link
    // lasted.
    match.Run(200);
    EXPECT_EQ(match.sim.Health(), 103);
}

TEST(TechBots, LinkAnewOnceWhenTheirTowerIsUpgraded) {
    RoundMatch match;
    Tower& bot = match.Place(*Bot(), {0, 40});
    Tower& other = match.Place(*Friend(), {30, 40});
    AbilityOn(bot).ApplyCustomInputData(other.Id);
    // Counts the calls of the signal. The panel is declared after the match and so dies before it,
    // which is why it has to be taken off the signal by hand at the end.
    struct Panel {
        int changes = 0;
        void Changed(Tower&) { ++changes; }
    } panel;
    match.sim.OnCustomUIChanged.Add<&Panel::Changed>(&panel);
    match.Run(5);
    EXPECT_EQ(panel.changes, 0);

    // The upgrade keeps the first ability and adds a second worth 10 lives, which tells the two
    // apart in the sum of lives.
    const Ref<TowerModel> better = Friend();
    better->tiers = {0, 1, 0};
    better->Append(better->behaviors,
                   Array<Model>{AbilityOf({Does<BonusLivesOnAbilityModel>([](auto& m) { m.amount = 10; })},
                                          [](AbilityModel& m) { m.cooldown = Seconds(100); })});
    match.sim.towerManager->UpgradeTower(-1, other, *better, 1, {});
    match.Run(60);
    // Renewing the link may reach the panel as one change, not as an unlinking followed by a
    // linking.
    EXPECT_EQ(panel.changes, 1);
    EXPECT_EQ(Running<TechBotLink>(bot).LinkedTower(), &other);
    EXPECT_EQ(match.sim.Health(), 100 + 1 + 10);  // the new ability too
    match.sim.OnCustomUIChanged.Remove<&Panel::Changed>(&panel);
}

TEST(TechBots, LeaveEveryChoiceToThePlayer) {
    RoundMatch match;
    Tower& bot = match.Place(*Bot(), {0, 40});
    // This ability needs a pick of its own, which a bot cannot make for the player, so the tower
    // counts as having nothing to activate.
    Tower& picks = match.Place(*TowerWith("Mechanic", {AbilityOf({Make<OverclockModel>("")})}), {30, 40});
    EXPECT_EQ(std::get<TechBotCIData>(AbilityOn(bot).GetCustomInputData()).noAbilityIds, std::vector{picks.Id});
}

TEST(TechBots, ShowTheirLinkUntilItEnds) {
    RoundMatch match;
    Tower& bot = match.Place(*Bot(), {0, 40});
    Tower& other = match.Place(*Friend(), {40, 40});
    match.sim.SelectionChanged(&bot);
    EXPECT_EQ(Shown(match, "Line"), 0);
    AbilityOn(bot).ApplyCustomInputData(other.Id);
    EXPECT_EQ(Shown(match, "Line"), 5);
    match.sim.SelectionChanged(&other);
    EXPECT_EQ(Shown(match, "Line"), 4);  // 30 long
    match.sim.SelectionChanged(&bot);
    EXPECT_EQ(Shown(match, "Line"), 5);
    match.Run(34);
    EXPECT_EQ(Shown(match, "Travel"), 1);
    // 89 ticks have passed since the link was made, more than the 40 + 12 = 52 that the effect
    // lasts, and the next activation has not come yet.
    match.Run(55);  // 40 on its way, 12 there
    EXPECT_EQ(Shown(match, "Travel"), 0);
    match.sim.SellTower(other, -1);
    // The link learns of the sale in the next tick; then the line goes and the ability can be used
    // again.
    match.Run();
    EXPECT_EQ(Shown(match, "Line"), 0);
    EXPECT_TRUE(AbilityOn(bot).ShowInAbilityMenu());
}

TEST(TechBots, LetGoWhenTheirPlayerLeaves) {
    RoundMatch match(true, [](SmallMatch& m) { m.players = Players(3); });
    // A worth of 2 on player 0's side steers the bot and its tower to player 1 together. They
    // therefore have one owner again after the first departure and can be linked for the second.
    match.Place(*Friend(), {60, 40}, 2).worth = 2;  // goes to player 0, the next two to player 1
    Tower& bot = match.Place(*Bot(), {0, 40}, 2);
    Tower& other = match.Place(*Friend(), {30, 40}, 2);
    for (const int leaving : {2, 1}) {
        AbilityOn(bot).ApplyCustomInputData(other.Id);
        // Without this check the loop would also pass if no link had come about, since the ability
        // would be in the menu anyway.
        ASSERT_EQ(Running<TechBotLink>(bot).LinkedTower(), &other);
        match.sim.RemovePlayer(leaving);
        EXPECT_TRUE(AbilityOn(bot).ShowInAbilityMenu()) << leaving;
    }
}

// ---- redeploy -------------------------------------------------------------------------------------------------------

Ref<TowerModel> HeliWith(const Ref<AbilityModel>& ability) {
    const auto flight = Hovering();
    // The radius and its square are separate fields and must agree; with 1 they are the same
    // number.
    flight->slowdownRadiusMin = flight->slowdownRadiusMinSquared = 1;
    flight->movementForceStart = 400;  // comes to the very point, in no circles
    const auto body = Make<AirUnitModel>("", [&](AirUnitModel& m) { m.behaviors = {Ref<TowerBehaviorModel>(flight)}; });
    return TowerWith("HeliPilot", {body, AttackOf(50, {ModeOf<LockInPlaceSettingModel>()}), ability});
}
Ref<TowerModel> Carrier() { return HeliWith(AbilityOf({Make<RedeployModel>("")})); }
// Friend() makes a new model on each call, so it can be changed here without touching other
// towers. The tier counts: with 4 in the first path this tower is too much for the carrier, with 0
// it is not.
Ref<TowerModel> Cargo(int tier = 0) {
    const auto tower = Friend();
    tower->baseId = "SuperVezado";
    tower->tiers = {tier, 0, 0};
    tower->behaviors = AddElementToArray(tower->behaviors, GunOf());
    return tower;
}
// One rectangle of land covers the places the tests aim for, so an order there fails for reasons
// other than the ground.
struct LandMatch : RoundMatch {
    LandMatch()
        : RoundMatch(true, [](SmallMatch& m) {
              m.map->areas = {Ground("Land", AreaType::land, {{-150, -116}, {150, 116}})};
          }) {}
};
// Sends tower and destination in one order. It starts the ability by itself; no Use follows.
void Move(Tower& heli, const Tower& tower, Vector2 to) {
    AbilityOn(heli).ApplyCustomInputData(RedeployCIResultData{tower.Id, to});
}

TEST(Redeploying, CarriesATowerToItsNewPlace) {
    LandMatch match;
    Tower& heli = match.Place(*Carrier(), {0, 80});
    Tower& cargo = match.Place(*Cargo(), {0, 40});
    Tower& heavy = match.Place(*Cargo(4), {40, 40});
    EXPECT_EQ(std::get<RedeployCIData>(AbilityOn(heli).GetCustomInputData()).validTowerIds, std::vector{cargo.Id});
    // The heavy tower is not on offer, and an order sent for it anyway starts nothing.
    Move(heli, heavy, {100, 40});
    EXPECT_FALSE(AbilityOn(heli).IsActive());

    Move(heli, cargo, {80, -40});
    Move(heli, cargo, {100, 40});  // another place after all
    const auto dart = TowerWith("Dart", Array<Model>(0));
    // The destination is reserved as soon as the order is given. Changing it has to free the first
    // place and block the second, or the map would keep a hole where nobody can build.
    EXPECT_TRUE(match.sim.map->CanPlace({80, -40}, *dart));
    EXPECT_FALSE(match.sim.map->CanPlace({100, 40}, *dart));
    EXPECT_EQ(Running<Redeploy>(heli).GetDeployTowerId(), cargo.Id);
    while (cargo.Position().x == 0 && match.sim.time.elapsed < 600) match.Run();
    // On the hook the tower is parked far off the map at x = -1000, which the tests use as the
    // sign that it has been picked up. It can neither shoot nor use its ability, and the carrier's
    // own attack and ability rest too.
    EXPECT_EQ(cargo.Position().x, -1000);
    EXPECT_FALSE(AbilityOn(cargo).ShowInAbilityMenu());
    EXPECT_FALSE(AbilityOn(cargo).CanUseAbility());
    EXPECT_TRUE(AttackOn(cargo).IsPaused());
    EXPECT_TRUE(AttackOn(heli).IsPaused());
    EXPECT_FALSE(AbilityOn(heli).CanUseAbility());
    while (AbilityOn(heli).IsActive() && match.sim.time.elapsed < 1200) match.Run();
    EXPECT_EQ(cargo.Position().ToVector2(), (Vector2{100, 40}));
    // Setting down has to undo each of the pauses and also clear the carrier's destination, or the
    // next order would meet leftovers.
    EXPECT_TRUE(AbilityOn(cargo).ShowInAbilityMenu());
    EXPECT_FALSE(AbilityOn(cargo).IsPaused());
    EXPECT_FALSE(AttackOn(cargo).IsPaused());
    EXPECT_FALSE(AttackOn(heli).IsPaused());
    EXPECT_FALSE(Running<Redeploy>(heli).GetDeployPosition());
}

TEST(Redeploying, LetsATowerAimAroundItsNewPlaceAtOnce) {
    // These modes choose a spot around the tower, so a spot kept from before the flight would be
    // wrong afterwards.
    const Ref<Model> modes[] = {ModeOf<RandomTargetTrackModel>(), ModeOf<NecromancerTargetTrackWithinRangeModel>(),
                                Does<RandomPositionBasicModel>([](auto& m) { m.minRadius = 10, m.maxRadius = 20; })};
    for (const Ref<Model>& mode : modes) {
        LandMatch match;
        const auto attack =
            AttackOf(30, {mode}, [&](AttackModel& m) { m.targetProvider = As<TargetSupplierModel>(mode); });
        Tower& cargo = match.Place(*TowerWith("Wizard", {attack}), {-60, 20});
        Tower& heli = match.Place(*Carrier(), {-60, 60});
        Move(heli, cargo, {60, 20});
        while (AbilityOn(heli).IsActive() && match.sim.time.elapsed < 1200) match.Run();
        ASSERT_EQ(cargo.Position().x, 60);
        Aim(AttackOn(cargo));
        // The tower has moved 120 to the right. With a range of 30, a spot from its old place
        // would be about 90 away or more, so a limit of 40 tells old from new.
        EXPECT_LT(AttackOn(cargo).frameTarget.Position().value().Distance(cargo.Position()), 40) << mode->name.View();
    }
}

TEST(Redeploying, ATowerStandsOnGroundThatIsYoungerThanItself) {
    RoundMatch match(true, [](SmallMatch& m) {
        m.map->areas = {Ground("Meadow", AreaType::land, {{-150, -116}, {150, 0}}),
                        Ground("Lake", AreaType::water, {{-150, 0}, {150, 116}})};
    });
    // The ticks between the placements make the cargo older than the ice and the raft, so the
    // ground it is later set on did not exist when it was placed.
    match.Run();
    Tower& heli = match.Place(*Carrier(), {0, -80});
    Tower& cargo = match.Place(*Cargo(), {0, -40});
    match.Run();
    // The ice reaches from y = -20 to y = 40 and so covers {0, 20} in the lake. The raft's points
    // are relative to the raft: placed at {100, 5}, it offers land from y = 25 to 65, with {100,
    // 45} in the middle.
    Tower& ice =
        match.Place(*TowerWith("Ice", {Make<FreezeNearbyWaterModel>("", [](auto& m) { m.radius = 60; })}), {0, -20});
    const auto raft = TowerWith("Raft", {Make<AddMakeshiftAreaModel>("", [](AddMakeshiftAreaModel& m) {
                                    m.points = {{-20, 20, 0}, {20, 20, 0}, {20, 60, 0}, {-20, 60, 0}};
                                    m.newAreaType = AreaType::land;
                                })});
    raft->placeableArea = {"Water"};
    match.Place(*raft, {100, 5});
    for (const auto& [place, isOnIce] : {std::pair{Vector2{0, 20}, true}, {{100, 45}, false}}) {
        Move(heli, cargo, place);
        while (AbilityOn(heli).IsActive() && match.sim.time.elapsed < 3000) match.Run();
        ASSERT_EQ(cargo.Position().ToVector2(), place);
        // The freezing marks the cargo as standing on ice, and the mark must go when it is carried
        // on to the raft.
        EXPECT_EQ(cargo.IsMutatedBy("DisplayModel_FreezeWater"), isOnIce);
        // Who has brought the ground along is not taken from under it.
        const std::vector<int> valid = std::get<RedeployCIData>(AbilityOn(heli).GetCustomInputData()).validTowerIds;
        // While the cargo stands on the ice, the tower that made the ice may not be carried off;
        // after the move to the raft it is on offer again.
        EXPECT_EQ(std::ranges::count(valid, ice.Id), isOnIce ? 0 : 1);
    }
    // The cargo no longer depends on the ice, so selling its maker must not take the cargo along.
    match.sim.SellTower(ice, -1);
    EXPECT_FALSE(cargo.IsDestroyed());
}

TEST(Redeploying, TakesNoOrderForAPlaceWhereNoTowerMayStand) {
    LandMatch match;
    Tower& heli = match.Place(*Carrier(), {0, 80});
    Tower& cargo = match.Place(*Cargo(), {0, 40});
    // One place is off the map, one is no number at all and one is taken by the carrier itself.
    // NAN needs its own case because comparisons with it are false, so it can slip through a test
    // of bounds.
    for (const Vector2 place : {Vector2{900, 0}, {NAN, 0}, {0, 80}}) {
        Move(heli, cargo, place);
        EXPECT_FALSE(AbilityOn(heli).IsActive()) << place.x;
    }
}

TEST(Redeploying, SellsWhatCannotBeSetDown) {
    LandMatch match;
    // Two carriers get orders for the same tower. The first is 40 away and the second about 72, so
    // the first arrives earlier and the second has to give up.
    Tower* helis[] = {&match.Place(*Carrier(), {0, 80}), &match.Place(*Carrier(), {60, 80})};
    Tower& cargo = match.Place(*Cargo(), {0, 40});
    cargo.worth = 100;
    Move(*helis[0], cargo, {100, 40});
    Move(*helis[1], cargo, {-100, 40});
    while (cargo.Position().x == 0 && match.sim.time.elapsed < 600) match.Run();
    match.Run();
    EXPECT_FALSE(AbilityOn(*helis[1]).IsActive());  // it comes too late
    const double cash = match.sim.GetCash(-1);
    // The carrier goes while the cargo hangs on it, so there is no place to set it down. The cargo
    // is sold with it instead of being lost in its parking spot.
    match.sim.SellTower(*helis[0], -1);
    EXPECT_TRUE(cargo.IsDestroyed());
    EXPECT_GT(match.sim.GetCash(-1), cash);

    Tower& last = match.Place(*Cargo(), {0, 40});
    // Here the tower is sold before the carrier has reached it, and the order lapses within a
    // tick.
    Move(*helis[1], last, {-100, 40});
    match.Run();
    match.sim.SellTower(last, -1);
    match.Run();
    EXPECT_FALSE(AbilityOn(*helis[1]).IsActive());

    Tower& flying = match.Place(*Cargo(), {0, 40});
    Move(*helis[1], flying, {-100, 40});
    // Counts its own ticks, because the clock of the match has already run through the flights
    // above.
    for (int i = 0; i < 600 && flying.Position().x == 0; ++i) match.Run();
    EXPECT_EQ(flying.Position().x, -1000);
    // Nothing is checked afterwards: the test is that taking down the match copes with an
    // unfinished flight.
    match.sim.Delete();  // with a tower on the hook
}

Ref<TowerModel> Footed(Text baseId) {
    return TowerOf(baseId, [](TowerModel& m) {
        m.footprint = Make<CircleFootprintModel>("", [](auto& foot) { foot.radius = 5; });
    });
}

TEST(Redeploying, FindsAPlaceForATower) {
    LandMatch match;
    const auto preset = GunOf();
    // The gun takes its target from the search beside it in the ability instead of looking for one
    // itself.
    preset->targetProvider = Make<UsePresetTargetModel>("");
    preset->behaviors = {preset->targetProvider};
    const auto search = Make<FindDeploymentLocationModel>("", [](FindDeploymentLocationModel& m) {
        m.searchRadius = 20;
        m.pointDistance = 4;
        m.towerModel = Footed("Crate");
    });
    Tower& heli = match.Place(*HeliWith(AbilityOf({preset, search})), {0, 40});
    // Towers are 5 wide to each side: the rings of 4 and 8 are too close. That of 12 begins up the map and goes to the
    // right, in 19 steps.
    const auto target = [&] {
        Use(heli);
        // Looks in the ability's entity and not in the tower, which has an attack of its own.
        // Clearing first forces a new search, so the second call cannot return the first answer.
        Attack& attack = *AbilityOn(heli).entity->GetBehaviorInDependants<Attack>();
        attack.ClearTarget();
        attack.FindTarget();
        return attack.frameTarget.position->ToVector2();
    };
    EXPECT_LT(target().Distance({0, 52}), 0.01f);
    match.Place(*Footed("Rock"), {0, 60});
    const Vector2 beside = target();
    EXPECT_NEAR(beside.Distance({0, 40}), 12, 0.01f);
    // The rock is also 5 wide, so places less than 10 from {0, 60} are closed. On the ring of 12,
    // step 0 is 8 away and step 1 about 9.5; step 2 is about 12.9 away and is the first that fits.
    EXPECT_NEAR((beside - Vector2{0, 40}).Rotation(), 2 * 360.0f / 19, 0.01f);
}

// ---- soul-binding ---------------------------------------------------------------------------------------------------

TEST(Soulbinding, BindsTheTowerThatThePlayerPicks) {
    RoundMatch match;
    const auto ability = AbilityOf({Make<SoulbindModel>("", [](SoulbindModel& m) {
        m.selectionObjectPath = "Free";
        m.soulbindEffectOnBoundTargetsId = "Bound";
    })});
    Tower& binder = match.Place(*TowerWith("Binder", {ability, Make<SoulbindManagerModel>("")}), {0, 40});
    std::vector<Tower*> towers;
    for (float x : {40.0f, 80.0f}) towers.push_back(&match.Place(*TowerWith("Dart", Array<Model>(0)), {x, 40}));
    towers.push_back(&match.Place(*TowerWith("Marine", Array<Model>(0)), {120, 40}));
    // The three are worth the same, so worth is not what keeps the Marine off the offer.
    for (Tower* tower : towers) tower->worth = 100;
    Soulbind& soulbind = Running<Soulbind>(binder);

    const auto offered = [&] { return std::get<OverclockCIData>(soulbind.GetCustomInputData()).validTowerIds; };
    EXPECT_EQ(offered(), (std::vector{towers[0]->Id, towers[1]->Id}));
    for (Tower* picked : {towers[2], towers[0]}) {  // a peer may send what was not offered
        soulbind.ApplyCustomInputData(picked->Id);
        Use(binder);
    }
    std::vector<bool> bound;
    for (Tower* tower : towers) bound.push_back(tower->IsMutatedBy("SoulBound"));
    EXPECT_EQ(bound, (std::vector{true, false, false}));
    // A bound tower moves from the offered list to the taken one, where it gets a picture of its
    // own.
    EXPECT_EQ(offered(), std::vector{towers[1]->Id});
    const auto marked = std::get<OverclockCIData>(soulbind.GetCustomInputData());
    EXPECT_EQ(marked.takenTowerIds, std::vector{towers[0]->Id});
    EXPECT_EQ(marked.takenTargetImgId, "Bound");
}

TEST(Soulbinding, ABoundTowerWearsItsHeartUntilItIsFree) {
    RoundMatch match;
    const auto ability = AbilityOf({Make<SoulbindModel>("", [](SoulbindModel& m) {
        m.soulbindEffectOnTargetModel = Make<EffectModel>("", [](EffectModel& e) {
            e.assetId = "Heart";
            // With a lifespan of -1 the heart does not run out by time; it goes when the transform
            // it hangs on is destroyed or when the bond ends.
            e.lifespan = -1;
            e.destroyOnTransformDestroy = true;
        });
    })});
    const auto hearts = [&] {
        int count = 0;
        // Goes through the displays of the whole match, so a heart left behind by a destroyed
        // tower would be counted too.
        for (const DisplayBehavior& shown : match.sim.factory.GetUncast<DisplayBehavior>())
            count += shown.node.ObjectId() == "Heart";
        return count;
    };
    Tower& binder = match.Place(*TowerWith("Binder", {ability, Make<SoulbindManagerModel>("")}), {0, 40});
    Tower& picked = match.Place(*TowerOf("Dart"), {40, 40});
    Tower& saved = match.Place(*TowerOf("Dart"), {80, 40});
    picked.worth = 100;
    Running<Soulbind>(binder).ApplyCustomInputData(picked.Id);
    Use(binder);
    EXPECT_EQ(hearts(), 1);
    // Imitates a loaded game: the manager finds its towers by the id they had in the save, not by
    // their present one. Both sides must be set before the loading call, which binds without the
    // ability being used.
    saved.idLastSave = 7;
    Running<SoulbindManager>(binder).previousSoulboundTowerIds = {7};
    Running<SoulbindManager>(binder).LoadSoulboundTowers();
    EXPECT_EQ(hearts(), 2);
    match.sim.towerManager->DestroyTower(saved, -1);
    EXPECT_EQ(hearts(), 1);
    // The picked tower lives on, but its bond ends with the binder, and the heart has to go with
    // the bond.
    match.sim.towerManager->DestroyTower(binder, -1);
    EXPECT_EQ(hearts(), 0);
}

}  // namespace
}  // namespace simulation

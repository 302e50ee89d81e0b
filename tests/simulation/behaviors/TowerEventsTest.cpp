/*
 * Checks how a tower's effects, sounds, shots and displayed state follow what happens to it:
 * placing, upgrade, sale, expiry, selection, units entering and rounds passing. A test builds a
 * small match, places a tower whose definition carries the behavior in question, then raises the
 * event through the simulation or by calling the tower's own event method. Effects are counted by
 * asset name over the whole match, so tests with two towers read the sum of both. Sounds are read
 * from the audio queue, which is emptied at each reading.
 */
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/projectiles/DamageModifierModels.h"
#include "models/towers/SupportModels.h"
#include "models/towers/TowerEventModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerMechanismModels.h"
#include "simulation/attacks/Attacks.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/behaviors/StateEffects.h"
#include "simulation/show/AudioManager.h"
#include "simulation/space/DisplayBehavior.h"
#include "util/TextFormat.h"

namespace simulation {
namespace {

Ref<SoundModel> Sound(Text asset) {
    return Make<SoundModel>("", [&](SoundModel& m) { m.assetId = asset; });
}

// Copies the asset names before clearing the queue, so that a second call reports only what was
// played since the first. Tests that listen repeatedly depend on this.
std::vector<Text> Heard(SmallMatch& match) {
    std::vector<Text> sounds;
    for (const AudioTask& task : match.sim.audioManager->audioTasks) sounds.push_back(task.assetId);
    match.sim.audioManager->audioTasks.clear();
    return sounds;
}

void Upgrade(SmallMatch& match, Tower& tower, TowerModel& to) {
    match.sim.towerManager->UpgradeTower(-1, tower, to, 0, {});
}

TEST(TowerEvents, ADelayedEffectCountsTheTicksOfRoundsOnly) {
    SmallMatch match([](SmallMatch&) {});
    // If the 20 ticks before the sandbox counted, the effect would be out long before the first
    // check. With only the sandbox ticks counted it is at 5 of 6 there.
    const auto type = TowerWith("Dart", {Make<CreateEffectAfterTimeModel>("", [](CreateEffectAfterTimeModel& m) {
                                    m.effectModel = EffectOf("Late");
                                    m.lifespan = 0.1f;  // 6 ticks
                                    m.lifespanFrames = 6;
                                    m.useRoundTime = true;
                                })});
    match.Place(*type, {0, 40});
    // Sold one tick before its effect is due. The final count of 1, not 2, shows that a sale
    // cancels the pending effect.
    Tower& sold = match.Place(*type, {0, -40});
    match.Run(20);
    match.sim.SetSandbox(true);  // rounds are always active there
    match.Run(5);
    EXPECT_EQ(Shown(match, "Late"), 0);
    match.sim.SellTower(sold, -1);
    match.Run(10);
    EXPECT_EQ(Shown(match, "Late"), 1);
}

TEST(TowerEvents, TheEffectOfATowerChangesWithItsUpgradesAndGoesWithIt) {
    SmallMatch match([](SmallMatch&) {});
    // A null first name leaves the placement effect unset, which is the case where the lasting
    // effect has to appear at once.
    const auto type = [](Text placed, Text effect) {
        const auto shown = Make<CreateEffectOnPlaceModel>("", [&](CreateEffectOnPlaceModel& m) {
            if (placed) m.placementEffectModel = EffectOf(placed);
            m.effectModel = EffectOf(effect);
        });
        return TowerWith("Dart", {shown, Make<CreateEffectOnUpgradeModel>("", [&](CreateEffectOnUpgradeModel& m) {
                                      m.assetId = effect + "Leaves";
                                  })});
    };
    const auto first = type("Arrives", "First"), second = type(nullptr, "Second");
    Tower& tower = match.Place(*first, {0, 40});
    EXPECT_EQ(Shown(match, "Arrives"), 1);
    // While a placement effect exists it stands in for the lasting one, so the two are not shown
    // together.
    EXPECT_EQ(Shown(match, "First"), 0);
    Upgrade(match, tower, *second);
    EXPECT_EQ(Shown(match, "Arrives"), 0);
    // The leaving effect comes from the definition being left, hence "FirstLeaves" although the
    // tower is already of the second type.
    EXPECT_EQ(Shown(match, "FirstLeaves"), 1);
    EXPECT_EQ(Shown(match, "Second"), 1);
    // A repeated placing must not add a second copy of the effect: the count stays at 1.
    tower.OnPlace();  // it was moved
    EXPECT_EQ(Shown(match, "Second"), 1);
    match.sim.SellTower(tower, -1);
    EXPECT_EQ(Shown(match, "Second"), 0);
}

TEST(TowerEvents, ASaleAndAnExpiryAreTwoThings) {
    const auto type = TowerWith(
        "Dart",
        {Make<CreateEffectOnSellModel>("", [](CreateEffectOnSellModel& m) { m.effectModel = EffectOf("Sold"); }),
         Make<models::towers::CreateEffectOnExpireModel>("", [](auto& m) { m.effectModel = EffectOf("Expired"); }),
         Make<CreateSoundOnSellModel>("", [](CreateSoundOnSellModel& m) { m.sound = Sound("Coins"); })});
    // Each way of leaving gets a fresh match, so effects of the first pass can't be counted in the
    // second. The flag doubles as the expected count: true is exactly one, false is none.
    for (const bool isSold : {true, false}) {
        SmallMatch match([](SmallMatch&) {});
        Tower& tower = match.Place(*type, {0, 40});
        if (isSold) match.sim.SellTower(tower, -1);
        else match.sim.DestroyTower(tower, -1);
        EXPECT_EQ(Shown(match, "Sold"), isSold);
        EXPECT_EQ(Shown(match, "Expired"), !isSold);
        EXPECT_EQ(Heard(match).size(), isSold);
    }
}

TEST(TowerEvents, ALastShotLeavesFromWhereTheTowerWasAndCountsForItsParent) {
    SmallMatch match([](SmallMatch&) {});
    const auto type =
        TowerWith("Mine", {Make<ParentTowerModel>(""), Make<CreateProjectileOnTowerDestroyModel>("", [](auto& m) {
                               m.emissionModel = Make<SingleEmissionModel>("");
                               m.projectileModel = Shot();
                               m.useTowerRotation = true;
                           })});
    // Placed outside the loop and never sold, so it is still there to be credited in the second
    // pass.
    Tower& parent = match.Place(*TowerWith("Parent", Array<Model>(0)), {50, 40});
    for (const bool hasParent : {false, true}) {
        Tower& tower = match.Place(*type, {0, 40});
        tower.SetRotation(77);
        // The link is made by hand because no other tower spawned this one. Without it, as in the
        // first pass, the shot is credited to the sold tower itself.
        if (hasParent) tower.entity->GetBehavior<ParentTower>()->parentTowerId = parent.Id;
        match.sim.SellTower(tower, -1);
        int shots = 0;
        for (Projectile& shot : match.sim.factory.GetUncast<Projectile>()) {
            ++shots;
            EXPECT_EQ(shot.Position(), (Vector3{0, 40, 0}));
            EXPECT_EQ(shot.Rotation(), 77);
            EXPECT_EQ(shot.shooter.BaseId(), hasParent ? "Parent" : "Mine");
            // Removes the shot so that the next pass counts only its own.
            shot.entity->Destroy();
        }
        EXPECT_EQ(shots, 1);
    }
}

TEST(TowerEvents, WhoIsSelectedOverAndOverLosesPatience) {
    SmallMatch match([](SmallMatch&) {});
    const auto lines = Make<CreateSoundOnSelectedModel>("", [](CreateSoundOnSelectedModel& m) {
        // All six ordinary lines share one sound, so the result doesn't depend on which of them is
        // chosen.
        m.sound1 = m.sound2 = m.sound3 = m.sound4 = m.sound5 = m.sound6 = Sound("Yes");
        m.altSound1 = Sound("What");
        m.altSound2 = Sound("Enough");
    });
    Tower& tower = match.Place(*TowerWith("Dart", {lines}), {0, 40});
    std::string said;
    for (int i = 0; i < 14; ++i) {
        match.sim.SelectionChanged(&tower);
        match.sim.SelectionChanged(nullptr);
        // One letter for each sound: Y for an ordinary line, W and E for the two impatient ones. A
        // selection that played nothing, or two sounds, would change the length of the string.
        for (Text sound : Heard(match)) said += sound.View()[0];
        // Lets the timer between selections run out, since only then does the next selection count
        // towards losing patience. The twelfth gives W, the thirteenth E, and the fourteenth
        // starts over with Y.
        match.Run(121);
    }
    EXPECT_EQ(said, "YYYYYYYYYYYWEY");  // eleven times in peace

    // No tick runs between these, so even 30 selections, far more than eleven, keep getting the
    // ordinary line.
    for (int i = 0; i < 30; ++i) match.sim.SelectionChanged(&tower);  // all within one timer
    const std::vector<Text> quick = Heard(match);
    EXPECT_EQ(std::count(quick.begin(), quick.end(), Text("Yes")), 30);
}

TEST(TowerEvents, TheFirstLargeUnitOfEachClassIsAnnouncedOnceARound) {
    SmallMatch match([](SmallMatch& m) {
        // The tag is what makes a unit large here. "Red" goes without it and must stay
        // unannounced.
        const auto large = [](Text id) { return Unit(id, [](QuorbModel& q) { q.tags = {"Rozus"}; }); };
        m.SetUnits({Unit("Red"), large("Rir"), large("Vizi")});
    });
    const auto lines = Make<CreateSoundOnQuorbEnterTrackModel>("", [](auto& m) {
        // The classes that never enter share a marker sound, so a wrongly chosen class would show
        // up as "?" in the comparison.
        m.rozuSound = m.zozSound = m.badSound = Sound("?");
        m.rirSound = Sound("Rir!");
        m.viziSound = Sound("Vizi!");
    });
    Tower& tower = match.Place(*TowerWith("Captain", {lines}), {0, 40});
    const auto enter = [&](std::initializer_list<const char*> units) {
        // The event is called directly and no tick runs, so the order of the names is the order of
        // entry.
        for (const char* unit : units) tower.OnQuorbEnterTrack(match.Put(unit, 10));
        return Heard(match);
    };
    EXPECT_EQ(enter({"Red", "Rir", "Rir", "Vizi"}), (std::vector<Text>{"Rir!", "Vizi!"}));
    EXPECT_EQ(enter({"Rir"}).size(), 0u);
    // A new round forgets which classes were announced; before this call another "Rir" is silent.
    tower.OnRoundStart(1);
    EXPECT_EQ(enter({"Rir"}).size(), 1u);
}

TEST(TowerEvents, VengeanceGlowsByWhatIsOnTheTrack) {
    SmallMatch match([](SmallMatch& m) { m.SetUnits({Unit("Red", [](QuorbModel& q) { q.leakDamage = 10; })}); });
    const auto type = [](int threshold) {
        return TowerWith("Druid", {Make<DruidVengeanceEffectModel>("", [=](DruidVengeanceEffectModel& m) {
                             m.damageModifierWrathModel = Make<DamageModifierWrathModel>(
                                 "", [=](DamageModifierWrathModel& w) { w.zurThreshold = threshold; });
                             m.smallGlowEffectModel = EffectOf("Small");
                             m.mediumGlowEffectModel = EffectOf("Medium");
                             m.epicGlowEffectModel = EffectOf("Epic");
                             m.smallGlowEffectStacks = 0;
                             m.mediumGlowEffectStacks = 1;
                             m.epicGlowEffectStacks = 2;
                         })});
    };
    Tower& tower = match.Place(*type(10), {0, 40});
    // With a threshold of 0 no number of stacks may be reached. Its glow would be added to the
    // counts below, so they also prove that it stays dark.
    match.Place(*type(0), {0, -40});  // never
    // Gives each size its own decimal digit. A result of exactly 1, 10 or 100 therefore means one
    // glow of one size, while 11 would mean that the small one was left behind when the medium one
    // came.
    const auto glow = [&] {
        match.Run();
        return Shown(match, "Small") + 10 * Shown(match, "Medium") + 100 * Shown(match, "Epic");
    };
    EXPECT_EQ(glow(), 0);
    match.Put("Red", 10);
    EXPECT_EQ(glow(), 1);  // one stack: more than 0, not more than 1
    match.Put("Red", 20);
    EXPECT_EQ(glow(), 10);
    // Three units of 10 leak damage make 30, which is three stacks at a threshold of 10 and so
    // more than the 2 of the epic glow.
    match.Put("Red", 30);
    EXPECT_EQ(glow(), 100);
    auto& vengeance = *tower.entity->GetBehavior<DruidVengeanceEffect>();
    // The three units are still on the track, so the tick inside glow() would bring the effect
    // back if removal didn't hold until RespawnEffect.
    vengeance.RemoveEffect();
    EXPECT_EQ(glow(), 0);
    vengeance.RespawnEffect();
    EXPECT_EQ(glow(), 100);
    match.sim.SellTower(tower, -1);
    EXPECT_EQ(glow(), 0);
}

TEST(TowerEvents, ATotemRunsDownAndIsRecharged) {
    SmallMatch match([](SmallMatch&) {});
    const auto charges = Make<EnergisingTotemBehaviorModel>("", [](EnergisingTotemBehaviorModel& m) {
        m.rounds = 3;
        m.effectModels = {EffectOf("Full"), EffectOf("Used")};
    });
    Tower& tower = match.Place(
        *TowerWith("Totem",
                   {charges, Make<UseVezadoMoneyButtonModel>("", [](UseVezadoMoneyButtonModel& m) { m.cost = 7; })},
                   40),
        {0, 40});
    auto& totem = *tower.entity->GetBehavior<EnergisingTotemBehavior>();
    // The range is asked of the behavior, not of the tower. The first alternative of the UI
    // variant stands for no button.
    const auto expect = [&](int full, int used, float range, bool hasButton) {
        EXPECT_EQ(Shown(match, "Full"), full);
        EXPECT_EQ(Shown(match, "Used"), used);
        EXPECT_EQ(totem.GetRange(), range);
        EXPECT_EQ(tower.GetCustomUIData().index() != 0, hasButton);
    };
    expect(1, 0, 40, false);
    tower.OnRoundComplete(0);
    // One used round of three is enough to change the effect and offer the button, but the range
    // stays whole until the last round is gone.
    expect(0, 1, 40, true);
    EXPECT_EQ(std::get<VezadoMoneyButtonUI>(tower.GetCustomUIData()).vezadoMoneyCost, 7);
    tower.OnRoundComplete(1);
    tower.OnRoundComplete(2);
    expect(0, 1, 0, true);
    // Recharging restores effect and range together and takes the button away, as nothing is left
    // to refill.
    tower.PerformCustomUIAction();
    expect(1, 0, 40, false);
    // Setting the count must refresh the effect, range and button as well: 1 of 3 looks just like
    // a totem that was used down to it.
    totem.SetRoundsRemaining(1);  // as from a saved match
    expect(0, 1, 40, true);
}

}  // namespace
}  // namespace simulation

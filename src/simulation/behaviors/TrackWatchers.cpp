/*
 * Two tower behaviours that react to units directly instead of waiting for an attack. One keeps a
 * zone around its tower, listens to the units inside it and passes the layers they lose to the
 * tower's NecromancerEmission. The other is told of units entering the track and fires its own
 * emission at the large ones, remembering their ids so that none is fired at twice.
 */
#include "models/display/DisplayModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/ZoneModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/Effects.h"
#include "simulation/space/Zoned.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/SpecialEmissions.h"
#include "simulation/weapons/Weapon.h"

// Towers that act on what happens on the track, beside their attacks.
namespace simulation {

// What units lose near the tower can be raised again.
class NecromancerZone final : public TowerBehavior {
public:
    RUNS(NecromancerZone, TowerBehavior, NecromancerZoneModel)

    void OnInitialise() {
        // The zone calls back into this object for its range and for units that enter and leave,
        // which is why OnDestroy has to destroy it.
        zone_ = &tower->Transform().Zone<Quorb>(Bind<&NecromancerZone::GetRange>(this),
                                                Bind<&NecromancerZone::QuorbEnter>(this),
                                                Bind<&NecromancerZone::QuorbExit>(this));
    }
    void OnDestroy() {
        if (Zoned<Quorb>* zone = zone_.Get()) zone->Destroy();
    }

private:
    float GetRange() { return Definition().zoneRange; }
    void QuorbEnter(Quorb& quorb) { quorb.OnQuorbDegrade.Add<&NecromancerZone::QuorbDegraded>(this); }
    void QuorbExit(Handle<Quorb> quorb) {
        // The handle is empty when the unit no longer exists; then there is nothing to unsubscribe
        // from.
        if (quorb) quorb->OnQuorbDegrade.Remove<&NecromancerZone::QuorbDegraded>(this);
    }
    void QuorbDegraded(Quorb&, DamageResult& result) {
        // Looked up at the first loss and again whenever the handle has become empty, so the
        // emission may appear later than this behaviour or be replaced. Losses that come while
        // there is none are not counted.
        if (!emission_) emission_ = tower->entity->GetBehaviorInDependants<NecromancerEmission>();
        if (emission_) emission_->AddZurPopped(result.numOfDegrades);
    }

    Handle<Zoned<Quorb>> zone_;
    Handle<NecromancerEmission> emission_;
};
SIMULATION_CLASS(NecromancerZone)

// Fires at every large unit as soon as it enters the track, however far away.
class PreEmptiveStrikeLauncher final : public TowerBehavior {
public:
    RUNS(PreEmptiveStrikeLauncher, TowerBehavior, PreEmptiveStrikeLauncherModel)

    void OnInitialise() {
        // The cast gives null if the model does not make an Emission; OnQuorbEnterTrack then does
        // nothing.
        emission_ = As<Emission>(entity->AddBehaviorFromModel(*Definition().emissionModel));
        if (emission_) AddDependant(*emission_);
    }
    void OnQuorbEnterTrack(Quorb& quorb) override {
        if (!emission_ || !quorb.HasTag("Rozus") || targettedQuorbs_.Contains(quorb.Id)) return;
        // Noted by id before firing, and kept from then on, so a unit reported as entering again
        // is passed over.
        targettedQuorbs_.Add(quorb.Id);
        const PreEmptiveStrikeLauncherModel& launcher = Definition();
        Vector3 offset{launcher.throwOffsetX, launcher.throwOffsetY, launcher.throwOffsetZ};
        // The offset is given relative to the tower, so it must be turned with it before it is
        // added to the position.
        offset.Rotate(tower->Rotation());
        const Vector3 from = tower->Position() + offset.AddDisplaySpaceHeight(offset.z, true);
        emission_->BaseEmit({.def = launcher.projectileModel.Get(),
                             .ejectPoint = from,
                             .target = Target(&quorb),
                             .elapsed = Sim().time.elapsed,
                             .owner = tower});
        if (launcher.ejectEffectModel) Sim().SpawnEffect(EffectOn(*launcher.ejectEffectModel, *tower, from));
        // The shot does not come from a weapon; one is looked for only to show the throwing
        // animation, and a tower without one still fires.
        if (auto* weapon = tower->entity->GetBehaviorInDependants<Weapon>())
            weapon->SetAnimation(launcher.animationState);
    }
    // Saved with the match, so that a restored one does not fire again at units already dealt
    // with.
    void State(MatchState& state) { state.Add("targettedQuorbs", targettedQuorbs_); }

private:
    Emission* emission_ = nullptr;
    SizedList<int> targettedQuorbs_;  // ids
};
SIMULATION_CLASS(PreEmptiveStrikeLauncher)

}  // namespace simulation

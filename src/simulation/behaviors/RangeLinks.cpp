/*
 * Carries a changed tower range over to what is drawn and shot. OnRangeChanged walks the
 * behaviours below the tower's entity and picks those that match the definition, by asset for
 * displays and by projectile name for weapons. Effects get a scale override that their own
 * behaviour keeps, while a projectile's radius lives in the model and needs a new one.
 */
#include "models/attacks/AttackBehaviorModels.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/FootprintModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/attacks/AttackFilter.h"
#include "simulation/behaviors/TowerEffects.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/weapons/Weapon.h"
#include "simulation/weapons/WeaponEffects.h"

// What grows with the range of a tower.
namespace simulation {

// One effect or display of the tower, by its asset.
class LinkDisplayScaleToTowerRange final : public TowerBehavior {
public:
    RUNS(LinkDisplayScaleToTowerRange, TowerBehavior, LinkDisplayScaleToTowerRangeModel)

    void OnRangeChanged() override {
        // The asset has its own size when the range equals displayRadius: a range of 60 with a
        // displayRadius of 40 gives 1.5.
        const float scale = tower->Definition().range / Definition().displayRadius;
        const auto isMine = [asset = Definition().displayPath](const EffectModel* effect) {
            return effect && effect->assetId == asset;
        };
        Entity& all = *tower->entity;
        all.ForEachBehaviorInDependants<CreateEffectWhileAttacking>([&](CreateEffectWhileAttacking& shown) {
            if (isMine(shown.Definition().effectModel.Get())) shown.scaleOverride = scale;
            if (isMine(shown.Definition().exitEffectModel.Get())) shown.exitScaleOverride = scale;
        });
        all.ForEachBehaviorInDependants<CreateEffectOnSell>([&](CreateEffectOnSell& shown) {
            if (isMine(shown.Definition().effectModel.Get())) shown.scaleOverride = scale;
        });
        all.ForEachBehaviorInDependants<CreateEffectOnTowerExpire>([&](CreateEffectOnTowerExpire& shown) {
            if (isMine(shown.Definition().effectModel.Get())) shown.scaleOverride = scale;
        });
        // A display that is already shown is scaled directly. The model is tested first because
        // Definition() needs one.
        all.ForEachBehaviorInDependants<DisplayBehavior>([&](DisplayBehavior& shown) {
            if (shown.model && shown.Definition().display == Definition().displayPath)
                shown.SetScaleOffset({scale, scale, scale});
        });
    }
};
SIMULATION_CLASS(LinkDisplayScaleToTowerRange)

// One kind of shot, and what is left behind when the tower goes. Towers share their definitions, so each behaviour gets
// a copy of its own: a buff of one tower must not widen the shots of all others.
class LinkProjectileRadiusToTowerRange final : public TowerBehavior {
public:
    RUNS(LinkProjectileRadiusToTowerRange, TowerBehavior, LinkProjectileRadiusToTowerRangeModel)

    void OnRangeChanged() override {
        const Text name = Definition().projectileModel->name;
        tower->entity->ForEachBehaviorInDependants<Weapon>([&](Weapon& weapon) {
            const ProjectileModel* shot = weapon.Definition().projectile.Get();
            if (!shot || shot->name != name) return;
            // This may replace the weapon's model, so shot must not be used after it.
            Widen<WeaponModel>(weapon, &WeaponModel::projectile);
            weapon.entity->ForEachBehaviorInDependants<EjectEffect>(
                [&](EjectEffect& shown) { shown.scaleOverride = Radius() / Definition().displayRadius; });
        });
        tower->entity->ForEachBehaviorInDependants<CreateProjectileOnTowerDestroy>(
            [&](CreateProjectileOnTowerDestroy& last) {
                // No name is compared here: whatever projectile such a behaviour holds is widened.
                Widen<CreateProjectileOnTowerDestroyModel>(last, &CreateProjectileOnTowerDestroyModel::projectileModel);
            });
    }

private:
    float Radius() const { return tower->Definition().range + Definition().projectileRadiusOffset; }
    template <class Kind>
    void Widen(RootBehavior& shooter, Ref<ProjectileModel> Kind::* shot) {
        // A range of 60 with a projectileRadiusOffset of 5 gives 65.
        const float radius = Radius();
        const auto& present = static_cast<const Kind&>(*shooter.model);
        // The exact comparison is enough, since the same sum was stored unchanged last time. It
        // spares a new clone when the radius is already right.
        if (!(present.*shot) || (present.*shot)->radius == radius) return;
        // The clone has to include the projectile, not just point to it, because the radius is
        // written there.
        const Ref<Kind> own = Clone(present);
        (own.Get()->*shot)->radius = radius;
        shooter.model = own;
    }
};
SIMULATION_CLASS(LinkProjectileRadiusToTowerRange)

}  // namespace simulation

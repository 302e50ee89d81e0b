// What a tower's definition comes to, as text for developers.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "app/hud/TowerSelectionMenu.h"
#include "models/abilities/ActivationModels.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/abilities/OwnTowerAbilityModels.h"
#include "models/attacks/AttackModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "models/towers/TowerModel.h"
#include "models/weapons/ShotModels.h"
#include "models/weapons/WeaponModel.h"
#include "util/Constants.h"
#include "util/TextFormat.h"

namespace app {
namespace {

using namespace models;
using util::ToGeneral;

// The length of the path from the origin through its points, taking easePath if there is one. The
// stretch from zero to the first point counts: (3, 4, 0) and (3, 10, 0) give 5 + 6 = 11. No points
// give 0.
float PathDistance(const FollowPathModel& flight) {
    float distance = 0;
    Vector3 from = Vector3::zero;
    for (const Vector3 to : flight.easePath ? flight.easePath : flight.path) {
        // The exchange returns the previous point and makes this one the start of the next step.
        const Vector3 step = to - std::exchange(from, to);
        distance += std::sqrt(step.x * step.x + step.y * step.y + step.z * step.z);
    }
    return distance;
}

// Builds the whole text in its constructor, one line at a time in the order of the calls. The
// number of dashes before a label shows how deep it is nested.
class Readout {
public:
    explicit Readout(TowerModel& tower) {
        Line("", tower.name);
        Line("-Tower Size: ", fmt::format("{} - ({})", ToGeneral(tower.radius), tower.GetTowerSize().View()));
        std::string areas;
        // Each area is followed by a space, so several stay on one line; a tower without any gets
        // the bare label.
        for (const Text area : tower.placeableArea) areas.append(area).append(" ");
        Line("-Tower Placeable Area: ", areas);
        Line("-Tower Circle Radius: ", tower.range);
        for (const AttackModel& attack : tower.GetDescendants<AttackModel>()) AttackDetails(attack);
        for (const AbilityModel& ability : tower.GetDescendants<AbilityModel>()) AbilityDetails(ability);
    }

    std::string text;

private:
    void Line(std::string_view lead, std::string_view value) { text.append(lead).append(value).append("\n"); }
    // Numbers are formatted and passed to the overload above. Having both lets Effect print text
    // and number fields with the same call.
    void Line(std::string_view lead, float value) { Line(lead, ToGeneral(value)); }

    void AttackDetails(const AttackModel& attack) {
        Line("-Attck Name: ", attack.name);
        Line("--Range: ", attack.range);
        for (const WeaponModel& weapon : attack.GetDescendants<WeaponModel>()) {
            Line("--Weapon Name: ", weapon.name);
            // A rate below globalRateMin is printed as that minimum, not as the value in the
            // model.
            Line("---Rate: ", std::max(weapon.rate, util::Constants::globalRateMin));
            ProjectilesBelow(weapon);
            // Alternates come after the weapon's own projectiles, each under its own heading. The
            // projectile an alternate holds may be null; those below it are listed either way.
            for (const AlternateProjectileModel& alternate : weapon.GetDescendants<AlternateProjectileModel>()) {
                Line("--Alternate Projectile:", "");
                if (alternate.projectile) ProjectileDetails(*alternate.projectile);
                ProjectilesBelow(alternate);
            }
        }
    }

    void ProjectilesBelow(const Model& model) {
        for (const ProjectileModel& projectile : model.GetDescendants<ProjectileModel>()) ProjectileDetails(projectile);
    }

    void ProjectileDetails(const ProjectileModel& projectile) {
        Line("---Projectile Name: ", projectile.name);
        // Pierce and damage are printed as capped, so they can differ from the raw fields of the
        // model.
        Line("----Pierce: ", projectile.CappedPierce());
        Line("----Radius: ", projectile.radius);
        for (const DamageModel& damage : projectile.GetChildren<DamageModel>()) {
            Line("----Damage: ", damage.CappedDamage());
            // Only the first damage type is printed. The length is tested before the element is
            // read, and an empty list gives an empty value.
            Line("----Damage Type: ", damage.damageTypes.Length() > 0 ? damage.damageTypes[0] : Text());
        }
        // Each kind of behaviour is looked up on its own, so a projectile without one prints no
        // line for it.
        for (const TravelStraitModel& travel : projectile.GetChildren<TravelStraitModel>()) {
            Line("----Speed: ", travel.speed);
            Line("----Lifespan: ", travel.lifespan);
        }
        for (const FollowPathModel& flight : projectile.GetChildren<FollowPathModel>()) {
            Line("----Speed: ", flight.speed);
            Line("----Path Distance: ", PathDistance(flight));
        }
        for (const AgeModel& age : projectile.GetChildren<AgeModel>()) Line("----Age: ", age.lifespan);
    }

    void AbilityDetails(const AbilityModel& ability) {
        const float saved = ability.cooldownSpeedScale;
        // The scale is the share taken off the cooldown: 40 with a scale of 0.25 prints base 40,
        // with buffs 30 and 25%.
        Line("---Cooldown: ",
             fmt::format("Base: {} - with buffs: {} percent cooldown: {}%", ToGeneral(ability.cooldown),
                         ToGeneral(ability.cooldown - ability.cooldown * saved), ToGeneral(saved * 100)));
        // Each behaviour is tried against the whole list in EffectDetails; one that is not in it
        // prints nothing.
        for (const Model* behavior : ability.behaviors) EffectDetails(*behavior);
    }

    // If the behaviour is a T: its class, then these fields under these names.
    template <class T, class... Fields>
    void Effect(const Model& behavior, std::string_view name, std::pair<const char*, Fields>... fields) {
        // The cast below is unchecked, so this test has to come first. The fold then prints one
        // line per pair, in the order given.
        if (!behavior.Is<T>()) return;
        Line("--Ability Name: ", name);
        (Line(fmt::format("--{}: ", fields.first), static_cast<const T&>(behavior).*fields.second), ...);
    }

    void EffectDetails(const Model& behavior) {
// The class is named once and serves as the type, as the printed name and, through the alias T, as
// the owner of the fields. The braces give each use its own T, so the uses do not clash.
#define EFFECT(Class, ...)                            \
    {                                                 \
        using T = Class;                              \
        Effect<Class>(behavior, #Class, __VA_ARGS__); \
    }
        using std::pair;
        // A new kind of ability needs a line here to appear in the readout. Its fields must be
        // numbers or text, as Line takes nothing else, and the labels are free text that need not
        // match the field names.
        EFFECT(ActivateAttackModel, pair("Lifespan", &T::lifespan))
        EFFECT(ActivateTowerDamageSupportZoneModel, pair("DamageIncrease", &T::damageIncrease))
        EFFECT(BiohackModel, pair("DamageIncrease", &T::damageIncrease))
        EFFECT(CallToArmsModel, pair("Lifespan", &T::lifespan), pair("Multiplier", &T::multiplier))
        EFFECT(CashBoostModel, pair("Multiplier", &T::multiplier))
        EFFECT(ChangeDamageTypeModel, pair("New Damage Type", &T::damageType))
        EFFECT(ImfLoanModel, pair("Loan Amount", &T::amount), pair("Loan Repayment Amount", &T::incomeRecoveryRate))
        EFFECT(ImmunityModel, pair("Lifespan", &T::lifespan))
        EFFECT(IncreaseRangeModel, pair("Multiplier", &T::multiplier))
        EFFECT(VezadoFanClubModel, pair("Damage Type", &T::damageType), pair("Rate Modifier", &T::reloadModifier))
        EFFECT(MorphTowerModel, pair("Lifespan", &T::lifespan))
        EFFECT(OverclockModel, pair("Rate Modifier", &T::rateModifier))
        EFFECT(SyphonFundingModel, pair("Lifespan", &T::lifespan))
        EFFECT(TurboModel, pair("Rate Modifier", &T::multiplier))
#undef EFFECT
    }
};

}  // namespace

std::string TowerSelectionMenu::GetCutDownTowerDetails(models::TowerModel& towerModel) {
    // The constructor has done all the work by the time `text` is read. The string is moved out of
    // the temporary, so the result does not depend on it.
    return Readout(towerModel).text;
}

}  // namespace app

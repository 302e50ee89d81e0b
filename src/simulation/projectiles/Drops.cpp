/*
 * Turns a shot into a drop that pays out cash, lives or experience, and moves drops once the
 * player's cursor comes near. Pickup flies the shot to the cursor and then calls the projectile's
 * Pickup; the paying classes each have a Pickup method that credits the amount and calls
 * Collected. Those with a salvage pay a share when the drop ends without having been taken, which
 * cashedIn_ keeps apart. Collect moves the shot along a curve and raises ReachedDestination at its
 * end.
 */
#include "simulation/projectiles/Drops.h"

#include <fmt/core.h>

#include "models/display/DisplayModels.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Presentation.h"
#include "simulation/projectiles/SavedNumbers.h"
#include "simulation/show/AudioManager.h"
#include "simulation/towers/Tower.h"
#include "util/TextFormat.h"

namespace simulation {

SIMULATION_CLASS(Cash)
SIMULATION_CLASS(DepletionToCash)
SIMULATION_CLASS(Lives)
SIMULATION_CLASS(ExperiencePoints)
SIMULATION_CLASS(PowerProjectile)
SIMULATION_CLASS(Pickup)
SIMULATION_CLASS(Collect)

// One draw.
static float Draw(Simulation& sim, float minimum, float maximum) {
    return static_cast<float>(sim.random.NextDouble() * static_cast<double>(maximum - minimum) +
                              static_cast<double>(minimum));
}

// ---- worth ----------------------------------------------------------------------------------------------------------

void Cash::SetOwnRange(float minimum, float maximum) {
    ownMinimum_ = minimum;
    ownMaximum_ = maximum;
    hasOwnRange_ = true;
}

float Cash::RollAmount() {
    const float bonus = Definition().bonusMultiplier + 1;
    const Range range = InUse();
    const float minimum = range.minimum * bonus, maximum = range.maximum * bonus;
    // Equal bounds take no number from the match's random sequence. With bonusMultiplier 0.5, a
    // range of 10 to 20 becomes 15 to 30.
    return minimum == maximum ? maximum : Draw(Sim(), minimum, maximum);
}

std::string Cash::GetTextFromAmount(float amount) { return fmt::format("+${}", TruncToInt(amount)); }

void Cash::Pay(float amount, CashType type, bool shared) {
    if (shared) Sim().DistributeCash(static_cast<double>(amount), type, CashSource::EcoEarned);
    else Sim().AddCash(static_cast<double>(amount), type, projectile->Owner(), CashSource::EcoEarned);
    // The money is paid even when the tower that fired is gone; just its tallies are left out
    // then.
    if (Tower* tower = projectile->EmittedBy()) {
        tower->pops = SaturatingAdd(tower->pops, FloorToInt(amount));
        tower->damageDealt += TruncToInt(amount);
    }
    CreateTextEffect::Show(*projectile, GetTextFromAmount(amount));
}

float Cash::Pickup() {
    const float amount = RollAmount();
    // Shared out unless the entity has a Pickup behaviour, in which case the owner alone is paid.
    // The name needs simulation:: because plain Pickup means this method here.
    Pay(amount, Definition().noTransformCash ? CashType::NonTransformed : CashType::Normal,
        !entity->GetBehavior<simulation::Pickup>());
    // Set before Collected, so that an Exhausted which follows pays no salvage on top.
    cashedIn_ = true;
    projectile->Collected();
    return amount;
}

void Cash::Exhausted() {
    if (cashedIn_ || Definition().salvage <= 0) return;
    const float amount = RollAmount();
    if (amount <= 0) return;
    // Salvage is a factor on a fresh roll: 40 at 0.5 pays 20. noTransformCash plays no part here,
    // and sharing takes distributeSalvage as well.
    Pay(amount * Definition().salvage, CashType::Normal,
        Definition().distributeSalvage && !entity->GetBehavior<simulation::Pickup>());
}

void Cash::SetDataToSave(MetaData& data) {
    data["CashMinimum"] = ToGeneral(InUse().minimum);
    data["CashMaximum"] = ToGeneral(InUse().maximum);
}

void Cash::SetInfoFromData(const MetaData& data) {
    if (!data.Contains("CashMinimum") && !data.Contains("CashMaximum")) return;
    // Starts from the range in use, so a bound missing from the data keeps its value.
    Range range = InUse();
    ReadNumber(data, "CashMinimum", range.minimum);
    ReadNumber(data, "CashMaximum", range.maximum);
    SetOwnRange(range.minimum, range.maximum);
}

void Cash::State(MatchState& state) {
    state.Add("minimum", InUse().minimum);
    state.Add("maximum", InUse().maximum);
    state.Add("cashedIn", cashedIn_);
}

float DepletionToCash::Pickup() {
    const float amount = Amount();
    Sim().DistributeCash(static_cast<double>(amount), CashType::Normal, CashSource::EcoEarned);
    cashedIn_ = true;
    projectile->Collected();
    return amount;
}

void DepletionToCash::OnDestroy() {
    // Salvage is paid at destruction and not in Exhausted, unless the drop was cashed in before.
    if (cashedIn_ || Definition().salvage <= 0) return;
    Sim().DistributeCash(static_cast<double>(Definition().salvage * Amount()), CashType::Normal, CashSource::EcoEarned);
}

void DepletionToCash::State(MatchState& state) { state.Add("cashedIn", cashedIn_); }

float Lives::RollAmount() { return Draw(Sim(), Definition().minimum, Definition().maximum); }

void Lives::Exhausted() {
    if (cashedIn_ || Definition().salvage <= 0) return;
    const float amount = RollAmount() * Definition().salvage;
    Sim().SetHealth(Sim().Health() + amount);
    CreateTextEffect::Show(*projectile, "+" + ToGrouped(static_cast<double>(amount)));
}

// Returns a second roll, and not the amount that was paid.
float Lives::Pickup() {
    const float before = Sim().Health();
    Sim().SetHealth(before + RollAmount());
    // Shows the change read back from Health, which need not equal the roll if SetHealth limits
    // it.
    CreateTextEffect::Show(*projectile, "+" + ToGrouped(static_cast<double>(Sim().Health() - before)));
    cashedIn_ = true;
    projectile->Collected();
    return RollAmount();
}

void Lives::State(MatchState& state) { state.Add("cashedIn", cashedIn_); }

float ExperiencePoints::Pickup() {
    const float amount = Definition().amount;
    CreateTextEffect::Show(*projectile, "+" + ToGrouped(static_cast<double>(amount)) + " XP");
    float total = 0;
    // Each hero gets the full amount, not a share: with 50 and two heroes the return is 100, while
    // the text says +50. Without a hero it is 0.
    for (Hero& hero : Factory().Get<Hero>()) {
        hero.AddXp(amount);
        total += amount;
    }
    projectile->Collected();
    return total;
}

// ---- collecting -----------------------------------------------------------------------------------------------------

// The cursor of the player who owns the drop, if he points at the map.
static const Vector2* Cursor(const Projectile& drop) {
    if (!drop.Sim().InputExists(drop.Owner())) return nullptr;
    const InputManager& input = drop.Sim().GetInputManager(drop.Owner());
    return input.cursorActive ? &input.cursorLocation : nullptr;
}

bool Pickup::IsTooYoung() const {
    return static_cast<float>(Sim().time.elapsed - projectile->createdAt) < Definition().delayFrames;
}

void Pickup::UpdateInputCursorLocation(Vector2 holdPoint) {
    if (IsTooYoung() || holdPoint.Distance(projectile->Position().ToVector2()) >= Definition().collectRadius) return;
    // The point keeps following the cursor while it is in reach. Once one is found, the drop goes
    // on to the last point even if the cursor leaves.
    collectPoint_ = holdPoint.ToVector3();
    foundPoint_ = true;
}

void Pickup::Process(int) {
    static constexpr float kInnerCollectRadius = 10;
    static constexpr int kMaxCollectFrames = SecondsToTicks(2);
    if (const Vector2* cursor = Cursor(*projectile)) UpdateInputCursorLocation(*cursor);
    farmerPickup_ = false;
    if (!foundPoint_) return;
    const Vector3 position = projectile->Position();
    const Vector2 way = (collectPoint_ - position).ToVector2();
    // The distance shrinks by a quarter per step, so a drop 40 away from a resting point comes to
    // 30, 22.5, 16.9, 12.7 and 9.5 and is picked up at the sixth step. The frame limit ends the
    // chase of a cursor that keeps moving away.
    if (++currentCollectFrames_ >= kMaxCollectFrames || way.Magnitude() < kInnerCollectRadius) {
        projectile->Pickup();
        return;
    }
    projectile->direction = way.Normalized().ToVector3();
    projectile->SetPosition(Vector3::Lerp(position, collectPoint_, 0.25f));
}

void Pickup::State(MatchState& state) {
    state.Add("foundPoint", foundPoint_);
    state.Add("collectPoint", collectPoint_);
    state.Add("currentCollectFrames", currentCollectFrames_);
    state.Add("farmerPickup", farmerPickup_);
}

void Collect::UpdateInputCursorLocation(Vector2 holdPoint) {
    static constexpr double kFullCircle = 6.2831854820251465;  // a single-precision number
    const CollectModel& definition = Definition();
    if (projectile->Position().DistanceSquared2(holdPoint) > definition.collectRadius * definition.collectRadius)
        return;
    if (definition.sound)
        Sim().audioManager->PlaySound(
            {.assetId = definition.sound->assetId, .groupId = "CollectSounds", .groupLimit = 1});
    collecting_ = true;
    startPos_ = projectile->Position();
    const float distance = Draw(Sim(), definition.anchorMinRadius, definition.anchorMaxRadius);
    // Distance first, then angle: both draw on the match's one random sequence, and swapping them
    // would give another curve from the same numbers.
    const auto [sine, cosine] = Math::SinCos(static_cast<float>(Sim().random.NextDouble() * kFullCircle));
    anchorPos_ = {startPos_.x + cosine * distance, startPos_.y + sine * distance, 0};
    startFrame_ = Sim().time.elapsed;
    endFrame_ = startFrame_ + SecondsToTicks(definition.timeToTake);
}

void Collect::Process(int elapsed) {
    if (!collecting_) {
        if (const Vector2* cursor = Cursor(*projectile)) UpdateInputCursorLocation(*cursor);
        return;
    }
    const float t = static_cast<float>(elapsed - startFrame_) / static_cast<float>(endFrame_ - startFrame_);
    // When t is exactly 1 the drop is still set on destPos_; the event comes with the first step
    // after that. collecting_ is cleared first, so a later Process looks for the cursor again.
    if (t > 1) {
        collecting_ = false;
        ReachedDestination.Raise(*this);
        return;
    }
    const float left = 1 - t;
    // A quadratic curve from startPos_ to destPos_, bent towards anchorPos_: at t = 0.5 the three
    // points weigh 0.25, 0.5 and 0.25.
    projectile->SetPosition(startPos_ * left * left + anchorPos_ * 2 * left * t + destPos_ * t * t);
}

void Collect::State(MatchState& state) {
    state.Add("collecting", collecting_);
    state.Add("startFrame", startFrame_);
    state.Add("anchorPos", anchorPos_);
    state.Add("startPos", startPos_);
}

}  // namespace simulation

// A vine that holds a unit: the shot plants it, it withers by itself, and the weapon waits until it is gone.
#include <iterator>

#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/weapons/FiringModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/ProjectileBehavior.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Weapon.h"
#include "simulation/weapons/WeaponBehavior.h"
#include "util/Constants.h"

namespace simulation {

// The order matters: Process counts the index down, and each step must lead to the next weaker
// colour.
static constexpr const char* kQuorbTypes[] = {"Red",   "Blue",  "Green",   "Yellow", "Pink",
                                              "Black", "Zebra", "Rainbow", "Ceramic"};

static int ColourOf(Text baseId) {
    // Kinds without a place of their own borrow one: White and names with Purple in them count as
    // Black (index 5), names with Lead as Zebra (index 6).
    const std::string_view alike = baseId == "White" || baseId.Contains("Purple") ? "Black"
                                   : baseId.Contains("Lead")                      ? "Zebra"
                                                                                  : baseId.View();
    for (int i = 0; i < static_cast<int>(std::size(kQuorbTypes)); ++i)
        if (kQuorbTypes[i] == alike) return i;
    // An unknown name counts as Red, where the countdown ends.
    return 0;
}

// The image of the unit between vines. It steps down through weaker colours until the vines wither.
class JungleVine final : public RootBehavior {
public:
    SIMULATED(JungleVine, RootBehavior)

    void Hold(Quorb& unit, JungleVineEffectModel& looks);
    void Process(int elapsed);
    void State(MatchState& state) {
        state.Add("effectFrames", effectFrames_);
        state.Add("colour", currentDisplayIndex_);
        state.Add("degradeStep", degradeStep_);
        state.Add("stepCount", stepCount_);
        state.Add("isCamo", isCamo_);
        state.Add("isRegrow", isRegrow_);
    }

private:
    Text GetNewDisplay() const;  // of the colour that it has come to; null when there is no such unit
    void Wither();
    // State 1 goes with planting and 2 with withering. The picture in the middle is left out,
    // since it changes by its object id instead.
    void SetAnimation(int state) {
        for (DisplayBehavior* vines : {backEffectDisplayBehavior_, frontEffectDisplayBehavior_})
            if (vines) vines->node.SetAnimationState(state);
    }

    // Kept because Wither needs its sounds and its ageing model long after Hold has returned.
    Ref<JungleVineEffectModel> looks_;
    DisplayBehavior* backEffectDisplayBehavior_ = nullptr;
    DisplayBehavior* quorbEffectDisplayBehavior_ = nullptr;
    DisplayBehavior* frontEffectDisplayBehavior_ = nullptr;
    int effectFrames_ = 0;  // ticks left
    int currentDisplayIndex_ = 0;
    int degradeStep_ = 0;  // ticks a colour, less one
    int stepCount_ = 0;
    bool isCamo_ = false;
    bool isRegrow_ = false;
};
SIMULATION_CLASS(JungleVine)

void JungleVine::Hold(Quorb& unit, JungleVineEffectModel& looks) {
    // All that is needed of the unit is read in this method and no reference to it is stored, so
    // the vine runs its course whatever becomes of the unit.
    looks_ = Ref<JungleVineEffectModel>(&looks);
    const auto show = [&](const Ref<DisplayModel>& layer) {
        return As<DisplayBehavior>(entity->AddBehaviorFromModel(*layer));
    };
    backEffectDisplayBehavior_ = show(looks.backEffectDisplayModel);
    quorbEffectDisplayBehavior_ = show(looks.quorbEffectDisplayModel);
    frontEffectDisplayBehavior_ = show(looks.frontEffectDisplayModel);
    SetAnimation(1);
    // The unit's own picture comes first; the colours of the list replace it from the first step
    // on.
    if (quorbEffectDisplayBehavior_ && unit.display)
        quorbEffectDisplayBehavior_->node.SetObjectId(unit.display->node.ObjectId());

    QuorbModel& type = *unit.quorbModel;
    // The root keeps strong units from being shown for too long: a leak damage of 9 gives 3 + 1 =
    // 4, which is one second, and the same with the Lead tag gives 6, or one and a half.
    float strength = Math::Sqrt(type.GetTotalLeakDamage(*Sim().model)) + 1;
    if (type.HasTag("Lead")) strength += 2;
    effectFrames_ = SecondsToTicks(strength * 0.25f);
    currentDisplayIndex_ = ColourOf(type.baseId);
    // Spreads the colours over the whole time. Pink (index 4) with 60 ticks gets 60 / 5 = 12, so
    // it changes on ticks 13, 26, 39 and 52, is Red by then and withers on tick 60. Index 0 is
    // halved instead, so that a unit counted as Red still changes once about halfway.
    degradeStep_ = stepCount_ = effectFrames_ / (currentDisplayIndex_ == 0 ? 2 : currentDisplayIndex_ + 1);
    isCamo_ = type.isCamo;
    isRegrow_ = type.id.Contains(Constants::regrow);
}

void JungleVine::Process(int) {
    // True again after withering, so Wither runs once.
    if (effectFrames_ < 1) return;
    --effectFrames_;
    if (--stepCount_ < 0) {
        stepCount_ = degradeStep_;
        currentDisplayIndex_ = Max(currentDisplayIndex_ - 1, 0);
        // Where no unit has the combined name, the picture shown before stays.
        if (const Text look = GetNewDisplay(); look && quorbEffectDisplayBehavior_)
            quorbEffectDisplayBehavior_->node.SetObjectId(look);
    }
    if (effectFrames_ == 0) Wither();
}

Text JungleVine::GetNewDisplay() const {
    // The parts must be joined in this order, colour, regrow, camo, because the result is looked
    // up as a key in quorbsByName.
    const std::string id = std::string(kQuorbTypes[currentDisplayIndex_]) + (isRegrow_ ? Constants::regrow : "") +
                           (isCamo_ ? Constants::camo : "");
    const QuorbModel* look = Sim().model->quorbsByName.Find(id);
    return look ? look->display : Text();
}

void JungleVine::Wither() {
    static const Text kGroup = "JunglePop";
    if (quorbEffectDisplayBehavior_) quorbEffectDisplayBehavior_->node.SetObjectId("");
    SetAnimation(2);
    entity->AddBehaviorFromModel(*looks_->ageingDestroyModel);
    const Ref<SoundModel>* const sounds[] = {&looks_->sound1, &looks_->sound2, &looks_->sound3, &looks_->sound4};
    // The draw moves the match's random numbers on even when the chosen sound is missing; skipping
    // it would shift the draws that follow.
    const SoundModel* sound = sounds[Sim().random.Next(0, 4)]->Get();
    if (sound) Sim().audioLimiterManager->PlaySound({sound->assetId, kGroup, kGroup, 1, 1});
}

// One vine at a time.
class JungleVineLimitProjectile final : public WeaponBehavior {
public:
    RUNS(JungleVineLimitProjectile, WeaponBehavior, JungleVineLimitProjectileModel)

    Handle<JungleVine> vineEffect;  // the last one of this weapon

    // Refuses while the last vine stands, and looks at it only once per delay. The wait restarts
    // on a refusal, too: with a delay of 30, a request at 100 that meets a living vine is refused,
    // and so is anything before 130.
    bool FilterEmission() override {
        const int now = Sim().time.elapsed;
        if (now < limitEmissionUntillTime_) return false;
        limitEmissionUntillTime_ = now + Definition().delayInFrames;
        // The handle turns empty when the vine is gone, so nobody has to report its end.
        return !vineEffect;
    }
    void State(MatchState& state) {
        state.Add("limitEmissionUntillTime", limitEmissionUntillTime_);
        state.Add("vineEffect", vineEffect);
    }

private:
    int limitEmissionUntillTime_ = 0;
};
SIMULATION_CLASS(JungleVineLimitProjectile)

class JungleVineEffect final : public ProjectileBehavior {
public:
    RUNS(JungleVineEffect, ProjectileBehavior, JungleVineEffectModel)

    void Collide(Quorb& unit) override {
        // The vine gets an entity of its own, so it does not depend on the life of the shot that
        // planted it.
        Entity& place = Factory().Create<Entity>();
        auto& transform = place.AddBehavior<TransformBehavior>();
        transform.SetPosition(projectile->GetTarget().Position().value_or(unit.Position()));
        transform.rotation = 180;
        auto& vine = place.AddBehavior<JungleVine>();
        vine.Hold(unit, Definition());
        const Weapon* weapon = projectile->weapon.Get();
        auto* limit = weapon ? weapon->entity->GetBehavior<JungleVineLimitProjectile>() : nullptr;
        // This closes the loop with FilterEmission: from here on the weapon is held back by this
        // vine. A weapon without the limit plants as many as it likes.
        if (limit) limit->vineEffect = &vine;
    }
};
SIMULATION_CLASS(JungleVineEffect)

}  // namespace simulation

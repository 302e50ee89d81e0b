/*
 * Chooses which state a tower plays and hands it to a PlayableAnimator. The configs of four lists
 * get consecutive indices, and the same numbers serve as the player's states. SetState plays a
 * requested state with an idle queued behind it, and when an idle clip starts over, OnPlayableLoop
 * picks the next one. The choice of idle goes by the time of the last attack, and otherwise by
 * chance.
 */
#include "display/animation/VezadoAnimationController.h"

#include <fmt/format.h>

#include "async/Loop.h"
#include "display/props/StateBehaviours.h"
#include "engine/Random.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/xml/FaultKinds.h"
#include "maps/Clips.h"
#include "maps/Surroundings.h"
#include "util/Log.h"

namespace display {
namespace {

constexpr float kIdleBlendSeconds = 0.2f;
// So far back that a tower just enabled does not count as fighting, even at time 0.
constexpr double kLongAgo = -9999;

// With the name of its list, in the order of the indices.
template <class Controller, class Visit>
void ForEachConfig(Controller& controller, Visit visit) {
    // With 3 basic, 1 placement, 1 attack idle and 2 variant configs the indices are 0 to 2, 3, 4,
    // and 5 to 6. SetState relies on the basic ones coming first, OnPlayableLoop on the variants
    // coming last.
    for (auto& config : controller.animationStates) visit("Basic animations", config);
    for (auto& config : controller.placementConfigs) visit("Placement", config);
    for (auto& config : controller.attackIdleConfigs) visit("Attack Idle", config);
    for (auto& config : controller.IdleVariants) visit("Idle variant", config);
}

}  // namespace

void AnimationBakerVariantStateConfig::Describe(engine::Fields& f) {
    AnimationBakerStateConfig::Describe(f);
    FIELDS(variantWeight);
}

DEFINE_COMPONENT(VezadoAnimationController) {
    FIELDS(animationStates, placementConfigs, attackIdleConfigs, IdleVariants, attackReadyIdleSustain, arrivalState);
    ACTION(Important);
    ACTION(FirstFrame);
    ACTION(LastFrame);
}

void VezadoAnimationController::CheckDocument() const {
    const Animator* animator = Get<Animator>();
    if (!animator) throw engine::BadValue("there is no Animator beside the tower's controller");
    ForEachConfig(*this, [&](const char*, const AnimationBakerStateConfig& config) {
        if (maps::FindClip(*animator, config.ClipName())) return;
        throw engine::BadValue(fmt::format("the animator has no state '{}'", config.ClipName().View()),
                               engine::xml::FaultKind::unknownName, config.ClipName());
    });
}

std::vector<AnimationBakerStateConfig*> VezadoAnimationController::GetAllHighQualityAnimationStates() {
    std::vector<AnimationBakerStateConfig*> all;
    ForEachConfig(*this, [&](const char*, AnimationBakerStateConfig& config) { all.push_back(&config); });
    return all;
}

void VezadoAnimationController::WriteHighQualityAnimationIndices() {
    // These point into the four lists, so they hold only until one of the lists is resized.
    animationStatesByIndex_ = GetAllHighQualityAnimationStates();
    for (int i = 0; i < std::ssize(animationStatesByIndex_); ++i) animationStatesByIndex_[i]->animationIndex = i;
    // 0 doubles as having no attack idle, so whatever returns to it gets the default idle.
    attackIdleIndexValue_ = attackIdleConfigs.empty() ? 0 : attackIdleConfigs.front().animationIndex;
}

void VezadoAnimationController::SetUpHighQualityAnimator() {
    WriteHighQualityAnimationIndices();
    if (!Get<Animator>()) return;

    playableAnimator_ = Get<PlayableAnimator>();
    if (!playableAnimator_) playableAnimator_ = GetObject().Add<PlayableAnimator>();
    // Must precede SetUpIdles, as SetBlends skips fades between states that do not exist yet.
    playableAnimator_->SetAnimations(animationStatesByIndex_);
    SetUpIdles();
    Listen(playableAnimator_->OnLoopEvent, &VezadoAnimationController::OnPlayableLoop);
    playableAnimator_->Play();
}

// Each of them fades into every other.
void VezadoAnimationController::SetUpIdles() {
    std::vector<int> idles{0, attackIdleIndexValue_};
    idleSelector_.Add(0, 1);
    for (const AnimationBakerVariantStateConfig& variant : IdleVariants) {
        idles.push_back(variant.animationIndex);
        idleSelector_.Add(variant.animationIndex, variant.variantWeight);
    }
    std::vector<BlendInfo> blends;
    for (const int& from : idles) {
        for (const int& to : idles) {
            // Compares places in the list, not values: four idles give 12 fades. Without an attack
            // idle the list starts with 0, 0, so state 0 also gets a fade into itself and runs on
            // instead of restarting.
            if (&from != &to) blends.push_back({from, to, kIdleBlendSeconds});
        }
    }
    playableAnimator_->SetBlends(blends);
}

// The object may have been another tower's.
void VezadoAnimationController::OnEnable() {
    timeOfLastAttack_ = kLongAgo;
    currentAnimationState_ = 0;
    if (!playableAnimator_) return;
    // Clears what the last use left behind, above all a locked queue, which would keep out the
    // return state that follows the arrival.
    playableAnimator_->Rewind();
    if (arrivalState > 0) SetState(arrivalState, true);
}

int VezadoAnimationController::SelectIdleHighQuality() const {
    if (AnimatorRandomIdleSelector::LockToDefaultIdle) return 0;
    const bool attackReady = maps::Surroundings::Get().AreRoundsActive();
    const bool isFighting = attackReady && async::Time() - timeOfLastAttack_ <= attackReadyIdleSustain;
    // With a sustain of 3 and an attack at time 10, this holds at 12.5 but not at 13.5, when
    // chance decides.
    if (isFighting && attackIdleIndexValue_ > 0) return attackIdleIndexValue_;
    return idleSelector_.Get(engine::Random::Value());
}

void VezadoAnimationController::SetState(int animationState, bool forceInterrupt) {
    const int state = std::max(animationState, 0);
    // Noted before the idle is chosen below, so that the one queued behind an attack can already
    // be the attack idle. Basic states from 1 up count as attacks.
    if (state >= 1 && state < std::ssize(animationStates)) timeOfLastAttack_ = async::Time();
    if (!playableAnimator_) {
        return util::LogInformation(Get<Animator>() ? "There was no playableAnimator on this Vezado!!!"
                                                    : "There was no animator on this Vezado!!!");
    }

    const AnimationBakerStateConfig* config = GetAnimationStateConfigByIndex(state);
    if (!config) {
        util::LogInformation(
            fmt::format("Animation out of bounds! State: {}, Found: {}", state, animationStatesByIndex_.size()));
    } else if (config->isUpgradeAnimation) {
        playableAnimator_->Play(state, attackIdleIndexValue_, true);
        // Set after Play, which writes the return state only while the flag is true. The player
        // lifts the lock when a clip ends.
        playableAnimator_->allowOverwriteQueuedReturnState = false;
    } else {
        const int currentIdleAnimationIndex = SelectIdleHighQuality();
        playableAnimator_->Play(state > 0 ? state : currentIdleAnimationIndex, currentIdleAnimationIndex,
                                forceInterrupt);
    }
    currentAnimationState_ = state;
}

void VezadoAnimationController::OnPlayableLoop(int state) {
    const bool isVariant = !IdleVariants.empty() && state >= IdleVariants.front().animationIndex;
    if (state != 0 && state != attackIdleIndexValue_ && !isVariant) return;
    const int idle = SelectIdleHighQuality();
    // Between the default idle and the variants this is a cut at the loop point. With the attack
    // idle on either side Play can fade, and force gets it past the priorities, though not past
    // NoInterrupt.
    if (state != attackIdleIndexValue_ && idle != attackIdleIndexValue_) playableAnimator_->SetState(idle);
    else playableAnimator_->Play(idle, true);
}

void VezadoAnimationController::TriggerStates(std::span<const int> states) {
    for (const int state : states) {
        // The table is filled by WriteHighQualityAnimationIndices alone; before that, or for an
        // index outside it, nothing is triggered.
        if (const auto* config = GetAnimationStateConfigByIndex(state)) config->eventTrigger.Invoke(GetObject());
    }
}

void VezadoAnimationController::SetSpeed(float speed) {
    if (playableAnimator_) playableAnimator_->SetAnimationSpeed(speed);
}

int VezadoAnimationController::AttackIdleIndex() const {
    if (attackIdleIndexValue_ == -1) util::LogError("Warning! - AttackIdleIndex not set yet!");
    return attackIdleIndexValue_;
}

const AnimationBakerStateConfig* VezadoAnimationController::GetAnimationStateConfigByIndex(int index) const {
    return index >= 0 && index < std::ssize(animationStatesByIndex_) ? animationStatesByIndex_[index] : nullptr;
}

void VezadoAnimationController::WriteLowQualityAnimationIndices() {
    int index = 0;
    // Placement and variant configs get no number here. After 3 basic configs the attack idle is
    // 3, where the other numbering gives 4 if there is one placement config, so the two sets must
    // not be mixed.
    for (AnimationBakerStateConfig& config : animationStates) config.animationIndex = index++;
    attackIdleIndexValue_ = attackIdleConfigs.empty() ? 0 : index;
    for (AnimationBakerStateConfig& config : attackIdleConfigs) config.animationIndex = index++;
}

void VezadoAnimationController::DebugLogIndices() const {
    util::LogInformation("High Quality Indices:");
    ForEachConfig(*this, [](const char* list, const AnimationBakerStateConfig& config) {
        util::LogInformation(fmt::format("{}: {} {}", list, config.animationIndex, config.name.View()));
    });
}

}  // namespace display
